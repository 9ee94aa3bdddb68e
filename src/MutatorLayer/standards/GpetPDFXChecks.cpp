/*
 * Builds the list of tests that a document must pass to count as one variant of PDF/X, under a
 * heading with the variant's name. GpetAppendPDFXChecks wraps the list and the shared failure
 * flag, and a short-lived object then adds the tests group by group, choosing by variant as it
 * goes. The groups share one state, the current selection, so a group either selects first or
 * depends on the one before it. The test of the version key can also be added alone, at the end of
 * a run with fixes.
 */
#include "MutatorLayer/standards/GpetPDFXChecks.h"

#include "PDFObjectActions/checks/annotations/GOVCheckAnnotInArea.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCDiffOutputIntent.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCProfileVersion.h"
#include "PDFObjectActions/checks/document/GOVCheckAccessControl.h"
#include "PDFObjectActions/checks/document/GOVCheckActions.h"
#include "PDFObjectActions/checks/document/GOVCheckAltPresentations.h"
#include "PDFObjectActions/checks/document/GOVCheckComprObjStreams.h"
#include "PDFObjectActions/checks/document/GOVCheckDocEncryption.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentID.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/document/GOVCheckFileEnds.h"
#include "PDFObjectActions/checks/document/GOVCheckFileSpecs.h"
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"
#include "PDFObjectActions/checks/document/GOVCheckNameEncoding.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontWidths.h"
#include "PDFObjectActions/checks/geometry/GOVCheckScalingFactor.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckDeprecatedXMPAttr.h"
#include "PDFObjectActions/checks/metadata/GOVCheckDocumentDates.h"
#include "PDFObjectActions/checks/metadata/GOVCheckInfoString.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataConsistent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataDate.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataFilter.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataType.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataWellFormed.h"
#include "PDFObjectActions/checks/metadata/GOVCheckTrappedFlag.h"
#include "PDFObjectActions/checks/metadata/GOVCheckXMPFileIdentifiers.h"
#include "PDFObjectActions/checks/pages/GOVCheckPageBoxLayout.h"
#include "PDFObjectActions/checks/pages/GOVCheckSeparatedPage.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftonePhase.h"
#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"
#include "PDFObjectActions/checks/spots/GOVCheckDeviceN.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotAltSpace.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFVersion.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFX4TrueTypeFont.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFX4XMPPrefixes.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXHalftone.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXJPXImage.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXOutputIntent.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXStreamFilters.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXTrapnet.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXVersionKey.h"
#include "PDFObjectActions/checks/standards/GOVCheckReferenceXObjects.h"
#include "PDFObjectActions/checks/standards/GOVCheckViewerPreferences.h"
#include "PDFObjectActions/checks/standards/GOVCheckXFAForm.h"
#include "PDFObjectActions/checks/text/GOVCheckInvalidCharacters.h"
#include "PDFObjectActions/checks/text/GOVCheckMissingCharacters.h"
#include "PDFObjectActions/checks/transparency/GOVCheckBlendModes.h"
#include "PDFObjectActions/checks/transparency/GOVCheckTransparency.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByOutputIntentCS.h"
#include "pdf-core/visitors/GActionTypes.h"

namespace {

// The position of a row is the numeric value of the standard code, so the rows must keep the order
// of that enum. A row moved or put in between would give findings the name of another variant.
const GText kPDFXContexts[] = {{4309996, "PDF/X-1a:2001 : %Context%"}, {4309997, "PDF/X-3:2002 : %Context%"},
                               {4309998, "PDF/X-1a:2003 : %Context%"}, {4309999, "PDF/X-3:2003 : %Context%"},
                               {4310260, "PDF/X-4 : %Context%"},       {4310261, "PDF/X-4p : %Context%"}};

// The subject of each function; a test acts on the last selection before it.
class PDFXChecks {
 public:
  PDFXChecks(GpetStandardChecks& checks, GOPDFXSupport::StandardCode standard, bool fixesRun)
      : checks_(checks),
        standard_(standard),
        is4_(GOPDFXSupport::IsPDFX4(standard)),
        is1a_(GOPDFXSupport::IsPDFX1a(standard)),
        is3_(GOPDFXSupport::IsPDFX3(standard)),
        fixesRun_(fixesRun) {}

  void AppendAll() {
    AppendStructure();
    AppendColors();
    AppendFonts();
    AppendExternalContent();
    AppendCompression();
    AppendMetadata();
    AppendPages();
    AppendRendering();
    AppendSecurity();
    AppendAnnotations();
    AppendInteractiveContent();
    AppendSyntax();
  }

