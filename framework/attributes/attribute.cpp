/*
 * Holds the template bodies behind typed attributes: storing, refusing, describing, exporting and
 * importing a value. An attribute keeps the requested value beside the actual one, which may have
 * been coerced into the range. setValue and restoreDefault both go through _change and
 * _storeAndCommit, which undoes the change when a committal strategy fails. Since the bodies are
 * here, the value types are instantiated at the end, and a new type needs its line there.
 */
#include "framework/attributes/attribute_observable.h"
#include "framework/attributes/provider.h"
#include "framework/broker/fields.h"

namespace nZVMEL200 {
namespace {

using nZVORB100::iObjectReader;
using nZVORB100::iObjectWriter;

// Visits the range that refused a value and adds to the report what would have been allowed;
// without a range it adds nothing.
template <class T> struct tAddRange {
    tReport& report;
    bool isEnumeration;

    void operator()(const tNoRange&) const {}
    void operator()(const tBetween<T>& range) const { report.between(range.low, range.high); }
    // Only the ends of a grid are reported, not its step.
    void operator()(const tGrid<T>& range) const { report.between(range.low, range.high); }
    void operator()(const tOneOf<T>& range) const {
        if constexpr (std::is_same_v<T, i32>)
            if (isEnumeration) {
                // Enumeration values are stored as i32 but reported as tEnumValue, so that they
                // can be told from plain numbers.
                for (const T value : range.values()) report.add(tReportKey::allowedValues, tEnumValue(value));
                return;
            }
        report.allowed(std::vector<T>(range.values().begin(), range.values().end()));
    }
};

}

// A locked owner refuses the change unless the attribute has a committal strategy. The last line
// also catches a failure of isLocked itself.
bool tAttributeBase::_mayChange(tStatus2& status) const {
    if (status.isFatal()) return false;
    if (owner && owner->isLocked(status) && !committalStrategy) setStatusAndDescription(kLocked, status);
    return status.isNotFatal();
}

// The owner hears nothing of a failed change, nor of one whose strategy replaces the compile.
void tAttributeBase::_tellOwner(tStatus2& status) const {
    if (status.isFatal() || !owner || (committalStrategy && committalStrategy->replacesCompile())) return;
    owner->afterUserChange(*this, status);
}

template <class T> tReport tAttribute<T>::_refused(const T& value) const {
    if constexpr (std::is_same_v<T, i32>)
        if (_isEnumeration()) return about(this->id).refused(tEnumValue(value));
    return about(this->id).refused(value);
}

// Reports the actual value, which can differ from what the user asked for.
template <class T> void tAttribute<T>::describe(tReport& report) {
    const T& value = getActualValue();
    report.attributeID(this->id);
    if constexpr (std::is_same_v<T, i32>)
        if (_isEnumeration()) {
            report.value(tEnumValue(value));
            return;
        }
    report.value(value);
}

// Returns 1 when something was stored, and 0 when the change was refused or value and state are
// both as before. The same value with another state is stored.
template <class T> u32 tAttribute<T>::_storeValue(tAttributeState newState, const T& value, tStatus2& status) {
    if (!this->_mayChange(status)) return 0;
    if (requestedValue == value && this->state == newState) return 0;
    // Only the copy named actual is coerced, and no member is touched until that has worked, so a
    // refused value leaves the attribute as it was. If a range turns 0.9 into 1.0, the request
    // stays 0.9 and the actual value is 1.0.
    T requested(value), actual(value);
    // The default can always be set, also when it is not in the range.
    if constexpr (kHasRanges)
        if (range && value != defaultValue && !coerce(*range, actual)) {
            tReport report = _refused(value);
            std::visit(tAddRange<tConstant<T>>{report, _isEnumeration()}, *range);
            raise(status, kValueNotAllowed, report);
            return 0;
        }
    requestedValue = std::move(requested);
    actualValue = std::move(actual);
    this->state = newState;
    this->changed = true;
    return 1;
}

template <class T> template <class Store> u32 tAttribute<T>::_storeAndCommit(tStatus2& status, Store store) {
    if (!this->committalStrategy) return store();
    // The content is saved before the store because the strategy works on the new value and may
    // fail. The result is then the strategy's, not that of store, and the strategy runs even if
    // store changed nothing.
    tContent before = _getContent();
    store();
    const u32 result = guarded(status, [&] { return this->_invokeCommittalStrategy(status); });
    if (status.isNotFatal()) return result;
    _putBack(std::move(before));
    return 0;
}

template <class T> u32 tAttribute<T>::setValue(tAttributeState newState, const T& value, tStatus2& status) {
    // Must be worked out before the store, after which value and state would match. Only a new
    // value from the user passes true to _change.
    const bool isNew = !(requestedValue == value && this->state == newState);
    return _change(newState == tAttributeState::byUser && isNew, status,
                   [&] { return _storeAndCommit(status, [&] { return _storeValue(newState, value, status); }); });
}

template <class T> u32 tAttribute<T>::restoreDefault(tStatus2& status) {
    // For the user nothing changes. An expert, which calls this without the task, also takes back the actual value.
    if (this->owner && this->isDefault()) return _change(false, status, [] { return 0u; });
    return _change(true, status, [&] {
        return _storeAndCommit(status, [&] {
            // Runs inside _storeAndCommit, so a strategy that fails brings the former value back.
            setDefaultValue(defaultValue, status);
            return 1u;
        });
    });
}

// Writes the ID, the state and the requested value, but not the actual one: an import goes through
// setValue, which coerces again.
template <class T> void tAttribute<T>::exportUserDesiredValue(iObjectWriter& writer, tStatus2& status) const {
    auto code = status.plain();
    nZVORB100::tFieldWriter{writer, code}(this->id, static_cast<u32>(this->state), requestedValue);
}

template <class T> void tAttribute<T>::importUserDesiredValue(iObjectReader& reader, tStatus2& status) {
    if (status.isFatal()) return;
    u32 writtenID = 0, writtenState = 0;
    T value{};
    {
        auto code = status.plain();
        // All three fields are read whatever the state, in the order of the export. The block ends
        // the life of code before status is used again.
        nZVORB100::tFieldReader{reader, code}(writtenID, writtenState, value);
    }
    if (writtenID != this->id) this->setStatusAndDescription(kUndefined, status);
    // A value that was not set by the user is read but not applied.
    if (tAttributeState(writtenState) == tAttributeState::byUser) setValue(tAttributeState::byUser, value, status);
}

// Other source files can link only against the instantiations listed here.
template class tAttribute<i32>;
template class tAttribute<u32>;
template class tAttribute<u64>;
template class tAttribute<double>;
template class tAttribute<tCaseInsensitiveBasicString>;
template class tAttribute<tTexts>;
template class tAttribute<std::vector<double>>;
template class tAttribute<std::vector<i32>>;
template class tAttribute<tCaseInsensitiveBasicString, tChannelNameAttributeSerializationStrategy>;
template class tAttribute<tCaseInsensitiveBasicString, tScaleNameAttributeSerializationStrategy>;
template class tAttributeObservable<i32>;
template class tAttributeObservable<double>;
template class tAttributeObservable<tCaseInsensitiveBasicString>;
template class tAttributeObservable<tCaseInsensitiveBasicString, tChannelNameAttributeSerializationStrategy>;

}

