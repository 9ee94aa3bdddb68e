/*
 * Declares a check that keeps a list of faults for each font, so that one text can yield several
 * findings, each with its own message.
 */
#pragma once

#include <vector>

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"

// Reports texts whose embedded font program has no metadata that name it and tell its rights.
class GOVCheckFontMetadata final : public GOVClass<GOVCheckFontMetadata, GOVFontCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // Sets no finding, since each fault brings its own message.
  GOVCheckFontMetadata() : GOVClass({.id = 4752, .name = kName}) {}

 private:
  struct Fault {
    GText message;
    // Prefix and name joined by a colon. It stays empty for kNoMetadata and kInvalidMetadata,
    // whose texts name no property.
    GString property = {};
  };

  // Static, so it can't depend on the check's state; that is what lets `faults_` keep the result
  // per font.
  static std::vector<Fault> FindFaults(const GOFontResource& font);
  void CheckFontOfText(GOTextBase& text, GOFontResource& font) override;

  static inline const GText kName{473730, "Check font metadata"};
  static inline const GText kNoMetadata{4310830, "Font %[]FontName% has no metadata"};
  static inline const GText kMissingProperty{4310831,
                                             "Font %[]FontName% metadata is missing property %[]PropertyName%"};
  // Used for the one property whose value is compared, so the expected value given with it is
  // "true".
  static inline const GText kWrongValue{4310832,
                                        "Font %[]FontName% metadata property %PropertyName% should be %PropertyValue%"};
  static inline const GText kInvalidMetadata{4310833, "Font %[]FontName% has invalid metadata"};

  GOVWork<GOVFontMemo<std::vector<Fault>>> faults_;
};
