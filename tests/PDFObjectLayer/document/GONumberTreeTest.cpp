/*
 * Builds, changes and reads number trees and compares them with a std::map that gets the same
 * changes, with the nodes stored in the document and with a second tree read afresh from the same
 * root. CheckNode walks the stored nodes, while ToText shows what a GONumberTree believes it
 * holds, so a difference between memory and document comes to light. Malformed trees have to be
 * read without a change to the document, and the first insertion then rewrites them in proper
 * form. The last test looks up names in a name tree that is out of order and is edited behind the
 * back of the lookup.
 */
#include "PDFObjectLayer/document/GONumberTree.h"

#include <map>
#include <random>
#include <sstream>

#include "PDFObjectLayer/document/GONameTree.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GONumberTreeTest : public ObjectModelTest {
 protected:
  // Object 9 is the root of the tree.
  std::unique_ptr<GODocument> OpenTree(const std::string& objects) {
    // The caller's objects have to define object 9, which GetRoot later reaches through the Tree
    // entry of the catalogue.
    return Open("1 0 obj << /Type /Catalog /Pages 2 0 R /Tree 9 0 R >> endobj 2 0 obj << /Type /Pages /Count 0 " +
                std::string("/Kids [] >> endobj ") + objects);
  }
  static GADict GetRoot(GODocument& document) { return document.GetGADocRef().GetRoot().GetDict("Tree"_name); }

  // "key:value key:value".
  static std::string ToText(const GONumberTree& tree) {
    std::ostringstream text;
    for (const auto& [key, value] : tree.GetEntries()) {
      // A value that is no number prints as -1, and a space follows each entry, so expected texts
      // end with a space too.
      text << key << ':' << (value.Is(kGANumber) ? GANumber::FromObject(value).GetInteger() : -1) << ' ';
    }
    return text.str();
  }
  // Sizes, order and limits of the nodes; answers the keys below.
  static std::vector<int> CheckNode(const GADict& node, bool isRoot = true) {
    // Keys are gathered from left to right and not sorted here; the caller finds a wrong order by
    // comparing them with sorted keys.
    std::vector<int> keys;
    if (node.Contains("Kids"_name)) {
      EXPECT_FALSE(node.Contains("Nums"_name));
      const GAArray kids = node.GetArray("Kids"_name);
      EXPECT_LE(kids.GetCount(), 101);
      for (int i = 0; i < kids.GetCount(); ++i) {
        const std::vector<int> below = CheckNode(kids.GetDictAt(i), false);
        keys.insert(keys.end(), below.begin(), below.end());
      }
    } else {
      const GAArray nums = node.GetArray("Nums"_name);
      // Keys and values alternate in Nums, so 202 items are 101 pairs, the same bound as for kids.
      EXPECT_LE(nums.GetCount(), 202);
      for (int i = 0; i < nums.GetCount(); i += 2) keys.push_back(nums.GetNumberAt(i).GetInteger());
    }
    // The root must have no Limits, and each node below it must have them.
    EXPECT_EQ(node.Contains("Limits"_name), !isRoot);
    if (!isRoot && !keys.empty()) {
      EXPECT_EQ(node.GetArray("Limits"_name).GetNumberAt(0).GetInteger(), keys.front());
      EXPECT_EQ(node.GetArray("Limits"_name).GetNumberAt(1).GetInteger(), keys.back());
    }
    return keys;
  }
};

