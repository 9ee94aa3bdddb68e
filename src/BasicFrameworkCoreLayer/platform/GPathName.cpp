#include "BasicFrameworkCoreLayer/platform/GPathName.h"

#include <sys/stat.h>

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Everything lives on one volume, mounted at "/"; the foreign forms need a name for it.
constexpr std::string_view kVolumeName = "Disk";
constexpr std::string_view kMountFolder = "/Volumes/";

using Components = std::vector<std::string_view>;

Components Split(std::string_view text, char separator) {
  Components result;
  for (std::size_t start = 0;;) {
    const std::size_t end = text.find(separator, start);
    result.push_back(text.substr(start, end - start));
    if (end == std::string_view::npos) return result;
    start = end + 1;
  }
}

template <class List>
std::string Join(const List& components, char separator) {
  std::string result;
  for (std::size_t i = 0; i < components.size(); ++i) {
    if (i > 0) result += separator;
    result += components[i];
  }
  return result;
}

std::string Normalized(std::string_view text) {
  text = text.substr(0, text.find('\0'));  // what the system would see
  Components components;
  for (const std::string_view component : Split(text, '/')) {
    if (component == ".") continue;
    if (component.empty() && components.empty() && !text.starts_with('/')) continue;  // ".//a" is not "/a"
    if (component == ".." && !components.empty() && components.back() != ".." && !components.back().empty()) {
      components.pop_back();
    } else {
      components.push_back(component);
    }
  }
  while (components.size() >= 2 && components.back().empty() && !(components.size() == 2 && components[0].empty())) {
    components.pop_back();
  }
  return Join(components, '/');
}

std::string Replaced(std::string_view text, char from, char to) {
  std::string result(text);
  std::replace(result.begin(), result.end(), from, to);
  return result;
}

void ReplaceText(std::string& text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size()) {
    text.replace(at, from.size(), to);
  }
}

bool IsMountPoint(const std::string& path) {
  struct stat self, parent;
  return stat(path.c_str(), &self) == 0 && stat((path + "/..").c_str(), &parent) == 0 && S_ISDIR(self.st_mode) &&
         self.st_dev != parent.st_dev;
}

// Length of the part that names the volume: "/", or "/Volumes/" and a name where something is mounted.
std::size_t MountPrefixLength(std::string_view path) {
  if (path.empty() || path[0] != '/') return 0;
  if (!path.starts_with(kMountFolder) || path.size() == kMountFolder.size()) return 1;
  const std::size_t end = std::min(path.find('/', kMountFolder.size()), path.size());
  return IsMountPoint(std::string(path.substr(0, end))) ? end : 1;
}

std::string VolumeNameOfMountPoint(std::string_view mountPoint) {
  if (mountPoint == "/") return std::string(kVolumeName);
  return Replaced(mountPoint.substr(mountPoint.rfind('/') + 1), ':', '/');
}

std::string MountPointOfVolume(std::string_view name) {
  if (name.empty()) return std::string();
  if (name == kVolumeName) return "/";
  return std::string(kMountFolder) + Replaced(name, '/', ':');
}

std::string ToColon(std::string_view path) {
  if (path.empty()) return std::string();
  Components parts = Split(path, '/');
  // Between colons nothing means the folder above; between slashes it means nothing.
  parts.erase(std::remove(parts.begin() + 1, parts.end(), std::string_view()), parts.end());
  std::string volume;
  std::size_t start = 0;
  if (!parts[0].empty()) {
    if (parts.size() > 1 || parts[0] == "..") parts.insert(parts.begin(), std::string_view());
  } else {
    const std::size_t prefix = MountPrefixLength(path);
    volume = VolumeNameOfMountPoint(path.substr(0, prefix));
    if (prefix > 1) parts.erase(parts.begin() + 1, parts.begin() + 3);
    parts[0] = volume;
    start = 1;
    if (parts.size() == 1) parts.emplace_back();
  }
  if (parts.back() == "..") parts.emplace_back();
  std::vector<std::string> result;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    result.push_back(i < start ? std::string(parts[i]) : parts[i] == ".." ? "" : Replaced(parts[i], ':', '/'));
  }
  return Join(result, ':');
}

