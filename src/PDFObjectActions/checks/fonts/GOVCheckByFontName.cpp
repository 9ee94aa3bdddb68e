/*
 * Finds texts by the name of their font, either one given in the settings or one of the city
 * fonts. The matching lies in selectors; the checks choose the selector and the message, and
 * format the readout of old entries.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckByFontName.h"

#include "PDFObjectActions/selectors/fonts/GOVSelectByFontName.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckByFontName::GOVCheckByFontName(const GString& name, bool isRegularExpression)
    : GOVClass({.id = 3126, .name = kName}), name_(name), isRegularExpression_(isRegularExpression) {
  Ready();
}

void GOVCheckByFontName::FieldsChanged() {
  // The selector holds the name and the mode it was built with, so a changed setting needs a new
  // selector, along with the message that suits the mode.
  SetFinding(isRegularExpression_ ? kMatched : kUsed);
  SetSelector(std::make_unique<GOVSelectByFontName>(name_, isRegularExpression_));
}

void GOVCheckByFontName::InterpretEntry(GOVOldEntry& entry) {
  // The font name lies under tag 17 in these entries but under tag 16 in those of the city fonts.
  constexpr std::int32_t kNameTag = 17;
  entry.PutAtObject(kReadout.Format(entry.GetSystemText(kNameTag)));
}

GOVCheckCityFonts::GOVCheckCityFonts() : GOVClass({.id = 3128, .name = kName, .finding = kFinding}) {
  SetSelector(std::make_unique<GOVSelectCityFonts>());
}

void GOVCheckCityFonts::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kNameTag = 16;
  entry.PutAtObject(kReadout.Format(entry.GetSystemText(kNameTag)));
}

const GOVRegistration<GOVCheckByFontName> kRegisterCheckByFontName;
const GOVRegistration<GOVCheckCityFonts> kRegisterCheckCityFonts;
