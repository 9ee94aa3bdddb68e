#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/metadata/TXMPMeta.h"

class GDateTime;
class GInStream;

namespace GOXMPSchema {
inline constexpr char kDublinCore[] = "http://purl.org/dc/elements/1.1/";
inline constexpr char kBasic[] = "http://ns.adobe.com/xap/1.0/";
inline constexpr char kPDF[] = "http://ns.adobe.com/pdf/1.3/";
inline constexpr char kPDFX[] = "http://www.npes.org/pdfx/ns/id/";
inline constexpr char kPDFXInfo[] = "http://ns.adobe.com/pdfx/1.3/";  // where older files have their PDF/X keys
inline constexpr char kMediaManagement[] = "http://ns.adobe.com/xap/1.0/mm/";
inline constexpr char kPDFA[] = "http://www.aiim.org/pdfa/ns/id/";
inline constexpr char kPDFUA[] = "http://www.aiim.org/pdfua/ns/id/";
inline constexpr char kPDFVT[] = "http://www.npes.org/pdfvt/ns/id/";
inline constexpr char kXML[] = "http://www.w3.org/XML/1998/namespace";
}  // namespace GOXMPSchema

// The XMP metadata of a document, or of any packet: typed reading and writing of properties. The object factory keeps
// one for each document. Observers hear when the content was replaced, is about to be written out (they may still
// change it) and lies in a document.
class GOXMPMetadata final : public GODocumentObject, public GSubject {
 public:
  enum Message : std::int32_t { kReplaced = 10, kWillSerialize = 11, kSaved = 12 };
  // Reading never fails.
  enum Status : std::int32_t { kFound, kAbsent, kBadPath };  // the last for another form than was asked for, too
  // A namespace and its prefix, without colon.
  using Namespaces = GTable<GPair<GBuffer, GBuffer>>;

  // Part of the start of the object model.
  static void Initialize();
  static void Terminate() { TXMPMeta::Terminate(); }
  static bool RegisterNamespace(const std::string& uri, const std::string& prefix) {
    return TXMPMeta::RegisterNamespace(uri, prefix);
  }
  // With its colon; false when there is none.
  static bool GetNamespacePrefix(const std::string& uri, GBuffer& prefix);
  static bool GetNamespaceURI(const std::string& prefix, GBuffer& uri);
  // Null when the toolkit can't read it.
  static std::unique_ptr<TXMPMeta> ParsePacket(const GBuffer& packet);

  GOXMPMetadata();
  explicit GOXMPMetadata(const GBuffer& packet) : GOXMPMetadata() { SetPacket(packet); }
  // A packet in another encoding than it says is read all the same. What is no XMP leaves the metadata empty and not
  // well-formed.
  void SetPacket(const GBuffer& packet);
  bool IsWellFormed() const { return isWellFormed_; }
  // Reads the own content again so that these prefixes are used.
  void ReparseWithNamespaces(const Namespaces& namespaces);
  // Namespaces keep the prefixes that the packet had, whatever other packets call them; those of the standards get
  // their standard ones. Throws 1119505.
  void Serialize(GBuffer& packet);
  // Whether the document has a metadata stream.
  bool LoadFromDocument(const GADoc& doc);
  // Never replaces a packet that could not be read.
  void SaveToDocument(const GADoc& doc);
  // Replaces only the dates of a save in the text of the stored packet: the toolkit would merge aliases, mend forms and
  // drop what it has no use for. False, and nothing is written, when the content differs in more than those.
  bool SaveDatesToDocument(const GADoc& doc);
  // False, too, when the content was replaced as a whole since it was loaded or saved.
  bool HasSameContent(const GOXMPMetadata& stored) const;
  // The stream that it was loaded from or saved to.
  const GAObject& GetSource() const { return source_; }
  TXMPMeta* GetMeta() { return meta_.get(); }
  const TXMPMeta* GetMeta() const { return meta_.get(); }

  Status GetPropertyBytes(const std::string& schema, const std::string& name, GBuffer& value) const;
  Status GetText(const std::string& schema, const std::string& name, GString& value) const;
  // As a date of PDF.
  Status GetDate(const std::string& schema, const std::string& name, GString& value) const;
  // A date without zone counts as UTC.
  Status GetDateTime(const std::string& schema, const std::string& name, GDateTime& value, bool& hasZone) const;
  Status GetFirstArrayItem(const std::string& schema, const std::string& name, GString& value) const;
  Status GetSeqItems(const std::string& schema, const std::string& name, GTable<GString>& items) const;
  Status GetBagItems(const std::string& schema, const std::string& name, GTable<GString>& items) const;

  void SetPropertyBytes(const std::string& schema, const std::string& name, const GBuffer& value);
  void SetText(const std::string& schema, const std::string& name, const GString& value);
  // From a date of PDF; an empty text means now.
  void SetDate(const std::string& schema, const std::string& name, const GString& value);
  // The other languages stay.
  void SetLangAltDefault(const std::string& schema, const std::string& name, const GString& value);
  void SetSeqItems(const std::string& schema, const std::string& name, const GTable<GString>& items);
  void SetBagItems(const std::string& schema, const std::string& name, const GTable<GString>& items);
  // Both answer false where the toolkit fails.
  bool DeleteProperty(const std::string& schema, const std::string& name);
  bool DoesPropertyExist(const std::string& schema, const std::string& name) const;

  // Metadata streams.
  // Gives an empty packet and false for one that lies in another file, is too large or can't be decoded. It counts as
  // not well-formed, but only one of the last kind goes for that.
  static bool ReadPacket(const GAStream& stream, GBuffer& packet);
  // False when the document has none; throws for one that ReadPacket refuses.
  static bool ReadMetadataStream(const GADoc& doc, GBuffer& packet);
  static void WriteMetadataStream(const GADoc& doc, const GBuffer& packet);
  static bool IsMetadataStream(const GAObject& object);
  // Both for the toolkit and as XML.
  static bool IsWellFormedPacket(const GBuffer& packet);
  static bool HasWellFormedMetadata(const GADict& dict);
  static bool RemoveMalformedMetadata(const GADict& dict);
  // Replaces metadata whose encoding is not what they say.
  static bool RepairMetadataStream(const GADict& dict);
  // False for what is XML already, or can't become it.
  static bool ReencodePacket(const GBuffer& packet, GBuffer& out);
  // All that rdf:Description elements declare, in order; false when the packet is no XML.
  static bool CollectDescriptionNamespaces(const GBuffer& packet, Namespaces& namespaces);
  // Those of all elements; a default namespace has an empty prefix.
  static bool CollectNamespaces(const GBuffer& packet, Namespaces& namespaces);

 private:
  void Store(const GADoc& doc, const GBuffer& packet);
  Status GetItems(const std::string& schema, const std::string& name, bool ordered, GTable<GString>& items) const;
  void SetItems(const std::string& schema, const std::string& name, std::uint32_t form, const GTable<GString>& items);

  std::unique_ptr<TXMPMeta> meta_;
  Namespaces prefixes_;  // the first one of a namespace holds
  bool isWellFormed_ = true;
  GAObject source_;
  bool isReplaced_ = false;  // since it was loaded or saved
};

// A stream like that one with another packet, stored without filters.
GAStream GOReplacePacket(const GAStream& stream, const GBuffer& packet);
