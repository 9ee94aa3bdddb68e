/*
 * Checks paths on PDF pages: how their boxes and hits follow fill, stroke, dash and matrix, and
 * how subpaths and their nodes are edited, copied and removed. Cases are small content streams;
 * PathOf loads one and hands out the first object of the page, which is then measured, probed or
 * changed. Strokes are judged against Ghostscript's boxes and Poppler's pixels, the rest against
 * numbers worked out by hand. Several tests also require that merely asking a path something
 * leaves the content unmodified.
 */
#include "PDFObjectLayer/elements/GOPath.h"

#include <cmath>
#include <sstream>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"
#include "PDFObjectLayer/elements/GOSubPathEditable.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "tests/PDFObjectLayer/SegmentText.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOPathTest : public ContentTest {
 protected:
  GOPath& PathOf(const std::string& content) {
    Load(content);
    return ObjectAt<GOPath>(0);
  }
  std::string BoxOf(const std::string& content) {
    const GRect box = PathOf(content).GetBoundingBox(kGOContentSpace);
    // Adding 0 turns a negative zero into a plain one, so that a box starting at the origin is
    // written "0" and not "-0".
    return NumbersText(
        std::array{std::round(box.x0) + 0, std::round(box.y0) + 0, std::round(box.x1), std::round(box.y1)});
  }
};

TEST_F(GOPathTest, StrokedBoxesAreThoseOfGhostscript) {
  const std::string shapes[] = {
      "8 w 50 50 m 100 140 l 120 60 l S",
      "8 w 2 M 50 50 m 100 140 l 120 60 l s",
      "9 w 2 J 2 j 50 50 m 100 140 l 150 70 l S",
      "6 w [20 35] 25 d 40 40 m 150 90 l 90 150 l S",
      "6 w 2 J [7] 3 d .8 .6 -.6 .8 100 20 cm 10 10 70 50 re S",
      "2 0 1 1 0 0 cm 5 w 20 20 m 50 30 l 20 60 l 30 40 m 10 45 l S",
      "100 0 0 100 0 0 cm .001 w .2 .2 m .2 1.5 1.5 1.5 1.5 .2 c S",
      "4 w 100 100 m 108 160 92 160 100 100 c h S",
      "20 w 2 J 30 100 m 60 100 100 100 100 60 c 100 20 130 20 130 30 c S",
      "10.153 w 10 M [25.125] 19.404 d 99.004 44.533 m 59.654 59.991 l 38.028 35.134 l 47.333 24.320 l h S",
      "10 w 10 M [40 9] 0 d 50 50 m 150 60 l 100 120 l h S",
  };
  std::vector<TestPage> pages;
  // Each shape gets a page of its own, so one run of Ghostscript answers for the whole list, one
  // line per page in the order of the shapes.
  for (const std::string& shape : shapes) pages.push_back({shape});
  LoadPages(pages);
  // The bbox device reports on the error stream, hence 2>&1. Of its two lines per page, grep keeps
  // the one with fractions.
  std::istringstream told(
      Run("gs -q -dBATCH -dNOPAUSE -sDEVICE=bbox " + Save(*document_).GetNative() + " 2>&1 | grep HiRes"));
  // The pages are loaded anew after the save, so the boxes below come from fresh objects and not
  // from those of the saved document.
  LoadPages(pages);
  for (int page = 0; page < std::ssize(shapes); ++page) {
    std::string word;
    GRect truth;
    // The first word is the label of the line; the four numbers follow it. Too few lines stop the
    // test here instead of comparing with an unset box.
    ASSERT_TRUE(told >> word >> truth.x0 >> truth.y0 >> truth.x1 >> truth.y1);
    const GRect box = ObjectAt<GOPath>(0, page).GetBoundingBox(kGOContentSpace);
    // Shapes with a curve may be off by a whole unit, the others by 0.05. The blanks around the c
    // matter: without them the cm operator would loosen the limit too.
    const double limit = shapes[page].find(" c ") == std::string::npos ? 0.05 : 1;
    for (const auto side : {&GRect::x0, &GRect::y0, &GRect::x1, &GRect::y1})
      EXPECT_NEAR(box.*side, truth.*side, limit) << shapes[page];
  }
}

