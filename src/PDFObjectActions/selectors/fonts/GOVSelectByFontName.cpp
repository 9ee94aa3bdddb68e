/*
 * Judges fonts by the name that GOVGetFontName gives: one selector compares it with a name or
 * expression from its fields, the other with a fixed list of city names.
 */
#include "PDFObjectActions/selectors/fonts/GOVSelectByFontName.h"

#include <algorithm>

#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

GOVSelectByFontName::GOVSelectByFontName(const GString& name, bool isRegularExpression)
    : GOVClass({.id = 1230, .name = kName}), name_(name), isRegularExpression_(isRegularExpression) {
  Ready();
}

// By the name that reports show, so that users can copy it from there.
bool GOVSelectByFontName::Judge(const GOFontResource& font) const {
  return GOTextMatch::TextMatches(name_, GOVGetFontName(font), isRegularExpression_);
}

bool GOVSelectCityFonts::Judge(const GOFontResource& font) const {
  constexpr std::string_view kCityFontNames[] = {"Athens",  "Chicago",       "Geneva",       "London", "New York",
                                                 "NewYork", "San Francisco", "SanFrancisco", "Venice", "Monaco"};
  // The whole name must equal an entry, case included: "Geneva" matches, "Geneva-Bold" does not.
  // Names of two words are therefore listed with and without the space.
  return std::ranges::count(kCityFontNames, GOVGetFontName(font).ToUTF8()) > 0;
}

const GOVRegistration<GOVSelectByFontName> kRegisterSelectByFontName;
const GOVRegistration<GOVSelectCityFonts> kRegisterSelectCityFonts;
