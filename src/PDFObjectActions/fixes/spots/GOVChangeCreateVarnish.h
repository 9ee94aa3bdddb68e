#pragma once

#include <unordered_map>

#include "PDFObjectActions/support/state/GOVGroupsAround.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

class GOGraphicsState;
class GOImage;
class GOImageResource;

// Paints over each object once more in a spot colour that stands for a varnish: paths, texts and stencils by a copy,
// all else, and texts of coloured glyphs, by a rectangle, cut out like the picture that it covers. It has normal
// blending in any case: the process inks beneath stay as they are where the varnish overprints. In a knockout group it
// would take the place of the object: it fails where objects overlap there, and so it does where it would hide the
// plates beneath a group. What it adds counts as added last.
class GOVChangeCreateVarnish final : public GOVClass<GOVChangeCreateVarnish, GOVDefaultChange> {
 public:
  explicit GOVChangeCreateVarnish(const GBuffer& name = {}, bool overprint = false);
  void ExpandInto(GOVisitorList& list) const override;
  bool CheckSettings(GString& message) const override;
  void BeginRun() override { color_.Reset(), groups_.Reset(); }
  void EndRun() override { color_.Reset(), groups_.Reset(), masks_.Reset(), stencils_.Reset(); }
  Result ChangeElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  const GOColor& GetColor();
  std::unique_ptr<GOElement> MakeCopy(const GOElement& element);
  std::unique_ptr<GOElement> MakeRectangle(GOElement& element);
  GSharedObject<GOImageResource> FindStencil(const GOImage& picture);
  std::unique_ptr<GOElement> CutOut(std::unique_ptr<GOElement> varnish, const GOImage& picture);

  static inline const GText kName{410360, "Create varnish"};
  static inline const GText kFinding{4308112, "Created varnish"};
  static inline const GText kNoVarnishName{410364, "Line %1: No name of the varnish entered"};
  static inline const GText kReadout{308112, "Created varnish"};

  GBuffer varnishName_;
  bool overprint_;
  GOVWork<GOColor> color_;
  GOVWork<GOVGroupsAround> groups_;
  GOVWork<std::unordered_map<GAObject, GSharedObject<GOSoftMaskDict>>> masks_;      // by picture
  GOVWork<std::unordered_map<GAObject, GSharedObject<GOImageResource>>> stencils_;  // by picture
};
