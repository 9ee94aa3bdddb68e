/*
 * Stands between a shading pattern and its shading: colours, base space, box and type are asked of
 * the shading, while the matrix and the graphics state come from the pattern's own dictionary. The
 * methods reach the shading through GetShading, which resolves the entry at first use and keeps
 * the object. Setting the base space therefore changes the shading and not the pattern's
 * dictionary.
 */
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/elements/GOXObjectErrors.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "pdf-core/objects/GADoc.h"

GOShadingColorSpace::GOShadingColorSpace(const GAObject& dictionary)
    : GOPatternResource(GADict::FromObject(dictionary)) {}
GOShadingColorSpace::~GOShadingColorSpace() = default;

void GOShadingColorSpace::VisitParts(GOVisitor& visitor) {
  visitor.GetProcessingStrategy().ReplaceObject(GetShading().Get(), visitor);
}

GSharedObject<GOShadingResource> GOShadingColorSpace::GetShading() const {
  if (!shading_) {
    const GAObject shading = GetDict().Get("Shading"_name);
    // A shading is a dictionary, or a stream for the mesh types, which carry data. The test comes
    // before the factory call, so nothing is cached when it fails.
    if (!shading.Is(kGADict | kGAStream)) throw GAExWrongObjectType();
    shading_ = GOObjectFactory::GetInstance()->GetShadingResource(shading);
  }
  return shading_;
}

GOColorSpaceRef GOShadingColorSpace::GetBaseSpace() const {
  const GOColorSpaceRef space = GetShading()->GetColorSpace();
  // The result is never null, which lets GetRenderingSpace use it without a test.
  if (!space) throw GOSimpleException(GOCode::kGetShadingColorSpace);
  return space;
}

GOColorSpaceRef GOShadingColorSpace::GetRenderingSpace() const { return GetBaseSpace()->GetRenderingSpace(); }
bool GOShadingColorSpace::SetBaseSpace(const GOColorSpaceRef& space) { return GetShading()->SetColorSpace(space); }
GRect GOShadingColorSpace::GetBBox() const { return GetShading()->GetBBox(); }
GOShadingType GOShadingColorSpace::GetShadingType() const { return GetShading()->GetShadingType(); }

bool GOShadingColorSpace::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  const GMatrix matrix = GOFailingAs(GOCode::kPatternColorAt, [&] { return GetMatrix(); });
  // The shading works in coordinates from before the pattern's matrix, so the point goes back
  // through the inverse. With a matrix that scales by 2, (10, 20) is looked up at (5, 10). A copy
  // is transformed, and the caller's point stays as it is.
  return GetShading()->GetColorAt(GPoint(point).Transform(matrix.GetInverse()), color, forceExtend);
}

void GOShadingColorSpace::GetEndColors(GTable<double>& first, GTable<double>& second) const {
  GetShading()->GetEndColors(first, second);
}

GSharedObject<GOExtGStateResource> GOShadingColorSpace::GetExtGState() const {
  const GADict dict = GetDict();
  if (!dict.Contains("ExtGState"_name)) return {};
  return GOObjectFactory::GetInstance()->GetExtGStateResource(dict.GetDict("ExtGState"_name));
}

void GOShadingColorSpace::SetExtGState(const GSharedObject<GOExtGStateResource>& state) {
  const GADict dict = GetDict();
  if (!state) return dict.Remove("ExtGState"_name);
  GAObject object = state->GetObject();
  // A dictionary can refer only to objects of its own document, so the state's object is brought
  // over before it is put in.
  object.CopyIntoDoc(dict.GetDoc());
  dict.Put("ExtGState"_name, object);
}
