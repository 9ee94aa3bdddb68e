/*
 * Checks the general input stream functions and the streams built on top of others: connected
 * sources, windows and padding. Many sources deliver less than asked for, since a short read is
 * not the end and must not be taken for it. A stream is typically read partway, cloned there, and
 * both copies are read out and compared. The helpers for whole streams are also started from the
 * middle, to show that the starting position does not matter to them.
 */
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"

namespace {

TEST(GInStream, SkipsInLargeSteps) {
  GShortReads stream(std::string(3000000, 'x'), 1 << 30);
  EXPECT_EQ(stream.Skip(0), 0);
  EXPECT_EQ(stream.Skip(-5), 0);
  EXPECT_EQ(stream.Skip(2999990), 2999990);
  // Skipping is done by reading, but three reads for almost three million bytes rule out small
  // steps.
  EXPECT_EQ(stream.GetReads(), 3);
  EXPECT_EQ(stream.Skip(100), 10);
}

TEST(GInStream, ReadFullyGathersShortReads) {
  const std::string data = Noise(5000);
  GShortReads stream(data, 7);
  GBuffer out("old");
  // A single Read would stop after 7 bytes; ReadFully repeats it until the count is reached or the
  // source ends.
  EXPECT_EQ(ReadFully(stream, out, 3000), 3000);
  EXPECT_EQ(out, data.substr(0, 3000));
  EXPECT_EQ(ReadFully(stream, out, 0x7FFFFFFF), 2000);
  EXPECT_EQ(out, data.substr(3000));
  EXPECT_LT(out.GetCapacity(), 1 << 25);  // nothing like what was asked for
  // At the end ReadFully returns 0, where Read would return -1.
  EXPECT_EQ(ReadFully(stream, out, 1), 0);
  stream.Rewind();
  EXPECT_EQ(stream.Read(out, 0x7FFFFFFF), 7);
  EXPECT_EQ(out, data.substr(0, 7));
}

TEST(GInStream, ByteSourceDeliversEveryByteAndClones) {
  const std::string data = Noise(100000);
  GMemoryInStream lending{GBuffer(data)};
  GShortReads reading(data, 1000);
  for (GInStream* stream : {static_cast<GInStream*>(&lending), static_cast<GInStream*>(&reading)}) {
    GByteSource source(*stream);
    std::string got;
    // 1500 bytes end in the middle of the second read of 1000, so a clone is made where the source
    // may still hold unread bytes.
    for (int i = 0; i < 1500; ++i) got += static_cast<char>(source.Next());
    const std::unique_ptr<GInStream> cloned = stream->Clone();
    // The source is cloned over the cloned stream, because the two together make up the reading
    // position.
    GByteSource copy = source.CloneOver(*cloned);
    for (GByteSource* rest : {&source, &copy}) {
      std::string all = got;
      // Peeking must not consume: the loop below still has to deliver byte 1500.
      EXPECT_EQ(rest->PeekByte(), static_cast<std::uint8_t>(data[1500]));
      for (int byte; (byte = rest->Next()) >= 0;) all += static_cast<char>(byte);
      EXPECT_TRUE(all == data);
      EXPECT_EQ(rest->PeekByte(), -1);
    }
    stream->Rewind();
    // Rewinding the stream alone is not enough; the source must also forget the bytes and the end
    // it has seen.
    source.Reset();
    EXPECT_EQ(source.Next(), static_cast<std::uint8_t>(data[0]));
  }
}

TEST(GInStream, PendingBytesKeepTheirOrder) {
  const std::string data = Noise(10000);
  GPendingBytes pending;
  std::string got;
  std::size_t given = 0;
  std::uint8_t out[64];
  // The amounts added (up to 60) and taken (up to 58) follow different cycles, so the store grows,
  // shrinks and runs empty in changing order. Both include 0, and what is taken fits the array of
  // 64.
  for (int i = 0; got.size() < data.size(); ++i) {
    const std::size_t more = std::min<std::size_t>(i * 37 % 61, data.size() - given);
    if (i % 2) {
      pending.Append(data.data() + given, static_cast<std::int32_t>(more));
    } else {
      std::memcpy(pending.Extend(static_cast<std::int32_t>(more) + 5), data.data() + given, more);
      // The argument is the number of bytes left unused, not the number filled: five more were
      // requested than were copied.
      pending.Commit(5);
    }
    given += more;
    const std::int32_t taken = pending.Take(out, i * 23 % 59);
    got.append(reinterpret_cast<char*>(out), static_cast<std::size_t>(taken));
    EXPECT_EQ(pending.GetLength(), static_cast<std::int32_t>(given - got.size()));
  }
  EXPECT_TRUE(got == data);
  EXPECT_TRUE(pending.IsEmpty());
}

TEST(GInStreamConnector, ReadsItsSourcesInTurn) {
  std::vector<GInStreamRef> sources;
  sources.emplace_back(std::make_unique<GShortReads>("abc", 2));  // a short read is not its end
  sources.emplace_back(MemoryStream(""));
  sources.emplace_back(MemoryStream("defgh"));
  GInStreamConnector connector(std::move(sources));
  GBuffer out;
  // "abcd" is gathered from three sources, across a short read and an empty source.
  EXPECT_EQ(connector.Read(out, 4), 4);
  const std::unique_ptr<GInStream> clone = connector.Clone();
  EXPECT_EQ(ReadRest(connector), "efgh");
  EXPECT_EQ(connector.Read(out, 1), -1);
  EXPECT_EQ(ReadRest(*clone), "efgh");
  connector.Rewind();
  EXPECT_EQ(ReadRest(connector), "abcdefgh");
  // Without sources the end comes at once.
  EXPECT_EQ(GInStreamConnector({}).Read(out, 1), -1);
}

TEST(GPartialInStream, ShowsItsWindow) {
  // The source has 12 bytes, so a window from 10 is cut to "kl" whatever its length. Length -1
  // means up to the end, while -7 shows nothing.
  const struct {
    std::int64_t start, length;
    const char* expected;
  } cases[] = {{10, 5, "kl"}, {10, -1, "kl"}, {2, 3, "cde"}, {0, 0, ""}, {20, 5, ""}, {0, -7, ""}};
  const GMemoryInStream source("abcdefghijkl", 12);
  for (const auto& c : cases) {
    GPartialInStream window(source, c.start, c.length);
    EXPECT_EQ(ReadRest(window), c.expected);
    window.Rewind();
    EXPECT_EQ(window.Skip(1), *c.expected ? 1 : 0);
    // Cloned one byte into the window, so the clone must keep both its borders and its place.
    const std::unique_ptr<GInStream> clone = window.Clone();
    GByteSource bytes(window);
    std::string rest;
    for (int byte; (byte = bytes.Next()) >= 0;) rest += static_cast<char>(byte);
    EXPECT_EQ(rest, *c.expected ? c.expected + 1 : "");
    EXPECT_EQ(ReadRest(*clone), rest);
  }
  // A missing source is refused by the constructor.
  EXPECT_EQ(CodeOf([] { GPartialInStream(nullptr, 0, 1); }), GErrorCode::kInvalidData);
}

TEST(GPaddedInStream, FillsTheLastBlock) {
  const struct {
    // Blocks have four bytes: six bytes get two dots, while full blocks and an empty source get
    // none.
    const char *data, *expected;
  } cases[] = {{"abcdef", "abcdef.."}, {"abcdefgh", "abcdefgh"}, {"", ""}, {"a", "a..."}};
  for (const auto& c : cases) {
    for (const std::int32_t step : {1, 3, 100}) {
      GPaddedInStream padded(std::make_unique<GShortReads>(c.data, 5), 4, '.');
      EXPECT_EQ(ReadRest(padded, step), c.expected);
      padded.Rewind();
      // For "abcdef" this passes the data and stops inside the padding, so the clone has one dot
      // left to deliver.
      padded.Skip(7);
      EXPECT_EQ(ReadRest(*padded.Clone(), step),
                std::string(c.expected).substr(std::min<std::size_t>(7, strlen(c.expected))));
    }
  }
}

TEST(GStreamUtilities, WorkOnWholeStreams) {
  for (const std::size_t length : {0, 1, 102400, 250000}) {
    const std::string data = Noise(length);
    GShortReads stream(data, 30000);
    // Moves away from the start; the length must still cover the whole stream.
    stream.Skip(17);
    EXPECT_EQ(GInStreamGetLength(stream), static_cast<std::int64_t>(length));
    stream.Skip(17);
    GBuffer all("before");
    EXPECT_EQ(GInStreamReadAll(stream, all), static_cast<std::int32_t>(length));
    // The result is appended to what the buffer held, and the 17 skipped bytes are included.
    EXPECT_TRUE(all == "before" + data);

    GBuffer copy;
    GMemoryOutStream target(copy);
    EXPECT_EQ(GInStreamCopyToOutStream(stream, target), static_cast<std::int64_t>(length));
    EXPECT_TRUE(copy == data);
    GMemoryInStream lending{GBuffer(data)};
    EXPECT_EQ(GInStreamCopyToOutStream(lending, target), static_cast<std::int64_t>(length));

    // The comparisons are given streams standing at their start. Their reads of 30000 and 777
    // bytes never line up, which must not matter.
    stream.Rewind();
    GShortReads same(data, 777);
    EXPECT_TRUE(GInStreamsEqual(stream, same));
    stream.Rewind();
    GShortReads longer(data + "x", 777);
    EXPECT_FALSE(GInStreamsEqual(stream, longer));
    // Empty data have no last byte to change.
    if (data.empty()) continue;
    std::string changed = data;
    // Only the last byte differs, so the comparison has to go all the way through.
    changed.back() ^= 1;
    stream.Rewind();
    GShortReads other(changed, 777);
    EXPECT_FALSE(GInStreamsEqual(other, stream));
  }
}

TEST(GStreamUtilities, MoreThanABufferHoldsIsAnError) {
  GBuffer vast;
  // The buffer only claims this length. Since ReadAll appends, the old length counts, and the
  // error must come before any of it is copied.
  vast.Reference("", 0x7FFFFF00, 0x7FFFFF00);  // nobody reads it
  GMemoryInStream stream("abc", 3);
  EXPECT_EQ(CodeOf([&] { GInStreamReadAll(stream, vast); }), GMemoryException::kCode);
}

}  // namespace