TEST_F(GOPathTest, AStrokeIsHitWherePopplerHasInk) {
  std::string spiral = "4 w [30 9] 5 d 2 J 100 100 m ";
  // The radius is three times the angle and ends at 3 * 29.8 = 89.4, so the spiral around (100,
  // 100) stays on a page of 200 by 200.
  for (double turn = 1; turn < 30; turn += 0.9) {
    spiral += NumbersText(std::array{100 + 3 * turn * std::cos(turn), 100 + 3 * turn * std::sin(turn)}) + " l ";
  }
  Load(spiral + "S");
  // 576 dots per inch are 8 pixels per point. Without smoothing a pixel is either 0, which is ink,
  // or white, so a search for zero bytes finds the stroke.
  const std::string picture = Run("pdftoppm -r 576 -gray -aa no -aaVector no " + Save(*document_).GetNative());
  constexpr int kPerPoint = 8, kSide = 200 * kPerPoint;
  ASSERT_GT(picture.size(), kSide * kSide);
  // The pixels are the last 1600 * 1600 bytes of the picture; counting from the end skips the
  // header without reading it.
  const char* pixels = picture.data() + picture.size() - kSide * kSide;
  const GOPath& path = PathOf(spiral + "S");
  int hits = 0;
  for (int i = 0; i < 1000; ++i) {
    // Steps of 37 and 101 share no factor with the prime 179 or with 180, so the 1000 points all
    // differ and spread over the page. For i = 1 the point is (47, 111).
    const int x = 10 + i * 37 % 180, y = 10 + i * 101 % 179;
    const auto hasInk = [&](int radius) {
      // Rows of the picture run downwards while y runs upwards: y = 111 is row (200 - 111) * 8 =
      // 712.
      for (int row = (200 - y) * kPerPoint - radius; row < (200 - y) * kPerPoint + radius; ++row) {
        if (std::memchr(pixels + row * kSide + x * kPerPoint - radius, 0, 2 * radius)) return true;
      }
      return false;
    };
    const bool hit = path.Intersects(SquareAround(x, y, 1));
    hits += hit;
    // The radius depends on the answer. A hit must have ink within 9 pixels, a miss must have none
    // within 6; the square itself reaches 8, so a pixel of rounding at the border decides nothing.
    EXPECT_EQ(hit, hasInk(hit ? kPerPoint + 1 : kPerPoint - 2)) << x << ' ' << y;  // but for the pixels of the edge
  }
  // Without this a path that is hit nowhere near its dashes could pass unnoticed on mostly white
  // paper.
  EXPECT_GT(hits, 100);
}

TEST_F(GOPathTest, Hits) {
  // The inner rectangle raises the winding number to 2, a hole only under f*; with a negative
  // width it runs backwards and makes 0. A square cap on a diagonal reaches (-1.41, 0), so -1.3 is
  // hit. Dash [9 4] is on again at 40, the end of the outline, so the corner is joined; [3 50]
  // ends in a gap. With phase 3 the point 2 lies at 1005, which is 1 modulo 4 and within a dash;
  // with phase -1 the point 4 gives 3, a gap.
  const std::tuple<const char*, double, double, bool> cases[] = {
      {"0 0 9 9 re 3 3 3 3 re f", 4, 4, true},
      {"0 0 9 9 re 3 3 3 3 re f*", 4, 4, false},
      {"0 0 9 9 re 6 3 -3 3 re f", 4, 4, false},
      {"0 0 9 9 re S", 4, 4, false},
      {"0 0 m 9 0 l 9 9 l f", 4, 4, true},
      {"-99 -99 m 99 -99 l 200 -50 200 50 99 99 c -99 99 l f", 0, 0, true},
      {"2 w 0 0 m 10 0 l S", 5, 0.9, true},
      {"2 w 0 0 m 10 0 l S", -0.5, 0, false},
      {"2 w 2 J 1 j 0 0 m 10 10 l S", -1.3, 0, true},
      {"2 w 1 J 0 0 m 10 0 l S", -0.9, 0.9, false},
      {"4 w 1 J 5 5 m h S", 6, 5, true},
      {"0 w 0 0 m 10 10 l S", 5, 5, true},
      {"9 w 0 0 m 10 0 l n", 5, 0.4, true},
      {"9 w 0 0 m 10 0 l n", 5, 0.7, false},
      {"2 w [3 50] 0 d 0 0 9 9 re S", -0.9, -0.9, false},
      {"2 w [9 4] 0 d 0 0 10 10 re S", -0.9, -0.9, true},
      {"[2 2] 3 d -1000 0 m 0 0 l 10 0 l S", 2, 0, true},
      {"[2 2] -1 d -1000 0 m 0 0 l 10 0 l S", 4, 0, false},
      {"100 0 0 100 0 0 cm 0 0 m 0 1 1 1 1 0 c f", 16, 54, true},
  };
  for (const auto& [content, x, y, hit] : cases) {
    EXPECT_EQ(PathOf(content).Intersects(SquareAround(x, y)), hit) << content << ' ' << x;
    // A hit test only reads; a modified flag here would make a viewer rewrite pages that were
    // merely clicked on.
    EXPECT_FALSE(Page().GetContent()->IsModified());
  }
}

