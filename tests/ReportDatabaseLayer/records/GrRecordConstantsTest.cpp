#include "ReportDatabaseLayer/records/GrRecordConstants.h"

#include <gtest/gtest.h>

#include "ReportDatabaseLayer/records/GrRecordStore.h"

// A sign-off goes on accepting its findings when it was stored before they told what was looked for.
TEST(RecordConstants, OnlyTwoDifferentSoughtTextsPartFindings) {
  const auto make = [](const char* sought) {
    GrRecordConstants made;
    made.SetOrigin(GrCategory::kCheck, 1163);
    for (const auto& key : {"Comparator"_name, "ReferenceNumberOfPages"_name})
      made.SetValue(key, std::make_unique<GrValueNumber>(1));
    made.SetSought(GString(sought));
    return made;
  };
  const GrRecordConstants old = make(""), draft = make("Draft"), secret = make("secret");
  EXPECT_TRUE(GrRecordConstants::Match(draft, make("Draft")));
  EXPECT_FALSE(GrRecordConstants::Match(draft, secret));
  EXPECT_TRUE(GrRecordConstants::Match(old, draft) && GrRecordConstants::Match(draft, old));
  EXPECT_TRUE(draft.GetKeys() == old.GetKeys());  // reports neither show it nor change their order
}

// Else who accepts one text beside older findings accepts all.
TEST(RecordConstants, ASignOffNeverTakesTheOlderFormOfWhatItAccepts) {
  GrRecordStore signOffs, run;
  const auto add = [](GrRecordStore& store, const char* sought) {
    GrRecordConstants& constants = store.NewConstants();
    constants.SetSought(GString(sought));
    return &store.GetConfiguration(store.NewContext(), constants, GrWarningLevel::kEnforce, GrAllowSignOff::kYes);
  };
  const GrRecordConfiguration *const old = add(signOffs, ""), *const draft = add(run, "Draft");
  const GrRecordConfiguration* const accepted = signOffs.ImportConfiguration(draft);
  EXPECT_EQ(accepted->GetConstants().GetSought(), GString("Draft"));
  EXPECT_TRUE(accepted != old && GrRecordConfiguration::Equals(*accepted, *old));
  EXPECT_EQ(signOffs.ImportConfiguration(draft), accepted);
}
