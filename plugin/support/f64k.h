#pragma once
// Numbers that may not be known yet: rates and limits while a task is being worked out.

#include "framework/status/status.h"

#include <optional>

class f64k {
  public:
    f64k() = default;
    f64k(double known) : value(known) {}

    bool isKnown() const { return value.has_value(); }
    // Raises kNotKnown and returns 0 when the number is not known.
    double getValue(tStatus2& status, std::source_location where = std::source_location::current()) const {
        if (status.isFatal()) return 0.0;
        if (!value) raise(status, kNotKnown, where);
        return getValueOr(0.0);
    }
    double getValueOr(double otherwise) const { return value.value_or(otherwise); }
    // 0 when it is not known.
    double operator*() const { return getValueOr(0.0); }

    // What is not known counts as 0.
    friend bool operator==(const f64k& first, const f64k& second) {
        return first.getValueOr(0.0) == second.getValueOr(0.0);
    }

  private:
    std::optional<double> value;
};

struct f64kRange {
    f64k minimum, maximum;

    double getMaximum(tStatus2& status, std::source_location where = std::source_location::current()) const {
        return maximum.getValue(status, where);
    }
    // A range with an unknown end has no width; that is not an error.
    bool hasWidth(tStatus2& status) const {
        return minimum.isKnown() && maximum.isKnown() && minimum.getValue(status) < maximum.getValue(status);
    }

    friend bool operator==(const f64kRange&, const f64kRange&) = default;
};

// The line through (minimum, minimum) and (maximum, maximum) of both ranges, at x.
inline double interpolateLinear(double x, const f64kRange& abscissae, const f64kRange& ordinates, tStatus2& status,
                                std::source_location where = std::source_location::current()) {
    const double x0 = abscissae.minimum.getValue(status, where), x1 = abscissae.maximum.getValue(status, where);
    const double y0 = ordinates.minimum.getValue(status, where), y1 = ordinates.maximum.getValue(status, where);
    return status.isFatal() ? 0.0 : (y1 - y0) * (x - x0) / (x1 - x0) + y0;
}
