/*
 * Exchanges colour spaces while the numbers of the colours stay the same. ChangeColorSpace finds
 * the ultimate base space, gets its successor through GetNewSpace and rebuilds any palette or
 * other space that stood on the old base. When the ranges differ, GetNewSpace files the old ones
 * under the new space, and that entry later tells ChangeColorSpace and Replaced that palettes and
 * images need adjusting.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeTagging.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GAObject.h"

namespace {

class SameNumbersFunction final : public GOComputedFunction {
 public:
  SameNumbersFunction(const GOColorSpaceResource& from, const GOColorSpaceResource& to)
      : GOComputedFunction(GORangesOfSpace(from), GORangesOfSpace(to)) {}
  // The input goes out unconverted; only the ranges given to the constructor differ between the
  // two sides.
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = in; }
};

}  // namespace

void GOVChangeTagging::FieldsChanged() {
  SetSides(GOVSidesOf(state_ != kNoColors && state_ != kStrokeOnly, state_ != kNoColors && state_ != kFillOnly));
}

GOColorSpaceRef GOVChangeTagging::CreateTwinSpace(const GOColorSpaceResource& space) {
  const GAArray original = space.GetArray(), twin(original.GetDoc(), kGAIndirect);
  for (std::int32_t i = 0; i < original.GetCount(); ++i) {
    GAObject element = original.GetAt(i);
    element.CopyIntoDoc(twin.GetDoc());
    twin.Append(element);
  }
  return GOObjectFactory::GetInstance()->CreateColorSpace(twin);
}

GOColorSpaceRef GOVChangeTagging::GetNewSpace(const GOColorSpaceRef& space) {
  // Null answers are remembered too, so a space that stays is not looked up again through
  // FindNewSpace.
  if (const auto known = work_->newSpaces.find(space); known != work_->newSpaces.end()) return known->second;
  GOColorSpaceRef result = FindNewSpace(*space);
  // The copy gives oldRanges a key of its own: the same new space may also serve colours whose
  // ranges already fit. Device spaces are left out, since they are names and not arrays that could
  // be copied.
  if (result && !result->IsDevice() && GORangesOfSpace(*result) != GORangesOfSpace(*space)) {
    result = CreateTwinSpace(*result);
    work_->oldRanges[result] = GORangesOfSpace(*space);
  }
  return work_->newSpaces[space] = result;
}

GOVEdit::Result GOVChangeTagging::ChangeColorSpace(GOColorSpaceResource& space) {
  if (space.GetFamily() == GOColorSpaceResource::kShadingPattern) return kUnchanged;  // it follows its shading
  // Palettes and uncoloured patterns would not follow a device space, which is shared and no part of theirs.
  const GOColorSpaceRef old(&space), base = space.GetUltimateBaseSpace();
  GOColorSpaceRef result = base ? GetNewSpace(base) : nullptr;
  if (result && base != old) {
    const SameNumbersFunction same(*base, *result);
    result = GORebuildSpace(old, result, work_->oldRanges.contains(result) ? &same : nullptr);
  }
  return result ? Replace(space, *result) : kUnchanged;
}

GOVEdit::Result GOVChangeTagging::Replaced(GOElement& element) {
  GOImageInterface* const image = GOVPaints(element).GetImage();
  if (!image || image->IsImageMask()) return Changed();
  const auto ranges = work_->oldRanges.find(image->GetColorSpace());
  // Without a Decode array, samples spread over the ranges of the space. If those went from
  // -100..100 to -128..127, the sample 255 would change from 100 to 127, so the old ranges are
  // written out as Decode. An image with its own Decode already fixes its numbers.
  if (GTable<double> decode; ranges != work_->oldRanges.end() && !image->GetDecode(decode)) {
    work_->images.Change(
        *image, [&] { return image->SetDecode(ranges->second), true; }, GOVImageMemo::kSamples);
  }
  return Changed();
}
