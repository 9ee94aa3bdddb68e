/*
 * Keeps stream data for later reading, in memory while a common budget lasts and otherwise one
 * after another in a single temporary file. Each Store returns a handle from which any number of
 * streams can be opened, each with its own position. Streams share ownership of their data, and
 * file data shares the file, so both outlive the GANativePDFTempFile that made them. Stored ranges
 * are not rewritten, which is why readers need no copy.
 */
#include "pdf-core/native/GANativePDFTempFile.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

constexpr std::int64_t kMemoryLimit = 16 << 20;  // what all stored data together may take
constexpr std::int32_t kChunk = 256 * 1024;

}  // namespace

// The file, made when it is first needed. It has no name, so nothing stays behind whatever happens.
class GANativePDFTempFile::File {
 public:
  File() {
    GPathName path;
    GFileSystem::CreateUniqueFilePath(
        GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Nrv_xRefUpdate_XXXXX")), path);
    file_ = std::make_unique<GFileBase>(path, GFileBase::kRead | GFileBase::kWrite, true);
  }
  void Write(std::int64_t position, const void* data, std::int32_t count) { file_->WriteAt(position, data, count); }
  std::int64_t Read(std::int64_t position, void* out, std::int64_t count) const {
    return file_->ReadAt(position, out, count);
  }
  // Where the next data go. The Store methods move it after they have written.
  std::int64_t end = 0;

 private:
  std::unique_ptr<GFileBase> file_;
};

class GANativePDFTempFile::FileData final : public GAStreamData {
 public:
  FileData(std::shared_ptr<File> file, std::int64_t start, std::int64_t length)
      : file_(std::move(file)), start_(start), length_(length) {}
  std::unique_ptr<GInStream> Open() const override {
    // The stream takes a share of this object, so it stays readable after the caller has let go of
    // its handle.
    return std::make_unique<Stream>(GSharedObject<const FileData>(this), 0);
  }
  std::int64_t GetLength() const override { return length_; }

 private:
  // Positions count from the start of this data, and `start_` is added only when the file is read.
  class Stream final : public GInStream {
   public:
    Stream(GSharedObject<const FileData> data, std::int64_t position) : data_(std::move(data)), position_(position) {}
    // The copy begins where this stream stands and moves independently from then on.
    std::unique_ptr<GInStream> Clone() const override { return std::make_unique<Stream>(data_, position_); }
    std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
      // Cut off at the end of this data, since the file goes on with whatever was stored next.
      const std::int64_t wanted = std::min<std::int64_t>(count, data_->length_ - position_);
      if (wanted < 1) return -1;
      const std::int64_t got = data_->file_->Read(data_->start_ + position_, out, wanted);
      // The range lies within what was written, so getting nothing is a failure and must not pass
      // for the end.
      if (got < 1) throw GSimpleException(GErrorCode::kReadFailed);
      position_ += got;
      return static_cast<std::int32_t>(got);
    }
    std::int64_t Skip(std::int64_t count) override {
      // A negative count moves nothing, and one that is too large stops at the end: with 10 bytes
      // left, Skip(50) returns 10.
      const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, data_->length_ - position_);
      position_ += skipped;
      return skipped;
    }
    void Rewind() override { position_ = 0; }

   private:
    GSharedObject<const FileData> data_;
    std::int64_t position_;
  };

  std::shared_ptr<File> file_;
  std::int64_t start_;
  std::int64_t length_;
};

class GANativePDFTempFile::MemoryData final : public GAStreamData {
 public:
  explicit MemoryData(GBuffer bytes) : bytes_(std::move(bytes)) {}
  std::unique_ptr<GInStream> Open() const override {
    return std::make_unique<Stream>(GSharedObject<const MemoryData>(this), 0);
  }
  std::int64_t GetLength() const override { return bytes_.GetLength(); }

 private:
  class Stream final : public GInStream {
   public:
    Stream(GSharedObject<const MemoryData> data, std::int32_t position) : data_(std::move(data)), position_(position) {}
    std::unique_ptr<GInStream> Clone() const override { return std::make_unique<Stream>(data_, position_); }
    std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override {
      std::int32_t have;
      // Built on Peek, so both agree on where the data end. With nothing left `taken` is 0, which
      // is reported as -1.
      const std::uint8_t* bytes = Peek(have);
      const std::int32_t taken = std::min(count, have);
      if (taken < 1) return -1;
      std::copy_n(bytes, taken, out);
      position_ += taken;
      return taken;
    }
    void Rewind() override { position_ = 0; }
    // Gives direct access to the stored bytes without moving. They don't change while the stream
    // holds its data, so the pointer stays good even after Consume.
    const std::uint8_t* Peek(std::int32_t& have) override {
      have = data_->bytes_.GetLength() - position_;
      return have > 0 ? data_->bytes_.GetData() + position_ : nullptr;
    }
    // Doesn't check the count; callers stay within the `have` that Peek gave them.
    void Consume(std::int32_t count) override { position_ += count; }

   private:
    GSharedObject<const MemoryData> data_;
    std::int32_t position_;
  };

  GBuffer bytes_;
};

GANativePDFTempFile::GANativePDFTempFile() = default;
GANativePDFTempFile::~GANativePDFTempFile() = default;

// Tells small data from large by the first chunk. If that comes back short it holds everything,
// and the other Store chooses the place. Data of 256 KiB or more go to the file at once, whatever
// the budget, so they are never in memory as a whole.
GSharedObject<const GAStreamData> GANativePDFTempFile::Store(GInStream& data) {
  GBuffer chunk;
  if (ReadFully(data, chunk, kChunk) < kChunk) return Store(chunk);
  if (!file_) file_ = std::make_shared<File>();
  const std::int64_t start = file_->end;
  std::int64_t end = start;
  do {
    file_->Write(end, chunk.GetData(), chunk.GetLength());
    // 600 KiB are written as 256, 256 and 88, and a read that brings nothing ends the loop.
    end += chunk.GetLength();
  } while (ReadFully(data, chunk, kChunk) > 0);
  // Moved only when all is written, so if reading throws midway the next Store simply writes over
  // the remains. Reading `data` must therefore not itself store anything here.
  file_->end = end;
  return GSharedObject<const GAStreamData>(new FileData(file_, start, end - start));
}

GSharedObject<const GAStreamData> GANativePDFTempFile::Store(const GBuffer& data) {
  // The budget is only ever added to, so it counts all that was kept, whether or not it is still
  // in use. Data too large for what is left go to the file, while smaller ones may still fit
  // afterwards.
  if (inMemory_ + data.GetLength() <= kMemoryLimit) {
    inMemory_ += data.GetLength();
    return GSharedObject<const GAStreamData>(new MemoryData(GBuffer(data.View())));
  }
  if (!file_) file_ = std::make_shared<File>();
  const std::int64_t start = file_->end;
  file_->Write(start, data.GetData(), data.GetLength());
  file_->end += data.GetLength();
  return GSharedObject<const GAStreamData>(new FileData(file_, start, data.GetLength()));
}
