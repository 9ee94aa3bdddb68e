#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "FontLayer/fonts/GFTableReader.h"

// The tables of a TrueType or OpenType font, as slices of its data, which must outlive the object.
class GFSFNT {
 public:
  struct Table {
    std::uint32_t tag;
    std::string_view bytes;
  };

  GFSFNT() = default;
  // Without tables when the data are no such font, or the collection has no font of that number.
  explicit GFSFNT(std::string_view data, std::uint32_t fontInCollection = 0);

  static constexpr std::uint32_t Tag(const char (&text)[5]) {
    std::uint32_t tag = 0;
    for (int i = 0; i < 4; ++i) tag = tag << 8 | static_cast<std::uint8_t>(text[i]);
    return tag;
  }
  bool IsValid() const { return !tables_.empty(); }
  bool IsCollection() const { return isCollection_; }
  // Whether the data end before a table does.
  bool IsCutOff() const { return isCutOff_; }
  std::uint32_t GetVersion() const { return version_; }
  const std::vector<Table>& GetTables() const { return tables_; }
  // Empty when it is missing.
  GFTableReader GetTable(const char (&tag)[5]) const { return FindTable(Tag(tag)); }
  bool HasTable(const char (&tag)[5]) const { return GetTable(tag).GetLength() > 0; }

  // The text of the name table under that number, in UTF-8: the English one where there are several.
  bool GetName(std::uint32_t number, std::string& text) const;
  // In every language.
  void GetNames(std::uint32_t number, std::vector<std::string>& texts) const;

  // A font of its own from tables, with checksums and in the order that the format asks for.
  static GBuffer Write(std::uint32_t version, std::vector<Table> tables);

 private:
  std::string_view FindTable(std::uint32_t tag) const;

  std::vector<Table> tables_;
  std::uint32_t version_ = 0;
  bool isCollection_ = false, isCutOff_ = false;
};

// The maker's name for the four-letter mark in the table OS/2; null when it is not known.
const char* GFGetVendorName(std::string_view mark);
