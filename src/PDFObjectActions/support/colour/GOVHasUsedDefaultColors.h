#pragma once

#include "PDFObjectLayer/core/GOVCollector.h"

// Finds out whether an object, or anything inside it, paints with the DefaultGray, DefaultRGB or DefaultCMYK of the
// resources in force, be it as the alternate of a spot colour. Let the object accept a new one, during a page's walk.
class GOVHasUsedDefaultColors final : public GOVCollector {
 public:
  GOVHasUsedDefaultColors();

  bool HasUsedDefault() const { return used_; }

  void VisitPath(GOPath& path) override;
  void VisitText(GOText& text) override;
  void VisitImage(GOImage& image) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void VisitShading(GOShading& shading) override;

 private:
  void ExaminePaints(GOElement& element);
  void Examine(const GOColorSpaceResource* space);

  bool used_ = false;
};
