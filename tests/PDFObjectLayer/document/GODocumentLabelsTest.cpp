/*
 * Tests page labels, the view a document opens with, and the lookup of destinations. Books are
 * built from text with the pages numbered from object 10, changed through GODocument, and then
 * read back through the model, through the raw catalogue entries or by qpdf and mutool. Label
 * ranges are shown in two ways: GetLabels gives the text of each page, GetKeys the page indexes at
 * which ranges begin in the file. Much of the input is malformed or at the limits of int, and the
 * tests fix which fallback applies.
 */
#include <sstream>

#include "PDFObjectLayer/document/GOPageLabel.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAFind.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

using Label = GOPageLabel;

class GODocumentLabelsTest : public ObjectModelTest {
 protected:
  // Pages are the objects from 10 on.
  std::unique_ptr<GODocument> OpenBook(int pages, const std::string& catalog, const std::string& objects = "") {
    // The page with index i is object 10 + i, so [12 0 R /Fit] in the tests below means the third
    // page. Further objects must keep clear of 1, 2 and the page numbers.
    std::ostringstream text;
    text << "1 0 obj << /Type /Catalog /Pages 2 0 R " << catalog << " >> endobj 2 0 obj << /Type /Pages /Count "
         << pages << " /MediaBox [0 0 9 9] /Kids [";
    for (int i = 0; i < pages; ++i) text << 10 + i << " 0 R ";
    text << "] >> endobj ";
    for (int i = 0; i < pages; ++i) text << 10 + i << " 0 obj << /Type /Page /Parent 2 0 R >> endobj ";
    return Open(text.str() + objects);
  }
  std::unique_ptr<GODocument> OpenLabels(const std::string& nums, int pages = 8) {
    return OpenBook(pages, "/PageLabels << /Nums [" + nums + "] >>");
  }
  static std::string GetLabels(const GODocument& document, int pages = 8) {
    std::string text;
    for (int i = 0; i < pages; ++i) {
      // Starting from the plain page number lets a page that no range covers print as its
      // position, even if the call leaves the label as it is.
      Label label(Label::kDecimal, {}, i + 1);
      document.GetPageLabel(i, label);
      text += label.Format().ToUTF8() + " ";
    }
    return text;
  }
  // Reads the /Nums array at the root of the number tree, where keys and values alternate, so it
  // fits only a tree without /Kids.
  static std::string GetKeys(const GODocument& document) {
    const GAArray nums = document.GetGADocRefConst().GetRoot().GetDict("PageLabels"_name).GetArray("Nums"_name);
    std::string text;
    for (int i = 0; i < nums.GetCount(); i += 2) text += std::to_string(nums.GetNumberAt(i).GetInteger()) + " ";
    return text;
  }
};

TEST_F(GODocumentLabelsTest, NumbersInEachStyle) {
  // Letters repeat instead of counting on like columns: 53 is (53 - 1) % 26 = 0, an A, written 52
  // / 26 + 1 = 3 times. Zero has no Roman or letter form and leaves just the prefix. Huge numbers
  // fall back to digits, as 2000000000 would otherwise take some 77 million letters.
  const struct {
    Label::Style style;
    int number;
    const char* text;
  } cases[] = {
      {Label::kNone, 7, "p"},
      {Label::kDecimal, 12, "p12"},
      {Label::kDecimal, -3, "p-3"},
      {Label::kUpperRoman, 0, "p"},
      {Label::kUpperRoman, 1994, "pMCMXCIV"},
      {Label::kUpperRoman, 4000, "pMMMM"},
      {Label::kLowerRoman, 48, "pxlviii"},
      {Label::kUpperLetters, 26, "pZ"},
      {Label::kUpperLetters, 27, "pAA"},
      {Label::kUpperLetters, 28, "pBB"},
      {Label::kUpperLetters, 53, "pAAA"},
      {Label::kLowerLetters, 79, "paaaa"},
      {Label::kLowerLetters, 0, "p"},
      {Label::kLowerLetters, 2000000000, "p2000000000"},
      {Label::kUpperRoman, -2000000000, "p-2000000000"},
  };
  for (const auto& [style, number, text] : cases) {
    EXPECT_EQ(Label(style, GString("p"), number).Format().ToUTF8(), text);
  }
}

