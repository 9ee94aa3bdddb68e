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

// Adds an empty structure to a list of descriptions, which begins when there is none. Its path is empty when the packet
// has something else in place of the list.
std::string AppendItem(TXMPMeta& xmp, const std::string& list, std::uint32_t newList = TXMPMeta::kIsArray) {
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  std::uint32_t form = newList;
  if (xmp.DoesPropertyExist(schema, list)) xmp.GetProperty(schema, list, nullptr, &form);
  if (!(form & TXMPMeta::kIsArray)) return {};
  xmp.AppendArrayItem(schema, list, form & TXMPMeta::kCompositeMask, "", TXMPMeta::kIsStruct);
  return TXMPUtils::ComposeArrayItemPath(list, xmp.CountArrayItems(schema, list));
}

// Takes fields out that events and references to resources did not have yet when PDF/A was made, such as the parts that
// an event changed: today's design programs write them, and a description can't add to a predefined type. Their lists
// of placed files are made of such references. Their previews of pages mix fields of two namespaces, and a description
// names only one.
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
    const bool isNewer = prefix == "xmpMM" ? name == "Ingredients" || name == "Manifest" || name == "Pantry"
                                           : prefix == "xmp" && name == "PageInfo";
    if (isNewer && !GOPDFAIsPropertyDescribed(described, leaf)) {
      found.emplace_back(leaf.schema, name);
    }
    if (!isProperty || !GOPDFAFindProperty(GOPDFAPredefinedSchemas(), leaf.schema, name, schema) ||
        GOPDFAIsPropertyDescribed({}, leaf)) {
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

// What a property that only the program or person who added it knows is made of: itself, and the fields of its
// structures, by their paths without the numbers of items.
struct CustomPart {
  std::uint32_t array = 0;          // its form, if it is one
  std::optional<bool> isStructure;  // or its items are; unknown for an empty array
};
using CustomParts = std::map<std::string, CustomPart>;

std::string RemoveItemNumbers(std::string_view path) {
  std::string names;
  while (!path.empty()) {
    names += path.substr(0, path.find('['));
    const std::size_t close = path.find(']');
    path.remove_prefix(close == path.npos ? path.size() : close + 1);
  }
  return names;
}

// Whether each structure has fields, and all of one namespace: a description names only one.
bool HasPlainStructures(const CustomParts& parts) {
  std::map<std::string, std::string> prefixes;  // of the fields, by the structure
  for (const auto& [path, part] : parts) {
    const std::size_t field = path.rfind('/');
    if (field == path.npos) continue;
    const std::string prefix = path.substr(field + 1, path.find(':', field) - field - 1);
    if (prefixes.emplace(path.substr(0, field), prefix).first->second != prefix) return false;
  }
  return std::ranges::all_of(parts, [&](const auto& entry) {
    return !entry.second.isStructure.value_or(false) || prefixes.contains(entry.first);
  });
}

// Empty for what can't be described, such as lists of lists, and for what the standard knows: documents that conform
// would change.
CustomParts FindCustomParts(const TXMPMeta& xmp, const std::string& uri, const std::string& name,
                            GOPDFAStandard standard) {
  const GOPDFASchemaDesc* owner = nullptr;
  if (uri == GOPDFANamespaceOf("pdfaid") || GOPDFAFindProperty(GOPDFAPredefinedSchemas(), uri, name, owner) ||
      (standard == GOPDFAStandard::kPDFA2 && GOPDFAFindProperty(GOPDFANewerSchemas(), uri, name, owner))) {
    return {};
  }
  CustomParts parts;
  TXMPIterator nodes(xmp, uri, TXMPIterator::kAllNodes, name);
  for (GOXMPNodeInfo node; nodes.Next(node);) {
    if (node.path.find('?') != node.path.npos) continue;  // such as the language of a text
    const bool isItem = node.path.ends_with(']');
    const std::uint32_t form = node.options & TXMPMeta::kCompositeMask;
    const std::uint32_t array = form & TXMPMeta::kIsArray ? form : 0;
    const auto [entry, isNew] = parts.try_emplace(RemoveItemNumbers(node.path), CustomPart{array, {}});
    CustomPart& part = entry->second;
    if (isItem ? array != 0 : part.array != array) return {};
    if (array) continue;
    const bool isStructure = form & TXMPMeta::kIsStruct;
    if (part.isStructure.value_or(isStructure) != isStructure) return {};
    part.isStructure = isStructure;
  }
  return HasPlainStructures(parts) ? parts : CustomParts();
}

// "a:Place/a:Address" is a "Place.AddressStructure".
std::string NameStructure(std::string_view path) {
  std::string name;
  while (!path.empty()) {
    path.remove_prefix(path.find(':') + 1);
    const std::size_t end = std::min(path.find('/'), path.size());
    name.append(name.empty() ? "" : ".").append(path.substr(0, end));
    path.remove_prefix(end);
  }
  return name + "Structure";
}

std::string NameType(const std::string& path, const CustomPart& part) {
  if (part.array & TXMPMeta::kIsAltText) return "Lang Alt";
  const std::string type = part.isStructure.value_or(false) ? NameStructure(path) : "Text";
  if (!part.array) return type;
  return (part.array & TXMPMeta::kIsAlternate ? "alt " : part.array & TXMPMeta::kIsOrdered ? "seq " : "bag ") + type;
}

// Describes the structures among these parts in the description of their schema.
void AddStructures(TXMPMeta& xmp, const std::string& description, const CustomParts& parts) {
  constexpr std::uint32_t kSequence = TXMPMeta::kIsArray | TXMPMeta::kIsOrdered;
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  std::map<std::string, std::string> types;  // their places, by the structure
  for (const auto& [path, part] : parts) {
    if (const std::size_t field = path.rfind('/'); field != path.npos) {
      const std::string& type = types[path.substr(0, field)];
      if (!xmp.DoesPropertyExist(schema, type + "/pdfaType:prefix")) {
        const std::string prefix = path.substr(field + 1, path.find(':', field) - field - 1);
        std::string uri;
        TXMPMeta::GetNamespaceURI(prefix, uri);
        xmp.SetProperty(schema, type + "/pdfaType:namespaceURI", uri);
        xmp.SetProperty(schema, type + "/pdfaType:prefix", prefix);
      }
      const std::string item = AppendItem(xmp, type + "/pdfaType:field", kSequence);
      const std::string name = path.substr(path.find(':', field) + 1);
      xmp.SetProperty(schema, item + "/pdfaField:name", name);
      xmp.SetProperty(schema, item + "/pdfaField:valueType", NameType(path, part));
      xmp.SetProperty(schema, item + "/pdfaField:description", "Custom field");
    }
    if (!part.isStructure.value_or(false)) continue;
    const std::string type = AppendItem(xmp, description + "/pdfaSchema:valueType", kSequence);
    if (type.empty()) return;
    xmp.SetProperty(schema, type + "/pdfaType:type", NameStructure(path));
    xmp.SetProperty(schema, type + "/pdfaType:description", "Custom structure");
    types[path] = type;
  }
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

GOPDFASchemaLibrary::GOPDFASchemaLibrary(GOPDFAStandard standard) : standard_(standard) {}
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
    if (GOPDFAIsPropertyDescribed(schemas, leaf) && !(missesInstanceID && leaf.path == "xmpMM:InstanceID")) continue;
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
  TXMPMeta& target = *xmp.GetMeta();
  const GOPDFASchemaDesc* owner = nullptr;
  const std::string uri = described.namespaceURI.value_or("");
  const GOPDFAPropertyDesc* property = GOPDFAFindProperty(schemas_, uri, name, owner);
  // There stand the entries that people add to the document information, under names of their own.
  const bool isOfInformation = uri == "http://ns.adobe.com/pdfx/1.3/";
  GOPDFAPropertyDesc custom{
      name, {}, "external", isOfInformation ? "Entry of the document information" : "Custom property"};
  CustomParts parts;
  if (!property) {
    parts = FindCustomParts(target, uri, name, standard_);
    if (parts.empty()) return false;
    custom.valueType = NameType(parts.begin()->first, parts.begin()->second);
    property = &custom;
  } else if (!GOPDFAIsKnownType(property->valueType.value_or(""), described)) {
    return false;
  }
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  const std::string description = TXMPUtils::ComposeArrayItemPath(kSchemaList, static_cast<std::int32_t>(place));
  const std::string item =
      AppendItem(target, description + "/pdfaSchema:property", TXMPMeta::kIsArray | TXMPMeta::kIsOrdered);
  if (item.empty()) return false;
  target.SetProperty(schema, item + "/pdfaProperty:name", name);
  target.SetProperty(schema, item + "/pdfaProperty:valueType", *property->valueType);
  target.SetProperty(schema, item + "/pdfaProperty:category", property->category.value_or("external"));
  target.SetProperty(schema, item + "/pdfaProperty:description", property->description.value_or(name));
  AddStructures(target, description, parts);
  return true;
}

bool GOPDFASchemaLibrary::AddDescription(const std::string& uri, GOXMPMetadata& xmp) const {
  const std::string schema = GOPDFANamespaceOf("pdfaExtension");
  bool isAdded = false;
  for (GOXMPPropertyIterator i(*descriptions_, GOXMPPropertyIterator::kLeaves, schema); i.Next();) {
    const GOXMPNodeInfo& leaf = i.GetCurrent();
    if (!leaf.path.ends_with("]/pdfaSchema:namespaceURI") || leaf.value != uri) continue;
    const std::string item = AppendItem(*xmp.GetMeta(), kSchemaList);
    if (item.empty()) return false;
    TXMPUtils::DuplicateSubtree(*descriptions_->GetMeta(), *xmp.GetMeta(), schema,
                                leaf.path.substr(0, leaf.path.find('/')), schema, item);
    isAdded = true;
  }
  return isAdded;
}

bool GOPDFASchemaLibrary::AddCustomDescription(const std::string& uri, const std::set<std::string>& names,
                                               GOXMPMetadata& xmp) const {
  TXMPMeta& target = *xmp.GetMeta();
  std::string prefix;
  const auto hasType = [&](const std::string& name) { return !FindCustomParts(target, uri, name, standard_).empty(); };
  if (std::ranges::none_of(names, hasType) || !TXMPMeta::GetNamespacePrefix(uri, prefix)) return false;
  const std::string schema = GOPDFANamespaceOf("pdfaExtension"), item = AppendItem(target, kSchemaList);
  if (item.empty()) return false;
  target.SetProperty(schema, item + "/pdfaSchema:schema", "Custom schema");
  target.SetProperty(schema, item + "/pdfaSchema:namespaceURI", uri);
  target.SetProperty(schema, item + "/pdfaSchema:prefix", prefix.substr(0, prefix.find(':')));
  return true;
}
