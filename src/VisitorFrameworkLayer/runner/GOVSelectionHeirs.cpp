/*
 * Hands the selection of the innermost page, form or content down to objects that were created
 * after a given number. A stack of holders follows the walk: a form or content first inherits from
 * the holder around it and is then pushed itself, so a single walk carries the selection inward
 * through new objects that lie in new objects.
 */
#include "VisitorFrameworkLayer/runner/GOVSelectionHeirs.h"

#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"

namespace {

// No selector came by, or none selected it.
bool IsBlank(const GOSelectable& object) {
  constexpr int kEntries = 32;
  for (int depth = 0; depth < kEntries; ++depth) {
    if (object.GetEntry(depth)) return false;
  }
  return true;
}

}  // namespace

std::uint32_t GOVSelectionHeirs::GetCreationNumber() {
  struct Newest : GOCreationNumber {};
  return Newest().GetCreationNumber();
}

void GOVSelectionHeirs::Inherit(GOObject& heir, const GOObject& from) const {
  // The signed difference survives the wrap: with before_ at 0xFFFFFFFE, an object numbered 3 has
  // age 5, and one numbered 0xFFFFFFF0 has -14.
  const auto age = static_cast<std::int32_t>(heir.GetCreationNumber() - before_);  // the numbers may have begun anew
  if (age > 0 && IsBlank(heir) && !(heir.GetFlags() & kGOVStaysUnselected)) heir.CopySelection(from);
}

void GOVSelectionHeirs::VisitObject(GOObject& object) {
  if (!holders_.empty()) Inherit(object, *holders_.back());
}

void GOVSelectionHeirs::VisitSubPath(GOSubPath& path) {
  GOPathBase* const owner = path.GetOwner();
  if (!owner) return;
  VisitObject(owner->GetContentObject());  // a path comes behind its parts
  Inherit(path, owner->GetContentObject());
}

void GOVSelectionHeirs::BeginPage(GOPage& page) { holders_.push_back(&page); }

void GOVSelectionHeirs::BeginForm(GOForm& form) {
  VisitObject(form);
  holders_.push_back(&form);
}

void GOVSelectionHeirs::BeginContent(GOContent& content) {
  VisitObject(content);
  holders_.push_back(&content);
}
