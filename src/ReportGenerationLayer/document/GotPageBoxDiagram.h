#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

// The boxes of a page, with its rotation and scaling factor. Reports group pages by it.
class GotPageBoxSet {
 public:
  enum Box : std::int32_t { kArtBox, kBleedBox, kCropBox, kMediaBox, kTrimBox };
  static constexpr Box kBoxes[] = {kArtBox, kBleedBox, kCropBox, kMediaBox, kTrimBox};
  template <class T>
  using ForEachBox = std::array<T, std::size(kBoxes)>;

  void SetBox(Box box, const GRect& rect) { boxes_[box] = rect; }
  bool HasBox(Box box) const { return boxes_[box].has_value(); }
  GRect GetBox(Box box) const { return boxes_[box].value_or(GRect()); }
  void SetRotation(std::int32_t degrees) { rotation_ = degrees; }
  std::int32_t GetRotation() const { return rotation_; }
  void SetScaling(double factor) { scaling_ = factor; }
  double GetScaling() const { return scaling_; }

  // Cut to the media box. One that is missing, or shows nothing of the page, gives way to the next larger, as in
  // viewers.
  GRect GetEffectiveBox(Box box) const;
  // As it is defined; or the effective one, turned and scaled as the page is shown.
  std::optional<GRect> GetDiagramBox(Box box, bool transformed) const;

  // Boxes count as equal within the tolerance.
  bool IsEqual(const GotPageBoxSet& other) const;
  bool operator==(const GotPageBoxSet& other) const { return IsEqual(other); }
  std::uint32_t Hash() const;

 private:
  ForEachBox<std::optional<GRect>> boxes_;
  std::int32_t rotation_ = 0;
  double scaling_ = 1;
};

// Where everything stands in a drawing of those boxes. It is not to scale: edges lie at fixed steps, so that boxes that
// are a few points apart can be told apart.
class GotPageBoxDiagram {
 public:
  using Box = GotPageBoxSet::Box;
  enum Axis : std::int32_t { kX, kY };
  struct Edge {
    double coordinate;  // on the page
    double offset;      // in the drawing
    bool isHigh;        // the right or upper one
    Box box;
  };
  using Edges = std::vector<Edge>;
  struct Letter {
    Box box;
    GPoint at;
    GString text;
  };
  struct ExtensionLine {
    GPoint start, end;
  };
  struct Distance {
    GString text;
    GPoint at;
    double degrees;
  };
  struct Dimensions {
    std::vector<ExtensionLine> lines;
    std::vector<Distance> distances;
  };

  GotPageBoxDiagram(const GotPageBoxSet& boxes, bool transformed);

  const Edges& GetEdges(Axis axis) const { return edges_[axis]; }
  // In the drawing; none for a box that is not shown.
  const std::optional<GRect>& GetOutline(Box box) const { return outlines_[box]; }
  GRect GetBounds() const;

  // One for each edge. Those of edges that coincide stand in a row along them.
  std::vector<Letter> PlaceLetters(Axis axis, double size) const;
  // Below the drawing, or to its right: the distances between neighbouring edges, in the user's unit.
  Dimensions PlaceDimensions(Axis axis, double size, bool withUnit) const;

 private:
  GPoint LabelPoint(const Edge& edge, Axis axis) const;

  std::array<Edges, 2> edges_;
  GotPageBoxSet::ForEachBox<std::optional<GRect>> outlines_;
};
