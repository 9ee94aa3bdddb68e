/*
 * Feeds short content streams to the content parser and compares the objects, state and error
 * codes that come out. Parse puts the operators on a page with fixed resources, and Describe turns
 * each object back into compact text, so that ExpectObjects can compare a whole page with one
 * string. Tests of the graphics state go through PathAfter, which paints one more path and looks
 * at the state it received.
 */
#include "PDFObjectLayer/content/GOContentParser.h"

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/content/GOHeldContents.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/PDFObjectLayer/SegmentText.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

std::string RepeatedOperators(const std::string& text, int times) {
  std::string all;
  for (int i = 0; i < times; ++i) all += text;
  return all;
}

class GOContentParserTest : public ContentTest {
 protected:
  using Cases = std::initializer_list<std::pair<std::string, std::string>>;

  // Among the resources /N is an uncoloured tiling that takes its colour from the operands, and /U
  // the pattern space with DeviceRGB beneath it. With failure given, only the code is kept and the
  // content read so far is returned.
  GOContent& Parse(const std::string& content, std::int32_t* failure = nullptr) {
    const std::string cell =
        "/PatternType 1 /TilingType 1 /BBox [0 0 9 9] /XStep 9 /YStep 9 /Resources <<>> /PaintType ";
    Load(content,
         "/Font << /F << /Type /Font /Subtype /Type1 /BaseFont /X /FirstChar 65 /LastChar 65 /Widths [500] >> >> "
         "/ColorSpace << /U [/Pattern /DeviceRGB] /P /Pattern >> /Pattern << /C 10 0 R /N 11 0 R >> "
         "/Properties << /p << /A 1 >> >> /ExtGState << /G << /LW 7 >> >> /XObject << /M 12 0 R >>",
         StreamObject(10, cell + "1", "") + StreamObject(11, cell + "2", "") +
             StreamObject(12, "/Subtype /Image /Width 1 /Height 1 /ImageMask true", "x"));
    try {
      Page().GetContent();
    } catch (const GException& exception) {
      if (!failure) throw;
      *failure = exception.GetCode();
    }
    return *Page().ReadContent();
  }

  static std::string DescribeClip(const GOClippingObject& clip) {
    if (const auto* path = dynamic_cast<const GOClipPath*>(&clip)) {
      return " {" + SegmentText(*path) + (path->GetFillRule() == kGOEvenOdd ? " W*}" : " W}");
    }
    // A group becomes its members in order. The cast to a reference throws for a clip of neither
    // kind, so that none goes unnoticed.
    std::string text;
    for (const GOClipRef& member : dynamic_cast<const GOClippingGroup&>(clip).GetMembers())
      text += DescribeClip(*member);
    return text;
  }
  // @ marks properties named in the resources, # a dictionary written in the content, and the
  // number counts the entries: /B /p BDC gives /B@1.
  static std::string DescribeMark(const GOMarkOperands& mark) {
    const std::string tag = "/" + std::string(mark.GetTag().View());
    if (!mark.HasProperties()) return tag;
    return tag + (mark.GetPropertiesResource() ? "@" : "#") +
           std::to_string(GADict::FromObject(mark.GetProperties()).GetCount());
  }
  static std::string Describe(const GOContentObject& object) {
    // Indexed by stroked and then by the numeric fill mode, which must run none, even-odd,
    // winding: a stroked path with mode 1 gives B*.
    constexpr const char* kPainting[2][3] = {{" n", " f*", " f"}, {" S", " B*", " B"}};
    std::string text;
    for (const auto& property : object.GetMarkedContent()) text += DescribeMark(*property) + ": ";
    if (const auto* path = dynamic_cast<const GOPath*>(&object)) {
      text += SegmentText(*path) + kPainting[path->IsStroked()][path->GetFillMode()];
      return path->GetClipping() ? text + DescribeClip(*path->GetClipping()) : text;
    }
    if (const auto* mark = dynamic_cast<const GOMark*>(&object)) {
      return text + DescribeMark(mark->GetOperands()) + (mark->GetKind() == GOMark::kPoint ? " point" : " empty");
    }
    if (const auto* image = dynamic_cast<const GOInlineImage*>(&object))
      return text + "BI " + image->GetEncodedData().ToStdString();
    if (const auto* code = dynamic_cast<const GOInlinePS*>(&object))
      return text + "PS " + code->GetData().ToStdString();
    return text + (object.IsKind(GOObjectKind::kText) ? "text" : "other");
  }
  void ExpectObjects(Cases cases) {
    for (const auto& [content, expected] : cases) {
      const GOContent& parsed = Parse(content);
      std::string text;
      for (std::int32_t i = 0; i < parsed.GetObjectCount(); ++i)
        text += (i > 0 ? "; " : "") + Describe(parsed.GetObjectAt(i));
      EXPECT_EQ(text, expected) << content;
    }
  }
  // Parse runs inside the argument and is therefore finished before ObjectAt looks for the added
  // rectangle, the last object of the page.
  const GOPath& PathAfter(const std::string& operators) {
    return ObjectAt<GOPath>(Parse(operators + " 0 0 9 9 re B").GetObjectCount() - 1);
  }
};

