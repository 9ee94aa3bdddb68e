#pragma once

#include <string>
#include <vector>

#include "NetworkSupportLayer/ftp/GNFtpClient.h"
#include "NetworkSupportLayer/ftp/GNFtpConnection.h"

// The session over GNFtpClient.
class GNIPWorksFTPConnectionImp final : public GNFtpConnectionImp {
 public:
  GNIPWorksFTPConnectionImp();
  ~GNIPWorksFTPConnectionImp() override { GNIPWorksFTPConnectionImp::Disconnect(); }

  bool IsConnected() const override { return isConnected_; }
  void Connect(const GBuffer& host, const GBuffer& user, const GBuffer& password, std::uint32_t timeout,
               std::uint16_t port) override;
  void Disconnect() override;
  std::int32_t SetPassive(bool passive) override;
  void Abort() override { client_.GetAbortSignal().Raise(); }
  void ListDirectory(const GBuffer& path, GNFtpItemCallback& receiver) override;
  void SetProxy(std::uint8_t type, const GBuffer& host, const GBuffer& user, const GBuffer& password,
                std::uint16_t port) override;
  std::int64_t GetTreeSize(const GBuffer& path) override;
  void Delete(const GBuffer& path, bool companions) override;
  void DeleteFile(const GBuffer& path, bool companions) override;
  void DeleteTree(const GBuffer& path, bool companions) override;
  void RemoveDirectory(const GBuffer& path) override;
  void Rename(const GBuffer& path, const GBuffer& newName) override;
  void MakeDirectory(const GBuffer& path) override;
  void Upload(const GBuffer& remote, const GPathName& local, std::int32_t startByte) override;
  void UploadToUrl(const GBuffer& url, const GPathName& local, GProgressor* progress) override;
  void Download(const GBuffer& remote, const GPathName& local, bool overwrite) override;
  void DownloadToFolder(const GBuffer& remote, const GPathName& folder, GPathName& chosen) override;
  void DownloadWithProgress(const GBuffer& remote, const GPathName& local, GProgressor* progress) override;
  bool IsFile(const GBuffer& path) override;
  bool IsDirectory(const GBuffer& path) override;
  bool IsEmptyDirectory(const GBuffer& path) override;
  bool Exists(const GBuffer& path) override;
  void ChangeDirectory(const GBuffer& path) override;
  GBuffer GetCurrentDirectory() const override { return GBuffer(folder_); }
  void StartProgress(GProgressor* progress) override;
  void EndProgress() override;
  void AddLog(GNFtpConnectionLog* log) override { logs_.push_back(log); }
  void RemoveLog(GNFtpConnectionLog* log) override;
  GNFtpServer GetServerType() const override { return server_; }
  std::int64_t GetFileSize(const GBuffer& path) override;

 private:
  // What was being done when a number came that says nothing by itself.
  enum Step { kAnyStep, kSetHost, kLogOn, kSetBinary, kSend, kReceive };
  struct Entry;

  std::int32_t MapError(std::int32_t error, Step step) const;
  void Check(std::int32_t error, Step step = kAnyStep) const;
  std::string Resolve(const GBuffer& path) const;
  bool Enter(const std::string& folder) { return client_.Run("CWD", folder) == 0; }
  void List(const std::string& path, bool withHidden, GNFtpItemCallback& receiver);
  bool GetItemInfo(const GBuffer& path, GNFtpItem& item, bool withHidden = false);
  // From within the parent, and by the whole path where that is refused.
  void RunInParent(const char* command, const GBuffer& path);
  std::int64_t GetTreeSize(const std::string& path, int depth);
  void DeleteTree(const std::string& path, bool companions, int depth);
  void Fetch(const std::string& remote, const GPathName& local);
  void ShowProgress(std::int64_t bytes);

  GNFtpClient client_;
  bool isConnected_ = false;
  std::string folder_;
  GProgressor* progress_ = nullptr;
  std::int32_t progressBase_ = 0;
  std::vector<GNFtpConnectionLog*> logs_;
  GNFtpServer server_ = GNFtpServer::kUnknown;
  bool sawGreeting_ = false;
};
