/*
 * Opens a page with one annotation made from a line of entries and checks the class the model
 * gives it, along with that class's reading and writing. Many entries are wrong or cut short on
 * purpose, to show what is kept and which default takes the place of the rest. The last test also
 * copies an annotation into another document.
 */
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"

#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAStream.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GOAnnotationSubtypesTest : public ObjectModelTest {
 protected:
  template <class T>
  T& Make(const std::string& entries) {
    // Every call replaces the document and page, so a reference from an earlier call must not be
    // used after it.
    document_ = OpenPage("/Annots [<< /Type /Annot " + entries + " >>]");
    page_ = document_->GetPage(0);
    GOAnnotation& annotation = page_->GetAnnotation(0);
    EXPECT_NE(dynamic_cast<T*>(&annotation), nullptr) << entries;
    return static_cast<T&>(annotation);
  }

  std::unique_ptr<GODocument> document_;
  GSharedObject<GOPage> page_;
};

TEST_F(GOAnnotationSubtypesTest, EachSubtypeHasItsClass) {
  EXPECT_EQ(Make<GOAnnotText>("/Subtype /Text").GetIconName(), GBuffer("Note"));
  EXPECT_EQ(Make<GOAnnotFileAttachment>("/Subtype /FileAttachment /Name /Tag").GetIconName(), GBuffer("Tag"));
  // A /Name that is no name counts as missing, and the subtype's default icon is told.
  EXPECT_EQ(Make<GOAnnotSound>("/Subtype /Sound /Name 5").GetIconName(), GBuffer("Speaker"));
  EXPECT_EQ(Make<GOAnnotStamp>("/Subtype /Stamp").GetIconName(), GBuffer("Draft"));
  EXPECT_EQ(Make<GOAnnotWidget>("/Subtype /Widget").GetHighlightMode(), GBuffer("I"));
  EXPECT_TRUE(Make<GOAnnotPopup>("/Subtype /Popup /Open true").IsOpen());
  EXPECT_TRUE(Make<GOAnnotMovie>("/Subtype /Movie /A << /Mode /Open >>").GetActivation());
  EXPECT_FALSE(Make<GOAnnotMovie>("/Subtype /Movie /A false").GetActivation());
  EXPECT_EQ(Make<GOAnnotFreeText>("/Subtype /FreeText /Q 2").GetQuadding(), 2);
  for (const char* name : {"Highlight", "Underline", "StrikeOut", "Squiggly"}) {
    Make<GOAnnotMarkup>("/Subtype /" + std::string(name));
  }
  for (const char* name : {"Square", "Circle"}) Make<GOAnnotSquareCircle>("/Subtype /" + std::string(name));
  // Wrong case, a wrong type and no subtype at all lead to the custom class.
  for (const char* entries : {"/Subtype /text", "/Subtype 5", ""}) {
    const GOAnnotation& custom = Make<GOAnnotCustom>(entries);
    EXPECT_EQ(custom.GetKind(), GOAnnotation::kCustom);
    EXPECT_EQ(GOAnnotation::GetKindDisplayName(custom.GetSubtype()), GString("Custom"));
  }
  Make<GOAnnotPrinterMark>("/Subtype /PrinterMark");
  Make<GOAnnotTrapNet>("/Subtype /TrapNet");
  Make<GOAnnotCaret>("/Subtype /Caret");
  Make<GOAnnotScreen>("/Subtype /Screen");
  Make<GOAnnotWatermark>("/Subtype /Watermark");
  Make<GOAnnot3D>("/Subtype /3D");

  // The type follows /S of the action; a link without an action counts as internal.
  const std::pair<const char*, GOAnnotLink::ExternalLinkType> links[] = {
      {"", GOAnnotLink::kInternal},
      {"/A << /S /GoTo >>", GOAnnotLink::kInternal},
      {"/A << /S /GoToR >>", GOAnnotLink::kOtherDocument},
      {"/A << /S /Launch >>", GOAnnotLink::kLaunch},
      {"/A << /S /URI /URI (x) >>", GOAnnotLink::kURI}};
  for (const auto& [action, type] : links) {
    EXPECT_EQ(Make<GOAnnotLink>("/Subtype /Link " + std::string(action)).GetExternalLinkType(), type);
  }
}

