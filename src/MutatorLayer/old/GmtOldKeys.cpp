/*
 * Reads the settings of an old profile in the types that visitors need, and decides whether and
 * how a row of the tables becomes visitors. Append asks IsOn, lets the body fill a fresh list, and
 * hands that list over under the scope of the row. MoveTo then passes the collected lists on to
 * one table.
 */
#include "MutatorLayer/old/GmtOldKeys.h"

#include "MutatorLayer/itemcore/GpetParam.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

GString GmtOldKeys::Text(std::int32_t key) const { return profile_.GetOldKeyString(key); }

// Passes a missing profile on as a null color space, so that none is built on a null profile.
GOColorSpaceRef GmtOldKeys::ICCSpace(std::int32_t key) const {
  const GCICCProfileRef profile = ICCProfile(key);
  return profile ? GOCreateICCBasedColorSpace(profile) : GOColorSpaceRef();
}

GOPage::PageBoxType GmtOldKeys::BoxOrMedia(std::int32_t key) const {
  return GpetRegionCodeForSelector(static_cast<GpetBox>(Long(key)));
}

GOPage::PageBoxType GmtOldKeys::Box(std::int32_t key) {
  return Map(key, {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kTrimBox, GOPage::kBleedBox, GOPage::kArtBox});
}

GpetLogging GmtOldKeys::GetLogging(std::int32_t item) const {
  return {GmtGetOldItemSeverity(profile_, item),
          GmtIsOldItemEnabled(profile_, item) ? GrAllowSignOff::kYes : GrAllowSignOff::kNo};
}

void GmtOldVisitors::MoveTo(GOVTable& table) {
  // The lists are named by hand in their running order. A new member of the struct has to be added
  // here, or its visitors never reach the table.
  for (GpetScopedVisitors* list : {&fixes, &lastFixes, &checks, &finalFixes, &finalChecks}) list->MoveTo(table);
}

bool GmtOldRow::IsOn(const GmtOldKeys& keys) const {
  if (group != kNoOldKey && !keys.On(group)) return false;
  if (item != kNoOldKey && !keys.On(item)) return false;
  if (shape == kFreeFix) return keys.AppliesFixes();
  // Only checks and kFix get this far. The checks have passed with group and item; a fix also
  // needs its own key and a profile that wants fixes.
  return shape != kFix || (keys.AppliesFixes() && keys.On(fix));
}

void GmtOldRow::Append(GmtOldKeys& keys, GpetScopedVisitors& visitors) const {
  if (!IsOn(keys)) return;
  GOVisitorList own;
  // A row without an item has no key to take a severity from. It starts with default logging, and
  // its body sets that of each check with With.
  GpetList list(own, item == kNoOldKey ? GpetLogging() : keys.GetLogging(item), keys.LogsFixes());
  body(keys, list);
  visitors.Append(scope, std::move(own));
}
