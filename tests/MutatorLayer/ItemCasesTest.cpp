// Runs the rows of the items' .cases files; docs/adding-a-visitor.md tells their form.

#include <gtest/gtest.h>

#include <map>
#include <regex>

#include "MutatorLayer/compile/GpetProfileComparison.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/CaseFile.h"
#include "tools/profile-text/ProfileText.h"
#include "tools/profile-text/ValueText.h"

namespace {

// The test parameter is the path of one .cases file, and its stem is the class name of the item
// under test. Rows may give settings without that name, which GetSubject then supplies. A stem
// that starts with GpetFix stands for an item that is found inside a standards item and needs a
// route of its own in several methods.
class ItemCases : public testing::TestWithParam<std::string>, public ProfileBench {
 protected:
  ItemCases() { InstallFontFolder("/usr/share/fonts/truetype/liberation"); }

  // A run is left out where an earlier one with such a profile has found nothing.
  void ExpectToReportAsMuchAsWhatItCovers(const std::vector<CaseRow>& rows) {
    struct Subject {
      std::unique_ptr<GmAcquiredProfile> file;
      std::vector<std::string> findings;  // for each page, once they are needed
    };
    // Keyed by the settings text, so rows with equal settings share one profile. The set of pages
    // is complete and sorted before findings are made, which lets one index mean the same page in
    // two findings vectors.
    std::map<std::string, Subject> subjects;
    std::set<std::string> pages;
    for (const CaseRow& row : rows) {
      const std::string &settings = row.columns[0], &what = row.columns[1];
      const bool isPage = !std::regex_search(what, std::regex("^(describe|visitors|compare|old)\\b"));
      if (isPage) pages.insert(what);
      if (!isPage && !what.starts_with("compare")) continue;
      // A comparison row gives two profiles: its settings and what follows the seven letters of
      // compare. A page row gives its settings twice, and the second round merely makes the same
      // entry anew.
      for (const std::string& text : {settings, isPage ? settings : what.substr(7)}) {
        if (text.find("General") != std::string::npos) continue;
        subjects[text].file = MakeProfile(ToProfileText(text) + "item General ApplyFixes=false");
      }
    }
    // Findings are made on first demand and kept, since a profile can take part in many pairs. A
    // page without findings gets an empty text, so a vector that is not empty means the work is
    // done.
    const auto getFindings = [&](Subject& subject) -> const std::vector<std::string>& {
      if (!subject.findings.empty()) return subject.findings;
      const GOVTable table = Compile(*subject.file->GetProfile());
      for (const std::string& page : pages)
        subject.findings.push_back(RunVisitors(*Open(TestPdf(page)), table).GetText());
      return subject.findings;
    };
    for (auto& [text, first] : subjects) {
      for (auto& [covered, second] : subjects) {
        if (text == covered || !GpetCompareProfiles(*first.file->GetProfile(), *second.file->GetProfile()).covers)
          continue;
        const auto &own = getFindings(first), &others = getFindings(second);
        for (std::size_t i = 0; i < own.size(); ++i) {
          // What counts is whether something was found, not its wording: the covering profile may
          // report more, but where the covered one reports, it must not stay silent.
          EXPECT_TRUE(!own[i].empty() || others[i].empty())
              << '[' << text << "] covers [" << covered << "], which reports " << others[i];
        }
      }
    }
  }

  // The columns are settings, subject and expected text; with four, the third tells what the saved
  // file must show. A failed assertion leaves just this method, so the caller goes on to the next
  // row.
  void RunRow(const std::vector<std::string>& columns) {
    ASSERT_TRUE(columns.size() == 3 || columns.size() == 4) << "a row has three columns, or four with fixes";
    const std::string &what = columns[1], &expected = columns.back();
    const auto file = MakeProfile(ToProfileText(columns[0]));
    GmProfile& profile = *file->GetProfile();
    const std::unique_ptr<GpetProfileItem> item = FindSubject(profile);
    ASSERT_TRUE(item) << "the profile lacks the item of this file";
    const auto compile = [&] { return IsFixItem() ? CompileFix(*item, profile) : Compile(profile); };

    if (what == "describe") {
      EXPECT_EQ(Describe(*item), expected);
    } else if (what == "visitors") {
      ExpectOwnSelection(*item, profile);
      EXPECT_EQ(DescribeTable(compile()), expected);
    } else if (what == "compare" || what.starts_with("compare ")) {
      // A bare compare leaves an empty text, which ToProfileText turns into the item without
      // settings, so the row then compares against the defaults.
      const GpetProfileComparison result =
          GpetCompareProfiles(profile, *MakeProfile(ToProfileText(what.substr(7)))->GetProfile());
      EXPECT_EQ(result.same ? "same" : result.covers ? "covers" : "different", expected);
    } else if (what == "old" || what.starts_with("old ")) {
      EXPECT_EQ(Import(*item, what.substr(3)), expected);
    } else {
      ExpectOwnSelection(*item, profile);
      const TestPdf before(what);
      const std::unique_ptr<GODocument> document = Open(before);
      EXPECT_EQ(RunVisitors(*document, compile()).GetText(), expected);
      if (columns.size() == 4) CompareSavedFile(*this, before, Save(*document), columns[2]);
    }
  }

