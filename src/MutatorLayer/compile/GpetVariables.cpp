/*
 * Finds the variables that the items and embedded action lists of a profile refer to, and puts
 * their values in place of the references. For a whole profile the names are collected first, then
 * handed to the context and evaluated together, and only then are values written. Items are worked
 * on as objects made from their stored settings, and go back to their place only when something
 * changed. A variable without a usable value does not stop the rest of the profile; it makes the
 * final result false.
 */
#include "MutatorLayer/compile/GpetVariables.h"

#include <algorithm>

#include "MutatorLayer/compile/GpetEmbeddedActionListsTool.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/profiles/GmActionListFile.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"

namespace {

// Whether the parameter can be what the variable gives. Else the run is told why not.
bool IsOffered(GvVariableContext& variables, const GString& variable, const GpetProfileItem& item, std::int32_t tag,
               const GValue& value) {
  const auto param = std::ranges::find(item.GetParams(), tag, &GpetParam::GetTag);
  // Without a description of the parameter there is nothing to check against, so the value passes.
  if (param == item.GetParams().end()) return true;
  if (const auto* number = value.Get<std::int32_t>(); number && !(*param)->Offers(*number)) {
    GmtRefuseChoice(variables, variable, GString::GStringFromLong(*number), item.GetName());
    return false;
  }
  const auto* text = value.Get<GString>();
  // Only texts are searched for mistakes. Numbers that got this far are offered, and values of
  // other types, such as a bool, pass with an empty mistake.
  const GString mistake = text ? (*param)->FindMistake(*text) : GString();
  if (!mistake.IsEmpty()) GmtRefuseValue(variables, variable, mistake);
  return mistake.IsEmpty();
}

// A choice may also be named, as in the text of a profile: as a number, PDF "1.7" or "2.0" would be the third
// of the versions.
std::optional<GValue> GetValueFor(GvVariableContext& variables, const GString& variable, const GpetProfileItem& item,
                                  std::int32_t tag, std::uint32_t type) {
  const auto param = std::ranges::find(item.GetParams(), tag, &GpetParam::GetTag);
  const GpetParam::ValueNames names =
      param == item.GetParams().end() ? GpetParam::ValueNames() : (*param)->GetValueNames();
  // Asked for as a text only if the parameter has named values; one without names goes straight to
  // its own type at the end.
  const std::optional<GValue> text =
      names.empty() ? std::nullopt : variables.GetValue(variable, GValueType<GString>::code);
  for (const auto& [name, number] : names) {
    if (text && GString::EqualsIgnoreCase(*text->Get<GString>(), GString(name.c_str()))) return GValue(number);
  }
  // No name matched. A text such as "2" may still be read as the parameter's own type below, but
  // one with a dot could be cut to a whole number and pick a wrong choice, so it is refused.
  if (text && text->Get<GString>()->FindChar('.') >= 0) {
    GmtRefuseChoice(variables, variable, *text->Get<GString>(), item.GetName());
    return std::nullopt;
  }
  return variables.GetValue(variable, type);
}

// Calls `use` with each item that would run, its category and its place there.
template <class Use>
void ForEachRunningItem(const GmProfile& profile, Use use) {
  // Each item is a new object, so a change reaches the profile only if `use` writes it back at the
  // index it is given. Items that cannot be read are left out, both when collecting and when
  // applying.
  for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
    if (!GpetIsCategoryRun(profile, category)) continue;
    for (const GpetStoredItem& stored : GpetGetStoredItems(profile, category)) {
      const auto item = GpetCreateProfileItemFromSettings(stored.settings);
      // Writing one anew that is only half understood would make it look sound.
      if (item && item->CanRead(stored.settings)) use(*item, category, stored.index);
    }
  }
}

