/*
 * Gathers the distinct spot colours of colour spaces and notes the names that stand for differing
 * colours. AddColorSpace turns a space into entries, either from evaluated values or from
 * Separation definitions, and AddEntry lets FindEntry decide whether each is merged, appended or
 * dropped. FindEntry looks only among entries of the same normalised name, narrows these through
 * GOSpotLooks and leaves the verdict to GOSpotColorEntry::Compare. The looks hold positions in
 * entries_, so entries must keep their places once they are added.
 */
#include "PDFObjectActions/support/colour/GOSpotColorList.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GFoldCase.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Of the values of alternate colours.
constexpr double kTolerance = 0.001;

// Near for values that are near each other; seldom for others.
double GetPlace(const GTable<double>& values) {
  // The weights 1, 1/2, 1/4 and so on add up to less than 2, so lists whose values differ by at
  // most kTolerance have places less than 0.002 apart. {0.2, 0.4, 0.8} gives 0.2 + 0.2 + 0.2 =
  // 0.6, but so does {0.6, 0, 0}; a shared place is only a hint.
  double place = 0, weight = 1;
  for (const double value : values) place += std::exchange(weight, weight / 2) * value;
  // A NaN as a key would break the order of the multimap, so lists without a finite sum all gather
  // at 0.
  return std::isfinite(place) ? place : 0;
}

// How data are compressed is no part of a definition.
class EqualDefinition final : public GADefaultEquivStrategy {
 public:
  bool ShouldCompareElement(const GAObject&) override { return true; }
  // The keys skipped below may stand in only one of two dictionaries, so unequal counts don't
  // prove a difference.
  bool ComparesEntryCountsFirst() const override { return false; }
  bool ShouldCompareEntry(const GInternedName& key, const GAObject&) override {
    return key != "Length"_name && key != "Filter"_name && key != "DecodeParms"_name;
  }
};

// With an owner the alternate goes through GOFindDeviceSpace, so that a Default space is told by
// the device space it replaces. The result may be null, and callers then keep the kind they have.
GOColorSpaceRef GetNamedAlternate(const GOSpecialColorSpace& space, GOContainer* owner) {
  const GOColorSpaceRef alternate = space.GetAlternateSpace();
  return owner ? GOFindDeviceSpace(*owner, alternate) : alternate;
}

// The last word of a colour book's name tells the paper; that of other names ends with their first number.
std::string StripColorBookSuffix(const std::string& name) {
  // A book name needs two different spaces: "HKS 43 K" becomes "HKS 43", while "HKS 43" has one
  // space and falls through to the digit rule, which leaves it whole. Without a space both
  // positions are npos and equal.
  const std::size_t firstSpace = name.find(' '), lastSpace = name.rfind(' ');
  if (firstSpace != lastSpace) {
    const GString book = GString::FromUTF8(name.substr(0, firstSpace));
    for (const char* known : {"PANTONE", "HKS", "ANPA"}) {
      if (GString::EqualsIgnoreCase(book, GString(known))) return name.substr(0, lastSpace);
    }
  }
  constexpr const char* kDigits = "0123456789";
  // In "Blue 072 C" the digits start at 5 and end before 8, which leaves "Blue 072". Without
  // digits both searches give npos and the name stays whole; a name that begins with a digit keeps
  // only that first number.
  return name.substr(0, name.find_first_not_of(kDigits, name.find_first_of(kDigits)));
}

}  // namespace

GOSpotColorEntry::GOSpotColorEntry(const GBuffer& rawName, GOColorSpaceResource::ColorSpaceType kind,
                                   const GTable<double>& values, bool withNone, bool ignoreSuffixes, bool ignoreCase)
    : name(NormalizeName(rawName, ignoreSuffixes, ignoreCase)),
      rawNames{rawName},
      alternateKind(kind),
      alternateValues(values),
      hasNone(withNone) {}

// The space must be a Separation space, as the cast is not checked. Setting `space` makes Compare
// judge two such entries by their definitions.
GOSpotColorEntry GOSpotColorEntry::GOSpotColorEntryFromSeparation(const GOColorSpaceRef& separation,
                                                                  bool ignoreSuffixes, bool ignoreCase,
                                                                  GOContainer* owner) {
  GOSpotColorEntry entry(separation->As<GOSeparationSpace>()->GetColorantName(), GOColorSpaceResource::kSeparation, {},
                         false, ignoreSuffixes, ignoreCase);
  entry.space = separation;
  // Whatever this step does not set keeps its placeholder from above: kind kSeparation, no values,
  // no "None".
  GOTryFontStep([&] {
    separation->As<GOSeparationSpace>()->GetColorantAlternateValue(entry.rawNames[0], entry.alternateKind,
                                                                   entry.alternateValues, entry.hasNone, false);
    entry.alternate = GetNamedAlternate(*separation->As<GOSeparationSpace>(), owner);
    if (entry.alternate) entry.alternateKind = entry.alternate->GetFamily();
  });
  return entry;
}

