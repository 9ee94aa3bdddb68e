/*
 * Changes the colours of fills and strokes by an ordered list of rules. ChangeElement runs
 * ApplyRules for each wanted side; the rules act one after the other on the current colour, and
 * the last serves as a fallback for paints on which none has acted. BeginRun must come first, as
 * it copies the rules into work_ and imports their colours into the document. For storage, each
 * rule takes a block of numbered tags, while its colours travel as the fills of carrier paths,
 * which are read back in the order of writing.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"

#include <algorithm>

#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

using RemapRule = GOVColorRemapData;

const GText kRemapName{400430, "Remap color"};

// Rule n, counted from 0, starts at tag 1000 + 50 * n, so the third has 1100 to 1149. An offset of
// 50 or more would run into the next rule.
constexpr std::int32_t kRuleCountTag = 1, kRemapModeTag = 2, kFirstRuleTag = 1000, kTagsPerRule = 50;
constexpr char kRuleColorsMark[] = "ChangeColorRemapping";

// From the first tag of a rule.
enum RuleOffset : std::int32_t {
  kMatchKindAt,
  kHasSourceColorAt,
  kRangeFamilyAt,
  kSpecialRangeAt,
  kSourceFamilyAt,
  kTargetKindAt,
  kHasTargetColorAt,
  kTargetFamilyAt,
  kOverprintAt,
  kIncludeNoneAt,
  kIncludeAllAt,
  kIncludeProcessAt,
  // The ranges take consecutive tags from here on, so at most ten fit before kUseICCAt.
  kRangesAt = 20,
  kUseICCAt = 30,
  kSourcePlateAt,
  kTargetPlateAt,
};

// The layouts, by what they brought.
enum RuleVersion : std::int32_t { kWithIncludes = 2, kWithSideMode, kWithUseICC, kWithPlates };

// With all three set there is nothing to store, and the rule fits the oldest layout.
bool NeedsIncludes(const RemapRule& rule) {
  return rule.GetMatchKind() == RemapRule::kMatchFamily && rule.GetSourceColorSpaceKind() == RemapRule::kSpot &&
         !(rule.GetIncludeNone() && rule.GetIncludeAll() && rule.GetIncludeProcess());
}

bool NeedsPlates(const RemapRule& rule) {
  return rule.GetMatchKind() == RemapRule::kMatchPlate || rule.GetTargetKind() == RemapRule::kMovePlate;
}

// All but the colours. What is not stored is as in a new rule, except that ICC is not used.
void RemapRuleFields(GOVFields& f, std::int32_t firstTag, RemapRule& rule) {
  // Serves both directions: f either stores the value or replaces it, and the setter then puts it
  // back into the rule. This is why the rule cannot be const even for writing.
  const auto field = [&](RuleOffset offset, auto get, auto set) {
    auto value = (rule.*get)();
    f(firstTag + offset, value);
    (rule.*set)(value);
  };
  const auto isStored = [&](RuleVersion since, bool needed) {
    // On reading the version decides, on writing the need of this rule. A layout of version 5 may
    // thus lack the includes of a rule, which then keeps the values it started with.
    return f.IsReading() ? f.GetVersion() >= since : needed;
  };

  field(kMatchKindAt, &RemapRule::GetMatchKind, &RemapRule::SetMatchKind);
  field(kSpecialRangeAt, &RemapRule::GetSpecialRange, &RemapRule::SetSpecialRange);
  field(kSourceFamilyAt, &RemapRule::GetSourceColorSpaceKind, &RemapRule::SetSourceColorSpaceKind);
  field(kTargetKindAt, &RemapRule::GetTargetKind, &RemapRule::SetTargetKind);
  field(kTargetFamilyAt, &RemapRule::GetModeCode, &RemapRule::SetModeCode);
  field(kOverprintAt, &RemapRule::GetOverprintAction, &RemapRule::SetOverprintAction);
  // Any other stored code is turned into kOverprintStays.
  if (rule.GetOverprintAction() != RemapRule::kOverprintOff && rule.GetOverprintAction() != RemapRule::kOverprintOn) {
    rule.SetOverprintAction(RemapRule::kOverprintStays);
  }

  RemapRule::Family family = rule.GetRangeKind();
  RemapRule::Ranges ranges = rule.GetRanges();
  f(firstTag + kRangeFamilyAt, family);
  for (std::int32_t i = 0; i < std::ssize(ranges); ++i) f(firstTag + kRangesAt + i, ranges[i]);
  rule.SetRanges(family, ranges);

  if (isStored(kWithIncludes, NeedsIncludes(rule))) {
    field(kIncludeNoneAt, &RemapRule::GetIncludeNone, &RemapRule::SetIncludeNone);
    field(kIncludeAllAt, &RemapRule::GetIncludeAll, &RemapRule::SetIncludeAll);
    field(kIncludeProcessAt, &RemapRule::GetIncludeProcess, &RemapRule::SetIncludeProcess);
  }
  // Must come before the field is read, so that false stands wherever the tag is missing.
  if (f.IsReading()) rule.SetUseICC(false);
  if (isStored(kWithUseICC, rule.GetUseICC())) field(kUseICCAt, &RemapRule::GetUseICC, &RemapRule::SetUseICC);
  if (isStored(kWithPlates, NeedsPlates(rule))) {
    field(kSourcePlateAt, &RemapRule::GetSourcePlate, &RemapRule::SetSourcePlate);
    field(kTargetPlateAt, &RemapRule::GetTargetPlate, &RemapRule::SetTargetPlate);
  }
}

RemapRule RuleForAllColors() {
  RemapRule rule;
  rule.SetMatchKind(RemapRule::kMatchAll);
  return rule;
}

}  // namespace

GOVChangeColorRemap::GOVChangeColorRemap(GOVSideMode mode) : GOVChangeColorRemap(Rules{RuleForAllColors()}, mode) {}

GOVChangeColorRemap::GOVChangeColorRemap(const Rules& rules, GOVSideMode mode)
    : GOVClass({.id = 2069,
                .name = kRemapName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      rules_(rules),
      mode_(mode) {
  Ready();
}

void GOVChangeColorRemap::Fields(GOVFields& f) {
  f("RemapTable", rules_);
  // The tests are those by which RemapRuleFields decides what to store. If the two differed, tags
  // could land in a layout too old for them to be read.
  f.Since(kWithIncludes, std::ranges::any_of(rules_, NeedsIncludes));
  f.Since(kWithSideMode, mode_ != kGOVFillsAndStrokes);
  f.Since(kWithUseICC, std::ranges::any_of(rules_, &Rule::GetUseICC));
  f.Since(kWithPlates, std::ranges::any_of(rules_, NeedsPlates));
  if (f.IsWriting()) WriteRules(f);
  if (f.IsReading()) ReadRules(f);
}

void GOVChangeColorRemap::WriteRules(GOVFields& f) const {
  GSettingsStore& store = f.GetTarget();
  store.SetLong(kRuleCountTag, rules_.GetCount());
  if (mode_ != kGOVFillsAndStrokes) store.SetLong(kRemapModeTag, mode_);

  GSettingsRepository::Objects carriers;
  const auto carry = [&](std::int32_t tag, const GOColor& color) {
    store.SetBool(tag, color.HasColorSpace());
    if (!color.HasColorSpace()) return;
    std::unique_ptr<GOPath> path = GOVSettingsCarrier::MakePath();
    // A colour may have a space but no value. The carrier then gets the default value of the
    // space, so such a colour comes back with a value.
    path->SetFillColor(color.GetValue() ? color
                                        : GOColor(color.GetColorSpace(), color.GetColorSpace()->CreateDefaultValue()));
    carriers.Append(std::move(path));
  };
  std::int32_t firstTag = kFirstRuleTag;
  // A copy, because RemapRuleFields writes into the rule it is given.
  for (Rule rule : rules_) {
    RemapRuleFields(f, firstTag, rule);
    // Source before target, rule by rule: ReadRules hands out the carriers in just this order.
    carry(firstTag + kHasSourceColorAt, rule.GetSourceColor());
    carry(firstTag + kHasTargetColorAt, rule.GetTargetColor());
    firstTag += kTagsPerRule;
  }

  // Readers want a name in any case. An entry without objects would not keep its own from being given to another.
  const GBuffer noEntry = GBuffer::FromLong(GetVisitorID());
  GSettingsRepository* const repository = f.GetRepository();
  if (!repository || carriers.IsEmpty()) return store.SetBytes(kDataTag, noEntry, true);
  // The bare id stands for no entry, so it is taken out before NameEntry is given the tag.
  if (GBuffer name; store.GetBytes(kDataTag, name) && name == noEntry) store.Remove(kDataTag);
  repository->StoreTaggedEntry(repository->NameEntry(store, kDataTag, noEntry), carriers, GBuffer(kRuleColorsMark));
}

void GOVChangeColorRemap::ReadRules(GOVFields& f) {
  // WriteRules leaves out the tag for fills and strokes, so that mode has to be set before the
  // read.
  mode_ = kGOVFillsAndStrokes;
  f.Choice(nullptr, kRemapModeTag, mode_, kGOVFillsOnly, kGOVFillsAndStrokes);
  if (!f.Has(kDataTag)) return;
  GBuffer entry;
  f(kDataTag, entry);
  const GSettingsRepository::Objects carriers =
      f.GetRepository() ? f.GetRepository()->GetTaggedEntry(entry) : GSettingsRepository::Objects();
  std::int32_t next = 0;
  const auto takeColor = [&](std::int32_t tag) {
    bool has = false;
    f(tag, has);
    // Only a colour marked as present uses up a carrier. If the carriers run out or one is no
    // path, the rule gets an empty colour.
    const auto* path =
        has && next < carriers.GetCount() ? dynamic_cast<const GOPath*>(carriers[next++].get()) : nullptr;
    return path ? path->GetFillColor() : GOColor();
  };

  std::int32_t count = 0;
  f(kRuleCountTag, count);
  rules_.Clear();
  // Ends at the stored count or at the first block without a match kind: with a count of 3 but
  // tags only at 1000 and 1050, two rules are read.
  for (std::int32_t firstTag = kFirstRuleTag; rules_.GetCount() < count && f.Has(firstTag); firstTag += kTagsPerRule) {
    Rule rule;
    RemapRuleFields(f, firstTag, rule);
    rule.SetSourceColor(takeColor(firstTag + kHasSourceColorAt));
    rule.SetTargetColor(takeColor(firstTag + kHasTargetColorAt));
    rules_.Append(std::move(rule));
  }
}

// Replacing a colour and moving a plate to a spot plate both need a target colour. An empty list
// of rules passes.
bool GOVChangeColorRemap::CheckSettings(GString&) const {
  return std::ranges::all_of(rules_, [](const Rule& rule) {
    const bool movesToSpot = rule.GetTargetKind() == Rule::kMovePlate && rule.GetTargetPlate() == Rule::kSpotPlate;
    return rule.HasTargetColor() || !(rule.GetTargetKind() == Rule::kReplace || movesToSpot);
  });
}

void GOVChangeColorRemap::BeginRun() {
  work_.Reset();
  GODocument& document = *GOContextStack::GetCurrentDocument();
  // Importing colours touches the document before any element has changed, and this scope keeps
  // its modified state as it was.
  const GAKeepModifiedScope unmodified(document.GetGADocRef());
  // The import works on a copy, so rules_ stays free of objects tied to this document.
  work_->rules = rules_;
  for (Rule& rule : work_->rules) rule.ImportColors(document);
}

// The colour is chosen by isFull, so that member must be declared before it. Without a full colour
// only the space is known.
GOVChangeColorRemap::Paint::Paint(const GOVPaints& of, GOVSide which)
    : paints(of),
      side(which),
      isFull(of.HasColor(which)),
      color(isFull ? of.GetColor(which) : GOColor(of.GetSpace(which))) {}

bool GOVChangeColorRemap::ApplyRules(const GOVPaints& paints, GOVSide side) {
  bool acted = false, changed = false;
  std::optional<Paint> paint(std::in_place, paints, side);
  for (const Rule& rule : work_->rules) {
    const GOColorSpaceRef& space = paint->color.GetColorSpace();
    if (!space || space->GetFamily() == GOColorSpaceResource::kTilingPattern) break;
    if (&rule == &work_->rules.GetLast()) {
      // The fallback is dropped once another rule has acted. A paint with only a space gets it
      // just for a conversion, which needs no colour value.
      if (acted || !(paint->isFull || rule.GetTargetKind() == Rule::kConvert)) break;
    } else if (!paint->isFull) {
      // Without a colour value, a rule can go only by the space or its plates, or be one that
      // IsImageRuleCandidate accepts.
      const bool goesBySpace = (rule.GetMatchKind() == Rule::kMatchFamily && rule.GetTargetKind() != Rule::kReplace) ||
                               (rule.GetMatchKind() == Rule::kMatchPlate && rule.GetTargetKind() == Rule::kMovePlate);
      if (!goesBySpace && !IsImageRuleCandidate(rule, *paint)) continue;
    }
    const std::optional<Outcome> outcome = ApplyRule(rule, *paint);
    if (!outcome) continue;
    // No outcome means that the rule does not apply and the next gets its turn. An outcome that
    // has not acted ends the search, the fallback included.
    if (!outcome->acted) break;
    acted = true;
    changed |= outcome->changed;
    // Read again from the element, so the next rule sees the new colour: if one rule turns red
    // into blue, a later one for blue acts on it too.
    paint.emplace(paints, side);
  }
  return changed;
}

GOVEdit::Result GOVChangeColorRemap::ChangeElement(GOElement& element) {
  const GOVPaints paints(element);
  const GOVSide sides = GOVOwnSides(paints, GOVSidesOfMode(mode_));
  // Taken before the rules run, since CoverNewInks needs the overprint as it was before the
  // colours changed.
  const GOVKeptOverprint overprint(paints);
  bool changed = false;
  // The |= runs the rules for the stroke even if the fill has already changed; a || would skip
  // them.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) changed |= (sides & side) && ApplyRules(paints, side);
  changed |= CoverNewInks(paints, overprint);
  return changed ? kChanged : kUnchanged;
}

const GOVRegistration<GOVChangeColorRemap> kRegisterChangeColorRemap;
