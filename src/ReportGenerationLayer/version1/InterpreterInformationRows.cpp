/*
 * Turns what the interpreters report into rows of the file, font, color, image and OPI chapters.
 * Labels and values that come as integers are message IDs and are looked up here, while strings
 * are used as given. A color or OPI entry spans several rows: its Begin call adds the first one,
 * with the link to the place, the Add calls follow, and the End call closes it with a blank line.
 * Calls for different entries of a chapter must therefore not be mixed.
 */
#include <algorithm>
#include <cmath>
#include <span>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "PDFObjectLayer/images/GOOpiInfo.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"
#include "ReportGenerationLayer/version1/Texts.h"

namespace {

// The link holds its own copy of the place, so the caller's place need not outlive the call.
InterpreterRow RowAtPlace(std::vector<GString> cells, const GODBPlace& place) {
  return {std::move(cells), {{place.n, InterpreterAreaLink{place}}}};
}

// Takes anything a range-based for can walk, such as arrays, spans and tables. Integers are
// written whole and ignore the digits: 3 and 8 with a space between give "3 8". Other numbers are
// formatted with the given digits.
template <class Numbers>
GString JoinNumbers(const Numbers& numbers, const char* separator, std::int32_t digits = 2) {
  GTable<GString> texts;
  for (const auto number : numbers) {
    if constexpr (std::is_integral_v<decltype(number)>) {
      texts.Append(GString::GStringFromLong(number));
    } else {
      texts.Append(GString::GStringFromDouble(number, digits));
    }
  }
  GString joined;
  GString::Join(texts, GString(separator), joined);
  return joined;
}

GString Bracketed(const GString& text) { return GString("[") + text + GString("]"); }

// The values of an OPI dictionary, each in a row.
class OPIRows {
 public:
  static inline const GText kType{306005, "Type"};
  static inline const GText kPage{306006, "Page"};
  static inline const GText kKinds[] = {
      {300518, "No OPI"}, {300519, "OPI 1.3"}, {300520, "OPI 2.0"}, {300521, "OPI 1.3/2.0"}};
  static inline const GText kAPR{300546, "APR"};

  // Rows go straight into the vector passed in, and the suffix is added to each label written
  // through Add.
  OPIRows(std::vector<InterpreterRow>& rows, const char* suffix) : rows_(rows), suffix_(suffix) {}

  void AddVersion13(const GOOpiInfo& opi) {
    constexpr double kTintTolerance = 0.001;
    Add(kFile, GString::FromBytesDetectEncoding(opi.filePath));
    Add(kCropRect, Bracketed(JoinNumbers(opi.cropRect, " ")));
    AddUnlessZero(kCropFixed, opi.cropFixed);
    GString corners;
    // Takes the coordinates in pairs, so their number must be even. Four values a, b, c, d become
    // "[(a, b) (c, d)]"; only the pairs after the first get a space in front.
    for (std::size_t i = 0; i < opi.position.size(); i += 2)
      corners += GString(i ? " (" : "(") + JoinNumbers(std::span(opi.position).subspan(i, 2), ", ") + GString(")");
    Add(kPosition, Bracketed(corners));
    // The color values are shown only along with a name, which follows them inside the same
    // brackets.
    if (!opi.colorName.IsEmpty())
      Add(kColor, Bracketed(JoinNumbers(opi.colorValues, " ") + GString(" ") +
                            GString::FromBytesDetectEncoding(opi.colorName)));
    AddChoice(kColorType, kColorTypes, opi.colorType);
    // The tint is compared with a tolerance rather than for equality, and a value within 0.001 of
    // kUnset gives no row. The separator is empty because there is just one number to join.
    if (std::abs(opi.tint - opi.kUnset) > kTintTolerance) Add(kTint, JoinNumbers(std::array{opi.tint}, ""));
    if (!opi.comments.IsEmpty()) Add(kComments, GString::FromBytesDetectEncoding(opi.comments));
    // One of the two numbers alone would be ambiguous, so both must be set.
    if (opi.samplesPerPixel != opi.kUnset && opi.bitsPerSample != opi.kUnset)
      Add(kImageType, Bracketed(JoinNumbers(std::array{opi.samplesPerPixel, opi.bitsPerSample}, " ")));
    AddTruth(kOverprint, opi.overprint);
    AddUnlessZero(kResolution, opi.resolution);
    AddUnlessZero(kSize, opi.size);
    // Three states: unset gives no row, a value above 0 gives "true" and any other gives "false".
    if (opi.transparency != opi.kUnset) AddTruth(kTransparency, opi.transparency > 0);
  }

