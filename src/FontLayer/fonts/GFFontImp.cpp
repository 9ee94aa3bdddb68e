/*
 * Opens the bytes of a font with FreeType, sorts them into the kinds that can be embedded, and
 * keeps what the font handles ask for. Open does the checks and the constructor relies on them.
 * Callers number the glyphs of CID-keyed OpenType fonts by CID, others by place in the face;
 * GetFaceIndex and GetGlyphIndex convert between the two. Glyph records, outlines, finder,
 * vertical forms and style are made on first request and then kept. Glyphs are loaded into the
 * face's one slot, so it must be read before the next load.
 */
#include "FontLayer/fonts/GFFontImp.h"

#include FT_ADVANCES_H
#include FT_CID_H
#include FT_FONT_FORMATS_H
#include FT_TRUETYPE_TABLES_H
#include FT_TRUETYPE_TAGS_H
#include FT_TYPE1_TABLES_H

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "FontLayer/GFException.h"
#include "FontLayer/cmaps/GFCMapImp.h"
#include "FontLayer/fonts/GFGlyphFinder.h"
#include "FontLayer/fonts/GFType1Stream.h"
#include "FontLayer/subsetting/GFCFF.h"

namespace {

// False for kinds that no PDF can hold.
bool GetKind(FT_Face face, GFFontImp::Kind& kind) {
  const char* text = FT_Get_Font_Format(face);
  const std::string_view format = text ? text : "";
  // Fonts that consist of bitmaps alone are turned away.
  if (!FT_IS_SCALABLE(face)) return false;
  if (format == "TrueType") {
    kind = GFFontImp::kTrueType;
  } else if (format == "CFF") {
    kind = FT_IS_SFNT(face) ? GFFontImp::kOpenTypeCFF : GFFontImp::kCFF;
    // Variable fonts may have a table "CFF2" instead, which viewers and presses can't read.
    FT_ULong length = 0;
    // With no buffer and a length of 0, FreeType only reports the table's length, or an error when
    // the table is missing; no bytes are read.
    return !FT_IS_SFNT(face) || FT_Load_Sfnt_Table(face, TTAG_CFF, 0, nullptr, &length) == 0;
  } else if (format == "Type 1") {
    kind = FT_HAS_MULTIPLE_MASTERS(face) ? GFFontImp::kMultipleMaster : GFFontImp::kType1;
  } else if (format == "CID Type 1") {
    kind = GFFontImp::kCIDType1;
  } else {
    return false;
  }
  return true;
}

// FreeType leaves out a table whose end is missing. Without that of the outlines, all glyphs are blank.
bool LacksOutlines(FT_Face face, const GFSFNT& tables) {
  FT_ULong length = 0;
  // Only files that are cut off are asked. One whose outlines came before the cut is still usable.
  return tables.IsCutOff() && FT_Load_Sfnt_Table(face, TTAG_glyf, 0, nullptr, &length) != 0;
}

}  // namespace

GSharedObject<GFFontImp> GFFontImp::Open(std::shared_ptr<const GBuffer> data, int fontInCollection) {
  GFFreeType::Face face =
      GFFreeType::Open(data->GetData(), static_cast<std::size_t>(data->GetLength()), fontInCollection);
  Kind kind;
  // The order matters: GetKind needs a face, and the later steps need a kind.
  if (!face || !::GetKind(face.get(), kind) || face->num_glyphs < 1) return {};
  // FreeType unpacks web fonts and those of old Macs, which no PDF can hold as they are.
  if (const FT_StreamRec& read = *face->stream; read.base != data->GetData()) {
    const std::string_view unpacked(reinterpret_cast<const char*>(read.base), read.size);
    // The unpacked bytes belong to the stream of `face`, which ends with this call, so they go
    // into a buffer of their own. The second call reads from that buffer directly and does not
    // come here again.
    GSharedObject<GFFontImp> font = Open(std::make_shared<const GBuffer>(unpacked));
    // The unpacked program is opened afresh, so the number of faces is carried over from the file
    // it came from.
    if (font) font->face_->num_faces = face->num_faces;
    return font;
  }
  if (kind == kTrueType &&
      LacksOutlines(face.get(), GFSFNT(data->View(), static_cast<std::uint32_t>(fontInCollection))))
    return {};
  return GSharedObject<GFFontImp>(new GFFontImp(std::move(data), std::move(face), fontInCollection));
}

