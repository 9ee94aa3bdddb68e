#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document, and all that it holds, by whether all its data but metadata are 7-bit text.
class GOVSelectByDocDataFormat final : public GOVClass<GOVSelectByDocDataFormat, GOVDocumentAnswer> {
 public:
  enum Format : std::int32_t { kBinary = 1, kASCII };

  explicit GOVSelectByDocDataFormat(Format format = kBinary);
  bool Judge(GODocument& document) override;
  GString GetDescription() const override { return (format_ == kBinary ? kIfBinary : kIfASCII).ToString(); }

 private:
  void Fields(GOVFields& f) override { f.Choice("DocDataFormat", 1, format_, kBinary, kASCII); }

  static inline const GText kName{400480, "Select by document encoding"};
  static inline const GText kIfASCII{400481, "Select if document encoding is ASCII"};
  static inline const GText kIfBinary{400482, "Select if document encoding is binary"};

  Format format_;
};
