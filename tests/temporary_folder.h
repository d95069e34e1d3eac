/*
 * Creates a uniquely named folder under the system's temporary directory and removes it with its
 * contents on destruction.
 */
#pragma once
// A new folder for the files of a test, which goes with the object.

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <system_error>

class tTemporaryFolder {
  public:
    explicit tTemporaryFolder(const std::string& name = "zvqlru") : path(make(name)) {}
    ~tTemporaryFolder() {
        std::error_code dropped;
        // The overload with an error code keeps a failed removal from throwing out of the
        // destructor.
        std::filesystem::remove_all(path, dropped);
    }
    // A copy would remove the same folder a second time.
    tTemporaryFolder(const tTemporaryFolder&) = delete;
    tTemporaryFolder& operator=(const tTemporaryFolder&) = delete;

    const std::filesystem::path path;

  private:
    static std::filesystem::path make(const std::string& name) {
        // mkdtemp replaces the six X in place, so the string must be writable and afterwards holds
        // the real path.
        std::string pattern = std::filesystem::temp_directory_path() / (name + "_XXXXXX");
        if (!mkdtemp(pattern.data())) throw std::system_error(errno, std::generic_category(), pattern);
        return pattern;
    }
};
