#include "tools/profile-text/ProfileText.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstring>
#include <set>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "tools/profile-text/ValueText.h"

namespace {

// "Key=value" has a key; a plain word has none.
struct Word {
  int line;
  std::string key, value;
  bool isQuoted = false;
  std::vector<std::size_t> commas = {};  // those of the value that stand outside quotation marks
  bool IsVariable() const { return !isQuoted && value.starts_with('$'); }
  GString GetVariable() const { return GString::FromUTF8(value.substr(1)); }
};
// A line, with the indented ones that continue it.
using Statement = std::vector<Word>;

[[noreturn]] void Fail(const Word& word, const std::string& reason) {
  throw std::runtime_error("line " + std::to_string(word.line) + ": " + reason);
}

// The part of two names that are the same letters in the same order.
double GetLikeness(const std::string& one, const std::string& other) {
  std::vector<std::int32_t> shared(other.size() + 1);
  for (const char letter : one) {
    std::int32_t diagonal = 0;
    for (std::size_t i = 0; i < other.size(); ++i) {
      const bool isSame = (letter | 0x20) == (other[i] | 0x20);
      const std::int32_t longest = isSame ? diagonal + 1 : std::max(shared[i], shared[i + 1]);
      diagonal = std::exchange(shared[i + 1], longest);
    }
  }
  return 2.0 * shared.back() / static_cast<double>(one.size() + other.size());
}

// Of many known names it tells those that are most like the wrong one.
[[noreturn]] void FailUnknown(const Word& word, const std::string& what, std::vector<std::string> known) {
  constexpr std::size_t kMany = 20, kTold = 5;
  const std::string& wrong = word.key.empty() ? word.value : word.key;
  if (known.size() > kMany) {
    std::stable_sort(known.begin(), known.end(), [&](const std::string& a, const std::string& b) {
      return GetLikeness(wrong, a) > GetLikeness(wrong, b);
    });
    known.resize(kTold);
  }
  Fail(word, "there is no " + what + " \"" + wrong + '"' +
                 (known.empty() ? "" : "; these would do: " + JoinWords(known, ", ")));
}

bool IsDigits(const std::string& word) {
  return !word.empty() && word.size() < 10 && word.find_first_not_of("0123456789") == std::string::npos;
}

Statement SplitWords(const std::string& line, int number) {
  Statement words;
  for (std::size_t at = 0; (at = line.find_first_not_of(" \t\r", at)) != std::string::npos && line[at] != '#';) {
    Word word{number, "", ""};
    bool inQuotes = false;
    for (; at < line.size() && (inQuotes || !std::strchr(" \t\r", line[at])); ++at) {
      if (line[at] == '"') {
        inQuotes = !inQuotes;
        word.isQuoted |= word.value.empty();
      } else if (line[at] == '=' && !inQuotes && word.key.empty()) {
        word.key = std::exchange(word.value, "");
      } else {
        if (!inQuotes && line[at] == ',') word.commas.push_back(word.value.size());
        if (inQuotes && line[at] == '\\' && at + 1 < line.size()) ++at;
        word.value += line[at];
      }
    }
    if (inQuotes) Fail(word, "a closing quotation mark is missing");
    words.push_back(word);
  }
  return words;
}

std::vector<Statement> SplitStatements(const std::string& text) {
  std::vector<Statement> statements;
  std::istringstream lines(text);
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    const Statement words = SplitWords(line, ++number);
    if (words.empty()) continue;
    if (words[0].key.empty() || statements.empty()) statements.emplace_back();
    statements.back().insert(statements.back().end(), words.begin(), words.end());
  }
  if (statements.empty()) throw std::runtime_error("the text is empty");
  return statements;
}

const Word& GetArgument(const Statement& statement) {
  if (statement.size() < 2 || !statement[1].key.empty()) Fail(statement[0], statement[0].value + " needs a name");
  return statement[1];
}

// False for a statement that gives none.
bool SetProperty(GmMutator& mutator, const Statement& statement, const std::string& kind) {
  const std::string& keyword = statement[0].value;
  const auto set = keyword == kind            ? &GmMutator::SetName
                   : keyword == "description" ? &GmMutator::SetDescription
                   : keyword == "author"      ? &GmMutator::SetAuthor
                   : keyword == "company"     ? &GmMutator::SetCompany
                                              : nullptr;
  if (!set) return false;
  if (statement.size() != 2) Fail(statement[0], keyword + " takes one text in quotation marks");
  (mutator.*set)(GString::FromUTF8(GetArgument(statement).value));
  return true;
}

