/*
 * Finds the ICC profile that a document's PDF/X output intent carries and remembers it for each
 * document. GetProfile answers from the map while the change count is the one stored with the
 * entry; otherwise it reads the catalogue again and replaces the entry. The constructor's two
 * subscriptions lead to Receive, which drops the entry of the document concerned.
 */
#include "PDFObjectToolsLayer/colour/GOVOutputIntentCache.h"

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "colour/GCICCProfileCache.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GAContainers.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAStream.h"

namespace {

GCICCProfileRef ReadPDFXProfile(const GADoc& doc) {
  const GAObject entry = doc.GetRoot().Get("OutputIntents"_name);
  if (!entry.Is(kGAArray)) return {};
  const GAArray intents = GAArray::FromObject(entry);
  GAObject profile;
  std::int32_t found = 0;
  // The loop goes on after a match, since the count decides in the end: with two intents of this
  // subtype `found` is 2 and the answer is empty, not the last profile read.
  for (std::int32_t i = 0; i < intents.GetCount(); ++i) {
    if (!intents.GetAt(i).Is(kGADict)) continue;
    const GOOutputIntent intent(GADict::FromObject(intents.GetAt(i)));
    if (GString subtype; intent.GetSubtype(subtype) && subtype == GString("GTS_PDFX")) {
      profile = intent.GetDestOutputProfile();
      ++found;
    }
  }
  if (found != 1 || !profile.Is(kGAStream)) return {};
  // Data that can't be decoded throw: a conversion for this output intent must not go to another one without a word.
  return GCICCProfileCache::Instance()->GetProfile(*GAStream::FromObject(profile).GetInStream(true));
}

}  // namespace

GOVOutputIntentCache& GOVOutputIntentCache::GetInstance() {
  return GOKeptUntilStop<GOVOutputIntentCache>(
      [] { return std::unique_ptr<GOVOutputIntentCache>(new GOVOutputIntentCache); });
}

GOVOutputIntentCache::GOVOutputIntentCache() {
  Subscribe(kGAStateGoes);
  Subscribe(kGAWillClose);
}

GCICCProfileRef GOVOutputIntentCache::GetProfile(const GADoc& doc) {
  const auto known = profiles_.find(doc);
  // The count belongs to no single document, so a change in one makes the entries of the others
  // stale too.
  if (known != profiles_.end() && known->second.changeCount == GAChangeCount::Get()) return known->second.profile;
  const GCICCProfileRef profile = ReadPDFXProfile(doc);
  // An empty profile is stored as well, which spares documents without such an intent a new search
  // at each call. If reading throws, nothing is stored and the next call tries again.
  profiles_.insert_or_assign(doc, Entry{profile, GAChangeCount::Get()});
  return profile;
}
