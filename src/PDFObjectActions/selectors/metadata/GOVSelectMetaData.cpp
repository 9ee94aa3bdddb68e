#include "PDFObjectActions/selectors/metadata/GOVSelectMetaData.h"

#include "PDFObjectLayer/content/GOContentObject.h"
#include "PDFObjectLayer/document/GODocument.h"

GOVSelectMetaData::GOVSelectMetaData(Feature feature)
    : GOVClass({.certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}), feature_(feature) {}

bool GOVSelectMetaData::Has(GODocument& document, Feature feature) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  if (feature == kFormFields) return !catalog.Get("AcroForm"_name).IsNull();
  if (feature == kBookmarks) return !catalog.Get("Outlines"_name).IsNull();
  return feature == kArticleThreads && catalog.Get("Threads"_name).Is(kGAArray) &&
         catalog.GetArray("Threads"_name).GetCount() > 0;
}

bool GOVSelectMetaData::Has(const GOPage& page, Feature feature) {
  return feature == kThumbnails && !page.GetGAObject().Get("Thumb"_name).IsNull();
}

bool GOVSelectMetaData::Has(const GOContentObject& object, Feature feature) {
  return feature == kMarkedContent && (object.IsKind(GOObjectKind::kMark) || !object.GetMarkedContent().IsEmpty());
}

const GOVRegistration<GOVSelectMetaData> kRegisterSelectMetaData;
