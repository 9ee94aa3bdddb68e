/*
 * Keeps a document's XMP metadata as a parsed tree in meta_ and moves it between the document's
 * stream, packet text and typed values. Loading goes through SetPacket, which replaces the tree,
 * and saving through Serialize, with a Notify at each of these points. Getters report a status,
 * while setters let the toolkit's exceptions out. After a packet that could not be read,
 * isWellFormed_ is false and SaveToDocument writes nothing.
 */
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

#include <cstdio>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"

void GOXMPMetadata::Initialize() {
  // The toolkit has to be up before a namespace can be registered with it.
  TXMPMeta::Initialize();
  TXMPMeta::RegisterNamespace(GOXMPSchema::kPDFVT, "pdfvtid");
  GOObjectFactory::GetCreators().xmpMetadata = [](const GADoc& doc, bool orEmpty) -> std::unique_ptr<GODocumentObject> {
    auto metadata = std::make_unique<GOXMPMetadata>();
    // A damaged stream counts as loaded, so null is returned only for a document without a
    // metadata stream, and not even then with orEmpty.
    if (!metadata->LoadFromDocument(doc) && !orEmpty) return nullptr;
    return metadata;
  };
}

GOXMPMetadata::GOXMPMetadata() : meta_(std::make_unique<TXMPMeta>()) {}

// Tries the bytes as they are, then once more in another encoding if ReencodePacket can convert
// them. If both fail, an empty tree takes the place of the old one, so meta_ is not null
// afterwards.
void GOXMPMetadata::SetPacket(const GBuffer& packet) {
  std::unique_ptr<TXMPMeta> meta = TXMPMeta::Parse(packet.View());
  GBuffer reencoded;
  if (!meta && ReencodePacket(packet, reencoded)) meta = TXMPMeta::Parse(reencoded.View());
  // Read before the next line moves the pointer away.
  isWellFormed_ = meta != nullptr;
  meta_ = meta ? std::move(meta) : std::make_unique<TXMPMeta>();
  Notify(kReplaced);
}

// Writes the tree to text, registers the namespaces and parses the text again, so that the new
// tree is built with them known. If that parse fails, the old tree stays and no kReplaced is sent,
// but the registrations remain.
void GOXMPMetadata::ReparseWithNamespaces(const Namespaces& namespaces) {
  GBuffer packet;
  Serialize(packet);
  for (const auto& [uri, prefix] : namespaces) RegisterNamespace(uri.ToStdString(), prefix.ToStdString());
  if (std::unique_ptr<TXMPMeta> meta = TXMPMeta::Parse(packet.View())) {
    meta_ = std::move(meta);
    Notify(kReplaced);
  }
}

void GOXMPMetadata::Serialize(GBuffer& packet) {
  // Comes before the writing, so that changes made in response still get into the text.
  Notify(kWillSerialize);
  std::string text;
  meta_->Serialize(text);
  packet = GBuffer::FromStdString(text);
}

// Returns whether the document has a metadata stream, even a damaged one. Without a stream
// SetPacket gets an empty packet.
bool GOXMPMetadata::LoadFromDocument(const GADoc& doc) {
  source_ = doc.GetRoot().Get("Metadata"_name);
  GBuffer packet;
  try {
    const bool found = ReadMetadataStream(doc, packet);
    SetPacket(packet);
    return found;
  } catch (const GAbortException&) {
    // An abort goes on to the caller instead of passing for a damaged stream.
    throw;
  } catch (const GException&) {
    // The stream is damaged.
    SetPacket(GBuffer());
    // Set after SetPacket, which derives the flag from the empty packet. With false,
    // SaveToDocument leaves the damaged stream in the document.
    isWellFormed_ = false;
    return true;
  }
}

void GOXMPMetadata::SaveToDocument(const GADoc& doc) {
  if (!isWellFormed_) return;
  GBuffer packet;
  Serialize(packet);
  WriteMetadataStream(doc, packet);
  // WriteMetadataStream has put a new stream into the root, so source_ is fetched again.
  source_ = doc.GetRoot().Get("Metadata"_name);
  Notify(kSaved);
}

// Reading.

