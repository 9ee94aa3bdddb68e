/*
 * Finds the profile that an output intent embeds, and the stream to use for a new one.
 */
#include "PDFObjectActions/support/standards/GOVOutputProfile.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "pdf-core/graph/GAClone.h"

GCICCProfileRef GOVGetOutputProfile(const GOOutputIntent* intent) {
  const GAObject stream = intent ? intent->GetDestOutputProfile() : GAObject();
  return stream.Is(kGAStream) ? GOICC2GCICCSpaceMap::Instance().Lookup(GAStream::FromObject(stream))
                              : GCICCProfileRef();
}

GAStream GOVGetOutputProfileStream(GODocument& document, const GOColorSpaceResource& space) {
  // The space must be ICCBased: the profile is used below without a test for null, and the stream
  // is taken from index 1 of the array, behind the family name.
  const GCICCProfileRef wanted = GOICCBasedProfile(space);
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  for (const GOOutputIntent* intent : intents) {
    const GCICCProfileRef profile = GOVGetOutputProfile(intent);
    // Profiles are compared by IsEqual and not by their streams, so an equal profile from
    // elsewhere adds no second stream.
    if (profile && profile->IsEqual(*wanted)) return GAStream::FromObject(intent->GetDestOutputProfile());
  }
  GAStream stream = space.GetArray().GetStreamAt(1);
  GADeepCloneStrategy strategy;
  stream.ReplaceWithCopy(strategy, document.GetGADocRef());
  return stream;
}
