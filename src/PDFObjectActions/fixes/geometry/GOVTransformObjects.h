#pragma once

#include <memory>

#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"

// The base of fixes that move or turn what is selected, clips too. Each object is asked for its matrix; what lies in a
// selected form goes with the form, and nothing in patterns, glyphs and soft masks moves. What isn't selected keeps its
// clip, also where a selected object shares it.
class GOVTransformObjects : public GOVDefaultChange {
 public:
  void ExpandInto(GOVisitorList& list) const override;
  void AfterPage() override { mover_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  Result ChangeClipPath(GOClipPath& path) override;
  Result ChangeClipText(GOClipText& text) override;

 protected:
  static constexpr GOObjectTypeSet kMovableKinds =
      GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject;

  using GOVDefaultChange::GOVDefaultChange;

  // Without what lies in selected forms.
  void ExpandForWholeForms(GOVisitorList& list) const;

  // `box` and the answer are those of the page's user space. The identity leaves the object alone.
  virtual GMatrix FindMatrix(const GOContentObject& object, const GRect& box) = 0;

 private:
  bool Prepare(const GOContentObject& object, const GRect& box);

  GOVWork<std::unique_ptr<GOVChangeMatrix>> mover_;
};
