#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

class GOInteractiveFormField;

// The visible part of a form field.
class GOAnnotWidget final : public GOAnnotation {
 public:
  explicit GOAnnotWidget(const GADict& dict);
  GOAnnotWidget(const GADoc& doc, const GRect& rect);
  ~GOAnnotWidget() override;

  // Empty when it belongs to none. Searched once.
  GSharedObject<GOInteractiveFormField> GetField();
  // With `merge` field and widget become one dictionary, the field's; otherwise the widget becomes a kid of the field.
  void SetField(const GSharedObject<GOInteractiveFormField>& field, bool merge);

  // How it looks while the mouse presses it: "I", "N", "O", "P" or "T".
  GBuffer GetHighlightMode() const { return GetNameEntry("H"_name, "I"); }
  void SetHighlightMode(const GBuffer& mode) { SetNameEntry("H"_name, mode); }

 private:
  GSharedObject<GOInteractiveFormField> field_;
  bool isFieldKnown_ = false;
};
