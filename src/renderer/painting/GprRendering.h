#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/core/GOExceptionPolicies.h"
#include "PDFObjectLayer/core/GOProcessingStrategyDefault.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "renderer/GprBudget.h"
#include "renderer/PDFTools/ShadingFactory.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprStroker.h"
#include "renderer/inks/GprColorSetup.h"
#include "renderer/painting/GprGlyphCache.h"
#include "renderer/painting/GprImageCache.h"
#include "renderer/painting/GprTile.h"

class GOContentObject;
class GOElement;
class GprSampledImages;

// A picture with a part missing is worse than none: every failure ends the rendering.
class GprObjectBlenderExHandler final : public GODefaultExHandler {
 public:
  [[noreturn]] void HandleCurrentException() override { throw; }
};

// What all blenders of all bands of one rendered image share: tools, and all that is worth keeping. It borrows the
// inks.
struct GprRendering : GNonCopyable {
  // Holds a stream as being painted; throws GprCode::kUsesItself when it is so already, or too many others are. A soft
  // mask is a picture of its own, which may well show what is being painted under it: only masks must not meet again.
  class Nesting : GNonCopyable {
   public:
    Nesting(GprRendering& rendering, const void* stream, bool isSoftMask = false);
    ~Nesting() { rendering_.openStreams.pop_back(); }

   private:
    GprRendering& rendering_;
  };

  // A region for a while, with the storage that others have left in it.
  class Region : GNonCopyable {
   public:
    explicit Region(GprRendering& rendering);
    ~Region() { --rendering_.regionsInUse; }
    GprScanlines& operator*() const { return region_; }
    GprScanlines* operator->() const { return &region_; }

   private:
    GprRendering& rendering_;
    GprScanlines& region_;
  };

  struct KnownSoftMask {
    const void* source = nullptr;
    GMatrix toDevice;
    bool alphaIsShape = false;
    const void* blendingSpace = nullptr;
    GIntRect area;
    GprSoftMask mask;
  };

  GprRendering(const GprInkSet& inks, bool glyphBoxFallback);
  void BeginBand();
  // After a failure, which may have left a decoder anywhere.
  void Abandon();
  // In the current document, and apart from the forms around it.
  bool IsHiddenByLayers(const GOContentObject& object);
  GprColorSetup::Greys GetGreysOf(const GOElement& element) const {
    return allInks && allInks->contains(&element) ? GprColorSetup::kGreysInAllInks : GprColorSetup::kGreysInBlack;
  }

  const GprGlyphCache::Missing missingGlyphs;
  bool appliesOverprint = true;
  bool entersAllForms = true;            // also those that are not selected
  GOProcessingStrategyDefault strategy;  // wants nothing: blenders enter contents themselves
  GprObjectBlenderExHandler exceptionHandler;
  GprBudget budget;
  GprPlanePool planes;
  GprRasterizer rasterizer{budget};
  GprStroker stroker{rasterizer};
  GprOutline outline;  // for whoever needs one without painting meanwhile
  GprColorSetup colors;
  GprGlyphCache glyphs;
  GprImageCache images;
  GprSampledImages* sampledImages = nullptr;                      // borrowed from whoever renders the page again
  const std::unordered_set<const GOElement*>* allInks = nullptr;  // borrowed; whose greys are not for black ink alone
  PDFTools::ShadingFactory shadings;
  std::map<std::uint32_t, GSharedObject<GOShadingResource>> convertedShadings;
  struct KnownTile {
    std::shared_ptr<const GprTile> tile;  // null for a pattern whose cells need to see what lies under them
    GOConversionSettings colorState;      // holds the functions that the key names
    std::int64_t paintedPixels = 0;       // in all parts so far
  };
  // By all that they depend on.
  std::map<std::vector<double>, KnownTile> tiles;
  std::size_t tileValues = 0;
  KnownSoftMask lastSoftMask;
  // For each content, the boxes of its objects in its own space.
  std::unordered_map<std::uint32_t, std::vector<GRect>> objectBounds;
  std::unordered_map<std::uint32_t, GRect> glyphBounds;  // the same for whole glyphs of Type 3 fonts
  std::int64_t backdropReadings = 0;                     // how many paints have blended or overprinted

 private:
  std::optional<GOOCGroupStateMap> layerStates;  // read when they are first asked for
  struct OpenStream {
    const void* stream;
    bool isSoftMask;
  };
  std::vector<OpenStream> openStreams;
  std::deque<GprScanlines> regions;
  std::size_t regionsInUse = 0;
};