TEST_F(GODocumentLabelsTest, RangesCountOn) {
  // Pages before the first key keep their plain numbers. A range without a known style shows only
  // its prefix, and entries of a wrong type count as missing, so the first page of the last case
  // has an empty label. A number that has reached 2147483647 stays there instead of overflowing.
  const struct {
    const char* nums;
    const char* labels;
  } cases[] = {
      {"", "1 2 3 4 5 6 7 8 "},
      {"0 << /S /r >> 3 << /S /D >> 5 << /P (A-) /St 4 /S /R >> 7 << /P (End) >>", "i ii iii 1 2 A-IV A-V End "},
      {"2 << /S /a >>", "1 2 a b c d e f "},
      {"0 << /S /X /P 5 /St (x) >> 1 << /S (D) /P <FEFF00E4> >> 2 << /S /D /St 2147483647 >>",
       " \xC3\xA4 2147483647 2147483647 2147483647 2147483647 2147483647 2147483647 "},
  };
  for (const auto& [nums, labels] : cases) {
    EXPECT_EQ(GetLabels(*OpenLabels(nums)), labels);
  }
  EXPECT_EQ(GetLabels(*OpenBook(8, "/PageLabels [1 2]")), "1 2 3 4 5 6 7 8 ");
  // The values at 0 and 3 are no dictionaries, one being a reference to an object that does not
  // exist. They start no range, so plain numbers run on until key 5.
  EXPECT_EQ(GetLabels(*OpenLabels("0 5 3 99 0 R 5 << /S /r >>")), "1 2 3 4 5 i ii iii ");
}

TEST_F(GODocumentLabelsTest, ANewLabelLeavesTheOthersAlone) {
  // The page after the changed one gets a key that carries on its old number: labelling page 3 in
  // a decimal book adds key 4 with start 5. Keys that only continue the range before them go away,
  // so in the fourth case just 0 remains. Page 1 in the fifth case lies before the first key, and
  // there the call changes nothing.
  const struct {
    const char* nums;
    int page;
    Label label;
    const char* keys;
    const char* labels;
  } cases[] = {
      {"0 << /S /D >>", 3, Label(Label::kLowerRoman, {}, 1), "0 3 4 ", "1 2 3 i 5 6 7 8 "},
      {"0 << /S /D >> 3 << /S /r >>", 2, Label(Label::kDecimal, {}, 3), "0 3 ", "1 2 3 i ii iii iv v "},
      {"0 << /S /D >> 3 << /S /r >>", 3, Label(Label::kDecimal, {}, 4), "0 4 ", "1 2 3 4 ii iii iv v "},
      {"0 << /S /D >> 3 << /S /r >> 4 << /S /D /St 5 >>", 3, Label(Label::kDecimal, {}, 4), "0 ", "1 2 3 4 5 6 7 8 "},
      {"3 << /S /r >>", 1, Label(Label::kUpperLetters, {}, 1), "3 ", "1 2 3 i ii iii iv v "},
      {"0 << /S /D >>", 7, Label(Label::kNone, GString("Back"), 1), "0 7 8 ", "1 2 3 4 5 6 7 Back "},
  };
  for (const auto& [nums, page, label, keys, labels] : cases) {
    const auto document = OpenLabels(nums);
    document->SetPageLabel(page, label);
    EXPECT_EQ(GetKeys(*document), keys);
    EXPECT_EQ(GetLabels(*document), labels);
  }
  // An entry that is no dictionary is replaced by a proper tree.
  const auto document = OpenBook(8, "/PageLabels 5");
  document->SetPageLabel(0, Label(Label::kDecimal, {}, 1));
  EXPECT_EQ(GetKeys(*document), "0 ");
}

TEST_F(GODocumentLabelsTest, OtherReadersFindWhatWasWritten) {
  constexpr int kPages = 1000;
  const auto document = OpenBook(kPages, "");
  // 7 and 1000 have no common factor, so the pages come out of order but each exactly once,
  // starting with page 0, which gives the later ones a range before them. Page p gets the number
  // 2p + 1, so no label continues its neighbour's and all 1000 ranges must stay.
  for (int i = 0; i < kPages; ++i) {
    document->SetPageLabel(i * 7 % kPages, Label(Label::kUpperRoman, GString("x"), i * 7 % kPages * 2 + 1));
  }
  const GPathName path = Save(*document);
  ExpectSound(path);
  std::istringstream output(Run("qpdf --json=1 --json-key=pagelabels " + path.GetNative() + " | tr -d ' \\n'"));
  const std::string json{std::istreambuf_iterator<char>(output), {}};
  for (int i = 0; i < kPages; ++i) {
    const std::string expected =
        "{\"index\":" + std::to_string(i) + ",\"label\":{" + (i ? "" : "\"/P\":\"x\",\"/S\":\"/R\"");
    EXPECT_NE(json.find(expected), std::string::npos) << i << json.substr(0, 300);
    // Page 0 starts at 1, which is the default in PDF and needs no /St. For the others the closing
    // braces in the search keep 3 from matching a longer number.
    if (i == 0) continue;
    EXPECT_NE(json.find("\"/St\":" + std::to_string(2 * i + 1) + "}}"), std::string::npos);
  }
}

