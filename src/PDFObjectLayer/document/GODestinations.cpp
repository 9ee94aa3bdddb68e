/*
 * Carries whatever leads to a page through a run that moves, inserts or removes pages. PageMoved,
 * PageInserted and PageRemoved only take notes, keyed by object number and generation. Settle then
 * finds out which pages are really gone and which share contents, and starts one DestinationWalk.
 * That walk goes over names, the opening action, bookmarks, annotations and page actions, rewrites
 * views by the matrix of their page and drops what leads to a lost page. Names must come first,
 * since later steps look up which of them are gone. Article columns and measurable drawings follow
 * by the same matrices.
 */
#include "PDFObjectLayer/document/GODestinations.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GCrumbs.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GOActionChain.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GONameTree.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/document/GORemovedPages.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// Tells a page by its number, whichever handle leads to it. Callers check first that the page is
// indirect, since a direct object has no number of its own.
GAObjRef RefOfPage(const GAObject& page) {
  return {page.GetObjectNumber(), static_cast<std::uint16_t>(page.GetGeneration())};
}

// A coordinate after the move; none when it hangs on one that the view leaves open.
std::optional<double> Map(std::optional<double> x, std::optional<double> y, double a, double c, double e) {
  // A factor of 0 means that the old coordinate does not matter, so it may be open. With a quarter
  // turn (a 0, b 1, c -1, d 0, e 600, f 0) a row at y = 200 gives x = -200 + 600 = 400, but no y,
  // because that would need the old x.
  if ((a != 0 && !x) || (c != 0 && !y)) return {};
  return GWithoutCrumbs(a * x.value_or(0) + c * y.value_or(0) + e);
}

// The view of an explicit destination: a name, and coordinates of the page's user space.
void MoveView(const GAArray& destination, const GMatrix& m) {
  const auto view = GAFind<GAName>(destination, 1);
  if (!view) return;
  const GADoc doc = destination.GetDoc();
  const auto is = [&](const char* name) { return view->EqualsCString(name); };
  // An open coordinate is written as null, so that the entries behind it keep their index.
  const auto put = [&](std::int32_t index, std::optional<double> value) {
    destination.SetAt(index, value ? GAObject(GANumber(doc, *value)) : GAObject(GANull()));
  };
  // Some programs write a number beyond all pages for a coordinate that is left open.
  const auto get = [&](std::int32_t index) {
    const auto value = GAFind<double>(destination, index);
    return value && *value > -32768 ? value : std::nullopt;
  };
  if (is("XYZ")) {
    const auto left = get(2), top = get(3);
    // With both open there is nothing to move. If only the top is known, a shift by (10, 20) turns
    // 700 into 720 and leaves the left side open. The zoom in entry 4 stays.
    if (!left && !top) return;
    put(2, Map(left, top, m.a, m.c, m.e));
    put(3, Map(left, top, m.b, m.d, m.f));
  } else if (is("FitR")) {
    // All four sides or none: a rectangle with an open side can't be mapped, so the view stays as
    // it was.
    if (!get(2) || !get(3) || !get(4) || !get(5)) return;
    const GRect rect = GWithoutCrumbs(GRect{*get(2), *get(3), *get(4), *get(5)}.Normalize().Transform(m));
    std::int32_t index = 2;
    for (const double value : {rect.x0, rect.y0, rect.x1, rect.y1}) put(index++, value);
  } else if (const bool isRow = is("FitH") || is("FitBH"); isRow || is("FitV") || is("FitBV")) {
    // A row becomes a column when the page turns.
    const std::optional<double> none, at = get(2);
    const auto x = isRow ? none : at, y = isRow ? at : none;
    const auto newX = Map(x, y, m.a, m.c, m.e), newY = Map(x, y, m.b, m.d, m.f);
    // A slanting turn needs the missing coordinate for both results and gives neither; such a view
    // stays as it is, and so does one without a number.
    if (!at || newX.has_value() == newY.has_value()) return;
    const bool isBounded = is("FitBH") || is("FitBV");
    // The name has to change together with the number: by the quarter turn described at Map, FitH
    // 200 becomes FitV 400.
    destination.SetAt(
        1, GAName(doc, newY ? (isBounded ? "FitBH"_name : "FitH"_name) : (isBounded ? "FitBV"_name : "FitV"_name)));
    put(2, newY ? newY : newX);
  }
}

