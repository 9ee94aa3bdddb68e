/*
 * Turns the text of a profile into a table of visitors and runs them over a document. RunProfile
 * is the whole path: MakeProfile fills a profile, Compile makes the table and drops the gathering
 * visitors at its end, and RunVisitors runs what is left. The constructor starts the item module
 * and the destructor stops it, so the life of a bench brackets the work with profiles.
 */
#include "tests/MutatorLayer/shared/ProfileBench.h"

#include <regex>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/itemcore/GmtOldKeyAccess.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "tests/SourceFolder.h"
#include "tools/profile-text/ProfileText.h"

ProfileBench::ProfileBench() {
  GpetStartProfileItemModule();
  GFileSystem::SetSpecialFolder(kICCFolder, GPathName(GetBuildPath("Resources/ICC")));
}

ProfileBench::~ProfileBench() { GpetStopProfileItemModule(); }

std::unique_ptr<GmAcquiredProfile> ProfileBench::MakeProfile(const std::string& text) {
  auto file = std::make_unique<GmAcquiredProfile>();
  FillProfileFromText(*file->GetProfile(), text, GetSourcePath(""));
  return file;
}

void ProfileBench::SetOldKeys(GmProfile& old, const std::string& keys) {
  old.SetVersion(2, 15);
  // A value is either text in parentheses, which may hold blanks but no closing parenthesis, or a
  // run of characters without blanks.
  static const std::regex kKey(R"((\d+)=(?:\(([^)]*)\)|(\S*)))");
  for (std::sregex_iterator key(keys.begin(), keys.end(), kKey); key != std::sregex_iterator(); ++key) {
    const std::int32_t number = std::stoi(key->str(1));
    // Only one of the two groups takes part in a match and the other gives an empty string, so the
    // sum is the value: "4002=(some text)" yields "some text" and nothing.
    const std::string value = key->str(2) + key->str(3);
    if (value.ends_with(".icc")) {
      GmtSetOldKeyICCProfile(old, number, GMakeShared<GCICCProfile>(GPathName(GetBuildPath("Resources/ICC/" + value))));
    } else {
      old.SetOldKeyString(number, GString::FromUTF8(value));
    }
  }
}

GPathName ProfileBench::WriteStoredProfile(const std::string& data, const std::string& entries) {
  const GPathName path = folder_ / ("stored" + std::to_string(++profiles_) + ".lpp");
  WriteTestFile(path, TestPdf("root /NVRL:Norvane<</JobProfile3 10 0 R>> & obj 11 <</Name(Test)"
                              "/LastChanged(D:20240101000000Z)>> & obj 10 <</Type/JobProfile/Creator/Lumarin"
                              "/Version 3.00004/Info 11 0 R/Data<<" +
                              data + ">>" + entries + ">>")
                          .GetBytes());
  return path;
}

GOVTable ProfileBench::Compile(GmProfile& profile) {
  GOVTable table;
  GvVariableContext variables(true);
  const GpetCompileResult result = GpetCompileProfile(table, profile, variables);
  if (result != GpetCompileResult::kCompiled) {
    throw std::runtime_error("the profile does not compile: " + std::to_string(static_cast<int>(result)));
  }
  // The informs stand at the end, with their selectors.
  const auto endsWith = [&](GOVFamily family) { return table.GetVisitors().GetLast()->GetVisitorFamily() == family; };
  // Goes backwards from the end: of a check, a selector and an inform, the last two go and the
  // check stops the loop. The count is tested first because an empty table has no last visitor.
  while (table.GetCount() > 0 && (endsWith(GOVFamily::kInform) || endsWith(GOVFamily::kSelect))) {
    table.TakeVisitor(table.GetCount() - 1);
  }
  GString message;
  if (std::int32_t line; table.CheckSelectionSyntax(message, line, true) != GOVTable::kCorrect) {
    throw std::runtime_error(message.ToUTF8() + "\n  in: " + DescribeTable(table));
  }
  return table;
}

RunResult ProfileBench::RunProfile(GODocument& document, const std::string& text) {
  // The profile is a temporary that lives to the end of this statement, thus until the visitors
  // have run.
  return RunVisitors(document, Compile(*MakeProfile(text)->GetProfile()));
}

std::string ProfileBench::DescribeTable(const GOVTable& table) {
  std::string text;
  for (const auto& visitor : table.GetVisitors()) {
    const std::string name = GetClassName(*visitor);
    text += text.empty() ? "" : ", ";
    text += name == "GOVSelectOperator" || name == "GOVSelectType" ? visitor->GetName().ToUTF8() : name;
    // A selector gets no suffixes, as it logs nothing itself.
    if (visitor->GetVisitorFamily() == GOVFamily::kSelect) continue;
    if (visitor->GetMode() == GrWarningLevel::kCaution) text += " warning";
    if (visitor->GetMode() == GrWarningLevel::kEnforce) text += " error";
    if (visitor->GetLevel() == GrAllowSignOff::kYes) text += " signoff";
  }
  return text;
}
