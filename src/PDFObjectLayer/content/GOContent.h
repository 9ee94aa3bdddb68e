#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <vector>

#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/content/GOContentSyntaxIssue.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/state/GOStateRef.h"

class GException;
class GOColor;
class GOColorState;
class GOContainer;
class GOGraphicsState;

// A content stream as the list of its objects in drawing order, which it owns. Visitors may change the list that they
// are walking: an object inserted ahead of the walk is visited, one inserted behind it is not, and a deleted one lives
// until the last walk has ended. A change next to the one before takes constant time. The owner writes a content back
// when it is modified and complete. The kinds of contents are in GOContents.h.
class GOContent : public GOObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kContent);
  using Objects = std::vector<std::unique_ptr<GOContentObject>>;

  GOContent(const GOContent&) = delete;
  GOContent& operator=(const GOContent&) = delete;
  ~GOContent() override;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // With clones of the objects and without an owner; modified unless it is empty.
  virtual std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const = 0;

  // Null for a clone.
  GOContainer* GetOwner() const { return owner_; }
  // For an owner that hands its content on.
  void SetContainer(GOContainer* owner) { owner_ = owner; }
  // The owner's, or the default one.
  GOGraphicsState GetInitialGraphicsState() const;
  // Whether an object of that colour takes it from whoever draws the content: no operator in the stream sets it, and
  // none may, since the stream's own Default spaces did not hold where it was chosen. A page sets all its colours.
  bool InheritsFill(const GOColor& color) const;
  bool InheritsStroke(const GOColor& color) const;
  // Those of the state in which it starts; without a space where the stream sets even them.
  const GOStateRef<GOColorState>& GetInheritedColors() const { return inheritedColors_; }
  void SetInheritedColors(const GOStateRef<GOColorState>& colors) { inheritedColors_ = colors; }

  std::int32_t GetObjectCount() const { return static_cast<std::int32_t>(slots_.size()) - gapSize_; }
  GOContentObject& GetObjectAt(std::int32_t index) const { return *slots_[ToSlot(index)]; }
  // -1 when it is not in this list.
  std::int32_t IndexOfObject(const GOContentObject& object) const;
  // Where the innermost walk stands; -1 and null without one, and when that object was taken out.
  std::int32_t GetCurrentIndex() const;
  GOContentObject* GetCurrentObject() const;
  bool IsBeingWalked() const { return walks_ != nullptr; }

  virtual GOContentObject& AppendObject(std::unique_ptr<GOContentObject> object);
  GOContentObject& InsertObject(std::int32_t index, std::unique_ptr<GOContentObject> object);
  // Null, and the object is dropped, when the reference is not in this list.
  GOContentObject* InsertObjectNextTo(const GOContentObject& reference, std::unique_ptr<GOContentObject> object,
                                      bool before);
  // For an object that goes elsewhere: the caller keeps it alive while it is being visited. Null when it is not here.
  [[nodiscard]] std::unique_ptr<GOContentObject> RemoveObject(GOContentObject& object);
  [[nodiscard]] std::unique_ptr<GOContentObject> RemoveObjectAtIndex(std::int32_t index);
  void DeleteObject(GOContentObject& object);  // does nothing when it is not in this list
  void DeleteObjectAtIndex(std::int32_t index);
  // Deletes the old object; false when it is not here. The new ones take its selection, and a walk on it skips them.
  bool ReplaceObject(GOContentObject& old, std::unique_ptr<GOContentObject> replacement);
  bool ReplaceObject(GOContentObject& old, Objects replacements);

  // Since it was read or last written.
  bool IsModified() const { return modified_; }
  virtual void SetModified();  // does nothing while tracking is off
  // Once it is written, which leaves out the faults that no object holds.
  void ClearModified() {
    if (!std::exchange(modified_, false)) return;
    syntaxIssues_ &= ~(Bit(GOContentSyntaxIssue::kNestingTooDeep) | Bit(GOContentSyntaxIssue::kUnknownOperator) |
                       Bit(GOContentSyntaxIssue::kPropertiesMissing));
  }
  bool IsTrackingModified() const { return tracking_; }
  void EnableModifiedTracking() { tracking_ = true; }
  void DisableModifiedTracking() { tracking_ = false; }
  // What happens to the content while this lives is no modification: parsing, for one.
  class UntrackedScope : GNonCopyable {
   public:
    explicit UntrackedScope(GOContent& content) : content_(content), before_(std::exchange(content.tracking_, false)) {}
    ~UntrackedScope() { content_.tracking_ = before_; }

   private:
    GOContent& content_;
    bool before_;
  };

  // False during the parse, and for good when that failed: such a content is never written.
  bool IsComplete() const { return complete_; }
  void SetComplete(bool complete) { complete_ = complete; }
  // Throws the GOContentFailure that ended the parse: one and the same for all who ask.
  void RequireWhole() const {
    if (failure_) std::rethrow_exception(failure_);
  }
  void SetFailure(const GException& cause);
  // The way in for who walks what holds the content. Of a damaged one the visitor hears the failure, and then sees what
  // was read; who changes contents sees nothing of it.
  void Show(GOVisitor& visitor);
  void AddSyntaxIssue(GOContentSyntaxIssue issue) { syntaxIssues_ |= Bit(issue); }
  bool HasSyntaxIssue(GOContentSyntaxIssue issue) const { return (syntaxIssues_ & Bit(issue)) != 0; }
  GTable<GOContentSyntaxIssue> GetSyntaxIssues() const;  // each once, in the order of their numbers

 protected:
  explicit GOContent(GOContainer* owner);
  GOContent(const GOContent& source, GOCloneStrategy& strategy);

  // The body of every Accept: under the content's context guard, `begin`, the objects in the strategy's order, `end`.
  // With `abortPoints` the user can cancel now and then.
  template <class B, class E>
  void Walk(GOVisitor& visitor, B begin, E end, bool abortPoints = false) {
    Walker walker(*this);
    visitor.Guard(begin);
    walker.VisitObjects(visitor, abortPoints);
    visitor.Guard(end);
  }

 private:
  friend class GOContentObject;

  // One walk, from before its begin until after its end.
  class Walker : GNonCopyable {
   public:
    explicit Walker(GOContent& content);
    ~Walker();
    void VisitObjects(GOVisitor& visitor, bool abortPoints);

   private:
    friend class GOContent;
    struct Context;

    GOContent& content_;
    std::unique_ptr<Context> context_;
    Walker* outer_;
    bool backwards_ = false;
    std::int32_t ahead_ = 0;  // the objects to come begin here, or end here when it goes backwards
    bool onObject_ = false;
  };

  static constexpr std::uint16_t Bit(GOContentSyntaxIssue issue) { return 1 << static_cast<std::int32_t>(issue); }
  std::size_t ToSlot(std::int32_t index) const { return index < gap_ ? index : index + gapSize_; }
  void MoveGap(std::int32_t index);
  void Discard(std::unique_ptr<GOContentObject> object);

  GOContentLink link_;
  GOContainer* owner_;
  GOStateRef<GOColorState> inheritedColors_;
  // The list has a gap of empty slots where it was last changed.
  Objects slots_;
  std::int32_t gap_ = 0;
  std::int32_t gapSize_ = 0;
  Objects removed_;
  Walker* walks_ = nullptr;  // the innermost first
  std::uint16_t syntaxIssues_ = 0;
  bool modified_ = false;
  bool tracking_ = true;
  bool complete_ = true;
  std::exception_ptr failure_;
};
