/*
 * Tries out the helpers that visitors share: comparison rules, matching of names and texts, text
 * variables, stored settings, colours, bounding boxes, collectors and nested selections. Many
 * tests build a small PDF from a line of text with Open, then either call a helper directly on its
 * objects or run a table of visitors over it. Results are compared as values, as lists of selected
 * objects or as descriptions of the contents. Some helpers keep global or stacked state, and the
 * tests check that it returns to what it was.
 */
#include <gtest/gtest.h>

#include "PDFObjectActions/additions/GOVAddContentObject.h"
#include "PDFObjectActions/fixes/geometry/GOVChangeMatrix.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/selectors/GOVSelectOperatorRoll.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/document/GOVSelectJavascript.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/selectors/structure/GOVSelectClips.h"
#include "PDFObjectActions/support/GOColorSpaceKinds.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/GOVPlacement.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectActions/support/GOVTextCompare.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVGetFixedBoundingBox.h"
#include "PDFObjectActions/support/collectors/GOVCollectLayers.h"
#include "PDFObjectActions/support/lists/GOVChangeIsolateClippaths.h"
#include "PDFObjectActions/support/text/GOVGrabbedTextInfo.h"
#include "PDFObjectActions/support/text/GOVTextVariables.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectToolsLayer/content/GOGroupMarks.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"
#include "colour/GCColorManipulation.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "pdf-core/settings/GSettingsStore.h"

#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

class SupportTest : public testing::Test, public VisitorBench {
 protected:
  static GString Text(const char* text) { return GString::FromUTF8(text); }
  template <class Object = GOContentObject>
  static Object& ObjectAt(GODocument& document, std::int32_t index) {
    // Looks on the first page only. The cast to a reference throws if the object is of another
    // kind, so a wrong index can't go unnoticed.
    return dynamic_cast<Object&>(document.GetPage(0)->GetContent()->GetObjectAt(index));
  }
  void ExpectContents(GODocument& document, const std::string& expected) {
    // Saves and reads the document back first, so that both descriptions come from files that were
    // parsed in the same way.
    GODocument saved(Save(document));
    EXPECT_EQ(DescribeContents(saved), DescribeContents(*Open(expected)));
  }
};

TEST_F(SupportTest, ComparatorsObeyTheRoundingRules) {
  using Rules = GOVRoundingRules;
  // At two decimals 0.125 becomes 0.13, so the two are equal. The exact rule below still sees a
  // difference of 0.00001.
  EXPECT_TRUE(GOVComparator(GComparatorBase::Equal, Rules::RoundToDecimals, 2).Compare(0.125, 0.13));
  EXPECT_EQ(Rules::Round(Rules::kTextSize, 12.345, Rules::RoundToDecimals, 2), 12.35);
  EXPECT_TRUE(GOVComparator(GComparatorBase::Less, Rules::Exact).Compare(1, 1.00001));
  EXPECT_TRUE(GOVComparator(GComparatorBase::GreaterOrEqual, Rules::Exact).Compare(1, 1.00001));
  const GOVComparator atLeast(GComparatorBase::GreaterOrEqual, Rules::kLineWidth, Rules::WithinTolerance, 0.25);
  // A rule set for line widths overrides the one the comparator was made with. At one decimal 0.8
  // is less than 1. After the reset its own tolerance of 0.25 counts again, and 0.8 lies within
  // 0.25 of 1.
  Rules::SetRule(Rules::kLineWidth, Rules::RoundToDecimals, 1);
  EXPECT_FALSE(atLeast.Compare(0.8, 1));
  Rules::ResetAll();
  EXPECT_TRUE(atLeast.Compare(0.8, 1));
}

