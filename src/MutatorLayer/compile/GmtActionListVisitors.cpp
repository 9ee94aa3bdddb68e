/*
 * Turns stored actions into visitors, sorts them into a tree of groups, and writes trees back as a
 * flat list. The flat order, a group ahead of its members, is what both directions share. For
 * variables it first collects the names, evaluates them, puts the values into the visitors and
 * only then writes the list. While the values go in, it also follows the selection stack that the
 * list would build, to find out whether an empty value would make an action remove or hide too
 * much.
 */
#include "MutatorLayer/compile/GmtActionListVisitors.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmActionList.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/support/lists/GOVCosmeticGroup.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

const GText kNotOffered{11022021, "'%1' is none of the values that %2 can have."};
const GText kNoExpression{11022022, "'%1' is no regular expression, in which .* stands for any text."};
const GText kAllLayers{11022023, "It is empty, so that \"%1\" would take all layers."};
const GText kAllButNothing{11022024, "It names nothing, so that too much would be removed or hidden."};
constexpr std::int32_t kRetiredVisitorIDs[] = {2093, 1211, 1006};
// Groups below this have no members; those follow them instead.
constexpr std::int32_t kMaxGroupDepth = 100;

// Answers for an action that got no visitor. A retired ID decides alone; otherwise the family
// stored with the action picks the flag, and a registered ID adds another. A registered check thus
// gives 0x400 | 0x40 = 0x440.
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
  // Nothing is read in these cases, so the visitor keeps its defaults. A stored version of 0 needs
  // no table of versions, but a positive one does, which is also why GetLast on the next lines has
  // something to answer.
  if (stored < 0 || (stored > 0 && !hasVersions)) return kGmtUnreadableSettings;
  GmtUnderstanding flags = 0;
  if (stored > 0 && versions.GetLast() > visitor.GetSettingsVersion()) flags |= kGmtNewerSettings;
  // Newer settings are tried as well, so both flags can come together.
  if (!GTry([&] { visitor.ReadWithIdentity(action, repository); })) flags |= kGmtUnreadableSettings;
  return flags;
}

GOVCosmeticGroup* AsGroup(GOVisitorBase* visitor) { return dynamic_cast<GOVCosmeticGroup*>(visitor); }

