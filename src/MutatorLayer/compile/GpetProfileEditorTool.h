#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "MutatorLayer/compile/GpetEmbeddedActionListsTool.h"
#include "MutatorLayer/files/GfmtEditorTool.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"

class GpetProfileItem;

// Edits a profile of version 3 as live items. A commit writes them in their current form, with the minor version that
// they need; stored items that this library does not understand stay as they are, and where they are.
class GpetProfileEditorTool final : public GfmtEditorTool, public GSubject {
 public:
  explicit GpetProfileEditorTool(std::unique_ptr<GmAcquiredProfile> file, GfmtEditorContext* context = nullptr);
  explicit GpetProfileEditorTool(GmAcquiredProfile& file, GfmtEditorContext* context = nullptr);
  ~GpetProfileEditorTool() override;

  // Do not keep it across a commit.
  GmProfile& GetProfile() const { return *GetProfileFile().GetProfile(); }
  // Forgets what was not committed.
  void ReadItems();
  // False for a profile of another major version, and when the file could not be written.
  bool CommitItems();
  bool Commit() override { return CommitItems(); }
  bool CanCommit() const override;

  // They stay the tool's.
  std::vector<GpetProfileItem*> GetItems(std::int32_t category) const;
  GpetProfileItem& AddItem(std::unique_ptr<GpetProfileItem> item);
  void RemoveItem(const GpetProfileItem& item);
  bool IsCategoryOn(std::int32_t category) const;
  void SetCategoryOn(std::int32_t category, bool on);
  GpetEmbeddedActionListsTool& GetActionListsTool(std::int32_t section) {
    return section == GmProfile::kChanges ? changes_ : checks_;
  }

 private:
  struct Entry {
    std::unique_ptr<GpetProfileItem> item;  // null for one that is not understood
    std::int32_t storedIndex;
  };
  struct Category {
    bool on = false;
    std::vector<Entry> entries;
  };
  const GmProfileFile& GetProfileFile() const { return static_cast<const GmProfileFile&>(GetFile()); }
  void ResetSection(std::int32_t section);
  std::int32_t GetNeededMinorVersion();
  void WriteCategory(std::int32_t number, Category& category);

  GpetEmbeddedActionListsTool changes_{GmProfile::kChanges, GetProfileFile()};
  GpetEmbeddedActionListsTool checks_{GmProfile::kChecks, GetProfileFile()};
  std::map<std::int32_t, Category> categories_;
};