  static std::string GetSubject() { return std::filesystem::path(GetParam()).stem(); }
  static bool IsFixItem() { return GetSubject().starts_with("GpetFix"); }

 private:
  // Turns the short form of a row into profile text, one line for each entry. For GpetFoo, the
  // settings error Pages=7 ; Other become item GpetFoo error Pages=7 and item Other.
  static std::string ToProfileText(const std::string& settings) {
    static const std::regex kUnnamed("^(|(warning|error|signoff)\\b.*|\\w+=.*)");
    std::string text;
    // The added blanks let a separator at either end be found too: a row that opens with ; Other
    // gives an empty first entry, hence the item without settings.
    for (const std::string& entry : SplitTrimmed(' ' + settings + ' ', " ; ")) {
      if (std::regex_match(entry, kUnnamed)) {
        text += (IsFixItem() ? "fix " : "item ") + GetSubject() + ' ';
      } else if (!entry.starts_with("fix ")) {
        text += "item ";
      }
      text += entry + '\n';
    }
    return text;
  }

  // Searches the categories in order and gives the first item of the wanted class, or null. A fix
  // is sought among the fixes of each standards item and cloned, because the standards item that
  // owns it is gone when the method returns.
  static std::unique_ptr<GpetProfileItem> FindSubject(const GmProfile& profile) {
    const auto isSubject = [](const auto& item) { return GetPlainClassName(typeid(*item.get())) == GetSubject(); };
    for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
      for (const GpetStoredItem& stored : GpetGetStoredItems(profile, category)) {
        std::unique_ptr<GpetProfileItem> item = GpetCreateProfileItemFromSettings(stored.settings);
        if (isSubject(item)) return item;
        const GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(*item);
        if (!standard) continue;
        for (const auto& fix : standard->GetFixItems()) {
          if (isSubject(fix)) return fix->Clone();
        }
      }
    }
    return nullptr;
  }

  // What it does by itself, without all else that its standard does.
  static GOVTable CompileFix(const GpetProfileItem& item, const GmProfile& profile) {
    GOVisitorList visitors;
    GpetList list(visitors, {}, true);
    item.CreateFixes(profile, list);
    GOVTable table;
    table.AddVisitors(std::move(visitors));
    return table;
  }

  // An item without a scope would act on whatever the one before it has left selected, and one with a scope must leave
  // the selection as it is for the next.
  static void ExpectOwnSelection(const GpetProfileItem& item, const GmProfile& profile) {
    for (const bool fixes : {false, true}) {
      const bool isOwn = (fixes ? item.GetFixScope() : item.GetCheckScope()) == GpetScope::kOwn;
      GOVisitorList visitors;
      GpetList list(visitors, GpetItemLoggingFromState(item.GetState()), true);
      fixes ? item.CreateFixes(profile, list) : item.CreateChecks(profile, list);
      bool isFirst = true;
      for (const auto& visitor : visitors) {
        // Settings visitors are passed over and do not count as the first one, so a selection may
        // still follow them.
        if (visitor->GetVisitorFamily() == GOVFamily::kSettings) continue;
        const bool selects = visitor->GetVisitorFamily() == GOVFamily::kSelect;
        EXPECT_TRUE(!isOwn || !isFirst || selects) << GetClassName(*visitor) << " has no selection";
        EXPECT_TRUE(isOwn || !selects) << GetClassName(*visitor) << " changes the selection for the next item";
        isFirst = false;
      }
    }
  }

