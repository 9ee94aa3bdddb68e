/*
 * Gives callers typed handles on a shared CMap object and passes their calls on to it. The
 * constructors check the kind of the parsed stream, and each access checks it again before the
 * cast to the implementation. Lookups convert between GCharCode and the code number that the
 * tables use. The searches from a CID back to its codes walk the chain of parent CMaps and test
 * what they find against the CMap that was asked.
 */
#include "FontLayer/cmaps/GFCMap.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFException.h"
#include "FontLayer/cmaps/GFCMapImp.h"

namespace {

const GInternedName& CMapTag() { return "CMap"_name; }
const GInternedName& CIDTag() { return "CMapCID"_name; }
const GInternedName& UnicodeTag() { return "CMapUnicode"_name; }

// An empty handle fits each kind, as it holds nothing that could be of the wrong one.
bool CanHoldKind(const GFParsedStream& other, const GInternedName& tag) {
  return other.IsEmpty() || other.IsKindOf(tag);
}

// The ending of the name sets the writing mode: "X-V" gives 1, "X-H" gives 0. There is no code
// space, so SplitCodes fails on any string with bytes in it until a parent brings one.
GFParsedStream MakeEmptyCMap(const std::string& name) {
  GFCMapInfo info;
  info.name = name;
  info.supplement = 0;
  info.type = 1;
  info.writingMode = name.ends_with("-V") ? 1 : 0;
  return GFParsedStream(GMakeShared<GFCMapCIDImp>(std::move(info), nullptr, GFCodeTable()));
}

}  // namespace

GFCMap::GFCMap(GInStream& data) : GFCMap(GFParsedStream(data)) {}
GFCMap::GFCMap(const GFParsedStream& other) : GFCMap(other, CMapTag(), GFErrorCode::kCMapFormat) {}
GFCMap::GFCMap(const GFParsedStream& other, const GInternedName& tag, std::int32_t error) : GFParsedStream(other) {
  CheckKind(tag, error);
}

bool GFCMap::CanHold(const GFParsedStream& other) { return CanHoldKind(other, CMapTag()); }

// The static_cast checks nothing by itself, so CheckKind has to come first.
GFCMapImp& GFCMap::GetCMapImp() const {
  CheckKind(CMapTag(), GFErrorCode::kCMapFormat);
  return static_cast<GFCMapImp&>(GetCheckedImp());
}

std::int32_t GFCMap::GetWMode() const { return GetCMapImp().GetInfo().writingMode; }
void GFCMap::GetCMapName(std::string& name) const { name = GetCMapImp().GetInfo().name; }
void GFCMap::GetRegistry(std::string& registry) const { registry = GetCMapImp().GetInfo().registry; }
void GFCMap::GetOrdering(std::string& ordering) const { ordering = GetCMapImp().GetInfo().ordering; }
std::int32_t GFCMap::GetSupplement() const { return GetCMapImp().GetInfo().supplement; }

bool GFCMap::GetUseCMapName(std::string& name) const {
  const std::string& parent = GetCMapImp().GetInfo().useCMapName;
  if (!parent.empty()) name = parent;
  return !parent.empty();
}

bool GFCMap::GetUseCMap(GFCMap& parent) const {
  GFCMapImp* imp = GetCMapImp().GetUseCMap();
  // The raw pointer goes into a counted reference, so the parent stays alive even when this CMap
  // goes away.
  if (imp) parent = GFCMap(GFParsedStream(GSharedObject<GFParsedStreamImp>(imp)));
  return imp != nullptr;
}

// This changes the object behind the handle, so other handles on the same CMap see the new parent
// too.
void GFCMap::SetUseCMap(const GFCMap& parent) {
  if (!GetCMapImp().SetUseCMap(&parent.GetCMapImp())) throw GFException(GFErrorCode::kCMapMapType);
}

std::unique_ptr<GInStream> GFCMap::GetStream() const {
  const GInStream* source = GetCMapImp().GetSource();
  if (!source) throw GFException(GFErrorCode::kCMapNotFound);
  return source->Clone();
}

void GFCMap::GetCodeSpaceRanges(GTable<GCharCodeRange>& ranges) const {
  const GFCMapImp* last = &GetCMapImp();
  while (last->GetUseCMap()) last = last->GetUseCMap();
  ranges.Clear();
  for (const GFCMapInfo::CodeSpaceRange& range : last->GetInfo().codeSpace) {
    // A code number has its length in bytes above bit 32 and the bytes below it: 0x200008140 is
    // the two-byte code 8140. The casts cut the length off, and it goes in as the third argument.
    ranges.Append(GCharCodeRange(static_cast<std::uint32_t>(range.low), static_cast<std::uint32_t>(range.high),
                                 static_cast<std::int32_t>(range.low >> 32)));
  }
}

GFCMapCID::GFCMapCID(GInStream& data) : GFCMapCID(GFParsedStream(data)) {}
GFCMapCID::GFCMapCID(const GFParsedStream& other) : GFCMap(other, CIDTag(), GFErrorCode::kNotCIDCMap) {}
GFCMapCID GFCMapCID::GFCMapCIDFromName(const std::string& name) { return GFCMapCID(MakeEmptyCMap(name)); }