// Rebuilds the tree from the flat order. All levels of the recursion share `next`, so what a group
// takes is gone for its parent. With G of two entries followed by A, B and C, the root takes G, G
// takes A and B, and the root goes on with C. A count that is too high ends with the sequence.
void TakeChildren(GmtVisitorTree& node, std::int32_t count, GOVisitorList& sequence, std::int32_t& next,
                  std::int32_t depth) {
  while (std::ssize(node.children) < count && next < sequence.GetCount()) {
    // The reference holds during the recursion, because that grows the child's own vector and not
    // this one.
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

// A parameter that is missing or no bool counts as off.
bool IsOn(const GOVisitorBase& visitor, std::string_view parameter) {
  const GValue* value = visitor.GetParameter(parameter);
  return value && value->Get<bool>() && *value->Get<bool>();
}

// The parameter must exist, since it is dereferenced unchecked. Bytes are taken as UTF-8, and a
// value that is neither bytes nor a string gives an empty text.
GString GetText(const GOVisitorBase& visitor, std::string_view parameter) {
  const GValue& value = *visitor.GetParameter(parameter);
  if (const GBuffer* bytes = value.Get<GBuffer>()) return GString::FromUTF8(bytes->View());
  return value.Get<GString>() ? *value.Get<GString>() : GString();
}

// Of a table with new names the old ones.
std::vector<GString> GetTexts(const GOVisitorBase& visitor, std::string_view parameter) {
  const GValue& value = *visitor.GetParameter(parameter);
  std::vector<GString> texts;
  if (const auto* names = value.Get<GTable<GBuffer>>()) {
    for (const GBuffer& name : *names) texts.push_back(GString::FromUTF8(name.View()));
  } else if (const auto* newNames = value.Get<GDict<GBuffer, GBuffer>>()) {
    for (const auto& pair : *newNames) texts.push_back(GString::FromUTF8(pair.key.View()));
  } else {
    texts.push_back(GetText(visitor, parameter));
  }
  return texts;
}

// What a list has selected, beside what it would have if the ticket had named something. An empty name is meant to take
// nothing, and an empty part of a name, which every name holds, is never meant.
struct TicketSelection {
  // How the selection may differ from the intended one. Both can be true, when the direction is
  // not known.
  bool mayTakeMore = false, mayTakeLess = false;
  bool mayGo = false;                   // all of it: what the page doesn't show, marks beside it, layers of the ticket
  bool goesByLayers = false;            // others select all layers or none
  // These belong together: the message is later put down to this variable.
  GString variable = {}, mistake = {};  // of the ticket
};

constexpr std::int32_t kSelectLayersByName = 4817, kChangeLayerVisibility = 4362;

bool SelectsWaste(GOVisitorBase& selector) {
  constexpr std::int32_t kSelectInRegion = 2004;
  constexpr std::int32_t kOfWaste[] = {2025, 2063, 4202, 4509, 4704, 4705};
  if (selector.GetVisitorID() != kSelectInRegion) return std::ranges::count(kOfWaste, selector.GetVisitorID()) > 0;
  // Brings the parameters up to date with the visitor before they are read.
  selector.StoreParameters();
  return *selector.GetParameter("Use")->Get<std::int32_t>() == GOVSelectInRegion::kPageBox &&
         *selector.GetParameter("HitType")->Get<GOVSelectHitElement::HitType>() == GOVSelectHitElement::kOutside;
}

// Takes the bindings as an argument, because by now ApplyVariables has removed them from the
// visitor. That has also made sure that their parameters exist, so they are dereferenced here. The
// first binding that turns out empty decides; those that name something are passed over.
TicketSelection FindOwnSelection(GOVisitorBase& visitor, const GOVariableBindings& bindings) {
  constexpr std::string_view kNames[] = {"ColorName", "FontName", "LayerName"};
  const bool isPart = IsOn(visitor, "SubString"), isInverted = IsOn(visitor, "NotContains");
  const bool isPlain = !isPart && !isInverted;
  const bool goesByLayers = visitor.HasParameter("LayerName");
  const std::int32_t id = visitor.GetVisitorID();
  bool namesLayers = false;
  for (const auto& binding : bindings) {
    const std::string_view parameter = binding.key.View();
    std::int32_t first, last = 0;
    const GRangeSet* const pages = visitor.GetParameter(parameter)->Get<GRangeSet>();
    if (pages) pages->GetBounds(first, last);
    if (!pages && !std::ranges::count(kNames, parameter)) continue;
    // A page range names something when its upper bound is above 0, a name when it has text.
    if (pages ? last > 0 : !GetText(visitor, parameter).IsEmpty()) {
      namesLayers = isPlain && (id == kSelectLayersByName || id == kChangeLayerVisibility);
      continue;
    }
    // An empty exact name selects too little, and what it selects may go. An empty part of a name
    // gives both flags, more and less, and an inverted exact name gives more alone; neither of
    // them may go.
    const GText& mistake = isPart != isInverted ? kAllLayers : kAllButNothing;
    return {!isPlain, isPart || isPlain, isPlain, goesByLayers, binding.value, mistake.Format(visitor.GetName())};
  }
  return {.mayGo = namesLayers || SelectsWaste(visitor), .goesByLayers = goesByLayers};
}

// Joins two selections as an operator does. The doubts of both add up. For an intersection it is
// enough that one side may go, since the result lies within it; otherwise both must.
TicketSelection Combine(GOVSelectOperator::Code code, const TicketSelection& below, TicketSelection top) {
  top.mayTakeMore |= below.mayTakeMore;
  top.mayTakeLess |= below.mayTakeLess;
  top.goesByLayers |= below.goesByLayers;
  top.mayGo = code == GOVSelectOperator::kAnd ? below.mayGo || top.mayGo : below.mayGo && top.mayGo;
  // The upper selection's mistake wins, and the lower one's moves up together with its variable.
  if (top.mistake.IsEmpty()) top.variable = below.variable, top.mistake = below.mistake;
  return top;
}

// Whether it selects pages on which little is selected.
bool SelectsPagesWithFew(GOVisitorBase& selector) {
  constexpr std::int32_t kSelectPageIfObjSel = 2071;
  if (selector.GetVisitorID() != kSelectPageIfObjSel) return false;
  selector.StoreParameters();
  // Relies on the order of the comparator's enumerators: the relations in front of GreaterOrEqual
  // are meant.
  return *selector.GetParameter("CompareOperator")->Get<std::int32_t>() < GComparatorBase::GreaterOrEqual;
}

// Does to the selection stack of a list what the selector does to those of objects.
void FollowSelector(GOVSelect& selector, const TicketSelection& own, std::vector<TicketSelection>& stack) {
  // Leaves the last entry in place, so that back() is valid even when a list pops more than it
  // pushed. The copy is needed because pop_back destroys the entry.
  const auto take = [&] {
    const TicketSelection top = stack.back();
    if (stack.size() > 1) stack.pop_back();
    return top;
  };
  const GOVSelectOperator* const single = GOVSelectOperator::From(selector);
  // For selectors that are no operators kClearAll is a filler, which none of the comparisons below
  // matches.
  const auto code = single ? single->GetOperatorCode() : GOVSelectOperator::kClearAll;
  if (code == GOVSelectOperator::kPop) return static_cast<void>(take());
  // A selector that reads no selection starts a new one, so its own result is pushed as it is.
  if (selector.GetSelectionInputs() == 0) return stack.push_back(own);
  // What is left are operators, and selectors that take what belongs to the selected, such as the content of layers.
  TicketSelection top = selector.GetSelectionRemovals() > 0 ? take() : stack.back();
  if (selector.GetSelectionRemovals() > 1) top = Combine(code, take(), top);
  // The complement of a selection that is too large is too small, and the other way round.
  if (code == GOVSelectOperator::kNot) std::swap(top.mayTakeMore, top.mayTakeLess);
  // What may go says nothing about its complement, nor about what a selector derives from it.
  if (code == GOVSelectOperator::kNot || !single) top.mayGo = false;
  // Here a larger input can make the result smaller or larger, so a doubt in one direction becomes
  // one in both: more alone turns into more and less.
  if (code == GOVSelectOperator::kXor || SelectsPagesWithFew(selector))
    top.mayTakeMore = top.mayTakeLess = top.mayTakeMore || top.mayTakeLess;
  stack.push_back(top);
}

// What the action would remove or hide, or leave hidden, and should not have. Other actions may take everything, since
// many jobs have no layer or ink to spare. `hides`: whether the list has hidden others than the ticket names.
std::optional<TicketSelection> FindDiscarded(GOVisitorBase& action, const TicketSelection& own,
                                             const TicketSelection& selected, bool& hides) {
  constexpr std::int32_t kRemovals[] = {1021, 2065, 2076, 3163};  // of objects, annotations, pages and form fields
  const std::int32_t id = action.GetVisitorID();
  if (std::ranges::count(kRemovals, id) > 0 && selected.mayTakeMore && !selected.mayGo) return selected;
  if (id != kChangeLayerVisibility) return {};

  action.StoreParameters();
  if (!IsOn(action, "ChangeVisible")) return {};
  // Without the restriction to a name the action has no doubt of its own, and its layers do not
  // count as ones that may go. If it keeps to selected layers, both conditions must hold for a
  // layer, hence kAnd.
  TicketSelection layers = IsOn(action, "RestrictToName") ? own : TicketSelection();
  if (IsOn(action, "OnlySelectedLayers") && selected.goesByLayers)
    layers = Combine(GOVSelectOperator::kAnd, selected, layers);
  const bool shows = IsOn(action, "Visible");
  // Set even when this action itself is fine, for the ones that follow. Say an earlier action hid
  // layers that the ticket did not name, and this one shows the layer with an empty exact name:
  // mayTakeLess and `hides` are both true, so the layers would stay hidden and the selection is
  // returned. Without the earlier action it would pass.
  hides |= !shows && !layers.mayGo;
  // "Show all but the layers of the ticket" may show all, "show those with its language" may not.
  const bool isWrong = shows ? layers.mayTakeLess && (layers.mayTakeMore || hides) : layers.mayTakeMore;
  return isWrong ? std::optional(layers) : std::nullopt;
}

bool EvaluateVariables(GvVariableContext& variables, const GTable<GString>& names) {
  variables.AddVariableNames(names);
  return variables.EvaluatePending();
}

}  // namespace

// Leaves `visitor` null when the ID is kNoID or the registry creates none; the flags then tell
// what kind of action is lost. Otherwise the visitor is usable even with flags set, and these fall
// within kGmtVisitorIsKept.
GmtUnderstanding GmtCreateVisitorFromAction(GSettingsRepository* repository, const GSettingsStore& action,
                                            std::unique_ptr<GOVisitorBase>& visitor) {
  std::int32_t id;
  action.GetLong(GOVisitorBase::kIDTag, id);
  visitor = id == GOVisitorBase::kNoID ? nullptr : GOVisitorRegistry::CreateByID(id);
  if (!visitor) return DescribeUnknownAction(id, action);
  GmtUnderstanding flags = ReadActionSettings(*visitor, action, repository);
  // Walks a copy, since the body removes from the visitor's own bindings.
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
    // Actions without a visitor are skipped and leave their flag in the result, so the sequence
    // can be shorter than the list.
    flags |= GmtCreateVisitorFromAction(&list.GetRepository(), action, visitor);
    if (visitor) visitors.Append(std::move(visitor));
  }
  return flags;
}