TEST_F(GOContentParserTest, Paths) {
  // A line after re or h starts a new subpath at the old start, after 1 2 3 4 re the corner 1 2.
  // Stroking drops a lone move, except after 1 J, the round cap. Operators take the last operands:
  // in 1 2 3 w m the width gets 3 and m still finds 1 2.
  ExpectObjects({
      {"1 1 m 2 2 l 1 2 3 4 5 6 c 7 8 9 9 v 1 2 3 4 y b*", "1 1 m 2 2 l 1 2 3 4 5 6 c 7 8 9 9 v 1 2 3 4 y h B*"},
      {"1 1 m 9 0 l h h 5 5 l S", "1 1 m 9 0 l h | 1 1 m 5 5 l S"},
      {"1 2 3 4 re 5 5 l s 0 0 1 1 re n f", "1 2 3 4 re | 1 2 m 5 5 l h S; 0 0 1 1 re n"},
      {"5 5 m S 5 5 m 5 5 l h 1 1 0 0 re S 0 0 m n 1 2 l S", ""},
      {"5 5 m 0 0 m 1 1 l 7 7 m h 2 2 3 3 re S", "0 0 m 1 1 l | 2 2 3 3 re S"},
      {"1 J 5 5 m S", "5 5 m S"},
      {"7 7 m 0 0 m 9 0 l 5 5 m 6 6 m F 5 5 m f", "7 7 m | 0 0 m 9 0 l f; 5 5 m f"},
      {"1 2 3 w m 4 4 l S 0 0 m 1 1 l", "1 2 m 4 4 l S"},
  });
}

TEST_F(GOContentParserTest, Clips) {
  // W takes effect only after the painting operator behind it: 0 0 9 9 re W* f is painted
  // unclipped and the next path carries the clip. A lone move is dropped from a clip with other
  // segments but kept where it is the whole clip.
  ExpectObjects({
      {"q 0 0 9 9 re 5 5 m W n 1 1 1 1 re f Q 2 2 2 2 re f", "1 1 1 1 re f {0 0 9 9 re W}; 2 2 2 2 re f"},
      {"0 0 9 9 re W* f 0 0 m W n 1 1 1 1 re S", "0 0 9 9 re f; 1 1 1 1 re S {0 0 9 9 re W*} {0 0 m W}"},
      // Without a path there is nothing to clip by, now or later.
      {"W n 0 0 1 1 re f 5 5 1 1 re f", "0 0 1 1 re f; 5 5 1 1 re f"},
  });
}

