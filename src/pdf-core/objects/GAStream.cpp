#include "pdf-core/objects/GAStream.h"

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

GAStreamImp& GAStream::Imp() const {
  GAStreamImp* imp = imp_ ? imp_->AsStream() : nullptr;
  if (!imp) throw GAExWrongObjectType();
  return *imp;
}

std::unique_ptr<GInStream> GAStream::GetInStream(bool decoded) const { return Imp().GetInStream(decoded); }
