#pragma once

#include <cmath>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/core/GOVDefault.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "renderer/painting/GprClipManager.h"
#include "renderer/painting/GprRendering.h"
#include "renderer/pixels/GprCompositing.h"

class GOImageInterface;
class GOLineState;
class GOSoftMaskDict;
class GOTilingColorSpace;
class GOType3GlyphContent;
struct GprCellGrid;

// The colour of objects that have none of their own: those of an uncoloured pattern's cell and of a glyph.
struct GprPatternPaint {
  GOColor color;
  GOConversionSettings colorState;
  GMatrix patternBase;         // where it is a pattern
  bool onlyInherited = false;  // it holds only until a colour is set
};

// All that says how the fill or the stroke of an element is painted.
struct GprPaint {
  bool IsPattern() const { return color && color->HasColorSpace() && !color->GetColorSpace()->IsNonPattern(); }

  const GOColor* color = nullptr;  // borrowed
  GOConversionSettings colorState;
  GprPaintMode mode;
  std::vector<double> channels;  // of a flat colour in the blender's layer; none: it paints nothing
  GMatrix patternBase;           // from the space that a pattern's matrix leads to, to the device
  double smoothness = 0;
  bool overprints = false;
  GprColorSetup::Greys greys = GprColorSetup::kGreysInBlack;
};

// Paints the objects of one content, at one place, on a layer. Forms, groups, pattern cells, glyphs and soft masks each
// get a blender of their own. It borrows all that it is given. Each kind of object has a unit: GprPaintPath,
// GprPaintText and so on.
class GprObjectBlender final : public GOVDefault {
  static constexpr GRect kEverywhere{-HUGE_VAL, -HUGE_VAL, HUGE_VAL, HUGE_VAL};
  static constexpr GRect kNowhere{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};

 public:
  // What a content takes over from the one that draws it, beyond the state in which it was parsed.
  struct Inherited {
    // Its objects are painted with whatever uses it, unless their layers hide them.
    bool paintUnselected = false;
    // Null: its objects have colours of their own.
    struct Paints {
      const GprPatternPaint *ofFills = nullptr, *ofStrokes = nullptr;
    } paints = {};
    bool isShape = false;         // a glyph that only tells where the text's colour goes
    double thinnestLine = 1;      // in pixels of the layer
    GRect clipBox = kEverywhere;  // on the device, around what clips the forms that it stands in
    // A pattern that was set before a form keeps its place inside it.
    struct Pattern {
      const GOColorSpaceResource* space = nullptr;
      GMatrix base;
    } fillPattern = {}, strokePattern = {};
    // What a glyph's objects have of its text where they set nothing themselves. The default record: nothing.
    GOStateRef<GOTransparencyState> transparency = GOGraphicsState::GetDefaultInstance().GetTransparencyState();
    // For objects without one of their own.
    struct SoftMask {
      GOSoftMaskDict* mask = nullptr;
      GMatrix toDevice;
    } softMask = {};
  };

  // Nothing is painted outside `clip` and `area`; `toDevice` leads there from the content's space.
  GprObjectBlender(GprRendering& rendering, GprLayer& target, GprScanlinesRef clip, const GIntRect& area,
                   const GMatrix& toDevice, const Inherited& inherited);

  void PaintContent(GOContent& content);
  GprSoftMask RenderSoftMask(GOSoftMaskDict& mask, const GMatrix& toDevice, bool alphaIsShape, const GIntRect& area);

  void VisitPath(GOPath& path) override;
  void VisitText(GOText& text) override;
  void VisitImage(GOImage& image) override;
  void VisitInlineImage(GOInlineImage& image) override;
  void VisitShading(GOShading& shading) override;
  void BeginForm(GOForm& form) override;
  GOProcessingStrategy& GetProcessingStrategy() override { return rendering_.strategy; }
  GExceptionHandler& GetExceptionHandler() override { return rendering_.exceptionHandler; }

