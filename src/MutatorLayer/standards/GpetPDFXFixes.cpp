/*
 * Adds the steps that turn a document into one variant of PDF/X, as the counterpart of the checks.
 * They come in stages: the main fixes, the page boxes if these have to wait, a last round that
 * repeats what other items may have undone, then the stream filters and the verdict on the version
 * key. A short-lived object builds the first three, going by the variant and by the caller's
 * `fixes`, which also supplies the fixes that a user can choose. Steps work on the last selection
 * before them, so their order counts.
 */
#include "MutatorLayer/standards/GpetPDFXFixes.h"

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetOutputCondition.h"
#include "MutatorLayer/itemcore/GpetPageSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/standards/GpetPDFXChecks.h"
#include "PDFObjectActions/checks/annotations/GOVCheckNotPrinted.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeFlattenAnnotations.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveActions.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveExternalStreams.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontWidths.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeStripOpenType.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeTrueTypeEncoding.h"
#include "PDFObjectActions/fixes/geometry/GOVMoveObjectsInOutBox.h"
#include "PDFObjectActions/fixes/images/GOVChangeAlternates.h"
#include "PDFObjectActions/fixes/images/GOVChangeRemoveOPI.h"
#include "PDFObjectActions/fixes/layers/GOVChangeOCFlatten.h"
#include "PDFObjectActions/fixes/layers/GOVChangeOptionalContent.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentDates.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentID.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataConsistent.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeTrappedFlag.h"
#include "PDFObjectActions/fixes/pages/GOVChangePageBoxLayout.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHTP.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemoveNChannel.h"
#include "PDFObjectActions/fixes/standards/GOVChangeFileStructure.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFAXMPSchemas.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFX3DeviceColors.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFX4XMPPrefixes.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"
#include "PDFObjectActions/fixes/text/GOVChangeInvalidCharacters.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectByTrappedFlag.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectMetadataConsistent.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/rendering/GOVSelectExtGState.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByOutputIntentCS.h"
#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4TrueTypeFont.h"
#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4XMPPrefixes.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

namespace {

class PDFXFixes {
 public:
  PDFXFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes)
      : list_(list), standard_(standard), is4_(GOPDFXSupport::IsPDFX4(standard)), fixes_(fixes) {}

  void AppendAll() {
    AppendStructure();
    FlattenAnnotations();
    AppendColors();
    AppendFonts();
    AppendExternalContent();
    AppendCompression();
    AppendMetadata();
    // With `framesLater` set, GpetAppendPDFXFrameFixes adds the boxes instead; it returns at once
    // when the flag isn't set. So one of the two does it, not both.
    if (!fixes_.framesLater) AppendPages();
    AppendRendering();
    AppendAnnotations();
    AppendActionsAndLayers();
    GpetRemovePostScript(list_);
  }

  void AppendFrames() { AppendPages(); }

  // Goes in the order in which the steps depend on each other: boxes come first, as the annotation
  // steps go by them, and the metadata is made consistent after the title and trapped flag have
  // been written.
  void AppendLast() {
    // Pages whose boxes other items change may have one too many now, and reach over what lay beside them.
    AppendPages();
    FlattenAnnotations(/*isFirst=*/false);
    if (is4_) {
      AppendFonts(/*reportFailures=*/false);  // what lay beside the page was free to lack them
      list_.Select<GOVSelectPDFX4TrueTypeFont>(standard_);
      SelectScope();
      GpetFixInside<GOVChangeTrueTypeEncoding>(list_);
      GpetAppendColorantFix(list_, [&] { SelectScope(); });
    }
    AppendAnnotations();
    AppendChosen(kGpetFixDocumentTitle);
    AppendChosen(kGpetFixTrappedFlag);
    if (is4_) CopyTrappedFlagToXMP();
    MakeMetadataConsistent();  // other items may have named several authors
    if (GOPDFXSupport::IsPDFX1a(standard_)) {
      // By an ICC profile black becomes a mix of four inks, which no item takes for black any more.
      AppendChosen(kGpetFixConvertColor);
      AppendChosen(kGpetFixTransferCurves);  // they are for the inks
    } else {
      if (is4_) {
        CorrectTags();  // other items may have given colors a profile
        BlendAsOnScreen();
      }
      // If the caller has no default space to give, the general fix for device colours steps in.
      // With a default space they no longer count as device colours, so it would have no work.
      if (!AppendChosen(kGpetFixDefaultColorSpace)) {
        list_.All();
        SelectScope();
        list_.Fix<GOVChangePDFX3DeviceColors>();
      }
      // A default space may be the first colour for which the intent needs a profile.
      if (!is4_) AppendChosen(kGpetFixICCProfile);
    }
    list_.All();
    // Documents that aren't PDF/A are left alone. In those that are, properties which PDF/A
    // doesn't know need a schema, so this comes after the steps that write metadata.
    list_.Fix<GOVChangePDFAXMPSchemas>().SetOnlyForPDFA();
  }

