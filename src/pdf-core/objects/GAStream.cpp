/*
 * Creates stream objects through the document's factory and gives checked access to them. Data in
 * a buffer are wrapped in a memory stream and take the same path as data from a reader.
 */
#include "pdf-core/objects/GAStream.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"

GAStream::GAStream(const GADoc& doc, const GADict& dict, GInStream& data, const GTable<GAFilter>& filters,
                   bool alreadyEncoded)
    : GAObject(doc.GetObjectFactory().CreateStream(dict, data, alreadyEncoded, filters)) {}

GAStream::GAStream(const GADoc& doc, const GADict& dict, const GBuffer& data, const GTable<GAFilter>& filters,
                   bool alreadyEncoded) {
  GMemoryInStream source(data);
  *this = GAStream(doc, dict, source, filters, alreadyEncoded);
}

GAStream GAStream::FromObject(const GAObject& object) {
  if (!object.Is(kGAStream)) throw GAExWrongObjectType();
  GAStream stream;
  stream.imp_ = GSharedObject<GAObjectImp>(object.GetImp());
  return stream;
}

// An empty handle and an object of another type both end in the same exception.
GAStreamImp& GAStream::Imp() const {
  GAStreamImp* imp = imp_ ? imp_->AsStream() : nullptr;
  if (!imp) throw GAExWrongObjectType();
  return *imp;
}

std::unique_ptr<GInStream> GAStream::GetInStream(bool decoded) const { return Imp().GetInStream(decoded); }

bool GAReadAtMost(GInStream& in, std::int64_t limit, GBuffer& out) {
  constexpr std::int32_t kBlock = 16 * 1024, kBlocksToCancel = 256;
  out.Clear();
  for (std::int32_t count = 1; AppendFrom(in, out, kBlock) >= 0; ++count) {
    // Tested after each block, so `out` may exceed the limit by part of a block.
    if (out.GetLength() > limit) return false;
    // With full blocks of 16 KiB, 256 of them give a chance to cancel every 4 MiB.
    if (count % kBlocksToCancel == 0) GProgressScope(0);
  }
  return true;
}
