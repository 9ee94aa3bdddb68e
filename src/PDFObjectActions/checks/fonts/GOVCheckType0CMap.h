#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts in a composite font whose CMap is neither embedded nor an identity, or does not agree with the font.
class GOVCheckType0CMap final : public GOVClass<GOVCheckType0CMap, GOVFontCheck>,
                                public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  enum Mode : std::int32_t {
    kEmbedding,
    kEmbeddingAndConsistency,
    kConsistency,
    kStandardAndConsistency,  // those that PDF 1.7 names need not be embedded
  };

  explicit GOVCheckType0CMap(Mode mode = kEmbeddingAndConsistency);

 private:
  void Fields(GOVFields& f) override { f(1, mode_); }
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;
  GTable<GText> FindFaults(const GOType0FontResource& font) const;

  static inline const GText kName{433345, "Check CMap"};
  static inline const GText kNotEmbedded{4310437, "CMap of composite font %[]FontName% is not embedded"};
  static inline const GText kOtherCollection{4310435,
                                             "Inconsistent encoding in the PDF: the ROS identifiers in the composite "
                                             "font %[]FontName% and in the CMap are inconsistent."};
  static inline const GText kOtherWritingMode{
      4310436,
      "Inconsistency in the PDF: the Writing Mode in the composite font %[]FontName% is inconsistent with the Writing "
      "Mode of the embedded CMap."};

  Mode mode_;
  GOVWork<GOVFontMemo<GTable<GText>>> faults_;
};

// Reports texts in a composite TrueType font that does not say which glyph each CID has.
class GOVCheckType2CIDToGIDMap final : public GOVClass<GOVCheckType2CIDToGIDMap, GOVFontCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckType2CIDToGIDMap() : GOVClass({.id = 4602, .name = kName, .finding = kFinding}) {}

 private:
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;

  static inline const GText kName{433355, "Check that composite TrueType CIDToGIDMap is present"};
  static inline const GText kFinding{4310450, "CIDToGIDMap of composite TrueType font %[]FontName% is not present"};
};