// Puts the groups back among the actions and then builds the tree. A result other than 0 can come
// with a tree that lacks actions or is empty, so whoever needs the whole list must check it.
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
      // The index counts groups too, so they have to go in by the order in which they were
      // written. From A, B, C with groups at 1 and 3 come first A, G, B, C and then A, G, B, H, C.
      // An index out of range is moved to the nearest end.
      const std::int32_t position = std::clamp(group->GetListIndex(), 0, sequence.GetCount());
      sequence.InsertAt(position, std::move(visitor));
      if (hasCosmetics) *hasCosmetics = true;
    }
  }
  // If a cosmetic entry yielded no visitor the root stays empty, since the nesting can't be
  // trusted without it. Settings that are merely newer or unreadable don't prevent the tree.
  if (std::int32_t next = 0; (ofCosmetics & ~kGmtVisitorIsKept) == 0) TakeChildren(root, INT32_MAX, sequence, next, 0);
  return ofActions | ofCosmetics;
}

GmtUnderstanding GmtCheckActionList(const GmActionList& list) {
  GmtVisitorTree root;
  return GmtCompileActionList(list, root);
}

GmtUnderstanding GmtCompileEmbeddedActionList(const GmActionList& list, GvVariableContext& variables,
                                              GOVisitorList& visitors) {
  // Collected apart from `visitors`, so that nothing is appended when the variables fail.
  GOVisitorList own;
  const GmtUnderstanding flags = GmtCreateActionListVisitors(list, own);
  GTable<GString> names;
  for (const auto& visitor : own) GmtGetVisitorVariableNames(*visitor, names);
  // Variables are evaluated only for a list that was fully understood. With other flags the
  // visitors are appended with their bindings, and the caller has to look at the result.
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
    // Must precede WriteWithIdentity, which stores the index with the group. It is the position in
    // the whole sequence, as GmtCompileActionList expects.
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
      // Counts direct children and not what lies below them: a group with an action and a group of
      // three has 2 entries. TakeChildren reads the number in the same sense.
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
  // An invalid list, or one without such actions, adds no names.
  if (!list.IsValid() || !list.HasVersion2Actions()) return;
  GOVisitorList visitors;
  GmtCreateActionListVisitors(list, visitors);
  for (const auto& visitor : visitors) GmtGetVisitorVariableNames(*visitor, names);
}

