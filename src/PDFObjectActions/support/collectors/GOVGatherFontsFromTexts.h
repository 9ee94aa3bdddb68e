#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/kinds/GOVInform.h"

// Adds the fonts of the selected texts, clipping ones too, to the caller's list: each once, in the order met. Clones
// fill the same list.
class GOVGatherFontsFromTexts final : public GOVClass<GOVGatherFontsFromTexts, GOVDefaultInform> {
 public:
  using Fonts = GTable<GSharedObject<GOFontResource>>;

  explicit GOVGatherFontsFromTexts(Fonts& fonts)
      : GOVClass({.kinds = GOVKinds::kAllContents | GOVKinds::kClipText}), fonts_(fonts) {}

  void InformTextBase(GOTextBase& text) override {
    if (text.GetFont()) fonts_.AddUnique(text.GetFont());
  }

 private:
  Fonts& fonts_;
};
