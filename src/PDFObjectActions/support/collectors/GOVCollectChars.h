#pragma once

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOVCollector.h"

struct GOCollectedChar {
  GRect box;  // in the page's user space
  GCharCode code;
};

// The pointers are good until the page is left.
struct GOCollectedText {
  GOText* text;
  GOFontResource* font;
  bool flag = false;  // the caller's
  GTable<GOCollectedChar> chars;
};

// Appends every painted text of a page that accepts it, selected or not and from contents of all kinds, with its
// glyphs.
class GOVCollectChars final : public GOVCollector {
 public:
  explicit GOVCollectChars(GTable<GOCollectedText>& texts);
  void VisitText(GOText& text) override;

 private:
  GTable<GOCollectedText>& texts_;
};
