/*
 * Checks a document's history against the chosen settings and reports each mismatch as a finding.
 * The state and profile come from the preflight data, the validity of the sessions from the
 * certify workflow. The settings are stored as one word of bits and a copy of the profile, which
 * Write packs and Read takes apart, so the two have to agree on the layout. Entries in an older
 * form have their problem bits turned into texts.
 */
#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Reports a document whose history is not the wanted one: it has none, it is held to another profile, it was not
// preflighted, or somebody changed it outside.
class GvpCheckDocVeltrace final : public GOVClass<GvpCheckDocVeltrace, GOVDefaultCheck> {
 public:
  static constexpr std::int32_t kID = 2105;

  GvpCheckDocVeltrace()
      : GOVClass({.id = kID,
                  .name = kName,
                  .description = kName,
                  .certify = GOVCertify::kVeltracePDF,
                  .kinds = GOVKinds::kDocument,
                  .barrier = GOVBarrier::kShares,
                  .version = 3}) {
    Ready();
  }

  void CheckDocument(GODocument& document) override {
    const GADoc& doc = document.GetGADocRef();
    GvpPreflightData& data = GvpPreflightData::Get(doc);
    const GvpPreflightState state = data.GetPreflightState();
    // Without a history, the other checks have nothing to look at, so this finding stands alone.
    if (state == GvpPreflightState::kNoHistory) {
      Finding(kNoHistory);
      return;
    }
    if (Has(kCheckProfile) && !IsHeldToProfile(data.GetProfile())) Finding(kOtherProfile);
    if (Has(kCheckPreflight)) {
      const bool isClean = state == GvpPreflightState::kWarnings || state == GvpPreflightState::kSuccess;
      // At most one of the two findings is made. For a preflight that ended with errors,
      // kAnyResult accepts the document, and without it kNotWithoutErrors is reported. Warnings
      // pass either way.
      if (Has(kAnyResult) && !isClean && state != GvpPreflightState::kErrors) Finding(kNotPreflighted);
      if (!Has(kAnyResult) && !isClean) Finding(kNotWithoutErrors);
    }
    if (historyOn_) CheckSessions(doc);
  }

 protected:
  void Fields(GOVFields& f) override {
    f.Bit("ProfileCheckOn", flags_, kCheckProfile);
    f.Bit("PreflightCheckOn", flags_, kCheckPreflight);
    f.Bit("PreflightSelected", flags_, kAnyResult);
    f("SavedProfile", profile_);
    f.Bit("HasOldProfile", flags_, kHasProfile);
    f("HistoryTallyviewOn", historyOn_);
    f("HistoryStatusIndex", sessions_);
    // Tells the fields which version of the stored form the settings need: 2 for a profile with a
    // major version above 1, and 3 for the history check. The answer for 3 decides whether Write
    // may store the history bits.
    f.Since(2, profile_ && profile_->GetMajorVersion() > 1);
    const bool hasHistory = f.Since(3, historyOn_);
    if (f.IsWriting()) Write(f.GetTarget(), hasHistory);
    if (f.IsReading()) Read(f.GetSource());
  }
  void InterpretEntry(GOVOldEntry& entry) override {
    constexpr std::int32_t kProblems = 17;
    const std::int32_t problems = entry.GetInteger(kProblems, 0);
    for (std::size_t i = 0; i < std::size(kOldTexts); ++i) {
      // Each bit stands for the text at its position: a value of 5 has bits 0 and 2 set and gives
      // the first and the third text.
      if (problems >> i & 1) entry.Put(kOldTexts[i].ToString());
    }
  }

 private:
  // As they are stored; the switch and the choice of the history follow.
  enum Flag : std::int32_t { kHasProfile = 1, kCheckProfile = 2, kCheckPreflight = 4, kAnyResult = 8 };
  // Bits 0 to 3 hold the flags, bit 4 the history switch and bits 5 to 7 the choice of sessions.
  // Both checks with the last session chosen give 2 + 4 + 16 + 32 = 54, and 55 with a profile.
  static constexpr std::int32_t kFlags = 15, kHistoryOn = 16, kSessionsShift = 5, kSessionsMask = 7;
  enum Tag : std::int32_t { kFlagsTag = 1, kProfileTag = 2 };
  enum Sessions : std::int32_t { kAllSessions, kLastSession };

  bool Has(Flag flag) const { return (flags_ & flag) != 0; }

