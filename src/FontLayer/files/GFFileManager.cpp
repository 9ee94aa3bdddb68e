/*
 * Keeps an index of the fonts and CMaps below a set of folders and answers lookups by name from
 * it. Refresh drops the index; the next DoIdle lists the folders into waiting_ and looks at one
 * file per call, and lookups that need the index run this to its end through Finish. What was read
 * from a file stays in files_ across a Refresh and, by way of the data file, across runs, so
 * unchanged fonts are not parsed again. The entries of faces_ point into files_, and listed_ holds
 * the identities by which LookForChanges decides whether to start over.
 */
#include "FontLayer/files/GFFileManager.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <ctime>
#include <new>
#include <set>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/fonts/GFFont.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFFontNames.h"

namespace {

constexpr std::string_view kHeader = "fonts 1";
constexpr std::string_view kAliases = "fonts.alias";
constexpr std::int32_t kCommentLength = 200;  // in which a CMap says that it is one

// Type 1 fonts start with "%!PS" as well, so the second word has to decide.
bool IsCMap(std::string_view start) { return start.starts_with("%!PS") && start.find("CMap") != start.npos; }

// Null when the file cannot be read. Of a CMap, only the start is.
std::shared_ptr<GBuffer> ReadFile(const GPathName& path) {
  auto bytes = std::make_shared<GBuffer>();
  try {
    GFileInStream file(path);
    ReadFully(file, *bytes, kCommentLength);
    if (IsCMap(bytes->View())) return bytes;
    bytes->Clear();
    GInStreamReadAll(file, *bytes);
  } catch (const GException&) {
    return nullptr;
  }
  return bytes;
}

// What can't be read counts as absent: its date will be the same when it can be.
GFileIdentity GetIdentity(const GPathName& path) {
  // AT_EACCESS checks with the effective user, as opening the file does; the default would be the
  // real one.
  const bool isReadable = faccessat(AT_FDCWD, path.c_str(), R_OK, AT_EACCESS) == 0;
  return isReadable ? GFileIdentity::OfPath(path) : GFileIdentity();
}

// Gives at least one part, even for an empty text, so callers may use the first without a check.
// "a,b," split at commas gives "a", "b" and "". The parts are views: the text must outlive them.
std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (true) {
    const std::size_t end = text.find(separator);
    parts.push_back(text.substr(0, end));
    if (end == text.npos) return parts;
    text.remove_prefix(end + 1);
  }
}

// Text that does not start with a number, or whose number does not fit, gives 0; "12x" gives 12.
std::int64_t ToNumber(std::string_view text) {
  std::int64_t value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

std::string_view Trim(std::string_view text) {
  // With '\r' among the blanks, alias files may have Windows line ends.
  constexpr std::string_view kBlanks = " \t\r";
  const std::size_t start = text.find_first_not_of(kBlanks);
  return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(kBlanks) - start + 1);
}

// One count for all managers, raised by each Refresh.
std::uint64_t changeCount = 0;

}  // namespace

void GFSystemFontIteratorDS::GetFolders(std::vector<GPathName>& folders) const {
  folders.emplace_back("/usr/share/fonts");
  folders.emplace_back("/usr/local/share/fonts");
}

void GFFileManager::AddFolder(const GPathName& folder) {
  if (!dataFile_.IsEmpty() && folder == dataFile_.GetParent()) return;
  // A folder may be in the list twice. RemoveFolder takes away one of the two, and ListFiles
  // visits it once.
  folders_.push_back(folder);
  Refresh();
}

void GFFileManager::RemoveFolder(const GPathName& folder) {
  const auto found = std::find(folders_.rbegin(), folders_.rend(), folder);
  if (found == folders_.rend()) return;
  // The base of a reverse iterator lies one behind the element it stands for, hence the step. Of
  // A, B, A the last A goes.
  folders_.erase(std::next(found).base());
  Refresh();
}

void GFFileManager::AddSource(std::unique_ptr<GFFontSource> source) {
  sources_.push_back(std::move(source));
  Refresh();
}

