/*
 * Turns a text of statements into a profile or an action list and saves it, with the first word of
 * the text choosing between the two. On the way to a profile, each item stays open until the next
 * one or the end, as fix lines may still add to it, and is then tested alone with the settings of
 * the profile. On the way to an action list, each statement becomes one visitor, whose settings
 * are written out and read back to see whether the action keeps them. What can't be meant stops
 * the work with an exception that names a word of the text, while doubtful settings only become
 * notes. Saving comes after these tests, so a refused text writes no file.
 */
#include "tools/profile-text/ProfileText.h"

#include <cxxabi.h>

#include <algorithm>
#include <regex>
#include <set>
#include <span>
#include <stdexcept>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetItemServices.h"
#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "MutatorLayer/profiles/GmCanonicalText.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorSet.h"
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/support/lists/GOVCMMLevel.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCObjectInfo.h"
#include "colour/GCOutputConditions.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "tools/profile-text/ActionSettings.h"
#include "tools/profile-text/Statement.h"
#include "tools/profile-text/ValueText.h"

namespace {

// Nine digits at most, so that std::stoi can take the word: 999999999 still fits in 32 bits, while
// ten digits might not. An empty word is no number.
bool IsDigits(const std::string& word) {
  return !word.empty() && word.size() < 10 && word.find_first_not_of("0123456789") == std::string::npos;
}

// The name is the second word and has no key: "item Foo" passes, "item" and "item a=b" fail.
// Callers may read from statement.begin() + 2 once this has returned.
const Word& GetArgument(const Statement& statement) {
  if (statement.size() < 2 || !statement[1].key.empty()) Fail(statement[0], statement[0].value + " needs a name");
  return statement[1];
}

// False for a statement that gives none.
bool SetProperty(GmMutator& mutator, const Statement& statement, const std::string& kind) {
  const std::string& keyword = statement[0].value;
  // The caller's own kind is the keyword that sets the name, so "profile" names a profile but is
  // unknown in an action list, and "actions" the other way round.
  const auto set = keyword == kind            ? &GmMutator::SetName
                   : keyword == "description" ? &GmMutator::SetDescription
                   : keyword == "author"      ? &GmMutator::SetAuthor
                   : keyword == "company"     ? &GmMutator::SetCompany
                                              : nullptr;
  if (!set) return false;
  // The count alone would let "author a=b" through; GetArgument then refuses it for its key.
  if (statement.size() != 2) Fail(statement[0], keyword + " takes one text in quotation marks");
  (mutator.*set)(GString::FromUTF8(GetArgument(statement).value));
  return true;
}

// The place in the list is cast to the state, so the order of the three words must stay that of
// GpetState. The others only complete the message: a caller that offers one has to deal with it
// before it calls, as ReadAction does with "silent".
GpetState ParseState(const Word& word, const std::vector<std::string>& others = {}) {
  std::vector<std::string> states = {"warning", "error", "signoff"};
  const auto found = std::ranges::find(states, word.value);
  if (found != states.end()) return static_cast<GpetState>(found - states.begin());
  states.insert(states.end(), others.begin(), others.end());
  FailUnknown(word, "state", states);
}

// "a","b, c" are two texts.
GTable<GString> SplitTexts(const Word& word) {
  GTable<GString> texts;
  // The commas are the places in the value that part two texts; one inside quotation marks is not
  // among them. For the example the value is "a,b, c" with one place, 1: the first text is
  // substr(0, 1), and the rest starts at 2 and keeps its own comma.
  std::size_t start = 0;
  for (const std::size_t comma : word.commas) {
    texts.Append(GString::FromUTF8(word.value.substr(start, comma - start)));
    start = comma + 1;
  }
  // What follows the last comma, or the whole word if there is none, so the table has at least one
  // text.
  texts.Append(GString::FromUTF8(word.value.substr(start)));
  return texts;
}

// The key serves as the kind of thing that is unknown, so it is taken out of the word that is
// passed on.
[[noreturn]] void FailUnknownChoice(const Word& word, const GpetParam::ValueNames& choices) {
  std::vector<std::string> known;
  for (const auto& choice : choices) known.push_back(choice.first);
  FailUnknown({word.line, "", word.value}, word.key, known);
}

// The model gives the type that the word is read as; its value matters only for a table of texts,
// by the count. Names of choices come before the general reading. A number that is none of the
// choices passes here, and SetParameters remembers it for later.
GValue ParseWord(const Word& word, const GValue& model, const GpetParam::ValueNames& choices = {}) {
  // "a,b" are two names, but one sentence where the list has a text for each language.
  if (const auto* texts = model.Get<GTable<GString>>(); texts && (!word.commas.empty() || texts->GetCount() > 1)) {
    return GValue(SplitTexts(word));
  }
  for (const auto& [name, number] : choices) {
    if (name == word.value) return GValue(number);
  }
  try {
    return ParseValue(word.value, model);
  } catch (const std::runtime_error& error) {
    // Where there are names to choose from, the list of them helps more than the reason why the
    // word could not be read.
    if (!choices.empty()) FailUnknownChoice(word, choices);
    Fail(word, word.key + ": " + error.what());
  }
}

// Why the library would not run these visitors; empty when it would.
std::string FindMistake(const GOVTable& table) {
  GString message;
  std::int32_t line = 0;
  if (table.CheckSelectionSyntax(message, line, true) == GOVTable::kCorrect) return "";
  const std::string text = message.ToUTF8(), start = "Line " + std::to_string(line) + ": ";
  return text.starts_with(start) ? text.substr(start.size()) : text;
}

// True for the action that is made to convert, and for any other with a rule that converts
// something else than a spot colour. The rules are found by their type in the parameters, whatever
// the parameter is called.
bool ConvertsColors(const GOVisitorBase& visitor) {
  using Rule = GOVColorRemapData;
  if (dynamic_cast<const GOVChangeConvertColor*>(&visitor)) return true;
  // A spot colour has an appearance of its own.
  const auto converts = [](const Rule& rule) {
    const bool isSpot = rule.GetMatchKind() == Rule::kMatchFamily && rule.GetSourceColorSpaceKind() == Rule::kSpot;
    return rule.GetTargetKind() == Rule::kConvert && !isSpot;
  };
  for (const auto& parameter : visitor.GetParameters()) {
    const auto* rules = parameter.value.Get<GTable<Rule>>();
    if (rules && std::ranges::any_of(*rules, converts)) return true;
  }
  return false;
}

// Beside the text, or among the library's own.
GCICCProfileRef FindICCProfile(const std::string& name, const std::filesystem::path& beside) {
  // A file that exists but holds no valid profile doesn't end the search: the second folder is
  // still tried. An absolute name replaces the folder in the joined path, so both rounds then look
  // at the same file.
  for (const std::filesystem::path& folder : {beside, {GFileSystem::GetSpecialFolder(kICCFolder).GetNative()}}) {
    const GPathName path(std::filesystem::absolute(folder / name).string());
    if (!GFileSystem::FileExistsNoThrow(path)) continue;
    const GCICCProfileRef icc = GMakeShared<GCICCProfile>(GfmReadFile(path));
    if (icc->IsValid()) return icc;
  }
  return nullptr;
}

bool IsDeviceLink(const GCICCProfile& profile) { return profile.GetDeviceClass() == GCSignature("link"); }

// Null stands for an empty word, by which a parameter gives up its profile. A name that leads to
// no usable file fails instead, so callers need not tell the two apart.
GCICCProfileRef LoadICCProfile(const Word& word, const std::filesystem::path& folder) {
  constexpr char kFormerCMYKProfile[] = "default_cmyk.icc";  // which the library had before this one
  if (word.value.empty()) return nullptr;
  if (GCICCProfileRef icc = FindICCProfile(word.value, folder)) {
    if (IsDeviceLink(*icc)) Fail(word, word.value + " is a device link, which only the action 4520 takes");
    return icc;
  }
  // Only when no file of the former name is found does the present profile take its place, so one
  // that lies beside the text wins.
  if (word.value == kFormerCMYKProfile) {
    if (GCICCProfileRef icc = FindICCProfile(kGCCoatedProfile, folder)) return icc;
  }
  Fail(word, '"' + word.value + "\" is no file with an ICC profile");
}

// Whether colours are converted by plain formulas, as no colour management says by which profiles, or only that of some
// objects does.
bool ConvertsWithoutProfiles(const GOVTable& table, bool isForSomeObjects) {
  // The visitors are taken in their order, and the first that decides ends the search: a
  // conversion before colour management is set counts as one by plain formulas, one behind it does
  // not. For some objects the setting is passed over, as the caller has already seen from the
  // switches that it leaves out the others.
  std::int32_t depth = 0;  // in levels that fixes open for themselves
  for (const auto& visitor : table.GetVisitors()) {
    const GOVisitorBase& each = *visitor;
    if (typeid(each) == typeid(GOVPushCMMLevel)) ++depth;
    if (typeid(each) == typeid(GOVPopCMMLevel)) --depth;
    // Between push and pop a fix has its own colour management, which says nothing about the rest.
    // With push, convert, pop, convert, only the last one is looked at.
    if (depth > 0) continue;
    if (typeid(each) == typeid(GOVChangeColorManagement) && !isForSomeObjects) return false;
    if (ConvertsColors(each)) return true;
  }
  return false;
}

// The colour families whose profiles an item needs besides those that every conversion to CMYK does.
struct MoreProfiles {
  // The setting starts with a space, so that several can be appended to "add" texts without a
  // separator.
  struct Profile {
    std::int32_t tag;
    const char* setting;
  };
  // The other tags count from this one, both in the table and in the constructor; the two have to
  // agree, as a tag that is not in the table is never shown.
  static constexpr std::int32_t kSourceGray = GpetColorTags::kFirstProfile;
  static constexpr Profile kAll[] = {{kSourceGray, " SourceGray=Gray.icc"},
                                     {kSourceGray + 1, " TargetGray=Gray.icc"},
                                     {kSourceGray + 3, " TargetRGB=sRGB.icc"},
                                     {kSourceGray + 6, " SourceLab=LCMSLABI.ICM"},
                                     {kSourceGray + 7, " TargetLab=LCMSLABI.ICM"}};

