#include "NetworkSupportLayer/ftp/GNFtpPaths.h"

#include <algorithm>
#include <vector>

std::string GNFtpParentPath(std::string_view path, bool keepSlash) {
  const std::string_view inner = path.substr(0, path.ends_with('/') ? path.size() - 1 : path.size());
  const std::size_t slash = inner.rfind('/');
  if (slash == inner.npos) return "";
  return std::string(path.substr(0, keepSlash || slash == 0 ? slash + 1 : slash));
}

std::string GNFtpLastName(std::string_view path) {
  if (path.ends_with('/')) path.remove_suffix(1);
  return std::string(path.substr(path.rfind('/') + 1));
}

std::string GNFtpNormalisePath(std::string_view path) {
  std::vector<std::string_view> names;
  while (!path.empty()) {
    const std::size_t end = std::min(path.find('/'), path.size());
    const std::string_view name = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    if (name == "..") {
      if (!names.empty()) names.pop_back();
    } else if (!name.empty() && name != ".") {
      names.push_back(name);
    }
  }
  std::string result;
  for (const std::string_view name : names) result.append("/").append(name);
  return result.empty() ? "/" : result;
}

std::string GNFtpJoinPath(std::string_view folder, std::string_view name) {
  if (folder.empty() || name.starts_with('/')) return std::string(name);
  if (name.empty()) return std::string(folder);
  return std::string(folder) + (folder.ends_with('/') ? "" : "/") + std::string(name);
}

std::string GNFtpResolvePath(std::string_view name, std::string_view base) {
  return GNFtpNormalisePath(GNFtpJoinPath(base, name));
}

std::string GNFtpRelativePath(std::string_view path, std::string_view base) {
  if (!path.starts_with('/')) return std::string(path);
  const std::string whole = GNFtpNormalisePath(path);
  std::string folder(base), climbs;
  const auto isInFolder = [&] {
    return whole.starts_with(folder) &&
           (folder.empty() || folder.ends_with('/') || whole.size() == folder.size() || whole[folder.size()] == '/');
  };
  while (!isInFolder()) {
    folder = GNFtpParentPath(folder, false);
    climbs += "../";
  }
  std::string_view rest = std::string_view(whole).substr(folder.size());
  if (rest.ends_with('/')) rest.remove_suffix(1);
  if (rest.starts_with('/')) rest.remove_prefix(1);
  return climbs + std::string(rest);
}