TEST_F(SupportTest, NamesMatchAcrossEncodings) {
  EXPECT_TRUE(GOTextMatch::BytesMatch(GBuffer("Gr\xFCn"), GBuffer("Grün")));
  EXPECT_TRUE(GOTextMatch::BytesMatch(GBuffer("Z\x9Boto"), GBuffer("Złoto")));  // as Scribus writes it
  // UTF-16 with a byte order mark. The length is given because the text holds a zero byte, at
  // which a plain C string would end.
  EXPECT_TRUE(GOTextMatch::BytesMatch(GBuffer(std::string_view("\xFE\xFF\0A", 4)), GBuffer("A")));
  // A pattern has to cover the whole name, so "Gr" does not match "Grün".
  EXPECT_FALSE(GOTextMatch::BytesNameMatches(GBuffer("Gr"), GBuffer("Grün"), true));
  EXPECT_TRUE(GOTextMatch::BytesNameMatches(GBuffer("Grü.*"), GBuffer("Gr\xFCn"), true));
  // A lone bracket is no valid pattern. It matches nothing, not even the same text.
  EXPECT_FALSE(GOTextMatch::BytesNameMatches(GBuffer("("), GBuffer("("), true));
  GBuffer renamed;
  EXPECT_TRUE(GOTextMatch::BytesRegexFormat(GBuffer("Cyan"), GBuffer("(.*)"), GBuffer("X$1"), renamed));
  EXPECT_EQ(renamed.View(), "XCyan");
  // In Japanese these bytes are letters, too.
  const std::pair<const char*, const char*> kNames[] = {
      {"Pr\xE4gung", "XPrägung"}, {"Spot r\xF6t", "XSpot röt"}, {"GR\xDCN", "XGRÜN"}, {"\x93\xC1\x90\x46", "X特色"}};
  // The names come in single byte or Japanese encodings, and the renamed ones must come out as
  // UTF-8, each read in the encoding it was meant in.
  for (const auto& [name, expected] : kNames) {
    EXPECT_TRUE(GOTextMatch::BytesRegexFormat(GBuffer(name), GBuffer("(.*)"), GBuffer("X$1"), renamed));
    EXPECT_EQ(renamed.View(), expected);
  }
}

TEST_F(SupportTest, TextsAreComparedWithLists) {
  GTable<GString> matched;
  // Commas part the list, but a quoted entry may contain them, and a doubled quote in it stands
  // for one. This gives three entries: red, "big and van and Car. The first and last occur in the
  // text if case is ignored, and `matched` has them as the list spells them.
  EXPECT_TRUE(
      GOVTextCompare::TextContains(Text("Red, \"big\" car"), Text("\"red, \"\"big\" , van,Car"), false, &matched));
  EXPECT_EQ(matched, (GTable<GString>{Text("red, \"big"), Text("Car")}));
  // Quotes within an entry that does not begin with one are plain characters, here inches.
  EXPECT_TRUE(GOVTextCompare::TextContains(Text("A 24\" x 36\" Poster"), Text("24\" x 36\" poster"), false));
  EXPECT_TRUE(GOVTextCompare::TextContains({}, {}, true));
  EXPECT_TRUE(GOVTextCompare::TextEquals(Text("No 12"), Text("no \\d+"), false, true));
  EXPECT_FALSE(GOVTextCompare::TextEquals(Text("No 12"), Text("no \\d+"), true, true));
  // A u followed by the combining mark U+0308 equals the single letter ü. The pattern below relies
  // on that as well: its dot stands for one character and has to take both.
  EXPECT_TRUE(GOVTextCompare::TextEquals(Text("GRU\u0308N"), Text("gr\u00FCn"), false, false));
  EXPECT_TRUE(GOVTextCompare::TextEquals(Text("Gru\u0308n"), Text("Gr.n"), true, true));
}

TEST_F(SupportTest, KindsOfSpaces) {
  EXPECT_EQ(GOListColorSpaceKinds({kGOKindDeviceGray, kGOKindICCRGB}, false), (GOColorSpaceKinds{0, 2, 7, 8, 3, 5}));
  EXPECT_EQ(GOColorSpaceKindMessages({3, 4, 5, 6, 7, 8}).GetLast().ToString().ToUTF8(), "ICC tagged");
  EXPECT_TRUE(GOColorSpaceMatchesKinds({kGOKindDeviceRGB}, *GOColor::RGB(0, 0, 0).GetColorSpace()));
  // The colour is DeviceRGB, not ICC, and the number 77 that names no kind of space must do no
  // harm.
  EXPECT_FALSE(GOColorSpaceMatchesKinds({kGOKindICCRGB, 77}, *GOColor::RGB(0, 0, 0).GetColorSpace()));
}

