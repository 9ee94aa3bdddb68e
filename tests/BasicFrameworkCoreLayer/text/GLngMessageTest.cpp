#include "BasicFrameworkCoreLayer/text/GLngMessage.h"

#include <gtest/gtest.h>

#include <string>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

GLngMessage Literal(const char* text) { return GLngMessage(GString::FromUTF8(text)); }
std::string TextOf(const GLngMessage& message) { return message.ToString().ToUTF8(); }

TEST(GLngMessage, FillsPlaceholders) {
  const GString a("a"), b("b");
  const struct {
    GLngMessage message;
    const char* text;
  } kCases[] = {
      {Literal("abc %1"), "abc %1"},
      {Literal("abc %1").AddArgString(GString("x")), "abc x"},
      {Literal("%2 %1").AddArgString(a).AddArgString(b), "b a"},
      {Literal("%1%1").AddArgString(a), "aa"},
      {Literal("%3").AddArgString(a).AddArgString(b), "%3"},
      {Literal("%s and %s").AddArgString(a).AddArgString(b), "a and b"},
      {Literal("%1 %s").AddArgString(a), "a a"},
      {Literal("%1").AddArgString(GString("%1")), "%1"},
      {Literal("%1").AddArgInteger(-1), "-1"},
      {Literal("%1").AddArgPath(GPathName("/tmp/é/../b.pdf")), "/tmp/b.pdf"},
      {Literal("%1!").AddArgMessageNumber(2459), "Action has been canceled!"},
      {Literal("%1!").AddArgMessageNumber(40080), "!"},
      {Literal("%1").AddArgMessage(GLngMessage(40101).AddArgString(a)), "Could not determine process number for a"},
      {Literal("%1 long").AddArgDouble(100), "1.38889 in long"},
      {GLngMessage(40080), ""},
  };
  for (const auto& c : kCases) EXPECT_EQ(c.text, TextOf(c.message));
}

TEST(GLngMessage, JoinsWithoutSeparator) {
  GLngMessage message;
  message.Append(GLngMessage(2450));
  EXPECT_EQ(2450, message.GetNumber());
  message.Append(GLngMessage());
  EXPECT_EQ(2450, message.GetNumber());
  message.Append(Literal(": "));
  message.Append(message);
  EXPECT_EQ("General Exception: General Exception: ", TextOf(message));
}

TEST(GLngMessage, SpeaksTheCurrentLanguageElseEnglish) {
  const GString french("frFR");
  GetOrCreateMessageTable(french).Set(2450, GString("Exception %1"), nullptr);
  GetOrCreateMessageTable(GString("Neutral")).Set(2452, GString("Norvane"), nullptr);
  ASSERT_TRUE(SetCurrentLanguage(french));
  EXPECT_EQ("Exception %1", TextOf(GLngMessage(2450)));
  EXPECT_EQ("Exception ", TextOf(GLngMessage(2450).AddArgMessageNumber(2459)));
  EXPECT_EQ("Out of memory", TextOf(GLngMessage(2451)));
  // A nested message that lacks the language turns the whole message into English.
  EXPECT_EQ("General Exception", TextOf(GLngMessage(2450).AddArgMessage(GLngMessage(2459))));
  TerminateMessageTables();
}

std::string Serialized(const GLngMessage& message) {
  GString text;
  message.Serialize(text);
  return text.ToUTF8();
}

TEST(GLngMessage, HasATextForm) {
  const GLngMessage nested = GLngMessage(2450).AddArgString(GString("s 1"));
  const struct {
    GLngMessage message;
    const char* text;
  } kCases[] = {
      {GLngMessage(), "S 0  0"},
      {GLngMessage(2450).AddArgInteger(7), "s 2450 1 i 7"},
      {GLngMessage(2450).AddArgInteger(-7).AddArgMessageNumber(2451), "s 2450 2 i -7 s 2451"},
      {Literal("ä 😀").AddArgString(GString("a b")).AddArgString(GString()), "S 4 ä 😀 2 S 3 a b S 0 "},
      {Literal("%1").AddArgMessage(nested).AddArgDouble(1.5), "S 2 %1 2 l 16 s 2450 1 S 3 s 1 m 1.5"},
      {Literal("%1").AddArgPath(GPathName("/a b")), "S 2 %1 1 p 4 /a b"},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(c.text, Serialized(c.message));
    GLngMessage back(1);
    EXPECT_TRUE(GLngMessage::Deserialize(GString::FromUTF8(c.text), back));
    EXPECT_EQ(c.text, Serialized(back));
  }
}

TEST(GLngMessage, ReadsDamagedTextForms) {
  const struct {
    const char* text;
    const char* readAs;
  } kCases[] = {
      {"", "S 0  0"},
      {"i 7 1", "S 0  0"},
      {"s", "S 0  0"},
      {"S -5 abc 0", "S 0  0"},
      {"S 2147483647 abc", "S 3 abc 0"},
      {"s 2450 2147483647 i 7", "s 2450 1 i 7"},
      {"s 2450 2147483647", "s 2450 0"},
      {"s 2450 1 p 6 /a/../", "s 2450 1 p 1 /"},
      {"s 2450 2 ? 5 i 7", "s 2450 0"},
  };
  for (const auto& c : kCases) {
    GLngMessage message(1);
    GLngMessage::Deserialize(GString(c.text), message);
    EXPECT_EQ(c.readAs, Serialized(message)) << c.text;
  }

  std::string deep = "s 1 0";
  for (int i = 0; i < 1000; ++i) deep = "s 1 1 l " + std::to_string(deep.size()) + " " + deep;
  GLngMessage message;
  EXPECT_TRUE(GLngMessage::Deserialize(GString(deep.c_str()), message));
  EXPECT_GT(2000u, Serialized(message).size());
}

}  // namespace
