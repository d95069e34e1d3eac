/*
 * Each class takes the place of a scaling expression: it still passes on the description of the
 * raw codes, while createScaler raises the stored report and returns null. Call refuse first,
 * since it supplies both the description and the report. The description is held by plain pointer,
 * so its owner must outlive the object.
 */
#pragma once
// The expressions of an instrument without usable constants. Codes can be read and written, as its calibration does;
// values are refused.

#include "framework/expressions/input_scales.h"
#include "framework/expressions/output_scales.h"
#include "framework/status/report.h"

namespace nZVQLX100 {

inline tReport becauseUnusable() { return because(u"The stored calibration constants are not usable"); }

class tUnusableInput final : public iInputExpression {
  public:
    void refuse(const tInputDataSpecification& readable, tReport text) {
        samples = &readable;
        report = std::move(text);
    }
    const tInputDataSpecification* getDataSpecification() const override { return samples; }
    std::unique_ptr<tInputScaler> createScaler(const nZVMSEL200::tRecordLayout&, tStatus2& status) const override {
        raise(status, kUndefined, report);
        return nullptr;
    }

  private:
    const tInputDataSpecification* samples = nullptr;
    tReport report;
};

class tUnusableOutput final : public iOutputExpression {
  public:
    void refuse(const iOutputExpression& writable, tReport text) {
        samples = &writable;
        report = std::move(text);
    }
    // Reads through samples without a check, so refuse must have run before the primitive is asked
    // for.
    u32 getPrimitive() const override { return samples->getPrimitive(); }
    const iOutputExpression* getDataSpecification() const override { return samples; }
    std::unique_ptr<tOutputScaler> createScaler(const nZVMSEL200::tRecordLayout&, tStatus2& status) const override {
        raise(status, kUndefined, report);
        return nullptr;
    }

  private:
    const iOutputExpression* samples = nullptr;
    tReport report;
};

}
