/*
 * Keeps the bytes of an unfinished download on disk and decides whether the next attempt may go on
 * from them. The constructor searches the folder for a pair of files that fits the address,
 * PrepareRange compares it with what the server reports, Begin opens the data file at the agreed
 * position, Write appends and Finish copies the result to its target. Write needs a Begin that
 * returned true. Without an info file the destructor deletes the data, as no later attempt could
 * find it.
 */
#include "NetworkSupportLayer/http/GNIPWorksHTTPResumer.h"

#include <cstdlib>

#include "BasicFrameworkCoreLayer/platform/GFileIdentity.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

namespace {

constexpr std::int64_t kLongestInfo = 64 << 10;
constexpr std::string_view kInfoExtension = ".txt";

}  // namespace

GNIPWorksHTTPResumer::GNIPWorksHTTPResumer(const GPathName& folder, const std::string& url)
    : folder_(folder), url_(url) {
  for (GFileSystemIterator i(folder, GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    const GPathName& path = *i.GetCurrent();
    if (!path.GetNative().ends_with(kInfoExtension) || GFileIdentity::OfPath(path).length > kLongestInfo) continue;
    GFileInStream file(path);
    GBuffer text;
    GInStreamReadAll(file, text);
    const std::size_t end = text.View().find("\r\n");
    if (end == std::string_view::npos || text.View().substr(0, end) != url) continue;
    info_ = path;
    data_ = GPathName(std::string_view(path.GetNative()).substr(0, path.GetNative().size() - kInfoExtension.size()));
    length_ = std::strtoll(text.CStr() + end + 2, nullptr, 10);
    size_ = GFileIdentity::OfPath(data_).length;
    isResuming_ = size_ >= 0;
    if (isResuming_) return;
    Discard();
  }
  StartAnew();
}

GNIPWorksHTTPResumer::~GNIPWorksHTTPResumer() {
  stream_.reset();
  if (info_.IsEmpty() || !GFileSystem::FileExistsNoThrow(info_)) Discard();
}

std::int32_t GNIPWorksHTTPResumer::GetStartPercent() const {
  // 400 of 1000 bytes give 40; a length of 0 would divide by zero.
  return isResuming_ && length_ > 0 ? static_cast<std::int32_t>(size_ * 100 / length_) : 0;
}

void GNIPWorksHTTPResumer::Discard() {
  stream_.reset();
  if (!data_.IsEmpty()) GFileSystem::DeleteFileNoThrow(data_);
  if (!info_.IsEmpty()) GFileSystem::DeleteFileNoThrow(info_);
  data_.Clear();
  info_.Clear();
}

void GNIPWorksHTTPResumer::StartAnew() {
  Discard();
  GFileSystem::CreateUniqueFilePath(GPathName(folder_, GPathName("HTTPDownload_XXXXX")), data_);
  isResuming_ = false;
  size_ = 0;
}

bool GNIPWorksHTTPResumer::PrepareRange(std::int64_t length, std::int64_t modified) {
  // The info file is written when a download begins, so a later change on the server makes the
  // kept bytes stale. With 1000 recorded and reported, 400 kept bytes return true and 1000 return
  // false.
  const bool isSame = length == length_ && size_ <= length_ && modified <= GFileIdentity::OfPath(info_).seconds;
  if (!isSame) StartAnew();
  return !isSame || size_ < length_;
}

bool GNIPWorksHTTPResumer::Begin(std::int64_t position, std::int64_t length) {
  if (position != 0 && (!isResuming_ || position != size_)) return false;
  // A server may answer a range request with the whole file, so position 0 drops the kept bytes
  // first.
  if (position == 0) {
    StartAnew();
    if (length >= 0) {
      info_ = GPathName(data_.GetNative() + std::string(kInfoExtension));
      GFileOutStream(info_, true).WriteView(url_ + "\r\n" + std::to_string(length));
    }
  }
  stream_ = std::make_unique<GFileOutStream>(data_, false);
  stream_->Skip(size_);
  return true;
}

void GNIPWorksHTTPResumer::Write(std::string_view data) { stream_->WriteView(data); }

void GNIPWorksHTTPResumer::Finish(const GPathName& target) {
  if (stream_) stream_->Close();
  GFileSystem::CopyItem(data_, target, true, true);
  // Has to follow the copy, whose source it deletes.
  Discard();
}
