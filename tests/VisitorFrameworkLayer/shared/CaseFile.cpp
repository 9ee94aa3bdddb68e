/*
 * Runs test cases written as rows of text and returns one complaint for each row that fails.
 * RunCases has ReadCaseRows cut the text into columns; RowRunner then builds visitors from the
 * first column, lets the second say what to do with them, often a page to run on, and compares the
 * outcome with the remaining columns. Compare throws at the first difference, which ends the row,
 * and RunCases catches that and goes on with the next. Visitors first pass through their stored
 * settings, and where possible a page row runs again with visitors set up by parameters.
 */
#include "tests/VisitorFrameworkLayer/shared/CaseFile.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <regex>

#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/SourceFolder.h"
#include "tests/VisitorFrameworkLayer/shared/LineInterpreter.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

void Compare(const std::string& what, const std::string& expected, const std::string& found) {
  if (expected != found) throw std::runtime_error(what + "\n  expected: " + expected + "\n  found:    " + found);
}

std::string WithoutBlanks(std::string text) {
  std::erase(text, ' ');
  return text;
}

std::string StoredForm(const GOVisitorBase& visitor) { return DescribeObject(VisitorBench::WriteVisitor(visitor)); }

// Type and ID must both match. The caller gets its own clone of the registered prototype, or null
// when none matches; ThroughSettings then clones the visitor itself, while ThroughParameters gives
// up.
std::unique_ptr<GOVisitorBase> PrototypeOf(const GOVisitorBase& visitor) {
  for (const std::unique_ptr<GOVisitorBase>& prototype : GOVisitorRegistry::GetPrototypes()) {
    const GOVisitorBase& candidate = *prototype;
    if (typeid(candidate) == typeid(visitor) && candidate.GetVisitorID() == visitor.GetVisitorID())
      return candidate.Clone();
  }
  return nullptr;
}

// As an action list that was saved and read. A visitor with a parameter that is not stored stays as it is.
GOVTable ThroughSettings(const GOVTable& table, bool hasKeys) {
  GOVTable copy;
  for (const std::unique_ptr<GOVisitorBase>& visitor : table.GetVisitors()) {
    // With hasKeys no visitor of the table goes through the settings; each is cloned as it is.
    std::unique_ptr<GOVisitorBase> read = hasKeys ? nullptr : PrototypeOf(*visitor);
    if (read) {
      GSettingsRepository repository;
      GSettingsStore store{GADict(GAGetDefaultDoc())};
      visitor->WriteWithIdentity(store, &repository);
      read->ReadWithIdentity(store, &repository);
      Compare("the settings, written and read back", StoredForm(*visitor), StoredForm(*read));
    }
    copy.AddVisitor(read ? std::move(read) : visitor->Clone());
  }
  return copy;
}

// As an editor sets it up. Empty when parameters play no part, or can't say all.
GOVTable ThroughParameters(const GOVTable& table) {
  GOVTable copy;
  bool differs = false;
  for (const std::unique_ptr<GOVisitorBase>& visitor : table.GetVisitors()) {
    std::unique_ptr<GOVisitorBase> loaded = PrototypeOf(*visitor);
    if (!loaded) return {};
    loaded->SetMode(visitor->GetMode());
    loaded->SetFailureMode(visitor->GetFailureMode());
    // Checked after the modes are copied but before a parameter is assigned, so it tells whether
    // the parameters have anything to do. If no visitor differs from its prototype here, the
    // result is empty and Run leaves out the second pass.
    differs = differs || StoredForm(*loaded) != StoredForm(*visitor);
    for (const auto& parameter : visitor->GetParameters())
      loaded->AssignParameter(parameter.key.View(), parameter.value);
    loaded->LoadParameters();
    // Whatever the parameters could not bring across shows here, and then the whole table is given
    // up, not just this visitor.
    if (StoredForm(*loaded) != StoredForm(*visitor)) return {};
    copy.AddVisitor(std::move(loaded));
  }
  return differs ? std::move(copy) : GOVTable();
}

