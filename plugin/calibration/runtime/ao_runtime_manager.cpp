#include "plugin/calibration/runtime/ao_runtime_manager.h"

#include "framework/platform/host_name.h"
#include "framework/runtime/control_operation.h"
#include "framework/status/always.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/stream_proxy.h"
#include "plugin/settings/ao_first_generation.h"
#include "plugin/settings/ao_resources.h"
#include "plugin/settings/ao_second_generation.h"
#include "plugin/settings/fields/ao_codes.h"
#include "plugin/support/primitive_names.h"

#include <utility>

namespace nZVQLR100 {

constexpr u32 kKernel = tEnvironmentID::kKernel;

iAORuntimeManager::iAORuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, std::string_view className,
                                     tStatus2& status)
    : device(std::move(driver)), board(product), runtime(device.getHostName(), status), name(className),
      channels(board.outputCount) {}

iAORuntimeManager::tChannel* iAORuntimeManager::find(u32 channel, tStatus2& status) {
    if (runtime.get(status) && channel >= channels.size()) raise(status, kOutOfRange);
    return status.isFatal() ? nullptr : &channels[channel];
}

tGeneralIdentifier iAORuntimeManager::identify(std::string_view primitive, u32 number) const {
    return {device.getDeviceGUID(), std::string(primitive), static_cast<i32>(number)};
}

void iAORuntimeManager::configure(const tDACSetup& setup, bool groundsReference, tStatus2& status) {
    tChannel* const channel = find(setup.channel, status);
    guarded(status, [&] {
        _startGroundReference(status);
        if (status.isFatal()) return;
        if (std::exchange(channel->isRunning, false))
            runtime.send(channel->dacID, tControlOperation::kUncommit, status);
        const u32 servedID = _setUpDAC(setup, *channel, status);
        if (channel->proxyID == kNoPrimitive) channel->proxyID = addStreamProxy(setup.channel, servedID, status);
        runtime.commit(status);
        runtime.send(channel->dacID, tControlOperation::kCommit, status);
        channel->isRunning = status.isNotFatal();
        _groundReference(groundsReference, status);
    });
}

bool iAORuntimeManager::addOrUpdate(iPrimitiveSettings& dac, tChannel& channel, tStatus2& status) {
    const bool isFirst = channel.dacID == kNoPrimitive;
    dac.setRuntimePrimitiveID(channel.dacID, status);
    if (isFirst)
        channel.dacID = runtime.add(dac, board.outputPath->dac, kKernel, status);
    else
        runtime.update(dac, status);
    return isFirst;
}

u32 iAORuntimeManager::addStreamProxy(u32 channel, u32 servedID, tStatus2& status) {
    const auto add = [&](auto dispatcher, const tEnvironmentID& environment) {
        dispatcher.dispatcherName =
            std::string(name) + "::" + std::to_string(channel) + "::" + device.getDeviceGUID().toString();
        auto proxy = dispatcher;
        dispatcher.servedPrimitiveID = servedID;
        runtime.add(dispatcher, nZVMSRL100::kStreamDispatcherClass, kKernel, status);
        return runtime.add(proxy, nZVMSRL100::kOutputStreamProxyClass, environment, status);
    };
    if (isLocalHost(device.getHostName()))
        return add(nZVLMSRL100::tUserKernelProxyPrimitiveSettings(), {tEnvironmentID::kProcess});
    nZVMSRL100::tNetworkProxyPrimitiveSettings network;
    network.hostName = device.getHostName();
    network.sampleBytes = nBoards::kOutputSampleBytes;
    return add(network, getNetworkProxyEnvironment());
}

void iAORuntimeManager::writeCode(u32 number, u16 code, tStatus2& status) {
    const tChannel* const channel = find(number, status);
    if (!channel || channel->proxyID == kNoPrimitive) return;
    guarded(status, [&] {
        if (auto* output = runtime.getStream<nZVMSRL100::iOutputStream>(channel->proxyID, status))
            output->write(1, 0, {reinterpret_cast<const u8*>(&code), sizeof code}, status);
    });
}

void iAORuntimeManager::release(tStatus2& status) {
    if (!runtime.get(status)) return;
    for (tChannel& channel : channels)
        if (std::exchange(channel.isRunning, false))
            always(status, [&](tStatus2& own) { runtime.send(channel.dacID, tControlOperation::kUncommit, own); });
    always(status, [&](tStatus2& own) { _stopGroundReference(own); });
    runtime.close(status);
}

tAORuntimeManager::~tAORuntimeManager() {
    tStatus2 dropped;
    release(dropped);
}

u32 tAORuntimeManager::_setUpDAC(const tDACSetup& setup, tChannel& channel, tStatus2& status) {
    tAO_DACSettings dac;
    static_cast<tDACSetup&>(dac) = setup;
    dac.channel = 0; // the identifier names it
    dac.identifier = identify(nPrimitives::kAOConverter, setup.channel);
    dac.isOffsetBinary = board.analogOutput->dacKind == nBoards::tDACKind::offsetBinary;
    addOrUpdate(dac, channel, status);
    return channel.dacID;
}

void tAORuntimeManager::_startGroundReference(tStatus2& status) {
    if (groundID != kNoPrimitive) return;
    tAOGroundRefSettings ground;
    ground.identifier = identify(nPrimitives::kAOGroundReference, 0);
    const u32 id = runtime.add(ground, board.outputPath->groundReference, kKernel, status);
    runtime.commit(status);
    runtime.send(id, tControlOperation::kCommit, status);
    if (status.isNotFatal()) groundID = id;
}

void tAORuntimeManager::_groundReference(bool isWanted, tStatus2& status) {
    if (isWanted == isGrounded) return;
    runtime.send(groundID, isWanted ? tAORequest::kGroundReference : tAORequest::kReleaseReference, status);
    if (status.isNotFatal()) isGrounded = isWanted;
}

void tAORuntimeManager::_stopGroundReference(tStatus2& status) {
    if (groundID != kNoPrimitive) runtime.send(groundID, tControlOperation::kUncommit, status);
}

tAORefactorRuntimeManager::~tAORefactorRuntimeManager() {
    tStatus2 dropped;
    release(dropped);
}

u32 tAORefactorRuntimeManager::_setUpDAC(const tDACSetup& setup, tChannel& channel, tStatus2& status) {
    tAORefactorDACSettings dac;
    addResourceIdentifier(dac, {setup, identify(nPrimitives::kAOConverter, setup.channel)}, status);
    if (!addOrUpdate(dac, channel, status)) return kNoPrimitive;
    tAOImmedTransferSettings transfer;
    transfer.mode = 2;
    assignResourceRecordChecked(transfer, {channel.dacID, kNoPrimitive, board.outputPath->immediateTransferFactory, 0},
                                status);
    return runtime.add(transfer, board.outputPath->immediateTransfer, kKernel, status);
}

std::unique_ptr<iAORuntimeManager> createAORuntimeManager(const tDriverProxy& device, const tDeviceDescriptor& board,
                                                          tStatus2& status) {
    if (status.isFatal() || !board.analogOutput) return nullptr;
    if (board.isPlugIn()) return std::make_unique<tAORuntimeManager>(device, board, status);
    return std::make_unique<tAORefactorRuntimeManager>(device, board, status);
}

}