  static std::string Describe(const GpetProfileItem& item) {
    GpetItemDescription lines;
    item.Describe(lines);
    const auto join = [](const GTable<GLngMessage>& messages) {
      std::vector<std::string> texts;
      for (const GLngMessage& message : messages) texts.push_back(message.ToString().ToUTF8());
      return JoinWords(texts, " / ");
    };
    // The expected text is one line, so what follows the first line break is dropped. Check lines
    // A and B with fix line C give A / B => C.
    return SplitTrimmed(join(lines.checkLines) + (lines.fixLines.IsEmpty() ? "" : " => " + join(lines.fixLines)),
                        "\n")[0];
  }

  static std::string ShowChanges(const GpetProfileItem& item, const GpetProfileItem& fresh) {
    std::string text;
    for (const GpetParam* param : item.GetParams()) {
      if (!param->IsSameIn(fresh)) text += ' ' + std::string(param->GetName()) + '=' + ShowItemParameter(item, *param);
    }
    return text;
  }

  static std::string ShowItem(const GpetProfileItem& item) {
    const GpetState state = item.GetState();
    std::string text = state == GpetState::kError ? "error" : state == GpetState::kSignOff ? "signoff" : "warning";
    text += ShowChanges(item, *MakeNew(item));
    if (const GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(item)) {
      for (const auto& fix : standard->GetFixItems()) {
        text += " ; fix " + GetItemWord(*fix) +
                ShowChanges(*fix, *GpetCreateStandardsFixItem(fix->GetItemID(), fix->GetVariant(), fix->IsPDFX()));
      }
    }
    return text;
  }

  // The cast rests on IsFixItem, which looks at the test's file and not at the argument, so pass
  // only items of the class under test.
  static std::unique_ptr<GpetProfileItem> MakeNew(const GpetProfileItem& item) {
    if (!IsFixItem()) return GpetCreateProfileItem(item.GetItemID());
    const auto& fix = static_cast<const GpetPDFStandardsFixesItem&>(item);
    return GpetCreateStandardsFixItem(item.GetItemID(), fix.GetVariant(), fix.IsPDFX());
  }

  // Shows the items that the old keys yield and then the keys that are still there afterwards. If
  // nothing is imported and keys 7 and 8 stay, the text is nothing & left 7 8.
  static std::string Import(const GpetProfileItem& subject, const std::string& keys) {
    const GmAcquiredProfile file;
    GmProfile& old = *file.GetProfile();
    SetOldKeys(old, keys);
    const auto item = MakeNew(subject);
    std::vector<std::string> results;
    // One item object is filled again and again from the same profile for as long as the import
    // says kOneOfSeveral; the start value merely lets the first round run.
    for (auto imported = GpetProfileItem::kOneOfSeveral; imported == GpetProfileItem::kOneOfSeveral;) {
      imported = item->ImportOldKeys(old);
      if (imported != GpetProfileItem::kNothing) results.push_back(ShowItem(*item));
      // An import that does not use up the keys it reads could repeat forever; the hundredth
      // result throws, which Rows reports as a failure of the row.
      if (results.size() > 99) throw std::runtime_error("the import never ends");
    }
    std::set<std::int32_t> left;
    for (const GInternedName& key : old.GetDataKeys()) left.insert(key.GetText().ToLong());
    std::string text = results.empty() ? "nothing" : JoinWords(results, " ; ");
    for (const std::int32_t key : left) text += (key == *left.begin() ? " & left " : " ") + std::to_string(key);
    return text;
  }
};

TEST_P(ItemCases, Rows) {
  const std::vector<CaseRow> rows = ReadCaseRows(ReadTestFile(GPathName(GetSourcePath(GetParam()))));
  EXPECT_FALSE(rows.empty());
  for (const CaseRow& row : rows) {
    // Failures then point to the line in the .cases file. The try stands inside the loop, so a row
    // that throws does not stop those after it.
    const testing::ScopedTrace place(GetParam().c_str(), row.line, "this row");
    try {
      RunRow(row.columns);
    } catch (const GException& exception) {
      // An action without a visitor class is noted in the output and not counted as a failure.
      if (exception.GetCode() == GOVisitorBase::kUnknownAction) {
        std::cout << GetParam() << ':' << row.line << " needs a visitor that has no class\n";
        continue;
      }
      ADD_FAILURE() << "exception " << exception.GetCode() << ", " << exception.GetText().ToUTF8();
    } catch (const std::exception& exception) {
      ADD_FAILURE() << exception.what();
    }
  }
}

