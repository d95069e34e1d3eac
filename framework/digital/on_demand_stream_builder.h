/*
 * Serves a task without a clock through two port streams, one for each direction. After
 * initialize, compile can run repeatedly: it commits the input stream for both kinds of task, the
 * output stream only for an output task, and hands their IDs to the channel group. Terminals are
 * offered just for streams that are committed then.
 */
#pragma once
// The streams of a digital task without a clock. An output task has both, so that it can read its lines back.

#include "framework/digital/port_accessors.h"

namespace nZVCDX100 {

class tOnDemandStreamBuilder final : public iDigStreamBuilder {
  public:
    void initialize(const tDigBuilderContext& parts, tStatus2& status) override {
        context.emplace(parts);
        input.initialize(parts, tDigDirection::input, status);
        output.initialize(parts, tDigDirection::output, status);
    }
    void compile(tStatus2& status) override {
        if (status.isFatal()) return;
        context->group.setInputStreamID(input.commit(context->tree, status), status);
        // The group may have been an output group at an earlier compile, so what that left is
        // released here.
        if (!context->group.isOutput()) return output.removeFromRuntime();
        context->group.setOutputStreamID(output.commit(context->tree, status), status);
    }
    // Gives up only the accessors of this port. The streams and the combining or splitting
    // primitives keep their settings until the next compile.
    void removeSubdevice(const tSubdeviceNode& subdevice, tStatus2& status) override {
        input.uncommit(subdevice.port.number, status);
        output.uncommit(subdevice.port.number, status);
    }
    void removeAllSettingsFromRuntime() override {
        input.removeFromRuntime();
        output.removeFromRuntime();
    }
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override {
        output.addTerminal(terminals, status);
        input.addTerminal(terminals, status);
        return true;
    }

  private:
    // The context consists of references, so it can't exist before initialize fills it; the other
    // methods that read it rely on that.
    std::optional<tDigBuilderContext> context;
    tPortStream input, output;
};

}
