#pragma once

#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/kinds/GOVEdit.h"

class GOImageInterface;
class GOTransparencyGroup;

// The kind of visitor that corrects objects. Its operations are called for selected objects, and for resources whether
// they are selected or not; the kind reports what they changed to the change logger. Each leads to that of the next
// more general kind. ChangeImage is for image XObjects; ChangeImageInterface gets inline images too.
class GOVChange : public GOVEdit {
 public:
  GOVFamily GetVisitorFamily() const override { return GOVFamily::kChange; }
  bool NeedsSelection() const override { return true; }

  // An object takes a pattern or a font whose content has changed only when it is selected. With this the fix changes
  // what the entry below the top of the stack selects, so that the top can add those that are only to take them.
  void SetSelectedBelow() { isSelectedBelow_ = true; }

  // Leads nowhere.
  virtual Result ChangeObject(GOObject&) { return kUnchanged; }

  // To ChangeObject.
  virtual Result ChangeDocument(GODocument& document);
  virtual Result ChangeOCGroup(GOOCGroup& group);
  virtual Result ChangeBeginPage(GOPage& page);
  virtual Result ChangeAnnotation(GOAnnotation& annotation);
  virtual Result ChangeBeginContent(GOContent& content);
  virtual Result ChangeResource(GOResource& resource);

  // To ChangeBeginContent.
  virtual Result ChangeBeginPageContent(GOPageContent& content);
  virtual Result ChangeBeginFormContent(GOFormContent& content);
  virtual Result ChangeBeginType3GlyphContent(GOType3GlyphContent& content);
  virtual Result ChangeBeginTilingPatternContent(GOTilingPatternContent& content);

  // To ChangeObject and ChangeMarkable.
  virtual Result ChangeContentElement(GOContentObject& object);

  // To ChangeContentElement.
  virtual Result ChangeElement(GOElement& element);
  virtual Result ChangeSubPath(GOSubPath& path);
  virtual Result ChangeMark(GOMark& mark);
  virtual Result ChangeInlinePS(GOInlinePS& object);
  virtual Result ChangeClippingObject(GOClippingObject& clip);
  virtual Result ChangeUnknownObject(GOUnknownObject& object);

  // To ChangeElement.
  virtual Result ChangeShading(GOShading& shading);
  virtual Result ChangeXObject(GOXObject& object);

  // To ChangeElement and ChangePathBase.
  virtual Result ChangePath(GOPath& path);

  // To ChangeElement and ChangeTextBase.
  virtual Result ChangeText(GOText& text);

  // To ChangeElement and ChangeImageInterface.
  virtual Result ChangeInlineImage(GOInlineImage& image);

  // To ChangeXObject and ChangeImageInterface.
  virtual Result ChangeImage(GOImage& image);

  // To ChangeXObject.
  virtual Result ChangeBeginForm(GOForm& form);
  virtual Result ChangePSXObject(GOPSXObject& object);

  // To ChangeClippingObject and ChangePathBase.
  virtual Result ChangeClipPath(GOClipPath& path);

  // To ChangeClippingObject and ChangeTextBase.
  virtual Result ChangeClipText(GOClipText& text);

  // To ChangeClippingObject.
  virtual Result ChangeClippingGroup(GOClippingGroup& group);

  // To ChangeClippingGroup.
  virtual Result ChangeTextClippingGroup(GOTextClippingGroup& group);

  // These lead nowhere.
  virtual Result ChangePathBase(GOPathBase&) { return kUnchanged; }
  virtual Result ChangeTextBase(GOTextBase&) { return kUnchanged; }
  virtual Result ChangeImageInterface(GOImageInterface&) { return kUnchanged; }
  virtual Result ChangeMarkable(GOMarkable&) { return kUnchanged; }

  // Leads nowhere. A page, a form or the appearance of an annotation comes here too, whether it is a group or not.
  virtual Result ChangeTransparencyGroup(GOTransparencyGroup&) { return kUnchanged; }

  // To ChangeResource.
  virtual Result ChangeColorSpace(GOColorSpaceResource& space);
  virtual Result ChangeExtGState(GOExtGStateResource& resource);
  virtual Result ChangeFont(GOFontResource& font);
  virtual Result ChangeProperties(GOPropertiesResource& resource);
  virtual Result ChangeShadingResource(GOShadingResource& resource);
  virtual Result ChangeXObjectResource(GOXObjectResource& resource);

  // To ChangeFont.
  virtual Result ChangeMMFont(GOMMFontResource& font);
  virtual Result ChangeTrueTypeFont(GOTrueTypeFontResource& font);
  virtual Result ChangeType0Font(GOType0FontResource& font);
  virtual Result ChangeType1Font(GOType1FontResource& font);
  virtual Result ChangeBeginType3Font(GOType3FontResource& font);

  // To ChangeXObjectResource.
  virtual Result ChangeFormResource(GOFormResource& resource);
  virtual Result ChangeImageResource(GOImageResource& resource);

  // These lead nowhere.
  virtual Result ChangeEndVisitDocument(GODocument&) { return kUnchanged; }
  virtual Result ChangeEndPage(GOPage&) { return kUnchanged; }
  virtual Result ChangeEndContent(GOContent&) { return kUnchanged; }
  virtual Result ChangeEndForm(GOForm&) { return kUnchanged; }
  virtual Result ChangeEndClippingGroup(GOClippingGroup&) { return kUnchanged; }
  virtual Result ChangeEndType3Font(GOType3FontResource&) { return kUnchanged; }

  // To ChangeEndContent.
  virtual Result ChangeEndPageContent(GOPageContent& content);
  virtual Result ChangeEndFormContent(GOFormContent& content);
  virtual Result ChangeEndType3GlyphContent(GOType3GlyphContent& content);
  virtual Result ChangeEndTilingPatternContent(GOTilingPatternContent& content);

  // To ChangeEndClippingGroup.
  virtual Result ChangeEndTextClippingGroup(GOTextClippingGroup& group);

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}
  void VisitMarkable(GOMarkable&) override {}

 protected:
  using GOVEdit::GOVEdit;

 private:
  template <class Object>
  void Route(Object& object, Result (GOVChange::*change)(Object&));

  bool isSelectedBelow_ = false;  // not stored
};

// The base of fixes.
class GOVDefaultChange : public GOVChange {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kPageContent | GOVKinds::kSoftMaskContent;

 protected:
  explicit GOVDefaultChange(const GOVIdentity& card = {}) : GOVChange(card, kDefaultKinds) {}
};