 private:
  // Narrows what was selected just before, so it has to come again after a new Select or All.
  // Without it the next test would also judge objects that the variant leaves alone.
  void SelectScope() { GpetSelectForPDFX(checks_, standard_); }
  void SelectScopeFor4() { GpetSelectForPDFX4(checks_, standard_); }

  void AppendStructure() {
    checks_.All();
    checks_.Test<GOVCheckSeparatedPage>();
    checks_.TestBytes<GOVCheckDocumentFlags>(GOVSelectDocumentFlags::kNeedsRepair);
    // X-4 builds on PDF 1.6, which has object streams; the older variants build on versions from
    // before them.
    if (is4_) return;
    checks_.Test<GOVCheckComprObjStreams>();
    checks_.Test<GOVCheckScalingFactor>();
  }

  void AppendColors() {
    constexpr std::int32_t kNewestICCFor3 = 2, kNewestICC = 4, kAny = GOVCheckICCProfileVersion::kAny;
    checks_.All();
    SelectScope();
    checks_.Test<GOVCheckPDFXOutputIntent>(standard_);
    if (is4_) {
      GpetAppendDeviceNChecks(checks_);
    } else {
      checks_.Test<GOVCheckNChannel>();
    }
    if (is1a_) {
      using T = GOVSelectColorType;
      // X-1a takes neither RGB nor device-independent colour. Device gray, CMYK and spot colours
      // aren't in this list and so pass; the space that a spot falls back to has a test of its own
      // behind the loop.
      for (const auto type : {T::kRGB, T::kCalibratedGray, T::kCalibratedRGB, T::kLab, T::kICCBased}) {
        checks_.Test<GOVCheckColorType>(T::kAnyObject, type, true);
      }
      checks_.Test<GOVCheckSpotAltSpace>();
    } else {
      checks_.Test<GOVCheckDefaultColors>(standard_);
      // The first number is the newest version allowed. For X-3 it is 2, so a profile of version 4
      // is a finding; for X-4 it is 4, and the same profile passes.
      checks_.Test<GOVCheckICCProfileVersion>(is3_ ? kNewestICCFor3 : kNewestICC, kAny, kAny);
    }
    if (!is1a_ && !is3_) {
      // The helper gets the scope as a callback, to apply it to selections of its own. Don't count
      // on the selection from above after this call; the next test starts with a new Select.
      GpetAppendOverprintModeChecks(checks_, standard_, [&] { SelectScope(); });
      checks_.Select<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput);
      SelectScope();
      checks_.Test<GOVCheckICCDiffOutputIntent>();
    }
    if (is4_) return;
    checks_.All();
    SelectScope();
    checks_.Test<GOVCheckBitsPerChannel>();
  }

