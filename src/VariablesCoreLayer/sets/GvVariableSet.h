#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/presets/GxfXmlPreset.h"
#include "VariablesCoreLayer/sets/GvEncryptedPackage.h"
#include "VariablesCoreLayer/sets/GvVariable.h"

// Variables by their names, as an XML preset. A set that was read in the encrypted form is written in it again.
class GvVariableSet final : public GxfXmlPreset {
 public:
  GvVariableSet();
  ~GvVariableSet() override;

  const GFileTypeRecord* GetFileType() const override;
  void SetModified(bool modified) override;

  // In the order of the file.
  const std::vector<std::unique_ptr<GvVariable>>& GetVariables() const { return variables_; }
  bool HasVariable(const GString& name) const { return byName_.Contains(name); }
  // These throw 4380101.
  void RequireVariable(const GString& name) const;
  const GvVariable& GetVariable(const GString& name) const;

  // For an editor.
  std::function<void(bool modified)> HasChangedChanged;
  std::function<void(const GString& name, bool replaced)> VariableSourceChanged;

 private:
  struct Pending;

  void BeforeRead() override;
  void ReadElement(const _xmlNode* node) override;
  void AfterRead() override;
  void ReadVariable(const _xmlNode* element);
  void ReadOperator(const _xmlNode* element);
  void ReadEncryptedElement(const _xmlNode* element);
  void ReadEncryptedContent(const GvPackage& package);
  void BuildVariables(Pending& pending);
  void Add(std::unique_ptr<GvVariable> variable);

  void BeforeWrite() override;
  void WriteContent(_xmlTextWriter* writer) override;
  void WritePlainBody(_xmlTextWriter* writer);
  void WriteVariable(_xmlTextWriter* writer, const GvVariable& variable, std::int32_t rootID);
  void WriteOperator(_xmlTextWriter* writer, const GvOperator& node, std::int32_t id,
                     const std::vector<std::int32_t>& children);
  void WriteEncrypted(_xmlTextWriter* writer);

  std::vector<std::unique_ptr<GvVariable>> variables_;
  GDict<GString, GvVariable*> byName_;
  std::optional<GvKeyValues> keys_;   // of the encrypted form
  std::unique_ptr<Pending> pending_;  // during a read
  bool isInner_ = false;              // of an encrypted one
};
