/*
 * Writes font descriptors and the streams that hold font programs. A GOFontFile pairs a stream
 * with the key it belongs under; it is made from an existing stream's dictionary or from a
 * program, checked for validity, and only then put into a descriptor, where it displaces programs
 * under the other keys. FillDescriptor adds the name, flags and metrics for simple fonts and
 * CIDFonts alike, after embedding the program when the mode asks for it. The last functions give a
 * simple font a descriptor when it lacks one and keep its symbolic flags in step with its
 * encoding.
 */
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/fonts/GFFontNames.h"
#include "FontLayer/fonts/GFType1Stream.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Empty when the font has no glyph of that name, so callers need a fallback for the metric they
// take from the box.
std::optional<GRect> GetBoxOfLetter(const GFFont& font, const char* name) {
  constexpr std::int32_t kByAnyMap = 2;
  std::int32_t gid;
  if (!font.GetGlyphIDByName(GBuffer(name), kByAnyMap, gid)) return std::nullopt;
  return font.GetGlyph(gid).GetBBox();
}

std::uint32_t GetDescriptorFlags(const GFFont& font, bool symbolic) {
  std::uint32_t flags = symbolic ? GOFontResource::kSymbolic : GOFontResource::kNonsymbolic;
  if (font.IsFixedPitch()) flags |= GOFontResource::kFixedPitch;
  if (font.IsSerif()) flags |= GOFontResource::kSerif;
  if (font.IsScript()) flags |= GOFontResource::kScript;
  if (font.IsItalic()) flags |= GOFontResource::kItalic;
  // Counts as all capitals when there is a glyph "A" but none "a"; a font with neither name does
  // not get the flag.
  if (!font.HasGlyphName(GBuffer("a")) && font.HasGlyphName(GBuffer("A"))) flags |= GOFontResource::kAllCap;
  if (font.IsSmallCap()) flags |= GOFontResource::kSmallCap;
  if (font.IsForceBold()) flags |= GOFontResource::kForceBold;
  return flags;
}

// A font that is written under a stranger's name does not tell its family.
bool IsPartOfOwnName(const GString& name, const GFFont& font) {
  // Both sides are normalized, and the given name need only occur somewhere inside one of the
  // font's names. So a name that is shorter than the font's full name still matches, while one
  // with anything added does not.
  std::vector<std::string> names;
  font.GetFontNames(names);
  const std::string part = GFNormalizeFontNameUTF8(name.ToUTF8());
  return std::any_of(names.begin(), names.end(), [&](const std::string& own) {
    return GFNormalizeFontNameUTF8(own).find(part) != std::string::npos;
  });
}

void PutProgramOrFail(const GOFontFile& file, const GADict& descriptor) {
  // The check comes before PutInto, so a descriptor keeps its old program when the new one has no
  // valid key.
  if (!file.IsValid()) throw GFException(GFErrorCode::kFontFormat);
  file.PutInto(descriptor);
}

void FillDescriptor(const GString& name, const GADict& descriptor, const GFFont& font, GOEmbeddingMode mode,
                    bool symbolic, bool forCIDFont) {
  const GADoc doc = descriptor.GetDoc();
  // Measuring and embedding come before the first entry is written. A program that can't be
  // embedded therefore throws while the name, flags and metrics are still the old ones.
  const std::optional<GRect> capital = GetBoxOfLetter(font, "M"), small = GetBoxOfLetter(font, "x");
  if (mode == GOEmbeddingMode::kEmbedded || mode == GOEmbeddingMode::kEmbeddedWhole) {
    GOEmbedFontProgram(descriptor, font, mode == GOEmbeddingMode::kEmbeddedWhole, forCIDFont);
  }
  const auto put = [&](const GInternedName& key, double value) { descriptor.Put(key, GOCreateMetric(doc, value)); };
  double box[4] = {};
  font.GetFontBBox(box);
  const GAArray sides(doc);
  for (const double side : box) sides.Append(GOCreateMetric(doc, side));
  descriptor.Put("FontName"_name, GAName(doc, GOEncodeFontName(name)));
  descriptor.Put("FontBBox"_name, sides);
  descriptor.Put("Type"_name, GAName(doc, "FontDescriptor"_name));
  put("Flags"_name, GetDescriptorFlags(font, symbolic));
  put("ItalicAngle"_name, font.GetItalicAngle());
  put("Ascent"_name, font.GetAscent());
  put("Descent"_name, font.GetDescent());
  // The top edge of "M" stands for the height of capitals; without that glyph it is the top of the
  // font's bounding box. XHeight has no such fallback and is not written when "x" is missing or
  // flat.
  put("CapHeight"_name, capital ? capital->y1 : box[3]);
  if (small && small->GetHeight() > 0) put("XHeight"_name, small->GetHeight());
  put("StemV"_name, font.GetStemV());
  put("MaxWidth"_name, font.GetMaxWidth());
  if (std::string family; font.GetFamilyName(family) && IsPartOfOwnName(name, font)) {
    descriptor.Put("FontFamily"_name, GAString(doc, GBuffer::FromStdString(family)));
  }
  if (font.GetLeading() > 0) put("Leading"_name, font.GetLeading());
  if (font.GetStemH() > 0) put("StemH"_name, font.GetStemH());
}

}  // namespace

