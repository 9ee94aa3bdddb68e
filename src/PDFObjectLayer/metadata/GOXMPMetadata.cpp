/*
 * Keeps the XMP metadata of a document as a tree of the toolkit and carries them between that tree
 * and the document's stream. Loading parses the packet and remembers its prefixes; saving
 * serializes the tree and puts these prefixes back, or for mere changes of dates patches the
 * stored text. Two flags steer this: metadata that could not be parsed are not written back, and
 * replaced metadata do not count as equal to the stored ones. The getters turn errors of the
 * toolkit into a status, while most setters let them pass to the caller.
 */
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/GOXMPPacketEdit.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"

namespace {

// Runs a read and makes a status of its outcome. Only a bad path is told apart; other toolkit
// errors, such as a text that is no date, count as absent. Exceptions of other types pass through.
template <class Read>
GOXMPMetadata::Status StatusOf(const Read& read) {
  try {
    return read() ? GOXMPMetadata::kFound : GOXMPMetadata::kAbsent;
  } catch (const XMP_Error& error) {
    return error.GetID() == XMP_Error::kBadXPath ? GOXMPMetadata::kBadPath : GOXMPMetadata::kAbsent;
  }
}

bool HasStandardPrefix(const GBuffer& uri, const GBuffer& prefix) {
  // For a prefix outside the table GOPDFANamespaceOf gives an empty text, so the last comparison
  // then fails for any real namespace.
  return uri == GOXMPSchema::kPDFX || uri == GOXMPSchema::kPDFVT || prefix == "rdf" || prefix == "x" ||
         uri.View() == GOPDFANamespaceOf(prefix.View());
}

// The toolkit has one prefix for a namespace in the whole process: that of the first packet with it, or a made-up one
// when that was taken. What is written must not depend on the documents that were open before.
std::string WithPrefixes(const std::string& packet, const GOXMPMetadata::Namespaces& wanted) {
  GOXMPMetadata::Namespaces written;
  GOXMPMetadata::CollectNamespaces(GBuffer(packet), written);
  // "renamed" leads from a written prefix to the wanted one, and "wishes" is its inverse. They
  // have to be changed together. The views point into "wanted" and "written", which outlive them.
  std::map<std::string_view, std::string_view> byURI, renamed, wishes;
  for (const auto& [uri, prefix] : wanted) {
    if (!prefix.IsEmpty()) byURI.emplace(uri.View(), prefix.View());
  }
  for (const auto& [uri, prefix] : written) {
    const auto own = byURI.find(uri.View());
    if (own == byURI.end() || HasStandardPrefix(uri, prefix) || renamed.contains(prefix.View())) continue;
    // When two namespaces want the same prefix, the first gets it and the other keeps what the
    // toolkit wrote.
    if (wishes.emplace(own->second, prefix.View()).second) renamed.emplace(prefix.View(), own->second);
  }
  // Suppose "a" wants to become "b" and "c" wants to become "a". If "b" stays, "a" has to stay as
  // well, and then "c" too, so each refusal is put on the list in its turn. Two prefixes that
  // merely swap are both renamed, since neither is on the list.
  std::vector<std::string_view> staying;
  for (const auto& [uri, prefix] : written) {
    if (!renamed.contains(prefix.View())) staying.push_back(prefix.View());
  }
  // Who keeps a prefix keeps it from the one who wants it, who then keeps his.
  while (!staying.empty()) {
    const auto wish = wishes.find(staying.back());
    staying.pop_back();
    if (wish == wishes.end()) continue;
    staying.push_back(wish->second);
    renamed.erase(wish->second);
    wishes.erase(wish);
  }
  // Prefixes that already are as wanted were kept until now because they, too, occupy a name.
  std::erase_if(renamed, [](const auto& change) { return change.first == change.second; });
  if (renamed.empty()) return packet;

  // The toolkit writes properties as elements, and no angle bracket in values.
  std::string result;
  // Everything before this position of the packet is already in the result. Since the old text is
  // read and a new one written, a swap of two prefixes cannot rename anything twice.
  std::size_t copied = 0;
  const auto rename = [&](std::size_t at, std::size_t end) {
    const auto found = renamed.find(std::string_view(packet).substr(at, end - at));
    if (found == renamed.end()) return;
    result.append(packet, copied, at - copied).append(found->second);
    copied = end;
  };
  constexpr std::string_view kDeclaration = " xmlns:";
  for (std::size_t open = 0; (open = packet.find('<', open)) != packet.npos; ++open) {
    const std::string_view tag = std::string_view(packet).substr(open, packet.find('>', open) - open);
    if (const std::size_t colon = tag.find(':'); colon != tag.npos)
      rename(open + (tag[1] == '/' ? 2 : 1), open + colon);
    // Declarations are renamed along with the elements, or the elements would use a prefix that is
    // not declared.
    for (std::size_t at = 0; (at = tag.find(kDeclaration, at)) != tag.npos;) {
      at += kDeclaration.size();
      if (const std::size_t end = tag.find("=\"", at); end != tag.npos) rename(open + at, open + end);
    }
  }
  // Adds what follows the last renamed prefix.
  return result.append(packet, copied);
}

// A set makes the comparison independent of the order in which nodes are visited. Options are part
// of it, so an array that changes its form counts as a difference even with equal items.
auto NodesOf(const TXMPMeta& meta) {
  std::set<std::tuple<std::string, std::string, std::uint32_t>> nodes;
  GOXMPNodeInfo node;
  for (TXMPIterator i(meta, "", TXMPIterator::kAllNodes); i.Next(node);) {
    if (!node.path.empty()) nodes.emplace(node.path, node.value, node.options);
  }
  return nodes;
}

}  // namespace

