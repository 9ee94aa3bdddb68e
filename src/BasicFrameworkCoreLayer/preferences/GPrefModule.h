#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GBin2TextStream;
class GInStream;
class GOutStream;
class GText2BinStream;
template <class T>
class GTable;

// Text values by section and key. Names are UTF-8 and compare byte by byte.
class GSettingsInterface {
 public:
  virtual ~GSettingsInterface();
  // An empty text when there is none.
  virtual const GString& GetValue(std::string_view section, std::string_view key) const = 0;
  virtual void SetValue(std::string_view section, std::string_view key, const GString& value) = 0;
  virtual bool HasValue(std::string_view section, std::string_view key) const = 0;
};

using GPrefSection = GDict<GBuffer, GString>;

// One set of preferences with its store behind it. Nothing is saved unless somebody calls Flush. Within a transaction
// all changes count or none: they are taken back when every nested EndTransaction says false.
class GPrefModule : public GSettingsInterface {
 public:
  explicit GPrefModule(const GEncoding* encoding);
  GPrefModule(const GPrefModule&) = delete;
  GPrefModule& operator=(const GPrefModule&) = delete;
  ~GPrefModule() override;

  const GString& GetValue(std::string_view section, std::string_view key) const override;
  void SetValue(std::string_view section, std::string_view key, const GString& value) override;
  bool HasValue(std::string_view section, std::string_view key) const override;
  // Also survives the end of a transaction that takes everything else back.
  void SetCommittedValue(std::string_view section, std::string_view key, const GString& value);
  // The section stays, also without keys.
  void RemoveValue(std::string_view section, std::string_view key);
  void RemoveSection(std::string_view section);
  void CopyValuesFrom(const GPrefModule& other);

  // Both append.
  void GetSectionNames(GTable<GBuffer>& names) const;
  void GetKeyNames(std::string_view section, GTable<GBuffer>& names) const;
  // An empty one when there is none; valid until the next change.
  const GPrefSection& GetSection(std::string_view section) const;

  void BeginTransaction();
  void EndTransaction(bool commit);

  bool IsChanged() const { return changed_; }
  void SetChanged(bool changed) { changed_ = changed; }
  // Of the written text; null leaves it to the reader to find out.
  void SetEncoding(const GEncoding* encoding) {
    encoding_ = GSharedObject<const GEncoding>(encoding);
    wasUTF16_ = false;
  }

  // Writes what changed, or goes back to what was written last.
  void Flush() { Save(); }
  void Reload() { Load(); }
  virtual void Load() = 0;
  virtual void Save() = 0;

  // The whole content as a preference file. Reading replaces it, and answers false when there was text that it did not
  // understand; what stood before that counts. A text that was in UTF-16 by its mark is saved in it.
  void WriteTo(GOutStream& target, const GEncoding* encoding) const;
  bool ReadFrom(GInStream& source, const GEncoding* encoding);

 protected:
  using Sections = GDict<GBuffer, GPrefSection>;

  Sections sections_;
  GSharedObject<const GEncoding> encoding_;
  bool wasUTF16_ = false;  // the text that was read last
  bool changed_ = false;

 private:
  std::int32_t depth_ = 0;
  bool commit_ = false;
  bool changedBefore_ = false;
  std::unique_ptr<Sections> snapshot_;  // while a transaction is open
};

// Keeps its last saved state in memory.
class GPrefMemoryModule final : public GPrefModule {
 public:
  GPrefMemoryModule() : GPrefModule(nullptr) {}
  void Load() override;
  void Save() override;

 private:
  Sections saved_;
};

// One section as a text block: "#BEGINDICT", a line with quoted key and value for each pair, "#ENDDICT". Reading
// answers false for anything else; the section then holds the pairs before the fault.
bool GPrefReadDict(GPrefSection& section, GBin2TextStream& reader);
void GPrefWriteDict(const GPrefSection& section, GText2BinStream& writer);
