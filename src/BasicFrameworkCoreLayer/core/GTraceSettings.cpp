/*
 * Reads the diagnosis switches from a preference file and holds the one current set of them. The
 * constructor takes the section of defaults first, because each further section is a category that
 * starts from those values and may override them. The result per category is a pair of bits in a
 * dictionary. SetInstance replaces the current set and destroys the former one; GetInstance lends
 * it out without giving up ownership.
 */
#include "BasicFrameworkCoreLayer/core/GTraceSettings.h"

#include <string_view>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace {

constexpr std::string_view kDefaults = "Defaults";

class Section {
 public:
  // Keeps a reference and a view, so the file and the name must outlive the section.
  Section(const GPrefModule& file, std::string_view name) : file_(file), name_(name) {}

  // Anything but a truth word leaves the value alone.
  void Read(std::string_view key, bool& value) const {
    GString word = file_.GetValue(name_, key);
    word.ToUpper();
    if (word == GString("TRUE") || word == GString("1")) value = true;
    if (word == GString("FALSE") || word == GString("0")) value = false;
  }
  void Read(std::string_view key, GBuffer& value) const {
    const GString& text = file_.GetValue(name_, key);
    // A missing or empty text keeps the default, so the file can't set an empty one.
    if (!text.IsEmpty()) value = text.ToBuffer(GUTF8Encoding::GetInstance());
  }

 private:
  const GPrefModule& file_;
  std::string_view name_;
};

std::unique_ptr<GTraceSettings>& Instance() {
  // Allocated and not freed, so it can still be reached while other static objects are destroyed
  // at exit.
  static auto& instance = *new std::unique_ptr<GTraceSettings>;
  return instance;
}

}  // namespace

GTraceSettings::GTraceSettings(const GPathName& path) {
  const GPrefFileModule file(path);
  const Section defaults(file, kDefaults);
  defaults.Read("Log", log);
  defaults.Read("LogAssert", logAssert);
  defaults.Read("LogDetail", logDetail);
  defaults.Read("AssertOnLog", assertOnLog);
  defaults.Read("AssertOnAssert", assertOnAssert);
  defaults.Read("AssertOnDetail", assertOnDetail);
  defaults.Read("AlwaysUseNewFile", alwaysUseNewFile);
  defaults.Read("LogLocation", logLocation);
  defaults.Read("LogTime", logTime);
  defaults.Read("Indent", indent);
  defaults.Read("Prefix", prefix);

  GTable<GBuffer> names;
  file.GetSectionNames(names);
  for (const GBuffer& name : names) {
    if (name == kDefaults) continue;
    // The end of the name picks the defaults. With LogAssert on and AssertOnAssert off, a category
    // "XAS" starts as log without assert; its own "Assert=1" then makes the stored value 1 | 2 =
    // 3.
    const bool isAssert = name.View().ends_with("AS"), isDetail = name.View().ends_with("DE");
    bool logs = isAssert ? logAssert : isDetail ? logDetail : log;
    bool asserts = isAssert ? assertOnAssert : isDetail ? assertOnDetail : assertOnLog;
    const Section category(file, name.View());
    category.Read("Log", logs);
    category.Read("Assert", asserts);
    categories.Put(name, (logs ? kLog : 0) | (asserts ? kAssert : 0));
  }
}

GPathName GTraceSettings::GetDefaultFile() {
  GPathName folder;
  GFileSystem::GetDebugFolder(folder);
  // The name comes from the library's own location, so a renamed library looks for a renamed file.
  GPathName name(GFileSystem::GetSpecialFolder(kLibraryLocation).GetLeafName());
  name.SetExtension(GString("tpr"));
  return GPathName(folder, name);
}

GTraceSettings* GTraceSettings::GetInstance() { return Instance().get(); }

void GTraceSettings::SetInstance(std::unique_ptr<GTraceSettings> settings) { Instance() = std::move(settings); }
