#include "plugin/boards/attributes/set_defaults.h"

#include "framework/attributes/attribute_observable.h"

namespace nZVQLX100 {
namespace {

using nZVMEL200::iAttributeProvider;

// What an attribute holds whose default stands in a list as a T.
template <class T> struct tAttributeValue { using type = T; };
template <> struct tAttributeValue<std::u16string_view> { using type = tCaseInsensitiveBasicString; };

struct tRun {
    u32 id;
    iAttributeProvider& attributes;
    tStatus2& status;

    template <class T> void operator()(const tDefault<T>& setting) const {
        using tValue = typename tAttributeValue<T>::type;
        if constexpr (std::is_same_v<T, i32>)
            if (setting.notifies) {
                run<tAttributeObservable<i32>>([&](auto& attribute) {
                    attribute.setDefaultAndNotify(setting.value, status);
                    setRange(attribute, setting.range);
                });
                return;
            }
        run<tAttribute<tValue>>([&](auto& attribute) {
            attribute.setDefaultValue(tValue(setting.value), status);
            setRange(attribute, setting.range);
        });
    }
    void operator()(tEmptyText) const {
        run<tAttribute<tTexts>>([&](auto& attribute) { attribute.setDefaultValue({u""}, status); });
    }
    void operator()(tOmitted) const {}

  private:
    template <class Attribute, class Body> void run(Body body) const {
        nZVMEL200::iAttribute* found = attributes.getAttribute(id, status);
        if (!found) return;
        if (auto* attribute = castToAttribute<Attribute>(found, status)) body(*attribute);
    }

    template <class Attribute, class T> void setRange(Attribute& attribute, const tRange<T>& range) const {
        if (status.isNotFatal() && !std::holds_alternative<nZVMEL200::tNoRange>(range)) attribute.setRange(&range);
    }
};

void setDefault(const tStep& step, iAttributeProvider& attributes, tStatus2& status) {
    if (status.isNotFatal()) std::visit(tRun{step.id, attributes, status}, step.setting);
}

}

void setDefaults(std::span<const tStep> steps, iAttributeProvider& attributes, tStatus2& status) {
    for (const tStep& step : steps) setDefault(step, attributes, status);
}

void setDefaults(std::span<const tStep* const> steps, iAttributeProvider& attributes, tStatus2& status) {
    for (const tStep* step : steps) setDefault(*step, attributes, status);
}

}
