/*
 * Checks the hash table: the order in which a walk meets its keys, the sizes it grows through, and
 * its contents after long runs of puts and removals. The expected orders are literal strings, so a
 * change to the hash, the sizes or the collision handling shows up here.
 */
#include "BasicFrameworkCoreLayer/core/GDict.h"

#include <map>
#include <random>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"

namespace {

template <class K>
std::string OrderOf(std::initializer_list<const char*> keys) {
  // Keys go in as listed and come out in slot order, each with a space before it.
  GDict<K, int> dict;
  for (const char* key : keys) dict.Put(K(key), 0);
  std::string order;
  for (const auto& slot : dict) order += ' ' + std::string(std::string_view(K(slot.key).View()));
  return order;
}

// Files are written in this order: it must never change.
TEST(GDict, SlotOrderIsFixed) {
  EXPECT_EQ(OrderOf<GInternedName>({"Type", "Kids", "Count"}), " Count Type Kids");
  EXPECT_EQ(OrderOf<GInternedName>({"Type", "Parent", "Resources", "MediaBox", "Contents"}),
            " MediaBox Resources Parent Contents Type");
  EXPECT_EQ(OrderOf<GInternedName>({"Size", "Root", "Info", "ID"}), " Info Size ID Root");
  EXPECT_EQ(OrderOf<GBuffer>({"ObjectsAnchor", "ReferenceBoxAnchor", "ReferenceBox", "XOffset", "YOffset"}),
            " XOffset YOffset ReferenceBoxAnchor ReferenceBox ObjectsAnchor");
}

TEST(GDict, GrowsThroughFixedSizes) {
  const struct {
    // 7 is the smallest size. A request one above 5613217 gets twice that number.
    std::int32_t wanted, size;
  } cases[] = {{-1, 7}, {0, 7}, {7, 7}, {8, 13}, {5613217, 5613217}, {5613218, 11226434}};
  for (const auto& c : cases) EXPECT_EQ(GHashTableNextSize(c.wanted), c.size);

  GDict<std::int32_t, int> dict;
  // The pairs stand on both sides of a growth: 7 slots hold 4 entries, and the fifth moves the
  // table to 23.
  for (const auto& [count, size] : {std::pair{4, 7}, {5, 23}, {16, 23}, {17, 67}, {49, 67}, {50, 173}}) {
    while (dict.GetCount() < count) dict.Put(dict.GetCount() * 7, dict.GetCount());
    EXPECT_EQ(dict.GetSize(), size) << count;
  }
  for (int i = 0; i < 50; ++i) EXPECT_EQ(*dict.Find(i * 7), i);
  dict.RemoveAll();
  // Clearing drops the entries but keeps the slots.
  EXPECT_EQ(dict.GetSize(), 173);
  EXPECT_FALSE(dict.Contains(7));
}

TEST(GDict, AgreesWithAMapThroughManyChanges) {
  GDict<std::int32_t, std::string> dict;
  std::map<std::int32_t, std::string> map;
  // A fixed seed gives the same sequence of changes in each run.
  std::minstd_rand random(7);
  for (int i = 0; i < 20000; ++i) {
    // Only 40 different keys occur, so puts often overwrite and removals often find something.
    const std::int32_t key = static_cast<std::int32_t>(random() % 40) * 67;  // most share a home
    if (random() % 2) {
      dict.Put(key, std::to_string(i));
      map[key] = std::to_string(i);
    } else {
      EXPECT_EQ(dict.Remove(key), map.erase(key) == 1);
    }
    ASSERT_EQ(dict.GetCount(), static_cast<std::int32_t>(map.size()));
    // Looks up a second key, since removing one must not hide others that collided with it.
    const std::int32_t probe = static_cast<std::int32_t>(random() % 40) * 67;
    ASSERT_EQ(dict.Contains(probe), map.contains(probe));
  }
  for (const auto& [key, value] : map) EXPECT_EQ(*dict.Find(key), value);
  for (const auto& slot : dict) dict.Remove(slot.key);  // allowed during a walk
  // Fails if a removal made the walk skip an entry.
  EXPECT_TRUE(dict.IsEmpty());
}

}  // namespace
