/*
 * Queues the fixes that bring a document to a level of PDF/A, in four separate goes: the main
 * group, one that works on what the others leave, one for stream filters and one that settles the
 * version key. Steps share the list's current selection, so a step that is to see everything needs
 * a fresh All() once a narrower one has been used. Some steps are asked for by ID from the
 * caller's GpetStandardFixes, which decides what is appended for them. Where the parts of the
 * standard differ, the choices mirror those of the tests in GpetPDFAChecks.
 */
#include "MutatorLayer/standards/GpetPDFAFixes.h"

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/standards/GpetPDFAChecks.h"
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotFlags.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotColors.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAnnotFlags.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeAppearances.h"
#include "PDFObjectActions/fixes/annotations/GOVChangeFlattenAnnotations.h"
#include "PDFObjectActions/fixes/document/GOVChangeEmptyFileList.h"
#include "PDFObjectActions/fixes/document/GOVChangeFileSpecKeys.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveActions.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveExternalStreams.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveJavascript.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontEntries.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontMetadata.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontWidths.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeRemoveGlyphSets.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeStripOpenType.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeTrueTypeEncoding.h"
#include "PDFObjectActions/fixes/images/GOVChangeAlternates.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageInterpolation.h"
#include "PDFObjectActions/fixes/images/GOVChangeRemoveOPI.h"
#include "PDFObjectActions/fixes/layers/GOVChangeEmptyLayerList.h"
#include "PDFObjectActions/fixes/layers/GOVChangeOCFlatten.h"
#include "PDFObjectActions/fixes/layers/GOVChangeOptionalContent.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentID.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataConsistent.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataFilters.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeMetadataTypes.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHT.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRemoveHTP.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemoveNChannel.h"
#include "PDFObjectActions/fixes/standards/GOVChangeFileStructure.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFAVersionKey.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFAXMPSchemas.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFVersion.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFX3DeviceColors.h"
#include "PDFObjectActions/fixes/text/GOVChangeInvalidCharacters.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeRemoveTrans.h"
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/selectors/images/GOVSelectObjectsWithOPI.h"
#include "PDFObjectActions/selectors/metadata/GOVSelectMetadataConsistent.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/rendering/GOVSelectExtGState.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByPDFVersion.h"
#include "PDFObjectActions/selectors/standards/GOVSelectPDFX4TrueTypeFont.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"
#include "PDFObjectActions/support/standards/GOVKeptSignature.h"

namespace {

class PDFAFixes {
 public:
  PDFAFixes(GpetList& list, GOPDFXSupport::PDFALevel level, const GpetStandardFixes& fixes)
      : list_(list), level_(level), fixes_(fixes) {}

  // Has to come before AppendLast: here the scripts still tell how fields look, there they are
  // removed.
  void AppendAll() {
    // These two go by all pages: behind others they would have to wait until these have been on each of them.
    list_.All();
    list_.Fix<GOVChangeAppearances>(/*mustHaveOne=*/!IsFirstPart());
    AppendChosen(kGpetFixPDFAOutputIntent);
    AppendStructure();
    AppendAnnotationFlags();
    AppendColors();
    AppendFonts();
    AppendExternalContent();
    AppendCompression();
    AppendMetadata();
    AppendRendering();
    AppendFieldsAndLayers();
    GpetRemovePostScript(list_);
  }

  void AppendLast() {
    // So do these, as the others leave them.
    RemoveActions();
    AppendChosen(kGpetFixPDFAOutputIntent);  // others may have made the first device colours
    // Selected again, as the step for the output intent may have selected something else since
    // RemoveActions.
    list_.Select<GOVSelectDrawnForm>();
    list_.Fix<GOVChangeRemoveJavascript>();
    list_.All();
    list_.Fix<GOVChangeFontEntries>(/*withGlyphSets=*/IsFirstPart());
    // Serves the fixes for characters and encoding below, which work inside the selection; an
    // All() between them would undo it.
    list_.Select<GOVSelectPDFX4TrueTypeFont>(GOPDFAStandardCode(level_));
    if (IsFirstPart()) GpetFixInside<GOVChangeInvalidCharacters>(list_);  // no map leads to the first glyph
    GpetFixInside<GOVChangeTrueTypeEncoding>(list_);
    if (!IsFirstPart()) GpetAppendColorantFix(list_, [] {});
    // Holds for the next two fixes alone; MakeMetadataConsistent selects anew, so a kept signature
    // no longer keeps a document out from there on.
    list_.Select<GOVSelectWithoutKeptSignature>();  // what comes next is only recommended
    list_.Fix<GOVChangeFontMetadata>();
    if (!IsFirstPart()) list_.Fix<GOVChangeRemoveGlyphSets>();
    MakeMetadataConsistent();  // other items may have named several authors
    list_.All();
    list_.Fix<GOVChangePDFAXMPSchemas>();
    if (IsFirstPart()) list_.Fix<GOVChangeAnnotColors>();
    // The general fix for device colours steps in where the caller's choice of a default colour
    // space was not appended.
    if (!AppendChosen(kGpetFixDefaultColorSpace)) {
      list_.All();
      list_.Fix<GOVChangePDFX3DeviceColors>();
    }
    // A default space may be the first profile for CMYK.
    if (!IsFirstPart()) GpetAppendOverprintModeFix(list_, GOPDFAStandardCode(level_));
  }

