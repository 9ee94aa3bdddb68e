/*
 * Sets one rendering parameter of page elements to a value kept in the settings. Fields loads and
 * saves the kept values, with a path as their carrier, and flags tell which of the four were
 * grabbed. In a run, the first element that needs them has the values cloned into the current
 * document; ChangeElement compares elements with that copy and sets only the parameter chosen by
 * type_. EndRun drops the copy, since it was made for that document.
 */
#include <algorithm>
#include <optional>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/state/GOVSoftMaskGroup.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAScalars.h"

// Both specialisations have to stand before the class, whose Fields passes on values of these
// types.
template <>
struct GValueType<GSharedObject<GOFunction>> : GValueTypeCode<1009> {};
template <>
struct GValueType<GOTransferFunctions> : GValueTypeCode<1021> {};

// Gives elements the black generation, halftone, transfer or undercolour removal that was taken from an example.
class GOVChangeExtGState final : public GOVClass<GOVChangeExtGState, GOVDefaultChange> {
 public:
  GOVChangeExtGState()
      : GOVClass({.id = 2073,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kRenderingContent,
                  .kinds = GOVKinds::kAllContents}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(kWords[type_].described); }
  bool CheckSettings(GString& message) const override {
    // Formatting %1 with itself keeps the place for the line number open, as in "Line %1: halftone
    // was not grabbed".
    if (!grabbed_[type_]) message = kNotGrabbed.Format(GString("%1"), kWords[type_].old);
    return grabbed_[type_];
  }
  void EndRun() override { inDocument_->reset(); }

  Result ChangeElement(GOElement& element) override {
    if (GOVIsSoftMaskGroup(element)) return kUnchanged;
    const GOTransparencyState& wanted = GetValuesInDocument();
    // Each case compares first, so an element that has an equal value already is not reported as
    // changed.
    switch (type_) {
      case kBlackGeneration:
        if (AreEqual(element.GetBlackGeneration(), wanted.GetBlackGeneration())) return kUnchanged;
        element.SetBlackGeneration(wanted.GetBlackGeneration());
        break;
      case kHalftone:
        if (element.GetHalftone().IsEquivalent(wanted.GetHalftone())) return kUnchanged;
        element.SetHalftone(wanted.GetHalftone());
        break;
      case kTransfer:
        // The functions are compared in pairs, so lists of different length are never equal, while
        // two empty ones are.
        if (std::ranges::equal(element.GetTransferFunctions(), wanted.GetTransferFunctions(), AreEqual))
          return kUnchanged;
        element.SetTransferFunctions(wanted.GetTransferFunctions());
        break;
      case kUndercolorRemoval:
        if (AreEqual(element.GetUndercolorRemoval(), wanted.GetUndercolorRemoval())) return kUnchanged;
        element.SetUndercolorRemoval(wanted.GetUndercolorRemoval());
        break;
    }
    return Changed();
  }

