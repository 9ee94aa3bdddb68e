#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <unordered_map>

#include "pdf-core/file/GAXRef.h"
#include "pdf-core/native/GANativePDFTempFile.h"

// The changes to a document since it was loaded, over the table of its file: which objects are new, changed or deleted,
// with the text of those that had to leave memory in a temporary store. The file itself stays as it is.
class GANativeXRefUpdate final : public GAXRef {
 public:
  explicit GANativeXRefUpdate(std::unique_ptr<GAXRefOriginal> base);

  GAObjRef GetReferenceInUse(std::uint32_t number) const override;
  std::int64_t GetObjectOffset(const GAObjRef& ref) const override;
  GAObjRef GetFirstObjectInFile() const override { return base_->GetFirstObjectInFile(); }
  std::unique_ptr<GInStream> OpenObjectData(const GAObjRef& ref, bool& needsDecryption) override;
  std::unique_ptr<GOutStream> OpenObjectWriter(const GAObjRef& ref) override;
  std::unique_ptr<GOutStream> OpenPatchStream(const GAObjRef& ref, const GBuffer& key) override;
  std::unique_ptr<GInStream> OpenTrailerData() override { return base_->OpenTrailerData(); }
  GAObjRef TakeFreeObject() override;
  bool ReturnFreeObject(const GAObjRef& ref) override;
  std::uint32_t GetHighestObjectNumber() const override { return highestNumber_; }
  std::uint32_t GetBaseHighestObjectNumber() const override { return base_->GetHighestObjectNumber(); }
  bool IsObjectInUse(const GAObjRef& ref) const override;
  void GetFreeObjects(std::vector<GAObjRef>& free) const override;
  bool HasInUseEntry(const GAObjRef& ref) const override { return base_->HasInUseEntry(ref); }
  bool IsObjectChanged(const GAObjRef& ref) const override { return changed_.count(ref) != 0; }
  bool IsObjectCompressed(const GAObjRef& ref) const override;
  bool IsFromXRefStream(const GAObjRef& ref) const override;
  GAObjRef GetObjectStreamOf(const GAObjRef& ref) const override { return base_->GetObjectStreamOf(ref); }
  void GetObjectStreams(std::vector<GAObjRef>& streams) const override { base_->GetObjectStreams(streams); }
  void GetXRefStreams(std::vector<GAObjRef>& streams) const override { base_->GetXRefStreams(streams); }
  bool HasClassicSection() const override { return base_->HasClassicSection(); }
  const std::vector<std::int64_t>& GetRevisionEnds() const override { return base_->GetRevisionEnds(); }
  GAObject GetTrailer() const override { return base_->GetTrailer(); }
  GAXRefOriginal& GetTableAsRead() override { return *base_; }

  // After entries were added to the table of the file; only before the first change.
  void TakeBaseAgain();

  GANativePDFTempFile& GetStore() { return store_; }
  // Objects whose text the temporary store holds.
  void GetStoredObjects(std::vector<GAObjRef>& objects) const {
    for (const auto& item : stored_) objects.push_back(item.first);
  }

 private:
  class ObjectWriter;
  bool IsCreated(const GAObjRef& ref) const {
    const auto found = created_.find(ref.GetNumber());
    return found != created_.end() && found->second == ref.generation;
  }
  bool IsNewOrChanged(const GAObjRef& ref) const { return IsCreated(ref) || changed_.count(ref); }

  std::unique_ptr<GAXRefOriginal> base_;
  GANativePDFTempFile store_;
  std::uint32_t fileHighest_ = 0;  // that the file may refer to
  std::uint32_t highestNumber_ = 0;
  std::unordered_map<GAObjRef, bool> freed_;  // true: existed in the file
  std::set<GAObjRef> freedInOrder_;
  std::unordered_map<GAObjRef, char> changed_;
  std::unordered_map<std::uint32_t, std::uint16_t> created_;  // generation by number
  std::unordered_map<GAObjRef, GSharedObject<const GAStreamData>> stored_;
};
