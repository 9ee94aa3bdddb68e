/*
 * Reads and writes document properties in the two places a PDF keeps them, the info dictionary and
 * the XMP metadata. Info entries are plain text, with the trapped state handled apart because it
 * is stored as a name, and GetTrapped weighs both sources against each other. XMP values are read
 * and written by their kind, and the split and join functions translate between a list of items
 * and one line of text. The XMP read from the file is kept as a snapshot until the catalogue names
 * another metadata object.
 */
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The comparison is exact, so "true" counts as unknown. Empty text does too, which gives callers a
// defined state when no entry was found.
GODocument::TrappedState TrappedStateOf(const GString& text) {
  const std::string value = text.ToUTF8();
  return value == "True"    ? GODocument::kTrapped
         : value == "False" ? GODocument::kNotTrapped
                            : GODocument::kTrappedUnknown;
}

bool IsList(GODocument::XMPValueKind kind) {
  return kind == GODocument::kXMPOrderedList || kind == GODocument::kXMPUnorderedList;
}

}  // namespace

bool GODocument::ReadInfoEntry(const GInternedName& key, GString& value) const {
  return doc_.HasInfo() && GADictGetText(doc_.GetInfo(), key, value);
}

GString GODocument::GetInfoEntry(const GInternedName& key) const {
  GString value;
  // The result is not looked at: a missing entry simply leaves the text empty.
  ReadInfoEntry(key, value);
  return value;
}

void GODocument::WriteInfoEntry(const GInternedName& key, const GString& value) {
  // An empty value is no reason to create an info dictionary. If there is one already, the empty
  // text is stored in it.
  if (!doc_.HasInfo() && value.IsEmpty()) return;
  // With an info dictionary present, the modification date is parsed and handed over as a date
  // through SetModDate instead of being stored as the given text.
  if (doc_.HasInfo() && key == "ModDate"_name) {
    GDateTime date = GDateTime::Now();
    date.FromPDFString(GBuffer::FromStdString(value.ToUTF8()));
    doc_.SetModDate(date);
  } else {
    doc_.GetOrCreateInfo().Put(key, GAString(doc_, value));
  }
}

bool GODocument::ReadInfoTrapped(GString& text) const {
  if (!doc_.HasInfo()) return false;
  const GAObject value = doc_.GetInfo().Get("Trapped"_name);
  // Both types are accepted for reading, though WriteInfoTrapped writes a name. For other types
  // the text stays untouched and the result is false.
  if (!value.Is(kGAName | kGAString)) return false;
  text = GString::FromUTF8(value.Is(kGAName) ? GAName::FromObject(value).GetName().View()
                                             : GAString::FromObject(value).GetBytes().View());
  return true;
}

void GODocument::WriteInfoTrapped(const GString& text) {
  if (!text.IsEmpty()) {
    // Empty text removes the entry and never creates an info dictionary for it.
    doc_.GetOrCreateInfo().Put("Trapped"_name, GAName(doc_, GBuffer::FromStdString(text.ToUTF8())));
  } else if (doc_.HasInfo()) {
    doc_.GetInfo().Remove("Trapped"_name);
  }
}

bool GODocument::GetInfoTrapped(TrappedState& state) const {
  GString text;
  const bool found = ReadInfoTrapped(text);
  state = TrappedStateOf(text);
  return found;
}

GODocument::TrappedState GODocument::GetInfoTrappedState() const {
  TrappedState state;
  GetInfoTrapped(state);
  return state;
}

std::int32_t GODocument::GetXMPTrapped(TrappedState& state) {
  GString text;
  const GOXMPMetadata* xmp = GetXMPSnapshot();
  // A document without an XMP stream reports the same status as one whose XMP lacks the entry.
  const std::int32_t status = xmp ? xmp->GetText(GOXMPSchema::kPDF, "Trapped", text) : GOXMPMetadata::kAbsent;
  state = TrappedStateOf(text);
  return status;
}

GODocument::TrappedState GODocument::GetXMPTrappedState() {
  TrappedState state;
  GetXMPTrapped(state);
  return state;
}

GODocument::TrappedState GODocument::GetTrapped() {
  TrappedState state;
  const std::int32_t status = GetXMPTrapped(state);
  TrappedState info;
  // An info entry that is missing or says nothing definite leaves the decision to XMP, whatever
  // the metadata state.
  if (!GetInfoTrapped(info) || info == kTrappedUnknown) return state;
  // From here on info has a definite value, and XMP overrides it only if it wins and is definite
  // as well. With info "True" and XMP "False" the result is kNotTrapped under kXMPWins and
  // kTrapped otherwise.
  const bool xmpHolds = GetMetadataState() == MetadataState::kXMPWins && status != GOXMPMetadata::kAbsent;
  return xmpHolds && state != kTrappedUnknown ? state : info;
}