void GOXMPMetadata::Initialize() {
  TXMPMeta::Initialize();
  GOObjectFactory::GetCreators().xmpMetadata = [](const GADoc& doc, bool orEmpty) -> std::unique_ptr<GODocumentObject> {
    // Without "orEmpty" a document that has no metadata stream gets no object at all.
    if (!orEmpty && !doc.GetRoot().Get("Metadata"_name).Is(kGAStream)) return nullptr;
    auto metadata = std::make_unique<GOXMPMetadata>();
    metadata->LoadFromDocument(doc);
    return metadata;
  };
}

bool GOXMPMetadata::GetNamespacePrefix(const std::string& uri, GBuffer& prefix) {
  std::string text;
  const Status status = StatusOf([&] { return TXMPMeta::GetNamespacePrefix(uri, text); });
  prefix = GBuffer::FromStdString(text);
  return status == kFound;
}

bool GOXMPMetadata::GetNamespaceURI(const std::string& prefix, GBuffer& uri) {
  std::string text;
  const bool found = TXMPMeta::GetNamespaceURI(prefix, text);
  uri = GBuffer::FromStdString(text);
  return found;
}

std::unique_ptr<TXMPMeta> GOXMPMetadata::ParsePacket(const GBuffer& packet) {
  auto meta = std::make_unique<TXMPMeta>();
  try {
    meta->ParseFromBuffer(packet.View());
  } catch (const XMP_Error&) {
    return nullptr;
  }
  return meta;
}

GOXMPMetadata::GOXMPMetadata() : meta_(std::make_unique<TXMPMeta>()) {}

void GOXMPMetadata::SetPacket(const GBuffer& packet) {
  std::unique_ptr<TXMPMeta> meta = ParsePacket(packet);
  GBuffer reencoded;
  // A second attempt is made only after the packet itself failed to parse. If that fails too, the
  // tree is empty and marked as not well formed.
  const bool isReencoded = !meta && ReencodePacket(packet, reencoded);
  if (isReencoded) meta = ParsePacket(reencoded);
  isWellFormed_ = meta != nullptr;
  meta_ = meta ? std::move(meta) : std::make_unique<TXMPMeta>();
  prefixes_.Clear();
  // The prefixes are taken from the text that was really parsed.
  CollectNamespaces(isReencoded ? reencoded : packet, prefixes_);
  isReplaced_ = true;
  Notify(kReplaced);
}

void GOXMPMetadata::ReparseWithNamespaces(const Namespaces& namespaces) {
  GBuffer packet;
  Serialize(packet);
  // The tree is serialized before the namespaces are registered and parsed again after it, so that
  // the new tree is built with them known. If parsing fails, the old tree stays and no notice of
  // replacement is sent.
  for (const auto& [uri, prefix] : namespaces) RegisterNamespace(uri.ToStdString(), prefix.ToStdString());
  std::unique_ptr<TXMPMeta> meta = ParsePacket(packet);
  if (!meta) return;
  meta_ = std::move(meta);
  prefixes_ = namespaces;
  CollectNamespaces(packet, prefixes_);
  isReplaced_ = true;
  Notify(kReplaced);
}

