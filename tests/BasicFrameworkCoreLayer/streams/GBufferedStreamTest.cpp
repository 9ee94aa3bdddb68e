/*
 * Checks the memory streams and the two decorators that add buffering to another stream. On the
 * reading side the tests follow one position through Read, Skip, Unread, marks and clones, where
 * each call continues from the place the last one left. On the writing side a journal records what
 * reaches the target, and in which portions. A failed write must stay visible in the buffered
 * stream even after the target works again.
 */
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"

namespace {

TEST(GMemoryInStream, ReadsStepsBackAndClones) {
  GBuffer data("0123456789");
  GMemoryInStream stream(data);
  GBuffer out;
  for (const std::int32_t expected : {4, 4, 2, -1}) EXPECT_EQ(stream.Read(out, 4), expected);
  // Reaching the end also empties the buffer, so old bytes are not taken for new ones.
  EXPECT_TRUE(out.IsEmpty());
  stream.Rewind();
  // Asking for nothing gives -1 as well, so a count of 0 cannot be used to test for the end.
  EXPECT_EQ(stream.Read(out, 0), -1);
  EXPECT_EQ(stream.Skip(3), 3);
  // Only three bytes lie behind the position, so stepping back stops at the start and returns 3.
  EXPECT_EQ(stream.Unread(5), 3);
  EXPECT_EQ(stream.Skip(2), 2);
  EXPECT_EQ(stream.SetMark(), 2);
  stream.Skip(6);
  std::unique_ptr<GInStream> clone = stream.Clone();
  // The return value is the distance stepped back, from 8 to the mark at 2. The mark is used up by
  // this, so the next call gives -1.
  EXPECT_EQ(stream.ResetToMark(), 6);
  EXPECT_EQ(stream.ResetToMark(), -1);
  EXPECT_EQ(stream.Skip(INT64_MAX), 8);
  data.Release();  // the clone has bytes of its own
  // The assignment destroys the first clone, so the second must not depend on it.
  clone = clone->Clone();
  EXPECT_EQ(ReadRest(*clone), "89");
}

TEST(GMemoryOutStream, Appends) {
  GBuffer target("x");
  GMemoryOutStream stream(target);
  EXPECT_EQ(stream.WriteView("ab"), 2);
  // Has no effect on where bytes go: the next write is still appended.
  stream.Rewind();
  EXPECT_EQ(stream.Write(GBuffer("cd")), 2);
  EXPECT_EQ(target, "xabcd");
  // The "x" that was in the target beforehand counts towards the position.
  EXPECT_EQ(stream.GetPosition(), 5);
}

TEST(GBufferedInStreamDecorator, StepsBackOverTwoChunks) {
  GBufferedInStreamDecorator stream(MemoryStream("abcde"), 2);
  GBuffer out;
  EXPECT_EQ(stream.Unread(1), 0);
  EXPECT_EQ(stream.Read(out, 3), 3);
  // The three bytes lie in two chunks, "ab" and "cd", and both are still held.
  EXPECT_EQ(stream.Unread(4), 3);
  EXPECT_EQ(stream.Read(out, 3), 3);
  EXPECT_EQ(out, "abc");
  EXPECT_EQ(stream.Read(out, 3), 2);
  EXPECT_EQ(stream.Read(out, 3), -1);
  // Five bytes were asked for, but "ab" has been dropped by now.
  EXPECT_EQ(stream.Unread(5), 3);  // "cd" and "e"
  const std::unique_ptr<GInStream> clone = stream.Clone();
  EXPECT_EQ(ReadRest(stream), "cde");
  EXPECT_EQ(ReadRest(*clone), "cde");
  stream.Rewind();
  EXPECT_EQ(ReadRest(stream, 1), "abcde");
}

TEST(GBufferedInStreamDecorator, ReturnsToItsMark) {
  const std::string data = Noise(2000);
  for (const std::int32_t chunk : {16, 100, 5000}) {
    GBufferedInStreamDecorator stream(std::make_unique<GShortReads>(data, 1000), chunk);
    EXPECT_EQ(stream.ResetToMark(), -1);
    stream.Skip(90);
    stream.SetMark();
    EXPECT_EQ(stream.ResetToMark(), 0);
    // ResetToMark used up the mark, so it has to be set again.
    stream.SetMark();
    GBuffer out;
    stream.Read(out, 15);
    stream.Unread(5);
    // 15 bytes forward and 5 back leave the position 10 behind the mark.
    EXPECT_EQ(stream.ResetToMark(), 10);
    EXPECT_TRUE(ReadRest(stream, 700) == data.substr(90));
    const std::int32_t back = stream.Unread(20);  // after reads that may have passed the chunks by
    // How far back one can go depends on the chunks, so the next check uses the number returned.
    EXPECT_GE(back, 16);
    EXPECT_EQ(ReadRest(stream), data.substr(2000 - static_cast<std::size_t>(back)));
  }
}

// Notes every write, and fails on demand.
class Journal final : public GOutStream {
 public:
  std::int32_t WriteBytes(const void* data, std::int32_t count) override {
    // Thrown before anything is noted, so a failed write leaves no trace in the list.
    if (fails) throw GSimpleException(GErrorCode::kDiskFull);
    writes.emplace_back(static_cast<const char*>(data), static_cast<std::size_t>(count));
    return count;
  }
  void Flush() override { ++flushes; }
  std::vector<std::string> writes;
  int flushes = 0;
  bool fails = false;
};

TEST(GBufferedOutStreamDecorator, WritesInBatches) {
  Journal journal;
  {
    GBufferedOutStreamDecorator stream(journal, 10);
    stream.WriteView("aaaa");
    stream.WriteView("bbbb");
    EXPECT_TRUE(journal.writes.empty());
    stream.WriteView("cccc");
    stream.WriteView("dddddddddddddddddddd");
    stream.WriteView("e");
    stream.Flush();
    stream.WriteView("f");
  }
  // The first three pieces leave as one write of 12 bytes, not split at 10; the long piece is
  // written alone, and "f" comes from the destructor.
  EXPECT_EQ(journal.writes, (std::vector<std::string>{"aaaabbbbcccc", "dddddddddddddddddddd", "e", "f"}));
  EXPECT_EQ(journal.flushes, 2);
}

TEST(GBufferedOutStreamDecorator, NeverReportsAFailedWriteAsDone) {
  Journal journal;
  {
    GBufferedOutStreamDecorator stream(journal, 10);
    stream.WriteView("abc");
    journal.fails = true;
    EXPECT_EQ(CodeOf([&] { stream.Flush(); }), GErrorCode::kDiskFull);
    journal.fails = false;
    // The target works again, but "abc" may be lost, so success must not be reported any more.
    EXPECT_EQ(CodeOf([&] { stream.Flush(); }), GErrorCode::kWriteFailed);
  }
  {
    GBufferedOutStreamDecorator stream(journal, 10);
    journal.fails = true;
    EXPECT_EQ(CodeOf([&] { stream.WriteView("more than a batch"); }), GErrorCode::kDiskFull);
    journal.fails = false;
    EXPECT_EQ(CodeOf([&] { stream.Flush(); }), GErrorCode::kWriteFailed) << "although nothing is left to write";
    EXPECT_EQ(CodeOf([&] { stream.WriteView("a"); }), GErrorCode::kWriteFailed);
  }
  // Neither the later calls nor the destructors tried to write the lost bytes again.
  EXPECT_TRUE(journal.writes.empty());
  // Declared after the journal and so destroyed before it, while the target still exists.
  GBufferedOutStreamDecorator stream(journal, 10);
  stream.WriteView("abc");
  journal.fails = true;  // and the destructor stays silent
}

}  // namespace