GAArray MakeRect(const GADoc& doc, const GRect& rect) {
  const GAArray array(doc);
  GAWriteRectToArray(rect, array);
  return array;
}

void MoveColumn(const GADict& part, const GMatrix& matrix) {
  const auto rect = GAFind<GRect>(part, "R"_name);
  if (rect) part.Put("R"_name, MakeRect(part.GetDoc(), GWithoutCrumbs(GRect(*rect).Transform(matrix))));
}

// The points of a map are told in parts of its sides. These change places where the page turns by a quarter.
GADict TurnMap(const GADict& measure, bool mirrorsX, bool mirrorsY) {
  // The old dictionary is only read, since other pages may still use it; the turned points go into
  // the copy.
  const GADict turned = GOCopyDict(measure, kGADirect);
  for (const GInternedName& key : {"LPTS"_name, "Bounds"_name}) {
    const auto points = GAFind<GAArray>(measure, key);
    if (!points) continue;
    const GADoc doc = measure.GetDoc();
    const GAArray array(doc);
    // Points are pairs, and a last number without a partner is dropped. In a box of 100 by 200
    // that turns by a quarter so that x runs left, the point (0.25, 0) becomes (1 - 0, 0.25) = (1,
    // 0.25).
    for (std::int32_t i = 0; i + 1 < points->GetCount(); i += 2) {
      const double x = GAFind<double>(*points, i + 1).value_or(0), y = GAFind<double>(*points, i).value_or(0);
      array.Append(GANumber(doc, mirrorsX ? 1 - x : x));
      array.Append(GANumber(doc, mirrorsY ? 1 - y : y));
    }
    turned.Put(key, array);
  }
  return turned;
}

// The formats of a length, of which the first says how much one unit of the page is.
GAArray ScaleFormats(const GAArray& formats, double scale) {
  // The array is cloned, and its first dictionary copied below, so that a measure which shares
  // them keeps its own factor.
  GAObject copy = formats;
  GAShallowCloneStrategy strategy;
  copy.ReplaceWithCopy(strategy, formats.GetDoc());
  const GAArray scaled = GAArray::FromObject(copy);
  const auto first = GAFind<GADict>(scaled, 0);
  const auto factor = first ? GAFind<double>(*first, "C"_name) : std::nullopt;
  if (!factor) return scaled;
  const GADict format = GOCopyDict(*first, kGADirect);
  // Dividing keeps the told length: at 0.5 for each unit 100 units are 50, and after doubling the
  // page 200 units at 0.25 are 50 again. The further formats only divide up that result and need
  // no change.
  format.Put("C"_name, GANumber(formats.GetDoc(), *factor / scale));
  scaled.SetAt(0, format);
  return scaled;
}

