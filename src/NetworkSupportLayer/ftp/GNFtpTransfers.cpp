// The transfers of GNIPWorksFTPConnectionImp, and the handle.

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "NetworkSupportLayer/ftp/GNFtpPaths.h"
#include "NetworkSupportLayer/ftp/GNIPWorksFTPConnectionImp.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/module/GNFactory.h"
#include "NetworkSupportLayer/transport/GNError.h"

namespace {

// Attaches the progress while it lives.
class ProgressScope {
 public:
  ProgressScope(GNFtpConnectionImp& session, GProgressor* progress) : session_(session) {
    session.StartProgress(progress);
  }
  ProgressScope(const ProgressScope&) = delete;
  ProgressScope& operator=(const ProgressScope&) = delete;
  ~ProgressScope() { session_.StartProgress(nullptr); }

 private:
  GNFtpConnectionImp& session_;
};

}  // namespace

GBuffer GNFtpItemFullPath(const GNFtpItem& item) {
  if (item.directory.IsEmpty()) return item.name;
  return GBuffer(item.directory.ToStdString() + (item.directory.View().ends_with('/') ? "" : "/") +
                 item.name.ToStdString());
}

GNFtpConnection::GNFtpConnection(std::int32_t serverType) {
  if (GNFactory* factory = serverType == 0 ? GNGetFactory() : nullptr) session_ = factory->CreateFtpConnection();
  if (!session_) throw GNException(GNCode::kServerType);
}

void GNIPWorksFTPConnectionImp::StartProgress(GProgressor* progress) {
  progress_ = progress;
  if (!progress) return;
  progressBase_ = std::max(progress->GetValue(), 0);
  if (progress->GetState() == -1) progress->SetState(INT32_MAX);
}

void GNIPWorksFTPConnectionImp::EndProgress() {
  if (progress_) progress_->SetValue(progress_->GetState());
  progress_ = nullptr;
}

void GNIPWorksFTPConnectionImp::ShowProgress(std::int64_t bytes) {
  if (progress_)
    progress_->SetValue(static_cast<std::int32_t>(std::min<std::int64_t>(progressBase_ + bytes, INT32_MAX)));
}

void GNIPWorksFTPConnectionImp::Upload(const GBuffer& remote, const GPathName& local, std::int32_t startByte) {
  client_.GetAbortSignal().Clear();
  const std::int64_t start = std::max(startByte, 0);
  GFileInStream file(local);
  file.Skip(start);
  std::int64_t done = 0;
  Check(client_.Upload(Resolve(remote), start,
                       [&](char* data, std::size_t size) {
                         const std::int32_t count =
                             file.ReadInto(reinterpret_cast<std::uint8_t*>(data), static_cast<std::int32_t>(size));
                         done += std::max(count, 0);
                         ShowProgress(done);
                         return static_cast<std::size_t>(std::max(count, 0));
                       }),
        kSend);
}

void GNIPWorksFTPConnectionImp::UploadToUrl(const GBuffer& url, const GPathName& local, GProgressor* progress) {
  const ProgressScope scope(*this, progress);
  std::string path = url.ToStdString();
  const std::size_t colon = path.find(':');
  if (colon != path.npos && colon > 0) path.erase(0, colon + 3);
  const std::size_t slash = path.find('/');
  if (slash != path.npos) path.erase(0, slash + 1);
  MakeDirectory(GBuffer(GNFtpParentPath(path, false)));
  Upload(GBuffer(path), local, 0);
  EndProgress();
}

void GNIPWorksFTPConnectionImp::Fetch(const std::string& remote, const GPathName& local) {
  GSafeReplace file(local);
  std::int64_t done = 0;
  Check(client_.Download(remote,
                         [&](std::string_view data) {
                           file.GetStream().WriteView(data);
                           done += static_cast<std::int64_t>(data.size());
                           ShowProgress(done);
                         }),
        kReceive);
  file.Commit();
}

void GNIPWorksFTPConnectionImp::Download(const GBuffer& remote, const GPathName& local, bool overwrite) {
  client_.GetAbortSignal().Clear();
  if (!overwrite && GFileSystem::FileExistsNoThrow(local)) Check(GNError::kLocalFileExists, kReceive);
  Fetch(Resolve(remote), local);
}

void GNIPWorksFTPConnectionImp::DownloadWithProgress(const GBuffer& remote, const GPathName& local,
                                                     GProgressor* progress) {
  const ProgressScope scope(*this, progress);
  try {
    Download(remote, local, false);
  } catch (...) {
    EndProgress();
    throw;
  }
  EndProgress();
}

void GNIPWorksFTPConnectionImp::DownloadToFolder(const GBuffer& remote, const GPathName& folder, GPathName& chosen) {
  client_.GetAbortSignal().Clear();
  const std::string whole = Resolve(remote);
  const GPathName name(GNFtpLastName(whole));
  if (name.IsEmpty()) throw GNException(GNCode::kInvalidArgument);
  GPathName path(folder, name);
  if (!GFileSystem::CreateFile(path)) {
    GPathName pattern = path;
    pattern.SetLeafNameKeepExtension(path.GetLeafNameWithoutExtension() + GString("_XXX"));
    GFileSystem::CreateUniqueFilePath(pattern, path);
  }
  try {
    Fetch(whole, path);
  } catch (...) {
    GFileSystem::DeleteFileNoThrow(path);
    throw;
  }
  chosen = path;
}