TEST_F(GOContentParserTest, MarkedContent) {
  // A sequence around nothing becomes an empty mark, but /A, which holds /B, gets none of its own.
  // The dictionary that MP leaves unused becomes the properties of the later DP, hence /Z#1.
  ExpectObjects({
      {"/A BMC /B /p BDC 0 0 1 1 re f EMC 1 1 1 1 re f EMC EMC 2 2 1 1 re f",
       "/A: /B@1: 0 0 1 1 re f; /A: 1 1 1 1 re f; 2 2 1 1 re f"},
      {"/A BMC /B <</MCID 3>> BDC EMC EMC /C /p BDC EMC", "/A: /B#1 empty; /C@1 empty"},
      {"/A BMC 0 0 1 1 re W n EMC", ""},
      {"<</A 1>> /X MP /Y /Z DP", "/X point; /Z#1 point"},
      {"/T <</A null /B [1 null <</C (x)>> Q] 5 /D /E true /F>> DP", "/T#2 point"},
      {"/T /missing DP", "/T point"},
  });
  EXPECT_TRUE(Page().GetContent()->HasSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing));
}

TEST_F(GOContentParserTest, OtherObjects) {
  const std::string deflated("x\x9CK\4\0\0b\0b", 9);
  const std::string fax("\x2F\x78\x00\x80\x08", 5);  // two rows and the end-of-block marker
  // EI may occur in the data, so the end is worked out where possible. Eight pixels of 8 bits make
  // 8 bytes, exactly a EI EIb. In the run-length case byte 5 announces 5 + 1 = 6 literal bytes, a
  // EI b, and \x80 ends the data. With /Brotli the first EI ends it, although 9 * 9 pixels would
  // take 81 bytes.
  ExpectObjects({
      {"BT /F 9 Tf (A) Tj (A) Tj [(A)] TJ [(A)] TJ ET (/F) 9 Tf BT (A) Tj", "text; text; text; text"},
      {"(code) PS 1 0 d0 EI /M Do BX Tj EX", "PS code; other; other"},
      {"BI /W 8 /H 1 /BPC 8 /CS /G ID a EI EIb EI 0 0 1 1 re f", "BI a EI EIb; 0 0 1 1 re f"},
      {"BI /W 2 /H 1 /BPC 8 /CS /G ID\r\na EI", "BI \na"},
      {"BI /W 1 /H 1 /BPC 8 /CS /G /F /Fl ID\r\n" + deflated + " EI", "BI " + deflated},
      {"BI /W 2 /H 1 /BPC 8 /CS /G /F [/AHx] ID 0102>EI", "BI 0102>"},
      {"BI /W 9 /H 9 /BPC 8 /CS /G /F /Brotli ID ab EI 0 0 1 1 re f", "BI ab; 0 0 1 1 re f"},
      {"BI /W 10 /H 9 /IM true /F /CCF /DP << /K -1 /Columns 10 >> ID " + fax + " EI 0 0 1 1 re f",
       "BI " + fax + "; 0 0 1 1 re f"},
      {"BI /W 6 /H 9 /BPC 8 /CS /G /F /RL ID \5a EI b\x80 EI 0 0 1 1 re f", "BI \5a EI b\x80; 0 0 1 1 re f"},
  });
}

TEST_F(GOContentParserTest, LineStateAndMatrix) {
  // The second cm works in the coordinates of the first, so its shift of 5 becomes 2 * 5 + 1 = 11.
  // 2.5 J counts as 2, the square cap, while 3 J and -1 j are out of range and change nothing.
  // Width 7 comes from /G, as Q undoes 1 w.
  const GOPath& path =
      PathAfter("2 0 0 2 1 1 cm 1 0 0 1 5 5 cm /G gs 2.5 J 3 J 1 j -1 j 4 M 6 i [3 2 (x) 1] 1 d q 1 w Q /I ri");
  EXPECT_EQ(path.GetMatrix(), (GMatrix{2, 0, 0, 2, 11, 11}));
  EXPECT_EQ(NumbersText(std::array{path.GetLineWidth(), path.GetMiterLimit(), path.GetFlatness(), path.GetDashPhase()}),
            "7 4 6 1");
  EXPECT_EQ(path.GetLineCap(), kGOSquareCap);
  EXPECT_EQ(path.GetLineJoin(), kGORoundJoin);
  EXPECT_EQ(path.GetDashArray(), (GTable<double>{3, 2}));
  EXPECT_EQ(path.GetRenderingIntent(), "I"_name);
  // A Q without its q still discards the 5 and leaves the initial width 1.
  EXPECT_EQ(PathAfter("5 w Q " + std::string(400, '9') + " J").GetLineWidth(), 1);
}

