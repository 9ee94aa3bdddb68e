#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

class GOXMPMetadata;
struct GOXMPNodeInfo;

// PDF/A allows XMP properties only of schemas that it knows or that the metadata themselves describe. These are such
// descriptions, and the questions about them. An entry that is missing differs from an empty one.
struct GOPDFAPropertyDesc {  // also a field of a value type, which has no category
  std::optional<std::string> name, valueType, category, description;
};
struct GOPDFAValueTypeDesc {
  std::optional<std::string> type, namespaceURI, prefix, description;
  std::map<std::uint32_t, GOPDFAPropertyDesc> fields;
};
struct GOPDFASchemaDesc {
  std::optional<std::string> schema, namespaceURI, prefix;
  std::map<std::uint32_t, GOPDFAPropertyDesc> properties;
  std::map<std::uint32_t, GOPDFAValueTypeDesc> valueTypes;
};
// By position in the array that they were read from, counted from 1.
using GOPDFASchemaSet = std::map<std::uint32_t, GOPDFASchemaDesc>;
using GOPDFAValueTypes = std::map<std::uint32_t, GOPDFAValueTypeDesc>;

enum class GOPDFAStandard { kPDFA1 = 6, kPDFA2 = 7 };

// Empty for prefixes that neither PDF/A nor its predefined schemas use.
std::string GOPDFANamespaceOf(std::string_view prefix);
const GOPDFASchemaSet& GOPDFAPredefinedSchemas();
const GOPDFAValueTypes& GOPDFAPredefinedValueTypes();
// What the second part of PDF/A predefines besides, each with the value types that came with it.
const GOPDFASchemaSet& GOPDFANewerSchemas();

// Null when there is none.
const GOPDFASchemaDesc* GOPDFAFindSchemaByURI(const GOPDFASchemaSet& schemas, std::string_view uri);
const GOPDFAPropertyDesc* GOPDFAFindDescByName(const std::map<std::uint32_t, GOPDFAPropertyDesc>& properties,
                                               std::string_view name);
// Tells the schema also when that has no such property.
const GOPDFAPropertyDesc* GOPDFAFindProperty(const GOPDFASchemaSet& schemas, std::string_view uri,
                                             std::string_view name, const GOPDFASchemaDesc*& schema);
// In the schema's own types first.
const GOPDFAValueTypeDesc* GOPDFAFindValueType(const GOPDFASchemaDesc& schema, std::string_view type);

// Adds what the metadata describe; every malformed piece counts as one error.
void GOPDFAReadExtensionSchemas(GOPDFASchemaSet& schemas, const GOXMPMetadata& xmp, std::int32_t& errors);

// "alt", "bag" or "seq", in small or capital letters, and the type of the items.
bool GOPDFAIsArrayTypeName(std::string_view type);
// A simple type, a predefined one or one of the schema, or an array of one of these.
bool GOPDFAIsKnownType(std::string_view type, const GOPDFASchemaDesc& schema);
bool GOPDFAIsSchemaDescValid(const GOPDFASchemaDesc& schema, GOPDFAStandard standard);
// Counts those that are not valid.
void GOPDFACheckSchemaSet(const GOPDFASchemaSet& schemas, std::int32_t& errors, GOPDFAStandard standard);
// "dc:title[1]/?xml:lang" is the property "title" of "dc" and the rest "?xml:lang"; false when it names no property.
bool GOPDFASplitPropertyPath(std::string_view path, std::string_view& prefix, std::string_view& name,
                             std::string_view& rest);
// Whether the rest of a path leads from a value of that type to a simple value, or to a list or structure that may be
// empty.
bool GOPDFACheckPathInSchema(std::string_view rest, std::string_view type, const GOPDFASchemaDesc& schema,
                             bool isEmpty = false);
// Whether a leaf is a simple value, or an empty list or structure, of a property that is predefined or described.
// The standard itself defines those by which a file names its part and conformance.
bool GOPDFAIsPropertyDescribed(const GOPDFASchemaSet& schemas, const GOXMPNodeInfo& leaf,
                               GOPDFAStandard standard = GOPDFAStandard::kPDFA1);
