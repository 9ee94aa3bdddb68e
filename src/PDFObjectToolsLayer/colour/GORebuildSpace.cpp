/*
 * Puts a new base under palettes, patterns and shadings. GORebuildSpace goes down through a
 * pattern to the space below it and wraps the new space again on the way back; a null from below
 * ends the whole rebuild. For shading patterns it calls GORebuildShading, which calls it in turn
 * for the shading's own space. The converter decides throughout whether numbers are kept under the
 * new base or recalculated for it.
 */
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"

#include <map>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "PDFObjectToolsLayer/images/GOImageFilters.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GADocMessages.h"

namespace {

// The factory keeps every colour space, so the thousand colours of one pattern must not make a thousand.
class PaintedPatterns final : private GReceiver<GADoc> {
 public:
  PaintedPatterns() { Subscribe(kGAStateGoes); }

  GOColorSpaceRef& Get(const GOColorSpaceResource& cell, const GOColorSpaceResource& space) {
    // A new pair gets an empty entry, which the caller fills through the reference. Later
    // insertions into a std::map leave that reference valid, but Receive ends it.
    return patterns_[{cell.GetCreationNumber(), space.GetCreationNumber()}];
  }

 private:
  // The keys are creation numbers and don't tell the document, so everything is dropped whichever
  // document the signal is for.
  void Receive(std::intptr_t, const GADoc&) override { patterns_.clear(); }

  std::map<std::pair<std::uint32_t, std::uint32_t>, GOColorSpaceRef> patterns_;
};

GOColorSpaceRef RebuildPalette(const GOIndexedSpace& space, const GOColorSpaceRef& base, const GFunction* converter) {
  const GADoc doc = space.GetObject().GetDoc();
  if (converter) {
    GOImageFunctionFilter filter(*converter, GOSpaceInDocument(base, doc));
    return space.FilterIndexedPalette(filter);
  }
  const GOColorSpaceRef old = space.GetBaseSpace();
  // The lookup data are taken over byte for byte, so the component counts must agree. A full RGB
  // palette has 256 * 3 = 768 bytes, which a base of four components would divide into the wrong
  // colours.
  if (!old || old->GetComponentCount() != base->GetComponentCount()) return {};
  return GOObjectFactory::GetInstance()->CreateIndexedSpace(doc, *GOSpaceInDocument(base, doc), space.GetHival(),
                                                            space.GetLookupData());
}

}  // namespace

GOColorSpaceRef GORebuildSpace(const GOColorSpaceRef& space, const GOColorSpaceRef& base, const GFunction* converter) {
  if (!space || !base || space->As<GOTilingColorSpace>()) return {};
  if (const auto* indexed = space->As<GOIndexedSpace>()) return RebuildPalette(*indexed, base, converter);
  if (const auto* pattern = space->As<GOShadingColorSpace>()) {
    const GOShadingRef shading = GORebuildShading(*pattern->GetShading(), base, converter);
    return shading ? GOPatternWithShading(*pattern, *shading) : nullptr;
  }
  const auto* pattern = space->As<GOUncoloredTilingColorSpace>();
  if (!pattern && !space->As<GOTilingBaseSpace>()) {
    // A plain space is replaced by the base. With a converter the counts may differ, since the
    // numbers will be recalculated.
    return converter || space->GetComponentCount() == base->GetComponentCount() ? base : nullptr;
  }
  // The space below a pattern may be Indexed, and then this call rebuilds its palette.
  const GOColorSpaceRef inner = GORebuildSpace(space->GetBaseSpace(), base, converter);
  if (!inner) return {};
  if (pattern) return GOPatternWithUnderlyingSpace(*pattern, inner);
  const GADoc doc = space->GetObject().GetDoc();
  return GOObjectFactory::GetInstance()->CreatePatternSpace(doc, *GOSpaceInDocument(inner, doc));
}

GOColor GORebuildColor(const GOColor& color, const GOColorSpaceRef& base, const GFunction* converter) {
  const GOColorSpaceRef space = GORebuildSpace(color.GetColorSpace(), base, converter);
  // A colour without a value gets just the new space. If there is no space either, the caller sees
  // the failure by that.
  if (!space || !color.GetValue()) return GOColor(space);
  // For a pattern the space below it tells whether the value is an index. An index of 7 stays 7,
  // because the palette entry behind it has already been converted; sending it through the
  // converter would treat it as a colour.
  const bool isIndex = (space->IsNonPattern() ? space : space->GetBaseSpace())->As<GOIndexedSpace>();
  if (!converter || isIndex) return {space, color.View()};
  GTable<double> in, out;
  color.GetValue()->GetComponents(in);
  converter->Evaluate(in, out);
  GOColor result(space, out);
  // Converted numbers that give no value in the new space count as a failure, so the answer then
  // has no space either.
  return result.GetValue() ? result : GOColor();
}

GOShadingRef GORebuildShading(const GOShadingResource& shading, const GOColorSpaceRef& base,
                              const GFunction* converter) {
  if (!shading.GetImplementation()) return {};
  const GOColorSpaceRef old = shading.GetColorSpace();
  // A shading in an Indexed space holds indices, so it takes the way below, where the converter
  // works on the palette alone. Other shadings hold colours that have to be converted themselves.
  if (converter && !old->As<GOIndexedSpace>()) return GOConvertShading(shading, base, *converter);
  const GOColorSpaceRef space = GORebuildSpace(old, base, converter);
  // Copied only once the new space exists, so a failed rebuild makes no copy.
  const GOShadingRef copy = space ? shading.CopyForColorSpace() : nullptr;
  return copy && copy->SetColorSpace(GOSpaceInDocument(space, shading.GetObject().GetDoc())) ? copy : nullptr;
}

GOColorSpaceRef GOPatternWithShading(const GOShadingColorSpace& pattern, const GOShadingResource& shading) {
  const GADict copy = GOCopyDict(pattern.GetDict(), kGAIndirect);
  GAObject object = shading.GetObject();
  // The shading may come from another document, so it is brought into that of the copied pattern
  // before the dictionary refers to it.
  object.CopyIntoDoc(copy.GetDoc());
  copy.Put("Shading"_name, object);
  return GOObjectFactory::GetInstance()->CreateColorSpace(copy);
}

GOColorSpaceRef GOPatternWithUnderlyingSpace(const GOUncoloredTilingColorSpace& pattern, const GOColorSpaceRef& space) {
  const GSharedObject<GOTilingColorSpace> cell = pattern.GetPattern();
  if (!cell) return {};
  // This is a reference into the cache: the assignment at the end stores the new space for the
  // next call. If something throws before that, the entry stays empty and the next call builds it
  // anew.
  GOColorSpaceRef& result = GOKeptUntilStop<PaintedPatterns>().Get(*cell, *space);
  if (result) return result;

  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  const GADoc doc = cell->GetObject().GetDoc();
  const GAKeepModifiedScope unmodified(doc);  // until an object paints with it
  const GAArray array(doc);
  array.Append(GAName(doc, "UncoloredPattern"_name));
  array.Append(cell->GetObject());
  GAObject patternSpace = factory.CreatePatternSpace(doc, *GOSpaceInDocument(space, doc))->GetObject();
  patternSpace.CopyIntoDoc(doc);
  array.Append(patternSpace);
  return result = factory.CreateColorSpace(array);
}
