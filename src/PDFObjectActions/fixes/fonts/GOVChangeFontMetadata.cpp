#include "PDFObjectActions/fixes/fonts/GOVChangeFontMetadata.h"

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectActions/support/fonts/GOVFontRights.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVChangeFontMetadata::GOVChangeFontMetadata()
    : GOVClass({.id = 4751,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry,
                .kinds = kGOVAllTexts}) {}

bool GOVChangeFontMetadata::Complete(const GOFontResource& font, GOXMPMetadata& metadata) {
  using namespace GOVFontRights;
  bool wasMissing = false;
  const auto lacks = [&](const Property& property) {
    GOXMPMetadata::RegisterNamespace(property.schema, property.prefix);
    const bool isMissing = !metadata.DoesPropertyExist(property.schema, property.name);
    wasMissing = wasMissing || isMissing;
    return isMissing;
  };
  if (lacks(kTitle)) metadata.SetText(kTitle.schema, kTitle.name, GOVGetFontName(font));
  if (lacks(kCopyright)) {
    std::string notice;
    if (font.HasFont()) font.GetFontRef().GetCopyrightNotice(notice);
    metadata.SetText(kSchema, kCopyright.name, GString::FromUTF8(notice));
  }
  if (lacks(kOwner)) metadata.SetBagItems(kSchema, kOwner.name, {GString()});
  if (lacks(kUsageTerms)) metadata.SetLangAltDefault(kSchema, kUsageTerms.name, GString());
  if (lacks(kMarked)) metadata.SetPropertyBytes(kSchema, kMarked.name, GBuffer("True"));
  return wasMissing;
}

GAStream GOVChangeFontMetadata::MakeDescribedFile(const GOFontResource& font) {
  GAStream file;
  if (!font.GetFontFile(file)) return {};
  if (const auto known = state_->files.find(file); known != state_->files.end()) return known->second;
  GOXMPMetadata metadata;
  GOVFontRights::Read(file, metadata);
  if (!Complete(font, metadata)) return {};

  const GADoc doc = file.GetDoc();
  GBuffer packet;
  metadata.Serialize(packet);
  const GADict entries(doc);
  entries.Put("Type"_name, GAName(doc, "Metadata"_name));
  entries.Put("Subtype"_name, GAName(doc, "XML"_name));
  GAObject copy = file;
  GAShallowCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, doc);
  const GAStream described = GAStream::FromObject(copy);
  described.GetDict().Put("Metadata"_name, GAStream(doc, entries, packet, {}));
  // A subsetter knows its program by the handle.
  if (font.HasFont()) GOObjectFactory::GetInstance()->RegisterEmbeddedFont(described, font.GetFontRef());
  return state_->files[file] = described;
}

// Under the key that the old one has; the glyphs are the same, so nothing else of the font changes.
void GOVChangeFontMetadata::PutFile(GOFontResource& font, const GAStream& file) {
  GAStream old;
  font.GetFontFile(old);
  const GADict descriptor = font.GetFontDescriptorDict();
  for (const GInternedName& key : {"FontFile"_name, "FontFile2"_name, "FontFile3"_name}) {
    if (descriptor.Get(key) == old) descriptor.Put(key, file);
  }
}

GOVEdit::Result GOVChangeFontMetadata::ChangeTextBase(GOTextBase& text) {
  const GSharedObject<GOFontResource> font = text.GetFont();
  if (!font) return kUnchanged;
  bool isFirst = false;
  const GSharedObject<GOFontResource> replacement =
      state_->replacements.Get(*font, [&]() -> GSharedObject<GOFontResource> {
        const GAStream file = MakeDescribedFile(*font);
        if (!file.IsValid()) return {};
        // One that is marked is a copy already, and has to stay the one that gets the subset.
        const GSharedObject<GOFontResource> target = font->IsMarked() ? font : GOVCopyFont(*font);
        PutFile(*target, file);
        state_->described.Append(target);
        isFirst = true;
        return target;
      });
  if (!replacement || (replacement == font && !isFirst)) return kUnchanged;
  text.SetFont(replacement);
  if (isFirst) Finding().Value("FontName", GOVGetFontName(*font));
  return kChanged;
}

void GOVChangeFontMetadata::EndVisitDocument(GODocument&) {
  for (const GSharedObject<GOFontResource>& font : state_->described) {
    Guard([&] {
      if (const GAStream file = MakeDescribedFile(*font); file.IsValid()) PutFile(*font, file);
    });
  }
}

const GOVRegistration<GOVChangeFontMetadata> kRegisterChangeFontMetadata;
