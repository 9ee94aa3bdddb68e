/*
 * Queues the tests for a level of PDF/A, grouped by subject. The groups run in a fixed order and
 * share one current selection, so several start with what the group before left behind; a new test
 * or selector has to leave the selection as the next group expects it. Many choices hang on
 * whether the level belongs to the first part of the standard, which builds on PDF 1.4, or to a
 * later one. The list of allowed actions serves the fixes too, and the version key can be checked
 * apart from the rest.
 */
#include "MutatorLayer/standards/GpetPDFAChecks.h"

#include "PDFObjectActions/checks/annotations/GOVCheckAnnotFlags.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotationType.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAppearances.h"
#include "PDFObjectActions/checks/colour/GOVCheckDefaultColors.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCDiffOutputIntent.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCProfileVersion.h"
#include "PDFObjectActions/checks/document/GOVCheckAccessControl.h"
#include "PDFObjectActions/checks/document/GOVCheckActions.h"
#include "PDFObjectActions/checks/document/GOVCheckAdditionalActions.h"
#include "PDFObjectActions/checks/document/GOVCheckAltPresentations.h"
#include "PDFObjectActions/checks/document/GOVCheckAttachedFiles.h"
#include "PDFObjectActions/checks/document/GOVCheckComprObjStreams.h"
#include "PDFObjectActions/checks/document/GOVCheckDocEncryption.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentID.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/document/GOVCheckFileEnds.h"
#include "PDFObjectActions/checks/document/GOVCheckFileSpecs.h"
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"
#include "PDFObjectActions/checks/document/GOVCheckNameEncoding.h"
#include "PDFObjectActions/checks/document/GOVCheckNameTree.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEncoding.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontMetadata.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontToUnicode.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontWidths.h"
#include "PDFObjectActions/checks/fonts/GOVCheckGlyphSet.h"
#include "PDFObjectActions/checks/fonts/GOVCheckType0CMap.h"
#include "PDFObjectActions/checks/geometry/GOVCheckScalingFactor.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"
#include "PDFObjectActions/checks/images/GOVCheckOPI.h"
#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckDeprecatedXMPAttr.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataConsistent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataFilter.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataPresent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataType.h"
#include "PDFObjectActions/checks/metadata/GOVCheckMetadataWellFormed.h"
#include "PDFObjectActions/checks/pages/GOVCheckSeparatedPage.h"
#include "PDFObjectActions/checks/rendering/GOVCheckHalftonePhase.h"
#include "PDFObjectActions/checks/rendering/GOVCheckRenderingIntent.h"
#include "PDFObjectActions/checks/rendering/GOVCheckTransfer.h"
#include "PDFObjectActions/checks/spots/GOVCheckDeviceN.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFAFileStructure.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFAVersionKey.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFAXMPSchemas.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFVersion.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFX4XMPPrefixes.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXHalftone.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXOutputIntent.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXStreamFilters.h"
#include "PDFObjectActions/checks/standards/GOVCheckReferenceXObjects.h"
#include "PDFObjectActions/checks/standards/GOVCheckSubPageNavigation.h"
#include "PDFObjectActions/checks/standards/GOVCheckXFAForm.h"
#include "PDFObjectActions/checks/text/GOVCheckInvalidCharacters.h"
#include "PDFObjectActions/checks/text/GOVCheckMissingCharacters.h"
#include "PDFObjectActions/checks/transparency/GOVCheckBlendModes.h"
#include "PDFObjectActions/checks/transparency/GOVCheckTransparency.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByOutputIntentCS.h"
#include "pdf-core/visitors/GActionTypes.h"

namespace {

// GpetGetPDFAContext takes the level as an index, so the rows must keep the order of PDFALevel:
// index 2 is 4310264, PDF/A-2a.
const GText kPDFAContexts[] = {{4310262, "PDF/A-1a : %Context%"},
                               {4310263, "PDF/A-1b : %Context%"},
                               {4310264, "PDF/A-2a : %Context%"},
                               {4310265, "PDF/A-2b : %Context%"},
                               {4310266, "PDF/A-2u : %Context%"}};

// The subject of each function; a test acts on the last selection before it.
class PDFAChecks {
 public:
  PDFAChecks(GpetStandardChecks& checks, GOPDFXSupport::PDFALevel level, bool fixesRun)
      : checks_(checks), level_(level), standard_(GOPDFAStandardCode(level)), fixesRun_(fixesRun) {}

  void AppendAll() {
    AppendStructure();
    AppendColors();
    AppendFonts();
    AppendExternalContent();
    AppendCompression();
    AppendMetadata();
    AppendRendering();
    AppendSecurity();
    AppendAnnotations();
    AppendActions();
    AppendSyntax();
  }

