#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

#include <cstring>
#include <utility>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

const GMessageEntry* GMessageTable::Find(std::uint32_t number) {
  if (!waiting_.empty()) ReadRecords();
  GMessageEntry* const* entry = index_.Find(number);
  return entry ? *entry : nullptr;
}

void GMessageTable::AddIfAbsent(std::uint32_t number, const GString& text, const GEncoding* encoding) {
  if (!Find(number)) Set(number, text, encoding);
}

void GMessageTable::Set(std::uint32_t number, const GString& text, const GEncoding* encoding) {
  if (GMessageEntry** entry = index_.Find(number)) {
    (*entry)->text = text;
    (*entry)->sourceEncoding = encoding;
  } else {
    index_.Put(number, &entries_.emplace_back(GMessageEntry{number, text, encoding}));
  }
}

const std::deque<GMessageEntry>& GMessageTable::GetEntries() {
  ReadRecords();
  return entries_;
}

void GMessageTable::AddRecords(const GEncoding* encoding, std::span<const GMessageRecord> records) {
  waiting_.push_back({encoding, records});
}

void GMessageTable::ReadRecords() {
  for (const auto& [encoding, records] : std::exchange(waiting_, {})) {
    std::int32_t number = -1;
    for (const GMessageRecord& record : records) {
      number = record.number == -1 ? number + 1 : record.number;
      if (index_.Contains(static_cast<std::uint32_t>(number))) continue;
      GBuffer bytes = GBuffer::FromLiteral(record.text);
      if (std::strpbrk(record.text, "\r\n")) NormalizeLineEnds(bytes);
      Set(static_cast<std::uint32_t>(number), GString(bytes, encoding), encoding);
    }
  }
}

namespace {

struct MessageTables {
  GDict<GString, std::unique_ptr<GMessageTable>> tables;
  GTable<GString> registered;
  GTable<GString> tried;  // languages whose files were searched
  GString currentLanguage{"enUS"};
  GMessageTable* neutral;
  GMessageTable* current;
  GMessageTable* english;
  std::size_t textCount = 0;  // how many of the GText constants the English table has

  MessageTables() {
    english = current = &GetOrCreate(currentLanguage);
    english->AddRecords(GWinAnsiEncoding::GetInstance(), GetBaseTexts());
    neutral = tables.Put(GString("Neutral"), std::make_unique<GMessageTable>()).get();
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
};

std::unique_ptr<MessageTables>& TheMessageTables() {
  static auto& state = *new std::unique_ptr<MessageTables>;  // texts are asked for up to the very end
  return state;
}

MessageTables& Tables() {
  std::unique_ptr<MessageTables>& state = TheMessageTables();
  if (!state) state = std::make_unique<MessageTables>();
  for (const auto& texts = GText::GetAll(); state->textCount < texts.size(); ++state->textCount) {
    state->english->AddRecords(GUTF8Encoding::GetInstance(), std::span(&texts[state->textCount], 1));
  }
  return *state;
}

const GMessageEntry* FindEntry(std::uint32_t number) {
  MessageTables& state = Tables();
  if (const GMessageEntry* entry = state.neutral->Find(number)) return entry;
  if (const GMessageEntry* entry = state.current->Find(number)) return entry;
  return state.english->Find(number);
}

const GMessageEntry* FindEntry(const GString& language, std::uint32_t number) {
  GMessageTable* table = GetMessageTableForLanguage(language);
  return table ? table->Find(number) : nullptr;
}

const GString& TextOf(const GMessageEntry* entry) { return entry ? entry->text : GString::EmptyString(); }

bool CopyText(const GMessageEntry* entry, GString& out) {
  out = TextOf(entry);
  return entry != nullptr;
}

GLanguageLoader loader = nullptr;

}  // namespace

void TerminateMessageTables() { TheMessageTables().reset(); }

void RegisterMessageTable(const char* language, const char* encodingName, const GMessageRecord* records,
                          std::int32_t count) {
  Tables()
      .GetOrCreate(GString(language))
      .AddRecords(GEncodingFromName(GBuffer::FromLiteral(encodingName)),
                  std::span(records, static_cast<std::size_t>(count)));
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
  if (TheMessageTables()) TheMessageTables()->tried.Clear();
}

const GString& LookupMessage(std::uint32_t number) { return TextOf(FindEntry(number)); }

bool LookupMessageInto(std::uint32_t number, GString& out) { return CopyText(FindEntry(number), out); }

GMessageTable* GetMessageTableForLanguage(const GString& language) {
  MessageTables& state = Tables();
  if (GMessageTable* table = state.Find(language)) return table;
  if (!loader || !state.tried.AddUnique(language)) return nullptr;
  loader(language);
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
  MessageTables& state = Tables();
  state.currentLanguage = table ? language : GString("enUS");
  state.current = table ? table : state.english;
  return table != nullptr;
}

bool ExchangeCurrentLanguage(GString& previous, const GString& language) {
  const GString wanted = language;  // may be the same object
  GetCurrentLanguage(previous);
  return SetCurrentLanguage(wanted);
}
