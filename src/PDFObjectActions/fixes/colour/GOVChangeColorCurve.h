#pragma once

#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "BasicFrameworkCoreLayer/images/GImageChannelDataRemap.h"
#include "PDFObjectActions/support/colour/GOColorCurve.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"
#include "pdf-core/objects/GAObject.h"

class GOColor;

// Sends the components of colours, images, palettes and shadings through tone curves. A channel has a curve of its own
// under its name ("BuiltIn-Cyan", "Spot-Gold", see GOPrefixedColorantNames), and after that the "Combined-" ones that
// cover it. The curves are no parameters.
class GOVChangeColorCurve final : public GOVClass<GOVChangeColorCurve, GOVDefaultChange> {
 public:
  // The IDs, by the curves that a new one holds; they are all the identity.
  enum Variant : std::int32_t { kNoCurves = 4794, kGray = 4809, kRGB, kLab, kCMYK, kSeparations };
  static constexpr char kCombinedRGB[] = "Combined-RGB", kCombinedCMYK[] = "Combined-CMYK";
  static constexpr char kCombinedAll[] = "Combined-All";      // inks that have a curve of their own
  static constexpr char kCombinedOther[] = "Combined-Other";  // those that have none

  explicit GOVChangeColorCurve(Variant variant = kNoCurves);
  void SetCurve(const GBuffer& name, const GOColorCurve& curve);

  GString GetName() const override;
  void BeginRun() override { work_.Reset(); }
  void EndRun() override { work_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  Result ChangeColorSpace(GOColorSpaceResource& space) override;
  Result ChangeShadingResource(GOShadingResource& shading) override;

 private:
  using Curves = GDict<GBuffer, GOColorCurve>;
  using Functions = GTable<const GFunction*>;  // one for each component; null where no curve applies
  struct Work {
    std::unordered_map<GBuffer, std::shared_ptr<const GFunction>> channels;
    std::unordered_map<GOColorSpaceRef, Functions> spaces;
    std::unordered_map<const GFunction*, GImageChannelDataRemap::Curve> tables;
    std::unordered_set<GAObject> made;  // palettes and shadings that have gone through the curves
    GOVImageMemo images;
  };

  void Fields(GOVFields& f) override;
  void ConvertOldSettings(GOVFields& f);
  void PutCurve(const GBuffer& name, const GOColorCurve& curve);
  bool HasCurve(const char* name) const { return curves_.Contains(GBuffer(name)); }

  // GOVChangeColorCurveFunctions.cpp
  GTable<GBuffer> ListCurvesOfChannel(const GBuffer& channel) const;
  const GFunction* GetChannelFunction(const GBuffer& channel);
  // Of the ultimate base space; empty when no curve applies to it.
  const Functions& GetSpaceFunctions(const GOColorSpaceResource& space);
  const GImageChannelDataRemap::Curve& GetLookupTable(const GFunction& function);

  // GOVChangeColorCurveApply.cpp
  bool ApplyToColor(GOColor& color);
  bool ChangeImageData(GOImageInterface& image);
  Result Replace(const GOResource& old, const GOResource* replacement);

  Curves curves_;
  GTable<GBuffer> names_;  // of the curves, in the order in which they came and are stored
  GOVWork<Work> work_;
};