 private:
  bool IsFirstPart() const { return standard_ == GOPDFXSupport::kPDFA1; }

  void AppendStructure() {
    checks_.All();
    // The limit is 1.7 for the first part too; the fixes lower a newer version to exactly that.
    checks_.Test<GOVCheckPDFVersion>(GOVSelectByPDFVersion::kPDF17, GComparatorBase::LessOrEqual);
    checks_.Test<GOVCheckSeparatedPage>();
    checks_.TestBytes<GOVCheckDocumentFlags>(GOVSelectDocumentFlags::kNeedsRepair);
    if (IsFirstPart()) {
      checks_.Test<GOVCheckComprObjStreams>();
      checks_.Test<GOVCheckScalingFactor>();
    }
  }

  void AppendColors() {
    // The newest version of ICC profile let through: 2 for the first part, 4 for the later ones.
    // kAny leaves the other two arguments open.
    constexpr std::int32_t kNewestICCForFirstPart = 2, kNewestICC = 4, kAny = GOVCheckICCProfileVersion::kAny;
    checks_.Test<GOVCheckPDFXOutputIntent>(standard_);
    if (IsFirstPart()) {
      checks_.Test<GOVCheckNChannel>();
    } else {
      GpetAppendDeviceNChecks(checks_);
    }
    checks_.Test<GOVCheckDefaultColors>(standard_);
    checks_.Test<GOVCheckICCProfileVersion>(IsFirstPart() ? kNewestICCForFirstPart : kNewestICC, kAny, kAny);
    if (!IsFirstPart()) GpetAppendOverprintModeChecks(checks_, standard_);
    // The comparison with the output intent concerns CMYK output alone. All() has to follow, or
    // the bit depth test and the first test of AppendFonts would be limited in the same way.
    checks_.Select<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput);
    checks_.Test<GOVCheckICCDiffOutputIntent>();
    checks_.All();
    if (IsFirstPart()) checks_.Test<GOVCheckBitsPerChannel>();
  }