TEST_F(SupportTest, VariablesAreTranslatedOnce) {
  const auto document =
      Open("info /Title(%Page Count% of 5%) & next & page /TrimBox[0 0 100 50]/BleedBox[0 0 0 0]/Rotate 90");
  const std::pair<const char*, const char*> kCases[] = {
      {"9% %page number;offset=10;padding=4%/%Page Count%", "9% 0012/2"},
      {"%Page Number;offset=-2%", "0"},
      {"%Document Title%%Page Number%", "%Page Count% of 5%2"},
      {"%Page Box Dimensions;box=Trim%", "50 x 100 pt"},
      {"%Page Box Dimensions;box=Bleed%", "200 x 200 pt"},
      {"%Page Number;padding=3", "%Page Number;padding=3"},
  };
  // All cases run on the second of two pages. Page number 2 plus 10 is 12, padded to 0012; 2 minus
  // 2 is 0. The title contains a variable itself, which stays as it is, because inserted text is
  // not translated again. The trim box of 100 x 50 is turned by 90 degrees to 50 x 100, and the
  // empty bleed box gives way to 200 x 200. Without its closing percent sign a variable is left as
  // plain text.
  for (const auto& row : kCases) {
    GString text = Text(row.first);
    GOVVariableTranslator::TranslateForPage(document->GetPage(1).Get(), text);
    EXPECT_EQ(text.ToUTF8(), row.second);
  }
}

TEST_F(SupportTest, VariablesHaveAStoredForm) {
  GString text = Text("%#l of %#P, %#F");
  // The old form keeps the offset outside the text, so it is passed in here as 2 and written into
  // the variable. Going back takes it out again and returns it separately.
  GOVTextVariables::UpgradeVariables(text, 2);
  EXPECT_EQ(text.ToUTF8(), "%Page Number;padding=6;offset=2% of %Page Count%, %Full Document Path%");
  std::int32_t offset = 0;
  EXPECT_TRUE(GOVTextVariables::DowngradeVariables(text, offset));
  EXPECT_EQ(text.ToUTF8(), "%Padded Page Number% of %Page Count%, %Full Document Path%");
  EXPECT_EQ(offset, 2);
  text = Text("%Page Number;offset=2% %Page Number%");
  // There is room for one offset only, and these two page numbers have different ones, so the call
  // has to refuse.
  EXPECT_FALSE(GOVTextVariables::CollapseVariables(text, offset));
}

TEST_F(SupportTest, PlacementIsReadBack) {
  const GPositionSupport::Placement written{GOPage::kTrimBox, GPositionSupport::kTopLeft, GPositionSupport::kTopMiddle,
                                            1.25, -2};
  GPositionSupport::Placement read;
  // A text with just one of the entries is refused.
  EXPECT_FALSE(read.FromText(Text("#BEGINDICT\r\"XOffset\" \"1\"\r#ENDDICT\r")));
  EXPECT_TRUE(read.FromText(written.ToText()));
  EXPECT_TRUE(read == written);
  EXPECT_NE(written.ToText().ToUTF8().find("\"XOffset\" \"1.25\"\r"), std::string::npos);
}

