#pragma once
// Some converters measure single-ended inputs with the upper half of their codes.

#include "framework/expressions/input_scales.h"

namespace nZVQLX100 {

// Derives the pieces from the polynomial for all codes and the resolution of such inputs. The lower half of the codes
// carries no signal.
std::vector<tInputPieceWisePolynomialScaleExpression::tPiece> spreadOverUpperHalf(std::vector<double> coefficients,
                                                                                  u32 bits);

}
