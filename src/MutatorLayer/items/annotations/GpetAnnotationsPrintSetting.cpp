/*
 * Checks annotations by their print setting and offers two remedies, removal or the opposite
 * setting. Check and fix both start from a selection by ArePrinted(), so they aim at the same side
 * of the setting. The fix then spares printed form fields. Old profiles kept the remedy in two
 * separate switches, which are turned into one switch and one choice on import.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotPrintSetting.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotFlags.h"
#include "PDFObjectActions/removals/annotations/GOVRemoveAnnot.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

namespace {

// Reports annotations that are printed, or those that are not, and can remove them or turn the setting round.
class GpetAnnotationsPrintSetting final : public GpetItem<123> {
 public:
  GpetAnnotationsPrintSetting()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .oldSection = 1025,
                  .oldItem = 28013,
                  .moreOldKeys = {kOldRemove, kOldChange}}) {}

 private:
  enum Reported : std::int32_t { kPrinted, kNotPrinted };
  enum Remedy : std::int32_t { kRemove, kChange };

  GpetChoice<Reported> reported_{this, 0, "Report", "printed notPrinted", kPrinted, 28014};
  GpetBool fix_{this, 1, "Fix"};
  GpetChoice<Remedy> remedy_{this, 2, "Remedy", "remove change", kRemove};

  // A stored value other than kPrinted counts as not printed.
  bool ArePrinted() const { return reported_ == kPrinted; }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Select<GOVSelectAnnotationByPrint>(ArePrinted());
    list.Check<GOVCheckAnnotPrintSetting>(ArePrinted());
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // An unknown remedy adds no fix at all; otherwise the else branch below would change the
    // setting for it.
    if (!fix_ || (remedy_ != kRemove && remedy_ != kChange)) return;
    list.Select<GOVSelectAnnotationByPrint>(ArePrinted());
    // Has to stand between the selection and the fix, since it limits what the fix may touch.
    GpetLeavePrintedFields(list);
    if (remedy_ == kRemove) {
      list.Fix<GOVRemoveAnnot>();
    } else {
      // The new setting is the reverse of the reported one: when printed annotations are reported,
      // ArePrinted() is true and they are set to false, not printed.
      list.Fix<GOVChangeAnnotPrintSetting>(!ArePrinted());
    }
  }

  // With both old switches on there was no fix.
  void ImportMoreOldKeys(GmProfile& old) override {
    const bool removes = GmtIsOldKeySet(old, kOldRemove), changes = GmtIsOldKeySet(old, kOldChange);
    // True when exactly one switch was on. With 28204 alone the fix is on with kChange, with 28203
    // alone it is on with kRemove, and with both or neither it is off and the remedy falls back to
    // kRemove.
    fix_.Set(removes != changes);
    remedy_.Set(changes && !removes ? kChange : kRemove);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kAnnotation);
    if (const GText word = reported_.Pick({kIsPrinted, kIsNotPrinted}); word) lines.Check(word);
    lines.FixIf(fix_ && remedy_ == kRemove, kRemoveWord);
    // The words stand in the order of Reported but name the opposite: kPrinted picks "Do not print
    // them".
    if (fix_ && remedy_ == kChange) lines.Fix(reported_.Pick({kDoNotPrint, kPrint}));
  }

  // Items match when they report the same side; whether and how they fix it does not count.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, reported_); }

  static constexpr std::int32_t kOldRemove = 28203, kOldChange = 28204;
  static inline const GText kName{204738, "Printing of annotations"};
  static inline const GText kDescription{
      203842, "Each annotation says itself whether it is printed. The fix leaves printed form fields alone."};
  static inline const GText kAnnotation{202627, "Annotation"};
  static inline const GText kIsPrinted{202628, "is set to print"};
  static inline const GText kIsNotPrinted{202629, "is not set to print"};
  static inline const GText kRemoveWord{202652, "Remove these annotations"};
  static inline const GText kDoNotPrint{202657, "Do not print them"};
  static inline const GText kPrint{202656, "Print them"};
};

const GpetRegistration<GpetAnnotationsPrintSetting> kRegisterAnnotationsPrintSetting;

}  // namespace