TEST_F(GONumberTreeTest, StaysInOrderThroughChanges) {
  const auto document = OpenTree("9 0 obj << >> endobj");
  const GADoc& doc = document->GetGADocRef();
  const GADict root = GetRoot(*document);
  const auto tree = GMakeShared<GONumberTree>(root);
  std::map<int, int> expected;
  // The fixed seed gives the same sequence in each run, so a failure can be repeated.
  std::mt19937 random(5);
  const auto check = [&] {
    std::vector<int> keys;
    std::ostringstream text;
    for (const auto& [key, value] : expected) {
      keys.push_back(key);
      text << key << ':' << value << ' ';
    }
    EXPECT_EQ(CheckNode(root), keys);
    EXPECT_EQ(ToText(*tree), text.str());
    // A tree made anew from the root sees just what was written to the nodes, not what the first
    // tree keeps in memory.
    EXPECT_EQ(ToText(*GMakeShared<GONumberTree>(root)), text.str());
  };
  for (int i = 0; i < 101; ++i) {
    tree->Insert(i, GANumber(doc, i));
    expected[i] = i;
  }
  ASSERT_EQ(root.GetArray("Kids"_name).GetCount(), 2);
  // The 101 keys no longer share one leaf: the first kid holds 51 pairs, or 102 items, which
  // leaves 50 pairs for the second.
  EXPECT_EQ(root.GetArray("Kids"_name).GetDictAt(0).GetArray("Nums"_name).GetCount(), 2 * 51);
  for (int i = 0; i < 12000; ++i) {
    // Keys run from -5000 to 14999. The cast comes before the subtraction, since an unsigned
    // remainder below 5000 would wrap around instead of turning negative.
    const int key = static_cast<int>(random() % 20000) - 5000;
    if (random() % 4) {
      tree->Insert(key, GANumber(doc, i));
      // A key that comes up again replaces its value, in the map as in the tree.
      expected[key] = i;
    } else {
      // The map's erase answers 0 or 1, so Remove must tell whether the key was there.
      EXPECT_EQ(tree->Remove(key), expected.erase(key) > 0);
    }
    if (i == 200) check();
  }
  check();
  while (!expected.empty()) {
    // Taking the smallest key each time empties the leaves from the front, until no kid may remain
    // in the root.
    const int key = expected.begin()->first;
    EXPECT_TRUE(tree->Remove(key));
    expected.erase(key);
  }
  EXPECT_FALSE(tree->Remove(1));
  EXPECT_FALSE(root.Contains("Kids"_name));
  tree->Insert(7, GANumber(doc, 7));  // no kid is left to take it
  EXPECT_EQ(CheckNode(root), std::vector<int>{7});
}

TEST_F(GONumberTreeTest, KeysMoveThroughAllNodes) {
  GODocument document;
  const GADoc& doc = document.GetGADocRef();
  const GADict root(doc, kGAIndirect);
  GONumberTree tree(root);
  for (int i = 0; i < 300; ++i) tree.Insert(2 * i, GANumber(doc, i));
  // The keys are 0, 2, up to 598. Those from 101 on grow by 7, so 100 stays and 102 becomes 109.
  tree.ShiftKeys(101, 7);
  // The bound applies to keys already moved: number 200 went from 400 to 407 and now drops to 406,
  // while 405 before it stays.
  tree.ShiftKeys(407, -1);
  const GONumberTree read(root);
  ASSERT_EQ(read.GetEntries().size(), 300u);
  for (int i = 0; i < 300; ++i) {
    EXPECT_EQ(read.GetEntries()[i].key, 2 * i + (i > 50 ? 7 : 0) - (i >= 200 ? 1 : 0));
    EXPECT_EQ(tree.GetEntries()[i].key, read.GetEntries()[i].key);
  }
  const GAArray kids = root.GetArray("Kids"_name);
  // Limits must move along with the keys: the last one is 598 + 7 - 1 = 604.
  EXPECT_EQ(kids.GetDictAt(kids.GetCount() - 1).GetArray("Limits"_name).GetNumberAt(1).GetInteger(), 604);
}