// A drawing goes on telling the lengths of what it shows.
GADict ScaleDrawing(const GADict& measure, const GMatrix& matrix) {
  const GADict scaled = GOCopyDict(measure, kGADirect);
  if (const auto origin = GAFind<GAArray>(measure, "O"_name)) {
    GPoint point{GAFind<double>(*origin, 0).value_or(0), GAFind<double>(*origin, 1).value_or(0)};
    const GAArray moved(measure.GetDoc());
    point.Transform(matrix);
    for (const double value : {point.x, point.y}) moved.Append(GANumber(measure.GetDoc(), GWithoutCrumbs(value)));
    scaled.Put("O"_name, moved);
  }
  const auto x = GAFind<GAArray>(measure, "X"_name), ownY = GAFind<GAArray>(measure, "Y"_name);
  if (!x) return scaled;
  // How long one unit along each old axis is after the move. This also holds for turned pages,
  // where a and d are 0.
  const double alongX = std::hypot(matrix.a, matrix.b), alongY = std::hypot(matrix.c, matrix.d);
  const bool turns = std::fabs(matrix.a) < std::fabs(matrix.b);
  const GAArray newX = ScaleFormats(*x, alongX);
  // One list of formats is enough while both axes scale alike. Once they differ, Y needs its own,
  // made from X where the measure had none.
  if (!ownY && std::fabs(alongX - alongY) <= 1e-6 * alongX) {
    scaled.Put("X"_name, newX);
  } else {
    const GAArray newY = ScaleFormats(ownY ? *ownY : *x, alongY);
    // After a quarter turn the old y axis lies across the page, so its formats now belong to X and
    // those of X to Y.
    scaled.Put("X"_name, turns ? newY : newX);
    scaled.Put("Y"_name, turns ? newX : newY);
    // Without a Y of its own the measure used the same units for both axes, hence 1. When the axes
    // change places the factor is inverted, so 4 becomes 0.25; a factor of 0 is not written anew,
    // as it has no inverse.
    const auto factor = ownY ? GAFind<double>(measure, "CYX"_name) : 1;  // from the units of Y to those of X
    if (factor && *factor != 0) scaled.Put("CYX"_name, GANumber(measure.GetDoc(), turns ? 1 / *factor : *factor));
  }
  return scaled;
}

bool IsMap(const GADict& measure) { return GAIsName(measure.Get("Subtype"_name), "GEO"_name); }

// A copy, since pages may share the old one. The axes by which drawings are measured lead from the first corner to the
// second, so these keep their order.
GADict MoveDrawing(const GADict& viewport, const GMatrix& matrix) {
  const GADict drawing = GOCopyDict(viewport, kGADirect);
  const auto corners = GAFind<GAArray>(viewport, "BBox"_name);
  if (!corners || !GAFind<GRect>(viewport, "BBox"_name)) return drawing;
  const auto get = [&](std::int32_t index) { return GAFind<double>(*corners, index).value_or(0); };
  // Kept as written, not normalized: the order of the corners is what the two comparisons below
  // find out about.
  const GRect old{get(0), get(1), get(2), get(3)};
  const GPoint first = GPoint{old.x0, old.y0}.Transform(matrix), second = GPoint{old.x1, old.y1}.Transform(matrix);
  const bool leadsLeft = first.x > second.x, leadsDown = first.y > second.y;
  GRect moved = GWithoutCrumbs(GRect(old).Normalize().Transform(matrix));
  const auto measure = GAFind<GADict>(viewport, "Measure"_name);
  const bool isMap = measure && IsMap(*measure);
  if (measure && !isMap) drawing.Put("Measure"_name, ScaleDrawing(*measure, matrix));
  // A turned map gets its new directions from the points themselves, so its box stays in normal
  // order. Swapping the corners as well would mirror it twice.
  if (isMap && std::fabs(matrix.a) < std::fabs(matrix.b)) {
    drawing.Put("Measure"_name, TurnMap(*measure, leadsLeft, leadsDown));
  } else {
    // A half turn of a page of 600 by 800 takes the box 0 0 100 200 to 600 800 500 600: the first
    // corner stays first, and fractions or axes counted from it still fit.
    if (leadsLeft) std::swap(moved.x0, moved.x1);
    if (leadsDown) std::swap(moved.y0, moved.y1);
  }
  drawing.Put("BBox"_name, MakeRect(viewport.GetDoc(), moved));
  return drawing;
}

bool HaveSameContents(const GADict& one, const GADict& other) {
  // Only the first stream counts, so pages still match when one of them got more content appended
  // in an array.
  const auto first = [](const GADict& page) {
    const GAObject contents = page.Get("Contents"_name);
    const auto parts = GAFind<GAArray>(contents);
    return parts && parts->GetCount() > 0 ? parts->GetAt(0) : contents;
  };
  const GAObject contents = first(one);
  // Two pages without contents do not match, though both would give null.
  return contents.Is(kGAStream) && contents == first(other);
}