// "root/ViewerPreferences/Direction", "page2/MediaBox/3", "annot/F"
GAObject FindByPath(GODocument& document, const std::string& path) {
  // "page2/MediaBox/3" gives the start "page" and the index 1, so the second page, then its
  // MediaBox and the fourth entry, as steps into an array count from 0. Without a number the index
  // is 0.
  const std::vector<std::string> steps = SplitTrimmed(path, "/");
  const std::size_t digits = std::min(steps[0].find_first_of("123456789"), steps[0].size());
  const std::string start = steps[0].substr(0, digits);
  const std::int32_t index = digits < steps[0].size() ? std::stoi(steps[0].substr(digits)) - 1 : 0;
  // Annotations are looked up on the first page: "annot2/F" becomes "page/Annots/1/F".
  if (start == "annot")
    return FindByPath(document, "page/Annots/" + std::to_string(index) + path.substr(steps[0].size()));
  const GADict trailer = document.GetGADocRef().GetTrailer();
  GAObject object = trailer;
  if (start == "page") object = document.GetPage(index)->GetGAObject();
  if (start == "root" || start == "info") object = trailer.Get(start == "root" ? "Root"_name : "Info"_name);
  for (std::size_t i = 1; i < steps.size(); ++i) {
    if (object.Is(kGAArray)) {
      object = GAArray::FromObject(object).GetAt(std::stoi(steps[i]));
    } else {
      // A step into anything but an array, dictionary or stream gives null, and the steps after it
      // stay null.
      object = object.Is(kGADict | kGAStream) ? GAGetDictOf(object).Get(GInternedName(steps[i].c_str())) : GANull();
    }
  }
  return object;
}

// Only the catalog and the info dictionary are described, so other trailer entries don't count
// when two files are compared.
std::string DescribeFile(GODocument& document) {
  return DescribeObject(FindByPath(document, "root")) + ' ' + DescribeObject(FindByPath(document, "info"));
}

class RowRunner : VisitorBench {
 public:
  void Run(const std::vector<std::string>& columns, const std::string& subject);

 private:
  void RunOnPage(const std::vector<std::string>& columns, const GOVTable& table);
  void RunFix(const std::vector<std::string>& columns, const GOVTable& table);
  static std::string DescribeStored(const GOVisitorBase& visitor);
  std::string InterpretOld(GOVisitorBase& visitor, const std::string& entries);

  // Tells the second pass, with visitors set up by parameters, from the first. It changes the
  // wording of complaints and lets RunFix skip the checks that need no repeating.
  bool byParameters_ = false;
};

void RowRunner::Run(const std::vector<std::string>& columns, const std::string& subject) {
  if (columns.size() != 3 && columns.size() != 4)
    throw std::runtime_error("a row has three columns, or four for a fix");
  // Looks for a capitalised key: "Abc=1" matches at the start or after a blank, comma or colon,
  // but "abc=1" and "2=1" do not.
  static const std::regex kKey("(^|[ ,:])[A-Z]\\w*=");
  const GOVTable table = ThroughSettings(MakeVisitors(columns[0], subject), std::regex_search(columns[0], kKey));
  GOVisitorBase& last = *table.GetVisitors().GetLast();
  if (columns[1] == "name") return Compare("the name", columns[2], last.GetName().ToUTF8());
  if (columns[1] == "describe")
    return Compare("the description", columns[2], SplitTrimmed(last.GetDescription().ToUTF8(), "\n")[0]);
  if (columns[1] == "stored") return Compare("the stored form", columns[2], DescribeStored(last));
  if (columns[1] == "valid") {
    GString message;
    std::int32_t line = 0;
    table.CheckSelectionSyntax(message, line, false);
    return Compare("the verdict on the settings", columns[2], SplitTrimmed(message.ToUTF8(), "\n")[0]);
  }
  if (columns[1] == "old" || columns[1].starts_with("old ")) {
    return Compare("the lines of the old report", columns[2], InterpretOld(last, columns[1].substr(3)));
  }
  // One runner serves all rows of a text, and a row that threw in its second pass has left this
  // true.
  byParameters_ = false;
  RunOnPage(columns, table);
  byParameters_ = true;
  if (const GOVTable loaded = ThroughParameters(table); loaded.GetCount() > 0) RunOnPage(columns, loaded);
}

void RowRunner::RunOnPage(const std::vector<std::string>& columns, const GOVTable& table) {
  const std::string how = byParameters_ ? ", set up by parameters" : "";
  if (columns.size() == 4) {
    RunFix(columns, table);
  } else if (table.GetVisitors().GetLast()->GetVisitorFamily() == GOVFamily::kSelect) {
    Compare("the selection" + how, columns[2], Selected(*Open(columns[1]), table, columns[2]));
  } else {
    Compare("the findings" + how, columns[2], RunVisitors(*Open(columns[1]), table).GetText());
  }
}

