/*
 * Builds a small PDF in memory: a constructor appends the objects in order, and GetBytes joins
 * them and adds the cross-reference table. The dictionaries refer to each other by fixed numbers,
 * so the order of the Add calls is a contract: 1 catalog, 2 page tree, 3 page, 4 contents, 5 font,
 * 6 descriptor, 7 font program, 8 ToUnicode, 9 descendant font, 10 glyph map. Whoever adds an
 * object in between has to renumber the references.
 */
#pragma once

#include <cstdio>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "tests/TestFolder.h"

// A PDF of one page that shows a string with a font, for other programs to judge.
class PDFWithFont {
 public:
  PDFWithFont(const GFEncoding& encoding, const GBuffer& codes, GInStream& program, const GInternedName& kind) {
    AddPage(codes, "[0 0 700 60]");
    // The name decides the casts below, so an encoding with another name has to be a
    // GFEncodingComposite.
    const bool isSimple = encoding.GetName() == "GFEncodingSimple";
    const bool isTrueType = kind == "FontTrueType"_name;
    if (isSimple) {
      AddSimpleFont(static_cast<const GFEncodingSimple&>(encoding), isTrueType);
    } else {
      AddCompositeFont(static_cast<const GFEncodingComposite&>(encoding), codes, isTrueType);
    }
    // Objects 6 to 8 of either kind.
    const char* key = isTrueType ? "FontFile2" : kind == "FontType1"_name ? "FontFile" : "FontFile3";
    // Flag 4 marks a symbolic font, 32 a nonsymbolic one. The first goes with a simple font for
    // which AddSimpleFont writes no /Encoding.
    const bool isSymbolic =
        isSimple && static_cast<const GFEncodingSimple&>(encoding).GetBaseEncodingName() == "BuiltInEncoding";
    Add(std::string("<< /Type /FontDescriptor /FontName /Test /Flags ") + (isSymbolic ? "4" : "32") +
        " /FontBBox [-200 -300 1100 1000] /ItalicAngle 0 /Ascent 900 /Descent -200 /CapHeight 700 /StemV 80 /" + key +
        " 7 0 R >>");
    GBuffer bytes;
    GInStreamReadAll(program, bytes);
    AddStream(kind == "FontCFF"_name      ? (isSimple ? "/Subtype /Type1C" : "/Subtype /CIDFontType0C")
              : kind == "FontOTFCFF"_name ? "/Subtype /OpenType"
                                          : "/Length1 " + std::to_string(bytes.GetLength()),
              bytes.ToStdString());
    GFCMapUnicode toUnicode;
    GBuffer text;
    // Without a CMap the text stays empty, but its stream is still added: it keeps number 8 taken,
    // so that the descendant font becomes 9.
    if (encoding.QueryToUnicodeCMap(toUnicode)) GInStreamReadAll(*toUnicode.GetStream(), text);
    AddStream("", text.ToStdString());
    if (!descendant_.empty()) Add(descendant_);
    if (!map_.empty()) AddStream("", map_);
  }

  // With a composite font that is not embedded; the page has room for either direction of writing.
  PDFWithFont(const GFEncodingComposite& encoding, const GBuffer& codes) {
    // Vertical text runs down from y = 20. With the default advance of one em, here 20 units, the
    // 720 units to the lower edge hold 36 glyphs.
    AddPage(codes, "[-20 -700 700 60]");
    // Empty codes leave the /W array empty, so viewers use the default width for each glyph.
    AddCompositeFont(encoding, GBuffer(), false);
    Add("<< /Type /FontDescriptor /FontName /Test /Flags 4 /FontBBox [0 -200 1000 900] /ItalicAngle 0 /StemV 80 >>");
    // The two nulls stand in for objects 7 and 8, so that the descendant font gets number 9.
    Add("null");
    Add("null");
    Add(descendant_);
  }

  std::string GetBytes() const {
    std::string out = "%PDF-1.7\n", table;
    for (std::size_t i = 0; i < objects_.size(); ++i) {
      char entry[32];
      // An entry has to be exactly 20 bytes long, including the space before the line feed,
      // because readers compute its position. The offset is taken before the object is appended to
      // `out`.
      std::snprintf(entry, sizeof entry, "%010zu 00000 n \n", out.size());
      table += entry;
      out += std::to_string(i + 1) + " 0 obj\n" + objects_[i] + "\nendobj\n";
    }
    // /Size also counts the free object 0, so five objects give 6. `start` is the offset of the
    // word xref, which follows directly.
    const std::string size = std::to_string(objects_.size() + 1), start = std::to_string(out.size());
    return out + "xref\n0 " + size + "\n0000000000 65535 f \n" + table + "trailer\n<< /Size " + size +
           " /Root 1 0 R >>\nstartxref\n" + start + "\n%%EOF\n";
  }

