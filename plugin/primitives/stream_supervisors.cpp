// The general supervisor for a hardware primitive that is a stream.

#include "framework/streaming/stream.h"
#include "plugin/primitives/general_supervisor.h"

namespace nZVGPL4QLR100 {
namespace {

using namespace nZVMSRL100;

template <class Self, class Interface, class Stream> class tStreamSupervisor
    : public tRegisteredDerived<Self, tGeneralPrimitiveSupervisor, Interface> {
  protected:
    Stream* getStream(tStatus2& status) const {
        Stream* const stream = castTo<Stream>(this->getPrimitive(status));
        if (!stream) raise(status, kWrongInterface);
        return stream;
    }
};

class tGeneralInputStreamPrimitiveSupervisor final
    : public tStreamSupervisor<tGeneralInputStreamPrimitiveSupervisor, iInputStreamPrimitiveSupervisor, iInputStream> {
    iInputStream* getInputStream(tStatus2& status) override { return getStream(status); }
};

class tGeneralOutputStreamPrimitiveSupervisor final
    : public tStreamSupervisor<tGeneralOutputStreamPrimitiveSupervisor, iOutputStreamPrimitiveSupervisor,
                               iOutputStream> {
    iOutputStream* getOutputStream(tStatus2& status) override { return getStream(status); }
};

}
}

REGISTER_CLASS(nZVGPL4QLR100, tGeneralInputStreamPrimitiveSupervisor);
REGISTER_CLASS(nZVGPL4QLR100, tGeneralOutputStreamPrimitiveSupervisor);
