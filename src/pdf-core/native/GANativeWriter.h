#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "pdf-core/native/GANativeValue.h"

class GASaveInfo;
class GAStandardSecurity;

// Writes the syntax of objects through a buffer of its own. Every value begins with its separator, so containers write
// their members back to back. With a save plan references get their written numbers; with a security handler strings
// are encrypted for the object that is being written.
class GANativeWriter {
 public:
  explicit GANativeWriter(GOutStream& out, const GASaveInfo* plan = nullptr);
  GANativeWriter(const GANativeWriter&) = delete;
  GANativeWriter& operator=(const GANativeWriter&) = delete;

  void Put(char byte) {
    if (used_ == kSize) Spill();
    buffer_[used_++] = byte;
  }
  void Put(std::string_view bytes) {
    if (bytes.size() > static_cast<std::size_t>(kSize - used_)) return PutInParts(bytes);
    std::copy(bytes.begin(), bytes.end(), buffer_.get() + used_);
    used_ += static_cast<std::int32_t>(bytes.size());
  }
  void PutInteger(std::int64_t value);

  // Whole numbers without a point, others with as many digits as they need, never an exponent. Of those that need
  // more than fifteen, six decimals are left with `round`, and seven digits of small ones.
  void WriteNumber(double value, bool round = false);
  void WriteName(const GInternedName& name);         // without separator: "/Name"
  void WriteString(const GBuffer& bytes, bool hex);  // without separator, too
  void WriteReference(const GAObjRef& ref);
  void WriteValue(const GANativeValue& value);
  // Everything that the stream yields.
  void CopyFrom(GInStream& data);

  // The frame of an indirect object, under its reference in the written file.
  void BeginObject(const GAObjRef& written);
  void EndObject();

  // From now on references are not written but noted, with the low bits of the count at their place.
  struct Gap {
    std::uint32_t position;
    GAObjRef ref;
  };
  void LeaveGaps(std::vector<Gap>* gaps) { gaps_ = gaps; }

  // The reference that the object has in the written file.
  GAObjRef GetWrittenRef(const GAObjRef& ref) const;

  // The object being written, for its strings and its stream.
  const GAStandardSecurity* GetSecurity() const { return security_; }
  void SetSecurity(const GAStandardSecurity* security) { security_ = security; }
  const GAObjRef& GetCurrent() const { return current_; }

  // Whether streams tell their length in place even where the document has a number object for it.
  bool HasDirectLengths() const { return hasDirectLengths_; }
  void SetDirectLengths(bool direct) { hasDirectLengths_ = direct; }

  // Bytes written so far, those in the buffer included.
  std::int64_t GetCount() const { return spilled_ + used_; }
  // Hands everything to the stream; call it at the end.
  void Flush();

 private:
  static constexpr std::int32_t kSize = 1 << 18;
  void Spill();
  void PutInParts(std::string_view bytes);

  GOutStream& out_;
  const GASaveInfo* plan_;
  const GAStandardSecurity* security_ = nullptr;
  GAObjRef current_{0, 0};  // number 0: outside any object
  std::vector<Gap>* gaps_ = nullptr;
  bool hasDirectLengths_ = false;
  std::unique_ptr<char[]> buffer_;
  std::int32_t used_ = 0;
  std::int64_t spilled_ = 0;
};
