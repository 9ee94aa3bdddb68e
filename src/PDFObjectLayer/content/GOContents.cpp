/*
 * Gives each kind of content its own way to be copied, walked and marked as changed. Clone makes
 * the same kind again through the clone strategy, and Accept gives Walk a pair of callbacks that
 * tell the visitor where this kind begins and ends. A change travels outward: a form's content
 * passes it to the form, a soft mask's to the content before it on the context stack. Apart from
 * that, a Type 3 glyph can mark itself and the forms inside it for writing anew.
 */
#include "PDFObjectLayer/content/GOContents.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace {

// Corrects the recorded colour needs of forms, going down from the outside in. It enters a form
// only after changing it, so a form whose record is already right also ends the search below it.
void NameSpacesInForms(GOContent& content) {
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    if (!content.GetObjectAt(i).IsKind(GOObjectKind::kForm)) continue;
    auto& form = static_cast<GOForm&>(content.GetObjectAt(i));
    GOFormContent* const inner = form.ReadContent();
    // Content that is missing, incomplete or already modified is left as it is, with all forms
    // inside it.
    if (!inner || !inner->IsComplete() || inner->IsModified()) continue;
    const bool uses[] = {form.UsesInheritedFill(), form.UsesInheritedStroke()};
    // With a recorded need of fill no, stroke no and a use of fill yes, stroke no, the form is
    // changed and marked; a record of yes, no would be passed over.
    if (form.NeedsInheritedFill() == uses[0] && form.NeedsInheritedStroke() == uses[1]) continue;
    form.SetInheritedColorNeed(uses[0], uses[1]);
    form.MarkContentModified();
    NameSpacesInForms(*inner);
  }
}

}  // namespace

GOPageContent::GOPageContent(GOPage* page) : GOContent(page) {}

void GOPageContent::SetOwnerPage(GOPage* page) { SetContainer(page); }

std::unique_ptr<GOContent> GOPageContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOPageContent>(*this, strategy);
}

void GOPageContent::Accept(GOVisitor& visitor) {
  const GProgressScope progress(1.0);
  Walk(
      visitor, [&] { visitor.BeginPageContent(*this); }, [&] { visitor.EndPageContent(*this); }, true);
}

GOFormContent::GOFormContent(GOForm* form) : GOContent(form) {}

GOForm* GOFormContent::GetForm() const { return static_cast<GOForm*>(GetOwner()); }
void GOFormContent::SetOwner(GOForm* form) { SetContainer(form); }

std::unique_ptr<GOContent> GOFormContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOFormContent>(*this, strategy);
}

void GOFormContent::Accept(GOVisitor& visitor) {
  Walk(
      visitor, [&] { visitor.BeginFormContent(*this); }, [&] { visitor.EndFormContent(*this); });
}

void GOFormContent::SetModified() {
  if (!IsTrackingModified()) return;
  GOContent::SetModified();
  // The qualified name calls GOContentObject's version directly, even where GOForm has an
  // override.
  if (GOForm* form = GetForm()) form->GOContentObject::MarkContentModified();
}

std::unique_ptr<GOContent> GOSoftMaskContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOSoftMaskContent>(*this, strategy);
}

void GOSoftMaskContent::Accept(GOVisitor& visitor) {
  Walk(
      visitor, [&] { visitor.BeginContent(*this); }, [&] { visitor.EndContent(*this); });
}

// Below the outermost entry: from an inner one of a mask that uses itself the mark would go round for ever.
GOContent* GOSoftMaskContent::FindEnclosingContent() const {
  // For the stack page, mask, form, mask this finds the first mask and returns the page. A mask
  // that is first on the stack, or not on it, has no enclosing content.
  const auto open = GOContextStack::GetContents();
  const auto found = std::find(open.begin(), open.end(), this);
  return found == open.end() || found == open.begin() ? nullptr : found[-1];
}

void GOSoftMaskContent::SetModified() {
  if (!IsTrackingModified()) return;
  GOContent::SetModified();
  if (GOContent* enclosing = FindEnclosingContent()) enclosing->SetModified();
}

std::unique_ptr<GOContent> GOTilingPatternContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOTilingPatternContent>(*this, strategy);
}

void GOTilingPatternContent::Accept(GOVisitor& visitor) {
  Walk(
      visitor, [&] { visitor.BeginTilingPatternContent(*this); }, [&] { visitor.EndTilingPatternContent(*this); });
}

GOType3GlyphContent::GOType3GlyphContent(const GOType3GlyphContent& source, GOCloneStrategy& strategy)
    : GOContent(source, strategy),
      width_(source.width_),
      box_(source.box_),
      shapeOnly_(source.shapeOnly_),
      inheritsFill_(source.inheritsFill_),
      inheritsStroke_(source.inheritsStroke_),
      inheritsSpace_(source.inheritsSpace_) {}

std::unique_ptr<GOContent> GOType3GlyphContent::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOType3GlyphContent>(*this, strategy);
}

void GOType3GlyphContent::Accept(GOVisitor& visitor) {
  Walk(
      visitor, [&] { visitor.BeginType3GlyphContent(*this); }, [&] { visitor.EndType3GlyphContent(*this); });
}

// Glyphs begun with d1 are left alone. The flag is cleared as it is read, so a second call doesn't
// mark the glyph again on its account; the forms are looked through either way.
void GOType3GlyphContent::NameSpaces() {
  if (shapeOnly_) return;
  if (std::exchange(inheritsSpace_, false)) SetModified();
  NameSpacesInForms(*this);
}
