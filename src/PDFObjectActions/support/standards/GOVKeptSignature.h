#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GADoc;

// Whether somebody signed. The signature of a history does not count: it is made anew with every save.
bool GOVIsSignedByOthers(const GADoc& doc);
// Whether that signature still holds in the next save, since nothing is changed yet. What a standard only recommends is
// no reason to break it.
bool GOVKeepsSignature(const GADoc& doc);

// Selects a document, and all that it holds, unless it keeps a signature.
class GOVSelectWithoutKeptSignature final : public GOVClass<GOVSelectWithoutKeptSignature, GOVDefaultSelect> {
 public:
  GOVSelectWithoutKeptSignature()
      : GOVClass({.name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {}
  bool SelectDocument(GODocument& document) override;
  bool SelectObject(GOObject&) override;

 private:
  static inline const GText kName{473685, "Select unless a signature would break"};

  GOVWork<bool> isKept_;
};