void RowRunner::RunFix(const std::vector<std::string>& columns, const GOVTable& table) {
  // The column mixes the expected hits with the flags again, unselected and unmodified. The flags
  // are taken out first, so that only hits end up in the expected text.
  std::vector<std::string> hits = SplitTrimmed(columns[3], " & ");
  const bool actsAgain = std::erase(hits, "again") > 0, actsUnselected = std::erase(hits, "unselected") > 0;
  const bool leavesAlone = std::erase(hits, "unmodified") > 0;
  const std::string expected = RunResult{hits}.GetText();
  const TestPdf before(columns[1]);

  const std::unique_ptr<GODocument> document = Open(before);
  const RunResult result = RunVisitors(*document, table);
  // Digits alone, such as "3", are compared with the number of hits, but only if the run had no
  // failures; otherwise the full text is compared.
  const bool isCount = expected.find_first_not_of("0123456789") == std::string::npos && result.failures == 0;
  Compare(byParameters_ ? "the hits, set up by parameters" : "the hits", expected,
          isCount ? std::to_string(result.hits) : result.GetText());
  if (result.hits > 0 && result.changes == 0)
    throw std::runtime_error("the fix filed a finding, but answered kUnchanged");
  if (leavesAlone && document->GetGADocRef().IsModified()) Compare("the document", "unmodified", "modified");
  const GPathName saved = Save(*document);
  if (!byParameters_ || columns[2] != "same") CompareSavedFile(*this, before, saved, columns[2]);
  if (byParameters_ || result.changes == 0) return;

  const auto expectNothing = [](const std::string& what, const RunResult& run) {
    if (run.hits > 0 || run.changes > 0)
      Compare(what, "no change", std::to_string(run.changes) + " changes: " + run.GetText());
  };
  // This run works on the saved file, opened anew, so it also shows whether the change survived
  // saving.
  if (!actsAgain)
    expectNothing("a second run (unless \"& again\")", RunVisitors(*std::make_unique<GODocument>(saved), table));
  if (!actsUnselected) {
    GOVTable none;
    // With an empty selection on the stack and only the last visitor behind it, the row's own
    // selectors play no part and the fix should have nothing to act on.
    none.Add<GOVSelectOperator>(GOVSelectOperator::kPushNone);
    none.AddVisitor(table.GetVisitors().GetLast()->Clone());
    const std::unique_ptr<GODocument> untouched = Open(before);
    expectNothing("a run with nothing selected (unless \"& unselected\")", RunVisitors(*untouched, none));
    // The counts alone would miss a change that the fix did not report, so the document is also
    // compared with one freshly opened from the same input.
    Compare("the file after a run with nothing selected", DescribeFile(*Open(before)), DescribeFile(*untouched));
  }
}

// "v=2 1=0.5 2=true", with the ID in front when there is one.
std::string RowRunner::DescribeStored(const GOVisitorBase& visitor) {
  const GADict stored = WriteVisitor(visitor);
  std::map<std::int32_t, std::string> tags;
  GInternedName key;
  GAObject value;
  for (GADictIterator i(stored); i.Next(key, value);) {
    const std::int32_t tag = key.GetText().ToLong();
    if (tag < GOVisitorBase::kIDTag || tag > GOVisitorBase::kVariablesTag) tags[tag] = DescribeObject(value);
  }
  std::string text = visitor.GetVisitorID() == GOVisitorBase::kNoID ? "" : std::to_string(visitor.GetVisitorID()) + ':';
  text += "v=" + std::to_string(visitor.GetStoredSettingsVersion(GSettingsStore(stored)));
  for (const auto& tag : tags) text += ' ' + std::to_string(tag.first) + '=' + tag.second;
  return text;
}

std::string RowRunner::InterpretOld(GOVisitorBase& visitor, const std::string& entries) {
  const std::string key = GrTagKey(visitor.GetVisitorID()).GetText().ToStdString();
  const std::unique_ptr<GODocument> report = Open("root /NVRL:Norvane<</ReportDatabase<</" + key + "[]>>>>");
  const GADoc& doc = report->GetGADocRef();
  GrReportDatabaseV1 database(doc, false);
  for (const std::string& settings : SplitTrimmed(entries, " & ")) {
    const GADict entry(doc);
    for (const auto& pair : ParseSettings(settings, doc)) {
      if (pair.first == "page") {  // a location, of the first version
        // Pages count from 1 in the row and from 0 in the record: page=3 gives "9=[/1 2 0 0 0 0 0
        // 9 9]", which is parsed only to get its value.
        const std::string location =
            "9=[/1 " + std::to_string(GANumber::FromObject(pair.second).GetInteger() - 1) + " 0 0 0 0 0 9 9]";
        entry.Put(GrTagKey(GrTag::kLocation), ParseSettings(location, doc)[0].second);
      } else if (pair.first[0] == '/') {  // a code
        // "/5=12" stores, under the key for 5, a name made from the key for 12 and not the number
        // 12.
        entry.Put(GrTagKey(std::stoi(pair.first.substr(1))),
                  GAName(doc, GrTagKey(GANumber::FromObject(pair.second).GetInteger())));
      } else {
        entry.Put(GrTagKey(std::stoi(pair.first)), pair.second);
      }
    }
    database.GetDictionary().GetArray(GInternedName(key.c_str())).Append(entry);
  }
  GrReportDataV1 data(database, visitor.GetVisitorID());
  // InterpretRecord is not handed the interpreter, yet its lines are read afterwards, so it has to
  // exist before the call.
  LineInterpreter interpreter;
  visitor.InterpretRecord(data);
  return RunResult{interpreter.lines}.GetText();
}

}  // namespace

