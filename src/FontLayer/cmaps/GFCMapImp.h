#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "FontLayer/cmaps/GFCodeTable.h"
#include "FontLayer/fonts/GFParsedStream.h"

// What a CMap says about itself, and which strings are codes.
struct GFCMapInfo {
  struct CodeSpaceRange {
    GFCodeNumber low, high;
    bool operator==(const CodeSpaceRange&) const = default;
  };

  std::string name;
  std::string useCMapName;  // the CMap that answers what this one does not map
  std::string registry, ordering;
  std::int32_t supplement = -1;
  std::int32_t type = -1;
  std::int32_t writingMode = 0;
  std::vector<CodeSpaceRange> codeSpace;  // sorted and apart

  // Joins overlapping ranges.
  void SortCodeSpace();
  std::int32_t GetMaxCodeLength() const;
  bool operator==(const GFCMapInfo&) const = default;
};

// A CMap: complete when it is made, but for the parent that it builds on.
class GFCMapImp : public GFParsedStreamImp {
 public:
  ~GFCMapImp() override;

  bool IsEqual(const GFParsedStreamImp& other) const override;
  bool IsKindOf(const GInternedName& tag) const override;
  std::int64_t GetMemoryUse() const;  // with the CMaps that it builds on

  const GFCMapInfo& GetInfo() const { return info_; }
  // Null for a CMap that was made without a text.
  const GInStream* GetSource() const { return source_.get(); }
  GFCMapImp* GetUseCMap() const { return parent_.Get(); }
  // False, and no change, when the parent maps to something else, or its chain holds this CMap or is endless.
  bool SetUseCMap(GFCMapImp* parent);

  // Calls take(GFCodeNumber) for each code of the string, and for the bytes between them that are none: readers show
  // .notdef for these and go on. False when there are such.
  template <class Take>
  bool SplitCodes(std::string_view bytes, Take take) const {
    const std::int32_t maxLength = GetMaxCodeLength();
    bool areCodes = true;
    while (!bytes.empty()) {
      const GFCodeNumber code = GetFirstCode(bytes, maxLength, areCodes);
      if (code == 0) return false;
      take(code);
      bytes.remove_prefix(code >> 32);
    }
    return areCodes;
  }

 protected:
  GFCMapImp(GFCMapInfo info, std::unique_ptr<const GInStream> source);
  virtual bool HasSameMappings(const GFCMapImp& other) const = 0;
  virtual const GFCodeTable& GetTable() const = 0;

 private:
  std::int32_t GetMaxCodeLength() const;
  // A range of the code space that has some of these codes; null for none.
  const GFCMapInfo::CodeSpaceRange* FindCodeSpace(GFCodeNumber low, GFCodeNumber high) const;
  // 0 without a code space; clears the flag for bytes that are no code.
  GFCodeNumber GetFirstCode(std::string_view bytes, std::int32_t maxLength, bool& isCode) const;

  GFCMapInfo info_;
  std::unique_ptr<const GInStream> source_;
  GSharedObject<GFCMapImp> parent_;
};

class GFCMapCIDImp final : public GFCMapImp {
 public:
  // A range of undefined characters has one CID for all.
  static constexpr std::uint32_t kNotdef = 0x80000000u;

  GFCMapCIDImp(GFCMapInfo info, std::unique_ptr<const GInStream> source, GFCodeTable cids);

  const GInternedName& GetTypeTag() const override;
  const GFCodeTable& GetCIDs() const { return cids_; }
  const GFCMapCIDImp* GetParent() const { return static_cast<const GFCMapCIDImp*>(GetUseCMap()); }
  static std::int32_t GetCID(const GFCodeTable::Range& range, GFCodeNumber code);

  bool GetCIDForCode(GFCodeNumber code, std::int32_t& cid) const;
  // The codes that this CMap itself maps to the CID, those of undefined characters last.
  GFCodeIndex::Codes GetOwnCodes(std::int32_t cid) const;
  std::int32_t GetMinCID() const;
  std::int32_t GetMaxCID() const;
  bool IsUnicodeBased() const { return isUnicodeBased_; }

 private:
  bool HasSameMappings(const GFCMapImp& other) const override;
  const GFCodeTable& GetTable() const override { return cids_; }

  GFCodeTable cids_;
  std::int32_t minCID_ = 0x7FFFFFFF, maxCID_ = -1;
  bool isUnicodeBased_;
  mutable std::unique_ptr<const GFCodeIndex> codes_;
};

class GFCMapUnicodeImp final : public GFCMapImp {
 public:
  // The values of the table are places in `texts`, where a text follows the number of its units.
  GFCMapUnicodeImp(GFCMapInfo info, std::unique_ptr<const GInStream> source, GFCodeTable places, std::u16string texts);

  const GInternedName& GetTypeTag() const override;
  bool GetUnicodeForCode(GFCodeNumber code, GBuffer& units) const;
  // The smallest code that stands for just that unit.
  bool GetCodeForUnit(std::uint16_t unit, GFCodeNumber& code) const;

 private:
  bool HasSameMappings(const GFCMapImp& other) const override;
  const GFCodeTable& GetTable() const override { return places_; }
  std::u16string_view GetText(const GFCodeTable::Range& range) const;
  const GFCodeIndex& GetCodes() const;

  GFCodeTable places_;
  std::u16string texts_;
  mutable std::unique_ptr<const GFCodeIndex> codes_;
};
