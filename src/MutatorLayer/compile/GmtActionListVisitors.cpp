#include "MutatorLayer/compile/GmtActionListVisitors.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmActionList.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "PDFObjectActions/support/lists/GOVCosmeticGroup.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

const GText kNotOffered{11022021, "'%1' is none of the values that %2 can have."};
const GText kNoExpression{11022022, "'%1' is no regular expression, in which .* stands for any text."};
const GText kAllLayers{11022023, "It is empty, so that \"%1\" would take all layers."};
const GText kAllButNothing{11022024, "It names nothing, so that everything would be removed or hidden."};
constexpr std::int32_t kRetiredVisitorIDs[] = {2093, 1211, 1006};
// Groups below this have no members; those follow them instead.
constexpr std::int32_t kMaxGroupDepth = 100;

GmtUnderstanding DescribeUnknownAction(std::int32_t id, const GSettingsStore& action) {
  if (std::ranges::count(kRetiredVisitorIDs, id)) return kGmtRetiredAction;
  const GmtUnderstanding known = GOVisitorRegistry::IsRegistered(id) ? GmtUnderstanding{kGmtNotCreated} : 0;
  std::int32_t family;
  action.GetLong(GOVisitorBase::kFamilyTag, family);
  switch (static_cast<GOVFamily>(family)) {
    case GOVFamily::kChange:
      return known | kGmtUnknownFix;
    case GOVFamily::kCheck:
      return known | kGmtUnknownCheck;
    case GOVFamily::kInform:
      return known | kGmtUnknownInform;
    case GOVFamily::kSelect:
      return known | kGmtUnknownSelector;
    case GOVFamily::kRemove:
      return known | kGmtUnknownRemoval;
    case GOVFamily::kAdd:
      return known | kGmtUnknownAddition;
    default:
      return known | kGmtUnknownAction;
  }
}

GmtUnderstanding ReadActionSettings(GOVisitorBase& visitor, const GSettingsStore& action,
                                    GSettingsRepository* repository) {
  const std::int32_t stored = visitor.GetStoredSettingsVersion(action);
  GTable<std::int32_t> versions;
  const bool hasVersions = GOVisitorBase::ReadSettingsVersions(action, versions) && !versions.IsEmpty();
  if (stored < 0 || (stored > 0 && !hasVersions)) return kGmtUnreadableSettings;
  GmtUnderstanding flags = 0;
  if (stored > 0 && versions.GetLast() > visitor.GetSettingsVersion()) flags |= kGmtNewerSettings;
  if (!GTry([&] { visitor.ReadWithIdentity(action, repository); })) flags |= kGmtUnreadableSettings;
  return flags;
}

GOVCosmeticGroup* AsGroup(GOVisitorBase* visitor) { return dynamic_cast<GOVCosmeticGroup*>(visitor); }

void TakeChildren(GmtVisitorTree& node, std::int32_t count, GOVisitorList& sequence, std::int32_t& next,
                  std::int32_t depth) {
  while (std::ssize(node.children) < count && next < sequence.GetCount()) {
    GmtVisitorTree& child = node.children.emplace_back();
    child.visitor = std::move(sequence[next++]);
    if (const GOVCosmeticGroup* group = AsGroup(child.visitor.get()); group && depth < kMaxGroupDepth) {
      TakeChildren(child, group->GetEntryCount(), sequence, next, depth + 1);
    }
  }
}

// Each group before its members.
template <class Use>
void ForEachNode(const GmtVisitorTree& node, const Use& use) {
  if (node.visitor) use(node);
  for (const GmtVisitorTree& child : node.children) ForEachNode(child, use);
}

bool IsOn(const GOVisitorBase& visitor, std::string_view parameter) {
  const GValue* value = visitor.GetParameter(parameter);
  return value && value->Get<bool>() && *value->Get<bool>();
}

GString GetText(const GOVisitorBase& visitor, std::string_view parameter) {
  const GValue& value = *visitor.GetParameter(parameter);
  if (const GBuffer* bytes = value.Get<GBuffer>()) return GString::FromUTF8(bytes->View());
  return value.Get<GString>() ? *value.Get<GString>() : GString();
}

