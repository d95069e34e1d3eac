// The attributes and capabilities of digital tasks.

#include "framework/attributes/catalogue/device.h"
#include "framework/digital/base_device_capabilities.h"
#include "framework/experts/timing_expert.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

// Digital tasks keep attributes at three levels: the task, the channel and the single line. These
// tests cover how they are found by name, which of them exist for a direction, and in what order
// and form they are exported.
class Attributes : public DigitalFixture {
  protected:
    Attributes() { plug(kNarrow); }

    // What stands between the nine attributes of the transfer and those of every digital channel.
    std::vector<u8> exportLines(tMeasurementTask& task, const std::u16string& channel) {
        // The whole export is cut by searching it for two attributes that are also exported alone:
        // kDOOnboardMemoryOnly, which ends the transfer group, and kChannelType, which follows the
        // lines. What lies between them belongs to the lines, so the result depends on that order
        // of the export.
        nZVORB100::tByteWriter whole, last, next;
        task.getChannelExpert(channel, status)->exportChannelAttributes(whole, status);
        // A failed export gives an empty result and leaves its code in status for the caller to
        // take.
        if (status.isFatal()) return {};
        nZVMEL200::iAttributeProvider& own =
            *castTo<nZVMEL200::iAttributeProvider>(task.getChannelExpert(channel, status));
        own.getAttribute(kDOOnboardMemoryOnly, status)->exportUserDesiredValue(last, status);
        own.getAttribute(kChannelType, status)->exportUserDesiredValue(next, status);
        const auto& bytes = whole.getBytes();
        return {std::ranges::search(bytes, last.getBytes()).end(), std::ranges::search(bytes, next.getBytes()).begin()};
    }
};

TEST_F(Attributes, LinesHaveTheirOwn) {
    const auto task = makeInput({u"port0/line0:3", u"port1/line2"});
    // The line is set by its own name although it was added as part of line0:3. It is found again
    // with the device in front and in other case, and its neighbour line1 keeps the default 0.
    task->set(kOption8662, u"port0/line2", 7u, status);
    task->set(kOption11988, u"port1/line2", u"text", status);
    task->verify(status);
    EXPECT_EQ(task->get(kOption8662, u"Dev1/PORT0/line2", status), 7u);
    EXPECT_EQ(task->get(kOption8662, u"port0/line1", status), 0u);
    EXPECT_EQ(task->get(kOption11988, u"Dev1/port1/line2", status), u"text");
    // Removing the channel takes its lines along, so a name that worked before is now refused.
    task->removeChannel(u"port0/line0:3", status);
    ASSERT_OK(status);
    task->get(kOption8662, u"port0/line2", status);
    EXPECT_EQ(takeCode(), -200197);
}

TEST_F(Attributes, ExportOfLines) {
    const std::u16string channel = u"port0/line0:3";
    const auto task = makeInput({channel});
    // As long as no line has a user value, the lines add nothing to the export.
    EXPECT_TRUE(exportLines(*task, channel).empty());

    // Builds the expected bytes. Each value takes 16: the id 8663, a 1 and the number itself.
    // Several values are enclosed by a head and the end mark 65535, a single one stands bare.
    const auto expect = [&](std::vector<double> values) {
        nZVORB100::tByteWriter form;
        i32 code = 0;
        if (values.size() > 1) form.writeU16(16, code), form.writeU32(76, code);
        for (const double value : values) form.writeU32(8663, code), form.writeU32(1, code), form.writeF64(value, code);
        if (values.size() > 1) form.writeU16(65535, code);
        EXPECT_EQ(exportLines(*task, channel), form.getBytes());
    };
    task->set(kOption8663, u"port0/line1", 2.5, status);
    task->start(status);
    // One line has a value, so exporting would have to give the other three theirs as well, which
    // a running task refuses. After the stop the same call succeeds.
    exportLines(*task, channel);
    EXPECT_EQ(takeCode(), -200557) << "the other lines cannot become user-set";
    task->stop(status);
    // Setting line1 alone brings all four lines into the export, the others with their default
    // 0.0.
    expect({0.0, 2.5, 0.0, 0.0});
    for (const char16_t* line : {u"port0/line0", u"port0/line2", u"port0/line3"})
        task->set(kOption8663, line, 2.5, status);
    // Now that all four lines agree, one value stands for the whole channel.
    expect({2.5});
    ASSERT_OK(status);
}

TEST_F(Attributes, FollowTheDirection) {
    for (const bool isOutput : {false, true}) {
        const auto task = makeTask({u"port0"}, isOutput);
        // Some of these attributes belong to the task and others to the channel, so being found in
        // either place counts.
        const auto has = [&](u32 id) {
            return task->getAttribute(id, status) || task->getAttribute(id, u"port0", status);
        };
        // clang-format off
        const u32 ofInput[]{kOverwriteMode, kInputBufferSize, kReadWaitMode, kReadSleepTime, kInputFIFOSize,
            kChangeDetectionOverflow, kChangeDetectionRisingLines, kChangeDetectionFallingLines,
            kChangeDetectionDestinations, kDITransferMechanism, kDITransferCondition, kDITristate};
        // Both lists are tried in both directions, so an attribute that turns up on the wrong side
        // fails as well as one that is missing.
        const u32 ofOutput[]{kRegenerationMode, kOutputBufferSize, kWriteWaitMode, kWriteSleepTime, kOutputFIFOSize,
            kDOOnboardMemoryOnly, kDOTransferMechanism, kDOTransferCondition};
        // clang-format on
        for (const u32 id : ofInput) EXPECT_EQ(has(id), !isOutput) << id;
        for (const u32 id : ofOutput) EXPECT_EQ(has(id), isOutput) << id;
    }
}

