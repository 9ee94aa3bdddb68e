/*
 * Turns the chosen PDF/X variant and the fix switch into steps for each stage of a run. The checks
 * are added in any case; the stream, normal, frame, last and final fixes and the closing key check
 * need the switch. GetFixes gathers what the normal, frame and last fixes must know about the rest
 * of the profile. The failure flag goes to the checks and the final fix, and a shared bool links
 * that final fix with the earlier ones.
 */
#include <algorithm>

#include "MutatorLayer/itemcore/GpetPDFXVersion.h"
#include "MutatorLayer/standards/GpetPDFXChecks.h"
#include "MutatorLayer/standards/GpetPDFXFixes.h"

namespace {

// Reports where a document breaks the rules of a variant of PDF/X, and can make it conform.
class GpetPDFXCompliancy final : public GpetItem<kGpetPDFXCompliancy, GpetPDFStandardsProblemItem> {
 public:
  GpetPDFXCompliancy() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1028, .oldItem = 37000}) {}

  std::int32_t GetVariant() const override { return static_cast<std::int32_t>(*version_); }
  void CreateStreamFixes(GpetList& list) const override {
    if (fix_) GpetAppendPDFXStreamFix(list, version_.GetStandard());
  }

 private:
  GpetPDFXVersion version_{this, 30053, 39000};
  GpetBool fix_{this, 30001, "Fix", false, 37200};
  // The pointer stays the same for the life of the item, so a value written through it by one fix
  // stage can be read by a later one.
  const std::shared_ptr<bool> keyChanged_ = std::make_shared<bool>(false);

  // Whether pages get another size by their media or crop box.
  static bool ChangesSheets(const GmProfile& profile) {
    // Each pair is an item and the switch of its fix. An item that gains a fix which resizes the
    // media or crop box belongs in this table, or ChangesSheets won't notice it.
    constexpr GPair<std::int32_t, std::int32_t> kItemsAndFixes[] = {
        {36, 6018}, {kGpetPageSize, kGpetPageSizeFix}, {39, 6030}, {40, 6031}};
    const GOPage::PageBoxType box = GpetGetReferencePageBox(profile);
    // Both parts must hold. With the media box as reference and switch 6018 of item 36 on, the
    // result is true; with a reference other than the media or crop box it is false, whatever the
    // switches say.
    return (box == GOPage::kMediaBox || box == GOPage::kCropBox) &&
           std::ranges::any_of(kItemsAndFixes,
                               [&](const auto& each) { return GpetIsSwitchOn(profile, each.first, each.second); });
  }
  GpetStandardFixes GetFixes(const GmProfile& profile) const {
    const bool isTested = GpetItemLoggingFromState(GetState()).mode != GrWarningLevel::kIgnore;
    return {GetChosenFixes(profile), isTested, keyChanged_, ChangesSheets(profile)};
  }

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    GpetAppendPDFXChecks(list, version_.GetStandard(), GetFailureFlag(), fix_ && GpetGeneralFixesEnabled(profile));
  }
  void CreateFixes(const GmProfile& profile, GpetList& list) const override {
    if (fix_) GpetAppendPDFXFixes(list, version_.GetStandard(), GetFixes(profile));
  }
  void CreateFrameFixes(const GmProfile& profile, GpetList& list) const override {
    if (fix_) GpetAppendPDFXFrameFixes(list, version_.GetStandard(), GetFixes(profile));
  }
  void CreateLastFixes(const GmProfile& profile, GpetList& list) const override {
    if (fix_) GpetAppendLastPDFXFixes(list, version_.GetStandard(), GetFixes(profile));
  }
  void CreateFinalFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetAppendFinalPDFXFix(list, version_.GetStandard(), GetFailureFlag(), keyChanged_);
  }
  void CreateFinalChecks(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetAppendPDFXKeyCheck(list, version_.GetStandard());
  }

  void Describe(GpetItemDescription& lines) const override {
    // The range test relies on k1a2001 being the first and k4p the last variant in the enum. A
    // value outside it never reaches GetWord and is shown as kUnknownVariant.
    const GText version =
        version_ >= GpetPDFXVariant::k1a2001 && version_ <= GpetPDFXVariant::k4p ? version_.GetWord() : kUnknownVariant;
    lines.Check(kIsNot, version);
    if (!fix_) return;
    lines.Fix(kFixes, GLngMessage(kMakeConform).AddArgMessageNumber(version));
    DescribeFixItems(lines);
  }
  bool Matches(const GpetOther& other) const override { return version_.IsSameIn(other); }

  static inline const GText kName{204611, "PDF/X"};
  static inline const GText kDescription{203975, "PDF/X is made for the exchange of print jobs without questions."};
  static inline const GText kIsNot{204251, "Document does not conform to this variant:"};
  static inline const GText kFixes{204292, "Fixes for PDF/X"};
  static inline const GText kMakeConform{204257, "Make it conform to %1"};
};

const GpetRegistration<GpetPDFXCompliancy> kRegisterPDFXCompliancy;

}  // namespace
