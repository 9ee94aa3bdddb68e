/*
 * Turns annotation dictionaries into objects of the class for their kind, and reads and writes the
 * entries peculiar to those kinds. Registering hands one creator function to the object factory,
 * which picks the class from the kind alone. The accessors here keep no copy: they go to the
 * dictionary itself, so a setter's value is what the next getter sees. Coordinates pass through
 * shared helpers that turn a flat array of numbers into points and back. A missing entry or one of
 * the wrong type gives a default, an empty list or false, not an error.
 */
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"

#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// As far as they are numbers; an odd last one does not count.
void ReadPoints(const GAObject& entry, GTable<GPoint>& points) {
  // Cleared before the type check, so that a caller's old points do not survive a missing entry,
  // and GetInkList can use one table for stroke after stroke.
  points.Clear();
  if (!entry.Is(kGAArray)) return;
  GAArrayIterator numbers(GAArray::FromObject(entry));
  // Both halves of a pair are fetched before either is tested, and the first pair that is not all
  // numbers ends the reading: [1 2 3 4 5] gives (1,2) and (3,4), while [1 2 /X 4 5 6] gives only
  // (1,2).
  for (GAObject x, y; numbers.Next(x) && numbers.Next(y) && x.Is(kGANumber) && y.Is(kGANumber);) {
    points.Append({GANumber::FromObject(x).GetDouble(), GANumber::FromObject(y).GetDouble()});
  }
}

// The inverse of ReadPoints: x, then y, point after point. No points give an empty array, so a
// setter given an empty list stores that and does not remove the entry.
GAArray MakePoints(const GADoc& doc, const GTable<GPoint>& points) {
  const GAArray numbers(doc);
  for (const GPoint& point : points) {
    numbers.Append(GANumber(doc, point.x));
    numbers.Append(GANumber(doc, point.y));
  }
  return numbers;
}

void SetPoints(const GADict& dict, const GInternedName& key, const GTable<GPoint>& points) {
  dict.Put(key, MakePoints(dict.GetDoc(), points));
}

bool ReadBool(const GADict& dict, const GInternedName& key, bool orElse) {
  return GAFind<bool>(dict, key).value_or(orElse);
}

template <class T>
GSharedObject<GOAnnotation> Make(const GADict& dict) {
  return GMakeShared<T>(dict);
}

// Some classes serve several kinds, so code that holds a GOAnnotMarkup or GOAnnotSquareCircle must
// still ask for the kind to tell them apart.
GSharedObject<GOAnnotation> MakeByKind(const GADict& dict) {
  switch (GOAnnotation::GetKind(dict)) {
    case GOAnnotation::kText:
      return Make<GOAnnotText>(dict);
    case GOAnnotation::kPopup:
      return Make<GOAnnotPopup>(dict);
    case GOAnnotation::kFileAttachment:
      return Make<GOAnnotFileAttachment>(dict);
    case GOAnnotation::kSound:
      return Make<GOAnnotSound>(dict);
    case GOAnnotation::kStamp:
      return Make<GOAnnotStamp>(dict);
    case GOAnnotation::kMovie:
      return Make<GOAnnotMovie>(dict);
    case GOAnnotation::kFreeText:
      return Make<GOAnnotFreeText>(dict);
    case GOAnnotation::kLink:
      return Make<GOAnnotLink>(dict);
    case GOAnnotation::kHighlight:
    case GOAnnotation::kUnderline:
    case GOAnnotation::kStrikeOut:
    case GOAnnotation::kSquiggly:
      return Make<GOAnnotMarkup>(dict);
    case GOAnnotation::kSquare:
    case GOAnnotation::kCircle:
      return Make<GOAnnotSquareCircle>(dict);
    case GOAnnotation::kInk:
      return Make<GOAnnotInk>(dict);
    case GOAnnotation::kLine:
      return Make<GOAnnotLine>(dict);
    case GOAnnotation::kPolyLine:
      return Make<GOAnnotPolyLine>(dict);
    case GOAnnotation::kPolygon:
      return Make<GOAnnotPolygon>(dict);
    case GOAnnotation::kWidget:
      return Make<GOAnnotWidget>(dict);
    case GOAnnotation::kPrinterMark:
      return Make<GOAnnotPrinterMark>(dict);
    case GOAnnotation::kTrapNet:
      return Make<GOAnnotTrapNet>(dict);
    case GOAnnotation::kCaret:
      return Make<GOAnnotCaret>(dict);
    case GOAnnotation::kScreen:
      return Make<GOAnnotScreen>(dict);
    case GOAnnotation::kWatermark:
      return Make<GOAnnotWatermark>(dict);
    case GOAnnotation::k3D:
      return Make<GOAnnot3D>(dict);
    // A kind without a case still gets an object. A new class needs its case above, or its
    // annotations come out as GOAnnotCustom.
    default:
      return Make<GOAnnotCustom>(dict);
  }
}

}  // namespace

void GORegisterAnnotationSubtypes() { GOObjectFactory::GetCreators().annotation = MakeByKind; }

bool GOAnnotText::IsOpen() const { return ReadBool(GetDictionary(), "Open"_name, false); }
void GOAnnotText::SetOpen(bool open) { GetDictionary().Put("Open"_name, GABool(GetDictionary().GetDoc(), open)); }

