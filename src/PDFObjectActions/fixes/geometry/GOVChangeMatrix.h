#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/GOVMapClips.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOPatternResource;

// Moves, scales, turns or shears what is selected, by a matrix that is given for the page: elements with their patterns
// and soft masks, clips, single sub-paths, annotations. A selected form moves as a whole, and nothing inside it moves
// again; nor does anything inside patterns, glyphs and soft masks. Forms open for what moves out of them, and clips go
// along that would hide more of it than before. What would leave the soft mask of its group stays, and is a failure.
// Other fixes keep one, call SetMatrix and let objects accept it (GOVNested). It moves a shared clip once: call
// GetProcessingStrategy().ClearProcessed() for each page that does not accept it itself.
class GOVChangeMatrix final : public GOVClass<GOVChangeMatrix, GOVDefaultChange> {
 public:
  // Only the name depends on it.
  enum Purpose : std::int32_t { kTransform = 1002, kMove = 1065, kScale = 1066, kRotate = 1068, kShear = 1069 };

  // The matrix is one of the page's user space, or of the page as displayed.
  explicit GOVChangeMatrix(const GMatrix& matrix = {}, bool inDisplaySpace = false, Purpose purpose = kTransform);
  void SetMatrix(const GMatrix& matrix, bool inDisplaySpace = false, Purpose purpose = kTransform);
  const GMatrix& GetMatrix() const { return matrix_; }
  // Off, for a visitor that walks the contents of forms itself.
  void SetEntersForms(bool enter);
  // Off, for one that moves the clips of its elements itself.
  void SetTakesClips(bool take) { takesClips_ = take; }
  // On, for one by which cropped pictures take their frame along instead of moving within it.
  void SetTakesFrames(bool take) { takesFrames_ = take; }
  // What lies in a form that has moved may move by itself, too.
  void ForgetMovedForms() { work_->movedForms.clear(); }

  // Whether the objects of the current content stay, since the soft mask of their group would hide some of it
  // elsewhere. Fixes that keep one file that failure themselves.
  bool IsHeldByMask();
  static inline const GText kHeldByMask{
      4311450, "An object was not moved, because the soft mask of its group would hide it elsewhere"};

  // By a matrix of the page's user space, with its points and the way its appearances lie.
  static void TransformAnnotation(GOAnnotation& annotation, const GMatrix& matrix);

  GString GetDescription() const override;
  void ExpandInto(GOVisitorList& list) const override;
  void BeginForm(GOForm& form) override;
  void VisitImage(GOImage& image) override;
  void AfterPage() override;

  Result ChangeElement(GOElement& element) override;
  Result ChangeClipPath(GOClipPath& path) override;
  Result ChangeClipText(GOClipText& text) override;
  Result ChangeSubPath(GOSubPath& path) override;
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  struct PatternCopy {
    GOColorSpaceRef original, copy;
    std::uint32_t page = 0;  // creation number of that whose selection the copy has
  };
  // What the clips that stay let through: after so many members of the last group.
  struct Windows {
    GSharedObject<const GOClippingGroup> group;
    std::vector<GRect> afterMembers;
  };
  struct Work {
    std::unordered_set<std::uint32_t> movedForms;  // creation numbers
    GOVFormLimits limits;
    GOVSharedClipCopies takenClips;  // unselected ones that went along with their elements
    Windows windows;
    std::map<std::pair<std::uint32_t, std::array<double, 6>>, PatternCopy> patterns;  // by that of the original
  };

  void Fields(GOVFields& f) override;
  void FieldsChanged() override;

  bool IsInMovedForm() const;
  bool MayMove() const;
  GMatrix GetEffectiveMatrix() const;
  bool StaysBehind(const GOClippingObject& clip) const;
  GRect GetStayingWindow(const GOClipRef& clip);
  // Whether the clips that stay let through all of the box that lies on the page.
  bool IsWhole(const GOClipRef& clip, const GRect& whole);
  bool ShowsWholePage(const GOClipRef& clip);
  void TakeClip(GOElement& element, const GMatrix& effective);
  GOColorSpaceRef MovePattern(GOPatternResource& pattern, const GMatrix& effective);
  GOColorSpaceRef CopyPattern(GOPatternResource& pattern, const GMatrix& moved, const GMatrix& effective);
  void TransformOPI(GOXObject& object) const;

  GMatrix matrix_;
  bool inDisplaySpace_;
  bool takesClips_ = true, takesFrames_ = false;
  Purpose purpose_;
  GOVWork<Work> work_;
};
