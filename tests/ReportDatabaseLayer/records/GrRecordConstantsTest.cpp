#include "ReportDatabaseLayer/records/GrRecordConstants.h"

#include "tests/ReportDatabaseLayer/FindingsTest.h"

using RecordConstants = FindingsTest;

// A sign-off goes on accepting its findings when it was stored before they told what was looked for.
TEST_F(RecordConstants, OnlyTwoDifferentSoughtTextsPartFindings) {
  Load("", "", "");
  const auto read = [this](const char* sought) {
    GrRecordConstants made;
    made.SetOrigin(GrCategory::kCheck, 1159);
    if (sought) made.SetValue("SoughtTexts"_name, std::make_unique<GrValueString>(GString(sought)));
    return GrRecordConstants(made.WriteTo(Doc()));
  };
  const GrRecordConstants old = read(nullptr), draft = read("Draft"), secret = read("secret");
  EXPECT_TRUE(GrRecordConstants::Equals(draft, read("Draft")));
  EXPECT_FALSE(GrRecordConstants::Equals(draft, secret));
  EXPECT_TRUE(GrRecordConstants::Equals(old, draft) && GrRecordConstants::Equals(draft, old));
  EXPECT_EQ(draft.GetKeys().GetCount(), old.GetKeys().GetCount());  // reports don't show it
}
