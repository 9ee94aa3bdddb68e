/*
 * Checks and mends the XMP metadata streams that a walk through the document's objects comes
 * across. The checks only add to a count, while the changing visitors act on the dictionary or
 * array that holds a stream, since a new packet means a new stream object to store there. The
 * check of PDF/A schemas and its changing counterpart share the two counting functions at the top,
 * so they agree on which prefixes and old names are at fault.
 */
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"

#include <algorithm>
#include <iterator>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "PDFObjectLayer/metadata/GOXMPPacketEdit.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"

namespace {

// Whether the packet calls the namespace of that prefix by no other one.
bool HasExpectedPrefix(const GOXMPMetadata::Namespaces& declared, const char* prefix) {
  // A namespace that the packet doesn't declare passes, as there is no pair to object to.
  const std::string uri = GOPDFANamespaceOf(prefix);
  return std::none_of(declared.begin(), declared.end(),
                      [&](const auto& pair) { return pair.first.View() == uri && !(pair.second == prefix); });
}

// Those of the descriptions count once.
std::int32_t CountWrongPrefixes(const GBuffer& packet) {
  GOXMPMetadata::Namespaces declared;
  GOXMPMetadata::CollectNamespaces(packet, declared);
  const auto isExpected = [&](const char* prefix) { return HasExpectedPrefix(declared, prefix); };
  constexpr const char* kPrefixes[] = {"pdfaExtension", "pdfaSchema", "pdfaProperty", "pdfaType", "pdfaField"};
  // Gives 0 to 2: wrong prefixes for both pdfaSchema and pdfaField make one error together, and a
  // wrong one for pdfaid makes another.
  return (std::all_of(std::begin(kPrefixes), std::end(kPrefixes), isExpected) ? 0 : 1) + (isExpected("pdfaid") ? 0 : 1);
}

// Those that the toolkit reads as other properties, such as pdf:Author as dc:creator, and that no schema describes.
std::int32_t CountOldNames(const GOXMPMetadata& xmp, const GBuffer& packet) {
  if (!xmp.IsWellFormed()) return 0;
  std::set<std::pair<std::string, std::string>> read;
  for (GOXMPPropertyIterator property(xmp, GOXMPPropertyIterator::kTopLevel); property.Next();) {
    read.emplace(property.GetCurrent().schema, property.GetCurrent().path);
  }
  std::vector<GOXMPNodeInfo> renamed;
  const auto collectRenamed = [&](std::string_view schema, std::string_view name) {
    const std::string uri(schema);
    std::string prefix;
    if (!read.contains({uri, std::string(name)}) && TXMPMeta::GetNamespacePrefix(uri, prefix)) {
      renamed.push_back({uri, prefix.append(name), {}, TXMPMeta::kIsStruct});
    }
    return false;  // it stays
  };
  // A copy, which the call below may edit freely; the packet itself stays as it was.
  std::string text = TXMPMeta::ToSingleBytes(packet.View());
  GORemovePacketProperties(text, collectRenamed);
  if (renamed.empty()) return 0;
  GOPDFASchemaSet schemas;
  // Errors in the schemas themselves are dropped here, because the visitor that checks them reads
  // the schemas itself and counts them there.
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(schemas, xmp, errors);
  return static_cast<std::int32_t>(std::count_if(renamed.begin(), renamed.end(), [&](const GOXMPNodeInfo& property) {
    return !GOPDFAIsPropertyDescribed(schemas, property);
  }));
}

}  // namespace

void GAVCheckDeprecatedXMPAttr::VisitStream(const GAStream& stream) {
  if (!GOXMPMetadata::IsMetadataStream(stream)) return;
  GBuffer packet;
  GOXMPMetadata::ReadPacket(stream, packet);
  constexpr std::string_view kHeader = "<?xpacket ";
  const std::string_view text = packet.View();
  const std::size_t start = text.find(kHeader);
  // Only the first header matters, and only up to its own end, so an "encoding=" further on in the
  // packet is not taken for one of its attributes. A header with both attributes counts once.
  if (start == text.npos) return;
  const std::size_t end = text.find("?>", start);
  if (end == text.npos) return;
  const std::string_view attributes = text.substr(start, end - start);
  if (attributes.find("bytes=") != text.npos || attributes.find("encoding=") != text.npos) ++count_;
}

