#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "VariablesCoreLayer/engine/GvEnvironment.h"
#include "VariablesCoreLayer/graph/GvOperator.h"

class GvVariableEngine;
struct _xmlXPathContext;

// Reads values from XML files by XPath. A variable names only a source; the run says which file that is. Each file is
// parsed once. Elements of a default namespace are addressed with the prefix "dn".
class GvxEnvironment final : public GvPlainEnvironment<GvxEnvironment> {
 public:
  static constexpr const char* kIdentifier = "com.norvane.enviroment.xml";

  GvxEnvironment();
  ~GvxEnvironment() override;

  void SetSourcePath(const GString& name, const GPathName& path) { sources_.Put(name, path); }
  _xmlXPathContext& GetSourceDocument(const GString& name);
  // The arguments are the source's name and the expression.
  GvValue Evaluate(GvArguments& arguments);

 private:
  struct Document;
  GDict<GString, GPathName> sources_;
  GDict<GPathName, std::unique_ptr<Document>> documents_;
};

class GvxOperator final : public GvPlainOperator<GvxOperator> {
 public:
  static constexpr const char* kIdentifier = "com.norvane.operator.readfromxml";

  GInternedName GetEnvironmentIdentifier() const override { return GInternedName(GvxEnvironment::kIdentifier); }
  GvValue Evaluate(GvEnvironment& environment, GvArguments& arguments) const override {
    return static_cast<GvxEnvironment&>(environment).Evaluate(arguments);
  }
};

enum class GvxSource : std::int32_t { kExternalXML = 1, kDocumentXMP = 2 };
void GvxSetXMLSource(GvVariableEngine& engine, GvxSource source, const GPathName& path);
