/*
 * Builds visitors from a line of text, runs them over a document and turns what they report into a
 * RunResult. The text is parsed into pairs of key and PDF object; these go into a settings store
 * or straight into the parameters of a cloned prototype, and the clones form the table that is
 * run. A run puts its own change logger and report database in place for its duration, so both are
 * shared state while it lasts. The constructor starts the modules that the other steps need.
 */
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

#include <cxxabi.h>

#include <cstring>
#include <map>
#include <stdexcept>

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "VisitorFrameworkLayer/GOVisitorModule.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "colour/GColorConverters.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "pdf-core/settings/GSettingsStore.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

namespace {

// For a text of nothing but separators find_first_not_of gives npos; std::min turns that into the
// full length, so the view becomes empty instead of being cut past its end.
void SkipSeparators(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(" ,"), text.size())); }

// The end character stays in the text, so the caller can still test for it. Where none of the ends
// occurs, the whole rest is taken.
std::string TakeUntil(std::string_view& text, const char* ends) {
  const std::string taken(text.substr(0, text.find_first_of(ends)));
  text.remove_prefix(taken.size());
  return taken;
}

// Separators are skipped even if the prefix isn't there, so a failed probe still leaves the text
// at the next token. The throw on an empty rest is also what ends the loops over an array or a
// dictionary that has no closing bracket.
bool TakePrefix(std::string_view& text, std::string_view prefix) {
  SkipSeparators(text);
  if (text.empty()) throw std::runtime_error("the settings end too early");
  const bool found = text.starts_with(prefix);
  if (found) text.remove_prefix(prefix.size());
  return found;
}

// Recursive descent over the text: each probe either eats its opening mark and reads that kind of
// value, or leaves the token to the next probe. What no probe takes is a word: a boolean, a
// hexadecimal number or a decimal one. The view is moved past the value, so calls in a row read
// values in a row.
GAObject TakeValue(std::string_view& text, const GADoc& doc) {
  constexpr const char* kDelimiters = " ,/[]<>()";
  if (TakePrefix(text, "/")) return GAName(doc, GBuffer(TakeUntil(text, kDelimiters)));
  if (TakePrefix(text, "[")) {
    const GAArray array(doc);
    while (!TakePrefix(text, "]")) array.Append(TakeValue(text, doc));
    return array;
  }
  // Has to be probed before "<", which would eat the first half of "<<" and read the rest as
  // hexadecimal digits.
  if (TakePrefix(text, "<<")) {
    const GADict dict(doc);
    while (!TakePrefix(text, ">>")) {
      // The key is read as a value of its own and so needs its slash: "<</K 5>>" gives the name K,
      // then the number 5.
      const GAName key = GAName::FromObject(TakeValue(text, doc));
      dict.Put(key.GetName(), TakeValue(text, doc));
    }
    return dict;
  }
  if (TakePrefix(text, "<")) {
    const std::string digits = TakeUntil(text, ">");
    TakePrefix(text, ">");
    GBuffer bytes;
    // Two digits make a byte: "4869" is appended as 0x48 and 0x69.
    for (std::size_t i = 0; i < digits.size(); i += 2) bytes.AppendByte(std::stoi(digits.substr(i, 2), nullptr, 16));
    return GAString(doc, bytes);
  }
  if (TakePrefix(text, "(")) {
    std::size_t end = 0;
    // Balanced inner parentheses belong to the value. For "a(b)c)" the depth goes 1, 2, 1, 0 and
    // the loop leaves end at 6, one past the closing mark, so the value is the five characters
    // before it. A backslash doesn't escape a parenthesis here, and at() throws if the closing one
    // is missing.
    for (int depth = 1; depth > 0; ++end) depth += (text.at(end) == '(') - (text.at(end) == ')');
    const GString value = GString::FromUTF8(text.substr(0, end - 1));
    text.remove_prefix(end);
    return GAString(doc, value);
  }
  const std::string word = TakeUntil(text, kDelimiters);
  if (word == "true" || word == "false") return GABool(doc, word == "true");
  // Goes through an unsigned type so that all 32 bits can be written: 0xFFFFFFFF becomes -1, where
  // std::stoi would throw for being out of range.
  if (word.starts_with("0x")) return GANumber(doc, static_cast<std::int32_t>(std::stoul(word, nullptr, 16)));
  // The test for an empty word must come first, since strchr finds the terminating null of its own
  // string and would accept it. A word is empty when a delimiter stands where a value should, as
  // in "1=)".
  if (word.empty() || !std::strchr("0123456789+-.", word[0]))
    throw std::runtime_error("no value: " + word + std::string(text));
  return GANumber(doc, GBuffer(word).ToDouble());
}

