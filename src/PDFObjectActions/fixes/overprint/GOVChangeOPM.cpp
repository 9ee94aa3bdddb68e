/*
 * Gives elements that overprint the mode chosen in the settings, which is 0 or 1. ChangeElement
 * passes over elements that don't overprint or have the mode already, and takes care of white
 * before it switches to mode 1. InterpretRecord makes readouts from the older records.
 */
#include "PDFObjectActions/selectors/overprint/GOVSelectOPM.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets the overprint mode of elements that overprint.
class GOVChangeOPM final : public GOVClass<GOVChangeOPM, GOVDefaultChange> {
 public:
  GOVChangeOPM()
      : GOVClass({.id = 3232,
                  .name = kName,
                  .finding = GOVStateText::kChangedOverprintMode,
                  .certify = GOVCertify::kRenderingContent,
                  .kinds = GOVKinds::kAllContents}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromLong(mode_)); }

  Result ChangeElement(GOElement& element) override {
    if (element.IsKind(GOObjectKind::kForm)) return kUnchanged;  // what it draws has a mode of its own
    const bool nonzero = mode_ == kGOVNonzeroOverprint;
    // One overprinting side is enough, as the mode belongs to the element and not to a side. With
    // neither side overprinting the mode has no effect, so it is left as it is.
    if (!(element.GetFillOverprint() || element.GetStrokeOverprint()) || element.GetOverprintMode() == nonzero)
      return kUnchanged;
    // In mode 1 a CMYK component of zero leaves the plate beneath untouched, so white, with four
    // zeros, would vanish. It has to be dealt with before the mode is set.
    if (nonzero) GOVKnockOutWhite(GOVPaints(element));
    element.SetOverprintMode(nonzero);
    return Changed();
  }

  bool InterpretRecord(GrReportDataV1& data) override {
    return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
      // A record without the tag is read as mode 0.
      entry.AsFixed().PutAtObject(kReadout.Format(GString::GStringFromLong(entry.GetInteger(kOldModeTag, 0))));
    });
  }

 private:
  // The choice is bounded by the two modes, and ChangeElement relies on that: whatever isn't
  // nonzero overprint is treated as standard.
  void Fields(GOVFields& f) override { f.Choice("State", 1, mode_, kGOVStandardOverprint, kGOVNonzeroOverprint); }
  void CreateMessages() override { Constant("RequiredOPMState", static_cast<std::int32_t>(mode_)); }

  static inline const GText kName{492950, "Change overprint mode"};
  static inline const GText kDescription{492951, "Change overprint mode to OPM %1"};
  static inline const GText kReadout{308533, "Changed the overprint mode to OPM %1"};
  static constexpr std::int32_t kOldModeTag = 16;

  GOVOverprintMode mode_ = kGOVStandardOverprint;
};

const GOVRegistration<GOVChangeOPM> kRegisterChangeOPM;