GpetState ParseState(const Word& word, const std::vector<std::string>& others = {}) {
  std::vector<std::string> states = {"warning", "error", "signoff"};
  const auto found = std::ranges::find(states, word.value);
  if (found != states.end()) return static_cast<GpetState>(found - states.begin());
  states.insert(states.end(), others.begin(), others.end());
  FailUnknown(word, "state", states);
}

// "a","b, c" are two texts, and "a,b" are two names.
GTable<GString> SplitTexts(const Word& word) {
  GTable<GString> texts;
  std::size_t start = 0;
  for (const std::size_t comma : word.commas) {
    texts.Append(GString::FromUTF8(word.value.substr(start, comma - start)));
    start = comma + 1;
  }
  texts.Append(GString::FromUTF8(word.value.substr(start)));
  return texts;
}

GValue ParseWord(const Word& word, const GValue& model, const char* choices = nullptr) {
  if (!word.commas.empty() && model.Get<GTable<GString>>()) return GValue(SplitTexts(word));
  std::vector<std::string> known;
  for (const auto& [name, number] : SplitValueNames(choices)) {
    if (name == word.value) return GValue(number);
    known.push_back(name);
  }
  try {
    return ParseValue(word.value, model);
  } catch (const std::runtime_error& error) {
    if (choices) FailUnknown({word.line, "", word.value}, word.key, known);
    Fail(word, word.key + ": " + error.what());
  }
}

class ProfileReader {
 public:
  ProfileReader(GmProfile& profile, std::filesystem::path folder) : profile_(profile), folder_(std::move(folder)) {}

  void Read(const std::vector<Statement>& statements) {
    GpetAddDefaultItems(profile_);
    for (const Statement& statement : statements) {
      if (statement[0].value == "item") {
        StoreItem();
        ReadItem(statement);
      } else if (statement[0].value == "fix") {
        ReadFix(statement);
      } else if (!SetProperty(profile_, statement, "profile")) {
        FailUnknown(statement[0], "keyword", {"item", "fix", "description", "author", "company"});
      }
    }
    StoreItem();
  }

 private:
  template <class Item>
  static std::int32_t FindID(const Word& word, const std::string& what, const GPtrTable<Item>& offered) {
    std::vector<std::string> known;
    for (const auto& item : offered) {
      known.push_back(GetItemWord(*item));
      const Item& each = *item;
      if (word.value == known.back() || word.value == GetPlainClassName(typeid(each)) ||
          word.value == std::to_string(each.GetItemID())) {
        return each.GetItemID();
      }
    }
    FailUnknown(word, what, known);
  }

