/*
 * Writes or removes one entry of a document's information, in the Info dictionary and in XMP. The
 * constructor and Fields settle which entry and which text, and CheckSettings turns down a
 * producer that would be removed or left empty. ChangeDocument translates the variables in the
 * text, asks Says whether the document holds the result already, and writes only if it doesn't.
 * InterpretRecord goes another way: it turns the records of older reports into readouts.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentInfo.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/GOVOldFixes.h"
#include "PDFObjectActions/support/text/GOVTextVariables.h"
#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

// An index without an entry falls back to the title, since GetEntry dereferences what FindEntry
// returns.
GOVChangeDocumentInfo::GOVChangeDocumentInfo(GOVMetadataSource::InfoIndex index, bool remove, const GString& text)
    : GOVClass({.id = 2048,
                .name = kName,
                .certify = GOVCertify::kDocumentInfo,
                .kinds = GOVKinds::kDocument,
                .version = 2}),
      index_(GOVMetadataSource::FindEntry(index) ? index : GOVMetadataSource::kTitleIndex),
      remove_(remove),
      text_(index == GOVMetadataSource::kProducerIndex && !remove ? GString("Unknown") : text) {
  Ready();
}

void GOVChangeDocumentInfo::Fields(GOVFields& f) {
  f.Choice("Change", 1, index_, GOVMetadataSource::kProducerIndex, GOVMetadataSource::kKeywordsIndex);
  f("Remove", 2, remove_);
  f("NewValue", text_);
  f("OldKeyPresent", 4, oldKeyPresent_, 2, true);
  // Version 2 knows only the older form of variables, and no offset of page numbers.
  GString older = text_;
  std::int32_t offset = 0;
  // DowngradeVariables works on the copy, so text_ keeps its form even when the older one can't
  // express it.
  const bool fits = GOVTextVariables::DowngradeVariables(older, offset) && offset == 0;
  f.Since(3, !fits);
  // While reading this must refer to text_, or the value would end up in the local copy.
  f(3, f.IsWriting() && fits ? older : text_);
}

void GOVChangeDocumentInfo::FieldsChanged() {
  // Removing makes no use of the text, so its variables then ask for no facts.
  SetFinding(remove_ ? kRemoved : kSet);
  SetNeededFacts(remove_ ? 0 : GOVTextVariables::GetNeededFacts(text_));
}

bool GOVChangeDocumentInfo::CheckSettings(GString& message) const {
  if (index_ != GOVMetadataSource::kProducerIndex || (!remove_ && !text_.IsEmpty())) return true;
  message = (remove_ ? kProducerRemoved : kProducerEmpty).ToString();
  return false;
}

// XMP has authors and keywords as lists, and the Info dictionary only the first author.
bool GOVChangeDocumentInfo::Says(GODocument& document, const GString& text) const {
  const bool isAuthor = index_ == GOVMetadataSource::kAuthorIndex;
  const bool isList = isAuthor || index_ == GOVMetadataSource::kKeywordsIndex;
  const GString info = document.GetInfoEntry(GetEntry().key);
  GTable<GString> items = GODocument::SplitInfoList(text);
  // Some standards have all authors in one text.
  if (isAuthor && items.GetCount() > 1 && std::ranges::equal(GODocument::SplitInfoList(info), items)) items = {info};
  // With the authors Ann and Ben, Info must say Ann alone, or hold both in one text; that whole
  // text is then the single item XMP has to match.
  if (!(info == (isAuthor && !items.IsEmpty() ? items[0] : text))) return false;
  // A packet that can't be read is never written.
  if (const GOXMPMetadata* packet = document.GetXMPMetadata(false); packet && !packet->IsWellFormed()) return true;
  const GString xmp = document.GetXMPInfoEntry(GetEntry().key);
  return isList ? std::ranges::equal(GODocument::SplitInfoList(xmp), items) : xmp == text;
}

GOVEdit::Result GOVChangeDocumentInfo::ChangeDocument(GODocument& document) {
  const GInternedName& key = GetEntry().key;
  const bool isProducer = index_ == GOVMetadataSource::kProducerIndex;
  // The producer stays even where CheckSettings was not asked.
  if (remove_) return Changed(!isProducer && document.RemoveInfoEntry(key));
  // A copy, so that text_ keeps its variables for the next document.
  GString text = text_;
  GOVVariableTranslator::TranslateForDocument(&document, text);
  // Variables can come out empty, which CheckSettings can't foresee.
  if (isProducer && text.IsEmpty()) return kUnchanged;
  if (Says(document, text)) return kUnchanged;
  document.SetInfoEntry(key, text);
  // The finding shows the translated text.
  Constant("RequiredInfo", text);
  return Changed();
}

bool GOVChangeDocumentInfo::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    constexpr std::int32_t kIndexTag = 16, kTextTag = 17, kRemovedTag = 19, kSilentTag = 20;
    const GOVMetadataSource::InfoEntry* changed =
        FindEntry(static_cast<GOVMetadataSource::InfoIndex>(entry.GetInteger(kIndexTag)));
    // Entries with an unknown index give no readout, nor does a producer marked as silent.
    if (!changed || (changed->index == GOVMetadataSource::kProducerIndex && entry.GetBool(kSilentTag))) return;
    GOVPutOldOutcome(entry, (entry.GetBool(kRemovedTag) ? kRemovedReadout : kSetReadout)
                                .Format(changed->indexWord, entry.GetText(kTextTag)));
  });
}

const GOVRegistration<GOVChangeDocumentInfo> kRegisterChangeDocumentInfo;
