#pragma once
// A calibration that is described by data: what is measured for each set-up, what is stored, and how contexts are
// related. All of it is constant, and composed by the compiler:
//
//   constexpr tContextTemplate kVolts{{kMeasurementType, tUsageTypeAI::voltage}, {kMaximum, 10.0}};
//   constexpr tContextTemplate kOfMultimeter = kVolts + tContextTemplate{{kPhysicalChannel, u"dmm"}};

#include "framework/attributes/attribute_id.h"

#include <array>
#include <span>
#include <variant>

namespace nBoards {

struct tAttributeRecord {
    using tData = std::variant<std::monostate, double, u32, i32, std::u16string_view, std::span<const double>,
                               std::span<const i32>, std::span<const std::u16string_view>>;

    constexpr tAttributeRecord() = default;
    constexpr tAttributeRecord(u32 number, tData value) : id(number), data(value) {}
    template <class T>
    requires std::is_enum_v<T>
    constexpr tAttributeRecord(tAttributeID<T> typed, T value) : id(typed), data(static_cast<i32>(value)) {}

    u32 id = 0;
    tData data;
};

// A list that the compiler can fill.
template <class T, std::size_t capacity> class tConstantList {
  public:
    constexpr tConstantList(std::initializer_list<T> initial = {}) {
        for (const T& item : initial) add(item);
    }
    constexpr void add(const T& item) { items.at(count++) = item; }

    constexpr T* begin() { return items.data(); }
    constexpr T* end() { return items.data() + count; }
    constexpr const T* begin() const { return items.data(); }
    constexpr const T* end() const { return items.data() + count; }

  private:
    std::array<T, capacity> items{};
    std::size_t count = 0;
};

// The attributes that are added to a context.
using tContextTemplate = tConstantList<tAttributeRecord, 17>;

// Where both templates have an attribute, the value of the second one is used.
constexpr tContextTemplate operator+(tContextTemplate first, const tContextTemplate& second) {
    for (const tAttributeRecord& record : second) {
        tAttributeRecord* same = first.begin();
        while (same != first.end() && same->id != record.id) ++same;
        same == first.end() ? first.add(record) : void(*same = record);
    }
    return first;
}

// The steps of one set-up run in the order of the list.
struct tProcedureStep {
    u32 setUp = 0;
    tContextTemplate additions = {};
};

// A relation that applies to every context that includes the criteria.
struct tRelatedContext {
    u32 relation = 0;
    tContextTemplate criteria = {}, additions = {};
};

// Which items of the EEPROM's header the procedure stores itself.
struct tHeaderFlags {
    bool date = false, temperature = false, informationText = false, vendorText = false, password = false;
    u32 longestInformationText = 0;
};

struct tCalibrationProcedure {
    std::string_view collectorClass;
    std::span<const tProcedureStep> steps = {};
    const tHeaderFlags* header = nullptr;
    std::span<const tContextTemplate> constants = {};
    std::span<const tRelatedContext> related = {};
};

}
