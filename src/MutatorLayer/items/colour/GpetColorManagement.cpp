/*
 * Stores how colours are converted and hands these settings to the check and fix steps. There are
 * two sets of the same shape, one for all objects and one for images, and the second counts just
 * when images are treated separately. The values go through GetConversion and GetSettings on their
 * way to a run, and through GetEffective when two items are compared. That second path drops
 * settings without influence, such as targets that the sources replace.
 */
#include <algorithm>
#include <array>

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "colour/GCICCProfile.h"

namespace {

// The ICC profiles by which a run converts colours: one set of settings for all objects, and one for images that may
// differ from it. Every profile has this item, which does nothing by default.
class GpetColorManagement final : public GpetItem<kGpetColorManagement> {
 public:
  GpetColorManagement()
      : GpetItem({.name = kName,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .moreOldKeys = {9320, 9321, 9322, 9323, 9324, 9325, 9326, 9327, 9420, 9421, 9422, 9423, 9424, 9425,
                                  9426, 9427}}) {}

 private:
  // The order is fixed in four places: here, in kIntentWords, and in the two lists given to Pick.
  // A new intent must take the same place in each.
  enum Intent : std::int32_t { kOfObject, kRelative, kAbsolute, kSaturation, kPerceptual };
  enum Engine : std::int32_t { kFirstEngine = 1, kLastEngine = 3 };
  // Same order as the pairs in Set::profiles and the labels in DescribeProfiles.
  static constexpr std::int32_t kFamilies[] = {kGCGray, kGCRGB, kGCCMYK, kGCLab};
  static constexpr const char* kIntentWords = "ofObject relative absolute saturation perceptual";

  // The names of a set's parameters, in the order of Set.
  using Names = std::array<const char*, 13>;
  // Set takes these by position, so moving a name would attach a stored value to another
  // parameter. The profiles take places 2 to 9, source before target.
  static constexpr Names kMainNames = {
      "Convert",   "TargetsAsSources",     "SourceGray",          "TargetGray", "SourceRGB",
      "TargetRGB", "SourceCMYK",           "TargetCMYK",          "SourceLab",  "TargetLab",
      "Intent",    "OutputIntentAsSource", "OutputIntentAsTarget"};
  static constexpr Names kImageNames = {
      "ImageConvert",   "ImageTargetsAsSources",     "ImageSourceGray",          "ImageTargetGray", "ImageSourceRGB",
      "ImageTargetRGB", "ImageSourceCMYK",           "ImageTargetCMYK",          "ImageSourceLab",  "ImageTargetLab",
      "ImageIntent",    "ImageOutputIntentAsSource", "ImageOutputIntentAsTarget"};

  // Parameters of one set. Both sets use the same layout of tags, shifted by the offset, and each
  // tag is also the old key. In the main set with offset 0, profiles[5] is "TargetRGB" with tag
  // 9305.
  struct Set {
    Set(GpetProfileItem* item, std::int32_t offset, const Names& names)
        : convert(item, 9298 + offset, names[0], false, 9298 + offset),
          targetsAsSources(item, 9299 + offset, names[1], false, 9299 + offset),
          profiles{{item, 9300 + offset, names[2], 9300 + offset}, {item, 9301 + offset, names[3], 9301 + offset},
                   {item, 9302 + offset, names[4], 9302 + offset}, {item, 9303 + offset, names[5], 9303 + offset},
                   {item, 9304 + offset, names[6], 9304 + offset}, {item, 9305 + offset, names[7], 9305 + offset},
                   {item, 9306 + offset, names[8], 9306 + offset}, {item, 9307 + offset, names[9], 9307 + offset}},
          intent(item, 9310 + offset, names[10], kIntentWords, kOfObject, 9310 + offset),
          outputIntentAsSource(item, 9312 + offset, names[11], false, 9312 + offset),
          outputIntentAsTarget(item, 9313 + offset, names[12], false, 9313 + offset) {}

    GpetBool convert, targetsAsSources;
    GpetICC profiles[8];  // a source and a target for each family
    GpetChoice<Intent> intent;
    GpetBool outputIntentAsSource, outputIntentAsTarget;
  };