TEST_F(GONumberTreeTest, TakesAnyTreeAsItIs) {
  // The third case shows the rules within a leaf: pairs are sorted, the key (x) is skipped, the
  // first value 10 of key 1 wins over 11, and the last 4 has no value and is dropped. In the next
  // one the root names itself and object 8 twice, yet each pair is read once, and the wrong Limits
  // [70 80] don't hide key 1.
  const struct {
    const char* objects;
    const char* read;
  } cases[] = {
      {"9 0 obj << /Kids [] >> endobj", ""},
      {"9 0 obj << /Nums 5 >> endobj", ""},
      {"9 0 obj << /Nums [3 30 1 10 (x) 0 2 20 1 11 4] >> endobj", "1:10 2:20 3:30 "},
      {"9 0 obj << /Kids [null 9 0 R 5 8 0 R 8 0 R 7 0 R] >> endobj 8 0 obj << /Limits [70 80] /Nums [1 10] >> endobj "
       "7 0 obj << /Nums [2 20] /Kids 4 >> endobj",
       "1:10 2:20 "},
      {"9 0 obj << /Kids [8 0 R] >> endobj 8 0 obj << /Kids [7 0 R 9 0 R] >> endobj 7 0 obj << /Kids [8 0 R] >> endobj",
       ""},
      // Two leaves share their content, two nodes their kids.
      {"9 0 obj << /Kids [8 0 R 7 0 R 6 0 R 5 0 R] >> endobj 8 0 obj << /Nums 4 0 R >> endobj "
       "7 0 obj << /Nums 4 0 R >> endobj 6 0 obj << /Kids 3 0 R >> endobj 5 0 obj << /Kids 3 0 R >> endobj "
       "4 0 obj [1 10 2 20] endobj 3 0 obj [8 0 R << /Limits [3 3] /Nums [3 30] >>] endobj",
       "1:10 2:20 3:30 "},
  };
  for (const auto& [objects, read] : cases) {
    const auto document = OpenTree(objects);
    const GADict root = GetRoot(*document);
    const auto tree = GMakeShared<GONumberTree>(root);
    EXPECT_EQ(ToText(*tree), read) << objects;
    // Reading alone must not repair the tree, or opening a document would already count as a
    // change.
    EXPECT_FALSE(document->GetGADocRef().IsModified());
    // The first change puts it in order.
    tree->Insert(9, GANumber(document->GetGADocRef(), 90));
    // The new key 9 is greater than any key in the cases, so it comes last.
    EXPECT_EQ(ToText(*tree), std::string(read) + "9:90 ") << objects;
    // The nodes must hold no more keys than the tree knows, so leaves that were linked twice can't
    // be left in twice.
    EXPECT_EQ(static_cast<int>(CheckNode(root).size()), tree->GetKeys().GetCount()) << objects;
    EXPECT_EQ(ToText(*GMakeShared<GONumberTree>(root)), std::string(read) + "9:90 ") << objects;
  }
}

TEST_F(GONumberTreeTest, NamesAreFoundWhateverTheOrder) {
  const auto document = OpenTree(
      "9 0 obj << /Kids [null 8 0 R 9 0 R 7 0 R << /Names [(m) 5 (lost)] >> 8 0 R] >> endobj "
      "8 0 obj << /Limits [(x) (y)] /Names [(b) 2 (a) 1 7 7 (b) 3] >> endobj "
      "7 0 obj << /Kids [7 0 R << /Limits 5 /Names [(z\\000z) 4 () 6] >>] >> endobj");
  const GADoc& doc = document->GetGADocRef();
  const GADict root = GetRoot(*document);
  const auto lookup = [&](std::string_view name) {
    // A lookup that finds no number answers -1, a value that no name in the tree has.
    const GAObject value = document->LookupNameTree(GAString(doc, GBuffer(name)), root);
    return value.Is(kGANumber) ? GANumber::FromObject(value).GetInteger() : -1;
  };
  EXPECT_EQ(lookup("a"), 1);
  // Two pairs have the name b, and the first one wins.
  EXPECT_EQ(lookup("b"), 2);
  // The length is given because a view made from the literal alone would end at the zero byte. The
  // name z on its own must then not match.
  EXPECT_EQ(lookup(std::string_view("z\0z", 3)), 4);
  EXPECT_EQ(lookup("z"), -1);
  EXPECT_EQ(lookup("m"), 5);
  EXPECT_EQ(lookup(""), 6);
  // The name stands last in its array without a value, so it counts as not found.
  EXPECT_EQ(lookup("lost"), -1);
  // Somebody takes the first pair out.
  const GAArray names = GADict::FromObject(doc.GetObject(8)).GetArray("Names"_name);
  names.RemoveAt(0);
  // The second call removes the value 2, which moved to the front when its name (b) went. The
  // array now starts with (a) 1, and b must be found at its later pair with 3, so no remembered
  // position may be used unchecked.
  names.RemoveAt(0);
  EXPECT_EQ(lookup("a"), 1);
  EXPECT_EQ(lookup("b"), 3);
}

}  // namespace