  // Collects the tags in one walk over the compiled visitors. It looks at what they would do and
  // not at the item, so the table must have been compiled before.
  explicit MoreProfiles(const GOVTable& table) {
    using Rule = GOVColorRemapData;
    for (const auto& visitor : table.GetVisitors()) {
      const GOVisitorBase& each = *visitor;
      // An impure gray is mended without any.
      if (typeid(each) == typeid(GOVPushCMMLevel)) return;
      // The nearest colour is that which looks most alike.
      if (const auto* snap = dynamic_cast<const GOVChangeColorSet*>(&each)) {
        // Source gray and target Lab; gray images need the target gray as well.
        tags.insert({kSourceGray, kSourceGray + 7});
        if (snap->GetSet().WantsGrayImages()) tags.insert(kSourceGray + 1);
      }
      // Whether a colour is white or black shows when it has become RGB.
      const auto* range = dynamic_cast<const GOVSelectColorRange*>(&each);
      if (range && range->ChecksConvertedValues()) tags.insert({kSourceGray + 3, kSourceGray + 6});
      for (const auto& parameter : visitor->GetParameters()) {
        const auto* rules = parameter.value.Get<GTable<Rule>>();
        // A parameter of another type gives an empty table, so the loop has nothing to do. The
        // loop keeps the temporary table alive until it ends.
        for (const Rule& rule : rules ? *rules : GTable<Rule>()) {
          if (rule.GetTargetKind() != Rule::kConvert) continue;
          if (rule.GetModeCode() == Rule::kDeviceGray) tags.insert(kSourceGray + 1);
          if (rule.GetModeCode() == Rule::kDeviceRGB) tags.insert(kSourceGray + 3);
          const auto isFor = [&](Rule::Family family) {
            return rule.GetMatchKind() == Rule::kMatchFamily && rule.GetSourceColorSpaceKind() == family;
          };
          if (isFor(Rule::kDeviceGray)) tags.insert(kSourceGray);
          // A rule for all colours may meet Lab too, so it needs that source as well. From Lab to
          // DeviceGray, for instance, the tags are kSourceGray + 1 and + 6, shown as "
          // TargetGray=Gray.icc SourceLab=LCMSLABI.ICM".
          if (isFor(Rule::kLab) || rule.GetMatchKind() == Rule::kMatchAll) tags.insert(kSourceGray + 6);
        }
      }
    }
  }

