#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Compresses with ZIP what was compressed with LZW, but metadata.
class GOVChangeRemoveLZWCompression final : public GOVClass<GOVChangeRemoveLZWCompression, GOVDefaultChange> {
 public:
  GOVChangeRemoveLZWCompression();
  Result ChangeInlineImage(GOInlineImage& image) override;
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{410616, "Remove LZW Compression"};
  static inline const GText kFinding{4308190, "Removed LZW compression"};
};
