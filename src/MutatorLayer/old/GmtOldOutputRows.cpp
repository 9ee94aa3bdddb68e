/*
 * Turns the single PDF/X demands and the output intent settings of an old profile into visitors,
 * with one table of fixes and one of checks. The bodies are thin: they read standards, texts and
 * ICC profiles from the keys and pass them on. The fix and the check of the output intent both
 * build their rule with GetOutputIntentRule, so they judge by the same demands.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "MutatorLayer/standards/GpetOutputIntentRule.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/pages/GOVCheckSeparatedPage.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXTrapnet.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXVersionKey.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"

// Single demands of PDF/X, for profiles that do not ask for all of it.
namespace {

enum OldOutputSection : std::int32_t { kForPDFX = 1028, kOutputIntent = 1029 };

// The stored number is taken as the code itself, without a test of its range and without making
// the conversion lossy. An absent key gives code 0.
GOPDFXSupport::StandardCode GetPDFXStandard(const GmtOldKeys& keys, std::int32_t key) {
  return static_cast<GOPDFXSupport::StandardCode>(keys.Long(key));
}

// Takes three texts from neighbouring keys: 35004 stands for 35004 to 35006, and 35007 for 35007
// to 35009.
GOPDFXSupport::OutputCondition GetOutputCondition(const GmtOldKeys& keys, std::int32_t key) {
  return {keys.Text(key), keys.Text(key + 1), keys.Text(key + 2)};
}

// In both pairs of switches the second key is inverted: with 31008 on and 31009 absent the pair is
// true and true. A profile without these keys therefore gives false and true.
GpetOutputIntentRule GetOutputIntentRule(const GmtOldKeys& keys) {
  return {GetPDFXStandard(keys, 39003),
          {keys.On(31008), !keys.On(31009)},
          {keys.On(31006), !keys.On(31007)},
          GetOutputCondition(keys, 35004),
          keys.ICCProfile(31201)};
}

using enum GmtOldRow::Shape;
using enum GpetScope;

constexpr GmtOldRow kOutputFixRows[] = {
    {kFix, kForPDFX, 31000, 30200, kOwn, [](GmtOldKeys&, GpetList& list) { GpetRemovePostScript(list); }},
    {kFix, kForPDFX, 31003, 30205, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Fix<GOVChangePDFXVersionKey>(GetPDFXStandard(keys, 39002)); }},
    {kFreeFix, kOutputIntent, 31001, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // The row is a free fix that names an item, so it needs 31001 but no fix key. The switches
       // 31202 and 31200 go to AppendFix instead, with a second output condition that the check
       // does not use.
       GetOutputIntentRule(keys).AppendFix(list, keys.On(31202), keys.On(31200), GetOutputCondition(keys, 35007),
                                           keys.Text(39201));
     }},
    {kFix, kOutputIntent, 31011, 31203, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // The three profiles are independent of each other; a key without one gives a null
       // reference.
       GpetSetDefaultColorSpaces(list, {keys.ICCProfile(31204), keys.ICCProfile(31205), keys.ICCProfile(31206)});
     }},
};

// The check of 31003 takes its standard from 39002, just as the fix does, so both mean the same
// version key.
constexpr GmtOldRow kOutputCheckRows[] = {
    {kCheck, kForPDFX, 31000, kNoOldKey, kAll, GmtCheck<GOVCheckPS>},
    {kCheck, kForPDFX, 31002, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPDFXTrapnet>(GetPDFXStandard(keys, 39001)); }},
    {kCheck, kForPDFX, 31003, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckPDFXVersionKey>(GetPDFXStandard(keys, 39002)); }},
    {kCheck, kForPDFX, 31013, kNoOldKey, kAll, GmtCheck<GOVCheckSeparatedPage>},
    {kCheck, kForPDFX, 31014, kNoOldKey, kAll, GmtCheck<GOVCheckUnknown>},
    {kCheck, kForPDFX, 31018, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) { GpetCheckAnnotationsInPrintableArea(list); }},
    {kCheck, kOutputIntent, 31001, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GetOutputIntentRule(keys).AppendCheck(list); }},
    {kCheck, kOutputIntent, 31011, kNoOldKey, kAll, GmtCheck<GOVCheckDefaultColors, GOPDFXSupport::kPDFX1a2001>},
};

}  // namespace

constinit const GmtOldRows kGmtOutputFixes = kOutputFixRows;
constinit const GmtOldRows kGmtOutputChecks = kOutputCheckRows;
