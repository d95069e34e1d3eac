#pragma once
// The expressions that an expert chains to scale samples into values.

#include "framework/expressions/input_expression.h"

#include <vector>

namespace nZVMSEL200 {

// Where a channel's samples lie: the end of each chain.
class tInputDataSpecification final : public iInputExpression {
  public:
    enum class tFormat : u32 { none = 0, i8 = 2, u16 = 3, i16 = 4, u32 = 5, i32 = 6 };

    u32 primitive = 0xFFFFFFFF;
    u32 byteOffset = 0; // in the record
    tFormat format = tFormat::i16;
    // The stream carries these samples alone and without gaps, whatever width its terminal states.
    bool hasOwnStream = false;
    // The stream is set to deliver another type than this one. The task can run, but a read gives kOutOfRange.
    bool isReadInOtherFormat = false;

    u32 getSize() const; // of a sample, in bytes
    const tInputDataSpecification* getDataSpecification() const override { return this; }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;
};

// The constant term comes first. An empty list evaluates to 0.
using tCoefficients = std::vector<double>;

inline double evaluate(std::span<const double> coefficients, double x) {
    double result = 0.0;
    for (std::size_t i = coefficients.size(); i-- > 0;) result = result * x + coefficients[i];
    return result;
}

// An expression that scales the result of another one, its input. Inputs are not owned.
class tInputScaleExpression : public iInputExpression {
  public:
    void setInput(const iInputExpression* newInput) { input = newInput; }
    const iInputExpression* getInput() const { return input; }
    const tInputDataSpecification* getDataSpecification() const override {
        return input ? input->getDataSpecification() : nullptr;
    }

  protected:
    std::unique_ptr<tInputScaler> _createInput(const tRecordLayout& layout, tStatus2& status) const;

  private:
    const iInputExpression* input = nullptr;
};

class tInputPolynomialScaleExpression final : public tInputScaleExpression {
  public:
    void setScalingValues(tCoefficients list) { coefficients = std::move(list); }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    tCoefficients coefficients;
};

class tInputLinearScaleExpression final : public tInputScaleExpression {
  public:
    void setScalingValues(double newGain, double newOffset) {
        gain = newGain;
        offset = newOffset;
    }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    double gain = 1.0, offset = 0.0;
};

// A reading is that of a resistor in parallel with the input resistance of the meter; this gives the resistor alone.
// It is infinite from the input resistance on. An input resistance of 0 leaves the reading as it is.
class tInputResistanceScaleExpression final : public tInputScaleExpression {
  public:
    void setInputResistance(double ohms) { inputResistance = ohms; }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    double inputResistance = 0.0;
};

// Different polynomials for different inputs.
class tInputPieceWisePolynomialScaleExpression final : public tInputScaleExpression {
  public:
    // A piece's polynomial applies from the piece's start up to the start of the next piece. The first one also applies
    // to all that lies below.
    struct tPiece {
        double from;
        tCoefficients coefficients;
    };
    void setScalingValues(std::vector<tPiece> list) { pieces = std::move(list); }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    std::vector<tPiece> pieces;
};

// The difference of two channels that are read together.
class tInputSubtractExpression final : public iInputExpression {
  public:
    void setMinuend(const iInputExpression* expression) { minuend = expression; }
    void setSubtrahend(const iInputExpression* expression) { subtrahend = expression; }
    const tInputDataSpecification* getDataSpecification() const override {
        return minuend ? minuend->getDataSpecification() : nullptr;
    }
    std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const override;

  private:
    const iInputExpression* minuend = nullptr;
    const iInputExpression* subtrahend = nullptr;
};

}

using nZVMSEL200::tInputDataSpecification;
using nZVMSEL200::tInputLinearScaleExpression;
using nZVMSEL200::tInputPieceWisePolynomialScaleExpression;
using nZVMSEL200::tInputPolynomialScaleExpression;
using nZVMSEL200::tInputResistanceScaleExpression;
using nZVMSEL200::tInputSubtractExpression;
