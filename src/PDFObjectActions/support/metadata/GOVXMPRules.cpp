/*
 * Examines and changes the XMP metadata of a document: which file identifiers it lacks, which
 * namespaces use another prefix than the standard one, and which old PDF/X keys can go. The
 * finders only read. GetForWriting hands out metadata to be changed and leaves writing it back to
 * the caller, while RemoveOldPDFXKeys writes by itself.
 */
#include "PDFObjectActions/support/metadata/GOVXMPRules.h"

#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace GOVXMPRules {

std::vector<const char*> FindMissingFileIdentifiers(const GOXMPMetadata& xmp) {
  std::vector<const char*> missing = {"VersionID", "DocumentID", "RenditionClass"};
  // Begins with all names and drops those that exist, so the rest keep their order.
  std::erase_if(missing, [&](const char* name) { return xmp.DoesPropertyExist(GOXMPSchema::kMediaManagement, name); });
  return missing;
}

const GOXMPMetadata::Namespaces& GetStandardPrefixes() {
  static const GOXMPMetadata::Namespaces kPrefixes = {{GBuffer(GOXMPSchema::kDublinCore), GBuffer("dc")},
                                                      {GBuffer(GOXMPSchema::kPDF), GBuffer("pdf")},
                                                      {GBuffer(GOXMPSchema::kBasic), GBuffer("xmp")},
                                                      {GBuffer(GOXMPSchema::kMediaManagement), GBuffer("xmpMM")},
                                                      {GBuffer(GOXMPSchema::kPDFX), GBuffer("pdfxid")}};
  return kPrefixes;
}

std::vector<WrongPrefix> FindWrongPrefixes(GODocument& document) {
  GBuffer packet;
  GOXMPMetadata::Namespaces declared;
  // If there is no stream to read, `declared` stays empty and no prefix is wrong.
  if (GOXMPMetadata::ReadMetadataStream(document.GetGADocRef(), packet))
    GOXMPMetadata::CollectNamespaces(packet, declared);
  std::vector<WrongPrefix> wrong;
  for (const auto& [uri, used] : declared) {
    for (const auto& [standardURI, required] : GetStandardPrefixes()) {
      // Namespaces outside the table may have any prefix. Dublin Core declared as "dublin" is
      // reported with "dc" as the required one.
      if (uri == standardURI && used != required) wrong.push_back({uri, used, required});
    }
  }
  return wrong;
}

GOXMPMetadata& GetForWriting(GODocument& document) {
  GOXMPMetadata* xmp = document.GetXMPMetadata(true);
  if (!xmp || !xmp->IsWellFormed()) throw GOSimpleException(GOCode::kXMPFailure);
  return *xmp;
}

bool RemoveOldPDFXKeys(GODocument& document) {
  GOXMPMetadata* xmp = document.GetXMPMetadata(false);
  if (!xmp) return false;
  bool isRemoved = false;
  for (const char* schema : {GOXMPSchema::kPDFXInfo, GOXMPSchema::kPDF}) {
    for (const char* name : {"GTS_PDFXVersion", "GTS_PDFXConformance"}) {
      // Both names are looked for in both namespaces, and a later miss does not undo an earlier
      // success.
      if (xmp->DoesPropertyExist(schema, name)) isRemoved |= xmp->DeleteProperty(schema, name);
    }
  }
  // Written only after a removal, so a document without such keys stays untouched.
  if (isRemoved) document.WriteXMPMetadata();
  return isRemoved;
}

}  // namespace GOVXMPRules
