/*
 * Passes each appended object to the visitor at once and holds it only until the next one is
 * appended. The type mask is settled in the constructor from the kind of the owner, a page being
 * tested before a form.
 */
#include "PDFObjectLayer/content/GOProcessOnceContent.h"

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"

GOProcessOnceContent::GOProcessOnceContent(GOContainer* owner, GOVisitor& visitor)
    : GOContent(owner), visitor_(visitor) {
  constexpr GOObjectTypeSet kOwnKind = GOObjectTypeSet::Of(GOObjectKind::kProcessOnceContent);
  if (!owner) return;
  if (owner->GetContainerTypeMask().Contains(GOObjectKind::kPage)) {
    types_ = GOPageContent::kTypes | kOwnKind;
  } else if (owner->GetContainerTypeMask().Contains(GOObjectKind::kForm)) {
    types_ = GOFormContent::kTypes | kOwnKind;
  }
}

GOProcessOnceContent::GOProcessOnceContent(const GOProcessOnceContent& source, GOCloneStrategy& strategy)
    : GOContent(source, strategy), types_(source.types_), visitor_(source.visitor_) {}

GOProcessOnceContent::~GOProcessOnceContent() = default;

std::unique_ptr<GOContent> GOProcessOnceContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOProcessOnceContent>(*this, strategy);
}

GOContentObject& GOProcessOnceContent::AppendObject(std::unique_ptr<GOContentObject> object) {
  // The previous object goes before the new one is visited, so references to it end here.
  last_.reset();
  object->SetParent(this);  // a form finds the resources around it that way
  const auto guard = GOContextGuard::GOContextGuardElement(*object);
  object->Accept(visitor_);
  // Stored only after the visit: if Accept throws, the object is destroyed and last_ stays empty.
  last_ = std::move(object);
  return *last_;
}
