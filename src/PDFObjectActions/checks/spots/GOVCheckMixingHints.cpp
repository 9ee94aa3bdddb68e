/*
 * Compares what DeviceN spaces say about their inks. The base class puts each new space through
 * Learn, remembers the verdict and reports what is painted in a space that failed. Solidities are
 * compared at once with the first value known for an ink, while printing orders are gathered as
 * links between inks and tested for rings when the document ends. The derived BeginRun clears the
 * base's verdicts along with its own records, since a remembered verdict keeps Learn from running
 * again.
 */
#include "PDFObjectActions/checks/spots/GOVCheckMixingHints.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"

void GOVCheckMixingHints::CheckElement(GOElement& element) {
  GOVPaints(element).ForEachSpace([&](GOColorSpaceResource& space) {
    const GOColorSpaceRef key(&space);
    auto known = spaces_->find(key);
    if (known == spaces_->end()) {
      const GSharedObject<GODeviceNSpace> deviceN = GODeviceNBeneath(space);
      // True means that nothing is wrong. A space without DeviceN beneath it is stored as true and
      // skips Learn, so it is not looked into again either.
      known = spaces_->emplace(key, !deviceN || Learn(*deviceN)).first;
    }
    if (!known->second) Finding();
  });
}

GOVCheckSolidities::GOVCheckSolidities()
    : GOVClass({.id = 4375,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckSolidities::BeginRun() {
  GOVCheckMixingHints::BeginRun();
  solidities_.Reset();
}

bool GOVCheckSolidities::Learn(const GODeviceNSpace& space) {
  constexpr double kTolerance = 0.1, kNoDefault = -1;
  const GAObject hint = GOMixingHint(space, "Solidities"_name);
  if (!hint.Is(kGADict)) return true;
  const GADict solidities = GADict::FromObject(hint);
  const auto read = [&](const GInternedName& key) {
    const GAObject value = solidities.Get(key);
    return value.Is(kGANumber) ? GANumber::FromObject(value).GetDouble() : kNoDefault;
  };
  const double rest = read("Default"_name);
  return std::ranges::all_of(space.GetColorantNames(), [&](const GBuffer& name) {
    // A colorant without a number of its own takes Default, and one with neither is not compared.
    // The first value seen stays the reference: after 0.5, a value of 0.58 passes with a
    // difference of 0.08, but 0.65 fails with 0.15.
    const double stated = read(GInternedName(name)), own = stated == kNoDefault ? rest : stated;
    return own == kNoDefault || std::fabs(solidities_->try_emplace(name, own).first->second - own) <= kTolerance;
  });
}

GOVCheckPrintingOrder::GOVCheckPrintingOrder()
    : GOVClass({.id = 4383,
                .name = kName,
                .finding = kIncomplete,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPrintingOrder::BeginRun() {
  GOVCheckMixingHints::BeginRun();
  successors_.Reset();
}

void GOVCheckPrintingOrder::CreateMessages() {
  Message(kInconsistent);
  Message();
}

// Colorants that no other one precedes are taken away until none is left, or a ring.
bool GOVCheckPrintingOrder::IsConsistent() const {
  std::unordered_map<GBuffer, std::int32_t> predecessors;
  for (const auto& [name, next] : *successors_) {
    for (const GBuffer& follower : next) ++predecessors[follower];
  }
  std::vector<GBuffer> free;
  for (const auto& [name, next] : *successors_) {
    if (!predecessors.contains(name)) free.push_back(name);
  }
  while (!free.empty()) {
    const auto found = successors_->find(free.back());
    free.pop_back();
    if (found == successors_->end()) continue;
    for (const GBuffer& follower : found->second) {
      if (--predecessors[follower] > 0) continue;
      // Counts are erased at zero, so what remains at the end is in a ring or comes after one. The
      // orders C, M, Y and C, Y give M one predecessor and Y two; taking away C and then M clears
      // both. With C, M and M, C there is no free colorant to start from, and both counts remain.
      predecessors.erase(follower);
      free.push_back(follower);
    }
  }
  return predecessors.empty();
}

bool GOVCheckPrintingOrder::Learn(const GODeviceNSpace& space) {
  const GAObject hint = GOMixingHint(space, "PrintingOrder"_name);
  if (!hint.Is(kGAArray)) return true;
  GTable<GBuffer> missing = space.GetColorantNames();
  std::optional<GBuffer> previous;
  GAArrayIterator names(GAArray::FromObject(hint));
  for (GAObject element; names.Next(element);) {
    if (!element.Is(kGAName)) continue;
    const GBuffer name(GAName::FromObject(element).GetName().GetText());
    missing.RemoveValue(name);
    // A name repeated directly would precede itself and count as a ring, so it makes no link. C,
    // M, C does link both ways and is a ring.
    if (previous && previous != name) (*successors_)[*previous].insert(name);
    previous = name;
  }
  return missing.IsEmpty();
}

void GOVCheckPrintingOrder::CheckEndVisitDocument(GODocument&) {
  // Two spaces that are each fine alone can form a ring together, so the test waits until the
  // elements have been visited.
  if (!IsConsistent()) Finding(kInconsistent);
}

const GOVRegistration<GOVCheckSolidities> kRegisterCheckSolidities;
const GOVRegistration<GOVCheckPrintingOrder> kRegisterCheckPrintingOrder;
