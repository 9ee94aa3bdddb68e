/*
 * Walks a page and its forms in drawing order and writes a flat list of items. Each painted object
 * first brings clip and marked content up to date, by writing only the differences from what
 * `currentClip_` and `contents_` hold as open; then its own item follows. A clip is written out
 * once and after that referred to by its position, which `seenClips_` keeps. ComputeSignature
 * starts the walk with the generator as visitor and throws a passing failure that was reported
 * only when the walk is over.
 */
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOUnknownObject.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/page/GOPageSignature.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "PDFObjectLayer/state/GOSeenClips.h"

namespace {

// Remembers the first failure that says nothing of the page: its file was out of reach for a moment.
class PassingFailure final : public GODefaultExHandler {
 public:
  void Report(const GException& failure) override {
    GODefaultExHandler::Report(failure);
    if (first_) return;
    const auto* const system = dynamic_cast<const PUNIXSystemException*>(&failure);
    const auto* const content = dynamic_cast<const GOContentFailure*>(&failure);
    if (system && system->IsPassing()) first_ = std::make_exception_ptr(*system);
    // An empty cause leaves `first_` unset, so a later failure can still be the one that is kept.
    if (content) first_ = content->GetPassingCause();
  }
  void Rethrow() const {
    if (first_) std::rethrow_exception(first_);
  }

 private:
  std::exception_ptr first_;
};

// Writes down the objects of one page and its forms in drawing order, each after the changes of clip and marked content
// that lead to it.
class GOVPageSignatureGenerator final : public GOVCollector {
 public:
  using enum GOSignatureCode;

