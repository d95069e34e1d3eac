#pragma once
// The runtime settings of digital ports, and of the primitives that read and write them on demand. In a record
// each port has its own bytes, in which bit n is line n.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVCDR110 {

// The lines of one port that a task uses.
struct tImmedDigFields {
    static constexpr u32 kOnDemand = 0, kClockedInput = 6, kClockedOutput = 7;

    tGeneralIdentifier identifier; // its number is the port
    u32 lineMask = 0;
    u32 mode = kOnDemand;
    u32 isOutput = 0;
    u32 tristateMask = 0; // the lines that are released at the commit

    template <class List> void external(List& list) { list(identifier, lineMask, mode, isOutput, tristateMask); }
};
class tImmedDigSettings final : public tSettings<tImmedDigSettings, tImmedDigFields> {};

inline constexpr std::string_view kImmedDigSupName = "nZVCDR110::tImmedDigSup", kImmedDigPrimName = "ImmedDigPrim";

}

namespace nZVCDR100 {

constexpr u32 kAlignment = 4; // of the memory that holds records, in bytes

// The reader or the writer of one port.
struct tImmedDigStreamFields {
    u32 lineMask = 0;
    u32 portPrimitiveID = kNoPrimitive;
    u32 bytes = 0;
    u32 alignment = kAlignment;

    template <class List> void external(List& list) { list(lineMask, portPrimitiveID, bytes, alignment); }
};
class tImmedDigStreamSettings final : public tSettings<tImmedDigStreamSettings, tImmedDigStreamFields> {};

// Combines the records of several readers, or splits a record among several writers.
struct tSplittingCombiningFields {
    struct tPart {
        u32 primitiveID = kNoPrimitive, bytes = 0;

        template <class List> void external(List& list) { list(primitiveID, bytes); }
    };

    std::vector<tPart> parts;
    u32 alignment = kAlignment;

    template <class List> void external(List& list) { list(parts, alignment); }
};
class tSplittingCombiningSettings final : public tSettings<tSplittingCombiningSettings, tSplittingCombiningFields> {};

// The stream by which a task reaches one of the primitives above.
struct tDigStreamFields {
    u32 sourcePrimitiveID = kNoPrimitive;
    u32 bytes = 0;
    u32 alignment = kAlignment;
    u32 recordsPerAccess = 1;

    template <class List> void external(List& list) { list(sourcePrimitiveID, bytes, alignment, recordsPerAccess); }
};
class tDigStreamSettings final : public tSettings<tDigStreamSettings, tDigStreamFields> {};

inline constexpr std::string_view kImmedDigReaderSupName = "nZVCDR100::tImmedDigReaderSup",
                                  kImmedDigWriterSupName = "nZVCDR100::tImmedDigWriterSup",
                                  kDigCombiningReaderSupName = "nZVCDR100::tDigCombiningReaderSup",
                                  kDigSplittingWriterSupName = "nZVCDR100::tDigSplittingWriterSup",
                                  kDigInputStreamSupName = "nZVCDR100::tDigInputStreamSup",
                                  kDigOutputStreamSupName = "nZVCDR100::tDigOutputStreamSup";

}

DECLARE_IDENTITY(nZVCDR110::tImmedDigSettings);
DECLARE_IDENTITY(nZVCDR100::tImmedDigStreamSettings);
DECLARE_IDENTITY(nZVCDR100::tSplittingCombiningSettings);
DECLARE_IDENTITY(nZVCDR100::tDigStreamSettings);
