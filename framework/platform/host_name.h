#pragma once
// Names of hosts: which of them mean this machine, and a registry of objects by host.

#include <algorithm>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

// Case matters: "LOCALHOST" is another host.
constexpr bool isLocalHost(std::string_view name) { return name.empty() || name == "localhost" || name == "127.0.0.1"; }

// Holds one object for each host. If several are registered for the same host, the last one is found.
template <class T> class tByHost {
  public:
    void add(std::string_view hostName, T& object) {
        const std::lock_guard guard(lock);
        objects.push_back({std::string(canonical(hostName)), &object});
    }
    void remove(const T& object) {
        const std::lock_guard guard(lock);
        std::erase_if(objects, [&](const tEntry& entry) { return entry.object == &object; });
    }
    // Null when the host has none.
    T* find(std::string_view hostName) const {
        const std::lock_guard guard(lock);
        const auto found = std::find_if(objects.rbegin(), objects.rend(),
                                        [&](const tEntry& entry) { return entry.hostName == canonical(hostName); });
        return found == objects.rend() ? nullptr : found->object;
    }

  private:
    struct tEntry {
        std::string hostName;
        T* object;
    };

    static std::string_view canonical(std::string_view name) { return isLocalHost(name) ? std::string_view() : name; }

    mutable std::mutex lock;
    std::vector<tEntry> objects;
};
