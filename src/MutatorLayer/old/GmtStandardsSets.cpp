/*
 * Turns the old keys that ask for a whole standard into visitors, for PDF/X and for PDF/A. Each
 * builder makes a StandardSet, which reads the logging and decides whether fixes apply, and then
 * appends stage by stage: checks first and, if fixes apply, fixes, last fixes, a final fix and a
 * final key check. Two shared flags link the stages: the checks get the one for failures, the
 * fixes the one for a changed key, and the final fix gets both. What can't be carried over is
 * answered by marking the keys as lossy while the build goes on.
 */
#include "MutatorLayer/old/GmtStandardsSets.h"

#include <algorithm>

#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/old/GmtOldKeys.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "MutatorLayer/standards/GpetPDFAChecks.h"
#include "MutatorLayer/standards/GpetPDFAFixes.h"
#include "MutatorLayer/standards/GpetPDFXChecks.h"
#include "MutatorLayer/standards/GpetPDFXFixes.h"

namespace {

// The item for a standard in an old profile.
class StandardSet {
 public:
  // Fixes apply when the keys allow them at all and the switch `fix` is on. Otherwise the
  // constructor stops early and repairs_ stays null, so GetFixes is for sets whose AppliesFixes()
  // is true.
  StandardSet(GmtOldKeys& keys, std::int32_t id, std::int32_t item, std::int32_t fix, std::int32_t images)
      : keys_(keys), logging_(keys.GetLogging(item)), appliesFixes_(keys.AppliesFixes() && keys.On(fix)) {
    if (!appliesFixes_) return;
    RefuseUnknownCompressions(images);
    // The builders and GetFixes go on reading keys_ after this, which is why the import gets a
    // profile it may empty.
    const GmAcquiredProfile copy;  // the import takes the keys away
    repairs_ = GpetCreateProfileItem(id);
    if (!copy.IsValid() || !copy.GetProfile()->CopyFrom(keys.GetProfile()) || !repairs_) {
      keys.SetLossy();
    } else {
      repairs_->ImportOldKeys(*copy.GetProfile());
    }
  }

  bool AppliesFixes() const { return appliesFixes_; }
  bool RunsChecks() const { return logging_.mode != GrWarningLevel::kIgnore; }
  const std::shared_ptr<bool>& GetFailureFlag() const { return failed_; }
  const std::shared_ptr<bool>& GetKeyFlag() const { return keyChanged_; }

  // The function handed out keeps `this`, so the set must live as long as the fixes are being
  // appended. It returns false and leaves the list alone when the imported item has no fix with
  // that ID.
  GpetStandardFixes GetFixes(bool writesVersionKey) const {
    const auto appendChosen = [this](GpetFixID id, GpetList& list) {
      const GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(*repairs_);
      const GpetProfileItem* repair = standard ? standard->FindFixItem(id) : nullptr;
      if (repair) repair->CreateFixes(keys_.GetProfile(), list);
      return repair != nullptr;
    };
    return {appendChosen, writesVersionKey, keyChanged_};
  }

  // `fill` runs before this returns, so the builders' lambdas may capture their locals by
  // reference. Each call hands over one block of its own, with the logging of this item.
  template <class Fill>
  void Append(GpetScopedVisitors& visitors, Fill fill) const {
    GOVisitorList own;
    GpetList list(own, logging_, keys_.LogsFixes());
    fill(list);
    visitors.Append(GpetScope::kOwn, std::move(own));
  }

 private:
  // From `images` on the keys are the same in both standards.
  void RefuseUnknownCompressions(std::int32_t images) {
    enum Method { kJPEG, kFlate, kCCITT };
    // With `images` = 37213 the method is at 37214, the quality at 37215, the switch for one-bit
    // images at 37216 and their method at 37217. The quality matters for JPEG alone. The results
    // of the last two Map calls are dropped: they are made for what Map does with a value that
    // isn't listed.
    const std::int32_t method = images + 1, quality = images + 2, oneBit = images + 3;
    if (keys_.On(images) && keys_.Map(method, {kJPEG, kFlate}) == kJPEG) keys_.Map(quality, {100, 75, 50, 25, 5});
    if (keys_.On(oneBit)) keys_.Map(oneBit + 1, {kFlate, kCCITT});
  }

  GmtOldKeys& keys_;
  const GpetLogging logging_;
  const bool appliesFixes_;
  std::unique_ptr<GpetProfileItem> repairs_;
  // Shared, because the set is a local of the builder and is gone when the builder returns, while
  // visitors that hold a flag live on.
  const std::shared_ptr<bool> failed_ = std::make_shared<bool>(false), keyChanged_ = std::make_shared<bool>(false);
};

// Whether pages get another size by their media or crop box.
bool ChangesSheets(const GmtOldKeys& keys) {
  constexpr std::int32_t kSizes = 1004, kReferenceBox = 7000, kCropBox = 1;
  // An item counts when its own switch and that of its fix are both on: 7003 without 7309 changes
  // nothing.
  constexpr GPair<std::int32_t, std::int32_t> kItemsAndFixes[] = {
      {7001, 7300}, {7003, 7309}, {7006, 7311}, {7009, 7312}};
  return keys.On(kSizes) && keys.Long(kReferenceBox) <= kCropBox &&
         std::ranges::any_of(kItemsAndFixes,
                             [&](const auto& each) { return keys.On(each.first) && keys.On(each.second); });
}

}  // namespace