// Digits alone count, without a sign, so a key such as "@0" or "v" is no number and a true result
// means that std::stoi has something to read.
bool IsNumber(const std::string& word) {
  return !word.empty() && word.find_first_not_of("0123456789") == std::string::npos;
}

// A name of digits is compared with the IDs, other names with the class names without their
// namespace. The first match is cloned, so settings made later don't reach the registered
// prototype.
std::unique_ptr<GOVisitorBase> CreateVisitor(const std::string& name) {
  for (const std::unique_ptr<GOVisitorBase>& prototype : GOVisitorRegistry::GetPrototypes()) {
    if (name == (IsNumber(name) ? std::to_string(prototype->GetVisitorID()) : VisitorBench::GetClassName(*prototype))) {
      return prototype->Clone();
    }
  }
  throw std::runtime_error("no visitor is registered as " + name);
}

template <class T>
void AssignAs(GOVisitorBase& visitor, const std::string& key, const GAObject& object, bool (*read)(const GAObject&, T&),
              bool& done) {
  // The value that the parameter holds now tells which type the key expects. Unless it is a T and
  // the object can be read as one, done keeps what an earlier try has set.
  const GValue* old = visitor.GetParameter(key);
  if (T value{}; old && old->Get<T>() && read(object, value)) done = visitor.AssignParameter(key, GValue(value));
}

bool ReadTriState(const GAObject& object, GTriState& value) {
  std::int32_t number = 0;
  const bool done = GSettingsStore::ReadLong(object, number);
  // Written even when the read fails, so the value counts only if the result is true, as AssignAs
  // checks.
  value = static_cast<GTriState>(number);
  return done;
}

// Tries the types one after the other; the parameter's present type decides which try gets
// through. An unknown key, a type outside this list and an object of the wrong kind all end in the
// exception.
void AssignByKey(GOVisitorBase& visitor, const std::string& key, const GAObject& object) {
  bool done = false;
  AssignAs(visitor, key, object, GSettingsStore::ReadBool, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadLong, done);
  AssignAs(visitor, key, object, ReadTriState, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadDouble, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadString, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadBytes, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadRect, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadSize, done);
  AssignAs(visitor, key, object, GSettingsStore::ReadLongArray, done);
  if (!done) throw std::runtime_error("no parameter " + key + " takes that value");
  visitor.LoadParameters();
}

// "@0=(page)": the objects of that page become the entry under the first of the repository's tags.
void StoreCarriers(const std::string& key, const GAObject& description, GSettingsStore& store,
                   GSettingsRepository& repository) {
  // Declared before the document, so it is destroyed after it: the file's folder outlasts the
  // document that has it open.
  const TestFolder folder;
  WriteTestFile(folder / "carrier.pdf", TestPdf(GAString::FromObject(description).GetBytes().ToStdString()).GetBytes());
  GODocument document(folder / "carrier.pdf");
  const GSharedObject<GOPage> page = document.GetPage(0);
  // The entry gets clones, because the page and its objects go with the document when this
  // function returns.
  GOCloneStrategyShallow shallow;
  GSettingsRepository::Objects objects;
  for (std::int32_t i = 0; i < page->GetContent()->GetObjectCount(); ++i)
    objects.Append(page->GetContent()->GetObjectAt(i).Clone(shallow));
  // The number after the sign is an offset: "@0" is stored under kDataTag itself, "@2" under
  // kDataTag + 2.
  const std::int32_t tag = GOVisitorBase::kDataTag + std::stoi(key.substr(1));
  repository.StoreEntry(repository.NameEntry(store, tag, GBuffer("row")), objects);
}

