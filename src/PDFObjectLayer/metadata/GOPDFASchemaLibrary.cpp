#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"

GOPDFASchemaLibrary::GOPDFASchemaLibrary() {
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

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp) const { return Complete(xmp, nullptr); }

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp, const std::set<std::string>& namespaces) const {
  return Complete(xmp, &namespaces);
}

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp, const std::set<std::string>* namespaces) const {
  if (!descriptions_) return false;
  GOPDFASchemaSet schemas;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(schemas, xmp, errors);
  std::set<std::string> missing;
  for (GOXMPPropertyIterator i(xmp); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    if (namespaces && !namespaces->contains(leaf.schema)) continue;
    if (!GOPDFAFindSchemaByURI(schemas, leaf.schema) && !GOPDFAIsPropertyDescribed(schemas, leaf.path)) {
      missing.insert(leaf.schema);
    }
  }
  bool isChanged = false;
  for (const std::string& uri : missing) isChanged |= AddDescription(uri, xmp);
  return isChanged;
}

bool GOPDFASchemaLibrary::AddDescription(const std::string& uri, GOXMPMetadata& xmp) const {
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  constexpr const char* kArray = "pdfaExtension:schemas";
  bool isAdded = false;
  for (GOXMPPropertyIterator i(*descriptions_, GOXMPPropertyIterator::kLeaves, schema); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    if (!leaf.path.ends_with("]/pdfaSchema:namespaceURI") || leaf.value != uri) continue;
    TXMPMeta& target = *xmp.GetMeta();
    std::uint32_t form = TXMPMeta::kIsArray;
    if (target.DoesPropertyExist(schema, kArray)) target.GetProperty(schema, kArray, nullptr, &form);
    if (!(form & TXMPMeta::kIsArray)) return false;
    target.AppendArrayItem(schema, kArray, form & TXMPMeta::kCompositeMask, "", TXMPMeta::kIsStruct);
    TXMPUtils::DuplicateSubtree(*descriptions_->GetMeta(), target, schema, leaf.path.substr(0, leaf.path.find('/')),
                                schema, TXMPUtils::ComposeArrayItemPath(kArray, TXMPMeta::kLastItem));
    isAdded = true;
  }
  return isAdded;
}
