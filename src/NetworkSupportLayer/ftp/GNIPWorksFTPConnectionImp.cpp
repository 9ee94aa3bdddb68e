#include "NetworkSupportLayer/ftp/GNIPWorksFTPConnectionImp.h"

#include <algorithm>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "NetworkSupportLayer/ftp/GNFtpPaths.h"
#include "NetworkSupportLayer/module/GNException.h"
#include "NetworkSupportLayer/transport/GNError.h"

namespace {

constexpr int kDeepestTree = 200;
constexpr std::int32_t kTooDeep = 10111058;  // "Failed to go to subfolder"

std::string ToLower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(),
                 [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + 'a' - 'A' : letter; });
  return text;
}

GNFtpServer IdentifyServer(const std::string& greeting) {
  constexpr std::pair<std::string_view, GNFtpServer> kNames[] = {{"pure-ftpd", GNFtpServer::kPureFtpd},
                                                                 {"cerberus", GNFtpServer::kCerberus},
                                                                 {"rumpus", GNFtpServer::kRumpus},
                                                                 {"microsoft ftp service", GNFtpServer::kMicrosoft}};
  const std::string text = ToLower(greeting);
  for (const auto& [name, server] : kNames) {
    if (text.find(name) != text.npos) return server;
  }
  return GNFtpServer::kUnknown;
}

}  // namespace

struct GNIPWorksFTPConnectionImp::Entry {
  std::string line, name;
  bool isDirectory, isHidden;
  std::int64_t size;
};

GNIPWorksFTPConnectionImp::GNIPWorksFTPConnectionImp() {
  client_.onLine = [this](std::string_view line) {
    const std::string text(line);
    if (!sawGreeting_ && text.starts_with("220")) {
      sawGreeting_ = true;
      server_ = IdentifyServer(text);
    }
    for (std::size_t i = 0; i < logs_.size(); ++i) logs_[i]->OnLine(text.c_str());
  };
}

// Errors.

std::int32_t GNIPWorksFTPConnectionImp::MapError(std::int32_t error, Step step) const {
  constexpr std::int32_t kFallbacks[] = {GNCode::kInternal, 10111004, 10111026, 10111057, 10111035, 10111006};
  struct Row {
    std::int32_t number, message;
  };
  constexpr Row kOwnRows[] = {{105, 10111001}, {142, 10111111}, {144, 10111134}, {145, 10111142},
                              {146, 10111112}, {147, 10111113}, {148, 10111190}, {301, 10111135},
                              {302, 10111023}, {311, 10111114}, {312, 10111115}, {10091, 10111001}};
  if (client_.GetSignal().IsRaised()) return GNCode::kUserAbort;
  if (error == GNError::kFtpReply) {
    const std::string code = client_.GetLastReply().substr(0, 3);
    if (code == "550" || code == "450") return 10111027;
    if (code == "530") return 10111026;
    if (code == "425" && client_.isPassive) return 10111174;
    if (code == "500" || code == "502") return 10111031;
    if (code == "553") return 10111052;
    return 10111110;
  }
  for (const Row& row : kOwnRows) {
    if (row.number == error) return row.message;
  }
  const std::int32_t common = GNError::GetCommonMessage(error);
  return common ? common : kFallbacks[step];
}

void GNIPWorksFTPConnectionImp::Check(std::int32_t error, Step step) const {
  if (error != GNError::kNone || client_.GetSignal().IsRaised()) throw GNException(MapError(error, step));
}

// The session.

void GNIPWorksFTPConnectionImp::Connect(const GBuffer& host, const GBuffer& user, const GBuffer& password,
                                        std::uint32_t timeout, std::uint16_t port) {
  client_.GetAbortSignal().Clear();
  client_.host = host.ToStdString();
  client_.port = port;
  client_.user = user.ToStdString();
  client_.password = password.ToStdString();
  client_.timeout = timeout > 0 ? std::chrono::seconds(timeout) : GNTransfer::kDefaultTimeout;
  const GNFtpServer before = server_;
  sawGreeting_ = false;
  try {
    Check(client_.LogOn(), kLogOn);
    Check(client_.SetType(GNFtpClient::kBinary), kSetBinary);
    std::string folder;
    Check(client_.GetCurrentFolder(folder));
    folder_ = folder;
  } catch (...) {
    server_ = before;
    throw;
  }
  isConnected_ = true;
}

void GNIPWorksFTPConnectionImp::Disconnect() {
  client_.LogOff();
  isConnected_ = false;
  server_ = GNFtpServer::kUnknown;
}