TEST_F(GOPathTest, DashesThatWouldNeverEndAreNone) {
  // 400 digits go beyond the largest double, about 1.8e308, so arithmetic on this number cannot be
  // relied on to stay finite.
  const std::string infinite(400, '9');
  for (const std::string& dash : std::vector<std::string>{"[0 0] 0", "[0] 0", "[5 -9] 0", "[.0001] 0",
                                                          "[1000 1] " + infinite, "[" + infinite + "] 5"}) {
    // The line counts as solid: from 10 to 900, and 2 to either side of y = 10 for the width of 4.
    EXPECT_EQ(BoxOf("4 w " + dash + " d 10 10 m 900 10 l S"), "10 8 900 12") << dash;
  }
  // No box is expected here; the call only has to come back, although the dashes are short and the
  // coordinates huge.
  PathOf("[1 1] 0 d 0 0 m 1 1 l " + infinite + " 0 0 -" + infinite + " 5 5 c " + infinite + " 0 l S")
      .GetBoundingBox(kGOContentSpace);
}

TEST_F(GOPathTest, BoxesFollowChanges) {
  // The curve peaks at t = 0.5 with y = 1 + 0.75 * 4 = 4, so the box must not reach up to the
  // control points at 5.
  EXPECT_EQ(BoxOf("1 1 m 1 5 9 5 9 1 c f"), "1 1 9 4");
  // The single dash covers one unit of the outline, yet the fill spans the whole rectangle. The
  // dash reaches down to 9.5, which rounds to 10.
  EXPECT_EQ(BoxOf("[1 100] 0 d 10 10 20 20 re B"), "10 10 30 30");
  GOPath& path = PathOf("9 9 -4 -4 re 20 20 1 1 re f");
  EXPECT_EQ(path.GetSubPathAt(0).GetBoundingBox(kGOContentSpace), (GRect{5, 5, 9, 9}));
  EXPECT_EQ(path.GetBoundingBox(kGOContentSpace), (GRect{5, 5, 21, 21}));
  path.SetMatrix(GMatrix::Scaling(2, 2));
  path.SetStroked(true);
  path.SetTransformedLineWidth(4);
  // The transformed width is the one after the matrix, so 4 adds 2 on each side: 5 * 2 - 2 = 8.
  EXPECT_NEAR(path.GetBoundingBox(kGOContentSpace).x0, 8, 1e-9);
  path.GetSubPathAt(1).SetRectFromBox({1, 6, 7, 7});
  // The change came through the subpath, and the path must not answer with an older box: 1 * 2 - 2
  // = 0.
  EXPECT_NEAR(path.GetBoundingBox(kGOContentSpace).x0, 0, 1e-6);
  // The fill of the first rectangle starts at 10; only its stroke, from 8 on, reaches into the
  // square. The second one starts at 12 - 2 = 10 in y and stays out.
  EXPECT_TRUE(path.GetSubPathAt(0).IntersectsRect({0, 0, 9, 9}, kGOContentSpace));
  EXPECT_FALSE(path.GetSubPathAt(1).IntersectsRect({0, 0, 9, 9}, kGOContentSpace));
  EXPECT_TRUE(GOPath().GetBoundingBox(kGOUserSpace).IsEmpty());
}

