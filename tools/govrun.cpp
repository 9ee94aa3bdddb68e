// govrun [OPTION...] IN.pdf OUT.pdf VISITOR...: runs visitors over a file and prints their findings.
//   IN.pdf         or @LIST: the files that LIST names, one a line, in one process
//   OUT.pdf        "-" saves nothing
//   VISITOR        2104:1=16913 or 2007:1=2,2=3, as in the first column of a .cases file, "checks" for all checks and
//                  informs that call no addresses, or "plain-checks" for those of them that render nothing
//   --selected     prints what the list selects instead
//   --objects      the same with a line for each object: page, kind, number, box on the page as it is shown, and for
//                  texts the font and size, for images pixels, bits, pixels an inch and object, between tabs; what is
//                  in patterns and glyphs is left out
//   --contents     prints the pages' contents afterwards
//   --mute         leaves the findings in their database, to measure the run alone
//   --report=FILE  keeps the findings as they are stored, instead of printing them
//   --pages=1-3    only these pages
//   --fonts=DIR    looks for fonts there, too
//   --dump=FILE, --DisableJump, --DisableGroup, --DisableCombineSelect
// It ends with 0, with 1 when an exception ended the run, and with 2 for wrong arguments.

#include <chrono>
#include <iostream>
#include <optional>
#include <sstream>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/kinds/GOVSettings.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

GPathName FullPath(const std::string& path) { return GPathName(std::filesystem::absolute(path).string()); }

void SetOptimization(const std::string& key, const std::string& value) {
  GPrefRegistry::SetValue(kPrefLibraryModule, "ActionList_Optimization", key, GString::FromUTF8(value));
}

GOVScope ScopeOf(const std::string& pages) {
  const GRangeSet numbers{GString(pages.c_str())};
  GRangeSet indices;
  for (std::int32_t i = 0, first = 0, length = 0; i < numbers.GetRangeCount(); ++i) {
    numbers.GetRange(i, first, length);
    indices.AddCount(first - 1, length);
  }
  return GOVScope(indices);
}

class ObjectLister final : public GOVClass<ObjectLister, GOVSettings> {
 public:
  ObjectLister() : GOVClass({.kinds = GOVKinds::kEverything}) {}

  void VisitObject(GOObject& object) override {
    static constexpr std::pair<GOObjectKind, const char*> kWords[] = {{GOObjectKind::kPath, "path"},
                                                                      {GOObjectKind::kText, "text"},
                                                                      {GOObjectKind::kImageInterface, "image"},
                                                                      {GOObjectKind::kShading, "shading"},
                                                                      {GOObjectKind::kForm, "form"}};
    const auto word = std::ranges::find_if(kWords, [&](const auto& row) { return object.IsKind(row.first); });
    if (word == std::end(kWords) || GOContextStack::GetSpecialContentDepth() > GOContextStack::GetSoftMaskDepth())
      return;
    const std::int32_t number = ++counts_[word - std::begin(kWords)];
    if (!object.IsSelected()) return;
    const GOPage* page = GOContextStack::GetCurrentPage();
    const GRect box = dynamic_cast<const GOElement&>(object).GetBoundingBox(kGODisplaySpace);
    std::ostringstream line;
    line << (page ? page->GetPageIndex() + 1 : 0) << '\t' << word->second << '\t' << number << '\t' << box.x0 << ' '
         << box.y0 << ' ' << box.x1 << ' ' << box.y1;
    if (const auto* text = dynamic_cast<const GOText*>(&object)) {
      line << '\t' << NameOf(*text) << '\t' << GOVSelectTextPointSize::GetPointSize(*text);
    } else if (const auto* image = dynamic_cast<const GOImageInterface*>(&object)) {
      const auto* placed = dynamic_cast<const GOImage*>(image);
      const GOImageResolution ppi = image->GetPageResolution();
      line << '\t' << image->GetSize().width << '\t' << image->GetSize().height << '\t' << image->GetBitsPerComponent()
           << '\t' << ppi.horizontal << '\t' << ppi.vertical << '\t'
           << (placed ? placed->GetImageResource().GetObject().GetObjectNumber() : 0);
    }
    std::cout << line.str() << '\n';
  }

 private:
  static std::string NameOf(const GOText& text) {
    try {
      return text.GetFont() ? text.GetFont()->GetFontName(false).ToUTF8() : "";
    } catch (const GException&) {
      return "";
    }
  }

