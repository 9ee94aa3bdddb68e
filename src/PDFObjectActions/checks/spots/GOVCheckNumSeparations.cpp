/*
 * Counts the separations a document paints with and compares the count with a wanted number.
 * CheckElement just gathers plates; EndVisitDocument filters them through Counts, compares, and
 * files at most one finding for the document. Fields stores the excluded names as a list of
 * variable length, so the tags after it move with the number of names.
 */
#include "PDFObjectActions/checks/spots/GOVCheckNumSeparations.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

const GText kNumSeparationsName{492550, "Check number of separations"};
const GText kSeparationsFound{
    4310940,
    "Document uses %NumberOfSeparations% separations, should be %Comparator% %ReferenceNumberOfSpotColors%. Those "
    "%NumberOfSeparations% separations are: %SeparationNames%"};
const GText kNoSeparationsFound{
    4310941, "Document uses %NumberOfSeparations% separations, should be %Comparator% %ReferenceNumberOfSpotColors%."};
const GText kSeparationsReadout{308456, "Document uses %1 separations, should be %2 %3"};

// The table of these is indexed directly with a Relation, so its rows must keep the order of that
// enum.
struct SeparationRelation {
  GComparatorBase::Operator comparator;
  GText symbol;
};
// By GOVCheckNumSeparations::Relation.
const SeparationRelation kSeparationRelations[] = {
    {GComparatorBase::Less, {492552, "<"}},    {GComparatorBase::LessOrEqual, {492553, "<="}},
    {GComparatorBase::Equal, {492554, "="}},   {GComparatorBase::NotEqual, {492555, "!="}},
    {GComparatorBase::Greater, {492556, ">"}}, {GComparatorBase::GreaterOrEqual, {492557, ">="}}};

}  // namespace

GOVCheckNumSeparations::GOVCheckNumSeparations(Relation relation, std::int32_t number)
    : GOVCheckNumSeparations(relation, number, Exceptions()) {}

GOVCheckNumSeparations::GOVCheckNumSeparations(Relation relation, std::int32_t number, const Exceptions& exceptions)
    : GOVClass({.id = 3159,
                .name = kNumSeparationsName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent,
                .barrier = GOVBarrier::kShares}),
      relation_(relation),
      number_(number),
      exceptions_(exceptions),
      hasNames_(!exceptions.names.IsEmpty()) {
  Ready();
}

void GOVCheckNumSeparations::Fields(GOVFields& f) {
  constexpr std::int32_t kFirstNameTag = 6;
  f.Choice("Compare", 1, relation_, kLess, kAtLeast);
  f("NumOfSpotColors", 2, number_);
  f("ExcludeProcess", 3, exceptions_.process);
  f("ExcludeZero", exceptions_.withoutInk);
  f("ExcludeAll", 4, exceptions_.all);
  f("ExcludeSpecial", 5, hasNames_);
  f("SpecialSpot", exceptions_.names);
  f("RegularExpression", exceptions_.arePatterns);

  // An empty name ends the list.
  std::int32_t tag = kFirstNameTag;
  GBuffer name;
  // Two names go to tags 6 and 7, the closing empty one to 8, the flag for plates without ink to 9
  // and the pattern flag to 10. Reading steps through the same tags, so a change to the order here
  // would make stored settings unreadable.
  if (f.IsWriting()) {
    for (const GBuffer& known : exceptions_.names) {
      name = known;
      // An empty name inside the list would be read back as its end, and the names after it would
      // be lost.
      if (!name.IsEmpty()) f(tag++, name);
    }
    name = GBuffer();
    f(tag++, name);
  } else if (f.IsReading()) {
    exceptions_.names.Clear();
    while (f.Has(tag)) {
      f(tag++, name);
      if (name.IsEmpty()) break;
      exceptions_.names.Append(name);
    }
  }
  // The first version leaves plates without ink out.
  if (f.Since(2, !exceptions_.withoutInk)) {
    f(tag, exceptions_.withoutInk);
  } else if (f.IsReading()) {
    exceptions_.withoutInk = true;
  }
  // The place is one past the flag for plates without ink, whether or not that flag was stored.
  f(tag + 1, exceptions_.arePatterns, 3, false);
}

void GOVCheckNumSeparations::CreateMessages() {
  for (const GText* text : {&kSeparationsFound, &kNoSeparationsFound}) {
    Message(*text)
        .Constant("ReferenceNumberOfSpotColors", number_)
        .Constant("Comparator", GOVValue::Comparator(kSeparationRelations[relation_].comparator));
  }
}

void GOVCheckNumSeparations::CheckElement(GOElement& element) {
  GetElementPlates(element, *plates_, !exceptions_.withoutInk);
}

bool GOVCheckNumSeparations::Counts(const GBuffer& plate) const {
  const GOColorantKinds kind = GOColorantKind(plate);
  // The None colorant is left out whatever the exceptions say, as it makes no marks. Process
  // colorants and All go by their own flags before the names are looked at.
  if (kind == kGONoneColorant || (kind == kGOProcessColorant && exceptions_.process) ||
      (kind == kGOAllColorant && exceptions_.all)) {
    return false;
  }
  // Without hasNames_ the list is ignored, even if it has entries.
  return !hasNames_ || std::ranges::none_of(exceptions_.names, [&](const GBuffer& name) {
    return GOTextMatch::BytesNameMatches(name, plate, exceptions_.arePatterns);
  });
}

void GOVCheckNumSeparations::EndVisitDocument(GODocument&) {
  std::vector<GString> names;
  for (const GBuffer& plate : *plates_) {
    if (Counts(plate)) names.push_back(GOVSpotNameText(plate));
  }
  // Emptied before the early return below, so that the plates of this document do not count
  // towards the next.
  plates_.Reset();
  const auto count = static_cast<std::int32_t>(names.size());
  // The relation states what is wanted: with kLess and 5, a count of 4 returns here, while 5 goes
  // on to a finding.
  if (GComparator<std::int32_t>(kSeparationRelations[relation_].comparator).Compare(count, number_)) return;
  std::sort(names.begin(), names.end());
  // A count of 0 can fail too, for instance with kAtLeast and 1; its text leaves out the list of
  // names.
  GOVFinding finding = Finding(names.empty() ? kNoSeparationsFound : kSeparationsFound);
  finding.Value("NumberOfSeparations", count).Value("SeparationNames", names);
}

void GOVCheckNumSeparations::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kNumberTag = 16, kFoundTag = 17, kRelationTag = 19;
  const std::int32_t relation = entry.GetInteger(kRelationTag);
  // The number comes from an old entry and would index the table, so one out of range gives an
  // empty symbol instead.
  const bool isKnown = relation >= kLess && relation <= kAtLeast;
  entry.Put(kSeparationsReadout.Format(entry.GetInteger(kFoundTag),
                                       isKnown ? kSeparationRelations[relation].symbol.ToString() : GString(),
                                       entry.GetInteger(kNumberTag)));
}

const GOVRegistration<GOVCheckNumSeparations> kRegisterCheckNumSeparations;
