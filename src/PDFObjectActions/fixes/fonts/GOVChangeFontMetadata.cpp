/*
 * Fills gaps in the XMP metadata of embedded font programs. The first text in a font has its
 * program read, completed and written back, and a memo answers for later texts in that font.
 * Changed fonts stay in a list and are gone over again at the end of the document, so the state
 * has to last until then.
 */
#include "PDFObjectActions/fixes/fonts/GOVChangeFontMetadata.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVFontRights.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Validators compare it with the descriptor. The name of a composite font may end with that of its encoding.
GString GetProgramName(const GOFontResource& font) {
  // The descriptor may be absent or hold no name, and then the general font name serves. A subset
  // prefix is dropped, so ABCDEF+Arial gives Arial.
  const GAObject descriptor = font.GetFontDescriptor();
  const GAObject name = descriptor.Is(kGADict) ? GADict::FromObject(descriptor).Get("FontName"_name) : GAObject();
  if (!name.Is(kGAName)) return GOVGetFontName(font);
  GBuffer bytes = GAName::FromObject(name).GetName().GetText();
  return GODecodeFontName(GOStripSubsetPrefix(bytes));
}

}  // namespace

GOVChangeFontMetadata::GOVChangeFontMetadata()
    : GOVClass({.id = 4751,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .kinds = kGOVAllTexts}) {}

bool GOVChangeFontMetadata::Complete(const GOFontResource& font, GOXMPMetadata& metadata) {
  using namespace GOVFontRights;
  bool wasMissing = false;
  // Asked once for each property in an if of its own, so that one gap does not hide the next.
  // wasMissing stays true once set, while the returned value is about this property alone.
  const auto lacks = [&](const Property& property) {
    GOXMPMetadata::RegisterNamespace(property.schema, property.prefix);
    const bool isMissing = !metadata.DoesPropertyExist(property.schema, property.name);
    wasMissing = wasMissing || isMissing;
    return isMissing;
  };
  // Both are aliases of texts in lists of languages.
  if (lacks(kTitle)) metadata.SetLangAltDefault(GOXMPSchema::kDublinCore, "title", GetProgramName(font));
  if (lacks(kCopyright)) {
    std::string notice;
    if (font.HasFont()) font.GetFontRef().GetCopyrightNotice(notice);
    metadata.SetLangAltDefault(GOXMPSchema::kDublinCore, "rights", GString::FromUTF8(notice));
  }
  if (lacks(kOwner)) metadata.SetBagItems(kSchema, kOwner.name, {GString()});
  if (lacks(kUsageTerms)) metadata.SetLangAltDefault(kSchema, kUsageTerms.name, GString());
  if (lacks(kMarked)) metadata.SetPropertyBytes(kSchema, kMarked.name, GBuffer("True"));
  return wasMissing;
}

bool GOVChangeFontMetadata::Describe(const GOFontResource& font) {
  GAStream file;
  if (!font.GetFontFile(file)) return false;
  GOXMPMetadata metadata;
  GOVFontRights::Read(file, metadata);
  // Nothing is written when nothing was missing, so a repeated call replaces the stream only if
  // there is a gap again.
  if (!Complete(font, metadata)) return false;

  const GADoc doc = file.GetDoc();
  GBuffer packet;
  metadata.Serialize(packet);
  const GADict entries(doc);
  entries.Put("Type"_name, GAName(doc, "Metadata"_name));
  entries.Put("Subtype"_name, GAName(doc, "XML"_name));
  file.GetDict().Put("Metadata"_name, GAStream(doc, entries, packet, {}));
  return true;
}

GOVEdit::Result GOVChangeFontMetadata::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  bool isFirst = false;
  const bool wasDescribed = state_->seen.Get(*font, [&] {
    isFirst = true;
    return Describe(*font);
  });
  // Of three texts in one font, the first runs the lambda and reports. The other two get the
  // remembered true with isFirst still false.
  if (!wasDescribed || !isFirst) return kUnchanged;
  state_->described.Append(font);
  Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}

void GOVChangeFontMetadata::EndVisitDocument(GODocument&) {
  // Describe fetches the font file afresh here. Its answer is dropped, since the finding was made
  // at the first text.
  for (const GSharedObject<GOFontResource>& font : state_->described) {
    Guard([&] { Describe(*font); });
  }
}

const GOVRegistration<GOVChangeFontMetadata> kRegisterChangeFontMetadata;
