#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/document/GOLeftResources.h"
#include "PDFObjectLayer/page/GOSharedContents.h"

// The pages of one PDF document by position. All model documents over a GADoc share its tree. Lookups read no more of
// the file than they need and take any tree as it is: what is no dictionary is no page, and a node counts once. The
// first change puts the tree in order, so that counts and parents are right from then on.
class GOPageTree {
 public:
  // The tree of the document: made for the first who asks, gone with the last.
  static std::shared_ptr<GOPageTree> For(const GADoc& doc);
  explicit GOPageTree(const GADoc& doc) : doc_(doc) {}
  GOPageTree(const GOPageTree&) = delete;
  GOPageTree& operator=(const GOPageTree&) = delete;
  ~GOPageTree();

  // As the root node tells; -1 when it tells nothing. The pages are counted when its number is negative or too large.
  std::int32_t GetCount();
  // An empty handle when there is no such page.
  GADict GetPage(std::int32_t index);
  // -1 when the page is not in the tree.
  std::int32_t GetIndex(const GADict& page);
  // The same question for an indirect page, where no answer is kept for the next one.
  bool Contains(const GADict& page);

  // Indirect dictionaries of this document that are not in the tree. An index beyond the last appends.
  void Insert(std::int32_t index, const std::vector<GADict>& pages);
  void Remove(std::int32_t index);
  // Rises with each of the two.
  std::uint64_t GetEditCount() const { return edits_; }
  // The pages by the numbers that they had before the first edit since the last call; empty when all still have them.
  std::vector<GAObjRef> TakeFormerNumbers();
  // Gives every page its own values of what it inherits, and takes them from the nodes.
  void ExpandAttributes();
  // Makes every page an object of its own, which annotations and destinations can name.
  void NumberPages();
  // A page may have ceased to use the resources of a node.
  void NoteOwnResources() { mayLeaveResources_ = true; }
  // For contents that get resources of their own.
  GOLeftResources& GetLeftResources() { return leftResources_; }
  GOSharedContents& GetSharedContents() { return sharedContents_; }
  // Takes resources from nodes below which every page has its own since then, and clears up those that were left.
  void DropUnusedResources();
  // Forgets what was read: somebody else changed the document.
  void Reset();

  // The entry of the page or of the nearest node above it that has one of these types; null when there is none.
  static GAObject GetInheritedEntry(const GADict& page, const GInternedName& key, std::uint32_t typeMask);
  // What the page looks like by its nodes: the entries that a page can inherit and does.
  using EntryVisitor = std::function<void(const GInternedName& key, const GAObject& value)>;
  static void ForEachInheritedEntry(const GADict& page, const EntryVisitor& visit);

 private:
  enum State { kAsRead, kInOrder, kExpanded };
  struct Frame;
  struct Step {
    GADict node;
    std::int32_t kid;
  };

  // Pages are asked for their rotation and boxes again and again, and may lie deep in the tree.
  struct Inherited {
    GADict page;
    std::uint32_t typeMask = 0;
    std::uint64_t changeCount = 0;
    GAObject value;
  };
  static GAObject LookUpInherited(const GADict& page, const GInternedName& key, std::uint32_t typeMask);

  // Leaves beyond those known, one by one.
  bool ReadNextPage();
  void Enter(const GADict& node);
  GAObjRef MakeRef(const GADict& page);
  GADict Resolve(const GAObjRef& ref) const;
  void PutInOrder(State wanted);
  void BeginEdit(State wanted);
  void InsertOne(std::int32_t index, const GADict& page);
  void SplitNodes(std::vector<Step>& path);
  void DropResourcesOfNodes();

  GADoc doc_;
  State state_ = kAsRead;
  std::uint64_t edits_ = 0;
  bool mayLeaveResources_ = false;
  GOLeftResources leftResources_;
  GOSharedContents sharedContents_;
  std::vector<GAObjRef> pages_;      // in order, as far as they were read
  std::vector<GAObjRef> former_;     // as they were before the edits
  std::vector<GADict> directPages_;  // those without a number; their references say the index here
  std::unordered_map<GAObjRef, std::int32_t> positions_;

  std::array<Inherited, 4> inherited_;  // the last answer for each key

  struct Cursor {
    GAArray kids;
    std::int32_t next;
  };
  std::vector<Cursor> path_;            // where reading stopped
  std::unordered_set<GAObjRef> nodes_;  // and their lists of kids
  bool started_ = false;
};
