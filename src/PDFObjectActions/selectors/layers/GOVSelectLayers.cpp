/*
 * Selects layers by a name pattern or by their processing-step metadata, and the contents of
 * layers chosen by name. GOVSelectLayersByName answers from a table that it fills when it meets a
 * layer not yet in it. GOVSelectContentsByLayerName makes no tests of its own: it expands into
 * that selector followed by GOVSelectContentsFromLayer, which goes by the layers that are
 * selected, so the two must keep this order. GOVSelectLayersByProcessingStep works alone and reads
 * the dictionary of each layer it is asked about.
 */
#include "PDFObjectActions/selectors/layers/GOVSelectLayers.h"

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/layers/GOVLayerChoice.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOVSelectLayersByName::GOVSelectLayersByName(const GOOCProperties::NamePattern& pattern)
    : GOVClass({.id = 4817,
                .name = kName,
                .certify = GOVCertify::kOptionalContent,
                .barrier = GOVBarrier::kCloses,
                .needs = GOVFacts::kLayers}),
      pattern_(pattern) {
  Ready();
}

void GOVSelectLayersByName::Fields(GOVFields& f) { GOVDeclareLayerPattern(f, pattern_, "NotContains", 1, 5, 1); }

bool GOVSelectLayersByName::SelectOCGroup(GOOCGroup& layer) {
  if (!matching_->contains(&layer)) {  // added pages have brought it, or this is the first
    GOOCProperties& layers = *GOContextStack::GetCurrentDocument()->GetOCProperties();
    // Known layers are entered as false before the matches are set to true. As try_emplace leaves
    // existing entries alone, a refill for added pages keeps the answers already given.
    for (const GOOCGroup* other : layers.GetGroups()) matching_->try_emplace(other, false);
    for (const GOOCGroup* found : layers.FindGroupsByName(pattern_)) (*matching_)[found] = true;
  }
  // If the refill did not list this layer, operator[] enters it as false. It is then not selected,
  // and the next call for it finds an entry and does not search again.
  return (*matching_)[&layer];
}

// Selects layers by their names, with what lies in them.
class GOVSelectContentsByLayerName final : public GOVClass<GOVSelectContentsByLayerName, GOVDefaultSelect> {
 public:
  GOVSelectContentsByLayerName()
      : GOVClass({.id = 4363, .name = kName, .certify = GOVCertify::kOptionalContent, .barrier = GOVBarrier::kCloses}) {
    Ready();
  }
  void ExpandInto(GOVisitorList& list) const override {
    GOVScopes(list).Add(GOVSelectLayersByName(pattern_)).Add(GOVSelectContentsFromLayer()).Or();
  }

 private:
  void Fields(GOVFields& f) override {
    // Both numbers get constants on writing and are skipped on reading, so they carry no setting
    // of this selector.
    if (f.IsWriting()) {
      std::int32_t formerFirst = 0, formerSecond = 2;  // older readers expect them
      f(1, formerFirst);
      f(2, formerSecond);
    }
    GOVDeclareLayerPattern(f, pattern_, "NotContains", 3, 7, 2);
  }

  static inline const GText kName{494215, "Select objects in layers by name"};

  GOOCProperties::NamePattern pattern_{{}, true};
};

// Selects technical layers, such as those for cutting or varnish, by their metadata.
class GOVSelectLayersByProcessingStep final : public GOVClass<GOVSelectLayersByProcessingStep, GOVDefaultSelect> {
 public:
  GOVSelectLayersByProcessingStep()
      : GOVClass({.id = 4825, .name = kName, .certify = GOVCertify::kOptionalContent, .needs = GOVFacts::kLayers}) {
    Ready();
  }
  // The metadata must name the group and, if selectType_ is on, the type as well. With the
  // defaults, group 0 and type 0, a layer has to say Structural and Cutting; with selectType_ off,
  // Structural alone is enough.
  bool SelectOCGroup(GOOCGroup& layer) override {
    const GAObject metadata = layer.GetDictionary().Get("GTS_Metadata"_name);
    if (!metadata.Is(kGADict)) return false;
    const auto says = [&](const GInternedName& key, std::span<const std::string_view> names, std::int32_t code) {
      // The codes are stored settings, so one outside the table matches nothing instead of reading
      // past its end. kGroups has seven names, so group 6 is Varnish and group 7 is refused.
      if (code < 0 || code >= std::ssize(names)) return false;
      const GAObject said = GADict::FromObject(metadata).Get(key);  // some programs write names, others texts
      if (said.Is(kGAName)) return GAName::FromObject(said).GetName().View() == names[code];
      // A text is converted to UTF-8 before it is compared. Either way the match is exact,
      // including case.
      return said.Is(kGAString) && GAString::FromObject(said).GetText().ToUTF8() == names[code];
    };
    return says("GTS_ProcStepsGroup"_name, kGroups, group_) &&
           (!selectType_ || says("GTS_ProcStepsType"_name, kTypes, type_));
  }

 private:
  void Fields(GOVFields& f) override {
    f("Group", 0, group_);
    f("SelectType", 1, selectType_);
    f("Type", 2, type_);
  }

  static inline const GText kName{474530, "Select layers by processing step"};
  // By their codes.
  static constexpr std::string_view kGroups[] = {"Structural", "Dimensions", "Braille", "Legend",
                                                 "Positions",  "White",      "Varnish"};
  // The position of a name is its stored code, here as in kGroups: Cutting is 0 and Creasing is 3.
  // Inserting or reordering names would change the meaning of saved selectors.
  static constexpr std::string_view kTypes[] = {"Cutting",
                                                "PartialCutting",
                                                "ReversePartialCutting",
                                                "Creasing",
                                                "ReverseCreasing",
                                                "CuttingCreasing",
                                                "ReverseCuttingCreasing",
                                                "PartialCuttingCreasing",
                                                "ReversePartialCuttingCreasing",
                                                "Drilling",
                                                "Gluing",
                                                "SpotVarnish",
                                                "FoilStamping",
                                                "ColdFoilStamping",
                                                "Embossing",
                                                "Debossing",
                                                "Perforating",
                                                "Bleed",
                                                "VarnishFree",
                                                "InkFree",
                                                "InkVarnishFree",
                                                "Hologram",
                                                "Barcode",
                                                "ContentArea",
                                                "Custom",
                                                "CodingMarking"};

  std::int32_t group_ = 0, type_ = 0;
  bool selectType_ = true;
};

const GOVRegistration<GOVSelectLayersByName> kRegisterSelectLayersByName;
const GOVRegistration<GOVSelectContentsFromLayer> kRegisterSelectContentsFromLayer;
const GOVRegistration<GOVSelectContentsByLayerName> kRegisterSelectContentsByLayerName;
const GOVRegistration<GOVSelectLayersByProcessingStep> kRegisterSelectLayersByProcessingStep;
