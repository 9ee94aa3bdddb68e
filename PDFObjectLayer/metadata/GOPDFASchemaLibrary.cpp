/*
 * Completes XMP metadata with descriptions of extension schemas from a packet in the XML folder.
 * Complete gathers the namespaces of properties that are described nowhere, and AddDescription
 * appends the matching entries of the packet to the metadata's own list.
 */
#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"

#include <set>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

GOPDFASchemaLibrary::GOPDFASchemaLibrary() {
  // The packet is optional: if it is missing or can't be read, descriptions_ stays null and
  // Complete changes nothing.
  try {
    const GPathName path(GFileSystem::GetSpecialFolder(kXMLFolder),
                         GPathName("PDFAExtensionSchemasDescriptionSchemas.xml"));
    if (!GFileSystem::FileExistsNoThrow(path)) return;
    GFileInStream file(path);
    GBuffer packet;
    GInStreamReadAll(file, packet);
    descriptions_ = std::make_unique<GOXMPMetadata>(packet);
  } catch (const GException&) {
  }
}

GOPDFASchemaLibrary::~GOPDFASchemaLibrary() = default;

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp) const {
  if (!descriptions_) return false;
  GOPDFASchemaSet schemas;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(schemas, xmp, errors);
  // Gathered first because AddDescription changes the metadata that the iterator walks through;
  // the set has each namespace once.
  std::set<std::string> missing;
  for (TXMPIterator leaf(*xmp.GetMeta(), "", TXMPIterator::kJustLeafNodes); leaf.Next();) {
    if (!GOPDFAFindSchemaByURI(schemas, leaf.GetSchema()) && !GOPDFAIsPropertyDescribed(schemas, leaf.GetPath())) {
      missing.insert(leaf.GetSchema());
    }
  }
  bool isChanged = false;
  // The operator does not short-circuit, so later namespaces are still added after the first
  // success.
  for (const std::string& uri : missing) isChanged |= AddDescription(uri, xmp);
  return isChanged;
}

bool GOPDFASchemaLibrary::AddDescription(const std::string& uri, GOXMPMetadata& xmp) const {
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  constexpr const char* kArray = "pdfaExtension:schemas";
  bool isAdded = false;
  TXMPIterator leaf(*descriptions_->GetMeta(), schema, TXMPIterator::kJustLeafNodes);
  while (leaf.Next()) {
    if (!leaf.GetPath().ends_with("]/pdfaSchema:namespaceURI") || leaf.GetValue() != uri) continue;
    TXMPMeta& target = *xmp.GetMeta();
    if (!target.DoesPropertyExist(schema, kArray)) target.SetProperty(schema, kArray, "", TXMPMeta::kIsArray);
    // Items count from 1. With two entries present the loop stops at 3, the place for the new one.
    std::int32_t index = 1;
    for (std::string item; target.GetArrayItem(schema, kArray, index, item) == TXMPMeta::kFound;) ++index;
    // The path up to its first slash is the whole array item that the namespace belongs to.
    target.CopySubtree(*descriptions_->GetMeta(), schema, leaf.GetPath().substr(0, leaf.GetPath().find('/')),
                       std::string(kArray) + "[" + std::to_string(index) + "]");
    isAdded = true;
  }
  return isAdded;
}
