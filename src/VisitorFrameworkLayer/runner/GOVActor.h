#pragma once

#include <memory>

class GODocument;
class GOVScope;
class GOVTable;
class GOVisitorBase;

// Runs lists of visitors over documents. Findings go to the current report database.
//   GOVActor::GetCurrent()->Act(document, table);
class GOVActor {
 public:
  virtual ~GOVActor();
  // Null while the visitor module is not started.
  static GOVActor* GetCurrent();
  static void SetCurrent(std::unique_ptr<GOVActor> actor);

  // The run works on clones. Failures of visitors and pages become findings; an abort, a shortage of memory and foreign
  // exceptions pass on, when all that began has ended. Inside a run it does nothing.
  virtual void Act(GODocument& document, const GOVTable& table, const GOVScope& scope) = 0;
  void Act(GODocument& document, const GOVTable& table);
  void RunVisitor(GODocument& document, const GOVisitorBase& visitor, const GOVScope& scope);
  void RunVisitor(GODocument& document, const GOVisitorBase& visitor);
};

// Every visitor gets the document and its layers, then each page in turn goes through the whole list and is written
// back and let go, then every visitor gets the document's end. A page that a visitor inserts is seen by those behind
// it.
//
// For diagnosis the preferences "DisableCombineSelect", "DisableGroup" and "DisableJump" of the section
// "ActionList_Optimization" switch the short cuts off, and "Dump" names a file to which each run appends its list.
class GOVDefaultActor final : public GOVActor {
 public:
  using GOVActor::Act;
  void Act(GODocument& document, const GOVTable& table, const GOVScope& scope) override;

 private:
  bool isRunning_ = false;
};
