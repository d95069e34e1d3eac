#pragma once
// An attribute that tells an observer of every change, which the observer may refuse.

#include "framework/attributes/attribute.h"

namespace nZVMEL200 {

class iAttributeObserver {
  public:
    virtual ~iAttributeObserver() = default;
    // If the observer raises an error, the attribute is restored to `before`. Both arguments are of the same class.
    virtual void attributeChanged(const iAttribute& before, iAttribute& attribute, tStatus2& status) = 0;
};

template <class T, class Strategy = tAttributeSerializationStrategy> class tAttributeObservable
    : public nZVORB100::tDerived<tAttributeObservable<T, Strategy>, tAttribute<T, Strategy>> {
  public:
    using nZVORB100::tDerived<tAttributeObservable, tAttribute<T, Strategy>>::tDerived;

    // The observer is not owned, and may be null.
    void setObserver(iAttributeObserver* newObserver) { observer = newObserver; }

    // Unlike other attributes, this one keeps its new value when sending it to the device fails: the observer has acted
    // on it.
    u32 setValue(tAttributeState newState, const T& value, tStatus2& status) override {
        const bool isNew = !(this->requestedValue == value && this->state == newState);
        return this->_change(newState == tAttributeState::byUser && isNew, status, [&] {
            return _commit(_notify(status, [&] { return this->_storeValue(newState, value, status); }), status);
        });
    }
    u32 restoreDefault(tStatus2& status) override {
        if (this->owner && this->isDefault())
            return this->_change(false, status, [] { return 0u; }); // as in tAttribute
        return this->_change(true, status, [&] {
            setDefaultAndNotify(this->defaultValue, status);
            return _commit(status.isNotFatal(), status);
        });
    }
    // Sets a default and notifies the observer.
    void setDefaultAndNotify(T value, tStatus2& status) {
        _notify(status, [&] {
            this->setDefaultValue(value, status);
            return 1;
        });
    }

  private:
    // The observer has acted on the refused value, and hears that the old one is back.
    void _takeBack(typename tAttributeObservable::tContent&& before) override {
        tAttributeObservable refused(this->id);
        refused._putBack({std::move(this->defaultValue), std::move(this->requestedValue), std::move(this->actualValue),
                          this->state, this->changed});
        this->_putBack(std::move(before));
        tStatus2 dropped; // the caller learns why the task has refused
        if (observer) guarded(dropped, [&] { observer->attributeChanged(refused, *this, dropped); });
    }
    template <class Store> u32 _notify(tStatus2& status, Store store) {
        if (status.isFatal()) return 0;
        if (!observer) return store();
        auto old = this->_getContent();
        tAttributeObservable before(this->id);
        before._putBack(this->_getContent());
        const u32 result = store();
        guarded(status, [&] { observer->attributeChanged(before, *this, status); });
        if (status.isNotFatal()) return result;
        this->_putBack(std::move(old));
        return 0;
    }
    u32 _commit(u32 result, tStatus2& status) {
        return this->committalStrategy && status.isNotFatal() ? this->_invokeCommittalStrategy(status) : result;
    }

    iAttributeObserver* observer = nullptr;
};

extern template class tAttributeObservable<i32>;
extern template class tAttributeObservable<double>;
extern template class tAttributeObservable<tCaseInsensitiveBasicString>;
extern template class tAttributeObservable<tCaseInsensitiveBasicString, tChannelNameAttributeSerializationStrategy>;

}

DECLARE_IDENTITY(nZVMEL200::tAttributeObservable<i32>);
DECLARE_IDENTITY(nZVMEL200::tAttributeObservable<double>);
DECLARE_IDENTITY(nZVMEL200::tAttributeObservable<tCaseInsensitiveBasicString>);
DECLARE_IDENTITY(nZVMEL200::tAttributeObservable<tCaseInsensitiveBasicString,
                                                 nZVMEL200::tChannelNameAttributeSerializationStrategy>);

using nZVMEL200::tAttributeObservable;