bool ApplyVariablesInsideList(GvVariableContext& variables, GmProfile& profile, std::int32_t section,
                              std::int32_t index) {
  const GmActionList* embedded = profile.GetEmbeddedActionList(section, index);
  // Nothing can be set in such a list, which counts as success.
  if (!embedded || !embedded->IsValid() || !embedded->HasVersion2Actions()) return true;
  // Declared before the file that uses its path, so that it is destroyed after it.
  const GfmTemporaryFile temporary("tmpActionListWoVars_XXXXXXX.tmp");
  GmActionListFile file(temporary.GetPath(), true);
  // The values are applied to a copy. If one is missing, the list in the profile stays as it was.
  if (!file.IsWritable() || !file.GetActionList()->CopyFrom(*embedded)) return false;
  const GmtApplied applied = GmtApplyVariablesToActionList(variables, *file.GetActionList());
  // Without variables the embedded list is already right and is not written again; only a missing
  // value is a failure.
  if (applied != GmtApplied::kChanged) return applied != GmtApplied::kNoValue;
  if (!file.Save() || !profile.InsertEmbeddedActionList(section, index, file.GetPath())) return false;
  // The new list went in before the old one was removed, so a failed insertion loses nothing. With
  // index 2, the new list is now at 2 and the old one has moved to 3.
  profile.RemoveEmbeddedActionList(section, index + 1);
  return true;
}

}  // namespace

void GpetCollectItemVariables(const GpetProfileItem& item, GTable<GString>& names) {
  for (const auto& binding : item.GetVariableBindings()) names.Append(binding.value);
  // A standards item carries fix items with bindings of their own, so the search goes down into
  // them.
  if (const GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(item)) {
    for (const auto& fix : standard->GetFixItems()) GpetCollectItemVariables(*fix, names);
  }
}

void GpetCollectEmbeddedActionListVariables(GmProfile& profile, std::int32_t section, GTable<GString>& names) {
  const GpetEmbeddedActionListsTool tool(section, profile);
  for (std::int32_t i = 0; i < profile.GetEmbeddedActionListCount(section); ++i) {
    // A list with a switching variable counts even while it is disabled, because the variable may
    // turn it on; its inner variables are then needed too. A disabled list without one is passed
    // over.
    if (GString name; tool.GetVariableText(i, name)) {
      names.Append(name);
    } else if (!profile.IsEmbeddedActionListEnabled(section, i)) {
      continue;
    }
    if (const GmActionList* list = profile.GetEmbeddedActionList(section, i))
      GmtGetActionListVariableNames(*list, names);
  }
}

void GpetCollectProfileVariables(GmProfile& profile, GTable<GString>& names) {
  // Older profiles yield no names, so applying variables to them ends at once with true.
  if (profile.GetMajorVersion() < 3) return;
  ForEachRunningItem(profile, [&](const GpetProfileItem& item, auto, auto) { GpetCollectItemVariables(item, names); });
  if (!profile.IsCategoryOn(kGmActionLists)) return;
  GpetCollectEmbeddedActionListVariables(profile, GmProfile::kChanges, names);
  GpetCollectEmbeddedActionListVariables(profile, GmProfile::kChecks, names);
}

bool GpetProfileUsesVariables(GmProfile& profile) {
  GTable<GString> names;
  GpetCollectProfileVariables(profile, names);
  return !names.IsEmpty();
}