// A run may take out or insert thousands of pages, one by one, so it writes their labels once.
TEST_F(GODocumentLabelsTest, LabelsFollowARunAsTheyFollowSingleChanges) {
  const char* const nums = "0 << /S /r >> 3 << /S /D >> 5 << /P (A-) /St 4 /S /R >> 7 << /P (End) >>";
  const auto alone = OpenLabels(nums), inRun = OpenLabels(nums);
  inRun->BeginRun();
  for (const int page : {5, 0, 2}) {
    // Both documents go through the same changes, so the one outside the run serves as the
    // expected result at each step.
    for (const auto& document : {alone.get(), inRun.get()}) document->DeletePage(page);
    EXPECT_EQ(GetLabels(*inRun), GetLabels(*alone));
  }
  for (const auto& document : {alone.get(), inRun.get()}) document->InsertBlankPage(1, {0, 0, 9, 9});
  EXPECT_EQ(GetLabels(*inRun), GetLabels(*alone));
  // The file's keys are still the old ones although the labels read through the model have already
  // moved. They are written only by EndRun.
  EXPECT_EQ(GetKeys(*inRun), "0 3 5 7 ");
  inRun->EndRun();
  EXPECT_EQ(GetKeys(*inRun), GetKeys(*alone));
  EXPECT_EQ(GetLabels(GODocument(Save(*inRun))), GetLabels(*alone));
}

// Where a document opens.

struct OpenView {
  std::string label;
  // Kept as an int so that the tables can give plain numbers, such as 0 for kInherit, 1 for kZoom
  // and 3 for kFitWidth.
  int kind;
  double zoom;
  bool isGood;
  bool operator==(const OpenView&) const = default;
};
std::ostream& operator<<(std::ostream& out, const OpenView& view) {
  return out << view.label << ' ' << view.kind << ' ' << view.zoom << ' ' << view.isGood;
}
// The kind and the zoom have no value before the call, so GetOpenDestination has to fill them even
// when it returns false. The failing rows of the table below depend on that.
OpenView GetOpenView(GODocument& document) {
  GString label;
  GODocument::OpenViewKind kind;
  OpenView view;
  view.isGood = document.GetOpenDestination(label, kind, view.zoom);
  view.label = label.ToUTF8();
  view.kind = kind;
  return view;
}

TEST_F(GODocumentLabelsTest, ReadsWhereADocumentOpens) {
  // The labels are i, ii, 1 and 2, so object 12 shows as "1" and 13 as "2". Without a usable
  // target the first page is reported, and the flag tells a missing one, which is fine, from one
  // that could not be followed. A zoom of null or none means inherit, while a written 0 is
  // reported as a zoom of 0.
  const struct {
    const char* action;
    OpenView view;
  } cases[] = {
      {"null", {"i", 0, 100, true}},
      {"<< /S /GoTo >>", {"i", 0, 100, true}},
      {"<< /S /URI /D [11 0 R /Fit] >>", {"i", 0, 100, false}},
      {"[12 0 R /Fit]", {"1", 2, 100, true}},
      {"<< /S /GoTo /D (named) >>", {"i", 0, 100, false}},
      {"<< /S /GoTo /D [2 0 R /Fit] >>", {"i", 0, 100, false}},
      {"<< /S /GoTo /D [12 0 R /XYZ 1 2 null] >>", {"1", 0, 100, true}},
      {"<< /S /GoTo /D [12 0 R /XYZ] >>", {"1", 0, 100, true}},
      {"<< /S /GoTo /D [13 0 R /XYZ 1 2 0] >>", {"2", 1, 0, true}},
      {"<< /S /GoTo /D [13 0 R /FitBV 4] >>", {"2", 8, 100, true}},
      {"<< /S /GoTo /D [13 0 R /Odd 4] >>", {"2", 0, 100, true}},
  };
  for (const auto& [action, view] : cases) {
    const auto document =
        OpenBook(4, std::string("/PageLabels << /Nums [0 << /S /r >> 2 << /S /D >>] >> /OpenAction ") + action);
    EXPECT_EQ(GetOpenView(*document), view) << action;
  }
}

