#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "MutatorLayer/profiles/GmMutator.h"

class GAStream;
class GRangeSet;
class GmActionList;
class GmActionListFile;
enum class GmNumbers;

// The groups in which a profile keeps its items, each with a switch.
enum GmCategory : std::int32_t {
  kGmStandards = 100,
  kGmDocument,
  kGmPages,
  kGmColors,
  kGmRendering,
  kGmTransparency,
  kGmFonts,
  kGmText,
  kGmLineArt,
  kGmImages,
  kGmLayers,
  kGmAnnotations,
  kGmOtherObjects,
  kGmActionLists,  // holds no items
  kGmColorManagement,
  kGmGeneral,
  kGmNoCategory,
};

// A preflight profile. From version 3 on its data are categories of stored items; older ones have numbered texts, the
// old keys. Both may hold whole action lists. One that is not valid reads as empty and takes no change.
class GmProfile final : public GmMutator {
 public:
  // The lists of embedded action lists: those that run before the items' fixes, and those that run after them.
  enum Section : std::int32_t { kChanges = 0, kChecks = 1, kOldChanges = 36100, kOldChecks = 36101 };

  // A new one in the document, of the current version.
  explicit GmProfile(const GADoc& doc);
  explicit GmProfile(const GADict& stored);
  ~GmProfile() override;
  static void SetCurrentVersion(std::int32_t major, std::int32_t minor);

  const GFileTypeRecord* GetFileType() const override;
  Kind GetMutatorKind() const override { return kProfile; }
  void GetVersion(std::int32_t& major, std::int32_t& minor) const override;
  void SetLastChanged(const GDateTime& date) override;
  // Stamps. False, and nothing changes, unless both are valid.
  bool CopyFrom(const GmProfile& other);
  // 32 hexadecimal digits for properties, lock, version and data.
  void ComputeDigest(GBuffer& out) const;
  // More than equal digests, which know numbers without their fraction.
  bool HasContentOf(const GmProfile& other) const;

  // Old keys. The setters stamp when they had to write.
  bool GetOldKeyText(std::int32_t key, GString& text) const;
  GString GetOldKeyString(std::int32_t key) const;
  void SetOldKeyString(std::int32_t key, const GString& text);
  bool GetOldKeyBytes(std::int32_t key, GBuffer& bytes) const;
  GBuffer GetOldKeyBytes(std::int32_t key) const;
  void SetOldKeyBytes(std::int32_t key, const GBuffer& bytes);
  bool GetOldKeyObject(std::int32_t key, GAObject& object) const;
  void SetOldKeyObject(std::int32_t key, const GAObject& object);
  bool HasOldKey(std::int32_t key) const;
  void RemoveOldKey(std::int32_t key);

  // Categories. An empty handle, and the null object, where there is none.
  GADict GetCategory(std::int32_t category, bool create = false) const;
  GAObject GetCategoryItems(std::int32_t category, bool create = false) const;
  // A copy of an array; anything else takes the items away.
  void SetCategoryItems(std::int32_t category, const GAObject& items);
  bool IsCategoryOn(std::int32_t category) const;
  void SetCategoryOn(std::int32_t category, bool on);

  GTable<GInternedName> GetDataKeys() const;
  // Does not stamp.
  void RemoveCategoriesExcept(const GRangeSet& kept);
  void ClearData();

  // Embedded action lists, by Section.
  GAArray GetEmbeddedActionLists(std::int32_t section, bool create = false);
  void SetEmbeddedActionLists(std::int32_t section, const GAObject& lists);
  GAObject TakeEmbeddedActionLists(std::int32_t section);
  std::int32_t GetEmbeddedActionListCount(std::int32_t section);
  bool GetEmbeddedActionListStream(std::int32_t section, std::int32_t index, GAStream& stream);
  // The same for a change: a stream that also stands in another place is copied first.
  bool GetOwnEmbeddedActionListStream(std::int32_t section, std::int32_t index, GAStream& stream);
  GTable<bool> GetEmbeddedActionListEnabledFlags(std::int32_t section);
  bool IsEmbeddedActionListEnabled(std::int32_t section, std::int32_t index);
  // Does not stamp, and does nothing before version 3.
  void SetEmbeddedActionListEnabled(std::int32_t section, std::int32_t index, bool enabled);
  // False, and nothing changes, when the file holds no valid action list.
  bool InsertEmbeddedActionList(std::int32_t section, std::int32_t index, const GPathName& path);
  void RemoveEmbeddedActionList(std::int32_t section, std::int32_t index);
  // Opened from a temporary file at the first question, and kept until the section or the profile changes or goes.
  // Null, or the empty path, where there is none.
  GmActionListFile* GetEmbeddedActionListFile(std::int32_t section, std::int32_t index);
  GmActionList* GetEmbeddedActionList(std::int32_t section, std::int32_t index);
  GPathName GetEmbeddedActionListPath(std::int32_t section, std::int32_t index);
  void CloseEmbeddedActionListFiles(std::int32_t section);

 private:
  struct OpenedFile;
  using OpenedFiles = std::vector<std::shared_ptr<OpenedFile>>;
  static GInternedName KeyOf(std::int32_t number);

  GBuffer WriteContent(GmNumbers numbers) const;
  void WriteHeader(std::int32_t major, std::int32_t minor);
  void Load();
  void EnsureData();
  void DecodeVersion(std::int32_t& major, std::int32_t& minor) const;
  double EncodeVersion(std::int32_t major, std::int32_t minor) const override;
  const GInternedName& GetDescriptionKey() const override;
  bool WriteUnlockedCopy(const GPathName& path) override;
  bool ReadUnlockedCopy(const GPathName& path) override;
  void RemoveContent() override;
  GADict GetSectionHolder(bool create) const;
  OpenedFiles& GetOpenedFileSlots(std::int32_t section);

  GADict data_;
  std::map<std::int32_t, OpenedFiles> openedFiles_;
};
