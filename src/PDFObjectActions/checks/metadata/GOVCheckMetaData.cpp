/*
 * Defines one check class for five document features; its ID, name, readout and message word come
 * from the table row that the feature selects. FieldsChanged() applies the row's texts and chooses
 * the kinds to visit, while the detection itself is left to GOVSelectMetaData.
 */
#include "PDFObjectActions/checks/metadata/GOVCheckMetaData.h"

#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"

namespace {
namespace MetaData {

const GText kFinding{4308444, "Document contains %MetaDataType%"};
// Indexed with the Feature value, so the rows must stay in the order of the enumerators. The IDs
// skip 3154 and therefore can't be computed from the index.
const struct {
  std::int32_t id;
  GText name, word, readout;
} kVariants[] = {
    {3150, {492450, "Check form fields"}, {4309498, "form fields"}, {308444, "Document contains form fields"}},
    {3151, {492451, "Check thumbnails"}, {4309499, "thumbnails"}, {308445, "Document contains thumbnails"}},
    {3152, {492452, "Check bookmarks"}, {4309500, "bookmarks"}, {308446, "Document contains bookmarks"}},
    {3153,
     {492453, "Check article threads"},
     {4309501, "article threads"},
     {308447, "Document contains article threads"}},
    {3155, {492455, "Check marked content"}, {4309502, "marked content"}, {308449, "Document contains marked content"}},
};

}  // namespace MetaData
}  // namespace

GOVCheckMetaData::GOVCheckMetaData(Feature feature)
    : GOVClass({.finding = MetaData::kFinding,
                .certify = GOVCertify::kMetadata,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kDocumentEnd}),
      feature_(feature) {
  Ready();
}

void GOVCheckMetaData::FieldsChanged() {
  SetName(MetaData::kVariants[feature_].name);
  SetReadout(MetaData::kVariants[feature_].readout);
  // Marked content is looked for on content elements; the other features need only the document
  // and its pages.
  SetKinds(feature_ == GOVSelectMetaData::kMarkedContent ? GOVKinds::kAllContents
                                                         : GOVKinds::kDocument | GOVKinds::kPage);
}

std::int32_t GOVCheckMetaData::VariantID() const { return MetaData::kVariants[feature_].id; }
void GOVCheckMetaData::CreateMessages() { Constant("MetaDataType", MetaData::kVariants[feature_].word); }

const GOVRegistration<GOVCheckMetaData> kRegisterCheckMetaData([](auto add) {
  for (const auto feature :
       {GOVSelectMetaData::kFormFields, GOVSelectMetaData::kThumbnails, GOVSelectMetaData::kBookmarks,
        GOVSelectMetaData::kArticleThreads, GOVSelectMetaData::kMarkedContent}) {
    add(feature);
  }
});