std::unique_ptr<GOVisitorBase> MakeVisitor(std::string settings, std::string name) {
  // What stands before the first colon is the name, unless it has an equals sign: "2104:1=5" names
  // 2104, while "1=(a:b)" gives the head "1=(a" and keeps the default name. For "2104" alone the
  // head is the whole text, and erase stops at its end although it is asked for one character
  // more.
  if (const std::string head = settings.substr(0, settings.find(':'));
      !head.empty() && head.find('=') == std::string::npos) {
    name = head;
    settings.erase(0, head.size() + 1);
  }
  std::unique_ptr<GOVisitorBase> visitor = CreateVisitor(name);
  const GADoc doc = GAGetDefaultDoc();
  GSettingsStore store{GADict(doc)};
  // The ID and the logging flag are the two entries that the count below takes for granted.
  store.SetLong(GOVisitorBase::kIDTag, visitor->GetVisitorID());
  store.SetBool(GOVisitorBase::kLoggingOnTag, visitor->GetVisitorFamily() != GOVFamily::kSelect);
  const auto pairs = VisitorBench::ParseSettings(settings, doc);
  GSettingsRepository repository;
  for (const auto& pair : pairs) {
    if (pair.first.starts_with('@')) StoreCarriers(pair.first, pair.second, store, repository);
    if (pair.first == "v") store.PutObject(GOVisitorBase::kVersionsTag, pair.second);
    if (IsNumber(pair.first)) store.PutObject(std::stoi(pair.first), pair.second);
  }
  // Must be asked before the default version is added, which would count as well. "1008:1=2" has
  // three entries and is read from the store; "1008:Key=2" has two and isn't. A version given as
  // "v=1" is enough to count as a tag.
  const bool hasTags = store.GetDict().GetCount() > 2;
  if (!store.Contains(GOVisitorBase::kVersionsTag))
    store.SetLong(GOVisitorBase::kVersionsTag, visitor->GetSettingsVersion());
  if (hasTags) {
    // Reading from the store brings the logging flag along. A visitor without tags keeps the
    // parameters of its prototype, so logging and the failure mode are set by hand there, except
    // for selectors.
    visitor->ReadWithIdentity(store, &repository);
  } else if (visitor->GetVisitorFamily() != GOVFamily::kSelect) {
    visitor->EnableLogging(true);
    visitor->SetFailureMode(GrWarningLevel::kEnforce);
  }
  // Comes after the read from the store, so that a parameter given by its key is applied on top of
  // what the tags have set.
  for (const auto& pair : pairs) {
    if (pair.first != "v" && !pair.first.starts_with('@') && !IsNumber(pair.first))
      AssignByKey(*visitor, pair.first, pair.second);
  }
  return visitor;
}

// Counts each of the three kinds of record as one change, whatever its arguments. RunVisitors
// fetches the count before it takes the logger away.
class ChangeCounter final : public GOVChangeLogger {
 public:
  void BeginLogging() override {}
  void EndLogging() override {}
  int count = 0;

 private:
  void RecordChange(const GOVDescriptions&, std::uint32_t) override { ++count; }
  void RecordChangedArea(const GOVDescriptions&, std::uint32_t, const GRect&, const GRect&) override { ++count; }
  void RecordSignOff(const GOVDescriptions&, std::uint32_t) override { ++count; }
};

// Lives outside the reader, which has just a pointer to it, so a copy of the reader in a table
// writes into the same record. It must outlive the run.
struct SelectionSeen {
  std::string alsoKinds, text;
  std::map<std::string, int> counts;
  // Becomes false with the first counted object that isn't selected, and so stays true when
  // nothing was counted.
  bool all = true;
};

