#pragma once

#include "VisitorFrameworkLayer/kinds/GOVEdit.h"

// The kind of visitor that puts new things into a selected document, page or content, before or behind its members. An
// operation inserts them itself and lists them; the kind reports the area of each element in the list to the change
// logger, and for documents and fonts one change.
class GOVAdd : public GOVEdit {
 public:
  using Added = GTable<GOObject*>;

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kAdd; }

  virtual Result AddAtDocument(GODocument&, Added&) { return kUnchanged; }
  virtual Result AddAtEndDocument(GODocument&, Added&) { return kUnchanged; }
  virtual Result AddAtBeginPage(GOPage&, Added&) { return kUnchanged; }
  virtual Result AddAtEndPage(GOPage&, Added&) { return kUnchanged; }
  virtual Result AddAtBeginContent(GOContent&, Added&) { return kUnchanged; }
  virtual Result AddAtEndContent(GOContent&, Added&) { return kUnchanged; }
  virtual Result AddAtBeginType3Font(GOType3FontResource&, Added&) { return kUnchanged; }
  virtual Result AddAtEndType3Font(GOType3FontResource&, Added&) { return kUnchanged; }
  // To AddAtBeginContent and AddAtEndContent.
  virtual Result AddAtBeginPageContent(GOPageContent& content, Added& added);
  virtual Result AddAtEndPageContent(GOPageContent& content, Added& added);
  virtual Result AddAtBeginFormContent(GOFormContent& content, Added& added);
  virtual Result AddAtEndFormContent(GOFormContent& content, Added& added);
  virtual Result AddAtBeginType3GlyphContent(GOType3GlyphContent& content, Added& added);
  virtual Result AddAtEndType3GlyphContent(GOType3GlyphContent& content, Added& added);
  virtual Result AddAtBeginTilingPatternContent(GOTilingPatternContent& content, Added& added);
  virtual Result AddAtEndTilingPatternContent(GOTilingPatternContent& content, Added& added);

  void VisitDocument(GODocument& document) override;
  void EndVisitDocument(GODocument& document) override;
  void BeginPage(GOPage& page) override;
  void EndPage(GOPage& page) override;
  void BeginContent(GOContent& content) override;
  void EndContent(GOContent& content) override;
  void BeginType3Font(GOType3FontResource& font) override;
  void EndType3Font(GOType3FontResource& font) override;
  void BeginPageContent(GOPageContent& content) override;
  void EndPageContent(GOPageContent& content) override;
  void BeginFormContent(GOFormContent& content) override;
  void EndFormContent(GOFormContent& content) override;
  void BeginType3GlyphContent(GOType3GlyphContent& content) override;
  void EndType3GlyphContent(GOType3GlyphContent& content) override;
  void BeginTilingPatternContent(GOTilingPatternContent& content) override;
  void EndTilingPatternContent(GOTilingPatternContent& content) override;

 protected:
  using GOVEdit::GOVEdit;

 private:
  template <class Object>
  void Route(Object& object, Result (GOVAdd::*add)(Object&, Added&));
};

// The base of additions.
class GOVDefaultAdd : public GOVAdd {
 public:
  static constexpr GOObjectTypeSet kDefaultKinds = GOVKinds::kPage;
  // Takes an element or a clip that was built for the displayed page into the coordinates of the current content.
  static void MapToCurrentSpace(GOObject& object);

 protected:
  explicit GOVDefaultAdd(const GOVIdentity& card = {}) : GOVAdd(card, kDefaultKinds) {}
};
