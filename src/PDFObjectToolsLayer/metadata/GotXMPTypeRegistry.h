#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"
#include "PDFObjectToolsLayer/metadata/GotXMPTypeCheck.h"

class GOXMPMetadata;

// The types of values that the predefined XMP schemas give their properties.
class GotXMPTypeRegistry {
 public:
  struct InvalidProperty {
    std::string name;  // with its prefix
    std::string requiredType;
    bool isMendedByWriting;  // the toolkit reads what is stored as if it were of that type
  };

  GotXMPTypeRegistry();

  // "Date", "ResourceRef", "seq bag Text"; null for a name that it does not know.
  GotXMPTypeCheckHandle ResolveType(const std::string& name);
  // Empty for an unknown property. Names are without prefix.
  std::string GetPropertyTypeName(const std::string& schema, const std::string& name) const;
  GotXMPTypeCheck::Result CheckProperty(const GOXMPMetadata& xmp, const std::string& schema,
                                        const std::string& name) const;
  std::vector<InvalidProperty> FindInvalidProperties(const GOXMPMetadata& xmp) const;

 private:
  void RegisterBuiltinTypes();
  void RegisterStandardSchemas();
  void RegisterValueTypes(const GOPDFAValueTypes& types);
  void RegisterSchemas(const GOPDFASchemaSet& schemas);
  void DefineProperty(const std::string& schema, const std::string& name, const std::string& type);

  std::map<std::string, GotXMPTypeCheckHandle> types_;
  std::multimap<std::pair<std::string, std::string>, std::string> properties_;  // a further type is allowed too
};
