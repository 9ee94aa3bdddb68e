#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

class GFileBase;

// An open file that its readers hold together; it closes with the last of them.
using GSharedFile = std::shared_ptr<const GFileBase>;

// Reads a file. Clones share the open file and keep positions of their own.
class GFileInStream final : public GInStream {
 public:
  explicit GFileInStream(const GPathName& path);
  explicit GFileInStream(GSharedFile file);
  ~GFileInStream() override;
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t Read(GBuffer& out, std::int32_t count) override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override;
  std::int64_t GetLength() const;
  std::int64_t GetPosition() const { return position_; }
  const GSharedFile& GetFile() const { return file_; }

 private:
  std::int64_t GetRest(std::int64_t wanted) const;

  GSharedFile file_;
  std::int64_t position_ = 0;
  mutable std::int64_t length_ = 0;  // as far as known; files only grow while they are read
};

// Writes a file, made with its folders when missing. Without truncation it writes over the old bytes from the start;
// Skip leads to bytes that are to be patched, or behind the end. Nothing is buffered.
class GFileOutStream final : public GOutStream {
 public:
  GFileOutStream(const GPathName& path, bool truncate);
  explicit GFileOutStream(std::shared_ptr<GFileBase> file);
  ~GFileOutStream() override;
  std::int32_t WriteBytes(const void* data, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override;
  // Until the bytes are on the disk.
  void Sync();
  // Reports what closing finds; the destructor closes silently.
  void Close();
  std::int64_t GetPosition() const override { return position_; }
  std::int64_t GetLength() const;
  // Cuts the file, for taking back what was appended.
  void SetLength(std::int64_t length);
  const std::shared_ptr<GFileBase>& GetFile() const { return file_; }

 private:
  std::shared_ptr<GFileBase> file_;
  std::int64_t position_ = 0;
};
