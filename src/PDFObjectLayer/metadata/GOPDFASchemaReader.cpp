/*
 * Rebuilds the descriptions of extension schemas from the flat list of XMP leaves, each a path
 * with a value. A path is cut down level by level, from schema to property or value type and then
 * to field, and every level hands the remaining key to the setter of the next. Records are made on
 * the way when a path first names them, so leaves may come in any order. The caller's error count
 * is only ever added to, and reading goes on after an error.
 */
#include <cstdlib>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/GOXMPPropertyIterator.h"

namespace {

// Takes one level off a path such as "pdfaExtension:schemas[1]/pdfaSchema:property[2]/pdfaProperty:name", and answers
// the record of its item.
template <class T>
T* GOPDFAParseItemPath(std::map<std::uint32_t, T>& items, std::string_view& path, std::string_view array,
                       std::string_view child, std::int32_t& errors) {
  // For "field[2]/pdfaField:name" with "field[" and "/pdfaField:", the number is 2 and the path is
  // left as "name". A path that does not fit stays uncut and costs one error.
  if (path.starts_with(array)) {
    const std::string index(path.substr(array.size()));
    char* end = nullptr;
    const long number = std::strtol(index.c_str(), &end, 0);
    const std::size_t close = path.find(']', array.size());
    if (end != index.c_str() && close != path.npos && path.substr(close + 1).starts_with(child)) {
      path.remove_prefix(close + 1 + child.size());
      // Makes the record if the number is new, even when the attribute that follows turns out to
      // be unknown.
      return &items[static_cast<std::uint32_t>(number)];
    }
  }
  ++errors;
  return nullptr;
}

void GOPDFASetFieldAttribute(std::string_view key, GOPDFAPropertyDesc& field, const std::string& value,
                             std::int32_t& errors) {
  if (key == "name") {
    field.name = value;
  } else if (key == "valueType") {
    field.valueType = value;
  } else if (key == "description") {
    field.description = value;
  } else {
    ++errors;
  }
}

void GOPDFASetPropertyAttribute(std::string_view key, GOPDFAPropertyDesc& property, const std::string& value,
                                std::int32_t& errors) {
  if (key != "category") return GOPDFASetFieldAttribute(key, property, value, errors);
  property.category = value;
  // A wrong category is counted but stays stored.
  if (value != "external" && value != "internal") ++errors;
}

void GOPDFASetValueTypeAttribute(std::string_view key, GOPDFAValueTypeDesc& type, const std::string& value,
                                 std::int32_t& errors) {
  if (key == "type") {
    type.type = value;
  } else if (key == "namespaceURI") {
    type.namespaceURI = value;
  } else if (key == "prefix") {
    type.prefix = value;
  } else if (key == "description") {
    type.description = value;
  } else if (auto* field = GOPDFAParseItemPath(type.fields, key, "field[", "/pdfaField:", errors)) {
    // The key has lost its "field[n]/pdfaField:" by now, as the parser cuts this function's own
    // copy.
    GOPDFASetFieldAttribute(key, *field, value, errors);
  }
}

void GOPDFASetSchemaAttribute(std::string_view key, GOPDFASchemaDesc& schema, const std::string& value,
                              std::int32_t& errors) {
  if (key == "namespaceURI") {
    schema.namespaceURI = value;
  } else if (key == "prefix") {
    schema.prefix = value;
  } else if (key == "schema") {
    schema.schema = value;
  } else if (key.starts_with("property[")) {
    if (auto* property = GOPDFAParseItemPath(schema.properties, key, "property[", "/pdfaProperty:", errors)) {
      GOPDFASetPropertyAttribute(key, *property, value, errors);
    }
  } else if (auto* type = GOPDFAParseItemPath(schema.valueTypes, key, "valueType[", "/pdfaType:", errors)) {
    GOPDFASetValueTypeAttribute(key, *type, value, errors);
  }
}

// Who describes the schema that identifies PDF/A has to describe it as it is.
void CheckIdentification(const GOPDFASchemaDesc& schema, std::int32_t& errors) {
  if (schema.prefix.value_or("") != "pdfaid") ++errors;
  constexpr std::pair<const char*, const char*> kTypes[] = {
      {"part", "Integer"}, {"amd", "Text"}, {"conformance", "Text"}};
  for (const auto& [name, type] : kTypes) {
    const GOPDFAPropertyDesc* property = GOPDFAFindDescByName(schema.properties, name);
    // A property that is not described is no error, but one described without type or category is,
    // since a missing entry reads as empty. Both being wrong counts once.
    if (property && (property->valueType.value_or("") != type || property->category.value_or("") != "internal")) {
      ++errors;
    }
  }
}

}  // namespace

void GOPDFAReadExtensionSchemas(GOPDFASchemaSet& schemas, const GOXMPMetadata& xmp, std::int32_t& errors) {
  for (GOXMPPropertyIterator leaf(xmp, GOXMPPropertyIterator::kLeaves, GOPDFANamespaceOf("pdfaExtension"));
       leaf.Next();) {
    if (leaf.GetCurrent().options & TXMPMeta::kIsArray) continue;  // an empty list, as ConTeXt gives each schema
    std::string_view path = leaf.GetCurrent().path;
    if (auto* schema = GOPDFAParseItemPath(schemas, path, "pdfaExtension:schemas[", "/pdfaSchema:", errors)) {
      GOPDFASetSchemaAttribute(path, *schema, leaf.GetCurrent().value, errors);
    }
  }
  // This has to wait for the end of the loop, because type and category of a property come from
  // separate leaves.
  if (const auto* schema = GOPDFAFindSchemaByURI(schemas, GOXMPSchema::kPDFA)) CheckIdentification(*schema, errors);
}
