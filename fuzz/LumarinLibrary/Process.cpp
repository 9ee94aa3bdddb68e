// Any bytes as a file that a printer gets: it goes through the example profiles with fixes, and is reported on and
// saved. Every call succeeds or tells what is wrong with the file, and what was saved opens again. Good seeds are small
// real files without compression, as `qpdf --qdf --object-streams=disable` writes them.

#include <cstdio>
#include <cstdlib>

#include "LumarinLibrary/include/NLM.h"
#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"

namespace {

// The result only points into the string, which must therefore outlive it. Callers keep the string
// in a variable of its own and never pass a temporary.
NLM_FilePath Path(const std::string& path) {
  return {sizeof(NLM_FilePath), path.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
}

// Sorts results into three: true for success, false for an error that the file may have caused,
// and an abort for an error within the library, which no file may cause.
bool Check(const char* call, std::int32_t result) {
  if (result == NLM_E_LIBRARY) {
    char reason[1000] = "";
    // The capacity leaves out the last byte, which stays zero and ends the text.
    NLM_Text text = {sizeof text, reason, sizeof reason - 1};
    const NLM_LastErrorBlock block = {sizeof block, &text, nullptr, NLM_ENCODING_UTF8};
    NLM_GetLastErrorDescription(&block);
    std::fprintf(stderr, "%s fails within the library: %s\n", call, reason);
    std::abort();
  }
  return result < NLM_FIRST_ERROR;
}

// For calls whose success does not depend on the file, so that any error is a failure.
void Demand(const char* call, std::int32_t result) {
  if (Check(call, result)) return;
  std::fprintf(stderr, "%s fails with %d\n", call, result);
  std::abort();
}

// The position here is also the index of the configuration in Shop.
constexpr const char* kProfiles[] = {"print-check-with-fixes", "convert-to-pdfa-2b", "convert-to-pdfx-4"};

// Keeps the library started and one configuration for each profile, so that an input only costs
// its own processing. The folder is made before the constructor's body and removed after the
// destructor's, so it is there for as long as the library runs.
class Shop {
 public:
  Shop() {
    Demand("NLM_Initialize", NLM_Initialize(nullptr));
    const std::string look =
        GetBuildPath("Resources/ReportTemplates/Lumarin Library/Default/LibraryAnnotatedReport.prefs");
    const NLM_FilePath lookPath = Path(look);
    for (std::size_t i = 0; i < std::size(kProfiles); ++i) {
      const std::string profile = GetBuildPath("profiles/") + kProfiles[i] + ".lpp";
      const NLM_FilePath profilePath = Path(profile);
      Demand("NLM_CreateConfiguration", NLM_CreateConfiguration(&configs_[i]));
      Demand(kProfiles[i], NLM_SetFilePathToSetting(&configs_[i], NLM_SETTING_ADD_MUTATOR, &profilePath));
      Demand("the template", NLM_SetFilePathToSetting(&configs_[i], NLM_SETTING_REPORT_TEMPLATE, &lookPath));
    }
  }
  ~Shop() { NLM_Finalize(); }

  // Sends one file through opening, processing, saving, the annotated report and opening again. A
  // step that refuses the file skips those that build on it, but the handles made so far are still
  // deleted.
  void Run(std::string_view file, std::size_t profile) {
    WriteTestFile(folder_ / "in.pdf", file);
    Demand("NLM_SetAsCurrentConfiguration", NLM_SetAsCurrentConfiguration(&configs_[profile]));
    NLM_PdfHandle pdf = nullptr;
    if (!Open("in.pdf", pdf)) return;
    NLM_ReportHandle report = nullptr;
    if (Process(pdf, report) && Save(pdf)) {
      const std::string annotated = (folder_ / "annotated.pdf").GetNative();
      const NLM_FilePath path = Path(annotated);
      const NLM_SaveReportBlock save = {sizeof save, &report, &path, nullptr, nullptr};
      // The report may fail for reasons in the file, so the result is dropped; Check still aborts
      // on an error within the library.
      Check("NLM_SaveReport", NLM_SaveReport(&save));
      // The input's handle goes first, because the variable is used again for the saved file. The
      // last line then deletes whichever of the two is open.
      Demand("NLM_DeletePdfHandle", NLM_DeletePdfHandle(&pdf));
      if (!Open("out.pdf", pdf)) std::abort();
    }
    // Tested by itself, because Process can make a report and still return false when the XML
    // export fails.
    if (report) Demand("NLM_DeleteReportHandle", NLM_DeleteReportHandle(&report));
    Demand("NLM_DeletePdfHandle", NLM_DeletePdfHandle(&pdf));
  }

 private:
  bool Open(const char* name, NLM_PdfHandle& pdf) const {
    const std::string file = (folder_ / name).GetNative();
    const NLM_FilePath path = Path(file);
    const NLM_CreatePdfBlock create = {sizeof create, &path, &pdf, nullptr};
    return Check("NLM_CreatePdfHandle", NLM_CreatePdfHandle(&create));
  }

  bool Process(const NLM_PdfHandle& pdf, NLM_ReportHandle& report) const {
    const NLM_PageSelection pages = {sizeof pages, NLM_PAGES_ALL, {nullptr}};
    const NLM_ProcessBlock process = {sizeof process, &pdf, &report, &pages, nullptr};
    if (!Check("NLM_Process", NLM_Process(&process))) return false;
    const std::string file = (folder_ / "report.xml").GetNative();
    const NLM_FilePath path = Path(file);
    const NLM_ExportXMLBlock xml = {sizeof xml, &report, &path, 2, -1, -1, nullptr};
    return Check("NLM_ExportXMLReport", NLM_ExportXMLReport(&xml));
  }

  bool Save(const NLM_PdfHandle& pdf) const {
    const std::string file = (folder_ / "out.pdf").GetNative();
    const NLM_FilePath path = Path(file);
    // Starting from zeros leaves the fields that are not named here unset.
    NLM_SavePdfBlock save = {};
    save.size = sizeof save;
    save.pdf = &pdf;
    save.path = &path;
    return Check("NLM_SavePdf", NLM_SavePdf(&save));
  }

  TestFolder folder_;
  NLM_ConfigHandle configs_[std::size(kProfiles)] = {};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  // Made with the first input and kept for all later ones; its destructor finalizes the library
  // when the process ends.
  static Shop shop;
  // The size picks the profile: 100 bytes leave 1 and take "convert-to-pdfa-2b".
  shop.Run({reinterpret_cast<const char*>(data), size}, size % std::size(kProfiles));
  return 0;
}