void GOXMPMetadata::Serialize(GBuffer& packet) {
  // Comes before the tree is written, so that what a listener sets during the notice still gets
  // into the packet.
  Notify(kWillSerialize);
  std::string text;
  try {
    meta_->SerializeToBuffer(text);
  } catch (const XMP_Error&) {
    throw GOSimpleException(GOCode::kXMPSerialize);
  }
  // Some validators of PDF/A know only the descriptions of schemas that stand apart from what they describe.
  if (text.find("<pdfaExtension:schemas>") != text.npos)
    GOSeparatePacketProperty(text, GOPDFANamespaceOf("pdfaExtension"), "schemas");
  // Prefixes come last, because the search above relies on the one under which the toolkit wrote
  // the schemas.
  packet = GBuffer::FromStdString(WithPrefixes(text, prefixes_));
}

bool GOXMPMetadata::LoadFromDocument(const GADoc& doc) {
  GBuffer packet;
  bool found = false;
  const bool isRead = GTryReading([&] { found = ReadMetadataStream(doc, packet); });
  source_ = doc.GetRoot().Get("Metadata"_name);
  if (isRead && GTry([&] { SetPacket(packet); })) {
    // SetPacket marks the metadata as replaced, but here they are what the document holds.
    isReplaced_ = false;
    return found;
  }
  // The stream is damaged.
  SetPacket(GBuffer());
  // Has to follow SetPacket, which sets the flag anew. It keeps SaveToDocument from overwriting
  // the damaged stream with empty metadata.
  isWellFormed_ = false;
  return true;
}

void GOXMPMetadata::SaveToDocument(const GADoc& doc) {
  if (!isWellFormed_) return;
  GBuffer packet;
  Serialize(packet);
  Store(doc, packet);
}

// Patches the dates in the stored packet and leaves its other text as it is. False means that
// nothing was written, so the caller has to save in full if the changes are to be kept.
bool GOXMPMetadata::SaveDatesToDocument(const GADoc& doc) {
  GBuffer stored;
  if (!isWellFormed_ || !ReadMetadataStream(doc, stored)) return false;
  constexpr struct {
    const char *schema, *prefix, *name;
  } kDates[] = {{GOXMPSchema::kBasic, "xmp", "ModifyDate"},
                {GOXMPSchema::kBasic, "xmp", "MetadataDate"},
                {GOXMPSchema::kPDFVT, "pdfvtid", "GTS_PDFVTModDate"}};
  std::string text = TXMPMeta::ToSingleBytes(stored.View());
  for (const auto& [schema, prefix, name] : kDates) {
    if (std::string date; meta_->GetProperty(schema, name, &date)) GOSetPacketValue(text, schema, prefix, name, date);
  }
  const GBuffer stamped = GBuffer::FromStdString(text);
  // The patched packet is parsed and compared with the tree. If a title was changed besides
  // ModifyDate, the two differ and the patch is dropped.
  if (!HasSameContent(GOXMPMetadata(stamped))) return false;
  Store(doc, stamped);
  return true;
}

bool GOXMPMetadata::HasSameContent(const GOXMPMetadata& stored) const {
  return !isReplaced_ && NodesOf(*meta_) == NodesOf(*stored.meta_);
}

void GOXMPMetadata::Store(const GADoc& doc, const GBuffer& packet) {
  WriteMetadataStream(doc, packet);
  // Read again because writing may have put another object there.
  source_ = doc.GetRoot().Get("Metadata"_name);
  isReplaced_ = false;
  Notify(kSaved);
}

// Reading.

