/*
 * Reports fonts with an artificial style, with one variant of the check for each style. A table
 * holds what differs between them: the identifier, the words and the readout. The constructor, the
 * description and the messages take their parts from it, while a selector built for the style
 * finds the texts.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontArtificial.h"

namespace {

struct ArtificialStyleVariant {
  std::int32_t id;
  GText word, style, readout;
};

const ArtificialStyleVariant kArtificialStyleVariants[] = {
    {1186, {410437, "bold"}, {4309480, "bold"}, {301070, "Font %1 uses an artificial bold style"}},
    {1187, {410438, "italic"}, {4309481, "italic"}, {301071, "Font %1 uses an artificial italic style"}},
    {1188, {410439, "outline"}, {4309482, "outline"}, {301072, "Font %1 uses an artificial outline style"}}};

// The subtraction makes kBold row 0, so the Style values have to follow each other in the order of
// the rows. There is no range check: a style outside the table must not be passed in.
const ArtificialStyleVariant& VariantOfStyle(GOVSelectFontArtificial::Style style) {
  return kArtificialStyleVariants[style - GOVSelectFontArtificial::kBold];
}

}  // namespace

GOVCheckFontArtificial::GOVCheckFontArtificial(Style style)
    : GOVClass({.id = VariantOfStyle(style).id,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kFont | GOVCertify::kGeometry}),
      style_(style) {
  Ready();
}

GString GOVCheckFontArtificial::GetDescription() const { return kDescription.Format(VariantOfStyle(style_).word); }

// The readout and the selector both depend on the style and are replaced together, so that they
// can't disagree.
void GOVCheckFontArtificial::FieldsChanged() {
  SetReadout(VariantOfStyle(style_).readout);
  SetSelector(std::make_unique<GOVSelectFontArtificial>(style_));
}

void GOVCheckFontArtificial::CreateMessages() { Constant("FontStyle", VariantOfStyle(style_).style); }

// The constructor has no default style, so each variant is added with its own.
const GOVRegistration<GOVCheckFontArtificial> kRegisterCheckFontArtificial([](auto add) {
  add(GOVSelectFontArtificial::kBold);
  add(GOVSelectFontArtificial::kItalic);
  add(GOVSelectFontArtificial::kOutline);
});