void GAVCheckMetadataFilter::VisitStream(const GAStream& stream) {
  if (GOXMPMetadata::IsMetadataStream(stream) && stream.GetDict().Contains("Filter"_name)) ++count_;
}

void GAVCheckMetadataWellFormed::VisitStream(const GAStream& stream) {
  if (!GOXMPMetadata::IsMetadataStream(stream)) return;
  GBuffer packet;
  // A packet that can't be read counts like one that is malformed, and the order spares the second
  // test for it.
  if (!GOXMPMetadata::ReadPacket(stream, packet) || !GOXMPMetadata::IsWellFormedPacket(packet)) ++count_;
}

void GAVRemoveNonWellFormedMetadata::VisitDict(const GADict& dict) {
  if (GOXMPMetadata::RepairMetadataStream(dict)) {
    // Repair comes first; removal is tried only where that did not succeed, and only if it was
    // asked for.
    ++repaired_;
  } else if (remove_ && GOXMPMetadata::RemoveMalformedMetadata(dict)) {
    ++removed_;
  }
}

void GAVCheckPDFAXMPSchemas::VisitStream(const GAStream& stream) {
  if (!GOXMPMetadata::IsMetadataStream(stream)) return;
  GBuffer packet;
  if (!GOXMPMetadata::ReadPacket(stream, packet)) ++count_;
  const GOXMPMetadata xmp(packet);
  GOPDFASchemaSet schemas;
  // Takes the counter by reference and adds to it, as does the check of the schemas after it.
  GOPDFAReadExtensionSchemas(schemas, xmp, count_);
  GOPDFACheckSchemaSet(schemas, count_, standard_);

  count_ += CountWrongPrefixes(packet) + CountOldNames(xmp, packet);

  for (GOXMPPropertyIterator leaf(xmp); leaf.Next();) {
    // Goes by leaves, so a structure that is not described can add one error for each of its
    // fields.
    if (!GOPDFAIsPropertyDescribed(schemas, leaf.GetCurrent(), standard_)) ++count_;
  }
}

bool GAVChangePDFAXMPSchemas::NeedsStandardNames(const GOXMPMetadata& xmp, const GBuffer& packet) {
  return xmp.IsWellFormed() && CountWrongPrefixes(packet) + CountOldNames(xmp, packet) > 0;
}

bool GAVChangePDFAXMPSchemas::ChangeStream(GAObject& object) {
  if (!GOXMPMetadata::IsMetadataStream(object)) return false;
  const GAStream stream = GAStream::FromObject(object);
  GBuffer packet;
  if (!GOXMPMetadata::ReadPacket(stream, packet)) return false;
  GOXMPMetadata xmp(packet);
  // Complete comes first because it may change `xmp`. When it returns false, wrong prefixes or old
  // names are still reason enough to write the packet anew from what was parsed.
  if (!library_.Complete(xmp) && !NeedsStandardNames(xmp, packet)) return false;
  xmp.Serialize(packet);
  // Only the caller's variable changes here. The caller has to store it in its container when this
  // returns true, or the new stream is lost.
  object = GOReplacePacket(stream, packet);
  ++count_;
  return true;
}

void GAVChangePDFAXMPSchemas::VisitArray(const GAArray& array) {
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    GAObject element = array.GetAt(i);
    // Replaces an element in place, so count and index stay right during the loop.
    if (ChangeStream(element)) array.SetAt(i, element);
  }
}

void GAVChangePDFAXMPSchemas::VisitDict(const GADict& dict) {
  const GAObject type = dict.Get("Type"_name);
  // Streams that the catalog holds directly are left alone, the document's own metadata among
  // them.
  if (type.Is(kGAName) && GAName::FromObject(type).Equals("Catalog"_name)) return;
  std::vector<std::pair<GInternedName, GAObject>> changed;
  GADictIterator entry(dict);
  GInternedName key;
  for (GAObject value; entry.Next(key, value);) {
    if (ChangeStream(value)) changed.emplace_back(key, value);
  }
  // Stored after the loop, so that the dictionary does not change while the iterator walks it.
  for (const auto& [name, stream] : changed) dict.Put(name, stream);
}