void GmtRefuseValue(GvVariableContext& variables, const GString& variable, const GString& reason) {
  // The reason goes in as an argument instead of as the format, because it can quote text from the
  // ticket.
  variables.GetEngine().GetResults().errors.Put(variable, GLngMessage(GString("%1")).AddArgString(reason));
}

void GmtRefuseChoice(GvVariableContext& variables, const GString& variable, const GString& choice,
                     const GString& owner) {
  GmtRefuseValue(variables, variable, kNotOffered.Format(choice, owner));
}

// Checks by use: the text is matched against an empty buffer, and an exception means that it does
// not compile. A leading star, for example, has nothing to repeat. Parameters outside the table,
// and visitors that don't read the text as an expression, give an empty answer, as does an empty
// text.
GString GmtFindWrongExpression(const GOVisitorBase& visitor, std::string_view parameter) {
  constexpr std::string_view kExpressions[] = {"ColorName", "CompareString", "FontName",    "LayerName", "NameMapping",
                                               "OrigName",  "SourceName",    "SpecialSpot", "SpotName"};
  if (!std::ranges::count(kExpressions, parameter) || !IsOn(visitor, "RegularExpression") || IsOn(visitor, "SubString"))
    return GString();
  constexpr std::int32_t kDoesNotEqual = 2;  // the relations behind it look for parts
  const GValue* relation = visitor.GetParameter("Operation");
  if (relation && relation->Get<std::int32_t>() && *relation->Get<std::int32_t>() > kDoesNotEqual) return GString();
  for (const GString& text : GetTexts(visitor, parameter)) {
    const auto compile = [&] { GRegExMatch(GBuffer(), GBuffer(text.ToUTF8())); };
    if (!text.IsEmpty() && !GTry(compile)) return kNoExpression.Format(text);
  }
  return GString();
}