TEST_F(SupportTest, ASampleTakesAnotherNumber) {
  const auto document = Open("BT /F1 10 Tf (Page 3) Tj ET BT /F1 10 Tf 50 0 Td (of 12) Tj ET");
  GOCloneStrategyShallow shallow;
  GOVGrabbedTextInfo::Texts texts;
  for (const std::int32_t i : {0, 1}) texts.Append(GOClone(ObjectAt<GOText>(*document, i), shallow));
  const GOVGrabbedTextInfo sample(std::move(texts), {}, {});
  // The digits "3" and "12" are the two runs, counted from 1.
  EXPECT_EQ(sample.GetDigitRunCount(), 2);
  EXPECT_TRUE(sample.CanShow(1, Text("10")));
  // The font of the sample has no such letter.
  EXPECT_FALSE(sample.CanShow(1, Text("Ж")));
  const GOVGrabbedTextInfo::Texts built = sample.BuildReplacedTexts(1, Text("10"));
  EXPECT_EQ(built[0]->CollectCodes().View(), "Page 10");
  // "10" is one digit longer than "3". A Helvetica digit is 0.556 of the size wide, so at 10
  // points the text that follows has to move by 5.56.
  EXPECT_NEAR(built[1]->GetMatrix().e, 5.56, 0.001);
  EXPECT_EQ(sample.BuildReplacedTexts(2, Text("7"))[1]->CollectCodes().View(), "of 7");
}

class CarrierOfSettings final : public GOVClass<CarrierOfSettings, GOVDefaultChange> {
 public:
  // The same function serves for writing and for reading. The numbers identify each value in the
  // store, so they have to stay the same in both directions.
  void Fields(GOVFields& f) override {
    const GOVSettingsCarrier carrier(f, 77);
    carrier.FillColor(0, fill);
    carrier.StrokeColor(1, stroke);
    carrier.Font(2, font);
  }

  GOColor fill, stroke;
  GSharedObject<GOFontResource> font;
};

TEST_F(SupportTest, TheRepositoryKeepsObjectsInItsFile) {
  const GPathName path = folder_ / "repository.pdf";
  const auto source = Open("BT /F1 9 Tf (a) Tj ET");
  // The store outlives both repositories. The first is saved and closed at the end of the block,
  // so the second has nothing but the file to read from.
  GSettingsStore store{GADict(GAGetDefaultDoc())};
  {
    GSettingsRepository repository(path);
    CarrierOfSettings written;
    written.fill = written.stroke = GOColor::Gray(0.5);
    written.font = ObjectAt<GOText>(*source, 0).GetFont();
    written.WriteSettings(store, &repository);
    written.fill = GOColor::RGB(1, 0, 0);
    written.stroke = GOColor();
    // Writes the same settings a second time; the new values have to replace the old ones.
    written.WriteSettings(store, &repository);
    repository.GetDocument().Save(GADocSaveParams());
  }
  GSettingsRepository repository(path);
  CarrierOfSettings read;
  // Starts with a colour, to prove that a stroke stored without one really clears it.
  read.stroke = GOColor::Gray(1);
  read.ReadSettings(store, &repository);
  EXPECT_TRUE(read.fill.Equals(GOColor::RGB(1, 0, 0)));
  EXPECT_FALSE(read.stroke.HasColorSpace());
  ASSERT_TRUE(read.font);
  EXPECT_NE(DescribeObject(read.font->GetObject()).find("Helvetica"), std::string::npos);
  EXPECT_EQ(repository.RenewUniqueName(GBuffer("1234__20261219135501_7")).View(), "1234__20261219135501_1");
  // 4 characters for the name, 2 underscores, 14 digits, another underscore and one digit make 22.
  EXPECT_EQ(repository.MakeUniqueName(GBuffer("1234")).GetLength(), 22);
  EXPECT_EQ(repository.ListEntryNames().GetCount(), 3);
}

TEST_F(SupportTest, TheRepositoryPassesOverBrokenMarks) {
  const auto document =
      Open("/NVRL:Repository<</ID 1>>BDC 0 0 9 9 re f EMC /NVRL:Repository<</ID(a)>>BDC 0 0 9 9 re f EMC");
  // The ID of the first mark is a number instead of a string. It is passed over, and the one after
  // it is still found.
  EXPECT_EQ(GSettingsRepository(*document).ListEntryNames(), GTable<GBuffer>{GBuffer("a")});
}