TEST_F(GODocumentLabelsTest, SetsWhereADocumentOpens) {
  const auto document = OpenBook(4, "/PageLabels << /Nums [0 << /S /r >> 2 << /S /D >>] >> /OpenAction [11 0 R /Fit]");
  const auto set = [&](const char* label, GODocument::OpenViewKind kind, double zoom = 100) {
    return document->SetOpenDestination(GString(label), kind, zoom);
  };
  EXPECT_TRUE(set("2", GODocument::kZoom, 125));  // by its label, not its number
  EXPECT_EQ(GetOpenView(*document), (OpenView{"2", 1, 125, true}));
  const GPathName path = Save(*document);
  // The zoom is given in percent and stored as a factor, 125 as 1.25. The nulls leave the position
  // on the page open.
  const std::string written = Run("mutool show -g " + path.GetNative() + " trailer/Root/OpenAction/D");
  EXPECT_TRUE(written.ends_with(" 0 R/XYZ null null 1.25]\n")) << written;
  EXPECT_FALSE(set("7", GODocument::kFitWidth));  // no such page: the old one stays
  EXPECT_EQ(GetOpenView(*document), (OpenView{"2", 3, 100, true}));
  // No page has the label 4, so it is taken as a page number, and the fourth page is the one
  // labelled 2.
  EXPECT_TRUE(set("4", GODocument::kInherit));
  EXPECT_EQ(GetOpenView(*document), (OpenView{"2", 0, 100, true}));
  for (int kind = GODocument::kFitPage; kind <= GODocument::kFitBoundingBoxHeight; ++kind) {
    EXPECT_TRUE(set("ii", static_cast<GODocument::OpenViewKind>(kind)));
    EXPECT_EQ(GetOpenView(*document), (OpenView{"ii", kind, 100, true}));
    if (kind != GODocument::kFitRectangle) continue;  // all of the page
    // The array holds the page, the kind of fit, then left, bottom, right and top, so elements 2
    // and 4 are the left and right edges. The rectangle must not be empty.
    const GAArray view = document->GetGADocRef().GetRoot().GetDict("OpenAction"_name).GetArray("D"_name);
    EXPECT_LT(GAFind<double>(view, 2).value(), GAFind<double>(view, 4).value());
  }
  EXPECT_TRUE(set("i", GODocument::kInherit));
  // The first page with an inherited view is what a viewer shows anyway, so the entry is removed,
  // and asking for the same once more returns false.
  EXPECT_FALSE(document->GetGADocRef().GetRoot().Contains("OpenAction"_name));
  EXPECT_FALSE(set("i", GODocument::kInherit));

  // What no setting changes stays as it is written, and the page stays though others have its label.
  const auto chapters = OpenBook(4, "/PageLabels << /Nums [0 << /S /D >> 2 << /S /D >>] >> /OpenAction [12 0 R /Fit]");
  const GADict catalog = chapters->GetGADocRef().GetRoot();
  EXPECT_FALSE(chapters->SetOpenDestination(GString("9"), GODocument::kFitPage, 100));
  // A setting that changed something would have turned the array into an action dictionary, as the
  // next call does.
  EXPECT_TRUE(catalog.Get("OpenAction"_name).Is(kGAArray));
  EXPECT_TRUE(chapters->SetOpenDestination(GString("1"), GODocument::kFitWidth, 100));
  // Pages 0 and 2 are both labelled 1. The document already opened at page 2, so that one is kept
  // and not the first match.
  EXPECT_EQ(chapters->GetPageIndexOfPage(catalog.GetDict("OpenAction"_name).GetArray("D"_name).GetDictAt(0)), 2);
  const auto scripted = OpenBook(4, "/OpenAction << /S /JavaScript /JS (1) >>");
  EXPECT_FALSE(scripted->SetOpenDestination(GString("9"), GODocument::kInherit, 100));
  EXPECT_TRUE(scripted->GetGADocRef().GetRoot().Contains("OpenAction"_name));

  const auto empty = OpenBook(0, "/OpenAction 5");
  EXPECT_FALSE(empty->SetOpenDestination(GString("1"), GODocument::kFitPage, 100));
  EXPECT_TRUE(empty->SetOpenDestination(GString("1"), GODocument::kInherit, 100));
}

