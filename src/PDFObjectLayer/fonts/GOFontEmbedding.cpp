// The operations of GOFontResource that change the program. Each makes all that is new first, and then swaps it in.

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "FontLayer/GFException.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "pdf-core/objects/GADoc.h"

// `reason` is set only when the answer is false; on success it keeps whatever the caller had in
// it.
bool GOFontResource::CanEmbed(EmbedRefusal& reason) const {
  GFFont font;
  const bool isInstalled = FindInstalledFont(font);
  if (isInstalled && font.IsEmbeddingAllowed(kGOUseForViewing)) return true;
  reason = isInstalled ? kLicenceForbids : kNotInstalled;
  return false;
}

bool GOFontResource::IsEmbeddingAllowed(std::int32_t use) const {
  return !HasFont() || LoadFont().IsEmbeddingAllowed(use);
}

// An embedded OpenType file may be replaced here, since without `whole` just its CFF table is
// written. EmbedWholeFont goes the other way: it refuses such a file, but replaces any other
// program.
bool GOFontResource::Embed() { return (IsEmbeddedOpenType() || !IsEmbedded()) && EmbedInstalledFont(false); }
bool GOFontResource::EmbedWholeFont() { return !IsEmbeddedOpenType() && EmbedInstalledFont(true); }

bool GOFontResource::EmbedInstalledFont(bool whole) {
  GFFont font;
  if (!FindInstalledFont(font) || !font.IsEmbeddingAllowed(kGOUseForViewing)) return false;
  if (!GOTryFontStep([&] { font = FitProgram(font); })) return false;
  const GOFontFile file = GOCreateFontFile(GetObject().GetDoc(), font, whole, GetFontKind() == kType0);
  // Has to be asked before ReplaceProgram, after which the font is embedded in any case. Tag and
  // glyph lists can only come from an earlier program, so they are removed only if there was one.
  const bool wasEmbedded = IsEmbedded();
  if (!ReplaceProgram(file, font, Origin::kInstalled)) return false;
  if (wasEmbedded) RemoveSubsetEntries();
  return true;
}

void GOFontResource::EmbedFont(const GFFont& font, const GAStream& stream) {
  const bool isComposite = GetFontKind() == kType0;
  const GOFontFile file = stream.IsValid() ? GOFontFile::FromStream(stream, isComposite)
                                           : GOCreateFontFile(GetObject().GetDoc(), font, false, isComposite);
  if (!ReplaceProgram(file, font, Origin::kGiven)) throw GFException(GFErrorCode::kFontFormat);
  // Registers the stream in `file`, not the parameter: FromStream may have made a copy with
  // another subtype, and without a given stream there is only the new one.
  GOObjectFactory::GetInstance()->RegisterEmbeddedFont(file.stream, font);
}

void GOFontResource::SetFontFile(const GAStream& stream) {
  if (!ReplaceProgram(GOFontFile::FromStream(stream, GetFontKind() == kType0), GFFont(), Origin::kGiven))
    throw GFException(GFErrorCode::kFontFormat);
}

// With a stream, `name` is used as given. Without one the subsetter makes the program, and its
// tagged name replaces `name`. If it makes none, the return leaves just the lambda and the result
// stays false.
bool GOFontResource::ApplySubset(GFSubsetterBase& subsetter, const GString& name, const GAStream& stream) {
  bool isApplied = false;
  GOTryFontStep([&] {
    GOFontFile file;
    GString newName = name;
    if (stream.IsValid()) {
      file = GOFontFile::FromStream(stream, GetFontKind() == kType0);
    } else {
      std::string tagged;
      GInternedName kind;
      const std::unique_ptr<GInStream> program = subsetter.GetSubsetProgram(tagged, kind);
      if (!program) return;
      file = GOCreateFontFile(GetObject().GetDoc(), *program, subsetter.GetFont().HasOriginMark(), kind,
                              GetFontKind() == kType0);
      newName = GODecodeFontName(GBuffer::FromStdString(tagged));
    }
    isApplied = ReplaceProgram(file, subsetter.GetFont(), Origin::kSubset, &newName);
  });
  return isApplied;
}

