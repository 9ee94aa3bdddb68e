#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Operators of CFF dictionaries; those of two bytes begin with 12.
enum GFCFFOperator : std::uint16_t {
  kCFFVersion = 0,
  kCFFNotice = 1,
  kCFFFullName = 2,
  kCFFFamilyName = 3,
  kCFFWeight = 4,
  kCFFFontBBox = 5,
  kCFFBlueValues = 6,
  kCFFOtherBlues = 7,
  kCFFFamilyBlues = 8,
  kCFFFamilyOtherBlues = 9,
  kCFFStdHW = 10,
  kCFFStdVW = 11,
  kCFFUniqueID = 13,
  kCFFXUID = 14,
  kCFFCharset = 15,
  kCFFEncoding = 16,
  kCFFCharStrings = 17,
  kCFFPrivate = 18,
  kCFFSubrs = 19,
  kCFFDefaultWidthX = 20,
  kCFFNominalWidthX = 21,
  kCFFCopyright = 0xC00,
  kCFFIsFixedPitch = 0xC01,
  kCFFItalicAngle = 0xC02,
  kCFFCharstringType = 0xC06,
  kCFFFontMatrix = 0xC07,
  kCFFForceBold = 0xC0E,
  kCFFPostScript = 0xC15,
  kCFFBaseFontName = 0xC16,
  kCFFROS = 0xC1E,
  kCFFCIDCount = 0xC22,
  kCFFUIDBase = 0xC23,
  kCFFFDArray = 0xC24,
  kCFFFDSelect = 0xC25,
  kCFFFontName = 0xC26,
};

// Operators with their operands, which stay as they were written.
class GFCFFDict {
 public:
  struct Entry {
    std::uint16_t op;
    std::string operands;
  };

  GFCFFDict() = default;
  explicit GFCFFDict(std::string_view bytes);

  bool Has(std::uint16_t op) const { return Find(op) != nullptr; }
  double GetNumber(std::uint16_t op, std::size_t index, double absent) const;
  std::vector<double> GetNumbers(std::uint16_t op) const;
  // Replaces the operands.
  void Set(std::uint16_t op, const std::vector<double>& numbers);
  void Remove(std::uint16_t op);
  std::vector<Entry>& GetEntries() { return entries_; }
  const std::vector<Entry>& GetEntries() const { return entries_; }
  std::string Write() const;

 private:
  const Entry* Find(std::uint16_t op) const;

  std::vector<Entry> entries_;
};

// A CFF program taken apart. Charstrings, subroutines and texts are slices of the data or of pieces made for it.
struct GFCFF {
  struct Private {
    GFCFFDict dict;  // of a CID-keyed program, what stands for its group of glyphs
    GFCFFDict privateDict;
    std::vector<std::string_view> subrs;
  };

  std::string name;
  GFCFFDict top;  // without the places of the other parts
  std::vector<std::string_view> strings;
  std::vector<std::string_view> globalSubrs;
  std::vector<std::string_view> glyphs;
  std::vector<std::uint16_t> charset;                             // CID, or number of the name, by glyph
  std::vector<Private> privates;                                  // one for each group of glyphs; at least one
  std::vector<std::uint8_t> groups;                               // group by glyph; empty when there is only one
  int encoding = 0;                                               // 0 Standard, 1 Expert, -1 the codes below
  std::vector<std::uint8_t> codes;                                // of glyph 1 and those behind it
  std::vector<std::pair<std::uint8_t, std::uint16_t>> moreCodes;  // code and number of the glyph's name

  // Throws 700022 when the data are no CFF program or a damaged one. They must outlive the object, unless Keep has
  // them.
  static GFCFF Read(std::string_view data);

  bool IsCIDKeyed() const { return top.Has(kCFFROS); }
  std::string_view GetString(std::size_t number) const;
  // The number of a text; 0 when there is no room for another. Texts that are not standard are added each time.
  std::uint16_t AddString(std::string_view text);
  const Private& GetPrivate(std::size_t glyph) const { return privates[glyph < groups.size() ? groups[glyph] : 0]; }
  // Storage for a piece that the object refers to.
  std::string_view Keep(std::string piece) { return storage->emplace_back(std::move(piece)); }

  std::shared_ptr<std::deque<std::string>> storage = std::make_shared<std::deque<std::string>>();
};
