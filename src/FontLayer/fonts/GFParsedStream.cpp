/*
 * Gives parsed data a default identity and lets handles parse, compare and check them. The base
 * object equals no other and knows one tag, so each real kind has to override these methods.
 */
#include "FontLayer/fonts/GFParsedStream.h"

#include "FontLayer/GFException.h"
#include "FontLayer/fonts/GFParsedStreamFactory.h"

bool GFParsedStreamImp::IsEqual(const GFParsedStreamImp&) const { return false; }

const GInternedName& GFParsedStreamImp::GetTypeTag() const { return "ParsedStream"_name; }

bool GFParsedStreamImp::IsKindOf(const GInternedName& tag) const { return tag == "ParsedStream"_name; }

GFParsedStream::GFParsedStream(GInStream& data) : imp_(GFParsedStreamFactory::Parse(data)) {}

bool GFParsedStream::operator==(const GFParsedStream& other) const {
  // Two empty handles count as the same and are equal; an empty and a full one are not.
  return IsSame(other) || (imp_ && other.imp_ && imp_->IsEqual(*other.imp_));
}

void GFParsedStream::CheckKind(const GInternedName& tag, std::int32_t error) const {
  if (imp_ && !imp_->IsKindOf(tag)) throw GFException(error);
}

void GFParsedStream::ThrowEmpty() { throw GFException(GFErrorCode::kNoData); }