TEST_F(GOAnnotationSubtypesTest, PointsAreReadAsFarAsTheyAreSound) {
  GTable<GPathData> strokes;
  // The first stroke has five numbers, so the last is dropped and two points remain. The 7 is no
  // array and is skipped, which leaves two strokes of three entries.
  Make<GOAnnotInk>("/Subtype /Ink /InkList [[10 20 30 40 5] 7 [0 0]]").GetInkList(strokes);
  ASSERT_EQ(strokes.GetCount(), 2);
  EXPECT_EQ(strokes[0].CountPoints(), 2);
  EXPECT_EQ(strokes[0].GetCurrentPoint(), (GPoint{30, 40}));

  GPoint start, end;
  GOAnnotLine& line = Make<GOAnnotLine>("/Subtype /Line /L [1 2 3] /LE [/Square]");
  line.GetLine(start, end);
  EXPECT_EQ(start, (GPoint{1, 2}));
  // Three numbers are enough for the start only; the end is the default point.
  EXPECT_EQ(end, GPoint());
  line.SetLine({1, 2}, {3, 4});
  line.GetLine(start, end);
  EXPECT_EQ(end, (GPoint{3, 4}));
  GBuffer first, last;
  // One ending of two gives false, yet both results are filled: the one that was read, and None.
  EXPECT_FALSE(line.GetLineEndings(first, last));
  EXPECT_EQ(first, GBuffer("Square"));
  EXPECT_EQ(last, GBuffer("None"));
  line.SetLineEndings(GBuffer("Circle"), GBuffer("Butt"));
  EXPECT_TRUE(line.GetLineEndings(first, last));
  EXPECT_EQ(last, GBuffer("Butt"));

  GTable<GPoint> points;
  GOAnnotPolygon& polygon = Make<GOAnnotPolygon>("/Subtype /Polygon /Vertices [1 2 /x 4]");
  polygon.GetVertices(points);
  // The second pair holds a name instead of a number, so only (1, 2) is read.
  EXPECT_EQ(points.GetCount(), 1);
  polygon.SetVertices({{5, 6}, {7, 8}});
  polygon.GetVertices(points);
  EXPECT_EQ(points.GetCount(), 2);
}

TEST_F(GOAnnotationSubtypesTest, TextsColoursAndAppearances) {
  // /Contents is no string, /IC has no components, /C has one and is a grey, and the state On
  // leads to a number instead of a stream.
  GOAnnotSquareCircle& square = Make<GOAnnotSquareCircle>(
      "/Subtype /Square /Rect [0 0 9 9] /Contents 5 /C [0.5] /IC [] /AP << /D << /On 7 >> >>");
  // The old text shows that a failed read empties the result.
  GString text("old");
  EXPECT_FALSE(square.GetContents(text));
  EXPECT_TRUE(text.IsEmpty());
  square.SetContents(GString::FromUTF8("Größe"));
  EXPECT_TRUE(square.GetContents(text));
  EXPECT_EQ(text.ToUTF8(), "Größe");

  GOColor color;
  EXPECT_FALSE(square.GetInteriorColor(color));
  EXPECT_TRUE(square.GetColor(color));
  EXPECT_EQ(color.View().size(), 1u);
  square.SetInteriorColor(GOColor::CMYK(0, 0, 0, 1));
  EXPECT_TRUE(square.GetInteriorColor(color));
  EXPECT_TRUE(color.Equals(GOColor::CMYK(0, 0, 0, 1)));
  // A colour without a space removes the entry.
  square.SetColor(GOColor());
  EXPECT_FALSE(square.GetDictionary().Contains("C"_name));

  const GADoc& doc = document_->GetGADocRef();
  const GAStream one(doc, GADict(doc), GBuffer("1"), {}), two(doc, GADict(doc), GBuffer("2"), {});
  GAStream found;
  EXPECT_FALSE(square.GetAppearanceStream(GOAnnotation::kDown, GBuffer("On"), found));
  square.SetAppearanceStream(GOAnnotation::kDown, GBuffer("Off"), one);
  square.SetAppearanceStream(GOAnnotation::kNormal, GBuffer(), two);
  GTable<GBuffer> states;
  square.GetAppearanceStates(GOAnnotation::kDown, states);
  // On is listed though its value is no stream; asking for that stream fails above.
  EXPECT_EQ(states.GetCount(), 2);
  square.GetAppearanceStates(GOAnnotation::kNormal, states);
  // The normal appearance is one stream without states, and the table is emptied of the names from
  // the call before.
  EXPECT_EQ(states.GetCount(), 0);
  EXPECT_TRUE(square.GetAppearanceStream(GOAnnotation::kDown, GBuffer("Off"), found));
  EXPECT_EQ(found, one);
  // A single stream answers for whatever state is asked.
  EXPECT_TRUE(square.GetAppearanceStream(GOAnnotation::kNormal, GBuffer("any"), found));
  EXPECT_EQ(found, two);
  // With no rollover entry the answer is false; the normal stream is not given in its place.
  EXPECT_FALSE(square.GetAppearanceStream(GOAnnotation::kRollover, GBuffer(), found));

  const auto other = OpenPage("");
  GADeepCloneStrategy strategy;
  const GSharedObject<GOAnnotation> copy = square.Clone(strategy, other->GetGADocRef());
  EXPECT_EQ(copy->GetKind(), GOAnnotation::kSquare);
  EXPECT_EQ(copy->GetDictionary().GetDoc(), other->GetGADocRef());
  // The streams have to come along with the dictionary, or the copy would have no appearance in
  // its new document.
  EXPECT_TRUE(copy->GetAppearanceStream(GOAnnotation::kDown, GBuffer("Off"), found));
}

}  // namespace
