/*
 * Reads and writes the packet in a "Metadata" stream, and tests, removes or repairs packets that
 * are malformed. A packet counts as well formed when both the XMP toolkit and libxml2 can parse
 * it. The functions that take a dictionary fetch the packet through GetPacket, and change the
 * dictionary only once IsWellFormedPacket has turned the packet down. ReencodePacket serves the
 * repair here as well as SetPacket, and CollectDescriptionNamespaces gathers the pairs that
 * ReparseWithNamespaces takes.
 */
#include <libxml/parser.h>
#include <libxml/xmlreader.h>

#include <memory>

#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// Nothing is fetched from the network and nothing printed; a failure shows in the null result.
constexpr int kXMLOptions = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;

bool IsXML(const GBuffer& bytes) {
  const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
      xmlReadMemory(bytes.CStr(), bytes.GetLength(), nullptr, nullptr, kXMLOptions), xmlFreeDoc);
  return tree != nullptr;
}

// Stricter than ReadMetadataStream: the stream also needs the right Type and Subtype. Exceptions
// from decoding reach the callers.
bool GetPacket(const GADict& dict, GBuffer& packet) {
  const GAObject object = dict.Get("Metadata"_name);
  if (!GOXMPMetadata::IsMetadataStream(object)) return false;
  GAStream::FromObject(object).GetDecodedData(packet);
  return true;
}

}  // namespace

bool GOXMPMetadata::ReadMetadataStream(const GADoc& doc, GBuffer& packet) {
  // Leaves an empty packet when there is no stream, as LoadFromDocument hands it on regardless.
  packet.Clear();
  const GAObject object = doc.GetRoot().Get("Metadata"_name);
  if (!object.Is(kGAStream)) return false;
  GAStream::FromObject(object).GetDecodedData(packet);
  return true;
}

// Starts from a new dictionary, so other entries of the old stream are not carried over;
// GOReplacePacket keeps them.
void GOXMPMetadata::WriteMetadataStream(const GADoc& doc, const GBuffer& packet) {
  const GADict dict(doc);
  dict.Put("Type"_name, GAName(doc, "Metadata"_name));
  dict.Put("Subtype"_name, GAName(doc, "XML"_name));
  doc.GetRoot().Put("Metadata"_name, GAStream(doc, dict, packet, {}));
}

bool GOXMPMetadata::IsMetadataStream(const GAObject& object) {
  if (!object.Is(kGAStream)) return false;
  const GADict dict = GAStream::FromObject(object).GetDict();
  const auto is = [&](const GInternedName& key, const GInternedName& name) {
    const GAObject value = dict.Get(key);
    return value.Is(kGAName) && GAName::FromObject(value).Equals(name);
  };
  return is("Type"_name, "Metadata"_name) && is("Subtype"_name, "XML"_name);
}

bool GOXMPMetadata::IsWellFormedPacket(const GBuffer& packet) {
  return TXMPMeta::Parse(packet.View()) != nullptr && IsXML(packet);
}

// False both for missing and for malformed metadata, so it does not tell whether there is
// something to repair.
bool GOXMPMetadata::HasWellFormedMetadata(const GADict& dict) {
  GBuffer packet;
  return GetPacket(dict, packet) && IsWellFormedPacket(packet);
}

// True only if an entry was removed; missing or well-formed metadata gives false.
bool GOXMPMetadata::RemoveMalformedMetadata(const GADict& dict) {
  GBuffer packet;
  if (!GetPacket(dict, packet) || IsWellFormedPacket(packet)) return false;
  dict.Remove("Metadata"_name);
  return true;
}

bool GOXMPMetadata::RepairMetadataStream(const GADict& dict) {
  GBuffer packet, repaired;
  if (!GetPacket(dict, packet) || IsWellFormedPacket(packet)) return false;
  // If the toolkit can read what libxml2 rejects, writing the tree out again may give proper XML.
  // Otherwise another encoding is tried.
  if (std::unique_ptr<TXMPMeta> meta = TXMPMeta::Parse(packet.View())) {
    std::string text;
    meta->Serialize(text);
    repaired = GBuffer::FromStdString(text);
  } else if (!ReencodePacket(packet, repaired)) {
    return false;
  }
  // The dictionary changes only if the result passes both parsers; otherwise the old stream stays.
  if (!IsWellFormedPacket(repaired)) return false;
  dict.Put("Metadata"_name, GOReplacePacket(dict.GetStream("Metadata"_name), repaired));
  return true;
}

GAStream GOReplacePacket(const GAStream& stream, const GBuffer& packet) {
  const GADoc doc = stream.GetDoc();
  GAObject dict = stream.GetDict();
  GAShallowCloneStrategy strategy;
  // Works on a copy, so the stream passed in keeps its own dictionary.
  dict.ReplaceWithCopy(strategy, doc);
  return GAStream(doc, GADict::FromObject(dict), packet, {});
}

// True only if out holds converted text; otherwise it holds the packet's own bytes. What is XML
// already is not converted, since its encoding is not the trouble. A lone byte E9, for example, is
// invalid UTF-8, but read as WinAnsi it becomes C3 A9.
bool GOXMPMetadata::ReencodePacket(const GBuffer& packet, GBuffer& out) {
  out = packet;
  if (IsXML(packet)) return false;
  const GTable<const GEncoding*> candidates = {GUTF8Encoding::GetInstance(), GEncoding::GetDefault(),
                                               GWinAnsiEncoding::GetInstance(), GMacRomanEncoding::GetInstance(),
                                               GPlatformEncoding::GetSystemEncoding()};
  GString text;
  if (!GString::FromBytesDetectEncoding(packet, text, candidates)) return false;
  out = GBuffer::FromStdString(text.ToUTF8());
  return true;
}

bool GOXMPMetadata::CollectDescriptionNamespaces(const GBuffer& packet, Namespaces& namespaces) {
  const std::unique_ptr<xmlTextReader, decltype(&xmlFreeTextReader)> reader(
      xmlReaderForMemory(packet.CStr(), packet.GetLength(), nullptr, nullptr, kXMLOptions), xmlFreeTextReader);
  if (!reader) return false;
  const auto text = [](const xmlChar* bytes) { return GBuffer(reinterpret_cast<const char*>(bytes)); };
  int result;
  while ((result = xmlTextReaderRead(reader.get())) == 1) {
    if (xmlTextReaderNodeType(reader.get()) != XML_READER_TYPE_ELEMENT ||
        !(text(xmlTextReaderConstName(reader.get())) == "rdf:Description")) {
      continue;
    }
    // Moving to an attribute makes the calls below describe it instead of the element.
    // xmlns:dc="uri" has the prefix xmlns and the local name dc, and gives the pair of uri and dc.
    for (int i = 0; xmlTextReaderMoveToAttributeNo(reader.get(), i) == 1; ++i) {
      if (text(xmlTextReaderConstPrefix(reader.get())) == "xmlns" && xmlTextReaderHasValue(reader.get()) == 1) {
        namespaces.Append(
            {text(xmlTextReaderConstValue(reader.get())), text(xmlTextReaderConstLocalName(reader.get()))});
      }
    }
  }
  // The reader gives 0 at the end and a negative number for broken XML. Pairs found before the
  // break stay in namespaces, and repeated ones are not merged.
  return result == 0;
}
