/*
 * Turns four pairs of settings, a switch and a target box each, into one step that changes the
 * viewer preferences. The index ties everything together: changes_, boxes_, kPreferences and the
 * array given to the fix all use the order view area, view clip, print area, print clip. A change
 * of order in one of them would send a setting to the wrong preference.
 */
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "PDFObjectActions/fixes/standards/GOVChangeViewerPreferences.h"

namespace {

// Has viewers show and print the media box or the bleed box, where they are told to take another.
class GpetFixViewerPreferences final : public GpetFixItem<kGpetFixViewerPreferences> {
 public:
  GpetFixViewerPreferences() : GpetItem({.name = kName}) {}

 private:
  using Fix = GOVChangeViewerPreferences;
  // The values follow the order of the words in kBoxes, which all four choices share.
  enum Box : std::int32_t { kMediaBox, kBleedBox };
  static constexpr char kBoxes[] = "media bleed";

  // The size comes from the fix, so a further preference there needs an entry here, in boxes_, in
  // kPreferences and in the import.
  GpetBool changes_[Fix::kPreferenceCount] = {{this, 30016, "ChangeViewArea", true},
                                              {this, 30017, "ChangeViewClip", true},
                                              {this, 30018, "ChangePrintArea", true},
                                              {this, 30019, "ChangePrintClip", true}};
  GpetChoice<Box> boxes_[Fix::kPreferenceCount] = {{this, 30020, "ViewArea", kBoxes, kMediaBox},
                                                   {this, 30021, "ViewClip", kBoxes, kMediaBox},
                                                   {this, 30022, "PrintArea", kBoxes, kMediaBox},
                                                   {this, 30023, "PrintClip", kBoxes, kMediaBox}};

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    Fix::Boxes boxes;
    for (std::int32_t i = 0; i < Fix::kPreferenceCount; ++i) {
      // A switch that is off, or a box outside the enum, gives kKeep. With only ViewClip switched
      // off, PrintArea on bleed and the others on media, boxes becomes kMediaBox, kKeep,
      // kBleedBox, kMediaBox.
      boxes[i] = changes_[i] ? boxes_[i].Pick({Fix::kMediaBox, Fix::kBleedBox}, Fix::kKeep) : Fix::kKeep;
    }
    // If every entry is kKeep, the step would change nothing, so it is left out.
    if (std::ranges::count(boxes, Fix::kKeep) == Fix::kPreferenceCount) return;
    list.All();
    list.Fix<Fix>(boxes);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The four switch keys mark the fix as present and fill changes_. The box keys 37227 to 37230
    // just supply parameters.
    return ImportOldFix(old, {37223, 37224, 37225, 37226},
                        {{&changes_[0], 37223},
                         {&changes_[1], 37224},
                         {&changes_[2], 37225},
                         {&changes_[3], 37226},
                         {&boxes_[0], 37227},
                         {&boxes_[1], 37228},
                         {&boxes_[2], 37229},
                         {&boxes_[3], 37230}});
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Fix(kHeading);
    for (std::int32_t i = 0; i < Fix::kPreferenceCount; ++i) {
      lines.FixIf(changes_[i], kPreferences[i]);
      // The target follows the line that names its preference, and is left out if the switch is
      // off or the box unknown.
      if (const GText word = boxes_[i].Pick({kToMediaBox, kToBleedBox}); changes_[i] && word) lines.Fix(word);
    }
  }

  static inline const GText kName{204715, "Viewer preferences"};
  static inline const GText kHeading{493030, "Change non-PDF/X compliant viewer preferences to"};
  static inline const GText kPreferences[] = {
      {493031, "View Area"}, {493032, "View Clip"}, {493033, "Print Area"}, {493034, "Print Clip"}};
  static inline const GText kToMediaBox{493037, "Change to media box"};
  static inline const GText kToBleedBox{493038, "Change to bleed box"};
};

const GpetRegistration<GpetFixViewerPreferences> kRegisterFixViewerPreferences;

}  // namespace
