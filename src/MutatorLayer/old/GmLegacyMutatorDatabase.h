#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "MutatorLayer/profiles/GmMutator.h"

class GODocument;
class GSettingsRepository;

// One PDF file with all profiles, or all action lists, of a user, as old releases kept them. A file that is missing,
// damaged or of another kind has no entries.
class GmLegacyMutatorDatabase : GNonCopyable {
 public:
  virtual ~GmLegacyMutatorDatabase();

  // Whether the file has the form of one, be it an empty one.
  bool IsDatabase() const { return isDatabase_; }
  std::int32_t GetCount() const { return static_cast<std::int32_t>(entries_.size()); }
  // Null for an entry that is not valid. It lives until the database is marked, or goes.
  GmMutator* GetMutator(std::int32_t index);
  // The first valid entry with that identifier, or -1.
  std::int32_t FindIndexByID(std::int32_t id);

  bool IsConverted() const;
  // Saves the file, with no other change.
  void MarkConverted();
  // Writes a file that is named after the entry and has its date. The empty path, and no file, after a failure.
  GPathName ConvertEntry(std::int32_t index, const GPathName& folder);
  // Whether every valid entry was written.
  bool ConvertAll(const GPathName& folder);

 protected:
  explicit GmLegacyMutatorDatabase(GPathName path);
  // Ends the constructor of a subclass.
  void Load();
  GODocument& GetDocument() const { return *document_; }
  GSettingsRepository& GetRepository();

 private:
  virtual GTable<GAObject> GetEntryArrays(const GADict& holder) const = 0;
  virtual std::unique_ptr<GmMutator> MakeEntry(const GADict& stored) = 0;
  virtual bool ExportEntry(const GmMutator& entry, const GPathName& path) const = 0;
  void Unload();

  const GPathName path_;
  std::unique_ptr<GODocument> document_;
  std::unique_ptr<GSettingsRepository> repository_;
  bool isDatabase_ = false;
  std::vector<GAObject> entries_;
  std::map<std::int32_t, std::unique_ptr<GmMutator>> mutators_;
};

class GmLegacyActionListDatabase final : public GmLegacyMutatorDatabase {
 public:
  explicit GmLegacyActionListDatabase(const GPathName& path) : GmLegacyMutatorDatabase(path) { Load(); }

 private:
  GTable<GAObject> GetEntryArrays(const GADict& holder) const override;
  std::unique_ptr<GmMutator> MakeEntry(const GADict& stored) override;
  bool ExportEntry(const GmMutator& entry, const GPathName& path) const override;
};

class GmLegacyProfileDatabase final : public GmLegacyMutatorDatabase {
 public:
  explicit GmLegacyProfileDatabase(const GPathName& path) : GmLegacyMutatorDatabase(path) { Load(); }

 private:
  GTable<GAObject> GetEntryArrays(const GADict& holder) const override;
  std::unique_ptr<GmMutator> MakeEntry(const GADict& stored) override;
  bool ExportEntry(const GmMutator& entry, const GPathName& path) const override;
};
