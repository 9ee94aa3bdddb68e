#pragma once

#include "PDFObjectLayer/fonts/GOType1FontResource.h"

struct GOFontDesign;

// An instance of a multiple-master font, named "Family_367_400_". With a program embedded its dictionary becomes that
// of a Type 1 font.
class GOMMFontResource final : public GOType1FontResource {
 public:
  static constexpr GOObjectTypeSet kTypes =
      GOSimpleFontResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kMMFontResource);

  explicit GOMMFontResource(const GAObject& dictionary) : GOType1FontResource(dictionary) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  void Accept(GOVisitor& visitor) override;
  FontKind GetFontKind() const override { return kMultipleMaster; }
  GString GetDisplayName() const override;
  bool FindInstalledFont(GFFont& font) const override;

  // The numbers of the name are "Weight", "Width", "Optical-Size" and "Style".
  void ParseInstanceName(GBuffer& family, GOFontDesign& design) const;

 private:
  Finish PrepareForProgram(const GFFont& program, Origin origin) override;
};
