/*
 * Adds a clipping text beside another, or removes several, by walking the content that is their
 * parent with a collector that replaces resources. On insertion the new text joins a group that
 * already holds its neighbour; failing that, the neighbour is replaced by a new group of the two.
 * Removal registers an empty replacement for each text before the walk starts.
 */
#include "text-editing/edit/GtxClipEdits.h"

#include <algorithm>

#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

class ClipTextInserter final : public GOVCollector {
 public:
  ClipTextInserter(const GOClipText& beside, const GSharedObject<GOClipText>& text)
      : GOVCollector(GOVKinds::kClipText), beside_(beside), text_(text) {}

  void VisitTextClippingGroup(GOTextClippingGroup& group) override {
    const std::vector<GOClipRef> members = group.GetMembers();
    if (std::ranges::none_of(members, [&](const GOClipRef& member) { return member == &beside_; })) return;
    group.Append(text_);
    // Tells VisitClipText that the neighbour has its group, so that it is not wrapped in a second
    // one.
    isInGroup_ = true;
  }
  // One that clips alone gets a group; in a plain one the two would narrow each other.
  void VisitClipText(GOClipText& text) override {
    if (&text != &beside_ || isInGroup_) return;
    const auto group = GMakeShared<GOTextClippingGroup>();
    group->GOClippingObject::SetParent(text.GetParent());
    group->Append(GOClipRef(&text));
    group->Append(text_);
    GetProcessingStrategy().ReplaceResource(GOClipRef(&text), group, false);
  }

 private:
  const GOClipText& beside_;
  const GSharedObject<GOClipText>& text_;
  bool isInGroup_ = false;
};

void WalkContentOf(const GOClipText& text, GOVisitor& visitor) {
  GOContent* content = text.GetParent();
  if (!content) return;
  const GOContextChain context(content);
  content->Accept(visitor);
}

}  // namespace

void GtxInsertClipText(GOClipText& beside, const GSharedObject<GOClipText>& text) {
  ClipTextInserter inserter(beside, text);
  WalkContentOf(beside, inserter);
}

void GtxRemoveClipTexts(const std::vector<GSharedObject<GOClipText>>& texts) {
  // The parents dealt with so far. One walk looks for the whole list of texts, so texts with the
  // same parent need just one.
  std::vector<const GOContent*> walked;
  for (const GSharedObject<GOClipText>& first : texts) {
    if (std::ranges::find(walked, first->GetParent()) != walked.end()) continue;
    walked.push_back(first->GetParent());
    GOVCollector remover(GOVKinds::kClipText);
    for (const GSharedObject<GOClipText>& text : texts) {
      remover.GetProcessingStrategy().ReplaceResource(text, {}, false);
    }
    WalkContentOf(*first, remover);
  }
}
