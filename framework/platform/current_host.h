#pragma once
// The supervisors of another host run in this process. While one of them works, "this machine" is its host.

#include <string_view>

// Sets the current host of the calling thread for as long as this object lives; the name has to live as long. A name of
// this machine changes nothing.
class tCurrentHost {
  public:
    explicit tCurrentHost(std::string_view hostName);
    ~tCurrentHost();
    tCurrentHost(const tCurrentHost&) = delete;
    tCurrentHost& operator=(const tCurrentHost&) = delete;

    // The host that a name stands for at the moment.
    static std::string_view resolve(std::string_view hostName);

  private:
    const std::string_view previous;
};
