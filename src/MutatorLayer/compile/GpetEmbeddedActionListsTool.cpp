/*
 * Checks and edits the action lists of one section, in a profile given directly or fetched anew
 * from its file on each call. The check compiles the lists that may run into one table and keeps
 * its complaint, so repeated calls cost nothing until SetVariableText drops it. The variable texts
 * are read from and written to the dictionary of each list's stream.
 */
#include "MutatorLayer/compile/GpetEmbeddedActionListsTool.h"

#include <utility>
#include <vector>

#include "MutatorLayer/GmtPreflightCore.h"
#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/profiles/GmActionList.h"
#include "MutatorLayer/profiles/GmProfileFile.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "pdf-core/objects/GAStream.h"

GmProfile& GpetEmbeddedActionListsTool::GetProfile() const { return profile_ ? *profile_ : *file_->GetProfile(); }

bool GpetEmbeddedActionListsTool::CheckActionLists(GString& message) {
  if (!complaint_) {
    const std::optional<GString> name = FindFaultyList();
    complaint_ = name ? GmtTexts::kListHasErrors.Format(*name) : GString();
  }
  message = *complaint_;
  return message.IsEmpty();
}

std::optional<GString> GpetEmbeddedActionListsTool::FindFaultyList() const {
  GmProfile& profile = GetProfile();
  GOVTable table;
  std::vector<std::pair<GString, std::int32_t>> lastLines;
  for (std::int32_t i = 0; i < profile.GetEmbeddedActionListCount(section_); ++i) {
    // A list that is switched off is still checked if it has a variable text, since the variable
    // may turn it on.
    if (!profile.IsEmbeddedActionListEnabled(section_, i) && GetListVariableText(i).IsEmpty()) continue;
    const GmActionList* list = profile.GetEmbeddedActionList(section_, i);
    if (!list || !list->IsValid()) continue;
    GmtVisitorTree root;
    if (GmtCompileActionList(*list, root) != 0) return list->GetName();
    GmtAddVisitorTreeToTable(root, table);
    lastLines.emplace_back(list->GetName(), table.GetCount());
  }
  GString message;
  std::int32_t line;
  if (table.CheckSelectionSyntax(message, line, true) == GOVTable::kCorrect) return std::nullopt;
  for (const auto& [name, lastLine] : lastLines) {
    if (lastLine >= line) return name;
  }
  // An empty name is still an answer, so CheckActionLists makes a complaint of it; std::nullopt
  // alone means that all is right.
  return GString();
}

bool GpetEmbeddedActionListsTool::GetVariableText(std::int32_t index, GString& text) const {
  GAStream stream;
  if (!GetProfile().GetEmbeddedActionListStream(section_, index, stream)) return false;
  GOVariableBindings bindings;
  if (const GAObject stored = stream.GetDict().Get("Variables"_name); !stored.IsNull()) {
    ReadVariableData(bindings, stored);
  }
  const GString* name = bindings.Find("Enabled"_name);
  if (name) text = *name;
  return name != nullptr;
}

GString GpetEmbeddedActionListsTool::GetListVariableText(std::int32_t index) const {
  GString text;
  GetVariableText(index, text);
  return text;
}

bool GpetEmbeddedActionListsTool::HasVariableTexts() const {
  GString text;
  for (std::int32_t i = 0; i < GetProfile().GetEmbeddedActionListCount(section_); ++i) {
    if (GetVariableText(i, text)) return true;
  }
  return false;
}

void GpetEmbeddedActionListsTool::SetVariableText(std::int32_t index, const GString& text) {
  GAStream stream;
  if (!GetProfile().GetOwnEmbeddedActionListStream(section_, index, stream)) return;
  GOVariableBindings bindings;
  bindings.Put("Enabled"_name, text);
  // An empty text stores null, which GetVariableText takes for no variable, so HasVariableTexts
  // stops counting this list.
  stream.GetDict().Put("Variables"_name, text.IsEmpty() ? GANull() : WriteVariableData(bindings, stream.GetDoc()));
  // Dropped before the observers are told, so that one that calls CheckActionLists from its
  // notification gets a new answer.
  complaint_.reset();
  NotifyChanged();
}