 private:
  bool IsFirstPart() const { return GOPDFAStandardCode(level_) == GOPDFXSupport::kPDFA1; }
  bool AppendChosen(GpetFixID id) { return fixes_.appendChosen(id, list_); }

  void AppendStructure() {
    // A document of version 2.0 is written as 1.7, one of 1.4 stays as it is; the test in
    // GpetPDFAChecks lets through 1.7 and below.
    list_.Select<GOVSelectByPDFVersion>(GOVSelectByPDFVersion::kPDF17, GComparatorBase::Greater);
    list_.Fix<GOVChangePDFVersion>(1, 7);
    list_.All();
    list_.Fix<GOVChangeFileStructure>(GOPDFAStandardCode(level_));
    if (IsFirstPart()) list_.Fix<GOVRemoveComprObjStreams>();
    AppendChosen(kGpetFixPageScaling);
    list_.Select<GOVSelectImageAlternates>();
    GpetFixInside<GOVChangeRemoveAlternates>(list_);
  }

  void AppendAnnotationFlags() {
    using Flags = GOVCheckAnnotFlags;
    // Selects by the opposite state: with kPrint and true it looks for annotations without the
    // print flag, with kHiding and false for those that hide, so the ones already right are left
    // alone.
    const auto changeFlags = [&](std::int32_t flags, bool set) {
      list_.Select<GOVSelectAnnotationByFlags>(flags, !set);
      list_.Fix<GOVChangeAnnotFlags>(flags, set);
    };
    constexpr std::int32_t kHiding = Flags::kHidden | Flags::kInvisible | Flags::kNoView;
    changeFlags(Flags::kPrint, true);
    changeFlags(IsFirstPart() ? kHiding : kHiding | Flags::kToggleNoView, false);
  }

  void AppendColors() {
    GpetRemoveMisfitProfiles(list_);
    GpetAppendICCTagRemoval(list_, GOPDFXSupport::kPDFX4);  // an output intent for PDF/X may be the only one yet
    GpetAppendICCTagRemoval(list_, GOPDFAStandardCode(level_));
    // Later parts may keep their NChannel spaces; they get a colorant fix in AppendLast instead.
    if (!IsFirstPart()) return;
    list_.All();
    list_.Fix<GOVChangeRemoveNChannel>(std::int32_t{GOVChangeRemoveNChannel::kNChannelWithProcess});
  }

  void AppendFonts() {
    // For the first part invalid characters wait until AppendLast, where the fix is limited to the
    // fonts selected there.
    if (IsFirstPart()) {
      list_.Select<GOVSelectOpenTypeEmbedded>();
      GpetFixInside<GOVChangeStripOpenType>(list_);
    } else {
      list_.All();
      list_.Fix<GOVChangeInvalidCharacters>();
    }
    // Starts from the same fonts as the embedding test, so invisible text is no reason to embed
    // here either; the parents are added for the fix.
    list_.Select<GOVSelectFontEmbedded>(false);
    list_.AndNot<GOVSelectInvisible>();
    GpetAddParentsToSelection(list_);
    list_.Fix<GOVChangeEmbedFont>(GOVChangeEmbedFont::kEmbed, /*reportFailures=*/true,
                                  /*writeGlyphSets=*/IsFirstPart());
    list_.All();  // an installed font may differ from the one that the producer measured
    // Has to stay behind the embedding, which brings in the programs that the widths are compared
    // with.
    list_.Fix<GOVChangeFontWidths>(GOVChangeFontWidths::Unfinished::kCorrect);
  }

  void AppendExternalContent() {
    // Has to reach every object with OPI, for the test for it is left out when fixes run.
    list_.Select<GOVSelectObjectsWithOPI>();
    GpetFixInside<GOVChangeRemoveOPI>(list_);
    list_.All();
    list_.Fix<GOVChangeRemoveExternalStreams>();
    if (IsFirstPart()) {
      list_.Fix<GOVChangeEmptyFileList>();
    } else {
      list_.Fix<GOVChangeFileSpecKeys>();
    }
  }

  void AppendCompression() {
    AppendChosen(kGpetFix1BitImageCompression);
    AppendChosen(kGpetFixImageCompression);
    // The chosen compression steps may have left the selection on some of the images.
    list_.All();
    list_.Fix<GOVChangeImageInterpolation>();
  }