  // What a scan says invisibly needs neither a program nor its widths.
  void SelectFontsToRender(bool embedded) {
    checks_.Select<GOVSelectFontEmbedded>(embedded);
    checks_.AndNot<GOVSelectInvisible>();
  }
  // The selection changes between the tests, so their places matter: fonts without a program are
  // asked for one, while missing glyphs and widths are looked up in those that have it.
  void AppendFonts() {
    if (IsFirstPart()) checks_.Test<GOVCheckOpenTypeEmbedded>(/*mustBeOpenType=*/false);
    SelectFontsToRender(false);
    checks_.Test<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true);
    checks_.Select<GOVSelectFontEmbedded>(true);
    checks_.Test<GOVCheckMissingCharacters>(/*checkRemovedBySubsetting=*/false, /*onlyToRender=*/true);
    checks_.All();
    if (!IsFirstPart()) checks_.Test<GOVCheckInvalidCharacters>(true, true, true, true);
    checks_.Test<GOVCheckFontEncoding>(level_);
    checks_.Test<GOVCheckType0CMap>(IsFirstPart() ? GOVCheckType0CMap::kEmbeddingAndConsistency
                                                  : GOVCheckType0CMap::kStandardAndConsistency);
    // The first part asks for the list of glyphs. The fixes go the same way: they write the lists
    // for the first part and, where no signature is kept, remove them for the others.
    checks_.Test<GOVCheckGlyphSet>(/*mustHaveList=*/IsFirstPart());
    checks_.Test<GOVCheckFontToUnicode>(level_);
    if (!IsFirstPart()) checks_.Select<GOVSelectFontEmbedded>(true);  // without a file there are no glyphs to map to
    checks_.Test<GOVCheckType2CIDToGIDMap>();
    SelectFontsToRender(true);
    checks_.Test<GOVCheckFontWidths>();
  }

  void AppendExternalContent() {
    checks_.All();
    // The fixes select the objects with OPI and remove it there, so this is one of the two tests
    // that fixesRun leaves out.
    if (!fixesRun_) checks_.Test<GOVCheckOPIType>(GOOpiInfo::kNone);
    checks_.Test<GOVCheckExternalStreams>();
    checks_.Test<GOVCheckReferenceXObjects>();
    // The first part rules out embedded files; the later ones accept them, so there the attached
    // files themselves are tested.
    if (IsFirstPart()) {
      checks_.Test<GOVCheckFileSpecs>();
      checks_.Test<GOVCheckNameTree>();
    } else {
      checks_.Test<GOVCheckFileSpecKeys>();
      checks_.Test<GOVCheckAttachedFiles>();
    }
  }

  void AppendCompression() {
    checks_.All();
    checks_.Test<GOVCheckPDFXStreamFilters>(standard_);
    // A soft mask is an image of its own with its own filter, hence it is tested along with the
    // image it belongs to.
    checks_.Test<GOVCheckImageFilters>(GpetForbiddenImageFilters(standard_), /*withSoftMasks=*/true);
  }

  // Has no selection of its own: the All() in AppendCompression serves this group and
  // AppendRendering after it.
  void AppendMetadata() {
    checks_.Test<GOVCheckMetadataPresent>();
    checks_.Test<GOVCheckMetadataWellFormed>();
    checks_.Test<GOVCheckMetadataType>();
    checks_.Test<GOVCheckDeprecatedXMPAttr>();
    // A copy, so that changing the rule for authors leaves the constants alone, by which
    // MakeMetadataConsistent in the fixes selects.
    GOVMetadataConsistency metadata = IsFirstPart() ? kGpetPDFA1Metadata : kGpetStandardMetadata;
    metadata.allowMultipleAuthors = !IsFirstPart();  // LaTeX names each in XMP, and all in one text of Info
    checks_.Test<GOVCheckMetadataConsistent>(metadata);
    checks_.Test<GOVCheckPDFAXMPSchemas>(standard_);
    // What is only recommended neither makes a document fail nor takes its key away.
    GpetStandardChecks recommended = checks_.AsWarnings();
    recommended.Check<GOVCheckFontMetadata>();
    if (IsFirstPart()) {
      checks_.Test<GOVCheckMetadataFilter>();
    } else {
      recommended.Check<GOVCheckPDFX4XMPPrefixes>();
    }
    // While fixes run, the key may still be written or taken away; GpetAppendPDFAKeyCheck makes
    // this check afterwards.
    if (!fixesRun_) checks_.Check<GOVCheckPDFAVersionKey>(level_);
    checks_.Test<GOVCheckDocumentID>();
  }

  void AppendRendering() {
    checks_.Test<GOVCheckTransfer>(kGOVForNonDefaultTransfers);
    if (!IsFirstPart()) {
      checks_.Test<GOVCheckHalftonePhase>();
      checks_.Test<GOVCheckPDFXHalftone>();
    }
    checks_.Test<GOVCheckRenderingIntent>(GOVElementBits::kEveryElement, GBuffer(),
                                          GOVSelectByRenderingIntent::kIsValid);
    // The first part forbids transparency as a whole; later parts allow it, which leaves the blend
    // modes to be tested.
    if (IsFirstPart()) {
      checks_.Test<GOVCheckTransparency>();
    } else {
      checks_.Test<GOVCheckBlendModes>();
    }
    checks_.Test<GOVCheckImageInterpolate>();
  }

  void AppendSecurity() {
    using Control = GOVCheckAccessControl;
    checks_.All();
    checks_.Test<GOVCheckDocEncryption>();
    if (!IsFirstPart()) {
      checks_.Test<Control>(std::uint32_t{Control::kPermissions} | Control::kDocMDP | Control::kUR3);
    }
  }

  void AppendAnnotations() {
    using Kind = GOAnnotation;
    using Flags = GOVCheckAnnotFlags;
    constexpr std::uint32_t kUnknownKinds = 0xFE000000;
    constexpr std::uint32_t kNotInSecondPart = kUnknownKinds | Kind::kMovie | Kind::kSound | Kind::kScreen | Kind::k3D;
    // Adds to the mask for the later parts, so what is put there is forbidden here too. Polygon,
    // PolyLine, Caret and Watermark came after PDF 1.4; a file attachment carries an embedded
    // file, which the first part rules out.
    constexpr std::uint32_t kNotInFirstPart =
        kNotInSecondPart | Kind::kFileAttachment | Kind::kPolygon | Kind::kPolyLine | Kind::kCaret | Kind::kWatermark;
    checks_.Test<GOVCheckAnnotationType>(IsFirstPart() ? kNotInFirstPart : kNotInSecondPart);
    // All kinds but popups. The complement is taken of an unsigned value, so the mask stays
    // unsigned; the Or behind it adds the pages to the annotations rather than narrowing them.
    checks_.Select<GOVSelectAnnotation>(GOVSelectAnnotation::kAllKinds & ~std::uint32_t{Kind::kPopup});
    checks_.Or<GOVSelectPages>(GOVSelectPages::kAllPages);
    // The print flag has to be set, the ones below must be clear; AppendAnnotationFlags in the
    // fixes sets and clears the same flags.
    checks_.Test<Flags>(Flags::kPrint, /*required=*/true);
    checks_.Test<Flags>(Flags::kHidden);
    checks_.Test<Flags>(Flags::kInvisible);
    checks_.Test<Flags>(Flags::kNoView);
    if (!IsFirstPart()) checks_.Test<Flags>(Flags::kToggleNoView);
    // Must agree with the argument of GOVChangeAppearances in the fixes, or a document would be
    // fixed by one rule and judged by another.
    checks_.Test<GOVCheckAppearances>(/*mustHaveOne=*/!IsFirstPart());
  }

  void AppendActions() {
    using Layers = GOVCheckOptionalContent;
    GTable<std::int32_t> allowed = GpetGetPDFAActions(level_);
    // Goes into this local table alone: a script would else be reported by two tests, while
    // RemoveActions in the fixes still gets a list without it.
    allowed.Append(kGActionJavaScript);  // has a check of its own
    checks_.All();
    checks_.Test<GOVCheckActions>(allowed);
    // Goes with SetOthers in RemoveActions, which likewise covers the actions of fields for the
    // later parts alone.
    checks_.Test<GOVCheckAdditionalActions>(/*withFieldActions=*/!IsFirstPart());
    checks_.Test<GOVCheckJavascript>();
    if (!IsFirstPart()) {
      checks_.Test<GOVCheckAltPresentations>();
      checks_.Test<GOVCheckXFAForm>(/*logNeedsRendering=*/true);
      checks_.Test<GOVCheckSubPageNavigation>();
    } else {
      checks_.Test<GOVCheckXFAForm>(/*logNeedsRendering=*/true, /*isFormAllowed=*/true);
    }
    checks_.Test<GOVCheckImageAlternates>();
    // Layers came with PDF 1.5: in the first part having them is the finding, later it is a
    // missing or repeated name, a gap in the order or a usage application.
    checks_.Test<Layers>(IsFirstPart() ? Layers::kHasLayers | Layers::kHasProperties
                                       : Layers::kUnnamed | Layers::kSameNames | Layers::kMissingFromOrder |
                                             Layers::kUsageApplication);
  }

  // Goes by the All() in AppendActions, as no test between there and here selects anything.
  void AppendSyntax() {
    checks_.TestBytes<GOVCheckHighASCIIBytesInHeader>();
    checks_.Test<GOVCheckPS>();
    checks_.Test<GOVCheckUnknown>();
    checks_.TestBytes<GOVCheckHeaderGarbage>();
    if (!IsFirstPart()) {
      for (const auto names : {GOVCheckNameEncoding::kFontNames, GOVCheckNameEncoding::kSeparationNames,
                               GOVCheckNameEncoding::kStructureTypes}) {
        checks_.Test<GOVCheckNameEncoding>(names);
      }
    }
    checks_.TestBytes<GOVCheckTrailingGarbage>();
    checks_.Test<GOVCheckPDFAFileStructure>(level_);
  }

  GpetStandardChecks& checks_;
  const GOPDFXSupport::PDFALevel level_;
  const GOPDFXSupport::StandardCode standard_;
  const bool fixesRun_;
};

}  // namespace

