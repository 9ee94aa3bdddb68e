#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "pdf-core/objects/GAObjRef.h"

class GAPDFFile;

// Reads a file of any size forward through one window and finds what marks its structure: object headers and trailers.
class GARepairFileWindow {
 public:
  enum Event { kObject, kTrailer, kEnd };

  // Begins at a position; positions count from the start of the file.
  GARepairFileWindow(GAPDFFile& file, std::int64_t position);

  // The next event, with the position of its first byte; the cursor stands behind it.
  Event NextEvent(GAObjRef& ref, std::int64_t& position);
  // From inside stream data of unknown length to their end: behind "endstream", or before whatever shows that the
  // keyword is missing.
  void SkipStreamData();

  std::int64_t GetPosition() const { return start_ + (at_ - buffer_.GetData()); }
  void SeekTo(std::int64_t position);
  // The bytes from the cursor on, at least kReach of them; behind the end of the file they are 0.
  const std::uint8_t* Look() {
    if (end_ - at_ < kReach) Fill();
    return at_;
  }
  bool IsAtEnd() { return Look() >= end_; }
  // Not beyond what Look gave.
  void Advance(std::int32_t count) { at_ += count; }
  // Steps over all bytes of the classes that the bits name.
  void SkipWhile(std::uint8_t bits);
  // Whether this word stands at the cursor.
  bool StartsWith(std::string_view word);
  // Whether "endstream" stands at a position, perhaps behind a line end. The cursor stays.
  bool IsStreamEnd(std::int64_t position) const;

  static constexpr std::int32_t kReach = 64;

 private:
  void Fill();
  bool ReadHeaderBefore(const std::uint8_t* end, GAObjRef& ref, std::int64_t& position) const;

  GAPDFFile& file_;
  const std::int64_t length_;
  GBuffer buffer_;
  std::int64_t start_ = 0;  // of the buffer in the file
  const std::uint8_t* at_ = nullptr;
  const std::uint8_t* end_ = nullptr;
  bool hasAll_ = false;  // the buffer ends with the file
};

// Reads a value without making objects of it: notes a few entries of its dictionary and steps over the rest.
class GARepairObjectReader {
 public:
  enum Key { kLength, kType, kPages, kSize, kRoot, kInfo, kID, kEncrypt, kFilter, kKeyCount };
  enum Kind : std::uint8_t {
    kNone,
    kInteger,
    kReference,
    kCatalog,
    kObjectStream,
    kXRefStream,
    kSecurity,
    kFlate,
    kOther
  };
  struct Value {
    std::int64_t position = -1;  // of its first byte
    Kind kind = kNone;
    std::int64_t integer = 0;
    GAObjRef ref;
  };

  explicit GARepairObjectReader(GARepairFileWindow& window) : window_(window) {}

  void SkipSpace();  // and comments

  // Reads the value at the window's cursor, which then stands behind it. False when it is cut off or no value; what was
  // noted up to there stays.
  bool ReadObject();
  // Whether the value only ended because its object did.
  bool IsCutOff() const { return isCutOff_; }
  const Value& GetRecordedValue(Key key) const { return values_[key]; }
  // What the object itself is.
  const Value& GetValue() const { return value_; }
  // Of all references met so far, without those that only damage can explain.
  static constexpr std::int64_t kHighestUsualNumber = 8388607;
  std::uint32_t GetHighestReference() const { return highestReference_; }

 private:
  enum : std::int32_t { kNoKey = -2, kOtherKey = -1 };
  bool SkipString();
  void ReadNumber(Value& value);
  void ReadName(Value& value);
  std::int32_t ReadKey();

  GARepairFileWindow& window_;
  Value value_;
  std::array<Value, kKeyCount> values_;
  std::uint32_t highestReference_ = 0;
  bool isCutOff_ = false;
};
