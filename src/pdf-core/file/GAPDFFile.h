#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// The bytes of a document's file. Offsets inside a PDF count from its header, see GetHeaderOffset; those here count
// from the start of the file.
class GAPDFFile {
 public:
  virtual ~GAPDFFile();

  // To the end of the file; owned by the caller.
  virtual std::unique_ptr<GInStream> OpenStreamAt(std::int64_t offset) = 0;
  virtual std::int64_t GetLength() = 0;
  // Bytes read, fewer at the end of the file.
  virtual std::int32_t ReadAt(std::int64_t offset, std::uint8_t* out, std::int32_t count) = 0;
  // The bytes from an offset on, at least `wanted` of them unless the file ends; valid until the next call. Objects
  // that lie near each other come out of one read, also when many parts of the file are read in turn: what is no
  // longer than a block is kept for a while.
  virtual const std::uint8_t* GetWindow(std::int64_t offset, std::int32_t wanted, std::int32_t& have) = 0;
  virtual std::int64_t GetPosition() const = 0;
  virtual bool Seek(std::int64_t offset) = 0;
  std::int32_t Read(GBuffer& out, std::int32_t count);
  virtual std::int32_t Write(const GBuffer& data) = 0;
  virtual const GPathName& GetPathName() const = 0;

  // Throws 1000120 when there is no header near the start.
  std::int64_t GetHeaderOffset();
  // The last one before endOffset; throws 1000113.
  std::int64_t FindStartXRefKeyword(std::int64_t endOffset);
  std::int64_t ReadStartXRef(std::int64_t endOffset);
  // Whether a change of the document begins behind the last "startxref", without one of its own.
  bool EndsInUpdate();
  // Just behind the newest section's "trailer"; 0 when there is none.
  std::int64_t FindTrailerAfterStartXRef(std::int64_t endOffset);

 private:
  std::int64_t headerOffset_ = -1;
};
