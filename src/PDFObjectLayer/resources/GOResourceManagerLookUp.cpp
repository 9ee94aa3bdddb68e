// From the names in a content to resources.

#include <algorithm>

#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// One row for each category: the object types that LookUp takes as an entry, and the code that
// Require throws when nothing fits.
struct ResourceLookUp {
  std::uint32_t types;
  std::int32_t missing;
};

// Indexed by Category, so the rows must stay in the order of that enum. A colour space may be a
// name as well as an array, hence anything but null is accepted there.
constexpr ResourceLookUp kResourceLookUps[GOResourceManager::kCategoryCount] = {
    {kGADict, GOCode::kExtGStateMissing},           {~std::uint32_t{kGANull}, GOCode::kColorSpaceMissing},
    {kGAStream, GOCode::kXObjectMissing},           {kGADict, GOCode::kFontMissing},
    {kGADict, GOCode::kPropertiesMissing},          {kGADict | kGAStream, GOCode::kShadingMissing},
    {kGADict | kGAStream, GOCode::kPatternMissing},
};

GOObjectFactory& ResourceFactory() { return *GOObjectFactory::GetInstance(); }

}  // namespace

// Tries the names already recorded, then the own dictionary, then the parents. An own entry of the
// wrong type counts as absent, so a parent's entry of that name can still be found. When nothing
// fits the result is an invalid object, not an exception.
GAObject GOResourceManager::LookUp(const GInternedName& name, Category category, bool searchParent) {
  if (const GAObject* known = names_[category].Find(name)) return *known;
  if (const GAObject own = GetResourceObject(name, category); own.Is(kResourceLookUps[category].types)) {
    RecordName(name, own, category);
    return own;
  }
  if (!parent_ || !searchParent) return {};
  const GAObject inherited = parent_->LookUp(name, category, true);
  // An inherited object isn't recorded in this manager's names, but the parent must learn that a
  // child uses it: its pruning keeps such names. With the entry in a grandparent, each level notes
  // the name for the child directly below it.
  if (inherited.IsValid()) parent_->RecordChildName(name, *this);
  return inherited;
}

GAObject GOResourceManager::Require(const GInternedName& name, Category category) {
  const GAObject object = LookUp(name, category, true);
  if (!object.IsValid()) throw GOSimpleException(kResourceLookUps[category].missing);
  return object;
}

// Names are kept without their category, so a name that a child uses for a font also protects an
// XObject of the same name.
void GOResourceManager::RecordChildName(const GInternedName& name, const GOResourceManager& child) {
  childNames_[&child].Add(name);
}

bool GOResourceManager::IsNameUsedByChild(const GInternedName& name) const {
  return std::ranges::any_of(childNames_, [&](const auto& child) { return child.second.Contains(name); });
}

GSharedObject<GOExtGStateResource> GOResourceManager::GetExtGState(const GInternedName& name) {
  return ResourceFactory().GetExtGStateResource(GADict::FromObject(Require(name, kExtGState)));
}

GSharedObject<GOXObjectResource> GOResourceManager::GetXObject(const GInternedName& name) {
  return ResourceFactory().CreateXObjectResource(GAStream::FromObject(Require(name, kXObject)));
}

GSharedObject<GOFontResource> GOResourceManager::GetFont(const GInternedName& name) {
  return ResourceFactory().GetFontResource(GADict::FromObject(Require(name, kFont)));
}

GSharedObject<GOPropertiesResource> GOResourceManager::GetProperties(const GInternedName& name) {
  return ResourceFactory().GetPropertiesResource(GADict::FromObject(Require(name, kProperties)));
}

// The object is passed on as it is, since a shading may be a dictionary or a stream.
GSharedObject<GOShadingResource> GOResourceManager::GetShading(const GInternedName& name) {
  return ResourceFactory().GetShadingResource(Require(name, kShading));
}

GOColorSpaceRef GOResourceManager::GetPattern(const GInternedName& name) {
  GOColorSpaceRef pattern = ResourceFactory().CreateColorSpace(Require(name, kPattern));
  // An entry that is present but makes no colour space is reported as missing, so callers such as
  // GetUncoloredPatternSpace may use the result without a test.
  if (!pattern) throw GOSimpleException(GOCode::kPatternMissing);
  return pattern;
}

std::unique_ptr<GOXObject> GOResourceManager::CreateXObjectElement(const GInternedName& name) {
  return GOXObject::Create(GetXObject(name));
}

// Colour spaces.

GOColorSpaceRef GOResourceManager::GetColorSpace(const GInternedName& name, bool throwIfMissing, bool searchParent) {
  // Reset before the search, so that no underlying space of an earlier call remains when this one
  // fails or finds another kind.
  patternSpace_.Reset();
  const GAObject object = LookUp(name, kColorSpace, searchParent);
  GOColorSpaceRef space;
  if (object.IsValid()) {
    const GAArray array = object.Is(kGAArray) ? GAArray::FromObject(object) : GAArray();
    // Both /Pattern and [/Pattern /DeviceRGB] end here; only the array of two fills patternSpace_.
    // Null is then the proper answer, and nothing is thrown even with throwIfMissing.
    if (GAIsName(array.IsValid() ? array.GetAt(0) : object, "Pattern"_name)) {
      if (array.IsValid() && array.GetCount() == 2) patternSpace_ = ResourceFactory().CreateColorSpace(object);
      return {};
    }
    space = ResourceFactory().CreateColorSpace(object);
  }
  if (!space && throwIfMissing) throw GOSimpleException(GOCode::kColorSpaceMissing);
  return space;
}

GOColorSpaceRef GOResourceManager::ResolveColorSpaceName(const GInternedName& name) {
  patternSpace_.Reset();
  // Device names are answered before the dictionary is asked, so entries under those names have no
  // effect here.
  if (name == "DeviceCMYK"_name) return ResourceFactory().GetDeviceCMYKSpace<GOColorSpaceResource>();
  if (name == "DeviceRGB"_name) return ResourceFactory().GetDeviceRGBSpace<GOColorSpaceResource>();
  if (name == "DeviceGray"_name) return ResourceFactory().GetDeviceGraySpace<GOColorSpaceResource>();
  return name == "Pattern"_name ? GOColorSpaceRef() : GetColorSpace(name);
}

GOColorSpaceRef GOResourceManager::GetUncoloredPatternSpace(const GInternedName& name,
                                                            const GOColorSpaceRef& patternSpace) {
  const GOColorSpaceRef pattern = GetPattern(name);
  const auto* tiling = pattern->As<GOTilingColorSpace>();
  // Only an uncoloured tiling pattern takes its colour from another space. Without such a space
  // the pattern is returned as it is.
  if (!tiling || !patternSpace || tiling->IsColored()) return pattern;
  // The factory keeps every colour space, so each pair gets only one.
  GTable<UncoloredPattern>& known = uncoloredPatterns_[pattern->GetObject()];
  for (const UncoloredPattern& pair : known) {
    if (pair.patternSpace == patternSpace) return pair.result;
  }
  const GAArray array(doc_);
  array.Append(GAName(doc_, "UncoloredPattern"_name));
  // Both parts are brought into this document before they join its array, as they may come from
  // another one.
  for (GAObject part : {pattern->GetObject(), patternSpace->GetObject()}) {
    part.CopyIntoDoc(doc_);
    array.Append(part);
  }
  return known.Append({patternSpace, ResourceFactory().CreateColorSpace(array)}).result;
}
