/*
 * Leads from selected parts to what owns or uses them. The parent selector gathers creation
 * numbers of parents and the patterns and Type 3 fonts around selected objects, then compares each
 * object with both; the sets last for one page. The other two count selected sub-paths for their
 * path, and ask the host element of a pattern's content.
 */
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"

#include <utility>

#include "PDFObjectActions/support/GOVDrawings.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

// A glyph may stand in a pattern: its text takes the changed font, and then the pattern is another one, too.
void GOVSelectParentContentObject::AddUsers() {
  const auto open = GOContextStack::GetContents();
  // Starts at 1 because the user of a content is the current object of the one before it.
  for (std::size_t i = 1; i < open.size(); ++i) {
    if (!open[i]->GetTypeMask().Meets(GOVKinds::kTilingPatternContent | GOVKinds::kType3GlyphContent)) continue;
    if (const auto* const drawing = dynamic_cast<GOResource*>(open[i]->GetOwner()))
      drawings_->insert(drawing->GetObject());
    // The host element is the parent here, so the first drawing is enough; otherwise the user at
    // each level is noted.
    if (masked_) return;
    if (const GOContentObject* const user = open[i - 1]->GetCurrentObject())
      parents_->insert(user->GetCreationNumber());
  }
}

bool GOVSelectParentContentObject::UsesDrawing(GOContentObject& object) const {
  if (drawings_->empty() || !object.IsKind(GOObjectKind::kElement)) return false;
  if (masked_ && GOContextStack::GetSpecialContentDepth() > 0) return false;
  bool uses = false;
  GOVForEachDrawing(static_cast<GOElement&>(object),
                    [&](const GAObject& drawing) { uses |= drawings_->contains(drawing); });
  return uses;
}

bool GOVSelectParentContentObject::SelectContentElement(GOContentObject& object) {
  if (object.IsSelected()) {
    const GOContentObject* parent = nullptr;
    if (GOContextStack::GetSpecialContentDepth() > 0) {
      AddUsers();
      if (masked_) parent = GOContextStack::GetHostElement();
    } else if (object.IsKind(GOObjectKind::kSubPath)) {
      // A path that is selected is no parent of parts that are so only because of it.
      const GOPathBase* owner = static_cast<GOSubPath&>(object).GetOwner();
      // A sub-path that was selected along with its path still names it as parent once the path
      // itself is no longer selected.
      const bool isNamed = !(object.GetFlags() & kGOVSelectedWithPath);
      if (owner && (isNamed || !owner->IsSelected())) parent = &owner->GetContentObject();
    }
    if (parent && parent != &object) parents_->insert(parent->GetCreationNumber());
  }
  // Asked after the object has been noted as a part, so parents must come after their parts to be
  // found.
  const bool isParent = parents_->contains(object.GetCreationNumber()) || UsesDrawing(object);
  return joined_ ? object.IsSelected() || (isParent && object.GetEntry(1)) : isParent;
}

bool GOVSelectPathFromSubPath::SelectSubPath(GOSubPath& path) {
  if (path.IsSelected()) ++*count_;
  return false;
}

bool GOVSelectPathFromSubPath::SelectPathBase(GOPathBase& path) {
  // Takes the count and sets it to 0 for the next path, so sub-paths must be visited before their
  // path. With two of three selected, the path is selected for one sub-path, but not for all.
  const std::int32_t count = std::exchange(*count_, 0);
  return allSubPaths_ ? count == path.GetSubPathCount() : count > 0;
}

GOVSelectTilingPatternContentsFromParent::GOVSelectTilingPatternContentsFromParent(bool selectOutside)
    : GOVClass({.id = 4814, .name = kName, .certify = GOVCertify::kNothing}), selectOutside_(selectOutside) {
  Ready();
}

bool GOVSelectTilingPatternContentsFromParent::SelectObject(GOObject&) {
  if (GOContextStack::GetTilingPatternDepth() == 0) return selectOutside_ != 0;
  // Without a host there is no selection to follow, and the content stays unselected.
  const GOContentObject* host = GOContextStack::GetHostElement();
  return host && host->IsSelected();
}

const GOVRegistration<GOVSelectParentContentObject> kRegisterSelectParentContentObject;
const GOVRegistration<GOVSelectTilingPatternContentsFromParent> kRegisterSelectTilingPatternContentsFromParent;
