/*
 * Turns the embedding flags of a font program into a mask of forbidden uses, which Judge compares
 * with the uses asked for.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontLicense.h"

#include "FontLayer/fonts/GFFont.h"

GOVSelectFontLicense::GOVSelectFontLicense(std::uint32_t uses) : GOVClass({.id = 4522, .name = kName}), uses_(uses) {
  SetGroupBarrier(GOVBarrier::kAlone);
  Ready();
}

void GOVSelectFontLicense::UseFields(GOVFields& f, std::uint32_t& uses) {
  if (f.IsReading()) uses = kAllUses;
  f.Bit("Embed", 1, uses, kEmbed);
  f.Bit("Subset", 2, uses, kSubset);
  f.Bit("Outline", 3, uses, kOutline);
  f.Bit("PreviewAndPrint", 4, uses, kPreviewAndPrint);
}

std::uint32_t GOVSelectFontLicense::GetForbiddenUses(const GOFontResource& font) {
  // The bits of fsType; of the first three the most generous holds.
  constexpr std::uint16_t kRestricted = 0x2, kViewOnly = 0x4, kEditable = 0x8, kNoSubsetting = 0x100,
                          kBitmapsOnly = 0x200;
  GFFont program;
  std::uint16_t flags;
  if (!font.GetFont(program) || !program.GetEmbeddingFlags(flags)) return 0;
  // A more generous bit lifts the restriction: 0x2 alone forbids everything, while 0x2 with 0x8
  // goes on to the tests below.
  if ((flags & (kRestricted | kViewOnly | kEditable)) == kRestricted) return kAllUses;
  std::uint32_t forbidden = 0;
  if ((flags & (kViewOnly | kEditable)) == kViewOnly && font.IsEmbedded()) forbidden |= kSubset | kOutline;
  // What is forbidden adds up. Flags of 0x104 on an embedded font that is whole give kSubset |
  // kOutline, or 6; if it is already a subset, kPreviewAndPrint joins them and makes 14.
  if (flags & kNoSubsetting) forbidden |= kSubset | (font.IsSubset() ? kOutline | kPreviewAndPrint : 0);
  if (flags & kBitmapsOnly) forbidden |= kEmbed | kSubset | (font.IsEmbedded() ? kOutline | kPreviewAndPrint : 0);
  return forbidden;
}

const GOVRegistration<GOVSelectFontLicense> kRegisterSelectFontLicense;
