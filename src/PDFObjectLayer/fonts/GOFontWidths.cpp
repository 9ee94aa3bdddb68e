/*
 * Turns glyph metrics into the width entries of font dictionaries. For simple fonts it measures
 * all 256 codes, picks a missing width and writes the shortest range of codes that covers the
 * others. For CIDFonts it takes glyph 0 as the default, collects the CIDs that differ from it and
 * packs them into runs. Comparisons use exact or nearly exact values; rounding to whole numbers
 * comes only when the numbers are written, except where exact defaults are asked for.
 */
#include "PDFObjectLayer/fonts/GOFontWidths.h"

#include <array>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectLayer/fonts/GOCIDMetrics.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"

namespace {

// Writes the metrics of CIDs in the two forms that PDF has: "first last values" for a run of equal ones, and "first
// [values]" for others that follow each other. A run of two stays in its list.
template <std::size_t kCount>
class CIDMetricsWriter {
 public:
  explicit CIDMetricsWriter(const GADoc& doc) : doc_(doc), array_(doc) {}

  // CIDs must come in ascending order, since only the last run can grow. The values are compared
  // unrounded: 500.1 and 500.2 make two runs, although both are written as 500.
  void Add(std::int32_t cid, const std::array<double, kCount>& values) {
    if (!runs_.empty() && runs_.back().last + 1 == cid && runs_.back().values == values) {
      runs_.back().last = cid;
    } else {
      runs_.push_back({cid, cid, values});
    }
  }

  // Widths of 500 for CIDs 5 to 7, 600 for 8 and 700 for 9 make three runs and come out as 5 7 500
  // 8 [600 700].
  GAArray Finish() {
    for (std::size_t i = 0; i < runs_.size();) {
      const Run& run = runs_[i];
      array_.Append(GANumber(doc_, run.first));
      // A run of several CIDs that starts an entry takes the range form, and so does a lone CID
      // without a direct successor, as in 9 9 500. Only a single CID that is followed opens a
      // list.
      if (run.last > run.first || !IsFollowed(i)) {
        array_.Append(GANumber(doc_, run.last));
        AppendValues(run, array_);
        ++i;
        continue;
      }
      const GAArray list(doc_);
      do {
        for (std::int32_t cid = runs_[i].first; cid <= runs_[i].last; ++cid) AppendValues(runs_[i], list);
      } while (IsFollowed(i++) && runs_[i].last - runs_[i].first < 2);
      array_.Append(list);
    }
    return array_;
  }

 private:
  struct Run {
    std::int32_t first, last;
    std::array<double, kCount> values;
  };
  bool IsFollowed(std::size_t i) const { return i + 1 < runs_.size() && runs_[i + 1].first == runs_[i].last + 1; }
  void AppendValues(const Run& run, const GAArray& to) const {
    for (const double value : run.values) to.Append(GOCreateMetric(doc_, value));
  }

  GADoc doc_;
  GAArray array_;
  std::vector<Run> runs_;
};

}  // namespace

// With a missing width of 0, and only codes 65 and 67 at 600 and 700, the result is 65, 67 and
// [600 0 700]: a missing code between two others still needs its place, because the array is
// indexed by code.
GOSimpleWidths GOSimpleWidths::FromCodes(const std::function<double(std::uint8_t)>& getWidth, double missingWidth,
                                         const GADoc& doc) {
  std::array<double, 256> all;
  std::int32_t first = -1, last = -1;
  for (std::int32_t code = 0; code < 256; ++code) {
    all[code] = getWidth(static_cast<std::uint8_t>(code));
    if (all[code] == missingWidth) continue;
    if (first < 0) first = code;
    last = code;
  }
  const bool areAllMissing = first < 0;
  // Keeps the array from being empty; the one entry for code 32 equals the missing width.
  if (areAllMissing) first = last = ' ';
  const GAArray widths(doc, kGAIndirect);
  for (std::int32_t code = first; code <= last; ++code) widths.Append(GOCreateMetric(doc, all[code]));
  return {first, last, widths, areAllMissing};
}

void GOSimpleWidths::PutInto(const GADict& font) const {
  font.Put("FirstChar"_name, GANumber(font.GetDoc(), firstChar));
  font.Put("LastChar"_name, GANumber(font.GetDoc(), lastChar));
  font.Put("Widths"_name, widths);
}

// If codes 0 to 31 are 250 wide and codes 200 to 255 are 600 wide, the runs are 32 and 56 long and
// 600 wins. A tie goes to the low end. Taking the longer run as the missing width lets the most
// codes be cut off at one end of the array.
double GOGetDominantWidth(const GFEncodingSimple& encoding) {
  const auto width = [&](std::int32_t code) {
    return encoding.GetGlyphForByte(static_cast<std::uint8_t>(code)).GetWidth();
  };
  const double lowest = width(0), highest = width(255);
  std::int32_t lowRun = 1, highRun = 1;
  while (lowRun < 256 && GDoubleEqual(width(lowRun), lowest)) ++lowRun;
  while (highRun < 256 && GDoubleEqual(width(255 - highRun), highest)) ++highRun;
  return highRun > lowRun ? highest : lowest;
}

GOSimpleWidths GOBuildSimpleWidths(const GFEncodingSimple& encoding, double missingWidth, const GADoc& doc) {
  const auto getWidth = [&](std::uint8_t code) {
    GFGlyphRef glyph;  // .notdef for a code without one
    // The result decides, not the glyph: the width of .notdef may differ from the missing one and
    // would stretch the range of codes.
    return encoding.FindGlyphForByte(code, glyph) ? glyph.GetWidth() : missingWidth;
  };
  return GOSimpleWidths::FromCodes(getWidth, missingWidth, doc);
}

