/*
 * Looks for the vendor's name in the texts of the font program, from the most direct one to the
 * notice.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectFontVendor.h"

#include "FontLayer/fonts/GFFont.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"

GOVSelectFontVendor::GOVSelectFontVendor(const GString& vendor, bool mustBeFromVendor)
    : vendor_(vendor), mustBeFromVendor_(mustBeFromVendor) {
  Ready();
}

bool GOVSelectFontVendor::IsFromVendor(const GOFontResource& font) const {
  GFFont program;
  // A font without a program counts as from no vendor, so Judge selects it where the vendor is
  // demanded.
  if (!font.GetFont(program)) return false;
  const std::string vendor = vendor_.ToUTF8();
  std::string text;
  // The first of these texts that the program has decides alone, even if a later one would name
  // the vendor.
  if (program.GetVendorName(text) || program.GetManufacturer(text) || program.GetDesigner(text))
    return text.find(vendor) != std::string::npos;

  // The notices of many other makers' fonts name this one once, as the owner of the format.
  const bool needsTwo = vendor.find("Adobe") != std::string::npos;
  if (needsTwo && GOIsStandardFontName(GOVGetFontName(font))) return true;
  const std::size_t first = program.GetNotice(text) ? text.find(vendor) : std::string::npos;
  return first != std::string::npos && (!needsTwo || text.find(vendor, first + 1) != std::string::npos);
}

const GOVRegistration<GOVSelectFontVendor> kRegisterSelectFontVendor;