std::string FromColon(std::string_view text) {
  if (text.empty()) return std::string();
  Components parts = Split(text, ':');
  std::string prefix;
  if (parts[0].empty() || parts.size() > 1) {
    prefix = MountPointOfVolume(parts[0]);
    parts.erase(parts.begin());
  }
  if (!parts.empty() && parts.back().empty()) parts.pop_back();
  std::vector<std::string> result;
  for (const std::string_view part : parts) result.push_back(part.empty() ? ".." : Replaced(part, '/', ':'));
  if (!prefix.empty() && prefix.back() != '/') prefix += '/';
  return prefix + Join(result, '/');
}

}  // namespace

const GPathName GPathName::kEmpty;

GPathName::GPathName(const GString& text) { SetPath(text); }
GPathName::GPathName(std::string_view utf8) : path_(Normalized(utf8)) {}
GPathName::GPathName(const GPathName& base, const GPathName& relative) : path_(base.path_) { AppendRelative(relative); }

std::size_t GPathName::GetLeafStart() const {
  return path_ == "/" ? path_.size() : path_.rfind('/') + 1;  // 0 without a separator
}

GPathName GPathName::GetParent() const {
  const std::size_t start = GetLeafStart();
  if (start == path_.size()) return *this;
  return GPathName(std::string_view(path_).substr(0, start <= 1 ? start : start - 1));
}

GPathName GPathName::GetRoot() const { return IsRelative() ? GPathName() : GPathName("/"); }

std::string_view GPathName::GetNativeLeaf() const { return std::string_view(path_).substr(GetLeafStart()); }
GString GPathName::GetLeafName() const { return GString::FromUTF8(GetNativeLeaf()); }

GString GPathName::GetExtension() const {
  const std::string_view leaf = GetNativeLeaf();
  const std::size_t dot = leaf.rfind('.');
  if (dot == std::string_view::npos || dot == 0 || dot + 1 == leaf.size()) return GString();
  return GString::FromUTF8(leaf.substr(dot + 1));
}

GString GPathName::GetLeafNameWithoutExtension() const {
  const std::string_view leaf = GetNativeLeaf();
  const std::size_t dot = leaf.rfind('.');
  return GString::FromUTF8(dot == 0 ? leaf : leaf.substr(0, dot));
}

bool GPathName::IsWithin(const GPathName& folder) const {
  const std::string& outer = folder.path_;
  if (path_.size() <= outer.size()) return path_ == outer;
  return !outer.empty() && path_.starts_with(outer) &&
         path_[outer.back() == '/' ? outer.size() - 1 : outer.size()] == '/';
}

void GPathName::SetPath(const GString& text) { SetPath(text.ToUTF8()); }
void GPathName::SetPath(std::string_view utf8) { path_ = Normalized(utf8); }

void GPathName::Append(std::string_view text) {
  if (text.empty()) return;
  std::string joined = path_;
  if (!joined.empty() && joined.back() != '/') joined += '/';
  SetPath(joined.append(text));
}

void GPathName::AppendRelative(const GPathName& relative) {
  if (!relative.IsRelative()) throw GSimpleException(GErrorCode::kNotRelative);
  Append(relative.path_);
}

void GPathName::SetNativeLeaf(std::string_view name) {
  std::string leaf(name);
  std::erase(leaf, '/');  // a name never leads into another folder
  if (GetLeafStart() < path_.size()) path_ = GetParent().path_;
  Append(leaf);
}

void GPathName::SetLeafName(const GString& name) { SetNativeLeaf(name.ToUTF8()); }

void GPathName::SetLeafNameKeepExtension(const GString& name) {
  const std::string extension = GetExtension().ToUTF8();
  SetNativeLeaf(extension.empty() ? name.ToUTF8() : name.ToUTF8() + '.' + extension);
}

