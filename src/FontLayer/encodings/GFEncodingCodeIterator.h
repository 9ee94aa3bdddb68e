#pragma once

#include "FontLayer/encodings/GFEncoding.h"

// Walks the character codes of a string:
//   for (GFEncodingCodeIterator i(bytes, encoding); i.Next();) Use(i.GetCode(), i.GetGlyphID());
class GFEncodingCodeIterator {
 public:
  GFEncodingCodeIterator(const GBuffer& bytes, const GFEncoding& encoding)
      : encoding_(encoding), splitFailed_(!encoding.SplitCodes(bytes, codes_)) {}

  bool Next() {
    if (position_ < codes_.GetCount()) ++position_;
    return position_ < codes_.GetCount();
  }
  const GCharCode& GetCode() const { return codes_[position_]; }
  // 0 when the code has none.
  std::int32_t GetGlyphID() const {
    std::int32_t gid;
    return encoding_.GetGlyphID(GetCode(), gid) ? gid : 0;
  }
  // Whether the string's end was no whole code; the codes before it are walked.
  bool HasSplitFailed() const { return splitFailed_; }

 private:
  GTable<GCharCode> codes_;
  const GFEncoding& encoding_;
  std::int32_t position_ = -1;
  bool splitFailed_;
};
