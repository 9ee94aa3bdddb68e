/*
 * Goes through the document's file specifications, reads the streams embedded in them and collects
 * the names of files whose metadata don't claim PDF/A-1 or PDF/A-2. CheckEndVisitDocument reports
 * these names, and NeedsPDFA3 uses the same search to tell whether a claim of PDF/A-3 is needed.
 * The work value isPDFA3_ carries that claim from CheckEndVisitDocument to OnFinding, so it has to
 * be set before Finding is called.
 */
#include "PDFObjectActions/checks/document/GOVCheckAttachedFiles.h"

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// Of the first or the second part: later ones may hold files of any kind. Their metadata say so, which PDF/A files keep
// readable for plain searches.
bool SaysItIsPDFA(const GAStream& file) {
  constexpr std::int32_t kBlock = 1 << 16;
  constexpr std::size_t kLongestValue = 16;
  constexpr std::string_view kSignature = "%PDF-", kPart = "pdfaid:part";
  const std::unique_ptr<GInStream> data = file.GetInStream(/*decoded=*/true);
  std::string text;
  for (bool isFirst = true;; isFirst = false) {
    GBuffer block;
    // With nothing more to read, no claim was found, so the file counts as one of the others.
    if (ReadFully(*data, block, kBlock) <= 0) return false;
    text += block.View();
    if (isFirst && text.find(kSignature) == std::string::npos) return false;
    for (std::size_t at = 0; (at = text.find(kPart, at)) != std::string::npos;) {
      // Skips what stands between key and value, so the digit is found both in an attribute, as in
      // pdfaid:part="1", and in an element's text. Without any such character yet, the position is
      // npos and ends the inner loop.
      at = text.find_first_not_of(" \t\r\n=>\"'", at + kPart.size());
      if (at != std::string::npos && (text[at] == '1' || text[at] == '2')) return true;
    }
    // Keeps the last 11 + 16 = 27 characters, so that a key or value cut by the end of a block is
    // whole once the next block is appended.
    text.erase(0, text.size() - std::min(text.size(), kPart.size() + kLongestValue));
  }
}

class FindOtherFiles final : public GAVisitor {
 public:
  void VisitDict(const GADict& spec) override {
    const GAObject files = spec.Get("EF"_name);
    if (!files.Is(kGADict)) return;
    GADictIterator entries(GADict::FromObject(files));
    GInternedName key;
    for (GAObject file; entries.Next(key, file);) {
      if (!file.Is(kGAStream) || SaysItIsPDFA(GAStream::FromObject(file))) continue;
      GString name;
      if (!GADictGetText(spec, "UF"_name, name)) GADictGetText(spec, "F"_name, name);
      names.AddUnique(name);
      // One name stands for the whole specification, even if it embeds several such streams.
      return;
    }
  }

  GTable<GString> names;
};

GTable<GString> FindOthers(GODocument& document) {
  FindOtherFiles others;
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitFileSpecs(others);
  return others.names;
}

}  // namespace

GOVCheckAttachedFiles::GOVCheckAttachedFiles()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kCloses,
                .needs = GOVFacts::kDocumentEnd}) {}

bool GOVCheckAttachedFiles::NeedsPDFA3(GODocument& document) {
  // The claim is compared first, so that attached files are only read in documents that say
  // PDF/A-3.
  return document.GetXMPInfoEntry("PDFAVersion"_name) == GString("3") && !FindOthers(document).IsEmpty();
}

void GOVCheckAttachedFiles::CheckEndVisitDocument(GODocument& document) {
  const GTable<GString> names = FindOthers(document);
  if (names.IsEmpty()) return;
  *isPDFA3_ = document.GetXMPInfoEntry("PDFAVersion"_name) == GString("3");
  Finding().Value("FileName", names);
  isPDFA3_.Reset();
}

void GOVCheckAttachedFiles::OnFinding() {
  if (!*isPDFA3_) GOVDefaultCheck::OnFinding();
}