  // For X-4 what is invisible is taken out, so a font that is used for nothing else may be
  // missing. The older variants have it judged like the rest.
  void SelectFonts(bool embedded) {
    checks_.Select<GOVSelectFontEmbedded>(embedded);
    if (is4_) checks_.AndNot<GOVSelectInvisible>();
    SelectScopeFor4();
  }
  void AppendFonts() {
    if (!is4_) {
      checks_.All();
      checks_.Test<GOVCheckOpenTypeEmbedded>(/*mustBeOpenType=*/false);
    }
    SelectFonts(false);
    checks_.Test<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true);
    SelectFonts(true);
    checks_.Test<GOVCheckMissingCharacters>(/*checkRemovedBySubsetting=*/false, /*onlyToRender=*/true);
    checks_.All();
    if (!is4_) return;
    SelectScope();
    checks_.Test<GOVCheckInvalidCharacters>(true, true, true, true);
    checks_.Test<GOVCheckPDFX4TrueTypeFont>();
    // Narrows the selection for the width test alone. The two tests above it also cover what is
    // invisible, so they have to stay in front.
    checks_.AndNot<GOVSelectInvisible>();
    checks_.Test<GOVCheckFontWidths>();
  }

  void AppendExternalContent() {
    using Specs = GOVCheckFileSpecs;
    checks_.All();
    SelectScopeFor4();
    // The fixes remove OPI data as one of their fixed steps, so with them this test has nothing to
    // add. Without them nothing else would tell of it.
    if (!fixesRun_) checks_.Test<GOVCheckOPIType>(GOOpiInfo::kNone);
    checks_.Test<GOVCheckExternalStreams>();
    if (is4_) checks_.Test<GOVCheckReferenceXObjects>();
    if (standard_ == GOPDFXSupport::kPDFX1a2001) return;
    // Files and URLs are tested one after the other, with the same embedding mode. X-4 passes
    // kNotEmbedded, so an embedded file is no finding there, while the older variants are tested
    // for both kinds.
    for (const auto urls : {Specs::URLMode::kNoURLs, Specs::URLMode::kOnlyURLs}) {
      checks_.Test<Specs>(urls, is4_ ? Specs::EmbeddingMode::kNotEmbedded : Specs::EmbeddingMode::kEmbeddedOrNot);
    }
  }

  void AppendCompression() {
    checks_.All();
    SelectScopeFor4();
    checks_.Test<GOVCheckPDFXStreamFilters>(standard_);
    checks_.Test<GOVCheckImageFilters>(GpetForbiddenImageFilters(standard_), /*withSoftMasks=*/true);
    if (is4_) checks_.Test<GOVCheckPDFXJPXImage>();
  }

  void AppendMetadata() {
    using namespace GOVMetadataSource;
    // X-4 is judged by its XMP, the older variants by the document info. The tests for dates,
    // title and trapped flag must get the same source, or they would look where the variant
    // doesn't keep its data.
    const Location source = is4_ ? kXMP : kInfo;
    GpetStandardChecks warnings = checks_.AsWarnings();
    checks_.All();
    if (standard_ == GOPDFXSupport::kPDFX1a2001) {
      checks_.Test<GOVCheckPDFVersion>(GOVSelectByPDFVersion::kPDF13, GComparatorBase::LessOrEqual);
    }
    if (is4_) {
      warnings.Test<GOVCheckMetadataFilter>();
      checks_.Test<GOVCheckMetadataWellFormed>();
      warnings.Test<GOVCheckMetadataType>();
      checks_.Test<GOVCheckPDFX4XMPPrefixes>();
      warnings.Test<GOVCheckDeprecatedXMPAttr>();
      checks_.Test<GOVCheckXMPFileIdentifiers>();
    }
    checks_.Test<GOVCheckDocumentDates>(source);
    checks_.Test<GOVCheckInfoString>(kTitle, GOVCheckInfoString::kContains, /*matchCase=*/false, GString(), source);
    if (is4_) {
      warnings.Test<GOVCheckMetadataDate>();
      checks_.Test<GOVCheckMetadataConsistent>(kGpetStandardMetadata);
    }
    // With fixes, the key is written early and judged behind the tests, so it isn't settled yet at
    // this point.
    if (!fixesRun_) checks_.Check<GOVCheckPDFXVersionKey>(standard_);
    checks_.Test<GOVCheckDocumentID>();
    checks_.Test<GOVCheckTrappedFlag>(GODocument::kTrappedUnknown, source);
  }

  void AppendPages() {
    GOVPageBoxLayout layout{GOVPageBoxLayout::kPDFX};
    // The cast needs both enums to number the variants alike. The page fix for PDF/X builds the
    // same layout; change the two together, or pages are fitted to boxes that this test rejects.
    layout.version = static_cast<GOVPageBoxLayout::Version>(standard_);
    checks_.All();
    checks_.Test<GOVCheckPageBoxLayout>(layout);
  }

  void AppendRendering() {
    checks_.All();
    SelectScopeFor4();
    checks_.Test<GOVCheckTransfer>(kGOVForNonDefaultTransfers);
    checks_.Test<GOVCheckHalftonePhase>();
    checks_.Test<GOVCheckPDFXHalftone>();
    // X-4 allows transparency, so its blend modes are judged. For the older variants transparency
    // itself is the finding, and its modes don't matter.
    if (is4_) {
      checks_.Test<GOVCheckRenderingIntent>(GOVElementBits::kEveryElement, GBuffer(),
                                            GOVSelectByRenderingIntent::kIsValid);
      checks_.Test<GOVCheckBlendModes>();
    } else {
      checks_.Test<GOVCheckTransparency>();
    }
  }

  void AppendSecurity() {
    using Control = GOVCheckAccessControl;
    checks_.All();
    checks_.Test<GOVCheckDocEncryption>();
    if (is4_) checks_.Test<Control>(std::uint32_t{Control::kPermissions} | Control::kUR | Control::kUR3);
  }

  void AppendAnnotations() {
    using Kind = GOAnnotation;
    // Trap networks are left out, as GOVCheckPDFXTrapnet judges them below. Printer's marks leave
    // the common set too where the variant has a rule for them, or they would be tested twice, the
    // second time against the wrong area.
    std::uint32_t kinds = GOVSelectAnnotation::kAllKinds & ~std::uint32_t{Kind::kTrapNet};
    // Goes by the order of the codes: X-1a:2003, X-3:2003, X-4 and X-4p are in the range.
    // X-1a:2001 and X-3:2002 come before it, so their marks are tested like other annotations.
    if (standard_ >= GOPDFXSupport::kPDFX1a2003 && standard_ <= GOPDFXSupport::kPDFX4p) {
      checks_.Select<GOVSelectAnnotation>(std::uint32_t{Kind::kPrinterMark});
      checks_.Test<GOVCheckAnnotInArea>(GOVCheckAnnotInArea::kTrimOrArtBox);
      kinds &= ~std::uint32_t{Kind::kPrinterMark};
    }
    checks_.Select<GOVSelectAnnotation>(kinds);
    checks_.Test<GOVCheckAnnotInArea>(GOVCheckAnnotInArea::kPrintable);
    checks_.All();
    checks_.Test<GOVCheckPDFXTrapnet>(standard_);
  }

  // Selects nothing itself: its tests run on the All() with which AppendAnnotations ends. A group
  // put between the two has to end the same way.
  void AppendInteractiveContent() {
    using Layers = GOVCheckOptionalContent;
    checks_.Test<GOVCheckActions>(GTable<std::int32_t>{kGActionJavaScript});
    checks_.Test<GOVCheckJavascript>();
    if (GpetRulesViewerPreferences(standard_)) checks_.Test<GOVCheckViewerPreferences>();
    if (is4_) {
      checks_.Test<GOVCheckAltPresentations>();
      checks_.Test<GOVCheckXFAForm>();
    } else {
      checks_.Test<GOVCheckXFAForm>(/*logNeedsRendering=*/true, /*isFormAllowed=*/true);
    }
    checks_.Test<GOVCheckImageAlternates>(/*defaultForPrintOnly=*/true);
    // X-4 may have layers, so the flags name the faults that these can have. For the older
    // variants it is a fault to have layers at all.
    checks_.Test<Layers>(is4_ ? Layers::kUnnamed | Layers::kSameNames | Layers::kMissingFromOrder |
                                    Layers::kUsageApplication
                              : Layers::kHasLayers);
  }

  void AppendSyntax() {
    checks_.All();
    if (is4_) {
      checks_.Test<GOVCheckNameEncoding>(GOVCheckNameEncoding::kFontNames);
      checks_.Test<GOVCheckNameEncoding>(GOVCheckNameEncoding::kSeparationNames);
    }
    checks_.Test<GOVCheckPS>();
    checks_.Test<GOVCheckUnknown>();
    checks_.TestBytes<GOVCheckHeaderGarbage>();
  }

  GpetStandardChecks& checks_;
  const GOPDFXSupport::StandardCode standard_;
  const bool is4_, is1a_, is3_, fixesRun_;
};

}  // namespace

