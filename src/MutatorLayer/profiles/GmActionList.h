#pragma once

#include <cstdint>
#include <optional>

#include "MutatorLayer/profiles/GmMutator.h"
#include "pdf-core/settings/GSettingsStore.h"

class GSettingsRepository;

// An action list as it is stored: the settings of its visitors in order, and beside them the cosmetics, which group
// them for an editor. Model objects among the settings lie in the repository of its document, which must outlive it.
class GmActionList final : public GmMutator {
 public:
  // A new one in the document.
  GmActionList(const GADoc& doc, GSettingsRepository& repository);
  GmActionList(const GADict& stored, GSettingsRepository& repository);

  const GFileTypeRecord* GetFileType() const override;
  Kind GetMutatorKind() const override { return kActionList; }
  void GetVersion(std::int32_t& major, std::int32_t& minor) const override;
  bool IsVersionSupported() const;
  void SetLastChanged(const GDateTime& date) override;
  // Whether a program that knows less of the format has changed it last.
  bool IsChangedElsewhere() const { return changedElsewhere_; }
  GSettingsRepository& GetRepository() const { return repository_; }
  // Stamps. False, and nothing changes, unless both are valid.
  bool CopyFrom(const GmActionList& other);

  // None of these stamps. The getters leave the store alone, and answer false, for an index outside.
  GAArray GetActions();
  std::int32_t GetActionCount() const;
  bool GetActionAt(std::int32_t index, GSettingsStore& store) const;
  GSettingsStore AddAction();
  void RemoveAllActions();
  // Whether any has variables.
  bool HasVersion2Actions() const;

  GAObject GetCosmetics(bool create);
  std::int32_t GetCosmeticCount() const;
  bool GetCosmeticAt(std::int32_t index, GSettingsStore& store) const;
  GSettingsStore AddCosmetic();
  void RemoveCosmetics();

  // The record that makes the list a global change; one that is older than the list is dropped.
  std::optional<GSettingsStore> GetGlobalChangeInfo();
  // For the file, before it writes.
  void PrepareForSave();

 private:
  void WriteHeader();
  void Load();
  double GetStoredVersion() const;
  void DropGlobalChangeInfo();
  void ReleaseActionRepositoryEntries(std::int32_t index);
  void CopyRepositoryEntries(const GmActionList& other);
  double EncodeVersion(std::int32_t major, std::int32_t minor) const override;
  bool WriteUnlockedCopy(const GPathName& path) override;
  bool ReadUnlockedCopy(const GPathName& path) override;
  void RemoveContent() override;

  GSettingsRepository& repository_;
  bool changedElsewhere_ = false;
};
