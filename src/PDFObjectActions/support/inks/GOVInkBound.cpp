/*
 * Walks a page's content once as a visitor and looks for a sign that total ink could pass a limit;
 * one sign sets a flag that stays set. GOVMayExceedInk gives up at once if an engine converts the
 * colours of paths or images. Otherwise it runs the walk, and only if that finds nothing does it
 * decode the images still waiting. An exception on the way leaves the answer at true. The state,
 * colours and font looked at last are remembered, so that runs of similar objects are checked
 * once.
 */
#include "PDFObjectActions/support/inks/GOVInkBound.h"

#include <algorithm>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/elements/GOTextPaint.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"
#include "renderer/GprBudget.h"
#include "renderer/inks/GprColorSetup.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/painting/GprImageCache.h"
#include "renderer/pixels/GprBlendFunction.h"

namespace {

// Looks for a reason to paint the page.
class InkBound final : public GOVCollector {
 public:
  explicit InkBound(double most) : GOVCollector(GOVKinds::kAllContents), most_(most) {}

  bool IsExceeded() const { return isExceeded_; }
  // Damaged data show only when they are decoded, so this comes last.
  void ReadImages() {
    // The list is emptied before the loop, because this runs during the walk as well as after it:
    // no image is read twice, and no pointer stays behind.
    for (GOImageInterface* const image : std::exchange(images_, {})) {
      const std::shared_ptr<GprImageCache::Image> read = cache_.Find(*image, budget_);
      for (GprImageSamples* const samples : {read->samples.get(), read->stencilMask.get(), read->softMask.get()}) {
        // One sample of the last row is enough, as its value is not used: what counts is whether
        // reading fails, and a failure leaves the caller's answer at true.
        if (samples) samples->ReadRow(samples->GetSize().height - 1, 0, 1);
      }
      Note(!read->matte.empty());  // without it colours may be richer than any sample
      cache_.Weigh(*read);
    }
  }

  void BeginPage(GOPage& page) override {
    const GOColorSpaceRef space = page.GetGroupColorSpace();
    // From here on the whole page is judged more strictly: NoteInks takes special colours as a
    // reason outright, and counts process colours as at least 2.
    becomesLight_ = space && GprIsBlendingSpace(*space) && IsLight(*space);
  }
  void BeginContent(GOContent& content) override { Note(!content.IsComplete()); }
  void BeginForm(GOForm& form) override {
    VisitElement(form);
    if (const GOColorSpaceRef space = form.HasTransparencyGroup() ? form.GetGroupColorSpace() : nullptr) {
      // Blending in a light space can turn what is in the group into a colour of up to 2 inks.
      // With a limit of 3 that is no reason, with 1.5 it is.
      Note(IsLight(*space) && most_ < kMostInksOfLight);
    }
  }
  // One that uses itself was not entered.
  void EndForm(GOForm& form) override { Note(!form.IsContentLoaded()); }

  void VisitElement(GOElement& element) override {
    // Compares references, not contents, so objects that share a state cost one comparison.
    if (element.GetTransparencyState() == plainState_) return;
    const GOTransparencyState& state = *element.GetTransparencyState();
    Note(state.GetFillOverprint() || state.GetStrokeOverprint() || state.GetSoftMask() || state.GetBlackGeneration() ||
         state.GetUndercolorRemoval() || !state.GetTransferFunctions().IsEmpty() ||
         GprLookupBlendMode({state.GetBlendModes().begin(), state.GetBlendModes().end()}) != GprBlendMode::kNormal);
    // Kept even if the state was a reason: the flag is never cleared, so skipping this state later
    // loses nothing.
    plainState_ = element.GetTransparencyState();
  }
  void VisitPath(GOPath& path) override {
    VisitElement(path);
    NoteColors(path.GetColorState(), path.IsFilled(), path.IsStroked());
  }
  void VisitText(GOText& text) override {
    GOFontResource* const font = text.GetFont().Get();
    // Text that paints nothing is left before its state is looked at, so an overprint setting on
    // it is no reason.
    if (!font || (!text.IsFilled() && !text.IsStroked())) return;
    VisitElement(text);
    const bool isDrawn = GOShowsDrawings(text);
    // Glyphs that are drawings may use either colour whatever the text's own mode is, so both are
    // checked.
    NoteColors(text.GetColorState(), isDrawn || text.IsFilled(), isDrawn || text.IsStroked());
    if (isDrawn) return Note(IsInSpecialContent());
    // A run of text in one font asks for its encoding once, and not at all when the answer is
    // already known.
    if (font == font_.Get() || isExceeded_) return;
    Note(!font->GetEncoding()->HasFont());
    font_ = text.GetFont();
  }
  void VisitImage(GOImage& image) override { NoteImage(image); }
  void VisitInlineImage(GOInlineImage& image) override { NoteImage(image); }
  void VisitShading(GOShading&) override { Note(true); }

  GExceptionHandler& GetExceptionHandler() override { return handler_; }

 private:
  struct Handler final : GODefaultExHandler {
    // Rethrows instead of carrying on, so content that fails ends the walk and counts as "can't be
    // told".
    [[noreturn]] void HandleCurrentException() override { throw; }
  };