TEST_F(GOPathTest, SubPathsMayGoWhileTheyAreVisited) {
  // Removes each subpath during its own visit. The walk has to survive both the shrinking list and
  // the loss of the path itself.
  struct Remover : GOVCollector {
    Remover() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}
    void VisitSubPath(GOSubPath& subPath) override {
      // The owner is fetched before the removal, which takes the subpath out of it.
      GOPathBase& owner = *subPath.GetOwner();
      owner.DeleteSubPath(subPath);
      // With its last subpath gone, the path leaves the page as well. The owner must not be
      // touched after this.
      if (owner.GetSubPathCount() == 0) subPath.GetParent()->DeleteObject(owner.GetContentObject());
      // The removed subpath still has to answer for its segments and its marked content; the 1
      // after each slash is the /A around it.
      seen += SegmentText(subPath.GetSegmentData()) + "/" + std::to_string(subPath.GetMarkedContent().GetCount()) + " ";
    }
    std::string seen;
  } remover;
  Load("/A BMC 1 1 1 1 re 2 2 2 2 re 3 3 3 3 re f").Accept(remover);
  EXPECT_EQ(remover.seen, "1 1 1 1 re/1 2 2 2 2 re/1 3 3 3 3 re/1 ");
  EXPECT_EQ(Page().GetContent()->GetObjectCount(), 0);
}

TEST_F(GOPathTest, CopiesAreIndependent) {
  GOPath& path = PathOf("1 1 1 1 re 2 2 2 2 re f");
  path.GetSubPathAt(1).PushSelection(true);
  GOCloneStrategyShallow strategy;
  const std::unique_ptr<GOPath> copy = GOClone(path, strategy);
  copy->SetLineWidth(5);
  copy->SetFillColor(GOColor::Gray(1));
  // The argument is evaluated first, so the copy holds one subpath when -1 is used. That index
  // puts the new one at the end and replaces nothing.
  copy->ReplaceSubPathAt(-1, copy->RemoveSubPathAt(0));
  EXPECT_EQ(SegmentText(*copy), "2 2 2 2 re | 1 1 1 1 re");
  // The selection was set on the original's second subpath before the copy was made, and moved to
  // index 0 with the removal.
  EXPECT_TRUE(copy->GetSubPathAt(0).IsSelected());
  EXPECT_EQ(copy->RemoveSubPathAt(2), nullptr);
  EXPECT_EQ(copy->RemoveAllSubPaths().size(), 2u);
  EXPECT_EQ(path.GetLineWidth(), 1);
  EXPECT_EQ(path.GetFillColor().View()[0], 0);
  EXPECT_EQ(path.GetNodeCount(), 8);
  EXPECT_FALSE(Page().GetContent()->IsModified());
}

TEST_F(GOPathTest, FromSegmentsAndToEdges) {
  GPathData segments;
  // A line without a current point is dropped: no 9 9 shows up in the result.
  segments.LineTo({9, 9});
  segments.AppendRect({1, 1}, {1, 1});
  // After the closed rectangle the current point is its corner, so the curve starts a subpath of
  // its own at (1, 1), doubled to 2 2 by the matrix.
  segments.CurveToV({3, 3}, {4, 4});
  const auto path = GOPath::GOPathFromSegments(GOGraphicsState(), segments, GMatrix::Scaling(2, 2));
  EXPECT_EQ(SegmentText(*path), "2 2 m 4 2 l 4 4 l 2 4 l h | 2 2 m 6 6 8 8 v");
  GOEdgeList edges;
  GOPathGeometry::SubPathToEdges(PathOf("1 1 1 1 re f").GetSubPathAt(0), edges);
  GOPathGeometry::SubPathToEdges(path->GetSubPathAt(1), edges);
  // The rectangle gives three edges and the curve one. The fourth side has no edge of its own; the
  // closed flag on the third stands for it.
  ASSERT_EQ(edges.GetCount(), 4);
  EXPECT_TRUE(edges[2].closed && !edges[3].closed);
  EXPECT_EQ(edges[3].kind, GOEdge::kCurve);
  // A v curve has its start as first control point, here (1, 1) doubled.
  EXPECT_EQ(edges[3].control1, (GPoint{2, 2}));
}