  bool IsHeldToProfile(const std::shared_ptr<GmProfile>& actual) const {
    // No profile on either side counts as a match; a profile on just one side does not.
    if (!actual || !profile_) return !actual && !profile_;
    return GpetCompareProfiles(*actual, *profile_).same;
  }

  // The last session is the one in progress.
  void CheckSessions(const GADoc& doc) {
    GvwCertifyWorkflowInterface& workflow = *GvwCertifyWorkflowInterface::Instance();
    const std::int32_t count = workflow.GetSessionCount(doc);
    const auto isCorrupt = [&](std::int32_t index) {
      return workflow.GetSessionStatus(doc, index) == GvwSessionState::kCorrupt;
    };
    // The last saved session is the one before the session in progress: of three, index 1. With a
    // count of 1 nothing has been saved yet, and nothing is reported.
    if (sessions_ == kLastSession && count > 1 && isCorrupt(count - 2)) Finding(kLastNotValid);
    if (sessions_ != kAllSessions) return;
    // One corrupt session settles the matter, so the loop stops there and the finding is made
    // once.
    for (std::int32_t i = 0; i < count; ++i) {
      if (!isCorrupt(i)) continue;
      Finding(kNotAllValid);
      return;
    }
  }

  void Write(GSettingsStore& store, bool hasHistory) const {
    // The profile bit is taken out here and set again below only if the copy succeeds, so that the
    // bit and the stored object agree.
    std::int32_t word = flags_ & ~kHasProfile;
    // If the history bits are not written, Read later finds the check switched off and the choice
    // at kAllSessions.
    if (hasHistory && historyOn_) word |= kHistoryOn | (sessions_ & kSessionsMask) << kSessionsShift;
    GAObject stored = GANull();
    if (profile_) {
      // The profile is copied into the store's own document, because its dictionary is going to be
      // stored there.
      GmProfile copy(store.GetDoc());
      if (copy.CopyFrom(*profile_)) stored = copy.GetDictionary(), word |= kHasProfile;
    }
    store.SetLong(kFlagsTag, word);
    store.PutObject(kProfileTag, stored);
  }
  void Read(const GSettingsStore& store) {
    // Starts at 0, so that without a stored word all checks are off instead of at their defaults.
    std::int32_t word = 0;
    store.GetLong(kFlagsTag, word);
    flags_ = word & kFlags;
    historyOn_ = (word & kHistoryOn) != 0;
    sessions_ = word >> kSessionsShift & kSessionsMask;
    profile_ = nullptr;
    GAObject stored;
    // The bit, the object and its type all have to fit; otherwise the profile stays null, which
    // IsHeldToProfile treats as no profile wanted.
    if (Has(kHasProfile) && store.GetObject(kProfileTag, stored) && stored.Is(kGADict)) {
      profile_ = GmShareCopy(GmProfile(GADict::FromObject(stored)));
    }
  }

  static inline const GText kName{472650, "Check Veltrace PDF state"};
  static inline const GText kNoHistory{4309474, "Document is not Veltrace"};
  static inline const GText kOtherProfile{4309475, "Document is Veltrace with a different Preflight Profile"};
  static inline const GText kNotPreflighted{4309476, "Veltrace PDF document is not preflighted"};
  static inline const GText kNotWithoutErrors{4309477, "Veltrace PDF document is not preflighted without errors"};
  static inline const GText kNotAllValid{4309700, "Not all the saved Veltrace sessions are valid"};
  static inline const GText kLastNotValid{4309701, "Last saved Veltrace session is not valid"};
  static inline const GText kOldTexts[] = {
      {472661, "It is not possible to check the Veltrace PDF state in Lumarin Pro"},
      {472662, "The document is not Veltrace"},
      {472663, "The document is Veltrace with a different Preflight Profile"},
      {472664, "The Veltrace PDF document is not preflighted"},
      {472665, "The Veltrace PDF document is not preflighted without errors"}};

  // By default the profile is compared and a preflight without errors is asked for, as kAnyResult
  // is not set. As long as no profile is chosen, a document that has one gets kOtherProfile.
  std::int32_t flags_ = kCheckProfile | kCheckPreflight;
  std::shared_ptr<GmProfile> profile_;
  bool historyOn_ = false;
  std::int32_t sessions_ = kAllSessions;
};

const GOVRegistration<GvpCheckDocVeltrace> kRegisterCheckDocVeltrace;

}  // namespace