TEST_F(SupportTest, PaintsChangeAllOrNothing) {
  const auto document = Open("0.5 g 0 0 9 9 re B 0 0 9 9 re S /Im0 Do");
  const GOVPaints both(ObjectAt<GOElement>(*document, 0));
  // Succeeds for the fill and throws for the stroke. The new fill colour must not reach the object
  // then: the grey of 0.5 has to survive. If only the fill is asked for, the change goes through
  // and the result names that side.
  const auto failsAtStroke = [](GOColor& color, GOVSide side) {
    if (side == kGOVStroke) throw GException();
    color = GOColor::Gray(1);
    return true;
  };
  EXPECT_THROW(both.ChangeColors(failsAtStroke), GException);
  EXPECT_EQ(both.GetColor(kGOVFill).View()[0], 0.5);
  EXPECT_EQ(both.ChangeColors(failsAtStroke, kGOVFill), kGOVFill);
  // A path that is only stroked has no fill space, while an image answers with its own space as
  // the fill.
  EXPECT_FALSE(GOVPaints(ObjectAt<GOElement>(*document, 1)).GetSpace(kGOVFill));
  EXPECT_EQ(GOVPaints(ObjectAt<GOElement>(*document, 2)).GetSpace(kGOVFill)->GetComponentCount(), 3);
}

TEST_F(SupportTest, BoxesFollowFormsAndClips) {
  const auto document = Open(
      "q 2 0 0 2 100 100 cm /Fm0 Do Q 300 0 9 9 re f & form <</BBox[0 0 30 30]>> 5 5 40 40 re W n 0 10 20 40 re W n "
      "0 0 50 50 re f 90 90 5 5 re W n 0 0 50 50 re f");
  const GSharedObject<GOPage> page = document->GetPage(0);
  GOVGetClippedBoundingBox visible(false), all(false, GOVGetClippedBoundingBox::kNoLimit);
  page->Accept(visible);
  page->Accept(all);
  // Within the form, the BBox and both clips leave x from 5 to 20 and y from 10 to 30. Doubled and
  // moved by 100 that is 110 to 140 and 120 to 160. The last path lies wholly outside its clip and
  // adds nothing. The rectangle at x 300 is off the page and counts only without the limit.
  EXPECT_EQ(visible.GetBox(), (GRect{110, 120, 140, 160}));
  EXPECT_EQ(all.GetBox(), (GRect{110, 0, 309, 160}));
  GOVGetFixedBoundingBox fixed(false, false), clipped(false, false);
  clipped.SetApplyClipping(true);
  page->Accept(fixed);
  page->Accept(clipped);
  // Without clipping the square of 50 in the form spans 100 to 200 each way. The rectangle at 300
  // does not touch it, so there is no common box.
  EXPECT_EQ(fixed.GetUnionBox(), (GRect{100, 0, 309, 200}));
  EXPECT_EQ(clipped.GetUnionBox(), (GRect{100, 0, 309, 160}));
  EXPECT_TRUE(fixed.GetCommonBox().IsEmpty());
}

TEST_F(SupportTest, TheLayerCollectorKnowsWhatItMissed) {
  const auto document = Open(
      "/Fm0 Do & form /OC/L BDC 0 0 9 9 re f EMC & res Properties /L 10 0 R & obj 10 <</Type/OCG/Name(L)>> & "
      "root /OCProperties<</OCGs[10 0 R]/D<<>>>> & next & /Missing Do");
  GOOCGroupList layers;
  GOVCollectLayers collector(layers);
  const auto context = GOContextGuard::GOContextGuardDocument(*document);
  document->GetPage(0)->Accept(collector);
  EXPECT_EQ(layers.GetCount(), 1);
  // The layer is used inside a form, which the collector has to enter. On the second page the form
  // is missing, and the collector must admit that its list may be incomplete.
  EXPECT_FALSE(collector.HasFailed());
  document->GetPage(1)->Accept(collector);
  EXPECT_TRUE(collector.HasFailed());
}