 private:
  // Gives true if the caller had such a fix and added it. AppendPages and the step for default
  // colour spaces rely on that: on false they add a general fix. Elsewhere the result is dropped,
  // and an item that isn't chosen adds nothing.
  bool AppendChosen(GpetFixID id) { return fixes_.appendChosen(id, list_); }
  void SelectScope() { GpetSelectForPDFX(list_, standard_); }
  void SelectScopeFor4() { GpetSelectForPDFX4(list_, standard_); }

  void AppendStructure() {
    list_.All();
    list_.Fix<GOVChangeFileStructure>(standard_);
    if (!is4_) {
      list_.Fix<GOVRemoveComprObjStreams>();
      AppendChosen(kGpetFixPageScaling);
    }
    list_.Select<GOVSelectImageAlternates>(/*defaultForPrintOnly=*/true);
    GpetFixInside<GOVChangeRemoveAlternates>(list_);
  }

  // Profiles that don't fit go first, then comes the chosen profile fix, and CorrectTags follows
  // because it compares colours with the output intent that stands by then. X-4p goes without the
  // profile fix, as its intent may refer to a profile outside the document.
  void AppendColors() {
    GpetRemoveMisfitProfiles(list_, [&] { SelectScope(); });
    if (standard_ != GOPDFXSupport::kPDFX4p) AppendChosen(kGpetFixICCProfile);
    if (is4_) {
      CorrectTags();
    } else {
      list_.All();
      SelectScope();
      list_.Fix<GOVChangeRemoveNChannel>(std::int32_t{GOVChangeRemoveNChannel::kNChannelWithProcess});
    }
  }

