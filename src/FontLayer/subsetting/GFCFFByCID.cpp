/*
 * Rebuilds the program of a font so that its glyphs are those an encoding shows, in the order of
 * their CIDs. The encoding reports its pairs of CID and glyph to ShownGlyphs, ReadAsCFF supplies
 * the program, and GFNumberGlyphsByCID picks glyphs, charset and groups from it in step. The
 * result is written to memory and read back as a font. Failures on this way end in exceptions, not
 * in an empty font.
 */
#include "FontLayer/subsetting/GFCFFByCID.h"

#include <vector>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "FontLayer/subsetting/GFCharStringScanner.h"

namespace {

// Glyph numbers by CID, in ascending order.
class ShownGlyphs final : public GFEncodingComposite::CIDGIDProcessor {
 public:
  void ProcessCIDGID(std::int32_t cid, std::int32_t gid) override {
    pairs.emplace_back(static_cast<std::uint16_t>(cid), gid);
  }

  std::vector<std::pair<std::uint16_t, std::int32_t>> pairs;
};

// A CFF font is parsed as it is; a Type 1 font is converted first, with the drawings of the shown
// glyphs only.
GFCFF ReadAsCFF(const GFFont& font, const ShownGlyphs& shown, GFReport& report) {
  if (!GFFontType1::CanHold(font)) return GFCFF::Read(static_cast<const GFFontImp&>(*font.GetImp()).GetCFF());
  std::vector<bool> isShown(static_cast<std::size_t>(font.GetGlyphCount()));
  for (const auto& [cid, gid] : shown.pairs) isShown[static_cast<std::size_t>(gid)] = true;
  const std::unique_ptr<GFCFF> converted = GFCFFFromType1(GFFontType1(font)).Convert(report, [&](std::int32_t gid) {
    return isShown[static_cast<std::size_t>(gid)];
  });
  if (!converted) throw GFException(GFErrorCode::kNoCFFConversion);
  return std::move(*converted);
}

}  // namespace

GFFontCFF GFNumberGlyphsByCID(const GFEncodingComposite& encoding) {
  const GFFont& font = encoding.GetFont();
  ShownGlyphs shown;
  encoding.ProcessCIDGIDPairs(shown);
  GFReportException report;
  GFCFF program = ReadAsCFF(font, shown, report);

  // Glyphs of CID-keyed programs are numbered by their old CIDs.
  std::vector<std::size_t> places(65536, program.glyphs.size());
  // Going downwards lets the lowest glyph win where a CID occurs twice. A charset filled up with
  // zeros thus still leads CID 0 to glyph 0. Numbers without a glyph keep the count of glyphs as a
  // mark.
  for (std::size_t i = program.glyphs.size(); i-- > 0;) places[program.IsCIDKeyed() ? program.charset[i] : i] = i;
  // Glyph 0 must come first with CID 0, whether shown or not, so the loop below skips CID 0.
  std::vector<std::string_view> glyphs{program.glyphs.at(0)};
  std::vector<std::uint16_t> charset{0};
  std::vector<std::uint8_t> groups;
  GFCharStringScanner scanner(program);
  const auto addGroup = [&](std::size_t place) {
    // Groups run parallel to the glyphs, or stay empty when the program has none.
    if (!program.groups.empty()) groups.push_back(program.groups[place]);
  };
  addGroup(0);
  for (const auto& [cid, gid] : shown.pairs) {
    const std::size_t place = places[static_cast<std::size_t>(gid)];
    if (cid == 0 || place >= program.glyphs.size()) continue;
    // The scanner takes places in the old order, so the program's lists may be replaced only after
    // the loop.
    scanner.Scan(place);
    glyphs.push_back(program.glyphs[place]);
    charset.push_back(cid);
    addGroup(place);
  }
  // Letters put together from an accent and another letter find these by name, which CID-keyed programs don't have.
  if (scanner.GetParts().any()) throw GFException(GFErrorCode::kNoCFFConversion);
  program.glyphs = std::move(glyphs);
  program.charset = std::move(charset);
  program.groups = std::move(groups);

  std::string registry, ordering;
  encoding.GetRegistry(registry);
  encoding.GetOrdering(ordering);
  const double supplement = encoding.GetSupplement();
  // IsCIDKeyed looks for this operator, so a program keyed by names becomes CID-keyed here; the
  // places above had to be found before.
  program.top.Set(kCFFROS, {double(program.AddString(registry)), double(program.AddString(ordering)), supplement});
  // The CIDs ascend, so the last is the highest: 1200 gives a count of 1201.
  program.top.Set(kCFFCIDCount, {double(program.charset.back()) + 1});
  // These identify one particular program, which this no longer is.
  for (const std::uint16_t op : {kCFFUniqueID, kCFFXUID, kCFFUIDBase}) program.top.Remove(op);

  GBuffer bytes;
  if (!GFCFFToCFF(program).Write(bytes, report)) throw GFException(GFErrorCode::kNoCFFConversion);
  GMemoryInStream stream(std::move(bytes));
  const GFFontCFF result(stream);
  if (result.IsEmpty()) throw GFException(GFErrorCode::kNoCFFConversion);
  auto& made = static_cast<GFFontImp&>(*result.GetImp());
  made.SetMarks(static_cast<const GFFontImp&>(*font.GetImp()).GetMarks());
  return result;
}