TEST_F(GOContentParserTest, Colours) {
  using enum GOColorSpaceResource::ColorSpaceType;
  // Choosing a space sets its initial colour, 0 0 0 1 for DeviceCMYK. Between BX and EX the
  // unknown foo is dropped with its operands. Q has to bring back /U, or 0 1 0 would be read in
  // DeviceGray.
  const std::tuple<const char*, GOColorSpaceResource::ColorSpaceType, const char*> cases[] = {
      {"1 0 0 rg 0 0 0 1 K .5 g", kDeviceGray, "0.5"},
      {"/DeviceCMYK cs", kDeviceCMYK, "0 0 0 1"},
      {"/DeviceRGB cs BX 1 0 0 /x [1] foo EX 0 0 1 sc", kDeviceRGB, "0 0 1"},
      {"/Pattern cs /C scn", kTilingPattern, ""},
      {"/P cs /C scn", kTilingPattern, ""},
      {"/U cs 1 0 0 /N scn q /DeviceGray cs Q 0 1 0 /N scn", kUncoloredTilingPattern, "0 1 0"},
      {"/Pattern cs 1 0 0 0 k 0 1 0 0 scn", kDeviceCMYK, "0 1 0 0"},
  };
  for (const auto& [operators, family, value] : cases) {
    const GOColor& color = PathAfter(operators).GetFillColor();
    EXPECT_EQ(color.GetColorSpace()->GetFamily(), family) << operators;
    EXPECT_EQ(NumbersText(color.View()), value) << operators;
  }
  EXPECT_EQ(NumbersText(PathAfter(".1 G .5 g .2 G .7 g .5 g").GetStrokeColor().View()), "0.2");
}

TEST_F(GOContentParserTest, ObjectsShareTheirRecords) {
  Parse(RepeatedOperators("/U cs 1 0 0 /N scn 1 w 0 0 1 1 re f 0 g 0 0 1 1 re S ", 2));
  for (const int first : {0, 1}) {
    EXPECT_TRUE(ObjectAt<GOPath>(first).GetColorState() == ObjectAt<GOPath>(first + 2).GetColorState());
    EXPECT_TRUE(ObjectAt<GOPath>(first).GetLineState() == ObjectAt<GOPath>(first + 2).GetLineState());
  }
}

TEST_F(GOContentParserTest, FormsTellWhichColoursTheyInherit) {
  // A colour is inherited when something is painted before the form sets it. In the second row Q
  // undoes 0 G, so the stroke is inherited again; in the last row q passes on what was set. An
  // image mask uses the fill colour alone.
  const std::tuple<const char*, bool, bool> cases[] = {
      {"0 0 1 1 re B", true, true},
      {"0 g q 0 G Q 0 0 1 1 re B", false, true},
      {"BI /W 1 /H 1 /IM true ID x EI", true, false},
      {"0 g 0 G q 0 0 1 1 re B", false, false},
  };
  for (const auto& [content, fill, stroke] : cases) {
    Load("/X Do", "/XObject << /X 10 0 R >>", FormObject(10, content));
    GOForm& form = ObjectAt<GOForm>(0);
    EXPECT_FALSE(form.IsContentLoaded());
    form.GetContent();
    EXPECT_EQ(std::pair(form.UsesInheritedFill(), form.UsesInheritedStroke()), std::pair(fill, stroke)) << content;
  }
}