TEST_F(GOPathTest, EditingNodes) {
  using Editable = GOSubPathEditable;
  // SplitSegment takes a node and cuts the segment that ends there: node 1 of 0 0 m 4 0 l h is the
  // line, node 0 the closing side, cut a quarter of the way from (4, 0) at (3, 0). Reverse turns v
  // into y and back, since the control point that coincides with an end changes sides. SmoothNodes
  // turns the control point (1, 5) into the direction of the line and keeps its distance of 5,
  // giving (6, 0).
  const std::tuple<const char*, void (*)(Editable&), const char*> cases[] = {
      {"1 2 3 4 re", [](Editable& s) { s.CommitNodes(); }, "1 2 3 4 re"},
      {"1 2 3 4 re",
       [](Editable& s) {
         // Opening breaks the rectangle into lines, so it can no longer be written as re, unlike
         // in the case above, where nothing changed.
         s.Open(), s.CurveToY({5, 5}, {6, 6}), s.Close(), s.CommitNodes();
       },
       "1 2 m 4 2 l 4 6 l 1 6 l 5 5 6 6 y h"},
      {"0 0 m 1 0 l 1 1 l h", [](Editable& s) { s.Reverse(); }, "1 1 m 1 0 l 0 0 l h"},
      {"0 0 m 1 1 2 2 v 3 3 4 4 5 5 c 6 6 7 7 y", [](Editable& s) { s.Reverse(); },
       "7 7 m 6 6 5 5 v 4 4 3 3 2 2 c 1 1 0 0 y"},
      {"0 0 m 3 0 l",
       [](Editable& s) {
         // Neither the repeated 1 nor the start, which ends no segment of an open subpath, may do
         // harm. The control points go to the thirds of the line.
         s.ConvertToCurves({1, 1, 0});
       },
       "0 0 m 1 0 2 0 3 0 c"},
      {"0 0 m 1 1 2 1 3 0 c",
       [](Editable& s) {
         s.ConvertToLines({1, 2, 3});
       },
       "0 0 m 3 0 l"},
      {"0 0 m 4 0 l h", [](Editable& s) { s.SplitSegment(1, 0.5), s.SplitSegment(0, 0.25); },
       "0 0 m 2 0 l 4 0 l 3 0 l h"},
      {"0 0 m 0 8 8 8 8 0 c", [](Editable& s) { s.SplitSegment(2, 0.5); }, "0 0 m 0 4 2 6 4 6 c 6 6 8 4 8 0 c"},
      {"0 0 m 8 8 8 0 v", [](Editable& s) { s.SplitSegment(1, 0.5); }, "0 0 m 2 2 4 3 v 6 4 8 4 8 0 c"},
      {"0 0 m 1 1 2 2 3 3 c 4 4 5 5 6 6 c", [](Editable& s) { s.DeleteNodes({2}); }, "0 0 m 1 1 5 5 6 6 c"},
      {"0 0 m 1 1 2 2 3 3 c 4 4 5 5 6 6 c",
       [](Editable& s) {
         // The numbers do not follow the order of the operands: 6 names (5, 5), not the end point,
         // and in the case above 2 names (3, 3), which takes its neighbours (2, 2) and (4, 4)
         // along.
         s.DeleteNodes({1, 6});
       },
       "0 0 m 2 2 3 3 v 4 4 6 6 y"},
      {"0 0 m 1 1 2 2 3 3 c 4 4 l 5 5 l h",
       [](Editable& s) {
         // Without its start the subpath begins at the next end point, (3, 3), and the curve
         // leading there goes too.
         s.DeleteNodes({0, 5});
       },
       "3 3 m 4 4 l h"},
      {"0 0 m 1 0 l 1 5 9 9 9 0 c", [](Editable& s) { s.SmoothNodes({1}); }, "0 0 m 1 0 l 6 0 9 9 9 0 c"},
      {"0 0 m 1 0 l 9 2 9 0 v", [](Editable& s) { s.SmoothNodes({1}); }, "0 0 m 1 0 l 3 0 9 2 9 0 c"},
      {"0 0 m 1 0 l",
       [](Editable& s) { s.TransformNodes(s.GetNodesInQuad(SquareAround(1, 0)), GMatrix::Translation(1, 1)); },
       "0 0 m 2 1 l"},
  };
  for (const auto& [before, edit, after] : cases) {
    Editable subPath(PathOf(before + std::string(" f")).GetSubPathAt(0));
    edit(subPath);
    EXPECT_EQ(SegmentText(subPath.GetSegmentData()), after) << before;
  }
}

}  // namespace
