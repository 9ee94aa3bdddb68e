/*
 * Answers whether a document, a page or a content object carries the feature that the selector was
 * set to. The three static Has overloads hold the tests, and the Select methods pass feature_ on
 * to them. A feature that belongs to another level gets a no, so a selector for thumbnails does
 * not select the document itself.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectMetaData.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVFormWidgets.h"
#include "PDFObjectActions/support/layers/GOVOtherMarks.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

// Acrobat leaves an empty form in files that it comments on. Programs that merge files may lose the form, but its
// fields still print.
bool HasFormFields(const GADoc& doc) {
  const GAObject form = doc.GetRoot().Get("AcroForm"_name);
  if (form.Is(kGADict)) {
    const GADict dict = GADict::FromObject(form);
    const GAObject fields = dict.Get("Fields"_name);
    // Fields counts only as an array with something in it. An XFA entry makes a form by itself,
    // even with no fields listed.
    if ((fields.Is(kGAArray) && GAArray::FromObject(fields).GetCount() > 0) || !dict.Get("XFA"_name).IsNull())
      return true;
  }
  // The predicate accepts every widget it is given, so one is enough, even if the form is missing
  // or empty.
  return GOVAnyWidget(doc, [](const GADict&) { return true; });
}

}  // namespace

GOVSelectMetaData::GOVSelectMetaData(Feature feature)
    : GOVClass({.certify = GOVCertify::kMetadata, .barrier = GOVBarrier::kShares}), feature_(feature) {}

bool GOVSelectMetaData::Has(GODocument& document, Feature feature) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  if (feature == kFormFields) return HasFormFields(document.GetGADocRef());
  if (feature == kBookmarks) {  // some programs write an empty list into every document
    const GAObject outlines = catalog.Get("Outlines"_name);
    return outlines.Is(kGADict) && !GADict::FromObject(outlines).Get("First"_name).IsNull();
  }
  return feature == kArticleThreads && catalog.Get("Threads"_name).Is(kGAArray) &&
         catalog.GetArray("Threads"_name).GetCount() > 0;
}

bool GOVSelectMetaData::Has(const GOPage& page, Feature feature) {
  return feature == kThumbnails && !page.GetGAObject().Get("Thumb"_name).IsNull();
}

bool GOVSelectMetaData::Has(const GOContentObject& object, Feature feature) {
  if (feature != kMarkedContent) return false;
  // A mark is judged by its own operands first. If they do not match, it is judged like other
  // objects, by the marked content around it.
  if (object.IsKind(GOObjectKind::kMark) && GOVOtherMarks::IsOne(static_cast<const GOMark&>(object).GetOperands()))
    return true;
  const GOMarkedContentSequence& marks = object.GetMarkedContent();
  return std::any_of(marks.begin(), marks.end(), [](const auto& mark) { return GOVOtherMarks::IsOne(*mark); });
}

const GOVRegistration<GOVSelectMetaData> kRegisterSelectMetaData;