// What a list has selected, as far as a ticket that names nothing decides it: "all but the layers of the ticket" is
// everything then.
struct TicketSelection {
  // Whether it takes an object as it is, and whether it would if the ticket had named something: one that all other
  // selectors take, one that none of them does, and one that the ticket alone names. AND, OR, NOT and XOR work on these
  // bits.
  enum Case : std::uint32_t { kShared = 1, kSharedIfNamed = 2, kLoose = 4, kLooseIfNamed = 8, kNamed = 16, kAll = 31 };

  std::uint32_t cases = kShared | kSharedIfNamed;
  GString variable = {}, mistake = {};  // of the ticket

  bool TakesMoreShared() const { return (cases & (kShared | kSharedIfNamed)) == kShared; }
  bool TakesMoreLoose() const { return (cases & (kLoose | kLooseIfNamed)) == kLoose; }
  // Whether it takes everything, and would have spared what the ticket names.
  bool SparesNothing() const { return (cases & (kShared | kLoose | kNamed)) == (kShared | kLoose); }
};

// Whether it selects only what the page doesn't show, or the marks beside it. All of that may go.
bool SelectsWaste(GOVisitorBase& selector) {
  constexpr std::int32_t kSelectInRegion = 2004;
  constexpr std::int32_t kOfWaste[] = {2025, 2063, 4202, 4509, 4704, 4705};
  if (selector.GetVisitorID() != kSelectInRegion) return std::ranges::count(kOfWaste, selector.GetVisitorID()) > 0;
  selector.StoreParameters();
  return *selector.GetParameter("Use")->Get<std::int32_t>() == GOVSelectInRegion::kPageBox &&
         *selector.GetParameter("HitType")->Get<GOVSelectHitElement::HitType>() == GOVSelectHitElement::kOutside;
}

TicketSelection FindOwnSelection(GOVisitorBase& visitor, const GOVariableBindings& bindings) {
  constexpr std::string_view kNames[] = {"ColorName", "FontName", "LayerName"};
  for (const auto& binding : bindings) {
    const std::string_view parameter = binding.key.View();
    std::int32_t first, last = 0;
    const GRangeSet* const pages = visitor.GetParameter(parameter)->Get<GRangeSet>();
    if (pages) pages->GetBounds(first, last);
    if (pages ? last > 0 : !std::ranges::count(kNames, parameter) || !GetText(visitor, parameter).IsEmpty()) continue;
    // Every name holds an empty part, and differs from the empty name.
    const bool isPart = IsOn(visitor, "SubString"), isInverted = IsOn(visitor, "NotContains");
    using enum TicketSelection::Case;
    const std::uint32_t cases = isPart ? kShared | kLoose : kSharedIfNamed | kNamed;
    const GText& mistake = isPart != isInverted ? kAllLayers : kAllButNothing;
    return {isInverted ? cases ^ kAll : cases, binding.value, mistake.Format(visitor.GetName())};
  }
  constexpr std::int32_t kSelectByLayerProperties = 4360, kSelectLayers = 4827;
  if (visitor.GetVisitorID() == kSelectLayers) return {TicketSelection::kAll};
  if (visitor.GetVisitorID() == kSelectByLayerProperties) {
    visitor.StoreParameters();
    // The same as NOT behind those that lie in layers.
    if (*visitor.GetParameter("SelectType")->Get<std::int32_t>() == GOVSelectOptionalContent::kNotOptional)
      return {TicketSelection::kAll ^ TicketSelection().cases};
  }
  return SelectsWaste(visitor) ? TicketSelection{0} : TicketSelection();
}

TicketSelection Combine(GOVSelectOperator::Code code, const TicketSelection& below, TicketSelection top) {
  top.cases = code == GOVSelectOperator::kAnd  ? below.cases & top.cases
              : code == GOVSelectOperator::kOr ? below.cases | top.cases
                                               : below.cases ^ top.cases;
  if (top.mistake.IsEmpty()) top.variable = below.variable, top.mistake = below.mistake;
  return top;
}

