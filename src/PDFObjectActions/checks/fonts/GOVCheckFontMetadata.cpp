/*
 * Reads the metadata inside a font's file and lists what is missing or wrong in them, then reports
 * that list for each text in the font. The list is made once per font and kept in a memo.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontMetadata.h"

#include "PDFObjectActions/support/fonts/GOVFontRights.h"

std::vector<GOVCheckFontMetadata::Fault> GOVCheckFontMetadata::FindFaults(const GOFontResource& font) {
  using namespace GOVFontRights;
  GAStream file;
  // A font without a font file gives an empty list and so is not reported here.
  if (!font.GetFontFile(file)) return {};
  GOXMPMetadata metadata;
  // Without readable metadata there is nothing to look properties up in, so this one fault stands
  // for them all.
  if (const Reading reading = Read(file, metadata); reading != kRead)
    return {{reading == kAbsent ? kNoMetadata : kInvalidMetadata}};

  std::vector<Fault> faults;
  const auto add = [&](const GText& message, const Property& property) {
    faults.push_back({message, GString(property.prefix) + GString(":") + GString(property.name)});
  };
  for (const Property& property : {kTitle, kCopyright, kOwner, kUsageTerms}) {
    if (!metadata.DoesPropertyExist(property.schema, property.name)) add(kMissingProperty, property);
  }
  GBuffer marked;
  // This property must also have the right value. Only "True" and "true" pass; "TRUE" or an empty
  // value counts as wrong, not as missing.
  if (metadata.GetPropertyBytes(kMarked.schema, kMarked.name, marked) == GOXMPMetadata::kAbsent) {
    add(kMissingProperty, kMarked);
  } else if (marked != "True" && marked != "true") {
    add(kWrongValue, kMarked);
  }
  return faults;
}

void GOVCheckFontMetadata::CheckFontOfText(GOTextBase&, GOFontResource& font) {
  // FindFaults depends on the font alone, so its result holds for every text in that font.
  const std::vector<Fault>& faults = faults_->Get(font, [&] { return FindFaults(font); });
  for (const Fault& fault : faults) {
    // Nearly every font has one fault or none, and each number taken costs memory for each text.
    (faults.size() > 1 ? SeparateFinding(fault.message) : Finding(fault.message))
        .Value("FontName", NameOf(font))
        .Value("PropertyName", fault.property)
        .Value("PropertyValue", GString("true"));
  }
}

const GOVRegistration<GOVCheckFontMetadata> kRegisterCheckFontMetadata;
