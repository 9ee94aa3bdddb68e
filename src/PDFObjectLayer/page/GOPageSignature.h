#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOObject;

// What an item of a page signature stands for, and its value where it has one. The numbers are stored in files.
enum class GOSignatureCode : std::uint8_t {
  kBeginClippingGroup = 0,  // number of members
  kEndClippingGroup = 1,
  kBeginTextClippingGroup = 2,  // number of members
  kEndTextClippingGroup = 3,
  kBeginOldMarkedGroup = 4,  // marked content in signatures of version 0
  kEndOldMarkedGroup = 5,
  kClipPath = 6,  // number of sub-paths, which stand before it
  kClipText = 7,  // number of glyphs
  kXObject = 8,
  kBeginForm = 9,
  kEndForm = 10,
  kBeginFormContent = 11,
  kEndFormContent = 12,
  kBeginPage = 13,  // index of the page
  kEndPage = 14,
  kBeginPageContent = 15,
  kEndPageContent = 16,
  kPath = 17,  // number of sub-paths, which stand before it
  kPSXObject = 18,
  kSubPath = 19,
  kClipSubPath = 20,
  kText = 21,  // number of glyphs
  kImage = 22,
  kInlineImage = 23,
  kEmptySequence = 24,
  // A marked-content sequence opens with kBeginSequence, kBeginSequenceBody and closes with the two ends.
  kBeginSequence = 25,
  kEndSequence = 26,
  kBeginSequenceBody = 27,
  kEndSequenceBody = 28,
  kMarkLevelUp = 29,
  kMarkLevelDown = 30,
  kShading = 31,
  kUnknownObject = 32,
  kNoClipping = 33,
  kEarlierClipping = 34,  // position of the item that recorded it
  kInlinePS = 35,
};

// A signature as the report database keeps it.
struct GOStoredPageSignature {
  GBuffer bytes;
  std::uint32_t version = 0;
};

// The structure of a page as a flat list of items: which objects it holds, how they nest and how they are clipped.
// Reports name objects by their positions in it, and find them again by comparing it with the signature of the page as
// it is later. GOPage::ComputeSignature fills it. It does not own the objects: they are good as long as the page's
// content is loaded and unchanged.
class GOPageSignature {
 public:
  static constexpr std::int32_t kNone = -1;  // no value, no position
  static constexpr std::uint32_t kVersion = 1;
  struct Item {
    GOSignatureCode code;
    std::int32_t value = kNone;
    bool operator==(const Item&) const = default;
  };
  // Pairs of a position in the first signature and one in the second, in rising order. A position of the first may
  // come several times.
  using Correspondence = std::vector<std::pair<std::int32_t, std::int32_t>>;

  GOPageSignature() = default;
  explicit GOPageSignature(const GOStoredPageSignature& stored) { ReadStored(stored); }

  std::int32_t GetCount() const { return static_cast<std::int32_t>(items_.size()); }
  const Item& GetItem(std::int32_t position) const { return items_[static_cast<std::size_t>(position)]; }
  std::uint32_t GetVersion() const { return version_; }
  // The first equal item at or after `start`, or kNone.
  std::int32_t FindItem(const Item& item, std::int32_t start) const;
  void SetPageIndex(std::int32_t index);
  void Append(const Item& item, GOObject* object = nullptr);
  void Reserve(std::int64_t count);
  void Clear();
  // Item by item, whatever their objects are.
  bool HasSameItems(const GOPageSignature& other) const { return version_ == other.version_ && items_ == other.items_; }

  // Null for items that stand for no object, outside the list, in a signature that was read and after DropObjects.
  GOObject* GetObject(std::int32_t position) const;
  // The first position of the object, or kNone.
  std::int32_t IndexOfObject(const GOObject* object) const;
  bool HasObjects() const { return !objects_.empty(); }
  // For a signature that outlives the content of its page.
  void DropObjects();

  void WriteStored(GOStoredPageSignature& out) const;
  // No bytes are an empty signature. Throws GOSimpleException 1122200 for damaged ones, and then changes nothing.
  void ReadStored(const GOStoredPageSignature& stored);

  // Whether `b` describes the page that `a` described. When it does not, `out` is empty, or with `keepAnchors` holds
  // the painted objects and contents if all of those were found.
  static bool Compare(const GOPageSignature& a, const GOPageSignature& b, Correspondence& out,
                      bool keepAnchors = false);
  static bool Compare(const GOPageSignature& a, const GOPageSignature& b);
  // The objects of `b` for positions in `a`; false, and none, when the signatures do not correspond.
  static bool MapObjects(const GOPageSignature& a, const GTable<std::int32_t>& positions, const GOPageSignature& b,
                         GTable<GOObject*>& out);

 private:
  std::vector<Item> items_;
  std::uint32_t version_ = kVersion;
  std::vector<GOObject*> objects_;                                       // one for each item, or none at all
  mutable std::unordered_map<const GOObject*, std::int32_t> positions_;  // made on first use
};
