/*
 * Runs visitors on documents whose pages share forms, images, masks, patterns, graphics states or
 * appearances, and then looks at which objects the pages refer to. The scope from OnFirstPage()
 * limits a run to page index 0, so that the other pages show whether a shared object was copied
 * before it was changed. Where placements come out alike they must go on sharing one object, and
 * resources may lose an entry only when no page needs it any longer. Pages count from 0 in the
 * code, and resources are looked up with inheritance where a page may have none of its own.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

class SharedXObjects : public testing::Test, public VisitorBench {
 protected:
  // The only one that a rewritten page names; else the form, or the image where there is none.
  static GAStream GetXObject(GODocument& document, std::int32_t page) {
    const auto tree = GOPageTree::For(document.GetGADocRef());
    const GADict resources =
        GADict::FromObject(GOPageTree::GetInheritedEntry(tree->GetPage(page), "Resources"_name, kGADict));
    GAStream found;
    GADictIterator each(resources.GetDict("XObject"_name));
    for (GAObject object; each.NextValue(object);) {
      const GAStream stream = GAStream::FromObject(object);
      // The first stream is the fallback and a form replaces it; of several forms the last one
      // wins.
      if (!found.IsValid() || stream.GetDict().GetName("Subtype"_name).Equals("Form"_name)) found = stream;
    }
    return found;
  }
  // A letter for the XObject of each page, the same for the same.
  static std::string DescribeSharing(GODocument& document) {
    std::vector<GAObject> seen;
    std::string letters;
    for (std::int32_t page = 0; page < document.GetPageCount(); ++page) {
      const GAObject object = GetXObject(document, page);
      // For an object not seen before, find returns the end, whose distance is the number of
      // objects so far, so it gets the next letter: objects X, Y, X give "aba".
      const auto known = std::find(seen.begin(), seen.end(), object);
      letters += static_cast<char>('a' + (known - seen.begin()));
      if (known == seen.end()) seen.push_back(object);
    }
    return letters;
  }
  static GOVScope OnFirstPage() {
    GRangeSet pages;
    pages.AddCount(0, 1);
    return GOVScope(pages);
  }
};

// The middle page draws the form shifted by 99 99, so a visitor that goes by position, as in the
// case with [0 0 15 15], leaves that placement different and the sharing becomes "aba".
const std::string kFormOnThreePages =
    "/Fm0 Do & next & 1 0 0 1 99 99 cm /Fm0 Do & next & /Fm0 Do & form "
    "<</Resources<</ColorSpace<</DefaultRGB[/CalRGB<</WhitePoint[1 1 1]>>]>>>>>> "
    "1 0 0 rg 0 0 9 9 re f 20 20 9 9 re f";

// It has the resources of the page, where one name stands for either of two layers that are called alike.
const std::string kFormInTwoLayers =
    "/Fm0 Do & page /Resources<</XObject<</Fm0 30 0 R>>/Properties<</MC0 10 0 R>>>> & next & "
    "/Fm0 Do & page /Resources<</XObject<</Fm0 30 0 R>>/Properties<</MC0 11 0 R>>>> & "
    "obj 10 <</Type/OCG/Name(Text)>> & obj 11 <</Type/OCG/Name(Text)>> & "
    "stream 30 <</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> /OC /MC0 BDC 0 0 9 9 re f EMC";

// Each case gives the document, the visitors to run, whether they see just the first page, and the
// letters expected afterwards. With "abb" the first page has got its own copy while the others
// keep the old object. The form in two layers ends as "ab", because its /MC0 is looked up in the
// page and means object 10 on one and 11 on the other. The last case covers images, which stay one
// object even though they are placed differently.
TEST_F(SharedXObjects, PlacementsThatComeOutAlikeStayOneObject) {
  const struct {
    std::string pdf, list;
    bool onFirstPage;
    std::string sharing;
  } kCases[] = {
      {kFormOnThreePages, "1003:1=2 3=2", false, "aaa"},
      {kFormOnThreePages, "1003:1=2 3=2 ; 2007:v=1 1=2 ; 1003:1=0 3=0", false, "aaa"},
      {kFormOnThreePages, "2004:1=[0 0 15 15] 2=true 4=6 5=true ; 1021:", false, "aba"},
      {kFormOnThreePages, "2007:v=1 1=2", true, "abb"},
      {kFormInTwoLayers, "1003:1=2 3=2", false, "ab"},
      {"9 0 0 9 0 0 cm /Im0 Do & next & 9 0 0 9 50 0 cm /Im0 Do", "2007:v=1 1=2", false, "aa"},
  };
  for (const auto& [pdf, list, onFirstPage, sharing] : kCases) {
    const auto document = Open(pdf);
    // Compares the number of pages as well, since the letters are one for each page.
    EXPECT_EQ(DescribeSharing(*document), std::string(sharing.size(), 'a'));
    const RunResult result = RunVisitors(*document, MakeVisitors(list), onFirstPage ? OnFirstPage() : GOVScope());
    // Without the test for hits, a list that did nothing would pass wherever the sharing is
    // expected to stay.
    EXPECT_TRUE(result.hits > 0 && result.failures == 0) << list << ": " << result.GetText();
    EXPECT_EQ(DescribeSharing(*document), sharing) << list;
  }
}

TEST_F(SharedXObjects, ImagesThatNobodyShowsAnyMoreLeaveTheResourcesThatPagesShare) {
  const std::string image =
      " & stream 30 <</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> x";
  const std::string form = " & stream 31 <</Type/XObject/Subtype/Form/BBox[0 0 9 9]";
  // The fields are the content of the second page, the XObject entry with any further objects it
  // needs, and whether /Im must remain there. A form without resources, or whose own resources
  // have no usable /Im, draws the /Im of the page and so keeps it; a form that is itself never
  // drawn does not. Content that breaks off, as "(unfinished" does, can't prove that the image is
  // unused, so it stays.
  const struct {
    std::string others, entries;
    bool stays;
  } kCases[] = {
      {"0 0 9 9 re f", "<</Im 30 0 R/Fm 31 0 R>>" + form + ">> 0 0 1 1 re f", false},
      {"/G gs 0 0 9 9 re f", "21 0 R & obj 21 <</Im 30 0 R>>", false},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources 20 0 R>> 0 0 1 1 re f", false},
      {"/Im Do", "<</Im 30 0 R>>", true},
      {"/Im Do", "21 0 R & obj 21 <</Im 30 0 R>>", true},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + ">> /Im Do", true},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources 20 0 R>> /Im Do", true},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources<</Font<</F<<>>>>>>>> /Im Do", true},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources<</Font<</Im<<>>>>>>>> /Im Do", true},
      {"/Fm Do", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources<</XObject<</Im 99 0 R>>>>>> /Im Do", true},
      {"0 0 9 9 re f", "<</Im 30 0 R/Fm 31 0 R>>" + form + "/Resources 20 0 R>> /Im Do", false},
      {"BI /W 1/H 1/IM true ID x\nEI/Im Do", "<</Im 30 0 R>>", true},
      {"(unfinished", "<</Im 30 0 R>>", true},
  };
  for (const auto& [others, entries, stays] : kCases) {
    // The entries are cut at the first " &": "21 0 R & obj 21 <<...>>" puts "21 0 R" into object
    // 20 and appends the rest as an object of its own.
    const auto document =
        Open("/Im Do & page /Resources 20 0 R & next & " + others +
             " & page /Resources 20 0 R & obj 20 <</ExtGState<</G<</LW 7>>>>/XObject " +
             entries.substr(0, entries.find(" &")) + ">>" +
             (entries.find(" &") != std::string::npos ? entries.substr(entries.find(" &")) : "") + image);
    // Taken before the run, so that the checks look at the dictionary that both pages had,
    // whatever the first page refers to afterwards.
    const GADict shared = GOPageTree::For(document->GetGADocRef())->GetPage(1).GetDict("Resources"_name);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors("1222: ; 1021:"), OnFirstPage()).hits, 1) << others << entries;
    const GAObject images = shared.Get("XObject"_name);
    // The image also counts as gone if the whole XObject entry was removed.
    EXPECT_EQ(images.Is(kGADict) && GADict::FromObject(images).Contains("Im"_name), stays) << others << entries;
    // The graphics state /G, which the first page never sets, goes too, unless the second page
    // sets it ("/G gs") or can't be read to its end ("(unfinished").
    EXPECT_EQ(shared.GetDict("ExtGState"_name).Contains("G"_name), others[0] == '(' || others[1] == 'G') << others;
  }
}

TEST_F(SharedXObjects, ImagesOfOnePageLeaveTheResourcesThatPagesInherit) {
  for (const char* list : {"1222: ; 1021:", "2076:"}) {
    const auto document = Open(
        "/Im Do & page /Resources 20 0 R & next & /Im2 Do & obj 20 <</XObject<</Im 30 0 R>>>> & "
        "stream 30 <</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray>> x");
    const auto tree = GOPageTree::For(document->GetGADocRef());
    const GADoc doc = document->GetGADocRef();
    const GADict inherited(doc), entries(doc);
    // Both names lead to the same image, so the names that a page draws have to decide, not the
    // object behind them.
    for (const GInternedName& name : {"Im"_name, "Im2"_name}) entries.Put(name, GetXObject(*document, 0));
    inherited.Put("XObject"_name, entries);
    // With their own resources gone, both pages find those of the page tree root, which are set
    // next.
    for (std::int32_t i = 0; i < 2; ++i) tree->GetPage(i).Remove("Resources"_name);
    doc.GetRoot().GetDict("Pages"_name).Put("Resources"_name, inherited);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors(list), OnFirstPage()).hits, 1) << list;
    // The first page alone drew /Im. The second draws /Im2 and has no entry of its own, so
    // removing that name here would leave it without its image.
    EXPECT_FALSE(entries.Contains("Im"_name)) << list;
    EXPECT_TRUE(entries.Contains("Im2"_name)) << list;
  }
}

TEST_F(SharedXObjects, SoftMasksOfOtherPagesStayAsTheyAre) {
  // The mask can be shared at three levels: through one graphics state, through the group alone
  // while state and mask are direct, or through the mask dictionary in direct states.
  for (const char* held : {"10 0 R", "<</SMask<</S/Luminosity/BC[1 1 1]/G 12 0 R>>>>", "<</SMask 11 0 R>>"}) {
    for (const auto& [fix, changed] : {std::pair("1010:1=5", "5 w"), std::pair("3145:1=4 2=1", "/CS /DeviceGray")}) {
      const auto document =
          Open(std::string("/M gs 0 0 9 9 re f & next & /M gs 0 0 9 9 re f & next & /M gs 0 0 9 9 re f") +
               " & res ExtGState /M " + held +
               " & obj 10 <</SMask 11 0 R>> & obj 11 <</S/Luminosity/BC[1 1 1]/G 12 0 R>> & stream 12 "
               "<</Type/XObject/Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency/CS/DeviceRGB>>>> "
               "1 G 2 w 0 0 m 9 9 l S");
      const auto getMask = [&](std::int32_t page) {
        const auto tree = GOPageTree::For(document->GetGADocRef());
        const GADict states =
            GADict::FromObject(GOPageTree::GetInheritedEntry(tree->GetPage(page), "Resources"_name, kGADict))
                .GetDict("ExtGState"_name);
        GAObject state;
        // The first entry will do, since /M is the only graphics state.
        GADictIterator(states).NextValue(state);
        return GADict::FromObject(state).GetDict("SMask"_name);
      };
      const auto isChanged = [&](std::int32_t page) {
        const GAStream group = getMask(page).GetStream("G"_name);
        GBuffer content;
        group.GetDecodedData(content);
        // The change is looked for in the dictionary and the content of the group at once. The
        // backdrop colour /BC must fit the colour space of the group: it starts with three
        // components for DeviceRGB, and must have one just when the group became DeviceGray, which
        // is the case whose text begins with a slash.
        return (DescribeObject(group.GetDict()) + std::string(content.View())).find(changed) != std::string::npos &&
               (getMask(page).GetArray("BC"_name).GetCount() == 1) == (changed[0] == '/');
      };
      EXPECT_EQ(RunVisitors(*document, MakeVisitors(fix), OnFirstPage()).hits, 1);
      EXPECT_TRUE(isChanged(0)) << held << fix;
      EXPECT_FALSE(isChanged(1)) << held << fix;
      // The first page was done in the run before, so two hits remain.
      EXPECT_EQ(RunVisitors(*document, MakeVisitors(fix)).hits, 2);
      EXPECT_TRUE(isChanged(1) && isChanged(2)) << held << fix;
      // A mask written directly into its state is no object that two pages could have in common,
      // so the pages are expected to agree just where the mask is indirect.
      EXPECT_EQ(getMask(1) == getMask(2), getMask(1).IsIndirect()) << "those that come out alike stay one object";
    }
  }
}

TEST_F(SharedXObjects, PatternsAndGlyphsOfOtherPagesKeepTheirDefaultSpaces) {
  const std::string resources = "/Resources<</ColorSpace<</DefaultRGB[/CalRGB<</WhitePoint[1 1 1]>>]>>>>>> ";
  const std::string drawings[] = {
      "/Pattern cs /P scn 0 0 9 9 re f & res Pattern /P 10 0 R & stream 10 "
      "<</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 9/YStep 9" +
          resources + "1 0 0 rg 0 0 9 9 re f",
      "BT /T 9 Tf (a) Tj ET & res Font /T 10 0 R & obj 10 <</Type/Font/Subtype/Type3/FontBBox[0 0 1 1]"
      "/FontMatrix[1 0 0 1 0 0]/FirstChar 97/LastChar 97/Widths[1]/Encoding<</Differences[97/a]>>"
      "/CharProcs<</a 11 0 R>>" +
          resources + "& stream 11 <<>> 1 0 d0 1 0 0 rg 0 0 1 1 re f"};
  for (const std::string& drawing : drawings) {
    // The first page gets the painting operators alone, up to the first " &", and the second the
    // whole drawing; both use the same pattern or font.
    const std::string paint = drawing.substr(0, drawing.find(" &"));
    const auto document = Open(paint + " & next & " + drawing);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors("3200:"), OnFirstPage()).hits, 1) << drawing;
    const auto getDefault = [&](std::int32_t page) {
      const auto tree = GOPageTree::For(document->GetGADocRef());
      const GADict all =
          GADict::FromObject(GOPageTree::GetInheritedEntry(tree->GetPage(page), "Resources"_name, kGADict));
      // A drawing has either a pattern or a font, and one entry of it, so the first value is the
      // one wanted. The pattern is a stream and the font a dictionary, which GAGetDictOf accepts
      // alike.
      GADictIterator each(all.GetDict(all.Contains("Pattern"_name) ? "Pattern"_name : "Font"_name));
      GAObject found;
      each.NextValue(found);
      return GAGetDictOf(found).GetDict("Resources"_name).GetDict("ColorSpace"_name).Get("DefaultRGB"_name);
    };
    EXPECT_FALSE(getDefault(1).IsNull()) << drawing;
  }
}

TEST_F(SharedXObjects, GraphicsStatesOfOtherPagesKeepTheirTransferFunctions) {
  const auto document = Open(
      "/G gs 0 0 9 9 re f & next & /G gs 0 0 9 9 re f & "
      "res ExtGState /G 10 0 R & obj 10 <</TR<</FunctionType 2/Domain[0 1]/N 2>>>>");
  // Searches the written-out resources of the page for the key, so it finds /TR in the shared
  // state, object 10, as well as in a copy.
  const auto hasTransfer = [&](std::int32_t page) {
    const GADict object = GOPageTree::For(document->GetGADocRef())->GetPage(page);
    return DescribeObject(GOPageTree::GetInheritedEntry(object, "Resources"_name, kGADict)).find("/TR") !=
           std::string::npos;
  };
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4787:"), OnFirstPage()).hits, 1);
  EXPECT_FALSE(hasTransfer(0));
  EXPECT_TRUE(hasTransfer(1));
  // The first page has nothing left to remove, so the hits come from the second, which shows that
  // its state was kept and can still be changed.
  EXPECT_GT(RunVisitors(*document, MakeVisitors("4787:")).hits, 0);
  EXPECT_FALSE(hasTransfer(1));
}

// A stamp on every page of a catalogue may be large.
TEST_F(SharedXObjects, AnnotationsThatAreChangedAlikeGoOnSharingTheirAppearance) {
  for (const char* list : {"3133:", "1002:1=[0 1 -1 0 200 0]"}) {
    const auto document = Open(
        "annot /Subtype/Stamp/AP<</N 10 0 R>> & next & annot /Subtype/Stamp/AP<</N 10 0 R>> & "
        "stream 10 <</Subtype/Form/BBox[0 0 9 9]/Group<</S/Transparency>>>> 0 0 9 9 re f");
    const auto getAppearance = [&](std::int32_t page) {
      const GADict object = GOPageTree::For(document->GetGADocRef())->GetPage(page);
      return GADict::FromObject(object.GetArray("Annots"_name).GetAt(0)).GetDict("AP"_name).Get("N"_name);
    };
    const GAObject before = getAppearance(0);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors(list)).hits, 2) << list;
    // The appearance must be another object than before, or the equality below would hold even if
    // nothing had been changed.
    EXPECT_NE(getAppearance(0), before) << list;
    EXPECT_EQ(getAppearance(0), getAppearance(1)) << list;
  }
}

TEST_F(SharedXObjects, AnUpdateHoldsOnlyWhatIsDrawnInTheEnd) {
  const auto document = Open(kFormOnThreePages);
  // The second list changes what the first has just made, so the form goes through a state in
  // between that no page refers to in the end.
  for (const char* list : {"1003:1=2 3=2", "2007:v=1 1=2"}) {
    EXPECT_EQ(RunVisitors(*document, MakeVisitors(list)).failures, 0);
  }
  const GPathName path = folder_ / "update.pdf";
  // An incremental save keeps the old bytes and appends the new objects, so the original form is
  // still found in the file and counts as one of the two.
  document->Save(GADocSaveParams(GADocSaveParams::kIncremental, path));
  const std::string file = ReadTestFile(path);
  std::size_t forms = 0;
  for (std::size_t at = 0; (at = file.find("/Form", at)) != std::string::npos; ++at) ++forms;
  EXPECT_EQ(forms, 2u) << "the first and the last";
}

TEST_F(SharedXObjects, DefaultSpacesChangeOnlyForTheSelectedPlacement) {
  const auto document = Open(kFormOnThreePages);
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("3200:"), OnFirstPage()).hits, 1);
  const auto hasDefault = [&](std::int32_t page) {
    return DescribeObject(GetXObject(*document, page).GetDict()).find("DefaultRGB") != std::string::npos;
  };
  // The first page has a copy without the default space, while the second still refers to a form
  // that has it.
  EXPECT_FALSE(hasDefault(0));
  EXPECT_TRUE(hasDefault(1));
}

}  // namespace