  // Reads the fields kept for version 2.0, apart from those of AddVersion13, so an entry with both
  // versions can show two differing values.
  void AddVersion20(const GOOpiInfo& opi) {
    Add(kFile, GString::FromBytesDetectEncoding(opi.filePath20));
    AddUnlessZero(kSize, opi.proxySize);
    AddUnlessZero(kCropRect, opi.cropRect20);
    AddUnlessZero(kIncludedDimensions, opi.includedImageDimensions);
    if (opi.includedImageQuality != opi.kUnset)
      Add(kIncludedQuality, GString::GStringFromLong(opi.includedImageQuality));
    AddChoice(kInks, kInkKinds, opi.inks);
    AddTruth(kOverprint, opi.overprint20);
    if (!opi.mainImage.IsEmpty()) Add(kMainImage, GString::FromBytesDetectEncoding(opi.mainImage));
  }

 private:
  static inline const GText kFile{306007, "File"}, kCropRect{306008, "CropRect"}, kCropFixed{306009, "CropFixed"};
  static inline const GText kPosition{306010, "Position"}, kColor{306011, "Color"}, kColorType{306012, "ColorType"};
  static inline const GText kTint{306013, "Tint"}, kComments{306014, "Comments"}, kImageType{306015, "Image Type"};
  static inline const GText kOverprint{306016, "Overprint"}, kResolution{306017, "Resolution"}, kSize{306018, "Size"};
  static inline const GText kTransparency{306019, "Transparency"},
      kIncludedDimensions{306020, "IncludedImageDimensions"};
  static inline const GText kIncludedQuality{306021, "IncludedImageQuality"}, kInks{306022, "Inks"};
  static inline const GText kMainImage{306023, "MainImage"}, kTrue{300522, "true"}, kFalse{300523, "false"};
  static inline const GText kColorTypes[] = {{306024, "Spot"}, {306025, "Process"}, {306026, "Separation"}};
  static inline const GText kInkKinds[] = {{306027, "full_color"}, {306028, "registration"}, {306029, "1-bit"}};

  void Add(const GText& label, const GString& value) { rows_.push_back({{label.ToString() + suffix_, value}}); }
  void AddTruth(const GText& label, bool value) { Add(label, (value ? kTrue : kFalse).ToString()); }
  // Counted from 1.
  void AddChoice(const GText& label, std::span<const GText> choices, std::int32_t choice) {
    // A choice of 2 for the color type takes index 1, "Process". Zero, negative and too large
    // values add no row, which also keeps the index inside the span.
    if (choice >= 1 && choice <= std::ssize(choices)) Add(label, choices[choice - 1].ToString());
  }
  template <class Numbers>
  void AddUnlessZero(const GText& label, const Numbers& numbers) {
    // A value-initialized Numbers serves as the zero to compare with. An array of 0, 0, 0, 0 adds
    // no row, but 0, 0, 5, 0 is shown in full, zeros included.
    if (numbers != Numbers{}) Add(label, Bracketed(JoinNumbers(numbers, " ")));
  }

  std::vector<InterpreterRow>& rows_;
  const GString suffix_;
};

}  // namespace

void GOInterpreteDBtoPDFReport::AddInfoItem(std::int32_t label, std::int32_t value) {
  fileInfo_.rows.push_back({{LookupMessage(label), LookupMessage(value)}});
}

void GOInterpreteDBtoPDFReport::AddInfoNumber(const GString& label, std::int32_t number) {
  fileInfo_.rows.push_back({{label, GString::GStringFromLong(number)}});
}

void GOInterpreteDBtoPDFReport::AddInfoPages(const GString& label, const GRangeSet& pages) {
  GString text;
  pages.ToString(text, 0, GString(", "), GString(" - "));
  fileInfo_.rows.push_back({{label, text}});
}

// Looks up the encoding and joins the path of fonts whose encoding comes as text, so both kinds
// get the same row.
void GOInterpreteDBtoPDFReport::AddFontRow(const GString& name, std::int32_t type, std::int32_t encoding,
                                           std::int32_t embedded, std::int32_t subset, const Place& place) {
  AddFontRowText(name, type, LookupMessage(encoding), embedded, subset, place);
}

