#pragma once
// The frame of settings classes: what an expert has worked out travels to the runtime in an object that is made by
// name, copied, written out and read back on the other side. A class adds its name to a list of fields (fields.h):
//
//   struct tAnalogTriggerFields { ... };                                                               // plain data
//   class tAnalogTriggerSettings final : public tSettings<tAnalogTriggerSettings, tAnalogTriggerFields> {};  // header
//   REGISTER_CLASS(nZVQLR100, tAnalogTriggerSettings);                                                 // source file

#include "framework/broker/clone.h"
#include "framework/broker/fields.h"
#include "framework/broker/registered.h"
#include "framework/runtime/primitive_settings.h"

namespace nZVMRL100 {

// How the external form of a settings class differs from the usual one. Its fields declare this in a constant
// `kFormRules`.
struct tFormRules {
    bool baseFirst = false; // the settings base stands before the fields, not behind them
    // The calls are made on a status that holds an error, too.
    bool writesOnError = false, readsOnError = false;
};

template <class Fields> constexpr tFormRules kRulesOf = [] {
    if constexpr (requires { Fields::kFormRules; })
        return Fields::kFormRules;
    else
        return tFormRules();
}();

template <class Self, class Fields> class tSettings : public nZVORB100::tRegisteredDerived<Self, tPrimitiveSettings>,
                                                      public Fields {
  public:
    nZVORB100::iCloneable* clone(i32& status) const override {
        return cloneOf(static_cast<const Self&>(*this), status);
    }

    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override {
        frame(
            kRules.writesOnError, status, [&] { this->tPrimitiveSettings::writeExternal(writer, status); },
            [&] { nZVORB100::tFieldWriter(writer, status, kRules.writesOnError)(fields()); });
    }

    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override {
        frame(
            kRules.readsOnError, status, [&] { this->tPrimitiveSettings::readExternal(reader, status); },
            [&] { nZVORB100::tFieldReader(reader, status, kRules.readsOnError)(fields()); });
    }

    Fields& fields() { return *this; }
    const Fields& fields() const { return *this; }

  private:
    static constexpr tFormRules kRules = kRulesOf<Fields>;

    // The settings base is always written and read, even after an error, which may have come from the fields.
    template <class Base, class Own> static void frame(bool evenOnError, i32& status, Base base, Own own) {
        if (status < 0 && !evenOnError) return;
        i32 failure = 0;
        guarded(failure, [&] {
            if (kRules.baseFirst) base();
            own();
            if (!kRules.baseFirst) base();
        });
        mergeCode(status, failure);
    }
};

// Settings for code that knows the fields but not the class, which is the other side of the wire. They are not made by
// name.
template <class Fields> class tPlainSettings final : public tSettings<tPlainSettings<Fields>, Fields> {};

}

using nZVMRL100::tFormRules;
using nZVMRL100::tPlainSettings;
using nZVMRL100::tSettings;