// files_ is kept, so folders that are added again later need not have their fonts parsed again.
void GFFileManager::Clear() {
  folders_.clear();
  sources_.clear();
  Refresh();
}

void GFFileManager::LookForChanges() {
  // An entry that was stored with an empty identity although its file is readable can't be equal
  // here. That is how files and folders that failed are tried again.
  const auto isSame = [](const auto& entry) { return GetIdentity(entry.first) == entry.second; };
  if (!std::ranges::all_of(listed_, isSame)) Refresh();
}

std::uint64_t GFFileManager::GetChangeCount() { return changeCount; }

void GFFileManager::Refresh() {
  ++changeCount;
  isListed_ = false;
  listed_.clear();
  waiting_.clear();
  faces_.clear();
  aliases_.clear();
  cmaps_.clear();
}

void GFFileManager::ListFiles() {
  isListed_ = true;
  // Has to come before any LookAt, which compares each file with what is known of it.
  if (!isDataFileRead_) ReadDataFile();
  // The manager's own folders come before those of the sources. This order decides which fonts are
  // found first and which of two CMaps with the same name counts.
  std::vector<GPathName> folders = folders_;
  for (const std::unique_ptr<GFFontSource>& source : sources_) source->GetFolders(folders);
  std::set<std::string_view> seen;  // folders may lie in each other, and hosts add the same ones for each document
  using Iterator = GFileSystemIterator;
  constexpr std::int32_t kInto = Iterator::kIterateFolders | Iterator::kIterateAliases;
  const auto note = [&](const GPathName& path) { listed_.emplace_back(path, GetIdentity(path)); };
  for (const GPathName& folder : folders) {
    if (!seen.insert(folder.GetNative()).second) continue;
    note(folder);
    // Folders below are noted as well, since a file that comes or goes changes the date of the
    // folder directly around it and not of those further up.
    for (Iterator i(folder, Iterator::kIterateFolders, kInto); i.GetCurrent(); i.Next()) note(*i.GetCurrent());
    Iterator i(folder, Iterator::kIterateFiles, kInto);
    for (; i.GetCurrent(); i.Next()) {
      waiting_.push_back(*i.GetCurrent());
      // The set holds a view of the path inside the deque. Adding or removing at its ends leaves
      // the other elements in place, and a path that is taken out again here was not inserted into
      // the set.
      if (!seen.insert(waiting_.back().GetNative()).second) waiting_.pop_back();
    }
    // Too many files were open, for one.
    if (i.GetError() != 0 && i.GetError() != EACCES) listed_.emplace_back(folder, GFileIdentity());
  }
  // A host may unpack the fonts of each job into a folder of its own: they would become ever more.
  std::erase_if(files_, [&](const auto& known) {
    // Files outside the present folders stay known while they exist. Erasing is possible here
    // because faces_, which points into files_, is empty until the first LookAt.
    return !seen.contains(known.first) && !GFileSystem::FileExistsNoThrow(GPathName(known.first));
  });
}

// True when a file was looked at, false when none was waiting. The first call after a Refresh
// lists all folders and still looks at a file.
bool GFFileManager::DoIdle() {
  if (!isListed_) ListFiles();
  if (waiting_.empty()) return false;
  const GPathName path = std::move(waiting_.front());
  waiting_.pop_front();
  LookAt(path);
  // Written once at the end of a round, and not at all when each file was as remembered.
  if (waiting_.empty() && isChanged_) WriteDataFile();
  return true;
}

void GFFileManager::Finish() {
  while (DoIdle()) {
  }
}