TEST_F(GOContentParserTest, ChangesAreTrackedOnlyAfterwards) {
  GOContent& content = Parse("/U cs 1 0 0 /N scn 0 0 1 1 re W f");
  EXPECT_TRUE(content.IsComplete());
  EXPECT_FALSE(content.IsModified());
  ObjectAt<GOPath>(0).GetSubPathAt(0).Open();
  EXPECT_TRUE(content.IsModified());
}

TEST_F(GOContentParserTest, FailuresKeepWhatWasRead) {
  // Nests 100000 deep must end with a code and not exhaust the call stack. The large image needs
  // about 4.6e18 pixels of 8 bytes, more than 64 bits can count, so a length that wrapped around
  // might be satisfied by one of the EI.
  const std::pair<std::string, std::int32_t> cases[] = {
      {"1 m", 1110000},
      {"3 0 d", 1110000},
      {"/T BDC", 1110000},
      {"<</A [1", 1110001},
      {"<</A " + std::string(100000, '['), 1110001},
      {"<</A", 1110002},
      {RepeatedOperators("<</A", 100000), 1110002},
      {"BI /W 1", 1110003},
      {"BI /W 2147483647 /H 2147483647 /BPC 16 /CS /CMYK ID " + RepeatedOperators("EI ", 1000), 1110003},
      {"[/A 1] 0 d", 1110004},
      {"[[", 1110004},
      {"(A) Tj", 1110005},
      {"BX EX EX foo", 1110005},
      {RepeatedOperators("/A BMC ", 100000), 1110006},
      {"BT (A", 1110008},
      {"<41", 1110008},
      {"/x gs", 1111000},
      {"/x CS", 1111001},
      {"/x Do", 1111002},
      {"/x 1 Tf", 1111003},
      {"/x sh", 1111005},
      {"/Pattern CS /x SCN", 1111006},
  };
  for (const auto& [operators, code] : cases) {
    std::int32_t failure = 0;
    // The rectangle is whole before the failure and must survive it as the one object. Its
    // 3000000000 exceeds a signed 32-bit integer, which is noted as an issue without stopping the
    // parser.
    const GOContent& content = Parse("0 0 1 3000000000 re f " + operators, &failure);
    EXPECT_EQ(failure, code) << operators.substr(0, 40);
    EXPECT_EQ(content.GetObjectCount(), 1);
    EXPECT_FALSE(content.IsComplete());
    EXPECT_TRUE(content.HasSyntaxIssue(GOContentSyntaxIssue::kIntegerTooLarge));
  }
}

TEST_F(GOContentParserTest, ArraysThatNoOperatorTakesDoNoHarm) {
  const GOContent& content = Parse("[1 /two (three) <</four [5]>> true] q Q 0 0 1 1 re f");
  EXPECT_EQ(content.GetObjectCount(), 1);
  EXPECT_TRUE(content.IsComplete());
}

TEST_F(GOContentParserTest, OfTooManyComponentsTheLastOnesCount) {
  Parse(".1 .2 .5 sc 0 0 1 1 re f");
  const GOColor& color = ObjectAt<GOPath>(0).GetFillColor();
  EXPECT_EQ(color.View().size(), 1u);
  EXPECT_EQ(color.View()[0], .5);
}

TEST_F(GOContentParserTest, DeepNests) {
  EXPECT_FALSE(Parse(RepeatedOperators("q ", 28)).HasSyntaxIssue(GOContentSyntaxIssue::kNestingTooDeep));
  EXPECT_TRUE(Parse(RepeatedOperators("q ", 29)).HasSyntaxIssue(GOContentSyntaxIssue::kNestingTooDeep));
  // Each W clips only after its f, so path i carries the clips of the i paths before it, and
  // object 9999 has 9999.
  Parse(RepeatedOperators("q 0 0 9 9 re W f ", 10000));
  EXPECT_EQ(dynamic_cast<GOClippingGroup&>(*ObjectAt<GOPath>(9999).GetClipping()).GetCount(), 9999);
}

