#pragma once

#include "VeltracePDFCoreLayer/format/DataValue.h"
#include "VeltracePDFCoreLayer/manager/GvwStreamFilter.h"
#include "pdf-core/objects/GADoc.h"

// The private data of a document's certification record: streams in the catalogue, under "VT2" / "PrivateData".
class GvwPrivateDataReaderWriter final : public VT2::PrivateDataReaderWriter {
 public:
  explicit GvwPrivateDataReaderWriter(const GADoc& doc);

  // For data that are written from now on.
  void SetPrivateDataFilter(const GvwStreamFilter& filter) { filter_ = filter; }
  const GvwStreamFilter& GetPrivateDataFilter() const { return filter_; }

  std::string Read(const std::string& key) override;
  void Write(const std::string& key, const std::string& data) override;
  void Remove(const std::string& key) override;
  std::set<std::string> GetKeys() override;

  // An empty handle when there is none.
  GADict GetPrivateDataDict(bool create) const;

 private:
  GADict GetVT2Dict(bool create) const;
  void PruneEmptyPrivateData() const;

  GADoc doc_;
  GvwStreamFilter filter_;
};