void GFFileManager::LookAt(const GPathName& path) {
  const GFileIdentity identity = GFileIdentity::OfPath(path);
  if (!identity.Exists()) {
    listed_.emplace_back(path, identity);  // it was there a moment ago
    return;
  }
  const bool isAliases = path.GetNativeLeaf() == kAliases;
  // A new font may still be on its way into the folder.
  constexpr std::int64_t kLongestCopy = 600;
  // A file that grows in place leaves the date of its folder alone, so it must be watched itself.
  // One dated five minutes ago is, one from yesterday is not. Alias files are watched at any age,
  // as they may be edited in place.
  if (isAliases || identity.seconds > std::time(nullptr) - kLongestCopy) listed_.emplace_back(path, GetIdentity(path));
  if (isAliases) ReadAliases(path);
  const std::int64_t time = identity.seconds * 1'000'000'000LL + identity.nanoseconds;
  // A file not seen before gets an entry with time and size 0, which differs from the real ones
  // and so leads to reading.
  File& file = files_[path.GetNative()];
  if (file.time != time || file.size != identity.length) {
    isChanged_ = true;
    file = File{time, identity.length, false, {}};
    const auto read = [&] {
      const std::shared_ptr<GBuffer> data = ReadFile(path);
      if (!data) return false;
      file.isCMap = IsCMap(data->View().substr(0, kCommentLength));
      // How many faces there are is known only after the first is opened. If that fails, the loop
      // ends and the file is remembered without faces, so it isn't opened again until it changes.
      int count = file.isCMap ? 0 : 1;
      for (int i = 0; i < count; ++i) {
        GSharedObject<GFFontImp> imp = GFFontImp::Open(data, i);
        if (!imp) continue;
        count = std::min<int>(static_cast<int>(imp->GetFace()->num_faces), 1000);
        NamedFace named{{path, i, imp->GetTypeTag(), false}, {}};
        std::string registry, ordering;
        std::int32_t supplement;
        named.face.isCIDKeyed = imp->GetCollection(registry, ordering, supplement);
        GFFont(GFParsedStream(std::move(imp))).GetFontNames(named.names);
        for (std::string& name : named.names) {
          name = GFNormalizeFontNameUTF8(name);
          // Tabs and line ends separate the fields and lines of the data file.
          std::erase_if(name, [](char c) { return c == '\t' || c == '\n'; });
        }
        file.faces.push_back(std::move(named));
      }
      return true;
    };
    bool isRead = false;
    try {
      isRead = read();
    } catch (const std::bad_alloc&) {  // there may be more memory next time
    }
    if (!isRead) {
      // Running out of memory may have left a part of the faces. Without the entry, the file
      // counts as new the next time; `file` is dangling from here on.
      files_.erase(path.GetNative());
      if (GFileSystem::FileExistsNoThrow(path)) listed_.emplace_back(path, GFileIdentity());
      return;
    }
  }
  // Of several CMaps with the same file name, the first one stays.
  if (file.isCMap) cmaps_.emplace(path.GetNativeLeaf(), path);
  for (const NamedFace& face : file.faces) {
    // These pointers last because a map doesn't move its entries and `faces` no longer grows once
    // it is filled.
    for (std::size_t i = 0; i < face.names.size(); ++i) faces_[face.names[i]].push_back({&face.face, i == 0});
  }
}

void GFFileManager::ReadAliases(const GPathName& path) {
  const std::shared_ptr<GBuffer> data = ReadFile(path);
  if (!data) {
    listed_.emplace_back(path, GFileIdentity());
    return;
  }
  for (const std::string_view line : Split(data->View(), '\n')) {
    const std::size_t sign = line.find('=');
    if (sign == line.npos) continue;
    // The first line that gives a name counts; later ones for the same name are ignored.
    aliases_.emplace(GFNormalizeFontNameUTF8(Trim(line.substr(0, sign))),
                     GFNormalizeFontNameUTF8(Trim(line.substr(sign + 1))));
  }
}

std::vector<const GFFileManager::Face*> GFFileManager::FindFaces(std::string_view name) {
  Finish();
  const std::string wanted = GFNormalizeFontNameUTF8(name);
  auto found = faces_.find(wanted);
  // An alias is tried only when no font has the name itself.
  if (found == faces_.end()) found = faces_.find(FindAliasedName(name));
  std::vector<const Face*> faces;
  if (found == faces_.end()) return faces;
  // Two passes put matches by PostScript name first and keep the order of the folders within both
  // groups.
  for (const bool isPostScriptName : {true, false}) {
    for (const Match& match : found->second) {
      if (match.isPostScriptName == isPostScriptName) faces.push_back(match.face);
    }
  }
  return faces;
}