std::int32_t GNIPWorksFTPConnectionImp::SetPassive(bool passive) {
  client_.isPassive = passive;
  return GNError::kNone;
}

void GNIPWorksFTPConnectionImp::SetProxy(std::uint8_t type, const GBuffer& host, const GBuffer& user,
                                         const GBuffer& password, std::uint16_t port) {
  if (type == GNProxy::kNone) return;
  client_.GetAbortSignal().Clear();
  if (type > GNProxy::kSocks5) throw GNException(10111044);
  client_.proxy = {static_cast<GNProxy::Type>(type), host.ToStdString(), user.ToStdString(), password.ToStdString(),
                   port};
}

std::string GNIPWorksFTPConnectionImp::Resolve(const GBuffer& path) const {
  return GNFtpResolvePath(path.View(), folder_);
}

void GNIPWorksFTPConnectionImp::ChangeDirectory(const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  folder_ = Resolve(path);
}

void GNIPWorksFTPConnectionImp::RemoveLog(GNFtpConnectionLog* log) {
  const auto at = std::find(logs_.begin(), logs_.end(), log);
  if (at != logs_.end()) logs_.erase(at);
}

// Lists.

void GNIPWorksFTPConnectionImp::List(const std::string& path, bool withHidden, GNFtpItemCallback& receiver) {
  std::vector<Entry> entries;
  Check(client_.List("LIST", [&](std::string_view line) {
    if (line.starts_with("total ")) return;
    GNFtpListLine parsed;
    const bool isKnown = GNFtpParseListLine(line, parsed);
    entries.push_back(
        {std::string(line), std::string(isKnown ? parsed.name : line), parsed.isDirectory, !isKnown, parsed.size});
  }));
  if (entries.empty()) return;

  // The bare names tell in which column those of the long list begin, where the lines have one form.
  std::unordered_set<std::string> names;
  client_.List("NLST", [&](std::string_view name) { names.emplace(name); });
  std::size_t longestLine = 0, longestName = 0;
  for (const Entry& entry : entries) longestLine = std::max(longestLine, entry.line.size());
  for (const std::string& name : names) longestName = std::max(longestName, name.size());
  const std::size_t column = longestLine - std::min(longestLine, longestName);
  const bool fits =
      column > 0 && !names.empty() && std::all_of(entries.begin(), entries.end(), [&](const Entry& entry) {
        return entry.isHidden || (entry.line.size() > column && names.count(entry.line.substr(column)));
      });

  for (Entry& entry : entries) {
    if (fits && !entry.isHidden) entry.name = entry.line.substr(column);
    // What holds a "/" would lead elsewhere.
    if (entry.name == "." || entry.name == ".." || entry.name.find('/') != entry.name.npos) continue;
    if (!withHidden && (entry.isHidden || entry.name.starts_with("._"))) continue;
    receiver.OnItem({entry.isDirectory, GBuffer(entry.name), GBuffer(path), entry.size});
  }
}

void GNIPWorksFTPConnectionImp::ListDirectory(const GBuffer& path, GNFtpItemCallback& receiver) {
  client_.GetAbortSignal().Clear();
  const std::string folder = Resolve(path);
  Check(client_.Run("CWD", folder));
  List(folder, false, receiver);
}

bool GNIPWorksFTPConnectionImp::GetItemInfo(const GBuffer& path, GNFtpItem& item, bool withHidden) {
  const std::string whole = Resolve(path), parent = GNFtpParentPath(whole, false);
  item = {true, GBuffer(whole == "/" ? whole : GNFtpLastName(whole)), GBuffer(parent), 0};
  if (whole == "/" || whole == folder_) return true;
  if (Enter(parent)) {
    GNFtpItemTable entries;
    List(parent, withHidden, entries);
    for (const GNFtpItem& entry : entries) {
      if (GNFtpItemFullPath(entry) == whole) {
        item = entry;
        return true;
      }
    }
  }
  // A folder may be open to those who can't see it.
  return Enter(whole);
}

bool GNIPWorksFTPConnectionImp::IsFile(const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  GNFtpItem item;
  return GetItemInfo(path, item) && !item.isDirectory;
}

bool GNIPWorksFTPConnectionImp::IsDirectory(const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  GNFtpItem item;
  return path.IsEmpty() || (GetItemInfo(path, item) && item.isDirectory);
}

