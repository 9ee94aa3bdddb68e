#pragma once

#include "PDFObjectActions/support/marks/GOMarkLines.h"

// Finds sets of registration marks: crosses outside the trim box that agree in size, paint and place. Each derived
// class knows one style of them.
class GORegistrationMarksSupport {
 public:
  virtual ~GORegistrationMarksSupport() = default;

  // Appends the boxes of all marks of all sets.
  virtual void FindMarks(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors,
                         const GRect& trimBox, const GRect& mediaBox, std::vector<GRect>& marks) const = 0;

 protected:
  struct Mark {
    const GOMarkLine *lying, *upright;

    double GetX() const { return upright->at; }
    double GetY() const { return lying->at; }
    GRect GetBox() const { return {lying->from, upright->from, lying->to, upright->to}; }
  };

  // In each area the crosses whose left end lies in it, from lines both ends of which lie in some area.
  static std::vector<std::vector<Mark>> FindCrosses(const GOMarkLines& lines, const std::vector<GRect>& areas,
                                                    bool centred);
  // Whether the marks are painted alike: the lying line of each as the upright one of the other.
  static bool HaveMatchingPaint(const Mark& a, const Mark& b, bool stroked);
};

// Four marks in the middles of the sides.
class GOCenterRegistrationMarksSupport : public GORegistrationMarksSupport {
 public:
  void FindMarks(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors, const GRect& trimBox,
                 const GRect& mediaBox, std::vector<GRect>& marks) const override;

 protected:
  struct Style {
    double reach;      // of the areas, to both sides of the middle
    double maxLength;  // of a line
    double tolerance;
    bool centred, stroked;
  };
  static void FindSets(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors,
                       const GRect& trimBox, const GRect& mediaBox, const Style& style, std::vector<GRect>& marks);
};

// The Japanese ones there, which need not cross in their middles, and may be drawn as bars.
class GOTomboRegistrationMarksSupport final : public GOCenterRegistrationMarksSupport {
 public:
  void FindMarks(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors, const GRect& trimBox,
                 const GRect& mediaBox, std::vector<GRect>& marks) const override;
};

// Eight marks near the corners, as illustration programs draw them.
class GOIllustratorRegistrationMarksSupport final : public GORegistrationMarksSupport {
 public:
  void FindMarks(const GTable<GOCollectedPath>& paths, const GOMarkDetectionSettings& colors, const GRect& trimBox,
                 const GRect& mediaBox, std::vector<GRect>& marks) const override;
};
