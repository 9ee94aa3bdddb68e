/*
 * Compares the chosen layers with the default configuration of the document. CheckOCGroup notes
 * the selected layers during the visit, and EndVisitDocument then asks choice_ for the layers to
 * judge, so the findings come only at the end. Visibility and listing are two separate tests, each
 * with a switch and a required state, and EndRun clears what choice_ noted.
 */
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectActions/support/layers/GOVLayerTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports layers that the default configuration shows or hides, or lists or leaves out, against the requirement.
class GOVCheckOCVisibility final : public GOVClass<GOVCheckOCVisibility, GOVDefaultCheck> {
 public:
  GOVCheckOCVisibility()
      : GOVClass({.id = 4366,
                  .name = kName,
                  .certify = GOVCertify::kOptionalContent,
                  .kinds = GOVKinds::kDocument,
                  .barrier = GOVBarrier::kShares,
                  .needs = GOVFacts::kLayers | GOVFacts::kDocumentEnd}) {
    Ready();
  }
  GString GetDescription() const override { return choice_.Pick(kName, kOfAll, kOfNamed).ToString(); }
  void EndRun() override { choice_.EndRun(); }
  void CheckOCGroup(GOOCGroup& layer) override { choice_.NoteSelected(layer); }

  void EndVisitDocument(GODocument& document) override {
    const GTable<GOOCGroup*> layers = choice_.GetLayers(document);
    // Leaving here also keeps the OC properties from being dereferenced when there is no layer to
    // judge.
    if (layers.IsEmpty()) return;
    GOOCConfigDict& config = document.GetOCProperties()->GetDefaultConfig();
    for (const GOOCGroup* layer : layers) {
      if (checkVisible_ && config.IsGroupOn(*layer) != visible_)
        SeparateFinding(kVisibility).Value("LayerName", GOVLayerName(*layer));
    }
    if (!checkListed_) return;
    const GTable<GOOCGroup*> listed = GOVListedLayers(config);
    // The loop walks the table in which an offender would be found. With layers A and B chosen and
    // B and C listed, requiring them to be listed reports A, and requiring them to be left out
    // reports B.
    for (GOOCGroup* layer : listed_ ? layers : listed) {
      if (listed_ ? !listed.Contains(layer) : layers.Contains(layer))
        SeparateFinding(kListing).Value("LayerName2", GOVLayerName(*layer));
    }
  }

 private:
  void Fields(GOVFields& f) override {
    f("CheckVisible", 0, checkVisible_);
    f("Visible", 1, visible_);
    f("CheckLayersPalette", 2, checkListed_);
    f("InLayersPalette", 3, listed_);
    choice_.Fields(f, "Not", {.pattern = 4, .all = 8, .expression = 9, .onlySelected = 10});
  }
  void CreateMessages() override {
    // The messages name the state that was found, which is the opposite of the required one: if
    // layers must be visible, the text says invisible.
    if (checkVisible_)
      Message(kVisibility).Constant("Visible", visible_ ? GOVLayerText::kInvisible : GOVLayerText::kVisible);
    if (checkListed_) Message(kListing).Constant("Present", listed_ ? kAbsent : kPresent);
  }

  static inline const GText kName{494280, "Check layer properties"};
  static inline const GText kOfAll{494290, "Check properties of all layers"};
  static inline const GText kOfNamed{494291, "Check properties of layers with name"};
  static inline const GText kVisibility{4310046, "Default visibility of layer %LayerName% is %Visible%"};
  static inline const GText kListing{4310047, "Layer %LayerName2% is %Present% in the layer configuration"};
  static inline const GText kPresent{494206, "present"};
  static inline const GText kAbsent{494207, "not present"};

  // The second flag of each pair counts only while the first is set. By default layers must be
  // visible and their listing is not tested.
  bool checkVisible_ = true, visible_ = true, checkListed_ = false, listed_ = false;
  GOVLayerChoice choice_{true, true};
};

const GOVRegistration<GOVCheckOCVisibility> kRegisterCheckOCVisibility;