void GOWriteSimpleWidths(const GADict& font, const GFEncodingSimple& encoding) {
  const double missingWidth = GOGetDominantWidth(encoding);
  const GOSimpleWidths widths = GOBuildSimpleWidths(encoding, missingWidth, font.GetDoc());
  // The descriptor must be there before "MissingWidth" can be put into it; one that exists is
  // kept.
  if (font.Get("FontDescriptor"_name).IsNull()) font.Put("FontDescriptor"_name, GOCreateFontDescriptor(font, encoding));
  font.GetDict("FontDescriptor"_name).Put("MissingWidth"_name, GOCreateMetric(font.GetDoc(), missingWidth));
  widths.PutInto(font);
}

// Glyph 0 gives the defaults because the walk over the CIDs leaves out those that show it, so that
// they have no entry of their own and depend on the default.
GOCompositeArrayCreator::GOCompositeArrayCreator(const GFEncodingComposite& encoding, const GADoc& doc)
    : encoding_(encoding), doc_(doc) {
  const GFGlyphRef notdef = encoding.GetFont().GetGlyph(0);
  width_ = notdef.GetWidth();
  verticalDisplacement_ = notdef.GetVerticalDisplacement();
  verticalOriginY_ = notdef.GetVerticalOriginY();
}

GAArray GOCompositeArrayCreator::CreateWArray() const {
  CIDMetricsWriter<1> writer(doc_);
  GOForEachCIDAndGlyph(encoding_, [&](std::int32_t cid, std::int32_t gid) {
    const double width = encoding_.GetFont().GetGlyph(gid).GetWidth();
    if (width != width_) writer.Add(cid, {width});
  });
  return writer.Finish();
}

GAArray GOCompositeArrayCreator::CreateW2Array() const {
  CIDMetricsWriter<3> writer(doc_);
  GOForEachCIDAndGlyph(encoding_, [&](std::int32_t cid, std::int32_t gid) {
    const GFGlyphRef glyph = encoding_.GetFont().GetGlyph(gid);
    const std::array values{glyph.GetVerticalDisplacement(), glyph.GetVerticalOriginX(), glyph.GetVerticalOriginY()};
    // The default pair of vertical metrics has no horizontal origin; it is implied as half the
    // glyph's own width. A glyph 600 wide with its origin at 300 can thus be left out if its other
    // two values match.
    if (values != std::array{verticalDisplacement_, glyph.GetWidth() / 2, verticalOriginY_}) writer.Add(cid, values);
  });
  return writer.Finish();
}

GANumber GOCompositeArrayCreator::CreateDefault(double value, Defaults defaults) const {
  return defaults == kExact ? GANumber(doc_, value) : GOCreateMetric(doc_, value);
}

void GOCompositeArrayCreator::PutWidths(const GADict& cidFont, const GAArray& widths, Defaults defaults) const {
  // An array without elements is swapped for an empty handle, so that an older "W" is removed and
  // not left to contradict the new default.
  GOSetFontEntry(cidFont, "W"_name, widths.GetCount() > 0 ? widths : GAArray());
  GOSetFontEntry(cidFont, "DW"_name,
                 GDoubleEqual(width_, GOCIDMetrics::kDefaultWidth) ? GANumber() : CreateDefault(width_, defaults));
}

void GOCompositeArrayCreator::PutVerticalMetrics(const GADict& cidFont, const GAArray& metrics,
                                                 Defaults defaults) const {
  // Stays an empty handle when there are no vertical metrics or when both values equal the
  // format's defaults, which removes "DW2" below. An array that is valid but empty still lets
  // "DW2" be written. The origin comes before the displacement in the pair.
  GAArray pair;
  if (metrics.IsValid() && !GDoubleEqual2(verticalOriginY_, verticalDisplacement_, GOCIDMetrics::kDefaultVerticalOrigin,
                                          GOCIDMetrics::kDefaultVerticalDisplacement)) {
    pair = GAArray(doc_);
    pair.Append(CreateDefault(verticalOriginY_, defaults));
    pair.Append(CreateDefault(verticalDisplacement_, defaults));
  }
  GOSetFontEntry(cidFont, "W2"_name, metrics.IsValid() && metrics.GetCount() > 0 ? metrics : GAArray());
  GOSetFontEntry(cidFont, "DW2"_name, pair);
}

void GOWriteCIDWidths(const GADict& cidFont, const GFEncodingComposite& encoding) {
  const GOCompositeArrayCreator creator(encoding, cidFont.GetDoc());
  const GAArray widths = creator.CreateWArray();
  // For horizontal writing the empty handle clears vertical entries left from before.
  const GAArray verticalMetrics = encoding.GetWritingMode() == 1 ? creator.CreateW2Array() : GAArray();
  creator.PutWidths(cidFont, widths, GOCompositeArrayCreator::kRounded);
  creator.PutVerticalMetrics(cidFont, verticalMetrics, GOCompositeArrayCreator::kRounded);
}

void GOForEachCIDAndGlyph(const GFEncodingComposite& encoding,
                          const std::function<void(std::int32_t, std::int32_t)>& visit) {
  struct Forwarder final : GFEncodingComposite::CIDGIDProcessor {
    explicit Forwarder(const std::function<void(std::int32_t, std::int32_t)>& visit) : visit(visit) {}
    void ProcessCIDGID(std::int32_t cid, std::int32_t gid) override { visit(cid, gid); }
    // A reference is enough, as the forwarder doesn't outlive this call.
    const std::function<void(std::int32_t, std::int32_t)>& visit;
  } forwarder(visit);
  encoding.ProcessCIDGIDPairs(forwarder);
}
