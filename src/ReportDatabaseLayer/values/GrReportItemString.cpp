/*
 * Keeps a report line as a context and value groups by key, so that it can be copied, formatted
 * and stored without the item that filled it. Format walks the context's message and asks the
 * groups for their texts. ReadFrom and WriteTo carry the same two parts through a dictionary, and
 * the value class at the end hands its work to the line it wraps.
 */
#include "ReportDatabaseLayer/values/GrReportItemString.h"

#include "ReportDatabaseLayer/values/GrContextParser.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueVisitor.h"

GrGroupList::GrGroupList(const GrGroupList& other) {
  // The list owns its groups through unique pointers, so a copy needs clones.
  for (const auto& [key, group] : other.groups_) groups_.emplace_back(key, group->Clone());
}

void GrGroupList::Add(const GInternedName& key, std::unique_ptr<GrValueGroup> group) {
  if (!Find(key)) groups_.emplace_back(key, std::move(group));
}

// The list keeps ownership. The pointer survives later calls of Add, because only the owning
// pointers move when the vector grows.
GrValueGroup* GrGroupList::Find(const GInternedName& key) const {
  for (const auto& [ownKey, group] : groups_) {
    if (ownKey == key) return group.get();
  }
  return nullptr;
}

GString GrReportItemString::Format() const {
  GString text;
  GrContextParser::Parse(
      context_.GetMessageText(false),
      [&](const GInternedName& key, GrGroupKind) {
        if (const GrValueGroup* group = groups_.Find(key)) text += group->GetText();
      },
      [&](const GString& literal) { text += literal; });
  return text;
}

void GrReportItemString::ReadFrom(const GAObject& stored) {
  const GADict dict = GADict::FromObject(stored);
  context_ = GrRecordContext(dict.GetDict("Context"_name));
  // Add keeps the first group of a key, so groups left from before would win over the stored ones.
  groups_ = GrGroupList();
  GInternedName key;
  GAObject group;
  for (GADictIterator i(dict.GetDict("VariableGroups"_name)); i.Next(key, group);) {
    groups_.Add(key, GrValueGroup::CreateFromObject(group));
  }
}

GAObject GrReportItemString::WriteTo(const GADoc& doc) const {
  const GADict groups(doc);
  for (const auto& [key, group] : groups_) groups.Put(key, group->WriteTo(doc));
  // Asks for an indirect object, where NewDict would make a direct one by default.
  const GADict dict = GrStored::NewDict(doc, GrValueTypeName(GrValueType::kReportItemString), kGAIndirect);
  dict.Put("Context"_name, context_.WriteTo(doc));
  dict.Put("VariableGroups"_name, groups);
  return dict;
}

void GrValueReportItemString::ReadFrom(const GAObject& stored) { line_.ReadFrom(stored); }
GAObject GrValueReportItemString::WriteTo(const GADoc& doc) const { return line_.WriteTo(doc); }
void GrValueReportItemString::Accept(GrValueVisitor& visitor) const { visitor.VisitReportItemString(*this); }

void GrValueReportItemString::KeepResources(GrResourceKeeper& keeper) {
  for (const auto& entry : line_.GetGroups()) entry.second->KeepResources(keeper);
}
