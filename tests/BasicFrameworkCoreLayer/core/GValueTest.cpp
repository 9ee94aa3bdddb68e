/*
 * Checks that a GValue hands out its content when asked for the type it holds and gives null for
 * another, and that copies share one held object, which outlives the value it was first put in.
 */
#include "BasicFrameworkCoreLayer/core/GValue.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

TEST(GValue, KeepsTheValueAndItsType) {
  GValue number(std::int32_t{7}), text(GString("abc"));
  EXPECT_EQ(number.GetType(), 12u);
  EXPECT_EQ(*number.Get<std::int32_t>(), 7);
  EXPECT_EQ(number.Get<double>(), nullptr);
  EXPECT_EQ(text.GetType(), 7u);

  GValue copy = text;
  // Taken before text is overwritten: copy has to keep this very object alive, or the pointer
  // would dangle below.
  const GString* held = text.Get<GString>();
  text = number;
  EXPECT_EQ(copy.Get<GString>(), held);  // shared, and still there
  EXPECT_EQ(*held, GString("abc"));
  GValue& same = copy;
  copy = same;
  EXPECT_EQ(*copy.Get<GString>(), GString("abc"));

  GDict<GBuffer, GBuffer> dict;
  dict.Put(GBuffer("key"), GBuffer("value"));
  const GValue table(std::move(dict));
  EXPECT_EQ(table.GetType(), 1002u);
  EXPECT_EQ((*table.Get<GDict<GBuffer, GBuffer>>()).GetCount(), 1);
}

}  // namespace
