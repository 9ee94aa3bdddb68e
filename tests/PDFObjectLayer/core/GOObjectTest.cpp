/*
 * Checks the selection stack of selectable objects and the way exceptions reach their handlers and
 * get their texts. GetStack reads a stack from the top into a string of 0 and 1, working on a
 * copy, so the tests can look at a stack repeatedly without emptying it.
 */
#include "PDFObjectLayer/core/GOObject.h"

#include <gtest/gtest.h>

#include "PDFObjectLayer/core/GOException.h"

namespace {

struct TestSelectable : GOSelectable {};

std::string GetStack(TestSelectable stack, int count) {
  std::string entries;
  for (; count > 0; --count, stack.PopSelection()) entries += stack.IsSelected() ? '1' : '0';
  return entries;
}

TEST(GOSelectableTest, StackOfVerdicts) {
  TestSelectable stack;
  EXPECT_EQ(GetStack(stack, 33), std::string(33, '0'));
  const struct {
    void (GOSelectable::*combine)();
    const char* results;  // of 00, 01, 10, 11
  } cases[] = {{&GOSelectable::PopAnd, "0001"}, {&GOSelectable::PopOr, "0111"}, {&GOSelectable::PopXor, "0110"}};
  for (const auto& test : cases) {
    for (int bits = 0; bits < 4; ++bits) {
      TestSelectable s;
      // This entry lies beneath the two operands and has to come out untouched, so 1 and 0 under
      // PopAnd leave 010: the result, this entry, then the empty stack.
      s.PushSelection(true);
      s.PushSelection(bits & 2);
      s.PushSelection(bits & 1);
      (s.*test.combine)();
      EXPECT_EQ(GetStack(s, 3), std::string(1, test.results[bits]) + "10");
    }
  }
  for (const bool entry : {false, true, true}) stack.PushSelection(entry);  // top first: 1 1 0
  stack.RotateSelection(3, 0);
  EXPECT_EQ(GetStack(stack, 4), "1100");
  // Takes the top entry below the other two: 1 1 0 becomes 1 0 1.
  stack.RotateSelection(3, 1);
  EXPECT_EQ(GetStack(stack, 4), "1010");
  stack.InvertSelection();
  stack.DupSelection();
  EXPECT_EQ(GetStack(stack, 4), "0001");
  for (int i = 0; i < 33; ++i) stack.PushSelection(true);
  EXPECT_EQ(GetStack(stack, 40), std::string(40, '1'));  // the deepest entry repeats itself
}

TEST(GOExceptionTest, HandlersGetTheMostSpecificClass) {
  struct Handler final : GOExceptionHandler {
    void HandleGOException(const GOException&) override { text += "general "; }
    void HandleGOSimpleException(const GOSimpleException&) override { text += "simple "; }
    std::string text;
  } handler;
  const auto handle = [&](const auto& exception) {
    try {
      // Throws the static type that the template deduced, so nothing is sliced off.
      throw exception;
    } catch (...) {
      handler.HandleCurrentException();
    }
  };
  handle(GOSimpleException(1));
  handle(GOException(1));
  EXPECT_EQ(handler.text, "simple general ");
  EXPECT_THROW(handle(GAExWrongObjectType()), GAExWrongObjectType);
}

TEST(GOExceptionTest, FailuresNameTheFontBeingWorkedOn) {
  std::string inner;
  const GOExceptionContextGOFontResource context([&] {
    // A failure made inside the look-up carries no font name, or asking for the name would call
    // itself endlessly.
    inner = GOSimpleException(2450).GetText().ToUTF8();  // a failure of the look-up itself
    return GString::FromUTF8("Times");
  });
  EXPECT_EQ(GOSimpleException(2450).GetText().ToUTF8(), "Times: General Exception");
  EXPECT_NE(inner.find("General Exception"), std::string::npos);
  EXPECT_EQ(inner.find("Times"), std::string::npos);
}

}  // namespace