  // None may have that of the output intent, and what overprints in CMYK with another only in one mode.
  void CorrectTags() {
    GpetAppendICCTagRemoval(list_, standard_, [&] { SelectScope(); });
    // The callback adds to a selection that the helper has made, hence And: a Select would start
    // anew and lose it.
    GpetAppendOverprintModeFix(list_, standard_, [&] {
      list_.And<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput).SetStandard(standard_);
      SelectScope();
    });
  }

  // Browsers name no space for it, and blend in RGB; a press would blend in its inks, which looks different. The
  // profile of a photo won't do: it may convert one way only, and the page would print empty.
  void BlendAsOnScreen() {
    using Fix = GOVChangeBlendingColorSpace;
    const GCICCProfileRef profile = GpetGetDefaultProfile(kGCRGB);
    // Without a default RGB profile there is no space to name, so the pages keep the blending they
    // have.
    if (!profile) return;
    list_.Select<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput).SetStandard(standard_);
    list_.Fix<Fix>(Fix::kRGB, Fix::kLeave).SetOnlyAsOnScreen(GOCreateICCBasedColorSpace(profile));
  }

  // Invalid characters or OpenType fonts are dealt with before embedding, and widths after it,
  // when the final font is there to measure. The last round passes false, so that a font that
  // can't be embedded isn't reported a second time.
  void AppendFonts(bool reportFailures = true) {
    if (is4_) {
      list_.All();
      SelectScope();
      list_.Fix<GOVChangeInvalidCharacters>();
    } else {
      list_.Select<GOVSelectOpenTypeEmbedded>();
      GpetFixInside<GOVChangeStripOpenType>(list_);
    }
    list_.Select<GOVSelectFontEmbedded>(false);
    // Comes before the parents are added, so that what is invisible doesn't bring in its parents.
    if (is4_) list_.AndNot<GOVSelectInvisible>();
    GpetAddParentsToSelection(list_);
    SelectScopeFor4();
    list_.Fix<GOVChangeEmbedFont>(GOVChangeEmbedFont::kEmbed, reportFailures);
    if (!is4_) return;
    list_.All();  // an installed font may differ from the one that the producer measured
    SelectScope();
    list_.Fix<GOVChangeFontWidths>(GOVChangeFontWidths::Unfinished::kCorrect);
  }

  // Runs for every variant, without asking the caller. The checks count on this when they leave
  // out the OPI test; if the step becomes optional, that test has to come back.
  void AppendExternalContent() {
    list_.Select<GOVSelectObjectsWithOPI>();
    SelectScopeFor4();
    GpetFixInside<GOVChangeRemoveOPI>(list_);
    list_.All();
    SelectScopeFor4();
    list_.Fix<GOVChangeRemoveExternalStreams>();
  }

  // Both fixes are the caller's choice, so a forbidden filter may remain. GpetAppendPDFXStreamFix
  // replaces it at the end, once the images have their last filters.
  void AppendCompression() {
    AppendChosen(kGpetFix1BitImageCompression);
    AppendChosen(kGpetFixImageCompression);
  }

  void AppendMetadata() {
    if (standard_ == GOPDFXSupport::kPDFX1a2001) AppendChosen(kGpetFixPDFVersion);
    if (is4_) {
      AppendChosen(kGpetFixRemoveObjectMetadata);
      list_.Select<GOVSelectPDFX4XMPPrefixes>();
      list_.Fix<GOVChangePDFX4XMPPrefixes>();
      AppendChosen(kGpetFixXMPFileIdentifier);
    }
    list_.All();
    list_.Fix<GOVChangeDocumentDates>();
    MakeMetadataConsistent();
    GpetWriteVersionKey<GOVChangePDFXVersionKey>(list_, standard_, fixes_);
    list_.All();
    list_.Fix<GOVChangeDocumentID>();
  }

  // Other changes leave it out of documents that are PDF/A.
  void CopyTrappedFlagToXMP() {
    // Selects documents whose info names the state while the XMP has none. With Trapped in the
    // info and nothing in the XMP, the first round writes Trapped and the second finds no match.
    // If the XMP already has a value, or the info has none, neither round selects anything. The
    // selection has made sure of the gap, so the fix itself need not ask.
    for (const GODocument::TrappedState state : {GODocument::kTrapped, GODocument::kNotTrapped}) {
      list_.Select<GOVSelectByTrappedFlag>(state, GOVMetadataSource::kInfo);
      list_.And<GOVSelectByTrappedFlag>(GODocument::kTrappedUnknown, GOVMetadataSource::kXMP);
      list_.Fix<GOVChangeTrappedFlag>(state, /*onlyIfUnknown=*/false);
    }
  }

  void MakeMetadataConsistent() {
    if (!is4_) return;
    list_.Select<GOVSelectMetadataConsistent>(kGpetStandardMetadata);
    list_.Fix<GOVChangeMetadataConsistent>(/*allowMultipleAuthors=*/false);
  }

  // A trim box fix of the caller's takes the place of the general layout. The layout must stay the
  // one that the checks test, with the variant cast in the same way.
  void AppendPages() {
    if (AppendChosen(kGpetFixSetTrimBox)) return;
    GOVPageBoxLayout layout{GOVPageBoxLayout::kPDFX};
    layout.version = static_cast<GOVPageBoxLayout::Version>(standard_);
    list_.All();
    list_.Fix<GOVChangePageBoxLayout>(layout);
  }

  void AppendRendering() {
    list_.All();
    SelectScopeFor4();
    // For X-1a the curves wait until AppendLast, behind the conversion to inks; here they would
    // meet colours that are still to be converted.
    if (!GOPDFXSupport::IsPDFX1a(standard_)) AppendChosen(kGpetFixTransferCurves);
    list_.Fix<GOVChangeRemoveHTP>();
    list_.Select<GOVSelectExtGState>(GOVSelectExtGState::kNonPDFXHalftone);
    SelectScopeFor4();
    GpetFixInside<GOVChangeRemoveHT>(list_, kGOVForAll);
    if (is4_) return;
    list_.All();
    list_.Fix<GOVChangeOCFlatten>();  // what a layer hides can't lose its look
    AppendChosen(kGpetFixRemoveTransparency);
  }

  void SelectAnnotationsIn(GOVSelectInRegion::Use area, std::uint32_t kinds) {
    list_.Select<GOVSelectAnnotation>(kinds);
    list_.And<GOVSelectInRegion>(GOPage::kTrimBox, /*inside=*/true, /*lenient=*/true, /*handleAnnotations=*/true)
        .SetUse(area);
  }
  // No annotation may stay on the printed area. What one prints becomes page content, which the other fixes then see.
  // What can't be drawn is told once. Attached files stay where they may.
  void FlattenAnnotations(bool isFirst = true) {
    // These kinds don't become page content. Trap networks are left to their own check, printer's
    // marks are handled by AppendAnnotations, and a popup only shows the text of another
    // annotation.
    const std::uint32_t others = GOAnnotation::kTrapNet | GOAnnotation::kPrinterMark | GOAnnotation::kPopup |
                                 (is4_ ? std::uint32_t{GOAnnotation::kFileAttachment} : 0);
    SelectAnnotationsIn(GOVSelectInRegion::kBleedArtOrTrimBox, GOVSelectAnnotation::kAllKinds & ~others);
    if (isFirst) list_.With({GrWarningLevel::kCaution}).Check<GOVCheckNotPrinted>();
    list_.Fix<GOVChangeFlattenAnnotations>(GOVChangeFlattenAnnotations::Undrawn::kKeep, /*reportFailures=*/isFirst);
  }
  void MoveOut(std::uint32_t kinds, GOVSelectInRegion::Use area) {
    SelectAnnotationsIn(area, kinds);
    GpetLeavePrintedFields(list_);
    list_.Fix<GOVMoveObjectsInOutBox>(GOPage::kTrimBox, /*into=*/false, /*handleAnnotations=*/true)
        .SetUsePrintingArea();
  }
  // Moves out what flattening left, such as annotations that couldn't be drawn. Marks get the
  // smaller area where the variant allows them: one that lies in the bleed but outside the trim
  // and art boxes stays in X-4. In X-1a:2001 it counts with the other kinds, whose area includes
  // the bleed, and is moved.
  void AppendAnnotations() {
    using Kind = GOAnnotation;
    const std::uint32_t kinds = GOVSelectAnnotation::kAllKinds & ~std::uint32_t{Kind::kTrapNet};
    const bool allowsMarks = standard_ >= GOPDFXSupport::kPDFX1a2003 && standard_ <= GOPDFXSupport::kPDFX4p;
    MoveOut(allowsMarks ? kinds & ~std::uint32_t{Kind::kPrinterMark} : kinds, GOVSelectInRegion::kBleedArtOrTrimBox);
    if (allowsMarks) MoveOut(Kind::kPrinterMark, GOVSelectInRegion::kArtOrTrimBox);
  }

  void AppendActionsAndLayers() {
    // A field that only its script can draw is still there; without the script, it would come to print with another
    // look.
    list_.Select<GOVSelectDrawnForm>(/*flattened=*/true);
    list_.Fix<GOVChangeRemoveActions>(GOVChangeRemoveActions::GetAllTypes());
    list_.Fix<GOVChangeRemoveJavascript>();
    if (GpetRulesViewerPreferences(standard_)) AppendChosen(kGpetFixViewerPreferences);
    // The older variants have no layers to put in order, since AppendRendering has already added
    // the step that flattens them.
    if (!is4_) return;
    list_.All();
    list_.Fix<GOVChangeOptionalContent>();
  }

  GpetList& list_;
  const GOPDFXSupport::StandardCode standard_;
  const bool is4_;
  const GpetStandardFixes& fixes_;
};

}  // namespace

void GpetAppendPDFXFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes) {
  list.InContext(GpetGetPDFXContext(standard), [&] { PDFXFixes(list, standard, fixes).AppendAll(); });
}

void GpetAppendPDFXFrameFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes) {
  if (!fixes.framesLater) return;
  list.InContext(GpetGetPDFXContext(standard), [&] { PDFXFixes(list, standard, fixes).AppendFrames(); });
}

// Belongs behind the steps of the other items, since it corrects what they change. A step added
// later that touches boxes, fonts, colours or metadata would no longer be made to conform.
void GpetAppendLastPDFXFixes(GpetList& list, GOPDFXSupport::StandardCode standard, const GpetStandardFixes& fixes) {
  list.InContext(GpetGetPDFXContext(standard), [&] { PDFXFixes(list, standard, fixes).AppendLast(); });
}

// The variant gives the findings their heading here; it isn't passed on to the replacement itself.
void GpetAppendPDFXStreamFix(GpetList& list, GOPDFXSupport::StandardCode standard) {
  list.InContext(GpetGetPDFXContext(standard), [&] { GpetReplaceForbiddenFilters(list); });
}

// Both flags are shared pointers because their values come while the list runs, after this has
// returned. It belongs behind the checks, or `failed` would be read before the last of them could
// set it.
void GpetAppendFinalPDFXFix(GpetList& list, GOPDFXSupport::StandardCode standard, const std::shared_ptr<bool>& failed,
                            const std::shared_ptr<bool>& keyChanged) {
  list.InContext(GpetGetPDFXContext(standard),
                 [&] { GpetJudgeVersionKey<GOVChangePDFXVersionKey>(list, standard, failed, keyChanged); });
}
