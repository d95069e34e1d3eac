#include "framework/expressions/input_scales.h"

#include "framework/platform/instruction_set.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <limits>

namespace nZVMSEL200 {
namespace {

using tScaler = std::unique_ptr<tInputScaler>;

// Calibrations give no more coefficients than these.
struct tShortPolynomial {
    static constexpr std::size_t kMost = 4;
    std::array<double, kMost> c{};

    explicit tShortPolynomial(const tCoefficients& list) { std::ranges::copy(list, c.begin()); }
    double operator()(double x) const { return ((c[3] * x + c[2]) * x + c[1]) * x + c[0]; }
};

struct tLine {
    double gain, offset;

    double operator()(double x) const { return gain * x + offset; }
};

// Samples of one type, with a function applied to them in the same pass.
template <class T, class Function> class tSamplesWith final : public tInputScaler {
  public:
    tSamplesWith(const tRecordLayout& records, std::size_t byteOffset, const Function& applied)
        : tInputScaler(records), offset(byteOffset), function(applied) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        const Function local = function; // else it would be read anew for each value
        const std::size_t done = layout.bytes == sizeof(T) ? scaleAdjacent(records, values) : 0;
        const u8* at = records + done * layout.bytes + offset;
        const auto take = [&] {
            T sample;
            std::memcpy(&sample, at, sizeof sample);
            at += layout.bytes;
            return static_cast<double>(sample);
        };
        double* value = values.data() + done;
        double* const end = values.data() + values.size();
        for (; end - value >= 4; value += 4) { // the compiler makes vector instructions of these
            const double samples[]{take(), take(), take(), take()};
            for (std::size_t i = 0; i < 4; ++i) value[i] = local(samples[i]);
        }
        for (; value != end; ++value) *value = local(take());
    }

  private:
    // Samples that follow each other without a gap fill whole vectors. Gives how many it has scaled: all full groups.
    std::size_t scaleAdjacent(const u8* samples, std::span<double> values) const {
        constexpr std::size_t kGroup = 64;
        const std::size_t count = values.size() - values.size() % kGroup;
        if (count == 0) return 0;
        runVectorized([samples, count, target = values.data(), local = function] {
            for (std::size_t first = 0; first < count; first += kGroup) {
                T group[kGroup];
                std::memcpy(group, samples + first * sizeof(T), sizeof group);
                for (std::size_t i = 0; i < kGroup; ++i) target[first + i] = local(static_cast<double>(group[i]));
            }
        });
        return count;
    }

    const std::size_t offset;
    const Function function;
};

class tSamples : public tInputScaler {
  public:
    using tInputScaler::tInputScaler;
    virtual tScaler with(const tShortPolynomial& polynomial) const = 0;
    virtual tScaler with(const tLine& line) const = 0;
};

template <class T> class tSamplesOf final : public tSamples {
  public:
    tSamplesOf(const tRecordLayout& records, std::size_t byteOffset)
        : tSamples(records), offset(byteOffset), plain(records, byteOffset, {}) {}

    void scaleBlock(const u8* records, std::span<double> values) const override { plain.scaleBlock(records, values); }
    tScaler with(const tShortPolynomial& polynomial) const override {
        return std::make_unique<tSamplesWith<T, tShortPolynomial>>(layout, offset, polynomial);
    }
    tScaler with(const tLine& line) const override {
        return std::make_unique<tSamplesWith<T, tLine>>(layout, offset, line);
    }

  private:
    const std::size_t offset;
    const tSamplesWith<T, std::identity> plain;
};

// Applies a function to each value that comes from the input.
template <class Function> class tApplied final : public tInputScaler {
  public:
    tApplied(const tRecordLayout& records, tScaler source, Function applied)
        : tInputScaler(records), input(std::move(source)), function(std::move(applied)) {}

    void scaleBlock(const u8* records, std::span<double> values) const override {
        input->scaleBlock(records, values);
        for (double& value : values) value = function(value);
    }

  private:
    const tScaler input;
    const Function function;
};

template <class Function> tScaler apply(const tRecordLayout& layout, tScaler input, Function function) {
    if (!input) return nullptr;
    return std::make_unique<tApplied<Function>>(layout, std::move(input), std::move(function));
}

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

u32 tInputDataSpecification::getSize() const {
    switch (format) {
    case tFormat::i8: return 1;
    case tFormat::u16:
    case tFormat::i16: return 2;
    case tFormat::u32:
    case tFormat::i32: return 4;
    default: return 0;
    }
}

tScaler tInputDataSpecification::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const u32 size = getSize();
    if (size == 0 || primitive != layout.primitive || layout.bytes < size || byteOffset > layout.bytes - size) {
        raise(status, kOutOfRange);
        return nullptr;
    }
    switch (format) {
    case tFormat::i8: return std::make_unique<tSamplesOf<::i8>>(layout, byteOffset);
    case tFormat::u16: return std::make_unique<tSamplesOf<::u16>>(layout, byteOffset);
    case tFormat::i16: return std::make_unique<tSamplesOf<::i16>>(layout, byteOffset);
    case tFormat::u32: return std::make_unique<tSamplesOf<::u32>>(layout, byteOffset);
    case tFormat::i32: return std::make_unique<tSamplesOf<::i32>>(layout, byteOffset);
    default: return nullptr;
    }
}

tScaler tInputScaleExpression::_createInput(const tRecordLayout& layout, tStatus2& status) const {
    return createScalerOf(input, layout, status);
}

tScaler tInputPolynomialScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler source = _createInput(layout, status);
    if (coefficients.size() > tShortPolynomial::kMost)
        return apply(layout, std::move(source), [list = coefficients](double x) { return evaluate(list, x); });
    const tShortPolynomial polynomial(coefficients);
    if (const auto* samples = dynamic_cast<const tSamples*>(source.get())) return samples->with(polynomial);
    return apply(layout, std::move(source), polynomial);
}

tScaler tInputLinearScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler source = _createInput(layout, status);
    const tLine line{gain, offset};
    if (const auto* samples = dynamic_cast<const tSamples*>(source.get())) return samples->with(line);
    return apply(layout, std::move(source), line);
}

tScaler tInputResistanceScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    if (inputResistance == 0.0) return _createInput(layout, status);
    return apply(layout, _createInput(layout, status), [parallel = inputResistance](double ohms) {
        return ohms < parallel ? ohms * parallel / (parallel - ohms) : std::numeric_limits<double>::infinity();
    });
}

tScaler tInputPieceWisePolynomialScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    return apply(layout, _createInput(layout, status), [list = pieces](double x) {
        const auto next = std::ranges::upper_bound(list, x, {}, &tPiece::from);
        const auto piece = next == list.begin() ? next : next - 1;
        return piece == list.end() ? 0.0 : evaluate(piece->coefficients, x);
    });
}

tScaler tInputSubtractExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler first = createScalerOf(minuend, layout, status), second = createScalerOf(subtrahend, layout, status);
    if (!first || !second) return nullptr;
    return std::make_unique<tDifference>(layout, std::move(first), std::move(second));
}

}