// The cast to unsigned lets one comparison catch both ends, as a negative code becomes a huge
// number. Code 1 is below the 6 rows and gives 4309997, for X-3:2002; code 6 gives -1.
std::int32_t GpetGetPDFXContext(GOPDFXSupport::StandardCode standard) {
  constexpr std::int32_t kNoContext = -1;
  const auto index = static_cast<std::uint32_t>(standard);
  return index < std::size(kPDFXContexts) ? std::int32_t{kPDFXContexts[index]} : kNoContext;
}

// The wrapper and the object in the lambda are local and held by reference, so InContext has to
// call the lambda before this returns. The failure flag is shared, since the tests set it when the
// list runs, not while it is built.
void GpetAppendPDFXChecks(const GpetList& list, GOPDFXSupport::StandardCode standard,
                          const std::shared_ptr<bool>& failed, bool fixesRun) {
  GpetStandardChecks checks(list, failed);
  checks.InContext(GpetGetPDFXContext(standard), [&] { PDFXChecks(checks, standard, fixesRun).AppendAll(); });
}

// Checks and fixes both ask this, so that they agree on which variants have the rule. X-4 differs
// from all three codes and gets true; X-4p gets false, though it shares most other rules with X-4.
bool GpetRulesViewerPreferences(GOPDFXSupport::StandardCode standard) {
  return standard != GOPDFXSupport::kPDFX1a2001 && standard != GOPDFXSupport::kPDFX32002 &&
         standard != GOPDFXSupport::kPDFX4p;
}

// Adds the test that GpetAppendPDFXChecks leaves out when fixes run. It takes the plain list and
// no failure flag, so its finding doesn't reach those who share that flag.
void GpetAppendPDFXKeyCheck(GpetList& list, GOPDFXSupport::StandardCode standard) {
  list.InContext(GpetGetPDFXContext(standard), [&] {
    list.All();
    list.Check<GOVCheckPDFXVersionKey>(standard);
  });
}
