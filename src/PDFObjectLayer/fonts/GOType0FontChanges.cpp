// The operations of GOType0FontResource that keep its dictionaries in step with a new program, name or encoding.

#include <utility>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/subsetting/GFCFFByCID.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOCIDMetrics.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "pdf-core/objects/GADoc.h"

namespace {

std::string GetNameOfCMap(const GFCMap& cmap) {
  std::string name;
  cmap.GetCMapName(name);
  return name;
}

// Registry, ordering and supplement all have to match: Adobe-Japan1-4 and Adobe-Japan1-6 count as
// different, so ApplyCompositeEncoding writes new widths between them.
bool HaveSameCollection(const GFEncodingComposite& a, const GFEncodingComposite& b) {
  std::string registryA, registryB, orderingA, orderingB;
  a.GetRegistry(registryA);
  b.GetRegistry(registryB);
  a.GetOrdering(orderingA);
  b.GetOrdering(orderingB);
  return registryA == registryB && orderingA == orderingB && a.GetSupplement() == b.GetSupplement();
}

}  // namespace

// The program.

bool GOType0FontResource::RemoveCIDToGIDMap() {
  const GADict descendant = GetDescendantFont();
  if (!descendant.Contains("CIDToGIDMap"_name)) return false;
  descendant.Remove("CIDToGIDMap"_name);
  // The cached encoding may still hold the removed table.
  encoding_.Reset();
  return true;
}

void GOType0FontResource::WriteCIDToGIDMap() {
  if (GetCIDFontType() != kCIDFontType2) return;
  // Built on a copy, as GetCompositeEncoding hands out the cached object itself.
  GFEncodingComposite encoding(*GetCompositeEncoding());
  encoding.BuildCIDToGIDMap();
  const GAObject map = GOCreateCIDToGIDMap(GetObject().GetDoc(), encoding);
  if (map.IsValid()) GetDescendantFont().Put("CIDToGIDMap"_name, map);
}

// The stream that is to stand for a CMap's name; empty where the entry stays.
GAObject GOType0FontResource::CreateEmbeddedEncoding() const {
  // A stored stream needs no replacement and an Identity name stays; another name, such as
  // 90ms-RKSJ-H, gets a stream made from the CMap that GetCMap loaded for it.
  const GAObject stored = GetDictionary().Get("Encoding"_name);
  if (!stored.Is(kGAName) || GOIsIdentityCMapName(GAName::FromObject(stored).GetName().View())) return {};
  return GOCreateCMapStream(GetObject().GetDoc(), GetCMap());
}

// True when the entry ends up as a name or a stream, so also where nothing was replaced.
bool GOType0FontResource::EmbedEncodingCMap() {
  if (const GAObject stream = CreateEmbeddedEncoding(); stream.IsValid()) GetDictionary().Put("Encoding"_name, stream);
  return GetDictionary().Get("Encoding"_name).Is(kGAName | kGAStream);
}

// The stream gives way to a name only if a CMap of that name can be loaded and equals the embedded
// one. A stream that has a known name but other mappings stays, and the result is false. Without a
// stream there is nothing to do, which counts as success.
bool GOType0FontResource::ReplaceEmbeddedCMapByName() {
  const GADict font = GetDictionary();
  if (!font.Get("Encoding"_name).Is(kGAStream)) return true;
  const GFCMapCID own = GetCMap();
  const GBuffer name = GBuffer::FromStdString(GetNameOfCMap(own));
  GFCMap predefined;
  if (!GOObjectFactory::GetInstance()->LoadNamedCMap(GODecodeFontName(name), predefined) || predefined != own)
    return false;
  font.Put("Encoding"_name, GAName(font.GetDoc(), name));
  return true;
}

GFFont GOType0FontResource::FitProgram(const GFFont& program) const {
  constexpr std::int32_t kUseOfSubset = 3;
  // The table of a CIDFontType2 finds the glyphs where they are.
  if (GetCIDFontType() != kCIDFontType0 || GFFontTrueType::CanHold(program)) return program;
  // The program is tried on a copy of the encoding, so the cached one doesn't change. It is
  // renumbered by CID only if that trial finds no glyph numbers and its embedding permissions
  // allow a subset.
  GFEncodingComposite encoding(*GetCompositeEncoding());
  encoding.SetForeignProgram(true);
  encoding.SetFont(program);
  if (encoding.HasGlyphNumbers() || !program.IsEmbeddingAllowed(kUseOfSubset)) return program;
  return GFNumberGlyphsByCID(encoding);
}

GOType0FontResource::ProgramTables GOType0FontResource::GetProgramTables() const {
  return {GetDictionary().Get("Encoding"_name), GetDescendantFont().Get("CIDToGIDMap"_name)};
}

