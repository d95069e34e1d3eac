#pragma once
// An attribute of the framework as a node of the graph.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/attribute_observable.h"
#include "plugin/digitizer/graph/accessible.h"

#include <utility>

namespace nZVHSDE4QLR100 {

template <class T> using tPlainAttribute = std::conditional_t<std::is_enum_v<T>, tAttributeEnum<T>, tAttribute<T>>;

// What a builder stores here is no change by the user, whatever its state: the task is not notified.
template <class T, class Attribute = tPlainAttribute<T>> class tDepAttribute final : public iAccessible<T> {
  public:
    tDepAttribute(tAttributeID<T> id, T defaultValue, tStatus2& status) : held(id.number) {
        held.setDefaultValue(tStored<T>(std::move(defaultValue)), status);
    }

    Attribute* getAttribute() override { return &held; }
    tAttributeState getState() const override { return held.getState(); }
    bool isDefault(tStatus2&) const override { return held.getRequestedValue() == held.getDefaultValue(); }

    tRead<T> getValue(tStatus2& status) override { return tRead<T>(held.getActualValue(status)); }
    tRead<T> getDesiredValue(tStatus2&) const override { return tRead<T>(held.getRequestedValue()); }
    tRead<T> getDefaultValue() const override { return tRead<T>(held.getDefaultValue()); }

    bool setValue(const T& value, tStatus2& status) override {
        return status.isNotFatal() && held.setActualValue(tStored<T>(value));
    }
    u32 setValueWithState(tAttributeState state, const T& value, tStatus2& status) override {
        const auto& stored = static_cast<tRead<tStored<T>>>(value);
        if (!kIsObservable && held.holdsAlready(state, stored)) return 0;
        return held.mayChange(status) ? held.withoutOwner([&] { return held.setValue(state, stored, status); }) : 0;
    }
    void restrictToDefault() override { held.isRestricted = !held.getRange(); }
    u32 restoreDefault(tStatus2& status) override {
        return held.withoutOwner([&] { return held.restoreDefault(status); });
    }

  private:
    static constexpr bool kIsObservable = requires(Attribute & attribute) { attribute.setObserver(nullptr); };

    class tHeld final : public Attribute {
      public:
        explicit tHeld(u32 number) : Attribute(number) {}

        u32 setValue(tAttributeState newState, const tStored<T>& value, tStatus2& status) override {
            if (!isRestricted || value == this->defaultValue || newState != tAttributeState::byUser)
                return Attribute::setValue(newState, value, status);
            if (mayChange(status)) raise(status, kValueNotAllowed, describeRefusal(value));
            return 0;
        }
        bool mayChange(tStatus2& status) const { return this->_mayChange(status); }
        bool holdsAlready(tAttributeState newState, const tStored<T>& value) const {
            return !this->committalStrategy && this->state == newState && this->requestedValue == value;
        }
        // The store must not throw, so it may copy texts and lists only inside the attribute's own operations.
        template <class Store> u32 withoutOwner(Store store) {
            auto* const task = std::exchange(this->owner, nullptr);
            const u32 result = store();
            this->owner = task;
            return result;
        }

        bool isRestricted = false; // to its default

      private:
        tReport describeRefusal(const tStored<T>& value) const {
            tReport report = this->_refused(value);
            if constexpr (std::is_enum_v<T>) return report.add(tReportKey::allowedValues, T(this->defaultValue));
            return report.add(tReportKey::allowedValues, this->defaultValue);
        }
        bool _isEnumeration() const override { return std::is_enum_v<T>; }
    };

    tHeld held;
};

}
