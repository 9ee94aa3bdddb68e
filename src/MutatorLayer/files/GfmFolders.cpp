/*
 * Makes file names that are legal, short enough and not yet taken, and renames a folder after the
 * first line of a text file inside it.
 */
#include "MutatorLayer/files/GfmFolders.h"

#include <string>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "MutatorLayer/profiles/GfmFile.h"

namespace {

// Counted in bytes of UTF-8, as MakeLegalLeaf measures it.
constexpr std::size_t kLongestFileName = 255;

// Cut between two characters.
std::string MakeLegalLeaf(GString name, std::size_t room) {
  constexpr std::int32_t kIllegalAnywhere = 1 | 2 | 4 | 8;
  GPathName::ReplaceIllegalNameChars(name, kIllegalAnywhere, '_');
  std::string leaf = name.ToUTF8();
  if (leaf.starts_with('.')) leaf[0] = '_';
  if (leaf.size() <= room) return leaf;
  while (room > 0 && (leaf[room] & 0xC0) == 0x80) --room;
  // The loop has gone back to the start of a character: with room 2, the bytes 61 C3 A9 are cut to
  // 61.
  return leaf.substr(0, room);
}

bool IsPathTaken(const GPathName& path) {
  return GFileSystem::FileExistsNoThrow(path) || GFileSystem::FolderExistsNoThrow(path) || GFileSystem::IsAlias(path);
}

}  // namespace

GPathName GfmApplyFolderNameFile(const GPathName& folder) {
  const GPathName file = GPathName::GPathNameJoined(folder, "Foldername.txt");
  if (!GFileSystem::FileExistsNoThrow(file)) return folder;
  const GString text = GString::FromBytesDetectEncoding(GfmReadFile(file));
  constexpr std::uint16_t kLineEnds[] = {'\r', '\n', 0};
  const std::string name = MakeLegalLeaf(text.Mid(0, text.FindFirstOf(kLineEnds, 3)), kLongestFileName);
  GPathName path = folder;
  // A folder that already has the wanted name finds itself here and is left alone.
  if (!name.empty() && !IsPathTaken(GPathName::GPathNameJoined(folder.GetParent(), name))) {
    GFileSystem::RenameFolder(path, GString::FromUTF8(name));
  }
  // The file moved along with a renamed folder, so its place is built from path. It is deleted
  // even if the name was empty or taken.
  GFileSystem::DeleteFile(GPathName::GPathNameJoined(path, file.GetNativeLeaf()));
  return path;
}

GPathName GfmFindFreePath(const GPathName& path) {
  const std::string leaf(path.GetNativeLeaf());
  // Without a dot, rfind gives the largest value and the minimum is the length: notes becomes
  // notes_001, and a.b.txt becomes a.b_001.txt.
  const std::size_t dot = std::min(leaf.rfind('.'), leaf.size());
  GPathName candidate = path;
  for (std::int32_t n = 1; IsPathTaken(candidate); ++n) {
    const std::string number = (n < 10 ? "00" : n < 100 ? "0" : "") + std::to_string(n);
    candidate.SetNativeLeaf(leaf.substr(0, dot) + "_" + number + leaf.substr(dot));
  }
  return candidate;
}

GPathName GfmMakeFileName(const GString& name, const GFileTypeRecord& type) {
  constexpr std::size_t kRoomForNumber = 8;
  const std::string ending = "." + type.GetExtension().ToUTF8();
  // With the ending .txt this leaves 255 - 8 - 4 = 243 bytes, so that GfmFindFreePath can still
  // add its number.
  const std::size_t room = kLongestFileName - kRoomForNumber - ending.size();
  return GPathName(MakeLegalLeaf(name.IsEmpty() ? type.GetDisplayName() : name, room) + ending);
}
