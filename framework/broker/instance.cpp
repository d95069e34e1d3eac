#include "framework/broker/instance.h"

#include "framework/status/report.h"

namespace nZVORB100 {

tClass findClass(std::string_view name, tStatus2& status, std::source_location where) {
    if (status.isFatal()) return {};
    i32 unknown = 0;
    const tClass type = tClass::forName(name, unknown);
    if (unknown < 0) raise(status, unknown, aboutName(name), where);
    return type;
}

}
