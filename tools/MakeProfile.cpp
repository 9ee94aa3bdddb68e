// make-profile IN.txt OUT: writes a profile or an action list from a text.
// make-profile --reference [actions|items]: prints all that such a text can name.
// It ends with 0, with 1 when it failed, and with 2 for wrong arguments.

#include <unicode/ustring.h>

#include <fstream>
#include <iostream>
#include <sstream>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "FontLayer/files/GFFileManager.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "PDFObjectLayer/fonts/GOFontStateStack.h"
#include "colour/GColorConverters.h"
#include "tools/profile-text/ProfileText.h"

namespace {

// Keeps the library running for as long as the object lives. The destructor undoes the steps in
// reverse order, and its Pop matches the Push of the font manager.
struct StartedLibrary {
  StartedLibrary() {
    GColorConvertersInitialize();
    GpetStartProfileItemModule();
    const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::filesystem::path beside = folder / "Resources";
    // Resources are looked for from the program's own place, not the current folder. A folder
    // beside the program wins over the installed one; if the installed path is absolute, the slash
    // operator drops the program's folder.
    const std::filesystem::path resources =
        std::filesystem::exists(beside) ? beside : folder / LUMARIN_INSTALLED_RESOURCES;
    GFileSystem::SetSpecialFolder(kResourceFolder, GPathName(resources.string()));
    GFileSystem::SetSpecialFolder(kICCFolder, GPathName((resources / "ICC").string()));
    auto fonts = std::make_unique<GFFileManager>();
    for (const char* own : {"CMap", "FontMetrics"}) fonts->AddFolder(GPathName((resources / own).string()));
    fonts->AddSource(std::make_unique<GFSystemFontIteratorDS>());
    GOGetFontModuleState()->Push(std::move(fonts));
  }
  ~StartedLibrary() {
    GOGetFontModuleState()->Pop();
    GpetStopProfileItemModule();
    GColorConvertersTerminate();
  }
};

std::string ReadText(const std::filesystem::path& path) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";  // editors on Windows write it
  const std::ifstream file(path);
  if (!file) throw std::runtime_error("it can't be read");
  std::ostringstream stream;
  stream << file.rdbuf();
  const std::string text = stream.str();
  UErrorCode result = U_ZERO_ERROR;
  // With no room given, ICU only measures and checks the text. Good text that isn't empty
  // therefore ends in a buffer overflow code, which is why just the code for invalid characters
  // counts as a failure.
  u_strFromUTF8(nullptr, 0, nullptr, text.data(), static_cast<std::int32_t>(text.size()), &result);
  if (result == U_INVALID_CHAR_FOUND) throw std::runtime_error("its text is not UTF-8: save it as such");
  return text.substr(text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0);
}

void Convert(const std::filesystem::path& in, const std::filesystem::path& out) {
  std::error_code none;
  // Catches the same file under another spelling or through a link, before writing could destroy
  // the source. The error code keeps an OUT that doesn't exist yet from throwing; the answer is
  // then false.
  if (std::filesystem::equivalent(in, out, none)) throw std::runtime_error("OUT is the text itself");
  // Notes go to standard error and don't change the exit code.
  for (const std::string& note : WriteMutatorFile(ReadText(in), in.parent_path(), out)) {
    std::cerr << in.string() << ": " << note << '\n';
  }
}

}  // namespace

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  const bool isReference = count > 1 && arguments[0] == "--reference";
  const std::string part = count == 3 ? arguments[1] : "";
  // A reference call needs either no further word or exactly one of the two parts. With more
  // words, part stays empty and the count isn't 2, so "--reference items x" is refused too.
  if (isReference ? count != 2 && part != "actions" && part != "items" : count != 3) {
    std::cerr << "usage: make-profile IN.txt OUT\n       make-profile --reference [actions|items]\n";
    return 2;
  }
  const StartedLibrary library;
  try {
    if (!isReference) Convert(arguments[0], arguments[1]);
    if (isReference && part != "items") std::cout << MakeActionReference();
    // Without a part both references are printed, with an empty line between them.
    if (isReference && part != "actions") std::cout << (part.empty() ? "\n" : "") << MakeItemReference();
    // Flushing here lets a failed write, such as on a full disk, end with 1 instead of passing
    // unnoticed.
    return std::cout.flush() ? 0 : 1;
  } catch (const GException& exception) {
    std::cerr << arguments[0] << ": " << exception.GetText().ToUTF8() << '\n';
  } catch (const std::exception& exception) {
    std::cerr << arguments[0] << ": " << exception.what() << '\n';
  }
  return 1;
}