bool GFCMapCID::CanHold(const GFParsedStream& other) { return CanHoldKind(other, CIDTag()); }

GFCMapCIDImp& GFCMapCID::GetCIDImp() const {
  CheckKind(CIDTag(), GFErrorCode::kNotCIDCMap);
  return static_cast<GFCMapCIDImp&>(GetCheckedImp());
}

// Bytes that match no code come in as entries too, so a false result need not mean that the list
// is short.
bool GFCMapCID::SplitCodes(const GBuffer& bytes, GTable<GCharCode>& codes) const {
  codes.Clear();
  return GetCIDImp().SplitCodes(bytes.View(), [&](GFCodeNumber code) { codes.Append(GFGetCharCode(code)); });
}

bool GFCMapCID::GetCIDForCode(const GCharCode& code, std::int32_t& cid) const {
  return GetCIDImp().GetCIDForCode(GFGetCodeNumber(code), cid);
}

bool GFCMapCID::GetCIDsForString(const GBuffer& bytes, GTable<std::int32_t>& cids) const {
  const GFCMapCIDImp& imp = GetCIDImp();
  cids.Clear();
  bool all = true;
  const bool split = imp.SplitCodes(bytes.View(), [&](GFCodeNumber code) {
    std::int32_t cid;
    if (imp.GetCIDForCode(code, cid)) {
      cids.Append(cid);
    } else {
      // A code without a CID leaves no entry, so places in the result match the codes of the
      // string only when the call returns true.
      all = false;
    }
  });
  return split && all;
}

// The codes come from one CMap only, the first of the chain whose own table has the CID.
void GFCMapCID::GetCodesForCID(std::int32_t cid, GTable<GCharCode>& codes) const {
  const GFCMapCIDImp& imp = GetCIDImp();
  codes.Clear();
  for (const GFCMapCIDImp* cmap = &imp; cmap; cmap = cmap->GetParent()) {
    const GFCodeIndex::Codes found = cmap->GetOwnCodes(cid);
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
      std::int32_t shown;  // may be another one, by a CMap that builds on this one
      // If a parent maps code 41 to CID 34 and this CMap maps it to 500, a search for 34 finds the
      // code in the parent, but the lookup from here shows 500 and the code is left out.
      if (imp.GetCIDForCode(found[i], shown) && shown == cid) codes.Append(GFGetCharCode(found[i]));
    }
    if (!found.IsEmpty()) return;
  }
}

// When none of the codes found in one CMap passes the test, the search goes on to its parent. On
// false the result is untouched.
bool GFCMapCID::GetCodeForCID(std::int32_t cid, GCharCode& code) const {
  const GFCMapCIDImp& imp = GetCIDImp();
  for (const GFCMapCIDImp* cmap = &imp; cmap; cmap = cmap->GetParent()) {
    const GFCodeIndex::Codes found = cmap->GetOwnCodes(cid);
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
      std::int32_t shown;
      if (!imp.GetCIDForCode(found[i], shown) || shown != cid) continue;
      code = GFGetCharCode(found[i]);
      return true;
    }
  }
  return false;
}

std::int32_t GFCMapCID::GetMinCID() const { return GetCIDImp().GetMinCID(); }
std::int32_t GFCMapCID::GetMaxCID() const { return GetCIDImp().GetMaxCID(); }
bool GFCMapCID::IsUnicodeBased() const { return GetCIDImp().IsUnicodeBased(); }

GFCMapUnicode::GFCMapUnicode(GInStream& data) : GFCMapUnicode(GFParsedStream(data)) {}
GFCMapUnicode::GFCMapUnicode(const GFParsedStream& other) : GFCMap(other, UnicodeTag(), GFErrorCode::kNotUnicodeCMap) {}

bool GFCMapUnicode::CanHold(const GFParsedStream& other) { return CanHoldKind(other, UnicodeTag()); }

GFCMapUnicodeImp& GFCMapUnicode::GetUnicodeImp() const {
  CheckKind(UnicodeTag(), GFErrorCode::kNotUnicodeCMap);
  return static_cast<GFCMapUnicodeImp&>(GetCheckedImp());
}

bool GFCMapUnicode::GetUnicodeForCode(const GCharCode& code, GBuffer& units) const {
  return GetUnicodeImp().GetUnicodeForCode(GFGetCodeNumber(code), units);
}

bool GFCMapUnicode::GetCodeForUnicode(std::uint16_t unit, GBuffer& bytes) const {
  const GFCMapUnicodeImp& imp = GetUnicodeImp();
  GCharCode wanted(unit), substitute;
  // The unit itself is tried first, then the characters that may stand for it, each found from the
  // one before. The loop ends at a hit, when there is no substitute, or when the substitutes lead
  // back to the unit.
  do {
    GFCodeNumber code;
    if (imp.GetCodeForUnit(static_cast<std::uint16_t>(wanted.ToNumber()), code)) {
      GFGetCharCode(code).ToBuffer(bytes);
      return true;
    }
    if (!GUnicodeEncoding::GetInstance()->GetSubstituteCode(wanted, substitute)) return false;
    wanted = substitute;
  } while (wanted != GCharCode(unit));
  return false;
}
