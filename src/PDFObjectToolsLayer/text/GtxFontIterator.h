#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"

// The fonts to try for a character that a text's own font lacks, the best first. It begins before the first.
class GtxFontIterator {
 public:
  virtual ~GtxFontIterator() = default;
  virtual std::unique_ptr<GtxFontIterator> Clone() const = 0;

  virtual void Reset() = 0;
  // False at the end, where it then stays.
  virtual bool Next() = 0;
  virtual bool IsBeforeEnd() = 0;

  // Of the current font; both throw 2450 when there is none. The resource may have to be made in the document first,
  // so look for a glyph in the program, which costs nothing.
  virtual GSharedObject<GOFontResource> GetFontResource() = 0;
  virtual bool GetFontHandle(GFFont& font) { return GetFontResource()->GetFont(font); }
};

class GtxEmptyFontIterator final : public GtxFontIterator {
 public:
  std::unique_ptr<GtxFontIterator> Clone() const override { return std::make_unique<GtxEmptyFontIterator>(); }
  void Reset() override {}
  bool Next() override { return false; }
  bool IsBeforeEnd() override { return false; }
  GSharedObject<GOFontResource> GetFontResource() override { throw GException(); }
};
