/*
 * Reports type, colour space, size, resolution and placement of every image it is given, and turns
 * stored entries of the older form into image rows. In a run, InformImageInterface takes the
 * placement from ImagePlacement, which works it out from a matrix, and the rest from the image and
 * its element. InterpretRecord sends old entries through InterpretEntry, which fills a row from
 * tagged values and passes it to the current interpreter. No state is kept between images.
 */
#include "PDFObjectActions/informs/images/GOVInformImages.h"

#include <cmath>
#include <numbers>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "ReportDatabaseLayer/version1/GOTaggedSource.h"

namespace {

// By GOImageColorClass, from 1 on.
const GText kImageTypes[] = {{4305015, "Mask"}, {4305016, "1-bit"}, {4305017, "Grayscale"}, {4305018, "Color"}};
const GText kOldImageTypes[] = {{305015, "Mask"}, {305016, "1-bit"}, {305017, "Grayscale"}, {305018, "Color"}};
const GText kOldImageNChannel{309309, "NChannel"}, kOldImageIndexed{304015, "Indexed"};

// Takes a matrix apart into rotation, skew and mirroring. The constructor computes everything, and
// the order matters, since skew depends on the cosine.
struct ImagePlacement {
  explicit ImagePlacement(const GMatrix& m) {
    constexpr double kQuarter = 90, kAngleTolerance = 0.005, kLeastSkew = 0.01745;  // the sine of one degree
    // The loops below take off quarter turns: 120 degrees becomes 30, -135 becomes -45, and 180
    // becomes 0. The tolerance makes 89.997 count as a full quarter, which leaves -0.003, and the
    // test after the loops turns that into 0.
    angle = std::atan2(m.b, m.a) * 180 / std::numbers::pi;
    while (angle >= kQuarter - kAngleTolerance) angle -= kQuarter;
    while (angle <= -kQuarter + kAngleTolerance) angle += kQuarter;
    if (std::fabs(angle) <= kAngleTolerance) angle = 0;
    const double lengths = std::hypot(m.a, m.b) * std::hypot(m.c, m.d);
    // Axes at right angles give 0. For a = 1, b = 0, c = 0.1, d = 1 it is 0.1 / 1.005, about
    // 0.0995, which is above the limit and so skewed. An axis without length would divide by zero,
    // and counts as not skewed.
    cosine = lengths > 0 ? (m.a * m.c + m.b * m.d) / lengths : 0;
    isSkewed = std::fabs(cosine) > kLeastSkew;
    // A negative determinant means mirroring. Half a turn keeps it positive and is not a flip.
    isFlipped = m.GetDeterminant() < 0;
  }

  double angle, cosine;  // degrees without quarter turns; of the angle between the axes
  bool isSkewed, isFlipped;
};

}  // namespace

GOVInformImages::GOVInformImages()
    : GOVClass({.id = 1210,
                .name = kName,
                .finding = kFinding,
                .kinds = GOVKinds::kAllContents,
                .category = GrCategory::kImageInfo}) {}

void GOVInformImages::InformImageInterface(GOImageInterface& image) {
  const GOElement& element = image.AsElement();
  // Angle, skew and flip are measured in display space, after the image's own matrix has been
  // joined with the one to that space.
  const ImagePlacement placement(image.GetMatrix().Then(GOContextStack::GetMatrixToSpace(kGODisplaySpace)));
  const GOImageSize size = image.GetSize();
  const GOImageResolution resolution = image.GetPageResolution();
  const GOColorSpaceRef space = image.GetColorSpace();
  // PhysicalResolution carries the width and height in pixels, and EffectiveResolution the
  // resolution on the page. Skew is the cosine between the axes, not an angle, and is left empty
  // unless the image counts as skewed.
  Finding()
      .Value("ImageType", kImageTypes[static_cast<std::int32_t>(image.ClassifyColor()) - 1])
      .Value("MainColorSpace", space ? GOVValue(std::make_unique<GrValueColorSpace>(*space)) : GOVValue(GString()))
      .Value("PhysicalResolution", GSize{static_cast<double>(size.width), static_cast<double>(size.height)})
      .Value("EffectiveResolution", GSize{resolution.horizontal, resolution.vertical})
      .Value("BitsPerChannel", image.GetBitsPerComponent())
      .Value("Angle", placement.angle)
      .Value("IsSkewed", placement.isSkewed)
      .Value("Skew", placement.isSkewed ? GOVValue(placement.cosine) : GOVValue(GString()))
      .Value("IsFlipped", placement.isFlipped)
      .Value("HasCustomBlackGeneration", static_cast<bool>(element.GetBlackGeneration()))
      .Value("HasCustomUnderColorRemoval", static_cast<bool>(element.GetUndercolorRemoval()))
      .Value("HasCustomTransfer", !element.GetTransferFunctions().IsEmpty())
      .Value("HasCustomHalftone", !element.GetHalftone().IsNull())
      .ObjectInfo();
  MarkFound();
}

