/*
 * Implements five image checks, for compression ratio, filters, interpolation, alternates and bit
 * depth. Ratio, alternates and bit depth leave the search to a selector, while filters and
 * interpolation examine each image themselves. Where settings shape the selector or the finding
 * text, FieldsChanged brings these into line with the fields.
 */
#include "PDFObjectActions/checks/images/GOVCheckImages.h"

#include <bit>

#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectActions/support/GOVReplaceStreams.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectLayer/images/GOImageResource.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

namespace {

// All look at images wherever they are drawn.
GOVIdentity ImageCheckCard(GOVIdentity card, std::uint32_t certify = GOVCertify::kRenderingContent) {
  // Overwrites these three entries whatever the caller put in the card; ID, texts and version pass
  // through.
  card.certify = certify;
  card.kinds = GOVKinds::kAllContents;
  card.barrier = GOVBarrier::kShares;
  return card;
}

}  // namespace

GOVCheckImageCompression::GOVCheckImageCompression(std::int32_t filterType, GComparatorBase::Operator required,
                                                   double ratio)
    : GOVClass(ImageCheckCard({.id = 3147, .name = kName, .finding = kFinding}, GOVFilterSet::kZones)),
      filterType_(filterType),
      required_(required),
      ratio_(ratio) {
  Ready();
}

void GOVCheckImageCompression::Fields(GOVFields& f) {
  constexpr double kEndlessPercent = 1e37;
  f("FilterType", filterType_);
  // The numbered field holds the filter as a bit mask, with 0 for no filter, while the member
  // holds the filter type itself.
  std::uint32_t bit = filterType_ == kGANoFilter ? 0 : GOVFilterSet::BitOf(filterType_);
  f(1, bit);
  // A mask with exactly one bit below kUnknown turns into the position of that bit, so 8 becomes
  // filter type 3. Any other mask falls back to kGAASCIIHexFilter.
  if (f.IsReading())
    filterType_ = std::has_single_bit(bit) && bit < GOVFilterSet::kUnknown ? std::countr_zero(bit) : kGAASCIIHexFilter;
  f.Since(2, filterType_ == kGAJPXFilter);
  f.Choice("CompareOperator", 2, required_, GComparatorBase::Less, GComparatorBase::Greater);
  f("CompressionValue", 3, ratio_);
  // The percentage is the inverse of the ratio: 4 becomes 25 percent. A ratio of 0 would divide by
  // zero and gets a huge value instead.
  double percent = ratio_ == 0 ? kEndlessPercent : 100 / ratio_;
  // The percentage is written but never read back, as ratio_ already holds the same information.
  if (f.IsWriting()) f(4, percent);
}

void GOVCheckImageCompression::FieldsChanged() {
  // The selector has to find the images that break the rule, so it gets the opposite operator:
  // with GreaterOrEqual required, it looks for Less.
  SetSelector(
      std::make_unique<GOVSelectImageCompression>(filterType_, GComparatorBase::NegateOperator(required_), ratio_));
}

void GOVCheckImageCompression::CreateMessages() {
  Constant("ReferenceCompression", ratio_);
  // Negated as in FieldsChanged, so that the message states what was found and not what was
  // required.
  Constant("Comparator", GOVValue::Comparator(GComparatorBase::NegateOperator(required_)));
}

void GOVCheckImageCompression::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kRatioTag = 17, kOperatorTag = 20;
  const auto required = static_cast<GComparatorBase::Operator>(entry.GetInteger(kOperatorTag));
  // Less, Equal and Greater keep their own word and get "not" in front. The other operators are
  // negated instead and need no "not": a required GreaterOrEqual is worded as Less.
  const bool isPlain =
      required == GComparatorBase::Less || required == GComparatorBase::Equal || required == GComparatorBase::Greater;
  entry.PutAtObject(kReadout.Format(isPlain ? kNot.ToString() : GString(),
                                    GOVComparisonWord(isPlain ? required : GComparatorBase::NegateOperator(required)),
                                    GString::GStringFromDouble(entry.GetDouble(kRatioTag), 1)));
}

GOVCheckImageFilters::GOVCheckImageFilters(std::uint32_t filters, bool withSoftMasks)
    : GOVClass(ImageCheckCard({.id = 2088, .name = kName, .finding = kWith}, GOVFilterSet::kZones)),
      set_{filters, withSoftMasks} {
  Ready();
}