// Case is folded before the suffix goes, so the book names have to be matched without regard to
// case.
GBuffer GOSpotColorEntry::NormalizeName(const GBuffer& rawName, bool ignoreSuffixes, bool ignoreCase) {
  GString text;
  GADecodeTextBytes(text, rawName);
  if (ignoreCase) text = GFoldCase(text);
  return GBuffer::FromStdString(ignoreSuffixes ? StripColorBookSuffix(text.ToUTF8()) : text.ToUTF8());
}

GOSpotColorEntry::Comparison GOSpotColorEntry::Compare(const GOSpotColorEntry& a, const GOSpotColorEntry& b) {
  if (a.space && b.space) {
    if (a.space == b.space) return kEquivalent;
    // Alike definitions give alike values, so that few spaces need the slow look at their objects.
    const auto mayBeEqual = [](double x, double y) { return GDoubleEqual(x, y, kTolerance); };
    // Lists of different length already differ here, unlike in the comparison by values further
    // down.
    if (a.alternateKind != b.alternateKind || !std::ranges::equal(a.alternateValues, b.alternateValues, mayBeEqual)) {
      return kDifferent;
    }
    // A Separation array is [/Separation name alternateSpace tintTransform]; the name at 1 is left
    // out on purpose, as names play no part.
    constexpr std::int32_t kAlternateAt = 2, kTintTransformAt = 3;
    const auto isAlike = [&](std::int32_t i) {
      const auto get = [&](const GOSpotColorEntry& entry) {
        return i == kAlternateAt && entry.alternate ? entry.alternate->GetObject() : entry.space->GetArray().GetAt(i);
      };
      EqualDefinition strategy;
      return get(a).IsEquivalent(get(b), strategy);
    };
    return isAlike(kAlternateAt) && isAlike(kTintTransformAt) ? kEquivalent : kDifferent;
  }
  // Another kind is a certain difference even with "None", so it is tested before the comparison
  // is given up as undecided.
  if (a.alternateKind != b.alternateKind) return kDifferent;
  if (a.hasNone || b.hasNone) return kUndecided;
  // Only the common length is compared, so an entry without values is equivalent to every other of
  // its kind that gets this far.
  for (std::int32_t i = 0; i < std::min(a.alternateValues.GetCount(), b.alternateValues.GetCount()); ++i) {
    if (!GDoubleEqual(a.alternateValues[i], b.alternateValues[i], kTolerance)) return kDifferent;
  }
  return kEquivalent;
}

// Kind and values must not change after this, since the entry is never filed anew.
void GOSpotLooks::Add(const GOSpotColorEntry& entry, std::int32_t index) {
  all_.push_back(index);
  places_[{entry.alternateKind, entry.alternateValues.GetCount()}].emplace(GetPlace(entry.alternateValues), index);
}

// Groups are ordered by kind and then by count, so the walk starts at count 0 and meets every
// length of this kind. For {0.5, 0.2} the place is 0.6 and the window 0.597 to 0.603, which takes
// in {0.501, 0.201} at 0.6015. Groups of another length are listed whole, because their places say
// nothing about the common values.
std::vector<std::int32_t> GOSpotLooks::FindSimilar(const GOSpotColorEntry& entry) const {
  constexpr double kReach = 3 * kTolerance;
  std::vector<std::int32_t> found;
  const double place = GetPlace(entry.alternateValues);
  for (auto group = places_.lower_bound({entry.alternateKind, 0});
       group != places_.end() && group->first.first == entry.alternateKind; ++group) {
    // Of lists that differ in length only the values that both have are compared.
    const bool isSorted = group->first.second == entry.alternateValues.GetCount();
    auto at = isSorted ? group->second.lower_bound(place - kReach) : group->second.begin();
    for (; at != group->second.end() && !(isSorted && at->first > place + kReach); ++at) found.push_back(at->second);
  }
  // Back to the order of addition, so that FindEntry settles on the oldest equivalent entry and
  // not on the one with the lowest place.
  std::ranges::sort(found);
  return found;
}