// Works out the new entries while the old program and dictionaries can still be read, and returns
// a step that writes them. Until that step runs, neither dictionary changes. An empty result means
// that no step was prepared.
GOFontResource::Finish GOType0FontResource::PrepareForProgram(const GFFont& program, Origin origin) {
  const GADict font = GetDictionary(), descendant = GetDescendantFont();
  // Emptied before the early returns, so that tables meant for one program can't slip into the
  // next call.
  const ProgramTables reused = std::exchange(reused_, {});
  if (!font.Get("Encoding"_name).Is(kGAName | kGAStream)) return nullptr;
  // Subsets of such programs are bare, and readers show none of a bare one in a CIDFontType2.
  if (origin == Origin::kSubset && GetCIDFontType() == kCIDFontType2 && GFFontOTFCFF::CanHold(program)) return nullptr;
  // An embedded program's map also serves its subsets and other forms. It has to be made now: once there is a program,
  // a font without a map reads as one with the identity.
  const bool keepsMap = IsEmbedded() && origin != Origin::kInstalled;
  GAObject map;
  if (GetCIDFontType() == kCIDFontType2 && !keepsMap && reused.map.Is(kGAName | kGAStream)) {
    map = reused.map;
  } else if (GetCIDFontType() == kCIDFontType2 && !keepsMap) {
    // The copy drops its old table and takes the new program first, since the new table has to
    // lead to that program's glyphs.
    GFEncodingComposite encoding(*GetCompositeEncoding());
    encoding.SetCIDToGIDMap(nullptr);
    if (!program.IsEmpty()) encoding.SetFont(program);
    encoding.SetForeignProgram(true);
    if (!encoding.IsEmptyFallbackCollection()) encoding.BuildCIDToGIDMap();
    map = GOCreateCIDToGIDMap(font.GetDoc(), encoding);
  }
  // For a CIDFontType2 with keepsMap, a stream stays and anything else becomes the name Identity.
  // Without keepsMap the reused or newly built table is written, or Identity where there is none.
  const bool hasMap = keepsMap && descendant.Get("CIDToGIDMap"_name).Is(kGAStream);
  if (GetCIDFontType() == kCIDFontType2 && !hasMap && !map.IsValid()) map = GAName(font.GetDoc(), "Identity"_name);
  const GAObject cmap = reused.encoding.Is(kGAName | kGAStream) ? reused.encoding : CreateEmbeddedEncoding();
  return [font, descendant, hasMap, map, cmap] {
    if (!hasMap) GOSetFontEntry(descendant, "CIDToGIDMap"_name, map);
    if (cmap.IsValid()) font.Put("Encoding"_name, cmap);
  };
}

// Where the text being visited shows that the font's CIDs are mere glyph numbers, whatever collection it names: the
// encoding with the collection that says so.
GSharedObject<GFEncodingComposite> GOType0FontResource::GetEncodingAsIdentity() const {
  const GOTextBase* text = dynamic_cast<const GOTextBase*>(GOContextStack::GetCurrentElement());
  if (!text || !text->CheckIdentityCodes()) return {};
  const auto encoding = GMakeShared<GFEncodingComposite>(*GetCompositeEncoding());
  encoding->SetCharacterCollectionOnly("Adobe", "Identity", 0);
  return encoding;
}

bool GOType0FontResource::Unembed() {
  GSharedObject<GFEncodingComposite> identity;
  GOTryFontStep([&] { identity = GetEncodingAsIdentity(); });  // while the program is there to compare with
  const bool hadProgram = GOFontResource::Unembed();
  if (identity) GOWriteCIDSystemInfo(GetDescendantFont(), *identity);
  // Called on its own, not within the return expression, where || would skip it and leave the map
  // in place whenever there was a program.
  const bool hadMap = RemoveCIDToGIDMap();
  GOTryFontStep([&] { ReplaceEmbeddedCMapByName(); });  // a damaged CMap stays as it is
  ResetCaches();
  return hadProgram || hadMap;
}

// Writes the CIDSet, one bit for each CID whose glyph was kept, high bit first. CID 10 goes into
// byte 10 / 8 = 1 as 0x80 >> 2 = 0x20, once the buffer has grown to two bytes.
void GOType0FontResource::OnSubset(const GFSubsetterBase& subsetter) {
  const GADict descriptor = GetFontDescriptorDict();
  GFEncodingComposite encoding(*GetCompositeEncoding());
  // The glyph numbers have to be those of the subsetter's font, or IsGlyphKept would be asked
  // about other glyphs.
  if (!encoding.GetFont().IsSame(subsetter.GetFont())) encoding.SetFont(subsetter.GetFont());
  GBuffer bits;
  const auto add = [&](std::int32_t cid) {
    while (bits.GetLength() <= cid / 8) bits.AppendByte(0);
    bits.GetWritable()[cid / 8] |= static_cast<std::uint8_t>(0x80 >> cid % 8);
  };
  add(0);  // every subset has .notdef
  GOForEachCIDAndGlyph(encoding, [&](std::int32_t cid, std::int32_t gid) {
    if (cid <= GOCIDMetrics::kMaxCID && subsetter.IsGlyphKept(gid)) add(cid);
  });
  GMemoryInStream data(bits);
  descriptor.Put("CIDSet"_name, GOCreateFontStream(descriptor.GetDoc(), data));
  cidSet_.reset();
}

// The name.

