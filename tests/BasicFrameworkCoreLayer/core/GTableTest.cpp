/*
 * Checks GTable and above all GTableIterator, which stays valid while the table changes. Walk runs
 * an iterator over a copy, applies a change at each element and returns the elements met as
 * digits, so skipped or repeated ones stand out. The table and its iterators know of each other,
 * which lets a walk end quietly when the table is destroyed.
 */
#include "BasicFrameworkCoreLayer/core/GTable.h"

#include <memory>
#include <string>

#include <gtest/gtest.h>

namespace {

using Numbers = GTable<int>;

// What a walk meets while `change(table, element)` runs at each element.
template <class Change>
std::string Walk(Numbers table, bool reverse, Change change) {
  std::string met;
  int steps = 0;
  // The limit stops a walk that would never end, for example one that keeps meeting its own
  // insertions.
  for (GTableIterator<int> i(table, reverse); i.Next() && ++steps < 20;) {
    met += std::to_string(i.Get());
    change(table, i.Get());
  }
  return met;
}

TEST(GTable, WalksMeetEveryElementOnceWhileItChanges) {
  const Numbers four{1, 2, 3, 4};
  for (const bool reverse : {false, true}) {
    const std::string all = reverse ? "4321" : "1234";
    EXPECT_EQ(Walk(four, reverse, [](Numbers&, int) {}), all);
    // Removing the current element moves the next one into its place, which a plain index would
    // skip.
    EXPECT_EQ(Walk(four, reverse, [](Numbers& t, int n) { t.RemoveAt(t.Find(n)); }), all);
    EXPECT_EQ(Walk(four, reverse,
                   [](Numbers& t, int n) {
                     if (n == 2) t.RemoveAt(t.Find(n)), t.InsertAt(1, 9);  // in the place of the one just met
                   }),
              all);
    EXPECT_EQ(Walk(four, reverse,
                   [](Numbers& t, int n) {
                     // At 2 both ends go: forwards 4 is no longer met, backwards 1 is not.
                     if (n == 2) t.RemoveAt(0), t.RemoveLast();
                   }),
              reverse ? "432" : "123");
    EXPECT_EQ(Walk(four, reverse, [](Numbers& t, int) { t.Clear(); }), all.substr(0, 1));
    EXPECT_EQ(Walk(four, reverse, [](Numbers& t, int) { t.RemoveAll(); }), all.substr(0, 1));
  }
  // The 9 pushes the current element one place on, and it must not be met again.
  EXPECT_EQ(Walk(four, false, [](Numbers& t, int n) { t.InsertAt(t.Find(n), 9); }), "1234");
  EXPECT_EQ(Walk(four, false,
                 [](Numbers& t, int n) {
                   // Elements appended during the last step are still ahead, so the walk goes on
                   // with them.
                   if (n == 4) t.AppendArray(Numbers{5, 6}.begin(), 2);
                 }),
            "123456");
}

TEST(GTable, WalksOutliveTheirTable) {
  auto table = std::make_unique<Numbers>(Numbers{1, 2});
  GTableIterator<int> outer(*table);
  {
    GTableIterator<int> inner(*table);
    // The inner iterator ends first and has to leave the outer one registered with the table.
    EXPECT_TRUE(inner.Next());
  }
  EXPECT_TRUE(outer.Next());
  table.reset();
  EXPECT_FALSE(outer.Next());
}

TEST(GTable, HoldsWhatWasPutIn) {
  GTable<std::string> table;
  table.Append("b");
  table.InsertAt(0, "a");
  EXPECT_FALSE(table.AddUnique("b"));
  EXPECT_TRUE(table.AddUnique("c"));
  table.AppendArray(table.begin(), 2);  // its own elements, which move as it grows
  EXPECT_EQ(table, (GTable<std::string>{"a", "b", "c", "a", "b"}));
  EXPECT_TRUE(table.RemoveValue("a"));
  EXPECT_EQ(table.Find("a"), 2);
  // Four strings are left, so two empty ones are added.
  table.SetCount(6);
  EXPECT_EQ(table.GetLast(), "");
  table.SetCount(-1);
  // Removing from an empty table does nothing.
  table.RemoveLast();
  EXPECT_TRUE(table.IsEmpty());

  GTable<bool> flags{true, false};
  // A real reference needs one bool for each element, which the packed bits of std::vector<bool>
  // could not give.
  bool& second = flags[1];
  second = true;
  EXPECT_EQ(flags.Find(false), -1);
}

}  // namespace
