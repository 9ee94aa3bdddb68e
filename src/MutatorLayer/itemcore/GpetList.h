#pragma once

#include <initializer_list>
#include <memory>
#include <utility>

#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

// How checks report.
struct GpetLogging {
  GrWarningLevel mode = GrWarningLevel::kIgnore;
  GrAllowSignOff signOff = GrAllowSignOff::kNo;
};

// Writes visitors into somebody's list, in the order in which they run. Selections are in postfix form:
//   list.Select<GOVSelectFontEmbedded>(false);
//   list.AndNot<GOVSelectFontStandard14>();
//   list.Check<GOVCheckFontEmbedded>(true, false);
// Each call takes the constructor's arguments, or a visitor that is made, and answers the visitor for late settings.
// A copy writes into the same list.
class GpetList {
 public:
  GpetList(GOVisitorList& visitors, GpetLogging checks, bool logFixes)
      : visitors_(&visitors), checks_(checks), logFixes_(logFixes) {}
  GOVisitorList& GetVisitors() const { return *visitors_; }
  GpetLogging GetLogging() const { return checks_; }
  bool LogsFixes() const { return logFixes_; }
  // For checks that do not report as their item does.
  GpetList With(GpetLogging checks) const { return GpetList(*visitors_, checks, logFixes_); }

  // As it is: for selectors and settings.
  template <class Visitor>
  Visitor& Add(std::unique_ptr<Visitor> visitor) {
    return static_cast<Visitor&>(*visitors_->Append(std::move(visitor)));
  }
  template <class Visitor, class... Arguments>
  Visitor& Add(Arguments&&... arguments) {
    return Add(std::unique_ptr<Visitor>(new Visitor(std::forward<Arguments>(arguments)...)));
  }
  template <class... Visitor, class... Arguments>
  auto& Select(Arguments&&... arguments) {
    return Add<Visitor...>(std::forward<Arguments>(arguments)...);
  }
  // With the item's severity and its permission to sign off.
  template <class... Visitor, class... Arguments>
  auto& Check(Arguments&&... arguments) {
    auto& check = Add<Visitor...>(std::forward<Arguments>(arguments)...);
    SetUpCheck(check);
    return check;
  }
  // Reported when the profile wants that.
  template <class... Visitor, class... Arguments>
  auto& Fix(Arguments&&... arguments) {
    auto& fix = Add<Visitor...>(std::forward<Arguments>(arguments)...);
    static_cast<GOVisitorBase&>(fix).EnableLogging(logFixes_);
    return fix;
  }
  // One that gathers information and has no settings, by its ID.
  void Inform(std::int32_t id);

  void All();
  void And();
  void Or();
  void Not();
  void Dup();
  void Pop();
  // A selector and its operators in one.
  template <class Visitor, class... Arguments>
  Visitor& And(Arguments&&... arguments) {
    Visitor& selector = Add<Visitor>(std::forward<Arguments>(arguments)...);
    And();
    return selector;
  }
  template <class Visitor, class... Arguments>
  Visitor& Or(Arguments&&... arguments) {
    Visitor& selector = Add<Visitor>(std::forward<Arguments>(arguments)...);
    Or();
    return selector;
  }
  template <class Visitor, class... Arguments>
  Visitor& AndNot(Arguments&&... arguments) {
    Visitor& selector = Add<Visitor>(std::forward<Arguments>(arguments)...);
    Not();
    And();
    return selector;
  }

  // The findings of what `write` appends are told within that message.
  template <class Write>
  void InContext(std::int32_t message, Write&& write) {
    BeginContext(message);
    write();
    EndContext();
  }
  void BeginContext(std::int32_t message);
  void EndContext();

 private:
  void SetUpCheck(GOVisitorBase& check) const;

  GOVisitorList* visitors_;
  GpetLogging checks_;
  bool logFixes_;
};

// For a visitor without a header: by its ID, with parameters that are whole numbers. Throws when there is none such.
std::unique_ptr<GOVisitorBase> GpetMakeVisitor(std::int32_t id,
                                               std::initializer_list<GPair<const char*, std::int32_t>> parameters = {});
