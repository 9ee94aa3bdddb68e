#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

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
  void Put(std::string_view bytes);
  void PutInteger(std::int64_t value);

  // Whole numbers without a point, others with as many digits as they need, never an exponent.
  void WriteNumber(double value);
  void WriteName(const GInternedName& name);  // without separator: "/Name"
  void WriteString(const GBuffer& bytes, bool hex);
  void WriteReference(const GAObjRef& ref);
  void WriteValue(const GANativeValue& value);
  // Everything that the stream yields.
  void CopyFrom(GInStream& data);

  const GASaveInfo* GetPlan() const { return plan_; }
  // The reference that the object has in the written file.
  GAObjRef GetWrittenRef(const GAObjRef& ref) const;

  // The object being written, for its strings and its stream.
  const GAStandardSecurity* GetSecurity() const { return security_; }
  void SetSecurity(const GAStandardSecurity* security) { security_ = security; }
  const GAObjRef& GetCurrent() const { return current_; }
  void SetCurrent(const GAObjRef& written) { current_ = written; }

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

  GOutStream& out_;
  const GASaveInfo* plan_;
  const GAStandardSecurity* security_ = nullptr;
  GAObjRef current_{0, 0};  // number 0: outside any object
  bool hasDirectLengths_ = false;
  std::unique_ptr<char[]> buffer_;
  std::int32_t used_ = 0;
  std::int64_t spilled_ = 0;
};