// Programs.

GOFontFile GOFontFile::FromStream(const GAStream& stream) {
  const GADict dict = stream.GetDict();
  // The keys of the stream's dictionary decide, not its data. A Subtype name means FontFile3;
  // otherwise Length1 must be a number, and Length2 tells a Type 1 program from a TrueType one. So
  // Length1 with Length2 gives FontFile, Length1 alone gives FontFile2, and neither gives a file
  // that is not valid.
  if (dict.Get("Subtype"_name).Is(kGAName)) return {"FontFile3"_name, stream};
  if (!dict.Get("Length1"_name).Is(kGANumber)) return {};
  return {dict.Contains("Length2"_name) ? "FontFile"_name : "FontFile2"_name, stream};
}

GOFontFile GOFontFile::FromStream(const GAStream& stream, bool forCIDFont) {
  // The comparison is with the subtype of the other kind: a Type1C stream offered to a CIDFont is
  // decoded and written anew as CIDFontType0C, and the reverse for a simple font. The given stream
  // keeps its dictionary, since other descriptors may refer to it. All other streams are used as
  // they are.
  if (!GAIsName(stream.GetDict().Get("Subtype"_name), forCIDFont ? "Type1C"_name : "CIDFontType0C"_name))
    return FromStream(stream);
  GBuffer data;
  stream.GetDecodedData(data);
  GMemoryInStream program(data);
  return GOCreateFontFile(stream.GetDoc(), program, GOObjectFactory::IsOwnFontProgram(stream), "FontCFF"_name,
                          forCIDFont);
}

void GOFontFile::PutInto(const GADict& descriptor) const {
  descriptor.Put(key, stream);
  // A descriptor may hold one program only, so the entries under the two other keys go.
  for (const GInternedName& other : {"FontFile"_name, "FontFile2"_name, "FontFile3"_name}) {
    if (other != key) GOSetFontEntry(descriptor, other, {});
  }
}

bool GORemoveFontFiles(const GADict& descriptor) {
  bool hadAny = false;
  for (const GInternedName& key : {"FontFile"_name, "FontFile2"_name, "FontFile3"_name}) {
    // The entry is removed in each round, whether or not an earlier key was found, so a descriptor
    // with several programs loses them all.
    hadAny |= descriptor.Contains(key);
    GOSetFontEntry(descriptor, key, {});
  }
  return hadAny;
}

// The class of the program picks both the key and the entries that a reader needs to tell the
// format. FromStream reads the same entries back: Length1 alone for TrueType, Subtype for OpenType
// and CFF, Length1 with Length2 for Type 1.
GOFontFile GOCreateFontFile(const GADoc& doc, GInStream& program, bool originMark, const GInternedName& kind,
                            bool forCIDFont) {
  const GADict dict(doc);
  GInternedName key = "FontFile3"_name;
  if (kind == "FontTrueType"_name) {
    key = "FontFile2"_name;
    dict.Put("Length1"_name, GANumber(doc, static_cast<double>(GInStreamGetLength(program))));
  } else if (kind == "FontOTFCFF"_name) {
    dict.Put("Subtype"_name, GAName(doc, "OpenType"_name));
  } else if (kind == "FontCFF"_name) {
    dict.Put("Subtype"_name, GAName(doc, forCIDFont ? "CIDFontType0C"_name : "Type1C"_name));
  } else if (kind == "FontType1"_name) {
    key = "FontFile"_name;
    if (std::int32_t lengths[3]; GFType1Stream::GetSegmentLengths(program, lengths)) {
      dict.Put("Length1"_name, GANumber(doc, lengths[0]));
      dict.Put("Length2"_name, GANumber(doc, lengths[1]));
      dict.Put("Length3"_name, GANumber(doc, lengths[2]));
    }
    // Finding the segment lengths has read from the program; without the rewind the new stream
    // would not get it from its start.
    program.Rewind();
  } else {
    return {};
  }
  if (originMark) dict.Put("NVRL:Origin"_name, GANumber(doc, 1));
  return {key, GOCreateFontStream(doc, program, dict)};
}

GOFontFile GOCreateFontFile(const GADoc& doc, const GFFont& font, bool wholeFont, bool forCIDFont) {
  font.CheckGlyphTime();
  // GetCFFStream does not report a kind, so the branch that calls it relies on this starting
  // value. The two other branches let GetFontProgram set it.
  GInternedName kind = "FontCFF"_name;
  std::unique_ptr<GInStream> program;
  // Comes first because PDF allows no Type 1 program under a CIDFont; `wholeFont` makes no
  // difference to this conversion.
  if (forCIDFont && GFFontType1::CanHold(font)) {
    program = GFConvertType1ToCFF(font).GetFontProgram(kind);
  } else if (!wholeFont && GFFontOTFCFF::CanHold(font)) {
    program = GFFontOTFCFF(font).GetCFFStream();
  } else {
    program = font.GetFontProgram(kind);
  }
  return GOCreateFontFile(doc, *program, font.HasOriginMark(), kind, forCIDFont);
}

