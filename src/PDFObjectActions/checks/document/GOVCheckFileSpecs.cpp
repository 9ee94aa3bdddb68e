/*
 * Counts the file specifications of a chosen kind, and separately gathers the keys that file
 * specifications lack. Both checks work at the end of the visit, on the specifications that
 * GOVDocumentFacts holds by then, and let a visitor from pdf-core do the judging. The counting
 * check first leaves out the addresses that belong to output intent profiles. Its two settings can
 * be stored as one code or as two separate choices, and WriteVersion and Fields have to agree on
 * which.
 */
#include "PDFObjectActions/checks/document/GOVCheckFileSpecs.h"

#include <unordered_set>

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "pdf-core/objects/GAFind.h"

namespace {

using URLMode = GOVCheckFileSpecs::URLMode;
using EmbeddingMode = GOVCheckFileSpecs::EmbeddingMode;

// The codes of version 1.
struct OldFileSpecCode {
  // One code stands for a pair of settings. A pair without a row here can't be stored in version
  // 1.
  std::int32_t code;
  URLMode type;
  EmbeddingMode embedding;
};
constexpr OldFileSpecCode kOldFileSpecCodes[] = {
    {1, URLMode::kNoURLs, EmbeddingMode::kEmbedded},
    {2, URLMode::kNoURLs, EmbeddingMode::kNotEmbedded},
    {4, URLMode::kOnlyURLs, EmbeddingMode::kEmbeddedOrNot},
};

// Returns null for a pair that has no code, such as kNoURLs with kEmbeddedOrNot.
const OldFileSpecCode* FindOldFileSpecCode(URLMode type, EmbeddingMode embedding) {
  for (const OldFileSpecCode& old : kOldFileSpecCodes) {
    if (old.type == type && old.embedding == embedding) return &old;
  }
  return nullptr;
}

// A PDF/X-4p output intent has to say from which addresses its profile comes.
std::unordered_set<GADict> GetProfileAddresses(GODocument& document) {
  // A set, so that an address shared by several intents is held once and the lookup for each file
  // specification stays cheap.
  std::unordered_set<GADict> found;
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  for (const GOOutputIntent* intent : intents) {
    const auto reference = intent ? GAFind<GADict>(intent->GetDestOutputProfileRef()) : std::nullopt;
    const auto addresses = reference ? GAFind<GAArray>(*reference, "URLs"_name) : std::nullopt;
    // The test of addresses comes first in the condition, so an intent without a profile reference
    // or without a URLs array ends the loop before anything is dereferenced. Entries that are not
    // dictionaries are passed over.
    for (std::int32_t i = 0; addresses && i < addresses->GetCount(); ++i) {
      if (const auto address = GAFind<GADict>(*addresses, i)) found.insert(*address);
    }
  }
  return found;
}

}  // namespace

GOVCheckFileSpecs::GOVCheckFileSpecs(URLMode type, EmbeddingMode embedding)
    : GOVClass({.id = 4403,
                .name = kName,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 2,
                .needs = GOVFacts::kDocumentEnd}),
      type_(type),
      embedding_(embedding) {
  Ready();
}

void GOVCheckFileSpecs::Fields(GOVFields& f) {
  // Version 1 has a single field. When writing, code comes from the current pair and the loop sets
  // the same pair again. When reading, f replaces code and the loop turns it into a pair: 4
  // becomes kOnlyURLs with kEmbeddedOrNot. A code that is not in the table leaves both settings as
  // they were.
  if ((f.IsReading() || f.IsWriting()) && f.GetVersion() == 1) {
    const OldFileSpecCode* known = FindOldFileSpecCode(type_, embedding_);
    std::int32_t code = known ? known->code : 0;
    f(1, code);
    for (const OldFileSpecCode& old : kOldFileSpecCodes) {
      if (old.code != code) continue;
      type_ = old.type;
      embedding_ = old.embedding;
    }
    return;
  }
  f.Choice("FileSpecTypes", 1, type_, URLMode::kNoURLs, URLMode::kOnlyURLs);
  f.Choice("EmbeddedState", 2, embedding_, EmbeddingMode::kEmbedded, EmbeddingMode::kEmbeddedOrNot);
}

std::int32_t GOVCheckFileSpecs::WriteVersion(std::int32_t) const {
  // Stays with the old form wherever the table can express the pair, and takes version 2 for the
  // rest.
  return FindOldFileSpecCode(type_, embedding_) ? 1 : 2;
}

void GOVCheckFileSpecs::CreateMessages() {
  Constant("FileSpecType", type_ == URLMode::kOnlyURLs ? kURLs : kFiles);
  // With kEmbeddedOrNot this yields the word for non-embedded, which doesn't show, because the
  // finding chosen for that mode has no EmbeddedState placeholder.
  Constant("EmbeddedState", embedding_ == EmbeddingMode::kEmbedded ? kEmbedded : kNotEmbedded);
}

void GOVCheckFileSpecs::CheckEndVisitDocument(GODocument& document) {
  const std::unordered_set<GADict> ofProfiles = GetProfileAddresses(document);
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  // A fresh visitor for each document, so its count starts anew. It sees just the specifications
  // that are not profile addresses, and a count of zero gives no finding.
  GAVCheckFileSpecs others(type_, embedding_);
  for (const GADict& spec : facts->fileSpecs) {
    if (!ofProfiles.contains(spec)) others.VisitDict(spec);
  }
  if (others.GetCount() > 0) Finding().Value("Occurrences", others.GetCount());
}

GOVCheckFileSpecKeys::GOVCheckFileSpecKeys()
    : GOVClass({.id = 4753,
                .name = kName,
                .finding = kFinding,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kCloses,
                .needs = GOVFacts::kDocumentEnd}) {}

void GOVCheckFileSpecKeys::CheckEndVisitDocument(GODocument& document) {
  GTable<GBuffer> missing;
  // The visitor is built on this table and fills it during VisitFileSpecs, so the table has to
  // outlive it. All missing keys go into one finding.
  GAVCheckFileSpecKeys keys(missing);
  GOVDocumentFacts::Of(document.GetGADocRef())->VisitFileSpecs(keys);
  if (!missing.IsEmpty()) Finding().Value("Keys", missing);
}

const GOVRegistration<GOVCheckFileSpecs> kRegisterCheckFileSpecs;
const GOVRegistration<GOVCheckFileSpecKeys> kRegisterCheckFileSpecKeys;
