#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"

namespace {

// Takes fields out that events and references to resources did not have yet when PDF/A was made, such as the parts that
// an event changed: today's design programs write them, and a description can't add to a predefined type.
bool RemoveNewerFields(GOXMPMetadata& xmp) {
  const std::string event = GOPDFANamespaceOf("stEvt"), reference = GOPDFANamespaceOf("stRef");
  std::vector<std::pair<std::string, std::string>> found;
  for (GOXMPPropertyIterator i(xmp); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    std::string_view prefix, name, rest;
    const GOPDFASchemaDesc* schema = nullptr;
    if (!GOPDFASplitPropertyPath(leaf.path, prefix, name, rest) ||
        !GOPDFAFindProperty(GOPDFAPredefinedSchemas(), leaf.schema, name, schema) ||
        GOPDFAIsPropertyDescribed({}, leaf.path)) {
      continue;
    }
    const std::size_t field = leaf.path.rfind('/') + 1;
    std::string uri;
    TXMPMeta::GetNamespaceURI(leaf.path.substr(field, leaf.path.find(':', field) - field), uri);
    if (uri == event || uri == reference)
      found.emplace_back(leaf.schema, leaf.path.substr(0, leaf.path.find('[', field)));
  }
  for (const auto& [schema, path] : found) xmp.GetMeta()->DeleteProperty(schema, path);
  return !found.empty();
}

// Whether the packet is that of a PDF/A-1 document and has an identifier of its version. Validators differ on whether
// the XMP of that time knew it already, so that a description does no harm and may be missed.
bool MayMissInstanceID(const GOXMPMetadata& xmp, const GOPDFASchemaSet& described) {
  const std::string uri = GOPDFANamespaceOf("xmpMM");
  const GOPDFASchemaDesc* owner = nullptr;
  GString part;
  return xmp.DoesPropertyExist(uri, "InstanceID") && !GOPDFAFindProperty(described, uri, "InstanceID", owner) &&
         xmp.GetText(GOXMPSchema::kPDFA, "part", part) == GOXMPMetadata::kFound && part == GString("1");
}

}  // namespace

GOPDFASchemaLibrary::GOPDFASchemaLibrary() = default;
GOPDFASchemaLibrary::~GOPDFASchemaLibrary() = default;

const GOXMPMetadata* GOPDFASchemaLibrary::GetDescriptions() const {
  if (std::exchange(isRead_, true)) return descriptions_.get();
  try {
    const GPathName path(GFileSystem::GetSpecialFolder(kXMLFolder),
                         GPathName("PDFAExtensionSchemasDescriptionSchemas.xml"));
    if (!GFileSystem::FileExistsNoThrow(path)) return nullptr;
    GFileInStream file(path);
    GBuffer packet;
    GInStreamReadAll(file, packet);
    descriptions_ = std::make_unique<GOXMPMetadata>(packet);
  } catch (const GException&) {
  }
  return descriptions_.get();
}

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp) const { return Complete(xmp, nullptr); }

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp, const std::set<std::string>& namespaces) const {
  return Complete(xmp, &namespaces);
}

bool GOPDFASchemaLibrary::Complete(GOXMPMetadata& xmp, const std::set<std::string>* namespaces) const {
  const bool isChanged = !namespaces && RemoveNewerFields(xmp);
  if (!AddMissing(xmp, namespaces, true)) return isChanged;
  AddMissing(xmp, namespaces, false);  // what is described now may still lack a property
  return true;
}

bool GOPDFASchemaLibrary::AddMissing(GOXMPMetadata& xmp, const std::set<std::string>* namespaces,
                                     bool withSchemas) const {
  GOPDFASchemaSet schemas;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(schemas, xmp, errors);
  std::set<std::string> missing;
  std::set<std::pair<std::uint32_t, std::string>> missingProperties;  // of a schema that is described, by its place
  const bool missesInstanceID = !namespaces && MayMissInstanceID(xmp, schemas);
  for (GOXMPPropertyIterator i(xmp); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    if (namespaces && !namespaces->contains(leaf.schema)) continue;
    if (GOPDFAIsPropertyDescribed(schemas, leaf.path) && !(missesInstanceID && leaf.path == "xmpMM:InstanceID"))
      continue;
    const auto described = std::ranges::find_if(
        schemas, [&](const auto& entry) { return entry.second.namespaceURI.value_or("") == leaf.schema; });
    std::string_view prefix, name, rest;
    if (described == schemas.end()) {
      missing.insert(leaf.schema);
    } else if (GOPDFASplitPropertyPath(leaf.path, prefix, name, rest) &&
               !GOPDFAFindDescByName(described->second.properties, name)) {
      missingProperties.emplace(described->first, name);
    }
  }
  if ((missing.empty() && missingProperties.empty()) || !GetDescriptions()) return false;
  bool isChanged = false;
  for (const auto& [place, name] : missingProperties) isChanged |= AddProperty(place, schemas[place], name, xmp);
  for (const std::string& uri : missing) isChanged |= withSchemas && AddDescription(uri, xmp);
  return isChanged;
}

bool GOPDFASchemaLibrary::AddProperty(std::uint32_t place, const GOPDFASchemaDesc& described, const std::string& name,
                                      GOXMPMetadata& xmp) const {
  GOPDFASchemaSet known;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(known, *descriptions_, errors);
  const GOPDFASchemaDesc* owner = nullptr;
  const std::string uri = described.namespaceURI.value_or("");
  const GOPDFAPropertyDesc* property = GOPDFAFindProperty(known, uri, name, owner);
  // Here stand the entries that people add to the document information, under names of their own.
  const GOPDFAPropertyDesc custom{name, "Text", "external", "Entry of the document information"};
  std::uint32_t options = 0;
  const bool isText = xmp.GetMeta()->GetProperty(uri, name, nullptr, &options) && !(options & TXMPMeta::kCompositeMask);
  if (!property && isText && uri == "http://ns.adobe.com/pdfx/1.3/") property = &custom;
  if (!property || !GOPDFAIsKnownType(property->valueType.value_or(""), described)) return false;
  TXMPMeta& target = *xmp.GetMeta();
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  const std::string list = TXMPUtils::ComposeArrayItemPath("pdfaExtension:schemas", static_cast<std::int32_t>(place)) +
                           "/pdfaSchema:property";
  std::uint32_t form = TXMPMeta::kIsArray | TXMPMeta::kIsOrdered;
  if (target.DoesPropertyExist(schema, list)) target.GetProperty(schema, list, nullptr, &form);
  if (!(form & TXMPMeta::kIsArray)) return false;
  target.AppendArrayItem(schema, list, form & TXMPMeta::kCompositeMask, "", TXMPMeta::kIsStruct);
  const std::string item = TXMPUtils::ComposeArrayItemPath(list, target.CountArrayItems(schema, list));
  target.SetProperty(schema, item + "/pdfaProperty:name", name);
  target.SetProperty(schema, item + "/pdfaProperty:valueType", *property->valueType);
  target.SetProperty(schema, item + "/pdfaProperty:category", property->category.value_or("external"));
  target.SetProperty(schema, item + "/pdfaProperty:description", property->description.value_or(name));
  return true;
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
