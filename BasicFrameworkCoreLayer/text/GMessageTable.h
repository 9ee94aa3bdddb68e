#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

struct GMessageEntry {
  GString text;
  const GEncoding* sourceEncoding = nullptr;
};

// The texts of one language by message number, placeholders included.
class GMessageTable {
 public:
  const GMessageEntry* Find(std::uint32_t number) const { return entries_.Find(number); }
  void AddIfAbsent(std::uint32_t number, const GString& text, const GEncoding* encoding);
  void Set(std::uint32_t number, const GString& text, const GEncoding* encoding);
  std::int32_t GetCount() const { return entries_.GetCount(); }
  const GDict<std::uint32_t, GMessageEntry>& GetEntries() const { return entries_; }

 private:
  GDict<std::uint32_t, GMessageEntry> entries_;
};

// One built-in text; the number -1 means the one before plus one.
struct GMessageRecord {
  std::int32_t number;
  const char* text;
};

// The process-wide tables by language code ("enUS", "frFR"; "Neutral" for texts that no language translates). They
// exist from the first use on.
void InitMessageTables();
void TerminateMessageTables();
// Adds texts; one that is there already stays.
void RegisterMessageTable(const char* language, const char* encodingName, const GMessageRecord* records,
                          std::int32_t count, bool hexadecimal = false);
const GEncoding* GEncodingFromName(const GBuffer& name);
GMessageTable& GetOrCreateMessageTable(const GString& language);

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
