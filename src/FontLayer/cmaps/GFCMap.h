#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "FontLayer/fonts/GFParsedStream.h"

class GFCMapImp;
class GFCMapCIDImp;
class GFCMapUnicodeImp;

// Handle on a CMap: it cuts strings into character codes and maps the codes to CIDs (GFCMapCID) or to Unicode text
// (GFCMapUnicode). Texts are in the default encoding. Every call on an empty handle raises 700010.
class GFCMap : public GFParsedStream {
 public:
  GFCMap() = default;
  // 700041 when that is no CMap.
  explicit GFCMap(GInStream& data);
  explicit GFCMap(const GFParsedStream& other);
  static GFCMap GFCMapFromStream(GInStream& data) { return GFCMap(data); }
  static GFCMap GFCMapFromHandle(const GFParsedStream& other) { return GFCMap(other); }
  static bool CanHold(const GFParsedStream& other);
  // As the constructor; a handle that does not fit changes nothing.
  void AssignFrom(const GFParsedStream& other) { *this = GFCMap(other); }

  // 0 horizontal, 1 vertical.
  std::int32_t GetWMode() const;
  void GetCMapName(std::string& name) const;
  void GetRegistry(std::string& registry) const;
  void GetOrdering(std::string& ordering) const;
  std::int32_t GetSupplement() const;
  // False, and the result untouched, when the CMap builds on no other.
  bool GetUseCMapName(std::string& name) const;
  bool GetUseCMap(GFCMap& parent) const;
  // The CMap that answers what this one does not map. 700044 when it maps to something else; a parent whose chain holds
  // this CMap, or over a hundred others, is refused by the same code.
  void SetUseCMap(const GFCMap& parent);
  // A new stream of the text it was read from; 700040 when there was none.
  std::unique_ptr<GInStream> GetStream() const;
  // Those of the last CMap of the chain.
  void GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const;

 protected:
  GFCMap(const GFParsedStream& other, const GInternedName& tag, std::int32_t error);
  GFCMapImp& GetCMapImp() const;
};

class GFCMapCID : public GFCMap {
 public:
  GFCMapCID() = default;
  // 700043 when that maps to something else.
  explicit GFCMapCID(GInStream& data);
  explicit GFCMapCID(const GFParsedStream& other);
  static GFCMapCID GFCMapCIDFromStream(GInStream& data) { return GFCMapCID(data); }
  static GFCMapCID GFCMapCIDFromHandle(const GFParsedStream& other) { return GFCMapCID(other); }
  // An empty CMap that only has a name.
  static GFCMapCID GFCMapCIDFromName(const std::string& name);
  static bool CanHold(const GFParsedStream& other);
  void AssignFrom(const GFParsedStream& other) { *this = GFCMapCID(other); }

  // False when the string does not end with a whole code; the codes before that place stay in the result.
  bool SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const;
  bool GetCIDForCode(const GCharCode& code, std::int32_t& cid) const;
  // False when a code has no CID; the result then holds those of the others.
  bool GetCIDsForString(const GBuffer& bytes, GTable<std::int32_t>& cids) const;
  void GetCodesForCID(std::int32_t cid, GTable<GCharCode>& codes) const;
  bool GetCodeForCID(std::int32_t cid, GCharCode& code) const;
  // The largest int and -1 when it maps nothing.
  std::int32_t GetMinCID() const;
  std::int32_t GetMaxCID() const;
  // Whether its codes are UTF-16 units.
  bool IsUnicodeBased() const;

 private:
  friend class GFCMapCIDIterator;
  GFCMapCIDImp& GetCIDImp() const;
};

class GFCMapUnicode : public GFCMap {
 public:
  GFCMapUnicode() = default;
  // 700042 when that maps to something else.
  explicit GFCMapUnicode(GInStream& data);
  explicit GFCMapUnicode(const GFParsedStream& other);
  static GFCMapUnicode GFCMapUnicodeFromStream(GInStream& data) { return GFCMapUnicode(data); }
  static bool CanHold(const GFParsedStream& other);
  void AssignFrom(const GFParsedStream& other) { *this = GFCMapUnicode(other); }

  // The text as 16-bit units in host order.
  bool GetUnicodeForCode(const GCharCode& code, GBuffer& units) const;
  // The bytes of the smallest code that gives the unit or a character that can stand for it.
  bool GetCodeForUnicode(std::uint16_t unit, GBuffer& bytes) const;

 private:
  GFCMapUnicodeImp& GetUnicodeImp() const;
};