  // The settings for those that the item for colour management lacks.
  std::string ShowLacking(const GpetProfileItem* management) const {
    // Without an item for colour management all the collected tags count as lacking. The order is
    // that of kAll, so the same needs give the same text.
    std::string settings;
    for (const Profile& profile : kAll) {
      const auto has = [&] {
        return management->GetICCProfile(GpetColorSwitches::Of(*management).Resolve(profile.tag)) != nullptr;
      };
      // The null test has to come first, since has() reads from the item.
      if (tags.contains(profile.tag) && !(management && has())) settings += profile.setting;
    }
    return settings;
  }

  std::set<std::int32_t> tags;
};

// Builds a profile from statements: Read fills it, and Test, which may be left out, examines the
// items that Read has stored. The profile is held by reference and must outlive the reader. One
// item at a time is open in item_, and it reaches the profile only through StoreItem.
class ProfileReader {
 public:
  ProfileReader(GmProfile& profile, std::filesystem::path folder) : profile_(profile), folder_(std::move(folder)) {}

  void Read(const std::vector<Statement>& statements) {
    // The defaults come first, so that items of the text for the settings can replace them in
    // Append.
    GpetAddDefaultItems(profile_);
    for (const Statement& statement : statements) {
      if (statement[0].value == "item") {
        // The item before is complete only now, as no more fix lines can follow it. ReadItem would
        // overwrite it, so storing has to come first.
        StoreItem();
        ReadItem(statement);
      } else if (statement[0].value == "fix") {
        ReadFix(statement);
      } else if (!SetProperty(profile_, statement, "profile")) {
        FailUnknown(statement[0], "keyword", {"item", "fix", "description", "author", "company"});
      }
    }
    // No further "item" closes the last one.
    StoreItem();
  }

  // Refuses what the library would refuse to run, by the line of its item. Answers what else the writer should know.
  std::vector<std::string> Test() const {
    // Numbers that no choice has are refused only here. FillProfileFromText reads without this
    // test and so accepts them.
    for (const auto& [word, choices] : strayNumbers_) FailUnknownChoice(word, choices);
    std::vector<std::string> notes;
    bool isToldOfColors = false;
    // Each item is compiled in a new profile, with the settings but without the other items. A
    // failure or a note then belongs to this one item, and its line can be named.
    for (const Stored& stored : stored_) {
      const GmAcquiredProfile file;
      GmProfile& alone = *file.GetProfile();
      GpetAddDefaultItems(alone);
      for (const Stored& other : stored_) {
        if (IsSetting(*other.item)) Append(alone, *other.item);
      }
      if (!IsSetting(*stored.item)) Append(alone, *stored.item);
      // What a variable will hold is not known here, so neither the compiler nor the notes could
      // judge the item.
      if (GpetProfileUsesVariables(alone)) continue;
      GOVTable table;
      GvVariableContext variables(false);
      if (GpetCompileProfile(table, alone, variables) != GpetCompileResult::kCompiled)
        Fail(stored.name, stored.name.value + " can't be run with these parameters");
      if (const std::string mistake = FindMistake(table); !mistake.empty()) Fail(stored.name, mistake);
      const std::string place = "line " + std::to_string(stored.name.line) + ": ";
      if (!IsSetting(*stored.item)) AppendIdleSettings(stored, notes);
      // Null when there is not just one such item to load, so each use below tests it first.
      const auto management = GpetLoadOnlyItem(kGpetColorManagement, alone);
      // Images have switches of their own, at a distance of kForImages from those for everything
      // else; 0 stands for the latter.
      const auto manages = [&](std::int32_t set) {
        return management &&
               management->Get<bool>(GpetColorSwitches::Of(*management).Resolve(GpetColorTags::kEnabled + set));
      };
      const bool managesOthers = manages(0), managesImages = manages(GpetColorTags::kForImages);
      // Only one of the two groups is managed, so the other one is converted by plain formulas.
      // This case goes first, as its note names the switch that is lacking, while the next one
      // proposes a whole new item. Either note is given once for a profile, at the first item that
      // it concerns.
      if (!isToldOfColors && managesOthers != managesImages && ConvertsWithoutProfiles(table, true)) {
        isToldOfColors = true;
        notes.push_back(place + stored.name.value + " converts the colours of " +
                        (managesOthers ? "images by plain formulas: ColorManagement lacks ImageConvert=true"
                                       : "all but images by plain formulas: ColorManagement lacks Convert=true") +
                        " and ICC profiles for them");
      }
      if (!isToldOfColors && ConvertsWithoutProfiles(table, false)) {
        isToldOfColors = true;
        notes.push_back(place + stored.name.value +
                        " converts colours by plain formulas. To do it by ICC profiles, add \"item ColorManagement "
                        "Convert=true SourceRGB=sRGB.icc SourceCMYK=" +
                        kGCCoatedProfile + " TargetCMYK=" + kGCCoatedProfile + " BlackPointCompensation=true" +
                        MoreProfiles(table).ShowLacking(nullptr) + '"');
      }
      // Missing profiles matter only where colour management is switched on.
      if (!management || !management->Get<bool>(GpetColorTags::kEnabled)) continue;
      if (const std::string lacking = MoreProfiles(table).ShowLacking(management.get()); !lacking.empty()) {
        notes.push_back(place + stored.name.value + " fails without more ICC profiles. Add" + lacking +
                        " to ColorManagement");
      }
    }
    return notes;
  }

