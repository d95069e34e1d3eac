#include "framework/expressions/output_scales.h"

#include "framework/status/report.h"

#include <array>
#include <cstring>
#include <optional>

DEFINE_IDENTITY(nZVMSEL200::iOutputProviderExpert);

namespace nZVMSEL200 {
namespace {

using tScaler = std::unique_ptr<tOutputScaler>;

struct tCheck {
    tOutputLimits limits;
    std::u16string channelName;

    void refuse(double value, tStatus2& status) const {
        tReport report = tReport().refused(value).between(limits.minimum, limits.maximum);
        if (!channelName.empty()) report.onChannel(channelName);
        raise(status, kValueNotAllowed, report);
    }
};

// What one pass does: check, scale, saturate, round and store.
struct tConversion {
    std::size_t byteOffset;
    double lowestCode, highestCode;
    double gain = 1.0, offset = 0.0;
    std::optional<tCheck> check = {};
};

class tCodes : public tOutputScaler {
  public:
    tCodes(const tRecordLayout& records, tConversion steps) : tOutputScaler(records), conversion(std::move(steps)) {}

    virtual tScaler with(tConversion steps) const = 0;

    const tConversion conversion;
};

template <class T> class tCodesOf final : public tCodes {
  public:
    using tCodes::tCodes;

    tScaler with(tConversion steps) const override { return std::make_unique<tCodesOf>(layout, std::move(steps)); }

    void scale(const tValueColumn& column, u8* records, tStatus2& status) const override {
        // Copies, since each store to a record could change the originals as far as the compiler knows.
        const tValueColumn values = column;
        const tOutputLimits limits = conversion.check ? conversion.check->limits : tOutputLimits();
        const std::size_t bytes = layout.bytes;
        // Counted from the lowest code of the format and half a code up, so that cutting off rounds.
        constexpr i64 first = std::numeric_limits<T>::min();
        constexpr double shift = 0.5 - first;
        const double gain = conversion.gain, offset = conversion.offset + shift;
        const double low = conversion.lowestCode + shift, high = conversion.highestCode + shift;

        u8* at = records + conversion.byteOffset;
        for (std::size_t i = 0; i < values.count; ++i, at += bytes) {
            const double value = values[i];
            if (!limits.contain(value)) [[unlikely]]
                return conversion.check.value_or(tCheck()).refuse(value, status);
            const auto code =
                static_cast<T>(static_cast<i64>(std::min(high, std::max(low, value * gain + offset))) + first);
            std::memcpy(at, &code, sizeof code);
        }
    }
};

template <class T> tScaler createCodes(const tRecordLayout& layout, u32 byteOffset, tStatus2& status) {
    if (layout.bytes < sizeof(T) || byteOffset > layout.bytes - sizeof(T)) {
        raise(status, kOutOfRange);
        return nullptr;
    }
    return std::make_unique<tCodesOf<T>>(
        layout, tConversion{byteOffset, std::numeric_limits<T>::min(), std::numeric_limits<T>::max()});
}

// Null unless another step can be folded into the scaler.
const tCodes* asOpenCodes(const tScaler& scaler) {
    const auto* codes = dynamic_cast<const tCodes*>(scaler.get());
    return codes && !codes->conversion.check ? codes : nullptr;
}

// Applies a function to each value on its way to the output.
template <class Function> class tApplied final : public tOutputScaler {
  public:
    tApplied(const tRecordLayout& records, tScaler next, Function applied)
        : tOutputScaler(records), output(std::move(next)), function(std::move(applied)) {}

    void scale(const tValueColumn& values, u8* records, tStatus2& status) const override {
        std::array<double, tInputScaler::kBlock> block;
        for (std::size_t done = 0; done < values.count && status.isNotFatal(); done += block.size()) {
            const std::size_t count = std::min(values.count - done, block.size());
            for (std::size_t i = 0; i < count; ++i) block[i] = function(values[done + i], status);
            if (status.isNotFatal()) output->scale({block.data(), count}, records + done * layout.bytes, status);
        }
    }

  private:
    const tScaler output;
    const Function function;
};

template <class Function> tScaler apply(const tRecordLayout& layout, tScaler output, Function function) {
    if (!output) return nullptr;
    return std::make_unique<tApplied<Function>>(layout, std::move(output), std::move(function));
}

}

tScaler tOutputDataSpecification::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    if (status.isNotFatal() && primitive != layout.primitive) raise(status, kOutOfRange);
    if (status.isFatal()) return nullptr;
    switch (format) {
    case tFormat::u16: return createCodes<::u16>(layout, byteOffset, status);
    case tFormat::i16: return createCodes<::i16>(layout, byteOffset, status);
    case tFormat::u32: return createCodes<::u32>(layout, byteOffset, status);
    case tFormat::i32: return createCodes<::i32>(layout, byteOffset, status);
    default: raise(status, kOutOfRange); return nullptr;
    }
}

tScaler tOutputScaleExpression::_createOutput(const tRecordLayout& layout, tStatus2& status) const {
    if (status.isNotFatal() && !output) raise(status, kNullPointer);
    return status.isFatal() ? nullptr : output->createScaler(layout, status);
}

tScaler tOutputLimitVerifyingExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler next = _createOutput(layout, status);
    const tCheck check{limits, channelName};
    const tCodes* const codes = asOpenCodes(next);
    if (!codes || codes->conversion.gain == 0.0)
        return apply(layout, std::move(next), [check, ends = coerced](double value, tStatus2& own) {
            if (!check.limits.contain(value)) check.refuse(value, own);
            return std::min(ends.maximum, std::max(ends.minimum, value));
        });

    // The scale is monotonic, so the coerced limits can be applied to the codes.
    tConversion steps = codes->conversion;
    const auto toCode = [&](double value) {
        return std::clamp(value * steps.gain + steps.offset, steps.lowestCode, steps.highestCode);
    };
    const double first = toCode(coerced.minimum), second = toCode(coerced.maximum);
    std::tie(steps.lowestCode, steps.highestCode) = std::minmax(first, second);
    steps.check = check;
    return codes->with(std::move(steps));
}

tScaler tOutputLinearScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    tScaler next = _createOutput(layout, status);
    const tCodes* const codes = asOpenCodes(next);
    if (!codes)
        return apply(layout, std::move(next),
                     [a = gain, b = offset](double value, tStatus2&) { return a * value + b; });
    tConversion steps = codes->conversion;
    steps.offset += steps.gain * offset;
    steps.gain *= gain;
    return codes->with(std::move(steps));
}

tScaler tOutputPolynomialScaleExpression::createScaler(const tRecordLayout& layout, tStatus2& status) const {
    return apply(layout, _createOutput(layout, status),
                 [list = coefficients](double value, tStatus2&) { return evaluate(list, value); });
}

}
