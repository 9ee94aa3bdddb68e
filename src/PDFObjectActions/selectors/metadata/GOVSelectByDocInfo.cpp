/*
 * Judges a document by comparing one of its information fields with a given text. The type is
 * looked up to get an entry, whose key tells which value to read from the chosen location and
 * whose word names the field in the description.
 */
#include "PDFObjectActions/selectors/metadata/GOVSelectByDocInfo.h"

#include "PDFObjectActions/support/metadata/GOVMetadataTexts.h"
#include "pdf-core/settings/GSettingsStore.h"

GOVSelectByDocInfo::GOVSelectByDocInfo(GOVMetadataSource::InfoType type, GOVTextCompare::Operation operation,
                                       const GString& text, bool matchCase, GOVMetadataSource::Location readFrom,
                                       bool useRegex)
    : GOVClass({.id = 3100, .name = kName, .certify = GOVCertify::kDocumentInfo, .barrier = GOVBarrier::kShares}),
      type_(type),
      operation_(operation),
      text_(text),
      matchCase_(matchCase),
      readFrom_(readFrom),
      useRegex_(useRegex) {
  Ready();
}

void GOVSelectByDocInfo::Fields(GOVFields& f) {
  f("InfoType", 1, type_);
  if (f.IsWriting()) f.GetTarget().SetString(2, GString());  // older readers expect it
  f("Operation", 3, operation_);
  f("CompareString", 4, text_);
  // Despite its stored name, this holds only whether case matters; whether the whole text must
  // match is up to the operation.
  f("ExactMatch", 5, matchCase_, 2);
  f("ReadFrom", 6, readFrom_, 3);
  f("RegularExpression", 7, useRegex_, 4);
}

bool GOVSelectByDocInfo::Judge(GODocument& document) {
  const GOVMetadataSource::InfoEntry* entry = GOVMetadataSource::FindEntry(type_);
  const auto test = [&](const GString& value) {
    return GOVTextCompare::CompareText(value, text_, matchCase_, operation_, useRegex_);
  };
  // A type without an entry selects nothing, and neither does any result of the test other than
  // kYes.
  return entry && GOVMetadataSource::TestEntry(document, entry->key, readFrom_, test) == GOVMetadataSource::kYes;
}

GString GOVSelectByDocInfo::GetDescription() const {
  const GOVMetadataSource::InfoEntry* entry = GOVMetadataSource::FindEntry(type_);
  if (!entry || operation_ < GOVTextCompare::kEquals || operation_ > GOVTextCompare::kDoesNotContain) return GetName();
  // Listed in the order of the operations from kEquals to kDoesNotContain, since the index is the
  // distance from kEquals. The check above keeps other stored values out of the table.
  const GText words[] = {GOVMetadataTexts::kEquals, GOVMetadataTexts::kDoesNotEqual, GOVMetadataTexts::kIsEmpty,
                         GOVMetadataTexts::kContains, GOVMetadataTexts::kDoesNotContain};
  const GText& sentence = operation_ == GOVTextCompare::kIsEmpty ? kDescriptionOfEmpty : kDescription;
  return sentence.Format(entry->word, words[operation_ - GOVTextCompare::kEquals], text_);
}

const GOVRegistration<GOVSelectByDocInfo> kRegisterSelectByDocInfo;
