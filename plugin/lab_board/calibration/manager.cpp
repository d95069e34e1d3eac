// The calibration manager of a lab board measures nothing itself. It runs each request on up to three managers, always
// in this order: that of the multifunction part, that of the instruments' procedure, that of the oscilloscope. A
// session of its own stands for one of each.
#include "framework/attributes/catalogue/calibration.h"
#include "framework/routing/facade.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/managers/board_manager.h"
#include "plugin/calibration/procedure/data_collector.h"
#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/lab_board/calibration/data_collector.h"
#include "plugin/module/lab_board.h"
#include "plugin/support/terminal_names.h"

namespace nZVQLR100 {
namespace {

using nZVCAL100::kDiscardSession;

// Closes the session if it is open. It is cancelled after an error, and when its manager refuses the action.
void closeInner(nZVCAL100::iCalibrationManager& manager, u32 action, u32& token, tStatus2& status) {
    for (const u32 attempt : {status.isFatal() ? kDiscardSession : action, kDiscardSession})
        if (token != 0) always(status, [&](tStatus2& own) { manager.closeExternalSession(attempt, token, own); });
    token = 0;
}

class tHarlo2CalibrationManager final
    : public tRegisteredDerived<tHarlo2CalibrationManager, tBaseQIOCalibrationManager> {
  public:
    // Users measure through the collector of the procedure.
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override {
        return isBound(status) ? procedureManager->queryInterface(wanted, status) : nullptr;
    }

    void openExternalSession(std::u16string_view password, u32& token, tStatus2& status) override;
    void closeExternalSession(u32 action, u32& token, tStatus2& status) override;
    void adjustExternal(double referenceValue, tStatus2& status) override;
    void selfCalibrate(tStatus2& status) override;

    void restoreCalibration(tStatus2& status) override {
        withRouteOpen(status, [&] { boardManager.restoreCalibration(status); });
        if (status.isNotFatal()) procedureManager->restoreCalibration(status);
    }
    void changePassword(std::u16string_view oldPassword, std::u16string_view newPassword, tStatus2& status) override {
        withRouteOpen(status, [&] { boardManager.changePassword(oldPassword, newPassword, status); });
    }
    void setInformationText(std::u16string_view text, tStatus2& status) override {
        withRouteOpen(status, [&] { boardManager.setInformationText(text, status); });
    }

    tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) override {
        return boardManager.getLastCalibrationDate(area, status);
    }
    double getLastCalibrationTemperature(u32 area, tStatus2& status) override {
        return boardManager.getLastCalibrationTemperature(area, status);
    }
    std::u16string getInformationText(tStatus2& status) override { return boardManager.getInformationText(status); }

  private:
    // Of the inner sessions; 0 for one that is not open.
    struct tTokens {
        u32 board = 0, procedure = 0, scope = 0;
    };

    void _initialize(const tDriverProxy& driver, const tDeviceDescriptor& product, tStatus2& status) override;
    bool isBound(tStatus2& status) const { return getCalibration(status) != nullptr; }
    void switchOutputBack(tStatus2& status) const;

    // The route between the board's two chips is connected again whatever fails.
    template <class Work> void withRouteOpen(tStatus2& status, Work work) {
        if (!isBound(status)) return;
        const tFinally connect(status,
                               [&](tStatus2& own) { connectHarlo2InternalTxf15Route(device->getDeviceGUID(), own); });
        guarded(status, [&] {
            disconnectHarlo2InternalTxf15Route(device->getDeviceGUID(), status);
            work();
        });
    }

