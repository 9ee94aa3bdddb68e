/*
 * Mends or removes malformed XMP packets in two passes. During the visit the document's root,
 * pages, XObjects and annotations each hand their dictionary to Mend. At the end of the visit a
 * deep traversal from the root looks for packets in other places and reports them by number.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeRemoveNonWellFormedMetadata.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOXObject.h"
#include "PDFObjectLayer/metadata/GAVMetadataVisitors.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

GOVChangeRemoveNonWellFormedMetadata::GOVChangeRemoveNonWellFormedMetadata(bool removeIfUnfixable)
    : GOVClass({.id = 4798,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = kDefaultKinds | GOVKinds::kAnnotation}),
      removeIfUnfixable_(removeIfUnfixable) {
  Ready();
}

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::ChangeDocument(GODocument& document) {
  return Mend(document.GetGADocRef().GetRoot());
}

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::ChangeBeginPage(GOPage& page) { return Mend(page.GetGAObject()); }

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::ChangeXObject(GOXObject& object) {
  // The metadata hangs on the dictionary of the resource, which is the same for each use of the
  // XObject.
  return Mend(object.GetXObjectResource()->GetDictionary());
}

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::ChangeAnnotation(GOAnnotation& annotation) {
  return Mend(annotation.GetDictionary());
}

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::ChangeEndVisitDocument(GODocument& document) {
  GAVRemoveNonWellFormedMetadata mender(removeIfUnfixable_);
  const GProgressScope progress(0);
  // Starts at the root and follows the objects from there, so it also comes to holders for which
  // this class has no method of its own.
  GAVTraverseDeep(mender, document.GetGADocRef().GetRoot());
  // The traversal gives only counts, so the findings are made afterwards, one for each stream.
  for (std::int32_t i = 0; i < mender.GetRemovedCount(); ++i) SeparateFinding(kRemoved);
  for (std::int32_t i = 0; i < mender.GetRepairedCount(); ++i) SeparateFinding();
  return mender.GetRemovedCount() + mender.GetRepairedCount() > 0 ? kChanged : kUnchanged;
}

GOVEdit::Result GOVChangeRemoveNonWellFormedMetadata::Mend(const GADict& dict) {
  // Repair comes first, so a packet is removed only when it could not be mended and the setting
  // allows it.
  if (GOXMPMetadata::RepairMetadataStream(dict)) return Changed();
  if (!removeIfUnfixable_ || !GOXMPMetadata::RemoveMalformedMetadata(dict)) return kUnchanged;
  // Replaces the default finding, which would say that the stream was fixed.
  Finding(kRemoved);
  return kChanged;
}

const GOVRegistration<GOVChangeRemoveNonWellFormedMetadata> kRegisterChangeRemoveNonWellFormedMetadata;