// The place on a page that a view begins with, or the middle of the part that it fits in.
struct ViewPoint {
  // A view that fits the whole page, or an unknown one, leaves both coordinates empty; FindPart
  // then has nothing to compare by.
  explicit ViewPoint(const GAArray& destination) {
    const auto view = GAFind<GAName>(destination, 1);
    const auto is = [&](const char* name) { return view && view->EqualsCString(name); };
    const auto a = GAFind<double>(destination, 2), b = GAFind<double>(destination, 3);
    if (is("XYZ")) x = a, y = b;
    if (is("FitV") || is("FitBV")) x = a;
    if (is("FitH") || is("FitBH")) y = a;
    const auto c = GAFind<double>(destination, 4), d = GAFind<double>(destination, 5);
    if (is("FitR") && a && b && c && d) x = (*a + *c) / 2, y = (*b + *d) / 2;
  }
  std::optional<double> x, y;
};

// Pages with the same contents, each with the part of those that it shows.
using PageParts = std::vector<std::pair<GADict, GRect>>;

// The later of two that have the place on their common edge.
GADict FindPart(const PageParts& parts, const ViewPoint& point) {
  constexpr double kOnEdge = 1e-3;
  // Starts with the first part, which also stays when the view gives no place. Its comparison with
  // itself changes nothing, since both distances remain -1.
  const auto* best = &parts.front();
  for (const auto& part : parts) {
    double here = -1, there = -1;  // from the middle, in halves of the side
    const auto compare = [&](std::optional<double> at, double GRect::*low, double GRect::*high) {
      const GRect &a = best->second, &b = part.second;
      // Boxes with the same middle along an axis don't differ there, so that axis must not decide.
      // Pages cut side by side are told apart by x alone.
      if (!at || std::fabs(a.*low + a.*high - b.*low - b.*high) < kOnEdge) return;
      const auto distance = [&](const GRect& box) {
        // 0 in the middle, 1 on an edge, more outside. For halves 0 to 300 and 300 to 600, the
        // place 400 is 500 / 300 = 1.67 from the first and 100 / 300 = 0.33 from the second, which
        // wins. At 300 both give 1, and the later one is taken.
        return std::fabs(2 * *at - box.*low - box.*high) / (box.*high - box.*low);
      };
      here = std::max(here, distance(a));
      there = std::max(there, distance(b));
    };
    compare(point.x, &GRect::x0, &GRect::x1);
    compare(point.y, &GRect::y0, &GRect::y1);
    if (here >= 0 && there <= here + kOnEdge) best = &part;
  }
  return best->first;
}

// One walk over all that leads somewhere.
class DestinationWalk {
 public:
  using Moves = std::unordered_map<GAObjRef, GMatrix>;

  DestinationWalk(GODocument& document, const Moves& moved, const std::unordered_set<GAObjRef>& removed,
                  const std::vector<GAObjRef>& numbers, std::unordered_map<GAObjRef, PageParts> parts)
      : document_(document),
        catalog_(document.GetGADocRefConst().GetRoot()),
        moved_(moved),
        removed_(removed),
        numbers_(numbers),
        parts_(std::move(parts)) {}

