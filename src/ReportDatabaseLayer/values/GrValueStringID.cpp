/*
 * Keeps a numbered message readable where the number or the language is unknown. Setting a number
 * captures the English wording and that of the current language; both are stored with the number.
 * When the text is asked for, the message tables of the running program are preferred to the
 * captured wordings.
 */
#include "ReportDatabaseLayer/values/GrValueStringID.h"

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GBuffer GrCurrentLanguageCode() {
  GString language;
  GetCurrentLanguage(language);
  return language.ToBuffer(GEncoding::GetDefault());
}

const GBuffer& GrEnglishLanguageCode() {
  static const GBuffer code = GBuffer::FromLiteral("enUS");
  return code;
}

bool GrLookupMessage(const GBuffer& language, std::int32_t number, GString& text) {
  GMessageTable* table = GetMessageTableForLanguage(GString(language, GEncoding::GetDefault()));
  const GMessageEntry* entry = table ? table->Find(static_cast<std::uint32_t>(number)) : nullptr;
  if (entry) text = entry->text;
  return entry != nullptr;
}

// Starting from a blank value keeps the wordings of an earlier number from surviving when the new
// one isn't found.
void GrValueStringID::SetMessageNumber(std::int32_t number) {
  *this = GrValueStringID();
  number_ = number;
  GrLookupMessage(GrEnglishLanguageCode(), number, englishText_);
  if (GBuffer language = GrCurrentLanguageCode(); language != GrEnglishLanguageCode()) {
    language_ = std::move(language);
    localText_ = LookupMessage(static_cast<std::uint32_t>(number));
  }
}

// A value made under "deDE" and read under "frFR", with no French entry, skips its German text and
// falls to the English table, then to the English it carries.
GString GrValueStringID::GetText() const {
  const GBuffer language = GrCurrentLanguageCode();
  GString text;
  if (GrLookupMessage(language, number_, text)) return text;
  if (language == language_) return localText_;
  return GrLookupMessage(GrEnglishLanguageCode(), number_, text) ? text : englishText_;
}

void GrValueStringID::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  // Filled on the side and moved over at the end, so an exception on the way leaves this value as
  // it was.
  GrValueStringID read;
  read.number_ = dict.GetNumber("StringID"_name).GetInteger();
  read.englishText_ = dict.GetString("enUS"_name).GetText();
  const GBuffer language = GrCurrentLanguageCode();
  // A wording in some other language is not taken over, so it is gone if the value is written
  // again.
  if (language != GrEnglishLanguageCode() && GADictGetText(dict, GInternedName(language), read.localText_)) {
    read.language_ = language;
  }
  *this = std::move(read);
}

GAObject GrValueStringID::WriteTo(const GADoc& doc) const {
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(kType));
  dict.Put("StringID"_name, GANumber(doc, number_));
  dict.Put("enUS"_name, GAString(doc, englishText_));
  // The language code itself is the key, which is how ReadFrom finds the text.
  if (!language_.IsEmpty()) dict.Put(GInternedName(language_), GAString(doc, localText_));
  return dict;
}

void GrValueStringID::Accept(GrValueVisitor& visitor) const { visitor.VisitStringID(*this); }

// Sorts by what is shown, so the order can change with the current language, whereas equal content
// is judged by number.
bool GrValueStringID::IsLess(const GrValue& other) const {
  const auto* message = other.As<GrValueStringID>();
  return message && GetText() < message->GetText();
}
