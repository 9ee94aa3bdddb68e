// Any text as a CMap: every question that can be asked of it, alone and on top of another. Seeds: installed CMaps and
// ToUnicode streams of PDF files.

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "FontLayer/cmaps/GFCMapReader.h"

namespace {

GFCMap Read(const std::uint8_t* data, std::size_t size) {
  GMemoryInStream stream(data, static_cast<std::int32_t>(size));
  return GFCMap(GFParsedStream(GFCMapReader::Read(stream)));
}

// Checks that the listing of codes, the lookup by code and the lookup by CID agree. The counter
// bounds both loops: it stops the listing at 1000 over both passes, and what it reached then
// limits the CIDs. Five listed codes allow four CIDs, none allow none.
void Ask(const GFCMapCID& cmap, const GBuffer& string) {
  GTable<std::int32_t> cids;
  cmap.GetCIDsForString(string, cids);
  GTable<GCharCode> codes;
  cmap.SplitCodes(string, codes);
  int count = 0;
  for (const bool notdef : {false, true}) {
    for (GFCMapCIDIterator i(cmap, notdef); i.Next() && ++count < 1000;) {
      std::int32_t cid;
      if (!cmap.GetCIDForCode(i.GetCode(), cid) || cid != i.GetCID()) __builtin_trap();
    }
  }
  GCharCode code;
  for (std::int32_t cid = cmap.GetMinCID(); cid <= cmap.GetMaxCID() && --count > 0; ++cid) {
    std::int32_t back;
    // A CID without a code is passed over. If there is one, that code must lead back to the same
    // CID.
    if (cmap.GetCodeForCID(cid, code) && (!cmap.GetCIDForCode(code, back) || back != cid)) __builtin_trap();
  }
}

void Ask(const GFCMapUnicode& cmap) {
  GBuffer units, bytes;
  for (std::uint16_t unit = 0x20; unit < 0x180; ++unit) {
    if (!cmap.GetCodeForUnicode(unit, bytes)) continue;
    // A code that was found for a single unit must give exactly one unit back.
    if (!cmap.GetUnicodeForCode(GCharCode(bytes), units) || units.GetUnitCount() != 1) __builtin_trap();
  }
  // The same values as codes of one and of two bytes, which are different codes in a CMap.
  for (std::uint32_t code = 0; code < 256; ++code) {
    cmap.GetUnicodeForCode(GCharCode(code, 1), units);
    cmap.GetUnicodeForCode(GCharCode(code, 2), units);
  }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  GFCMap cmap = Read(data, size);
  if (cmap.IsEmpty()) return 0;
  // The parent is the second half of the same input; of 9 bytes it gets the last 5.
  const GFCMap half = Read(data + size / 2, size - size / 2);
  // The CMap has to be asked alone first, because SetUseCMap changes it for the second pass.
  for (const bool hasParent : {false, true}) {
    if (hasParent) {
      // A parent is only set if it is of the same kind, CID or Unicode, as the CMap.
      if (half.IsEmpty() || GFCMapCID::CanHold(half) != GFCMapCID::CanHold(cmap)) break;
      cmap.SetUseCMap(half);
    }
    if (GFCMapCID::CanHold(cmap)) {
      Ask(GFCMapCID(cmap), GBuffer::FromData(data, static_cast<std::int32_t>(size < 100 ? size : 100)));
    } else {
      Ask(GFCMapUnicode(cmap));
    }
  }
  return 0;
}