void CompareSavedFile(VisitorBench& bench, const TestPdf& before, const GPathName& saved, const std::string& expected) {
  // In "page2/MediaBox/3 = 100" group 1 is the whole path and group 4 the expected value, which is
  // compared without regard to blanks.
  static const std::regex kPath("^((root|info|trailer|page\\d*|annot\\d*)(/\\S+)?) = (.*)");
  GODocument document(saved);
  std::vector<std::string> contents;
  for (const std::string& item : SplitTrimmed(expected, " & ")) {
    std::smatch match;
    if (item == "same") {
      Compare("the file", DescribeFile(*bench.Open(before)), DescribeFile(document));
    } else if (item.starts_with("has ") || item.starts_with("lacks ")) {
      const std::string file = DescribeFile(document);
      if ((file.find(item.substr(item.find(' ') + 1)) != std::string::npos) != item.starts_with("has "))
        Compare("the file", item, file);
    } else if (item.starts_with("pages ")) {
      Compare("the pages", item, "pages " + std::to_string(document.GetPageCount()));
    } else if (std::regex_match(item, match, kPath)) {
      const std::string found = DescribeObject(FindByPath(document, match[1]));
      if (WithoutBlanks(found) != WithoutBlanks(match[4])) Compare(match[1], match[4], found);
    } else {
      // Items of no other form are page contents. They are gathered and compared once at the end,
      // with the original file given these contents, so they have to state the contents in full
      // and not just the part that changed.
      contents.push_back(item);
    }
  }
  if (contents.empty()) return;
  Compare("the contents", DescribeContents(*bench.Open(before.WithContents(RunResult{contents}.GetText()))),
          DescribeContents(document));
}

std::vector<std::string> FindCaseFiles(const std::string& folder) {
  std::vector<std::string> paths;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(GetSourcePath(folder))) {
    if (entry.path().extension() == ".cases")
      paths.push_back(folder + '/' + entry.path().lexically_relative(GetSourcePath(folder)).string());
  }
  // Directory iteration has no set order, so only sorting makes the list the same on every run.
  std::sort(paths.begin(), paths.end());
  return paths;
}

std::vector<CaseRow> ReadCaseRows(const std::string& text) {
  std::vector<CaseRow> rows;
  std::map<std::string, std::string, std::greater<>> names;  // longer ones before their beginnings
  int number = 0;
  for (std::string line : SplitTrimmed(text, "\n")) {
    // Counted before blank lines and comments are skipped, so that a complaint names the line's
    // place in the whole text.
    ++number;
    if (line.empty() || line[0] == '#') continue;
    for (const auto& name : names) {
      // The search goes on behind the inserted value, so a value that contains its own name is not
      // replaced without end. Lines with let pass through here too, so their values are stored
      // with earlier names filled in.
      for (std::size_t at = 0; (at = line.find(name.first, at)) != std::string::npos; at += name.second.size()) {
        line.replace(at, name.first.size(), name.second);
      }
    }
    if (const std::size_t equals = line.find(" = "); line.starts_with("let ") && equals != std::string::npos) {
      // "let w = 5 w" stores "5 w" under "$w". A later let of the same name replaces it for the
      // rows that follow, and a let without " = " is read as a row.
      names['$' + SplitTrimmed(line.substr(4, equals - 4), " ")[0]] = line.substr(equals + 3);
    } else {
      // A bar without blanks around it belongs to its column.
      line = ' ' + line + ' ';
      // Only the bar is overwritten and the search resumes there, so the blank behind it can open
      // the next separator: "a | | b" is cut twice. The blanks added around the line let a bar at
      // either end count as well.
      for (std::size_t at = 0; (at = line.find(" | ", at)) != std::string::npos;) line[++at] = '\n';
      rows.push_back({number, SplitTrimmed(line, "\n")});
    }
  }
  return rows;
}

std::vector<std::string> RunCases(const std::string& path, const std::string& text) {
  std::vector<std::string> complaints;
  RowRunner runner;
  const std::vector<CaseRow> rows = ReadCaseRows(text);
  // A text without rows would otherwise look like one in which every row passed.
  if (rows.empty()) complaints.push_back(path + ": no rows");
  for (const CaseRow& row : rows) {
    const std::string place = path + ':' + std::to_string(row.line) + ": ";
    try {
      runner.Run(row.columns, std::filesystem::path(path).stem());
    } catch (const GException& exception) {
      complaints.push_back(place + "exception " + std::to_string(exception.GetCode()) + ", " +
                           exception.GetText().ToUTF8());
    } catch (const std::exception& exception) {
      complaints.push_back(place + exception.what());
    }
  }
  return complaints;
}
