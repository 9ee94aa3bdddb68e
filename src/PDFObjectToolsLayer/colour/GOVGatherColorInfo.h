#pragma once

#include <cstdint>

#include "PDFObjectLayer/core/GOVCollector.h"

class GOColor;
class GOColorInfoReport;
class GOImageInterface;
class GOTransparencyGroup;

// Hands every colour that its walk meets to a report, which it borrows: let a page, a form or a document accept it.
// Palettes, shading patterns and uncoloured patterns count as the spaces they are made of, spot spaces as themselves,
// and a device colour under a Default space as that space.
class GOVGatherColorInfo final : public GOVCollector {
 public:
  struct Options {
    bool everyLevel = true;    // else only what the page itself paints or lets its forms paint in, and their groups
    bool groupSpaces = false;  // the blending spaces of pages, forms and appearances
    bool annotations = false;  // their own colours and their appearances
    bool appearances = false;  // the latter alone
    bool allObjects = true;    // else only selected ones
  };

  GOVGatherColorInfo(GOColorInfoReport& report, const Options& options);

  void BeginPage(GOPage& page) override;
  void EndPage(GOPage&) override { --level_; }
  void BeginForm(GOForm& form) override;
  void BeginContent(GOContent& content) override;
  void EndForm(GOForm& form) override;
  void BeginType3Font(GOType3FontResource&) override { ++level_; }
  void EndType3Font(GOType3FontResource&) override { --level_; }
  void BeginTilingPatternContent(GOTilingPatternContent&) override { ++level_; }
  void EndTilingPatternContent(GOTilingPatternContent&) override { --level_; }
  void VisitPath(GOPath& path) override;
  void VisitText(GOText& text) override;
  void VisitImage(GOImage& image) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void VisitShading(GOShading& shading) override;
  void VisitAnnotation(GOAnnotation& annotation) override;

 private:
  bool Wants(const GOObject& object) const;
  void Gather(const GOColor& color);
  void GatherOwn(const GOColor& color, bool isFill);
  void GatherPaints(const auto& element, bool isFilled, bool isStroked);
  void GatherImage(const GOImageInterface& image);
  void EnterGroup(const GOObject& object, GOTransparencyGroup& group, std::int32_t levels);

  GOColorInfoReport& report_;
  Options options_;
  std::int32_t level_ = 0;
};
