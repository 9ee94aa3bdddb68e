/*
 * Puts the prototypes of the visitor registry through common trials: identity against a table of
 * IDs, settings through cloning and storing, settings of the wrong kind, and a run on a file with
 * many kinds of content. The loops go over the registry itself, so a newly registered visitor is
 * tested as soon as it has its row in visitors.tsv. Trials that change or run a visitor work on a
 * clone. The last test runs all checks together and counts how often they tell one damage.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/CaseFile.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

class Prototypes : public testing::Test, public VisitorBench {
 protected:
  // The class name tells apart the prototypes that share kNoID.
  static std::string Label(const GOVisitorBase& visitor) {
    return std::to_string(visitor.GetVisitorID()) + ' ' + GetClassName(visitor);
  }
  static std::string Stored(const GOVisitorBase& visitor) { return DescribeObject(WriteVisitor(visitor)); }
};

TEST_F(Prototypes, AreThoseOfTheTable) {
  // The table lists blocks as fixes. The at() below throws for a family that isn't here, so a new
  // family needs an entry.
  const std::map<GOVFamily, std::string> kFamilies = {
      {GOVFamily::kChange, "fix"},      {GOVFamily::kCheck, "check"},       {GOVFamily::kInform, "inform"},
      {GOVFamily::kSelect, "selector"}, {GOVFamily::kRemove, "removal"},    {GOVFamily::kAdd, "addition"},
      {GOVFamily::kGroup, "group"},     {GOVFamily::kSettings, "settings"}, {GOVFamily::kBlock, "fix"}};
  std::map<std::int32_t, std::string> table;
  for (const std::string& line :
       SplitTrimmed(ReadTestFile(GPathName(GetSourcePath("tests/PDFObjectActions/visitors.tsv"))), "\n")) {
    // stoi stops at the first tab; the rest, family and class with a tab between them, is what
    // gets compared. A repeated ID would overwrite its row and show in the count below.
    if (!line.empty() && line[0] != '#') table[std::stoi(line)] = line.substr(line.find('\t') + 1);
  }
  EXPECT_EQ(table.size(), 600u);
  for (const auto& prototype : GOVisitorRegistry::GetPrototypes()) {
    if (prototype->GetVisitorID() == GOVisitorBase::kNoID) continue;
    // Taking the row out makes a second prototype of the same ID find nothing, and leaves only the
    // IDs that no prototype has.
    const auto row = table.extract(prototype->GetVisitorID());
    EXPECT_EQ(kFamilies.at(prototype->GetVisitorFamily()) + '\t' + GetClassName(*prototype),
              row ? row.mapped() : "no such ID, or a second prototype of it")
        << Label(*prototype);
  }
  // Leftover rows are only printed; they don't fail the test.
  std::string missing;
  for (const auto& row : table) missing += ' ' + std::to_string(row.first);
  if (!table.empty()) std::printf("%zu IDs have no visitor yet:%s\n", table.size(), missing.c_str());
}

TEST_F(Prototypes, HaveNamesAndKeepTheirSettings) {
  for (const auto& prototype : GOVisitorRegistry::GetPrototypes()) {
    SCOPED_TRACE(Label(*prototype));
    EXPECT_FALSE(prototype->GetName().IsEmpty());
    // Selectors that only checks make have no name, nor has the plain remover of pages.
    EXPECT_TRUE(prototype->GetVisitorID() == GOVisitorBase::kNoID ||
                prototype->GetVisitorFamily() == GOVFamily::kSelect ||
                Label(*prototype).ends_with("GOVDefaultRemovePages") ||
                prototype->GetName() != GOVisitorBase::kUnknownAction.ToString());

    // Cloning, loading the parameters and reading back the stored settings must each leave the
    // stored form as it was, so it is compared after each step.
    const std::unique_ptr<GOVisitorBase> copy = prototype->Clone();
    EXPECT_EQ(Label(*copy), Label(*prototype));
    EXPECT_EQ(Stored(*copy), Stored(*prototype));
    copy->LoadParameters();
    EXPECT_EQ(copy->GetParameters().GetCount(), prototype->GetParameters().GetCount())
        << "no Ready() in the constructor";
    EXPECT_EQ(Stored(*copy), Stored(*prototype));
    copy->ReadWithIdentity(GSettingsStore(WriteVisitor(*prototype)));
    EXPECT_EQ(Stored(*copy), Stored(*prototype));
    EXPECT_EQ(copy->GetDescription().ToUTF8(), prototype->GetDescription().ToUTF8());
  }
}

TEST_F(Prototypes, TakeSettingsOfTheWrongKind) {
  for (const auto& prototype : GOVisitorRegistry::GetPrototypes()) {
    for (const std::string value : {"-7", "2147483647", "(text)", "[1 /A]"}) {
      SCOPED_TRACE(Label(*prototype) + " with " + value);
      GSettingsStore store(WriteVisitor(*prototype));
      store.SetLong(GOVisitorBase::kVersionsTag, prototype->GetSettingsVersion());
      // Tags 0 to 29 all get the value, whether the visitor knows them or not.
      for (std::int32_t tag = 0; tag < 30; ++tag)
        store.PutObject(tag, ParseSettings("0=" + value, store.GetDoc())[0].second);
      const std::unique_ptr<GOVisitorBase> copy = prototype->Clone();
      // No result is compared: the test asks only that reading, describing, checking and expanding
      // come to an end, by an error or without one.
      GetThrownCode([&] {  // they may be refused
        copy->ReadWithIdentity(store);
        GString message = copy->GetDescription();
        copy->CheckSettings(message);
        GOVisitorList list;
        copy->ExpandInto(list);
      });
    }
  }
}

// In parts, which run side by side.
class PrototypeRuns : public Prototypes, public testing::WithParamInterface<int> {
 public:
  static constexpr int kParts = 4;
};

TEST_P(PrototypeRuns, EndWithoutAFailureOnARichFile) {
  constexpr std::int32_t kCallsAddresses = 4762;
  const TestPdf rich(
      "/OC /L BDC q 0 0 150 150 re W n /G gs /S cs 0.5 scn 1 0 0 RG 10 10 50 50 re B Q EMC /Fm0 Do & "
      "q 20 0 0 20 90 90 cm /Im0 Do BI /W 1 /H 1 /BPC 8 /CS /G ID x EI Q q 0 0 9 9 re W n /Sh0 sh Q & "
      "/Pattern cs /P0 scn 0 60 9 9 re f /T0 scn 0 80 30 30 re f & form 0 0 0 1 k BT /F1 12 Tf 20 150 Td (Rich) Tj ET "
      "& "
      "pattern 0 g 0 0 5 5 re f & res ExtGState /G<</OP true/op true/ca 0.5>> & res Properties /L 10 0 R & "
      "res ColorSpace /S[/Separation/Gold/DeviceCMYK<</FunctionType 2/Domain[0 1]/C0[0 0 0 0]/C1[0 .2 1 0]/N 1>>] & "
      "obj 10 <</Type/OCG/Name(Layer)>> & root /OCProperties<</OCGs[10 0 R]/D<<>>>> & info /Title(Rich) & "
      "annot /Subtype/Square/F 4/AP<</N 11 0 R>> & stream 11 <</Subtype/Form/BBox[0 0 9 9]>> 1 1 7 7 re S & "
      "page /TrimBox[5 5 195 195] & next & page /Rotate 90");
  const GOVisitorList& prototypes = GOVisitorRegistry::GetPrototypes();
  // Part p takes the prototypes p, p + 4, p + 8 and so on, so the parts share none and together
  // cover the list.
  for (std::int32_t i = GetParam(); i < prototypes.GetCount(); i += kParts) {
    GString message;
    // Besides the ID named above, visitors are skipped whose default settings don't pass their own
    // check.
    if (prototypes[i]->GetVisitorID() == kCallsAddresses || !prototypes[i]->CheckSettings(message)) continue;
    GOVTable table;
    table.AddVisitor(prototypes[i]->Clone());
    table.GetVisitors()[0]->EnableLogging(true);
    // Each visitor gets a freshly opened document, since it may change it.
    for (const std::string& finding : RunVisitors(*Open(rich), table).findings) {
      EXPECT_FALSE(finding.starts_with("Failure (")) << Label(*prototypes[i]) << ": " << finding;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, PrototypeRuns, testing::Range(0, PrototypeRuns::kParts));

// Whoever enters the content meets its end, but the user hears of it once.
TEST_F(Prototypes, TellOneDamageOnce) {
  // The damage is the unknown operator foo. It lies in the page, in a form, in a pattern's cell,
  // and here in a Type 3 glyph that is shown three times (aa, then a) and must still give one
  // failure.
  const std::string glyph =
      "BT /T 9 Tf (aa) Tj (a) Tj ET & res Font /T<</Type/Font/Subtype/Type3/FontBBox[0 0 9 9]/FontMatrix[1 0 0 1 0 0]"
      "/FirstChar 97/LastChar 97/Widths[9]/Encoding<</Differences[97/a]>>/CharProcs<</a 10 0 R>>/Resources<<>>>> & "
      "stream 10 <<>> 9 0 d0 0 0 9 9 re f foo";
  for (const std::string& page : {std::string("0 0 9 9 re f foo"), std::string("/Fm0 Do & form 0 0 9 9 re f foo"),
                                  std::string("/Pattern cs /T0 scn 0 0 9 9 re f & pattern 0 0 9 9 re f foo"), glyph}) {
    std::string failures;
    for (const std::string& finding : RunVisitors(*Open(page), MakeAllChecks(false)).findings) {
      // Each failure ends with one line break, so counting these counts the failures.
      if (finding.starts_with("Failure (")) failures += finding + '\n';
    }
    EXPECT_EQ(std::count(failures.begin(), failures.end(), '\n'), 1) << page << '\n' << failures;
  }
}
