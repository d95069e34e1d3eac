/*
 * Reads filter, resampler and divisor records from indexed files and turns the filter coefficients
 * into words for the board. open must come first, since it opens the down-converter file and
 * stores the path of the resampler file. Each reader then builds a key, has the record copied into
 * a local structure or list, checks it, and converts only what passed. Errors gather in the
 * status, and the steps after a fatal one do nothing or return empty results.
 */
#include "plugin/digitizer/processing/coefficient_records.h"

#include "framework/status/catalogue/digitizer_graph.h"
#include "framework/status/report.h"
#include "plugin/digitizer/builders/coefficient_files.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/graph/coefficient_keys.h"
#include "plugin/digitizer/processing/osp_rules.h"
#include "plugin/module/driver_settings.h"

#include <bit>

namespace nZVHSDE4QLR100 {
namespace {

using nZVQLR100::nZVAIF100::iOpenedFile;

// This is appended to the install path as it stands, with no separator put between them.
constexpr const char* kFolder = "fpgaFiles/";
constexpr const char* kResamplerFile = "zv3318/3326ResamplerCoefficients.ind";
constexpr u32 kDivisorTable = 2; // the first word of its key; filter records have their stage there

// The records are read in place.
static_assert(std::endian::native == std::endian::little);

// The layout is that of the file, so fields may not be reordered, resized or inserted.
struct tFilterRecord {
    u32 word0, word4, word8, word12, word16;
    u32 isHalfBand, word24, tapCount, storedCount;
    std::array<double, 100> coefficients; // the first half of a symmetric impulse response
};
// Nine words take 36 bytes, and 4 bytes of padding align the doubles to 40; 100 doubles then end
// at 840.
static_assert(sizeof(tFilterRecord) == 840 && offsetof(tFilterRecord, coefficients) == 40);

struct tResamplerRecord {
    static constexpr u32 kLargestWord4 = 2000;

