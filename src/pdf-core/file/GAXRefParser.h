#pragma once

#include <cstdint>
#include <vector>

#include "pdf-core/file/GAXRef.h"
#include "pdf-core/objects/GAContainers.h"

// Reads the cross-reference sections of a file, classic tables and streams, from the newest back along Prev. It repairs
// nothing: whatever can't be read throws, and the table is then worth nothing.
class GAXRefParser {
 public:
  explicit GAXRefParser(GAXRefOriginal& table);
  // From the last "startxref" on; throws 1000108 to 1000114 for what can't be read.
  void Parse();
  // One section at a position counted from the header, without its predecessors. The position of the next older one,
  // or 0.
  std::int64_t ParseSectionAt(std::int64_t position);

 private:
  class Scanner;
  struct FreeRow {
    std::uint32_t number;
    std::uint16_t generation;
    std::int64_t next;
  };

  void ReadSubsections(Scanner& scanner, std::vector<FreeRow>& freeRows);
  std::int64_t ReadTrailer(std::int64_t position, std::int64_t& xrefStm);
  std::int64_t ReadXRefStream(std::int64_t position);
  void ReadXRefStreamRows(GInStream& data, const GADict& dict);
  void RegisterXRefStream(const GAObjRef& ref, std::int64_t position);
  GADict TakeTrailer(std::int64_t position, GAObjRef& ref, std::int64_t& dataPosition);
  std::int64_t FindRevisionEnd(std::int64_t from);
  void CountRow();
  void CountNumbersWithoutRows();

  GAXRefOriginal& table_;
  GAPDFFile& file_;
  std::int64_t headerOffset_;
  // More than any sound file of this length has: sections can share their bytes, and little data can unpack to many
  // rows.
  std::int64_t rowsLeft_;
  std::vector<std::int64_t> revisionEnds_;
  std::int64_t sectionEnd_ = 0;  // behind the last section read, from the start of the file
};
