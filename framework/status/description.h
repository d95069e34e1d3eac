#pragma once
// What a failure is about: report items under numeric keys, in the order in which they were added. Keys may repeat.

#include "framework/status/report_item.h"

namespace nZVMDBG100 {

// The key of a report item. The number is part of the external form.
enum class tReportKey : u32 {
    channelName = 0,
    device = 1, // its GUID
    filteredTerminal = 2,
    terminal = 5,
    allowedValues = 19,
    conflictingValue = 25,
    physicalChannel = 30,
    requestedChannelName = 31,
    refusedValue = 36,
    allowedTerminals = 42,
    attributeID = 43,
    channelCount = 45,
    samplesPerChannel = 48,
    taskChannel = 69,
    rate = 81,
    attributeValue = 83,
    bufferSize = 84,
    fewestSamples = 85,
    totalSamples = 100,
    connectedChannels = 108,
    allowedImpedance = 112,
    upperBound = 115,
    lowerBound = 116,
    missingAttributeID = 122,
    offendingValue = 133,
    highestScanRate = 136,
    fifoDepth = 141,
    customScaleName = 145,
    secondChannelName = 148,
    mostSamples = 153,
    deviceName = 158,
    listedAttributeID = 166,
    mostRecordSamples = 167,
    mostRecords = 168,
    step = 170,
    lowestRate = 179,
    highestRate = 180,
    allowedEnumValues = 197,
    timeout = 200,
    mostPosttriggerSamples = 205,
    scanRateOfSeveralChannels = 208,
    scanRateOfConverter = 209,
    listIndex = 213,
    earlierValue = 227,
    usageType = 238,
    onboardSamples = 263,
    helpTopic = 435,
    name = 1000,     // of a class, a file or a setting
    sentence = 1001, // what is wrong, in place of the general sentence of the code
};

class tStatus2Description : public nZVORB100::tRegistered<tStatus2Description, nZVORB100::iCloneableExternalizable> {
  public:
    struct tItem {
        tReportKey key;
        std::shared_ptr<const iVariantReportable> value;
    };

    void addReportItem(tReportKey key, std::shared_ptr<const iVariantReportable> value);
    const std::vector<tItem>& getItems() const { return items; }
    // The first item under that key, or null.
    const iVariantReportable* find(tReportKey key) const;

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

  private:
    std::vector<tItem> items; // items never change, so copies share them
};

}

DECLARE_IDENTITY(nZVMDBG100::tStatus2Description);

using nZVMDBG100::tReportKey;
using nZVMDBG100::tStatus2Description;
