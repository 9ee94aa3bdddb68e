/*
 * Puts the selector in front once, in the constructor, since the check has no fields that could
 * change it.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontWidths.h"

#include "PDFObjectActions/selectors/fonts/GOVSelectFontWidths.h"

GOVCheckFontWidths::GOVCheckFontWidths() : GOVClass({.id = 4507, .name = kName, .finding = kFinding}) {
  SetSelector(std::make_unique<GOVSelectFontWidths>());
}

const GOVRegistration<GOVCheckFontWidths> kRegisterCheckFontWidths;
