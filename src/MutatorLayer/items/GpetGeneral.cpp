/*
 * Holds the settings that apply to a whole profile and turns the gather switches into requests for
 * information in the report. The other settings add nothing to the list here; they are stored,
 * described and compared. Old profiles are read through ImportOldKeys, where two settings need
 * their meaning reversed. When two profiles are compared, only the permission to sign off and the
 * page box are looked at by name, and the box only under certain conditions.
 */
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// The settings of a profile as a whole: whether it fixes, what it gathers for the report, and by which box it measures
// pages.
class GpetGeneral final : public GpetItem<kGpetGeneral> {
 public:
  // The two additional keys are named here because fixes_ and signOff_ are declared without an old
  // key: their old values have the opposite sense and cannot be taken over directly.
  GpetGeneral() : GpetItem({.name = kName, .checks = GpetScope::kAll, .moreOldKeys = {kOldNoFixes, kOldNoSignOff}}) {}

 private:
  enum InformID : std::int32_t {
    kFontsID = 1209,
    kColorsID = 1207,
    kImagesID = 1210,
    kOPIID = 1212,
    kPageBoxesID = 4331,
    kOutputIntentID = 4333,
    kInksID = 4803,
  };
  static constexpr std::int32_t kOldNoFixes = 2000, kOldNoSignOff = 38100;

  GpetBool fixes_{this, kGpetApplyFixes, "ApplyFixes", true};
  GpetBool signOff_{this, kGpetAllowSignOff, "AllowSignOff", true};
  GpetBool reportFixes_{this, kGpetReportFixes, "ReportFixes", true, 2001};
  GpetBool fonts_{this, 2002, "GatherFonts", true, 2002};
  GpetBool images_{this, 2003, "GatherImages", true, 2003};
  GpetBool colors_{this, 2004, "GatherColors", true, 2004};
  GpetBool opi_{this, 2005, "GatherOPI", true, 2005};
  GpetBool pageBoxes_{this, 2008, "GatherPageBoxes", true, 38010};
  GpetBool outputIntent_{this, 2009, "GatherOutputIntent", true, 38011};
  // Off by default, unlike the other gather switches, so a profile that says nothing about inks
  // does not gather them.
  GpetBool inks_{this, 2017, "GatherInks", false, kNoOldKey, 2};
  // Kept for editors; nothing here acts on them.
  GpetBool editorFlags_[8] = {{this, 2012, "EditorFlag1", true},         {this, 2013, "EditorFlag2", false},
                              {this, 2014, "EditorFlag3", true},         {this, 2015, "EditorFlag4", true},
                              {this, 2016, "EditorFlag5", true},         {this, 2006, "EditorFlag6", false, 38000},
                              {this, 2007, "EditorFlag7", false, 38001}, {this, 2011, "EditorFlag8", false, 38101}};
  GpetPageBox box_{this, kGpetReferenceBox, "PageBox", GpetBox::kTrim, 7000};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    if (fonts_) list.Inform(kFontsID);
    if (colors_) list.Inform(kColorsID);
    if (images_) list.Inform(kImagesID);
    if (opi_) list.Inform(kOPIID);
    if (pageBoxes_) list.Inform(kPageBoxesID);
    if (outputIntent_) list.Inform(kOutputIntentID);
    if (inks_) list.Inform(kInksID);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The old key forbids what the new switch allows: a text of "1" turns fixes_ off and any other
    // text turns it on. When there is no such key, the switch keeps its value. The next line does
    // the same for signOff_.
    if (GString text; old.GetOldKeyText(kOldNoFixes, text)) fixes_.Set(text != GString("1"));
    if (GString text; old.GetOldKeyText(kOldNoSignOff, text)) signOff_.Set(text != GString("1"));
    ImportOldParameters(old);
    // Has to come last, since the steps above still read the old keys.
    RemoveOldKeys(old);
    return kImported;
  }

  void Describe(GpetItemDescription& lines) const override {
    // The heading appears as soon as one of the lines below it does, so it never stands alone. The
    // heading for the gathered information follows the same rule.
    lines.CheckIf(fixes_ || reportFixes_ || signOff_, kProblemHandling);
    lines.CheckIf(fixes_, kApplyFixes);
    lines.CheckIf(signOff_, kAllowSignOff);
    lines.CheckIf(reportFixes_, kReportFixes);
    if (fonts_ || images_ || colors_ || opi_ || pageBoxes_ || outputIntent_ || inks_) lines.Check(kReport, kGather);
    lines.CheckIf(fonts_, kFonts);
    lines.CheckIf(images_, kImages);
    lines.CheckIf(colors_, kGpetColorsLine);
    lines.CheckIf(opi_, kOPI);
    lines.CheckIf(pageBoxes_, kPageBoxes);
    lines.CheckIf(outputIntent_, kOutputIntent);
    lines.CheckIf(inks_, kInks);
  }

  // The box counts only where items of pages run.
  bool Matches(const GpetOther& other) const override {
    // Equal settings for signing off are needed in any case. If pages are on in both profiles or
    // off in both, IsMatchedBy decides. If they are on in just one, the items stored for pages in
    // that profile are looked at: with none there, no item measures by the box and the two match.
    const bool own = other.ownProfile.IsCategoryOn(kGmPages), theirs = other.profile.IsCategoryOn(kGmPages);
    if (!signOff_.IsSameIn(other)) return false;
    if (own == theirs) return IsMatchedBy(other);
    return GpetGetStoredItems(own ? other.ownProfile : other.profile, kGmPages).empty();
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    if (!CoversExemptions(other, signOff_)) return false;
    // The box is compared only when pages are on in both profiles. With pages on in one alone this
    // returns true without looking for stored items, which is less strict than Matches.
    return !other.ownProfile.IsCategoryOn(kGmPages) || !other.profile.IsCategoryOn(kGmPages) || box_.IsSameIn(other);
  }

  static inline const GText kName{200100, "General"};
  static inline const GText kProblemHandling{200134, "Problem handling"};
  static inline const GText kApplyFixes{200138, "Apply fixes"};
  static inline const GText kAllowSignOff{200139, "Allow signing off"};
  static inline const GText kReportFixes{200123, "Report the fixes that were applied"};
  static inline const GText kReport{200135, "Report"};
  static inline const GText kGather{200136, "Gather information on"};
  static inline const GText kFonts{200125, "Fonts"};
  static inline const GText kImages{200126, "Images"};
  static inline const GText kOPI{200128, "OPI"};
  static inline const GText kPageBoxes{200129, "Page boxes"};
  static inline const GText kOutputIntent{200130, "Output intent"};
  static inline const GText kInks{200148, "Inks"};
};

// The class has no name outside this file and nothing else here uses it, so this object must stay
// although no code refers to it.
const GpetRegistration<GpetGeneral> kRegisterGeneral;

}  // namespace
