#include "framework/expressions/input_scales.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace nZVMSEL200 {
namespace {

using tScaler = std::unique_ptr<tInputScaler>;

template <class T> class tSamples final : public tInputScaler {
  public:
    tSamples(const tRecordLayout& layout, u32 byteOffset) : tInputScaler(layout), offset(byteOffset) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        const u8* at = records + offset;
        for (double& value : values) {
            T sample;
            std::memcpy(&sample, at, sizeof sample);
            value = sample;
            at += recordBytes;
        }
    }

  private:
    const std::size_t offset;
};

// Applies a function of one value to what comes from the input.
template <class Function> class tApplied final : public tInputScaler {
  public:
    tApplied(const tRecordLayout& layout, tScaler source, Function applied)
        : tInputScaler(layout), input(std::move(source)), function(std::move(applied)) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        input->scaleBlock(records, values);
        function(values);
    }

  private:
    const tScaler input;
    const Function function;
};

template <class Function> tScaler apply(const tRecordLayout& layout, tScaler input, Function function) {
    if (!input) return nullptr;
    return std::make_unique<tApplied<Function>>(layout, std::move(input), std::move(function));
}

double evaluate(std::span<const double> coefficients, double x) {
    double result = 0.0;
    for (std::size_t i = coefficients.size(); i-- > 0;) result = result * x + coefficients[i];
    return result;
}

// Calibrations give polynomials of a few coefficients only. The compiler makes vector instructions of the inner loop,
// since it knows how long that is.
template <std::size_t count> struct tShortPolynomial {
    std::array<double, count> coefficients{};

    explicit tShortPolynomial(const tCoefficients& list) { std::ranges::copy(list, coefficients.begin()); }

    void operator()(std::span<double> values) const {
        constexpr std::size_t group = 8;
        const auto local = coefficients;
        const auto at = [&](double x) {
            double result = local.back();
            for (std::size_t i = count - 1; i-- > 0;) result = result * x + local[i];
            return result;
        };
        double* value = values.data();
        double* const end = value + values.size();
        for (; end - value >= std::ptrdiff_t(group); value += group)
            for (std::size_t i = 0; i < group; ++i) value[i] = at(value[i]);
        for (; value != end; ++value) *value = at(*value);
    }
};

class tDifference final : public tInputScaler {
  public:
    tDifference(const tRecordLayout& layout, tScaler first, tScaler second)
        : tInputScaler(layout), minuend(std::move(first)), subtrahend(std::move(second)) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        std::array<double, kBlock> subtracted;
        minuend->scaleBlock(records, values);
        subtrahend->scaleBlock(records, std::span(subtracted).first(values.size()));
        for (std::size_t i = 0; i < values.size(); ++i) values[i] -= subtracted[i];
    }

  private:
    const tScaler minuend, subtrahend;
};

tScaler createScalerOf(const iInputExpression* expression, const tRecordLayout& layout, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (expression) return expression->createScaler(layout, status);
    raise(status, kNullPointer);
    return nullptr;
}

}

tScaler tInputDataSpecification::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const u32 size = format == tFormat::u16 || format == tFormat::i16 ? 2 : 4;
    if (primitive != layout.primitive || layout.bytes < size || byteOffset > layout.bytes - size) {
        raise(status, kOutOfRange);
        return nullptr;
    }
    switch (format) {
    case tFormat::u16: return std::make_unique<tSamples<::u16>>(layout, byteOffset);
    case tFormat::i16: return std::make_unique<tSamples<::i16>>(layout, byteOffset);
    case tFormat::u32: return std::make_unique<tSamples<::u32>>(layout, byteOffset);
    case tFormat::i32: return std::make_unique<tSamples<::i32>>(layout, byteOffset);
    }
    return nullptr;
}

tScaler tInputScaleExpression::_createInput(const tRecordLayout& layout, tStatus2& status) const {
    return createScalerOf(input, layout, status);
}

tScaler tInputPolynomialScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler samples = _createInput(layout, status);
    if (coefficients.size() <= 2) return apply(layout, std::move(samples), tShortPolynomial<2>(coefficients));
    if (coefficients.size() <= 4) return apply(layout, std::move(samples), tShortPolynomial<4>(coefficients));
    return apply(layout, std::move(samples), [list = coefficients](std::span<double> values) {
        for (double& value : values) value = evaluate(list, value);
    });
}

tScaler tInputLinearScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    return apply(layout, _createInput(layout, status), tShortPolynomial<2>({offset, gain}));
}

tScaler tInputPieceWisePolynomialScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    return apply(layout, _createInput(layout, status), [list = pieces](std::span<double> values) {
        for (double& value : values) {
            const auto next = std::ranges::upper_bound(list, value, {}, &tPiece::from);
            const auto piece = next == list.begin() ? next : next - 1;
            value = piece == list.end() ? 0.0 : evaluate(piece->coefficients, value);
        }
    });
}

tScaler tInputSubtractExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler first = createScalerOf(minuend, layout, status), second = createScalerOf(subtrahend, layout, status);
    if (!first || !second) return nullptr;
    return std::make_unique<tDifference>(layout, std::move(first), std::move(second));
}

}