GOXMPMetadata::Status GOXMPMetadata::GetPropertyBytes(const std::string& schema, const std::string& name,
                                                      GBuffer& value) const {
  std::string text;
  const Status status = StatusOf([&] { return meta_->GetProperty(schema, name, &text); });
  value = GBuffer::FromStdString(text);
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetText(const std::string& schema, const std::string& name, GString& value) const {
  std::string text;
  const Status status = StatusOf([&] { return meta_->GetProperty(schema, name, &text); });
  value = GString::FromUTF8(text);
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetDateTime(const std::string& schema, const std::string& name, GDateTime& value,
                                                 bool& hasZone) const {
  XMP_DateTime date;
  const Status status = StatusOf([&] {
    std::string text;
    if (!meta_->GetProperty(schema, name, &text)) return false;
    // A text that is no date makes this throw, which StatusOf turns into a status.
    date = TXMPUtils::ConvertToDate(text);
    return true;
  });
  if (status != kFound) return status;
  hasZone = date.hasTimeZone;
  // XMP allows dates such as "2005", which leave month and day at 0; they become 1 January. A zone
  // sign of 0, as for UTC, becomes 1.
  value.SetWithZone(std::max(date.day, 1), std::max(date.month, 1), date.year, date.hour, date.minute, date.second,
                    date.tzSign < 0 ? -1 : 1, date.tzHour, date.tzMinute);
  return kFound;
}

GOXMPMetadata::Status GOXMPMetadata::GetDate(const std::string& schema, const std::string& name, GString& value) const {
  GDateTime date;
  bool hasZone = false;
  const Status status = GetDateTime(schema, name, date, hasZone);
  // The value is left untouched on failure, unlike in GetText, which always assigns it.
  if (status != kFound) return status;
  GBuffer text;
  date.ToPDFString(text);
  value = GString::FromUTF8(text.View());
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetFirstArrayItem(const std::string& schema, const std::string& name,
                                                       GString& value) const {
  std::string text;
  // Arrays in XMP count from 1.
  const Status status = StatusOf([&] { return meta_->GetArrayItem(schema, name, 1, &text); });
  value = GString::FromUTF8(text);
  return status;
}

GOXMPMetadata::Status GOXMPMetadata::GetItems(const std::string& schema, const std::string& name, bool ordered,
                                              GTable<GString>& items) const {
  items.Clear();
  std::uint32_t options = 0;
  const Status status = StatusOf([&] { return meta_->GetProperty(schema, name, nullptr, &options); });
  if (status != kFound) return status;
  // An array of the other kind is reported as a bad path, with no items.
  if (((options & TXMPMeta::kIsOrdered) != 0) != ordered) return kBadPath;
  return StatusOf([&] {
    // The count of items read so far gives the next index: 1 for the empty table. The loop ends at
    // the first index without an item, and an array with none counts as absent.
    for (std::string text; meta_->GetArrayItem(schema, name, items.GetCount() + 1, &text);) {
      items.Append(GString::FromUTF8(text));
    }
    return !items.IsEmpty();
  });
}

GOXMPMetadata::Status GOXMPMetadata::GetSeqItems(const std::string& schema, const std::string& name,
                                                 GTable<GString>& items) const {
  return GetItems(schema, name, true, items);
}

GOXMPMetadata::Status GOXMPMetadata::GetBagItems(const std::string& schema, const std::string& name,
                                                 GTable<GString>& items) const {
  return GetItems(schema, name, false, items);
}

bool GOXMPMetadata::DoesPropertyExist(const std::string& schema, const std::string& name) const {
  return StatusOf([&] { return meta_->DoesPropertyExist(schema, name); }) == kFound;
}

// Writing.

bool GOXMPMetadata::DeleteProperty(const std::string& schema, const std::string& name) {
  try {
    meta_->DeleteProperty(schema, name);
    return true;
  } catch (const XMP_Error&) {
    return false;
  }
}

void GOXMPMetadata::SetPropertyBytes(const std::string& schema, const std::string& name, const GBuffer& value) {
  // The option replaces what was there whatever its form, so an array gives way to the simple
  // value.
  meta_->SetProperty(schema, name, value.ToStdString(), TXMPMeta::kDeleteExisting);
}

void GOXMPMetadata::SetText(const std::string& schema, const std::string& name, const GString& value) {
  meta_->SetProperty(schema, name, value.ToUTF8(), TXMPMeta::kDeleteExisting);
}

void GOXMPMetadata::SetDate(const std::string& schema, const std::string& name, const GString& value) {
  // An empty value means now. Otherwise the date and zone are overwritten below, and members not
  // named there keep what the current time gave them.
  XMP_DateTime written = TXMPUtils::CurrentDateTime();
  if (!value.IsEmpty()) {
    GDateTime date;
    if (date.FromPDFString(GBuffer::FromStdString(value.ToUTF8())) == 0) throw GOSimpleException(GOCode::kBadInfoText);
    const GDateTime local = date.ToLocal();
    written.year = local.GetYear(), written.month = local.GetMonth(), written.day = local.GetDay();
    written.hour = local.GetHour(), written.minute = local.GetMinute(), written.second = local.GetSecond();
    written.tzSign = date.GetZoneSign(), written.tzHour = date.GetZoneHours(), written.tzMinute = date.GetZoneMinutes();
  }
  meta_->SetProperty_Date(schema, name, written, TXMPMeta::kDeleteExisting);
}

// Other languages keep their texts. But programs repeat the default in the language of the document, or write it there
// alone, and that would stay the old one.
void GOXMPMetadata::SetLangAltDefault(const std::string& schema, const std::string& name, const GString& value) {
  const std::string text = value.ToUTF8();
  std::uint32_t options = 0;
  // The options stay 0 when the property does not exist, and the count is then 0, as it is for a
  // property that is no language alternative.
  meta_->GetProperty(schema, name, nullptr, &options);
  const std::int32_t count = options & TXMPMeta::kIsAltText ? meta_->CountArrayItems(schema, name) : 0;
  std::vector<std::string> items(static_cast<std::size_t>(count));
  std::int32_t defaultIndex = 0;
  for (std::int32_t index = 1; index <= count; ++index) {
    std::string language;
    meta_->GetArrayItem(schema, name, index, &items[static_cast<std::size_t>(index - 1)]);
    meta_->GetQualifier(schema, TXMPUtils::ComposeArrayItemPath(name, index), GOXMPSchema::kXML, "lang", language);
    if (defaultIndex == 0 && language == "x-default") defaultIndex = index;
  }
  // The old default, or the first item if none is marked "x-default".
  const std::string before =
      items.empty() ? std::string() : items[static_cast<std::size_t>(std::max(defaultIndex, 1) - 1)];
  // What is in another language already is the title there, and the one beside it no old copy.
  const bool isTranslation = std::ranges::find(items, text) != items.end();
  // With "Old" as default and in English, "Alt" in German and "New" to be set, default and English
  // become "New" and German stays. Setting "Alt" instead changes the default alone, because that
  // text is already there as a translation.
  for (std::int32_t index = 1; index <= count; ++index) {
    const bool isCopy = !isTranslation && items[static_cast<std::size_t>(index - 1)] == before;
    if (index == defaultIndex || isCopy) meta_->SetArrayItem(schema, name, index, text);
  }
  if (defaultIndex > 0) return;
  if (count > 0) {
    // The new default goes in front, so in both branches it is item 1, which the qualifier below
    // relies on.
    meta_->SetArrayItem(schema, name, 1, text, TXMPMeta::kInsertBefore);
  } else {
    // Clears away a property of another form, or an empty array, before the list is begun afresh.
    meta_->DeleteProperty(schema, name);
    meta_->AppendArrayItem(schema, name, TXMPMeta::kIsAltText, text);
  }
  meta_->SetQualifier(schema, TXMPUtils::ComposeArrayItemPath(name, 1), GOXMPSchema::kXML, "lang", "x-default");
}

void GOXMPMetadata::SetItems(const std::string& schema, const std::string& name, std::uint32_t form,
                             const GTable<GString>& items) {
  // The old items go first, so an empty table leaves no property at all. Order and duplicates of
  // the new ones are kept.
  meta_->DeleteProperty(schema, name);
  for (const GString& item : items) meta_->AppendArrayItem(schema, name, form, item.ToUTF8());
}

void GOXMPMetadata::SetSeqItems(const std::string& schema, const std::string& name, const GTable<GString>& items) {
  SetItems(schema, name, TXMPMeta::kIsOrdered, items);
}

void GOXMPMetadata::SetBagItems(const std::string& schema, const std::string& name, const GTable<GString>& items) {
  // The plain array flag, without the one for order, makes a bag, which is what GetItems tests
  // for.
  SetItems(schema, name, TXMPMeta::kIsArray, items);
}
