/*
 * Keeps numbered texts per language and looks them up. RegisterMessageTable just queues built-in
 * records; Tables creates the shared State on first use and moves the queue into its tables, so
 * lookups reach the State through it. Plain lookups try the neutral, the current and the English
 * table in this order, while lookups for a named language use that one alone and may call the
 * loader to fetch it. A new State starts with enUS as the current language and the base texts in
 * it.
 */
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

#include <cstring>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

const GMessageEntry* GMessageTable::Find(std::uint32_t number) const {
  GMessageEntry* const* entry = index_.Find(number);
  return entry ? *entry : nullptr;
}

void GMessageTable::AddIfAbsent(std::uint32_t number, const GString& text, const GEncoding* encoding) {
  // The first text for a number stays, so tables registered later just fill gaps.
  if (!index_.Contains(number)) Set(number, text, encoding);
}

void GMessageTable::Set(std::uint32_t number, const GString& text, const GEncoding* encoding) {
  // A known number is changed in its entry, so pointers that Find gave out show the new text.
  if (GMessageEntry** entry = index_.Find(number)) {
    (*entry)->text = text;
    (*entry)->sourceEncoding = encoding;
  } else {
    // The index points into entries_, which must therefore not move its elements.
    index_.Put(number, &entries_.emplace_back(GMessageEntry{number, text, encoding}));
  }
}

namespace {

struct Registration {
  const char* language;
  const char* encodingName;
  const GMessageRecord* records;
  std::int32_t count;
};

struct State {
  GDict<GString, std::unique_ptr<GMessageTable>> tables;
  GTable<GString> registered;
  GTable<GString> tried;  // languages whose files were searched
  GString currentLanguage{"enUS"};
  GMessageTable* neutral;
  GMessageTable* current;
  GMessageTable* english;

  State() {
    english = current = &GetOrCreate(currentLanguage);
    // Put directly and not through GetOrCreate, which keeps Neutral out of the registered
    // languages.
    neutral = tables.Put(GString("Neutral"), std::make_unique<GMessageTable>()).get();
    const std::span<const GMessageRecord> texts = GetBaseTexts();
    Add({"enUS", "WinAnsiEncoding", texts.data(), static_cast<std::int32_t>(texts.size())});
  }

  GMessageTable* Find(const GString& language) {
    const std::unique_ptr<GMessageTable>* table = tables.Find(language);
    return table ? table->get() : nullptr;
  }
  GMessageTable& GetOrCreate(const GString& language) {
    if (GMessageTable* table = Find(language)) return *table;
    registered.AddUnique(language);
    return *tables.Put(language, std::make_unique<GMessageTable>());
  }

  void Add(const Registration& from) {
    const GEncoding* encoding = GEncodingFromName(GBuffer::FromLiteral(from.encodingName));
    GMessageTable& table = GetOrCreate(GString(from.language));
    std::int32_t number = -1;
    for (std::int32_t i = 0; i < from.count; ++i) {
      const GMessageRecord& record = from.records[i];
      // -1 means one more than the record before: 100, -1, -1 gives 100, 101, 102, and a table
      // that begins with -1 starts at 0.
      number = record.number == -1 ? number + 1 : record.number;
      GBuffer bytes = GBuffer::FromLiteral(record.text);
      if (std::strpbrk(record.text, "\r\n")) NormalizeLineEnds(bytes);
      table.AddIfAbsent(static_cast<std::uint32_t>(number), GString(bytes, encoding), encoding);
    }
  }
};

std::unique_ptr<State>& Instance() {
  static auto& state = *new std::unique_ptr<State>;  // texts are asked for up to the very end
  return state;
}

// Built-in texts that nobody asked for yet.
std::vector<Registration>& Waiting() {
  static auto& waiting = *new std::vector<Registration>;
  return waiting;
}

State& Tables() {
  std::unique_ptr<State>& state = Instance();
  if (!state) state = std::make_unique<State>();
  if (!Waiting().empty()) {
    // The queue is emptied before its records are added. It is looked at on each call because
    // tables may be registered after the State exists.
    for (const Registration& registration : std::exchange(Waiting(), {})) state->Add(registration);
  }
  return *state;
}

const GMessageEntry* FindEntry(std::uint32_t number) {
  const State& state = Tables();
  if (const GMessageEntry* entry = state.neutral->Find(number)) return entry;
  if (const GMessageEntry* entry = state.current->Find(number)) return entry;
  return state.english->Find(number);
}

const GMessageEntry* FindEntry(const GString& language, std::uint32_t number) {
  const GMessageTable* table = GetMessageTableForLanguage(language);
  return table ? table->Find(number) : nullptr;
}

const GString& TextOf(const GMessageEntry* entry) { return entry ? entry->text : GString::EmptyString(); }

bool CopyText(const GMessageEntry* entry, GString& out) {
  // A missing text clears `out` too; the result tells it from a text that is empty.
  out = TextOf(entry);
  return entry != nullptr;
}

GLanguageLoader loader = nullptr;

}  // namespace

