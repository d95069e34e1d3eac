// Digital lines that are read and written on demand.

#include "plugin/boards/device_descriptor.h"
#include "tests/plugin/digital/tasks/digital_fixture.h"

namespace {

using OnDemand = DigitalFixture;

TEST_F(OnDemand, EveryPortOfEveryBoardWorksInItsDirections) {
    std::set<std::string_view> experts;
    for (const tDeviceDescriptor& product : nBoards::getDeviceDescriptors()) {
        if (!product.digital) continue;
        SCOPED_TRACE(product.productID);
        plug(product.productID);
        experts.insert(product.getExpertClass(product.channels.digital.front()));
        for (u32 number = 0; number < product.digital->ports.size(); ++number) {
            const nBoards::tPort& port = product.digital->ports[number];
            const std::u16string name = toUtf16("port" + std::to_string(number));
            const u32 mask = ~0u >> (32 - port.lines), outside = 0xC3A596E9 & mask, driven = ~outside & mask;
            apply(number, outside, mask);
            const auto input = makeInput({name}), output = makeOutput({name});
            input->commit(status);
            EXPECT_EQ(read(*input, 1), tValues{double(outside)});
            input->uncommit(status);
            write(*output, {double(driven)});
            if (port.direction == nBoards::tDirection::input) {
                EXPECT_TRUE(listTextItems(status).ends_with("30=" + toUtf8(name) + "/line0"));
                EXPECT_EQ(takeCode(), -200012);
                continue;
            }
            EXPECT_EQ(look(number, mask), driven);
            EXPECT_EQ(read(*output, 1), tValues{double(driven)});
            ASSERT_OK(status);
        }
        EXPECT_EQ(board->getHeldCount(), 0u);
    }
    EXPECT_EQ(experts.size(), 3u);
}

TEST_F(OnDemand, BitsFollowTheNamesOfSeveralChannelsAndPorts) {
    plug(kWide);
    const auto task = makeOutput({u"port2/line7:5", u"port0/line28:31", u"port0/line1", u"PORT2/line0:1"});
    write(*task, {1, 9, 1, 2});
    EXPECT_EQ(look(0, ~0u), 0x90000002);
    EXPECT_EQ(look(2), 0x82u);
    EXPECT_EQ(read(*task, 1), (tValues{1, 9, 1, 2}));

    task->removeChannel(u"port0/line28:31", status);
    task->removeChannel(u"port0/line1", status);
    write(*task, {6, 1});
    EXPECT_EQ(look(0, ~0u), 0x90000002);
    EXPECT_EQ(look(2), 0x61u);
    ASSERT_OK(status);
}

TEST_F(OnDemand, ALineIsFoundByItsOtherNamesToo) {
    plug(kNarrow);
    const auto task = makeOutput({u"line7", u"txf1:2", u"Line19"});
    write(*task, {1, 3, 1});
    ASSERT_OK(status);
    EXPECT_EQ(look(0), 0x80u);
    EXPECT_EQ(look(1), 0x06u);
    EXPECT_EQ(look(2), 0x08u);
    addLines(*task, u"port1/line1", true, status);
    EXPECT_NE(takeCode(), 0) << "the task has it as TXF1";
}

TEST_F(OnDemand, ARefusedValueChangesNothing) {
    plug(kNarrow);
    const auto task = makeOutput({u"port0/line0:2"});
    for (const double value : {-1.0, -0.25, 0.5, 6.999999, 8.0, 4294967297.0, 1e300, std::nan("")}) {
        tValues block(100, 5);
        block[40] = value;
        write(*task, block);
        EXPECT_EQ(listTextItems(status), "0=port0/line0:2");
        EXPECT_EQ(takeCode(), -200077) << value;
        EXPECT_EQ(look(0), 0u);
    }
}

TEST_F(OnDemand, TwoTasksShareAPortButNoLine) {
    plug(kNarrow);
    const auto low = makeOutput({u"port1/line0:3"}), high = makeOutput({u"port1/line4:7"});
    write(*low, {0xA});
    write(*high, {0x5});
    write(*low, {0x3});
    EXPECT_EQ(look(1), 0x53u);
    ASSERT_OK(status);
    for (const bool isOutput : {true, false}) {
        makeTask({u"port1/line3"}, isOutput)->commit(status);
        EXPECT_EQ(takeCode(), -50006);
    }
}

TEST_F(OnDemand, LinesStayDrivenUntilAnInputReleasesThem) {
    plug(kNarrow);
    apply(0, 0x0F);
    auto output = makeOutput({u"port0"});
    output->start(status);
    EXPECT_EQ(look(0), 0x0Fu) << "before the first write";
    write(*output, {0xF0});
    output.reset();
    apply(0, 0x03);

    const auto input = makeInput({u"port0/line0:5"});
    input->set(kDITristate, u"port0/line0:5", 0u, status);
    input->start(status);
    EXPECT_EQ(read(*input, 1), tValues{0x30});
    input->stop(status);
    input->set(kDITristate, u"port0/line0:5", 1u, status);
    input->commit(status);
    EXPECT_EQ(look(0), 0xC3u);
    ASSERT_OK(status);
}

TEST_F(OnDemand, FixedPortsAdmitNoTristate) {
    plug(kDSub);
    const auto task = makeInput({u"port0"});
    EXPECT_EQ(task->get(kDITristate, u"port0", status), 0u);
    task->set(kDITristate, u"port0", 1u, status);
    EXPECT_EQ(takeCode(), -200077);
}

TEST_F(OnDemand, ALineThatIsATerminalClocksAnotherTask) {
    plug(kNarrow);
    const auto input = makeInput({u"port0"}), strobe = makeOutput({u"port1/line0"});
    setClock(*input, 2, status);
    input->start(status);
    for (const u32 levels : {0x12, 0x34}) {
        apply(0, levels);
        write(*strobe, {1, 0});
    }
    EXPECT_EQ(read(*input, 2), (tValues{0x12, 0x34}));
    ASSERT_OK(status);
}

TEST_F(OnDemand, ChannelsThatCannotBeAdded) {
    plug(kEntry);
    const auto task = makeInput({u"port1/line2:5"});
    for (const char16_t* name : {u"port0/line0:2", u"port0/line1:", u"port2", u"port0:1"}) {
        add(*task, name, status);
        EXPECT_EQ(takeCode(), -200170);
    }
    add(*task, u"port1/line7:5", status);
    EXPECT_EQ(listTextItems(status), "30=port1/line5 0=port1/line2:5 0=port1/line7:5");
    EXPECT_EQ(takeCode(), -200371);
    addLines(*task, u"port1/line7:6", true, status);
    task->verify(status);
    EXPECT_EQ(getAttributesNamedIn(status), std::vector<u32>{kChannelType});
    EXPECT_EQ(takeCode(), -200106);
}

}
