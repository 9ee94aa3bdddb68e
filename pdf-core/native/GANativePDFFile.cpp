/*
 * Serves a PDF on disk as independent streams, as direct reads and as pointers into a small cache
 * of file windows. Reading goes through one shared handle; Write opens the file by its path each
 * time, puts the data at the position that Seek set, moves that position on and empties the cache,
 * so pointers from GetWindow do not outlive a write.
 */
#include "pdf-core/native/GANativePDFFile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GSharedFile.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"

namespace {

constexpr std::int32_t kWindow = 64 * 1024;
constexpr std::size_t kWindows = 16;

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
    // A short read is continued behind what has arrived, until count is reached or nothing more
    // comes. A result below count means that no more could be read, and a negative offset gives 0.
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
  windows_.clear();
  return data.GetLength();
}

const std::uint8_t* GANativePDFFile::GetWindow(std::int64_t offset, std::int32_t wanted, std::int32_t& have) {
  have = 0;
  if (offset < 0 || offset >= length_) return nullptr;
  // Near the end less is on offer: at offset 90 of 100 bytes a wish for 64 becomes 10, and the
  // caller must look at have.
  wanted = static_cast<std::int32_t>(std::min<std::int64_t>(wanted, length_ - offset));
  ++useCount_;
  Window* window = nullptr;
  for (Window& candidate : windows_) {
    // Only a window that holds the whole range will do; a partial overlap leads to a new read at
    // offset.
    if (offset >= candidate.start && offset + wanted <= candidate.start + candidate.bytes.GetLength()) {
      window = &candidate;
      break;
    }
  }
  if (!window) {
    if (windows_.size() < kWindows) {
      window = &windows_.emplace_back();
    } else {
      // The window unused for longest is overwritten, and with it whatever pointer was handed out
      // for it.
      window = &*std::min_element(windows_.begin(), windows_.end(),
                                  [](const Window& a, const Window& b) { return a.lastUse < b.lastUse; });
    }
    const std::int32_t size =
        static_cast<std::int32_t>(std::min<std::int64_t>(std::max(wanted, kWindow), length_ - offset));
    if (window->bytes.GetCapacity() > 4 * kWindow) window->bytes.Release();  // one large object was enough
    window->bytes.SetLength(size);
    const std::int32_t got = ReadAt(offset, window->bytes.GetWritable(), size);
    // Set before the throw, so that the window left in the cache covers only bytes that were read.
    window->bytes.SetLength(got);
    window->start = offset;
    // A file that shrank meanwhile must not read as one whose objects are missing.
    if (got < size) throw GSimpleException(GErrorCode::kReadFailed);
  }
  window->lastUse = useCount_;
  const std::int64_t at = offset - window->start;
  have = static_cast<std::int32_t>(std::max<std::int64_t>(0, window->bytes.GetLength() - at));
  return window->bytes.GetData() + at;
}
