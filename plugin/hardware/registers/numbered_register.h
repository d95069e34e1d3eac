#pragma once
// A register of the map reached by number, and its fields by theirs, for callers that learn both at run time. Values
// are checked, which the typed access of the map leaves out.

#include "plugin/hardware/registers/field_table.h"
#include "plugin/hardware/registers/tarsk.h"

namespace nZVQLRLP100::nTarsk {

// A register without fields refuses everything. What is refused changes neither soft copy nor chip.
class tTarsk::tRegister {
  public:
    tRegister(tTarsk& owner, u32 registerID);

    // Soft copy to chip, when it is marked or when forced to; chip to soft copy.
    void flush(tStatus2& status, bool force = false);
    void refresh(tStatus2& status);

    // The soft copy alone, or with the chip.
    void setField(u32 field, u32 value, tStatus2& status);
    void writeField(u32 field, u32 value, tStatus2& status, bool force = false);
    u32 getField(u32 field, tStatus2& status) const;
    u32 readField(u32 field, tStatus2& status);

    // Known for refused fields too.
    u32 getFieldMask(u32 field, tStatus2& status) const;
    u32 getFieldShift(u32 field, tStatus2& status) const;

    tRegisterGroup* getGroup() const;
    bool isWritable() const { return fields && info.access != readOnly; }
    bool isReadable() const { return fields && info.access == readOnly; }

  private:
    bool _accepts(u32 field, u32 value, tStatus2& status) const;

    tTarsk& map;
    u32 id;
    const tRegisterInfo& info;
    const tFieldTable* fields = nullptr;
};

}
