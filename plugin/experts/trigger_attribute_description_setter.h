#pragma once
// How a trigger says which of its attributes are at fault.

#include "framework/status/report.h"

namespace nZVQLX100 {

class iTriggerAttributeDescriptionSetter {
  public:
    virtual ~iTriggerAttributeDescriptionSetter() = default;

    // Each adds an attribute with its actual value, if the trigger has it in its present type.
    virtual void describeTrigger(tReport& report) = 0; // the type itself
    virtual void setSourceAttributeDescription(tReport& report) = 0;
    virtual void setConditionAttributeDescription(tReport& report) = 0; // slope, edge or level
    virtual void setLevelAttributeDescription(tReport& report) = 0;
    virtual void setHysteresisAttributeDescription(tReport& report) = 0;
    virtual void setWindowConditionAttributeDescription(tReport& report) = 0;
    virtual void setWindowTopAttributeDescription(tReport& report) = 0;
    virtual void setWindowBottomAttributeDescription(tReport& report) = 0;
    virtual void setSourceRangeAttributeDescription(tReport& report) = 0;
    virtual void setCouplingAttributeDescription(tReport& report) = 0;
};

}
