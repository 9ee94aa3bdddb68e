#include "PDFObjectActions/fixes/paths/GOVChangeSubPaths.h"

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "VisitorFrameworkLayer/runner/GOVSelectionHeirs.h"

namespace {

// Soft masks are left alone: other figures there would show or hide what lies under them.
constexpr GOObjectTypeSet kPathParts = GOVKinds::kPageAndFormContents | GOVKinds::kSubPath;

// Clips have sub-paths too.
bool IsPainted(const GOSubPath& path) {
  return path.GetOwner() && path.GetOwner()->GetTypeMask().Contains(GOObjectKind::kPath);
}

// A point alone stays as it is: with round caps it is a dot when it is closed, and else nothing.
bool IsPaintedLine(const GOSubPath& path) { return IsPainted(path) && path.GetNodeCount() > 1; }

}  // namespace

GOVChangeClosePath::GOVChangeClosePath()
    : GOVClass(
          {.id = 1083, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeClosePath::ChangeSubPath(GOSubPath& path) {
  if (path.IsClosed() || !IsPaintedLine(path)) return kUnchanged;
  path.Close();
  const auto context = GOContextGuard::GOContextGuardElement(path);  // each is a finding of its own
  return Changed();
}

GOVChangeOpenPath::GOVChangeOpenPath()
    : GOVClass(
          {.id = 1082, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeOpenPath::ChangeSubPath(GOSubPath& path) {
  if (!path.IsClosed() || !IsPaintedLine(path)) return kUnchanged;
  path.Open();
  const auto context = GOContextGuard::GOContextGuardElement(path);  // each is a finding of its own
  return Changed();
}

GOVChangeCombinePaths::GOVChangeCombinePaths()
    : GOVClass(
          {.id = 1085, .name = kName, .finding = kFinding, .certify = GOVCertify::kGeometry, .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeCombinePaths::ChangeSubPath(GOSubPath& path) {
  GOPathBase* owner = path.GetOwner();
  GOContent* content = path.GetParent();
  if (!IsPainted(path) || !content) return kUnchanged;
  GOPathBase*& target = (*targets_)[content->GetCreationNumber()];
  if (!target) target = owner;
  if (owner == target) return kUnchanged;
  if (owner->GetMatrix() != target->GetMatrix())
    path.Transform(owner->GetMatrix().Then(target->GetMatrix().GetInverse()));
  target->AppendSubPath(owner->RemoveSubPath(path));
  if (owner->GetSubPathCount() == 0) content->DeleteObject(owner->GetContentObject());
  const auto context = GOContextGuard::GOContextGuardElement(path);  // its owner may be gone
  return Changed();
}

GOVChangeSplitPath::GOVChangeSplitPath()
    : GOVClass({.id = 1086,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kGeometry,
                .kinds = kPathParts}) {}

GOVEdit::Result GOVChangeSplitPath::ChangePath(GOPath& path) {
  GOContent* content = path.GetParent();
  if (path.GetSubPathCount() < 2 || !content) return kUnchanged;
  GOGraphicsState state;
  path.ExportGraphicsState(state);
  GOPathBase::SubPaths parts = path.RemoveAllSubPaths();
  path.CopySelection(*parts.back());  // what comes next works on the parts that were selected
  path.AppendSubPath(std::move(parts.back()));
  parts.pop_back();
  for (std::unique_ptr<GOSubPath>& part : parts) {
    auto single = std::make_unique<GOPath>(state);
    single->SetMarkedContentState(path.GetMarkedContentState());
    single->SetMarkIndex(path.GetMarkIndex());
    single->CopySelection(*part);
    if (!part->IsSelected()) single->SetFlags(kGOVStaysUnselected);
    single->AppendSubPath(std::move(part));
    content->InsertObjectNextTo(path, std::move(single), true);
  }
  return Changed();
}

const GOVRegistration<GOVChangeClosePath> kRegisterChangeClosePath;
const GOVRegistration<GOVChangeOpenPath> kRegisterChangeOpenPath;
const GOVRegistration<GOVChangeCombinePaths> kRegisterChangeCombinePaths;
const GOVRegistration<GOVChangeSplitPath> kRegisterChangeSplitPath;
