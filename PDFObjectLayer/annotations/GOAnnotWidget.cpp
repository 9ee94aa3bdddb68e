/*
 * Handles the annotations that show form fields on a page. Register gives the factory a creator
 * that makes a widget for dictionaries of that subtype and an empty pointer for the rest. A widget
 * gets its field from the factory on first request and remembers it; SetField replaces it and
 * joins the two dictionaries.
 */
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

void GOAnnotWidget::Register() {
  GOObjectFactory::GetCreators().annotation = [](const GADict& dict) {
    const GAObject subtype = dict.Get("Subtype"_name);
    const bool isWidget = subtype.Is(kGAName) && GAName::FromObject(subtype).Equals("Widget"_name);
    return isWidget ? GSharedObject<GOAnnotation>(GMakeShared<GOAnnotWidget>(dict)) : GSharedObject<GOAnnotation>();
  };
}

GOAnnotWidget::GOAnnotWidget(const GADoc& doc, const GRect& rect) : GOAnnotation(doc, "Widget"_name, rect) {
  GetDictionary().Put("MK"_name, GADict(doc));
}

GOAnnotWidget::~GOAnnotWidget() = default;

GSharedObject<GOInteractiveFormField> GOAnnotWidget::GetField() {
  // The flag, not the pointer, says whether the factory was asked, so that an empty answer is
  // remembered too.
  if (!isFieldKnown_) {
    isFieldKnown_ = true;
    field_ = GOObjectFactory::GetInstance()->GetFormField(GetDictionary());
  }
  return field_;
}

void GOAnnotWidget::SetField(const GSharedObject<GOInteractiveFormField>& field, bool merge) {
  isFieldKnown_ = true;
  field_ = field;
  const GADict target = field->GetDict();
  if (!merge) {
    if (!target.Contains("Kids"_name)) target.Put("Kids"_name, GAArray(target.GetDoc(), kGAIndirect));
    target.GetArray("Kids"_name).Append(GetDictionary());
    GetDictionary().Put("Parent"_name, target);
    return;
  }
  // Merging moves the widget into the field's dictionary: its entries replace those of the same
  // key there. The widget then has to stand on that dictionary, or later changes would go to the
  // old one.
  GADictIterator entries(GetDictionary());
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    value.CopyIntoDoc(target.GetDoc());
    target.Put(key, value);
  }
  SetDictionary(target);
}

GBuffer GOAnnotWidget::GetHighlightMode() const {
  const GAObject mode = GetDictionary().Get("H"_name);
  return mode.Is(kGAName) ? GAName::FromObject(mode).GetName().GetText() : GBuffer("I");
}

void GOAnnotWidget::SetHighlightMode(const GBuffer& mode) {
  GetDictionary().Put("H"_name, GAName(GetDictionary().GetDoc(), mode));
}