GOXMPMetadata::Status GOXMPMetadata::GetPropertyBytes(const std::string& schema, const std::string& name,
                                                      GBuffer& value) const {
  std::string text;
  const Status status = meta_->GetProperty(schema, name, &text);
  // When the property is not found the text is empty, and so is the value; what it held before is
  // lost.
  value = GBuffer::FromStdString(text);
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetText(const std::string& schema, const std::string& name, GString& value) const {
  std::string text;
  const Status status = meta_->GetProperty(schema, name, &text);
  value = GString::FromUTF8(text);
  return status;
}

// Parts missing from the end of the text keep their defaults: "2024-01" yields the first of
// January at 00:00:00. A text that is no date is reported as absent, like a missing property, and
// value is then left alone.
GOXMPMetadata::Status GOXMPMetadata::GetDateTime(const std::string& schema, const std::string& name, GDateTime& value,
                                                 bool& hasZone) const {
  std::string text;
  if (const Status status = meta_->GetProperty(schema, name, &text); status != TXMPMeta::kFound) return status;
  // 2024, 2024-01, 2024-01-02, 2024-01-02T03:04, 2024-01-02T03:04:05.678, the times with a zone or without.
  int year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0, zoneHours = 0, zoneMinutes = 0;
  const int fields = std::sscanf(text.c_str(), "%4d-%2d-%2dT%2d:%2d:%2d", &year, &month, &day, &hour, &minute, &second);
  // "%2d" also accepts a sign, as in "2024--1" with month -1, hence the lower bounds.
  if (fields < 1 || year < 0 || month < 1 || month > 12 || day < 1 || day > 31 || hour < 0 || hour > 23 || minute < 0 ||
      minute > 59 || second < 0 || second > 59) {
    return TXMPMeta::kAbsent;
  }
  const std::size_t time = text.find('T');
  // The search starts at the T, since the hyphens of the date would pass for a zone's sign.
  // "2024-01-02T03:04:05-05:30" gives sign -1, 5 hours and 30 minutes, and a fraction of a second
  // is skipped.
  const std::size_t zone = time == text.npos ? text.npos : text.find_first_of("+-Z", time);
  hasZone = zone != text.npos;
  if (hasZone && text[zone] != 'Z') std::sscanf(text.c_str() + zone + 1, "%2d:%2d", &zoneHours, &zoneMinutes);
  if (zoneHours < 0 || zoneHours > 23 || zoneMinutes < 0 || zoneMinutes > 59) return TXMPMeta::kAbsent;
  // A time without a zone is set with +00:00; hasZone alone tells it from UTC.
  value.SetWithZone(day, month, year, hour, minute, second, hasZone && text[zone] == '-' ? -1 : 1, zoneHours,
                    zoneMinutes);
  return TXMPMeta::kFound;
}

// Unlike GetText, this leaves value as it was when there is no date. Whether the text had a zone
// is not passed on.
GOXMPMetadata::Status GOXMPMetadata::GetDate(const std::string& schema, const std::string& name, GString& value) const {
  GDateTime date;
  bool hasZone = false;
  const Status status = GetDateTime(schema, name, date, hasZone);
  if (status != TXMPMeta::kFound) return status;
  GBuffer text;
  date.ToPDFString(text);
  value = GString::FromUTF8(text.View());
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetFirstArrayItem(const std::string& schema, const std::string& name,
                                                       GString& value) const {
  std::string text;
  const Status status = meta_->GetArrayItem(schema, name, 1, text);
  value = GString::FromUTF8(text);
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetItems(const std::string& schema, const std::string& name, bool ordered,
                                              GTable<GString>& items) const {
  // Cleared first, so no old items remain when a later step fails.
  items.Clear();
  std::uint32_t options = 0;
  if (const Status status = meta_->GetProperty(schema, name, nullptr, &options); status != TXMPMeta::kFound) {
    return status;
  }
  // A bag has 0x200 without the 0x400 of kIsOrdered, so asking for it as a sequence gives
  // kBadPath.
  if (((options & TXMPMeta::kIsOrdered) != 0) != ordered) return TXMPMeta::kBadPath;
  std::string text;
  Status status = TXMPMeta::kFound;
  for (std::int32_t i = 1; (status = meta_->GetArrayItem(schema, name, i, text)) == TXMPMeta::kFound; ++i) {
    items.Append(GString::FromUTF8(text));
  }
  // The loop ends with a failed read, counting from 1. After at least one item that is just the
  // end of the array; otherwise the status of item 1 is the answer.
  return items.IsEmpty() ? status : TXMPMeta::kFound;
}

GOXMPMetadata::Status GOXMPMetadata::GetSeqItems(const std::string& schema, const std::string& name,
                                                 GTable<GString>& items) const {
  return GetItems(schema, name, true, items);
}

GOXMPMetadata::Status GOXMPMetadata::GetBagItems(const std::string& schema, const std::string& name,
                                                 GTable<GString>& items) const {
  return GetItems(schema, name, false, items);
}

// Writing.

void GOXMPMetadata::SetPropertyBytes(const std::string& schema, const std::string& name, const GBuffer& value) {
  meta_->SetProperty(schema, name, value.ToStdString());
}

void GOXMPMetadata::SetText(const std::string& schema, const std::string& name, const GString& value) {
  meta_->SetProperty(schema, name, value.ToUTF8());
}

// An empty value stands for the present time. A text that does not parse throws before the
// property is touched.
void GOXMPMetadata::SetDate(const std::string& schema, const std::string& name, const GString& value) {
  GDateTime date;
  if (value.IsEmpty()) {
    date = GDateTime::Now();
  } else if (date.FromPDFString(GBuffer::FromStdString(value.ToUTF8())) == 0) {
    throw GOSimpleException(GOCode::kBadInfoText);
  }
  const GDateTime local = date.ToLocal();
  char text[64];
  int length = std::snprintf(text, sizeof(text), "%04d-%02d-%02dT%02d:%02d:%02d", local.GetYear(), local.GetMonth(),
                             local.GetDay(), local.GetHour(), local.GetMinute(), local.GetSecond());
  // The toolkit's own dates lose the zone of UTC.
  if (date.GetZoneHours() == 0 && date.GetZoneMinutes() == 0) {
    // The Z overwrites the terminating zero, so a new one has to follow.
    text[length++] = 'Z';
    text[length] = 0;
  } else {
    // For a year of four digits 19 characters are in place and the zone adds 6, so 25 of the 64
    // are used.
    std::snprintf(text + length, sizeof(text) - static_cast<std::size_t>(length), "%c%02d:%02d",
                  date.GetZoneSign() < 0 ? '-' : '+', date.GetZoneHours(), date.GetZoneMinutes());
  }
  meta_->SetProperty(schema, name, text);
}

// Sets the text for "x-default" and keeps the other languages. A property of another form is
// deleted first, because it has no languages to look through.
void GOXMPMetadata::SetLangAltDefault(const std::string& schema, const std::string& name, const GString& value) {
  const std::string text = value.ToUTF8();
  std::uint32_t options = 0;
  if (meta_->GetProperty(schema, name, nullptr, &options) == TXMPMeta::kFound && !(options & TXMPMeta::kIsAltText)) {
    meta_->DeleteProperty(schema, name);
  }
  std::string language;
  const auto languageOf = [&](std::int32_t index) { return name + "[" + std::to_string(index) + "]/?xml:lang"; };
  std::int32_t index = 1;
  // Stops at the first item without a language, or past the end. With "fr" and "de" but no
  // default, index ends at 3.
  while (meta_->GetProperty(schema, languageOf(index), &language) == TXMPMeta::kFound) {
    if (language == "x-default") {
      meta_->SetArrayItem(schema, name, index, text);
      return;
    }
    ++index;
  }
  if (index > 1) {
    // The default goes to the front and the other items move up by one, so its language is set on
    // item 1 below.
    meta_->SetArrayItem(schema, name, 1, text, TXMPMeta::kInsertBefore);
  } else {
    // Removes an array that is empty or whose first item has no language, so that the new text
    // becomes item 1.
    meta_->DeleteProperty(schema, name);
    meta_->AppendArrayItem(schema, name, TXMPMeta::kIsAltText, text);
  }
  meta_->SetProperty(schema, languageOf(1), "x-default");
}

void GOXMPMetadata::SetItems(const std::string& schema, const std::string& name, std::uint32_t form,
                             const GTable<GString>& items) {
  // The array is made anew by the first append, so an empty table just removes the property.
  meta_->DeleteProperty(schema, name);
  for (const GString& item : items) meta_->AppendArrayItem(schema, name, form, item.ToUTF8());
}

void GOXMPMetadata::SetSeqItems(const std::string& schema, const std::string& name, const GTable<GString>& items) {
  SetItems(schema, name, TXMPMeta::kIsOrdered, items);
}

void GOXMPMetadata::SetBagItems(const std::string& schema, const std::string& name, const GTable<GString>& items) {
  SetItems(schema, name, TXMPMeta::kIsArray, items);
}