 private:
  // All that an item makes the library do, as a text to compare; empty when it neither finds nor changes anything.
  std::string ShowWork(const GpetProfileItem& item) const {
    // Two texts are equal when the item would do the same with both settings, as far as the stored
    // form and the shown parameters tell. The visitors of all five stages count, since a parameter
    // may matter in just one of them.
    GBuffer work;
    std::string values;  // with the fractions that numbers lose in the other text
    bool works = false;
    for (const auto create :
         {&GpetProfileItem::CreateChecks, &GpetProfileItem::CreateFixes, &GpetProfileItem::CreateLastFixes,
          &GpetProfileItem::CreateFinalFixes, &GpetProfileItem::CreateFinalChecks}) {
      GOVisitorList visitors;
      GpetList list(visitors, GpetItemLoggingFromState(item.GetState()), true);
      (item.*create)(profile_, list);
      for (const auto& visitor : visitors) {
        const GOVFamily family = visitor->GetVisitorFamily();
        // Selecting, setting and grouping have no effect of their own. One visitor of another
        // family is enough for the item to count as working.
        works |= family != GOVFamily::kSelect && family != GOVFamily::kSettings && family != GOVFamily::kGroup;
        GSettingsRepository repository;
        GSettingsStore store{GADict(GAGetDefaultDoc())};
        visitor->WriteWithIdentity(store, &repository);
        GmWriteCanonicalText(store.GetDict(), work);
        // The space keeps neighbours apart: 1 and 23 would otherwise look like 12 and 3.
        for (const auto& parameter : visitor->GetParameters()) values += ShowValue(parameter.value).value_or("") + ' ';
      }
    }
    return works ? work.ToStdString() + values : "";
  }

  // An item as it was read, with the word that named it, whose line the messages give, and the
  // words behind that name, which AppendIdleSettings goes through again.
  struct Stored {
    Word name;
    std::unique_ptr<GpetProfileItem> item;
    Statement words;
  };

  // Tells of an item that can find nothing, and of parameters that mean nothing without others.
  void AppendIdleSettings(const Stored& stored, std::vector<std::string>& notes) const {
    // Puts each given parameter back to its usual value, compares the work with that before, and
    // restores it. The item is changed for the moment although the method is const, so nothing
    // else may use it meanwhile. Items with variables don't get here, as Test passes over them.
    GpetProfileItem& item = *stored.item;
    const std::string work = ShowWork(item);
    const auto note = [&](const Word& word, const std::string& text) {
      notes.push_back("line " + std::to_string(word.line) + ": " + text + " as it is set");
    };
    // With no work at all each parameter would seem idle, so one note about the item is enough.
    if (work.empty()) return note(stored.name, stored.name.value + " finds nothing");
    if (GpetAsStandardsItem(item)) return;
    const std::unique_ptr<GpetProfileItem> usual = GpetCreateProfileItem(item.GetItemID());
    for (const Word& word : stored.words) {
      if (word.key.empty()) continue;
      const GpetParam& param = FindParam(item, word);
      // A parameter that already has its usual value would show no difference, which proves
      // nothing about it.
      if (param.IsICCProfile() || param.IsSameIn(*usual)) continue;
      // A copy, as the next line overwrites the value in the item.
      const GValue given = *item.FindParameter(param.GetTag());
      item.SetParameter(param.GetTag(), *usual->FindParameter(param.GetTag()));
      if (ShowWork(item) == work) note(word, word.key + " changes nothing in " + stored.name.value);
      // Restored before the next word, as each parameter is judged with all the others as they
      // were given.
      item.SetParameter(param.GetTag(), given);
    }
  }

  template <class Item>
  static std::int32_t FindID(const Word& word, const std::string& what, const GPtrTable<Item>& offered) {
    // An item answers to its short word, its class name or its number, and the first match in the
    // offered order is taken. The list of known words is complete only when nothing has matched,
    // which is when the message needs it.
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
    // Filled once, by the first item of the text, and kept for the others.
    if (allItems_.IsEmpty()) {
      for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
        GpetCreateCategoryItems(category, allItems_);
      }
    }
    const std::int32_t id = FindID(GetArgument(statement), "item", allItems_);
    // The number is recorded in any case; a second one is refused only for items that a profile
    // can't have twice.
    if (!seen_.insert(id).second && GpetItemIsSingleInstance(id))
      Fail(statement[1], "a profile has this item only once");
    item_ = GpetCreateProfileItem(id);
    itemName_ = statement[1];
    itemWords_ = {statement.begin() + 2, statement.end()};
    SetParameters(*item_, statement);
    // The first fix line of this item has to clear the defaults again, whatever the item before
    // had.
    hasFixLines_ = false;
    if (GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(*item_)) {
      // The parameters may have changed the variant since the item was created, so the fixes are
      // chosen anew, after SetParameters.
      standard->RemoveFixItems();
      standard->AddDefaultFixItems();  // those of the variant that it has now
    }
  }

  // Adds a fix to the open item, which must be that of a standard. Which fixes are offered depends
  // on its variant, already settled by the parameters of the item line.
  void ReadFix(const Statement& statement) {
    GpetPDFStandardsProblemItem* standard = item_ ? GpetAsStandardsItem(*item_) : nullptr;
    if (!standard) Fail(statement[0], "fix lines follow the item of a standard");
    GPtrTable<GpetPDFStandardsFixesItem> offered;
    (standard->IsPDFX() ? GpetCreatePDFXDefaultFixItems : GpetCreatePDFADefaultFixItems)(standard->GetVariant(),
                                                                                         offered);
    const std::int32_t id = FindID(GetArgument(statement), "fix, in this standard,", offered);
    // The first fix line replaces the defaults, and later ones add to it: the old value of the
    // flag is false once and then true. This has to come before the search for a duplicate, or a
    // default fix would be taken for one.
    if (!std::exchange(hasFixLines_, true)) standard->RemoveFixItems();
    if (standard->FindFixItem(id)) Fail(statement[1], "a standard has this fix only once");
    SetParameters(*standard->AddFixItem(id), statement);
  }

