#pragma once
// The outcome of an operation: a code and, for a failure, where it was raised and what it is about.
//
// A status is an operation's last argument, and nothing runs on one that holds an error. An error replaces a warning
// and is never replaced (codes.h). A success costs three words and no allocation.

#include "framework/status/codes.h"

#include <memory>
#include <source_location>
#include <string_view>

namespace nZVMDBG100 {

class tStatus2Description;
class tPlainStatus;

class tStatus2 {
  public:
    tStatus2() = default;
    explicit tStatus2(i32 initial) : code(initial) {}

    i32 getCode() const { return code; }
    bool isFatal() const { return code < 0; }
    bool isNotFatal() const { return code >= 0; }

    // Takes over the other status, as far as the rule of mergeCode allows.
    void merge(const tStatus2& other);
    void clear() { *this = {}; }

    // The library in which the failure was raised ("zvqlru"), its source file and line; empty and 0 when not known.
    std::string_view getComponent() const;
    std::string_view getSourceFile() const;
    u32 getLine() const;
    // Null when there is none.
    const tStatus2Description* getDescription() const;
    // Gives the failure that is held another description; does nothing on success.
    void setDescription(const tStatus2Description& description);

    // Adapts the status to calls that take only a code: `object.clone(status.plain())`. The code that they leave is
    // merged when the call is over.
    tPlainStatus plain(std::source_location where = std::source_location::current());

    // Stores a code with its origin, as far as the rule of mergeCode allows. Raise through raise() below.
    void store(i32 newCode, std::string_view component, std::string_view sourceFile, u32 line,
               const tStatus2Description* description);

  private:
    struct tDetails;

    i32 code = 0;
    std::shared_ptr<const tDetails> details;
};

class tPlainStatus {
  public:
    tPlainStatus(tStatus2& outer, std::source_location origin) : status(outer), code(outer.getCode()), where(origin) {}
    ~tPlainStatus();
    tPlainStatus(const tPlainStatus&) = delete;
    tPlainStatus& operator=(const tPlainStatus&) = delete;
    operator i32&() { return code; }

  private:
    tStatus2& status;
    i32 code;
    std::source_location where;
};

// The opposite of tPlainStatus: a status object for use inside an operation whose caller passes only a code.
class tLocalStatus : public tStatus2 {
  public:
    explicit tLocalStatus(i32& outer) : tStatus2(outer), code(outer) {}
    ~tLocalStatus() { mergeCode(code, getCode()); }
    tLocalStatus(const tLocalStatus&) = delete;
    tLocalStatus& operator=(const tLocalStatus&) = delete;

  private:
    i32& code;
};

// Raises a code: `raise(status, kValueNotAllowed, about(attribute).refused(value).allowed(list));` (report.h)
void raise(tStatus2& status, i32 code, std::source_location where = std::source_location::current());
void raise(tStatus2& status, i32 code, const tStatus2Description& description,
           std::source_location where = std::source_location::current());

}

using nZVMDBG100::raise;
using nZVMDBG100::tLocalStatus;
using nZVMDBG100::tStatus2;
