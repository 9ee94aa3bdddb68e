/*
 * Loads pages that draw form XObjects, changes them through the object model and checks which
 * streams, resources and structure entries are written. Many tests draw one stream at several
 * places, because a change to one placement must not reach the others. A change marks the form and
 * its page, UpdateContent writes it, and reading the page again or rendering the saved file shows
 * the result. Others check colours and resources that a form takes from its page, contents that
 * break off, and forms that draw themselves.
 */
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOInlinePS.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/PDFObjectLayer/shared/RewriteContents.h"

namespace {

// Gives the tests a page on which one stream has two placements, so that a test can change the
// first and see whether the twin stayed as it was.
class Forms : public ContentTest {
 protected:
  // Object 10, drawn twice.
  GOForm& LoadForm(const std::string& content, const std::string& entries = "", const std::string& objects = "",
                   const std::string& resources = "") {
    // The first placement is scaled by 2 and moved by 10, the second lies untransformed. G names
    // object 11, which a test supplies in objects if it draws it.
    Load("1 0 0 rg q 2 0 0 2 10 0 cm /F Do Q /F Do", "/XObject << /F 10 0 R /G 11 0 R >> " + resources,
         FormObject(10, content, entries) + objects);
    return ObjectAt<GOForm>(0);
  }
  GOForm& Twin() { return ObjectAt<GOForm>(1); }
  // GetContent parses the form if need be, and the cast to a reference throws if the first object
  // is no path.
  static GOPath& FirstPath(GOForm& form) { return dynamic_cast<GOPath&>(form.GetContent()->GetObjectAt(0)); }
  // One colour for each page.
  std::string Render(const std::string& name) {
    // Each page is cropped to one pixel, which makes an image of 14 bytes: 11 of header and 3 of
    // colour. So od prints one line per page with three columns for each byte, and the colour
    // starts at column 11 * 3 + 2 = 35. Without -v od would fold pages that look alike into an
    // asterisk. At the end xargs joins the lines with spaces, as in "0000ff ff0000".
    return Run("pdftoppm -r 1 -x 0 -y 2 -W 1 -H 1 " + Save(*document_, name).GetNative() +
               " 2> /dev/null | od -An -v -tx1 -w14 | cut -c 35- | tr -d ' ' | xargs echo -n");
  }
};

// Counts begins and ends apart, so that a test can see that each form that was begun is also
// ended, even where its content is not entered.
class FormCounter final : public GOVCollector {
 public:
  FormCounter() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents)) {}
  void BeginForm(GOForm&) override { ++begun; }
  void EndForm(GOForm&) override { ++ended; }
  void VisitPath(GOPath&) override { ++paths; }

  int begun = 0, ended = 0, paths = 0;
};

TEST_F(Forms, TheSubtypeDecidesWhatAnXObjectIs) {
  // Subtype2 counts just as a name: the string (PS) leaves a form a form. Without a Subtype the
  // object stays a plain XObject.
  const std::pair<std::string, GOObjectKind> cases[] = {
      {"/Subtype /Form", GOObjectKind::kForm},
      {"/Subtype /Form /Subtype2 (PS)", GOObjectKind::kForm},
      {"/Subtype /Form /Subtype2 /PS", GOObjectKind::kPSXObject},
      {"/Subtype /PS", GOObjectKind::kPSXObject},
      {"/Subtype /Image", GOObjectKind::kImage},
      {"", GOObjectKind::kXObject},
  };
  for (const auto& [entries, kind] : cases) {
    Load("/X Do (code) PS", "/XObject << /X 10 0 R >>", StreamObject(10, entries, ""));
    // The type mask must say form exactly when the kind does, or collectors that choose by mask
    // would go wrong.
    EXPECT_EQ(ObjectAt(0).GetTypeMask().Meets(GOObjectTypeSet::Of(GOObjectKind::kForm)), kind == GOObjectKind::kForm);
    EXPECT_TRUE(ObjectAt(0).IsKind(kind)) << entries;
    EXPECT_EQ(ObjectAt<GOInlinePS>(1).GetData().View(), "code");
  }
}

