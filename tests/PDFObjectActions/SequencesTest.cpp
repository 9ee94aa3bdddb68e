/*
 * Applies lists of actions to small PDF files written as text, and checks that a later action
 * works on what the earlier ones have left. Run applies its lists in turn, saves and reopens the
 * document after each, and returns the file and the findings in a form that can be compared. Given
 * two lists it yields the reference, given the same actions as one list the behaviour under test.
 * Other tests look instead for a count, a page or a message in the findings, or for operators in
 * the changed page. Actions are named by visitor ID and parted by semicolons.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <regex>

#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// A list gives what the same actions give with a save between them: in the file, and in the report.
class Sequences : public testing::Test, public VisitorBench {
 protected:
  static inline const std::string kFont = " & res Font /N<</Subtype/Type1/BaseFont/NimbusSans-Regular>>";
  struct Outcome {
    std::string file;
    std::vector<std::string> findings;
  };

  // {a, b} saves between a and b, while the single list "a ; b" runs both on the same open
  // document.
  Outcome Run(const TestPdf& pdf, const std::vector<std::string>& lists) {
    Outcome outcome;
    std::unique_ptr<GODocument> document = Open(pdf);
    for (const std::string& list : lists) {
      const std::vector<std::string> found = RunVisitors(*document, MakeVisitors(list)).findings;
      outcome.findings.insert(outcome.findings.end(), found.begin(), found.end());
      // Reopened after the last list too, so that both ways of running end with a file that was
      // written and read, and nothing that lives only in memory makes them differ.
      document = std::make_unique<GODocument>(Save(*document));
    }
    // Names such as /Pa3 and /X12 become /Pa and /X, so that another numbering of the same
    // resources is no difference.
    outcome.file =
        std::regex_replace(DescribeObject(document->GetGADocRef().GetRoot()), std::regex("/(Pa|X)[0-9]+"), "/$1");
    // The clock goes on between two runs.
    const std::regex times("/LastModified \\([^)]*\\)|[0-9]{4}-[0-9]{2}-[0-9]{2}T[0-9:]{8}");
    outcome.file = std::regex_replace(outcome.file, times, "");
    // The order of the findings doesn't matter, but their number does: repeated ones stay.
    std::sort(outcome.findings.begin(), outcome.findings.end());
    return outcome;
  }
};

TEST_F(Sequences, WhatReplacesAnObjectIsSelectedLikeIt) {
  const std::string page = "1 0 0 rg 0 0 9 9 re f BT /N 20 Tf 20 20 Td (Ab) Tj ET" + kFont;
  const std::string annotation =
      "1 0 0 rg 0 0 9 9 re f & annot /Subtype/Stamp/F 4/Rect[0 0 9 9]/AP<</N 10 0 R>> & "
      "stream 10 <</Subtype/Form/BBox[0 0 9 9]>> 1 0 0 rg 0 0 9 9 re f";
  // The first three rows belong together: 1220, the texts, gives 2 red objects, 1221 gives 1, and
  // 1215 gives their sum, 3. In the annotation rows the page paints one red rectangle and the
  // stamp's appearance another, so 2 means that neither was lost or counted twice.
  const struct {
    std::string pdf, list;
    int found;  // of the red objects
  } rows[] = {
      {page, "1220 ; 4302: ; 2078:ElementType=2,ColorType=0", 2},
      {page, "1221 ; 4302: ; 2078:ElementType=2,ColorType=0", 1},
      {page, "1215 ; 4302: ; 2078:ElementType=2,ColorType=0", 3},
      {page, "1220 ; 4305: ; 2078:ElementType=2,ColorType=0", 1},
      {annotation, "4821: ; 2078:ElementType=2,ColorType=0", 2},
      {annotation, "4821: ; 3211: ; 2078:ElementType=2,ColorType=0", 2},
      {annotation, "2068:1=12,6=180,v=7 ; 2078:ElementType=2,ColorType=0", 2},
      {"/Pattern cs /T0 scn 0 0 9 9 re f & pattern 1 0 0 rg 0 0 9 9 re f",
       "1221 ; 1002:1=[1 0 0 1 10 0] ; 2078:ElementType=2,ColorType=0", 1},
      {annotation + " & page /Rotate 90", "4341: ; 2078:ElementType=2,ColorType=0", 2},
      {annotation + " & page /Rotate 90", "1215 ; 4341: ; 2078:ElementType=2,ColorType=0", 2},
  };
  for (const auto& row : rows) {
    const RunResult result = RunVisitors(*Open(row.pdf), MakeVisitors(row.list));
    // The bracket belongs to the searched text, so that 2x isn't found in 12x.
    const std::string count = " is used (" + std::to_string(row.found) + "x on page 1)";
    EXPECT_NE(result.GetText().find(count), std::string::npos) << row.list << ": " << result.GetText();
  }
}

// The last action of each list makes all pages go first.
TEST_F(Sequences, PagesStaySelectedWhateverBecomesOfThem) {
  const std::string sizes = "page /MediaBox[0 0 200 200] & next & page /MediaBox[0 0 300 200]";
  const std::string last = " ; 1044:5=[0 0 600 600],OnlyIfPagesDiffer=true";
  // The first row picks a page by its size of 300 by 200, which 4303 then makes 500 by 500: page 2
  // must stay selected though the size no longer fits. In the second row page 3 is one that the
  // list has added, since the file has two.
  const std::pair<std::string, std::string> rows[] = {
      {"4212:1=false,3=[300 200],4=2 ; 4303:TargetPageWidth=500,TargetPageheight=500" + last, "(1x on page 2)"},
      {"3114:HasStopCondition=false ; 2082:" + last, "(1x on page 3)"},
  };
  for (const auto& [list, place] : rows) {
    const std::string found = RunVisitors(*Open(sizes), MakeVisitors(list)).GetText();
    EXPECT_NE(found.find("Changed media box to (0, 0, 600, 600) pt " + place), std::string::npos) << found;
  }
}

// The same for what lies on the pages.
TEST_F(Sequences, ObjectsStaySelectedWhateverBecomesOfThem) {
  const std::string red = "1 0 0 rg 0 0 9 9 re f", black = " 0 0 0 1 k 20 0 9 9 re f ";
  const std::string form = " & stream 10 <</Subtype/Form/BBox[0 0 99 99]>> " + black + red;
  const std::string select = "2104:CheckTextStroke=false,PopupTextFill=1,CheckImageFill=false ; 2007:v=1,1=2 ; ";
  const std::string pdfs[] = {
      red + black + red + " & next & " + black + red,
      black + red + "/Fm Do " + red + " & res XObject /Fm 10 0 R" + form,
      black + " & annot /Subtype/Stamp/F 4/Rect[0 0 9 9]/AP<</N 10 0 R>>" + form,
  };
  for (const std::string& pdf : pdfs) {
    // The reference is the list with nothing in between. Its message carries counts and pages, so
    // an object lost or gained on the way would show.
    const std::string apart = RunVisitors(*Open(pdf), MakeVisitors(select + "1003:1=2,3=2")).GetText();
    for (const std::string between :
         {"1044:5=[0 0 200 200],OnlyIfPagesDiffer=true", "4361:1=(A) ; 4362:Visible=false"}) {
      const std::string found = RunVisitors(*Open(pdf), MakeVisitors(select + between + " ; 1003:1=2,3=2")).GetText();
      // Only the end is compared, as the action in between may add findings of its own. substr
      // throws if the reference lacks the message, so the test can't pass without one.
      const std::string overprint = apart.substr(apart.find("Changed fill"));
      EXPECT_NE(found.find(overprint), std::string::npos) << pdf << ": " << found;
    }
  }
}

// Standards want one definition of each ink. A fix that paints with it adds no second one, in which a Default space
// takes the place of the device space.
TEST_F(Sequences, AnInkKeepsItsDefinitionUnderADefaultSpace) {
  const std::string gold = "[/Separation/Gold/DeviceRGB<</FunctionType 2/N 1/Domain[0 1]/C0[1 1 1]/C1[1 .7 0]>>]";
  // The ink is used in full, at 0.5 under a transfer function that squares (0.25 for 0.5), and in
  // a shading, which brings its own copy of the definition.
  const std::string pdf =
      "/S cs 1 scn 60 60 9 9 re f /G gs 0.5 scn 80 60 9 9 re f 60 80 9 9 re W n /H sh & "
      "page /TrimBox[50 50 150 150] & res ExtGState /G<</TR<</FunctionType 2/N 2/Domain[0 1]>>>> & "
      "res Shading /H<</ShadingType 2/Coords[60 0 69 0]/Function<</FunctionType 2/N 1/Domain[0 1]>>/ColorSpace" +
      gold + ">> & res ColorSpace /DefaultRGB[/CalRGB<</WhitePoint[0.95 1 1.09]>>]/S" + gold;
  const std::string check = "4377:";
  for (const std::string fix : {"1215 ; 4820:7=false", "1215 ; 4711:", "1215 ; 3185:SpotcolorBehaviour=1"}) {
    for (const std::vector<std::string>& lists : {std::vector{fix, check}, std::vector{fix + " ; " + check}}) {
      const Outcome outcome = Run(pdf, lists);
      ASSERT_EQ(outcome.findings.size(), 1u) << fix << ": " << outcome.findings.back();
      // A single finding could also come from a fix that did nothing and a check that complains,
      // so the wording is looked at too.
      EXPECT_EQ(outcome.findings[0].find("different"), std::string::npos) << outcome.findings[0];
    }
  }
}

// Nor does one that gives the name of an ink to another one.
TEST_F(Sequences, InksThatJoinOneUnderADefaultSpaceTakeItsDefinition) {
  const std::string look = "/DeviceRGB<</FunctionType 2/N 1/Domain[0 1]/C0[1 1 1]/C1[1 .7 0]>>]";
  const std::string gold = " /S cs 1 scn 60 60 9 9 re f & obj 10 [/Separation/Gold" + look +
                           " & obj 11 [/Separation/Other" + look +
                           " & res ColorSpace /DefaultRGB[/CalRGB<</WhitePoint[0.95 1 1.09]>>]/S 10 0 R/T 11 0 R";
  // Other, object 11, colours a path, an image and a shading in turn, while Gold, object 10, fills
  // a rectangle in each file.
  const std::string pdfs[] = {
      "/T cs 1 scn 0 0 9 9 re f" + gold,
      "/X Do" + gold + " & res XObject /X 12 0 R & " +
          "stream 12 <</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace 11 0 R>> a",
      "/H sh" + gold + " & res Shading /H<</ShadingType 2/Coords[60 0 69 0]/ColorSpace 11 0 R" +
          "/Function<</FunctionType 2/N 1/Domain[0 1]>>>>",
  };
  for (const std::string& pdf : pdfs) {
    const Outcome outcome = Run(pdf, {"3161:1=1,100=(Other),101=(Gold)", "4377:"});
    EXPECT_EQ(outcome.findings, std::vector<std::string>{"Renamed spot color (1x on page 1)"}) << pdf;
    // Without this, a fix that simply dropped the default space would pass too.
    EXPECT_NE(outcome.file.find("/DefaultRGB"), std::string::npos) << outcome.file;
  }
}

// Some selectors answer for each part of a path, others for the path as a whole, which then holds for all its parts.
// Either way an operator combines part with part, and path with path.
TEST_F(Sequences, PartsOfAPathAreCombinedLikeThePath) {
  // P: touches a place, where the first part lies; I: lies inside of one, as the first part does; L and C: its line
  // weight and its colour, which select it; T: texts, which it is not.
  const std::map<char, std::string> steps = {
      {'P', "2004:1=[0 0 12 12],2=true,3=true,4=6 ; "},
      {'I', "2004:1=[-9 -9 15 15],2=true,3=false,4=6 ; "},
      {'L', "1232:1=1,2=5 ; "},
      {'C', "2104:CheckTextStroke=false,PopupTextFill=1,CheckImageFill=false ; "},
      {'T', "1220 ; "},
      {'|', "1216 ; "},
      {'&', "1217 ; "},
      {'!', "1218 ; "},
      {'^', "4200 ; "}};
  // A selection is read from left to right with a stack: letters select, ! turns the last
  // selection round, and | & ^ combine the last two, so P!L!& means neither P nor L. `kept` and
  // `closed` name the parts as 1 and 2. In row P the path touches the place as a whole, so the
  // removal takes both parts and nothing is kept, while closing goes by parts and takes the first
  // alone.
  const struct {
    std::string selection, kept;  // by a removal
    bool recolored;
    std::string closed;
  } rows[] = {
      {"P", "", true, "1"},      {"I", "2", false, "1"},     {"L", "", true, "12"},     {"T", "12", false, ""},
      {"P!", "1", false, "2"},   {"I!", "", true, "2"},      {"L!", "12", false, ""},   {"T!", "", true, "12"},
      {"PL|", "", true, "12"},   {"LP|", "", true, "12"},    {"IL|", "", true, "12"},   {"IT|", "2", false, "1"},
      {"PL&", "", true, "1"},    {"LP&", "", true, "1"},     {"IL&", "2", false, "1"},  {"PT&", "12", false, ""},
      {"PL^", "1", false, "2"},  {"LP^", "1", false, "2"},   {"IL^", "", true, "2"},    {"IT^", "2", false, "1"},
      {"PL|!", "12", false, ""}, {"P!L!&", "12", false, ""}, {"PL&!", "1", false, "2"}, {"P!L!|", "1", false, "2"},
      {"LP!&", "1", false, "2"}, {"LP!|", "", true, "12"},   {"PL^!", "", true, "1"},   {"P!!", "", true, "1"},
  };
  const auto partsWith = [](const std::string& page, const char* first, const char* second) {
    return std::string(page.find(first) == std::string::npos ? "" : "1") +
           (page.find(second) == std::string::npos ? "" : "2");
  };
  for (const auto& row : rows) {
    // Weight and colour both answer for the whole path, so either can stand for L and must give
    // the same outcome.
    for (const char whole : {'L', 'C'}) {
      std::string list;
      for (const char step : row.selection) list += steps.at(step == 'L' ? whole : step);
      // Each fix gets a fresh document, since it changes the content. The first part is the
      // triangle from 0 to 9, the second the one from 20 to 50.
      const auto after = [&](const char* fix) {
        const auto document = Open("1 0 0 rg 2 w 0 0 m 9 9 l 9 0 l 20 20 m 50 50 l 50 20 l B");
        RunVisitors(*document, MakeVisitors(list + fix));
        return DescribeContents(*document);
      };
      EXPECT_EQ(partsWith(after("1021"), "0 0 m", "20 20 m"), row.kept) << list;
      EXPECT_EQ(after("4819").find("1 0 0 RG") != std::string::npos, row.recolored) << list;
      EXPECT_EQ(partsWith(after("1083"), "9 0 l h", "50 20 l h"), row.closed) << list;
    }
  }
}

TEST_F(Sequences, GiveWhatTheyGiveWithASaveBetween) {
  const std::string sizes =
      "0 0 9 9 re f & page /MediaBox[0 0 200 200] & next & 0 0 9 9 re f & page /MediaBox[0 0 300 200] & next & "
      "0 0 9 9 re f & page /MediaBox[0 0 250 250]";
  // Three equal pages, so that a first list which changes one of them makes the difference that
  // the second list must see.
  const std::string upright = " & page /MediaBox[0 0 200 300]",
                    threeUpright = upright + " & next " + upright + " & next " + upright;
  // One rectangle lies in layer P and, in `layers`, another in none, so what befalls P can be told
  // from what befalls the rest.
  const std::string inP = "/OC /A BDC 0 0 9 9 re f EMC",
                    layerP =
                        " & res Properties /A 10 0 R & obj 10 <</Type/OCG/Name(P)>> & "
                        "root /OCProperties<</OCGs[10 0 R]/D<</Order[10 0 R]>>>>",
                    layers = inP + " 20 20 9 9 re f" + layerP;
  const std::string hideP =
      "4362:ChangeVisible=true,Visible=false,RestrictToName=true,LayerName=(P),OnlySelectedLayers=false,"
      "ChangeLayersPalette=false";
  const std::string text = "1 0 0 rg BT /N 20 Tf 20 20 Td (Abc) Tj ET" + kFont;
  const std::string pattern =
      "/Pattern cs /P scn 0 0 99 99 re f & res Pattern /P 10 0 R & stream 10 <</PatternType 1/PaintType 1/TilingType 1"
      "/BBox[0 0 9 9]/XStep 9/YStep 9/Resources<<>>>> 1 0 0 rg 0 0 5 5 re f";
  // Both pages share pattern 10, and the transparency (ca .5) is set only inside its cell, where
  // the pages' own operators don't show it.
  const std::string faint = "/Pattern cs /P scn 0 0 99 99 re f & res Pattern /P 10 0 R",
                    faintOnBothPages = faint + " & next & " + faint +
                                       " & stream 10 <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9"
                                       "/YStep 9/Resources<</ExtGState<</G<</ca .5>>>>>>>> /G gs 0 0 5 5 re f";
  // Halftone and transfer function are set on the page, but the rectangle lies deep below: form 10
  // paints with pattern 11, whose cell draws form 12. A cell begins with the graphics state that
  // its parent stream, here form 10, began with, and so takes both settings from the page.
  const std::string screened =
      "/G gs /X Do & res ExtGState /G<</TR/Identity/HT<</HalftoneType 1/Frequency 60/Angle 45/SpotFunction/Round"
      "/HalftoneName(x)>>>> & res XObject /X 10 0 R & stream 10 <</Subtype/Form/BBox[0 0 99 "
      "99]/Resources<</Pattern<</P 11 0 R>>"
      ">>>> /Pattern cs /P scn 0 0 99 99 re f & stream 11 <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 "
      "9]/XStep 9"
      "/YStep 9/Resources<</XObject<</F 12 0 R>>>>>> /F Do & stream 12 <</Subtype/Form/BBox[0 0 9 9]>> 0 0 5 5 re f";
  const std::string stamp =
      "annot /Subtype/Stamp/F 4/Rect[0 0 9 9]/AP<</N 10 0 R>> & stream 10 <</Subtype/Form/BBox[0 0 9 "
      "9]/Resources<<>>>> "
      "1 0 0 rg 0 0 9 9 re f";
  // The link goes to aa and nothing goes to bb, so once the annotation is gone neither name is
  // used.
  const std::string links =
      " & annot /Subtype/Link/Rect[0 0 9 9]/Dest(aa) & root /Names<</Dests<</Names[(aa)[0/Fit](bb)[0/Fit]]>>>>";
  // The widget is its own field. /Fields refers to it as object 201, the number of the first
  // page's first annotation.
  const std::string field =
      "annot /Subtype/Widget/FT/Tx/T(a)/Rect[0 0 9 9]/AA<</F<</S/JavaScript/JS(a)>>>> & "
      "root /AcroForm<</Fields[201 0 R]/NeedAppearances true/XFA[(a)(b)]>>";
  const std::string webLink = "annot /Subtype/Link/Rect[0 0 9 9]/A<</S/URI/URI(http://127.0.0.1)>>";
  // One pixel of three 8-bit components takes exactly the three bytes abc.
  const std::string image =
      "9 0 0 9 0 0 cm /I Do & res XObject /I 10 0 R & stream 10 "
      "<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB>> abc";
  const std::string metadata =
      "root /Metadata 10 0 R & stream 10 <</Type/Metadata/Subtype/XML/Filter/ASCIIHexDecode>> "
      "3C3F787061636B6574206279746573>";
  // The marked content lies in form 10 and not in the page, object 101; /Stm and /StructParents
  // tie the form to the structure tree.
  const std::string tagged =
      "/Fm Do & res XObject /Fm 10 0 R & root /StructTreeRoot 20 0 R & obj 20 <</K 21 0 R/ParentTree<</Nums[0[21 0 "
      "R]]>>>>"
      " & obj 21 <</S/P/P 20 0 R/K[<</Type/MCR/Pg 101 0 R/Stm 10 0 R/MCID 0>>]>> & stream 10 <</Subtype/Form"
      "/BBox[0 0 9 9]/Resources<<>>/StructParents 0>> /P<</MCID 0>>BDC 0 0 m 9 9 l S EMC";
  // In each row `second` depends on something that `first` changes or reads. No expected text is
  // needed, since the run with a save supplies it.
  const struct {
    std::string pdf, first, second;
  } rows[] = {
      // Sizes and orientation of all pages.
      {sizes, "2043:1=1,2=(3) ; 4303:TargetPageWidth=500,TargetPageheight=500", "1215 ; 3115:"},
      {sizes, "2043:1=1,2=(3) ; 4303:TargetPageWidth=50,TargetPageheight=50", "1215 ; 3116:"},
      {sizes, "2043:1=1,2=(2) ; 2076:", "1215 ; 3115:"},
      {sizes, "4303:TargetPageWidth=500,TargetPageheight=500", "3114:HasStopCondition=false"},
      {threeUpright, "2043:1=1,2=(3) ; 4303:TargetPageWidth=500,TargetPageheight=300",
       "1215 ; 1044:OnlyIfPagesDiffer=true"},
      {threeUpright, "2043:1=1,2=(3) ; 4340:", "1215 ; 3165:1=567,2=true"},
      {threeUpright, "2043:1=1,2=(2-3) ; 4340:", "1215 ; 3165:1=569"},
      // The number of pages.
      {sizes, "2043:1=1,2=(3) ; 2076:", "1231:10=2 ; 4340:"},
      {sizes, "2043:1=1,2=(3) ; 2076:", "1231:v=2,1=5,14=5,15=2 ; 4340:"},
      // Layers.
      {layers, "1221 ; 4361:1=(Neu)", "4817:1=(Neu) ; 4362:Visible=false"},
      {layers, "1221 ; 4361:1=(Neu)", "1215 ; 4822:SourceName=(Neu),TargetName=(B)"},
      {layers, "1221 ; 4361:1=(Neu)", "4817:1=(Neu) ; 4826:"},
      {layers, "1215 ; 4364:", "1215 ; 4823:"},
      {layers, "1215 ; 4364:", "3244:2=27"},
      {layers, "1215 ; 4364:", "4763:"},
      {layers, hideP, "1215 ; 4364:Flags=2"},
      {layers, "4362:Visible=false,OnlySelectedLayers=false", "1221 ; 4361:1=(Neu)"},
      {layers, hideP, "4744:v=2,1=9,2=2,3=0"},
      {layers, hideP, "4761:BlendSpace=2,RenderPPI=9"},
      {inP + layerP, hideP, "4731:CompareOperator=6,ReferenceCoverage=50"},
      {links, "1215 ; 2065:", "1215 ; 3187:"},
      // Actions that lie in annotations.
      {links, "1215 ; 2065:", "1215 ; 3211:"},
      {webLink, "1215 ; 3211:", "1215 ; 2065:"},
      // A form that goes with its fields.
      {field, "1215 ; 3163:", "1215 ; 4607: ; 4608: ; 4394:"},
      {field, "1215 ; 4607: ; 4608: ; 4394:", "1215 ; 3163:"},
      {webLink, "2081: ; 2065:", "1215 ; 3212:ActionType_URI=true"},
      {webLink, "3182:", "1215 ; 3212:ActionType_URI=true"},
      // What a later action replaces.
      {text, "2007:", "4744:v=2,1=9,2=2,3=0"},
      {text, "2007:", "1215 ; 2065: ; 4744:v=2,1=9,2=2,3=0"},
      {pattern, "1018:", "4744:v=2,1=9,2=2,3=0"},
      {faintOnBothPages, "1018:", "3133:"},
      {text, "2078:ElementType=2,ColorType=0", "4302:"},
      {text, "2078:ElementType=2,ColorType=0", "1220: ; 1021:"},
      // What the whole document holds before it changes.
      {layers, "1215 ; 4823:", "1215 ; 4364:"},
      {layers, "1215 ; 3244:2=27", "1215 ; 4364:"},
      {text, "1215 ; 3167:", "3168:"},
      {text, "1215 ; 4750:", "4749:"},
      {text, "1215 ; 1208:", "2100:"},
      {metadata, "1215 ; 4384: ; 4387:", "2050:"},
      {threeUpright, "3164:", "2043:1=1,2=(2) ; 4340:"},
      // How streams are compressed.
      {image, "2007:v=1,1=2", "1215 ; 2088:1=0"},
      {image, "2100:", "1215 ; 2088:1=0"},
      {text, "2007:", "1215 ; 2098:"},
      // Tagged forms whose streams are compressed in between.
      {tagged, "1010:1=5 ; 2100:2=true", "3212: ; 1010:1=7"},
      // What the cells of patterns took from around them.
      {screened, "4788:", "4415:"},
      {screened, "1025:", "1171:"},
      {screened, "1025:", "4313:"},
      // What an action has made.
      {sizes, "4789:", "4806:"},
      {sizes, "3114:HasStopCondition=false", "1191:"},
      {text, "4302:", "2078:ElementType=2,ColorType=0"},
      {text, "4302:", "2007:"},
      {pattern, "1018:", "2078:ElementType=2,ColorType=0"},
      {pattern, "1018:", "2007:"},
      {text, "4306:", "2078:ElementType=2,ColorType=0"},
      {stamp, "2007:v=1,1=2", "4821:"},
      {stamp, "4821:", "1082:"},
      {text, "4820:", "2078:ElementType=2,ColorType=0"},
      {pattern, "4303:TargetPageWidth=500,TargetPageheight=500", "1215 ; 3211: ; 2078:ElementType=2,ColorType=0"},
  };
  for (const auto& row : rows) {
    const Outcome apart = Run(row.pdf, {row.first, row.second});
    const Outcome together = Run(row.pdf, {row.first + " ; " + row.second});
    EXPECT_EQ(together.file, apart.file) << row.first << " ; " << row.second;
    // Compared besides the file, because a check leaves no trace in it.
    EXPECT_EQ(together.findings, apart.findings) << row.first << " ; " << row.second;
  }
}

TEST_F(Sequences, ColorsGoByTheOutputIntentThatWasThereThen) {
  const ManagedColors managed;
  std::string profile;
  // As hexadecimal digits the binary profile can stand in the text that describes the file. Where
  // char is signed, the mask removes the bits that the shift fills in: byte E5 is -27, shifted -2,
  // and & 15 makes it 14, the digit E.
  for (const char byte : ReadTestFile(GPathName(GetSourcePath("resources/ICC/fogra39.icc")))) {
    constexpr const char* kDigits = "0123456789ABCDEF";
    profile += {kDigits[byte >> 4 & 15], kDigits[byte & 15]};
  }
  const std::string intent =
      " & root /OutputIntents[<</S/GTS_PDFX/OutputConditionIdentifier(FOGRA39)"
      "/RegistryName(http://www.color.org)/DestOutputProfile 10 0 R>>] & stream 10 <</N 4/Filter/ASCIIHexDecode>> " +
      profile + '>';
  const std::string pdf = "0 1 1 0 k 0 0 9 9 re f" + intent;
  const std::string convert = "2095:OverrideSourceProfiles=1 ; 2007:v=1,1=1", removeProfile = "1215 ; 3173:7=1,6=true";
  const std::string apart = Run(pdf, {convert, removeProfile}).file;
  EXPECT_EQ(Run(pdf, {convert + " ; " + removeProfile}).file, apart);
  // In the other order the conversion finds no profile and must give another file. Otherwise the
  // equality above would also hold if the profile played no part.
  EXPECT_NE(Run(pdf, {removeProfile, convert}).file, apart);

  // A bitmap for the same press is not separated anew.
  const std::string render = "2095:OverrideSourceProfiles=1,OverrideTargetProfiles=1 ; 4744:v=2,1=9,2=2";
  // .255 of 255 is 65, the letter A, for each of the four inks, so eight letters are two pixels
  // that kept their values.
  const std::string bitmap = Run(".255 .255 .255 .255 k 0 0 999 999 re f" + intent, {render}).file;
  EXPECT_NE(bitmap.find("AAAAAAAA"), std::string::npos);
}

// Who may only comment on a document may take notes off it, and not change what the page shows.
TEST_F(Sequences, WhereCommentsMayBeChangedAloneNoneIsLostByFlattening) {
  const TestFolder folder;
  const std::string locked = (folder / "locked.pdf").GetNative();
  // The note is annotation 201 and its popup 202, so each run begins with two.
  const std::string notes =
      "annot /Subtype/Text/F 4/Rect[0 0 9 9]/AP<</N 10 0 R>>/Popup 202 0 R & annot /Subtype/Popup/Rect[0 0 9 9]/Parent "
      "201 0 R & stream 10 <</Subtype/Form/BBox[0 0 9 9]>> 0 0 9 9 re f";
  const std::string lock = "qpdf --encrypt '' owner 128 --use-aes=y --modify=annotate -- ";
  // Fatal, as both runs need the locked file.
  ASSERT_EQ(std::system((lock + Save(*Open(notes)).GetNative() + ' ' + locked).c_str()), 0);
  // Opens the file anew for each list and never saves it, so the second run finds both annotations
  // again.
  const auto run = [&](const char* list) {
    GODocument document{GPathName(locked)};
    const std::string findings = RunVisitors(document, MakeVisitors(list)).GetText();
    return std::to_string(document.GetPage(0)->GetAnnotationCount()) + " left, " + findings;
  };
  // Flattening would change the page content, so it is refused, and before any annotation has been
  // taken away.
  EXPECT_EQ(run("4821:"), "2 left, Not allowed to edit the page content");
  // The popup goes with its note: two annotations fewer, but one removal reported.
  EXPECT_EQ(run("2065:"), "0 left, Removed annotation (1x on page 1)");
}
