/*
 * Fills a set of schema descriptions from the leaves of the PDF/A extension schemas in XMP
 * metadata and counts what does not fit. A Reader takes the leaves one at a time: Enter strips an
 * array step from the front of the path and finds the record for its index, and the setters store
 * the value under the name that remains. A leaf that does not fit adds to the caller's counter and
 * the reading goes on. After the last leaf, the schema found under kPDFA gets a check of its own.
 */
#include <cstdlib>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

namespace {

// Reads the paths of the leaves below the array of descriptions, such as
// "pdfaExtension:schemas[1]/pdfaSchema:property[2]/pdfaProperty:name".
class Reader {
 public:
  Reader(GOPDFASchemaSet& schemas, std::int32_t& errors) : schemas_(schemas), errors_(errors) {}

  void Read(std::string_view path, const std::string& value) {
    // The example above leaves "property[2]/pdfaProperty:name" for schema 1, and after the next
    // Enter "name" for its property 2.
    if (GOPDFASchemaDesc* schema = Enter(schemas_, path, "pdfaExtension:schemas[", "/pdfaSchema:")) {
      SetSchema(*schema, path, value);
    }
  }

 private:
  // The record of the item; the path is then the rest.
  template <class T>
  T* Enter(std::map<std::uint32_t, T>& items, std::string_view& path, std::string_view array, std::string_view child) {
    if (path.starts_with(array)) {
      const std::string index(path.substr(array.size()));
      char* end = nullptr;
      const long number = std::strtol(index.c_str(), &end, 0);
      const std::size_t close = path.find(']', array.size());
      // The path stays whole unless a number, the closing bracket and the child's prefix are
      // there.
      if (end != index.c_str() && close != path.npos && path.substr(close + 1).starts_with(child)) {
        path.remove_prefix(close + 1 + child.size());
        // The first leaf of an item makes its record and later ones find it again, so their order
        // does not matter.
        return &items[static_cast<std::uint32_t>(number)];
      }
    }
    // Counted here, so callers just skip a null result.
    ++errors_;
    return nullptr;
  }

  void SetSchema(GOPDFASchemaDesc& schema, std::string_view key, const std::string& value) {
    if (key == "namespaceURI") {
      schema.namespaceURI = value;
    } else if (key == "prefix") {
      schema.prefix = value;
    } else if (key == "schema") {
      schema.schema = value;
    } else if (key.starts_with("property[")) {
      if (auto* property = Enter(schema.properties, key, "property[", "/pdfaProperty:")) {
        SetProperty(*property, key, value, true);
      }
    } else if (key.starts_with("valueType[")) {
      if (auto* type = Enter(schema.valueTypes, key, "valueType[", "/pdfaType:")) SetValueType(*type, key, value);
    } else {
      ++errors_;
    }
  }

  // Fields of value types come here too, but have no category: with hasCategory false that key
  // ends in the error count.
  void SetProperty(GOPDFAPropertyDesc& property, std::string_view key, const std::string& value, bool hasCategory) {
    if (key == "name") {
      property.name = value;
    } else if (key == "valueType") {
      property.valueType = value;
    } else if (key == "description") {
      property.description = value;
    } else if (key == "category" && hasCategory) {
      property.category = value;
      // An unexpected category is stored as well as counted.
      if (value != "external" && value != "internal") ++errors_;
    } else {
      ++errors_;
    }
  }

  void SetValueType(GOPDFAValueTypeDesc& type, std::string_view key, const std::string& value) {
    if (key == "type") {
      type.type = value;
    } else if (key == "namespaceURI") {
      type.namespaceURI = value;
    } else if (key == "prefix") {
      type.prefix = value;
    } else if (key == "description") {
      type.description = value;
    } else if (key.starts_with("field[")) {
      if (auto* field = Enter(type.fields, key, "field[", "/pdfaField:")) SetProperty(*field, key, value, false);
    } else {
      ++errors_;
    }
  }

  GOPDFASchemaSet& schemas_;
  std::int32_t& errors_;
};

// Who describes the schema that identifies PDF/A has to describe it as it is.
void CheckIdentification(const GOPDFASchemaDesc& schema, std::int32_t& errors) {
  // A missing prefix counts like a wrong one.
  if (schema.prefix.value_or("") != "pdfaid") ++errors;
  constexpr std::pair<const char*, const char*> kTypes[] = {
      {"part", "Integer"}, {"amd", "Text"}, {"conformance", "Text"}};
  for (const auto& [name, type] : kTypes) {
    const GOPDFAPropertyDesc* property = GOPDFAFindDescByName(schema.properties, name);
    // A property that is not described passes. One that is adds at most one error, even if both
    // its type and its category differ.
    if (property && (property->valueType.value_or("") != type || property->category.value_or("") != "internal")) {
      ++errors;
    }
  }
}

}  // namespace

void GOPDFAReadExtensionSchemas(GOPDFASchemaSet& schemas, const GOXMPMetadata& xmp, std::int32_t& errors) {
  Reader reader(schemas, errors);
  TXMPIterator leaf(*xmp.GetMeta(), GOPDFANamespaceOf("pdfaExtension"), TXMPIterator::kJustLeafNodes);
  while (leaf.Next()) reader.Read(leaf.GetPath(), leaf.GetValue());
  // Has to wait for the end of the loop, as the prefix and the properties arrive as separate
  // leaves.
  if (const auto* schema = GOPDFAFindSchemaByURI(schemas, GOXMPSchema::kPDFA)) CheckIdentification(*schema, errors);
}
