#pragma once

#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Draws the selected annotations that print into their pages, and removes all selected ones. Form fields and comments
// that viewers draw by themselves are drawn as these do, and attached files go into the document's list. One that can't
// be drawn because of a failure stays. With kKeep so do those without a drawing of their own, but for the form fields
// among them that print, and files go with their annotations: the older standards forbid them.
class GOVChangeFlattenAnnotations final : public GOVClass<GOVChangeFlattenAnnotations, GOVDefaultChange> {
 public:
  enum class Undrawn { kRemove, kKeep };

  explicit GOVChangeFlattenAnnotations(Undrawn undrawn = Undrawn::kRemove, bool reportFailures = true);
  void ExpandInto(GOVisitorList& list) const override;
  void VisitDocument(GODocument& document) override;  // selected or not
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  // How it went.
  const GText& Flatten(GOAnnotation& annotation);

  static inline const GText kName{406005, "Flatten annotations"};
  static inline const GText kFlattened{4311300, "Flattened annotation"};
  static inline const GText kNotPrinting{4311301, "Flattened non-printing annotation (Removed annotation)"};
  static inline const GText kHidden{4311302, "Flattened hidden annotation (Removed annotation)"};
  static inline const GText kNoAppearance{4311303,
                                          "Flattened annotation without embedded appearance (Removed annotation)"};

  Undrawn undrawn_;
  bool reportFailures_;
  GOVWork<bool> areValuesShared_;
};

// Draws the selected comments that print and let their page show through, such as highlights, into it. They stay
// without a look of their own: one without transparency would hide words.
class GOVChangeTranslucentComments final : public GOVClass<GOVChangeTranslucentComments, GOVDefaultChange> {
 public:
  GOVChangeTranslucentComments();
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  static inline const GText kName{473701, "Draw translucent comments into their pages"};
  static inline const GText kFinding{4311464, "Comment that let the page show through became part of it"};
  static inline const GText kIsBeneath{4311466,
                                       "A comment lies beneath a form field or another comment now, which may hide it"};
};

// Draws the selected form fields into their pages and removes them; the form goes with the last of them.
class GOVChangeFlattenFormFields final : public GOVClass<GOVChangeFlattenFormFields, GOVDefaultChange> {
 public:
  GOVChangeFlattenFormFields();
  void ExpandInto(GOVisitorList& list) const override;
  Result ChangeAnnotation(GOAnnotation&) override { return Changed(); }

 private:
  static inline const GText kName{492480, "Flatten form fields"};
  static inline const GText kFinding{4309790, "Flattened form fields"};
};

// Where the form asks viewers to draw its fields anew, though all of them are drawn and empty: takes that request away.
// A field with a value may have the appearance of an earlier one. Only the sets of the standards have it.
class GOVChangeDrawnFields final : public GOVClass<GOVChangeDrawnFields, GOVDefaultChange> {
 public:
  GOVChangeDrawnFields();
  Result ChangeDocument(GODocument& document) override;

 private:
  static inline const GText kName{473694, "Have viewers show form fields as they are drawn"};
  static inline const GText kFinding{4310798, "Form fields are shown as they are drawn"};
};

// Selects a document, and all that it holds, unless its form still has printing fields that viewers are to draw: they
// need its scripts for that. Where fields become part of the page, those count that could not be drawn for it, too.
class GOVSelectDrawnForm final : public GOVClass<GOVSelectDrawnForm, GOVDocumentAnswer> {
 public:
  explicit GOVSelectDrawnForm(bool flattened = false)
      : GOVClass({.name = kName,
                  .certify = GOVCertify::kNothing,
                  .barrier = GOVBarrier::kShares,
                  .needs = GOVFacts::kOthers}),
        flattened_(flattened) {}
  bool Judge(GODocument& document) override;

 private:
  bool flattened_;
  static inline const GText kName{473686, "Select unless viewers draw the form fields"};
};
