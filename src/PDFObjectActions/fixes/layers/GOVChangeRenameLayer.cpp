/*
 * Compares the name of each visited layer with the source name or pattern and sets the new name
 * where it fits. ChangeOCGroup does this at once for each layer and keeps nothing between calls,
 * so layers that share a name are all renamed.
 */
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectActions/support/layers/GOVLayerTexts.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Renames the layers that have a name, or whose names match a pattern; the new name is a format then.
class GOVChangeRenameLayer final : public GOVClass<GOVChangeRenameLayer, GOVDefaultChange> {
 public:
  GOVChangeRenameLayer()
      : GOVClass({.id = 4822,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kOptionalContent,
                  .kinds = GOVKinds::kNone,
                  .needs = GOVFacts::kLayers}) {
    Ready();
  }
  bool CheckSettings(GString& message) const override {
    // An empty source name passes even without a target; ChangeOCGroup then changes nothing, as
    // the new name is empty.
    if (source_.IsEmpty() || !target_.IsEmpty()) return true;
    message = GOVLayerText::kNoName.ToString();
    return false;
  }
  Result ChangeOCGroup(GOOCGroup& layer) override {
    const GString old = GOVLayerName(layer);
    GString name = target_;
    // Without a pattern the whole name must be equal: "Text" does not match "Text 1".
    const bool matches = isPattern_ ? GOTextMatch::RegexFormat(old, source_, target_, name) : old == source_;
    // A format can yield an empty name, which is never set. An unchanged name gives no finding.
    if (!matches || name.IsEmpty() || name == old) return kUnchanged;
    layer.SetName(name);
    SeparateFinding().Value("SourceName", old).Value("TargetName", name);
    return kChanged;
  }

 private:
  void Fields(GOVFields& f) override {
    f("SourceName", 0, source_);
    f("TargetName", 1, target_);
    f("RegularExpression", 2, isPattern_);
  }

  static inline const GText kName{474450, "Rename layer"};
  static inline const GText kFinding{4311380, "Renamed layer from \"%SourceName%\" to \"%TargetName%\""};

  GString source_, target_;
  bool isPattern_ = false;
};

const GOVRegistration<GOVChangeRenameLayer> kRegisterChangeRenameLayer;
