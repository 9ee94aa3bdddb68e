/*
 * Turns the image and OPI settings of an old profile into visitors, by way of five constant
 * tables: fixes and checks for OPI, fixes and checks for images, and checks of image filters. The
 * bodies share small readers of keys, so that a fix and a check of the same item agree;
 * GetColorFilters and GetOneBitFilters give both the same unwanted filters. RemovesOPI lets two of
 * the OPI checks drop out when the fix is going to run. The order of the image fixes matters:
 * recompression without losses stands before resampling, and recompression with losses after it.
 */
#include <optional>

#include "MutatorLayer/itemcore/GpetImageSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/geometry/GOVCheckXYScalingDifference.h"
#include "PDFObjectActions/checks/images/GOVCheckImageResolution.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/fixes/images/GOVChangeAlternates.h"
#include "PDFObjectActions/fixes/images/GOVChangeRemoveOPI.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"
#include "pdf-core/filters/GAFilterImps.h"

namespace {

enum OldImageSection : std::int32_t { kPlacing = 1021, kResolution = 1022, kCompression = 1023, kOPI = 1024 };

// Then there is nothing left to check.
bool RemovesOPI(const GmtOldKeys& keys) { return keys.AppliesFixes() && keys.On(27000) && keys.On(27200); }

void CheckOPIVersion(GmtOldKeys& keys, GpetList& list) {
  // Leaves before 27002 is read, so that an unknown version there cannot make the conversion lossy
  // when the check is not needed.
  if (RemovesOPI(keys)) return;
  list.Select<GOVSelectObjectsWithOPI>();
  list.Check<GOVCheckOPIType>(
      keys.Map(27002, {GOOpiInfo::kVersion13, GOOpiInfo::kVersion20, GOOpiInfo::kBothVersions}));
}

void RemoveAlternates(GmtOldKeys& keys, GpetList& list) {
  using Fix = GOVChangeRemoveAlternates;
  enum Kept : std::int32_t { kForPrinting, kLargest, kSmallest };
  // 0 keeps the default for printing and 2 the smallest; 1 and any other value keep the largest.
  // Long is used and not Map, so an unknown value does not make the conversion lossy.
  const std::int32_t kept = keys.Long(25207);
  // The check of item 25008 passes on 31016 as well, so both go by the same setting.
  list.Select<GOVSelectImageAlternates>(keys.On(31016));
  GpetFixInside<Fix>(list, kept == kForPrinting ? Fix::kDefaultForPrinting
                           : kept == kSmallest  ? Fix::kSmallest
                                                : Fix::kLargest);
}

// The limits of one kind of images, from below or from above. An error may have a band besides in which it is a
// warning; else the second limit takes the place of the first.
template <std::int32_t kItem, std::int32_t kSecond>
void CheckResolution(GmtOldKeys& keys, GpetList& list) {
  using Condition = GOVResolutionCondition;
  // The item decides at compile time what is compared: 25002 and 25006 are upper limits, 25000 and
  // 25004 lower ones, and 25004 and 25006 concern one-bit images. A new item has to be added to
  // these conditions, or it counts as a lower limit for colour and gray.
  constexpr bool kIsUpper = kItem == 25002 || kItem == 25006;
  constexpr Condition::ImageKind kKind =
      kItem == 25004 || kItem == 25006 ? Condition::kOneBit : Condition::kColorOrGray;
  constexpr Condition::Relation kRelation = kIsUpper ? Condition::kMore : Condition::kLess;
  // The number of a limit stands in the key after its switch: for item 25002 it is in 25003, and
  // for its second limit 38072 in 38073.
  const std::int32_t limit = keys.Long(kItem + 1), other = keys.Long(kSecond + 1);
  const bool isError = list.GetLogging().mode == GrWarningLevel::kEnforce, hasSecond = keys.On(kSecond);
  // Take an upper limit of 450 with a second one of 300. As a warning, the item reports what is
  // above 300. As an error, it reports what is above 450 here, and the band is added below.
  list.Check<GOVCheckImageResolution>(kKind, kRelation, hasSecond && !isError ? other : limit);
  if (!hasSecond || !isError) return;
  // The band takes its lower end first, hence the swap. An upper limit of 450 with a second one of
  // 300 gives 300 to 450; a lower limit of 150 with a second one of 200 gives 150 to 200. This
  // expects the second limit to be the milder one. With gives only this check the severity of a
  // caution.
  list.With({GrWarningLevel::kCaution})
      .Check<GOVCheckImageResolution>(kKind, Condition::kBetween, kIsUpper ? other : limit, kIsUpper ? limit : other);
}

template <bool kForOneBit>
void Resample(GmtOldKeys& keys, GpetList& list) {
  // The second limit of the check also starts the resampling, unless a further key forbids it. For
  // one-bit images with 38077 on and 38079 off the limit comes from 38078, otherwise from 25007;
  // for the others 38072 and 38074 choose between 38073 and 25003.
  const bool bySecond = kForOneBit ? keys.On(38077) && !keys.On(38079) : keys.On(38072) && !keys.On(38074);
  const GpetResampling fix =
      kForOneBit ? GpetResampling{keys.Long(40000), keys.Long(25204), keys.Long(bySecond ? 38078 : 25007)}
                 : GpetResampling{keys.Long(40001), keys.Long(25201), keys.Long(bySecond ? 38073 : 25003)};
  // An absent key reads as 0, which is no resolution to resample to. Leaving here, before the
  // selection, keeps the list empty.
  if (fix.resolution <= 0) return;
  GpetSelectImagesToResample(list, kForOneBit);
  fix.AppendFix(list);
}

// Pairs the switch of an old profile with the filter that it marks as unwanted.
struct OldFilterKey {
  std::int32_t key, filter;
};

GpetUnwantedFilters GetUnwantedFilters(const GmtOldKeys& keys, std::initializer_list<OldFilterKey> filters,
                                       std::int32_t uncompressed) {
  // Uncompressed images have no filter to put into the list, so they get a flag of their own.
  GpetUnwantedFilters unwanted{{}, keys.On(uncompressed)};
  for (const OldFilterKey& each : filters) {
    if (keys.On(each.key)) unwanted.types.push_back(each.filter);
  }
  return unwanted;
}

// Used by both color recompressions and by the check of 26000, so a filter added here counts for
// all of them.
GpetUnwantedFilters GetColorFilters(const GmtOldKeys& keys) {
  return GetUnwantedFilters(keys,
                            {{26001, kGADCTFilter},
                             {26002, kGALZWFilter},
                             {26003, kGAFlateFilter},
                             {26004, kGARunLengthFilter},
                             {33001, kGAJPXFilter}},
                            26005);
}

// The keys are not in the order of the filters, for instance 26010 is LZW and 26008 CCITT. Each
// pair stands for itself, so keep key and filter together when moving one.
GpetUnwantedFilters GetOneBitFilters(const GmtOldKeys& keys) {
  return GetUnwantedFilters(keys,
                            {{26007, kGAJBIG2Filter},
                             {26010, kGALZWFilter},
                             {26008, kGACCITTFilter},
                             {26009, kGAFlateFilter},
                             {26011, kGARunLengthFilter}},
                            26012);
}

// In a document that is to be ASCII.
GAFilter GetASCIIFilter(const GmtOldKeys& keys) {
  constexpr std::int32_t kASCII = 1;
  // Both keys are needed: 3201 has to be on and 3009 has to be 1. Otherwise the result is a
  // default GAFilter, that is, no ASCII85 filter.
  return keys.On(3201) && keys.Long(3009) == kASCII ? GAASCII85FilterImp::Create() : GAFilter();
}

template <bool kWithLosses>
void RecompressColorImages(GmtOldKeys& keys, GpetList& list) {
  constexpr std::int32_t kBest = 100;
  const bool toFlate = keys.Map(26201, {false, true});
  // The table holds this body twice, before and after resampling, and this line lets just one of
  // them act. With 26201 at 0 the target is DCT and only the instance with losses goes on; with 1
  // it is Flate and only the other does. Without it, images would be recompressed twice.
  if (toFlate == kWithLosses) return;
  // 26202 is read only for DCT, so an unknown quality does no harm to a profile that wants Flate.
  // Its places 0 to 4 stand for 100, 75, 50, 25 and 5, so 3 gives 25.
  const GAFilter filter = toFlate ? GAFlateFilterImp::Create()
                                  : GADCTFilterImp::Create(-1, 0, 0, 1, keys.Map(26202, {kBest, 75, 50, 25, 5}));
  GpetRecompressColorImages(list, GetColorFilters(keys), filter, GetASCIIFilter(keys));
}

void RecompressOneBitImages(GmtOldKeys& keys, GpetList& list) {
  // 0 is Flate and 1 is CCITT. Both are lossless, so one row before resampling is enough here.
  // Another value gives Flate and makes the conversion lossy.
  const bool toCCITT = keys.Map(26204, {false, true});
  GpetRecompressOneBitImages(list, GetOneBitFilters(keys),
                             toCCITT ? GACCITTFilterImp::Create() : GAFlateFilterImp::Create(), GetASCIIFilter(keys));
}

using enum GmtOldRow::Shape;
using enum GpetScope;

// The row for alternates belongs to the section of resolution, so it depends on 1022 and not on
// 1024 as the row before it does.
constexpr GmtOldRow kOPIFixRows[] = {
    {kFix, kOPI, 27000, 27200, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectObjectsWithOPI>();
       GpetFixInside<GOVChangeRemoveOPI>(list);
     }},
    {kFix, kResolution, 25008, 25206, kOwn, RemoveAlternates},
};

