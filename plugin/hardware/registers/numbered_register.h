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

    // `flush` writes the soft copy to the chip, if it is dirty or `force` is set. `refresh` reads the chip into the
    // soft copy.
    void flush(tStatus2& status, bool force = false);
    void refresh(tStatus2& status);

    // These access a field in the soft copy alone, or in the chip as well.
    void setField(u32 field, u32 value, tStatus2& status);
    void writeField(u32 field, u32 value, tStatus2& status, bool force = false);
    u32 getField(u32 field, tStatus2& status) const;
    u32 readField(u32 field, tStatus2& status);

    // The mask is known even for fields that are refused.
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
