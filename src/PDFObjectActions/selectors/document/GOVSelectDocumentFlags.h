#pragma once

#include <cstdint>

#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"

// Selects a document, with all that it holds, by how its file was found.
class GOVSelectDocumentFlags final : public GOVClass<GOVSelectDocumentFlags, GOVDocumentAnswer> {
 public:
  enum Kind : std::int32_t {
    kNeedsRepair = 1,  // selected when that is as `expected`
    kFastWebView,      // selected when that is not as `expected`
  };

  GOVSelectDocumentFlags(Kind kind, bool expected)
      : GOVClass({.id = kind == kNeedsRepair ? 4216 : 4217,
                  .certify = GOVCertify::kNothing,
                  .barrier = GOVBarrier::kShares}),
        kind_(kind),
        expected_(expected) {}

  bool Judge(GODocument& document) override {
    return kind_ == kNeedsRepair ? document.WasRepairedOnOpen() == expected_ : document.IsLinearized() != expected_;
  }

 private:
  Kind kind_;
  bool expected_;
};