void InitMessageTables() { Tables(); }

void TerminateMessageTables() {
  // Later use builds a new State, but with the base texts alone until tables are registered or
  // loaded again.
  Waiting().clear();
  Instance().reset();
}

void RegisterMessageTable(const char* language, const char* encodingName, const GMessageRecord* records,
                          std::int32_t count) {
  // Just the pointers are queued, so the records must live at least until the next call of Tables.
  Waiting().push_back({language, encodingName, records, count});
}

const GEncoding* GEncodingFromName(const GBuffer& name) {
  if (name == "WinAnsiEncoding") return GWinAnsiEncoding::GetInstance();
  if (name == "MacRomanEncoding") return GMacRomanEncoding::GetInstance();
  if (name == "UnicodeEncoding") return GUnicodeEncoding::GetInstance();
  if (name == "ShiftJISEncoding") return GPlatformEncoding::GetMacJapaneseEncoding();
  if (name == "UTF8Encoding") return GUTF8Encoding::GetInstance();
  return nullptr;
}

GMessageTable& GetOrCreateMessageTable(const GString& language) { return Tables().GetOrCreate(language); }

const GTable<GString>& GetRegisteredLanguages() { return Tables().registered; }

const GDict<GString, std::unique_ptr<GMessageTable>>& GetMessageTables() { return Tables().tables; }

void SetLanguageLoader(GLanguageLoader newLoader) {
  loader = newLoader;
  // A new loader may know languages that the old one did not, so each gets another try. Asking
  // Instance avoids building the State just for this.
  if (Instance()) Instance()->tried.Clear();
}

const GString& LookupMessage(std::uint32_t number) { return TextOf(FindEntry(number)); }

bool LookupMessageInto(std::uint32_t number, GString& out) { return CopyText(FindEntry(number), out); }

GMessageTable* GetMessageTableForLanguage(const GString& language) {
  State& state = Tables();
  if (GMessageTable* table = state.Find(language)) return table;
  // A language is tried once per loader and is marked before the loader runs, so a request for it
  // from inside the loader cannot start the loader again.
  if (!loader || !state.tried.AddUnique(language)) return nullptr;
  loader(language);
  // Calls Tables again because the loader may have queued its texts with RegisterMessageTable.
  return Tables().Find(language);
}

const GString& LookupMessageForLanguage(const GString& language, std::uint32_t number) {
  return TextOf(FindEntry(language, number));
}

bool LookupMessageForLanguageInto(const GString& language, std::uint32_t number, GString& out) {
  return CopyText(FindEntry(language, number), out);
}

void GetCurrentLanguage(GString& out) { out = Tables().currentLanguage; }

bool SetCurrentLanguage(const GString& language) {
  GMessageTable* table = GetMessageTableForLanguage(language);
  State& state = Tables();
  // Without a table the language falls back to enUS, and the caller learns of it from the result.
  state.currentLanguage = table ? language : GString("enUS");
  state.current = table ? table : state.english;
  return table != nullptr;
}

bool ExchangeCurrentLanguage(GString& previous, const GString& language) {
  const GString wanted = language;  // may be the same object
  GetCurrentLanguage(previous);
  return SetCurrentLanguage(wanted);
}
