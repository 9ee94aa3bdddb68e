#include "PDFObjectActions/checks/spots/GOVCheckMixingHints.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <vector>

#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"

void GOVCheckMixingHints::CheckElement(GOElement& element) {
  GOVPaints(element).ForEachSpace([&](GOColorSpaceResource& space) {
    const GOColorSpaceRef key(&space);
    auto known = spaces_->find(key);
    if (known == spaces_->end()) {
      const GSharedObject<GODeviceNSpace> deviceN = GODeviceNBeneath(space);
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
  order_.Reset();
}

void GOVCheckPrintingOrder::CreateMessages() {
  Message(kInconsistent);
  Message();
}

bool GOVCheckPrintingOrder::PrintsBefore(const GBuffer& first, const GBuffer& second) const {
  std::vector<GBuffer> open{first};
  std::unordered_set<GBuffer> seen;
  while (!open.empty()) {
    const GBuffer name = std::move(open.back());
    open.pop_back();
    const auto found = order_->successors.find(name);
    if (!seen.insert(name).second || found == order_->successors.end()) continue;
    if (found->second.contains(second)) return true;
    open.insert(open.end(), found->second.begin(), found->second.end());
  }
  return false;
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
    if (!order_->isConsistent || previous == name) continue;
    if (previous && PrintsBefore(name, *previous)) {
      order_->isConsistent = false;
    } else if (previous) {
      order_->successors[*previous].insert(name);
    }
    previous = name;
  }
  return missing.IsEmpty();
}

void GOVCheckPrintingOrder::CheckEndVisitDocument(GODocument&) {
  if (!order_->isConsistent) Finding(kInconsistent);
}

const GOVRegistration<GOVCheckSolidities> kRegisterCheckSolidities;
const GOVRegistration<GOVCheckPrintingOrder> kRegisterCheckPrintingOrder;
