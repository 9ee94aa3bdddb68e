/*
 * Turns the chosen PDF/A level and the fix switch into steps on the lists that the Create methods
 * get. The checks are added whatever the switch says, while the stream, normal, last and final
 * fixes and the final key check need it on. The rules themselves sit in the GpetAppend functions,
 * and this code picks their arguments. The checks and the final fix get the same failure flag, and
 * the fix stages also share a bool about the key.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/standards/GpetPDFAChecks.h"
#include "MutatorLayer/standards/GpetPDFAFixes.h"

namespace {

// Reports where a document breaks the rules of a level of PDF/A, and can make it conform.
class GpetPDFACompliancy final : public GpetItem<kGpetPDFACompliancy, GpetPDFStandardsProblemItem> {
 public:
  GpetPDFACompliancy() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1035, .oldItem = 40200}) {}

  std::int32_t GetVariant() const override { return static_cast<std::int32_t>(*level_); }
  void CreateStreamFixes(GpetList& list) const override {
    if (fix_) GpetAppendPDFAStreamFix(list, GetLevel());
  }

 private:
  GpetChoice<GpetPDFAVariant> level_{this, 30058, "Level", "1a 1b 2a 2b 2u", GpetPDFAVariant::k1b, 40202};
  GpetBool fix_{this, 30059, "Fix", false, 40203};
  // GetFixes and CreateFinalFixes hand out this same pointer, so the normal, last and final fixes
  // look at one value. Only the pointer is const; the bool can still change.
  const std::shared_ptr<bool> keyChanged_ = std::make_shared<bool>(false);

  // The number of the variant is cast straight to the level, so both enums must keep the same
  // numbering.
  GOPDFXSupport::PDFALevel GetLevel() const { return static_cast<GOPDFXSupport::PDFALevel>(GetVariant()); }
  // Tagging, which the levels "a" ask for, is not tested.
  bool TestsAllRules() const {
    // Is false when the state of the item ignores problems, and for 1a and 2a in any state; 2b
    // with a state that reports gives true.
    return GpetItemLoggingFromState(GetState()).mode != GrWarningLevel::kIgnore && level_ != GpetPDFAVariant::k1a &&
           level_ != GpetPDFAVariant::k2a;
  }

  GpetStandardFixes GetFixes(const GmProfile& profile) const {
    return {GetChosenFixes(profile), TestsAllRules(), keyChanged_};
  }

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    GpetAppendPDFAChecks(list, GetLevel(), GetFailureFlag(), fix_ && GpetGeneralFixesEnabled(profile));
  }
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    if (fix_) GpetAppendPDFAFixes(list, GetLevel(), GetFixes(profile));
  }
  void CreateLastFixes(const GmProfile& profile, GpetList& list) const override {
    if (fix_) GpetAppendLastPDFAFixes(list, GetLevel(), GetFixes(profile));
  }
  void CreateFinalFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetAppendFinalPDFAFix(list, GetLevel(), GetFailureFlag(), keyChanged_);
  }
  void CreateFinalChecks(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetAppendPDFAKeyCheck(list, GetLevel());
  }

  void Describe(GpetItemDescription& lines) const override {
    // Pick goes by position, so these words must stay in the order of the choice above: 1a, 1b,
    // 2a, 2b, 2u. A value outside them is shown as kUnknownVariant.
    const GText level = level_.Pick({k1a, k1b, k2a, k2b, k2u}, kUnknownVariant);
    lines.Check(kIsNot, level);
    if (!fix_) return;
    lines.Fix(kFixes, GLngMessage(kMakeConform).AddArgMessageNumber(level));
    DescribeFixItems(lines);
  }
  bool Matches(const GpetOther& other) const override { return level_.IsSameIn(other); }

  static inline const GText kName{204612, "PDF/A"};
  static inline const GText kDescription{203985, "Archives ask for PDF/A, which looks the same in a far future."};
  static inline const GText kIsNot{205100, "Document does not conform to"};
  static inline const GText k1a{205110, "PDF/A-1a"};
  static inline const GText k1b{205111, "PDF/A-1b"};
  static inline const GText k2a{205112, "PDF/A-2a"};
  static inline const GText k2b{205113, "PDF/A-2b"};
  static inline const GText k2u{205114, "PDF/A-2u"};
  static inline const GText kFixes{205171, "Fixes for PDF/A"};
  static inline const GText kMakeConform{205150, "Make the document conform to %1"};
};

const GpetRegistration<GpetPDFACompliancy> kRegisterPDFACompliancy;

}  // namespace
