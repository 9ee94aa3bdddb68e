#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GPathName;
class GProgressor;

// An entry of a folder on the server.
struct GNFtpItem {
  bool isDirectory = false;
  GBuffer name;
  GBuffer directory;  // the folder that holds it, absolute; may be empty
  std::int64_t size = 0;
};
GBuffer GNFtpItemFullPath(const GNFtpItem& item);

class GNFtpItemCallback {
 public:
  virtual ~GNFtpItemCallback() = default;
  virtual void OnItem(const GNFtpItem&) {}
};

// Keeps what it gets, in that order.
class GNFtpItemTable final : public GNFtpItemCallback, public GTable<GNFtpItem> {
 public:
  void OnItem(const GNFtpItem& item) override { Append(item); }
};

// Hears each line of the dialogue with the server, passwords masked.
class GNFtpConnectionLog {
 public:
  virtual ~GNFtpConnectionLog() = default;
  virtual void OnLine(const char* line) = 0;
};

// The products that tell their names when somebody logs on.
enum class GNFtpServer : std::int32_t { kUnknown = -1, kCerberus = 0, kPureFtpd = 1, kRumpus = 2, kMicrosoft = 3 };

// A session with an FTP server. Paths there are bytes, and relative ones start from the session's current folder.
// Failures are GNExceptions. One thread uses it; only Abort may come from another.
class GNFtpConnectionImp {
 public:
  virtual ~GNFtpConnectionImp() = default;

  virtual bool IsConnected() const = 0;
  // The time-out is in seconds.
  virtual void Connect(const GBuffer& host, const GBuffer& user, const GBuffer& password, std::uint32_t timeout,
                       std::uint16_t port) = 0;
  virtual void Disconnect() = 0;
  // Answers 0.
  virtual std::int32_t SetPassive(bool passive) = 0;
  // What runs now ends with 10111172.
  virtual void Abort() = 0;

  virtual void ListDirectory(const GBuffer& path, GNFtpItemCallback& receiver) = 0;
  // Types are 1 for a tunnel, 2 for SOCKS 4 and 3 for SOCKS 5; 0 changes nothing.
  virtual void SetProxy(std::uint8_t type, const GBuffer& host, const GBuffer& user, const GBuffer& password,
                        std::uint16_t port) = 0;
  // Of all files below it. Names that begin with "._" are hidden: here, from lists, and from all that works on trees.
  virtual std::int64_t GetTreeSize(const GBuffer& path) = 0;
  // With `companions`, "._name" goes with each file "name".
  virtual void Delete(const GBuffer& path, bool companions) = 0;
  virtual void DeleteFile(const GBuffer& path, bool companions) = 0;
  virtual void DeleteTree(const GBuffer& path, bool companions) = 0;
  virtual void RemoveDirectory(const GBuffer& path) = 0;
  virtual void Rename(const GBuffer& path, const GBuffer& newName) = 0;
  // With all that is missing above it.
  virtual void MakeDirectory(const GBuffer& path) = 0;

  // Sends the file from that byte on, to the same place in the remote one.
  virtual void Upload(const GBuffer& remote, const GPathName& local, std::int32_t startByte) = 0;
  virtual void UploadToUrl(const GBuffer& url, const GPathName& local, GProgressor* progress) = 0;
  // A local file that is there stays whole until the new one is complete, and is in the way without `overwrite`.
  virtual void Download(const GBuffer& remote, const GPathName& local, bool overwrite) = 0;
  // Under a name that is free.
  virtual void DownloadToFolder(const GBuffer& remote, const GPathName& folder, GPathName& chosen) = 0;
  virtual void DownloadWithProgress(const GBuffer& remote, const GPathName& local, GProgressor* progress) = 0;

  virtual bool IsFile(const GBuffer& path) = 0;
  virtual bool IsDirectory(const GBuffer& path) = 0;
  virtual bool IsEmptyDirectory(const GBuffer& path) = 0;
  // Hidden ones too.
  virtual bool Exists(const GBuffer& path) = 0;
  // Asks nobody: whether the folder is there shows later.
  virtual void ChangeDirectory(const GBuffer& path) = 0;
  virtual GBuffer GetCurrentDirectory() const = 0;
  // Between them transfers raise the progress by their bytes.
  virtual void StartProgress(GProgressor* progress) = 0;
  virtual void EndProgress() = 0;
  // Not owned.
  virtual void AddLog(GNFtpConnectionLog* log) = 0;
  virtual void RemoveLog(GNFtpConnectionLog* log) = 0;
  virtual GNFtpServer GetServerType() const = 0;
  // -1 when there is none.
  virtual std::int64_t GetFileSize(const GBuffer& path) = 0;
};

// Owns a session of the installed factory; 10111173 without one, and for any type but 0.
class GNFtpConnection {
 public:
  explicit GNFtpConnection(std::int32_t serverType = 0);

  GNFtpConnectionImp* operator->() const { return session_.get(); }
  void Connect(const GBuffer& host, const GBuffer& user, const GBuffer& password, std::uint32_t timeout,
               std::uint16_t port) {
    session_->Connect(host, user, password, timeout, port);
  }
  void DownloadWithProgress(const GBuffer& remote, const GPathName& local, GProgressor* progress) {
    session_->DownloadWithProgress(remote, local, progress);
  }

 private:
  std::unique_ptr<GNFtpConnectionImp> session_;
};