  // Goes through the words behind the name in their order: one without a key is the state, the
  // others are parameters. Items and the fixes of a standard share it.
  void SetParameters(GpetProfileItem& item, const Statement& statement) {
    constexpr std::int32_t kCondition = 30005;  // of an output intent; the registry and the colour space follow
    GCICCProfileRef profile;
    // True from the start for an item without this parameter, so that nothing is derived for it at
    // the end.
    bool hasCondition = !item.FindParameter(kCondition);
    for (const Word& word : std::span(statement).subspan(2)) {
      if (word.key.empty()) {
        item.SetState(ParseState(word));
        continue;
      }
      const GpetParam& param = FindParam(item, word);
      hasCondition |= param.GetTag() == kCondition;
      if (param.IsICCProfile()) {
        profile = LoadICCProfile(word, folder_);
        item.SetICCProfileParameter(param.GetTag(), profile);
      } else if (word.IsVariable()) {
        // The value comes at run time, so nothing can be parsed or tested; the binding is kept
        // under the tag, written as a number.
        item.GetVariableBindings().Put(GInternedName(GBuffer::FromLong(param.GetTag())), word.GetVariable());
      } else {
        const GValue value = ParseWord(word, *item.FindParameter(param.GetTag()), param.GetValueNames());
        const std::int32_t* number = value.Get<std::int32_t>();
        // Only texts are examined here; for another type the mistake stays empty.
        const GString mistake = value.Get<GString>() ? param.FindMistake(*value.Get<GString>()) : GString();
        if (!mistake.IsEmpty()) Fail(word, word.key + ": " + mistake.ToUTF8());
        // Kept for Test and not refused at once, since the item can still be stored with it.
        if (number && !param.Offers(*number)) strayNumbers_.emplace_back(word, param.GetValueNames());
        const bool goesOn = word.key.starts_with("MoreNames");  // a list that was once too long for one text
        item.SetParameter(
            param.GetTag(),
            goesOn ? GValue(item.Get<GString>(param.GetTag()) + GString(", ") + *value.Get<GString>()) : value);
      }
    }
    // A condition that the text gives wins over the one that the profile implies. The wish for it
    // may come before or after the profile, so this waits until all words are read.
    if (!profile || hasCondition) return;
    const GOPDFXSupport::OutputCondition condition = GpetGetConditionOf(profile);
    // The three belong together and follow each other as 30005, 30006 and 30007; setting one alone
    // would leave the others from another condition.
    item.SetParameter(kCondition, GValue(condition.GetIdentifier()));
    item.SetParameter(kCondition + 1, GValue(condition.GetRegistryName()));
    item.SetParameter(kCondition + 2, GValue(condition.GetColorSpace()));
  }

  // Of parameters that had another one.
  static std::string GetPresentName(const GpetProfileItem& item, const std::string& name) {
    if (name == "Area" && GetItemWord(item) == "InkCoverage") return "WindowSide";
    // Any key with this start is meant, so "MoreNames2" leads to "Names" too; SetParameters sees
    // the key as written and knows by it that it has to append.
    return name.starts_with("MoreNames") && GetItemWord(item) == "ColorNoOfSeparations" ? "Names" : name;
  }

  static const GpetParam& FindParam(const GpetProfileItem& item, const Word& word) {
    // A parameter goes by its name or by its tag as a number. The reference that is returned
    // belongs to the item, so the item must live as long as it is used.
    std::vector<std::string> known;
    for (const GpetParam* param : item.GetParams()) {
      if (GetPresentName(item, word.key) == param->GetName() || word.key == std::to_string(param->GetTag()))
        return *param;
      known.push_back(param->GetName());
    }
    FailUnknown(word, "parameter", known);
  }

  // Every profile has one of each.
  static bool IsSetting(const GpetProfileItem& item) {
    const GmCategory category = GpetGetItemCategory(item.GetItemID());
    return category == kGmGeneral || category == kGmColorManagement;
  }
  static void Append(GmProfile& profile, const GpetProfileItem& item) {
    const GmCategory category = GpetGetItemCategory(item.GetItemID());
    // A setting replaces the one that is there, while other items gather in their category.
    if (IsSetting(item)) profile.SetCategoryItems(category, GANull());
    profile.SetCategoryOn(category, true);
    GpetAppendItem(profile, item);
  }
  void StoreItem() {
    // Nothing is open before the first item.
    if (!item_) return;
    Append(profile_, *item_);
    // The move leaves item_ empty, so an item can't be stored twice. It has to follow Append,
    // which still reads the item.
    stored_.push_back({itemName_, std::move(item_), itemWords_});
  }

  GmProfile& profile_;
  // Where ICC profiles are looked for first.
  const std::filesystem::path folder_;
  GpetItemList allItems_;
  // Numbers of the items that the text has named so far.
  std::set<std::int32_t> seen_;
  std::unique_ptr<GpetProfileItem> item_;
  Word itemName_{};
  Statement itemWords_;
  // Whether the open item has had a fix line, and so no longer has its default fixes.
  bool hasFixLines_ = false;
  std::vector<Stored> stored_;
  std::vector<std::pair<Word, GpetParam::ValueNames>> strayNumbers_;  // with the choices, none of which they stand for
};

std::unique_ptr<GOVisitorBase> CreateAction(const Word& word) {
  // Finds an action by its ID, its class name or its shown name, and returns a copy of the
  // registered prototype, which itself stays as it is. All prototypes are visited even after a
  // match, as only then is it known whether the word is ambiguous.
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
  // One class may serve several actions, each with an ID of its own; the ID then tells them apart.
  if (variants.size() > 1) Fail(word, word.value + " is several actions; give one's ID: " + JoinWords(variants, ", "));
  if (found) return found->Clone();
  // The set names a class once, however many IDs it has, and puts the names in order for the
  // message.
  const std::set<std::string> sorted(classes.begin(), classes.end());
  FailUnknown(word, "action", {sorted.begin(), sorted.end()});
}

// The look of the word decides the type: "true" in quotation marks is stored as text, without them
// as a switch, and anything else must be numbers. The key has to be a short number, which IsDigits
// ensures for words of the text.
void PutStoredTag(GSettingsStore& store, const Word& word) {
  const std::int32_t tag = std::stoi(word.key);
  if (word.isQuoted) {
    // The mark tells those who read texts that it is UTF-8. Those who read bytes, as for names of inks, get it without.
    const bool isPlain = std::ranges::all_of(word.value, [](char c) { return static_cast<unsigned char>(c) < 0x80; });
    store.SetBytes(tag, GBuffer((isPlain ? "" : "\xEF\xBB\xBF") + word.value), true);
  } else if (word.value == "true" || word.value == "false") {
    store.SetBool(tag, word.value == "true");
  } else {
    const GValue numbers = ParseWord(word, GValue(GTable<double>()));
    const GAArray array(store.GetDoc());
    for (const double number : *numbers.Get<GTable<double>>()) array.Append(store.MakeDoubleValue(number));
    // One number is stored by itself and several as an array: 5 stays 5, and 1,2,3 becomes an
    // array of three.
    store.PutObject(tag,
                    array.GetCount() == 1 ? store.MakeDoubleValue(array.GetNumberAt(0).GetDouble()) : GAObject(array));
  }
}

