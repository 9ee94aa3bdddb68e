#pragma once

#include <functional>
#include <memory>

#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/standards/GOVChangeFileStructure.h"
#include "PDFObjectActions/support/metadata/GOVMetadataConsistency.h"
#include "PDFObjectToolsLayer/standards/GOStandardCode.h"

// What the checks and the fixes of PDF/A and PDF/X have in common. All of it is made of plain values, so that it serves
// items and old profiles.

// What both the Info dictionary and the XMP metadata have is to be the same.
constexpr GOVMetadataConsistency kGpetStandardMetadata{false, GOVMetadataConsistency::kInInfo, false};
// PDF/A-1 also wants in XMP what the Info dictionary has.
constexpr GOVMetadataConsistency kGpetPDFA1Metadata{true, GOVMetadataConsistency::kInPredefinedXMP, false};

// A list whose checks share a flag, which tells at the end whether the document conforms.
class GpetStandardChecks : public GpetList {
 public:
  GpetStandardChecks(const GpetList& list, std::shared_ptr<bool> failed) : GpetList(list), failed_(std::move(failed)) {}
  // For what a standard only recommends: never an error, and nothing that keeps a document from conforming.
  GpetStandardChecks AsWarnings() const {
    const GrWarningLevel mode = std::min(GetLogging().mode, GrWarningLevel::kCaution);
    return {With({mode, GrAllowSignOff::kNo}), nullptr};
  }

  template <class Visitor, class... Arguments>
  Visitor& Test(Arguments&&... arguments) {
    Visitor& check = Check<Visitor>(std::forward<Arguments>(arguments)...);
    check.ShareFailureFlag(failed_);
    return check;
  }
  // Of the bytes of the file. Fixes may have seen to it that the next save writes them anew. Selects all.
  template <class Visitor, class... Arguments>
  void TestBytes(Arguments&&... arguments) {
    Select<GOVSelectKeptBytes>();
    Test<Visitor>(std::forward<Arguments>(arguments)...);
    All();
  }

 private:
  std::shared_ptr<bool> failed_;
};

// How the fixes of a standard run.
struct GpetStandardFixes {
  // Appends the repairs that the user has chosen for one purpose, and answers whether there are any.
  std::function<bool(GpetFixID, GpetList&)> appendChosen;
  // Whether the document may say that it conforms: false when nothing tests whether it does.
  bool writesVersionKey = true;
  // Whether this run has changed the key; the fix at the end shares it.
  std::shared_ptr<bool> keyChanged;
  // Whether a missing trim box is not made yet: other fixes will change the sheets from which it is taken.
  bool framesLater = false;
};

// Selects what has no annotation around it that a variant does not care about. Nothing for another standard.
void GpetSelectForPDFX(GpetList& list, GOPDFXSupport::StandardCode standard);
void GpetSelectForPDFX4(GpetList& list, GOPDFXSupport::StandardCode standard);

// That spot colours are described as PDF/A-2 and PDF/X-4 ask for it.
void GpetAppendDeviceNChecks(GpetStandardChecks& checks);
// Describes those that stand in mixtures only by name; what is left of the selection goes through `scope`. Then writes
// the names of all, and of fonts, in UTF-8.
void GpetAppendColorantFix(GpetList& list, const std::function<void()>& scope);
// That CMYK colours with an ICC profile do not overprint in mode 1; for PDF/X only where the output intent is for CMYK.
// What is left of each selection goes through `scope`.
void GpetAppendOverprintModeChecks(
    GpetStandardChecks& checks, GOPDFXSupport::StandardCode standard, const std::function<void()>& scope = [] {});
// Takes the profile of the output intent off colours and blending spaces that are tagged with it.
void GpetAppendICCTagRemoval(
    GpetList& list, GOPDFXSupport::StandardCode standard, const std::function<void()>& scope = [] {});
// Takes mode 1, which has no effect on them, off the other CMYK colours with an ICC profile. Black ink alone is meant
// to overprint: it loses the profile instead, where the output intent is CMYK.
void GpetAppendOverprintModeFix(
    GpetList& list, GOPDFXSupport::StandardCode standard, const std::function<void()>& scope = [] {});

// The filters that no image may have there, in the bits of GOVFilterSet; and those in the standard of a repair.
std::uint32_t GpetForbiddenImageFilters(GOPDFXSupport::StandardCode standard);
std::uint32_t GpetForbiddenImageFilters(const GpetPDFStandardsFixesItem& fix);

// Gives streams, and pictures that stand in contents, ZIP compression in place of what the standards forbid.
void GpetReplaceForbiddenFilters(GpetList& list);

// A key that says to which standard a document conforms is written without a word among the fixes. At the end of the
// run a second fix looks at the flag of the checks: it reports the new key, or withdraws any.
template <class KeyFix, class Standard>
void GpetWriteVersionKey(GpetList& list, Standard standard, const GpetStandardFixes& fixes) {
  if (!fixes.writesVersionKey) return;
  list.All();
  KeyFix& fix = list.Fix<KeyFix>(standard);
  fix.EnableLogging(false);
  fix.ShareFlag(fixes.keyChanged);
}
template <class KeyFix, class Standard>
void GpetJudgeVersionKey(GpetList& list, Standard standard, std::shared_ptr<bool> failed,
                         std::shared_ptr<bool> keyChanged) {
  list.All();
  KeyFix& fix = list.Fix<KeyFix>(standard);
  fix.ShareFailureFlag(std::move(failed));
  fix.ShareFlag(std::move(keyChanged));
}
