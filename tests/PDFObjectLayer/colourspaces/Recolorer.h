#pragma once

#include <string>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"

// Walks all contents of a page as a fix would: fills red paths with CMYK green, and lets the first user of a pattern
// take its new form.
class Recolorer : public GOVCollector {
 public:
  Recolorer() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}

  void Run(GODocument& document, GOPage& page) {
    const GOContextGuard inDocument = GOContextGuard::GOContextGuardDocument(document);
    const GOContextGuard onPage = GOContextGuard::GOContextGuardPage(&page);
    page.Accept(*this);
    page.UpdateContent(true);
  }
  void VisitColorSpace(GOColorSpaceResource&) override { GOContextStack::GetCurrentElement()->PushSelection(true); }
  void VisitPath(GOPath& path) override {
    boxes.push_back(path.GetBoundingBox(kGOUserSpace));
    const std::span<const double> fill = path.GetFillColor().View();
    if (fill.size() == 3 && fill[0] == 1 && fill[1] == 0) path.SetFillColor(GOColor::CMYK(1, 0, 1, 0));
  }
  GExceptionHandler& GetExceptionHandler() override { return failures; }

  std::vector<GRect> boxes;
  struct : GODefaultExHandler {
    void Report(const GException& failure) override { codes += std::to_string(failure.GetCode()) + " "; }
    std::string codes;
  } failures;
};