// As far as words tell values apart. What is nothing, or off, need not be stored.
bool IsSameStored(const GAObject& given, const GAObject& kept) {
  // Reads both values by the same reader, whose type fixes T. If the given value is not of that
  // type, the answer is false and the next reader is tried.
  const auto isSame = [&]<class T>(bool (*read)(const GAObject&, T&)) {
    T wanted{}, found{};
    if (!read(given, wanted)) return false;
    // A given 0, false or empty text equals a value that is absent, but a given 5 does not.
    return read(kept, found) ? wanted == found : kept.IsNull() && wanted == T{};
  };
  // Arrays must agree in length and, element by element, by this same function.
  if (given.Is(kGAArray) && kept.Is(kGAArray)) {
    const GAArray a = GAArray::FromObject(given), b = GAArray::FromObject(kept);
    bool same = a.GetCount() == b.GetCount();
    for (std::int32_t i = 0; same && i < a.GetCount(); ++i) same = IsSameStored(a.GetAt(i), b.GetAt(i));
    return same;
  }
  return isSame(&GSettingsStore::ReadBool) || isSame(&GSettingsStore::ReadDouble) ||
         isSame(&GSettingsStore::ReadString) || isSame(&GSettingsStore::ReadName);
}

// For settings that are no parameters; the type is told by the look of the word. All are read at once, as some mean
// nothing without others.
void SetStoredTags(GOVisitorBase& visitor, const std::vector<Word>& words) {
  // Writes the action's present settings, puts the given tags over them, lets the action read the
  // result and writes it once more. A tag that the action ignores or changes then differs between
  // the two stores.
  if (words.empty()) return;
  GSettingsRepository repository;
  GSettingsStore given{GADict(GAGetDefaultDoc())}, kept{GADict(GAGetDefaultDoc())};
  visitor.WriteWithIdentity(given, &repository);
  given.SetLongArray(GOVisitorBase::kVersionsTag, {visitor.GetSettingsVersion()});
  // After the writing above, which would otherwise cover the given values.
  for (const Word& word : words) PutStoredTag(given, word);
  visitor.ReadWithIdentity(given, &repository);
  visitor.WriteWithIdentity(kept, &repository);
  for (const Word& word : words) {
    GAObject before, after;
    given.GetObject(std::stoi(word.key), before);
    kept.GetObject(std::stoi(word.key), after);
    if (!IsSameStored(before, after)) Fail(word, "the action does not take " + word.key + '=' + word.value);
  }
}

// A list may be shorter than the one that the action keeps: three numbers for RGB, where CMYK has four. Letters and
// their accents may be composed there.
bool IsKept(const std::optional<std::string>& given, const std::optional<std::string>& kept) {
  // Where only one side can be shown as text, nothing proves that the value was kept, so this is
  // false; two that can't be shown count as equal.
  if (given == kept || !given || !kept) return given == kept;
  const GEncoding* const unicode = GUnicodeEncoding::GetInstance();
  // The comma makes sure that a whole number ends there: "1,0,0" is found in "1,0,0,0", but "1" is
  // not in "10".
  return kept->starts_with(*given + ',') ||
         GString::FromUTF8(*given).ToBuffer(unicode) == GString::FromUTF8(*kept).ToBuffer(unicode);
}

// Takes the present slot as a pattern: its family stays and decides which profiles fit. With an
// empty word the profile goes, while family and name remain.
NamedColorSpace FillSlot(NamedColorSpace slot, const Word& word, const std::filesystem::path& folder) {
  slot.profile = LoadICCProfile(word, folder);
  if (!slot.profile) return slot;
  if (slot.profile->GetColorSpace() != slot.family) Fail(word, word.value + " is for other colors");
  slot.name = slot.profile->GetDescription();
  return slot;
}

// It tells in its header from which colours to which it leads.
GCDeviceLinkMapping LoadDeviceLink(const Word& word, const std::filesystem::path& folder) {
  GCDeviceLinkMapping links;
  if (word.value.empty()) return links;
  const GCICCProfileRef link = FindICCProfile(word.value, folder);
  if (link && IsDeviceLink(*link)) {
    // The header of an ICC profile has the colour space of its data in bytes 16 to 19 and the
    // connection space in 20 to 23; in a device link these are source and target. Each is four
    // characters, so RGB ends with a space.
    const std::string spaces = link->GetData().ToStdString().substr(16, 8);
    const auto familyOf = [](const std::string& space) {
      return space == "GRAY" ? kGCGray : space == "RGB " ? kGCRGB : space == "CMYK" ? kGCCMYK : 0;
    };
    const std::int32_t from = familyOf(spaces.substr(0, 4)), to = familyOf(spaces.substr(4));
    if (from && to) links.Add(from, to, link);
  }
  // One test for all that can go wrong: no such file, a profile that is no link, or a link between
  // other spaces. An empty word has returned before and is no mistake.
  if (links.GetCount() == 0) Fail(word, word.value + " is no file with a device link between gray, RGB and CMYK");
  return links;
}

using GivenParameter = std::pair<Word, std::optional<std::string>>;