void GPathName::SetExtension(const GString& extension) {
  std::string leaf(GetNativeLeaf());
  if (leaf.empty()) return;
  const std::size_t dot = leaf.rfind('.');
  if (dot != std::string::npos && dot > 0) leaf.resize(dot);
  SetNativeLeaf(leaf + '.' + extension.ToUTF8());
}

GPathName GPathName::MakeRelative(const GPathName& path, const GPathName& folder) {
  if (path.IsRelative() || folder.IsRelative()) throw GSimpleException(GErrorCode::kNotAbsolute);
  Components from = Split(folder.path_, '/'), to = Split(path.path_, '/');
  std::erase(from, std::string_view());
  std::erase(to, std::string_view());
  const auto [fromRest, toRest] = std::mismatch(from.begin(), from.end(), to.begin(), to.end());
  Components result(static_cast<std::size_t>(from.end() - fromRest), "..");
  result.insert(result.end(), toRest, to.end());
  return GPathName(Join(result, '/'));
}

void GPathName::ReplaceIllegalNameChars(GString& name, std::int32_t flags, std::uint16_t by) {
  std::string illegal;
  if (flags & (1 | 4)) illegal += ':';
  if (flags & (2 | 4 | 8)) illegal += '/';
  if (flags & 4) illegal += "\\*?\"<>|";
  for (const char unit : illegal) {
    if (by != static_cast<std::uint8_t>(unit)) name.ReplaceChar(0, static_cast<std::uint8_t>(unit), by);
  }
}

void GPathName::ToWindowsText(const GString& text, GString& out) {
  out = GString::FromUTF8(text.IsEmpty() ? "." : Replaced(text.ToUTF8(), '/', '\\'));
}

void GPathName::FromWindowsText(const GString& text, GString& out) {
  const std::string source = text.ToUTF8();
  std::string_view rest = source;
  if (rest.starts_with("\\\\?\\")) rest.remove_prefix(rest.substr(4).starts_with("UNC\\") ? 7 : 4);
  out = GString::FromUTF8(Replaced(rest, '\\', '/'));
}

void GPathName::ToColonText(const GString& text, GString& out) { out = GString::FromUTF8(ToColon(text.ToUTF8())); }
void GPathName::FromColonText(const GString& text, GString& out) { out = GString::FromUTF8(FromColon(text.ToUTF8())); }
GString GPathName::GetColonPath() const { return GString::FromUTF8(ToColon(path_)); }

void GPathName::SetFromColonPath(const GString& text) {
  const std::string source = text.ToUTF8();
  // No colon path begins with a separator of ours: this text is a path of this system already.
  SetPath(source.starts_with('/') ? source : FromColon(source));
}

GString GPathName::GetURLPath() const {
  std::string result;
  if (path_.empty() || path_ == "..") {
    result = path_.empty() ? "./" : "../";
  } else if (IsRelative()) {
    result = path_;
  } else {
    const std::size_t prefix = MountPrefixLength(path_);
    result =
        '/' + VolumeNameOfMountPoint(std::string_view(path_).substr(0, prefix)) + path_.substr(prefix < 2 ? 0 : prefix);
  }
  ReplaceText(result, ":", "\\/");
  return GString::FromUTF8(result);
}

void GPathName::SetFromURL(const GString& text) {
  std::string source = text.ToUTF8();
  for (const char* scheme : {"http://", "https://", "ftp://"}) {
    if (source.starts_with(scheme)) throw GSimpleException(40090);
  }
  ReplaceText(source, "\\/", ":");
  if (source.starts_with('/')) {
    const std::size_t end = std::min(source.find('/', 1), source.size());
    const std::string mountPoint = MountPointOfVolume(std::string_view(source).substr(1, end - 1));
    // Other programs of this system write the plain path, without a volume in front.
    if (mountPoint == "/") {
      source.erase(0, end);
      if (source.empty()) source = "/";
    } else if (MountPrefixLength(mountPoint) > 1) {
      source.replace(0, end, mountPoint);
    }
  }
  SetPath(source);
}
