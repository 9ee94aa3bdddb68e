/*
 * Gives access to a PDF file on disk through kept windows, and notices when somebody else changes
 * the file. GetWindow finds the place for an offset, fills it through ReadAt if needed and returns
 * a pointer into it. The identity and length taken at opening are what later checks compare with;
 * Write renews them, so that the file's own writing doesn't count as foreign. HasOtherContent uses
 * the same windows as a record of what was read.
 */
#include "pdf-core/native/GANativePDFFile.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"

namespace {

constexpr std::int32_t kOverlap = 1024;  // for what begins in a block and ends behind it
constexpr std::int64_t kBlocks = 2039;   // a prime, so that evenly spaced blocks don't meet
constexpr std::int32_t kKeptRoom = 1 << 18;

}  // namespace

GANativePDFFile::GANativePDFFile(const GPathName& path)
    : GANativePDFFile(std::make_shared<const GFileBase>(path, GFileBase::kRead)) {}

// The order of the members matters: the path is read before `file` is moved from, and the identity
// and length come from `file_` after that.
GANativePDFFile::GANativePDFFile(GSharedFile file)
    : path_(file->GetPathName()), file_(std::move(file)), identity_(file_->GetIdentity()), length_(file_->GetLength()) {
  if (!identity_.Exists()) throw GSimpleException(GErrorCode::kReadFailed);  // it would always seem overwritten
}

GANativePDFFile::~GANativePDFFile() = default;

std::unique_ptr<GInStream> GANativePDFFile::OpenStreamAt(std::int64_t offset) {
  return std::make_unique<GPartialInStream>(std::make_unique<GFileInStream>(file_), offset, -1);
}

std::int64_t GANativePDFFile::GetLength() { return length_; }

bool GANativePDFFile::WasOverwritten() const { return file_->GetIdentity() != identity_; }

bool GANativePDFFile::WasReplaced() const {
  // Asks by path, whereas WasOverwritten asks the open file. A path that leads nowhere any more
  // doesn't count as replaced.
  const GFileIdentity now = GFileIdentity::OfPath(path_);
  return now.Exists() && now != identity_;
}

bool GANativePDFFile::HasOtherContent() {
  if (!WasOverwritten()) return false;
  // Reads a window's range again and compares. A place that was never filled has no bytes and so
  // never differs.
  const auto isOther = [this](const Window& window) {
    GBuffer now;
    now.SetLength(window.bytes.GetLength());
    return ReadAt(window.start, now.GetWritable(), now.GetLength()) < now.GetLength() || now != window.bytes;
  };
  return file_->GetLength() != length_ || isOther(large_) || std::ranges::any_of(blocks_, isOther);
}

// Goes on after short reads, so fewer bytes than `count` mean the end of the file, a failure or a
// negative offset.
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
  // Writes through a handle of its own, as the one from the path constructor is open for reading
  // only.
  GFileBase file(path_, GFileBase::kWrite);
  file.WriteAt(position_, data.GetData(), data.GetLength());
  file.Close();
  position_ += data.GetLength();
  // Writing inside the file leaves its length alone; 200 bytes at 900 make a file of 1000 bytes
  // 1100 long.
  length_ = std::max(length_, position_);
  // Pointers that GetWindow returned into these blocks end here. The next call sizes the table
  // anew for the new length.
  blocks_.clear();
  identity_ = file_->GetIdentity();
  return data.GetLength();
}

// The pointer holds until a later call refills the same window or Write drops the blocks. `have`
// may be more than was wanted, and is less only at the end of the file.
const std::uint8_t* GANativePDFFile::GetWindow(std::int64_t offset, std::int32_t wanted, std::int32_t& have) {
  have = 0;
  if (offset < 0 || offset >= length_) return nullptr;
  wanted = static_cast<std::int32_t>(std::min<std::int64_t>(wanted, length_ - offset));
  if (blocks_.empty()) blocks_.resize(static_cast<std::size_t>(std::min(length_ / kBlock + 1, kBlocks)));
  const bool isLarge = wanted > kBlock;
  Window& window = isLarge ? large_ : blocks_[static_cast<std::size_t>(offset / kBlock % kBlocks)];
  if (isLarge || offset < window.start || offset + wanted > window.start + window.bytes.GetLength()) {
    const std::int64_t start = isLarge ? offset : offset - offset % kBlock;
    // For 100 bytes at 5000 the window runs from 4096 to 9216, and 4216 bytes are usable. For 4000
    // bytes at 8000 it is stretched to 12000.
    const std::int64_t end = std::min(std::max(offset + wanted, start + kBlock + kOverlap), length_);
    const std::int32_t size = static_cast<std::int32_t>(end - start);
    GBuffer bytes = std::exchange(window.bytes, GBuffer());  // nothing half read stays
    if (bytes.GetCapacity() > kKeptRoom) bytes.Release();    // one large object was enough
    bytes.SetLength(size);
    // A file that shrank meanwhile must not read as one whose objects are missing.
    if (ReadAt(start, bytes.GetWritable(), size) < size) throw GSimpleException(GErrorCode::kReadFailed);
    window = {std::move(bytes), start};
  }
  have = static_cast<std::int32_t>(window.start + window.bytes.GetLength() - offset);
  return window.bytes.GetData() + (offset - window.start);
}