void GmtBuildPDFXChecks(GmtOldKeys& keys, GmtOldVisitors& visitors) {
  constexpr std::int32_t kItem = 37000, kFix = 37200, kVariant = 39000, kSetsTrapped = 37218, kTrapped = 37219,
                         kImages = 37213, kChangesPreference = 37223, kPreferenceBox = 37227, kPreferences = 4;
  const auto standard = static_cast<GOPDFXSupport::StandardCode>(keys.Long(kVariant));
  const StandardSet set(keys, kGpetPDFXCompliancy, kItem, kFix, kImages);
  set.Append(visitors.checks,
             [&](GpetList& list) { GpetAppendPDFXChecks(list, standard, set.GetFailureFlag(), set.AppliesFixes()); });
  if (!set.AppliesFixes()) return;
  // The values 1 and 2 can be carried over; another one matters just when the setting is switched
  // on.
  if (keys.On(kSetsTrapped) && keys.Long(kTrapped) != 1 && keys.Long(kTrapped) != 2) keys.SetLossy();
  if (GpetRulesViewerPreferences(standard)) {
    // Switch and box lie four keys apart: 37223 goes with 37227, and 37226 with 37230.
    for (std::int32_t i = 0; i < kPreferences; ++i) {
      if (keys.On(kChangesPreference + i)) keys.Map(kPreferenceBox + i, {GOPage::kMediaBox, GOPage::kBleedBox});
    }
  }
  // The version key is written just when the checks run too, that is, when the item isn't set to
  // ignore.
  GpetStandardFixes firstFixes = set.GetFixes(set.RunsChecks());
  firstFixes.framesLater = ChangesSheets(keys);
  set.Append(visitors.fixes, [&](GpetList& list) { GpetAppendPDFXFixes(list, standard, firstFixes); });
  // Takes new fixes instead of firstFixes, so framesLater isn't carried into this stage.
  set.Append(visitors.lastFixes,
             [&](GpetList& list) { GpetAppendLastPDFXFixes(list, standard, set.GetFixes(set.RunsChecks())); });
  set.Append(visitors.lastFixes, [&](GpetList& list) { GpetAppendPDFXStreamFix(list, standard); });
  set.Append(visitors.finalFixes,
             [&](GpetList& list) { GpetAppendFinalPDFXFix(list, standard, set.GetFailureFlag(), set.GetKeyFlag()); });
  set.Append(visitors.finalChecks, [&](GpetList& list) { GpetAppendPDFXKeyCheck(list, standard); });
}

void GmtBuildPDFAChecks(GmtOldKeys& keys, GmtOldVisitors& visitors) {
  constexpr std::int32_t kItem = 40200, kFix = 40203, kLevel = 40202, kImages = 40213;
  const auto level = static_cast<GOPDFXSupport::PDFALevel>(keys.Long(kLevel));
  // Of the tags, which the levels "a" ask for, only their presence is tested.
  const bool testsAllRules = level != GOPDFXSupport::kPDFA1a && level != GOPDFXSupport::kPDFA2a;
  const StandardSet set(keys, kGpetPDFACompliancy, kItem, kFix, kImages);
  set.Append(visitors.checks,
             [&](GpetList& list) { GpetAppendPDFAChecks(list, level, set.GetFailureFlag(), set.AppliesFixes()); });
  if (!set.AppliesFixes()) return;
  // So a file for a level "a" gets no version key from these fixes, even when the checks run.
  // Unlike for PDF/X, the same fixes serve both stages.
  const GpetStandardFixes fixes = set.GetFixes(set.RunsChecks() && testsAllRules);
  set.Append(visitors.fixes, [&](GpetList& list) { GpetAppendPDFAFixes(list, level, fixes); });
  set.Append(visitors.lastFixes, [&](GpetList& list) { GpetAppendLastPDFAFixes(list, level, fixes); });
  set.Append(visitors.lastFixes, [&](GpetList& list) { GpetAppendPDFAStreamFix(list, level); });
  set.Append(visitors.finalFixes,
             [&](GpetList& list) { GpetAppendFinalPDFAFix(list, level, set.GetFailureFlag(), set.GetKeyFlag()); });
  set.Append(visitors.finalChecks, [&](GpetList& list) { GpetAppendPDFAKeyCheck(list, level); });
}