class SelectionReader final : public GOVClass<SelectionReader, GOVSettings> {
 public:
  explicit SelectionReader(SelectionSeen& seen) : GOVClass({.kinds = GOVKinds::kEverything}), seen_(&seen) {}
  void VisitObject(GOObject& object) override {
    // Kinds may share a word and then share its numbering, as the two clips do. Rows with false
    // count only if the caller has named their word, otherwise an unselected mark would spoil
    // "all".
    static constexpr struct {
      GOObjectKind kind;
      const char* word;
      bool always = true;
    } kWords[] = {{GOObjectKind::kDocument, "document"},
                  {GOObjectKind::kOCGroup, "layer"},
                  {GOObjectKind::kPage, "page"},
                  {GOObjectKind::kAnnotation, "annot"},
                  {GOObjectKind::kPath, "path"},
                  {GOObjectKind::kText, "text"},
                  {GOObjectKind::kImageInterface, "image"},
                  {GOObjectKind::kShading, "shading"},
                  {GOObjectKind::kForm, "form"},
                  {GOObjectKind::kPSXObject, "ps"},
                  {GOObjectKind::kInlinePS, "ps"},
                  {GOObjectKind::kClipPath, "clip"},
                  {GOObjectKind::kClipText, "clip"},
                  {GOObjectKind::kSubPath, "subpath", false},
                  {GOObjectKind::kMark, "mark", false},
                  {GOObjectKind::kFontResource, "font", false},
                  {GOObjectKind::kColorSpaceResource, "space", false}};
    // There is no break after a match: an object that is of several of these kinds is counted in
    // every such row.
    for (const auto& row : kWords) {
      if (!object.IsKind(row.kind) || (!row.always && seen_->alsoKinds.find(row.word) == std::string::npos)) continue;
      // Counted before the selection is looked at, so the number is the place in the walk: with
      // the second of three paths selected the text is "path 2".
      const int number = ++seen_->counts[row.word];
      seen_->all = seen_->all && object.IsSelected();
      if (!object.IsSelected()) continue;
      seen_->text += (seen_->text.empty() ? "" : ", ") + std::string(row.word);
      if (row.kind != GOObjectKind::kDocument) seen_->text += ' ' + std::to_string(number);
    }
  }

 private:
  SelectionSeen* seen_;
};

}  // namespace

std::string RunResult::GetText() const {
  std::string text;
  for (const std::string& finding : findings) text += (text.empty() ? "" : " & ") + finding;
  return text;
}

VisitorBench::VisitorBench() {
  GColorConvertersInitialize();
  if (!GOVisitorModule::Initialize()) throw std::runtime_error("the visitor module does not start");
  InstallLibraryFonts();
  GPrefRegistry::Register(kPrefLibraryModule, std::make_unique<GPrefMemoryModule>());
  GUnits::SetPreferred(GUnits::FromName(GString("pt")));
}

// Ends the modules in the reverse order of their start.
VisitorBench::~VisitorBench() {
  GPrefRegistry::Stop();
  GOVisitorModule::Terminate();
  GColorConvertersTerminate();
}

// Takes a new path at each call, so several open documents don't share a file.
std::unique_ptr<GODocument> VisitorBench::Open(const TestPdf& pdf) {
  const GPathName path = NewPath();
  WriteTestFile(path, pdf.GetBytes());
  return std::make_unique<GODocument>(path);
}

GPathName VisitorBench::Save(GODocument& document) {
  const GPathName path = NewPath();
  document.GetGADocRef().SetKeepModDate(true);
  document.GetGADocRef().Save(GADocSaveParams(0, path));
  return path;
}

GOVTable VisitorBench::MakeVisitors(const std::string& list, const std::string& subject) {
  GOVTable table;
  // The added spaces make a semicolon at either end of the list a separator too. One without
  // spaces around it, as in "1=(a;b)", stays in the value.
  for (const std::string& entry : SplitTrimmed(' ' + list + ' ', " ; ")) table.AddVisitor(MakeVisitor(entry, subject));
  return table;
}

GOVTable VisitorBench::MakeAllChecks(bool alsoRendering) {
  constexpr std::int32_t kCallsAddresses = 4762, kCoverageOfInks = 4731, kAreasOfInks = 4803;
  GOVTable table;
  for (const std::unique_ptr<GOVisitorBase>& prototype : GOVisitorRegistry::GetPrototypes()) {
    const GOVFamily family = prototype->GetVisitorFamily();
    const std::int32_t id = prototype->GetVisitorID();
    if ((family != GOVFamily::kCheck && family != GOVFamily::kInform) || id == GOVisitorBase::kNoID ||
        id == kCallsAddresses || (!alsoRendering && (id == kCoverageOfInks || id == kAreasOfInks))) {
      continue;
    }
    std::unique_ptr<GOVisitorBase> visitor = prototype->Clone();
    // A clone whose settings don't pass is left out without a word, so the table may be shorter
    // than the list of prototypes that fit.
    if (GString message; !visitor->CheckSettings(message)) continue;
    visitor->EnableLogging(true);
    visitor->SetFailureMode(GrWarningLevel::kEnforce);
    table.AddVisitor(std::move(visitor));
  }
  return table;
}

