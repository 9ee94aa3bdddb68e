/*
 * Finds objects that come closer to the trim edge than a set distance and yet stop short of the
 * bleed, which is given either as distances beyond the trim box or as the edge of the bleed box.
 * GetZones packs the settings into one value for check and fix, so both judge alike, and HasZones
 * keeps both off the lists when there is nothing to measure. The matching methods compare the
 * settings with those of another item.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/pages/GpetMarginTexts.h"
#include "PDFObjectActions/checks/pages/GOVCheckCloseToPageEdge.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeCloseToPageEdge.h"

namespace {

// Reports objects that come close to a trim edge without reaching into the bleed, and can extend them.
class GpetPageBleed final : public GpetItem<46> {
 public:
  GpetPageBleed()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1033,
                  .oldItem = 38020}) {}

 private:
  enum Limit : std::int32_t { kDistances, kBleedBox };
  using Margins = GOVPageEdgeZones::Margins;

  // Both arrays run left, right, top, bottom, and GetMargins and DescribeMargins pick the edges by
  // index. With mirroring on, the first two are described as inside and outside.
  GpetDouble close_[4] = {{this, 6058, "CloseLeft", 0, 38021},
                          {this, 6059, "CloseRight", 0, 38022},
                          {this, 6060, "CloseTop", 0, 38023},
                          {this, 6061, "CloseBottom", 0, 38024}};
  GpetBool mirrorClose_{this, 6062, "MirrorClose", false, 38025};
  GpetChoice<Limit> limit_{this, 6063, "BleedLimit", "distances bleedBox", kDistances, 38026};
  GpetDouble bleed_[4] = {{this, 6064, "BleedLeft", 0, 38027},
                          {this, 6065, "BleedRight", 0, 38028},
                          {this, 6066, "BleedTop", 0, 38029},
                          {this, 6067, "BleedBottom", 0, 38030}};
  GpetBool mirrorBleed_{this, 6068, "MirrorBleed", false, 38031};
  GpetBool fix_{this, 6069, "Fix", false, 38033};
  GpetBool bySubPath_{this, 6070, "JudgeSubPaths", false, 38034};
  GpetBool editorFlag_{this, 6038, "EditorFlag", true};

  static Margins GetMargins(const GpetDouble (&edges)[4], bool mirror) {
    return {edges[0], edges[1], edges[2], edges[3], mirror};
  }
  GOVPageEdgeZones GetZones() const {
    // The limit selects the box to measure from. The bleed distances go along in both cases, but
    // with the bleed box they tell how far an object may fall short of it.
    return {GetMargins(close_, mirrorClose_), limit_ == kBleedBox ? GOPage::kBleedBox : GOPage::kTrimBox,
            GetMargins(bleed_, mirrorBleed_), bySubPath_};
  }

  // Without any distance there is nothing to reach, and nothing that falls short of it.
  bool HasZones() const {
    const auto isSet = [](double distance) { return distance != 0; };
    // With the bleed box as limit this is true even if the eight distances are 0. With distances,
    // a left bleed of 3 and seven zeros give true, while eight zeros give false.
    return limit_ != kDistances || std::ranges::any_of(close_, isSet) || std::ranges::any_of(bleed_, isSet);
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (HasZones()) list.Check<GOVCheckCloseToPageEdge>(GetZones());
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_ && HasZones()) list.Fix<GOVChangeCloseToPageEdge>(GetZones()).SetTellsWhyNot();
  }

  static void DescribeMargins(const GpetDouble (&edges)[4], bool mirror, GpetItemDescription& lines) {
    using namespace GpetMarginText;
    lines.Check(mirror ? kInner : kLeft, edges[0].ToText(), mirror ? kOuter : kRight, edges[1].ToText());
    lines.Check(kTop, edges[2].ToText(), kBottom, edges[3].ToText());
    lines.CheckIf(mirror, kMirrored);
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kHeading, kCloseToTrim);
    DescribeMargins(close_, mirrorClose_, lines);
    lines.Check(kDoesNotReach, limit_ == kDistances ? kTheseDistances : kTheBleedBox);
    lines.CheckIf(limit_ == kDistances, kBeyondTrim);
    DescribeMargins(bleed_, mirrorBleed_, lines);
    lines.CheckIf(bySubPath_, kJudgeSubPaths);
    lines.FixIf(fix_, kExtend);
  }

  // These settings decide what the distances mean, so they must agree before two numbers can be
  // compared. The fix switch is left out, as it does not alter what is reported.
  bool HasSameRules(const GpetOther& other) const {
    return SameParameters(other, mirrorClose_, limit_, mirrorBleed_, bySubPath_);
  }
  bool Matches(const GpetOther& other) const override {
    const auto isSame = [&](const GpetDouble& edge) { return edge.IsSameIn(other); };
    return HasSameRules(other) && std::ranges::all_of(close_, isSame) && std::ranges::all_of(bleed_, isSame);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    const auto isNoSmaller = [&](const GpetDouble& edge) { return edge >= edge.Of(other); };
    // Beyond the trim box the larger distance is stricter: an object that reaches 7 fails a demand
    // of 9 and meets one of 6. Against the bleed box the smaller one is: a shortfall of 2 fails a
    // limit of 1 and passes a limit of 3. Hence the two directions.
    const auto isNoLarger = [&](const GpetDouble& edge) { return edge <= edge.Of(other); };
    if (!HasSameRules(other) || !std::ranges::all_of(close_, isNoSmaller)) return false;
    // By so much an object may fall short of the bleed box.
    return limit_ == kBleedBox ? std::ranges::all_of(bleed_, isNoLarger) : std::ranges::all_of(bleed_, isNoSmaller);
  }

  static inline const GText kName{204649, "Page bleed"};
  static inline const GText kHeading{204226, "Objects at the edge of the page do not reach into the bleed"};
  // Copies the heading, so it must stay below it: these texts are initialised in the order in
  // which they stand.
  static inline const GText kDescription = kHeading;
  static inline const GText kCloseToTrim{204227, "Object is closer to the edge of the trim box than"};
  static inline const GText kMirrored{204212, "mirrored on facing pages"};
  static inline const GText kDoesNotReach{204228, "and does not reach"};
  static inline const GText kTheseDistances{204217, "these distances"};
  static inline const GText kTheBleedBox{204218, "the edge of the bleed box"};
  static inline const GText kBeyondTrim{204229, "beyond the trim box"};
  static inline const GText kJudgeSubPaths{204220, "Judge each part of a path by itself"};
  static inline const GText kExtend{204219, "Extend the objects into the bleed"};
};

const GpetRegistration<GpetPageBleed> kRegisterPageBleed;

}  // namespace
