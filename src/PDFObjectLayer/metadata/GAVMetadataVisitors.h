#pragma once

#include "PDFObjectLayer/metadata/GOPDFASchemaLibrary.h"
#include "pdf-core/graph/GAVisitor.h"

// Questions about all metadata streams of a document, and their repair: to be run over its objects with
// GAVTraverseDeep.

// Counts packets whose header has an attribute that is no longer allowed.
class GAVCheckDeprecatedXMPAttr final : public GAVisitor {
 public:
  void VisitStream(const GAStream& stream) override;
  std::int32_t GetCount() const { return count_; }

 private:
  std::int32_t count_ = 0;
};

// Counts those that are stored with a filter.
class GAVCheckMetadataFilter final : public GAVisitor {
 public:
  void VisitStream(const GAStream& stream) override;
  std::int32_t GetCount() const { return count_; }

 private:
  std::int32_t count_ = 0;
};

class GAVCheckMetadataWellFormed final : public GAVisitor {
 public:
  void VisitStream(const GAStream& stream) override;
  std::int32_t GetCount() const { return count_; }  // of those that are not

 private:
  std::int32_t count_ = 0;
};

// Repairs metadata that are not well-formed; what can't be repaired is removed when that is wanted.
class GAVRemoveNonWellFormedMetadata final : public GAVisitor {
 public:
  explicit GAVRemoveNonWellFormedMetadata(bool remove) : remove_(remove) {}
  void VisitDict(const GADict& dict) override;
  std::int32_t GetRemovedCount() const { return removed_; }
  std::int32_t GetRepairedCount() const { return repaired_; }

 private:
  bool remove_;
  std::int32_t removed_ = 0, repaired_ = 0;
};

// Counts what PDF/A does not allow: properties that no schema describes, old names of others among them, faulty
// descriptions, other prefixes than those it asks for.
class GAVCheckPDFAXMPSchemas final : public GAVisitor {
 public:
  explicit GAVCheckPDFAXMPSchemas(GOPDFAStandard standard) : standard_(standard) {}
  void VisitStream(const GAStream& stream) override;
  std::int32_t GetCount() const { return count_; }

 private:
  GOPDFAStandard standard_;
  std::int32_t count_ = 0;
};

// Describes what it can of the schemas that metadata use without description, and gives the descriptions the prefixes
// that PDF/A asks for, and properties their present names. The catalog's own metadata are left to the document.
class GAVChangePDFAXMPSchemas final : public GAVisitor {
 public:
  explicit GAVChangePDFAXMPSchemas(GOPDFAStandard standard = GOPDFAStandard::kPDFA2) : library_(standard) {}
  // Whether to write the metadata anew mends the packet that they were read from.
  static bool NeedsStandardNames(const GOXMPMetadata& xmp, const GBuffer& packet);
  void VisitArray(const GAArray& array) override;
  void VisitDict(const GADict& dict) override;
  std::int32_t GetCount() const { return count_; }  // of changed streams

 private:
  bool ChangeStream(GAObject& object);

  GOPDFASchemaLibrary library_;
  std::int32_t count_ = 0;
};