GFFontImp::GFFontImp(std::shared_ptr<const GBuffer> data, GFFreeType::Face face, int fontInCollection)
    : data_(std::move(data)), face_(std::move(face)) {
  ::GetKind(face_.get(), kind_);
  if (FT_IS_SFNT(face_.get())) sfnt_ = GFSFNT(data_->View(), static_cast<std::uint32_t>(fontInCollection));
  // Turns font units into thousandths of the em: 2048 units give about 0.488. A face that states 0
  // units is taken to have 1000, which also avoids the division by zero.
  scale_ = 1000.0 / (face_->units_per_EM ? face_->units_per_EM : 1000);
  // The tables below hold glyph numbers in 16 bits, so places stop at 65535.
  glyphCount_ = static_cast<std::int32_t>(std::min<FT_Long>(face_->num_glyphs, 65536));
  FT_Bool isCIDKeyed = 0;
  if (kind_ == kOpenTypeCFF && FT_Get_CID_Is_Internally_CID_Keyed(face_.get(), &isCIDKeyed) == 0 && isCIDKeyed) {
    // Two tables, one for each direction. Glyphs with the CIDs 0, 5 and 9 give {0, 5, 9} by place,
    // and by CID ten entries with 1 at 5, 2 at 9 and 0 elsewhere. An entry of 0 means none, except
    // for glyph 0 itself.
    cidByFaceIndex_.resize(static_cast<std::size_t>(glyphCount_));
    faceIndexByCID_.resize(1);
    for (std::int32_t i = 0; i < glyphCount_; ++i) {
      FT_UInt cid = 0;
      // A glyph that is passed over keeps CID 0, which GetGlyphIndex reads as none.
      if (FT_Get_CID_From_Glyph_Index(face_.get(), static_cast<FT_UInt>(i), &cid) != 0 || cid > 65535) continue;
      cidByFaceIndex_[i] = static_cast<std::uint16_t>(cid);
      if (cid >= faceIndexByCID_.size()) faceIndexByCID_.resize(cid + 1);
      if (cid > 0) faceIndexByCID_[cid] = static_cast<std::uint16_t>(i);
    }
    // From here on the count is the highest CID plus one, gaps included: 10 in the example, not 3.
    glyphCount_ = static_cast<std::int32_t>(faceIndexByCID_.size());
  }
}

GFFontImp::~GFFontImp() = default;

bool GFFontImp::IsEqual(const GFParsedStreamImp& other) const {
  const GFFontImp* font = dynamic_cast<const GFFontImp*>(&other);
  // The cheap test goes first. Fonts of one collection share their bytes and differ only by index.
  return font && face_->face_index == font->face_->face_index && *data_ == *font->data_;
}

const GInternedName& GFFontImp::GetTypeTag() const {
  switch (kind_) {
    case kCFF:
      return "FontCFF"_name;
    case kOpenTypeCFF:
      return "FontOTFCFF"_name;
    case kTrueType:
      return "FontTrueType"_name;
    case kType1:
      return "FontType1"_name;
    case kMultipleMaster:
      return "FontMMType1"_name;
    case kCIDType1:
      break;
  }
  return "FontCIDType1"_name;
}

// Mirrors the classes of handles, whose constructors go by it: whatever a base class of handle may
// hold has to answer to that class's tag as well.
bool GFFontImp::IsKindOf(const GInternedName& tag) const {
  if (tag == GetTypeTag() || tag == "Font"_name) return true;
  if (tag == "FontCFF"_name) return kind_ == kOpenTypeCFF;
  if (tag == "FontType1"_name) return kind_ == kMultipleMaster || kind_ == kCIDType1;
  return GFParsedStreamImp::IsKindOf(tag);
}

std::string_view GFFontImp::GetCFF() const {
  // The view points into this font's data and is good only as long as they are.
  if (kind_ == kCFF) return data_->View();
  return sfnt_.GetTable("CFF ").GetBytes();
}

