/*
 * Equips the visitor tests with a selector, a check and a fix whose behaviour is a function handed
 * to the constructor, and with a fixture to run them in. Check and fix switch their logging on
 * when made, so their results reach the report under the fixed texts below. Most tests build a
 * table from these, run it through the bench and compare the report, the counts or the saved file.
 */
#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"
#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// Visitors that do what a function says.

inline const GText kTestFound{9900001, "Found"};
inline const GText kTestChanged{9900002, "Changed"};
inline const GText kTestCheckName{9900003, "Test check"};
inline const GText kTestFixName{9900004, "Test fix"};

using ObjectTest = std::function<bool(GOObject&)>;
inline ObjectTest IsA(GOObjectKind kind) {
  return [kind](GOObject& object) { return object.IsKind(kind); };
}

class TestSelector final : public GOVClass<TestSelector, GOVDefaultSelect> {
 public:
  explicit TestSelector(ObjectTest test) : GOVClass({.barrier = GOVBarrier::kShares}), test_(std::move(test)) {}
  bool SelectObject(GOObject& object) override { return test_(object); }

 private:
  ObjectTest test_;
};

// Reports "Found" for each object the function says yes to. The function may also just take notes
// and return false, and then nothing is reported.
class TestCheck final : public GOVClass<TestCheck, GOVDefaultCheck>, public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit TestCheck(ObjectTest test, const GOObjectTypeSet& kinds = GOVKinds::kAllContents)
      : GOVClass(
            {.id = 1, .name = kTestCheckName, .finding = kTestFound, .kinds = kinds, .barrier = GOVBarrier::kShares}),
        test_(std::move(test)) {
    EnableLogging(true);
  }
  void CheckObject(GOObject& object) override {
    if (test_(object)) Finding();
  }
  // Clipping objects arrive through a method of their own and are passed on, so that the same
  // function judges them.
  void CheckClippingObject(GOClippingObject& clip) override { CheckObject(clip); }

 private:
  ObjectTest test_;
};

// The function makes the change itself, and its result says whether the change is to be reported.
// One that returns false may still have altered the document.
class TestFix final : public GOVClass<TestFix, GOVDefaultChange> {
 public:
  explicit TestFix(ObjectTest change, const GOObjectTypeSet& kinds = GOVKinds::kAllContents)
      : GOVClass({.id = 2, .name = kTestFixName, .finding = kTestChanged, .kinds = kinds}), change_(std::move(change)) {
    EnableLogging(true);
  }
  Result ChangeObject(GOObject& object) override { return Changed(change_(object)); }

 private:
  ObjectTest change_;
};

// Each call adds 1 to the line width, so a path of the default width 1 shows "2 w" after one fix
// and "3 w" after two. Saved files can thus be searched for the number of fixes that took effect.
inline bool Thicken(GOObject& object) {
  auto* path = dynamic_cast<GOPath*>(&object);
  if (path) path->SetLineWidth(path->GetLineWidth() + 1);
  return path != nullptr;
}

class VisitorTest : public testing::Test, public VisitorBench {
 protected:
  using Op = GOVSelectOperator;
  static void SetOptimization(const char* key, const std::string& value) {
    GPrefRegistry::SetValue(kPrefLibraryModule, "ActionList_Optimization", key, GString(value.c_str()));
  }
  static std::string Shell(const std::string& command) {
    std::string output;
    // The appended redirection belongs to the last command of a pipeline, so errors of earlier
    // ones need their own. The exit status is dropped, and tests judge by the text.
    FILE* pipe = popen((command + " 2>&1").c_str(), "r");
    // The character is held as an int so that the byte 0xFF is not taken for the end of the
    // output.
    for (int c; (c = fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    pclose(pipe);
    return output;
  }
};
