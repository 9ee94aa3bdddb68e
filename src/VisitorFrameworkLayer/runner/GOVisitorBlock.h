#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <unordered_map>
#include <utility>
#include <vector>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVOperations.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

class GOProcessingStrategyCombined;
class GOVisitorExHandler;

// Visitors that follow each other in a list and share one walk over each page. It owns them, and hands each visit to
// them in order. Sharing changes the time and never the result: a child gets what it would get on a walk of its own,
// and a failure of one goes to its own handler. Jumps leave out children whose work can't matter for an object.
class GOVisitorBlock final : public GOVisitorBase {
 public:
  // How many visitors from `first` on can share a walk; below 2, none.
  static std::int32_t CountSharedTraversal(const GOVisitorList& list, std::int32_t first);
  static bool CanShareTraversal(const GOProcessingStrategy& a, const GOProcessingStrategy& b);

  explicit GOVisitorBlock(GOVisitorList children);  // at least one, and none that changes the document
  ~GOVisitorBlock() override;
  std::unique_ptr<GOVisitorBase> Clone() const override;
  void DisableJumps();
  const GOVisitorList& GetChildren() const { return children_; }
  // One line for each child, with its jump.
  GTable<GString> Dump() const;

  // For the strategy of the walk, which meets some objects only once. `show` goes into a soft mask.
  void InSoftMask(const std::function<void()>& show);
  // An object is used outside soft masks. If it was first met in one, the children that enter none get it now, selected
  // as it was for them then.
  void ShowIfMissed(GOResource& resource);
  void ShowIfMissed(GOClippingObject& clip);
  // A pattern or soft mask is used, which `show` visits if it is new on this page. Where it was shown in other sizes
  // only, `showAgain` brings its images to the children that go by size.
  void ShowInSize(const GAObject& object, const GMatrix& matrix, const std::function<void()>& show,
                  const std::function<void()>& showAgain);
  bool GoesBySize() const { return goesBySize_; }

  GOVFamily GetVisitorFamily() const override { return GOVFamily::kBlock; }
  GString GetName() const override { return children_[0]->GetName(); }
  bool ModifiesDocument() const override { return false; }
  void WriteSettings(GSettingsStore&, GSettingsRepository*) const override {}
  void ReadSettings(const GSettingsStore&, GSettingsRepository*) override {}
  GOProcessingStrategy& GetProcessingStrategy() override;
  GExceptionHandler& GetExceptionHandler() override;

  void BeginRun() override;
  void EndRun() override;
  void BeforePage() override;
  void AfterPage() override;
  void OnFailure() override;
  void MakeConstants() override;
  void OnLogged() override;

  GOV_OPENING_OPERATIONS(GOV_OVERRIDE_VISIT)
  GOV_CLOSING_OPERATIONS(GOV_OVERRIDE_VISIT)
  void VisitPathBase(GOPathBase&) override {}
  void VisitTextBase(GOTextBase&) override {}

 private:
  enum Jump : std::uint8_t { kNoJump, kIfSelected, kIfNotSelected };
  struct Step {
    GOVisitorBase* child;
    std::uint32_t gates;  // those that its own walk would pass
    bool missesMasks;     // others enter soft masks, and this one doesn't
    bool goesBySize;
    Jump jump = kNoJump;
    std::int32_t offset = 0;
  };
  // What was first met in a soft mask, with the steps that enter none and would have got it.
  struct Missed {
    std::vector<const Step*> steps;
    bool isShown = false;
  };
  using MissedObjects = std::unordered_map<const void*, Missed>;
  struct Shown {
    std::set<GOContextStack::ShownSize> sizes;
    bool hasImages = false;
  };

  void ComputeJumps();
  void MakeFirstConstants(const Step* step);
  void Enter(const GOContent& content);
  void Leave(const GOContent& content);
  void Enter(const GOObject&) {}
  void Leave(const GOObject&) {}
  template <class Object, class Test>
  bool AllPartsOf(Object& object, Test test) const;
  template <bool kOpens, class Object, class Visit>
  void Forward(Object& object, std::uint32_t gate, Visit visit);
  std::pair<MissedObjects&, const void*> PlaceOf(const GOObject& object) { return {missedParts_, &object}; }
  std::pair<MissedObjects&, const void*> PlaceOf(const GOResource& resource);
  template <class Object>
  void CatchUpWith(Object& object);

  GOVisitorList children_;
  std::vector<Step> steps_;
  std::unique_ptr<GOProcessingStrategyCombined> strategy_;
  std::unique_ptr<GOVisitorExHandler> handler_;
  // The gates of all contents that are open, and as they were outside each.
  std::uint32_t inside_ = 0;
  std::vector<std::uint32_t> outside_;
  bool isNew_ = true, isFirstVisit_ = false;
  bool showsSubPaths_ = false;
  bool hidesMasks_ = false;  // from some of the children, who want what may be met in one first
  bool catchesUp_ = false, failedInMask_ = false;
  MissedObjects missedResources_;
  MissedObjects missedParts_;  // clips, and what lies in patterns and glyphs: of this page
  // Of this page: the patterns and soft masks, the steps that got their images, and how many images those were.
  std::unordered_map<const void*, Shown> shown_;
  std::unordered_map<const GOObject*, std::vector<const Step*>> sizedImages_;
  std::int32_t sizedImageCount_ = 0;
  bool goesBySize_ = false, showsAgain_ = false;
  std::int32_t begun_ = 0, onPage_ = 0;  // children that wait for EndRun, and for AfterPage
};
