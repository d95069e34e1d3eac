#include "plugin/calibration/board/fits.h"

#include <cmath>

namespace nZVQLR100 {
namespace {

// The powers of x, and in the last column y.
using tEquations = std::array<std::array<double, std::tuple_size_v<tCubic> + 1>, kLinearityPoints>;

// Rotations keep the precision that normal equations would lose: the cube of a code has up to 51 bits.
void triangularizeByGivens(tEquations& rows, std::size_t columns) {
    for (std::size_t j = 0; j < columns; ++j)
        for (std::size_t i = j + 1; i < rows.size(); ++i) {
            if (rows[i][j] == 0.0) continue;
            const double length = std::hypot(rows[j][j], rows[i][j]);
            const double cos = rows[j][j] / length, sin = rows[i][j] / length;
            for (std::size_t k = j; k < rows[j].size(); ++k) {
                const double upper = rows[j][k], lower = rows[i][k];
                rows[j][k] = cos * upper + sin * lower;
                rows[i][k] = cos * lower - sin * upper;
            }
        }
}

}

tCubic fitPolynomial(const tLinearityPoints& x, const tLinearityPoints& y, std::size_t degree) {
    tEquations rows{};
    for (std::size_t i = 0; i < rows.size(); ++i) {
        for (std::size_t j = 0; j <= degree; ++j) rows[i][j] = j == 0 ? 1.0 : rows[i][j - 1] * x[i];
        rows[i].back() = y[i];
    }
    triangularizeByGivens(rows, degree + 1);

    tCubic terms{};
    for (std::size_t j = degree + 1; j-- > 0;) {
        double rest = rows[j].back();
        for (std::size_t k = j + 1; k <= degree; ++k) rest -= rows[j][k] * terms[k];
        terms[j] = rest / rows[j][j];
    }
    return terms;
}

std::optional<double> applyLinearityTable(const tLinearityTable& table, double reading) {
    const auto& [m, y] = table;
    if (reading < m.front()) return y.front() - m.front() + reading;
    for (std::size_t k = 0; k + 1 < m.size(); ++k)
        if (m[k] <= reading && reading < m[k + 1])
            return ((reading - m[k]) * y[k + 1] + (m[k + 1] - reading) * y[k]) * (1.0 / (m[k + 1] - m[k]));
    if (reading >= m.back()) return y.back() - m.back() + reading;
    return {};
}

tPWMSetting getPWMSetting(double hertz, double dutyPercent) {
    constexpr double timebase = 40e6; // Hz
    const double period = std::floor(timebase / hertz + 0.5), on = std::floor(dutyPercent / 100 * period);
    return {static_cast<u32>(period), static_cast<u32>(period - on) << 16 | (static_cast<u32>(on) & 0xFFFF),
            on / period};
}

}
