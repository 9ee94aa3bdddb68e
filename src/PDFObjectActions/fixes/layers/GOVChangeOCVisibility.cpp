/*
 * Collects the chosen layers while they are visited and changes the default configuration once,
 * when the document ends. ChangeOCGroup just notes a selected layer in choice_ and reports no
 * change. EndVisitDocument then asks choice_ for the layers that count, switches them, and removes
 * them from the list or appends them, as the settings say. The list is a tree that is edited in
 * memory and needs WriteOrder afterwards. EndRun passes the end of a run on to choice_, which
 * holds what was noted.
 */
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectActions/support/layers/GOVLayerTexts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVPageLooks.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Shows or hides layers in the default configuration, and puts them into its list or takes them out.
class GOVChangeOCVisibility final : public GOVClass<GOVChangeOCVisibility, GOVDefaultChange> {
 public:
  GOVChangeOCVisibility()
      : GOVClass({.id = 4362,
                  .name = kName,
                  .certify = GOVCertify::kOptionalContent,
                  .kinds = GOVKinds::kDocument,
                  .needs = GOVFacts::kLayers,
                  .changes = GOVFacts::kLayers | GOVFacts::kShownLayers}) {
    Ready();
  }
  GString GetDescription() const override { return choice_.Pick(kName, kOfAll, kOfNamed).ToString(); }
  void EndRun() override { choice_.EndRun(); }
  Result ChangeOCGroup(GOOCGroup& layer) override {
    choice_.NoteSelected(layer);
    return kUnchanged;
  }

  void EndVisitDocument(GODocument& document) override {
    const GTable<GOOCGroup*> layers = choice_.GetLayers(document);
    // Must stand before the properties are dereferenced.
    if (layers.IsEmpty()) return;
    GOOCProperties& properties = *document.GetOCProperties();
    GOOCConfigDict& config = properties.GetDefaultConfig();
    const bool switched = changeVisible_ && Switch(config, layers);
    // A configuration that has a list gets the chosen layers added. One without a list gets the
    // layers of the whole document: with A, B and C and only B chosen, all three are appended.
    bool reordered = false;
    if (changeListed_ && !listed_) reordered = RemoveGroupsFromOrder(config.GetOrder(), layers);
    // PDF/A and PDF/X want a list with all layers or none.
    if (changeListed_ && listed_)
      reordered = AppendToOrder(config, config.HasOrder() ? layers : properties.GetGroups());
    if (reordered) config.WriteOrder();
    // The visits of the layers returned kUnchanged and this method returns nothing, so the change
    // has to be logged by hand.
    if (switched || reordered) GOVChangeLogger::GetCurrent().LogChange(*this);
  }

 private:
  void Fields(GOVFields& f) override {
    f("ChangeVisible", 1, changeVisible_);
    f("Visible", 2, visible_);
    f("ChangeLayersPalette", 3, changeListed_);
    f("InLayersPalette", 4, listed_);
    choice_.Fields(f, "NotContains", {.pattern = 5, .all = 9, .expression = 10, .onlySelected = 11});
  }
  void CreateMessages() override {
    // The new state is the same for all layers of a run, so it goes into the message as a
    // constant; the layer's name comes with each finding.
    Message(kSwitched).Constant("Visible", visible_ ? GOVLayerText::kVisible : GOVLayerText::kInvisible);
  }

  bool Switch(GOOCConfigDict& config, const GTable<GOOCGroup*>& layers) {
    bool changed = false;
    GOOCGroupStateMap printed;
    config.GetPrintedStates(printed);
    for (const GOOCGroup* layer : layers) {
      // When hiding, the default state is not enough: a layer that is off by default but on in
      // print would show on paper, so it is set to off explicitly as well.
      const bool comesBack = !visible_ && printed.at(layer);  // on paper
      if (config.IsGroupOn(*layer) == visible_ && !comesBack) continue;
      config.SetGroupState(*layer, visible_);
      // Keeps the map in step, so that a layer that occurs twice is not switched and reported
      // again.
      printed.at(layer) = visible_;
      SeparateFinding(kSwitched).Value("LayerName", GOVLayerName(*layer));
      changed = true;
    }
    return changed;
  }

  // What stands below a layer takes its place.
  bool RemoveGroupsFromOrder(GOOCOrderNode& node, const GTable<GOOCGroup*>& layers) {
    bool changed = false;
    // The children are moved out first, since AddChild refills node.children while the loop runs.
    std::vector<std::unique_ptr<GOOCOrderNode>> former = std::move(node.children);
    node.children.clear();
    for (std::unique_ptr<GOOCOrderNode>& child : former) {
      // Goes down first, so what is lifted from a removed layer has been cleaned already. With A
      // above B above C and A and B to remove, C moves up to A, then to A's parent.
      changed |= RemoveGroupsFromOrder(*child, layers);
      // Nodes without a layer are headings and stay, even if nothing is left below them.
      if (!child->group || !layers.Contains(child->group)) {
        node.AddChild(std::move(child));
        continue;
      }
      SeparateFinding(kRemoved).Value("LayerName2", GOVLayerName(*child->group));
      for (std::unique_ptr<GOOCOrderNode>& below : child->children) node.AddChild(std::move(below));
      changed = true;
    }
    return changed;
  }

  bool AppendToOrder(GOOCConfigDict& config, const GTable<GOOCGroup*>& layers) {
    const GString label = kRecovered.ToString();
    GOOCOrderNode* heading = nullptr;
    std::unordered_set<const GOOCGroup*> listed;
    for (GOOCOrderIterator nodes(config.GetOrder()); nodes.Next();) {
      listed.insert(nodes.Get().group);
      // A heading with this label from an earlier run is used again instead of adding a second
      // one.
      if (!nodes.Get().group && nodes.Get().label == label) heading = &nodes.Get();
    }
    bool changed = false;
    for (GOOCGroup* layer : layers) {
      // The insertion fails for layers that the list has and for repeated ones, so each is
      // appended once at most.
      if (!listed.insert(layer).second) continue;
      // The heading is made when the first layer needs it, so no empty heading appears.
      if (!heading) {
        heading = &config.GetOrder().AddChild(std::make_unique<GOOCOrderNode>());
        heading->label = label;
      }
      heading->AddChild(std::make_unique<GOOCOrderNode>()).group = layer;
      SeparateFinding(kAppended).Value("LayerName2", GOVLayerName(*layer));
      changed = true;
    }
    return changed;
  }

  static inline const GText kName{494200, "Change layer properties"};
  static inline const GText kOfAll{494296, "Change properties of all layers"};
  static inline const GText kOfNamed{494297, "Change properties of layers with name"};
  static inline const GText kRecovered{494208, "Recovered Layers"};
  static inline const GText kSwitched{4310040, "Changed default visibility of layer %LayerName% to %Visible%"};
  static inline const GText kAppended{4310041, "Appended layer %LayerName2% to layer configuration"};
  static inline const GText kRemoved{4310498, "Removed layer %LayerName2% from layer configuration"};

  bool changeVisible_ = true, visible_ = true, changeListed_ = true, listed_ = true;
  GOVLayerChoice choice_{true, true};
};

const GOVRegistration<GOVChangeOCVisibility> kRegisterChangeOCVisibility;
