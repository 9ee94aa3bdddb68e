// The fixes that set one parameter of how paths and texts are stroked.

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

namespace {

constexpr double kLongestDot = 0.05;  // of the line's width

// Round and square ends add half the line's width to both ends of each dash: they make dots of dashes that have hardly
// any length, and close narrow gaps.
bool KeepsDashes(const GOLineState& line, GOLineCap cap) {
  constexpr double kNarrowGap = 1.25;  // of the line's width
  const GTable<double>& lengths = line.GetDashArray();
  const bool takeTurns = lengths.GetCount() % 2 != 0;
  bool isDashed = false, keeps = true;
  for (std::int32_t i = 0; i < lengths.GetCount(); ++i) {
    const double length = lengths[i], width = line.GetLineWidth();
    isDashed |= length > 0;
    if (cap == kGOButtCap) {
      keeps &= length > kLongestDot * width || !(takeTurns || i % 2 == 0);
    } else {
      keeps &= length > kNarrowGap * width || length <= 0 || !(takeTurns || i % 2 == 1);
    }
  }
  return keeps || !isDashed;
}

bool IsDot(const GOSubPath& path, double longest) {
  const GPoint start = path.GetStartPoint();
  GPoint point;
  for (std::int32_t i = 1; i < path.GetNodeCount(); ++i) {
    path.GetSegmentData().GetPoint(i, point);
    if (std::hypot(point.x - start.x, point.y - start.y) > longest) return false;
  }
  return path.GetNodeCount() > 1 || path.IsClosed();
}

// Icons of web pages draw the dot of an "i" as a line of hardly any length, often in one path with the rest: none may
// vanish. A stray one among lines doesn't keep these from getting round ends.
bool KeepsDots(const GOText&, GOLineCap) { return true; }
bool KeepsDots(const GOPath& path, GOLineCap cap) {
  const double longest = kLongestDot * path.GetLineState()->GetLineWidth();
  const std::int32_t count = path.GetSubPathCount();
  for (std::int32_t i = 0; i < count; ++i) {
    const bool isDot = IsDot(path.GetSubPathAt(i), longest);
    if (cap == kGOButtCap && isDot) return false;
    if (cap != kGOButtCap && !isDot) return true;
  }
  return cap == kGOButtCap || count == 0;
}

}  // namespace

// Leaves lines as they are whose dots would vanish or appear, and those whose gaps would close.
class GOVChangeLineCap final : public GOVClass<GOVChangeLineCap, GOVDefaultChange> {
 public:
  GOVChangeLineCap()
      : GOVClass({.id = 1008,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = GOVKinds::kAllContents}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(kCaps[cap_]); }
  Result ChangePath(GOPath& path) override { return Change(path); }
  Result ChangeText(GOText& text) override { return Change(text); }

 private:
  void Fields(GOVFields& f) override { f.Choice("LineCap", 1, cap_, kGOButtCap, kGOSquareCap); }
  Result Change(auto& element) {
    if (!element.IsStroked() || element.GetLineCap() == cap_) return kUnchanged;
    const bool changesLength = (cap_ == kGOButtCap) != (element.GetLineCap() == kGOButtCap);
    if (changesLength && !(KeepsDots(element, cap_) && KeepsDashes(*element.GetLineState(), cap_))) return kUnchanged;
    element.SetLineCap(cap_);
    return Changed();
  }

  static inline const GText kName{410000, "Change line cap"};
  static inline const GText kDescription{410001, "Change line cap to %1"};
  static inline const GText kCaps[] = {{410002, "butt"}, {410003, "round"}, {410004, "projecting square"}};
  static inline const GText kFinding{4308137, "Changed line cap"};
  static inline const GText kReadout{308137, "Changed line cap"};

  GOLineCap cap_ = kGOButtCap;
};

// Leaves patterns, Type 3 glyphs and appearances alone.
class GOVChangeLineJoin final : public GOVClass<GOVChangeLineJoin, GOVDefaultChange> {
 public:
  GOVChangeLineJoin()
      : GOVClass({.id = 1009,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = kDefaultKinds | GOVKinds::kFormContent}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(kJoins[join_]); }
  Result ChangePath(GOPath& path) override { return Change(path); }
  Result ChangeText(GOText& text) override { return Change(text); }

 private:
  void Fields(GOVFields& f) override { f.Choice("LineJoin", 1, join_, kGOMiterJoin, kGOBevelJoin); }
  Result Change(auto& element) {
    if (!element.IsStroked() || element.GetLineJoin() == join_) return kUnchanged;
    element.SetLineJoin(join_);
    return Changed();
  }

  static inline const GText kName{410005, "Change line join"};
  static inline const GText kDescription{410006, "Change line join to %1"};
  static inline const GText kJoins[] = {{410007, "miter"}, {410008, "round"}, {410009, "bevel"}};
  static inline const GText kFinding{4308138, "Changed line join"};
  static inline const GText kReadout{308138, "Changed line join"};

  GOLineJoin join_ = kGOMiterJoin;
};

// The limit is a ratio, which no scale of a form or a page changes.
class GOVChangeMiterLimit final : public GOVClass<GOVChangeMiterLimit, GOVDefaultChange> {
 public:
  GOVChangeMiterLimit()
      : GOVClass({.id = 1011,
                  .name = kName,
                  .finding = kFinding,
                  .readout = kReadout,
                  .certify = GOVCertify::kGeometry,
                  .kinds = GOVKinds::kAllContents}) {
    Ready();
  }
  GString GetDescription() const override { return kDescription.Format(GString::GStringFromDouble(limit_, 2)); }
  Result ChangePath(GOPath& path) override { return Change(path); }
  Result ChangeText(GOText& text) override { return Change(text); }

 private:
  void Fields(GOVFields& f) override { f("MiterLimit", 1, limit_); }
  void CreateMessages() override { Constant("RequiredMiterLimit", limit_); }
  Result Change(auto& element) {
    const double limit = std::max(kLowestLimit, limit_);
    if (!element.IsStroked() || GDoubleEqual(limit, element.GetMiterLimit(), kTolerance)) return kUnchanged;
    element.SetMiterLimit(limit);
    return Changed();
  }

  static inline const GText kName{410010, "Change miter limit"};
  static inline const GText kDescription{410011, "Change miter limit to %1"};
  static inline const GText kFinding{4308139, "Changed miter limit"};
  static inline const GText kReadout{308139, "Changed miter limit"};
  static constexpr double kLowestLimit = 1, kTolerance = 0.009;

  double limit_ = 10;
};

const GOVRegistration<GOVChangeLineCap> kRegisterChangeLineCap;
const GOVRegistration<GOVChangeLineJoin> kRegisterChangeLineJoin;
const GOVRegistration<GOVChangeMiterLimit> kRegisterChangeMiterLimit;
