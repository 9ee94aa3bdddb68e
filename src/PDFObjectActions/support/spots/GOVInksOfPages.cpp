/*
 * Collects the inks of a document's pages in one walk, so that one object can answer many lookups.
 * Names come from Separation and DeviceN arrays, definitions from Separation arrays alone, and
 * both are filed under decoded text. Color spaces are built from the stored arrays only when a
 * lookup asks for them. Two further functions supply an ink: one looks for a process ink before
 * making it, the other derives a Separation space from a DeviceN mixture.
 */
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectActions/support/spots/GOVSpotNames.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"
#include "pdf-core/graph/GAProcessing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

class GOVInksOfPages::Collector final : public GAVisitor {
 public:
  explicit Collector(GOVInksOfPages& inks) : inks_(inks) {}

  void VisitArray(const GAArray& array) override {
    constexpr std::int32_t kEntries = 4;
    // A Separation array has exactly four entries, while DeviceN may add a fifth for attributes,
    // so only shorter arrays are dropped here.
    if (array.GetCount() < kEntries) return;
    const GAObject names = array.GetAt(1);
    if (names.Is(kGAName) && GAIsName(array.GetAt(0), "Separation"_name)) {
      for (const GString& text : AddName(names)) {
        // A Separation array of another length still counts as a name in use, but is not offered
        // as a definition.
        if (array.GetCount() == kEntries) inks_.spaces_[text].push_back(array);
      }
    } else if (names.Is(kGAArray) && GAIsName(array.GetAt(0), "DeviceN"_name)) {
      GAArrayIterator each(GAArray::FromObject(names));
      for (GAObject name; each.Next(name);) {
        if (name.Is(kGAName)) AddName(name);
      }
    }
  }

 private:
  // Answers all texts that the name may stand for.
  GTable<GString> AddName(const GAObject& object) {
    const GBuffer name = GAName::FromObject(object).GetName().GetText();
    GTable<GString> texts = GOTextMatch::DecodeCandidates(name);
    // The bytes are filed under each text they may stand for, so one text can gather several
    // spellings. `HasNamesake` relies on this.
    for (const GString& text : texts) inks_.names_[text].insert(name);
    return texts;
  }

  GOVInksOfPages& inks_;
};

GOVInksOfPages::GOVInksOfPages(const GADoc& doc) {
  Collector collector(*this);
  GADeepProcessingStrategy strategy;
  doc.GetRoot().Get("Pages"_name).Traverse(collector, strategy);
}

namespace {

GSharedObject<GOSeparationSpace> FindSound(const std::vector<GAArray>& arrays,
                                           const std::function<bool(const GOSeparationSpace&)>& test) {
  GSharedObject<GOSeparationSpace> found;
  for (const GAArray& array : arrays) {
    // An array that can't be built or doesn't pass leaves `found` null, and the next definition of
    // the same ink is tried.
    GTry([&] {
      const auto space = GOSpaceAs<GOSeparationSpace>(GOObjectFactory::GetInstance()->CreateColorSpace(array));
      const bool hasLook = space && space->GetAlternateSpace() && space->GetTintTransform();
      if (hasLook && test(*space)) found = space;
    });
    if (found) break;
  }
  // Comes after the loop, so the test has judged the space before this is set.
  if (found && found->GetAlternateSpace()->IsDevice()) found->SetHasDefaultAlternate();
  return found;
}

}  // namespace

GSharedObject<GOSeparationSpace> GOVInksOfPages::Find(const GBuffer& name,
                                                      const std::function<bool(const GOSeparationSpace&)>& test) const {
  // A name that can be read in several ways is tried in each of them, until one has a definition
  // that passes.
  for (const GString& text : GOTextMatch::DecodeCandidates(name)) {
    const auto named = spaces_.find(text);
    if (named == spaces_.end()) continue;
    if (const auto found = FindSound(named->second, test)) return found;
  }
  return {};
}

GSharedObject<GOSeparationSpace> GOVInksOfPages::FindAny(
    const std::function<bool(const GOSeparationSpace&)>& test) const {
  // An ink whose definitions all fail gives way to the next one in the map.
  for (const auto& [name, arrays] : spaces_) {
    if (const auto found = FindSound(arrays, test)) return found;
  }
  return {};
}

bool GOVInksOfPages::HasNamesake(const GBuffer& name) const {
  const auto named = names_.find(GOVSpotNameText(name));
  // True if some other spelling shares the text. With this name and one other, 2 > 1 holds; with
  // this name alone, 1 > 1 doesn't; if only another spelling is there, 1 > 0 holds.
  return named != names_.end() && named->second.size() > named->second.count(name);
}

GOColorSpaceRef GOVFindOrMakeProcessInk(const GADoc& doc, std::int32_t plate) {
  // Each call walks the whole page tree; whoever needs several plates does better to keep one
  // `GOVInksOfPages`.
  const GOColorSpaceRef known = GOVInksOfPages(doc).Find(GOProcessColorantName(plate));
  return known ? known : GOCreateProcessSeparationSpace(doc, plate, {});
}

GSharedObject<GOSeparationSpace> GOVMakeInkOfMixture(const GADoc& doc, const GODeviceNSpace& mixture,
                                                     const GBuffer& colorant, const GBuffer& name) {
  GOColorSpaceResource::ColorSpaceType family = GOColorSpaceResource::kNoFamily;
  GTable<double> bare, full;
  bool hasNone = false;
  const auto getLook = [&](const GBuffer& shown, GTable<double>& look) {
    // Both looks need one value for each component of the alternate space, as the loop below reads
    // them in pairs by the same index.
    return mixture.GetColorantAlternateValue(shown, family, look, hasNone, /*skipIfCMYK=*/false) &&
           look.GetCount() == mixture.GetAlternateSpace()->GetComponentCount();
  };
  if (!getLook(GBuffer(), bare) || !getLook(colorant, full)) return {};
  GTable<GPair<double, double>> outputs;
  // The tint runs in a straight line from the mixture's look without ink to that with this
  // colorant in full. If a component is 0 bare and 0.8 in full, a tint of half gives 0.4.
  for (std::int32_t i = 0; i < full.GetCount(); ++i) outputs.Append({bare[i], full[i]});
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  GAObject alternate = mixture.GetAlternateSpace()->GetObject();
  // The mixture may belong to another document, so its alternate space has to be brought into this
  // one before the new array takes it up.
  alternate.CopyIntoDoc(doc);
  const GAArray space(doc, kGAIndirect);
  // The order of these four entries is fixed by the PDF format: family, ink name, alternate space,
  // tint transform.
  space.Append(GAName(doc, "Separation"_name));
  space.Append(GAName(doc, name));
  space.Append(alternate);
  space.Append(factory.CreateLinearSampledFunction(doc, {}, outputs)->GetObject());
  return GOSpaceAs<GOSeparationSpace>(factory.CreateColorSpace(space));
}
