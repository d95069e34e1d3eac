#pragma once
// A typed attribute: what it is by default, what was asked for, and what is in force.
//
//   tAttribute<double> rate{kConvertClockRate};                          // a member of an expert
//   const double wanted = rate.getActualValue(status);
//   rate.setActualValue(reached);                                        // what the board makes of it
//   rate.setValue(tAttributeState::byExpert, chosen, status);            // what the expert sets in the user's place
//   raise(status, kValueNotAllowed, rate.refused().between(low, high));

#include "framework/attributes/attribute_base.h"
#include "framework/attributes/attribute_id.h"
#include "framework/attributes/range.h"
#include "framework/status/guard.h"
#include "framework/values/case_insensitive_string.h"

namespace nZVMEL200 {

// What kind of text an attribute holds. The names of channels and scales are told apart from other text by a cast.
class tAttributeSerializationStrategy;
class tChannelNameAttributeSerializationStrategy;
class tScaleNameAttributeSerializationStrategy;

template <class T, class Strategy = tAttributeSerializationStrategy> class tAttribute
    : public nZVORB100::tDerived<tAttribute<T, Strategy>, tAttribute<T>> {
  public:
    using nZVORB100::tDerived<tAttribute, tAttribute<T>>::tDerived;
};

template <class T> class tAttribute<T, tAttributeSerializationStrategy>
    : public nZVORB100::tDerived<tAttribute<T>, tAttributeBase> {
  public:
    using tValue = T;
    explicit tAttribute(u32 number) : tAttribute::tDerived(number) {}
    template <class Value> explicit tAttribute(tAttributeID<Value> typed) : tAttribute(typed.number) {
        static_assert(std::is_same_v<tStored<Value>, T>, "the catalogue has another type for this attribute");
    }

    const T& getDefaultValue() const { return defaultValue; }
    // The value as it was asked for.
    const T& getRequestedValue() const { return requestedValue; }
    // The value in force, after the retrieval strategy has brought it up to date.
    const T& getActualValue(tStatus2& status) {
        this->_invokeRetrievalStrategy(status);
        return actualValue;
    }
    // This overload is for reports, which are made in spite of an error.
    const T& getActualValue() {
        tStatus2 dropped;
        return getActualValue(dropped);
    }

    // Sets the actual value to one that an expert worked out. No range checks it, and whether the user set the
    // attribute is still known. Returns whether the value changed.
    bool setActualValue(T value) {
        if (actualValue == value) return false;
        actualValue = std::move(value);
        return true;
    }

    // Stores a value, which the range may refuse (kValueNotAllowed), and sends it to the running device when the
    // attribute has a committal strategy. If that fails, or the task cannot follow the change, the old value is
    // restored. Returns the strategy's answer, or else whether the value or its state changed.
    virtual u32 setValue(tAttributeState newState, const T& value, tStatus2& status);
    // Stores a value like setValue, but does not send it to the running device.
    u32 _storeValue(tAttributeState newState, const T& value, tStatus2& status);

    // Takes a value that is the default from now on. No strategy runs and no listener is called.
    void setDefaultValue(T value, tStatus2& status) {
        if (status.isFatal()) return;
        T requested(value), actual(value); // all copies are made before any value changes
        defaultValue = std::move(value);
        requestedValue = std::move(requested);
        actualValue = std::move(actual);
        this->state = tAttributeState::isDefault;
        this->changed = true;
    }
    // Goes back to the default, which is a change by the user like any other.
    virtual u32 restoreDefault(tStatus2& status);

    // The range lives longer than the attribute; null for none.
    void setRange(const tRange<tConstant<T>>* newRange) { range = newRange; }
    const tRange<tConstant<T>>* getRange() const { return range; }

    void describe(tReport& report) override;
    // Starts a report that the requested value is refused; the caller adds what is allowed.
    tReport refused() const { return _refused(requestedValue); }

    void exportUserDesiredValue(nZVORB100::iObjectWriter& writer, tStatus2& status) const override;
    void importUserDesiredValue(nZVORB100::iObjectReader& reader, tStatus2& status) override;

  protected:
    // Attributes that hold a list have no range.
    static constexpr bool kHasRanges = std::is_arithmetic_v<T> || std::is_convertible_v<T, std::u16string_view>;

    // Runs a change that is not refused by the lock, and tells the task when it is the user's and was accepted. The
    // task can still refuse it, such as when the hardware cannot be given back.
    template <class Change> u32 _change(bool isByUser, tStatus2& status, Change change) {
        if (!this->_mayChange(status)) return 0;
        if (!isByUser || !this->owner) return guarded(status, change);
        return guarded(status, [&] {
            tContent before = _getContent();
            const u32 result = change();
            if (status.isFatal()) return result;
            guarded(status, [&] { this->_tellOwner(status); });
            if (status.isNotFatal()) return result;
            _takeBack(std::move(before));
            return 0u;
        });
    }
    // Stores, and runs the committal strategy if there is one; the old value comes back when that fails.
    template <class Store> u32 _storeAndCommit(tStatus2& status, Store store);

    // The part of the attribute that is restored after a failure.
    struct tContent {
        T defaultValue, requestedValue, actualValue;
        tAttributeState state;
        bool changed;
    };
    tContent _getContent() const { return {defaultValue, requestedValue, actualValue, this->state, this->changed}; }
    void _putBack(tContent&& content) noexcept {
        defaultValue = std::move(content.defaultValue);
        requestedValue = std::move(content.requestedValue);
        actualValue = std::move(content.actualValue);
        this->state = content.state;
        this->changed = content.changed;
    }

    // Puts back what was there before a change that the task has refused.
    virtual void _takeBack(tContent&& before) { _putBack(std::move(before)); }

    // Whether the numbers stand for names, which a report shows instead.
    virtual bool _isEnumeration() const { return false; }
    tReport _refused(const T& value) const;

    T defaultValue{}, requestedValue{}, actualValue{};
    const tRange<tConstant<T>>* range = nullptr;
};

// Casts the attribute to a certain class. Raises kWrongInterface when it is of another class, or null.
template <class Attribute> Attribute* castToAttribute(iAttribute* attribute, tStatus2& status,
                                                      std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return nullptr;
    auto* wanted = nZVORB100::castTo<Attribute>(attribute);
    if (!wanted) raise(status, kWrongInterface, where);
    return wanted;
}

using tChannelNameAttribute = tAttribute<tCaseInsensitiveBasicString, tChannelNameAttributeSerializationStrategy>;
using tScaleNameAttribute = tAttribute<tCaseInsensitiveBasicString, tScaleNameAttributeSerializationStrategy>;

extern template class tAttribute<i32>;
extern template class tAttribute<u32>;
extern template class tAttribute<u64>;
extern template class tAttribute<double>;
extern template class tAttribute<tCaseInsensitiveBasicString>;
extern template class tAttribute<tTexts>;
extern template class tAttribute<std::vector<double>>;
extern template class tAttribute<std::vector<i32>>;
extern template class tAttribute<tCaseInsensitiveBasicString, tChannelNameAttributeSerializationStrategy>;
extern template class tAttribute<tCaseInsensitiveBasicString, tScaleNameAttributeSerializationStrategy>;

}

DECLARE_IDENTITY(nZVMEL200::tAttribute<i32>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<u32>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<u64>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<double>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<tCaseInsensitiveBasicString>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<tTexts>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<std::vector<double>>);
DECLARE_IDENTITY(nZVMEL200::tAttribute<std::vector<i32>>);
DECLARE_IDENTITY(nZVMEL200::tChannelNameAttribute);
DECLARE_IDENTITY(nZVMEL200::tScaleNameAttribute);

using nZVMEL200::castToAttribute;
using nZVMEL200::tAttribute;
using nZVMEL200::tChannelNameAttribute;
using nZVMEL200::tScaleNameAttribute;