std::unique_ptr<GInStream> GFFontImp::GetProgram() const {
  if (kind_ == kType1 || kind_ == kMultipleMaster) {
    return std::make_unique<GMemoryInStream>(GFType1Stream::MakeRaw(data_->View()));
  }
  if (sfnt_.IsCollection()) {
    // The data hold all fonts of the collection, so this one is written out as a font of its own.
    return std::make_unique<GMemoryInStream>(GFSFNT::Write(sfnt_.GetVersion(), sfnt_.GetTables()));
  }
  return std::make_unique<GMemoryInStream>(data_);
}

unsigned GFFontImp::GetFaceIndex(std::int32_t gid) const {
  // Numbers out of range, like CIDs without a glyph, give place 0. LoadGlyph tells these from a
  // real request for glyph 0.
  if (gid < 0 || gid >= glyphCount_) return 0;
  return faceIndexByCID_.empty() ? static_cast<unsigned>(gid) : faceIndexByCID_[gid];
}

std::int32_t GFFontImp::GetGlyphIndex(unsigned faceIndex) const {
  if (cidByFaceIndex_.empty()) return faceIndex < static_cast<unsigned>(glyphCount_) ? static_cast<int>(faceIndex) : -1;
  // Place 0 may have CID 0; for any other place that means it got no CID.
  if (faceIndex >= cidByFaceIndex_.size() || (faceIndex > 0 && cidByFaceIndex_[faceIndex] == 0)) return -1;
  return cidByFaceIndex_[faceIndex];
}

void GFFontImp::CheckGlyphTime() const {
  if (GFFreeType::IsGivenUp(face_.get())) throw GFException(GFErrorCode::kGlyphTime);
}

const GFGlyph* GFFontImp::LoadGlyph(std::int32_t gid) {
  CheckGlyphTime();
  const unsigned index = GetFaceIndex(gid);
  // A CID in a gap is not loaded, so that GetGlyph can give it the record of glyph 0.
  if ((index == 0 && gid != 0) || !GFFreeType::LoadGlyph(face_.get(), index)) return nullptr;
  FT_GlyphSlot slot = face_->glyph;
  // FreeType gives a composed TrueType glyph the width of one of its parts. Viewers and validators go by the table.
  FT_Fixed width = slot->metrics.horiAdvance;
  // Without scaling the advance comes in font units, like the slot's metrics, so the same factor
  // fits both.
  if (kind_ == kTrueType) FT_Get_Advance(face_.get(), index, FT_LOAD_NO_SCALE, &width);
  GFGlyph glyph;
  glyph.index = gid;
  glyph.width = static_cast<double>(width) * scale_;
  glyph.box = GFFreeType::GetBounds(slot->outline, scale_);
  glyph.verticalOriginX = glyph.width / 2;
  if (FT_HAS_VERTICAL(face_.get())) {
    // FreeType counts the vertical advance downwards, but here up is positive: an advance of one
    // em becomes -1000.
    glyph.verticalDisplacement = -static_cast<double>(slot->metrics.vertAdvance) * scale_;
    // The bearing is the distance from the origin down to the top of the glyph. A top at 800 and a
    // bearing of 80 put the origin at 880.
    glyph.verticalOriginY = glyph.box.y1 + static_cast<double>(slot->metrics.vertBearingY) * scale_;
  }
  // The address is kept in glyphs_ and is the key in outlines_, so records must not move when more
  // are added.
  return &records_.emplace_back(glyph);
}

const GFGlyph& GFFontImp::GetGlyph(std::int32_t gid) {
  if (gid < 0 || gid >= glyphCount_) throw GFException(GFErrorCode::kGlyphNotFound);
  if (glyphs_.empty()) glyphs_.resize(static_cast<std::size_t>(glyphCount_));
  const GFGlyph*& record = glyphs_[static_cast<std::size_t>(gid)];
  if (record) return *record;
  record = LoadGlyph(gid);
  // Glyph 0 gets a blank record when it fails, which also ends the recursion. Other glyphs share
  // the record of glyph 0, index included, and are not tried again.
  if (!record) record = gid == 0 ? &records_.emplace_back() : &GetGlyph(0);
  return *record;
}

const GPathData& GFFontImp::GetOutline(const GFGlyph& glyph) {
  const auto known = outlines_.find(&glyph);
  // Known outlines are given out before the time check, so they remain available after the font
  // has been given up.
  if (known != outlines_.end()) return known->second;
  CheckGlyphTime();
  GPathData outline;
  if (GFFreeType::LoadGlyph(face_.get(), GetFaceIndex(glyph.index))) {
    GFFreeType::AppendOutline(face_->glyph->outline, scale_, outline);
    outline.Compact();
  }
  // A glyph that failed to load is stored with an empty outline and so not tried again.
  return outlines_.emplace(&glyph, std::move(outline)).first->second;
}