void GOEmbedFontProgram(const GADict& descriptor, const GFFont& font, bool wholeFont, bool forCIDFont) {
  PutProgramOrFail(GOCreateFontFile(descriptor.GetDoc(), font, wholeFont, forCIDFont), descriptor);
}

void GOWriteFontFileStream(const GADict& descriptor, GInStream& program, bool originMark, const GInternedName& kind,
                           bool forCIDFont) {
  PutProgramOrFail(GOCreateFontFile(descriptor.GetDoc(), program, originMark, kind, forCIDFont), descriptor);
}

bool GOPutFontFile(const GADict& descriptor, const GAStream& stream) {
  const GOFontFile file = GOFontFile::FromStream(stream);
  if (file.IsValid()) file.PutInto(descriptor);
  return file.IsValid();
}

// Descriptors.

void GOFillFontDescriptor(const GString& name, const GADict& descriptor, const GFFont& font, GOEmbeddingMode mode,
                          bool symbolic) {
  FillDescriptor(name, descriptor, font, mode, symbolic, false);
}

void GOFillCIDFontDescriptor(const GString& name, const GADict& descriptor, const GFEncodingComposite& encoding,
                             GOEmbeddingMode mode) {
  // A composite font counts as symbolic by the kind of its font's cmap, whereas a simple font is
  // judged by its encoding.
  constexpr std::int32_t kOnlySymbolMap = 2;
  FillDescriptor(name, descriptor, encoding.GetFont(), mode, encoding.GetFont().GetCMapKind() == kOnlySymbolMap, true);
}

bool GOIsSymbolicEncoding(const GFEncodingSimple& encoding) {
  return encoding.GetBaseEncodingName() == "BuiltInEncoding";
}

GADict GOCreateFontDescriptor(const GADict& font, const GFEncodingSimple& encoding) {
  const GFFont& program = encoding.GetFont();
  GBuffer name;
  GOGetFontDictName(font, name, true);
  const GADict descriptor(font.GetDoc(), kGAIndirect);
  GOFillFontDescriptor(GODecodeFontName(name), descriptor, program, GOEmbeddingMode::kNotEmbedded,
                       GOIsSymbolicEncoding(encoding));
  return descriptor;
}

GADict GOEnsureFontDescriptor(const GADict& font, const GFEncodingSimple& encoding) {
  if (font.Get("FontDescriptor"_name).IsNull()) {
    const GADict descriptor = GOCreateFontDescriptor(font, encoding);
    // Widths and MissingWidth are made from the same number, so codes outside the widths array get
    // the width that the array was built with. When the font already has widths, neither is
    // written.
    if (!font.Get("Widths"_name).Is(kGAArray)) {  // else the text was set with those
      const double missingWidth = GOGetDominantWidth(encoding);
      GOBuildSimpleWidths(encoding, missingWidth, font.GetDoc()).PutInto(font);
      descriptor.Put("MissingWidth"_name, GOCreateMetric(font.GetDoc(), missingWidth));
    }
    // The descriptor goes in last, when it is complete; a failure before this leaves the font
    // without one rather than with half of one.
    font.Put("FontDescriptor"_name, descriptor);
  }
  return font.GetDict("FontDescriptor"_name);
}

// Replaces just the two opposite bits and keeps the others. With the standard's values, flags of
// 34 (serif and nonsymbolic) become 6 (serif and symbolic) for a built-in encoding.
void GOSyncSymbolicFlags(const GADict& font, const GFEncodingSimple& encoding) {
  constexpr std::uint32_t kBoth = GOFontResource::kSymbolic | GOFontResource::kNonsymbolic;
  const bool symbolic = GOIsSymbolicEncoding(encoding);
  const GAObject descriptor = font.Get("FontDescriptor"_name), stored = GOGetFontEntry(descriptor, "Flags"_name);
  // Missing flags matter only for a symbolic font. A nonsymbolic one without a number there is
  // left as it is, and gets no descriptor either.
  if (!stored.Is(kGANumber) && !symbolic) return;
  if (descriptor.Is(kGADict)) {
    const auto flags = stored.Is(kGANumber) ? static_cast<std::uint32_t>(GANumber::FromObject(stored).GetInt64()) : 0;
    const std::uint32_t wanted =
        (flags & ~kBoth) | (symbolic ? GOFontResource::kSymbolic : GOFontResource::kNonsymbolic);
    // Writes only on a difference, so that a call that finds the flags right does not touch the
    // document.
    if (wanted != flags) GADict::FromObject(descriptor).Put("Flags"_name, GANumber(font.GetDoc(), wanted));
  } else if (encoding.HasFont()) {  // a Type 3 font has none, and needs no descriptor
    font.Put("FontDescriptor"_name, GOCreateFontDescriptor(font, encoding));
  }
}
