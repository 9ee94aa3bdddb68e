/*
 * Tells report templates from other preferences files by extension, version and type, and opens a
 * file only after its extension and existence have been checked.
 */
#include "ReportGenerationLayer/layout/GrReportTemplates.h"

#include <algorithm>
#include <initializer_list>
#include <string_view>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"

namespace {

bool IsTemplate(const GPathName& path, std::int32_t version, std::initializer_list<std::string_view> types,
                GString& name) {
  constexpr const char* kSection = "LumarinReport";
  // Cleared first, so that every return of false leaves it empty.
  name.Clear();
  if (path.GetExtension() != GString("prefs") || !GFileSystem::FileExistsNoThrow(path)) return false;
  const GPrefFileModule file(path);
  if (file.GetValue(kSection, "ReportLayoutVersion").ToLong() != version) return false;
  const std::string type = file.GetValue(kSection, "ReportLayoutType").ToUTF8();
  if (std::find(types.begin(), types.end(), type) == types.end()) return false;
  name = file.GetValue(kSection, "ReportLayoutName");
  return true;
}

}  // namespace

bool GrIsPDFReportTemplate(const GPathName& path, GString& name) {
  // The version has to agree with kVersion in the constructor of GrReportLayout, or a template
  // accepted here would be replaced by the built-in layout there.
  return IsTemplate(path, 1, {"", "PDFReport"}, name);
}

bool GrIsAnnotatedReportTemplate(const GPathName& path, GString& name) {
  return IsTemplate(path, 2, {"AnnotatedReport"}, name);
}
