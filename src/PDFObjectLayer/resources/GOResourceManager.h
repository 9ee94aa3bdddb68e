#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/objects/GADoc.h"

// The resources of one content: of a page, a form, a pattern. It finds what the content names, in its own dictionary
// and then in those of its parents, and names what new content uses. Dictionaries are often shared between pages; the
// manager gives its container one of its own before it changes anything.
class GOResourceManager {
 public:
  enum Category : std::int32_t {
    kExtGState,
    kColorSpace,
    kXObject,
    kFont,
    kProperties,
    kShading,
    kPattern,
    kCategoryCount
  };
  static const GInternedName& GetCategoryKey(std::int32_t category);

  // Over the entry "Resources" of the container, which may be missing. A dictionary that the manager makes is stored
  // there at once. Throws 1000000 when the entry is no dictionary.
  static std::unique_ptr<GOResourceManager> FromContainer(const GADict& container);
  // Over a dictionary that the caller stores himself, see IsDictChanged.
  static std::unique_ptr<GOResourceManager> GOResourceManagerFromDict(const GADict& resources);
  // Without resources yet; new objects are made in the document.
  explicit GOResourceManager(const GADoc& doc) : doc_(doc) {}
  GOResourceManager(const GOResourceManager&) = delete;
  GOResourceManager& operator=(const GOResourceManager&) = delete;
  // Children that still live lose their parent.
  ~GOResourceManager();

  const GADoc& GetDocument() const { return doc_; }
  bool HasResourceDict() const { return dict_.IsValid(); }
  // Made when there is none: with the entries of the nearest parent that has one.
  const GADict& GetResourceDict();
  void SetResourceDict(const GADict& resources);
  // Puts a copy in the place of a dictionary that others may share.
  void MakeDictDirect();
  // The dictionary of a category for changes: the container's own, made when missing.
  GADict GetCategoryForChange(std::int32_t category);
  // Copies of the other's categories, which name the same resources.
  void CopyCategoriesFrom(const GADict& resources);
  // Whether the manager has a dictionary that its container has not: never with FromContainer.
  bool IsDictChanged() const { return dictChanged_; }
  void ClearDictChanged() { dictChanged_ = false; }
  // Writing new content then leaves the resources as they are.
  void SetKeepResources(bool keep) { keepResources_ = keep; }

  GOResourceManager* GetParent() const { return parent_; }
  void SetParent(GOResourceManager* parent);
  void SetParent(std::unique_ptr<GOResourceManager> parent);  // which then lives as long as this one

  // Entries that stand for the device colour spaces in this content; empty when the container itself has none.
  GSharedObject<GOColorSpaceResource> GetDefaultGray() { return GetDefault("DefaultGray"_name); }
  GSharedObject<GOColorSpaceResource> GetDefaultRGB() { return GetDefault("DefaultRGB"_name); }
  GSharedObject<GOColorSpaceResource> GetDefaultCMYK() { return GetDefault("DefaultCMYK"_name); }
  // An empty handle removes the entry.
  void SetDefaultGray(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultGray"_name, space); }
  void SetDefaultRGB(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultRGB"_name, space); }
  void SetDefaultCMYK(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultCMYK"_name, space); }

  // Before new content is written: forgets the names of the old one.
  void BeginContentGeneration();
  // Makes the resource's object one that the document can refer to.
  void MakeObjectLocal(GOResource& resource) const;
  void ClearTables();

 private:
  // The object under a name in this manager's own dictionary, null when there is none.
  GAObject GetResourceObject(const GInternedName& name, std::int32_t category) const;
  void RecordName(const GInternedName& name, const GAObject& object, std::int32_t category);
  GSharedObject<GOColorSpaceResource> GetDefault(const GInternedName& name);
  void SetDefault(const GInternedName& name, const GSharedObject<GOColorSpaceResource>& space);
  void TakeDict(const GADict& resources);
  void LeaveParent();

  GADoc doc_;
  GADict dict_;
  GADict container_;
  bool dictChanged_ = false;
  bool keepResources_ = false;

  std::unique_ptr<GOResourceManager> ownedParent_;
  GOResourceManager* parent_ = nullptr;
  GTable<GOResourceManager*> children_;

  // What was looked up or named here.
  GDict<GInternedName, GAObject> names_[kCategoryCount];
  std::unordered_map<GAObject, GInternedName> objects_;
  // For the names of new content: those in use, those that children use, and the last number tried.
  GSet<GInternedName> usedNames_;
  std::unordered_map<const GOResourceManager*, GSet<GInternedName>> childNames_;
  std::int32_t counters_[kCategoryCount] = {};
};
