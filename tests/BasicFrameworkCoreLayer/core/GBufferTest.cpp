/*
 * Checks the byte buffer, which either owns its memory or points to foreign bytes until it has to
 * change or terminate them. The tests follow that switch, operations whose source is the buffer
 * itself, the two zero bytes kept behind the content, length limits, reuse of freed memory,
 * comparing and searching.
 */
#include "BasicFrameworkCoreLayer/core/GBuffer.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

// Reads two bytes past the length, so the buffer must hold data with room for them.
bool IsTerminated(const GBuffer& buffer) {
  return buffer.GetData()[buffer.GetLength()] == 0 && buffer.GetData()[buffer.GetLength() + 1] == 0;
}

TEST(GBuffer, OwnsOrPoints) {
  const char* literal = "abcdef";
  const GBuffer foreign = GBuffer::FromLiteral(literal);
  GBuffer copy = foreign;
  EXPECT_EQ(copy.View().data(), literal);
  EXPECT_EQ(copy.CStr(), literal);  // terminated where it stands
  // A change moves the content to memory of its own first, so the literal stays as it was.
  copy.Splice(0, 0, "xyz", 3);
  EXPECT_EQ(copy, "xyzabcdef");
  EXPECT_TRUE(copy.IsOwned());
  EXPECT_STREQ(literal, "abcdef");

  GBuffer part;
  part.Reference(literal + 1, 2, 2);
  // A "d" follows "bc" in the literal, so the text cannot be terminated in place.
  EXPECT_STREQ(part.CStr(), "bc");  // only a copy can end there
  EXPECT_TRUE(part.IsOwned());
  part.Reference(literal, 0, 0);
  EXPECT_TRUE(part.IsEmpty());
  EXPECT_TRUE(part.IsOwned());

  const GBuffer owned("abc");
  const GBuffer other = owned;
  EXPECT_NE(other.GetData(), owned.GetData());
  EXPECT_EQ(other, owned);
  EXPECT_STREQ(GBuffer().CStr(), "");
  EXPECT_EQ(GBuffer(nullptr), "");
}

TEST(GBuffer, TakesItsOwnBytes) {
  GBuffer text("abcd");
  for (int i = 0; i < 5; ++i) text.AppendBuffer(text);
  EXPECT_EQ(text.GetLength(), 128);
  EXPECT_EQ(text.SubBuffer(124), "abcd");
  text.AssignData(text.GetData() + 1, 3);
  EXPECT_EQ(text, "bcd");
  // Each round puts the whole text in place of its second byte: "bcd" becomes "bbcdd". Every round
  // adds one leading "b", so six rounds make seven.
  for (int i = 0; i < 6; ++i) text.ReplaceRange(1, 1, text);
  EXPECT_TRUE(text.View().starts_with("bbbbbbbcd"));
  text.Mid(6, 2, text);
  EXPECT_EQ(text, "bc");
  EXPECT_TRUE(IsTerminated(text));
}

TEST(GBuffer, EndsInTwoZeroBytes) {
  GBuffer text;
  for (int i = 0; i < 40; ++i) {
    text.AppendByte('x');
    ASSERT_TRUE(IsTerminated(text));
  }
  text.SetLength(3);
  EXPECT_TRUE(IsTerminated(text));
  text.AppendUInt16(0x4141);
  EXPECT_EQ(text, "xxxAA");
  EXPECT_TRUE(IsTerminated(text));
  text.Remove(1, 3);
  EXPECT_EQ(text, "xA");
  EXPECT_TRUE(IsTerminated(text));
  text.Reserve(100);
  EXPECT_GE(text.GetCapacity(), 100);
  EXPECT_TRUE(IsTerminated(text));
}

TEST(GBuffer, RefusesLengthsBeyondItsRange) {
  GBuffer text("abc");
  // With the two zero bytes this length would reach 2^31.
  EXPECT_THROW(text.SetLength(0x7FFFFFFE), GMemoryException);
  EXPECT_THROW(text.Reserve(std::int64_t{1} << 40), GMemoryException);
  // Must fail before copying, as only a few bytes stand behind the pointer; the text is unchanged
  // afterwards.
  EXPECT_THROW(text.Append(text.GetData(), 0x7FFFFFFF), GMemoryException);
  EXPECT_EQ(text, "abc");
}

TEST(GBuffer, MemoryOfLargeBuffersServesTheNextOnes) {
  // Counts what the C library's main heap has taken from the system. The loops make 9000 large
  // buffers, 360 MB in all, so the limit holds only if freed blocks are used again.
  const auto before = mallinfo2().arena;
  for (int length = 16; length < 160; length += 8) {  // what stays behind decides where the next one can begin
    std::vector<GBuffer> kept(500);
    for (GBuffer& small : kept) {
      GBuffer large;
      large.SetLength(40000);
      small.SetLength(length);
    }
  }
  EXPECT_LT(mallinfo2().arena, before + 4000000);
}

TEST(GBuffer, ComparesAndHashes) {
  EXPECT_LT(GBuffer("ab"), GBuffer("abc"));
  EXPECT_GT(GBuffer("abc"), GBuffer("abb"));
  // Bytes compare as unsigned, or 0xE9 would be negative and come first.
  EXPECT_LT(GBuffer("a"), GBuffer("\xE9"));
  EXPECT_EQ(GBuffer().Hash(), 0u);
  EXPECT_EQ(GBuffer("abc").Hash(), 0x5743u);
}

TEST(GBuffer, Finds) {
  const GBuffer text("abcabc");
  EXPECT_EQ(text.Find(GBuffer("bc"), 2), 4);
  EXPECT_EQ(text.Find(GBuffer("cab"), 3), -1);
  EXPECT_EQ(text.Find(GBuffer()), 0);
  EXPECT_EQ(GBuffer().Find(GBuffer("a")), -1);
  // The flag searches in units of two bytes and counts the result in them too; the match at byte 1
  // is passed over.
  EXPECT_EQ(text.Find(GBuffer("bc"), 0, true), 2);  // "ab" "ca" "bc"
  EXPECT_EQ(text.FindByte('c', 3), 5);
  EXPECT_EQ(text.FindByte('a', 6), -1);
  EXPECT_EQ(text.FindLastByte('a', 2), 0);
  EXPECT_EQ(text.FindFirstOf("cb", 2, 3), 4);
  EXPECT_EQ(text.FindFirstNotOf("ab", 2), 2);
  EXPECT_EQ(text.FindFirstNotOf("", 0, 4), 4);

  // Replacing goes from left to right and does not search inserted text again, so "a" to "aa"
  // comes to an end.
  const struct {
    const char *text, *from, *to, *result;
    int start;
  } cases[] = {{"aba", "a", "aa", "aabaa", 0}, {"aba", "a", "", "ab", 1}, {"aaa", "aa", "b", "ba", 0}};
  for (const auto& c : cases) {
    GBuffer changed(c.text);
    EXPECT_TRUE(changed.ReplaceAll(c.start, GBuffer(c.from), GBuffer(c.to)));
    EXPECT_EQ(changed, c.result);
    EXPECT_FALSE(changed.ReplaceAll(0, GBuffer("x"), GBuffer()));
  }
}

}  // namespace
