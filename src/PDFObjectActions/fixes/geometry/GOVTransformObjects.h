#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"

// The base of fixes that move or turn what is selected, clips too. Each object is asked for its matrix; what lies in a
// selected form goes with the form, and nothing in patterns, glyphs and soft masks moves. What isn't selected keeps its
// clip, also where a selected object shares it. Where all have one matrix, selected annotations go along: form fields
// and links belong to what they lie on.
class GOVTransformObjects : public GOVDefaultChange {
 public:
  void ExpandInto(GOVisitorList& list) const override;
  void AfterPage() override;
  Result ChangeElement(GOElement& element) override;
  Result ChangeClipPath(GOClipPath& path) override;
  Result ChangeClipText(GOClipText& text) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 protected:
  static constexpr GOObjectTypeSet kMovableKinds =
      GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject;

  using GOVDefaultChange::GOVDefaultChange;

  // Without what lies in selected forms.
  void ExpandForWholeForms(GOVisitorList& list) const;

  // For BeginPage, where each object gets a matrix of its own: a selected clip that crops one object alone shares its
  // matrix, so that the same of the object shows. The box is that of what shows then, or of all where nothing does.
  void KeepCrops(GOPage& page);

  // `box` and the answer are those of the page's user space. The identity leaves the object alone.
  virtual GMatrix FindMatrix(const GOContentObject&, const GRect&) { return FindCommonMatrix(); }
  // That of all objects of the page, if they have one.
  virtual GMatrix FindCommonMatrix() { return {}; }
  // See GOVChangeMatrix.
  virtual bool TakesFrames() const { return false; }

 private:
  bool Prepare(const GMatrix& found);
  template <class Object>
  Result Move(Object& object, const GRect& box, Result (GOVChangeMatrix::*move)(Object&));

  GOVWork<std::unique_ptr<GOVChangeMatrix>> mover_;
  GOVWork<std::unordered_map<std::uint32_t, GMatrix>> cropped_;  // those of such objects and clips, by creation number
};
