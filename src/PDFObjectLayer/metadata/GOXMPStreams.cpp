/*
 * Takes XMP packets out of PDF streams, tells sound ones from broken ones, and repairs, removes or
 * replaces them. Reading goes through ReadData, which bounds size and complexity, and mostly
 * through TryPacket, which turns its exceptions into a state; ReadMetadataStream does without the
 * latter and lets them pass. A packet counts as well-formed when both the XMP toolkit and libxml2
 * accept it, and a repair is stored only after its result has passed the same test.
 */
#include <algorithm>
#include <libxml/parser.h>
#include <libxml/xmlreader.h>

#include <memory>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

constexpr int kXMLOptions = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING;

// Whatever the options say, libxml2 reports bytes of a wrong encoding to the handlers of the host, or prints them.
class SilentXML {
 public:
  // The fields below have saved the host's handlers before this body runs. With no structured
  // handler, libxml2 turns to the generic one, where null would bring back its own printing; hence
  // Ignore.
  SilentXML() {
    xmlSetGenericErrorFunc(nullptr, Ignore);
    xmlSetStructuredErrorFunc(nullptr, nullptr);
  }
  SilentXML(const SilentXML&) = delete;
  SilentXML& operator=(const SilentXML&) = delete;
  ~SilentXML() {
    xmlSetGenericErrorFunc(genericContext_, generic_);
    xmlSetStructuredErrorFunc(structuredContext_, structured_);
  }

 private:
  static void Ignore(void*, const char*, ...) {}

  xmlGenericErrorFunc generic_ = xmlGenericError;
  void* genericContext_ = xmlGenericErrorContext;
  xmlStructuredErrorFunc structured_ = xmlStructuredError;
  void* structuredContext_ = xmlStructuredErrorContext;
};

bool IsXML(const GBuffer& bytes) {
  const SilentXML silent;
  const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
      xmlReadMemory(bytes.CStr(), bytes.GetLength(), nullptr, nullptr, kXMLOptions), xmlFreeDoc);
  return tree != nullptr;
}

// False for what is too large or lies in another file; damaged data throw.
bool ReadData(const GAStream& stream, GBuffer& packet) {
  // The toolkit takes half a kilobyte for each tag and attribute.
  constexpr std::int64_t kMostBytes = 16 << 20, kMostNodes = 200000;
  // An estimate without parsing: an element with one attribute and a closing tag gives 3. At half
  // a kilobyte each, the 200000 allowed come to about 100 MB.
  const auto opensNode = [](char byte) { return byte == '<' || byte == '='; };
  // A stream with F is turned down before its data are asked for, and the count comes last, on
  // bytes already within the limit.
  if (!stream.GetDict().Contains("F"_name) && GAReadAtMost(*stream.GetInStream(true), kMostBytes, packet) &&
      std::ranges::count_if(packet.View(), opensNode) <= kMostNodes) {
    return true;
  }
  packet.Release();
  return false;
}

// RemoveMalformedMetadata depends on the difference between the last two: it takes out what is
// damaged and leaves what was refused.
enum class PacketState { kRead, kRefused, kDamaged };

PacketState TryPacket(const GAStream& stream, GBuffer& packet) {
  try {
    return ReadData(stream, packet) ? PacketState::kRead : PacketState::kRefused;
  } catch (const GSimpleException& failure) {
    // A failure to read says nothing about the packet. Taken for damage, it would make
    // RemoveMalformedMetadata drop the entry.
    if (failure.GetCode() == GErrorCode::kReadFailed) throw;
    packet.Release();
    return PacketState::kDamaged;
  }
}

// Refused where the dictionary has no metadata.
PacketState TryPacketOf(const GADict& dict, GBuffer& packet) {
  // A stream without the right Type and Subtype is refused too, so neither removal nor repair
  // touches it.
  const GAObject object = dict.Get("Metadata"_name);
  return GOXMPMetadata::IsMetadataStream(object) ? TryPacket(GAStream::FromObject(object), packet)
                                                 : PacketState::kRefused;
}