// Does to the selection stack of a list what the selector does to those of objects.
void FollowSelector(const GOVSelect& selector, const TicketSelection& own, std::vector<TicketSelection>& stack) {
  const auto take = [&] {
    const TicketSelection top = stack.back();
    if (stack.size() > 1) stack.pop_back();
    return top;
  };
  const GOVSelectOperator* const single = GOVSelectOperator::From(selector);
  const auto code = single ? single->GetOperatorCode() : GOVSelectOperator::kClearAll;
  if (code == GOVSelectOperator::kPop) return static_cast<void>(take());
  if (code == GOVSelectOperator::kPushAll) return stack.push_back({TicketSelection::kAll});
  if (code == GOVSelectOperator::kPushNone) return stack.push_back({0});
  if (!single && selector.GetSelectionInputs() == 0) return stack.push_back(own);
  // What is left are operators, and selectors that take what belongs to the selected, such as the content of layers.
  TicketSelection top = selector.GetSelectionRemovals() > 0 ? take() : stack.back();
  if (code == GOVSelectOperator::kNot) top.cases ^= TicketSelection::kAll;
  if (selector.GetSelectionRemovals() > 1) top = Combine(code, take(), top);
  stack.push_back(top);
}

// What the action would remove or hide and should not have: what it names itself, or what is selected. Other actions
// may take everything, since many jobs have no layer or ink to spare. `hidden` gathers the layers that the list hides.
std::optional<TicketSelection> FindDiscarded(GOVisitorBase& action, const TicketSelection& own,
                                             const TicketSelection& selected, TicketSelection& hidden) {
  constexpr std::int32_t kChangeLayerVisibility = 4362, kRemoveEmptyLayers = 4793;
  constexpr std::int32_t kRemovals[] = {1021, 2065, 2076, 3163};  // of objects, annotations, pages and form fields
  const auto takesMore = [](const TicketSelection& taken) {
    return taken.TakesMoreLoose() || taken.TakesMoreShared() || taken.SparesNothing();
  };
  const std::int32_t id = action.GetVisitorID();
  if (id == kRemoveEmptyLayers && own.TakesMoreLoose()) return own;
  if (std::ranges::count(kRemovals, id) > 0 && takesMore(selected)) return selected;
  if (id != kChangeLayerVisibility) return {};

  action.StoreParameters();
  if (!IsOn(action, "ChangeVisible")) return {};
  TicketSelection layers = IsOn(action, "RestrictToName") ? own : TicketSelection{TicketSelection::kAll};
  if (IsOn(action, "OnlySelectedLayers")) layers = Combine(GOVSelectOperator::kAnd, selected, layers);
  // "Show all but the layers of the ticket" may show all, "show those with its language" may not.
  const bool shows = IsOn(action, "Visible");
  if (layers.TakesMoreLoose() || (!shows && takesMore(layers))) return layers;
  if (shows) layers.cases ^= TicketSelection::kAll;
  hidden = Combine(shows ? GOVSelectOperator::kAnd : GOVSelectOperator::kOr, hidden, layers);
  return {};
}

bool EvaluateVariables(GvVariableContext& variables, const GTable<GString>& names) {
  variables.AddVariableNames(names);
  return variables.EvaluatePending();
}

}  // namespace

GmtUnderstanding GmtCreateVisitorFromAction(GSettingsRepository* repository, const GSettingsStore& action,
                                            std::unique_ptr<GOVisitorBase>& visitor) {
  std::int32_t id;
  action.GetLong(GOVisitorBase::kIDTag, id);
  visitor = id == GOVisitorBase::kNoID ? nullptr : GOVisitorRegistry::CreateByID(id);
  if (!visitor) return DescribeUnknownAction(id, action);
  GmtUnderstanding flags = ReadActionSettings(*visitor, action, repository);
  for (const auto& binding : GOVariableBindings(visitor->GetVariableData())) {
    if (visitor->HasParameter(binding.key.View())) continue;
    visitor->GetVariableData().Remove(binding.key);
    flags |= kGmtUnknownParameter;
  }
  return flags;
}

GmtUnderstanding GmtCreateActionListVisitors(const GmActionList& list, GOVisitorList& visitors) {
  GmtUnderstanding flags = 0;
  GSettingsStore action;
  for (std::int32_t i = 0; list.GetActionAt(i, action); ++i) {
    std::unique_ptr<GOVisitorBase> visitor;
    flags |= GmtCreateVisitorFromAction(&list.GetRepository(), action, visitor);
    if (visitor) visitors.Append(std::move(visitor));
  }
  return flags;
}

