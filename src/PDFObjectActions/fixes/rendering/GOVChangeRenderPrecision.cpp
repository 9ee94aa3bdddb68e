/*
 * Brings three rendering settings to a wanted value: flatness, smoothness and stroke adjustment.
 * Flatness and stroke adjustment are set on paths and text through one template each. Smoothness
 * is also set in shading patterns: ChangeColorSpace queues an altered copy of the pattern, and
 * ChangeElement later reports the element that takes it.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderPrecision.h"

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "pdf-core/objects/GAScalars.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// With this tolerance a flatness of 1.0005 passes for 1, so rounding in a file does not cause a
// change.
constexpr double kFlatnessTolerance = 0.0009, kHighestFlatness = 100;
constexpr double kSmoothnessTolerance = 1e-05;
// Indexed by the GOStrokeAdjustment value, so the order must follow that enum. The words are also
// what gets stored, so a changed spelling would no longer match data written before.
constexpr const char* kAdjustmentWords[] = {"Off", "Default", "On"};

}  // namespace

GOVChangeFlatness::GOVChangeFlatness(double flatness)
    : GOVClass({.id = 1057,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents}),
      flatness_(flatness) {
  // Called in the body because flatness_ has its value only by then.
  Ready();
}

void GOVChangeFlatness::FieldsChanged() {
  // Written as a negation so that NaN, which fails every comparison, becomes 0 as well. A flatness
  // of -3 also ends as 0, and 250 ends as 100.
  if (!(flatness_ > 0)) flatness_ = 0;
  if (flatness_ > kHighestFlatness) flatness_ = kHighestFlatness;
}

template <class Element>
GOVEdit::Result GOVChangeFlatness::Change(Element& element) {
  if (GDoubleEqual(element.GetFlatness(), flatness_, kFlatnessTolerance)) return kUnchanged;
  element.ChangeLineState().SetFlatness(flatness_);
  return Changed();
}

GOVEdit::Result GOVChangeFlatness::ChangePath(GOPath& path) { return Change(path); }
GOVEdit::Result GOVChangeFlatness::ChangeText(GOText& text) { return Change(text); }

GOVChangeSmoothness::GOVChangeSmoothness(double smoothness)
    : GOVClass({.id = 1059,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents | GOShadingColorSpace::kTypes}),
      smoothness_(smoothness) {
  Ready();
}

bool GOVChangeSmoothness::IsWanted(double smoothness) const {
  return GDoubleEqual(smoothness_, smoothness, kSmoothnessTolerance);
}

GOVEdit::Result GOVChangeSmoothness::ChangeElement(GOElement& element) {
  // Taken first and unconditionally, so that a request left by a replaced pattern is used up by
  // this element even if its own smoothness is already right.
  const bool patternChanged = GetProcessingStrategy().TakeRestartRequest();
  // What a form draws has a smoothness of its own.
  const bool changes = !element.IsKind(GOObjectKind::kForm) && !IsWanted(element.GetSmoothness());
  if (changes) element.SetSmoothness(smoothness_);
  return Changed(patternChanged || changes);
}

// Others may use the same pattern, so a copy takes its place; the element is counted when it takes that.
GOVEdit::Result GOVChangeSmoothness::ChangeColorSpace(GOColorSpaceResource& space) {
  const auto* pattern = space.As<GOShadingColorSpace>();
  if (!pattern) return kUnchanged;
  const GSharedObject<GOExtGStateResource> old = pattern->GetExtGState();
  // A pattern without a graphics state never counts as right, even when the wanted smoothness is
  // 0.
  if (old && IsWanted(old->GetSmoothness())) return kUnchanged;
  const GADoc doc = space.GetObject().GetDoc();
  // The entries are copied because the state built on them is altered below; the old dictionary
  // may serve other users and must keep its value.
  const GADict entries = old ? GOCopyDict(old->GetDictionary(), kGADirect) : GADict(doc);
  if (!old) entries.Put("Type"_name, GAName(doc, "ExtGState"_name));
  const GSharedObject<GOExtGStateResource> state = GMakeShared<GOExtGStateResource>(entries);
  state->SetSmoothness(smoothness_);
  // Only the graphics state of the copy is to differ, so a shallow clone is enough.
  GOCloneStrategyShallow strategy(doc);
  const GSharedObject<GOResource> copy = pattern->Clone(strategy);
  static_cast<GOShadingColorSpace&>(*copy).SetExtGState(state);
  GetProcessingStrategy().AddReplacement(space, *copy, false);
  return kUnchanged;
}

GOVChangeStrokeAdjustment::GOVChangeStrokeAdjustment(GOStrokeAdjustment adjustment)
    : GOVClass({.id = 1058,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}),
      adjustment_(adjustment) {
  Ready();
}

// Version 1 knows on and off. The word beside it says all three, and wins.
void GOVChangeStrokeAdjustment::Fields(GOVFields& f) {
  // Starts from the present value, so that a source without this field leaves the adjustment as it
  // is.
  auto state = static_cast<GTriState>(adjustment_);
  f("StrokeAdjustment", state);
  // Values outside the enum are ignored, because adjustment_ later serves as an index into
  // kAdjustmentWords and kLabels.
  if (const auto given = static_cast<std::int32_t>(state); given >= kGOAdjustmentOff && given <= kGOAdjustmentOn)
    adjustment_ = static_cast<GOStrokeAdjustment>(given);
  if (!f.Since(2, adjustment_ == kGOAdjustmentNotSet)) {
    // A boolean cannot express kGOAdjustmentNotSet: written, it becomes false, and false reads
    // back as off. The word below restores the difference.
    bool on = f.IsWriting() && adjustment_ == kGOAdjustmentOn;
    f(1, on);
    if (f.IsReading()) adjustment_ = on ? kGOAdjustmentOn : kGOAdjustmentOff;
  }
  if (f.IsWriting()) f.GetTarget().SetBytesByKey("StrokeAdjustment"_name, GBuffer(kAdjustmentWords[adjustment_]));
  GBuffer word;
  // This comes last so that the word overrides both earlier forms. Without a word, or with an
  // unknown one, their result stands.
  if (!f.IsReading() || !f.GetSource().GetBytesByKey("StrokeAdjustment"_name, word)) return;
  for (const GOStrokeAdjustment known : {kGOAdjustmentOff, kGOAdjustmentNotSet, kGOAdjustmentOn}) {
    if (word == GBuffer(kAdjustmentWords[known])) adjustment_ = known;
  }
}

void GOVChangeStrokeAdjustment::CreateMessages() {
  // The unset state gives the message an empty value, not the label "Default" that the description
  // shows.
  if (adjustment_ == kGOAdjustmentNotSet) {
    Constant("StrokeAdjustment", GString());
  } else {
    Constant("StrokeAdjustment", adjustment_ == kGOAdjustmentOn ? kOn : kOff);
  }
}

template <class Element>
GOVEdit::Result GOVChangeStrokeAdjustment::Change(Element& element) {
  // Elements that are not stroked are skipped, whatever adjustment they carry, and so are not
  // reported.
  if (!element.IsStroked() || element.GetStrokeAdjustment() == adjustment_) return kUnchanged;
  element.SetStrokeAdjustment(adjustment_);
  return Changed();
}

GOVEdit::Result GOVChangeStrokeAdjustment::ChangePath(GOPath& path) { return Change(path); }
GOVEdit::Result GOVChangeStrokeAdjustment::ChangeText(GOText& text) { return Change(text); }

const GOVRegistration<GOVChangeFlatness> kRegisterChangeFlatness;
const GOVRegistration<GOVChangeSmoothness> kRegisterChangeSmoothness;
const GOVRegistration<GOVChangeStrokeAdjustment> kRegisterChangeStrokeAdjustment;
