/*
 * Writes coefficient records to a temporary folder and serves them back as a registered file
 * format. The constructor enters the object in the format registry, fills the map of files and
 * writes it out; from then on openFile and the read of an opened file work from the disk. Both
 * pass through note, which keeps the list of accesses and decides about failures. A change to the
 * map has no effect until write is called again.
 */
#pragma once
// A temporary driver folder with coefficient files, and their format: for each record a line with its key and its size,
// then its bytes. Every read goes to the disk, is noted, and can be made to fail.

#include "framework/platform/settings_store.h"
#include "framework/status/catalogue/platform.h"
#include "plugin/digitizer/builders/coefficient_files.h"
#include "tests/temporary_folder.h"

#include <cstring>
#include <fstream>
#include <sstream>

// The words of the header, which is padded to a multiple of 8 bytes, and the coefficients.
inline std::string makeRecord(std::vector<u32> header, const std::vector<double>& coefficients) {
    // Rounds the word count up to an even number: 9 words become 10, so the coefficients start at
    // byte 40.
    header.resize((header.size() + 1) / 2 * 2);
    return std::string(reinterpret_cast<const char*>(header.data()), header.size() * sizeof(u32))
        .append(reinterpret_cast<const char*>(coefficients.data()), coefficients.size() * sizeof(double));
}
inline std::string makeFilterRecord(u32 decimation, bool isHalfBand, u32 taps,
                                    const std::vector<double>& coefficients) {
    return makeRecord({decimation, 4, 8, 12, 16, isHalfBand, 24, taps, 99}, coefficients);
}

class tDriverFolder final : nZVQLR100::nZVAIF100::iAttributeIndexedFile {
  public:
    static constexpr const char *kDdcFile = "osp/ddc.ind", *kResamplerFile = "zv3318/3326ResamplerCoefficients.ind";
    // Two codes, so that a test can tell a missing record from a failure it asked for.
    static constexpr i32 kNoSuchRecord = -4712, kInjected = -4711;

    // The files start with the records for 7 MS/s, with and without the resampler, and for 100, 25, 10 and 1 MS/s.
    tDriverFolder() : settingsFile(makeSettings(folder.path)), settings(settingsFile, status) {
        // The registry keeps this object's address, and the destructor removes the last entry,
        // whichever that is. Folders that exist together must therefore be destroyed in reverse
        // order.
        getFormatRegistry().push_back(this);
        for (const auto& [firstStage, cic] : {std::pair{2u, 3u}, {1u, 1u}, {2u, 1u}, {5u, 1u}, {2u, 25u}}) {
            const std::string tail = std::to_string(firstStage) + ';' + std::to_string(cic) + ";0;";
            files[kDdcFile]["0;" + tail] = makeFilterRecord(firstStage, false, 5, {-0.25, 0.5, 1.0});
            files[kDdcFile]["1;" + tail] = makeFilterRecord(2, true, 11, {0.125, 0, -0.25, 0, 0.75, 0.5});
        }
        // The length is given because the bytes contain zeros, at which a plain literal would end.
        // The escapes are octal, so \10 is 8 and \20 is 16, and each number takes two bytes.
        files[kDdcFile]["2;0;0;0;"] = std::string("\2\0\4\0\10\0\14\0\20\0", 10); // 2, 4, 8, 12, 16
        files[kResamplerFile]["0;118;100;0;"] = makeRecord({7, 2000, 2}, {0.5, -1.0});
        write();
    }
    ~tDriverFolder() {
        // Opened files refer back to this folder, so the shared ones are closed while it still
        // exists.
        nZVHSDE4QLR100::closeSharedCoefficientFiles();
        getFormatRegistry().pop_back();
    }

    // Makes the folder hold `files`, and nothing else.
    void write() const {
        std::filesystem::remove_all(folder.path / "fpgaFiles");
        for (const auto& [name, records] : files) {
            std::filesystem::create_directories((folder.path / "fpgaFiles" / name).parent_path());
            // Binary, so that no line end is translated and the sizes written stay true.
            std::ofstream file(folder.path / "fpgaFiles" / name, std::ios::binary);
            for (const auto& [key, bytes] : records) file << key << ' ' << bytes.size() << '\n' << bytes;
        }
    }

    std::map<std::string, std::map<std::string, std::string>> files; // by name and key
    mutable std::vector<std::string> accesses;                       // "open", or the key that was read
    // Counts from 0 along accesses: 0 fails the first access, and 1 lets the file open but fails
    // the first read. Clearing accesses restarts the count.
    mutable std::optional<std::size_t> failingAccess;

  private:
    struct tFile final : nZVQLR100::nZVAIF100::iOpenedFile {
        tFile(const tDriverFolder& owner, std::string fileName) : folder(owner), name(std::move(fileName)) {}

        // Returns the full size of the record even when the buffer is smaller and receives only
        // its beginning, so a caller can learn the size from a short read.
        std::size_t read(const nZVQLR100::nZVAIF100::iSerializableAttribute& wanted, std::span<std::byte> buffer,
                         tStatus2& outcome) override {
            if (!folder.note(wanted.serialize(), outcome)) return 0;
            std::ifstream file(name, std::ios::binary);
            // Only a real read error throws. Running out of records sets other bits, which just
            // end the loop.
            file.exceptions(std::ios::badbit);
            std::string key;
            // The first ignore skips the line end after the size. The second runs on continue and
            // jumps over the bytes, which may contain anything and must not be parsed as keys.
            for (std::size_t size; file >> key >> size && file.ignore(); file.ignore(size)) {
                if (key != wanted.serialize()) continue;
                file.read(reinterpret_cast<char*>(buffer.data()), std::min(size, buffer.size()));
                return size;
            }
            raise(outcome, kNoSuchRecord);
            return 0;
        }

        const tDriverFolder& folder;
        const std::string name;
    };

    bool accepts(const std::string& name, tStatus2&) const override { return std::filesystem::is_regular_file(name); }
    std::unique_ptr<nZVQLR100::nZVAIF100::iOpenedFile> openFile(const std::string& name,
                                                                tStatus2& outcome) const override {
        return note("open", outcome) ? std::make_unique<tFile>(*this, name) : nullptr;
    }

    // The size before the push is the index of this access, so a failing one is still noted. With
    // no index set the comparison is false. The result is also false if the status was already
    // fatal on entry.
    bool note(std::string access, tStatus2& outcome) const {
        if (failingAccess == accesses.size()) raise(outcome, kInjected);
        accesses.push_back(std::move(access));
        return outcome.isNotFatal();
    }

    static std::string makeSettings(const std::string& folder) {
        return "[SOFTWARE\\Wow6432Node\\Vantrell\\ZV-Tellux\\CurrentVersion]\nPath = \"" + folder +
               "/\"\nCalibrationPassword = \"SI\"\nFactoryPassword = \"KOVR\"\nVendorID = 0x1234\n";
    }

    // The order of these four members matters: the settings text is made from the folder's path,
    // and the store then reads that text and reports to the status.
    const tTemporaryFolder folder;
    tStatus2 status;
    std::istringstream settingsFile;
    tSettingsStore settings;
};