  void ReadItem(const Statement& statement) {
    if (allItems_.IsEmpty()) {
      for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
        GpetCreateCategoryItems(category, allItems_);
      }
    }
    const std::int32_t id = FindID(GetArgument(statement), "item", allItems_);
    if (!seen_.insert(id).second && GpetItemIsSingleInstance(id))
      Fail(statement[1], "a profile has this item only once");
    item_ = GpetCreateProfileItem(id);
    SetParameters(*item_, statement);
    hasFixLines_ = false;
    if (GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(*item_)) {
      standard->RemoveFixItems();
      standard->AddDefaultFixItems();  // those of the variant that it has now
    }
  }

  void ReadFix(const Statement& statement) {
    GpetPDFStandardsProblemItem* standard = item_ ? GpetAsStandardsItem(*item_) : nullptr;
    if (!standard) Fail(statement[0], "fix lines follow the item of a standard");
    GPtrTable<GpetPDFStandardsFixesItem> offered;
    (standard->IsPDFX() ? GpetCreatePDFXDefaultFixItems : GpetCreatePDFADefaultFixItems)(standard->GetVariant(),
                                                                                         offered);
    const std::int32_t id = FindID(GetArgument(statement), "fix, in this standard,", offered);
    if (!std::exchange(hasFixLines_, true)) standard->RemoveFixItems();
    if (standard->FindFixItem(id)) Fail(statement[1], "a standard has this fix only once");
    SetParameters(*standard->AddFixItem(id), statement);
  }

  void SetParameters(GpetProfileItem& item, const Statement& statement) const {
    for (const Word& word : std::span(statement).subspan(2)) {
      if (word.key.empty()) {
        item.SetState(ParseState(word));
        continue;
      }
      const GpetParam& param = FindParam(item, word);
      if (param.IsICCProfile()) {
        item.SetICCProfileParameter(param.GetTag(), LoadICCProfile(word));
      } else if (word.IsVariable()) {
        item.GetVariableBindings().Put(GInternedName(GBuffer::FromLong(param.GetTag())), word.GetVariable());
      } else {
        item.SetParameter(param.GetTag(), ParseWord(word, *item.FindParameter(param.GetTag()), param.GetWords()));
      }
    }
  }

  static const GpetParam& FindParam(const GpetProfileItem& item, const Word& word) {
    std::vector<std::string> known;
    for (const GpetParam* param : item.GetParams()) {
      if (word.key == param->GetName() || word.key == std::to_string(param->GetTag())) return *param;
      known.push_back(param->GetName());
    }
    FailUnknown(word, "parameter", known);
  }

  GCICCProfileRef LoadICCProfile(const Word& word) const {
    if (word.value.empty()) return nullptr;
    for (const std::filesystem::path& folder : {folder_, {GFileSystem::GetSpecialFolder(kICCFolder).GetNative()}}) {
      const GPathName path(std::filesystem::absolute(folder / word.value).string());
      if (!GFileSystem::FileExistsNoThrow(path)) continue;
      const GCICCProfileRef icc = GMakeShared<GCICCProfile>(GfmReadFile(path));
      if (icc->IsValid()) return icc;
    }
    Fail(word, '"' + word.value + "\" is no file with an ICC profile");
  }

  void StoreItem() {
    if (!item_) return;
    const GmCategory category = GpetGetItemCategory(item_->GetItemID());
    if (category == kGmGeneral || category == kGmColorManagement) profile_.SetCategoryItems(category, GANull());
    profile_.SetCategoryOn(category, true);
    GpetAppendItem(profile_, *std::exchange(item_, nullptr));
  }

  GmProfile& profile_;
  const std::filesystem::path folder_;
  GpetItemList allItems_;
  std::set<std::int32_t> seen_;
  std::unique_ptr<GpetProfileItem> item_;
  bool hasFixLines_ = false;
};

std::unique_ptr<GOVisitorBase> CreateAction(const Word& word) {
  std::vector<std::string> classes, variants;
  const GOVisitorBase* found = nullptr;
  for (const auto& prototype : GOVisitorRegistry::GetPrototypes()) {
    const GOVisitorBase& visitor = *prototype;
    if (visitor.GetVisitorID() == GOVisitorBase::kNoID) continue;
    const std::string id = std::to_string(visitor.GetVisitorID()), name = visitor.GetName().ToUTF8();
    classes.push_back(GetPlainClassName(typeid(visitor)));
    if (word.value != id && word.value != classes.back() && word.value != name) continue;
    found = &visitor;
    variants.push_back(id + " (" + name + ')');
  }
  if (variants.size() > 1) Fail(word, word.value + " is several actions; give one's ID: " + JoinWords(variants, ", "));
  if (found) return found->Clone();
  const std::set<std::string> sorted(classes.begin(), classes.end());
  FailUnknown(word, "action", {sorted.begin(), sorted.end()});
}

// For settings that are no parameters. The type is told by the look of the word.
void SetStoredTag(GOVisitorBase& visitor, const Word& word) {
  GSettingsRepository repository;
  GSettingsStore store{GADict(GAGetDefaultDoc())};
  visitor.WriteWithIdentity(store, &repository);
  store.SetLongArray(GOVisitorBase::kVersionsTag, {visitor.GetSettingsVersion()});
  const std::int32_t tag = std::stoi(word.key);
  if (word.isQuoted) {
    store.SetString(tag, GString::FromUTF8(word.value));
  } else if (word.value == "true" || word.value == "false") {
    store.SetBool(tag, word.value == "true");
  } else {
    const GValue numbers = ParseWord(word, GValue(GTable<double>()));
    const GAArray array(store.GetDoc());
    for (const double number : *numbers.Get<GTable<double>>()) array.Append(store.MakeDoubleValue(number));
    store.PutObject(tag,
                    array.GetCount() == 1 ? store.MakeDoubleValue(array.GetNumberAt(0).GetDouble()) : GAObject(array));
  }
  visitor.ReadWithIdentity(store, &repository);
}

