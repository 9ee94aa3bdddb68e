/*
 * Selects content by whether layers govern it, or by whether the states of its layers make it
 * visible. Prepare reads these states into a map when the document begins; for each object or
 * annotation the layer conditions are then collected, and Decide weighs them against the map and
 * the wanted type. The document and its layers are visited just to keep the map filled and are not
 * selected themselves.
 */
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectToolsLayer/content/GOOCGroupList.h"

namespace {

const GText kSelectByLayerPropertiesName{494190, "Select objects in layers by layer properties"};
const GText kSelectByLayerPropertiesDescription{494189, "Select content that is %1"};
const std::pair<GOVSelectOptionalContent::SelectType, GText> kWordsOfLayerProperties[] = {
    {GOVSelectOptionalContent::kOptional, {494192, "optional"}},
    {GOVSelectOptionalContent::kNotOptional, {494193, "not optional"}},
    {GOVSelectOptionalContent::kVisibleByDefault, {494194, "by default visible"}},
    {GOVSelectOptionalContent::kInvisibleByDefault, {494195, "by default invisible"}},
    {GOVSelectOptionalContent::kVisible, {494196, "visible"}},
    {GOVSelectOptionalContent::kInvisible, {494197, "invisible"}}};

}  // namespace

GOVSelectOptionalContent::GOVSelectOptionalContent(SelectType type, Medium medium)
    : GOVClass({.id = 4360,
                .name = kSelectByLayerPropertiesName,
                .certify = GOVCertify::kOptionalContent,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kLayers}),
      type_(type),
      medium_(medium) {
  Ready();
}

void GOVSelectOptionalContent::Fields(GOVFields& f) {
  f("SelectType", 1, type_);
  std::int32_t forOlderReaders = 3;
  // Number 2 is written as a constant and not read back, so it says nothing about medium_.
  if (f.IsWriting()) f(2, forOlderReaders);
}

GString GOVSelectOptionalContent::GetDescription() const {
  for (const auto& word : kWordsOfLayerProperties) {
    if (word.first == type_) return kSelectByLayerPropertiesDescription.Format(word.second);
  }
  return kSelectByLayerPropertiesDescription.ToString();
}

// A file has no other states than those of its default configuration.
void GOVSelectOptionalContent::Prepare(GODocument& document) {
  // Cleared before the early return, so that a document without layers does not inherit the states
  // of an earlier one.
  states_->clear();
  GOOCProperties* const properties = document.GetOCProperties();
  if (!properties) return;
  medium_ == kPrinted ? properties->GetPrintedStates(*states_) : properties->GetDefaultStates(*states_);
}

bool GOVSelectOptionalContent::SelectDocument(GODocument& document) {
  Prepare(document);
  return false;
}

bool GOVSelectOptionalContent::SelectOCGroup(GOOCGroup& layer) {
  // One unknown layer has the whole map read again, not just its own state.
  if (!states_->contains(&layer)) Prepare(*GOContextStack::GetCurrentDocument());  // added pages have brought it
  return false;
}

bool GOVSelectOptionalContent::SelectContentElement(GOContentObject& object) {
  GOOCGroupList conditions;
  GOCollectEffectiveOC(object, conditions);
  return Decide(conditions);
}

// A clip holds for what follows, whether its layer is shown or not.
bool GOVSelectOptionalContent::SelectClippingObject(GOClippingObject& clip) {
  // For the visibility types the clip is judged with an empty list of conditions, so the state of
  // its layer plays no part.
  return type_ == kOptional || type_ == kNotOptional ? SelectContentElement(clip) : Decide({});
}

bool GOVSelectOptionalContent::SelectSubPath(GOSubPath& path) {
  // A sub-path owned by a clip must get the same answer as the clip. For other owners the cast
  // gives null, and the sub-path is judged by its layers.
  auto* const clip = dynamic_cast<GOClippingObject*>(path.GetOwner());
  return clip ? SelectClippingObject(*clip) : SelectContentElement(path);
}

bool GOVSelectOptionalContent::SelectClippingGroup(GOClippingGroup&) { return Decide({}); }

bool GOVSelectOptionalContent::SelectAnnotation(GOAnnotation& annotation) {
  GOOCGroupList conditions;
  GOCollectAnnotationOC(annotation, conditions);
  return Decide(conditions);
}

bool GOVSelectOptionalContent::Decide(const GOOCGroupList& conditions) const {
  // An empty list means that no layer governs the object. With one condition IsEmpty is false, so
  // kOptional selects (false == false) and kNotOptional does not (false == true).
  if (type_ == kOptional || type_ == kNotOptional) return conditions.IsEmpty() == (type_ == kNotOptional);
  return conditions.AreVisible(*states_) ? type_ == kVisibleByDefault || type_ == kVisible
                                         : type_ == kInvisibleByDefault || type_ == kInvisible;
}

const GOVRegistration<GOVSelectOptionalContent> kRegisterSelectOptionalContent;