TEST_F(Forms, AReplacedXObjectIsWritten) {
  class Replacer final : public GOVCollector {
    void VisitXObjectResource(GOXObjectResource& old) override {
      // Each resource visited gets an empty new one of the same document as its replacement.
      GetProcessingStrategy().AddReplacement(old, *GOXObjectResource::GOXObjectResourceNew(old.GetObject().GetDoc()),
                                             false);
    }
  } replacer;
  Load("/X Do /X Do", "/XObject << /X 10 0 R >>", StreamObject(10, "/Subtype /PS", "code"));
  // Both placements draw the same stream, but just the second is selected. The first therefore
  // keeps the 4 bytes of "code", and the second gets the empty stream of length 0.
  ObjectAt(1).PushSelection(true);
  Page().GetContent()->Accept(replacer);
  EXPECT_EQ(ObjectAt<GOXObject>(0).GetXObjectResource()->GetLength(), 4);
  EXPECT_EQ(ObjectAt<GOXObject>(1).GetXObjectResource()->GetLength(), 0);
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

TEST_F(Forms, AreMeasuredByTheirBox) {
  GOForm& form = LoadForm("", "/BBox [10 20 0 5] /Matrix [0 1 -1 0 0 0] /StructParent 7");
  // The corners in the file are out of order and come back sorted as left, bottom, right, top.
  EXPECT_EQ(form.GetBBox(), (GRect{0, 5, 10, 20}));
  // The form matrix maps x, y to -y, x, which turns the box into -20 to -5 across and 0 to 10 up.
  // The placement doubles that and adds 10 to x: -30 to 0 and 0 to 20.
  EXPECT_EQ(form.GetBoundingBox(kGOContentSpace), (GRect{-30, 0, 0, 20}));
  EXPECT_TRUE(form.IntersectsRect({-20, 5, -10, 10}, kGOContentSpace));
  EXPECT_FALSE(form.IntersectsRect({1, 0, 5, 20}, kGOContentSpace));
  EXPECT_EQ(form.GetStructParent(), 7);
  EXPECT_THROW(LoadForm("", "/BBox [1 2]").GetBBox(), GOSimpleException);
}

TEST_F(Forms, SettersReachOnePlacementAndLeaveItsStream) {
  // Matrix and Group are objects of their own, so a setter that wrote into them in place would
  // change the twin too.
  GOForm& form = LoadForm("0 0 9 9 re f % as it was", "/Matrix 12 0 R /Group 13 0 R",
                          "12 0 obj [1 0 0 1 0 0] endobj 13 0 obj << /S /Transparency /CS /DeviceRGB >> endobj");
  form.SetFormMatrix(GMatrix::Translation(1, 2));
  form.SetIsolated(true);
  form.SetKnockout(true);
  form.SetGroupColorSpace({});
  form.SetBBox({1, 2, 3, 4});
  form.SetFillAlpha(0.5);
  EXPECT_EQ(form.GetFormMatrix(), GMatrix::Translation(1, 2));
  EXPECT_TRUE(form.IsIsolated() && form.IsKnockout() && !form.GetGroupColorSpace());
  // A transparency group is painted as a whole with the alpha of its placement, so its content
  // starts at 1. Once the group is removed below, the content inherits the 0.5 itself.
  EXPECT_EQ(form.GetInitialGraphicsState().GetFillAlpha(), 1);
  // The setters must work without parsing the content.
  EXPECT_FALSE(form.IsContentLoaded());
  EXPECT_TRUE(Twin().GetFormMatrix().IsIdentity());
  EXPECT_TRUE(!Twin().IsIsolated() && !Twin().IsKnockout() && Twin().GetGroupColorSpace());
  form.RemoveTransparencyGroup();
  EXPECT_EQ(form.GetInitialGraphicsState().GetFillAlpha(), 0.5);
  EXPECT_TRUE(Twin().HasTransparencyGroup());
}

TEST_F(Forms, AChangedContentGoesIntoANewStream) {
  // The form has no Resources, so Spot is found in those of the page.
  GOForm& form = LoadForm("/Spot cs 0 0 9 9 re f", "/Name /Old /PieceInfo << >>", "",
                          "/ColorSpace << /Spot [/CalGray << /WhitePoint [1 1 1] >>] /Other [/Lab << >>] >>");
  const GAStream old = form.GetStream();
  // A change to a path inside must mark both the form and the page that draws it, otherwise the
  // update would pass them over.
  FirstPath(form).SetMatrix(GMatrix::Translation(3, 3));
  EXPECT_TRUE(form.IsContentModified() && Page().GetContent()->IsModified());
  Page().UpdateContent(true);
  const GADict dict = form.GetStream().GetDict();
  EXPECT_FALSE(form.IsContentModified() || dict.Contains("Name"_name));
  // PieceInfo calls for a LastModified entry, so the new stream has to get one.
  EXPECT_TRUE(dict.Contains("LastModified"_name));
  // Of the two spaces that the page offers, just Spot is used and goes into the form's own
  // resources.
  EXPECT_EQ(dict.GetDict("Resources"_name).GetDict("ColorSpace"_name).GetCount(), 1);
  // Drops the parsed page, so that the checks below read what was written.
  Page().ReleaseContent();
  EXPECT_EQ(Twin().GetStream(), old);
  EXPECT_FALSE(old.GetDict().Contains("Resources"_name));
  EXPECT_EQ(FirstPath(Twin()).GetFillColor().GetColorSpace()->GetFamily(), GOColorSpaceResource::kCalGray);
  ExpectSound(Save(*document_));
}

TEST_F(Forms, TheStructureTreeFollowsTaggedXObjects) {
  const std::string resources =
      "/XObject << /F 10 0 R /I 11 0 R >> /Font << /H << /Type /Font /Subtype /Type1 /BaseFont "
      "/Helvetica >> >>";
  const std::string element = " 0 obj << /Type /StructElem /P 20 0 R /S ";
  LoadPages(
      {{"/F Do /I Do", resources, "/StructParents 0"}, {"/F Do /I Do", resources}},
      FormObject(10,
                 "/P <</MCID 0>> BDC BT /H 9 Tf 9 9 Td (inside) Tj ET EMC /P <</MCID 1>> BDC BT /H 9 Tf 9 50 Td "
                 "(twice) Tj ET EMC",
                 "/StructParents 1") +
          StreamObject(11,
                       "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray "
                       "/StructParent 2",
                       "a") +
          "20 0 obj << /Type /StructTreeRoot /K [21 0 R 22 0 R] /ParentTree << /Nums [1 [21 0 R 21 0 R] 2 22 0 R] >> "
          ">> endobj 21" +
          element +
          "/P /Pg 1000 0 R /K [7 << /Type /MCR /Stm 10 0 R /MCID 0 >> << /Type /MCR /Stm 10 0 R /MCID 1 >>] "
          ">> endobj 22" +
          element + "/Figure /Pg 1000 0 R /K << /Type /OBJR /Obj 11 0 R >> >> endobj",
      "/StructTreeRoot 20 0 R /MarkInfo << /Marked true >>");
  const GAStream form = ObjectAt<GOForm>(0).GetStream();
  const auto nameInTree = [&](int number, const GInternedName& key) {
    const GAObject items = GADict::FromObject(Doc().GetObject(number)).Get("K"_name);
    // In the list of element 21 item 2 is the entry for MCID 1, after the number 7 and the entry
    // for MCID 0. Element 22 has a single entry instead of a list.
    return GADict::FromObject(items.Is(kGAArray) ? GAArray::FromObject(items).GetAt(2) : items).Get(key);
  };
  // Another page than that of the element.
  {
    // The guard makes page 1 the current one until the block ends, before the guard for page 0 is
    // set up.
    const auto guard = GOContextGuard::GOContextGuardPage(&Page(1));
    ObjectAt<GOForm>(0, 1).SetBBox({0, 0, 50, 50});
    EXPECT_EQ(nameInTree(21, "Stm"_name), form);
  }
  const auto guard = GOContextGuard::GOContextGuardPage(&Page());
  ObjectAt<GOForm>(0).MarkContentModified();
  ObjectAt<GOXObject>(1).SetOptionalContent(GANull());
  Page().UpdateContent(true);
  EXPECT_NE(ObjectAt<GOForm>(0).GetStream(), form);
  // Both marked parts now live in the new stream, so the entries of the element have to name it
  // instead of the old one.
  EXPECT_EQ(nameInTree(21, "Stm"_name), ObjectAt<GOForm>(0).GetStream());
  EXPECT_EQ(nameInTree(22, "Obj"_name), ObjectAt<GOXObject>(1).GetXObjectResource()->GetStream());
  // pdfinfo reaches the text through the structure tree, so both words appear only if both entries
  // lead to content in the new stream.
  const std::string told = Run("pdfinfo -struct-text " + Save(*document_).GetNative());
  EXPECT_TRUE(told.find("inside") != told.npos && told.find("twice") != told.npos) << told;
}

TEST_F(Forms, ALogoIsRecolouredOnOnePageOnly) {
  // All three pages refer to the same resource dictionary, object 20. A new stream entered there
  // under F would recolour the other pages too.
  const TestPage page{"/F Do", "20 0 R"};
  LoadPages({page, page, page},
            FormObject(10, "0 0 1 rg 0 0 100 100 re f") + "20 0 obj << /XObject << /F 10 0 R >> >> endobj");
  FirstPath(ObjectAt<GOForm>(0, 1)).SetFillColor(GOColor::RGB(1, 0, 0));
  Page(1).UpdateContent(true);
  EXPECT_EQ(Render("logo.pdf"), "0000ff ff0000 0000ff");
}

TEST_F(Forms, PlacementsThatComeOutAlikeShareOneStream) {
  const TestPage page{"/F Do", "20 0 R"};
  const std::string states = "<< /ExtGState << /G << /OP true >> /H << /OP false >> >> >>";
  LoadPages({page, page, page, page, page, page},
            FormObject(10, "/G gs 0 0 100 100 re f", "/PieceInfo << >> /Resources " + states) +
                "20 0 obj << /XObject << /F 10 0 R >> >> endobj");
  const GAStream old = ObjectAt<GOForm>(0, 5).GetStream();
  // Changes the form on one page, writes that page and answers the stream that the form has then.
  const auto change = [&](int index, auto&& set) {
    GOForm& form = ObjectAt<GOForm>(0, index);
    set(form);
    Page(index).UpdateContent(true);
    return form.GetStream();
  };
  const auto red = [](GOForm& form) { FirstPath(form).SetFillColor(GOColor::RGB(1, 0, 0)); };
  // The same content, in which a name stands for another state.
  const auto redWithoutOverprint = [&](GOForm& form) {
    red(form);
    FirstPath(form).SetStrokeOverprint(false);
  };
  const GAStream first = change(0, red);
  EXPECT_EQ(change(1, red), first);
  // The streams must be compared with their resources, since overprint is on in one G and off in
  // the other.
  EXPECT_NE(change(2, redWithoutOverprint), first);
  const auto move = [](GOForm& form) { form.SetFormMatrix(GMatrix::Translation(0, 9)); };
  const GAStream moved = change(3, move);
  // A new matrix is enough for another stream, even though the content is that of the old one.
  EXPECT_TRUE(moved != old && moved != first);
  EXPECT_EQ(change(4, move), moved);
  EXPECT_EQ(ObjectAt<GOForm>(0, 5).GetStream(), old);
  // A change of one that shares its stream stays with that one.
  const auto blue = [](GOForm& form) { FirstPath(form).SetFillColor(GOColor::RGB(0, 0, 1)); };
  // Pages 0 and 1 share the red stream at this point, so turning page 0 blue must not write into
  // it.
  EXPECT_NE(change(0, blue), first);
  // Page 0 is blue, 1 and 2 are red. The last three never got a colour and show the black that a
  // page starts with.
  EXPECT_EQ(Render("shared.pdf"), "0000ff ff0000 ff0000 000000 000000 000000");
}

TEST_F(Forms, ColoursThatTheyInheritSurviveARewrittenPage) {
  // With DefaultRGB the page's rg is taken as a calibrated colour, which must survive as well.
  for (const std::string defaults : {"", "/ColorSpace << /DefaultRGB [/CalRGB << /WhitePoint [0.95 1 1.09] >>] >>"}) {
    for (const bool parsed : {false, true}) {
      Load("0 1 0 rg /F Do", "/XObject << /F 10 0 R /G 11 0 R >> " + defaults,
           FormObject(10, "/G Do") + FormObject(11, "0 0 100 100 re f"));
      FormCounter counter;
      if (parsed) Page().GetContent()->Accept(counter);
      // Before the forms are parsed the answer has to be yes to be on the cautious side.
      // Afterwards it is known that the nested path is just filled, so no stroke is inherited.
      EXPECT_EQ(ObjectAt<GOForm>(0).UsesInheritedStroke(), !parsed);
      Rewrite();
      EXPECT_EQ(Render("inherited.pdf"), "00ff00") << parsed << defaults;
    }
  }
}

// Ghostscript writes forms whose colours lack a space, since the page has set it.
TEST_F(Forms, ColoursInASpaceThatTheyInheritSurviveARewrittenPage) {
  // The numbers have no space of their own: three components work because rg and RG on the page
  // chose DeviceRGB.
  const std::string paint = "0 1 0 scn 0 1 0 SCN 9 w 5 5 90 90 re B";
  for (const std::string nested : {"", "/G Do"}) {
    Load("1 0 0 rg 0 0 1 RG /F Do", "/XObject << /F 10 0 R /G 11 0 R >>",
         FormObject(10, nested.empty() ? paint : nested) + FormObject(11, paint));
    FormCounter counter;
    Page().GetContent()->Accept(counter);
    // The form sets its own colours, so it doesn't use the page's red and blue, but it still needs
    // the spaces that came with them.
    EXPECT_FALSE(ObjectAt<GOForm>(0).UsesInheritedFill());
    EXPECT_TRUE(ObjectAt<GOForm>(0).NeedsInheritedFill() && ObjectAt<GOForm>(0).NeedsInheritedStroke());
    Rewrite();
    EXPECT_EQ(Render("inherited-space.pdf"), "00ff00") << nested;
  }
}

TEST_F(Forms, AContentThatBreaksOffIsNeverWritten) {
  GOForm& form = LoadForm("0 0 9 9 re f nonsense");
  EXPECT_ANY_THROW(form.GetContent());
  // A second call has to throw again and not hand out the half that was read.
  EXPECT_ANY_THROW(form.GetContent());
  // ReadContent gives what came before the break, here the one path.
  EXPECT_EQ(form.ReadContent()->GetObjectCount(), 1);
  form.MarkContentModified();
  // The mark has no effect, since writing this content would lose whatever follows the break.
  EXPECT_FALSE(form.IsContentModified());

  GOForm& other = LoadForm("", "/Resources 7");
  try {
    other.GetContent();
    // Reached just when nothing was thrown, which would otherwise pass unnoticed.
    ADD_FAILURE();
  } catch (const GOContentFailure& failure) {
    EXPECT_EQ(failure.GetCode(), 1115002);
  }
  EXPECT_FALSE(other.ReadContent()->IsComplete());
}

TEST_F(Forms, RingsAndEndlessNestsEnd) {
  // The soft mask of M is drawn by form 10 itself, which makes a ring through the graphics state
  // instead of through Do.
  const std::string box = "0 0 9 9 re f ", masked = "/ExtGState << /M << /SMask << /S /Alpha /G 10 0 R >> >> >>";
  std::string chain;
  for (int i = 11; i < 200; ++i) {
    // Each form paints a box and draws the next one, from 11 up to 199, deeper than the nest may
    // be followed.
    chain += FormObject(i, box + "/N Do", "/Resources << /XObject << /N " + std::to_string(i + 1) + " 0 R >> >>");
  }
  // A form met again inside itself is begun and ended but not entered: in the first case F is
  // begun once from outside and twice from within, which makes 3 forms and 1 path. The chain stops
  // in the same way at depth: 101 forms are begun, and the last one no longer shows its path.
  const struct {
    std::string content, objects;
    int forms, paths;
  } cases[] = {
      {box + "/F Do /F Do", "", 3, 1},  {box + "/G Do", FormObject(11, box + "/F Do"), 3, 2},
      {box + "/G Do", chain, 101, 100}, {"/M gs " + box, "", 2, 1},
      {"/M gs /F Do " + box, "", 3, 1},
  };
  for (const bool whileParsing : {false, true}) {
    for (const auto& c : cases) {
      GOForm& form = LoadForm(c.content, "", c.objects, masked);
      FormCounter counter;
      counter.GetProcessingStrategy().SetParseWhileVisiting(whileParsing);
      form.Accept(counter);
      EXPECT_EQ(counter.begun, c.forms) << c.content;
      EXPECT_EQ(counter.ended, c.forms) << c.content;
      EXPECT_EQ(counter.paths, c.paths) << c.content;
      // Parsing during the visit hands the objects over without keeping them, while the usual
      // visit leaves the content loaded.
      EXPECT_EQ(form.IsContentLoaded(), !whileParsing);
      form.MarkContentModified();
      // Writing follows the same rings and has to come to an end too.
      Page().UpdateContent(true);
    }
  }
}

TEST_F(Forms, AreMadeAroundObjects) {
  Load("q 0 0 80 90 re W n 0 0 1 rg -5 -5 55 55 re f Q q 0.5 0 0 0.5 0 0 cm /F Do Q", "/XObject << /F 10 0 R >>",
       FormObject(10, "0 0 900 900 re n 500 500 9 9 re f"));
  GOContent& content = *Page().GetContent();
  // Taking index 0 each time keeps the drawing order. The objects belong to this list until they
  // are moved into the new form.
  GOContent::Objects objects;
  while (content.GetObjectCount() > 0) objects.push_back(content.RemoveObjectAtIndex(0));
  const std::unique_ptr<GOForm> form = GOForm::GOFormFromObjects(Doc(), std::move(objects));
  // The box begins at -5 -5, the corner of the first path, although the clip begins at 0 0.
  EXPECT_EQ(form->GetBBox(), (GRect{-5, -5, 80, 90}));
  GOCloneStrategyShallow strategy;
  content.AppendObject(form->Clone(strategy));
  Page().UpdateContent(true);
  // The form is read back from the document afterwards, so the 2 objects, a path and the nested
  // form, were really written.
  Page().ReleaseContent();
  EXPECT_EQ(ObjectAt<GOForm>(0).GetContent()->GetObjectCount(), 2);
}

TEST_F(Forms, LendTheirResourcesToWhatTheyDraw) {
  // C is red in the form's own resources and green in those of the page. The cell has no resources
  // itself, so its colour shows whose C was taken.
  const std::string red = "/ColorSpace << /C [/Indexed /DeviceRGB 0 <FF0000>] >> ",
                    lent = "/XObject << /F 10 0 R >> /ColorSpace << /C [/Indexed /DeviceRGB 0 <00FF00>] >> ",
                    cell = "/C cs 0 sc 0 0 200 200 re f", paint = "0 0 200 200 re f", box = "/BBox [0 0 200 200] ";
  const std::string tile = "/PatternType 1 /PaintType 1 /TilingType 1 /XStep 200 /YStep 200 ";
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {"/Pattern cs /P scn " + paint, "/Pattern << /P 11 0 R >> ", StreamObject(11, tile + box, cell)},
      {"BT /T 200 Tf (a) Tj ET", "/Font << /T 11 0 R >> ",
       "11 0 obj << /Type /Font /Subtype /Type3 /FontBBox [0 0 200 200] /FontMatrix [1 0 0 1 0 0] /FirstChar 97 "
       "/LastChar 97 /Widths [1] /Encoding << /Differences [97 /a] >> /CharProcs << /a 12 0 R >> >> endobj " +
           StreamObject(12, "", "1 0 d0 " + cell)},
      {"/G gs " + paint, "/ExtGState << /G << /SMask << /S /Luminosity /G 11 0 R >> >> >> ",
       FormObject(11, cell, box + "/Group << /S /Transparency /CS /DeviceRGB >> ")},
  };
  for (const auto& [content, resources, objects] : cases) {
    // Without resources of its own the form draws with the page's, which then have to include the
    // pattern, font or mask as well.
    for (const bool hasOwn : {true, false}) {
      Load("/F Do", hasOwn ? lent : lent + resources,
           FormObject(10, content, box + (hasOwn ? "/Resources << " + red + resources + ">>" : "")) + objects);
      const std::string before = Render("before.pdf");
      ContentRewriter rewriter;
      rewriter.Rewrite(*document_);
      // A rewriter that refused the content would leave the picture as it was and pass the
      // comparison below, so refusals and failures are ruled out first.
      EXPECT_EQ(rewriter.refused + rewriter.failures.texts.size(), 0) << content;
      EXPECT_EQ(Render("after.pdf"), before) << content;
    }
  }
}

}  // namespace