DEFINE_IDENTITY(nZVMEL200::iTaskFacade);
DEFINE_IDENTITY(nZVMEL200::iAttribute);
DEFINE_IDENTITY(nZVMEL200::iAttributeCommittalStrategy);
DEFINE_IDENTITY(nZVMEL200::iAttributeRetrievalStrategy);
DEFINE_IDENTITY(nZVMEL200::tAttributeBase);
DEFINE_IDENTITY(nZVMEL200::iAttributeProvider);
DEFINE_IDENTITY(nZVMEL200::iAttributeRangeInitializer);
DEFINE_IDENTITY(nZVMEL200::tAttribute<i32>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<u32>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<u64>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<double>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<tCaseInsensitiveBasicString>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<tTexts>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<std::vector<double>>);
DEFINE_IDENTITY(nZVMEL200::tAttribute<std::vector<i32>>);
DEFINE_IDENTITY(nZVMEL200::tChannelNameAttribute);
DEFINE_IDENTITY(nZVMEL200::tScaleNameAttribute);
DEFINE_IDENTITY(nZVMEL200::tAttributeObservable<i32>);
DEFINE_IDENTITY(nZVMEL200::tAttributeObservable<double>);
DEFINE_IDENTITY(nZVMEL200::tAttributeObservable<tCaseInsensitiveBasicString>);
// The comma between the template arguments splits them into two macro arguments, so
// DEFINE_IDENTITY has to accept more than one.
DEFINE_IDENTITY(nZVMEL200::tAttributeObservable<tCaseInsensitiveBasicString,
                                                nZVMEL200::tChannelNameAttributeSerializationStrategy>);
