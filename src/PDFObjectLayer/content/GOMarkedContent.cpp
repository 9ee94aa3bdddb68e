/*
 * Handles tags and property lists of marked content, and decides which sequences may be joined and
 * which objects get an artifact mark. A property list is held either as a resource or as an inline
 * dictionary, and the setters clear one when they store the other. Each new sequence draws an
 * origin number that its clones keep, which later tells a copy from a mere lookalike.
 */
#include "PDFObjectLayer/content/GOMarkedContent.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"

namespace {

std::uint64_t NextSequenceOrigin() {
  static std::uint64_t last = 0;
  return ++last;
}

}  // namespace

// The inline dictionary starts as the source's own and stays so if the strategy has no target
// document.
GOMarkOperands::GOMarkOperands(const GOMarkOperands& source, GOCloneStrategy& strategy)
    : tag_(source.tag_), resource_(strategy.CloneResourceOf(source.resource_)), inline_(source.inline_) {
  // The copy is made inline again, or the generator could not write it in place.
  if (!inline_.IsValid() || !strategy.HasTargetDocument()) return;
  inline_ = strategy.CopyObject(inline_);
  if (!inline_.IsInline()) inline_.CopyIntoDoc(strategy.GetTargetDocument(), true);
}

GAObject GOMarkOperands::GetProperties() const {
  if (resource_) return resource_->GetObject();
  return inline_.IsValid() ? inline_ : GANull();
}

bool GOMarkOperands::GivesTextForContent() const {
  if (!HasProperties()) return false;
  const GADict properties = GADict::FromObject(GetProperties());
  return properties.Contains("ActualText"_name) || properties.Contains("Alt"_name) || properties.Contains("E"_name);
}

// An inline dictionary is kept as it is, any other dictionary is turned into a resource by the
// factory, and a number or null clears both.
void GOMarkOperands::SetProperties(const GAObject& properties) {
  if (!properties.Is(kGADict)) {
    SetPropertiesResource({});
  } else if (properties.IsInline()) {
    inline_ = properties;
    resource_.Reset();
  } else {
    SetPropertiesResource(GOObjectFactory::GetInstance()->GetPropertiesResource(GADict::FromObject(properties)));
  }
}

// An empty resource therefore removes the whole list, inline dictionary included.
void GOMarkOperands::SetPropertiesResource(const GSharedObject<GOPropertiesResource>& resource) {
  resource_ = resource;
  inline_.Reset();
}

GOMarkedContentProperty::GOMarkedContentProperty(const GInternedName& tag)
    : GOMarkOperands(tag), origin_(NextSequenceOrigin()) {}

GOMarkedContentProperty::GOMarkedContentProperty(const GInternedName& tag,
                                                 const GSharedObject<GOPropertiesResource>& resource)
    : GOMarkedContentProperty(tag) {
  SetPropertiesResource(resource);
}

GOMarkedContentProperty::GOMarkedContentProperty(const GInternedName& tag, const GAObject& properties)
    : GOMarkedContentProperty(tag) {
  SetProperties(properties);
}

GOMarkedContentProperty::GOMarkedContentProperty(const GOMarkedContentProperty& source, GOCloneStrategy& strategy)
    : GOMarkOperands(source, strategy), origin_(source.origin_), isInText_(source.isInText_) {}

GSharedObject<GOMarkedContentProperty> GOMarkedContentProperty::Clone(GOCloneStrategy& strategy) const {
  return GMakeShared<GOMarkedContentProperty>(*this, strategy);
}

bool GOMarkedContentProperty::IsEqual(const GOMarkedContentProperty& a, const GOMarkedContentProperty& b) {
  if (&a == &b) return true;
  if (a.GetTag() != b.GetTag() || a.GetPropertiesResource() != b.GetPropertiesResource()) return false;
  if (a.HasProperties() != b.HasProperties()) return false;
  // Two sequences with equal inline ActualText and origins 4 and 7 stay apart, while two clones of
  // origin 4 may be joined. Asking a alone is enough: if just b gave a text, the comparison below
  // would find the lists different.
  if (a.origin_ != b.origin_ && a.GivesTextForContent()) return false;
  // Resources were found to be the same object above, so only inline dictionaries need comparing
  // by value.
  return !a.HasProperties() || a.GetPropertiesResource() || a.GetProperties().IsEquivalent(b.GetProperties());
}

bool GOIsTagged(const GOContentObject& object) {
  const GOMarkedContentSequence& marks = object.GetMarkedContent();
  return std::any_of(marks.begin(), marks.end(), [](const GSharedObject<GOMarkedContentProperty>& mark) {
    return mark->HasProperties() && GADict::FromObject(mark->GetProperties()).Contains("MCID"_name);
  });
}

// Changes only objects directly on a page of a document with a structure tree. The new mark goes
// first, as the outermost: Span becomes Artifact, Span. Objects that have an Artifact mark or an
// MCID stay as they are.
void GOMarkAsArtifact(GOContentObject& object, const GADoc& doc) {
  const GOContent* parent = object.GetParent();
  if (!parent || !parent->IsKind(GOObjectKind::kPageContent) || !doc.GetRoot().Contains("StructTreeRoot"_name)) return;
  GOMarkedContentSequence marks;
  marks.Append(GMakeShared<GOMarkedContentProperty>("Artifact"_name));
  for (const GSharedObject<GOMarkedContentProperty>& mark : object.GetMarkedContent()) {
    if (mark->GetTag() == "Artifact"_name) return;
    marks.Append(mark);
  }
  if (!GOIsTagged(object)) object.SetMarkedContentSequence(marks);
}