void GOVCheckImageFilters::FieldsChanged() {
  // An empty set turns the check round, so that it looks for images without a filter.
  SetFinding(set_.bits == 0 ? kWithout : kWith);
  // General compression changes for the whole document, when all pages are done.
  std::uint32_t general = 0;
  for (const GAFilterType type :
       {kGAASCIIHexFilter, kGAASCII85Filter, kGAFlateFilter, kGALZWFilter, kGARunLengthFilter})
    general |= GOVFilterSet::BitOf(type);
  // The document-wide filter facts are needed if one of these general filters is sought, or if the
  // set is empty, since a general filter also counts as a filter. A set of kGADCTFilter alone does
  // without them.
  SetNeededFacts(set_.bits == 0 || (set_.bits & general) != 0 ? GOVFacts::kFilters : 0);
}

void GOVCheckImageFilters::CheckImageInterface(GOImageInterface& image) {
  GTable<GAFilter> filters;
  if (!set_.FindMatch(image, filters)) return;
  // A match with no filters gives one plain finding, and the loop below then has nothing to do.
  if (filters.IsEmpty()) Finding();
  for (const GAFilter& filter : filters) {
    const std::int32_t type = filter.GetFilterType();
    // An image can carry several filters, so only those in the set are reported, each as a finding
    // of its own. kGANoFilter is caught before the lookup because it has no place in kFilterNames.
    if (set_.bits & GOVFilterSet::BitOf(type))
      SeparateFinding().Value("UnwantedFilterName",
                              (type == kGANoFilter ? kUnknownFilter : kFilterNames[type]).ToString());
  }
}

void GOVCheckImageFilters::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kFiltersTag = 17, kNameTag = 20;
  // A filter mask of 0 in the entry means that images without a filter were sought.
  entry.PutAtObject(
      (entry.GetInteger(kFiltersTag) != 0 ? kWithReadout : kWithoutReadout).Format(entry.GetText(kNameTag)));
}

GOVCheckImageInterpolate::GOVCheckImageInterpolate(bool required)
    : GOVClass(ImageCheckCard({.id = 4732, .name = kName, .finding = kFinding})), required_(required) {
  Ready();
}

void GOVCheckImageInterpolate::CheckImageInterface(GOImageInterface& image) {
  const auto hasSmoothMask = [&] {
    const GSharedObject<GOImageResource> mask = GOVGetMaskImage(image);
    return mask && mask->GetInterpolate();
  };
  // The mask is looked at only when interpolation is unwanted and the image itself has none. An
  // image that is off but has a smooth mask is thus reported, while a required interpolation is
  // judged by the image alone.
  if (image.GetInterpolate() != required_ || (!required_ && hasSmoothMask())) Finding();
}

GOVCheckImageAlternates::GOVCheckImageAlternates(bool defaultForPrintOnly)
    : GOVClass(ImageCheckCard({.id = 3127, .name = kName, .finding = kAny, .readout = kReadout, .version = 2})),
      defaultForPrintOnly_(defaultForPrintOnly) {
  Ready();
}

void GOVCheckImageAlternates::FieldsChanged() {
  // Selector and finding text come from the same flag and must change together.
  SetSelector(std::make_unique<GOVSelectImageAlternates>(defaultForPrintOnly_));
  SetFinding(defaultForPrintOnly_ ? kForPrinting : kAny);
}

GOVCheckBitsPerChannel::GOVCheckBitsPerChannel(std::int32_t bits)
    : GOVClass(ImageCheckCard({.id = 3240, .name = kName, .finding = kFinding}, GOVCertify::kColor),
               std::make_unique<GOVSelectBitsPerChannel>(bits)) {
  Ready();
}

bool GOVCheckBitsPerChannel::InterpretRecord(GrReportDataV1& data) {
  GOVOldEntry entry(data);
  // Reads the count from the current selector, not from the entry.
  entry.Put(kReadout.Format(GetOwnSelector().GetBits()));
  return entry.HasPassed();
}

const GOVRegistration<GOVCheckImageCompression> kRegisterCheckImageCompression;
const GOVRegistration<GOVCheckImageFilters> kRegisterCheckImageFilters;
const GOVRegistration<GOVCheckImageInterpolate> kRegisterCheckImageInterpolate;
const GOVRegistration<GOVCheckImageAlternates> kRegisterCheckImageAlternates;
const GOVRegistration<GOVCheckBitsPerChannel> kRegisterCheckBitsPerChannel;
