#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

struct GMessageEntry {
  std::uint32_t number = 0;
  GString text;
  const GEncoding* sourceEncoding = nullptr;
};

// One built-in text; the number -1 means the one before plus one.
struct GMessageRecord {
  std::int32_t number;
  const char* text;
};

// The texts of one language by message number, placeholders included. A text stays where it is until it is replaced.
class GMessageTable {
 public:
  GMessageTable() = default;
  GMessageTable(const GMessageTable&) = delete;
  GMessageTable& operator=(const GMessageTable&) = delete;

  const GMessageEntry* Find(std::uint32_t number);
  void AddIfAbsent(std::uint32_t number, const GString& text, const GEncoding* encoding);
  void Set(std::uint32_t number, const GString& text, const GEncoding* encoding);
  // In the order in which the numbers came.
  const std::deque<GMessageEntry>& GetEntries();
  // Adds texts that are not there yet. The records, which must live as long as the table, are read when somebody asks
  // for a text.
  void AddRecords(const GEncoding* encoding, std::span<const GMessageRecord> records);

 private:
  struct Records {
    const GEncoding* encoding;
    std::span<const GMessageRecord> records;
  };
  void ReadRecords();

  std::deque<GMessageEntry> entries_;
  GDict<std::uint32_t, GMessageEntry*> index_;
  std::vector<Records> waiting_;
};

// The process-wide tables by language code ("enUS", "frFR"; "Neutral" for texts that no language translates). They
// exist from the first use on, with the texts of this layer.
void TerminateMessageTables();
// Adds a module's texts by AddRecords.
void RegisterMessageTable(const char* language, const char* encodingName, const GMessageRecord* records,
                          std::int32_t count);
// This layer's own English texts.
std::span<const GMessageRecord> GetBaseTexts();
const GEncoding* GEncodingFromName(const GBuffer& name);
GMessageTable& GetOrCreateMessageTable(const GString& language);
// Codes of all languages that have a table, English first.
const GTable<GString>& GetRegisteredLanguages();
const GDict<GString, std::unique_ptr<GMessageTable>>& GetMessageTables();

// What reads a language's files when somebody asks for a language without a table.
using GLanguageLoader = std::int32_t (*)(const GString& language);
void SetLanguageLoader(GLanguageLoader loader);

// Searches "Neutral", the current language, English; empty when there is none.
const GString& LookupMessage(std::uint32_t number);
bool LookupMessageInto(std::uint32_t number, GString& out);
// Searches that one language only and reads its files on first demand.
GMessageTable* GetMessageTableForLanguage(const GString& language);
const GString& LookupMessageForLanguage(const GString& language, std::uint32_t number);
bool LookupMessageForLanguageInto(const GString& language, std::uint32_t number, GString& out);

void GetCurrentLanguage(GString& out);
// False, and English, when there is no such language.
bool SetCurrentLanguage(const GString& language);
bool ExchangeCurrentLanguage(GString& previous, const GString& language);
