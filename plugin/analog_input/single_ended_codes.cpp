#include "plugin/analog_input/single_ended_codes.h"

#include <utility>

namespace nZVQLX100 {

std::vector<tInputPieceWisePolynomialScaleExpression::tPiece> spreadOverUpperHalf(std::vector<double> coefficients,
                                                                                  u32 bits) {
    if (coefficients.size() < 2) return {{0.0, std::move(coefficients)}};
    const double constant = coefficients[0];
    const u32 highest = 0xFFFF << (15 - bits) & 0xFFFF; // the codes that the inputs' bits can make
    if (const u32 upper = highest & 0x7FFF; upper != 0) coefficients[1] *= double(highest) / upper;
    coefficients[0] -= 32768.0 * coefficients[1];
    return {{0.0, {constant, 0.0}}, {32768.0, std::move(coefficients)}};
}

}