  bool InterpretRecord(GrReportDataV1& data) override {
    return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
      // Clamping keeps the index within kWords: a missing tag counts as 0, black generation, and a
      // 7 would become 3, undercolor removal.
      const std::int32_t type =
          std::clamp<std::int32_t>(entry.GetInteger(kOldTypeTag, 0), kBlackGeneration, kUndercolorRemoval);
      entry.AsFixed().PutCounted(kReadout.Format(kWords[type].old));
    });
  }

 private:
  // These numbers are stored as a setting and index both kWords and grabbed_, so reordering them
  // would change the meaning of saved settings.
  enum Type : std::int32_t { kBlackGeneration, kHalftone, kTransfer, kUndercolorRemoval };
  // `described` goes into the description, `reported` into the finding, and `old` into old records
  // and the message of CheckSettings.
  struct Words {
    GText described, reported, old;
  };

  // Two nulls are equal by the first test and a single null is unequal. Separate functions are
  // equal if their objects are equivalent.
  static bool AreEqual(const GSharedObject<GOFunction>& a, const GSharedObject<GOFunction>& b) {
    return a == b || (a && b && a->GetObject().IsEquivalent(b->GetObject()));
  }

  void Fields(GOVFields& f) override {
    f.Choice("Type", 1, type_, kBlackGeneration, kUndercolorRemoval);
    // The flags have to be read before the carrier, because they decide what is taken from its
    // path.
    f("HasBG", 2, grabbed_[kBlackGeneration]);
    f("HasHT", 3, grabbed_[kHalftone]);
    f("HasTR", 4, grabbed_[kTransfer]);
    f("HasUCR", 5, grabbed_[kUndercolorRemoval]);
    f("ObjBG", blackGeneration_);
    f("ObjUCR", undercolorRemoval_);
    f("ObjHT", halftone_);
    f("ObjTR", transfers_);
    const GOVSettingsCarrier carrier(f, GetVisitorID());
    if (carrier.IsWriting()) {
      // The values belong to the transparency state of an element, so a path is made just to hold
      // them.
      const std::unique_ptr<GOPath> path = GOVSettingsCarrier::MakePath();
      PutGrabbed(path->ChangeTransparencyState());
      carrier.Write(0, *path);
    } else if (const std::unique_ptr<GOPath> path = carrier.IsReading() ? carrier.Read<GOPath>(0) : nullptr) {
      // Values without a flag were not put on the path when writing, so what it has for them is
      // ignored.
      if (grabbed_[kBlackGeneration]) blackGeneration_ = path->GetBlackGeneration();
      if (grabbed_[kHalftone]) halftone_ = path->GetHalftone();
      if (grabbed_[kTransfer]) transfers_ = path->GetTransferFunctions();
      if (grabbed_[kUndercolorRemoval]) undercolorRemoval_ = path->GetUndercolorRemoval();
    }
  }
  // Puts the word for the chosen type in place of %CurveType% in kFinding.
  void CreateMessages() override { Constant("CurveType", kWords[type_].reported); }

  void PutGrabbed(GOTransparencyState& state) const {
    if (grabbed_[kBlackGeneration]) state.SetBlackGeneration(blackGeneration_);
    // A halftone can be flagged and still be null; the state then keeps the one it was made with.
    if (grabbed_[kHalftone] && !halftone_.IsNull()) state.SetHalftone(halftone_);
    if (grabbed_[kTransfer]) state.SetTransferFunctions(transfers_);
    if (grabbed_[kUndercolorRemoval]) state.SetUndercolorRemoval(undercolorRemoval_);
  }
  const GOTransparencyState& GetValuesInDocument() {
    // Filled on first use and kept for the elements that follow. The returned reference is valid
    // until EndRun empties the optional.
    if (!*inDocument_) {
      const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
      const GAKeepModifiedScope unmodified(doc);  // every element may have the values already
      GOTransparencyState values;
      PutGrabbed(values);
      GOCloneStrategyDeepRes strategy(doc);
      // The strategy is bound to `doc`, so the copy is made for the document whose elements
      // receive the values.
      inDocument_->emplace(values, strategy);
    }
    return **inDocument_;
  }

  static inline const GText kName{400440, "Change rendering parameter"};
  static inline const GText kDescription{400441, "Change %1"};
  static inline const GText kFinding{4308129, "Changed %CurveType%"};
  static inline const GText kReadout{308129, "Changed %1"};
  static inline const GText kNotGrabbed{471860, "Line %1: %2 was not grabbed"};
  static inline const Words kWords[] = {
      {{471850, "black generation"}, {4308130, "black generation"}, {308130, "black generation"}},
      {{471851, "halftone"}, {4308131, "halftone"}, {308131, "halftone"}},
      {{471852, "transfer"}, {4308132, "transfer"}, {308132, "transfer"}},
      {{471853, "undercolor removal"}, {4308133, "undercolor removal"}, {308133, "undercolor removal"}}};
  static constexpr std::int32_t kOldTypeTag = 17;

  Type type_ = kBlackGeneration;
  bool grabbed_[kUndercolorRemoval + 1] = {};
  GSharedObject<GOFunction> blackGeneration_, undercolorRemoval_;
  GAObject halftone_;
  GOTransferFunctions transfers_;
  GOVWork<std::optional<GOTransparencyState>> inDocument_;
};

const GOVRegistration<GOVChangeExtGState> kRegisterChangeExtGState;