  void AppendMetadata() {
    AppendChosen(kGpetFixRemoveObjectMetadata);
    list_.All();
    list_.Fix<GOVChangeMetadataTypes>();
    MakeMetadataConsistent();
    // Writes the key in advance; GpetAppendFinalPDFAFix judges it once the tests have had their
    // chance to fail the document.
    GpetWriteVersionKey<GOVChangePDFAVersionKey>(list_, level_, fixes_);
    list_.All();
    list_.Fix<GOVChangeDocumentID>();
  }

  void MakeMetadataConsistent() {
    list_.Select<GOVSelectMetadataConsistent>(IsFirstPart() ? kGpetPDFA1Metadata : kGpetStandardMetadata);
    // Stricter than the test, which lets the later parts have several authors; a single one passes
    // in either case.
    list_.Fix<GOVChangeMetadataConsistent>(/*allowMultipleAuthors=*/false);
  }

  void AppendRendering() {
    AppendChosen(kGpetFixTransferCurves);
    if (IsFirstPart()) {
      list_.All();
      list_.Fix<GOVChangeOCFlatten>();  // what a layer hides can't lose its look
      AppendChosen(kGpetFixRemoveTransparency);
      // Many programs give each page a group, which does nothing where all is opaque.
      list_.Select<GOVSelectTransparentPages>();
      // Turns the selection into whatever is not a transparent page, and the And then cuts that
      // down to pages. An opaque page with a group is selected and loses it; a page that shows
      // transparency is left out, since there the group can affect the look.
      list_.Not();
      list_.And<GOVSelectType>(GOVKinds::kPage);
      list_.Fix<GOVChangeRemoveTrans>();
    } else {
      list_.Fix<GOVChangeRemoveHTP>();
      list_.Select<GOVSelectExtGState>(GOVSelectExtGState::kNonPDFXHalftone);
      GpetFixInside<GOVChangeRemoveHT>(list_, kGOVForAll);
    }
  }

  // Forbidden is whatever GetAllTypes gives and the level does not allow, so a type added there is
  // removed until GpetGetPDFAActions lists it. JavaScript is not on that list, though the test of
  // actions lets it pass.
  void RemoveActions() {
    const GTable<std::int32_t> allowed = GpetGetPDFAActions(level_);
    GTable<std::int32_t> forbidden;
    for (const std::int32_t type : GOVChangeRemoveActions::GetAllTypes()) {
      if (!allowed.Contains(type)) forbidden.Append(type);
    }
    // A field that only its script can draw has failed the conversion; without the script, a second one would pass it
    // with another look.
    list_.Select<GOVSelectDrawnForm>();
    // Matches the argument for field actions in the test of additional actions.
    list_.Fix<GOVChangeRemoveActions>(forbidden).SetOthers(IsFirstPart() ? GAVRemoveActions::kStartedByEvents
                                                                         : GAVRemoveActions::kStartedByEventsOrFields);
  }

  void AppendFieldsAndLayers() {
    list_.All();
    list_.Fix<GOVChangeDrawnFields>();  // while the scripts tell how a field looks
    // For the first part AppendRendering has already flattened the layers, which leaves their list
    // to be dealt with.
    if (IsFirstPart()) {
      list_.Fix<GOVChangeEmptyLayerList>();
    } else {
      list_.Fix<GOVChangeOptionalContent>();
    }
  }

  GpetList& list_;
  const GOPDFXSupport::PDFALevel level_;
  const GpetStandardFixes& fixes_;
};

}  // namespace

void GpetAppendPDFAFixes(GpetList& list, GOPDFXSupport::PDFALevel level, const GpetStandardFixes& fixes) {
  list.InContext(GpetGetPDFAContext(level), [&] { PDFAFixes(list, level, fixes).AppendAll(); });
}

// For the time after the other items have been appended, as AppendLast corrects what they may have
// made.
void GpetAppendLastPDFAFixes(GpetList& list, GOPDFXSupport::PDFALevel level, const GpetStandardFixes& fixes) {
  list.InContext(GpetGetPDFAContext(level), [&] { PDFAFixes(list, level, fixes).AppendLast(); });
}

void GpetAppendPDFAStreamFix(GpetList& list, GOPDFXSupport::PDFALevel level) {
  list.InContext(GpetGetPDFAContext(level), [&] {
    GpetReplaceForbiddenFilters(list);
    // Matches the metadata filter test, which runs for the first part alone.
    if (GOPDFAStandardCode(level) == GOPDFXSupport::kPDFA1) list.Fix<GOVChangeMetadataFilters>();
  });
}

// The verdict comes through `failed`, so the tests that can set it must have run by then, and they
// need to have been given the same pointer.
void GpetAppendFinalPDFAFix(GpetList& list, GOPDFXSupport::PDFALevel level, const std::shared_ptr<bool>& failed,
                            const std::shared_ptr<bool>& keyChanged) {
  list.InContext(GpetGetPDFAContext(level),
                 [&] { GpetJudgeVersionKey<GOVChangePDFAVersionKey>(list, level, failed, keyChanged); });
}