void GOVInformImages::InterpretEntry(const GOVOldEntry& entry) {
  enum Tag {
    kTypeTag = 15,
    kSpaceTag = 16,
    kSizeTag = 17,
    kDetailTag = 19,
    kResolutionTag = 20,
    kAngleTag = 23,
    kFlagsTag = 24,
    kBaseTag = 26,
    kNChannelTag = 27
  };
  enum Space { kSpotColor = 8, kDeviceN = 9, kIndexed = 10, kPattern = 11 };
  constexpr std::int32_t kSpaceTexts = 304005;
  GODBImageRow row;
  const std::int32_t type = entry.GetInteger(kTypeTag, 0), space = entry.GetInteger(kSpaceTag, 0);
  if (type >= 1 && type <= std::ssize(kOldImageTypes)) row.type = kOldImageTypes[type - 1].GetNumber();
  const bool isNChannel = entry.GetBool(kNChannelTag);
  // Colour spaces are stored as offsets from the number of the first text: 10, Indexed, gives
  // 304015.
  row.colorSpace = kSpaceTexts + space;
  // The second colour space comes from a different tag for spot colours and DeviceN than for
  // Indexed and Pattern. Other spaces have none.
  if (space == kSpotColor || space == kDeviceN) row.secondColorSpace = kSpaceTexts + entry.GetInteger(kDetailTag, 0);
  if (space == kIndexed || space == kPattern) row.secondColorSpace = kSpaceTexts + entry.GetInteger(kBaseTag, 0);
  if (isNChannel && space == kDeviceN) row.colorSpace = kOldImageNChannel.GetNumber();
  // For an indexed image NChannel describes the base, so it replaces the second colour space and
  // the first remains Indexed.
  if (isNChannel && space == kIndexed) {
    row.colorSpace = kOldImageIndexed.GetNumber();
    row.secondColorSpace = kOldImageNChannel.GetNumber();
  }
  GTable<std::int32_t> size, flags;
  GTable<double> resolution;
  const GADict& data = entry.GetData().GetEntry();
  GOGetTaggedIntegerArray(data, kSizeTag, size);
  GOGetTaggedDoubleArray(data, kResolutionTag, resolution);
  GOGetTaggedIntegerArray(data, kFlagsTag, flags);
  if (size.GetCount() >= 2) row.pixelSize = {static_cast<double>(size[0]), static_cast<double>(size[1])};
  if (resolution.GetCount() >= 2) {
    row.horizontalResolution = resolution[0];
    row.verticalResolution = resolution[1];
  }
  row.angle = entry.GetDouble(kAngleTag);
  std::int32_t index = 0;
  // The stored flags have no tags of their own and go by position, so this order must stay. If the
  // array is shorter, the remaining flags are false: {1, 0} gives a flipped image and nothing
  // else.
  for (bool* const flag : {&row.flipped, &row.skewed, &row.customBlackGeneration, &row.customUndercolorRemoval,
                           &row.customTransfer, &row.customHalftone}) {
    *flag = index < flags.GetCount() && flags[index] != 0;
    ++index;
  }
  GODBInterpreter::Current()->AddImageRow(row, entry.GetPlace());
}

bool GOVInformImages::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), InterpretEntry);
}

const GOVRegistration<GOVInformImages> kRegisterInformImages;