void GOInterpreteDBtoPDFReport::AddFontRowText(const GString& name, std::int32_t type, const GString& encoding,
                                               std::int32_t embedded, std::int32_t subset, const Place& place) {
  // The five cells must keep the order of the headers in kFontColumns.
  fonts_.rows.push_back(
      RowAtPlace({name, LookupMessage(type), encoding, LookupMessage(embedded), LookupMessage(subset)}, place));
}

void GOInterpreteDBtoPDFReport::BeginColorEntry(std::int32_t label, std::int32_t value, const Place& place) {
  colors_.rows.push_back(RowAtPlace({LookupMessage(label), LookupMessage(value)}, place));
}

void GOInterpreteDBtoPDFReport::AddColorItem(std::int32_t label, std::int32_t value) {
  AddColorText(label, LookupMessage(value));
}

void GOInterpreteDBtoPDFReport::AddColorText(std::int32_t label, const GString& text) {
  colors_.rows.push_back({{LookupMessage(label), text}});
}

void GOInterpreteDBtoPDFReport::AddColorNumber(std::int32_t label, double number, std::int32_t digits) {
  AddColorText(label, GString::GStringFromDouble(number, digits));
}

void GOInterpreteDBtoPDFReport::AddColorNumbers(std::int32_t label, const GTable<double>& numbers,
                                                std::int32_t digits) {
  AddColorText(label, Bracketed(JoinNumbers(numbers, ", ", digits)));
}

void GOInterpreteDBtoPDFReport::AddImageRow(const GODBImageRow& image, const Place& place) {
  // The message IDs of the color spaces are counted from a base that comes with the image. The
  // cast makes the addition unsigned, so it cannot overflow as a signed one could.
  const auto space = [&](std::int32_t offset) {
    return LookupMessage(static_cast<std::uint32_t>(image.colorSpaceBase) + offset);
  };
  // Converting a double outside the range of the integer is undefined, so the size is limited
  // first: -5 gives 0, 640.7 gives 640 and 3e9 gives 2147483647. A NaN becomes 0, because fmax
  // returns its other argument.
  const auto whole = [](double size) { return static_cast<std::int32_t>(std::fmin(std::fmax(size, 0), INT32_MAX)); };
  std::vector<GString> cells = {
      LookupMessage(image.type),
      space(image.colorSpace),
      JoinNumbers(std::array{whole(image.pixelSize.width), whole(image.pixelSize.height)}, "x"),
      JoinNumbers(std::array{image.horizontalResolution, image.verticalResolution}, "x", 1),
      GString::GStringFromLong(place.page),
      GString::GStringFromDouble(image.angle, 1)};
  // These six flags fill the last six columns, so their order must match the end of kImageColumns.
  for (const bool flag : {image.skewed, image.flipped, image.customTransfer, image.customHalftone,
                          image.customBlackGeneration, image.customUndercolorRemoval}) {
    cells.emplace_back(flag ? "+" : "-");
  }
  images_.rows.push_back(RowAtPlace(std::move(cells), place));
  // A second color space goes on a line of its own, below the first one in the second column. That
  // line carries no link.
  if (image.secondColorSpace > 0)
    images_.rows.push_back({{GString(), GString("... ") + space(image.secondColorSpace)}});
}

void GOInterpreteDBtoPDFReport::AddOPIItem(std::int32_t label, std::int32_t value) {
  opi_.rows.push_back({{LookupMessage(label), LookupMessage(value)}});
}

void GOInterpreteDBtoPDFReport::BeginOPIEntry(const GOOpiInfo& info, const Place& place) {
  // Masked so that other bits in info.kind can neither shift the index into kKinds nor spoil the
  // comparison with kBothVersions below.
  const std::int32_t kind = info.kind & GOOpiInfo::kBothVersions;
  opi_.rows.push_back(RowAtPlace({OPIRows::kPage.ToString(), GString::GStringFromLong(place.page)}, place));
  // APR takes the place of the version in the type row, yet the rows below still depend on the
  // version bits.
  AddOPIItem(OPIRows::kType, info.isAPR ? OPIRows::kAPR : OPIRows::kKinds[kind]);
  if (kind & GOOpiInfo::kVersion13) OPIRows(opi_.rows, "").AddVersion13(info);
  // File, CropRect, Size and Overprint occur in both versions. When both are present, the suffix
  // tells them apart, as in "File" and "File (2.0)"; a single version needs none.
  if (kind & GOOpiInfo::kVersion20)
    OPIRows(opi_.rows, kind == GOOpiInfo::kBothVersions ? " (2.0)" : "").AddVersion20(info);
}