GmtUnderstanding GmtCompileActionList(const GmActionList& list, GmtVisitorTree& root, bool* hasCosmetics) {
  GOVisitorList sequence;
  const GmtUnderstanding ofActions = GmtCreateActionListVisitors(list, sequence);
  GmtUnderstanding ofCosmetics = 0;
  if (hasCosmetics) *hasCosmetics = false;
  for (std::int32_t i = 0; i < list.GetCosmeticCount(); ++i) {
    GSettingsStore entry;
    std::unique_ptr<GOVisitorBase> visitor;
    if (list.GetCosmeticAt(i, entry)) ofCosmetics |= GmtCreateVisitorFromAction(&list.GetRepository(), entry, visitor);
    if (const GOVCosmeticGroup* group = AsGroup(visitor.get())) {
      const std::int32_t position = std::clamp(group->GetListIndex(), 0, sequence.GetCount());
      sequence.InsertAt(position, std::move(visitor));
      if (hasCosmetics) *hasCosmetics = true;
    }
  }
  if (std::int32_t next = 0; (ofCosmetics & ~kGmtVisitorIsKept) == 0) TakeChildren(root, INT32_MAX, sequence, next, 0);
  return ofActions | ofCosmetics;
}

GmtUnderstanding GmtCheckActionList(const GmActionList& list) {
  GmtVisitorTree root;
  return GmtCompileActionList(list, root);
}

GmtUnderstanding GmtCompileEmbeddedActionList(const GmActionList& list, GvVariableContext& variables,
                                              GOVisitorList& visitors) {
  GOVisitorList own;
  const GmtUnderstanding flags = GmtCreateActionListVisitors(list, own);
  GTable<GString> names;
  for (const auto& visitor : own) GmtGetVisitorVariableNames(*visitor, names);
  if (flags == 0 && !names.IsEmpty()) {
    GTable<GOVisitorBase*> sequence;
    for (const auto& visitor : own) sequence.Append(visitor.get());
    if (!EvaluateVariables(variables, names) || !GmtApplyVariablesToVisitors(variables, sequence))
      return kGmtVariablesFailed;
  }
  for (auto& visitor : own) visitors.Append(std::move(visitor));
  return flags;
}

std::int32_t GmtAddVisitorTreeToTable(const GmtVisitorTree& root, GOVTable& table) {
  const std::int32_t before = table.GetCount();
  ForEachNode(root, [&](const GmtVisitorTree& node) { table.AddVisitor(node.visitor->Clone()); });
  return table.GetCount() - before;
}

void GmtWriteVisitorsToActionList(const GTable<GOVisitorBase*>& sequence, GmActionList& list) {
  list.RemoveCosmetics();
  list.RemoveAllActions();
  for (std::int32_t i = 0; i < sequence.GetCount(); ++i) {
    if (GOVCosmeticGroup* group = AsGroup(sequence[i])) group->SetListIndex(i);
    GSettingsStore entry = sequence[i]->GetVisitorFamily() == GOVFamily::kGroup ? list.AddCosmetic() : list.AddAction();
    sequence[i]->WriteWithIdentity(entry, &list.GetRepository());
  }
  list.Touch();
}

void GmtWriteVisitorTreeToActionList(GmtVisitorTree& root, GmActionList& list) {
  GTable<GOVisitorBase*> sequence;
  ForEachNode(root, [&](const GmtVisitorTree& node) {
    if (GOVCosmeticGroup* group = AsGroup(node.visitor.get())) {
      group->SetEntryCount(static_cast<std::int32_t>(node.children.size()));
    }
    sequence.Append(node.visitor.get());
  });
  GmtWriteVisitorsToActionList(sequence, list);
}

void GmtGetVisitorVariableNames(const GOVisitorBase& visitor, GTable<GString>& names) {
  for (const auto& binding : visitor.GetVariableData()) names.Append(binding.value);
}

void GmtGetVisitorTreeVariableNames(const GmtVisitorTree& root, GTable<GString>& names) {
  ForEachNode(root, [&](const GmtVisitorTree& node) { GmtGetVisitorVariableNames(*node.visitor, names); });
}

void GmtGetActionListVariableNames(const GmActionList& list, GTable<GString>& names) {
  if (!list.IsValid() || !list.HasVersion2Actions()) return;
  GOVisitorList visitors;
  GmtCreateActionListVisitors(list, visitors);
  for (const auto& visitor : visitors) GmtGetVisitorVariableNames(*visitor, names);
}

void GmtRefuseValue(GvVariableContext& variables, const GString& variable, const GString& reason) {
  variables.GetEngine().GetResults().errors.Put(variable, GLngMessage(GString("%1")).AddArgString(reason));
}

