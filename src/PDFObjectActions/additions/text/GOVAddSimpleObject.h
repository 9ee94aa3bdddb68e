#pragma once

#include <memory>
#include <vector>

#include "PDFObjectActions/additions/GOVObjectPlacement.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"

class GOCloneStrategyMergeRes;
class GOPath;

// Draws one line, rectangle, ellipse or line of text on every selected page. The text may hold variables.
class GOVAddSimpleObject final : public GOVClass<GOVAddSimpleObject, GOVDefaultAdd> {
 public:
  enum Kind : std::int32_t { kLine = 1, kRectangle, kEllipse, kText };

  struct Settings {
    Kind kind = kLine;
    bool foreground = true;
    GOVObjectPlacement placement = {GOPage::kMediaBox, 1, 0, {}, true, true};
    // Of a line, from the anchor of the page box; it has no other offset.
    GPoint from, to = {100, 100};
    GSize size = {200, 100};
    GString text;
    double fontSize = 12;
    GSharedObject<GOFontResource> font;
    double strokeWidth = 1;
    // One that is switched on without a space is black.
    bool hasFill = false, hasStroke = true;
    GOColor fill, stroke;
  };

  GOVAddSimpleObject() : GOVAddSimpleObject(Settings()) {}
  explicit GOVAddSimpleObject(const Settings& settings);

  GString GetDescription() const override;
  bool CheckSettings(GString& message) const override;
  void ExpandInto(GOVisitorList& list) const override;
  void EndRun() override { work_.Reset(); }
  void VisitDocument(GODocument& document) override;
  Result AddAtBeginPage(GOPage& page, Added& added) override;

 private:
  // Of the current document.
  struct Work {
    std::shared_ptr<GOCloneStrategyMergeRes> strategy;
    GSharedObject<GOFontResource> font;
    GOColor fill, stroke;
    GString title;
  };

  using Elements = std::vector<std::unique_ptr<GOElement>>;

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;
  void CreateMessages() override;
  std::int32_t WriteVersion(std::int32_t needed) const override;
  void TextField(GOVFields& f);
  bool FindText(GOPage& page, GString& text);
  Elements MakeText(const GString& text);
  Elements MakeLineModel(const GString& text);
  std::unique_ptr<GOElement> MakePath() const;
  template <class Element>
  void Paint(Element& element) const;

  Settings settings_;
  bool hasTextOfVariable_ = false;  // which may be empty; then there is nothing to add
  GOVWork<Work> work_;
};