TEST_F(SupportTest, JavaScriptIsFoundInLoopsAndFields) {
  const std::pair<const char*, const char*> kCases[] = {
      {"root /Outlines 10 0 R & obj 10 <</First 10 0 R/Next 10 0 R/A 11 0 R>> & obj 11 <</S/URI/Next 11 0 R>>", ""},
      {"root /AcroForm<</Fields[10 0 R]>> & obj 10 <</Kids[10 0 R <</AA<</C<</S/JavaScript>>>>>>]>>", "document"},
      {"annot /Subtype/Link/A<</S/URI/Next[<</S/JavaScript>>]>> & page /AA<</O<</S/JavaScript>>>>", "page 1, annot 1"},
  };
  GOVTable table;
  table.Add<GOVSelectJavascript>();
  // The first case has an outline item and an action that point to themselves: the search must end
  // and find nothing. In the second the script hangs on a field that also lists itself among its
  // kids. In the third it follows another action.
  for (const auto& row : kCases) EXPECT_EQ(Selected(*Open(row.first), table), row.second) << row.first;
}

TEST_F(SupportTest, AnIsolatedClipMovesWithItsObjectAlone) {
  const std::string clips = "0 0 50 50 re W n 0 0 40 40 re W n ";
  const auto document = Open(clips + "/Im0 Do 0 0 9 9 re f");
  GOVTable table;
  // Image and path share two clips. The image and its clips are selected, the clips are isolated
  // and the image is moved. It then gets copies of the clips within its own q and Q, moved along
  // by 10, while the path keeps the originals in place.
  GOVScopes(table)
      .Add(GOVSelectType(GOVKinds::kImage))
      .Add(GOVSelectClipIfObjectSelected())
      .Or()
      .Add(GOVChangeIsolateClippaths())
      .Add(GOVChangeMatrix(GMatrix::Translation(10, 0)));
  RunVisitors(*document, table);
  ExpectContents(*document, "q 1 0 0 1 10 0 cm " + clips + "/Im0 Do Q " + clips + "0 0 9 9 re f");
}

TEST_F(SupportTest, AddedCopiesAreMarkedAndGetGroupsOfTheirOwn) {
  const auto source = Open("/Span BMC /NVRL:Group<</GroupID/Old>>BDC 0 0 9 9 re f EMC EMC");
  const auto document = Open("0 0 5 5 re f");
  GOCloneStrategyShallow shallow;
  GOVTable table;
  table.Add<GOVAddContentObject>(ObjectAt(*source, 0).Clone(shallow), GOVInsertCopies::kBack);
  table.Add<GOVSelectLastAdded>();
  EXPECT_EQ(Selected(*document, table), "path 1");
  // Copies inserted at the back come first in the contents, so the new object has index 0.
  const GOContentObject& copy = ObjectAt(*document, 0);
  ASSERT_EQ(copy.GetMarkedContent().GetCount(), 1);
  EXPECT_TRUE(GOHasGroupMark(copy));
  // The Span mark is dropped and the group mark gets a new ID, so that the copy doesn't join the
  // group of its source.
  EXPECT_EQ(DescribeObject(copy.GetMarkedContent()[0]->GetProperties()).find("Old"), std::string::npos);
}

TEST_F(SupportTest, GroupsInAFormThatDrawsItselfAreRenewed) {
  const auto document = Open(
      "/Fm0 Do & form <</Resources<</XObject<</Me 10 0 R>>>>>> /Me Do & "
      "stream 10 <</Subtype/Form/BBox[0 0 9 9]/Resources<</XObject<</Me 10 0 R>>>>>> "
      "/NVRL:Group<</GroupID/Old>>BDC 0 0 9 9 re f EMC /Me Do");
  GOGroupMap groups;
  // The form Me draws itself. Renewing must not follow that circle forever, and the one group is
  // counted once.
  GORenewGroupIDs(ObjectAt(*document, 0), groups);
  EXPECT_EQ(groups.GetCount(), 1);
}

TEST_F(SupportTest, InformsForgetTheDocumentBefore) {
  const GOVTable informs = MakeVisitors("1207: ; 1209: ; 1213:");
  RunVisitors(*Open("1 0 0 rg 0 0 9 9 re f & next BT /F1 9 Tf (a) Tj ET"), informs);
  // The same table runs over a second document. Neither the pages, the RGB colour nor the font of
  // the first may appear.
  EXPECT_EQ(RunVisitors(*Open("0 g 0 0 9 9 re f"), informs).GetText(),
            "1 1 & Device grayscale color space 1 & No fonts & Device grayscale color space (1x on page 1)");
}