namespace {

// Works in a fixed order: store the visitor's state as parameters, assign the values, load them
// back, and compare. If it fails the visitor may hold some of the new values and still has its
// bindings, so it should not be used further.
bool ApplyVariables(GvVariableContext& variables, GOVisitorBase& visitor) {
  if (visitor.GetVariableData().IsEmpty()) return true;
  const GOVariableBindings bindings = visitor.GetVariableData();
  visitor.StoreParameters();
  for (const auto& binding : bindings) {
    const GValue* old = visitor.GetParameter(binding.key.View());
    // The type of the present value says what the variable is converted to. A binding to a
    // parameter that does not exist fails like a variable without a value.
    const std::optional<GValue> value = old ? variables.GetValue(binding.value, old->GetType()) : std::nullopt;
    if (!value) return false;
    visitor.AssignParameter(binding.key.View(), *value);
  }
  // Copied before loading, because the visitor can replace a number that it does not offer. If the
  // variable gives 7 and the parameter reads 0 afterwards, 7 is refused with a message.
  const GOVisitorBase::Parameters wanted = visitor.GetParameters();
  visitor.LoadParameters();
  for (const auto& binding : bindings) {
    const std::int32_t* number = wanted.Find(GBuffer(binding.key.View()))->Get<std::int32_t>();
    if (number && *visitor.GetParameter(binding.key.View())->Get<std::int32_t>() != *number) {
      GmtRefuseChoice(variables, binding.value, GString::GStringFromLong(*number), visitor.GetName());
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
  // One entry without doubts stands for the state before the first selector, so an action at the
  // head of a list finds something on the stack.
  std::vector<TicketSelection> stack(1);
  std::optional<TicketSelection> wrong;
  bool hides = false;
  for (GOVisitorBase* visitor : sequence) {
    const GOVariableBindings bindings = visitor->GetVariableData();  // as long as they are there
    // A missing or unfit value ends the run at once, whereas a wrong selection is merely noted.
    if (!ApplyVariables(variables, *visitor)) return false;
    const TicketSelection own = FindOwnSelection(*visitor, bindings);
    if (auto* const selector = dynamic_cast<GOVSelect*>(visitor)) {
      FollowSelector(*selector, own, stack);
    } else if (!wrong) {
      wrong = FindDiscarded(*visitor, own, stack.back(), hides);
    }
  }
  if (wrong) GmtRefuseValue(variables, wrong->variable, wrong->mistake);
  return !wrong;
}

GmtApplied GmtApplyVariablesToActionList(GvVariableContext& variables, GmActionList& list) {
  GmtVisitorTree root;
  // A list that is not fully understood must not be rewritten: actions without a visitor would be
  // lost.
  if (GmtCompileActionList(list, root) != 0) return GmtApplied::kNotUnderstood;
  GTable<GString> names;
  GmtGetVisitorTreeVariableNames(root, names);
  if (names.IsEmpty()) return GmtApplied::kNoVariables;
  GTable<GOVisitorBase*> sequence;
  ForEachNode(root, [&](const GmtVisitorTree& node) { sequence.Append(node.visitor.get()); });
  if (!EvaluateVariables(variables, names) || !GmtApplyVariablesToVisitors(variables, sequence))
    return GmtApplied::kNoValue;
  // Reached once all variables have fitted, so a failure leaves the stored list untouched.
  GmtWriteVisitorTreeToActionList(root, list);
  return GmtApplied::kChanged;
}