void GmtRefuseChoice(GvVariableContext& variables, const GString& variable, std::int32_t choice, const GString& owner) {
  GmtRefuseValue(variables, variable, kNotOffered.Format(choice, owner));
}

GString GmtFindWrongExpression(const GOVisitorBase& visitor, std::string_view parameter) {
  constexpr std::string_view kExpressions[] = {"ColorName", "CompareString", "FontName", "LayerName",
                                               "OrigName",  "SourceName",    "SpotName"};
  if (!std::ranges::count(kExpressions, parameter) || !IsOn(visitor, "RegularExpression") || IsOn(visitor, "SubString"))
    return GString();
  constexpr std::int32_t kDoesNotEqual = 2;  // the relations behind it look for parts
  const GValue* relation = visitor.GetParameter("Operation");
  if (relation && relation->Get<std::int32_t>() && *relation->Get<std::int32_t>() > kDoesNotEqual) return GString();
  const GString text = GetText(visitor, parameter);
  const auto compile = [&] { GRegExMatch(GBuffer(), GBuffer(text.ToUTF8())); };
  return text.IsEmpty() || GTry(compile) ? GString() : kNoExpression.Format(text);
}

namespace {

bool ApplyVariables(GvVariableContext& variables, GOVisitorBase& visitor) {
  if (visitor.GetVariableData().IsEmpty()) return true;
  const GOVariableBindings bindings = visitor.GetVariableData();
  visitor.StoreParameters();
  for (const auto& binding : bindings) {
    const GValue* old = visitor.GetParameter(binding.key.View());
    const std::optional<GValue> value = old ? variables.GetValue(binding.value, old->GetType()) : std::nullopt;
    if (!value) return false;
    visitor.AssignParameter(binding.key.View(), *value);
  }
  const GOVisitorBase::Parameters wanted = visitor.GetParameters();
  visitor.LoadParameters();
  for (const auto& binding : bindings) {
    const std::int32_t* number = wanted.Find(GBuffer(binding.key.View()))->Get<std::int32_t>();
    if (number && *visitor.GetParameter(binding.key.View())->Get<std::int32_t>() != *number) {
      GmtRefuseChoice(variables, binding.value, *number, visitor.GetName());
      return false;
    }
    const GString mistake = GmtFindWrongExpression(visitor, binding.key.View());
    if (!mistake.IsEmpty()) {
      GmtRefuseValue(variables, binding.value, mistake);
      return false;
    }
  }
  visitor.GetVariableData().RemoveAll();
  return true;
}

}  // namespace

bool GmtApplyVariablesToVisitors(GvVariableContext& variables, const GTable<GOVisitorBase*>& sequence) {
  std::vector<TicketSelection> stack{{TicketSelection::kAll}};
  TicketSelection hidden{0};
  std::optional<TicketSelection> wrong;
  for (GOVisitorBase* visitor : sequence) {
    const GOVariableBindings bindings = visitor->GetVariableData();  // as long as they are there
    if (!ApplyVariables(variables, *visitor)) return false;
    const TicketSelection own = FindOwnSelection(*visitor, bindings);
    if (const auto* selector = dynamic_cast<const GOVSelect*>(visitor)) {
      FollowSelector(*selector, own, stack);
    } else if (!wrong) {
      wrong = FindDiscarded(*visitor, own, stack.back(), hidden);
    }
  }
  // Only the end tells which layers stay hidden: those of another name may be shown behind those of an empty one.
  if (!wrong && hidden.SparesNothing()) wrong = hidden;
  if (wrong) GmtRefuseValue(variables, wrong->variable, wrong->mistake);
  return !wrong;
}

GmtApplied GmtApplyVariablesToActionList(GvVariableContext& variables, GmActionList& list) {
  GmtVisitorTree root;
  if (GmtCompileActionList(list, root) != 0) return GmtApplied::kNotUnderstood;
  GTable<GString> names;
  GmtGetVisitorTreeVariableNames(root, names);
  if (names.IsEmpty()) return GmtApplied::kNoVariables;
  GTable<GOVisitorBase*> sequence;
  ForEachNode(root, [&](const GmtVisitorTree& node) { sequence.Append(node.visitor.get()); });
  if (!EvaluateVariables(variables, names) || !GmtApplyVariablesToVisitors(variables, sequence))
    return GmtApplied::kNoValue;
  GmtWriteVisitorTreeToActionList(root, list);
  return GmtApplied::kChanged;
}