TEST_P(ItemCases, ReportAsMuchAsWhatTheyCover) {
  if (IsFixItem() || GetSubject() == "GpetGeneral") return;
  ExpectToReportAsMuchAsWhatItCovers(ReadCaseRows(ReadTestFile(GPathName(GetSourcePath(GetParam())))));
}

// The stem becomes the test name, so it must be unique among the files and hold only letters,
// digits and underscores, as GoogleTest demands.
INSTANTIATE_TEST_SUITE_P(, ItemCases, testing::ValuesIn(FindCaseFiles("tests/MutatorLayer/items")),
                         [](const auto& file) { return std::filesystem::path(file.param).stem().string(); });

class AllItems : public testing::Test, public ProfileBench {};

// Every parameter gets a value of its own, so that two with one tag show.
void ExpectStoredWhole(GpetProfileItem& item, GpetProfileItem& other, const GmProfile& profile) {
  std::set<std::string> names;
  for (const GpetParam* param : item.GetParams()) {
    const std::int32_t tag = param->GetTag();
    // Names and tags go into one set, and a repeated insert fails, so two parameters that share
    // either are caught.
    EXPECT_TRUE(names.insert(param->GetName()).second && names.insert(std::to_string(tag)).second) << param->GetName();
    const GValue* value = item.FindParameter(tag);
    if (param->IsICCProfile()) {
      item.SetICCProfileParameter(tag, GMakeShared<GCICCProfile>(GPathName(GetBuildPath("Resources/ICC/Gray.icc"))));
    } else if (value->Get<bool>()) {
      item.SetParameter(tag, GValue(!*value->Get<bool>()));
    } else if (value->Get<std::int32_t>()) {
      // A 1 becomes 0 and another number becomes 1, so the new value differs from the old. Doubles
      // and texts are built from the tag instead: tag 6042 gives 6042.5 or the text 6042.
      item.SetParameter(tag, GValue(*value->Get<std::int32_t>() == 1 ? 0 : 1));
    } else {
      item.SetParameter(tag, value->Get<double>() ? GValue(tag + 0.5) : GValue(GString::GStringFromLong(tag)));
    }
  }
  const GSettingsStore store(GpetWriteItem(profile, item));
  EXPECT_TRUE(item.CanRead(store));
  // The other item has to come in with its defaults, since only then does equality prove that the
  // values went through the store.
  other.ReadSettings(store);
  for (const GpetParam* param : item.GetParams()) EXPECT_TRUE(param->IsSameIn(other)) << param->GetName();
}

TEST_F(AllItems, AreKnownStoredAndDescribed) {
  const GmAcquiredProfile file;
  std::string missing;
  for (const std::string& line :
       SplitTrimmed(ReadTestFile(GPathName(GetSourcePath("tests/MutatorLayer/items.tsv"))), "\n")) {
    if (line.empty() || line[0] == '#') continue;
    const std::vector<std::string> row = SplitTrimmed(line, "\t");
    SCOPED_TRACE(line);
    const std::int32_t id = std::stoi(row[0]);
    const bool isFix = row[1] == "fix";
    const auto make = [&]() -> std::unique_ptr<GpetProfileItem> {
      return isFix ? GpetCreateStandardsFixItem(id, 0, true) : GpetCreateProfileItem(id);
    };
    EXPECT_TRUE(isFix || GpetGetItemCategory(id) == std::stoi(row[1]));
    const auto item = make();
    // IDs without a class are gathered for one closing message and do not fail the test.
    if (!item) {
      missing += (isFix ? " fix" : " ") + row[0];
      continue;
    }
    EXPECT_EQ(GetPlainClassName(typeid(*item.get())), row[2]);
    EXPECT_FALSE(item->GetName().IsEmpty());
    GpetItemDescription lines;
    item->Describe(lines);
    for (const GTable<GLngMessage>* table : {&lines.checkLines, &lines.fixLines}) {
      for (const GLngMessage& each : *table) EXPECT_TRUE(each.GetNumber() == 0 || !each.ToString().IsEmpty());
    }
    if (!isFix) {
      const auto profile = MakeProfile("item " + row[0]);
      EXPECT_NO_THROW(Compile(*profile->GetProfile()));
      EXPECT_TRUE(GpetCompareProfiles(*profile->GetProfile(), *profile->GetProfile()).same);
    }
    ExpectStoredWhole(*item, *make(), *file.GetProfile());
  }
  if (!missing.empty()) std::cout << "Items without a class:" << missing << '\n';
}

}  // namespace