// Appends a pair of URI and prefix for each declaration that it meets, repeated ones too. Those
// found before an error stay in the table although the result is false.
bool CollectDeclarations(const GBuffer& packet, bool ofDescriptions, GOXMPMetadata::Namespaces& namespaces) {
  const SilentXML silent;
  const std::unique_ptr<xmlTextReader, decltype(&xmlFreeTextReader)> owner(
      xmlReaderForMemory(packet.CStr(), packet.GetLength(), nullptr, nullptr, kXMLOptions), xmlFreeTextReader);
  xmlTextReader* const reader = owner.get();
  if (!reader) return false;
  const auto text = [](const xmlChar* bytes) { return GBuffer(reinterpret_cast<const char*>(bytes)); };
  int result;
  while ((result = xmlTextReaderRead(reader)) == 1) {
    if (xmlTextReaderNodeType(reader) != XML_READER_TYPE_ELEMENT) continue;
    if (ofDescriptions && !(text(xmlTextReaderConstName(reader)) == "rdf:Description")) continue;
    while (xmlTextReaderMoveToNextAttribute(reader) == 1) {
      // For xmlns:dc="u" the reader gives the prefix xmlns and the local name dc, so the pair is
      // "u" and "dc". A plain xmlns="u" has no prefix, and its local name must not be taken for
      // one.
      const bool hasPrefix = xmlTextReaderConstPrefix(reader) != nullptr;
      if (xmlTextReaderIsNamespaceDecl(reader) != 1 || (ofDescriptions && !hasPrefix)) continue;
      namespaces.Append(
          {text(xmlTextReaderConstValue(reader)), hasPrefix ? text(xmlTextReaderConstLocalName(reader)) : GBuffer()});
    }
  }
  // The reader ends with 0 after the whole document and with a negative number at an error.
  return result == 0;
}

}  // namespace

bool GOXMPMetadata::ReadPacket(const GAStream& stream, GBuffer& packet) {
  return TryPacket(stream, packet) == PacketState::kRead;
}

// False means only that the catalog has no such stream; one that is refused or damaged throws.
// Type and Subtype are not checked here.
bool GOXMPMetadata::ReadMetadataStream(const GADoc& doc, GBuffer& packet) {
  packet.Clear();
  const GAObject object = doc.GetRoot().Get("Metadata"_name);
  if (!object.Is(kGAStream)) return false;
  if (!ReadData(GAStream::FromObject(object), packet)) throw GASimpleException(GACode::kMetadataUnreadable);
  return true;
}

// Starts from a new dictionary, so other entries of a former metadata stream are not carried over,
// unlike in GOReplacePacket.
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

// libxml2 gets UTF-16 and UTF-32 as UTF-8, without the declaration that names the former encoding.
bool GOXMPMetadata::IsWellFormedPacket(const GBuffer& packet) {
  return ParsePacket(packet) != nullptr && IsXML(GBuffer::FromStdString(TXMPMeta::ToSingleBytes(packet.View())));
}

bool GOXMPMetadata::HasWellFormedMetadata(const GADict& dict) {
  GBuffer packet;
  return TryPacketOf(dict, packet) == PacketState::kRead && IsWellFormedPacket(packet);
}

bool GOXMPMetadata::RemoveMalformedMetadata(const GADict& dict) {
  GBuffer packet;
  const PacketState state = TryPacketOf(dict, packet);
  if (state == PacketState::kRefused || (state == PacketState::kRead && IsWellFormedPacket(packet))) return false;
  dict.Remove("Metadata"_name);
  return true;
}

// If the toolkit can parse the packet and only libxml2 objects, writing it anew may do; otherwise
// the encoding is guessed. Whenever the result is false, the dictionary is unchanged.
bool GOXMPMetadata::RepairMetadataStream(const GADict& dict) {
  GBuffer packet, repaired;
  if (TryPacketOf(dict, packet) != PacketState::kRead || IsWellFormedPacket(packet)) return false;
  if (ParsePacket(packet)) {
    GOXMPMetadata(packet).Serialize(repaired);
  } else if (!ReencodePacket(packet, repaired)) {
    return false;
  }
  if (!IsWellFormedPacket(repaired)) return false;
  dict.Put("Metadata"_name, GOReplacePacket(dict.GetStream("Metadata"_name), repaired));
  return true;
}

// The new stream gets a copy of the dictionary, so that the two streams don't share one.
GAStream GOReplacePacket(const GAStream& stream, const GBuffer& packet) {
  const GADoc doc = stream.GetDoc();
  GAObject dict = stream.GetDict();
  GAShallowCloneStrategy strategy;
  dict.ReplaceWithCopy(strategy, doc);
  return GAStream(doc, GADict::FromObject(dict), packet, {});
}

// False leaves the packet's own bytes in out, whether it was XML already or no encoding was found.
// True promises UTF-8, not sound XML, so the caller has to check.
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
  return CollectDeclarations(packet, true, namespaces);
}

bool GOXMPMetadata::CollectNamespaces(const GBuffer& packet, Namespaces& namespaces) {
  return CollectDeclarations(packet, false, namespaces);
}
