#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GASaveInfo.h"
#include "pdf-core/objects/GADoc.h"

class GANativeObjectFactory;

// Objects that follow each other in a linearized file, by their places in it.
struct GAObjectRun {
  std::uint32_t first = 0;
  std::uint32_t count = 0;
};

// Objects that belong to one entry of the catalog, for a hint table of their own.
struct GAHintGroup {
  GInternedName key;  // of the table in the hint stream's dictionary
  GAObjectRun objects;
  bool isExtended = false;            // tells the shared objects, too
  std::vector<std::uint32_t> shared;  // identifiers
};

// The objects of a linearized file in their order, and what its hint tables tell of them (ISO 32000-1, Annex F).
struct GALinearLayout {
  std::vector<GAObjRef> objects;
  // Where the parts begin: the catalog and what is needed on opening come first.
  std::uint32_t firstPage = 0, otherPages = 0, shared = 0, rest = 0;
  std::vector<GAObjectRun> pages;            // each begins with its page
  std::vector<std::uint32_t> sharedCounts;   // for each page
  std::vector<std::uint32_t> sharedObjects;  // identifiers, page after page
  std::vector<GAObjectRun> thumbnails;       // for each page; empty without one
  GAObjectRun sharedThumbnails;
  std::vector<GAHintGroup> groups;
  std::vector<GAObjectRun> embeddedFiles;

  // The later parts are numbered from 1, then comes the linearization dictionary, the first two parts, the hint stream.
  std::uint32_t GetDictNumber() const { return static_cast<std::uint32_t>(objects.size()) - otherPages + 1; }
  std::uint32_t GetHintNumber() const { return static_cast<std::uint32_t>(objects.size()) + 2; }
  std::uint32_t GetNumber(std::uint32_t place) const {
    return place < otherPages ? GetDictNumber() + 1 + place : place - otherPages + 1;
  }
  // Objects that several pages use are told by their place among those of the first page and the shared ones.
  bool IsShared(std::uint32_t place) const {
    return (place >= firstPage && place < otherPages) || (place >= shared && place < rest);
  }
  std::uint32_t GetSharedID(std::uint32_t place) const {
    return place < otherPages ? place - firstPage : otherPages - firstPage + place - shared;
  }
};

// Sorts the objects of a document for a linearized file by who uses them: the first page, one other page, several, or
// none. The costs grow with the number of objects, but for the lists of what each page shares.
class GALinearizationPlan {
 public:
  GALinearizationPlan(GANativeObjectFactory& factory, GASaveInfo& plan);

  // False for documents that can't be linearized: without pages, with one page in two places, or with a damaged tree.
  // Throws 40037 for data that are too long for hint tables.
  bool Build();
  const GALinearLayout& GetLayout() const { return layout_; }
  // The object as it stands in the file: pages carry what they inherit. Null when it can't be read.
  GSharedObject<GAObjectNativeImp> GetWrittenObject(const GAObjRef& ref);

 private:
  static constexpr std::uint32_t kNowhere = 0xFFFFFFFF;
  using Attributes = std::array<GANativeValue, 4>;
  struct PageNode {
    bool isPage;
    std::uint32_t attributes;  // what it inherits, in attributes_
  };
  enum Class : std::uint8_t {
    kDocumentClass = 1,
    kFirstPageClass = 2,
    kPageClass = 4,
    kSharedClass = 8,
    kOutlineClass = 16,
    kThumbnailClass = 32,
    kSharedThumbnailClass = 64,
    kRestClass = 128,
  };
  struct Node {
    GASaveRecord* record = nullptr;
    GAObjRef ref;
    std::uint32_t firstEdge = 0;
    std::uint32_t place = kNowhere;  // in the layout
    std::uint32_t lastVisit = 0;
    std::uint32_t lastThumbnail = 0;
    bool isPage = false;  // also one that the page tree lacks
    bool isPlaced = false;
    bool isReferenced = false;
    // Users: 2 stands for several.
    std::uint8_t users = 0;
    std::uint8_t pages = 0;
    std::uint8_t thumbnails = 0;
  };
  enum User : std::uint8_t { kRoot = 1, kOnOpening = 2, kOutlines = 4, kFirstPage = 8, kOther = 16 };

  bool ReadPages();
  void ReadObjects();
  void ReadEdges(std::uint32_t node, GAObjectNativeImp& object, std::vector<GAObjRef>& found);
  void FindUsers();
  void PlaceObjects();
  void PlaceRest();
  void ListSharedObjects();

  std::uint32_t FindNode(const GAObjRef& ref);
  // Nodes that a value leads to.
  std::vector<std::uint32_t> FindStarts(const GANativeValue* value);
  const GANativeValue* FindInNames(const GInternedName& key);
  std::span<const std::uint32_t> GetEdges(std::uint32_t node) const;
  // Calls enter(node) for all that is reached without passing a page; goes on behind those it answers true for.
  template <class F>
  void Visit(std::span<const std::uint32_t> starts, F&& enter);
  void MarkUsers(const GANativeValue* value, User user);
  Class GetClass(const Node& node) const;
  void Put(std::uint32_t node);
  GAObjectRun Place(std::span<const std::uint32_t> starts, std::uint32_t classes);
  void AddGroup(const char* key, const GANativeValue* value, std::uint32_t classes, bool isExtended = false);
  void AppendShared(std::span<const std::uint32_t> starts, std::vector<std::uint32_t>& identifiers);

  GANativeObjectFactory& factory_;
  GASaveInfo& plan_;
  GADict root_;
  std::unordered_map<GAObjRef, PageNode> pageTree_;
  std::vector<Attributes> attributes_;
  std::vector<GAObjRef> pageRefs_;
  std::vector<std::uint32_t> pages_, thumbnails_;  // nodes
  std::vector<std::uint32_t> embeddedFiles_;
  std::vector<Node> nodes_;
  std::vector<std::uint32_t> edges_;
  std::vector<std::uint32_t> stack_;
  std::vector<std::uint32_t> order_, shared_;  // nodes as they are placed
  std::uint32_t visit_ = 0;
  std::int64_t stepsLeft_ = 0;
  GALinearLayout layout_;
};
