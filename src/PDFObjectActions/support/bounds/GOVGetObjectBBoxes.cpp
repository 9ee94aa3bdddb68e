/*
 * Three collectors that pick what is selected during a walk over the page and append it to a table
 * of the caller, in the order of the visits. The table is not cleared first, so several walks add
 * up. The kinds passed to the base class choose what is visited, and the methods then test the
 * selection and bring boxes or corners into user space.
 */
#include "PDFObjectActions/support/bounds/GOVGetObjectBBoxes.h"

#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOPlacedBox.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

GOVGetObjectBBoxes::GOVGetObjectBBoxes(GTable<GOObjectBBox>& boxes)
    : GOVCollector(GOVKinds::kAllContents), boxes_(boxes) {}

void GOVGetObjectBBoxes::VisitElement(GOElement& element) {
  if (element.IsSelected()) boxes_.Append({&element, GOVBounds::ToPage(element.GetBoundingBox(kGOContentSpace))});
}

GOVGetSelectedObjects::GOVGetSelectedObjects(GTable<GOObject*>& objects)
    : GOVCollector(GOVKinds::kDocument | GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject),
      objects_(objects) {}

void GOVGetSelectedObjects::VisitObject(GOObject& object) {
  if (object.IsSelected()) objects_.Append(&object);
}

GOVCollectBoundingQuads::GOVCollectBoundingQuads(GTable<GQuad>& quads)
    : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClippingObject | GOVKinds::kAnnotation),
      quads_(quads) {}

// The corners are mapped one by one, first into the content and then onto the page, so a turned
// box stays turned instead of growing to an upright one. A unit square under a matrix that scales
// by 200 and 100 and moves by 50 and 50 gets corners from (50, 50) to (250, 150).
void GOVCollectBoundingQuads::AddQuad(const GRect& box, const GMatrix& toContent) {
  GQuad quad;
  GQuad::FromRect(quad, box);
  quads_.Append(quad.Transform(toContent.Then(GOContextStack::GetUserMatrix())));
}

void GOVCollectBoundingQuads::VisitPathBase(GOPathBase& path) {
  if (path.IsSelected()) AddQuad(path.GetBounds(kGOContentSpace));
}

// The quad is already in the coordinates of the content and may be slanted, so it skips AddQuad,
// which starts from an upright box.
void GOVCollectBoundingQuads::VisitTextBase(GOTextBase& text) {
  if (text.AsContentObject().IsSelected())
    quads_.Append(text.GetRoughQuad().Transform(GOContextStack::GetUserMatrix()));
}

void GOVCollectBoundingQuads::VisitImage(GOImage& image) {
  if (image.IsSelected()) AddQuad(GOPlacedBox::kUnitSquare, image.GetMatrix());
}

void GOVCollectBoundingQuads::VisitInlineImage(GOInlineImage& image) {
  if (image.IsSelected()) AddQuad(GOPlacedBox::kUnitSquare, image.GetMatrix());
}

void GOVCollectBoundingQuads::VisitShading(GOShading& shading) {
  if (shading.IsSelected()) AddQuad(shading.GetRoughBox(kGOContentSpace));
}

// The box of a form is in the form's own coordinates; the placement matrix leads from there to the
// content around it.
void GOVCollectBoundingQuads::BeginForm(GOForm& form) {
  if (form.IsSelected()) AddQuad(form.GetBBox(), form.GetPlacementMatrix());
}

void GOVCollectBoundingQuads::VisitAnnotation(GOAnnotation& annotation) {
  if (annotation.IsSelected() && annotation.HasRect()) AddQuad(annotation.GetRect());
}
