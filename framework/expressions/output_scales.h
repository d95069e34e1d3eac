#pragma once
// The expressions that an expert chains to scale values into samples.

#include "framework/expressions/input_scales.h"
#include "framework/expressions/output_expression.h"

#include <limits>

namespace nZVMSEL200 {

// Where a channel's samples go: the end of each chain. Codes are rounded to the nearest one and saturate at the ends of
// the format.
class tOutputDataSpecification final : public iOutputExpression {
  public:
    using tFormat = tInputDataSpecification::tFormat;

    u32 primitive = 0xFFFFFFFF;
    u32 byteOffset = 0; // in the record
    tFormat format = tFormat::i16;

    u32 getPrimitive() const override { return primitive; }
    const iOutputExpression* getDataSpecification() const override { return this; }
    std::unique_ptr<tOutputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;
};

// An expression that hands its result to another one, its output. Outputs are not owned.
class tOutputScaleExpression : public iOutputExpression {
  public:
    void setOutput(const iOutputExpression* newOutput) { output = newOutput; }
    u32 getPrimitive() const override { return output ? output->getPrimitive() : 0xFFFFFFFF; }
    const iOutputExpression* getDataSpecification() const override {
        return output ? output->getDataSpecification() : nullptr;
    }

  protected:
    std::unique_ptr<tOutputScaler> _createOutput(const tRecordLayout& layout, tStatus2& status) const;

  private:
    const iOutputExpression* output = nullptr;
};

struct tOutputLimits {
    double minimum = -std::numeric_limits<double>::infinity(), maximum = std::numeric_limits<double>::infinity();

    // NaN is never within the limits.
    bool contain(double value) const { return value >= minimum && value <= maximum; }
};

// Refuses values outside the limits. A value between a coerced limit and the limit becomes the coerced limit.
class tOutputLimitVerifyingExpression final : public tOutputScaleExpression {
  public:
    void setScaledLimits(const tOutputLimits& wanted) { limits = wanted; }
    void setCoercedScaledLimits(const tOutputLimits& wanted) { coerced = wanted; }
    // The name appears in the report of a refused value.
    void setChannelName(std::u16string name) { channelName = std::move(name); }

    std::unique_ptr<tOutputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    tOutputLimits limits, coerced;
    std::u16string channelName;
};

class tOutputLinearScaleExpression final : public tOutputScaleExpression {
  public:
    void setScalingValues(double newGain, double newOffset) {
        gain = newGain;
        offset = newOffset;
    }

    std::unique_ptr<tOutputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    double gain = 1.0, offset = 0.0;
};

class tOutputPolynomialScaleExpression final : public tOutputScaleExpression {
  public:
    void setScalingValues(tCoefficients list) { coefficients = std::move(list); }

    std::unique_ptr<tOutputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    tCoefficients coefficients;
};

}

using nZVMSEL200::tOutputDataSpecification;
using nZVMSEL200::tOutputLimits;
using nZVMSEL200::tOutputLimitVerifyingExpression;
using nZVMSEL200::tOutputLinearScaleExpression;
using nZVMSEL200::tOutputPolynomialScaleExpression;
