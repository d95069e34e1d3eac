#include "framework/status/status.h"

#include "framework/status/description.h"

#include <new>
#include <string>

namespace nZVMDBG100 {
namespace {

// Headers are reached through the build folder, as "include/COMPONENT/plugin/...". The compiler is told to leave that
// out, but misses it when a compiler cache has made the path relative.
std::string_view getPathInRepository(std::string_view sourceFile) {
    constexpr std::string_view kIncludeFolder = "include/";
    if (sourceFile.starts_with(kIncludeFolder))
        sourceFile.remove_prefix(sourceFile.find('/', kIncludeFolder.size()) + 1);
    return sourceFile;
}

// Each library reports under a name of its own; the files of one library stand in one folder.
std::string_view componentOf(std::string_view sourceFile) {
    sourceFile = getPathInRepository(sourceFile);
    if (sourceFile.starts_with("plugin/")) return "zvqlru";
    if (sourceFile.starts_with("simulation/")) return "zvsimu";
    return "zvframework";
}

// A status may outlive the library that made its items, so it keeps copies whose code is all in this one.
std::shared_ptr<const tStatus2Description> keep(const tStatus2Description& description) {
    auto kept = std::make_shared<tStatus2Description>();
    for (const auto& [key, item] : description.getItems()) {
        i32 code = 0;
        std::shared_ptr<const iVariantReportable> copy(nZVORB100::castTo<iVariantReportable>(item->clone(code)));
        if (!copy) throw std::bad_alloc();
        kept->addReportItem(key, std::move(copy));
    }
    return kept;
}

}

struct tStatus2::tDetails {
    std::string component, sourceFile;
    u32 line = 0;
    std::shared_ptr<const tStatus2Description> description;
};

void tStatus2::store(i32 newCode, std::string_view component, std::string_view sourceFile, u32 line,
                     const tStatus2Description* description) {
    const i32 before = code;
    mergeCode(code, newCode);
    if (code == before) return;
    details.reset();
    try {
        details =
            std::make_shared<tDetails>(tDetails{std::string(component), std::string(getPathInRepository(sourceFile)),
                                                line, description ? keep(*description) : nullptr});
    } catch (const std::bad_alloc&) {
        // the code says enough when there is no memory left for more
    }
}

void tStatus2::merge(const tStatus2& other) {
    const i32 before = code;
    mergeCode(code, other.code);
    if (code != before) details = other.details;
}

std::string_view tStatus2::getComponent() const { return details ? details->component : std::string_view(); }
std::string_view tStatus2::getSourceFile() const { return details ? details->sourceFile : std::string_view(); }
u32 tStatus2::getLine() const { return details ? details->line : 0; }
const tStatus2Description* tStatus2::getDescription() const { return details ? details->description.get() : nullptr; }

void tStatus2::setDescription(const tStatus2Description& description) {
    if (code == 0) return;
    auto changed = details ? std::make_shared<tDetails>(*details) : std::make_shared<tDetails>();
    changed->description = keep(description);
    details = std::move(changed);
}

tPlainStatus tStatus2::plain(std::source_location where) { return {*this, where}; }

tPlainStatus::~tPlainStatus() {
    if (code != status.getCode()) raise(status, code, where);
}

void raise(tStatus2& status, i32 code, std::source_location where) {
    status.store(code, componentOf(where.file_name()), where.file_name(), where.line(), nullptr);
}

void raise(tStatus2& status, i32 code, const tStatus2Description& description, std::source_location where) {
    status.store(code, componentOf(where.file_name()), where.file_name(), where.line(), &description);
}

}