TEST_F(Attributes, AChannelTypeThatIsNotDigitalIsReportedOnce) {
    const auto task = makeInput({u"port0"});
    task->set(kChannelType, u"port0", tChannelType::analogInput, status);
    EXPECT_EQ(takeCode(), -200077);
    // The range is what refused the value above. Without it the second set gets through, and the
    // wrong type is met only when an attribute that depends on it is looked up.
    castTo<tAttribute<i32>>(task->getAttribute(kChannelType, u"port0", status))->setRange(nullptr);
    task->set(kChannelType, u"port0", tChannelType::analogInput, status);
    // The first lookup reports the type and the second is silent, so the order of the codes is the
    // point of the loop.
    for (const i32 code : {-223752, 0}) {
        task->getAttribute(kDITransferMechanism, u"port0", status);
        EXPECT_EQ(takeCode(), code);
    }
}

TEST_F(Attributes, OrderOfTheExports) {
    const auto task = makeInput({u"port0"});
    // Neither list is in numerical order. They are compared as sequences, so moving an attribute
    // within the export fails here even if nothing is lost.
    const std::vector<u32> timing{8598, 8597, 8599,  5731, 8980, 8981, 8596, 4865,
                                  4932, 6226, 12540, 4864, 4880, 4935, 8784, 8783};
    const std::vector<u32> transfer{8803, 8804, 12290, 10896, 8806, 8807, 12291, 10897, 8805};
    nZVORB100::tByteWriter ofTiming, ofChannel;
    task->queryExpert<nZVMEL200::iTimingExpert>(status)->exportAttributes(ofTiming, status);
    task->getChannelExpert(u"port0", status)->exportChannelAttributes(ofChannel, status);
    EXPECT_EQ(listExportedIDs(ofTiming, timing), timing);
    EXPECT_EQ(listExportedIDs(ofChannel, transfer), transfer);
}

using StaticCapabilities = DigitalFixture;

TEST_F(StaticCapabilities, AnswerEveryQuery) {
    tTask task;
    const auto create = [&](const IwqsObjectEZPtr& device) {
        auto made = createInstanceOf<nZVSDDX000::iSDDXDeviceCapabilities>("nZVQLR100::tSDDXDeviceCapabilities", status);
        made->initialize(task, device, status);
        return made;
    };
    // Each plug adds a device and makes it the current board. The wide one comes last and is
    // therefore Dev3, which the queries after the loop rely on.
    for (const auto& [product, powerUp, tristate] :
         {std::tuple(kDSub, true, false), {kEntry, false, true}, {kWide, true, true}}) {
        plug(product);
        const auto device = create({computer.configuration, board->getGUID()});
        EXPECT_EQ(device->supportsPowerUpStates(), powerUp);
        EXPECT_EQ(device->supportsTristate(), tristate);
        EXPECT_EQ(device->getProductNumber(), product);
    }
    const auto device = create({computer.configuration, board->getGUID()});
    EXPECT_EQ(device->getDeviceGUID(), board->getGUID());
    EXPECT_TRUE(device->getDeviceName() == u"Dev3");
    EXPECT_EQ(device->getPortCapsList().size(), 3u);
    // Port 0 has 32 of the 48 lines, the other two ports share the remaining 16.
    EXPECT_EQ(device->getPhysicalChannelWithPortList().size(), 48u);
    EXPECT_EQ(device->findPortCapsByNumber(0)->lineCount, 32u);
    EXPECT_FALSE(device->findPortCapsByNumber(3));
    // A falling range keeps its order: line5:3 gives line5, line4 and line3, so index 2 is line3.
    EXPECT_EQ(device->expandPhysicalChannel(u"port2/line5:3", status).at(2),
              device->findPhysicalChannelWithPortByName(u"port2/line3"));
    nZVAVL100::tValue<double> rate;
    device->getDeviceAttribute(kDIMaximumRate, {}, rate, status);
    EXPECT_EQ(rate.get(), 1e6);
    EXPECT_TRUE(device->supportsLineAccess());
    EXPECT_FALSE(device->getIsSimulated() || device->hasWatchdog() || device->supportsHandshaking() ||
                 device->supportsOpenCollector());
    EXPECT_EQ(device->getProductVariant(), 0u);
    EXPECT_EQ(device->getWarmUpTime(), 900.0);
    ASSERT_OK(status);

    // The argument is evaluated before the body runs, so takeCode sees the code of the very query
    // in the argument. Taking it also clears the way for the next query. Numbers of things answer
    // 0, names are empty and times are -1.0.
    const auto isRefused = [&](bool hasNoAnswer) { return takeCode() == -50150 && hasNoAnswer; };
    EXPECT_TRUE(isRefused(device->getWatchdogPorts(status) == 0));
    EXPECT_TRUE(isRefused(device->getWatchdogCounterBits(status) == 0));
    EXPECT_TRUE(isRefused(device->getWatchdogSupervisorName(status).empty()));
    EXPECT_TRUE(isRefused(device->getWatchdogTimebase(status) == -1.0));
    EXPECT_TRUE(isRefused(device->getShortestWatchdogTimeout(status) == -1.0));
    EXPECT_TRUE(isRefused(device->getLongestWatchdogTimeout(status) == -1.0));
    // Without a configuration and a device the initialization itself is refused.
    create({});
    EXPECT_EQ(takeCode(), -50004);
}

}