  // Each step has its own Attempt, so a damaged annotation costs only itself and the walk goes on
  // with the next one.
  void Run(GOPageTree& pages) {
    Attempt([&] { VisitNames(); });  // first: the others ask which of them are gone
    Attempt([&] { VisitHolder(catalog_, "OpenAction"_name); });
    Attempt([&] { VisitActions(catalog_); });
    Attempt([&] { VisitBookmarks(); });
    for (std::int32_t i = 0;; ++i) {
      const GADict page = pages.GetPage(i);
      if (!page.IsValid()) break;
      Attempt([&] { VisitActions(page); });
      Attempt([&] { MoveAreas(page); });
      const auto annotations = GAFind<GAArray>(page, "Annots"_name);
      for (std::int32_t j = 0; annotations && j < annotations->GetCount(); ++j) {
        Attempt([&] {
          const auto annotation = GAFind<GADict>(*annotations, j);
          if (!annotation) return;
          // Has to run before VisitItem, which marks the annotation as met; afterwards the measure
          // would be left unscaled. The same mark keeps a shared annotation from being scaled
          // twice.
          ScaleMeasure(page, *annotation);
          VisitItem(*annotation);
        });
      }
    }
  }

 private:
  // An object that can't be read must not spoil what was done to the pages.
  template <class Step>
  static void Attempt(const Step& step) {
    try {
      step();
    } catch (const GAException&) {
    }
  }

  static GADict GetDict(const GADict& dict, const GInternedName& key) {
    return GAFind<GADict>(dict, key).value_or(GADict());
  }

  // Whether the page is gone to which it leads. What stays moves with its page, once.
  bool Settle(const GAObject& destination) {
    // A name is gone only if VisitNames found it so. Its destination is moved where the name is
    // defined, not here.
    if (const auto name = GAFind<GAName>(destination)) return goneNames_.contains(name->GetName().GetText());
    if (const auto name = GAFind<GAString>(destination)) return goneNames_.contains(name->GetBytes());
    if (const auto dict = GAFind<GADict>(destination)) return Settle(dict->Get("D"_name));
    const auto array = GAFind<GAArray>(destination);
    GAObject page = array ? array->GetAt(0) : GAObject();
    // Some programs tell the number of the page, which is another one now.
    if (const auto number = GAFind<std::int32_t>(page); number && *number >= 0 && *number < std::ssize(numbers_)) {
      // Writes the page itself in place of its former number, after which the array is treated
      // like any other. A number outside the old range stays as it is and counts as leading
      // somewhere.
      page = array->GetDoc().GetObjectFactory().GetObjectByKey(numbers_[*number]);
      array->SetAt(0, page);
    }
    if (!page.Is(kGADict) || !page.IsIndirect()) return false;
    // Several holders may share one array. Only the first visit may move it, while the answer
    // whether its page is gone is given on each visit.
    const bool isNew = settled_.insert(*array).second;
    if (const auto parts = parts_.find(RefOfPage(page)); isNew && parts != parts_.end()) {
      // The part is chosen by the old coordinates, so this must come before MoveView. The page
      // found here then decides about removal and supplies the matrix.
      page = FindPart(parts->second, ViewPoint(*array));
      array->SetAt(0, page);
    }
    const GAObjRef ref = RefOfPage(page);
    if (removed_.contains(ref)) return true;
    const auto move = moved_.find(ref);
    if (isNew && move != moved_.end()) MoveView(*array, move->second);
    return false;
  }

  // The parts of articles that readers follow from column to column, and the drawings that they can measure in.
  void MoveAreas(const GADict& page) {
    const auto move = page.IsIndirect() ? moved_.find(RefOfPage(page)) : moved_.end();
    if (move == moved_.end()) return;
    const auto columns = GAFind<GAArray>(page, "B"_name);
    for (std::int32_t i = 0; columns && i < columns->GetCount(); ++i) {
      const auto part = GAFind<GADict>(*columns, i);
      const GAObject owner = part ? part->Get("P"_name) : GAObject();
      // A column that names another page as its owner moves with that page, and one that is listed
      // twice moves once.
      if (!part || (owner.Is(kGADict) && owner != page) || !settled_.insert(*part).second) continue;
      MoveColumn(*part, move->second);
    }
    const auto drawings = GAFind<GAArray>(page, "VP"_name);
    // The page itself is the mark here, so that its drawings are not moved a second time if the
    // tree leads to it twice.
    if (!drawings || !settled_.insert(page).second) return;
    const GAArray moved(page.GetDoc());
    for (std::int32_t i = 0; i < drawings->GetCount(); ++i) {
      const auto drawing = GAFind<GADict>(*drawings, i);
      if (drawing) moved.Append(MoveDrawing(*drawing, move->second));
    }
    page.Put("VP"_name, moved);
  }

