#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

class GOVTable;
class GmActionList;
class GvVariableContext;

// From a stored action list to visitors, and back.

// What was not understood of an action, or of any in a list; 0 is all of it.
using GmtUnderstanding = std::uint32_t;
enum GmtUnderstandingFlag : GmtUnderstanding {
  kGmtNewerSettings = 0x1,       // read all the same
  kGmtUnreadableSettings = 0x2,  // the visitor keeps its defaults
  kGmtUnknownFix = 0x4,
  kGmtUnknownSelector = 0x8,
  kGmtUnknownRemoval = 0x10,
  kGmtUnknownAddition = 0x20,
  kGmtUnknownCheck = 0x40,
  kGmtUnknownInform = 0x80,
  kGmtUnknownAction = 0x100,
  kGmtRetiredAction = 0x200,
  kGmtNotCreated = 0x400,        // its ID is registered
  kGmtUnknownParameter = 0x800,  // of a variable's binding, which is dropped
  kGmtVariablesFailed = 0x1000,
  kGmtVisitorIsKept = kGmtNewerSettings | kGmtUnreadableSettings | kGmtUnknownParameter,
};

// An action list as an editor shows it. The root has no visitor; only it and the groups have children.
struct GmtVisitorTree {
  std::unique_ptr<GOVisitorBase> visitor;
  std::vector<GmtVisitorTree> children;
};

GmtUnderstanding GmtCreateVisitorFromAction(GSettingsRepository* repository, const GSettingsStore& action,
                                            std::unique_ptr<GOVisitorBase>& visitor);
// Appends those that are kept, without the groups.
GmtUnderstanding GmtCreateActionListVisitors(const GmActionList& list, GOVisitorList& visitors);
GmtUnderstanding GmtCompileActionList(const GmActionList& list, GmtVisitorTree& root, bool* hasCosmetics = nullptr);
GmtUnderstanding GmtCheckActionList(const GmActionList& list);
inline bool GmtIsActionListUnderstood(const GmActionList& list) { return GmtCheckActionList(list) == 0; }
// Appends its visitors with the values of their variables. The list stays as it is.
GmtUnderstanding GmtCompileEmbeddedActionList(const GmActionList& list, GvVariableContext& variables,
                                              GOVisitorList& visitors);
// Clones, each group before its members. Answers how many.
std::int32_t GmtAddVisitorTreeToTable(const GmtVisitorTree& root, GOVTable& table);

// These replace what the list holds, and stamp it. Groups learn their place and the number of their members.
void GmtWriteVisitorsToActionList(const GTable<GOVisitorBase*>& sequence, GmActionList& list);
void GmtWriteVisitorTreeToActionList(GmtVisitorTree& root, GmActionList& list);

// These append, also names that are there.
void GmtGetVisitorVariableNames(const GOVisitorBase& visitor, GTable<GString>& names);
void GmtGetVisitorTreeVariableNames(const GmtVisitorTree& root, GTable<GString>& names);
void GmtGetActionListVariableNames(const GmActionList& list, GTable<GString>& names);

// What became of something that may have variables.
enum class GmtApplied : std::int32_t { kNoVariables = 0, kChanged = 1, kNoValue = 2, kNotUnderstood = 3 };
// Tells why such a run stops: without a word the owner would take another choice than the variable gives.
void GmtRefuseValue(GvVariableContext& variables, const GString& variable, const GString& reason);
void GmtRefuseChoice(GvVariableContext& variables, const GString& variable, const GString& choice,
                     const GString& owner);
// Why a regular expression of the visitor is none, as "*Cut*"; empty when it is one, or the parameter is none.
GString GmtFindWrongExpression(const GOVisitorBase& visitor, std::string_view parameter);
// Values take the place of the bindings. False when one has none, or none that fits.
bool GmtApplyVariablesToVisitors(GvVariableContext& variables, const GTable<GOVisitorBase*>& sequence);
// The list is written anew only for kChanged.
GmtApplied GmtApplyVariablesToActionList(GvVariableContext& variables, GmActionList& list);