std::string GFFileManager::FindAliasedName(std::string_view name) {
  Finish();
  const auto alias = aliases_.find(GFNormalizeFontNameUTF8(name));
  return alias == aliases_.end() ? std::string() : alias->second;
}

bool GFFileManager::FindCMap(std::string_view name, GPathName& path) {
  // A folder of CMaps has them by their names: no need to look at all fonts first.
  for (const GPathName& folder : folders_) {
    // An empty name would stand for the folder itself, and one with a slash could lead out of it.
    // Such names are left to the index.
    if (name.empty() || name.find('/') != name.npos) break;
    const GPathName candidate(folder, GPathName(name));
    if (!GFileSystem::FileExistsNoThrow(candidate)) continue;
    path = candidate;
    return true;
  }
  Finish();
  const auto found = cmaps_.find(std::string(name));
  if (found == cmaps_.end()) return false;
  path = found->second;
  return true;
}

// One line a file, followed by one for each font in it; fields are separated by tabs. Whatever does not fit is left out
// and looked at anew.
void GFFileManager::ReadDataFile() {
  // Set first, so that a missing or unfit file isn't tried again.
  isDataFileRead_ = true;
  if (dataFile_.IsEmpty()) return;
  const std::shared_ptr<GBuffer> data = ReadFile(dataFile_);
  if (!data) return;
  const std::vector<std::string_view> lines = Split(data->View(), '\n');
  // The text ends with a line end, so the last part is empty and "end" is the one before it. A
  // file that was cut short lacks it and is ignored as a whole.
  if (lines.front() != kHeader || lines.size() < 2 || lines[lines.size() - 2] != "end") return;
  File* file = nullptr;
  GPathName path;
  for (const std::string_view line : lines) {
    const std::vector<std::string_view> fields = Split(line, '\t');
    if (fields[0] == "file" && fields.size() == 5) {
      path = GPathName(fields[4]);
      file = &files_[path.GetNative()];
      *file = File{ToNumber(fields[1]), ToNumber(fields[2]), fields[3] == "1", {}};
    } else if (fields[0] == "font" && fields.size() >= 4 && file) {
      // A font line belongs to the last file line before it, whose path and entry are still held
      // here. Fields from the fifth on are the names, the PostScript name first.
      const Face face{path, static_cast<std::int32_t>(ToNumber(fields[1])), GInternedName(fields[2]), fields[3] == "1"};
      file->faces.push_back({face, std::vector<std::string>(fields.begin() + 4, fields.end())});
    }
  }
}

void GFFileManager::WriteDataFile() {
  // Reset before writing: if that fails, it is not tried again until another file has changed.
  isChanged_ = false;
  if (dataFile_.IsEmpty()) return;
  std::string text(kHeader);
  text += '\n';
  for (const auto& [path, file] : files_) {
    // Such a path would break the line format. The file is left out and read anew in the next run.
    if (path.find_first_of("\t\n") != path.npos) continue;
    text += "file\t" + std::to_string(file.time) + '\t' + std::to_string(file.size) + '\t' + (file.isCMap ? '1' : '0') +
            '\t' + path + '\n';
    for (const NamedFace& face : file.faces) {
      text += "font\t" + std::to_string(face.face.fontInCollection) + '\t' + std::string(face.face.kind.View()) + '\t' +
              (face.face.isCIDKeyed ? '1' : '0');
      for (const std::string& name : face.names) text += '\t' + name;
      text += '\n';
    }
  }
  text += "end\n";
  try {
    GSafeReplace save(dataFile_);
    save.GetStream().WriteView(text);
    save.Commit();
  } catch (const GException&) {  // a folder that cannot be written costs time at the next start, nothing else
  }
}