RunResult VisitorBench::RunVisitors(GODocument& document, const GOVTable& table, const GOVScope& scope) {
  // Stays the current logger until its count is read; the static_cast below relies on nobody
  // replacing it during the run.
  GOVChangeLogger::SetCurrent(std::make_unique<ChangeCounter>());
  GrReportDatabase database;
  {
    // The block ends the database's time as the current one before its findings are read.
    const GrReportDatabaseScope current(database);
    GOVActor::GetCurrent()->Act(document, table, scope);
  }
  RunResult result = ReadFindings(database);
  result.changes = static_cast<ChangeCounter&>(GOVChangeLogger::GetCurrent()).count;
  GOVChangeLogger::SetCurrent(nullptr);
  return result;
}

RunResult VisitorBench::ReadFindings(GrReportDatabase& database) {
  // Comes before the items are collected, so that what the database still holds back is among
  // them.
  database.Flush();
  RunResult result;
  for (const GrReportItem& item : GrCollectReportItems(database)) {
    const GrCategory category = item.GetCategory();
    const bool isGeneral = category == GrCategory::kGeneralDocInfo || category == GrCategory::kEngineFlavorInfo;
    // General entries count only if a registered visitor made them; the others tell about the
    // document or the engine, not about the table.
    if (isGeneral && !GOVisitorRegistry::IsRegistered(item.GetActionID())) continue;
    // The text ends at the first \x01; what follows it is dropped.
    result.findings.push_back(SplitTrimmed(item.GetText().ToUTF8(), "\x01")[0]);
    // Hits add up instances, failures count items: an item with three instances adds 3 to the hits
    // as a fix, but 1 to the failures as a failure.
    if (category == GrCategory::kFix) result.hits += item.GetInstanceCount();
    if (category == GrCategory::kFailure || category == GrCategory::kAnticipatedFailure) ++result.failures;
  }
  return result;
}

std::string VisitorBench::Selected(GODocument& document, const GOVTable& selectors, const std::string& alsoKinds) {
  SelectionSeen seen{alsoKinds, "", {}};
  GOVTable table = selectors;
  // Added last, behind the selectors, because it reads the selection that they have made. The
  // table is a copy, so the caller's stays without it.
  table.Add<SelectionReader>(seen);
  const RunResult result = RunVisitors(document, table);
  // With a failure the text of all findings is added, even behind "all", so a test that expects a
  // plain selection can't miss it.
  return (seen.all ? "all" : seen.text) + (result.failures > 0 ? " & " + result.GetText() : "");
}

std::string VisitorBench::GetClassName(const GOVisitorBase& visitor) {
  // The demangled name is allocated with malloc, hence std::free as the deleter. The part behind
  // the last colon is copied into the result before the buffer goes.
  const std::unique_ptr<char, void (*)(void*)> name(
      abi::__cxa_demangle(typeid(visitor).name(), nullptr, nullptr, nullptr), std::free);
  const char* colon = std::strrchr(name.get(), ':');
  return colon ? colon + 1 : name.get();
}

GADict VisitorBench::WriteVisitor(const GOVisitorBase& visitor) {
  GSettingsStore store{GADict(GAGetDefaultDoc())};
  visitor.WriteWithIdentity(store);
  return store.GetDict();
}

std::vector<std::pair<std::string, GAObject>> VisitorBench::ParseSettings(const std::string& text, const GADoc& doc) {
  std::vector<std::pair<std::string, GAObject>> pairs;
  // Separators are skipped before the test for the end, so a trailing comma or space doesn't start
  // another pair.
  for (std::string_view rest = text; SkipSeparators(rest), !rest.empty();) {
    const std::string key = TakeUntil(rest, "=");
    // The result needs no check: TakeUntil stops at "=" or takes everything, and with nothing left
    // this call throws.
    TakePrefix(rest, "=");
    pairs.emplace_back(key, TakeValue(rest, doc));
  }
  return pairs;
}
