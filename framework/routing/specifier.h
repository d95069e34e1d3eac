#pragma once
// What routes and terminal operations have in common: terminals that have to be there, and a runtime primitive of the
// task that connects them when its commit operation runs.

#include "framework/broker/instance.h"
#include "framework/experts/settings_manager.h"
#include "framework/routing/primitive_settings_manager.h"
#include "framework/routing/route_settings.h"
#include "framework/routing/topography.h"
#include "framework/runtime/control_operation.h"

#include <map>

namespace nZVMRU220 {

using nZVMRU210::tRouteEnd;

// Keeps the topography of one device acquired for as long as it is in use.
class tTopographyUse {
  public:
    explicit tTopographyUse(std::string_view className, tStatus2& status);
    ~tTopographyUse();
    tTopographyUse(const tTopographyUse&) = delete;
    tTopographyUse& operator=(const tTopographyUse&) = delete;

    bool hasTerminal(std::u16string_view name, tRouteEnd end) const;
    std::vector<tCaseInsensitiveBasicString> getTerminals(tRouteEnd end) const;

  private:
    tOwned<nZVMRU230::iReferenceCountingTopography> topography;
};

class tSpecifier {
  public:
    void initialize(iPrimitiveSettingsManager& owner, tStatus2& status);
    // Sets the device to which names without a device belong.
    void setDefaultDevice(const nZVORB100::tGUID& device, tStatus2& status) {
        if (status.isNotFatal()) defaultDevice = device;
    }
    // While this is off, as for a device without hardware, compiling neither checks nor claims anything.
    void setCompileEnabled(bool isEnabled, tStatus2& status) {
        if (status.isNotFatal()) compiles = isEnabled;
    }

    void release(tStatus2& status);

    // Whether there is something to commit.
    bool expectsControlOperations(tStatus2& status) const { return status.isNotFatal() && claimed; }
    tControlOperation getCommitControlOperation(tStatus2&) const {
        return {primitive.getPrimitiveID(), tControlOperation::kCommit};
    }
    tControlOperation getUncommitControlOperation(tStatus2&) const {
        return {primitive.getPrimitiveID(), tControlOperation::kUncommit};
    }

  protected:
    // Raises kValueNotAllowed when the board has no such terminal, or no route can end there. The report names the
    // attribute from which the name comes, 0 for none.
    tTerminal _find(std::u16string_view name, tRouteEnd end, u32 attribute, tStatus2& status);
    // A signal gets from one board to another over a bus that both have.
    bool _hasPath(const tTerminal& source, const tTerminal& destination, tStatus2& status);
    // From now on the task has a primitive that makes this connection.
    void _claim(tRouteFields route, tStatus2& status);

    bool compiles = true;

  private:
    bool hasTerminal(const tTerminal& terminal, tRouteEnd end, tStatus2& status);

    iPrimitiveSettingsManager* task = nullptr;
    std::unique_ptr<iTerminalUtilities> terminals;
    nZVORB100::tGUID defaultDevice;
    std::map<nZVORB100::tGUID, tTopographyUse> boards;
    tSettingsManager<tRouteSettings> primitive;
    bool claimed = false;
};

}
