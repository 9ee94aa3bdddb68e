/*
 * Sets transparency parameters on one element at a time and reports whether it did. FieldsChanged
 * first makes the stored settings usable: it switches off an alpha that is out of range and drops
 * blend mode names that the renderer doesn't know, so ChangeElement needs no checks of its own.
 * ChangeElement reads the old transparency before it sets anything, because a plain form is
 * treated differently where it was transparent already and where it only becomes so. Fields serves
 * reading and writing alike, and WriteVersion follows from the switches that are on.
 */
#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/state/GOVPlainForm.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "renderer/pixels/GprBlendFunction.h"

namespace {

// Whether a selected object shows the element as a part of itself: a transparency group, or what paints with a pattern
// or a glyph.
bool IsPartOfSelected(const GOElement& element) {
  // The host is asked for only inside special content. Elsewhere it is null and the forms around
  // the element decide alone.
  const GOContentObject* const host =
      GOContextStack::GetSpecialContentDepth() > 0 ? GOContextStack::GetHostElement() : nullptr;
  // The element may be one of these forms itself. Without the comparison a selected group would
  // count as its own part and would be denied an alpha below 1.
  return (host && host->IsSelected()) || std::ranges::any_of(GOContextStack::GetForms(), [&](const GOForm* form) {
           return form != &element && form->IsSelected() && form->HasTransparencyGroup();
         });
}

}  // namespace

// Sets any of the alphas, the blend modes, alpha-is-shape and text knockout. An alpha that lets something through is
// left to the whole where its parts are selected, too, and soft masks stay as they are: it would count twice.
class GOVChangeTransparency final : public GOVClass<GOVChangeTransparency, GOVDefaultChange> {
 public:
  GOVChangeTransparency()
      : GOVClass({.id = 3124,
                  .name = kName,
                  .description = kDescription,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kRenderingContent,
                  .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}) {
    Ready();
  }
  bool CheckSettings(GString&) const override {
    return fill_.change || stroke_.change || changeModes_ || changeShape_ || changeKnockout_;
  }

  Result ChangeElement(GOElement& element) override {
    GOForm* const plainForm = GOVFindPlainFormAlone(element);
    // This and the state below have to be read ahead of the setters, which overwrite what the
    // decision about the form at the end rests on.
    const bool wasTransparent = element.GetFillAlpha() < 1 || GOVBlendsWithBackground(element);
    const GOStateRef<GOTransparencyState> before = element.GetTransparencyState();
    // With an alpha of 0.5, a selected path in a selected group would end up at 0.25 if both took
    // it. So the path keeps its own alphas and the group alone gets 0.5. An alpha of 1 can be set
    // on both, since it multiplies to 1. Modes, shape and knockout are set on parts all the same.
    const bool isDone = fill_.change && fill_.value < 1 && IsPartOfSelected(element);
    const bool fill = !isDone && fill_.Replaces(element.GetFillAlpha());
    const bool stroke = !isDone && stroke_.Replaces(element.GetStrokeAlpha());
    const bool knockout = changeKnockout_ && element.IsKind(GOObjectKind::kText);
    if (fill) element.SetFillAlpha(fill_.value);
    if (stroke) element.SetStrokeAlpha(stroke_.value);
    if (changeModes_) element.SetBlendModes(modes_);
    if (changeShape_) element.SetAlphaIsShape(shape_);
    if (knockout) element.SetTextKnockout(knockout_);
    // What it holds has a state of its own and wouldn't follow; a group takes that of the form as a whole. It is
    // isolated where forms in it would blend with the page once more.
    const bool blends = GOVBlendsWithBackground(element);
    if (plainForm && wasTransparent) {
      GOVPassOnTransparency(*plainForm, *before);
    } else if (plainForm && (element.GetFillAlpha() < 1 || blends)) {
      // At alpha 0.5 in Normal mode the group is left open to the page; in Multiply it is
      // isolated.
      plainForm->SetIsolated(blends);
    }
    // Modes and alpha-is-shape aren't compared with the old values, so they count as a change
    // whenever they are switched on. An alpha counts only where it differs.
    return Changed(fill || stroke || changeModes_ || changeShape_ || knockout);
  }