void GOFontResource::OnSubset(const GFSubsetterBase&) {}

GOFontResource::Finish GOFontResource::PrepareForProgram(const GFFont&, Origin) {
  // A function that does nothing, not an empty one: ReplaceProgram takes an empty Finish for a
  // refusal.
  return [] {};
}

bool GOFontResource::ReplaceProgram(const GOFontFile& file, const GFFont& program, Origin origin, const GString* name) {
  if (!file.IsValid()) return false;
  // A program that this class of font would not find again is as good as lost.
  const GADict trial(GetObject().GetDoc());
  trial.Put(file.key, file.stream);
  const bool isReadable = FindFontFile(trial).IsValid();
  trial.RemoveAll();
  if (!isReadable) return false;
  // The last point at which the change can be refused, so it stands before the name and the
  // program are touched. What it returns runs once the new program is in the descriptor. The
  // caches are reset at the end, because until then they may hold what was read from the old
  // program.
  const Finish finish = PrepareForProgram(program, origin);
  if (!finish) return false;
  const GADict descriptor = GetFontDescriptorDict();
  if (name) SetFontName(*name);
  file.PutInto(descriptor);
  finish();
  Revise();
  ResetCaches();
  return true;
}

// What says that the program is a subset: the tag in the names, and the list of its glyphs.
void GOFontResource::RemoveSubsetEntries() {
  const GADict font = GetDictionary(), descriptor = GADict::FromObject(GetFontDescriptor());
  GBuffer name;
  // Strips the subset tag from one name, as from "ABCDEF+Foo" to "Foo", and tells whether there
  // was one. `name` lies outside the lambda on purpose: the stripped name stays in it for the code
  // below.
  const auto strip = [&](const GADict& dict, const GInternedName& key) {
    const GAObject stored = dict.Get(key);
    if (!stored.Is(kGAName)) return false;
    GAName::FromObject(stored).GetString(name);
    if (GAName::FromObject(stored).Equals(GOStripSubsetPrefix(name))) return false;
    dict.Put(key, GAName(dict.GetDoc(), name));
    return true;
  };
  const bool wasTagged = strip(font, "BaseFont"_name);
  // That of a composite font may go on with its CMap's, and would find no program.
  if (GetFontKind() == kType0) strip(GetDescribedFont(), "BaseFont"_name);
  // A simple font's FontName is set to the name just stripped from BaseFont, whatever it was
  // before, so the two agree. In the other cases FontName only loses a tag of its own.
  if (wasTagged && GetFontKind() != kType0) {
    descriptor.Put("FontName"_name, GAName(font.GetDoc(), name));
  } else {
    strip(descriptor, "FontName"_name);
  }
  for (const GInternedName& key : {"CharSet"_name, "CIDSet"_name}) GOSetFontEntry(descriptor, key, {});
}

// False means that there was nothing to remove: a Type 3 font, a simple font without a descriptor
// dictionary, or a descriptor without a program. In these cases neither the names nor the caches
// change. A GAException on the way becomes kFontUnembed, with the font named in the failure.
bool GOFontResource::Unembed() {
  try {
    if (GetDictionary().GetName("Subtype"_name).Equals("Type3"_name)) return false;
    const GAObject descriptor = GetFontDescriptor();
    if (!descriptor.Is(kGADict) && GetFontKind() != kType0) return false;
    if (!GORemoveFontFiles(GADict::FromObject(descriptor))) return false;
    Revise();
    // The tag and the glyph lists describe the program that has just been taken out, so they go
    // with it.
    RemoveSubsetEntries();
  } catch (const GAException&) {
    const auto context = NameInFailures();
    throw GOSimpleException(GOCode::kFontUnembed);
  }
  ResetCaches();
  return true;
}
