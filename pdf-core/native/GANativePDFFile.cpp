#include "pdf-core/native/GANativePDFFile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GSharedFile.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"

namespace {

constexpr std::int32_t kWindow = 256 * 1024;

}  // namespace

GANativePDFFile::GANativePDFFile(const GPathName& path)
    : path_(path), file_(std::make_shared<const GSharedFile>(path, GSharedFile::kRead)), length_(file_->GetLength()) {}

GANativePDFFile::~GANativePDFFile() = default;

std::unique_ptr<GInStream> GANativePDFFile::OpenStreamAt(std::int64_t offset) {
  return std::make_unique<GPartialInStream>(std::make_unique<GFileInStream>(file_), offset, -1);
}

std::int64_t GANativePDFFile::GetLength() { return length_; }

std::int32_t GANativePDFFile::ReadAt(std::int64_t offset, std::uint8_t* out, std::int32_t count) {
  std::int32_t done = 0;
  while (done < count) {
    const std::int64_t got = offset < 0 ? 0 : file_->ReadAt(offset + done, out + done, count - done);
    if (got < 1) break;
    done += static_cast<std::int32_t>(got);
  }
  return done;
}

bool GANativePDFFile::Seek(std::int64_t offset) {
  position_ = offset;
  return true;
}

std::int32_t GANativePDFFile::Write(const GBuffer& data) {
  GSharedFile file(path_, GSharedFile::kWrite);
  file.WriteAt(position_, data.GetData(), data.GetLength());
  file.Close();
  position_ += data.GetLength();
  length_ = std::max(length_, position_);
  window_.SetLength(0);
  return data.GetLength();
}

const std::uint8_t* GANativePDFFile::GetWindow(std::int64_t offset, std::int32_t wanted, std::int32_t& have) {
  have = 0;
  if (offset < 0 || offset >= length_) return nullptr;
  wanted = static_cast<std::int32_t>(std::min<std::int64_t>(wanted, length_ - offset));
  if (offset < windowStart_ || offset + wanted > windowStart_ + window_.GetLength()) {
    const std::int32_t size =
        static_cast<std::int32_t>(std::min<std::int64_t>(std::max(wanted, kWindow), length_ - offset));
    window_.SetLength(size);
    window_.SetLength(ReadAt(offset, window_.GetWritable(), size));
    windowStart_ = offset;
  }
  const std::int64_t at = offset - windowStart_;
  have = static_cast<std::int32_t>(window_.GetLength() - at);
  return window_.GetData() + at;
}
