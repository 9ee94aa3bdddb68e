#pragma once

#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/frame/GOVAction.h"

class GOImageInterface;

// The kind of visitor that gathers facts. Its operations are called for selected objects, whether it logs or not. Each
// leads to that of the next more general kind.
class GOVInform : public GOVAction {
 public:
  GOVFamily GetVisitorFamily() const override { return GOVFamily::kInform; }
  bool ModifiesDocument() const override { return false; }

  // Leads nowhere.
  virtual void InformObject(GOObject&) {}

  // To InformObject.
  virtual void InformDocument(GODocument& document);
  virtual void InformOCGroup(GOOCGroup& group);
  virtual void InformBeginPage(GOPage& page);
  virtual void InformAnnotation(GOAnnotation& annotation);
  virtual void InformBeginContent(GOContent& content);
  virtual void InformResource(GOResource& resource);

  // To InformBeginContent.
  virtual void InformBeginPageContent(GOPageContent& content);
  virtual void InformBeginFormContent(GOFormContent& content);
  virtual void InformBeginType3GlyphContent(GOType3GlyphContent& content);
  virtual void InformBeginTilingPatternContent(GOTilingPatternContent& content);

  // To InformObject and then InformMarkable.
  virtual void InformContentElement(GOContentObject& object);

  // To InformContentElement.
  virtual void InformElement(GOElement& element);
  virtual void InformSubPath(GOSubPath& path);
  virtual void InformMark(GOMark& mark);
  virtual void InformInlinePS(GOInlinePS& object);
  virtual void InformClippingObject(GOClippingObject& clip);
  virtual void InformUnknownObject(GOUnknownObject& object);

  // To InformElement.
  virtual void InformShading(GOShading& shading);
  virtual void InformXObject(GOXObject& object);

  // To InformElement and then InformPathBase.
  virtual void InformPath(GOPath& path);

  // To InformElement and then InformTextBase.
  virtual void InformText(GOText& text);

  // To InformElement and then InformImageInterface.
  virtual void InformInlineImage(GOInlineImage& image);

  // To InformXObject and then InformImageInterface.
  virtual void InformImage(GOImage& image);

  // To InformXObject.
  virtual void InformBeginForm(GOForm& form);
  virtual void InformPSXObject(GOPSXObject& object);

  // To InformClippingObject and then InformPathBase.
  virtual void InformClipPath(GOClipPath& path);

  // To InformClippingObject and then InformTextBase.
  virtual void InformClipText(GOClipText& text);

  // To InformClippingObject.
  virtual void InformClippingGroup(GOClippingGroup& group);

  // To InformClippingGroup.
  virtual void InformTextClippingGroup(GOTextClippingGroup& group);

  // These lead nowhere.
  virtual void InformPathBase(GOPathBase&) {}
  virtual void InformTextBase(GOTextBase&) {}
  virtual void InformImageInterface(GOImageInterface&) {}
  virtual void InformMarkable(GOMarkable&) {}

  // To InformResource.
  virtual void InformColorSpace(GOColorSpaceResource& space);
  virtual void InformExtGState(GOExtGStateResource& resource);
  virtual void InformFont(GOFontResource& font);
  virtual void InformProperties(GOPropertiesResource& resource);
  virtual void InformShadingResource(GOShadingResource& resource);
  virtual void InformXObjectResource(GOXObjectResource& resource);

  // To InformFont.
  virtual void InformMMFont(GOMMFontResource& font);
  virtual void InformTrueTypeFont(GOTrueTypeFontResource& font);
  virtual void InformType0Font(GOType0FontResource& font);
  virtual void InformType1Font(GOType1FontResource& font);
  virtual void InformBeginType3Font(GOType3FontResource& font);

  // To InformXObjectResource.
  virtual void InformFormResource(GOFormResource& resource);
  virtual void InformImageResource(GOImageResource& resource);

  // These lead nowhere.
  virtual void InformEndVisitDocument(GODocument&) {}
  virtual void InformEndPage(GOPage&) {}
  virtual void InformEndContent(GOContent&) {}
  virtual void InformEndForm(GOForm&) {}
  virtual void InformEndClippingGroup(GOClippingGroup&) {}
  virtual void InformEndType3Font(GOType3FontResource&) {}

  // To InformEndContent.
  virtual void InformEndPageContent(GOPageContent& content);
  virtual void InformEndFormContent(GOFormContent& content);
  virtual void InformEndType3GlyphContent(GOType3GlyphContent& content);
  virtual void InformEndTilingPatternContent(GOTilingPatternContent& content);

  // To InformEndClippingGroup.
  virtual void InformEndTextClippingGroup(GOTextClippingGroup& group);

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}
  void VisitMarkable(GOMarkable&) override {}

 protected:
  using GOVAction::GOVAction;
};

// The base of informs. The card names the category of their findings.
class GOVDefaultInform : public GOVInform {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kPageContent;

 protected:
  explicit GOVDefaultInform(const GOVIdentity& card = {}) : GOVInform(card, kDefaultKinds) {
    SetFailureMode(GrWarningLevel::kIgnore);
  }
};