TEST_F(SupportTest, ANestedSelectionEndsWithItsScope) {
  const auto document = Open("0 0 9 9 re f /Im0 Do");
  const GSharedObject<GOPage> page = document->GetPage(0);
  // Selects the path in an outer selection. The scope below lays its own on top, in which only the
  // image is selected and removed. When it ends, the outer selection has to be there again.
  ObjectAt(*document, 0).PushSelection(true);
  GOVSelectType images(GOVKinds::kImage);
  EXPECT_TRUE(GOVNested::Selects(images, ObjectAt(*document, 1)));
  {
    GOVSelectionScope scope(*page);
    scope.And(images);
    GOVDefaultRemove remover;
    GOVNested::Run(remover, *page);
  }
  EXPECT_EQ(page->GetContent()->GetObjectCount(), 1);
  EXPECT_TRUE(ObjectAt(*document, 0).IsSelected());
}

TEST_F(SupportTest, RollBringsAnEarlierAnswerBack) {
  GOVTable table;
  // Two answers lie on the stack, the images and then none. Rolling two entries by one brings the
  // images back to the top.
  GOVScopes(table).Add(GOVSelectType(GOVKinds::kImage)).None().Add(GOVSelectOperatorRoll(2, 1));
  EXPECT_EQ(Selected(*Open("0 0 9 9 re f /Im0 Do"), table), "image 1");
}

TEST_F(SupportTest, NoColourLevelOutlivesItsPage) {
  const std::int32_t depth = GCColorManipulation::Instance()->GetDepth();
  for (const char* list : {"4804", "4805", "4804 ; 4804 ; 4805"}) {
    RunVisitors(*Open("next"), MakeVisitors(list));
    // Whatever a list does to the colour levels, the depth has to be back where it was after the
    // page, even with the first visitor run twice.
    EXPECT_EQ(GCColorManipulation::Instance()->GetDepth(), depth) << list;
  }
}

// The patterns, clips, soft masks and forms of a page go along, each once.
TEST_F(SupportTest, AMovedPageLooksTheSame) {
  const std::string parts =
      " & form /Pattern cs /T0 scn 40 0 30 30 re f /Fm1 Do & form 0 40 20 20 re W n 0 0 99 99 re f & pattern 0 0 3 3 "
      "re f"
      " & res ColorSpace /U[/Pattern/DeviceRGB] & res Pattern /U0 10 0 R & stream 10 <</PatternType 1/PaintType "
      "2/TilingType 1"
      "/BBox[0 0 8 8]/XStep 8/YStep 8/Resources<<>>>> 0 0 4 4 re f & res ExtGState /M<</SMask<</S/Alpha/G 11 0 R>>>>"
      " & stream 11 <</Subtype/Form/BBox[0 0 200 200]/Group<</S/Transparency>>>> 110 110 20 20 re f";
  const auto document = Open(
      "/Fm0 Do /U cs 1 0 0 /U0 scn 0 80 40 40 re f /Pattern cs /P0 scn 80 0 60 60 re f "
      "/M gs 0 g 100 100 60 60 re f" +
      parts);
  // Renders a window of 170 x 170 pixels of the page as it is now. At 72 dpi a pixel is one point,
  // so a move by whole points shifts the picture by whole pixels.
  const auto render = [&](const char* origin) {
    const std::string file = Save(*document).GetNative();
    EXPECT_EQ(std::system(
                  ("pdftoppm -r 72 -W 170 -H 170 " + std::string(origin) + ' ' + file + " > " + file + ".ppm").c_str()),
              0);
    return ReadTestFile(GPathName(GString::FromUTF8(file + ".ppm")));
  };
  const auto before = render("-x 0 -y 30");
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("1002:1=[1 0 0 1 13 7]")).failures, 0);
  // The page moved 13 to the right and 7 up. Pixel rows count downwards, so the window follows
  // from 0, 30 to 13, 23. The files must then be equal byte for byte.
  EXPECT_TRUE(render("-x 13 -y 23") == before);
}

}  // namespace
