#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Gives every stream but metadata one layer of ZIP compression in place of whatever general filters it has. Data of
// image codecs stay as they are.
class GOVCompressStreams final : public GOVClass<GOVCompressStreams, GOVDefaultChange> {
 public:
  // An ASCII filter is kept where ZIP or an image codec follows it; with `encodeASCII` every stream that is rewritten
  // gets one.
  explicit GOVCompressStreams(bool keepASCII = false, bool encodeASCII = false, bool hexToASCII85 = false,
                              bool leaveUnfiltered = false);
  Result ChangeEndVisitDocument(GODocument& document) override;

  // The same for a fix that does it in its own name, perhaps only to streams that have an ASCII filter. Answers how
  // many were rewritten.
  std::int32_t CompressAll(GODocument& document, GExceptionHandler& handler, bool onlyASCII = false);

 private:
  void Fields(GOVFields& f) override {
    f(1, keepASCII_);
    f(2, encodeASCII_);
    f(3, hexToASCII85_);
    f(4, leaveUnfiltered_);
  }
  GAStream Compress(const GAStream& stream);

  static inline const GText kName{410615, "Optimize document structure"};
  static inline const GText kFinding{4308178, "Compressed objects using %FilterType% compression"};
  static inline const GText kReadout{308178, "Compressed objects"};

  bool keepASCII_, encodeASCII_, hexToASCII85_, leaveUnfiltered_;
};