// A list of texts may be shorter than the one that the action keeps.
std::optional<std::string> ShowWithoutEmptyEnd(const GValue& value) {
  constexpr std::string_view kEmpty = ",\"\"";
  std::optional<std::string> word = ShowValue(value);
  while (word && word->ends_with(kEmpty)) word->resize(word->size() - kEmpty.size());
  return word;
}

void SetActionParameter(GOVisitorBase& visitor, const Word& word) {
  const GValue* old = visitor.GetParameter(word.key);
  if (!old) {
    std::set<std::string> known;
    for (const auto& parameter : visitor.GetParameters()) known.insert(parameter.key.ToStdString());
    FailUnknown(word, "parameter", {known.begin(), known.end()});
  }
  if (word.IsVariable()) {
    visitor.GetVariableData().Put(GInternedName(word.key.c_str()), word.GetVariable());
    return;
  }
  const GValue value = ParseWord(word, *old);
  visitor.AssignParameter(word.key, value);
  visitor.LoadParameters();
  if (ShowWithoutEmptyEnd(*visitor.GetParameter(word.key)) != ShowWithoutEmptyEnd(value))
    Fail(word, word.key + " can't be " + word.value);
}

std::unique_ptr<GOVisitorBase> ReadAction(const Statement& statement) {
  std::unique_ptr<GOVisitorBase> visitor = CreateAction(statement[0]);
  const GOVFamily family = visitor->GetVisitorFamily();
  visitor->EnableLogging(family != GOVFamily::kSelect && family != GOVFamily::kSettings && family != GOVFamily::kGroup);
  for (const Word& word : std::span(statement).subspan(1)) {
    if (!word.key.empty()) {
      IsDigits(word.key) ? SetStoredTag(*visitor, word) : SetActionParameter(*visitor, word);
      continue;
    }
    const GpetLogging logging =
        word.value == "silent" ? GpetLogging() : GpetItemLoggingFromState(ParseState(word, {"silent"}));
    visitor->SetMode(logging.mode);
    visitor->SetLevel(logging.signOff);
  }
  return visitor;
}

void ReadActions(GmActionList& list, const std::vector<Statement>& statements) {
  GmtVisitorTree root;
  for (const Statement& statement : statements) {
    if (!SetProperty(list, statement, "actions")) root.children.push_back({ReadAction(statement), {}});
  }
  GmtWriteVisitorTreeToActionList(root, list);
  list.PrepareForSave();
}

void SaveAs(GfmAcquiredFile& file, GmMutator& mutator, const std::filesystem::path& out) {
  GDateTime date;  // the same for every build
  date.Set(1, 1, 2024, 0, 0, 0, true);
  mutator.SetLastChanged(date);
  file.SetSourcePath(GPathName(std::filesystem::absolute(out).string()));
  if (!file.SaveToSource()) throw std::runtime_error(out.string() + " could not be written");
}

}  // namespace

void FillProfileFromText(GmProfile& profile, const std::string& text, const std::filesystem::path& folder) {
  ProfileReader(profile, folder).Read(SplitStatements(text));
}

void WriteMutatorFile(const std::string& text, const std::filesystem::path& folder, const std::filesystem::path& out) {
  const std::vector<Statement> statements = SplitStatements(text);
  const Word& first = statements[0][0];
  if (first.value == "profile") {
    GmAcquiredProfile file;
    ProfileReader(*file.GetProfile(), folder).Read(statements);
    SaveAs(file, *file.GetProfile(), out);
  } else if (first.value == "actions") {
    GmAcquiredActionList file;
    ReadActions(*file.GetActionList(), statements);
    SaveAs(file, *file.GetActionList(), out);
  } else {
    FailUnknown(first, "kind of file", {"profile", "actions"});
  }
}

std::string GetPlainClassName(const std::type_info& type) {
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                    std::free);
  const char* colon = std::strrchr(name.get(), ':');
  return colon ? colon + 1 : name.get();
}

std::string GetItemWord(const GpetProfileItem& item) {
  const std::string name = GetPlainClassName(typeid(item));
  return name.substr(name.starts_with("GpetFix") ? 7 : name.starts_with("Gpet") ? 4 : 0);
}

std::string ShowItemParameter(const GpetProfileItem& item, const GpetParam& param) {
  if (param.IsICCProfile()) return *ShowValue(GValue(item.GetICCProfileName(param.GetTag())));
  for (const auto& [name, number] : SplitValueNames(param.GetWords())) {
    if (number == item.Get<std::int32_t>(param.GetTag())) return name;
  }
  return *ShowValue(*item.FindParameter(param.GetTag()));
}
