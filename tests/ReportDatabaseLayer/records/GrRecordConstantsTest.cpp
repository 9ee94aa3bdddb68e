#include "ReportDatabaseLayer/records/GrRecordConstants.h"

#include <gtest/gtest.h>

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
  EXPECT_TRUE(GrRecordConstants::Equals(draft, make("Draft")));
  EXPECT_FALSE(GrRecordConstants::Equals(draft, secret));
  EXPECT_TRUE(GrRecordConstants::Equals(old, draft) && GrRecordConstants::Equals(draft, old));
  EXPECT_TRUE(draft.GetKeys() == old.GetKeys());  // reports neither show it nor change their order
}
