#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAStream.h"

class GOExtGStateResource;
class GOFontResource;
class GOPropertiesResource;
class GOShadingResource;
class GOXObject;
class GOXObjectResource;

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
  // Where the dictionaries that it makes or is given are stored from now on; an empty handle: nowhere.
  void SetContainer(const GADict& container) { container_ = container; }
  // Goes on as FromContainer would begin, with the same parent and children: for a form that gets another stream.
  void MoveToContainer(const GADict& container);
  // From now on others use the container, too: what is set here goes into a copy of the dictionary, see IsDictChanged.
  // The copy of a large one has only what the content may use, when that is given.
  void ShareContainer(const GAStream& content = {}) {
    containerIsShared_ = true;
    sharedContent_ = content;
  }
  void LeaveContainer(const GADict& resources);
  // The dictionary or, where that is large or the stream has none of its own, a new one with what it may use of it or
  // of the nearest parent's.
  GADict GetResourcesFor(const GAStream& stream);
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
  bool KeepsResources() const { return keepResources_; }

  GOResourceManager* GetParent() const { return parent_; }
  void SetParent(GOResourceManager* parent);
  void SetParent(std::unique_ptr<GOResourceManager> parent);  // which then lives as long as this one

  // Entries that stand for the device colour spaces in this content. A container with a dictionary answers for itself
  // alone; one without, whose names are all those of the nearest parent with one, has its Default spaces, too.
  GSharedObject<GOColorSpaceResource> GetDefaultGray() { return GetDefault("DefaultGray"_name); }
  GSharedObject<GOColorSpaceResource> GetDefaultRGB() { return GetDefault("DefaultRGB"_name); }
  GSharedObject<GOColorSpaceResource> GetDefaultCMYK() { return GetDefault("DefaultCMYK"_name); }
  // An empty handle removes the entry.
  void SetDefaultGray(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultGray"_name, space); }
  void SetDefaultRGB(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultRGB"_name, space); }
  void SetDefaultCMYK(const GSharedObject<GOColorSpaceResource>& space) { SetDefault("DefaultCMYK"_name, space); }

  // What content names: found here, else in the parents. A name that none has, or has for an object of the wrong type,
  // throws the GOSimpleException of its category (1111000 to 1111006).
  GSharedObject<GOExtGStateResource> GetExtGState(const GInternedName& name);
  GSharedObject<GOXObjectResource> GetXObject(const GInternedName& name);
  GSharedObject<GOFontResource> GetFont(const GInternedName& name);
  GSharedObject<GOPropertiesResource> GetProperties(const GInternedName& name);
  GSharedObject<GOShadingResource> GetShading(const GInternedName& name);
  GSharedObject<GOColorSpaceResource> GetPattern(const GInternedName& name);
  // Empty for a Pattern space, see GetPatternColorSpace, and for a missing name that need not throw.
  GSharedObject<GOColorSpaceResource> GetColorSpace(const GInternedName& name, bool throwIfMissing = true,
                                                    bool searchParent = true);
  // The operand of "cs", or the space of an inline image. The three device names give the device spaces, whatever the
  // resources hold; a Pattern space gives an empty handle.
  GSharedObject<GOColorSpaceResource> ResolveColorSpaceName(const GInternedName& name);
  // After such an empty answer: the space [/Pattern base], empty when it has no base.
  const GSharedObject<GOColorSpaceResource>& GetPatternColorSpace() const { return patternSpace_; }
  // The space in which "scn" paints the pattern of that name: the pattern itself, unless it is uncoloured and a space
  // [/Pattern base] is given.
  GSharedObject<GOColorSpaceResource> GetUncoloredPatternSpace(const GInternedName& name,
                                                               const GSharedObject<GOColorSpaceResource>& patternSpace);
  // What "Do" places: an image, a form, a PostScript XObject or a plain one.
  std::unique_ptr<GOXObject> CreateXObjectElement(const GInternedName& name);
  // The object under a name in this manager's own dictionary, null when there is none.
  GAObject GetResourceObject(const GInternedName& name, std::int32_t category) const;
  bool IsNameUsedByChild(const GInternedName& name) const;

  // Before new content is written: forgets the names of the old one.
  void BeginContentGeneration();
  // The name by which the new content uses the resource; a resource without one is entered under a new name. No name
  // (IsNull) for a resource of no category. Of an uncoloured pattern, name the tiling pattern behind it.
  GInternedName GetResourceName(GOResource& resource);
  // The same with the escapes of PDF syntax, without the solidus.
  void GetResourceNameForContent(GOResource& resource, GBuffer& out);
  // A new, empty graphics state dictionary, which has no name yet. Throws 1111007.
  GSharedObject<GOExtGStateResource> CreateExtGState();
  // An equal state that was named or looked up since BeginContentGeneration; empty when there is none.
  GSharedObject<GOExtGStateResource> FindEquivalentExtGState(const GOResource& state);
  // Only when the new content is complete: removes the entries that nothing uses and completes "ProcSet". Names stay
  // that the new content uses, that children looked up, and that forms, patterns, Type 3 fonts and soft masks without
  // resources of their own may use, parsed or not; so do the Default spaces.
  void EndContentGeneration();
  // For contents that share their resources, once all of them are written: keeps the Default spaces and what these
  // streams name, or everything when one can't be read.
  void PruneTo(const GTable<GAStream>& users);
  // Makes the resource's object one that the document can refer to.
  void MakeObjectLocal(GOResource& resource) const;
  void ClearTables();

 private:
  static bool IsDefaultSpaceName(const GInternedName& name);
  // An empty handle when the name is missing.
  GAObject LookUp(const GInternedName& name, Category category, bool searchParent);
  GAObject Require(const GInternedName& name, Category category);
  void RecordChildName(const GInternedName& name, const GOResourceManager& child);
  GInternedName AddResourceWithNewName(GOResource& resource, Category category, const char* prefix);
  bool HasLargeCategory() const;
  void KeepOnly(const GSet<GInternedName>& names);
  void PruneUnusedResources();
  void CompleteProcSet();
  void RecordName(const GInternedName& name, const GAObject& object, std::int32_t category);
  GSharedObject<GOColorSpaceResource> GetDefault(const GInternedName& name);
  GAObject FindDefault(const GInternedName& name) const;  // null when there is none
  // Stores the resource's object under the name.
  void PutResource(const GInternedName& name, GOResource& resource, Category category);
  void SetDefault(const GInternedName& name, const GSharedObject<GOColorSpaceResource>& space);
  void TakeDict(const GADict& resources);
  void LeaveParent();
  void NoteLeft() const;
  const GOResourceManager* FindParentWithDict() const;
  // An empty handle when the stream can't be read.
  GADict CopyEntriesFor(const GAStream& stream, const GADict& resources) const;
  GADict CopyForChange() const;

  GADoc doc_;
  GADict dict_;
  GADict container_;
  bool containerIsShared_ = false;
  GAStream sharedContent_;
  bool dictChanged_ = false;
  bool keepResources_ = false;

  std::unique_ptr<GOResourceManager> ownedParent_;
  GOResourceManager* parent_ = nullptr;
  GTable<GOResourceManager*> children_;

  // What was looked up or named here.
  GDict<GInternedName, GAObject> names_[kCategoryCount];
  std::unordered_map<GAObject, GInternedName> objects_;
  // By a hash of all that they set. The hash of a soft mask reads its stream, so those that are only looked up wait.
  std::unordered_map<std::uint32_t, GTable<GInternedName>> extGStatesByHash_;
  GTable<GInternedName> unhashedExtGStates_;
  GSharedObject<GOColorSpaceResource> patternSpace_;
  struct UncoloredPattern {
    GSharedObject<GOColorSpaceResource> patternSpace;
    GSharedObject<GOColorSpaceResource> result;
  };
  std::unordered_map<GAObject, GTable<UncoloredPattern>> uncoloredPatterns_;  // by pattern
  // For the names of new content: those in use, those that children use, and the last number tried.
  GSet<GInternedName> usedNames_;
  std::unordered_map<const GOResourceManager*, GSet<GInternedName>> childNames_;
  std::int32_t counters_[kCategoryCount] = {};
};