  std::int32_t counts_[5] = {};
};

struct Job {
  GOVTable table;
  GOVScope scope;
  std::string out, report;
  bool selected = false, objects = false, contents = false, mute = false;
};

void RunFile(const std::string& path, const Job& job) {
  GODocument document(FullPath(path));
  if (job.objects) {
    GOVTable table = job.table;
    table.Add<ObjectLister>();
    const RunResult result = VisitorBench::RunVisitors(document, table, job.scope);
    if (result.failures > 0) std::cout << result.GetText() << '\n';
  } else if (job.selected) {
    std::cout << VisitorBench::Selected(document, job.table) << '\n';
  } else if (job.mute || !job.report.empty()) {
    GrReportDatabase database;
    const GrReportDatabaseScope scope(database);
    GOVActor::GetCurrent()->Act(document, job.table, job.scope);
    if (!job.report.empty()) database.SaveCopy(FullPath(job.report));
  } else {
    for (const std::string& finding : VisitorBench::RunVisitors(document, job.table, job.scope).findings)
      std::cout << finding << '\n';
  }
  if (document.GetGADocRef().IsModified()) std::cout << "(the document was changed)\n";
  if (job.out != "-") document.Save(GADocSaveParams(0, FullPath(job.out)));
  if (job.contents) std::cout << DescribeContents(document) << '\n';
}

// Each file's findings stand under its name, with the time that it took.
void RunFiles(const std::string& list, const Job& job) {
  for (const std::string& path : SplitTrimmed(ReadTestFile(FullPath(list)), "\n")) {
    if (path.empty()) continue;
    std::cout << "== " << path << std::endl;
    const auto start = std::chrono::steady_clock::now();
    try {
      RunFile(path, job);
    } catch (const GException& exception) {
      std::cout << "exception: " << exception.GetText().ToUTF8() << " (" << exception.GetCode() << ")\n";
    }
    std::cout << "-- " << std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() << " s\n";
  }
}

void Run(std::vector<std::string> arguments) {
  Job job;
  std::optional<ManagedColors> managed;
  for (; !arguments.empty() && arguments[0].starts_with("--"); arguments.erase(arguments.begin())) {
    const std::string &option = arguments[0], value = option.substr(option.find('=') + 1);
    if (option == "--selected") {
      job.selected = true;
    } else if (option == "--objects") {
      job.objects = true;
    } else if (option == "--icc") {
      managed.emplace();
    } else if (option == "--contents") {
      job.contents = true;
    } else if (option == "--mute") {
      job.mute = true;
    } else if (option.starts_with("--report=")) {
      job.report = value;
    } else if (option.starts_with("--pages=")) {
      job.scope = ScopeOf(value);
    } else if (option.starts_with("--fonts=")) {
      InstallFontFolder(FullPath(value).GetNative());
    } else if (option.starts_with("--dump=")) {
      SetOptimization("Dump", FullPath(value).GetNative());
    } else if (option.starts_with("--Disable")) {
      SetOptimization(option.substr(2), "true");
    } else {
      throw std::runtime_error("unknown option " + option);
    }
  }
  if (arguments.size() < 3) throw std::runtime_error("usage: govrun [OPTION...] IN.pdf OUT.pdf|- ID:TAG=VALUE,... ...");
  for (std::size_t i = 2; i < arguments.size(); ++i) {
    job.table.AppendTable(arguments[i] == "checks"         ? VisitorBench::MakeAllChecks()
                          : arguments[i] == "plain-checks" ? VisitorBench::MakeAllChecks(false)
                                                           : VisitorBench::MakeVisitors(arguments[i]));
  }
  job.out = arguments[1];
  if (arguments[0].starts_with('@')) {
    RunFiles(arguments[0].substr(1), job);
  } else {
    RunFile(arguments[0], job);
  }
}

}  // namespace

int main(int count, char** arguments) {
  const VisitorBench bench;
  try {
    Run({arguments + 1, arguments + count});
    return 0;
  } catch (const GException& exception) {
    std::cerr << "govrun: " << exception.GetText().ToUTF8() << " (" << exception.GetCode() << ")\n";
    return 1;
  } catch (const std::exception& exception) {
    std::cerr << "govrun: " << exception.what() << '\n';
    return 2;
  }
}