bool GFFontImp::GetCollection(std::string& registry, std::string& ordering, std::int32_t& supplement) const {
  const char* registryText = nullptr;
  const char* orderingText = nullptr;
  FT_Int number = 0;
  if (FT_Get_CID_Registry_Ordering_Supplement(face_.get(), &registryText, &orderingText, &number) != 0) return false;
  // The results are set only after the last check, so a refusal leaves them alone.
  if (!registryText || !orderingText) return false;
  registry = registryText;
  ordering = orderingText;
  supplement = number;
  return true;
}

const GFGlyphFinder& GFFontImp::GetFinder() {
  if (!finder_) finder_ = std::make_unique<GFGlyphFinder>(*this);
  return *finder_;
}

const GFVerticalGSUB& GFFontImp::GetVerticalForms() {
  if (!verticalForms_) verticalForms_ = std::make_unique<GFVerticalGSUB>(sfnt_.GetTable("GSUB"));
  return *verticalForms_;
}

const GFFontImp::Style& GFFontImp::GetStyle() {
  if (style_) return *style_;
  Style style;
  PS_PrivateRec hints;
  if (kind_ == kCFF || kind_ == kOpenTypeCFF) {
    try {
      const GFCFF program = GFCFF::Read(GetCFF());
      // A CID-keyed program may have several private dictionaries; the first one speaks for the
      // whole font.
      const GFCFFDict& dict = program.privates[0].privateDict;
      style = {dict.GetNumber(kCFFStdVW, 0, 0) * scale_, dict.GetNumber(kCFFStdHW, 0, 0) * scale_,
               program.top.GetNumber(kCFFItalicAngle, 0, 0), dict.GetNumber(kCFFForceBold, 0, 0) != 0};
    } catch (const GFException&) {  // FreeType puts up with more damage than we do
    }
  } else if (kind_ != kTrueType) {
    style.italicAngle = GFType1Stream::GetItalicAngle(data_->View());  // FreeType drops the fraction
    if (FT_Get_PS_Font_Private(face_.get(), &hints) == 0) {
      style.stemV = hints.standard_height[0] * scale_;  // so FreeType calls StdVW
      style.stemH = hints.standard_width[0] * scale_;
      style.forceBold = hints.force_bold != 0;
    }
  }
  if (sfnt_.HasTable("post")) {
    // The angle is a signed number with 16 bits of fraction: 0xFFF40000 is -786432, or -12
    // degrees. Coming last, it replaces the angle of a CFF program.
    style.italicAngle = static_cast<std::int32_t>(sfnt_.GetTable("post").GetUInt32(4)) / 65536.0;
  }
  return style_.emplace(style);
}

std::int64_t GFFontImp::GetMemoryOfCMaps() const {
  std::int64_t use = 0;
  for (const auto& [cmap, toUnicode] : toUnicodeCMaps_) {
    for (const GFParsedStreamImp* kept : {cmap.Get(), toUnicode.Get()}) {
      // The second of a pair is null until somebody fills the place that GetToUnicodeCMap gave
      // out.
      if (kept) use += static_cast<const GFCMapImp*>(kept)->GetMemoryUse();
    }
  }
  return use;
}

// Gives the place for the CMap's counterpart, which is null when new and is for the caller to
// fill. Use it before the next call, which may remove or move entries.
GSharedObject<GFParsedStreamImp>& GFFontImp::GetToUnicodeCMap(const GSharedObject<GFParsedStreamImp>& cmap) {
  for (auto& [known, toUnicode] : toUnicodeCMaps_) {
    if (known == cmap) return toUnicode;
  }
  constexpr std::size_t kKept = 2;  // one for each writing direction: a shared font meets those of every file
  // The entry added first goes, however recently it was used: after A and B, a third CMap pushes
  // out A.
  if (toUnicodeCMaps_.size() == kKept) toUnicodeCMaps_.erase(toUnicodeCMaps_.begin());
  return toUnicodeCMaps_.emplace_back(cmap, nullptr).second;
}