std::int32_t GpetGetPDFAContext(GOPDFXSupport::PDFALevel level) {
  constexpr std::int32_t kNoContext = -1;
  // A negative level turns into a large unsigned number, so one comparison catches both ends; with
  // five rows, 5 and above give -1.
  const auto index = static_cast<std::uint32_t>(level);
  return index < std::size(kPDFAContexts) ? std::int32_t{kPDFAContexts[index]} : kNoContext;
}

GTable<std::int32_t> GpetGetPDFAActions(GOPDFXSupport::PDFALevel level) {
  GTable<std::int32_t> allowed = {kGActionGoTo,     kGActionGoToR,      kGActionThread,
                                  kGActionURI,      kGActionSubmitForm, kGActionNextPage,
                                  kGActionPrevPage, kGActionFirstPage,  kGActionLastPage};
  // GoToE leads into an embedded file, and those are ruled out for the first part.
  if (GOPDFAStandardCode(level) != GOPDFXSupport::kPDFA1) allowed.Append(kGActionGoToE);
  return allowed;
}

// A caller can hand the same flag to GpetAppendFinalPDFAFix, which judges the version key by it.
void GpetAppendPDFAChecks(const GpetList& list, GOPDFXSupport::PDFALevel level, const std::shared_ptr<bool>& failed,
                          bool fixesRun) {
  GpetStandardChecks checks(list, failed);
  // The lambda refers to the parameters, so InContext has to run it before this function returns.
  checks.InContext(GpetGetPDFAContext(level), [&] { PDFAChecks(checks, level, fixesRun).AppendAll(); });
}

void GpetAppendPDFAKeyCheck(GpetList& list, GOPDFXSupport::PDFALevel level) {
  list.InContext(GpetGetPDFAContext(level), [&] {
    // The list may come with a narrower selection, and the key belongs to the document as a whole.
    list.All();
    list.Check<GOVCheckPDFAVersionKey>(level);
  });
}
