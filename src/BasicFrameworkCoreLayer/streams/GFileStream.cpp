/*
 * Reads and writes files through positions that each stream keeps for itself: every transfer names
 * its offset, so clones can share one open file without disturbing each other. The reader
 * remembers the file's length and asks again only when the known one is too small for a request.
 * The writer passes each call straight to the file.
 */
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

GFileInStream::GFileInStream(const GPathName& path)
    : GFileInStream(std::make_shared<const GFileBase>(path, GFileBase::kRead)) {}
GFileInStream::GFileInStream(GSharedFile file) : file_(std::move(file)) {}
GFileInStream::~GFileInStream() = default;

std::unique_ptr<GInStream> GFileInStream::Clone() const {
  auto clone = std::make_unique<GFileInStream>(file_);
  clone->position_ = position_;
  clone->length_ = length_;
  return clone;
}

std::int64_t GFileInStream::GetLength() const { return length_ = file_->GetLength(); }

// Bytes left, up to `wanted`, which must not be negative. At position 100 with a known length of
// 0, a wish for 50 asks the file; if that has 120 bytes, the answer is 20.
std::int64_t GFileInStream::GetRest(std::int64_t wanted) const {
  if (wanted > length_ - position_) GetLength();
  return std::clamp<std::int64_t>(length_ - position_, 0, wanted);
}

std::int32_t GFileInStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  if (count < 1) return -1;
  const std::int64_t read = file_->ReadAt(position_, out, count);
  position_ += read;
  return read > 0 ? static_cast<std::int32_t>(read) : -1;
}

std::int32_t GFileInStream::Read(GBuffer& out, std::int32_t count) {
  // A count that the file cannot fill takes no memory.
  constexpr std::int32_t kHarmless = 1 << 16;
  // At least 65536 stays, even with less left, so the read itself finds the end. Asking for a
  // billion bytes with 5000 left reserves room for 65536.
  if (count > kHarmless) count = std::max(kHarmless, static_cast<std::int32_t>(GetRest(count)));
  return GInStream::Read(out, count);
}

std::int64_t GFileInStream::Skip(std::int64_t count) {
  const std::int64_t skipped = count > 0 ? GetRest(count) : 0;
  position_ += skipped;
  return skipped;
}

void GFileInStream::Rewind() { position_ = 0; }

GFileOutStream::GFileOutStream(const GPathName& path, bool truncate) {
  GFileSystem::CheckAbsolutePath(path);
  std::uint32_t mode = GFileBase::kWrite | GFileBase::kCreate | GFileBase::kUsualRights;
  if (truncate) mode |= GFileBase::kTruncate;
  file_ = std::make_shared<GFileBase>(path, mode);
}

GFileOutStream::GFileOutStream(std::shared_ptr<GFileBase> file) : file_(std::move(file)) {}
GFileOutStream::~GFileOutStream() = default;

std::int32_t GFileOutStream::WriteBytes(const void* data, std::int32_t count) {
  if (count < 1) return 0;
  file_->WriteAt(position_, data, count);
  // Moves only after the write came back; an exception leaves the position where it was.
  position_ += count;
  return count;
}

std::int64_t GFileOutStream::Skip(std::int64_t count) {
  // Touches no byte of the file; the next write simply starts further on.
  position_ += count;
  return count;
}

void GFileOutStream::Rewind() { position_ = 0; }
void GFileOutStream::Sync() { file_->Sync(); }
void GFileOutStream::Close() { file_->Close(); }
std::int64_t GFileOutStream::GetLength() const { return file_->GetLength(); }
void GFileOutStream::SetLength(std::int64_t length) { file_->SetLength(length); }