void GOType0FontResource::SetFontName(const GString& name) {
  // All descendants are checked and collected before any name is written, so a BaseFont that isn't
  // a name throws with the names unchanged.
  std::vector<std::pair<GADict, GADict>> described;
  const GAArray descendants = GetDictionary().GetArray("DescendantFonts"_name);
  for (std::int32_t i = 0; i < descendants.GetCount(); ++i) {
    const GADict descendant = descendants.GetDictAt(i);
    if (!descendant.Get("BaseFont"_name).Is(kGAName)) throw GAExWrongObjectType();
    described.emplace_back(descendant, descendant.GetDict("FontDescriptor"_name));
  }
  // Has to be worked out before the names change, as afterwards they would match. An embedded font
  // keeps its program under a new name, so its caches can stay.
  const bool findsOtherFont = !IsEmbedded() && (GetFontName(false) != name || GetDisplayName() != name);
  GOFontResource::SetFontName(name);
  const GBuffer bytes = GOEncodeFontName(name);
  for (const auto& [descendant, descriptor] : described) {
    descendant.Put("BaseFont"_name, GAName(descendant.GetDoc(), bytes));
    descriptor.Put("FontName"_name, GAName(descendant.GetDoc(), bytes));
  }
  if (findsOtherFont) ResetCaches();
}

// The encoding.

void GOType0FontResource::SetEncoding(const GSharedObject<GFEncoding>& encoding, bool force) {
  const GSharedObject<GFEncodingComposite> composite(dynamic_cast<GFEncodingComposite*>(encoding.Get()));
  // An empty handle ends up here too, while ApplyCompositeEncoding returns quietly on one.
  if (!composite) throw GOSimpleException(GException::kGeneral);
  ApplyCompositeEncoding(composite, force);
}

// Reads the old state and makes the new table, widths and metrics first, then writes the entries,
// then sets the caches. A table that can't be made therefore throws before an entry is replaced.
// The cached encoding is applied again only with force, as after a change to that very object.
void GOType0FontResource::ApplyCompositeEncoding(const GSharedObject<GFEncodingComposite>& encoding, bool force) {
  if (!encoding || (!force && encoding == encoding_)) return;
  Revise();
  GFFont program;
  if (!GetFont(program)) encoding->SetCIDToGIDMap(nullptr);
  encoding->SetFont(program);
  const GADict font = GetDictionary(), descendant = GetDescendantFont();
  const GADoc doc = font.GetDoc();
  // Fetched before the writes below, because without a cache it is built from the entries that
  // they replace.
  const GSharedObject<GFEncodingComposite> old = GetCompositeEncoding();

  GAObject map;
  if (GetCIDFontType() == kCIDFontType2 && IsEmbedded()) {
    encoding->BuildCIDToGIDMap();
    map = GOCreateCIDToGIDMap(doc, *encoding);
    if (!map.IsValid()) throw GOException(GOCode::kFontCIDToGIDMap);
  }
  // With the same collection and horizontal writing, the CIDs keep their meaning and the widths
  // stay. A first vertical encoding needs W2, and also W if the default width differs.
  const bool hasNewCIDs = !HaveSameCollection(*old, *encoding), isVertical = encoding->GetWritingMode() == 1;
  std::optional<GOCompositeArrayCreator> creator;
  GAArray widths, verticalMetrics;
  if (hasNewCIDs || (isVertical && !descendant.Contains("W2"_name))) {
    creator.emplace(*encoding, doc);
    // Vertical metrics are left out where they follow from the program's widths.
    if (hasNewCIDs || GetDefaultWidth() != creator->GetDefaultWidth()) widths = creator->CreateWArray();
    if (isVertical) verticalMetrics = creator->CreateW2Array();
  }

  // A font that had a stream gets one again, and so does an embedded font whose old CMap was an
  // Identity one.
  const bool embedsCMap =
      font.Get("Encoding"_name).Is(kGAStream) || (IsEmbedded() && GOIsIdentityCMapName(GetNameOfCMap(old->GetCMap())));
  GOWriteCompositeEncoding(font, *encoding, embedsCMap);
  GOWriteCIDSystemInfo(descendant, *encoding);
  if (widths.IsValid()) creator->PutWidths(descendant, widths, GOCompositeArrayCreator::kExact);
  if (creator) creator->PutVerticalMetrics(descendant, verticalMetrics, GOCompositeArrayCreator::kExact);
  GOSetFontEntry(descendant, "CIDToGIDMap"_name, map);

  // Set one by one, as ResetCaches would drop the new encoding too. The metrics are read afresh
  // because W and W2 may have changed.
  encoding_ = encoding;
  cmap_ = encoding->GetCMap();
  widths_.reset();
  verticalMetrics_.reset();
  TouchCache();
}

void GOType0FontResource::ChangeCMap(const GString& name) {
  const std::string wanted = name.ToStdString(GEncoding::GetDefault());
  if (wanted == GetNameOfCMap(GetCMap())) return;
  const auto encoding = GMakeShared<GFEncodingComposite>();
  // The new object can't be the cached one, so it takes effect without force.
  GFConfigureCompositeEncodingByCMapName(GOGetFontModuleState()->Top(), GetFontRef(), IsEmbedded(), wanted, *encoding);
  ApplyCompositeEncoding(encoding, false);
}
