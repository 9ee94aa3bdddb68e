// govrun [OPTION...] IN.pdf OUT.pdf VISITOR...: runs visitors over a file and prints their findings.
//   OUT.pdf        "-" saves nothing
//   VISITOR        2104:1=16913 or 2007:1=2,2=3, as in the first column of a .cases file
//   --selected     prints what the list selects instead
//   --contents     prints the pages' contents afterwards
//   --pages=1-3    only these pages
//   --fonts=DIR    looks for fonts there, too
//   --dump=FILE, --DisableJump, --DisableGroup, --DisableCombineSelect
// It ends with 0, with 1 when an exception ended the run, and with 2 for wrong arguments.

#include <iostream>
#include <optional>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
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

void Run(std::vector<std::string> arguments) {
  bool selected = false, contents = false;
  GOVScope scope;
  std::optional<ManagedColors> managed;
  for (; !arguments.empty() && arguments[0].starts_with("--"); arguments.erase(arguments.begin())) {
    const std::string &option = arguments[0], value = option.substr(option.find('=') + 1);
    if (option == "--selected") {
      selected = true;
    } else if (option == "--icc") {
      managed.emplace();
    } else if (option == "--contents") {
      contents = true;
    } else if (option.starts_with("--pages=")) {
      scope = ScopeOf(value);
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
  GOVTable table;
  for (std::size_t i = 2; i < arguments.size(); ++i) table.AppendTable(VisitorBench::MakeVisitors(arguments[i]));

  GODocument document(FullPath(arguments[0]));
  if (selected) {
    std::cout << VisitorBench::Selected(document, table) << '\n';
  } else {
    for (const std::string& finding : VisitorBench::RunVisitors(document, table, scope).findings)
      std::cout << finding << '\n';
  }
  if (arguments[1] != "-") document.Save(GADocSaveParams(0, FullPath(arguments[1])));
  if (contents) std::cout << DescribeContents(document) << '\n';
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