GOXMPMetadata* GODocument::GetXMPSnapshot() {
  const GAObject metadata = doc_.GetRoot().Get("Metadata"_name);
  // The validity test tells the first call from later ones. A changed Metadata entry drops the old
  // snapshot, so the pointer must not be kept across such a change.
  if (metadataObject_.IsValid() && metadataObject_ == metadata) return xmpSnapshot_.get();
  xmpSnapshot_.reset();
  if (metadata.Is(kGAStream)) {
    xmpSnapshot_ = std::make_shared<GOXMPMetadata>();
    xmpSnapshot_->LoadFromDocument(doc_);
  }
  metadataObject_ = metadata;
  return xmpSnapshot_.get();
}

std::int32_t GODocument::ReadXMPValue(const GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                                      GString& text) {
  if (kind == kXMPDate) return xmp.GetDate(schema, name, text);
  if (kind == kXMPLocalizedText) return xmp.GetFirstArrayItem(schema, name, text);
  // The two read functions call each other but cannot loop: this one passes on only list kinds,
  // which the other reads directly, and the other passes back only single kinds.
  if (!IsList(kind)) return xmp.GetText(schema, name, text);
  GTable<GString> list;
  const std::int32_t status = ReadXMPValueList(xmp, schema, name, kind, list);
  // The text is set only when the list was found, so otherwise the caller's text is left as it
  // was.
  if (status == GOXMPMetadata::kFound) text = JoinInfoList(list);
  return status;
}

std::int32_t GODocument::ReadXMPValueList(const GOXMPMetadata& xmp, const char* schema, const char* name,
                                          XMPValueKind kind, GTable<GString>& list) {
  if (kind == kXMPOrderedList) return xmp.GetSeqItems(schema, name, list);
  if (kind == kXMPUnorderedList) return xmp.GetBagItems(schema, name, list);
  list.Clear();
  GString text;
  const std::int32_t status = ReadXMPValue(xmp, schema, name, kind, text);
  // Plain text is split at its separators, while a date or localized text becomes one single item,
  // commas included.
  if (status == GOXMPMetadata::kFound) list = kind == kXMPText ? SplitInfoList(text) : GTable<GString>{text};
  return status;
}

void GODocument::WriteXMPValue(GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                               const GString& text) {
  if (kind == kXMPDate) return xmp.SetDate(schema, name, text);
  if (kind == kXMPLocalizedText) return xmp.SetLangAltDefault(schema, name, text);
  if (!IsList(kind)) return xmp.SetText(schema, name, text);
  WriteXMPValueList(xmp, schema, name, kind, SplitInfoList(text));
}

void GODocument::WriteXMPValueList(GOXMPMetadata& xmp, const char* schema, const char* name, XMPValueKind kind,
                                   const GTable<GString>& list) {
  if (kind == kXMPOrderedList) return xmp.SetSeqItems(schema, name, list);
  if (kind == kXMPUnorderedList) return xmp.SetBagItems(schema, name, list);
  // Plain text takes all items joined. Other single kinds take only the first item, and an empty
  // list is joined to empty text so that list[0] is not read.
  WriteXMPValue(xmp, schema, name, kind, kind == kXMPText || list.IsEmpty() ? JoinInfoList(list) : list[0]);
}

// Splits at commas and semicolons outside quotes, so that a, "b, c"; d gives the items a, then b,
// c as one, then d.
GTable<GString> GODocument::SplitInfoList(const GString& text) {
  GTable<GString> list;
  const std::string bytes = text.ToUTF8();
  std::string item;
  const auto finish = [&] {
    GString entry = GString::FromUTF8(item);
    // Spaces are trimmed even if they stood inside quotes, and items left empty are dropped, so
    // "a,,b" gives two items.
    entry.TrimLeft();
    entry.TrimRight();
    if (!entry.IsEmpty()) list.Append(entry);
    item.clear();
  };
  bool quoted = false;
  // Going byte by byte is sound in UTF-8, because the bytes of a multibyte character are never
  // equal to a quote, comma or semicolon.
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    const char byte = bytes[i];
    if (byte == '"') {
      // A doubled quote stands for one quote character, inside quotes or outside, and does not
      // change the quoted state. The increment skips the second one.
      if (i + 1 < bytes.size() && bytes[i + 1] == '"') {
        item += bytes[++i];
      } else {
        quoted = !quoted;
      }
    } else if (!quoted && (byte == ',' || byte == ';')) {
      finish();
    } else {
      item += byte;
    }
  }
  // The last item has no separator after it. If a quote was left open, it holds all the rest of
  // the text.
  finish();
  return list;
}

GString GODocument::JoinInfoList(const GTable<GString>& list) {
  std::string text;
  for (std::int32_t i = 0; i < list.GetCount(); ++i) {
    if (i > 0) text += ',';
    const std::string item = list[i].ToUTF8();
    // Only items with a separator or a quote need quoting, so ordinary lists stay readable: a and
    // b, c become a,"b, c".
    if (item.find_first_of(",;\"") == item.npos) {
      text += item;
      continue;
    }
    text += '"';
    // Quotes inside the item are doubled, so say "x" is written as "say ""x""".
    for (const char byte : item) text.append(byte == '"' ? 2 : 1, byte);
    text += '"';
  }
  return GString::FromUTF8(text);
}
