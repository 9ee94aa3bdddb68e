#pragma once

#include <cstdint>
#include <string>

#include "BasicFrameworkCoreLayer/presets/GfmFileProperties.h"
#include "BasicFrameworkCoreLayer/presets/GfmLocalizedText.h"

class GPathName;
struct _xmlDoc;

// Named settings in a small XML file. The base reads and writes the root, the version of the format, and the name and
// description in their languages; every other element is the subclass's. Bad content never throws: it makes the preset
// invalid.
class GxfXmlPreset : public GfmFileProperties {
 public:
  bool IsValid() const override { return isValid_; }
  bool IsModified() const override { return isModified_; }
  GString GetName() const override { return name_.GetCurrentLanguageText(); }
  void SetName(const GString& name) override { SetText(name_, name); }
  GString GetAuthor() const override { return GString(); }
  GString GetCompany() const override { return GString(); }
  GString GetDescription() const override { return description_.GetCurrentLanguageText(); }
  void SetDescription(const GString& description) override { SetText(description_, description); }
  bool GetLastChanged(GDateTime&) const override { return false; }
  virtual void SetModified(bool modified) { isModified_ = modified; }

  // False for a file of a later minor version: it may hold more than was understood.
  bool IsExactVersion() const { return isExactVersion_; }
  std::int32_t GetVersionRead() const { return versionRead_; }

  // The document may be null.
  void Read(const _xmlDoc* document);
  void Write(_xmlTextWriter* writer);
  // A whole document in UTF-8.
  GBuffer WriteDocument();

 protected:
  // `version` is the highest one that is understood.
  GxfXmlPreset(const GString& rootName, const GString& namespaceURI, std::int32_t version);

  // Gets every child node of the root that is not the base's.
  virtual void ReadElement(const _xmlNode* node) = 0;
  virtual void WriteContent(_xmlTextWriter* writer) = 0;
  virtual void BeforeRead() {}
  virtual void AfterRead() {}
  virtual void BeforeWrite() {}
  virtual void AfterWrite() {}

  // The one to write.
  void SetVersion(std::int32_t version);
  void Invalidate() { isValid_ = false; }
  void TakeTexts(const GxfXmlPreset& other);
  // Throws for the negative result of a writer's function.
  void CheckWriteResult(int result) const;
  void WriteElement(_xmlTextWriter* writer, const char* name, const std::string& text) const;

 private:
  void SetText(GfmLocalizedText& texts, const GString& text);
  void ReadRoot(const _xmlNode* root);
  void ReadVersion(const GString& text);

  std::string rootName_, namespaceURI_;
  std::int32_t currentVersion_, versionToWrite_, versionRead_;
  GfmLocalizedText name_, description_;
  bool isValid_ = true;
  bool isExactVersion_ = true;
  bool isModified_ = false;
};

class GxfXmlPresetFileReaderWriter {
 public:
  // The old file stays whole until the new one is complete.
  static void WriteFile(GxfXmlPreset& preset, const GPathName& path);
  static void ReadFile(const GPathName& path, GxfXmlPreset& preset);
};
