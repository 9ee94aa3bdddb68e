#pragma once

#include <memory>
#include <string>

#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// A VisitorBench in which profiles and variables work, too.
//   EXPECT_EQ(RunProfile(*Open("& next"), "item NumberOfPages Pages=1").GetText(), "Number of pages is not equal to
//   1");
class ProfileBench : public VisitorBench {
 public:
  ProfileBench();
  ~ProfileBench();

  // From lines as tools/make-profile reads them.
  static std::unique_ptr<GmAcquiredProfile> MakeProfile(const std::string& text);
  // Makes it one of version 2.15 with settings like "1005=1 8003=1 4002=(some text) 31204=Gray.icc".
  static void SetOldKeys(GmProfile& old, const std::string& keys);
  // From the stored form: the entries of "Data", and others of the profile that replace the usual ones.
  GPathName WriteStoredProfile(const std::string& data, const std::string& entries = "");
  // Without what gathers information. Throws std::runtime_error unless it compiles and its selections are right.
  static GOVTable Compile(GmProfile& profile);
  static RunResult RunProfile(GODocument& document, const std::string& text);
  // "Select all, GOVCheckNumPages error": operators and kinds of objects by name, the others by class and logging.
  static std::string DescribeTable(const GOVTable& table);

 private:
  int profiles_ = 0;
};
