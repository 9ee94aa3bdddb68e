/*
 * Turns the numbered settings of a version 1 profile into checks and fixes, all appended to one
 * list of visitors in the order in which they run. The value of a switch decides what comes of it:
 * CheckIf answers to 2 and 3, FixIf to 4 and 5, so a key passed to both gives one block at most.
 * Settings that know a fix alone are tested by hand and take 2 as "fix and report". Limits and
 * choices are read from keys of their own, often the one after the switch. The converters share
 * nothing but the two references, so they depend on each other just by the order in ConvertAll.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/itemcore/GpetRenderingSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldKeys.h"
#include "MutatorLayer/old/GmtStandardsSets.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckCMYKInkCoverage.h"
#include "PDFObjectActions/checks/document/GOVCheckDocDataFormat.h"
#include "PDFObjectActions/checks/document/GOVCheckDocPermissions.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontComplSubset.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"
#include "PDFObjectActions/checks/geometry/GOVCheckTransformed.h"
#include "PDFObjectActions/checks/geometry/GOVCheckXYScalingDifference.h"
#include "PDFObjectActions/checks/images/GOVCheckImageResolution.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/checks/metadata/GOVCheckInfoString.h"
#include "PDFObjectActions/checks/pages/GOVCheckDiffPageBoxes.h"
#include "PDFObjectActions/checks/pages/GOVCheckEmptyPages.h"
#include "PDFObjectActions/checks/pages/GOVCheckNumPages.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageBox.h"
#include "PDFObjectActions/checks/pages/GOVCheckPagesSameSize.h"
#include "PDFObjectActions/checks/paths/GOVCheckPathLength.h"
#include "PDFObjectActions/checks/rendering/GOVCheckBlackGeneration.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftone.h"
#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"
#include "PDFObjectActions/checks/rendering/GOVCheckUnderColorRemoval.h"
#include "PDFObjectActions/checks/spots/GOVCheckNumSpotColors.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFVersion.h"
#include "PDFObjectActions/checks/text/GOVCheckTextPointSize.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeSubstituteFont.h"
#include "PDFObjectActions/fixes/fonts/GOVUnEmbedFont.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOptOnAllSeps.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveBG.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveTR.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveUCR.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderingIntent.h"
#include "PDFObjectActions/fixes/spots/GOVChangeSpotColor.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/pages/GOVRemoveEmptyPages.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectNumOfColorPlates.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"

namespace {

// The values of a switch. The first two stand for a check, the next two for a fix; a switch for which there is no check
// uses the first two for the fix.
enum OldSwitch : std::int32_t { kSwitchedOff = 1, kWarns = 2, kFails = 3, kFixesAndReports = 4, kFixes = 5 };

// Appends what each setting stands for, in the order in which it runs: fixes see what the checks before them saw.
class Version1Profile {
 public:
  Version1Profile(GmtOldKeys& keys, GpetScopedVisitors& visitors) : keys_(keys), visitors_(visitors) {}

  // The order of these calls is the order of the blocks. Moving one changes what later visitors
  // meet: fonts, for instance, are substituted before the visitors for embedding come.
  void ConvertAll() {
    ConvertDocument();
    ConvertPages();
    ConvertFontNames();
    ConvertEmbedding();
    ConvertFontTypes();
    ConvertText();
    ConvertColors();
    ConvertRendering();
    ConvertImages();
    ConvertOtherObjects();
  }

 private:
  std::int32_t Long(std::int32_t key) const { return keys_.Long(key); }
  GSize ReadSize(std::int32_t key) const { return GmtGetOldKeySize(keys_.GetProfile(), key); }
  // Old profiles store a width and a height, so the rectangle starts at the origin: 595 by 842
  // becomes {0, 0, 595, 842}.
  GRect ReadRect(std::int32_t key) const {
    const GSize size = ReadSize(key);
    return GRect{0, 0, size.width, size.height};
  }

  // Runs `fill` at once on a list of its own and moves the result over as one block, so lambdas
  // may capture locals by reference. Selectors put into the list therefore stay with the visitors
  // of the same call. Callers that add fixes alone pass {} for `checks`.
  template <class Fill>
  void Append(GpetScope scope, GpetLogging checks, bool logsFixes, Fill fill) {
    GOVisitorList own;
    GpetList list(own, checks, logsFixes);
    fill(list);
    visitors_.Append(scope, std::move(own));
  }
  template <class Fill>
  void CheckIf(std::int32_t key, GpetScope scope, Fill fill) {
    // 3 enforces and 2 cautions. Anything else appends nothing, be it 1, a fix value or a number
    // outside the enum.
    const std::int32_t state = Long(key);
    if (state != kWarns && state != kFails) return;
    Append(scope, {state == kFails ? GrWarningLevel::kEnforce : GrWarningLevel::kCaution}, false, fill);
  }
  template <class Fill>
  void FixIf(std::int32_t key, GpetScope scope, Fill fill) {
    // 4 logs what was fixed, 5 fixes in silence; other values append nothing.
    const std::int32_t state = Long(key);
    if (state == kFixesAndReports || state == kFixes) Append(scope, {}, state == kFixesAndReports, fill);
  }
  // The arguments are evaluated by the caller even when the switch is off, so reading them must do
  // no harm for a profile without the setting. They are used before this returns, which makes the
  // references sound for temporaries.
  template <class Visitor, class... Arguments>
  void Check(std::int32_t key, GpetScope scope, const Arguments&... arguments) {
    CheckIf(key, scope, [&](GpetList& list) { list.Check<Visitor>(arguments...); });
  }
  template <class Visitor, class... Arguments>
  void Fix(std::int32_t key, GpetScope scope, const Arguments&... arguments) {
    // Like Check, but for the two fix values, so a line with Check and one with Fix can follow
    // each other on the same key.
    FixIf(key, scope, [&](GpetList& list) { list.Fix<Visitor>(arguments...); });
  }

  void ConvertDocument() {
    using Permission = GOVSelectByDocPermissions::Permission;
    using Flags = GOVSelectDocumentFlags;
    constexpr std::int32_t kVersion = 11001, kFormat = 11004, kAllowed = 1;
    const auto version = static_cast<GOVSelectByPDFVersion::Version>(Long(kVersion));
    // A version outside this range gives no check at all, whatever the switch at 11000 says.
    if (version >= GOVSelectByPDFVersion::kAcrobat21 && version <= GOVSelectByPDFVersion::kAcrobat4) {
      Check<GOVCheckPDFVersion>(11000, GpetScope::kAll, version, GComparatorBase::LessOrEqual);
    }
    Check<GOVCheckModernCompression>(11002, GpetScope::kAll);
    const auto format = static_cast<GOVCheckDocDataFormat::Format>(Long(kFormat));
    // Formats other than 1 and 2 are passed over in the same way.
    if (Long(kFormat) == 1 || Long(kFormat) == 2) Check<GOVCheckDocDataFormat>(11003, GpetScope::kAll, format);
    Check<GOVCheckDocumentFlags>(11005, GpetScope::kAll, Flags::kFastWebView);
    Check<GOVCheckDocumentFlags>(11006, GpetScope::kAll, Flags::kNeedsRepair);
    Check<GOVCheckInfoString>(11007, GpetScope::kAll, GOVCheckInfoString::kPDFWriter, GOVMetadataSource::kProducerIndex,
                              GString("Acrobat PDFWriter"), /*matchCase=*/false);
    // Each switch is followed by the state it asks for. With 11008 at 3 and 11009 at 1 the check
    // for printing is enforced and gets true; any value of 11009 but 1 gives false.
    for (const auto& [key, permission] :
         {std::pair(11008, Permission::kPrint), std::pair(11010, Permission::kEdit),
          std::pair(11012, Permission::kCopy), std::pair(11014, Permission::kAnnotate)}) {
      Check<GOVCheckDocPermissions>(key, GpetScope::kAll, permission, Long(key + 1) == kAllowed);
    }
  }

  void ConvertPages() {
    using Pages = GOVCheckNumPages;
    constexpr std::int32_t kSameSize = 12004, kPageCount = 12003, kComparison = 12002;
    constexpr double kTolerance = 5;
    Check<GOVCheckEmptyPages>(12000, GpetScope::kAll);
    // Shares its key with the check above: 2 or 3 reports empty pages, 4 or 5 removes them.
    Fix<GOVRemoveEmptyPages>(12000, GpetScope::kAll);
    // The profile says what is reported, the check is told what is wanted.
    const auto wanted = Long(kComparison) == 1 ? Pages::kLess : Long(kComparison) == 2 ? Pages::kEqual : Pages::kMore;
    // With 12002 at 1 and 12003 at 8 the check gets kLess and 8. A comparison that is neither 1
    // nor 2 counts as kMore.
    Check<Pages>(12001, GpetScope::kAll, wanted, Long(kPageCount));
    Check<GOVCheckPagesSameSize>(kSameSize, GpetScope::kAll);
    // The media box settings depend on the check for equal sizes. With 12004 at 1 both 12005 and
    // the new size at 12007 are left out, even when they are switched on.
    if (Long(kSameSize) == kWarns || Long(kSameSize) == kFails) {
      Check<GOVCheckPageBox>(12005, GpetScope::kAll, GOPage::kMediaBox, ReadRect(12006), true, kTolerance);
      ConvertNewMediaBox();
    }
    Check<GOVCheckPageBox>(12011, GpetScope::kAll, GOPage::kTrimBox, ReadRect(12012), true, kTolerance);
    Check<GOVCheckDiffPageBoxes>(12013, GpetScope::kAll, GOPage::kBleedBox, GOPage::kTrimBox, ReadSize(12014));
    Check<GOVCheckPS>(12010, GpetScope::kAll);
    // Removing needs a block with scope kOwn, unlike the check, so this can't be written with Fix.
    FixIf(12010, GpetScope::kOwn, [&](GpetList& list) { GpetRemovePostScript(list); });
  }

  // There is no check for this setting, so its switch uses the first two values: 1 is off and 2
  // fixes and reports. Higher values fix in silence.
  void ConvertNewMediaBox() {
    using Place = GOVChangeTransformPage;
    constexpr std::int32_t kSwitch = 12007, kSize = 12008, kPlacing = 12009;
    constexpr double kPrecision = 0.1;
    const GSize size = ReadSize(kSize);
    // Written as negated comparisons so that a width or height that is not a number is turned away
    // along with zero and negative ones.
    if (Long(kSwitch) == kSwitchedOff || !(size.width > 0) || !(size.height > 0)) return;
    // A switch below 1 gets past the test above but takes no placing from the profile.
    const std::int32_t placing = Long(kSwitch) > kSwitchedOff ? Long(kPlacing) : Place::kNothing;
    const bool isPlaced = placing >= Place::kCentre && placing <= Place::kShrinkToFit;
    // The trim box stays with the content.
    Append(GpetScope::kAll, {}, Long(kSwitch) == kWarns, [&](GpetList& list) {
      // The cast is reached just for a placing between kCentre and kShrinkToFit. Anything else
      // moves the content to the lower left.
      GpetPageSizeRule{GOPage::kMediaBox, size.width, size.height, kPrecision}.AppendFix(
          list, isPlaced ? static_cast<Place::Operation>(placing) : Place::kToLowerLeft);
    });
  }

  void ConvertFontNames() {
    constexpr std::int32_t kSwitch = 13000, kFirstName = 200000;
    const GmProfile& profile = keys_.GetProfile();
    GOVChangeSubstituteFont::RemapTable table;
    // Names come in pairs, the key of the table at an even number and its value right after:
    // 200000 with 200001, then 200002 with 200003. The first missing even key ends the table, so
    // pairs behind a gap are not read.
    for (std::int32_t key = kFirstName; profile.HasOldKey(key); key += 2) {
      table.Put(GBuffer(keys_.Text(key).ToUTF8()), GBuffer(keys_.Text(key + 1).ToUTF8()));
    }
    // Without a first pair the table is empty and no fix is appended, even if the switch is on. As
    // there is no check, 2 means that the fix reports.
    if (Long(kSwitch) == kSwitchedOff || !profile.HasOldKey(kFirstName)) return;
    Append(GpetScope::kAll, {}, Long(kSwitch) == kWarns,
           [&](GpetList& list) { list.Fix<GOVChangeSubstituteFont>(table); });
  }

  // One switch for all fonts comes first, then three narrower ones that count when it is not in
  // use, then the one for complete embedding, which is independent of the others.
  void ConvertEmbedding() {
    using Embed = GOVChangeEmbedFont;
    constexpr std::int32_t kAll = 13100, kNotStandard = 13101, kNotEmulated = 13102, kNone = 13103, kCompletely = 13104;
    constexpr std::int32_t kCompleteness = 13105, kSubset = 2;
    // Fonts used for invisible text may stay unembedded; the fix below leaves them out too.
    CheckIf(kAll, GpetScope::kAll, [&](GpetList& list) {
      list.AndNot<GOVSelectInvisible>();
      list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true);
    });
    FixIf(kAll, GpetScope::kText, [&](GpetList& list) {
      // The check tests the embedding itself, but the fix has to be told to pass over fonts that
      // are embedded already.
      list.AndNot<GOVSelectFontEmbedded>();
      list.AndNot<GOVSelectInvisible>();
      GpetFixInside<Embed>(list, Embed::kEmbed);
    });
    // Any value from 2 to 5 at 13100 overrules the narrower switches. With 13100 at 3 and 13103 at
    // 5, fonts are checked for being embedded and none is unembedded, which would contradict the
    // check.
    if (Long(kAll) < kWarns || Long(kAll) > kFixes) {
      ConvertNeededFonts(kNotStandard, /*exceptEmulated=*/false, Embed::kEmbed);
      ConvertNeededFonts(kNotEmulated, /*exceptEmulated=*/true, Embed::kEmbedNonEmulatable);
      // The reverse of the checks above: a font that can be emulated is reported when it is
      // embedded.
      CheckIf(kNone, GpetScope::kOwn, [&](GpetList& list) {
        list.Select<GOVSelectFontCanBeEmulated>();
        list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/false);
      });
      FixIf(kNone, GpetScope::kOwn, [&](GpetList& list) {
        list.Select<GOVSelectFontCanBeEmulated>();
        // Unembedding has something to do just where a font is embedded, so the others are kept
        // away from the fix.
        list.And<GOVSelectFontEmbedded>();
        GpetFixInside<GOVUnEmbedFont>(list, /*emulatable=*/true);
      });
    }
    CheckIf(kCompletely, GpetScope::kOwn, [&](GpetList& list) {
      list.Select<GOVSelectFontEmbedded>();
      // 13105 at 2 passes true, any other value false. The fix below doesn't read this key.
      list.Check<GOVCheckFontComplSubset>(Long(kCompleteness) == kSubset);
    });
    FixIf(kCompletely, GpetScope::kOwn, [&](GpetList& list) {
      list.Select<GOVSelectFontEmbedded>();
      // Fonts that are embedded but not subsetted are complete already, so the fix takes subsets
      // alone.
      list.And<GOVSelectFontSubsetted>();
      GpetFixInside<Embed>(list, Embed::kEmbedCompletely);
    });
  }

  // Check and fix share one selection, so that the fix changes nothing that the check would have
  // passed over. Both leave out invisible text and the 14 standard fonts, and with exceptEmulated
  // also fonts that can be emulated. The mode matters to the fix alone.
  void ConvertNeededFonts(std::int32_t key, bool exceptEmulated, GOVChangeEmbedFont::Mode mode) {
    const auto select = [&](GpetList& list) {
      list.AndNot<GOVSelectInvisible>();
      list.AndNot<GOVSelectFontStandard14>();
      if (exceptEmulated) list.AndNot<GOVSelectFontCanBeEmulated>();
    };
    CheckIf(key, GpetScope::kText, [&](GpetList& list) {
      select(list);
      list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true, /*emulationWording=*/true);
    });
    FixIf(key, GpetScope::kText, [&](GpetList& list) {
      select(list);
      list.AndNot<GOVSelectFontEmbedded>();
      GpetFixInside<GOVChangeEmbedFont>(list, mode);
    });
  }

  void ConvertFontTypes() {
    using Type = GOVCheckFontType::Type;
    using Style = GOVCheckFontArtificial::Style;
    // These settings know checks alone: a switch at 4 or 5 appends nothing here, and the same goes
    // for the styles below.
    for (const auto& [key, type] : {std::pair(13106, Type::kType3), std::pair(13107, Type::kTrueType),
                                    std::pair(13108, Type::kMultipleMaster), std::pair(13109, Type::kComposite)}) {
      Check<GOVCheckFontType>(key, GpetScope::kText, type);
    }
    for (const auto& [key, style] :
         {std::pair(13110, Style::kBold), std::pair(13111, Style::kItalic), std::pair(13112, Style::kOutline)}) {
      Check<GOVCheckFontArtificial>(key, GpetScope::kText, style);
    }
  }

  void ConvertText() {
    using Size = GOVCheckTextPointSize;
    using Overprint = GOVChangeOverprint;
    constexpr std::int32_t kPlates = 13503, kSmallest = 13501, kSmallestForPlates = 13504;
    Check<Size>(13500, GpetScope::kAll, keys_.Real(kSmallest), Size::kMinimum);
    // The number of plates is used twice, to select the text and to tell the check which rule it
    // applies. With 13503 at 2 and 13504 at 8, text on two or more plates must have at least 8
    // points.
    CheckIf(13502, GpetScope::kOwn, [&](GpetList& list) {
      list.Select<GOVSelectNumOfColorPlates>(GComparatorBase::GreaterOrEqual, Long(kPlates));
      list.Check<Size>(keys_.Real(kSmallestForPlates), Size::kMinimumForPlates, Long(kPlates));
    });
    // Ink and light run in opposite directions. Full black is 1 as ink, in kHigh, but 0 as light,
    // in kLow; white is 0 in all four inks and 1 as light. Hence each call below pairs a range of
    // inks with the opposite range of light. The margin of 0.05 lets nearly black and nearly white
    // text count as well.
    constexpr GOColorRange kAny, kLow{0, 0.05}, kHigh{0.95, 1};
    ConvertOverprint(13505, {kAny, kAny, kAny, kHigh}, kLow, Overprint::kOverprint, Overprint::kBlackText);
    ConvertOverprint(13506, {kLow, kLow, kLow, kLow}, kHigh, Overprint::kKnockout, Overprint::kWhiteText);
  }

  // For text in a device colour with such inks, or with all of its light in one range.
  void ConvertOverprint(std::int32_t key, const GOVSelectColorRange::Ranges& inks, GOColorRange light,
                        GOVChangeOverprint::Request request, GOVChangeOverprint::Mode mode) {
    // Another switch for a fix without a check: 2 reports, higher values don't, and 1 or less is
    // off.
    if (Long(key) <= kSwitchedOff) return;
    // Fill and stroke get a block each, as they can differ in colour. Text with a black fill and a
    // red outline is selected for its fill, and the request goes to that side while the other is
    // left as it is.
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      Append(GpetScope::kText, {}, Long(key) == kWarns, [&](GpetList& list) {
        list.Select<GOVSelectColorRange>(inks, side, /*deviceN=*/false, /*allowSpotColors=*/false);
        // Alternatives to the inks: RGB with all three components in the range, or a single
        // component in it.
        list.Or<GOVSelectColorRange>(light, light, light, side, GOColorSpaceResource::kDeviceRGB);
        list.Or<GOVSelectColorRange>(light, side);
        list.And();
        GpetFixInside<GOVChangeOverprint>(list, side == kGOVFill ? request : GOVChangeOverprint::kLeave,
                                          side == kGOVStroke ? request : GOVChangeOverprint::kLeave, mode);
        // Else gray, RGB and black in overprint mode 0 clear the other plates all the same.
        if (request == GOVChangeOverprint::kOverprint) {
          list.Fix<GOVChangeOptOnAllSeps>(side == kGOVFill, side == kGOVStroke);
        }
      });
    }
  }

  void ConvertColors() {
    using Type = GOVSelectColorType;
    constexpr std::int32_t kVectors = 14004, kSpotConversion = 14503, kSpotCount = 14501;
    constexpr Type::ColorType kTypes[] = {Type::kRGB, Type::kCMYK, Type::kIndexed, Type::kDeviceSpecific,
                                          Type::kCalibrated};
    for (const auto elements : {Type::kTextAndLineArt, Type::kImages}) {
      // The keys of the two kinds of elements alternate, so each kind steps by two: 14004, 14006
      // and so on to 14012 for text and line art, 14005 to 14013 for images. CMYK, second in
      // kTypes, is thus at 14006 and 14007. The order of kTypes must stay as it is.
      std::int32_t key = elements == Type::kImages ? kVectors + 1 : kVectors;
      for (const Type::ColorType type : kTypes) {
        Check<GOVCheckColorType>(key, GpetScope::kAll, elements, type, /*carried=*/true);
        key += 2;
      }
    }
    ConvertRenderingIntent();
    // Any value but 1 converts spot colours, and 2 also reports it. The conversion stands before
    // the count of spot colours below.
    if (Long(kSpotConversion) != kSwitchedOff) {
      Append(GpetScope::kAll, {}, Long(kSpotConversion) == kWarns,
             [](GpetList& list) { list.Fix<GOVChangeSpotColor>(); });
    }
    Check<GOVCheckNumSpotColors>(14500, GpetScope::kAll, Long(kSpotCount));
    CheckIf(14502, GpetScope::kAll, GpetCheckAmbiguousSpotColors);
  }

  void ConvertRenderingIntent() {
    constexpr std::int32_t kSwitch = 14014, kIntent = 14015;
    const GInternedName* const kIntents[] = {&GOIntentName::kAbsoluteColorimetric, &GOIntentName::kRelativeColorimetric,
                                             &GOIntentName::kPerceptual, &GOIntentName::kSaturation};
    // The profile counts from 1: a 3 gives place 2, which is kPerceptual. A 0 or a 5 falls outside
    // the table.
    const std::int32_t place = Long(kIntent) - 1;
    if (place < 0 || place >= static_cast<std::int32_t>(std::size(kIntents))) {  // objects are to have none
      // The switch keeps its meaning in this case: 2 and 3 report any intent, 4 and 5 remove the
      // intents.
      CheckIf(kSwitch, GpetScope::kAll, GpetCheckAnyIntent);
      FixIf(kSwitch, GpetScope::kAll, GpetRemoveIntents);
      return;
    }
    const GBuffer intent = kIntents[place]->GetText();
    Check<GOVCheckRenderingIntent>(kSwitch, GpetScope::kAll, GOVElementBits::kEveryElement, intent,
                                   GOVSelectByRenderingIntent::kIs);
    Fix<GOVChangeRenderingIntent>(kSwitch, GpetScope::kAll, intent);
  }

  void ConvertRendering() {
    CheckIf(17000, GpetScope::kOwn, [&](GpetList& list) {
      // Limits the check to text and line art, so the ink in images is not measured by it. The
      // limit is at 17001.
      GpetSelectTextAndLineArt(list);
      list.Check<GOVCheckCMYKInkCoverage>(Long(17001));
    });
    // Each state has two keys in a row, one for each kind: transfer functions are at 17004 and
    // 17005, under colour removal at 17010 and 17011.
    for (const std::int32_t kind : {0, 1}) {  // as GpetSelectObjectKind counts them
      ConvertState<GOVCheckTransfer, GOVChangeRemoveTR>(17004 + kind, kind);
      ConvertState<GOVCheckHalftone, GOVChangeRemoveHT>(17006 + kind, kind);
      ConvertState<GOVCheckBlackGeneration, GOVChangeRemoveBG>(17008 + kind, kind);
      ConvertState<GOVCheckUnderColorRemoval, GOVChangeRemoveUCR>(17010 + kind, kind);
    }
  }

  // The selecting function both fills the list and returns the purpose for the visitor, so it has
  // to run first. Check and fix use different ones, and the purpose must come from the one that
  // made the selection.
  template <class Found, class Removal>
  void ConvertState(std::int32_t key, std::int32_t kind) {
    CheckIf(key, GpetScope::kOwn, [&](GpetList& list) {
      const GOVPurpose purpose = GpetSelectObjectKind(list, kind);
      list.Check<Found>(purpose);
    });
    FixIf(key, GpetScope::kOwn, [&](GpetList& list) {
      const GOVPurpose purpose = GpetSelectObjectKindToFix(list, kind);
      list.Fix<Removal>(purpose);
    });
  }

  void ConvertImages() {
    using Conditions = GOVResolutionCondition;
    // The limit follows its switch: 15004 turns on the lower limit for one-bit images and 15005
    // holds it. The selector has to agree with `kind`, so that each image is measured against the
    // limits for its own kind.
    const auto checkResolution = [&](std::int32_t key, Conditions::ImageKind kind, Conditions::Relation relation) {
      CheckIf(key, GpetScope::kImages, [&](GpetList& list) {
        if (kind == Conditions::kOneBit) {
          list.And<GOVSelectImageType>(GOVSelectImageType::kOneBit);
        } else {
          list.AndNot<GOVSelectImageType>(GOVSelectImageType::kOneBit);
        }
        list.Check<GOVCheckImageResolution>(kind, relation, Long(key + 1));
      });
    };
    checkResolution(15000, Conditions::kColorOrGray, Conditions::kLess);
    checkResolution(15002, Conditions::kColorOrGray, Conditions::kMore);
    checkResolution(15004, Conditions::kOneBit, Conditions::kLess);
    checkResolution(15006, Conditions::kOneBit, Conditions::kMore);
    // One switch covers both skewed and rotated images, so an image may be reported by either
    // check.
    Check<GOVCheckSkewed>(15008, GpetScope::kImages);
    Check<GOVCheckRotated>(15008, GpetScope::kImages);
    Check<GOVCheckFlipped>(15009, GpetScope::kImages);
    Check<GOVCheckXYScalingDifference>(15010, GpetScope::kImages, Long(15011));
  }

  void ConvertOtherObjects() {
    // In the order of the profile's values, which doesn't follow the versions: 3 stands for both
    // and 4 for version 2.0. Reordering the table would change what old profiles check.
    constexpr GOOpiInfo::Kind kKinds[] = {GOOpiInfo::kNone, GOOpiInfo::kVersion13, GOOpiInfo::kBothVersions,
                                          GOOpiInfo::kVersion20};
    constexpr std::int32_t kOPIKind = 15013, kNodes = 16001, kAnnotations = 18000;
    const std::int32_t place = Long(kOPIKind) - 1;
    // A kind outside 1 to 4 gives no check, even with 15012 switched on.
    if (place >= 0 && place < static_cast<std::int32_t>(std::size(kKinds))) {
      Check<GOVCheckOPIType>(15012, GpetScope::kAll, kKinds[place]);
    }
    Check<GOVCheckPathLength>(16000, GpetScope::kAll, Long(kNodes));
    CheckIf(kAnnotations, GpetScope::kOwn, [](GpetList& list) {
      list.Select<GOVSelectAnnotation>();
      list.Check<GOVCheckAnnotationType>();
    });
    // With 4 or 5 the selected annotations are removed instead of reported.
    FixIf(kAnnotations, GpetScope::kOwn, [](GpetList& list) {
      list.Select<GOVSelectAnnotation>();
      list.Fix<GOVDefaultRemove>();
    });
  }

  GmtOldKeys& keys_;
  GpetScopedVisitors& visitors_;
};

}  // namespace

// Fixes go into visitors.checks as well, since they must keep their places between the checks. The
// other lists of visitors stay as they are.
void GmtConvertVersion1(GmtOldKeys& keys, GmtOldVisitors& visitors) {
  Version1Profile(keys, visitors.checks).ConvertAll();
}
