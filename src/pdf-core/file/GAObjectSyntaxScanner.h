#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GAPDFFile;
class GTokenizer;

// Judges the bytes of one indirect object by the strict rules of archive files: line ends, single spaces, lengths and
// limits that readers don't need. It makes no objects. One scanner is for one object.
class GAObjectSyntaxScanner {
 public:
  struct Finding {
    std::int32_t code;
    GBuffer context;  // "1234 /A [3]": the object's offset and the way to the place inside it
  };

  // The offset counts from the start of the file, which must outlive the scanner.
  GAObjectSyntaxScanner(GAPDFFile& file, std::int64_t offset);
  ~GAObjectSyntaxScanner();

  // 15 when the object was read up to "endobj", else 0.
  std::int32_t Scan();
  // For a stream whose "Length" is this; 11 or 0.
  std::int32_t ScanStream(std::int64_t length);

  const std::vector<Finding>& GetFindings() const { return findings_; }
  // Of a value, which stays as it is however its object is written.
  static bool IsLimit(const Finding& finding);
  // Of arrays and dictionaries, which readers of PDF 1.7 no longer have.
  static bool IsOldLimit(const Finding& finding);
  static std::int32_t GetMessageNumber(const Finding& finding) { return 1001000 + finding.code; }
  static const GBuffer& GetContextText(const Finding& finding) { return finding.context; }

 private:
  enum Value : std::int32_t;
  enum Code : std::int32_t;
  struct Step {
    GBuffer key;
    std::int32_t index;
  };

  void Record(Code code);
  std::int32_t NextRaw();
  std::int32_t NextSignificant();
  void PushBack() { isPushedBack_ = true; }
  bool IsByte(std::int32_t kind, char byte) const;
  bool IsSpace(std::int32_t kind) const;
  bool TakeEOL(std::int32_t kind);

  void CheckByteBefore();
  bool ReadHeader();
  bool SkipSpaces(Code wrong, Code extra);
  bool ReadStream();
  bool ReadEnd();
  Value ReadValue();
  Value ReadDelimited();
  Value ReadLiteralString();
  Value ReadHexString();
  Value ReadName();
  Value ReadArray();
  Value ReadDict();

  GAPDFFile& file_;
  const std::int64_t offset_;
  std::int64_t streamLength_ = -1;
  std::unique_ptr<GTokenizer> tokenizer_;
  bool isPushedBack_ = false;  // the tokenizer's token comes once more
  bool hasEOLBefore_ = false;
  std::int32_t integers_ = 0;  // read in a row: two of them can begin a reference
  std::int32_t depth_ = 0;
  std::uint8_t lastSpace_ = 0;
  GBuffer name_;  // as written
  std::vector<Step> path_;
  std::vector<Finding> findings_;
  std::int64_t contextBytes_ = 0;
};
