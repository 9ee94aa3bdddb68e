#pragma once

#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/frame/GOVAction.h"

class GOImageInterface;
class GOTransparencyGroup;

// The kind of visitor that says which objects those behind it get. It judges every object and pushes the answer on the
// object's selection stack; an answer at an end is ORed into the top entry, but for that at the end of the document.
// Each test leads to that of the next more general kind. What lies in a page or a form is not selected because that is:
// see GOVDocumentAnswer and GOVPageAnswer. The parts of a selected path are, unless the selector has named some of
// them.
class GOVSelect : public GOVAction {
 public:
  GOVFamily GetVisitorFamily() const override { return GOVFamily::kSelect; }
  bool ModifiesDocument() const override { return false; }
  // On how many entries of the stack the answer depends, and how many it takes off; -1: all but the lowest.
  virtual std::int32_t GetSelectionInputs() const { return 0; }
  virtual std::int32_t GetSelectionRemovals() const { return 0; }

  // Leads nowhere.
  virtual bool SelectObject(GOObject&) { return false; }

  // To SelectObject.
  virtual bool SelectDocument(GODocument& document);
  virtual bool SelectOCGroup(GOOCGroup& group);
  virtual bool SelectBeginPage(GOPage& page);
  virtual bool SelectAnnotation(GOAnnotation& annotation);
  virtual bool SelectBeginContent(GOContent& content);
  virtual bool SelectResource(GOResource& resource);

  // To SelectBeginContent.
  virtual bool SelectBeginPageContent(GOPageContent& content);
  virtual bool SelectBeginFormContent(GOFormContent& content);
  virtual bool SelectBeginType3GlyphContent(GOType3GlyphContent& content);
  virtual bool SelectBeginTilingPatternContent(GOTilingPatternContent& content);

  // To SelectObject or else SelectMarkable.
  virtual bool SelectContentElement(GOContentObject& object);

  // To SelectContentElement.
  virtual bool SelectElement(GOElement& element);
  virtual bool SelectSubPath(GOSubPath& path);
  virtual bool SelectMark(GOMark& mark);
  virtual bool SelectInlinePS(GOInlinePS& object);
  virtual bool SelectUnknownObject(GOUnknownObject& object);
  virtual bool SelectClippingObject(GOClippingObject& clip);

  // To SelectElement.
  virtual bool SelectShading(GOShading& shading);
  virtual bool SelectXObject(GOXObject& object);

  // To SelectElement or else SelectPathBase.
  virtual bool SelectPath(GOPath& path);

  // To SelectElement or else SelectTextBase.
  virtual bool SelectText(GOText& text);

  // To SelectElement or else SelectImageInterface.
  virtual bool SelectInlineImage(GOInlineImage& image);

  // To SelectXObject or else SelectImageInterface.
  virtual bool SelectImage(GOImage& image);

  // To SelectXObject.
  virtual bool SelectBeginForm(GOForm& form);
  virtual bool SelectPSXObject(GOPSXObject& object);

  // To SelectClippingObject or else SelectPathBase.
  virtual bool SelectClipPath(GOClipPath& path);

  // To SelectClippingObject or else SelectTextBase.
  virtual bool SelectClipText(GOClipText& text);

  // To SelectClippingObject.
  virtual bool SelectClippingGroup(GOClippingGroup& group);

  // To SelectClippingGroup.
  virtual bool SelectTextClippingGroup(GOTextClippingGroup& group);

  // These lead nowhere.
  virtual bool SelectPathBase(GOPathBase&) { return false; }
  virtual bool SelectTextBase(GOTextBase&) { return false; }
  virtual bool SelectImageInterface(GOImageInterface&) { return false; }
  virtual bool SelectMarkable(GOMarkable&) { return false; }

  // Leads nowhere. A page, a form or the appearance of an annotation comes here too, whether it is a group or not.
  virtual bool SelectTransparencyGroup(GOTransparencyGroup&) { return false; }

  // To SelectResource.
  virtual bool SelectColorSpace(GOColorSpaceResource& space);
  virtual bool SelectExtGState(GOExtGStateResource& resource);
  virtual bool SelectFont(GOFontResource& font);
  virtual bool SelectProperties(GOPropertiesResource& resource);
  virtual bool SelectShadingResource(GOShadingResource& resource);
  virtual bool SelectXObjectResource(GOXObjectResource& resource);

  // To SelectFont.
  virtual bool SelectMMFont(GOMMFontResource& font);
  virtual bool SelectTrueTypeFont(GOTrueTypeFontResource& font);
  virtual bool SelectType0Font(GOType0FontResource& font);
  virtual bool SelectType1Font(GOType1FontResource& font);
  virtual bool SelectBeginType3Font(GOType3FontResource& font);

  // To SelectXObjectResource.
  virtual bool SelectFormResource(GOFormResource& resource);
  virtual bool SelectImageResource(GOImageResource& resource);

  // Leads nowhere.
  virtual bool SelectEndObject(GOObject&) { return false; }

  // To SelectEndObject.
  virtual bool SelectEndVisitDocument(GODocument& document);
  virtual bool SelectEndPage(GOPage& page);
  virtual bool SelectEndContent(GOContent& content);
  virtual bool SelectEndForm(GOForm& form);
  virtual bool SelectEndClippingGroup(GOClippingGroup& group);
  virtual bool SelectEndType3Font(GOType3FontResource& font);

  // To SelectEndContent.
  virtual bool SelectEndPageContent(GOPageContent& content);
  virtual bool SelectEndFormContent(GOFormContent& content);
  virtual bool SelectEndType3GlyphContent(GOType3GlyphContent& content);
  virtual bool SelectEndTilingPatternContent(GOTilingPatternContent& content);

  // To SelectEndClippingGroup.
  virtual bool SelectEndTextClippingGroup(GOTextClippingGroup& group);

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}
  void VisitMarkable(GOMarkable&) override {}

 protected:
  using GOVAction::GOVAction;
};

// The base of selectors.
class GOVDefaultSelect : public GOVSelect {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kEverything;

 protected:
  explicit GOVDefaultSelect(const GOVIdentity& card = {}) : GOVSelect(card, kDefaultKinds) {
    SetFailureMode(GrWarningLevel::kIgnore);
  }
};
