/*
 * Ties a form widget to its field: the link is looked up on the first GetField() and kept, or set
 * by SetField(), which either hangs the widget under the field or turns both into one dictionary.
 */
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

GOAnnotWidget::GOAnnotWidget(const GADict& dict) : GOAnnotation(dict) {}

GOAnnotWidget::GOAnnotWidget(const GADoc& doc, const GRect& rect) : GOAnnotation(doc, "Widget"_name, rect) {
  GetDictionary().Put("MK"_name, GADict(doc));
}

GOAnnotWidget::~GOAnnotWidget() = default;

GSharedObject<GOInteractiveFormField> GOAnnotWidget::GetField() {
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
  // The widget's entries replace those of the same key in the field; from then on this object
  // works on the field's dictionary, no longer on its own.
  GADictIterator entries(GetDictionary());
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    value.CopyIntoDoc(target.GetDoc());
    target.Put(key, value);
  }
  SetDictionary(target);
}
