#pragma once

#include <cstdint>
#include <vector>

#include "PDFObjectLayer/elements/GOPathBase.h"

// The path under construction in a content stream. Its storage serves all paths of the content; each finished one gets
// a block of the exact size.
class GOPathBuilder {
 public:
  // Which sub-paths a block does without.
  enum Cleanup {
    kKeepAll,
    kDropTrailingMoves,  // but never the first sub-path
    kDropDegenerate,     // those that stay on one point, or have none to start from
  };

  void MoveTo(const GPoint& point);
  void Rectangle(const GPoint& origin, const GPoint& size);
  // After a closed sub-path these begin a new one at its start.
  void LineTo(const GPoint& end);
  void CurveTo(const GPoint& control1, const GPoint& control2, const GPoint& end);
  void CurveToV(const GPoint& control2, const GPoint& end);
  void CurveToY(const GPoint& control1, const GPoint& end);
  // Does nothing without an open sub-path.
  void Close();

  bool IsEmpty() const { return subPaths_.empty(); }
  GOSubPathBlock CreateBlock(Cleanup cleanup) const;
  void Clear();

 private:
  struct SubPath {
    std::int32_t offset;
    bool loneMove;
    bool degenerate;
  };

  void BeginSubPath(const GPoint& start, bool loneMove, bool degenerate);
  void BeginSegment(std::initializer_list<GPoint> points);

  GPathData segments_;
  std::vector<SubPath> subPaths_;
  GPoint start_;  // of the last sub-path
  bool hasStart_ = false;
  bool closed_ = false;  // outlasts the painting of the path
};