  // The formulas of PDF make no more of grey, RGB and Lab: black takes the place of what the other three have in
  // common. Nor do they make more of a mixture than of its richest part.
  static constexpr double kMostInksOfLight = 2;
  static bool IsLight(const GOColorSpaceResource& space) {
    // Special spaces are excluded first: a Separation has one component too, but that one is an
    // ink.
    return !space.As<GOSpecialColorSpace>() && space.GetComponentCount() < GOCMYKValue::kCount;
  }

  // Patterns and glyphs in there may use themselves.
  static bool IsInSpecialContent() { return GOContextStack::GetSpecialContentDepth() > 0; }

  void Note(bool isReason) { isExceeded_ |= isReason; }

  void NoteColors(const GOStateRef<GOColorState>& colors, bool isFilled, bool isStroked) {
    // On flags, <= means "needs nothing that was not checked". After a path that was only filled,
    // a stroked one with the same colours gives 1 <= 0, which is false, and is checked.
    if (isExceeded_ || (colors == colors_ && isFilled <= isFillKnown_ && isStroked <= isStrokeKnown_)) return;
    if (isFilled) NoteColor(colors->GetFillColor());
    if (isStroked) NoteColor(colors->GetStrokeColor());
    colors_ = colors, isFillKnown_ = isFilled, isStrokeKnown_ = isStroked;
  }

  void NoteColor(const GOColor& given) {
    if (!given.HasColorSpace()) return;
    const GOColorSpaceResource& space = *given.GetColorSpace();
    // Shadings are a reason anywhere, other patterns only inside special content.
    Note(space.GetFamily() == GOColorSpaceResource::kShadingPattern || (!space.IsNonPattern() && IsInSpecialContent()));
    if (const std::unique_ptr<GOColor> color = given.CreateConvertedColor(); color && color->GetValue()) {
      NoteInks(*color->GetColorSpace(), color->View());
    }
  }

  void NoteImage(GOImageInterface& image) {
    if (isExceeded_) return;
    VisitElement(image.AsElement());
    if (image.IsImageMask()) {
      NoteColor(image.GetMaskColor());
    } else if (const GOColorSpaceRef space = GprResolvePaintColorSpace(image.GetColorSpace())) {
      // Samples are not looked at; each component is taken as full. A CMYK image thus counts as 4
      // and exceeds any lower limit.
      NoteInks(*space, std::vector<double>(space->GetComponentCount(), 1));
    }
    // Once there is a reason the image need not be decoded, so it is not queued.
    if (isExceeded_) return;
    images_.push_back(&image);
    if (IsInSpecialContent()) ReadImages();  // fonts may drop their glyphs
  }

  void NoteInks(const GOColorSpaceResource& space, std::span<const double> value) {
    double ink = 0;
    if (space.As<GOSpecialColorSpace>()) {
      const GTable<GBuffer> names = GOColorantNames::GetAll(space);
      // Without one name for each value, the inks can't be told apart from "None".
      if (becomesLight_ || names.GetCount() != std::ssize(value)) return Note(true);
      for (std::int32_t i = 0; i < names.GetCount(); ++i) {
        const GOColorantKinds kind = GOColorantKind(names[i]);
        Note(kind == kGOAllColorant);
        // Values of 0.8 and 0.7 with a third under "None" make 1.5. Clamping keeps a negative
        // value from hiding the ink of another.
        if (kind != kGONoneColorant) ink += std::clamp(value[i], 0.0, 1.0);
      }
    } else if (IsLight(space)) {
      ink = kMostInksOfLight;
    } else {
      for (const double component : value) ink += std::clamp(component, 0.0, 1.0);
      // CMYK of 0.2, 0.1, 0 and 0.3 makes 0.6, but on a page that blends in a light space it may
      // come back as any mixture, so 2 is taken.
      if (becomesLight_) ink = std::max(ink, kMostInksOfLight);
    }
    // Ink equal to the limit does not exceed it: a light colour passes a limit of exactly 2.
    Note(ink > most_);
  }

  const double most_;
  bool isExceeded_ = false;
  bool becomesLight_ = false;              // all that is painted, where the page is translucent
  std::vector<GOImageInterface*> images_;  // to be read
  GprBudget budget_;
  GprImageCache cache_;
  Handler handler_;
  // What was found to be no reason.
  GOStateRef<GOTransparencyState> plainState_ = GOGraphicsState::GetDefaultInstance().GetTransparencyState();
  GOStateRef<GOColorState> colors_ = GOGraphicsState::GetDefaultInstance().GetColorState();
  // Both start as false, so even the default colours are checked when they are first used.
  bool isFillKnown_ = false, isStrokeKnown_ = false;
  GSharedObject<GOFontResource> font_;
};

}  // namespace

bool GOVMayExceedInk(GOPage& page, double ink) {
  // Profiles may make any ink of any colour.
  if (GOConversionSettings::For(GOColorUse::kPath).useEngine ||
      GOConversionSettings::For(GOColorUse::kImage).useEngine) {
    return true;
  }
  bool isExceeded = true;  // also when it can't be told
  GTry([&] {
    InkBound bound(ink);
    page.ProcessContent(bound);
    if (!bound.IsExceeded()) bound.ReadImages();
    // Has to be the last step: if anything before it throws, the value set at the start remains.
    isExceeded = bound.IsExceeded();
  });
  return isExceeded;
}