  // By which viewers tell the length or area of an annotation anew when somebody edits it.
  void ScaleMeasure(const GADict& page, const GADict& annotation) {
    const auto move = page.IsIndirect() ? moved_.find(RefOfPage(page)) : moved_.end();
    const auto measure = GAFind<GADict>(annotation, "Measure"_name);
    if (move == moved_.end() || !measure || IsMap(*measure) || met_.contains(annotation)) return;
    annotation.Put("Measure"_name, ScaleDrawing(*measure, move->second));
  }

  void VisitNames() {
    const auto stays = [this](const GBuffer& name, const GAObject& destination) {
      // Settle also moves the views that stay, so this test has an effect on them and must see
      // every entry.
      if (!Settle(destination)) return true;
      goneNames_.insert(name);
      return false;
    };
    const GADict dests = GetDict(catalog_, "Dests"_name);
    if (dests.IsValid()) {
      std::vector<GInternedName> gone;
      GADictIterator entries(dests);
      GInternedName key;
      for (GAObject value; entries.Next(key, value);) {
        if (!stays(key.GetText(), value)) gone.push_back(key);
      }
      // Removed only after the iteration, which would otherwise run over a dictionary that changes
      // under it.
      for (const GInternedName& name : gone) dests.Remove(name);
    }
    if (const GADict tree = GetDict(GetDict(catalog_, "Names"_name), "Dests"_name); tree.IsValid()) {
      GOPruneNameTree(tree, [&](const GAString& name, const GAObject& value) { return stays(name.GetBytes(), value); });
    }
  }

  bool IsGoneAction(const GADict& action) {
    // Only GoTo leads to a page of this document; actions of other kinds stay, whatever their
    // destination says.
    return GAIsName(action.Get("S"_name), "GoTo"_name) && Settle(action.Get("D"_name));
  }

  // An action, with those that follow it, or a destination. What follows one that goes takes its place.
  void VisitHolder(const GADict& holder, const GInternedName& key) {
    const GAObject value = holder.Get(key);
    // A bare array is a destination, as an opening action may be; it has no followers and goes as
    // a whole.
    if (value.Is(kGAArray) && Settle(value)) holder.Remove(key);
    if (!value.Is(kGADict)) return;
    const auto goes = [this](const GADict& action) { return IsGoneAction(action); };
    const GAObject left = GOActionsWithout(value, goes, stayingActions_);
    // Null means that no action of the chain is left. An unchanged chain comes back as the same
    // object and is not written again.
    if (left.IsNull()) {
      holder.Remove(key);
    } else if (left != value) {
      holder.Put(key, left);
    }
  }

  void VisitActions(const GADict& holder) {
    const GADict actions = GetDict(holder, "AA"_name);
    if (!actions.IsValid() || !met_.insert(actions).second) return;
    // The keys are gathered first because VisitHolder may remove or replace entries of this
    // dictionary.
    std::vector<GInternedName> keys;
    GInternedName key;
    for (GADictIterator entries(actions); entries.NextKey(key);) keys.push_back(key);
    for (const GInternedName& trigger : keys) VisitHolder(actions, trigger);
  }

  // A bookmark or an annotation.
  void VisitItem(const GADict& item) {
    if (!met_.insert(item).second) return;  // pages may share it
    if (const GAObject destination = item.Get("Dest"_name); !destination.IsNull() && Settle(destination)) {
      item.Remove("Dest"_name);
    }
    VisitHolder(item, "A"_name);
    VisitActions(item);
  }

  void VisitBookmarks() {
    const GADict root = GetDict(catalog_, "Outlines"_name);
    const auto visit = [this](const GADict& item) { Attempt([&] { VisitItem(item); }); };
    // Each bookmark is visited under its own Attempt, so that one which can't be read does not
    // stop the pruning of the others.
    if (GOPruneOutline(root, visit)) document_.RemoveOutlines();
  }

