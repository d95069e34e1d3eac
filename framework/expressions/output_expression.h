#pragma once
// How values become raw samples. An expert describes it by a chain of expressions, from the check of the user's value
// on to the samples. Whoever writes makes a scaler of the first one, which keeps all that it needs and does the work:
//
//   tOutputLinearScaleExpression calibration;                   // members of an expert
//   tOutputDataSpecification samples;
//   calibration.setScalingValues(gain, offset);
//   calibration.setOutput(&samples);
//
//   const auto scaler = calibration.createScaler({primitive, 4}, status);
//   scaler->scale({values, count}, records, status);            // one record of 4 bytes for each value

#include "framework/expressions/input_expression.h"

namespace nZVMSEL200 {

// The values of one channel, among those of others.
struct tValueColumn {
    const double* first;
    std::size_t count;
    std::size_t stride = 1; // from one value to the next

    double operator[](std::size_t index) const { return first[index * stride]; }
};

// A scaler is immutable, so it can be used from any thread, and after the expressions are gone.
class tOutputScaler {
  public:
    explicit tOutputScaler(const tRecordLayout& records) : layout(records) {}
    virtual ~tOutputScaler() = default;

    // Puts each value into a record and leaves the bits of other channels alone; the channel's own bits must be 0
    // beforehand. A value that is refused gives kValueNotAllowed, and the records are then of no use.
    virtual void scale(const tValueColumn& values, u8* records, tStatus2& status) const = 0;

  protected:
    const tRecordLayout layout;
};

class iOutputExpression {
  public:
    virtual ~iOutputExpression() = default;

    // The primitive whose records take the samples.
    virtual u32 getPrimitive() const = 0;
    // The end of the chain, which takes codes; null when an expression lacks its output.
    virtual const iOutputExpression* getDataSpecification() const = 0;
    // Null on an error. Raises kNullPointer when an expression lacks its output, kOutOfRange when the samples are not
    // in such records.
    virtual std::unique_ptr<tOutputScaler> createScaler(const tRecordLayout& layout, tStatus2& status) const = 0;
};

// An expert whose channel can be written.
class iOutputProviderExpert : public nZVORB100::tInterface<iOutputProviderExpert, nZVORB100::tObject> {
  public:
    // The head of the chain. The count is that of the values which the channel takes in a scan.
    virtual const iOutputExpression* getScaledOutputExpression(u32& count, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMSEL200::iOutputProviderExpert);

using nZVMSEL200::iOutputExpression;
using nZVMSEL200::tOutputScaler;