  // On by default, so the set for images has no effect until this is switched off.
  GpetBool imagesAsOthers_{this, 9295, "ImagesAsOthers", true, 9295};
  Set main_{this, 0, kMainNames};
  // Its offset must keep its tags clear of those of the main set and of the single parameters
  // around it.
  Set images_{this, GpetColorTags::kForImages, kImageNames};
  GpetLong engine_{this, 9311, "Engine", kFirstEngine, 9311};
  GpetLong imageEngine_{this, 9411, "ImageEngine", kFirstEngine, 9411};  // only stored and compared
  GpetBool blackPoint_{this, 9414, "BlackPointCompensation", false, 9414};

  // Tells whether an item converts anything. The switch of the image set counts just when that
  // item treats images separately. Taking the item as an argument lets Matches ask the same of
  // both sides.
  bool Converts(const GpetProfileItem& item) const {
    return main_.convert.Of(item) || (!imagesAsOthers_.Of(item) && images_.convert.Of(item));
  }

  // Turns the stored parameters into the plain values that the steps use. kOfObject and any
  // unknown intent both become kGONoIntent.
  static GpetColorConversion GetConversion(const Set& set) {
    GpetColorConversion conversion{
        set.convert,
        set.targetsAsSources,
        set.outputIntentAsSource,
        set.outputIntentAsTarget,
        set.intent.Pick({kGONoIntent, kGORelativeColorimetric, kGOAbsoluteColorimetric, kGOSaturation, kGOPerceptual},
                        kGONoIntent),
        {}};
    // Profiles keep their places, so sources stay at even and targets at odd positions.
    for (std::int32_t i = 0; i < std::ssize(set.profiles); ++i) conversion.profiles[i] = *set.profiles[i];
    return conversion;
  }
  GpetColorManagementSettings GetSettings() const {
    // Both sets are passed even if images are treated alike; the flag beside them tells which one
    // holds for images. engine_ is the one engine passed, for both.
    return {GetConversion(main_), GetConversion(images_), imagesAsOthers_, blackPoint_, engine_};
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The level is fixed at caution here and not derived from the state of the item.
    GpetList warnings = list.With({GrWarningLevel::kCaution});
    GetSettings().AppendCheck(warnings);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override { GetSettings().AppendFix(list); }

  Imported ImportOldKeys(GmProfile& old) override {
    // Reading has to come first; once the old keys are removed there is nothing left to import.
    ImportOldParameters(old);
    RemoveOldKeys(old);
    return kImported;
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(imagesAsOthers_ ? kAllSame : kImagesDiffer);
    // The heading says "All objects" or "All other objects", depending on whether a second set
    // follows for images.
    DescribeSet(main_, imagesAsOthers_ ? kForAll : kForOthers, lines);
    if (!imagesAsOthers_) DescribeSet(images_, kForImages, lines);
    lines.Check(kEngine);
    // Values other than 1 and 3 are shown as engine 2.
    lines.Check(engine_ == 1 ? kEngine1 : engine_ == kLastEngine ? kEngine3 : kEngine2);
    // Black point compensation is mentioned for engines 2 and 3 alone; with engine 1 the line is
    // left out even if the switch is on.
    lines.CheckIf(blackPoint_ && (engine_ == 2 || engine_ == kLastEngine), kBlackPoint);
  }

  static void DescribeSet(const Set& set, const GText& heading, GpetItemDescription& lines) {
    lines.Check(heading);
    // The heading stays without further lines, which shows that this group is not converted.
    if (!set.convert) return;
    lines.Check(kConvert, kSources);
    DescribeProfiles(set, 0, set.outputIntentAsSource, lines);
    // When the targets serve as sources too, the one list above names them, and a second would
    // repeat it or show unused values.
    if (!set.targetsAsSources) {
      lines.Check(kTo, kTargets);
      DescribeProfiles(set, 1, set.outputIntentAsTarget, lines);
    }
    lines.Check(kIntent,
                set.intent.Pick({kOfObjectWord, kRelativeWord, kAbsoluteWord, kSaturationWord, kPerceptualWord},
                                kPerceptualWord));
  }

  // Lists one half of the profiles: first is 0 for the sources and 1 for the targets. For CMYK, i
  // is 2, which gives place 4 or 5.
  static void DescribeProfiles(const Set& set, std::int32_t first, bool outputIntentFirst, GpetItemDescription& lines) {
    const GText labels[] = {kGray, kRGB, kCMYK, kLab};
    for (std::int32_t i = 0; i < std::ssize(kFamilies); ++i) {
      const GString name = set.profiles[2 * i + first].GetProfileName();
      // Families without a profile are left out, so the list may be empty.
      if (!name.IsEmpty()) lines.Check(labels[i], name);
    }
    lines.CheckIf(outputIntentFirst, kOutputIntentFirst);
  }

  // What counts of a set in an item.
  struct Effective {
    bool convert, outputIntentAsSource, outputIntentAsTarget;
    Intent intent;
    std::int32_t engine;
    std::array<GString, 8> profiles;
    // Compares member by member, so a field added to this struct counts in Matches at once.
    bool operator==(const Effective&) const = default;
  };
  // Reads a set from any item: the parameters of this object serve as keys, and Of(item) fetches
  // that item's value.
  static Effective GetEffective(const GpetProfileItem& item, const Set& set, const GpetLong& engine) {
    const bool same = set.targetsAsSources.Of(item);
    Effective effective = {set.convert.Of(item),
                           set.outputIntentAsSource.Of(item),
                           (same ? set.outputIntentAsSource : set.outputIntentAsTarget).Of(item),
                           set.intent.Of(item),
                           engine.Of(item),
                           {}};
    for (std::int32_t i = 0; i < std::ssize(set.profiles); ++i) {
      // With shared profiles, i - i % 2 leads each target back to its source: 5 becomes 4, while 4
      // stays. Items that differ just in unused targets therefore come out equal.
      effective.profiles[i] = item.IdentifyICCProfile(set.profiles[same ? i - i % 2 : i].GetTag());
    }
    return effective;
  }

  // Checks judge what colors become. None covers another: without profiles some need more ink, others less.
  bool Matches(const GpetOther& other) const override {
    if (Converts(*this) != Converts(other)) return false;
    // Neither item converts, so differences in their profiles, intents or engines have no effect.
    if (!Converts(*this)) return true;
    // Both sets passed in are members of this object; theirs merely names the one to read from the
    // other item.
    const auto isSame = [&](const Set& set, const GpetLong& engine, const Set& theirs, const GpetLong& theirEngine) {
      return GetEffective(*this, set, engine) == GetEffective(other, theirs, theirEngine);
    };
    const bool theirsAsOthers = imagesAsOthers_.Of(other);
    return SameParameters(other, blackPoint_) && isSame(main_, engine_, main_, engine_) &&
           isSame(imagesAsOthers_ ? main_ : images_, imagesAsOthers_ ? engine_ : imageEngine_,
                  theirsAsOthers ? main_ : images_, theirsAsOthers ? engine_ : imageEngine_);
  }

  static inline const GText kName{205002, "Color management"};
  static inline const GText kAllSame{11010076, "All objects are treated alike"};
  static inline const GText kImagesDiffer{11010077, "Images are treated by themselves"};
  static inline const GText kForAll{11010080, "All objects"};
  static inline const GText kForImages{11010081, "Images"};
  static inline const GText kForOthers{11010082, "All other objects"};
  static inline const GText kConvert{11010060, "Convert colors"};
  static inline const GText kSources{11010064, "from the source profiles"};
  static inline const GText kTo{11010065, "to"};
  static inline const GText kTargets{11010075, "the target profiles"};
  static inline const GText kGray{11010066, "Gray"};
  static inline const GText kRGB{11010067, "RGB"};
  static inline const GText kCMYK{11010068, "CMYK"};
  static inline const GText kLab{11010069, "Lab"};
  static inline const GText kOutputIntentFirst{11010130, "The profile of the output intent comes first"};
  static inline const GText kIntent{11010090, "Rendering intent"};
  static inline const GText kOfObjectWord{11010092, "that of each object"};
  static inline const GText kRelativeWord{11010093, "relative colorimetric"};
  static inline const GText kAbsoluteWord{11010094, "absolute colorimetric"};
  static inline const GText kSaturationWord{11010095, "saturation"};
  static inline const GText kPerceptualWord{11010096, "perceptual"};
  static inline const GText kEngine{11010120, "Color engine"};
  static inline const GText kEngine1{11010111, "1"};
  static inline const GText kEngine2{11010112, "2"};
  static inline const GText kEngine3{11010113, "3"};
  static inline const GText kBlackPoint{11010132, "Use black point compensation"};
};

// Stands after the class because initialisation runs down the file: the static texts above exist
// by the time this object is built.
const GpetRegistration<GpetColorManagement> kRegisterColorManagement;

}  // namespace
