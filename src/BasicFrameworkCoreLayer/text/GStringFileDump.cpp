/*
 * Writes the message tables of the process back into the form that GStringFileReaderBase reads.
 * DumpStringFiles does nothing unless the preferences file exists; it then settles the output
 * folder and has WriteStringFiles sort the texts by language and encoding. WriteFile writes one
 * such group. The prefix of the file names is shared state, so it has to be set before the dump
 * starts.
 */
#include "BasicFrameworkCoreLayer/text/GStringFileDump.h"

#include <cstdint>
#include <cstdio>
#include <map>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr const char* kPrefsName = "NorvaneStringFiles.prefs";

// Never freed, so it can still be used while static objects are being destroyed at the end of the
// process.
GString& Prefix() {
  static GString& prefix = *new GString;
  return prefix;
}

// The encodings that a file can name and be written in; all other texts go out as Unicode.
constexpr const char* kEncodings[] = {"UnicodeEncoding", "WinAnsiEncoding", "MacRomanEncoding", "UTF8Encoding"};

// Takes the name from the list and not from GetName(), which for UTF-8 gives another spelling,
// "UTF-8Encoding". An encoding outside the list gets the first name.
const char* GetFileEncoding(const GEncoding* encoding) {
  for (const char* name : kEncodings) {
    if (GEncodingFromName(GBuffer::FromLiteral(name)) == encoding) return name;
  }
  return kEncodings[0];
}

// The process id keeps apart the folders of two processes that write in the same minute.
GString GetTimeStamp() {
  const GDateTime now = GDateTime::Now();
  char text[64];
  std::snprintf(text, sizeof(text), "UTC_%02d%02d%04d_%02d%02d_%d", now.GetDay(), now.GetMonth(), now.GetYear(),
                now.GetHour(), now.GetMinute(), GProcessInfo::GetCurrentProcessId());
  return GString(text);
}

// A "/" in the name leads nowhere.
GPathName InFolder(const GPathName& folder, const GString& name) {
  // The leaf "x" only holds the place until SetLeafName puts in the real name, which thus is never
  // parsed as a path.
  GPathName path(folder, GPathName("x"));
  path.SetLeafName(name);
  return path;
}

using Messages = std::map<std::int32_t, const GString*>;  // by number

void WriteFile(const GPathName& path, const GString& language, const char* encodingName, const Messages& messages) {
  GFileOutStream file(path, true);
  GBufferedOutStreamDecorator buffered(file, 1 << 16);
  GText2BinStream text(buffered, GEncodingFromName(GBuffer::FromLiteral(encodingName)));
  text.WriteText(GString("StringTable ") + language + GString(" ") + GString(encodingName));
  text.WriteLineEnd();
  for (const auto& [number, message] : messages) {
    text.WriteText(GString("\tString\t") + GString::GStringFromLong(number) + GString(",\t"));
    text.WriteQuotedString(*message);
    text.WriteLineEnd();
  }
  text.WriteCText("EndStringTable");
  text.WriteLineEnd();
  // The order matters: the last part of the text is still in the buffer and must reach the file
  // before that is closed.
  buffered.Flush();
  file.Close();
}

}  // namespace

void SetStringFileDumpPrefix(const GString& prefix) { Prefix() = prefix; }

// Sets `path` even when it returns false. The file is looked for in the parent of the application
// location.
bool FindStringFilesPrefs(GPathName& path) {
  path = GPathName(GFileSystem::GetSpecialFolder(kApplicationLocation).GetParent(), GPathName(kPrefsName));
  return GFileSystem::FileExistsNoThrow(path);
}

void WriteStringFiles(const GPathName& folder) {
  for (const auto& entry : GetMessageTables()) {
    const GString& language = entry.key;
    // The keys view the literals in kEncodings. They therefore outlive the map and end with a
    // zero, which the call of data() below relies on.
    std::map<std::string_view, Messages> files;  // by encoding
    for (const GMessageEntry& message : entry.value->GetEntries()) {
      // Only the address of the text is kept, so the tables must not change until the files are
      // written. Should a number occur twice within one encoding, the later text wins.
      files[GetFileEncoding(message.sourceEncoding)][static_cast<std::int32_t>(message.number)] = &message.text;
    }
    // Tells the files of one language apart and starts at 0 for each. The map sorts by name, so a
    // language with WinAnsi and MacRoman texts has MacRoman in file 0 and WinAnsi in file 1; the
    // index does not stand for a fixed encoding.
    std::int32_t index = 0;
    for (const auto& [encodingName, messages] : files) {
      const GString name = Prefix() + GString("__StringFile_") + language + GString("_") +
                           GString::GStringFromLong(index++) + GString(".lng");
      WriteFile(InFolder(folder, name), language, encodingName.data(), messages);
    }
  }
}

void DumpStringFiles(const GString& runName) {
  try {
    GPathName prefsPath;
    if (!FindStringFilesPrefs(prefsPath)) return;
    GPrefFileModule prefs(prefsPath, GUnicodeEncoding::GetInstance());
    GPathName folder(prefs.GetValue("General", "OutputFolder"));
    // Without a folder the one of the preferences file serves, and it is entered there so that the
    // key can be found and edited.
    if (folder.IsEmpty()) {
      folder = prefsPath.GetParent();
      prefs.SetValue("General", "OutputFolder", folder.GetText());
      prefs.Flush();
    }
    const GString run = GString("strings from run ") + runName + GString(" ") + GetTimeStamp();
    WriteStringFiles(InFolder(GPathName(folder, GPathName("StringFiles")), run));
  } catch (const GSimpleException&) {
  }
}