// Sets one parameter by its name, with the value that the action has now as the model for its
// type. What is assigned is also added to the given ones, which LoadParameters and RequireStored
// compare later.
void SetActionParameter(GOVisitorBase& visitor, const Word& word, const std::filesystem::path& folder,
                        std::vector<GivenParameter>& given) {
  const GValue* old = visitor.GetParameter(word.key);
  if (!old) {
    std::set<std::string> known;
    for (const auto& parameter : visitor.GetParameters()) known.insert(parameter.key.ToStdString());
    FailUnknown(word, "parameter", {known.begin(), known.end()});
  }
  // Of such a color only the space counts.
  if (word.key == "ColorSpec" && !word.value.empty())
    Fail(word, "ColorSpec takes a spot color, which no text can give");
  // A variable is only bound and not added to the given ones, as there is no value yet that could
  // be compared.
  if (word.IsVariable()) {
    if (!GvCanEvaluateAs(old->GetType())) Fail(word, word.key + " can't come from a variable");
    visitor.GetVariableData().Put(GInternedName(word.key.c_str()), word.GetVariable());
    return;
  }
  // Paths count from the folder of the text and not from the working directory. The word itself
  // stays as written for the messages. An empty one must stay empty, or it would become the
  // folder.
  Word full = word;
  if ((old->Get<std::shared_ptr<GmProfile>>() || old->Get<GPathName>()) && !word.value.empty())
    full.value = std::filesystem::absolute(folder / word.value).string();
  const auto* const slot = old->Get<NamedColorSpace>();
  const GValue value = slot                              ? GValue(FillSlot(*slot, word, folder))
                       : old->Get<GCDeviceLinkMapping>() ? GValue(LoadDeviceLink(word, folder))
                                                         : ParseWord(full, *old);
  // Before the assignment, with the text that the value shows and not the one that was typed, as
  // the two may differ in form.
  TestSelection(visitor, word, ShowValue(value).value_or(""));
  visitor.AssignParameter(word.key, value);
  // The shown form is kept, since later comparisons are made between shown values.
  given.push_back({word, ShowValue(value)});
}

// All at once, as some go together: the left side of a box may lie anywhere until the right one is known.
void LoadParameters(GOVisitorBase& visitor, const std::vector<GivenParameter>& given) {
  if (given.empty()) return;
  // The action takes over the assigned values here and may correct them; a value that reads
  // differently afterwards is refused with its word.
  visitor.LoadParameters();
  for (const auto& [word, value] : given) {
    if (!IsKept(value, ShowValue(*visitor.GetParameter(word.key)))) Fail(word, word.key + " can't be " + word.value);
  }
}

// The stored form of an action lacks parameters that only other IDs of its class use.
void RequireStored(const GOVisitorBase& visitor, const std::vector<GivenParameter>& given) {
  // Stores the action, reads that into a new one of the same ID and compares. A third, untouched
  // one shows the usual values.
  GSettingsRepository repository;
  GSettingsStore store{GADict(GAGetDefaultDoc())};
  visitor.WriteWithIdentity(store, &repository);
  const Word id{0, "", std::to_string(visitor.GetVisitorID())};
  const std::unique_ptr<GOVisitorBase> usual = CreateAction(id), stored = CreateAction(id);
  stored->ReadWithIdentity(store, &repository);
  for (const auto& [word, value] : given) {
    // As the switch says that TestSettings asks for.
    if (word.key == "Even" || word.key == "Odd" || visitor.GetParameter("Has" + word.key)) continue;
    const std::optional<std::string> kept = ShowValue(*stored->GetParameter(word.key));
    // Refused only if the value is lost and the usual one stands in its place. Given 5 where 0 is
    // usual, a stored 0 fails, while a stored 4 is let through.
    if (!IsKept(value, kept) && kept == ShowValue(*usual->GetParameter(word.key)))
      Fail(word, word.key + '=' + word.value + " does nothing in " + id.value + " with these parameters");
  }
}

// A printing condition by the name that the ICC registers. It is stored with that of the registry, and no parameter has
// those names: "RegShowedName" is only shown.
std::vector<Word> ToStoredCondition(const Word& word) {
  constexpr char kIdentifierTag[] = "8", kRegistryTag[] = "11";
  const GString name = GString::FromUTF8(word.value), registry(kGCICCRegistry);
  // A name passes if the library knows its condition or recognises it as a newer one.
  if (GCFindOutputCondition(name, registry) < 0 && !GCIsNewerOutputCondition(name, registry))
    Fail(word, word.value + " is no printing condition that the ICC registers, such as FOGRA39");
  // Marked as quoted, so that PutStoredTag stores both as text however they look.
  return {{word.line, kIdentifierTag, word.value, true}, {word.line, kRegistryTag, kGCICCRegistry, true}};
}

// Reads the words first and then applies them in steps, as the later ones build on what the action
// holds by then. Words without a key set the state.
std::unique_ptr<GOVisitorBase> ReadAction(const Statement& statement, const std::filesystem::path& folder) {
  std::unique_ptr<GOVisitorBase> visitor = CreateAction(statement[0]);
  const GOVFamily family = visitor->GetVisitorFamily();
  // Only what checks or changes something has a result to log.
  visitor->EnableLogging(family != GOVFamily::kSelect && family != GOVFamily::kSettings && family != GOVFamily::kGroup);
  std::vector<Word> storedTags;
  std::vector<GivenParameter> parameters;
  for (const Word& word : std::span(statement).subspan(1)) {
    // A condition given by name becomes two stored tags; one given as digits goes the usual way of
    // a parameter.
    if (word.key == "ICCRegistration" && visitor->GetParameter(word.key) && !word.IsVariable() &&
        !IsDigits(word.value)) {
      std::ranges::move(ToStoredCondition(word), std::back_inserter(storedTags));
      continue;
    }
    if (!word.key.empty()) {
      // Keys that are numbers mean the stored form. They wait until all parameters are loaded,
      // because SetStoredTags starts from what the action holds at that moment.
      IsDigits(word.key) ? storedTags.push_back(word) : SetActionParameter(*visitor, word, folder, parameters);
      continue;
    }
    const GpetLogging logging =
        word.value == "silent" ? GpetLogging() : GpetItemLoggingFromState(ParseState(word, {"silent"}));
    visitor->SetMode(logging.mode);
    visitor->SetLevel(logging.signOff);
  }
  LoadParameters(*visitor, parameters);
  for (const auto& [word, value] : parameters) {
    if (const GString mistake = GmtFindWrongExpression(*visitor, word.key); !mistake.IsEmpty())
      Fail(word, word.key + ": " + mistake.ToUTF8());
  }
  SetStoredTags(*visitor, storedTags);
  if (constexpr std::string_view kTable = "NameMapping"; !storedTags.empty() && visitor->HasParameter(kTable)) {
    // The table may have come through stored tags, so the parameters are brought up to date before
    // it is examined. The loop above has seen only what was given by name.
    visitor->StoreParameters();
    if (const GString mistake = GmtFindWrongExpression(*visitor, kTable); !mistake.IsEmpty())
      Fail(storedTags.front(), mistake.ToUTF8());
  }
  TestSettings(*visitor, statement);
  // Only settings that the action finds sound are compared with their stored form; ReadActions
  // makes a note of the others.
  if (GString problem; visitor->CheckSettings(problem)) RequireStored(*visitor, parameters);
  return visitor;
}

