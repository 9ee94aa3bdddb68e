#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOPath;

// Closes what is open of the selected paths.
class GOVChangeClosePath final : public GOVClass<GOVChangeClosePath, GOVDefaultChange> {
 public:
  GOVChangeClosePath();
  Result ChangeSubPath(GOSubPath& path) override;

 private:
  static inline const GText kName{472570, "Close path"};
  static inline const GText kFinding{4309514, "Closed path"};
};

// Takes the closing line away, also from rectangles.
class GOVChangeOpenPath final : public GOVClass<GOVChangeOpenPath, GOVDefaultChange> {
 public:
  GOVChangeOpenPath();
  Result ChangeSubPath(GOSubPath& path) override;

 private:
  static inline const GText kName{472566, "Open path"};
  static inline const GText kFinding{4309516, "Opened path"};
};

// Moves the selected sub-paths of each content into the first path that has one, and so makes one object of many. Paths
// that would look different there, or vanish under a clip or what lies between, stay and take in the next ones.
class GOVChangeCombinePaths final : public GOVClass<GOVChangeCombinePaths, GOVDefaultChange> {
 public:
  GOVChangeCombinePaths();
  void AfterPage() override { targets_.Reset(); }
  Result ChangeSubPath(GOSubPath& path) override;

 private:
  static inline const GText kName{410370, "Combine subpaths"};
  static inline const GText kFinding{4309568, "Subpaths have been combined"};

  struct Target {
    GOPath* path = nullptr;
    const GOPath* joining = nullptr;  // the last one whose sub-paths may come
    std::vector<GRect> above;         // what lies above the target, on the displayed page
    std::vector<GRect> taken;         // the target itself and what it took in, there
    int turn = 0;                     // the direction in which all of these are drawn, if it is one
    std::int32_t passed = 0;          // the objects of the content that were looked at for it
  };
  static bool CanJoin(Target& target, const GOPath& path, const GOContent& content);

  GOVWork<std::unordered_map<std::uint32_t, Target>> targets_;  // by the creation number of the content
};

// Makes a path of its own of each sub-path. Those that would look different apart, as a letter and its hole, stay
// together. It says so where a page has too many details to tell.
class GOVChangeSplitPath final : public GOVClass<GOVChangeSplitPath, GOVDefaultChange> {
 public:
  GOVChangeSplitPath();
  void AfterPage() override { work_.Reset(); }
  Result ChangePath(GOPath& path) override;

 private:
  static inline const GText kName{410365, "Split in subpaths"};
  static inline const GText kFinding{4309105, "Split path in subpaths"};
  static inline const GText kReadout{309105, "Split path in subpaths"};
  static inline const GText kTooDetailed{
      4311470, "A path was not split in subpaths, because the page's paths hold too many details"};

  struct Work {
    std::int64_t left = 100'000'000;  // a second or so for each page
  };
  GOVWork<Work> work_;
};
