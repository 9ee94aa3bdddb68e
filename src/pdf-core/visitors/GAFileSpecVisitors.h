#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/graph/GAVisitor.h"

class GPathName;

// File specifications: visitors for GAObject::Traverse, to be asked after the walk.

// Counts the streams whose data lie in another file.
class GAVCheckExternalStreams final : public GAVisitor {
 public:
  // Whether "F" of a stream's dictionary names a file, as a string or as a file specification dictionary.
  static bool HasExternalFile(const GADict& streamDict);
  std::int32_t GetCount() const { return count_; }
  void VisitStream(const GAStream& stream) override;

 private:
  std::int32_t count_ = 0;
};

// The file that has the data of a stream, encoded as the stream's "FFilter" says. A document must not bring the other
// files of this machine into its copy: only those in the folder that the preference "Folder" of the section
// "ExternalData" names, or below it, are read; without one, none. Throws 1000182 for others.
std::unique_ptr<GInStream> GAOpenExternalFile(const GADict& streamDict, const GPathName& document);

// Counts the dictionaries that say or show they are file specifications and fit both modes; others count none.
class GAVCheckFileSpecs final : public GAVisitor {
 public:
  enum URLMode : std::int32_t { kNoURLs = 0, kOnlyURLs = 1 };
  enum EmbeddingMode : std::int32_t { kEmbedded = 0, kNotEmbedded = 1, kEmbeddedOrNot = 2 };

  GAVCheckFileSpecs(std::int32_t urlMode, std::int32_t embeddingMode)
      : urlMode_(urlMode), embeddingMode_(embeddingMode) {}
  static bool IsFileSpec(const GADict& dict);
  std::int32_t GetCount() const { return count_; }
  void VisitDict(const GADict& dict) override;

 private:
  std::int32_t urlMode_;
  std::int32_t embeddingMode_;
  std::int32_t count_ = 0;
};

// Adds "F" and "UF" to the caller's list, once each, when a file specification that is no URL lacks that key.
class GAVCheckFileSpecKeys final : public GAVisitor {
 public:
  explicit GAVCheckFileSpecKeys(GTable<GBuffer>& missingKeys) : missingKeys_(missingKeys) {}
  void VisitDict(const GADict& dict) override;

 private:
  GTable<GBuffer>& missingKeys_;
};

// Gives file specifications that are no URLs the one of "F" and "UF" that they lack, from the other.
class GAVCompleteFileSpecs final : public GAVisitor {
 public:
  bool HasChanged() const { return hasChanged_; }
  void VisitDict(const GADict& dict) override;

 private:
  bool hasChanged_ = false;
};