bool GNIPWorksFTPConnectionImp::IsEmptyDirectory(const GBuffer& path) {
  if (!IsDirectory(path)) return false;
  GNFtpItemTable entries;
  ListDirectory(path, entries);
  return entries.IsEmpty();
}

bool GNIPWorksFTPConnectionImp::Exists(const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  GNFtpItem item;
  return path.IsEmpty() || GetItemInfo(path, item, true);
}

std::int64_t GNIPWorksFTPConnectionImp::GetFileSize(const GBuffer& path) {
  return Exists(path) ? client_.GetSize(Resolve(path)) : -1;
}

std::int64_t GNIPWorksFTPConnectionImp::GetTreeSize(const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  return GetTreeSize(Resolve(path), 0);
}

std::int64_t GNIPWorksFTPConnectionImp::GetTreeSize(const std::string& path, int depth) {
  if (depth > kDeepestTree) throw GNException(kTooDeep);
  Check(client_.Run("CWD", path));
  GNFtpItemTable entries;
  List(path, false, entries);
  std::int64_t size = 0;
  for (const GNFtpItem& entry : entries)
    size += entry.isDirectory ? GetTreeSize(GNFtpItemFullPath(entry).ToStdString(), depth + 1) : entry.size;
  return size;
}

// Changes.

void GNIPWorksFTPConnectionImp::RunInParent(const char* command, const GBuffer& path) {
  client_.GetAbortSignal().Clear();
  if (path.IsEmpty()) return;
  const std::string whole = Resolve(path);
  if (!Enter(GNFtpParentPath(whole, true))) return Check(client_.Run(command, whole));
  const std::int32_t error = client_.Run(command, GNFtpLastName(whole));
  if (error == GNError::kNone) return Check(error);
  const std::int32_t message = MapError(error, kAnyStep);
  if (error != GNError::kFtpReply || client_.Run(command, whole) != GNError::kNone) throw GNException(message);
}

void GNIPWorksFTPConnectionImp::Delete(const GBuffer& path, bool companions) {
  client_.GetAbortSignal().Clear();
  GNFtpItem item;
  if (path.IsEmpty() || !GetItemInfo(path, item)) return;
  item.isDirectory ? DeleteTree(path, companions) : DeleteFile(path, companions);
}

void GNIPWorksFTPConnectionImp::DeleteFile(const GBuffer& path, bool companions) {
  RunInParent("DELE", path);
  if (!companions || path.IsEmpty()) return;
  const std::string whole = Resolve(path);
  const GBuffer companion(GNFtpJoinPath(GNFtpParentPath(whole, true), "._" + GNFtpLastName(whole)));
  if (Exists(companion)) DeleteFile(companion, false);
}

void GNIPWorksFTPConnectionImp::DeleteTree(const GBuffer& path, bool companions) {
  client_.GetAbortSignal().Clear();
  if (!path.IsEmpty()) DeleteTree(Resolve(path), companions, 0);
}

void GNIPWorksFTPConnectionImp::DeleteTree(const std::string& path, bool companions, int depth) {
  if (depth > kDeepestTree) throw GNException(kTooDeep);
  Check(client_.Run("CWD", path));
  GNFtpItemTable entries;
  List(path, false, entries);
  for (const GNFtpItem& entry : entries) {
    const GBuffer child = GNFtpItemFullPath(entry);
    entry.isDirectory ? DeleteTree(child.ToStdString(), companions, depth + 1) : DeleteFile(child, companions);
  }
  RemoveDirectory(GBuffer(path));
}

void GNIPWorksFTPConnectionImp::RemoveDirectory(const GBuffer& path) { RunInParent("RMD", path); }

void GNIPWorksFTPConnectionImp::Rename(const GBuffer& path, const GBuffer& newName) {
  client_.GetAbortSignal().Clear();
  if (path.IsEmpty() || newName.IsEmpty()) return;
  const std::string whole = Resolve(path);
  Check(client_.Run("CWD", GNFtpParentPath(whole, true)));
  Check(client_.Run("RNFR", whole));
  Check(client_.Run("RNTO", newName.View()));
}

void GNIPWorksFTPConnectionImp::MakeDirectory(const GBuffer& path) {
  if (IsDirectory(path)) return;
  const std::string whole = Resolve(path);
  if (Enter(GNFtpParentPath(whole, true))) return RunInParent("MKD", path);
  for (std::size_t end = 0; end != whole.npos;) {
    end = whole.find('/', end + 1);
    const std::string level = whole.substr(0, end);
    if (!Enter(level)) Check(client_.Run("MKD", level));
  }
}
