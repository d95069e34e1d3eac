#pragma once
// Which terminals the boards of each family have. Those of a word that ends in ">" are driven by the board itself, or
// take no digital signal, so that no route ends there.

#include <array>
#include <string_view>

namespace nTopographies {

// clang-format off
inline constexpr std::string_view
    // the terminals that every board of the series has
    kCommon = "{20MHz,100kHz}Timebase> 10MHzRefClock> FrequencyOutput> TXF0..7",
    kAI     = "ai/{Sample,Convert}Clock{,Timebase} ai/{Start,Reference,Pause}Trigger ai/Sample{Stop,Pulse}"
              " ai/Sample{Start,End}> ai/ScanInProgress> ai/HoldCompleteEvent>",
    kAO     = "ao/SampleClock{,Timebase} ao/{Start,Pause}Trigger",
    kCTR    = "ctr0..1/{Source,Gate,Auxiliary} ctr0..1/Output>",
    // the terminals that only some boards have
    kDIO    = "{di,do}/SampleClock ChangeDetectionEvent>",
    kTXF8   = "TXF8..15",
    k37Pin  = "TXF8..9", // there are no more pins
    kATXF   = "ATXF0..1>",
    kATRIG  = "AnalogComparisonEvent>",
    kVRSB   = "VRSB0..7",
    kPXI    = "PXI_Trig0..7 PXI_Star PXI_Clk10>",
    kREF    = "RefClock{,Rate} {10,20}MHzRefClockRate> 20MHzRefClock>",
    kLAB    = "Harlo2/{ao0_and_fgen,ao0_and_fgen_internal,fgenBNC,_fgenImpedance}"
              " Harlo2/{AnalyzerShunt,NoShunt,ShuntA,ShuntB} harlo2chip/TXF15_internal{Harlo,Tarsk}",
    // the lab board's digitizer
    kScope  = "{Start,Reference,Arm,RecordAdvance,TDC}Trigger TDCInput {Sample,Reference}Clock CLK10"
              " {SampleDivN,J}Clock> Clock10Pulse> Internal10MHzOsc> VCXO> FrequencyOut>"
              " {Immediate,Software}{Start,Reference}> AnalogCh0..1>"
              " ReadyFor{Start,Reference,ReferenceArm,Advance,StartOrAdvance}Event>"
              " {Started,EndOfRecord,Done,AsyncAnalogReference}Event>",
    // the lines between the two chips of the lab board
    kInside = "TXF15_internal{Harlo,Tarsk}";

struct tFamily {
    const char* className;
    std::array<std::string_view, 10> terminals;
};

constexpr tFamily kFamilies[]{
    {"nNoVRSBTessalySeries37Pin::tTopography", {kCommon, kAI, kAO, kCTR,       k37Pin}},
    {"nNoVRSBTessalySeries::tTopography",      {kCommon, kAI, kAO, kCTR, kDIO, kTXF8, kATXF, kATRIG}},
    {"nPXITessalySeries37Pin::tTopography",    {kCommon, kAI, kAO, kCTR,       k37Pin,       kATRIG, kPXI, kREF}},
    {"nPXITessalySeries::tTopography",         {kCommon, kAI, kAO, kCTR, kDIO, kTXF8, kATXF, kATRIG, kPXI, kREF}},
    {"nVRSBTessalySeries37Pin::tTopography",   {kCommon, kAI, kAO, kCTR,       k37Pin,       kATRIG, kVRSB, kREF}},
    {"nVRSBTessalySeries::tTopography",        {kCommon, kAI, kAO, kCTR, kDIO, kTXF8, kATXF, kATRIG, kVRSB, kREF}},
    {"nharlo2VRSB::tTopography",               {kCommon, kAI, kAO, kCTR, kDIO, kTXF8, kATRIG, kVRSB, kLAB}},
    {"nharlo2::tTopography",                   {kCommon, kAI, kAO, kCTR, kDIO, kTXF8, kATRIG, kLAB, kScope}},
    {"nUSBSorvathVRSB::tTopography",           {kCommon, kAI, kAO, kCTR, kTXF8, kVRSB}},
    {"nUSBSorvath::tTopography",               {kCommon, kAI, kAO, kCTR, kTXF8}},
    {"nUSBTolvoVRSB::tTopography",             {kCommon, kAI, kAO, kCTR, kVRSB}},
    {"nUSBTolvo::tTopography",                 {kCommon, kAI, kAO, kCTR}},
    {"nharlo2chip::tTopography",               {kTXF8, kInside}},
};
// clang-format on

}
