#pragma once
// The tasks through which a calibration procedure measures. Each facade has one, and sets it up from a context:
//
//   facade.createTaskFor(device, u"ai0:1", context, status);
//   facade.configure(context, status);
//   const auto samples = facade.readMeasurement(1000, status);

#include "framework/calibration/calibration_context.h"
#include "framework/runtime/driver_proxy.h"

#include <optional>
#include <span>

namespace nZVMEL200 {
class tMeasurementTask;
}

namespace nZVCALPR4QLR100 {

struct tCopiedAttribute;

// Operations that need a task raise kNullPointer without one.
class tCalibrationTaskFacade : public tRegistered<tCalibrationTaskFacade, nZVORB100::tObject> {
  public:
    tCalibrationTaskFacade();
    ~tCalibrationTaskFacade() override;

    // Creates the task on that host, and replaces an earlier task.
    void createTask(const std::string& hostName, tStatus2& status);
    // Runs whatever the status holds, and reports what fails while the hardware is given back.
    void destroyTask(tStatus2& status);
    // "Dev1/ai0:2" gives three channels of that measurement or output type. This class creates none: kUndefined.
    void createChannel(std::u16string_view physicalChannels, i32 type, tStatus2& status);
    // Creates the task and its channels, which are of the type that the context names.
    void createTaskFor(const tDriverProxy& device, std::u16string_view channels, const tCalibrationContext& context,
                       tStatus2& status);

    // Copies attributes to the task. One that the context lacks is skipped; one that the task lacks is an error, but
    // for kCalibrationItem.
    virtual void configure(const tCalibrationContext& context, tStatus2& status);
    // From now on samples are the codes of the converter.
    void useUnscaledCodes(tStatus2& status);

    void verify(tStatus2& status);
    void commit(tStatus2& status);
    void start(tStatus2& status);
    void stop(tStatus2& status);

    // Null on an error.
    nZVMEL200::tMeasurementTask* getTask(tStatus2& status) const;

  protected:
    // The attribute that takes the type of a new channel; 0 for none.
    virtual u32 _getTypeAttribute() const { return 0; }
    void _copy(std::span<const tCopiedAttribute> attributes, const tCalibrationContext& context, tStatus2& status);

    tTexts channelNames;                  // of the last createChannel
    std::optional<double> appliedTimeout; // as last set on the task
    bool usesCodes = false;

  private:
    std::unique_ptr<nZVMEL200::tMeasurementTask> task;
};

// The base of the facades whose channels are inputs.
class tInputTaskFacade : public nZVORB100::tDerived<tInputTaskFacade, tCalibrationTaskFacade> {
  public:
    double getReadTimeout() const { return readTimeout; }

  protected:
    u32 _getTypeAttribute() const final;
    void _takeReadTimeout(const tCalibrationContext& context, const tStatus2& status);

  private:
    double readTimeout = 10.0; // seconds
};

// A sample outside it lies at the converter's lowest or highest code.
struct tConverterSpan {
    double low = 0.0, high = 0.0;
};

class tAITaskFacade : public tRegisteredDerived<tAITaskFacade, tInputTaskFacade> {
  public:
    void configure(const tCalibrationContext& context, tStatus2& status) override;
    // Returns one list for each channel of the last createChannel, and starts a task that does not run. Raises
    // kUndefined without channels, kNoTaskToRead when the task has no input, kWrongSampleCount when it gives another
    // number of samples.
    std::vector<std::vector<double>> readMeasurement(u32 samplesPerChannel, tStatus2& status);
    // Of the channel at that place in the lists of readMeasurement, in the unit of its samples.
    tConverterSpan getSpan(std::size_t index, tStatus2& status);
};

class tPwrTaskFacade final : public tRegisteredDerived<tPwrTaskFacade, tInputTaskFacade> {
  public:
    void configure(const tCalibrationContext& context, tStatus2& status) override;
};

class tAOTaskFacade : public tRegisteredDerived<tAOTaskFacade, tCalibrationTaskFacade> {
  public:
    void configure(const tCalibrationContext& context, tStatus2& status) override;
    // Writes the same value to each channel.
    void write(double value, tStatus2& status);
    // Returns the resolution in bits. This verifies the task.
    double getOutputResolution(tStatus2& status);

  private:
    u32 _getTypeAttribute() const final;
};

}
