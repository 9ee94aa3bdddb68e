/*
 * Clones prepared objects twice: first with a strategy kept for the whole run, which merges
 * resources into the current document, then with one that renews the clips for each set. BeginSet
 * has to come before the first Copy, which uses the clip strategy without asking whether there is
 * one. Insert then hands the copy over to a content.
 */
#include "PDFObjectActions/support/GOVInsertCopies.h"

#include <unordered_map>

#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

// Copies share all but their clips with the originals, and those with each other.
class CopyClips final : public GOCloneStrategy {
 public:
  GSharedObject<GOResource> CloneResource(const GSharedObject<GOResource>& resource) override { return resource; }
  // The first copy of a clip is given out again for later objects, so objects that shared a clip
  // still share one.
  GOClipRef CloneObject(const GOClipRef& clip) override {
    if (!clip) return {};
    if (const auto found = clips_.find(clip); found != clips_.end()) return found->second;
    // The right side is evaluated before the map makes its entry, so clips that are cloned on the
    // way can enter themselves first.
    return clips_[clip] = GOCloneShared(*clip, *this);
  }

 private:
  std::unordered_map<GOClipRef, GOClipRef> clips_;
};

}  // namespace

// These stand here because the header only declares the strategy classes, and deleting them needs
// their full types.
GOVInsertCopies::GOVInsertCopies() = default;
GOVInsertCopies& GOVInsertCopies::operator=(GOVInsertCopies&&) noexcept = default;
GOVInsertCopies::~GOVInsertCopies() = default;

void GOVInsertCopies::BeginSet() {
  groups_ = GOGroupMap();
  clips_ = std::make_unique<CopyClips>();
}

std::unique_ptr<GOContentObject> GOVInsertCopies::Copy(const GOContentObject& original) {
  // Made at the first copy, since it needs the document that is current during the run.
  if (!strategy_)
    strategy_ = std::make_unique<GOCloneStrategyMergeRes>(GOContextStack::GetCurrentDocument()->GetGADocRefConst());
  std::unique_ptr<GOContentObject> copy = original.Clone(*strategy_)->Clone(*clips_);
  GORenewGroupIDs(*copy, groups_);
  GOKeepOnlyGroupMarks(*copy);
  GOVSetLastAdded marker(true);  // with all that is in a form
  copy->Accept(marker);
  copy->SetFlags(kGOVLastAdded);
  return copy;
}

GOContentObject& GOVInsertCopies::Insert(GOContent& content, std::unique_ptr<GOContentObject> copy, Position position) {
  // Each copy for the back goes before the earlier ones: A and then B end up as B, A.
  return position == kBack ? content.InsertObject(0, std::move(copy)) : content.AppendObject(std::move(copy));
}
