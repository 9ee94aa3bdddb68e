/*
 * Checks that an edit log survives being written to PDF objects and read back, that a full log
 * says so, and that completions are released in stack order. The first two tests share a document
 * that only supplies the object space for writing; a second log then reads the two objects,
 * records and applications, which belong together.
 */
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"

#include <gtest/gtest.h>

#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLogCompletionStack.h"
#include "pdf-core/objects/GADoc.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

class EditLog : public testing::Test, public VisitorBench {
 protected:
  EditLog() : document_(Open("")) {}
  static GvwEditLogRecord MakeRecord(const char* text) {
    return GvwEditLogRecord({{GString("deDE"), GString(text)}, {GString("enGB"), GString("British")}});
  }
  static std::string GetText(const GvwEditLog& log, std::int32_t index, const char* language) {
    GString text;
    log.GetAt(index).record.GetDescriptionText(GString(language), text);
    return text.ToUTF8();
  }
  std::unique_ptr<GODocument> document_;
};

}  // namespace

TEST_F(EditLog, ComesBackFromTheDocument) {
  const GADoc& doc = document_->GetGADocRef();
  const std::int32_t application =
      GvwApplicationRegistry::Register({GString("Long"), GString("Short"), GString("Code"), GString("1.2"), {}});
  GvwEditLog log;
  EXPECT_EQ(log.Add(application, MakeRecord("Eins")), 1);
  EXPECT_EQ(log.Add(application, MakeRecord("Zwei")), 2);
  EXPECT_TRUE(log.Remove(1));
  EXPECT_FALSE(log.Remove(1));
  GvwEditLogRecord last = MakeRecord("Drei");
  last.AppendEntry(GvwEditLogRegion(4));
  EXPECT_EQ(log.Add(application, last), 3);
  // Unregistering before the write proves that the name read back, "Long 1.2", comes from the log
  // and its objects and not from the registry.
  GvwApplicationRegistry::Remove(application);

  GAObject records, applications;
  log.Write(doc, records, applications);
  GvwEditLog read;
  read.Read(records, applications);
  ASSERT_EQ(read.GetCount(), 2);
  // Record 1 was removed, so index 0 is "Zwei"; "frFR" has no text in the record and falls back to
  // the English one.
  EXPECT_EQ(GetText(read, 0, "deDE") + GetText(read, 1, "frFR"), "ZweiBritish");
  EXPECT_EQ(read.GetAt(1).record.GetEntries()[0].GetPage(), 4);
  EXPECT_EQ(read.GetApplication(0)->GetFullName().ToUTF8(), "Long 1.2");

  // One record without its application refuses the whole log, and reading also drops the two
  // records held before.
  GADict::FromObject(records).GetArray("Records"_name).GetDictAt(1).Remove("AppID"_name);
  read.Read(records, applications);
  EXPECT_EQ(read.GetCount(), 0);
  GvwEditLog().Write(doc, records, applications);
  EXPECT_TRUE(records.IsNull() && applications.IsNull());
}

TEST_F(EditLog, SaysWhenItIsTooLong) {
  constexpr std::int32_t kRoom = 8191;
  GvwEditLog log;
  for (std::int32_t i = 0; i < kRoom; ++i) log.Add(1, MakeRecord("Eins"));
  for (const std::string last : {"British", "Further changes are not listed"}) {
    EXPECT_TRUE(log.IsFull());
    GAObject records, applications;
    log.Write(document_->GetGADocRef(), records, applications);
    GvwEditLog read;
    read.Read(records, applications);
    ASSERT_EQ(read.GetCount(), kRoom);
    EXPECT_EQ(GetText(read, kRoom - 1, "enUS"), last);
    // Adding to a full log keeps the count at 8191, but the last record then reads as the notice.
    log.Add(1, MakeRecord("Eins"));
  }
}

TEST(EditLogCompletionStack, ReleasesFromTheTop) {
  GvwEditLogCompletionStack stack;
  std::int32_t value = 0;
  for (const std::int32_t tag : {1, 2, 3}) stack.Push(tag * 10, tag);
  EXPECT_FALSE(stack.Complete(9, value));
  EXPECT_FALSE(stack.Complete(2, value));
  EXPECT_EQ(value, 0);
  // Tag 2 was completed early and waits under 3, so completing 3 releases both and hands out the
  // value of the lowest one released, 20.
  EXPECT_TRUE(stack.Complete(3, value));
  EXPECT_EQ(value, 20);
  stack.Push(40, 4);
  EXPECT_FALSE(stack.Complete(1, value));
  EXPECT_TRUE(stack.Complete(4, value));
  EXPECT_EQ(value, 10);
}
