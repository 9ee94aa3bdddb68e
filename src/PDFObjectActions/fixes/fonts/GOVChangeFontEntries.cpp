#include "PDFObjectActions/fixes/fonts/GOVChangeFontEntries.h"

#include <set>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"

namespace {

// An embedded program as it stands.
class WholeProgram final : public GFSubsetterBase {
 public:
  explicit WholeProgram(const GFFont& font) : font_(font) {}
  const GFFont& GetFont() const override { return font_; }
  // The glyphs of a CID-keyed program are numbered by their CIDs, of which a subset has few: others load as glyph 0.
  bool IsGlyphKept(std::int32_t gid) const override {
    return gid == 0 || (gid > 0 && gid < font_.GetGlyphCount() && font_.GetGlyph(gid) != font_.GetGlyph(0));
  }
  std::unique_ptr<GInStream> GetSubsetProgram(std::string&, GInternedName&) override { return nullptr; }

 private:
  GFFont font_;
};

bool LacksGlyphMap(const GOFontResource& font) {
  return font.GetFontKind() == GOFontResource::kType0 && GOVGetBaseFontKind(font) == GOFontResource::kTrueType &&
         static_cast<const GOType0FontResource&>(font).GetDescendantFont().Get("CIDToGIDMap"_name).IsNull();
}

// Fonts that came along in a placed drawing may have none.
bool LacksType(const GOFontResource& font) {
  const GAObject descriptor = font.GetFontDescriptor();
  return descriptor.Is(kGADict) && GADict::FromObject(descriptor).Get("Type"_name).IsNull();
}

// TCPDF passed over the codes without a glyph, so its lists end too early.
bool HasWidthsOfWrongCount(const GOFontResource& font) {
  const auto* simple = dynamic_cast<const GOSimpleFontResource*>(&font);
  if (!simple) return false;
  const GAObject widths = simple->GetDictionary().Get("Widths"_name);
  return !widths.Is(kGAArray) ||
         GAArray::FromObject(widths).GetCount() != simple->GetLastChar() - simple->GetFirstChar() + 1;
}

void CompleteWidths(const GOSimpleFontResource& font) {
  const GADict dict = font.GetDictionary();
  GOSimpleWidths::FromCodes([&](std::uint8_t code) { return font.GetWidth(code); }, font.GetMissingWidth(),
                            dict.GetDoc())
      .PutInto(dict);
}

bool LacksGlyphSet(const GOFontResource& font) {
  if (!font.IsSubset()) return false;
  if (const auto* type1 = dynamic_cast<const GOType1FontResource*>(&font)) return !type1->GetCharSet();
  return font.GetFontKind() == GOFontResource::kType0 && !static_cast<const GOType0FontResource&>(font).GetCIDSet();
}

// Acrobat Sign lists the glyphs by the numbers that they had in the whole font.
bool HasWrongGlyphSet(const GOFontResource& font) {
  return font.IsSubset() && font.HasFont() && GOVListsMissingGlyph(font);
}

// LaTeX lists no accents that are parts of letters, and some programs list no glyphs at all.
bool OmitsGlyph(const GOFontResource& font) {
  if (!font.IsSubset() || !font.HasFont()) return false;
  const GFFont program = font.GetFontRef();
  const WholeProgram whole(program);
  bool omits = false;
  if (const auto* type1 = dynamic_cast<const GOType1FontResource*>(&font); type1 && type1->GetCharSet()) {
    const auto names = type1->GetCharSet();
    const std::int32_t mode = type1->GetSimpleEncoding()->GetGlyphLookupMode();
    std::set<std::int32_t> listed;
    GBuffer name;
    for (const GBuffer& entry : *names) {
      if (std::int32_t gid = 0; program.GetGlyphIDByName(entry, mode, gid)) listed.insert(gid);
    }
    for (std::int32_t gid = 0; gid < program.GetGlyphCount() && !omits; ++gid) {
      omits = !listed.contains(gid) && program.GetGlyphNameForGID(gid, mode, name) && name != ".notdef";
    }
  } else if (const auto* composite = dynamic_cast<const GOType0FontResource*>(&font);
             composite && composite->GetCIDSet()) {
    const auto cids = composite->GetCIDSet();
    GOForEachCIDAndGlyph(*composite->GetCompositeEncoding(), [&](std::int32_t cid, std::int32_t gid) {
      omits = omits || (!cids->contains(cid) && whole.IsGlyphKept(gid) && !program.GetGlyph(gid).GetBBox().IsEmpty());
    });
  }
  return omits;
}

}  // namespace

GOVChangeFontEntries::GOVChangeFontEntries(bool withGlyphSets)
    : GOVClass({.name = kName, .finding = kFinding, .certify = GOVCertify::kFont, .kinds = kGOVAllTexts}),
      withGlyphSets_(withGlyphSets) {}

GSharedObject<GOFontResource> GOVChangeFontEntries::Complete(const GOFontResource& font) const {
  // One that is marked gets its subset later, with these entries.
  if (font.IsMarked() || !font.IsEmbedded() || GOVHasLostCMap(font)) return {};
  const bool lacksMap = LacksGlyphMap(font), lacksType = LacksType(font), lacksWidths = HasWidthsOfWrongCount(font),
             lacksSet = (withGlyphSets_ && (LacksGlyphSet(font) || OmitsGlyph(font))) || HasWrongGlyphSet(font);
  GFFont program;
  if ((!lacksMap && !lacksType && !lacksWidths && !lacksSet) || !font.GetFont(program)) return {};
  GSharedObject<GOFontResource> copy = GOVCopyFont(font);
  // An embedded program without a map is read by the identity.
  if (lacksMap) {
    const GADict descendant = static_cast<GOType0FontResource&>(*copy).GetDescendantFont();
    descendant.Put("CIDToGIDMap"_name, GAName(descendant.GetDoc(), "Identity"_name));
  }
  if (lacksType) {
    const GADict descriptor = copy->GetFontDescriptorDict();
    descriptor.Put("Type"_name, GAName(descriptor.GetDoc(), "FontDescriptor"_name));
  }
  if (lacksWidths) CompleteWidths(static_cast<const GOSimpleFontResource&>(*copy));
  if (lacksSet) copy->OnSubset(WholeProgram(program));
  copy->ResetCaches();
  return copy;
}

GOVEdit::Result GOVChangeFontEntries::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  bool isFirst = false;
  const GSharedObject<GOFontResource> replacement = replacements_->Get(*font, [&] {
    isFirst = true;
    return Complete(*font);
  });
  if (!replacement) return kUnchanged;
  text.SetFont(replacement);
  if (isFirst) Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}