  GOVPageSignatureGenerator(GOPageSignature& out, bool makeSubPaths)
      : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kPageAndFormContents)),
        out_(out),
        makeSubPaths_(makeSubPaths) {
    out_.Clear();
  }

  PassingFailure& GetExceptionHandler() override { return passing_; }

  void BeginPage(GOPage& page) override { out_.Append({kBeginPage, page.GetPageIndex()}, &page); }
  void EndPage(GOPage&) override { out_.Append({kEndPage}); }
  void BeginPageContent(GOPageContent& content) override {
    out_.Reserve(3 * std::int64_t{content.GetObjectCount()});  // a path takes two items or more
    Enter(kBeginPageContent, content);
  }
  void EndPageContent(GOPageContent&) override { Leave(kEndPageContent); }
  void BeginFormContent(GOFormContent& content) override { Enter(kBeginFormContent, content); }
  void EndFormContent(GOFormContent&) override { Leave(kEndFormContent); }

  void BeginForm(GOForm& form) override { RecordElement({kBeginForm}, form); }
  void EndForm(GOForm&) override { out_.Append({kEndForm}); }
  void VisitXObject(GOXObject& object) override { RecordElement({kXObject}, object); }
  void VisitPSXObject(GOPSXObject& object) override { RecordElement({kPSXObject}, object); }
  void VisitImage(GOImage& image) override { RecordElement({kImage}, image); }
  void VisitInlineImage(GOInlineImage& image) override { RecordElement({kInlineImage}, image); }
  void VisitShading(GOShading& shading) override { RecordElement({kShading}, shading); }
  void VisitText(GOText& text) override { RecordElement({kText, text.GetGlyphCount()}, text); }
  void VisitInlinePS(GOInlinePS& object) override { RecordObject({kInlinePS}, object); }
  void VisitUnknownObject(GOUnknownObject& object) override { RecordObject({kUnknownObject}, object); }

  void VisitMark(GOMark& mark) override {
    if (mark.GetKind() == GOMark::kEmptySequence) return RecordObject({kEmptySequence}, mark);
    RecordObject({kBeginSequence}, mark);
    out_.Append({kBeginSequenceBody});
    // The mark has nothing inside and is closed at once. The sequences noted in `contents_` are
    // not touched, as this one was not entered there.
    CloseSequences(1);
  }

  // Sub-paths come before their owner.
  void VisitPath(GOPath& path) override {
    // The clip is noted even for a path without sub-paths, which leaves no item of its own.
    SyncClipping(path);
    if (path.GetSubPathCount() == 0) return;
    SyncMarkLevel(path);
    RecordSubPaths(kSubPath, path);
    out_.Append({kPath, path.GetSubPathCount()}, &path);
  }

  void VisitClipPath(GOClipPath& path) override {
    if (path.GetSubPathCount() > 0) SyncMarkLevel(path);
    // A clip seen before gets just a reference, and sub-paths written ahead of that would have no
    // owner.
    if (!seenClips_.contains(&path)) RecordSubPaths(kClipSubPath, path);
    RecordClippingObject({kClipPath, path.GetSubPathCount()}, path);
  }
  void VisitClipText(GOClipText& text) override {
    SyncMarkLevel(text);
    RecordClippingObject({kClipText, text.GetGlyphCount()}, text);
  }
  void VisitClippingGroup(GOClippingGroup& group) override { OpenGroup(kBeginClippingGroup, group); }
  void EndClippingGroup(GOClippingGroup& group) override { CloseGroup(kEndClippingGroup, group); }
  void VisitTextClippingGroup(GOTextClippingGroup& group) override { OpenGroup(kBeginTextClippingGroup, group); }
  void EndTextClippingGroup(GOTextClippingGroup& group) override { CloseGroup(kEndTextClippingGroup, group); }

 private:
  using Item = GOPageSignature::Item;
  // What is recorded as open in one content.
  struct OpenContent {
    // Contents nest, so each starts with nothing open, and the outer one finds its own entry
    // unchanged when the inner one ends.
    GSharedObject<GOMarkedContentState> sequences = GOMarkedContentState::GetEmpty();
    std::int32_t markLevel = 0;
  };

  void Enter(GOSignatureCode code, GOContent& content) {
    contents_.emplace_back();
    out_.Append({code}, &content);
  }
  void Leave(GOSignatureCode code) {
    // Levels go down before the sequences close, since SyncMarkLevel raised them inside these.
    // Both steps need the entry that is popped below.
    for (std::int32_t level = 0; level < contents_.back().markLevel; ++level) out_.Append({kMarkLevelDown});
    CloseSequences(contents_.back().sequences->GetSequence().GetCount());
    contents_.pop_back();
    out_.Append({code});
  }

  void RecordObject(const Item& item, GOContentObject& object) {
    SyncMarkLevel(object);
    out_.Append(item, &object);
  }
  void RecordSubPaths(GOSignatureCode code, GOPathBase& path) {
    const bool hasObjects = makeSubPaths_ || path.IsSplit();
    for (std::int32_t i = 0, count = path.GetSubPathCount(); i < count; ++i) {
      // The number of items is the same with or without the objects, so positions do not depend on
      // `makeSubPaths_`.
      out_.Append({code}, hasObjects ? &path.GetSubPathAt(i) : nullptr);
    }
  }
  void RecordElement(const Item& item, GOElement& element) {
    // The clip has to come first: writing it can change the mark level and the sequences, and
    // those of the element must be in force for its item.
    SyncClipping(element);
    RecordObject(item, element);
  }

  // Marked content.

  void SyncMarkLevel(const GOContentObject& object) {
    const std::int32_t level = object.GetMarkIndex(), before = std::exchange(contents_.back().markLevel, level);
    if (level < before) out_.Append({kMarkLevelDown});
    SyncMarkedContent(object);
    if (level > before) out_.Append({kMarkLevelUp});
  }

  void SyncMarkedContent(const GOContentObject& object) {
    GSharedObject<GOMarkedContentState>& open = contents_.back().sequences;
    if (open == object.GetMarkedContentState()) return;
    const GOMarkedContentSequence &old = open->GetSequence(), &wanted = object.GetMarkedContent();
    std::int32_t common = 0;
    while (common < old.GetCount() && common < wanted.GetCount() &&
           (old[common] == wanted[common] || GOMarkedContentProperty::IsEqual(*old[common], *wanted[common]))) {
      ++common;
    }
    // Going from A, B, C to A, D, one sequence is common, so two are closed and one is opened.
    CloseSequences(old.GetCount() - common);
    for (; common < wanted.GetCount(); ++common) {
      out_.Append({kBeginSequence});
      out_.Append({kBeginSequenceBody});
    }
    // `old` refers to the state that `open` holds, so the new state can be put in only when
    // counting and closing are done.
    open = object.GetMarkedContentState();
  }

  void CloseSequences(std::int32_t count) {
    for (; count > 0; --count) {
      out_.Append({kEndSequenceBody});
      out_.Append({kEndSequence});
    }
  }

  // Clips.

  void SyncClipping(const GOElement& element) {
    GOClippingObject* clip = element.GetClipping().Get();
    // Compared by address: elements in a row with the same clip object write nothing, while an
    // equal clip in another object counts as a change.
    if (std::exchange(currentClip_, clip) == clip) return;
    if (!clip) return out_.Append({kNoClipping});
    if (ReferToEarlier(*clip)) return;
    const GOSeenClips::Scope scope(seenChains_, *this);
    clip->Accept(*this);
  }

  // A group stands in the marked content of its first member.
  void SyncMarkLevelOfClip(const GOClippingObject& clip) {
    if (!clip.IsKind(GOObjectKind::kClippingGroup)) return SyncMarkLevel(clip);
    const auto& group = static_cast<const GOClippingGroup&>(clip);
    if (group.GetCount() > 0) SyncMarkLevelOfClip(*group.GetAt(0));
  }

  bool ReferToEarlier(const GOClippingObject& clip) {
    const auto seen = seenClips_.find(&clip);
    if (seen == seenClips_.end()) return false;
    // The changes of marked content go before the reference, which has to stand where the clip
    // itself would.
    SyncMarkLevelOfClip(clip);
    out_.Append({kEarlierClipping, seen->second});
    return true;
  }

  // False when it was recorded before.
  bool RecordClippingObject(const Item& item, GOClippingObject& clip) {
    if (ReferToEarlier(clip)) return false;
    if (clip.IsKind(GOObjectKind::kClippingGroup)) SyncMarkLevelOfClip(clip);
    // For a clip path this is the first sub-path, so that a reader who starts there gets the whole
    // clip. With sub-paths at 10 and 11 the count is 12 by now, and 12 - 2 = 10 is kept. The line
    // above may write items, so the count is taken after it.
    seenClips_[&clip] = out_.GetCount() - (item.code == kClipPath ? item.value : 0);
    out_.Append(item, &clip);
    return true;
  }

  void OpenGroup(GOSignatureCode code, GOClippingGroup& group) {
    // A group that was only referred to is not pushed, so CloseGroup writes an end just for those
    // whose beginning was written.
    if (RecordClippingObject({code, group.GetCount()}, group)) openGroups_.push_back(&group);
  }
  void CloseGroup(GOSignatureCode code, const GOClippingGroup& group) {
    if (openGroups_.empty() || openGroups_.back() != &group) return;
    openGroups_.pop_back();
    out_.Append({code});
  }

  PassingFailure passing_;
  GOPageSignature& out_;
  bool makeSubPaths_;
  std::vector<OpenContent> contents_;
  // Runs on across contents, unlike the mark level: a form that begins with the clip already in
  // force writes nothing for it.
  const GOClippingObject* currentClip_ = nullptr;
  // The keys are bare addresses and keep no clip alive, so the clips must outlast the generator.
  std::unordered_map<const GOContentObject*, std::int32_t> seenClips_;  // with the position that stands for each
  GOSeenClips seenChains_;
  std::vector<const GOClippingGroup*> openGroups_;
};

}  // namespace

// A passing failure comes last, when the signature has all else.
void GOPage::ComputeSignature(GOPageSignature& out, bool makeSubPaths) {
  const GOContextGuard document = GOContextGuard::GOContextGuardDocument(GetDocument());
  const GOContextGuard page = GOContextGuard::GOContextGuardPage(this);
  // Clears `out` at once, so what it held before is gone even if the walk fails.
  GOVPageSignatureGenerator generator(out, makeSubPaths);
  const GProgressScope progress(0);
  Accept(generator);
  // The handler has only remembered the failure so far. Without this call the caller would take a
  // signature made while a file was out of reach for a final one.
  generator.GetExceptionHandler().Rethrow();
}
