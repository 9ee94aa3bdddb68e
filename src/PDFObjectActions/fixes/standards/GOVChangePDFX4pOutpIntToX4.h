#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Embeds the profile that the PDF/X output intent only refers to, when colour management has it.
class GOVChangePDFX4pOutpIntToX4 final : public GOVClass<GOVChangePDFX4pOutpIntToX4, GOVDefaultChange> {
 public:
  GOVChangePDFX4pOutpIntToX4();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{433315, "Convert PDF/X-4p Output Intent to PDF/X-4"};
  static inline const GText kFinding{4310380, "Converted PDF/X-4p Output Intent to PDF/X-4"};
  static inline const GText kNotFound{4310381, "Could not find ICC profile"};
  static inline const GText kNotSet{4310382, "Could not set ICC profile"};
};