 private:
  using Region = GprRendering::Region;
  enum class Nested { kPlainForm, kGroup, kSoftMask, kCell, kGlyph, kColoredGlyph };
  // For a content that this one draws. `state`: of the text, or else the one in which the content begins.
  Inherited GetInheritedBy(Nested kind, const GOGraphicsState& state, const Inherited::SoftMask& softMask,
                           const Inherited::Paints& paints) const;
  GOStateRef<GOTransparencyState> GetTransparency(const GOElement& element) const;
  Inherited::SoftMask GetSoftMask(const GOElement& element) const;
  GRect GetClipBox(const GOElement& element) const;

  // The beginning of every visit: an element's clip, and the pixels that are left for it.
  struct Opening {
    GprScanlinesRef clip;
    GIntRect bounds;
  };
  Opening Open(const GOElement& element);
  void Clip(GprScanlines& coverage, const GprScanlines& clip);

  // Around what it may paint, in the content's space.
  GRect Measure(GOElement& element);
  static GRect MeasurePath(const GOPath& path);
  GRect MeasureText(const GOText& text);
  static GRect MeasureLine(const GOText& text);
  GRect MeasureGlyph(GOType3GlyphContent& glyph);
  static GRect Widened(const GRect& box, double margin) {
    return {box.x0 - margin, box.y0 - margin, box.x1 + margin, box.y1 + margin};
  }

  // `area` holds all that the element paints.
  GprPaintMode MakePaintMode(const GOElement& element, bool isFill, const GIntRect& area, bool withSoftMask = true);
  GprPaint MakePaint(const GOElement& element, const GOColor& color, GOColorUse use, bool isFill, const GIntRect& area);
  // For an element with many colours, which are in that space.
  GprPaint MakeLayerPaint(const GOElement& element, const GOColorSpaceRef& space, const GIntRect& area,
                          bool withSoftMask = true);
  void PaintColor(const GprScanlines& coverage, const GprPaint& paint, GprLayer& target);
  // Converts it to the target's channels; without a coverage all of it is painted.
  void PaintLayer(const GprScanlines* coverage, const GprLayer& source, const GOConversionSettings& colorState,
                  const GprPaintMode& mode, GprLayer& target,
                  GprColorSetup::Greys greys = GprColorSetup::kGreysInBlack);
  // For a group that is not isolated.
  static GprLayerInfo MakeGroupInfo(GprLayer& target, bool knockout);

  GprLineSettings GetLineSettings(const GOLineState& line) const;
  void PaintFillAndStroke(const GprScanlines& fill, const GprPaint& fillPaint, const GprScanlines& stroke,
                          const GprPaint& strokePaint);

  bool IsGroup(const GOText& text) const;
  void PaintTextAsGroup(const GOText& text, const Opening& opening);
  void PaintText(const GOText& text, const Opening& opening);
  void PaintGlyphs(const GOText& text, const Opening& opening);
  void TextPaintType3(const GOText& text, const Opening& opening);

  void PaintImage(GOImageInterface& image);

  void PaintShading(const GprScanlines& coverage, GOShadingResource& shading, const GMatrix& shadingToDevice,
                    bool paintBackground, const GprPaint& paint, GprLayer& target);
  void PaintTiling(const GprScanlines& coverage, const GprPaint& paint, GprLayer& target);
  // `part` of the layout's bounds is needed.
  std::shared_ptr<const GprTile> FindTile(GOTilingColorSpace& pattern, const GprCellGrid& grid,
                                          const GprTile::Layout& layout, const GIntRect& part, Inherited inherited,
                                          const GprLayerInfo& info);

  GprSoftMask FindSoftMask(const Inherited::SoftMask& softMask, bool alphaIsShape, const GIntRect& area);
  // The form's content on a layer that it has to itself.
  void RenderNested(GOForm& form, GprLayer& layer, GprScanlinesRef clip, const GMatrix& toDevice,
                    const Inherited& inherited, bool isSoftMask = false);

  GprRendering& rendering_;
  GprLayer& targetLayer_;
  const GIntRect deviceRect_;
  const GMatrix toDevice_;
  const Inherited inherited_;
  GprClipManager clipManager_;
  // An element for which the whole layer is a group, and how it is painted inside.
  struct {
    const GOElement* element = nullptr;
    GOStateRef<GOTransparencyState> transparency = GOGraphicsState::GetDefaultInstance().GetTransparencyState();
  } grouped_;
};

// Whether it has an inverse that can be worked with.
bool GprIsRegular(const GMatrix& matrix);