 private:
  static std::string ToHex(const GBuffer& bytes) {
    GBuffer hex;
    GFAppendCodeHex(GCharCode(bytes), hex);
    return hex.ToStdString();
  }
  void Add(const std::string& object) { objects_.push_back(object); }
  void AddStream(const std::string& entries, const std::string& data) {
    // /Length covers the data alone, not the line feed that separates it from endstream.
    Add("<< /Length " + std::to_string(data.size()) + " " + entries + " >>\nstream\n" + data + "\nendstream");
  }

  void AddPage(const GBuffer& codes, const std::string& box) {
    Add("<< /Type /Catalog /Pages 2 0 R >>");
    Add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
    Add("<< /Type /Page /Parent 2 0 R /MediaBox " + box + " /Contents 4 0 R /Resources << /Font << /F 5 0 R >> >> >>");
    // Written in hex, the codes may contain parentheses, backslashes or zero bytes without
    // upsetting the string.
    AddStream("", "BT /F 20 Tf 10 20 Td <" + ToHex(codes) + "> Tj ET");
  }

  void AddSimpleFont(const GFEncodingSimple& encoding, bool isTrueType) {
    std::string font = std::string("<< /Type /Font /BaseFont /Test /FontDescriptor 6 0 R /Subtype /") +
                       (isTrueType ? "TrueType" : "Type1") + " /FirstChar 0 /LastChar 255 /Widths [";
    // Each of the 256 codes needs an entry, since a width is found by its position counted from
    // /FirstChar; a code without a glyph gets 0.
    for (int code = 0; code < 256; ++code) {
      GFGlyphRef glyph;
      encoding.FindGlyphForByte(static_cast<std::uint8_t>(code), glyph);
      font += std::to_string(glyph.IsValid() ? glyph.GetWidth() : 0) + " ";
    }
    font += "]";
    if (encoding.GetBaseEncodingName() != "BuiltInEncoding") {
      font += " /Encoding << /BaseEncoding /" + encoding.GetBaseEncodingName().ToStdString() + " /Differences [";
      for (const auto& entry : encoding.GetDifferences()) {
        // The code is repeated before each name, as in "65 /A 66 /B", so the entries need not be
        // consecutive.
        font += std::to_string(entry.key) + " /" + entry.value.ToStdString() + " ";
      }
      font += "] >>";
    }
    Add(font + (encoding.HasToUnicodeCMap() ? " /ToUnicode 8 0 R >>" : " >>"));
  }

  void AddCompositeFont(const GFEncodingComposite& encoding, const GBuffer& codes, bool isTrueType) {
    std::string name, registry, ordering;
    encoding.GetCMap().GetCMapName(name);
    encoding.GetRegistry(registry);
    encoding.GetOrdering(ordering);
    Add("<< /Type /Font /Subtype /Type0 /BaseFont /Test /DescendantFonts [9 0 R] /Encoding /" + name +
        (encoding.HasToUnicodeCMap() ? " /ToUnicode 8 0 R >>" : " >>"));
    // Only kept here, as is map_: the constructors add them after objects 6 to 8.
    descendant_ = std::string("<< /Type /Font /BaseFont /Test /FontDescriptor 6 0 R /Subtype /CIDFontType") +
                  (isTrueType ? "2" : "0") + " /CIDSystemInfo << /Registry (" + registry + ") /Ordering (" + ordering +
                  ") /Supplement " + std::to_string(encoding.GetSupplement()) + " >> /W [";
    GTable<GCharCode> split;
    encoding.SplitCodes(codes, split);
    for (const GCharCode& code : split) {
      std::int32_t cid;
      // A code without a CID gets no width. The others give entries such as "34 [667]", one CID
      // with its width.
      if (!encoding.GetCIDForCode(code, cid)) continue;
      descendant_ += std::to_string(cid) + " [" + std::to_string(encoding.GetGlyphForCID(cid).GetWidth()) + "] ";
    }
    descendant_ += "]";
    if (const GFCIDToGIDMap* map = encoding.GetCIDToGIDMap()) {
      if (map->IsIdentity()) {
        descendant_ += " /CIDToGIDMap /Identity";
      } else {
        GBuffer table;
        GInStreamReadAll(*map->CreateStream(), table);
        map_ = table.ToStdString();
        descendant_ += " /CIDToGIDMap 10 0 R";
      }
    }
    descendant_ += " >>";
  }

  // The object at index i has the number i + 1 in the PDF.
  std::vector<std::string> objects_;
  std::string descendant_, map_;
};