    u32 word0, word4, count;
    std::array<double, 700> coefficients;
};
// Three words and 4 bytes of padding make 16, and 700 doubles add 5600.
static_assert(sizeof(tResamplerRecord) == 5616 && offsetof(tResamplerRecord, coefficients) == 16);

// Refuses a leading slash, a drive letter and two dots in a row anywhere, even inside a name such
// as a..b. It knows only forward slashes, so open replaces the backslashes first.
bool leavesFolder(std::string_view name) {
    return name.starts_with('/') || (name.size() > 1 && name[1] == ':') || name.find("..") != name.npos;
}

// Gives the size of the whole record.
std::size_t read(iOpenedFile* file, const tCoefficientsToc& key, std::span<std::byte> buffer, tStatus2& status) {
    if (!file) raise(status, kDigitizerInternal);
    return status.isFatal() ? 0 : file->read(key, buffer, status);
}

template <class Record> std::span<std::byte> getBytes(Record& record) {
    return std::as_writable_bytes(std::span(&record, 1));
}

// The first coefficients of a record of that size; raises kDigitizerInternal unless it has so many, and all are
// numbers.
template <class Record> std::span<double> getCoefficients(Record& record, std::size_t size, u32 count,
                                                          const tCoefficientsToc& key, tStatus2& status) {
    if (status.isFatal()) return {};
    // The count comes from the file, so it is compared with the array before it is used. The size
    // is checked separately, because a short record leaves the end of the array unfilled: 32
    // coefficients of a filter record need 40 + 256 = 296 bytes.
    if (count <= record.coefficients.size() && size >= offsetof(Record, coefficients) + count * sizeof(double)) {
        const auto coefficients = std::span(record.coefficients).first(count);
        if (std::ranges::all_of(coefficients, [](double x) { return std::isfinite(x); })) return coefficients;
    }
    raise(status, kDigitizerInternal, aboutName(key.serialize()));
    return {};
}

std::vector<u32> toWords(std::span<const double> coefficients) {
    std::vector<u32> words(coefficients.size());
    std::ranges::transform(coefficients, words.begin(), toCoefficientWord);
    return words;
}

}

void tCoefficientFiles::open(const IwqsObjectEZPtr& device, tStatus2& status) {
    const std::string folder = toUtf8(getDriverInstallPath(status)) + kFolder;
    resamplerPath = folder + kResamplerFile;
    if (!device) raise(status, kOutOfRange);
    std::string name = toUtf8(readDeviceStringProperty(device, status));
    // This must precede leavesFolder, which would otherwise miss a leading backslash.
    std::ranges::replace(name, '\\', '/');
    if (leavesFolder(name)) raise(status, kOutOfRange, aboutName(name));
    ddcFile = openSharedCoefficientFile(folder + name, status);
}

tFilterCoefficientSet tCoefficientFiles::readFilterRecord(tFirStage stage, u32 firstStageDecimation, u32 cicDecimation,
                                                          tStatus2& status) {
    const tDdcCoefficientsToc key(static_cast<u32>(stage), firstStageDecimation, cicDecimation, 0);
    tFilterRecord record{};
    const std::size_t size = read(ddcFile.get(), key, getBytes(record), status);
    // Half the taps, rounded up, because a middle tap has no twin: 63 and 64 taps both need 32
    // coefficients. Adding the remainder avoids the overflow that tapCount + 1 could have.
    auto coefficients = getCoefficients(record, size, record.tapCount / 2 + record.tapCount % 2, key, status);
    if (status.isFatal()) return {};
    // The span points into the local record, so the compaction changes the record in place and
    // toWords must copy from it before the return. The info gets the count that is left here and
    // not the record's storedCount.
    if (record.isHalfBand) coefficients = coefficients.first(compactHalfBand(coefficients));
    return {{record.word0, record.word12, record.isHalfBand, record.word24, record.tapCount,
             static_cast<u32>(coefficients.size())},
            toWords(coefficients)};
}

// The key has the ratio in hundredths, rounded down to an even number.
tResamplerCoefficientSet tCoefficientFiles::readResamplerRecord(double ratio, tStatus2& status) {
    // A ratio of 1.37 gives 68.5, which is cut to 68 and doubled to 136.
    const tResamplerCoefficientsToc key(0, 2 * static_cast<u32>(truncateTo<i32>(ratio * 0.5 * 100.0)), 100, 0);
    // The opened file is kept, so later calls do not open it again.
    if (!resamplerFile) resamplerFile = openSharedCoefficientFile(resamplerPath, status);
    tResamplerRecord record{};
    const std::size_t size = read(resamplerFile.get(), key, getBytes(record), status);
    const auto coefficients = getCoefficients(record, size, record.count, key, status);
    // The record starts out zeroed, so one that was never read passes this test and adds no second
    // error.
    if (record.word4 > record.kLargestWord4) raise(status, kDigitizerInternal, aboutName(key.serialize()));
    if (status.isFatal()) return {};
    return {{record.word4, record.count}, toWords(coefficients)};
}

std::vector<i16> tCoefficientFiles::readDivisorTable(tStatus2& status) {
    const tDdcCoefficientsToc key(kDivisorTable, 0, 0, 0);
    // The empty buffer makes this a query for the size alone; the second read below fetches the
    // contents.
    const std::size_t size = read(ddcFile.get(), key, {}, status);
    if (size % sizeof(i16) != 0) raise(status, kDigitizerInternal, aboutName(key.serialize()));
    if (status.isFatal()) return {};

    // One entry more than the record has, and each starts as 1. The record is read in behind the
    // first, so divisors 2, 4, 8 become 1, 2, 4, 8, and an empty record gives a list of just 1.
    std::vector<i16> table(size / sizeof(i16) + 1, 1);
    // The second read must report the same size as the first. The sort test includes the leading
    // 1, so it also refuses a divisor that is 0 or negative; repeated divisors pass.
    if (read(ddcFile.get(), key, std::as_writable_bytes(std::span(table).subspan(1)), status) != size ||
        !std::ranges::is_sorted(table))
        raise(status, kDigitizerInternal, aboutName(key.serialize()));
    if (status.isFatal()) return {};
    return table;
}

}
