/*
 * Reports documents by a single security permission, which the derived item names in its facts
 * together with tag, old keys and heading. The stored choice decides whether having or lacking the
 * permission is reported.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Runs before the base class is built, so it gets the old key from the constructor's argument and
// not from facts_, which does not exist yet.
GpetIdentity CompletePermissionCard(GpetIdentity card, std::int32_t oldItem) {
  constexpr std::int32_t kOldSecuritySection = 1002;
  card.checks = GpetScope::kAll;
  card.oldSection = kOldSecuritySection;
  card.oldItem = oldItem;
  return card;
}

}  // namespace

GpetPermissionItem::GpetPermissionItem(std::int32_t id, GpetIdentity card, const Facts& facts)
    : GpetProfileItem(id, CompletePermissionCard(std::move(card), facts.oldItem)),
      facts_(facts),
      reported_(this, facts.tag, "Report", "allowed notAllowed", facts.initial, facts.oldKey) {}

void GpetPermissionItem::CreateChecks(const GmProfile&, GpetList& list) const {
  const bool isKnown = reported_ == kAllowed || reported_ == kNotAllowed;
  // A stored 7, say, adds no check at all unless othersMeanAllowed is set; then it acts like
  // kAllowed, because only kNotAllowed makes `required` true.
  if (isKnown || facts_.othersMeanAllowed) {
    list.Check<GOVCheckDocPermissions>(facts_.permission, /*required=*/reported_ == kNotAllowed);
  }
}

void GpetPermissionItem::Describe(GpetItemDescription& lines) const {
  GpetDescribeOnOff(facts_.heading, reported_, lines);
}
