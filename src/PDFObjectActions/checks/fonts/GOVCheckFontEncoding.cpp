/*
 * Leaves the judgement of a font to a selector, which is built anew from the level's standard code
 * whenever the fields change, so that it follows the level.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontEncoding.h"

#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4TrueTypeFont.h"

GOVCheckFontEncoding::GOVCheckFontEncoding(GOPDFXSupport::PDFALevel level)
    : GOVClass({.id = 4603, .name = kName, .finding = kFinding}), level_(level) {
  Ready();
}

void GOVCheckFontEncoding::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectPDFX4TrueTypeFont>(GOPDFAStandardCode(level_)));
}

const GOVRegistration<GOVCheckFontEncoding> kRegisterCheckFontEncoding;