  GODocument& document_;
  const GADict catalog_;
  const Moves& moved_;
  const std::unordered_set<GAObjRef>& removed_;
  const std::vector<GAObjRef>& numbers_;                 // of the pages before they changed; empty when they did not
  const std::unordered_map<GAObjRef, PageParts> parts_;  // by the page that was there first
  std::unordered_set<GBuffer> goneNames_;
  std::unordered_set<GAObject> settled_, met_;
  GOActionRests stayingActions_;
};

}  // namespace

void GODestinations::PageMoved(const GADict& page, const GMatrix& matrix) {
  if (!page.IsIndirect()) return;
  // Several moves of one page add up in the order in which they are told, so the walk applies a
  // single matrix to each view.
  GMatrix& whole = moved_[RefOfPage(page)];
  whole = whole.Then(matrix);
}

void GODestinations::PageInserted(const GADict& page, const GADict& before) {
  if (!page.IsIndirect() || !before.IsValid() || !before.IsIndirect() || !HaveSameContents(page, before)) return;
  const GAObjRef ref = RefOfPage(page), model = RefOfPage(before);
  const auto original = originals_.find(model);
  // Points to the first page of a chain: if B was copied from A and C from B, C is noted under A,
  // and all three meet in one group.
  originals_[ref] = original == originals_.end() ? model : original->second;
  // The contents came along as already moved, so the new page starts with the moves of its model
  // and collects its own from there.
  if (const auto move = moved_.find(model); move != moved_.end()) moved_[ref] = GMatrix(move->second);
}

void GODestinations::PageRemoved(const GADict& page) {
  if (page.IsIndirect() && removed_.insert(RefOfPage(page)).second) held_.push_back(page);
}

void GODestinations::Settle(GODocument& document, GOPageTree& pages) {
  // The notes are taken out before any work, so the members are empty for the next run even if a
  // step below throws.
  const auto moved = std::exchange(moved_, {});
  auto removed = std::exchange(removed_, {});
  const auto held = std::exchange(held_, {});
  const auto originals = std::exchange(originals_, {});
  const std::vector<GAObjRef> numbers = pages.TakeFormerNumbers();
  if (moved.empty() && removed.empty() && originals.empty() && numbers.empty()) return;
  for (std::int32_t i = 0; !removed.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    // A page that is in the tree again was only moved elsewhere, and what leads to it must stay.
    if (page.IsIndirect()) removed.erase(RefOfPage(page));
  }
  if (!removed.empty()) GOForgetRemovedPages(document.GetGADocRefConst(), pages, removed);
  std::unordered_map<GAObjRef, PageParts> parts;
  for (std::int32_t i = 0; !originals.empty(); ++i) {
    const GADict page = pages.GetPage(i);
    if (!page.IsValid()) break;
    const auto box = GAFind<GRect>(page, "MediaBox"_name);
    if (!page.IsIndirect() || !box) continue;
    const GAObjRef ref = RefOfPage(page);
    const auto original = originals.find(ref);
    // Boxes are compared in the coordinates that the contents had before the moves, as
    // destinations still use them. A right half with the box 0 to 300, whose contents were shifted
    // by -300, goes back to 300 to 600; a view at 400 finds it there and is then moved to 100.
    const auto move = moved.find(ref);
    parts[original == originals.end() ? ref : original->second].emplace_back(
        page, move == moved.end() ? *box : GRect(*box).Transform(move->second.GetInverse()));
  }
  // A page alone in its group has no other to share its destinations with.
  std::erase_if(parts, [](const auto& one) { return one.second.size() < 2; });
  if (!moved.empty() || !removed.empty() || !parts.empty() || !numbers.empty())
    DestinationWalk(document, moved, removed, numbers, std::move(parts)).Run(pages);
}
