#pragma once

#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "pdf-core/objects/GAStream.h"

class GFEncodingComposite;
class GFEncodingSimple;
class GFFont;

// Font descriptors, and the streams in them that hold font programs.

// Such a stream and its key in a descriptor. Making it changes no font, and putting it in can't fail for the format.
struct GOFontFile {
  // By what the stream's dictionary says; not valid when that tells no format.
  static GOFontFile FromStream(const GAStream& stream);
  // The same; but a CFF program whose subtype is that for the other kind of font is copied.
  static GOFontFile FromStream(const GAStream& stream, bool forCIDFont);
  bool IsValid() const { return stream.IsValid(); }
  // In the place of the program that was there, under whichever key.
  void PutInto(const GADict& descriptor) const;

  GInternedName key;
  GAStream stream;
};

// Of a program of that class of font; not valid for one that PDF has no key for. A CFF program has another subtype
// under a CIDFont.
GOFontFile GOCreateFontFile(const GADoc& doc, GInStream& program, bool originMark, const GInternedName& kind,
                            bool forCIDFont);
// Without `wholeFont` only the CFF table of an OpenType file; for a CIDFont a Type 1 program becomes a CFF one. Throws
// for a font whose glyphs have used up their time.
GOFontFile GOCreateFontFile(const GADoc& doc, const GFFont& font, bool wholeFont, bool forCIDFont);

// These make the stream and put it in; 700022, and no change, for a format that PDF has no key for.
void GOEmbedFontProgram(const GADict& descriptor, const GFFont& font, bool wholeFont, bool forCIDFont = false);
void GOWriteFontFileStream(const GADict& descriptor, GInStream& program, bool originMark, const GInternedName& kind,
                           bool forCIDFont = false);
// False, and no change, for a stream whose dictionary tells no format.
bool GOPutFontFile(const GADict& descriptor, const GAStream& stream);
// Whether there was any.
bool GORemoveFontFiles(const GADict& descriptor);

// Writes name, flags and metrics, and the program when the mode says so; other entries stay.
void GOFillFontDescriptor(const GString& name, const GADict& descriptor, const GFFont& font, GOEmbeddingMode mode,
                          bool symbolic);
void GOFillCIDFontDescriptor(const GString& name, const GADict& descriptor, const GFEncodingComposite& encoding,
                             GOEmbeddingMode mode);

// For simple fonts; where a descriptor has to be made, they throw 700021 for an encoding without a font.
// A new one without a program, which is not stored yet.
GADict GOCreateFontDescriptor(const GADict& font, const GFEncodingSimple& encoding);
// A font without one gets one, and widths when it has none either. 1000000 when the entry is no dictionary.
GADict GOEnsureFontDescriptor(const GADict& font, const GFEncodingSimple& encoding);
// A font is symbolic exactly when it uses the program's own encoding.
bool GOIsSymbolicEncoding(const GFEncodingSimple& encoding);
void GOSyncSymbolicFlags(const GADict& font, const GFEncodingSimple& encoding);