// Each time it is drawn, a form has a content of its own.
TEST_F(GOContentParserTest, SmallFilesRepeatNoHugeForms) {
  Load("");
  // These 50 MiB of blanks shrink to little when packed twice. The bytes are read back still
  // encoded, as the form below names both filters for them.
  const std::string blanks(50 << 20, ' ');
  const GAStream packed(document_->GetGADocRef(), GADict(document_->GetGADocRef()), GBuffer(blanks),
                        {GAFlateFilterImp::Create(), GAFlateFilterImp::Create()});
  GBuffer data;
  GInStreamReadAll(*packed.GetInStream(false), data);
  const std::string form = FormObject(10, data.ToStdString(), "/Filter [/FlateDecode /FlateDecode]");
  const auto countWhole = [&] {
    int whole = 0;
    for (std::int32_t i = 0; i < Page().GetContent()->GetObjectCount(); ++i)
      whole += ObjectAt<GOForm>(i).ReadContent()->IsComplete();
    return whole;
  };
  std::unique_ptr<GODocument> other;  // takes no room of the next one
  GSharedObject<GOPage> otherPage;
  for (int turn = 0; turn < 2; ++turn) {
    Load(RepeatedOperators("/X Do ", 9), "/XObject << /X 10 0 R >>", form);
    // Two forms of 50 MiB on top of these 700 still fit and are read whole; the other seven are
    // cut short. The second turn finds 2 again while the first document is alive, as each document
    // counts for itself.
    GOHeldContents::Add(*Page().GetContent(), document_->GetGADocRef(), 700 << 20);  // as if more had been read
    EXPECT_EQ(countWhole(), 2);
    if (turn == 0) otherPage = document_->GetPage(0), other = std::move(document_);
  }
}

TEST_F(GOContentParserTest, RingsEndAndOtherPagesAreRead) {
  struct Counter : GOVCollector {
    Counter() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}
    void VisitPath(GOPath&) override { ++paths; }
    int paths = 0;
  };
  const std::string resources = "/Resources 9 0 R ", fill = " 0 0 9 9 re f";
  // The first four pages share resource dictionary 9 with the form, cell, mask group and glyph
  // that it lists, so each of these uses itself before it fills a rectangle.
  LoadPages(
      {{"/X Do", "9 0 R"},
       {"/Pattern cs /P scn" + fill, "9 0 R"},
       {"/G gs" + fill, "9 0 R"},
       {"BT /T 9 Tf (a) Tj ET", "9 0 R"},
       {"]"},
       {fill}},
      "9 0 obj << /XObject << /X 10 0 R >> /Pattern << /P 11 0 R >> /ExtGState << /G << /SMask << /S /Alpha /G 12 0 R "
      ">> >> >> "
      "/Font << /T << /Type /Font /Subtype /Type3 /FontBBox [0 0 1 1] /FontMatrix [1 0 0 1 0 0] /FirstChar 97 "
      "/LastChar 97 "
      "/Widths [1] /Encoding << /Differences [97 /a] >> /CharProcs << /a 13 0 R >> " +
          resources + ">> >> >> endobj " + FormObject(10, "/X Do" + fill, resources) +
          StreamObject(11, resources + "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 9 9] /XStep 9 /YStep 9",
                       "/Pattern cs /P scn" + fill) +
          FormObject(12, "/G gs" + fill, resources + "/Group << /S /Transparency >>") +
          StreamObject(13, "", "1 0 d0 BT /T 9 Tf (a) Tj ET" + fill));
  // The inner self-reference is passed over and the fill behind it still counted: page 1 has its
  // own path and that of the cell, 1 + 1 = 2, page 0 only that of the form. The stray ] gives page
  // 4 no path but must not keep page 5 from being read.
  const int expected[] = {1, 2, 2, 1, 0, 1};
  for (int page = 0; page < std::ssize(expected); ++page) {
    Counter counter;
    Page(page).Accept(counter);
    EXPECT_EQ(counter.paths, expected[page]) << page;
  }
}

}  // namespace