// Answers what is missing: a run would only say that the list has errors.
std::vector<std::string> ReadActions(GmActionList& list, const std::vector<Statement>& statements,
                                     const std::filesystem::path& folder) {
  // The tree stays flat, with one child for each action in the order of the text.
  GmtVisitorTree root;
  std::vector<std::string> notes;
  UnusedSelections selections;
  for (const Statement& statement : statements) {
    if (SetProperty(list, statement, "actions")) continue;
    root.children.push_back({ReadAction(statement, folder), {}});
    const GOVisitorBase& visitor = *root.children.back().visitor;
    // Before the exit for variables below: an action with variables still takes part in the
    // selections of the list.
    selections.Add(visitor, statement[0]);
    GString problem;
    // The settings can't be judged until the variables have values.
    if (!visitor.GetVariableData().IsEmpty()) continue;
    const std::string place = "line " + std::to_string(statement[0].line) + ": " + statement[0].value;
    if (const std::string slip = FindSlip(visitor, statement); !slip.empty()) notes.push_back(place + slip);
    if (visitor.CheckSettings(problem)) continue;
    std::string reason = problem.IsEmpty() ? "a parameter is missing or wrong" : problem.ToUTF8();
    constexpr std::string_view kPlace = "Line %1:";
    // The problem may begin with a place whose number was never filled in. "Line %1: No name"
    // becomes "No name", as the note has a line of its own.
    if (reason.starts_with(kPlace)) reason.erase(0, reason.find_first_not_of(' ', kPlace.size()));
    notes.push_back(place + " can't run: " + reason);
  }
  // Known only at the end, since a later "AND" or "OR" may still use a selection.
  for (const Word& word : selections.Get()) {
    notes.push_back("line " + std::to_string(word.line) + ": nothing uses the selection of " + word.value +
                    ". \"AND\" or \"OR\" behind the next one joins them");
  }
  GmtWriteVisitorTreeToActionList(root, list);
  list.PrepareForSave();
  return notes;
}

// Gives the file a fixed date and its absolute path, and makes a failure to save an exception, so
// that it can't pass unnoticed.
void SaveAs(GfmAcquiredFile& file, GmMutator& mutator, const std::filesystem::path& out) {
  GDateTime date;  // the same for every build
  date.Set(1, 1, 2024, 0, 0, 0, true);
  mutator.SetLastChanged(date);
  file.SetSourcePath(GPathName(std::filesystem::absolute(out).string()));
  if (!file.SaveToSource()) throw std::runtime_error(out.string() + " could not be written");
}

// "$Name" would be printed, or looked for, as it stands.
void AppendQuotedVariables(const std::vector<Statement>& statements, std::vector<std::string>& notes) {
  // A letter must follow the sign, so a price such as "$5" gives no note.
  static const std::regex kName("\\$[A-Za-z]");
  for (const Statement& statement : statements) {
    for (const Word& word : statement) {
      // Words without a key are keywords, names and states, and real variables need no warning.
      if (word.key.empty() || word.IsVariable() || !std::regex_search(word.value, kName)) continue;
      notes.push_back("line " + std::to_string(word.line) + ": " + word.key + " takes no variable from \"" +
                      word.value + "\": one stands alone, without quotation marks");
    }
  }
}

}  // namespace

// Reads without Test and without the search for repetitions, so doubtful settings give no notes
// here.
void FillProfileFromText(GmProfile& profile, const std::string& text, const std::filesystem::path& folder) {
  ProfileReader(profile, folder).Read(SplitStatements(text));
}

std::vector<std::string> WriteMutatorFile(const std::string& text, const std::filesystem::path& folder,
                                          const std::filesystem::path& out) {
  const std::vector<Statement> statements = SplitStatements(text);
  // Before anything is built, so that repetitions are refused in both kinds of file.
  std::ranges::for_each(statements, RefuseRepetitions);
  std::vector<std::string> notes;
  const Word& first = statements[0][0];
  if (first.value == "profile") {
    GmAcquiredProfile file;
    ProfileReader reader(*file.GetProfile(), folder);
    reader.Read(statements);
    // Test needs the items that Read has stored, and it comes before saving because it may throw.
    notes = reader.Test();
    SaveAs(file, *file.GetProfile(), out);
  } else if (first.value == "actions") {
    GmAcquiredActionList file;
    notes = ReadActions(*file.GetActionList(), statements, folder);
    SaveAs(file, *file.GetActionList(), out);
  } else {
    FailUnknown(first, "kind of file", {"profile", "actions"});
  }
  AppendQuotedVariables(statements, notes);
  return notes;
}

std::string GetPlainClassName(const std::type_info& type) {
  // The demangled name is allocated with malloc, so the pointer frees it with std::free and not
  // with delete.
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                    std::free);
  // What follows the last colon is the class without its namespaces: "a::b::Foo" gives "Foo".
  const char* colon = std::strrchr(name.get(), ':');
  return colon ? colon + 1 : name.get();
}

std::string GetItemWord(const GpetProfileItem& item) {
  const std::string name = GetPlainClassName(typeid(item));
  // The longer start is tried first, as it begins with the shorter one: "GpetFixFoo" and "GpetFoo"
  // both become "Foo", so two such items would share a word.
  return name.substr(name.starts_with("GpetFix") ? 7 : name.starts_with("Gpet") ? 4 : 0);
}

// The way back from SetParameters: a profile is shown by its name, a number that has a name among
// the choices by that name, and the rest as plain values.
std::string ShowItemParameter(const GpetProfileItem& item, const GpetParam& param) {
  if (param.IsICCProfile()) return *ShowValue(GValue(item.GetICCProfileName(param.GetTag())));
  for (const auto& [name, number] : param.GetValueNames()) {
    if (number == item.Get<std::int32_t>(param.GetTag())) return name;
  }
  return *ShowValue(*item.FindParameter(param.GetTag()));
}
