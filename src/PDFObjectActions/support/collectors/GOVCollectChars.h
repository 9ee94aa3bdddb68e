#pragma once

#include <cmath>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/core/GOVCollector.h"

struct GOCollectedChar {
  GRect box;  // in the page's user space
  GCharCode code;

  bool HasArea() const { return HasArea(box); }
  static bool HasArea(const GRect& box) { return std::isnormal(box.GetWidth()) && std::isnormal(box.GetHeight()); }
};

// The pointers are good until the page is left.
struct GOCollectedText {
  GOText* text;
  GOFontResource* font;
  GMatrix toPage;     // from text space
  GRect box;          // around all characters that have an area, and empty without any
  GSize smallest{};   // the least width and the least height among those
  bool flag = false;  // the caller's

  GTable<GOCollectedChar> ReadChars() const;
};

// Appends every painted text of a page that accepts it, selected or not and from contents of all kinds. Few callers
// want the characters of all, so those are read on demand.
class GOVCollectChars final : public GOVCollector {
 public:
  explicit GOVCollectChars(GTable<GOCollectedText>& texts);
  void VisitText(GOText& text) override;

 private:
  GTable<GOCollectedText>& texts_;
};
