/*
 * Converts tints of named colorants into an alternate space by means of a tint transform, and
 * keeps the name of a space with a single colorant. The alternate and the transform are elements
 * of the array; each is read at first use, cached, and dropped by its own setter. A conversion
 * feeds the tints to the transform and takes the results as components of the alternate. The
 * colorant name is read from the array at each call, so a rename has no cache to clear.
 */
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"

GOSpecialColorSpace::GOSpecialColorSpace(const GAObject& array) : GOUniformColorSpace(array) {}
GOSpecialColorSpace::~GOSpecialColorSpace() = default;

GOColorSpaceRef GOSpecialColorSpace::GetAlternateSpace() const {
  if (!alternate_) {
    alternate_ = GOFailingAs(GOCode::kGetAlternateSpace, [&] { return ResolveLink(GetArray().GetAt(kAlternateAt)); });
  }
  return alternate_;
}

void GOSpecialColorSpace::SetAlternateSpace(const GOColorSpaceResource& space) {
  GOFailingAs(GOCode::kSetAlternateSpace, [&] { SetElement(kAlternateAt, space.GetObject()); });
  // The tint transform stays as it was. If the new space has another number of components, the
  // transform has to be replaced as well.
  alternate_.Reset();
}

GSharedObject<GOFunction> GOSpecialColorSpace::GetTintTransform() const {
  if (!tintTransform_) {
    tintTransform_ = GOFailingAs(GOCode::kGetTintTransform, [&] {
      return GOObjectFactory::GetInstance()->CreateFunction(GetArray().GetAt(kTintTransformAt));
    });
  }
  return tintTransform_;
}

void GOSpecialColorSpace::SetTintTransform(const GOFunction& function) {
  GOFailingAs(GOCode::kSetTintTransform, [&] { SetElement(kTintTransformAt, function.GetObject()); });
  tintTransform_.Reset();
}

std::unique_ptr<GOColor> GOSpecialColorSpace::CreateBaseColor(const GOColorValue& value) const {
  // The transform expects one tint for each colorant, so a value of another size gives null.
  if (value.GetComponentCount() != GetComponentCount()) return nullptr;
  const GSharedObject<GOFunction> transform = GetTintTransform();
  const GOColorSpaceRef alternate = GetAlternateSpace();
  if (!transform || !alternate) return nullptr;
  GTable<double> tints, components;
  value.GetComponents(tints);
  transform->Evaluate(tints, components);
  // The alternate may have a base of its own, so the conversion goes on from there instead of
  // ending at the alternate.
  return GOColor(alternate, components).CreateBaseColor();
}

bool GOSpecialColorSpace::GetColorantAlternateValue(const GBuffer& colorant, ColorSpaceType& alternateFamily,
                                                    GTable<double>& values, bool& hasNone, bool skipIfCMYK) const {
  const GOColorSpaceRef alternate = GetAlternateSpace();
  alternateFamily = alternate ? alternate->GetFamily() : kNoFamily;
  values.Clear();
  hasNone = false;
  // The outputs are set before this point, so after false the caller can still read the
  // alternate's family and finds values empty.
  if (!alternate || (skipIfCMYK && alternateFamily == kDeviceCMYK) || !GetTintTransform()) return false;
  GTable<double> tints;
  for (const GBuffer& name : GetColorantNames()) {
    // Gives the asked colorant full tint and the others none. For the names Cyan, Gold and None,
    // and the colorant Gold, the tints are 0 1 0 and hasNone becomes true. A colorant that is not
    // among the names gives only zeros, and the method still returns true.
    tints.Append(name == colorant ? 1 : 0);
    hasNone |= name == GOColorantNames::kNone;
  }
  GetTintTransform()->Evaluate(tints, values);
  return true;
}

GBuffer GOSeparationSpace::GetColorantName() const {
  return GOFailingAs(GOCode::kGetColorantNames, [&] { return GetArray().GetNameAt(kNamesAt).GetName().GetText(); });
}

void GOSeparationSpace::SetColorantName(const GBuffer& name) {
  GOFailingAs(GOCode::kSetColorantNames, [&] {
    const GAArray array = GetArray();
    array.SetAt(kNamesAt, GAName(array.GetDoc(), name, GOMemberKind(array)));
  });
}

void GOSeparationSpace::SetColorantNames(const GTable<GBuffer>& names) {
  // The space has room for exactly one name, so an empty list is refused like a longer one.
  if (names.GetCount() != 1) throw GOSimpleException(GOCode::kSetColorantNames);
  SetColorantName(names[0]);
}

bool GOSeparationSpace::RenameColorants(const GOColorantRenames& renames) {
  // Null means that the renames don't cover the current name; the array is then left alone.
  const GBuffer* name = GOFailingAs(GOCode::kSetColorantNames, [&] { return renames.Find(GetColorantName()); });
  if (name) SetColorantName(*name);
  return name != nullptr;
}

// With one colorant, the space for that colorant is this space itself; another name gives null.
GOColorSpaceRef GOSeparationSpace::GetColorantSpace(const GBuffer& name) const {
  return name == GetColorantName() ? Share() : nullptr;
}

bool GOSeparationSpace::GetTintCMYK(double tint, double& c, double& m, double& y, double& k) const {
  const GOColorSpaceRef alternate = GetAlternateSpace();
  // The results are handed out as CMYK without conversion, so another alternate is refused even if
  // it has four components.
  if (!alternate || alternate->GetFamily() != kDeviceCMYK || !GetTintTransform()) return false;
  GTable<double> cmyk;
  GetTintTransform()->Evaluate({tint}, cmyk);
  // A transform may give too few results. The test comes before the assignments, so c, m, y and k
  // keep their old values when it fails.
  if (cmyk.GetCount() < GOCMYKValue::kCount) return false;
  c = cmyk[0], m = cmyk[1], y = cmyk[2], k = cmyk[3];
  return true;
}
