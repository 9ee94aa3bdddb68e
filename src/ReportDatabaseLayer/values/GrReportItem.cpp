/*
 * Gathers the instances of one configuration into a report line and turns that line into text or
 * into a detached item string. The constructor makes the value groups from the context's
 * parameters; AddInstance asks these groups first and then lets ForceInstance store the entry and
 * feed them. Each placeholder of the message is filled from the chosen instance, else from its
 * group, so kWholeItem yields the groups' texts. The text of the whole line is cached, and
 * ForceInstance drops it.
 */
#include "ReportDatabaseLayer/values/GrReportItem.h"

#include "ReportDatabaseLayer/values/GrContextParser.h"
#include "ReportDatabaseLayer/values/GrValueSupport.h"

GrReportItem::GrReportItem(const GrRecordConfiguration& configuration, const GRect& firstObjectBox)
    : configuration_(&configuration), firstObjectBox_(firstObjectBox) {
  for (const GrRecordContext::Parameter& parameter : configuration.GetContext().GetParameters()) {
    auto group = GrValueGroup::Create(parameter.kind);
    // A constant enters its group before any instance does and counts for no page, so later
    // instances are judged against it.
    if (const GrValue* constant = configuration.GetConstants().GetValue(parameter.key)) {
      group->SetInstance(*constant, GrValueGroup::kNoPage);
    }
    groups_.Add(parameter.key, std::move(group));
  }
}

bool GrReportItem::AddInstance(const GrRecordEntry& instance, std::int32_t pageIndex) {
  // All groups are asked before one is changed, so a refusal leaves the line as it was. A key that
  // the instance lacks does not speak against it.
  for (const auto& [key, group] : groups_) {
    const GrValue* value = instance.GetValue(key);
    if (value && !group->Accepts(*value)) return false;
  }
  ForceInstance(instance, pageIndex);
  return true;
}

void GrReportItem::ForceInstance(const GrRecordEntry& instance, std::int32_t pageIndex) {
  text_.reset();
  instances_.push_back({instance, pageIndex});
  for (const auto& [key, group] : groups_) {
    if (const GrValue* value = instance.GetValue(key)) group->SetInstance(*value, pageIndex);
  }
}

// Needs a group under "Instances", which exists only if the context has a parameter of that key.
// The check of the kind makes the cast below valid.
bool GrReportItem::GetInstances(GRangeSet& pages, std::int32_t& count) const {
  const GrValueGroup* group = groups_.Find("Instances"_name);
  if (group->GetKind() != GrGroupKind::kInstances) return false;
  static_cast<const GrGroupInstances*>(group)->GetInstances(pages, count);
  return true;
}

const GrValue* GrReportItem::FindInstanceValue(std::int32_t index, const GInternedName& key) const {
  // kWholeItem is -1 and fails this test, and the null sends callers on to the group.
  return index >= 0 && index < GetInstanceCount() ? At(index).entry.GetValue(key) : nullptr;
}

GString GrReportItem::GetPlaceholderText(std::int32_t index, const GInternedName& key) const {
  if (const GrValue* value = FindInstanceValue(index, key)) return GrValueSupport::ValueToText(*value);
  const GrValueGroup* group = groups_.Find(key);
  return group ? group->GetText() : GrValueGroup::GetMissingValueText();
}

GString GrReportItem::Format(std::int32_t index, bool& showsInstances) const {
  GString text;
  showsInstances = false;
  GrContextParser::Parse(
      configuration_->GetContext().GetMessageText(false),
      [&](const GInternedName& key, GrGroupKind) {
        showsInstances |= key == "Instances"_name;
        text += GetPlaceholderText(index, key);
      },
      [&](const GString& literal) { text += literal; });
  return text;
}

GString GrReportItem::FormatText(std::int32_t index) const {
  bool showsInstances;
  return Format(index, showsInstances);
}

const GString& GrReportItem::GetText() const {
  // The reference that is handed out ends with the next ForceInstance, which resets the cache.
  if (text_) return *text_;
  bool showsInstances;
  GString text = Format(kWholeItem, showsInstances);
  if (!showsInstances) {
    text.TrimRight();  // behind a last value that is empty
    text += GString(" ") + GetPlaceholderText(kWholeItem, "Instances"_name);
  }
  return text_.emplace(std::move(text));
}

void GrReportItem::FillItemString(GrReportItemString& target, std::int32_t index) const {
  const auto addGroup = [&](const GInternedName& key, GrGroupKind) {
    const GrValue* value = FindInstanceValue(index, key);
    const GrValueGroup* group = groups_.Find(key);
    // The target owns its groups, hence the clone. An instance's own value gets a fresh group of
    // one instead, and a key with neither value nor group gets an empty one.
    std::unique_ptr<GrValueGroup> copy = group && !value ? group->Clone() : std::make_unique<GrGroupOne>();
    if (value) copy->SetInstance(*value, GrValueGroup::kNoPage);
    target.AddGroup(key, std::move(copy));
  };
  // English too: the text of this language may leave out a placeholder that a later reader's has.
  for (const bool english : {false, true}) {
    // A key that stands in both texts is added twice, but the list keeps the first group.
    GrContextParser::Parse(configuration_->GetContext().GetMessageText(english), addGroup, [](const GString&) {});
  }
  target.SetContext(configuration_->GetContext());
}

void GrReportItem::FillItemStringWithInstances(GrReportItemString& target) const {
  FillItemString(target);
  // Has no effect when the message itself shows "Instances", since FillItemString has then added
  // that key.
  target.AddGroup("Instances"_name, groups_.Find("Instances"_name)->Clone());
}

const GrValue* GrReportItem::GetValue(std::int32_t index, const GInternedName& key) const {
  const GrValue* constant = configuration_->GetConstants().GetValue(key);
  // Constants win here, while GetPlaceholderText asks the instance first. For kWholeItem only
  // constants can be found.
  return constant ? constant : FindInstanceValue(index, key);
}

const GrValue* GrReportItem::GetValueState(std::int32_t index, const GInternedName& key, ValueState& state) const {
  const GrValue* value = GetValue(index, key);
  const GrValueString* string = value ? value->As<GrValueString>() : nullptr;
  state = !value ? kNoValue : string && string->GetText().IsEmpty() ? kEmptyText : kHasValue;
  return value;
}

const GrValue* GrReportItem::GetTypedValueState(std::int32_t index, const GInternedName& key, GrValueType type,
                                                ValueState& state) const {
  const GrValue* value = GetValueState(index, key, state);
  // An empty text stays kEmptyText whatever type was asked for. The value is returned even for
  // kOtherType, so look at the state before casting it.
  if (state == kHasValue && value->GetType() != type) state = kOtherType;
  return value;
}
