#pragma once

#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/kinds/GOVEdit.h"

class GOImageInterface;

// The kind of visitor that takes selected objects out of the document. Whatever has members is offered behind them, at
// its end. An operation removes the object itself, and the kind reports that to the change logger. Each leads to that
// of the next more general kind. Annotations are offered only to a removal that has their kind.
class GOVRemove : public GOVEdit {
 public:
  GOVFamily GetVisitorFamily() const override { return GOVFamily::kRemove; }
  bool NeedsSelection() const override { return true; }

  // These lead nowhere.
  virtual Result RemoveObject(GOObject&) { return kUnchanged; }
  virtual Result RemoveContentElement(GOContentObject&) { return kUnchanged; }
  virtual Result RemoveSubPath(GOSubPath&) { return kUnchanged; }
  virtual Result RemoveClippingObject(GOClippingObject&) { return kUnchanged; }
  virtual Result RemoveImageInterface(GOImageInterface&) { return kUnchanged; }

  // To RemoveObject.
  virtual Result RemoveOCGroup(GOOCGroup& group);
  virtual Result RemovePage(GOPage& page);
  virtual Result RemoveAnnotation(GOAnnotation& annotation);
  virtual Result RemoveContent(GOContent& content);
  virtual Result RemoveResource(GOResource& resource);

  // To RemoveContent.
  virtual Result RemovePageContent(GOPageContent& content);
  virtual Result RemoveFormContent(GOFormContent& content);
  virtual Result RemoveType3GlyphContent(GOType3GlyphContent& content);
  virtual Result RemoveTilingPatternContent(GOTilingPatternContent& content);

  // To RemoveContentElement.
  virtual Result RemoveElement(GOElement& element);
  virtual Result RemoveForm(GOForm& form);
  virtual Result RemoveMark(GOMark& mark);
  virtual Result RemoveInlinePS(GOInlinePS& object);

  // To RemoveElement.
  virtual Result RemovePath(GOPath& path);
  virtual Result RemoveText(GOText& text);
  virtual Result RemoveShading(GOShading& shading);
  virtual Result RemoveXObject(GOXObject& object);

  // To RemoveElement and RemoveImageInterface.
  virtual Result RemoveInlineImage(GOInlineImage& image);

  // To RemoveXObject and RemoveImageInterface.
  virtual Result RemoveImage(GOImage& image);

  // To RemoveXObject.
  virtual Result RemovePSXObject(GOPSXObject& object);

  // To RemoveClippingObject.
  virtual Result RemoveClipPath(GOClipPath& path);
  virtual Result RemoveClipText(GOClipText& text);
  virtual Result RemoveClippingGroup(GOClippingGroup& group);

  // To RemoveClippingGroup.
  virtual Result RemoveTextClippingGroup(GOTextClippingGroup& group);

  // To RemoveResource.
  virtual Result RemoveColorSpace(GOColorSpaceResource& space);
  virtual Result RemoveExtGState(GOExtGStateResource& resource);
  virtual Result RemoveFont(GOFontResource& font);
  virtual Result RemoveProperties(GOPropertiesResource& resource);
  virtual Result RemoveShadingResource(GOShadingResource& resource);
  virtual Result RemoveXObjectResource(GOXObjectResource& resource);

  // To RemoveFont.
  virtual Result RemoveMMFont(GOMMFontResource& font);
  virtual Result RemoveTrueTypeFont(GOTrueTypeFontResource& font);
  virtual Result RemoveType0Font(GOType0FontResource& font);
  virtual Result RemoveType1Font(GOType1FontResource& font);
  virtual Result RemoveType3Font(GOType3FontResource& font);

  // To RemoveXObjectResource.
  virtual Result RemoveFormResource(GOFormResource& resource);
  virtual Result RemoveImageResource(GOImageResource& resource);

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}
  void VisitMarkable(GOMarkable&) override {}

 protected:
  using GOVEdit::GOVEdit;

 private:
  template <class Object>
  void Route(Object& object, Result (GOVRemove::*remove)(Object&));
};

// The base of removals. Their findings name the place where the object was.
class GOVDefaultRemoveBase : public GOVRemove {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kPageContent;

 protected:
  explicit GOVDefaultRemoveBase(const GOVIdentity& card = {}) : GOVRemove(card, kDefaultKinds) {
    SetRemovedContentMode(true);
  }
};
