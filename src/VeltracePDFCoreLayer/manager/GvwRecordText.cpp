/*
 * Edits the same metadata in two forms side by side, the parsed one and the text of the packet.
 * Adding a record first removes the earlier one from both, then copies the new one into the parsed
 * form, adds schema descriptions where PDF/A calls for them, and puts the record's own
 * serialization into the text. In the end the text is parsed again and written only if its content
 * equals that of the parsed form; otherwise the parsed form is saved itself.
 */
#include "VeltracePDFCoreLayer/manager/GvwRecordText.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <vector>

#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectLayer/metadata/GOXMPPacketEdit.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"
#include "VeltracePDFCoreLayer/format/Store.h"

namespace {

constexpr const char* kOwnSchemas[] = {VT2::kCertificationSchema, VT2::kPreflightSchema};
constexpr char kDescriptions[] = "schemas";  // of the schemas that PDF/A doesn't know

std::string GetExtensionSchema() { return GOPDFANamespaceOf("pdfaExtension"); }

bool IsEmpty(const GOXMPMetadata& metadata) { return !GOXMPPropertyIterator(metadata).Next(); }

// An empty string when the metadata can't be read; AddToText then uses the serialized record as
// the whole packet.
std::string ReadPacket(const GADoc& doc) {
  GBuffer packet;
  return GOXMPMetadata::ReadMetadataStream(doc, packet) ? TXMPMeta::ToSingleBytes(packet.View()) : std::string();
}

// The text, where it says just what the metadata are to be.
void Save(const GADoc& doc, const std::string& packet, GOXMPMetadata& metadata) {
  const GBuffer bytes = GBuffer::FromStdString(packet);
  const GOXMPMetadata stored(bytes);
  if (!stored.IsWellFormed() || !metadata.HasSameContent(stored)) return metadata.SaveToDocument(doc);
  GOXMPMetadata::WriteMetadataStream(doc, bytes);
  metadata.LoadFromDocument(doc);
}

// Descriptions of schemas that nothing uses any more go with the record.
void RemoveDescriptions(GOXMPMetadata& metadata, std::string& packet) {
  const std::string schema = GetExtensionSchema();
  TXMPMeta& meta = *metadata.GetMeta();
  const std::int32_t count =
      metadata.DoesPropertyExist(schema, kDescriptions) ? meta.CountArrayItems(schema, kDescriptions) : 0;
  std::vector<std::int32_t> unused;
  // XMP arrays count from 1.
  for (std::int32_t i = 1; i <= count; ++i) {
    GBuffer uri;
    metadata.GetPropertyBytes(schema, TXMPUtils::ComposeArrayItemPath(kDescriptions, i) + "/pdfaSchema:namespaceURI",
                              uri);
    for (const char* own : kOwnSchemas) {
      // A description stays as long as a single property of its schema is left.
      if (uri == own && !GOXMPPropertyIterator(metadata, GOXMPPropertyIterator::kChildren, own).Next()) {
        unused.push_back(i);
      }
    }
  }
  if (unused.empty()) return;
  // With all descriptions unused the whole array goes, so that no empty one is left.
  if (static_cast<std::int32_t>(unused.size()) == count) {
    meta.DeleteProperty(schema, kDescriptions);
    return GORemovePacketProperties(
        packet, [&](std::string_view uri, std::string_view name) { return uri == schema && name == kDescriptions; });
  }
  GORemovePacketItems(packet, schema, kDescriptions, unused);
  // From the back, because a deletion renumbers the items behind it: with 2 and 4 unused, deleting
  // 2 first would turn 4 into 3.
  for (; !unused.empty(); unused.pop_back()) {
    meta.DeleteProperty(schema, TXMPUtils::ComposeArrayItemPath(kDescriptions, unused.back()));
  }
}

void RemoveRecord(GOXMPMetadata& metadata, std::string& packet) {
  // Copying from empty metadata clears the record's properties. The text then loses just those
  // that the parsed form no longer has, so what the copy leaves in place stays in both.
  VT2::Store::CopyCertificationProperties(TXMPMeta(), *metadata.GetMeta());
  GORemovePacketProperties(packet, [&](std::string_view uri, std::string_view name) {
    return std::find(std::begin(kOwnSchemas), std::end(kOwnSchemas), uri) != std::end(kOwnSchemas) &&
           !metadata.DoesPropertyExist(std::string(uri), std::string(name));
  });
  RemoveDescriptions(metadata, packet);
}

// The empty set for files that don't declare a PDF/A part: these need no descriptions.
std::set<std::string> GetUndescribedSchemas(const GOXMPMetadata& metadata) {
  std::set<std::string> schemas(std::begin(kOwnSchemas), std::end(kOwnSchemas));
  if (!metadata.DoesPropertyExist(GOXMPSchema::kPDFA, "part")) return {};
  GOPDFASchemaSet described;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(described, metadata, errors);
  std::erase_if(schemas, [&](const std::string& uri) { return GOPDFAFindSchemaByURI(described, uri) != nullptr; });
  return schemas;
}

std::string Serialize(GOXMPMetadata& metadata) {
  GBuffer packet;
  metadata.Serialize(packet);
  return packet.ToStdString();
}

// There can be only one list of descriptions: what the record brings along joins those that are there.
void JoinDescriptions(GOXMPMetadata& record, std::string& packet) {
  const std::string schema = GetExtensionSchema();
  const std::string items = GOGetPacketItems(Serialize(record), schema, kDescriptions);
  // Once the text has the items, they leave `record`, or AddToText would bring them in a second
  // time.
  if (GOAddPacketItems(packet, schema, kDescriptions, items)) record.DeleteProperty(schema, kDescriptions);
}

void AddToText(GOXMPMetadata& record, std::string& packet) {
  if (packet.empty()) {
    packet = Serialize(record);
    return;
  }
  JoinDescriptions(record, packet);
  const std::string text = Serialize(record);
  constexpr std::string_view kStart = "<rdf:Description rdf:about=", kEnd = "</rdf:Description>";
  for (std::size_t start = text.find(kStart); start != text.npos;) {
    // A block ends at the last closing tag before the next start, so that closing tags inside it
    // don't cut it short. For the last block `next` is npos, and the search covers the whole rest.
    const std::size_t next = text.find(kStart, start + 1), end = text.rfind(kEnd, next);
    if (end == text.npos || end < start) return;
    GOAddPacketDescription(packet, std::string_view(text).substr(start, end + kEnd.size() - start));
    start = next;
  }
}

}  // namespace

