/*
 * Tests whether the names of one kind, chosen by type_, are valid UTF-8. Each kind has its own
 * entry point: structure types are looked up once per document by walking the structure tree, font
 * names are tested per text, and separation names per painted element. Each entry point returns
 * early when type_ is not its kind, and all of them end in IsUTF8.
 */
#include "PDFObjectActions/checks/document/GOVCheckNameEncoding.h"

#include <unordered_set>
#include <vector>

#include <unicode/utf8.h>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOTextBase.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {
namespace NameEncoding {

struct Words {
  GText label, value;  // in the description, and in a finding
};
// By NameType.
const Words kTypes[] = {
    {{494472, "font names"}, {4310226, "Font name"}},
    {{494473, "separation names"}, {4310227, "Separation name"}},
    {{494474, "structure type names"}, {4310228, "Structure type name"}},
};

// The structure types in the order of the document, up to the first that is no UTF-8.
bool HasBadStructureType(const GADict& catalog) {
  const GAObject tree = catalog.Get("StructTreeRoot"_name);
  if (!tree.Is(kGADict)) return false;
  // An explicit stack instead of recursion, so a deeply nested tree can't exhaust the call stack.
  std::vector<GAObject> waiting{GADict::FromObject(tree).Get("K"_name)};
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject object = waiting.back();
    waiting.pop_back();
    // Drops numbers and nulls, which K may hold, and objects met before. Without seen, a tree that
    // refers back to itself would never end.
    if (!object.Is(kGADict | kGAArray) || !seen.insert(object).second) continue;
    if (object.Is(kGAArray)) {
      GAArrayIterator each(GAArray::FromObject(object), true);
      for (GAObject kid; each.Next(kid);) waiting.push_back(kid);
      continue;
    }
    const GADict element = GADict::FromObject(object);
    // References to marked content and to annotations have none.
    if (const GAObject type = element.Get("S"_name); type.Is(kGAName)) {
      if (!GOVCheckNameEncoding::IsUTF8(GAName::FromObject(type).GetName().GetText())) return true;
      // Kids are followed just for elements whose S is a name; K may be a single kid or an array,
      // and the top of the loop sorts that out.
      waiting.push_back(element.Get("K"_name));
    }
  }
  return false;
}

}  // namespace NameEncoding
}  // namespace

bool GOVCheckNameEncoding::IsUTF8(const GBuffer& name) {
  const std::string_view bytes = name.View();
  const auto length = static_cast<std::int32_t>(bytes.size());
  for (std::int32_t i = 0; i < length;) {
    UChar32 character;
    // U8_NEXT moves i past the sequence it reads and sets character to a negative value if that is
    // ill-formed. A lone E9 byte at the end of a name fails, while C3 A9 passes as one character.
    // An empty name passes, as the loop never runs.
    U8_NEXT(bytes.data(), i, length, character);
    if (character < 0) return false;
  }
  return true;
}

GOVCheckNameEncoding::GOVCheckNameEncoding(NameType type)
    : GOVClass({.id = 4395,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata | GOVCertify::kColor | GOVCertify::kFont,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObjects,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      type_(type) {
  Ready();
}

GString GOVCheckNameEncoding::GetDescription() const { return kDescription.Format(NameEncoding::kTypes[type_].label); }

void GOVCheckNameEncoding::CreateMessages() { Constant("NameType", NameEncoding::kTypes[type_].value); }

void GOVCheckNameEncoding::CheckDocument(GODocument& document) {
  if (type_ == kStructureTypes && NameEncoding::HasBadStructureType(document.GetGADocRef().GetRoot())) Finding();
}

void GOVCheckNameEncoding::CheckTextBase(GOTextBase& text) {
  const GOFontResource* font = type_ == kFontNames ? text.GetFont().Get() : nullptr;
  if (!font) return;
  const GADict dict = font->GetDictionary();
  // BaseFont wins by being present, whatever its type: if it is there but is no name, Name is not
  // tried and nothing is reported.
  const GAObject name = dict.Get(dict.Contains("BaseFont"_name) ? "BaseFont"_name : "Name"_name);
  if (name.Is(kGAName) && !IsUTF8(GAName::FromObject(name).GetName().GetText())) Finding();
}

void GOVCheckNameEncoding::CheckElement(GOElement& element) {
  if (type_ != kSeparationNames) return;
  GOVPaints(element).ForEachSpace([this](GOColorSpaceResource& space) {
    if (space.GetFamily() == GOColorSpaceResource::kTilingPattern) return;
    // Names are taken from the space at the bottom of the chain, so a space built on another one
    // is judged by the colorants of its base. Each bad name gives a finding of its own.
    const GOColorSpaceRef base = space.GetUltimateBaseSpace();
    if (!base) return;
    for (const GBuffer& name : GOColorantNames::GetAll(*base)) {
      if (!IsUTF8(name)) Finding();
    }
  });
}

const GOVRegistration<GOVCheckNameEncoding> kRegisterCheckNameEncoding;
