#pragma once

#include "PDFObjectActions/support/fonts/GOVFontMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// The base of the selectors that pick texts, clipping ones too, by their font alone; each font is judged once.
class GOVFontSelect : public GOVDefaultSelect {
 public:
  virtual bool Judge(const GOFontResource& font) const = 0;
  bool SelectTextBase(GOTextBase& text) override {
    const GOFontResource* font = text.GetFont().Get();
    return font && answers_->Get(*font, [&] { return Judge(*font); });
  }

 protected:
  // They all certify fonts, and share walks.
  explicit GOVFontSelect(GOVIdentity card = {}) : GOVDefaultSelect(Complete(card)) {}
  void FieldsChanged() override { answers_.Reset(); }

 private:
  static const GOVIdentity& Complete(GOVIdentity& card) {
    card.certify = GOVCertify::kFont;
    card.barrier = GOVBarrier::kShares;
    return card;
  }

  GOVWork<GOVFontMemo<bool>> answers_;
};