void GvwRecordText::Add(const GADoc& doc, const TXMPMeta& record, GOXMPMetadata& metadata) {
  GOXMPMetadata own;
  VT2::Store::CopyCertificationProperties(record, *own.GetMeta());
  // A record without properties amounts to a removal.
  if (IsEmpty(own)) return Remove(doc, metadata);
  std::string packet = ReadPacket(doc);
  RemoveRecord(metadata, packet);
  VT2::Store::CopyCertificationProperties(record, *metadata.GetMeta());
  if (const std::set<std::string> schemas = GetUndescribedSchemas(metadata); !schemas.empty()) {
    const GOPDFASchemaLibrary library;
    // Both need the same descriptions: `own` becomes the new text, and `metadata` is what Save
    // compares that text with.
    library.Complete(own, schemas);
    library.Complete(metadata, schemas);
  }
  AddToText(own, packet);
  Save(doc, packet, metadata);
}

void GvwRecordText::Remove(const GADoc& doc, GOXMPMetadata& metadata) {
  std::string packet = ReadPacket(doc);
  RemoveRecord(metadata, packet);
  // Without other properties the stream itself goes, and `metadata` is loaded again to match the
  // document.
  if (!IsEmpty(metadata)) return Save(doc, packet, metadata);
  doc.GetRoot().Remove("Metadata"_name);
  metadata.LoadFromDocument(doc);
}
