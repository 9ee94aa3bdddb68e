/*
 * Checks whether descriptions of XMP extension schemas are complete for PDF/A, and whether a
 * metadata property is described. A description is complete if its required parts are there and
 * each type it uses is simple or defined in the same schema. To look up a property, its path is
 * split into prefix, name and rest; the rest is then followed through the structured types down to
 * a simple one.
 */
#include <algorithm>
#include <iterator>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/TXMPMeta.h"

namespace {

constexpr std::string_view kSimpleTypes[] = {
    "Boolean",      "Choice",     "Date",           "Integer",  "Lang Alt",      "Locale",
    "MIMEType",     "ProperName", "Real",           "Text",     "URI",           "URL",
    "XPath",        "AgentName",  "RenditionClass", "Rational", "GPSCoordinate", "ClosedChoice of Text",
    "closed Choice"};

// Cuts off the array word and its blank: "bag Text" becomes "Text".
std::string_view ItemTypeOf(std::string_view type) { return GOPDFAIsArrayTypeName(type) ? type.substr(4) : type; }

bool IsSimpleType(std::string_view type) {
  const auto isKnown = [](std::string_view name) {
    return std::find(std::begin(kSimpleTypes), std::end(kSimpleTypes), name) != std::end(kSimpleTypes);
  };
  return isKnown(type) || isKnown(ItemTypeOf(type));
}

bool IsKnownType(const GOPDFASchemaDesc& schema, const std::optional<std::string>& type) {
  if (!type) return false;
  return IsSimpleType(*type) || GOPDFAFindValueType(schema, *type) || GOPDFAFindValueType(schema, ItemTypeOf(*type));
}

// "dc:title[1]/?xml:lang" is the property "title" of "dc" and the rest "?xml:lang".
struct SplitPath {
  explicit SplitPath(std::string_view path) {
    // Without a colon all three views stay empty, which callers notice by the empty name. The
    // views point into the given text, which has to outlive them.
    const std::size_t colon = path.find(':');
    if (colon == path.npos) return;
    prefix = path.substr(0, colon);
    path.remove_prefix(colon + 1);
    name = path.substr(0, path.find_first_of("[/"));
    path.remove_prefix(name.size());
    // Skips indexes, also several in a row. An unclosed bracket takes the rest of the path with
    // it.
    while (path.starts_with('[')) {
      const std::size_t close = path.find(']');
      path.remove_prefix(close == path.npos ? path.size() : close + 1);
    }
    if (path.starts_with('/')) rest = path.substr(1);
  }
  // Whether the prefix is registered.
  bool GetNamespace(std::string& uri) const { return TXMPMeta::GetNamespaceURI(std::string(prefix), uri); }

  std::string_view prefix, name, rest;
};

// Each round uses up one step of the path, so the loop ends even if types refer to each other. For
// the type "seq Size" and the path "ex:unit[1]", Size must have the namespace of ex and a field
// "unit"; if that is "Text", the path is used up and fits.
bool FitsType(std::string_view path, std::string_view type, const GOPDFASchemaDesc& schema) {
  while (!IsSimpleType(type)) {
    const SplitPath split(path);
    std::string uri;
    if (split.name.empty() || !split.GetNamespace(uri)) return false;
    const GOPDFAValueTypeDesc* structure = GOPDFAFindValueType(schema, ItemTypeOf(type));
    if (!structure || structure->namespaceURI.value_or("") != uri) return false;
    const GOPDFAPropertyDesc* field = GOPDFAFindDescByName(structure->fields, split.name);
    if (!field) return false;
    path = split.rest;
    type = field->valueType ? std::string_view(*field->valueType) : std::string_view();
  }
  // Below a simple type only a qualifier may follow, such as "?xml:lang".
  return path.empty() || path.starts_with('?');
}

}  // namespace

bool GOPDFAIsArrayTypeName(std::string_view type) {
  // The length is given because the text starts with a zero character, where a plain literal would
  // end. One blank has to follow the array word: "seq Text" passes, "seq" with two blanks before
  // "Text" does not.
  constexpr std::string_view kBlanks("\0\t\n\f ", 5);
  return type.size() >= 5 && (type.starts_with("alt") || type.starts_with("bag") || type.starts_with("seq")) &&
         kBlanks.find(type[3]) != kBlanks.npos && kBlanks.find(type[4]) == kBlanks.npos;
}

bool GOPDFAIsSchemaDescValid(const GOPDFASchemaDesc& schema, GOPDFAStandard standard) {
  const bool isStrict = standard == GOPDFAStandard::kPDFA2;
  if (!schema.prefix || (isStrict && !schema.schema)) return false;
  const auto isValid = [&](const GOPDFAPropertyDesc& property) {
    return property.name && property.description && IsKnownType(schema, property.valueType);
  };
  for (const auto& [index, type] : schema.valueTypes) {
    if (!type.type || !type.prefix || !type.description || (isStrict && !type.namespaceURI)) return false;
    for (const auto& [position, field] : type.fields) {
      if (!isValid(field)) return false;
    }
  }
  // A category is required of the schema's properties only, not of the fields of its value types.
  return std::all_of(schema.properties.begin(), schema.properties.end(),
                     [&](const auto& entry) { return isValid(entry.second) && entry.second.category; });
}

void GOPDFACheckSchemaSet(const GOPDFASchemaSet& schemas, std::int32_t& errors, GOPDFAStandard standard) {
  for (const auto& [index, schema] : schemas) {
    // Adds to the caller's count, which is not reset here.
    if (!GOPDFAIsSchemaDescValid(schema, standard)) ++errors;
  }
}

bool GOPDFAIsPropertyDescribed(const GOPDFASchemaSet& schemas, std::string_view path) {
  const SplitPath split(path);
  if (split.name.empty()) return false;
  std::string uri;
  split.GetNamespace(uri);
  for (const GOPDFASchemaSet* set : {&GOPDFAPredefinedSchemas(), &schemas}) {
    const GOPDFASchemaDesc* schema = GOPDFAFindSchemaByURI(*set, uri);
    const GOPDFAPropertyDesc* property = schema ? GOPDFAFindDescByName(schema->properties, split.name) : nullptr;
    // The first schema with a property of this name decides, predefined ones before the given
    // ones, even if the path does not fit its type.
    if (property) return FitsType(split.rest, property->valueType.value_or(""), *schema);
  }
  return false;
}
