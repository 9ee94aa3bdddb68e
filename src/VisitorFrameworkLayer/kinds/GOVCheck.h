#pragma once

#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/frame/GOVAction.h"

class GOImageInterface;
class GOTransparencyGroup;
class GOVDefaultSelect;

// The kind of visitor that files findings and changes nothing. Its operations are called for selected objects, while
// its logging is on and a database is current. Each leads to that of the next more general kind, so a check overrides
// the level it cares about. CheckImage is for image XObjects; CheckImageInterface gets inline images too.
class GOVCheck : public GOVAction {
 public:
  ~GOVCheck() override;
  GOVFamily GetVisitorFamily() const override { return GOVFamily::kCheck; }
  GrCategory GetVisitorKind() const override { return GrCategory::kCheck; }
  bool ModifiesDocument() const override { return false; }

  // The check then gets only what was selected before and this one selects too. Null: none.
  void SetSelector(std::unique_ptr<GOVDefaultSelect> selector);
  template <class Selector = GOVDefaultSelect>
  Selector* GetSelector() const {
    return static_cast<Selector*>(selector_.get());
  }
  // With a selector: Dup, the selector, And, the check, Pop.
  void ExpandInto(GOVisitorList& list) const override;
  // Those of the selector.
  bool CheckSettings(GString& message) const override;
  // A check of a standard that found something, or could not finish, marks the flag of its set.
  void OnFailure() override { OnFinding(); }
  // A finding without values under the card's message.
  void LogInstance() { Finding(); }
  // InterpretEntry for each entry of its ID.
  bool InterpretRecord(GrReportDataV1& data) override;

  // Leads nowhere.
  virtual void CheckObject(GOObject&) {}

  // To CheckObject.
  virtual void CheckDocument(GODocument& document);
  virtual void CheckOCGroup(GOOCGroup& group);
  virtual void CheckBeginPage(GOPage& page);
  virtual void CheckAnnotation(GOAnnotation& annotation);
  virtual void CheckBeginContent(GOContent& content);
  virtual void CheckResource(GOResource& resource);

  // To CheckBeginContent.
  virtual void CheckBeginPageContent(GOPageContent& content);
  virtual void CheckBeginFormContent(GOFormContent& content);
  virtual void CheckBeginType3GlyphContent(GOType3GlyphContent& content);
  virtual void CheckBeginTilingPatternContent(GOTilingPatternContent& content);

  // To CheckObject and then CheckMarkable.
  virtual void CheckContentElement(GOContentObject& object);

  // To CheckContentElement.
  virtual void CheckElement(GOElement& element);
  virtual void CheckSubPath(GOSubPath& path);
  virtual void CheckMark(GOMark& mark);
  virtual void CheckInlinePS(GOInlinePS& object);
  virtual void CheckUnknownObject(GOUnknownObject& object);

  // To CheckElement.
  virtual void CheckShading(GOShading& shading);
  virtual void CheckXObject(GOXObject& object);

  // To CheckPathBase and then CheckElement.
  virtual void CheckPath(GOPath& path);

  // To CheckTextBase and then CheckElement.
  virtual void CheckText(GOText& text);

  // To CheckElement and then CheckImageInterface.
  virtual void CheckInlineImage(GOInlineImage& image);

  // To CheckXObject and then CheckImageInterface.
  virtual void CheckImage(GOImage& image);

  // To CheckXObject.
  virtual void CheckBeginForm(GOForm& form);
  virtual void CheckPSXObject(GOPSXObject& object);

  // To CheckPathBase and then CheckClippingObject.
  virtual void CheckClipPath(GOClipPath& path);

  // To CheckTextBase and then CheckClippingObject.
  virtual void CheckClipText(GOClipText& text);

  // To CheckClippingObject.
  virtual void CheckClippingGroup(GOClippingGroup& group);

  // To CheckClippingGroup.
  virtual void CheckTextClippingGroup(GOTextClippingGroup& group);

  // These lead nowhere.
  virtual void CheckClippingObject(GOClippingObject&) {}
  virtual void CheckPathBase(GOPathBase&) {}
  virtual void CheckTextBase(GOTextBase&) {}
  virtual void CheckImageInterface(GOImageInterface&) {}
  virtual void CheckMarkable(GOMarkable&) {}

  // Leads nowhere. A page, a form or the appearance of an annotation comes here too, whether it is a group or not.
  virtual void CheckTransparencyGroup(GOTransparencyGroup&) {}

  // To CheckResource.
  virtual void CheckColorSpace(GOColorSpaceResource& space);
  virtual void CheckExtGState(GOExtGStateResource& resource);
  virtual void CheckFont(GOFontResource& font);
  virtual void CheckProperties(GOPropertiesResource& resource);
  virtual void CheckShadingResource(GOShadingResource& resource);
  virtual void CheckXObjectResource(GOXObjectResource& resource);

  // To CheckFont.
  virtual void CheckMMFont(GOMMFontResource& font);
  virtual void CheckTrueTypeFont(GOTrueTypeFontResource& font);
  virtual void CheckType0Font(GOType0FontResource& font);
  virtual void CheckType1Font(GOType1FontResource& font);
  virtual void CheckBeginType3Font(GOType3FontResource& font);

  // To CheckXObjectResource.
  virtual void CheckFormResource(GOFormResource& resource);
  virtual void CheckImageResource(GOImageResource& resource);

  // Leads nowhere.
  virtual void CheckEndVisitDocument(GODocument&) {}

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_IGNORE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}
  void VisitMarkable(GOMarkable&) override {}

 protected:
  GOVCheck(const GOVIdentity& card, const GOObjectTypeSet& kinds);
  GOVCheck(const GOVCheck& other);
  void OnFinding() override;
  // Makes a line of an entry of an old report: the card's `readout` with count and place, where it has one.
  virtual void InterpretEntry(GOVOldEntry& entry);

 private:
  bool Wants(const GOObject& object) const;

  GOVOwned<GOVAction> selector_;
};

// The base of checks.
class GOVDefaultCheck : public GOVCheck {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kPageContent;

 protected:
  explicit GOVDefaultCheck(const GOVIdentity& card = {}) : GOVCheck(card, kDefaultKinds) {}
};