 private:
  // By default both alphas are switched on with a value of 1, which makes elements opaque and
  // leaves all else as it is.
  struct Alpha {
    bool change = true;
    double value = 1;
    bool Replaces(double old) const { return change && !GDoubleEqual(old, value); }
  };

  void Fields(GOVFields& f) override {
    f("ChangeAlphaFill", 1, fill_.change);
    f("ChangeAlphaStroke", 2, stroke_.change);
    f("ChangeBlending", 4, changeModes_);
    f("AlphaFill", 5, fill_.value);
    f("AlphaStroke", 6, stroke_.value);
    f("Blending", modeNames_);
    std::int32_t count = f.IsReading() ? 0 : modeNames_.GetCount();
    f(kCountTag, count);
    if (f.IsReading()) modeNames_ = {};
    // Name i has the tag 9 + i, so the third one is found at 11. When reading, a count that is
    // higher than the names present ends at the first missing tag.
    for (std::int32_t i = 0; i < count && (f.IsWriting() || f.Has(kFirstModeTag + i)); ++i) {
      if (f.IsReading()) modeNames_.Append(GBuffer());
      f(kFirstModeTag + i, modeNames_[i]);
    }
    f("ChangeAIS", 100, changeShape_, 2, false);
    f("ChangeTextKnockout", 101, changeKnockout_, 2, false);
    f("AIS", 102, shape_, 2, false);
    f("TextKnockout", 103, knockout_, 2, false);
  }
  std::int32_t WriteVersion(std::int32_t) const override { return changeShape_ || changeKnockout_ ? 2 : 1; }
  void FieldsChanged() override {
    for (Alpha* alpha : {&fill_, &stroke_}) {
      // Written as a negation so that NaN, which fails every comparison, is switched off as well.
      // The value then goes back to 1.
      if (!(alpha->value >= 0 && alpha->value <= 1)) *alpha = {.change = false};
    }
    modes_ = {};
    // The old list is moved out first, since the loop fills the same member again with the names
    // it keeps.
    for (const GBuffer& name : std::exchange(modeNames_, {})) {
      const GInternedName mode(name);
      const bool isNormal = mode == GOBlendModeName::kNormal || mode == GOBlendModeName::kCompatible;
      // The lookup answers Normal for unknown names too, so the two names that really mean Normal
      // are told apart beforehand. A skipped name enters neither list, which keeps both in step.
      if (!isNormal && GprLookupBlendMode({&mode, 1}) == GprBlendMode::kNormal) continue;  // there is none of that name
      modeNames_.Append(name);
      modes_.Append(mode);
    }
  }
  void CreateMessages() override {
    Message()
        .Constant("AlphaFill", fill_.value)
        .Constant("AlphaStroke", stroke_.value)
        .Constant("ChangeAlphaFill", fill_.change)
        .Constant("ChangeAlphaStroke", stroke_.change)
        .Constant("ChangeBlending", changeModes_)
        .Constant("ChangeAIS", changeShape_)
        .Constant("AIS", shape_)
        .Constant("ChangeTextKnockout", changeKnockout_)
        .Constant("TextKnockout", knockout_);
  }

  static inline const GText kName{492240, "Change transparency"};
  static inline const GText kDescription{492241, "Change transparency"};
  static inline const GText kFinding{4308422, "Changed transparency parameters"};
  static inline const GText kReadout{308422, "Changed transparency parameters"};
  static constexpr std::int32_t kCountTag = 8, kFirstModeTag = 9;

  Alpha fill_, stroke_;
  bool changeModes_ = false, changeShape_ = false, changeKnockout_ = false, shape_ = false, knockout_ = false;
  GTable<GBuffer> modeNames_;
  // Derived from the names in FieldsChanged; this is what ChangeElement sets.
  GTable<GInternedName> modes_;
};

const GOVRegistration<GOVChangeTransparency> kRegisterChangeTransparency;
