#pragma once
// Some converters measure single-ended inputs with the upper half of their codes.

#include "framework/expressions/input_scales.h"

namespace nZVQLX100 {

// From the polynomial for all codes, and how many bits such inputs have. At the lower half there is nothing to see.
std::vector<tInputPieceWisePolynomialScaleExpression::tPiece> spreadOverUpperHalf(std::vector<double> coefficients,
                                                                                  u32 bits);

}
