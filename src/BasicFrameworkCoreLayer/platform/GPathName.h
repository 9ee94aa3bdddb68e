#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"

// Path of a file or folder: the bytes that the system sees, kept free of "." and "name/.." and of a trailing "/". Paths
// compare byte by byte. A text that becomes a path is taken as UTF-8; names that are not valid UTF-8 stay usable.
class GPathName {
 public:
  GPathName() = default;  // no path
  explicit GPathName(const GString& text);
  explicit GPathName(std::string_view utf8);
  explicit GPathName(const char* utf8) : GPathName(std::string_view(utf8 ? utf8 : "")) {}
  // Throws 40066 when the second path is absolute.
  GPathName(const GPathName& base, const GPathName& relative);
  static GPathName GPathNameFromText(const GString& text) { return GPathName(text); }
  static GPathName GPathNameFromCString(const char* utf8) { return GPathName(utf8); }
  static GPathName GPathNameJoined(const GPathName& base, const GPathName& relative) {
    return GPathName(base, relative);
  }
  static GPathName GPathNameJoined(const GPathName& base, std::string_view relative) {
    return GPathName(base, GPathName(relative));
  }
  static const GPathName kEmpty;

  bool IsEmpty() const { return path_.empty(); }
  bool IsRelative() const { return path_.empty() || path_[0] != '/'; }
  // For system calls.
  const std::string& GetNative() const { return path_; }
  const char* c_str() const { return path_.c_str(); }
  GString GetText() const { return GString::FromUTF8(path_); }
  GString GetNativeText() const { return GetText(); }

  bool operator==(const GPathName&) const = default;
  std::uint32_t Hash() const { return GBuffer::HashOf(path_); }

  GPathName GetParent() const;
  GPathName GetRoot() const;
  GString GetLeafName() const;
  // The bytes of the leaf name, also where they are no valid text.
  std::string_view GetNativeLeaf() const;
  GString GetExtension() const;
  GString GetLeafNameWithoutExtension() const;
  bool IsWithin(const GPathName& folder) const;

  void Clear() { path_.clear(); }
  void SetPath(const GString& text);
  void SetPath(std::string_view utf8);
  void SetFromNativeText(const GString& text) { SetPath(text); }
  void AppendRelative(const GPathName& relative);
  // A "/" in the name is dropped.
  void SetLeafName(const GString& name);
  void SetNativeLeaf(std::string_view name);
  void SetLeafNameKeepExtension(const GString& name);
  void SetExtension(const GString& extension);
  // Throws 40067 unless both are absolute.
  static GPathName MakeRelative(const GPathName& path, const GPathName& folder);
  // Flags 1 ":", 2 or 8 "/", 4 all that other systems refuse.
  static void ReplaceIllegalNameChars(GString& name, std::int32_t flags, std::uint16_t by);

  // Foreign forms: backslashes; colons behind a volume name; the path of a URL behind a volume name.
  static void ToWindowsText(const GString& text, GString& out);
  static void FromWindowsText(const GString& text, GString& out);
  static void ToColonText(const GString& text, GString& out);
  static void FromColonText(const GString& text, GString& out);
  GString GetColonPath() const;
  void SetFromColonPath(const GString& text);
  GString GetURLPath() const;
  void SetFromURL(const GString& text);

 private:
  std::size_t GetLeafStart() const;  // the path's length when there is no leaf
  void Append(std::string_view text);

  std::string path_;
};

template <>
struct std::hash<GPathName> {
  std::size_t operator()(const GPathName& path) const noexcept { return path.Hash(); }
};