TEST_F(GODocumentLabelsTest, DestinationsThatAreNamedLaterAreFound) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /Names << /Dests << /Kids [4 0 R 5 0 R] >> >> >> endobj "
      "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj 3 0 obj << /Type /Page /Parent 2 0 R >> endobj "
      "4 0 obj << /Limits [(a) (a)] /Names [(a) 6 0 R] >> endobj "
      "5 0 obj << /Limits [(m) (z)] /Names [(m) 6 0 R (z) 6 0 R] >> endobj 6 0 obj [3 0 R /Fit] endobj");
  const GADoc& doc = document->GetGADocRef();
  const GAString name(doc, GBuffer("new"));
  // This miss must not be remembered, or the name added next would stay unknown.
  EXPECT_FALSE(document->GetPageForDestination(name));
  const GAArray names = GADict::FromObject(doc.GetObject(5)).GetArray("Names"_name);
  // "new" sorts between "m" and "z", so the pair goes in at 2 and 3 and the /Limits of the node
  // still hold.
  names.InsertAt(2, name);
  names.InsertAt(3, doc.GetObject(6));
  const auto page = document->GetPage(0);
  EXPECT_EQ(document->GetPageForDestination(name), page);
}

TEST_F(GODocumentLabelsTest, TheGreatestKeysAndNumbersStayInRange) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /PageLabels << /Nums [-2147483648 << /S /D /St 2147483647 >> "
      "2147483647 << >>] >> >> endobj 2 0 obj << /Type /Pages /Count 0 /Kids [] >> endobj");
  // Inserting a page moves later ranges up by one, and the key 2147483647 has no room for that.
  // Page 1 is also 2147483649 pages past the first key, more than an int can hold, on top of a
  // start that is already the greatest.
  document->InsertBlankPage(0, {0, 0, 9, 9});
  document->SetPageLabel(0, GOPageLabel());
  GOPageLabel label;
  document->GetPageLabel(1, label);
  EXPECT_EQ(label.GetNumber(), INT32_MAX);
}

TEST_F(GODocumentLabelsTest, DestinationsOfEveryKindLeadToTheirPages) {
  const auto document =
      OpenBook(4, "/Dests << /old [11 0 R /Fit] /dict << /D [12 0 R /Fit] >> /ring /ring >> /Names << /Dests 5 0 R >>",
               "5 0 obj << /Kids [<< /Limits [(a) (b)] /Names [(a) [10 0 R] (b) << /D [13 0 R] >>] >>] >> endobj");
  const GADoc& doc = document->GetGADocRef();
  const auto getPage = [&](const GAObject& destination) {
    const GSharedObject<GOPage> page = document->GetPageForDestination(destination);
    return page ? page->GetPageIndex() : -1;
  };
  const GAArray array(doc);
  array.Append(doc.GetObject(12));
  EXPECT_EQ(getPage(array), 2);
  // Object 2 is the page tree node and not a page, so it leads nowhere.
  array.SetAt(0, doc.GetObject(2));
  EXPECT_EQ(getPage(array), -1);
  EXPECT_EQ(getPage(GAName(doc, "old"_name)), 1);
  EXPECT_EQ(getPage(GAName(doc, "dict"_name)), 2);
  // The name stands for itself, and the lookup has to give up instead of following it for ever.
  EXPECT_EQ(getPage(GAName(doc, "ring"_name)), -1);
  // Names and strings are looked up in both places: b stands only in the name tree and old only in
  // the /Dests dictionary, yet either form finds them.
  EXPECT_EQ(getPage(GAName(doc, "b"_name)), 3);
  EXPECT_EQ(getPage(GAString(doc, GBuffer("a"))), 0);
  EXPECT_EQ(getPage(GAString(doc, GBuffer("b"))), 3);
  EXPECT_EQ(getPage(GAString(doc, GBuffer("old"))), 1);
  EXPECT_EQ(getPage(GAString(doc, GBuffer("none"))), -1);
  EXPECT_EQ(getPage(GANull()), -1);
  const GSharedObject<GOPage> page = document->GetPage(3);
  EXPECT_EQ(document->GetPageForDestination(GAName(doc, "b"_name)), page);
}

}  // namespace
