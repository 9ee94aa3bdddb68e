#include "VeltracePDFCoreLayer/manager/GvwRecordText.h"

#include <set>

#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "VeltracePDFCoreLayer/format/Store.h"

namespace {

constexpr std::string_view kDescription = "<rdf:Description", kDescriptionEnd = "</rdf:Description>";
constexpr std::string_view kSchemas = "<pdfaExtension:schemas", kSchemasEnd = "</pdfaExtension:schemas>";
constexpr std::string_view kBag = "<rdf:Bag>", kBagEnd = "</rdf:Bag>";

std::string ReadPacket(const GADoc& doc) {
  GBuffer packet;
  return GOXMPMetadata::ReadMetadataStream(doc, packet) ? TXMPMeta::ToSingleBytes(packet.View()) : std::string();
}

// Whether the text says just what the metadata are to be; then it is the document's.
bool StoreText(const GADoc& doc, const std::string& packet, GOXMPMetadata& metadata) {
  const GBuffer bytes = GBuffer::FromStdString(packet);
  const GOXMPMetadata stored(bytes);
  if (!stored.IsWellFormed() || !metadata.HasSameContent(stored)) return false;
  GOXMPMetadata::WriteMetadataStream(doc, bytes);
  metadata.LoadFromDocument(doc);
  return true;
}

std::set<std::string> GetUndescribedSchemas(const GOXMPMetadata& metadata) {
  std::set<std::string> schemas{VT2::kCertificationSchema, VT2::kPreflightSchema};
  if (!metadata.DoesPropertyExist(GOXMPSchema::kPDFA, "part")) return {};
  GOPDFASchemaSet described;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(described, metadata, errors);
  std::erase_if(schemas, [&](const std::string& uri) { return GOPDFAFindSchemaByURI(described, uri) != nullptr; });
  return schemas;
}

// There can be only one list of descriptions: what the record brings along joins those that are there.
void JoinSchemas(std::string& record, std::string& packet) {
  const std::size_t start = record.find(kSchemas), end = record.find(kSchemasEnd);
  const std::size_t target = packet.rfind(kBagEnd, packet.find(kSchemasEnd));
  if (start == std::string::npos || packet.find(kSchemas) == std::string::npos || target == std::string::npos) return;
  const std::size_t first = record.find(kBag, start) + kBag.size(), last = record.rfind(kBagEnd, end);
  packet.insert(target, record.substr(first, last - first));
  record.erase(start, end + kSchemasEnd.size() - start);
}

// An empty text when the toolkit wrote it in another form.
std::string GetDescriptions(TXMPMeta& meta) {
  std::string packet;
  meta.SerializeToBuffer(packet);
  const std::size_t start = packet.find(kDescription), end = packet.rfind(kDescriptionEnd);
  if (start == std::string::npos || end == std::string::npos) return {};
  return packet.substr(start, end + kDescriptionEnd.size() - start) + "\n";
}

bool AddToText(const GADoc& doc, GOXMPMetadata& record, GOXMPMetadata& metadata) {
  std::string packet = ReadPacket(doc), text = GetDescriptions(*record.GetMeta());
  if (packet.empty()) record.GetMeta()->SerializeToBuffer(packet), text.clear();
  JoinSchemas(text, packet);
  const std::size_t end = packet.rfind("</rdf:RDF>");
  if (end == std::string::npos) return false;
  packet.insert(end, text);
  return StoreText(doc, packet, metadata);
}

}  // namespace

void GvwRecordText::Add(const GADoc& doc, const TXMPMeta& record, GOXMPMetadata& metadata) {
  GOXMPMetadata own;
  VT2::Store::CopyCertificationProperties(record, *own.GetMeta());
  VT2::Store::CopyCertificationProperties(record, *metadata.GetMeta());
  if (!GOXMPPropertyIterator(own).Next()) return Remove(doc, metadata);
  if (const std::set<std::string> schemas = GetUndescribedSchemas(metadata); !schemas.empty()) {
    const GOPDFASchemaLibrary library;
    library.Complete(own, schemas);
    library.Complete(metadata, schemas);
  }
  if (!AddToText(doc, own, metadata)) metadata.SaveToDocument(doc);
}

void GvwRecordText::Remove(const GADoc& doc, GOXMPMetadata& metadata) {
  std::string packet = ReadPacket(doc);
  const std::size_t own = packet.find("=\"" + std::string(VT2::kCertificationSchema));  // its namespace
  const std::size_t start = packet.rfind(kDescription, own), end = packet.find(kDescriptionEnd, own);
  VT2::Store::CopyCertificationProperties(TXMPMeta(), *metadata.GetMeta());
  if (own != std::string::npos && start != std::string::npos && end != std::string::npos) {
    const std::size_t behind = end + kDescriptionEnd.size();
    const std::string part = packet.substr(start, behind - start);
    packet.erase(start, part.size() + (packet.compare(behind, 1, "\n") == 0));
    // Descriptions that came with it go with it.
    if (part.find(kSchemas) != std::string::npos && packet.find(kSchemas) == std::string::npos) {
      metadata.DeleteProperty(GOPDFANamespaceOf("pdfaExtension"), "pdfaExtension:schemas");
    }
  }
  if (!GOXMPPropertyIterator(metadata).Next()) {
    doc.GetRoot().Remove("Metadata"_name);
    metadata.LoadFromDocument(doc);
  } else if (!StoreText(doc, packet, metadata)) {
    metadata.SaveToDocument(doc);
  }
}