    std::optional<tDriverProxy> device;
    tOwned<nZVCAL110::iCalibrationManager> procedureManager;
    tDCalCalibrationManager boardManager;
    std::unique_ptr<nZVHSDC4QLR100::tLanvexCalibrationManager> scopeManager; // null without a digitizer
    tHarlo2DataCollector* collector = nullptr;                               // that of the procedure's manager
    tTokens tokens;
    std::optional<nZVMSAI100::tToken> session;
};

void tHarlo2CalibrationManager::_initialize(const tDriverProxy& driver, const tDeviceDescriptor& product,
                                            tStatus2& status) {
    if (session) return raise(status, kSessionAlreadyOpen);
    board = nullptr;
    driver.control(nDriverRequest::kAnnounceCalibrationManager, nullptr, nullptr, status);
    device = driver;
    procedureManager = createInstanceOf<nZVCAL110::iCalibrationManager>("nZVCALPR100::tCalibrationManager", status);
    if (!procedureManager) return;
    procedureManager->initialize(driver, status);
    collector = castTo<tHarlo2DataCollector>(nZVCAL110::findDataCollector(*procedureManager, status));
    if (!collector) raise(status, kWrongInterface);
    boardManager.initialize(driver, status);
    scopeManager.reset();
    if (status.isFatal() || product.labBoard != nBoards::tLabBoard::digitizer) return;
    scopeManager = std::make_unique<nZVHSDC4QLR100::tLanvexCalibrationManager>();
    scopeManager->setDriver(driver, status);
}

void tHarlo2CalibrationManager::openExternalSession(std::u16string_view password, u32& token, tStatus2& status) {
    if (!isBound(status)) return;
    tTokens opened;
    guarded(status, [&] {
        boardManager.openExternalSession(password, opened.board, status);
        procedureManager->openExternalSession(password, opened.procedure, status);
        // The oscilloscope has another password; that of the board has been accepted.
        if (scopeManager) scopeManager->openSessionWithoutPassword(opened.scope, status);
        if (session) raise(status, kSessionAlreadyOpen);
        if (status.isFatal()) return;
        collector->setManager(this);
        if (scopeManager) collector->setScopeCalibrationManager(scopeManager.get(), opened.scope, status);
        session.emplace(static_cast<nZVCAL100::iCalibrationManager*>(this), status);
        if (status.isFatal()) session.reset();
    });
    if (status.isFatal()) {
        closeInner(boardManager, kDiscardSession, opened.board, status);
        closeInner(*procedureManager, kDiscardSession, opened.procedure, status);
        if (scopeManager) closeInner(*scopeManager, kDiscardSession, opened.scope, status);
        return;
    }
    tokens = opened;
    token = session->number;
    tStatus2 dropped;
    guarded(dropped, [&] { checkHarlo2DeviceState(&*device, dropped); });
}

void tHarlo2CalibrationManager::closeExternalSession(u32 action, u32& token, tStatus2& status) {
    if (!session || token != session->number) return raise(status, kWrongSessionToken);
    session.reset();
    token = 0;
    const auto& guid = device->getDeviceGUID();
    always(status, [&](tStatus2& own) { disconnectHarlo2InternalTxf15Route(guid, own); });
    tStatus2 ofBoard, ofInstruments;
    closeInner(boardManager, status.isFatal() ? kDiscardSession : action, tokens.board, ofBoard);
    // An adjustment of the board that was dropped leaves the measurements of the instruments valid.
    if (ofBoard.getCode() != kExternalCalibrationFailed) status.merge(ofBoard);
    always(status, [&](tStatus2& own) { connectHarlo2InternalTxf15Route(guid, own); });
    closeInner(*procedureManager, status.isFatal() ? kDiscardSession : action, tokens.procedure, ofInstruments);
    // An incomplete item costs the other parts nothing. It is reported last, since they may have lost everything.
    if (!nZVCALPR4QLR100::isItemRefused(ofInstruments)) status.merge(ofInstruments);
    // Its commit would replace whatever was not adjusted by defaults.
    if (scopeManager)
        closeInner(*scopeManager, collector->isScopeAdjusted() ? action : kDiscardSession, tokens.scope, status);
    status.merge(ofBoard);
    status.merge(ofInstruments);
}

void tHarlo2CalibrationManager::adjustExternal(double referenceValue, tStatus2& status) {
    withRouteOpen(status, [&] {
        if (status.isNotFatal()) boardManager.adjustExternal(referenceValue, status);
    });
}

void tHarlo2CalibrationManager::selfCalibrate(tStatus2& status) {
    tBaseQIOCalibrationManager::selfCalibrate(status);
    guarded(status, [&] {
        tStatus2 dropped; // only a fault that stays counts
        checkHarlo2DeviceState(&*device, dropped);
        checkHarlo2DeviceState(&*device, status);
        withRouteOpen(status, [&] { boardManager.selfCalibrate(status); });
        procedureManager->selfCalibrate(status);
        if (status.isNotFatal()) scopeManager ? scopeManager->selfCalibrate(status) : switchOutputBack(status);
    });
}

// The generator was measured on its impedance terminal; the switch stays where the last route has put it.
void tHarlo2CalibrationManager::switchOutputBack(tStatus2& status) const {
    const auto utilities = nZVMRU220::tTerminalUtilitiesFactory::createTerminalUtilities({});
    const auto internal = utilities->resolve(nTerminals::kLabGeneratorInternal, device->getDeviceGUID(), status);
    const auto output = utilities->resolve(nTerminals::kLabGenerator, device->getDeviceGUID(), status);
    nZVMRU220::tMRUFacade::getSingleton().connect(output, internal, status);
    nZVMRU220::tMRUFacade::getSingleton().disconnect(output, internal, status);
}

}
}

REGISTER_CLASS(nZVQLR100, tHarlo2CalibrationManager);
