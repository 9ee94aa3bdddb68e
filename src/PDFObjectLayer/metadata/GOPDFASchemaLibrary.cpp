#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"
#include "PDFObjectLayer/metadata/TXMPUtils.h"

namespace {

constexpr const char* kSchemaList = "pdfaExtension:schemas";

// Adds an empty description to those that the metadata have.
bool AppendSchema(TXMPMeta& xmp) {
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  std::uint32_t form = TXMPMeta::kIsArray;
  if (xmp.DoesPropertyExist(schema, kSchemaList)) xmp.GetProperty(schema, kSchemaList, nullptr, &form);
  if (!(form & TXMPMeta::kIsArray)) return false;
  xmp.AppendArrayItem(schema, kSchemaList, form & TXMPMeta::kCompositeMask, "", TXMPMeta::kIsStruct);
  return true;
}

// Takes fields out that events and references to resources did not have yet when PDF/A was made, such as the parts that
// an event changed: today's design programs write them, and a description can't add to a predefined type. Their lists
// of placed files are made of such references.
bool RemoveNewerFields(GOXMPMetadata& xmp) {
  const std::string event = GOPDFANamespaceOf("stEvt"), reference = GOPDFANamespaceOf("stRef");
  GOPDFASchemaSet described;
  std::int32_t errors = 0;
  GOPDFAReadExtensionSchemas(described, xmp, errors);
  std::vector<std::pair<std::string, std::string>> found;
  for (GOXMPPropertyIterator i(xmp); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    std::string_view prefix, name, rest;
    const GOPDFASchemaDesc* schema = nullptr;
    const bool isProperty = GOPDFASplitPropertyPath(leaf.path, prefix, name, rest);
    if (prefix == "xmpMM" && (name == "Ingredients" || name == "Manifest" || name == "Pantry") &&
        !GOPDFAIsPropertyDescribed(described, leaf.path)) {
      found.emplace_back(leaf.schema, name);
    }
    if (!isProperty || !GOPDFAFindProperty(GOPDFAPredefinedSchemas(), leaf.schema, name, schema) ||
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

// A type for a property that only the program or person who added it knows. What is made of structures has none. What
// PDF/A-2 knows stays without one, or documents that conform would change.
std::optional<std::string> FindTypeOfCustomProperty(const TXMPMeta& xmp, const std::string& uri,
                                                    const std::string& name) {
  const GOPDFASchemaDesc* owner = nullptr;
  if (uri == GOPDFANamespaceOf("pdfaid") || GOPDFAFindProperty(GOPDFAPredefinedSchemas(), uri, name, owner) ||
      GOPDFAFindProperty(GOPDFANewerSchemas(), uri, name, owner)) {
    return {};
  }
  std::uint32_t form = 0;
  if (!xmp.GetProperty(uri, name, nullptr, &form)) return {};
  if (!(form & TXMPMeta::kCompositeMask)) return "Text";
  if (form & TXMPMeta::kIsAltText) return "Lang Alt";
  if (!(form & TXMPMeta::kIsArray)) return {};
  for (std::int32_t i = xmp.CountArrayItems(uri, name); i > 0; --i) {
    std::uint32_t item = 0;
    if (xmp.GetArrayItem(uri, name, i, nullptr, &item) && (item & TXMPMeta::kCompositeMask)) return {};
  }
  return form & TXMPMeta::kIsAlternate ? "alt Text" : form & TXMPMeta::kIsOrdered ? "seq Text" : "bag Text";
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
    std::int32_t errors = 0;
    GOPDFAReadExtensionSchemas(schemas_, *descriptions_, errors);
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
  std::map<std::string, std::set<std::string>> missing;               // names of properties by the namespace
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
    GOPDFASplitPropertyPath(leaf.path, prefix, name, rest);
    if (described == schemas.end()) {
      missing[leaf.schema].emplace(name);
    } else if (!name.empty() && !GOPDFAFindDescByName(described->second.properties, name)) {
      missingProperties.emplace(described->first, name);
    }
  }
  if ((missing.empty() && missingProperties.empty()) || !GetDescriptions()) return false;
  bool isChanged = false;
  for (const auto& [place, name] : missingProperties) isChanged |= AddProperty(place, schemas[place], name, xmp);
  for (const auto& [uri, names] : missing)
    isChanged |= withSchemas && (AddDescription(uri, xmp) || AddCustomDescription(uri, names, xmp));
  return isChanged;
}

bool GOPDFASchemaLibrary::AddProperty(std::uint32_t place, const GOPDFASchemaDesc& described, const std::string& name,
                                      GOXMPMetadata& xmp) const {
  const GOPDFASchemaDesc* owner = nullptr;
  const std::string uri = described.namespaceURI.value_or("");
  const GOPDFAPropertyDesc* property = GOPDFAFindProperty(schemas_, uri, name, owner);
  const std::optional<std::string> type = FindTypeOfCustomProperty(*xmp.GetMeta(), uri, name);
  // There stand the entries that people add to the document information, under names of their own.
  const bool isOfInformation = uri == "http://ns.adobe.com/pdfx/1.3/";
  const GOPDFAPropertyDesc custom{name, type, "external",
                                  isOfInformation ? "Entry of the document information" : "Custom property"};
  if (!property && type) property = &custom;
  if (!property || !GOPDFAIsKnownType(property->valueType.value_or(""), described)) return false;
  TXMPMeta& target = *xmp.GetMeta();
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  const std::string list =
      TXMPUtils::ComposeArrayItemPath(kSchemaList, static_cast<std::int32_t>(place)) + "/pdfaSchema:property";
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
  bool isAdded = false;
  for (GOXMPPropertyIterator i(*descriptions_, GOXMPPropertyIterator::kLeaves, schema); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    if (!leaf.path.ends_with("]/pdfaSchema:namespaceURI") || leaf.value != uri) continue;
    if (!AppendSchema(*xmp.GetMeta())) return false;
    TXMPUtils::DuplicateSubtree(*descriptions_->GetMeta(), *xmp.GetMeta(), schema,
                                leaf.path.substr(0, leaf.path.find('/')), schema,
                                TXMPUtils::ComposeArrayItemPath(kSchemaList, TXMPMeta::kLastItem));
    isAdded = true;
  }
  return isAdded;
}

bool GOPDFASchemaLibrary::AddCustomDescription(const std::string& uri, const std::set<std::string>& names,
                                               GOXMPMetadata& xmp) const {
  TXMPMeta& target = *xmp.GetMeta();
  std::string prefix;
  const auto hasType = [&](const std::string& name) { return FindTypeOfCustomProperty(target, uri, name).has_value(); };
  if (std::ranges::none_of(names, hasType) || !TXMPMeta::GetNamespacePrefix(uri, prefix) || !AppendSchema(target))
    return false;
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  const std::string item = TXMPUtils::ComposeArrayItemPath(kSchemaList, target.CountArrayItems(schema, kSchemaList));
  target.SetProperty(schema, item + "/pdfaSchema:schema", "Custom schema");
  target.SetProperty(schema, item + "/pdfaSchema:namespaceURI", uri);
  target.SetProperty(schema, item + "/pdfaSchema:prefix", prefix.substr(0, prefix.find(':')));
  return true;
}
