#pragma once

#include <memory>
#include <set>
#include <string>

#include "PDFObjectLayer/metadata/GOPDFASchemas.h"

// Ready-made schema descriptions of the library's resource folder, for metadata that use properties without describing
// them.
class GOPDFASchemaLibrary {
 public:
  explicit GOPDFASchemaLibrary(GOPDFAStandard standard = GOPDFAStandard::kPDFA2);
  ~GOPDFASchemaLibrary();

  // Adds descriptions of what the metadata use and nobody describes, but for what no description can tell, and
  // takes out what no description can allow; whether there was any of it.
  bool Complete(GOXMPMetadata& xmp) const;
  // The same for these namespaces alone.
  bool Complete(GOXMPMetadata& xmp, const std::set<std::string>& namespaces) const;

 private:
  bool Complete(GOXMPMetadata& xmp, const std::set<std::string>* namespaces) const;
  bool AddMissing(GOXMPMetadata& xmp, const std::set<std::string>* namespaces, bool withSchemas) const;
  bool AddDescription(const std::string& uri, GOXMPMetadata& xmp) const;
  // For a namespace that is not in the library, still without its properties.
  bool AddCustomDescription(const std::string& uri, const std::set<std::string>& names, GOXMPMetadata& xmp) const;
  // Adds a property to the description of its schema that the metadata have at that place.
  bool AddProperty(std::uint32_t place, const GOPDFASchemaDesc& described, const std::string& name,
                   GOXMPMetadata& xmp) const;

  // Read when the first metadata lack one, which is rare: the file is long. Null when it is missing or can't be read.
  const GOXMPMetadata* GetDescriptions() const;

  GOPDFAStandard standard_;
  mutable std::unique_ptr<GOXMPMetadata> descriptions_;
  mutable GOPDFASchemaSet schemas_;  // that these describe
  mutable bool isRead_ = false;
};