constexpr GmtOldRow kOPICheckRows[] = {
    {kCheck, kOPI, 27000, kNoOldKey, kOwn,
     [](GmtOldKeys&, GpetList& list) {
       list.Select<GOVSelectObjectsWithOPI>();
       list.Check<GOVCheckOPIType>(GOOpiInfo::kNone);
     }},
    {kCheck, kOPI, 27001, kNoOldKey, kOwn, CheckOPIVersion},
    {kCheck, kOPI, 27003, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // With the OPI fix on, the body appends nothing. The check of 27000 has no such condition.
       if (!RemovesOPI(keys)) list.Check<GOVCheckCallbackOPI>();
     }},
};

// Resampling writes images anew, with the losses of the filter that they have.
constexpr GmtOldRow kImageFixRows[] = {
    {kFix, kCompression, 26000, 26200, kOwn, RecompressColorImages<false>},
    {kFix, kCompression, 26006, 26203, kOwn, RecompressOneBitImages},
    {kFix, kResolution, 25006, 25203, kOwn, Resample<true>},
    {kFix, kResolution, 25002, 25200, kOwn, Resample<false>},
    {kFix, kCompression, 26000, 26200, kOwn, RecompressColorImages<true>},
};

// The item of a row and the first argument of its template have to be the same number: the row
// decides by the one whether the check runs, and the body derives the key of the limit from the
// other.
constexpr GmtOldRow kImageCheckRows[] = {
    {kCheck, kResolution, 25006, kNoOldKey, kAll, CheckResolution<25006, 38077>},
    {kCheck, kResolution, 25004, kNoOldKey, kAll, CheckResolution<25004, 38075>},
    {kCheck, kResolution, 25002, kNoOldKey, kAll, CheckResolution<25002, 38072>},
    {kCheck, kResolution, 25000, kNoOldKey, kAll, CheckResolution<25000, 38070>},
    {kCheck, kResolution, 25008, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckImageAlternates>(keys.On(31016)); }},
    {kCheck, kResolution, 33000, kNoOldKey, kAll, GmtCheck<GOVCheckBitsPerChannel, 16>},
    {kCheck, kPlacing, 24000, kNoOldKey, kImages,
     [](GmtOldKeys& keys, GpetList& list) {
       // No value is told apart from a value of 0: with 24001 off the number in 24002 is left out
       // altogether.
       GpetCheckRotatedImages(list, keys.On(24001) ? std::optional(keys.Long(24002)) : std::nullopt);
     }},
    {kCheck, kPlacing, 24003, kNoOldKey, kImages, [](GmtOldKeys&, GpetList& list) { GpetCheckSkewedImages(list); }},
    {kCheck, kPlacing, 24004, kNoOldKey, kImages, [](GmtOldKeys&, GpetList& list) { GpetCheckFlippedImages(list); }},
    {kCheck, kPlacing, 24005, kNoOldKey, kImages,
     [](GmtOldKeys& keys, GpetList& list) {
       // With 24006 off the number in 24007 is ignored and 0 is passed.
       list.Check<GOVCheckXYScalingDifference>(keys.On(24006) ? keys.Long(24007) : 0);
     }},
};

// Both filter lists come from the readers that the recompression uses, so the checks look for the
// same filters that the fixes replace.
constexpr GmtOldRow kImageFilterCheckRows[] = {
    {kCheck, kCompression, 26000, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetCheckColorImageFilters(list, GetColorFilters(keys)); }},
    {kCheck, kCompression, 26006, kNoOldKey, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetCheckOneBitImageFilters(list, GetOneBitFilters(keys)); }},
    {kCheck, kCompression, 26013, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // The limit is read as a real number and compared with LessOrEqual, so a value equal to
       // 26014 counts too.
       list.Check<GOVCheckImageCompression>(kGADCTFilter, GComparatorBase::LessOrEqual, keys.Real(26014));
     }},
};

}  // namespace

constinit const GmtOldRows kGmtOPIFixes = kOPIFixRows;
constinit const GmtOldRows kGmtOPIChecks = kOPICheckRows;
constinit const GmtOldRows kGmtImageFixes = kImageFixRows;
constinit const GmtOldRows kGmtImageChecks = kImageCheckRows;
constinit const GmtOldRows kGmtImageFilterChecks = kImageFilterCheckRows;
