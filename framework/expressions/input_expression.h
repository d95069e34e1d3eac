#pragma once
// How raw samples become values. An expert describes it by a chain of expressions, from the scale that is applied last
// back to the samples. Whoever reads makes a scaler of the last one, which keeps all that it needs and does the work:
//
//   tInputPolynomialScaleExpression polynomial;                 // members of an expert
//   tInputDataSpecification samples;
//   polynomial.setScalingValues({offset, gain});
//   polynomial.setInput(&samples);
//
//   const auto scaler = polynomial.createScaler({primitive, 16}, status);
//   scaler->scale(records, values);                             // one value for each record of 16 bytes

#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <span>

namespace nZVMSEL200 {

// What is read: records of one primitive, all of the same size, each with a sample of every channel.
struct tRecordLayout {
    u32 primitive;
    u32 bytes;
};

// A scaler is immutable, so it can be used from any thread, and after the expressions are gone.
class tInputScaler {
  public:
    explicit tInputScaler(const tRecordLayout& records) : layout(records) {}
    virtual ~tInputScaler() = default;

    // There have to be as many records as values.
    void scale(std::span<const u8> records, std::span<double> values) const;

    // Values are scaled in blocks of at most this many, which stay in the cache from the first step to the last one.
    static constexpr std::size_t kBlock = 512;
    virtual void scaleBlock(const u8* records, std::span<double> values) const = 0;

  protected:
    const tRecordLayout layout;
};

class tInputDataSpecification;

class iInputExpression {
  public:
    virtual ~iInputExpression() = default;
    // The end of the chain; null when an expression lacks its input.
    virtual const tInputDataSpecification* getDataSpecification() const = 0;
    // Null on an error. Raises kNullPointer when an expression lacks its input, kOutOfRange when the samples are not in
    // such records.
    virtual std::unique_ptr<tInputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const = 0;
};

// An expert whose channel can be read.
class iInputProviderExpert : public nZVORB100::tInterface<iInputProviderExpert, nZVORB100::tObject> {
  public:
    // Null when the channel gives no samples. The flag is raised when scalers that were made before are out of date,
    // and otherwise left as it is.
    virtual const iInputExpression* getInputExpression(bool& changed, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMSEL200::iInputProviderExpert);

using nZVMSEL200::iInputExpression;
using nZVMSEL200::tInputScaler;