GOSpotColorList::Match GOSpotColorList::FindEntry(const GOSpotColorEntry& entry, std::int32_t& index,
                                                  bool exact) const {
  index = -1;
  const auto namesakes = byName_.find(entry.name);
  if (namesakes == byName_.end()) return kNewName;
  const std::vector<std::int32_t>& all = namesakes->second.GetAll();
  const auto is = [&](GOSpotColorEntry::Comparison wanted) {
    return [&, wanted](std::int32_t i) { return GOSpotColorEntry::Compare(entries_[i], entry) == wanted; };
  };
  const std::vector<std::int32_t> similar = exact ? all : namesakes->second.FindSimilar(entry);
  // A name gets into byName_ only together with an entry, so with `exact` there is a first
  // namesake to take.
  const auto found = exact ? similar.begin() : std::ranges::find_if(similar, is(GOSpotColorEntry::kEquivalent));
  // All namesakes are asked and not just the similar ones, since FindSimilar leaves out many that
  // differ. One certain difference makes a conflict; if there is none, every comparison was
  // undecided.
  if (found == similar.end())
    return std::ranges::any_of(all, is(GOSpotColorEntry::kDifferent)) ? kConflict : kUndecided;
  index = *found;
  return kFound;
}

void GOSpotColorList::AddEntry(GOSpotColorEntry entry, bool exact) {
  std::int32_t index;
  const Match match = FindEntry(entry, index, exact);
  if (match == kFound) entries_[index].rawNames.AddUnique(entry.rawNames[0]);
  if (match == kFound || match == kUndecided) return;
  // The conflicting colour still becomes an entry of its own. Three differing colours of one name
  // therefore list that name twice.
  if (match == kConflict) conflictingNames_.Append(entry.name);
  // The count is the position the entry is about to get, so filing has to precede the append,
  // which also moves the entry away.
  byName_[entry.name].Add(entry, entries_.GetCount());
  entries_.Append(std::move(entry));
}

void GOSpotColorList::AddColorSpace(const GOColorSpaceResource& space, bool includeDeviceN, bool exact,
                                    GOContainer* owner) {
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  if (!base || !base->As<GOSpecialColorSpace>()) return;
  if (base->GetFamily() == GOColorSpaceResource::kDeviceN && !includeDeviceN) return;
  if (method_ == kByValues) AddColorSpaceByValues(*base, exact, owner);
  if (method_ == kByDefinition) AddColorSpaceByDefinition(*base, exact, owner);
}

void GOSpotColorList::AddColorSpaceByValues(const GOColorSpaceResource& space, bool exact, GOContainer* owner) {
  const GOSpecialColorSpace& special = *space.As<GOSpecialColorSpace>();
  for (const GBuffer& name : special.GetColorantNames()) {
    // A colorant's own space defines it where there is one; otherwise the whole space is evaluated
    // for that colorant.
    const GOColorSpaceRef own = special.GetColorantSpace(name);
    const auto* defining = own ? own->As<GOSpecialColorSpace>() : nullptr;
    GOColorSpaceResource::ColorSpaceType kind = GOColorSpaceResource::kNoFamily;
    GTable<double> values;
    bool hasNone = false;
    const GOSpecialColorSpace& definition = defining ? *defining : special;
    definition.GetColorantAlternateValue(name, kind, values, hasNone, false);
    // The owner speaks only for the space that was passed in, so a separate space of a colorant
    // keeps its alternate as it stands.
    if (const GOColorSpaceRef alternate = GetNamedAlternate(definition, &definition == &special ? owner : nullptr)) {
      kind = alternate->GetFamily();
    }
    AddEntry({name, kind, values, hasNone, ignoreSuffixes_, ignoreCase_}, exact);
  }
}

// Colorants without a Separation space of their own add nothing here, whereas the evaluation by
// values makes entries of them too.
void GOSpotColorList::AddColorSpaceByDefinition(const GOColorSpaceResource& space, bool exact, GOContainer* owner) {
  const GOSpecialColorSpace& special = *space.As<GOSpecialColorSpace>();
  for (const GBuffer& name : special.GetColorantNames()) {
    if (const GOColorSpaceRef own = special.GetColorantSpace(name); own && own->As<GOSeparationSpace>()) {
      GOContainer* const ownerOfOwn = own == &space ? owner : nullptr;
      AddEntry(GOSpotColorEntry::GOSpotColorEntryFromSeparation(own, ignoreSuffixes_, ignoreCase_, ownerOfOwn), exact);
    }
  }
}