bool GOAnnotPopup::IsOpen() const { return ReadBool(GetDictionary(), "Open"_name, false); }
void GOAnnotPopup::SetOpen(bool open) { GetDictionary().Put("Open"_name, GABool(GetDictionary().GetDoc(), open)); }

// A dictionary there tells how it plays.
bool GOAnnotMovie::GetActivation() const { return ReadBool(GetDictionary(), "A"_name, true); }
void GOAnnotMovie::SetActivation(bool active) {
  GetDictionary().Put("A"_name, GABool(GetDictionary().GetDoc(), active));
}

// Leaves `operators` as it was when there is no string, so callers must look at the result first.
bool GOAnnotFreeText::GetDefaultAppearance(GBuffer& operators) const {
  const auto entry = GAFind<GAString>(GetDictionary(), "DA"_name);
  if (entry) operators = entry->GetBytes();
  return entry.has_value();
}
void GOAnnotFreeText::SetDefaultAppearance(const GBuffer& operators) {
  GetDictionary().Put("DA"_name, GAString(GetDictionary().GetDoc(), operators));
}
std::int32_t GOAnnotFreeText::GetQuadding() const {
  return GAFind<std::int32_t>(GetDictionary(), "Q"_name).value_or(0);
}
void GOAnnotFreeText::SetQuadding(std::int32_t quadding) {
  GetDictionary().Put("Q"_name, GANumber(GetDictionary().GetDoc(), quadding));
}

GOAnnotLink::ExternalLinkType GOAnnotLink::GetExternalLinkType() const {
  const auto action = GAFind<GADict>(GetDictionary(), "A"_name);
  const auto type = action ? GAFind<GAName>(*action, "S"_name) : std::nullopt;
  // No action, or one without a type, counts as staying in the document, as with a plain
  // destination; so does an action of a type not named below, such as GoTo.
  if (!type) return kInternal;
  const GInternedName& name = type->GetName();
  if (name == "GoToR"_name) return kOtherDocument;
  if (name == "Launch"_name) return kLaunch;
  return name == "URI"_name ? kURI : kInternal;
}

void GOAnnotMarkup::GetQuadPointList(GTable<GPoint>& points) const {
  ReadPoints(GetDictionary().Get("QuadPoints"_name), points);
}
void GOAnnotMarkup::SetQuadPointList(const GTable<GPoint>& points) {
  SetPoints(GetDictionary(), "QuadPoints"_name, points);
}

void GOAnnotInk::GetInkList(GTable<GPathData>& strokes) const {
  strokes.Clear();
  const GAObject entry = GetDictionary().Get("InkList"_name);
  if (!entry.Is(kGAArray)) return;
  GAArrayIterator strokeIterator(GAArray::FromObject(entry));
  GTable<GPoint> points;
  for (GAObject stroke; strokeIterator.Next(stroke);) {
    ReadPoints(stroke, points);
    // A stroke without a usable point is dropped, so positions in the result can differ from those
    // in the stored list. One with a single point stays, as a path of just a MoveTo.
    if (points.IsEmpty()) continue;
    GPathData path;
    path.MoveTo(points[0]);
    for (std::int32_t i = 1; i < points.GetCount(); ++i) path.LineTo(points[i]);
    strokes.Append(path);
  }
}

bool GOAnnotWithLineEndings::GetLineEndings(GBuffer& start, GBuffer& end) const {
  // Set first, because a return halfway leaves what was read until then: for [/OpenArrow 5] the
  // result is false, with `start` OpenArrow and `end` still None.
  start = end = GBuffer("None");
  const GAObject entry = GetDictionary().Get("LE"_name);
  if (!entry.Is(kGAArray)) return false;
  const GAArray names = GAArray::FromObject(entry);
  std::int32_t index = 0;
  for (GBuffer* style : {&start, &end}) {
    const GAObject name = names.GetAt(index++);
    if (!name.Is(kGAName)) return false;
    *style = GAName::FromObject(name).GetName().GetText();
  }
  return true;
}
void GOAnnotWithLineEndings::SetLineEndings(const GBuffer& start, const GBuffer& end) {
  const GADoc doc = GetDictionary().GetDoc();
  const GAArray names(doc);
  names.Append(GAName(doc, start));
  names.Append(GAName(doc, end));
  GetDictionary().Put("LE"_name, names);
}

void GOAnnotLine::GetLine(GPoint& start, GPoint& end) const {
  GTable<GPoint> points;
  ReadPoints(GetDictionary().Get("L"_name), points);
  // Each end falls back by itself: [10 20 30] gives the start (10,20) and a default GPoint as the
  // end.
  start = points.GetCount() > 0 ? points[0] : GPoint();
  end = points.GetCount() > 1 ? points[1] : GPoint();
}
void GOAnnotLine::SetLine(const GPoint& start, const GPoint& end) {
  SetEntry("L"_name, MakePoints(GetDictionary().GetDoc(), {start, end}));
}

void GOAnnotPolyLine::GetVertices(GTable<GPoint>& points) const {
  ReadPoints(GetDictionary().Get("Vertices"_name), points);
}
void GOAnnotPolyLine::SetVertices(const GTable<GPoint>& points) { SetPoints(GetDictionary(), "Vertices"_name, points); }

void GOAnnotPolygon::GetVertices(GTable<GPoint>& points) const {
  ReadPoints(GetDictionary().Get("Vertices"_name), points);
}
void GOAnnotPolygon::SetVertices(const GTable<GPoint>& points) { SetPoints(GetDictionary(), "Vertices"_name, points); }
