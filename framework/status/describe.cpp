#include "framework/status/describe.h"

#include "framework/attributes/attribute_info.h"
#include "framework/status/catalogue/output.h"
#include "framework/status/code_text.h"
#include "framework/status/description.h"
#include "framework/status/device_names.h"
#include "framework/values/number_text.h"
#include "framework/values/utf.h"

#include <optional>
#include <span>

namespace nZVMDBG100 {
namespace {

class tSentenceTranslator final : public iReportableTranslator {
  public:
    std::u16string textOf(i64 value) const override { return toText(value); }
    std::u16string textOf(u64 value) const override { return toText(value); }
    std::u16string textOf(double value) const override {
        constexpr double smallest = 1e-300; // ranges that leave out 0 begin below
        return value > 0.0 && value < smallest ? u"a little more than 0" : toText(value);
    }
    std::u16string textOf(std::u16string_view value) const override { return u'"' + std::u16string(value) + u'"'; }
    std::u16string textOfAttribute(u32 id) const override {
        const tAttributeInfo* info = findAttribute(id);
        if (!info) return u"attribute " + toText(u64(id));
        return u"attribute " + toUtf16(info->name) + u" (" + toText(u64(id)) + u", " + toUtf16(info->description) +
               u')';
    }
    std::u16string textOfEnumValue(u32 id, u32 value) const override {
        const tAttributeInfo* info = findAttribute(id);
        return info && !info->values.empty() ? toUtf16(info->nameOf(static_cast<i32>(value))) : toText(u64(value));
    }
};

// What stands in front of an item; an attribute says itself what it is.
std::u16string_view leadOf(tReportKey key, i32 code) {
    switch (key) {
    case tReportKey::channelName:
    case tReportKey::taskChannel: return u"channel ";
    case tReportKey::physicalChannel: return u"physical channel ";
    case tReportKey::samplesPerChannel: return u"samples per channel ";
    case tReportKey::missingAttributeID: return u"not set: ";
    case tReportKey::totalSamples:
        if (code == kBufferBelowTransfer) return u"smallest buffer size ";
        [[fallthrough]];
    case tReportKey::bufferSize: return u"samples in the buffer ";
    case tReportKey::fifoDepth:
    case tReportKey::onboardSamples: return u"samples in the onboard memory ";
    case tReportKey::device:
    case tReportKey::deviceName: return u"device ";
    case tReportKey::customScaleName: return u"scale ";
    case tReportKey::allowedImpedance:
    case tReportKey::allowedValues:
    case tReportKey::allowedEnumValues:
    case tReportKey::allowedTerminals: return u"allowed: ";
    case tReportKey::upperBound: return u"at most ";
    case tReportKey::lowerBound: return u"at least ";
    case tReportKey::filteredTerminal:
    case tReportKey::terminal: return u"terminal ";
    case tReportKey::earlierValue: return u"requested before: ";
    case tReportKey::helpTopic: return u"see ";
    case tReportKey::rate: return u"rate ";
    case tReportKey::lowestRate: return u"lowest allowed ";
    case tReportKey::highestRate: return u"highest allowed ";
    case tReportKey::channelCount: return u"number of channels ";
    case tReportKey::fewestSamples: return u"fewest samples ";
    case tReportKey::mostSamples: return u"most samples ";
    case tReportKey::mostPosttriggerSamples: return u"most samples after the trigger ";
    case tReportKey::highestScanRate: return u"highest rate ";
    case tReportKey::scanRateOfSeveralChannels: return u"highest rate with time to settle ";
    case tReportKey::scanRateOfConverter: return u"highest rate of the converter ";
    case tReportKey::timeout: return u"timeout ";
    case tReportKey::mostRecordSamples: return u"most samples of a record ";
    case tReportKey::mostRecords: return u"most records ";
    case tReportKey::step: return u"in steps of ";
    case tReportKey::offendingValue:
    case tReportKey::attributeValue:
    case tReportKey::refusedValue:
    case tReportKey::conflictingValue: return u"value ";
    default: return {};
    }
}

constexpr bool isValue(tReportKey key) {
    return key == tReportKey::attributeValue || key == tReportKey::refusedValue ||
           key == tReportKey::conflictingValue || key == tReportKey::offendingValue;
}

// Null unless the item is one text.
const std::u16string* findText(const iVariantReportable* item) {
    const auto* const texts = castTo<tIntrinsicTypeReportable<std::u16string>>(item);
    return texts && texts->getValues().size() == 1 ? &texts->getValues().front() : nullptr;
}

// An empty list of allowed values is a heading when the values follow it as items of their own.
bool isHeading(std::span<const tStatus2Description::tItem> items, std::size_t index) {
    if (items[index].key != tReportKey::allowedValues || index + 1 == items.size()) return false;
    return items[index + 1].key == tReportKey::conflictingValue &&
           items[index].value->equals(tIntrinsicTypeReportable<u32>());
}

}

std::u16string describe(const tStatus2& status) {
    std::u16string sentence(textOfCode(status.getCode()));
    if (const tStatus2Description* description = status.getDescription()) {
        if (const auto* const own = findText(description->find(tReportKey::sentence))) sentence = *own;
        const tSentenceTranslator translator;
        tStatus2 translating;
        std::u16string_view separator = u": ";
        bool afterAttribute = false;
        std::optional<tReportKey> lastKey;
        bool isUnderHeading = false;
        const auto& items = description->getItems();
        for (std::size_t i = 0; i < items.size(); ++i) {
            const auto& item = items[i].value;
            if (items[i].key == tReportKey::sentence) continue;
            isUnderHeading = isUnderHeading && items[i].key == tReportKey::conflictingValue;
            const tReportKey key = isUnderHeading ? tReportKey::allowedValues : items[i].key;
            if (isHeading(items, i)) {
                isUnderHeading = true;
                continue;
            }
            if (afterAttribute && isValue(key))
                sentence += u" = ";
            else if (key == lastKey && (key == tReportKey::allowedValues || key == tReportKey::allowedEnumValues))
                sentence += u", ";
            else
                (sentence += separator) += leadOf(key, status.getCode());
            if (const auto* const guid = key == tReportKey::device ? findText(item.get()) : nullptr)
                sentence += translator.textOf(getDeviceName(*guid));
            else
                item->translate(translator, sentence, translating);
            separator = u"; ";
            lastKey = key;
            afterAttribute = castTo<tPropertyIDReportable>(item.get()) != nullptr;
        }
    }
    if (status.getCode() != 0) ((sentence += u" (code ") += toText(i64(status.getCode()))) += u')';
    return sentence += u'.';
}

}
