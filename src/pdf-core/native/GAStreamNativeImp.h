#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/native/GAObjectNativeImp.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/security/GAStandardSecurity.h"

class GANativePDFFile;

// The stored bytes of a stream. Readers keep them alive, so an open reader never sees other bytes.
class GAStreamData : public GRefCount {
 public:
  virtual std::unique_ptr<GInStream> Open() const = 0;
  virtual std::int64_t GetLength() const = 0;
};

struct GAFileRange {
  std::int64_t offset = 0;
  std::int64_t length = 0;
};

// A stream of a document: a direct dictionary and stored bytes. Its data change only by making a new stream.
class GAStreamNativeImp final : public GAStreamImp, public GAObjectNativeImp {
 public:
  // Read from the file: the data begin at this position, their end is looked for when they are needed.
  GAStreamNativeImp(const GADict& dict, std::int64_t fileOffset) : dict_(dict), fileOffset_(fileOffset) {}
  GAStreamNativeImp(const GADict& dict, GSharedObject<const GAStreamData> data) : dict_(dict), data_(std::move(data)) {}

  GADict GetDict() override { return dict_; }
  void GetDecodedData(GBuffer& out) override;
  GAObjectImp* AsObjectImp() override { return this; }
  GAStreamImp* AsStream() override { return this; }
  std::unique_ptr<GInStream> GetInStream(bool decoded) override;
  void GetFilterChain(GTable<GAFilter>& filters) override;

  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  void SetCompressed(bool) override {}  // a stream never lies in an object stream
  std::uint32_t GetType() const override { return kGAStream; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

  void SetRawRef(const GAObjRef& ref) override;
  void SetObjectRef(const GAObjRef& ref) override;
  void SetLink(const GADocLinkRef& link) override;
  bool IsExclusive() const override;
  void ReleaseChildren() override;
  void Decrypt(const GAStandardSecurity& security) override;
  void CollectReferences(std::vector<GAObjRef>& references) const override;
  void WriteBody(GANativeWriter& writer) override;

  // The bytes inside the PDF, decrypted: never those of an external file.
  const GAStreamData& GetData() const;
  // Decoded, whatever file the dictionary may name.
  std::unique_ptr<GInStream> OpenOwnData();
  // How much it may decode to as an object stream. Objects take fifty times the room of their text.
  std::int64_t GetObjectStreamLimit() const { return (4 << 20) + 128 * GetData().GetLength(); }

  // Whether nothing but the end of the file ends its data.
  bool IsCutOff() const;

  // WriteBody in two halves, for a stream that stands in its file as it is to be written.
  GAFileRange WriteUpToData(GANativeWriter& writer);
  static void WriteFromData(GANativePDFFile& file, const GAFileRange& data, GANativeWriter& writer);

 private:
  GAObjectNativeImp& Dict() const { return *dict_.GetImp()->AsNative(); }
  // Length of the data that begin at fileOffset_: as the dictionary says if that is true, else up to their end.
  std::int64_t MeasureInFile(GANativePDFFile& file) const;
  // Metadata that were never encrypted, whatever the file says of them.
  bool IsReadableMetadata() const;
  std::uint32_t HashData() const;
  std::unique_ptr<GInStream> OpenRawData() const;
  std::unique_ptr<GInStream> Decode(std::unique_ptr<GInStream> raw);
  // Without a crypt filter that the written file has no use for.
  GADict GetWrittenDict() const;
  static void WriteFront(GANativeWriter& writer, const GADict& dict, std::int64_t length);

  GADict dict_;
  std::int64_t fileOffset_ = -1;
  mutable std::int64_t fileLength_ = -1;
  GACryptMethod storedMethod_ = kGACryptIdentity;  // of the bytes in the file
  GAObjRef keyRef_;                                // the reference that their key hangs on
  mutable GSharedObject<const GAStreamData> data_;
};
