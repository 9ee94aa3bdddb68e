/*
 * Carries selection marks across objects that are made anew, found again by the number of the
 * dictionary beneath each. The Keep calls fill one table for the objects themselves and one for
 * page contents; a visitor later gives the marks back as it meets document, layers and pages.
 */
#include "VisitorFrameworkLayer/runner/GOVKeptSelection.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/page/GOPage.h"

void GOVKeptSelection::KeepObject(GOObject& object, const GADict& dict) {
  // A direct dictionary has no number to find it by later, so its marks are not kept.
  if (dict.IsIndirect()) objects_[dict.GetObjectNumber()] = GOSelectionMarks::Of(object);
}

void GOVKeptSelection::GiveBack(GOObject& object, const GADict& dict) const {
  const auto marks = dict.IsIndirect() ? objects_.find(dict.GetObjectNumber()) : objects_.end();
  if (marks != objects_.end()) marks->second.GiveTo(object);
}

void GOVKeptSelection::Keep(GODocument& document) {
  KeepObject(document, document.GetGADocRef().GetRoot());
  GOOCProperties* layers = document.GetOCProperties();
  // Null layer properties count as an empty table.
  for (GOOCGroup* layer : layers ? layers->GetGroups() : GTable<GOOCGroup*>())
    KeepObject(*layer, layer->GetDictionary());
}

void GOVKeptSelection::Keep(GOPage& page) {
  const GADict dict = page.GetGAObject();
  KeepObject(page, dict);
  if (dict.IsIndirect()) contents_[dict.GetObjectNumber()] = GOSelectionMarks::OfContents(page, kinds_);
}

void GOVKeptSelection::GiveBackContents(GOPage& page) const {
  const GADict dict = page.GetGAObject();
  const auto marks = dict.IsIndirect() ? contents_.find(dict.GetObjectNumber()) : contents_.end();
  // Must use the same kinds as Keep, because contents are matched by order.
  if (marks != contents_.end()) marks->second.GiveToContents(page, kinds_);
}

void GOVGiveBackSelection::VisitDocument(GODocument& document) {
  kept_->GiveBack(document, document.GetGADocRef().GetRoot());
}

void GOVGiveBackSelection::VisitOCGroup(GOOCGroup& layer) { kept_->GiveBack(layer, layer.GetDictionary()); }

void GOVGiveBackSelection::BeginPage(GOPage& page) {
  kept_->GiveBack(page, page.GetGAObject());
  kept_->GiveBackContents(page);
}