GmtApplied GpetApplyItemVariables(GvVariableContext& variables, GpetProfileItem& item) {
  GmtApplied result = GmtApplied::kNoVariables;
  GpetPDFStandardsProblemItem* const standard = GpetAsStandardsItem(item);
  // Asked before any parameter changes, because afterwards the fixes would be held against the
  // defaults of another variant.
  const bool hasDefaultFixes = standard && !item.GetVariableBindings().IsEmpty() && standard->HasDefaultFixItems();
  for (const auto& binding : item.GetVariableBindings()) {
    const std::int32_t tag = binding.key.GetText().ToLong();
    const GValue* old = item.FindParameter(tag);
    // The value is requested in the type that the parameter has now. A binding whose tag has no
    // parameter is treated like a variable without a value.
    const std::optional<GValue> value =
        old ? GetValueFor(variables, binding.value, item, tag, old->GetType()) : std::nullopt;
    // The item may be half filled at this point and keeps its bindings. Callers must not store it;
    // GpetApplyProfileVariables writes back only on kChanged.
    if (!value || !IsOffered(variables, binding.value, item, tag, *value)) return GmtApplied::kNoValue;
    item.SetParameter(tag, *value);
    result = GmtApplied::kChanged;
  }
  // With its values in place it must not ask for them again, wherever it is stored.
  item.GetVariableBindings().RemoveAll();
  if (hasDefaultFixes) {  // each variant of a standard has its own
    // Done after the parameters are set, so that the defaults fit the chosen variant, and before
    // the loop below, so that it works on the new fixes. Fixes that were not the defaults are
    // kept.
    standard->RemoveFixItems();
    standard->AddDefaultFixItems();
  }
  if (standard) {
    for (const auto& fix : standard->GetFixItems()) {
      // The merge leans on the order of the enumerators: a missing value in one fix has to outrank
      // kChanged from the item or another fix.
      result = std::max(result, GpetApplyItemVariables(variables, *fix));
      if (result == GmtApplied::kNoValue) break;
    }
  }
  return result;
}

GmtApplied GpetApplyEmbeddedActionListVariable(GvVariableContext& variables, GmProfile& profile, std::int32_t section,
                                               std::int32_t index) {
  GpetEmbeddedActionListsTool tool(section, profile);
  GString name;
  if (!tool.GetVariableText(index, name)) return GmtApplied::kNoVariables;
  const std::optional<GValue> value = variables.GetValue(name, GValueType<bool>::code);
  if (!value) return GmtApplied::kNoValue;
  // Only a value that holds false disables the list; one that holds no bool enables it.
  profile.SetEmbeddedActionListEnabled(section, index, !value->Get<bool>() || *value->Get<bool>());
  // With its value stored as the list's state, the variable is cleared, as the bindings of an item
  // are.
  tool.SetVariableText(index, GString());
  return GmtApplied::kChanged;
}

bool GpetApplyEmbeddedActionListVariables(GvVariableContext& variables, GmProfile& profile, std::int32_t section) {
  bool complete = true;
  for (std::int32_t i = 0; i < profile.GetEmbeddedActionListCount(section); ++i) {
    // The switch goes first, so a list that its variable has just turned off is not opened.
    // Replacing a list inside the loop adds one and removes one, which keeps the indices in step.
    if (GpetApplyEmbeddedActionListVariable(variables, profile, section, i) == GmtApplied::kNoValue) {
      complete = false;
    } else if (profile.IsEmbeddedActionListEnabled(section, i)) {
      complete &= ApplyVariablesInsideList(variables, profile, section, i);
    }
  }
  return complete;
}

bool GpetApplyProfileVariables(GvVariableContext& variables, GmProfile& profile) {
  GTable<GString> names;
  GpetCollectProfileVariables(profile, names);
  if (names.IsEmpty()) return true;
  variables.AddVariableNames(names);
  // All names are known to the context before it evaluates. If that fails, the profile has not
  // been changed yet.
  if (!variables.EvaluatePending()) return false;

  bool complete = true;
  ForEachRunningItem(profile, [&](GpetProfileItem& item, std::int32_t category, std::int32_t index) {
    const GmtApplied applied = GpetApplyItemVariables(variables, item);
    complete &= applied != GmtApplied::kNoValue;
    if (applied != GmtApplied::kChanged) return;
    // Replaces the settings in place, so the indices of the items still to come stay right.
    GAArray::FromObject(profile.GetCategoryItems(category)).SetAt(index, GpetWriteItem(profile, item));
  });
  if (profile.IsCategoryOn(kGmActionLists)) {
    // The compound assignment does not short-circuit: both sections are processed even after an
    // item or the other section lacked a value.
    complete &= GpetApplyEmbeddedActionListVariables(variables, profile, GmProfile::kChanges);
    complete &= GpetApplyEmbeddedActionListVariables(variables, profile, GmProfile::kChecks);
  }
  return complete;
}
