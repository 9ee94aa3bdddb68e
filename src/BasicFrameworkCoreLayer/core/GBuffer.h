#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

template <class T>
class GTable;

// Byte string that either owns its bytes or points at foreign ones. Only the Reference and Attach functions take
// foreign bytes, which must outlive the buffer and its copies; everything else copies. Owned content is always followed
// by two zero bytes. Lengths are limited to 2^31 - 3.
class GBuffer {
 public:
  GBuffer() = default;
  explicit GBuffer(std::string_view bytes) { AssignData(bytes.data(), bytes.size()); }
  explicit GBuffer(const char* text) : GBuffer(text ? std::string_view(text) : std::string_view()) {}
  GBuffer(const GBuffer& other);
  GBuffer(GBuffer&& other) noexcept : data_(other.data_), length_(other.length_), capacity_(other.capacity_) {
    other.Forget();
  }
  ~GBuffer() { Free(); }
  GBuffer& operator=(const GBuffer& other);
  GBuffer& operator=(GBuffer&& other) noexcept {
    if (this != &other) {
      Free();
      data_ = other.data_, length_ = other.length_, capacity_ = other.capacity_;
      other.Forget();
    }
    return *this;
  }

  static const GBuffer& EmptyBuffer();
  static GBuffer FromCString(const char* text) { return GBuffer(text); }
  static GBuffer FromData(const void* data, std::int32_t length);
  static GBuffer FromStdString(const std::string& text) { return GBuffer(std::string_view(text)); }
  static GBuffer FromLiteral(const char* text) {  // text lives as long as the process
    GBuffer result;
    result.AttachCString(text);
    return result;
  }

  void Reference(const void* data, std::int32_t length, std::int32_t capacity);
  void ReferenceCString(const char* text, std::int32_t length, std::int32_t capacity = -1);
  void AttachCString(const char* text);
  void AssignData(const void* data, std::size_t length);
  void AssignCString(const char* text) { AssignData(text, text ? std::char_traits<char>::length(text) : 0); }
  void Swap(GBuffer& other) noexcept;

  std::int32_t GetLength() const { return length_; }
  bool IsEmpty() const { return length_ == 0; }
  bool IsOwned() const { return (capacity_ & kOwned) != 0; }
  std::int32_t GetCapacity() const;
  const std::uint8_t* GetData() const { return reinterpret_cast<const std::uint8_t*>(data_); }
  // For writing: foreign bytes are copied first.
  std::uint8_t* GetWritable();
  std::string_view View() const { return std::string_view(data_, static_cast<std::size_t>(length_)); }
  std::string ToStdString() const { return std::string(View()); }
  std::uint8_t operator[](std::int32_t index) const { return static_cast<std::uint8_t>(data_[index]); }
  // The content as 16-bit units in host order; an odd last byte is none.
  std::int32_t GetUnitCount() const { return length_ / 2; }
  std::uint16_t GetUnit(std::int32_t index) const {
    std::uint16_t unit;
    std::memcpy(&unit, data_ + 2 * static_cast<std::ptrdiff_t>(index), 2);  // foreign bytes may lie at odd addresses
    return unit;
  }
  const std::uint8_t* begin() const { return GetData(); }
  const std::uint8_t* end() const { return GetData() + length_; }

  void Reserve(std::int64_t length);
  // New bytes are not cleared; the storage never shrinks.
  void SetLength(std::int64_t length);
  // Room for that many 16-bit units, to be written through the pointer.
  std::uint16_t* SetUnitCount(std::int64_t count) {
    SetLength(2 * count);
    return reinterpret_cast<std::uint16_t*>(GetWritable());
  }
  void Clear() { SetLength(0); }
  // Gives owned storage back.
  void Release() {
    Free();
    Forget();
  }
  // The content as a zero-terminated string, valid until the next change.
  const char* CStr() const;

  void Append(const void* data, std::int64_t length);
  void AppendView(std::string_view bytes) { Append(bytes.data(), static_cast<std::int64_t>(bytes.size())); }
  void AppendCString(const char* text) {
    if (text) AppendView(text);
  }
  void AppendBuffer(const GBuffer& other) { Append(other.data_, other.length_); }
  void AppendByte(std::uint8_t byte) {
    if (IsOwned() && length_ + 3u <= (capacity_ & ~kOwned)) {
      data_[length_++] = static_cast<char>(byte);
      data_[length_] = data_[length_ + 1] = 0;
    } else {
      Append(&byte, 1);
    }
  }
  void AppendUInt16(std::uint16_t unit) { Append(&unit, 2); }
  void AppendPString(const std::uint8_t* text);
  static GBuffer Concat(const GBuffer& a, const GBuffer& b);

  // 0 <= position <= position + count <= length.
  void Splice(std::int32_t position, std::int32_t count, const void* data, std::int32_t length);
  void Remove(std::int32_t position, std::int32_t count) { Splice(position, count, nullptr, 0); }
  void ReplaceRange(std::int32_t position, std::int32_t count, const GBuffer& by) {
    Splice(position, count, by.data_, by.length_);
  }
  bool ReplaceAll(std::int32_t start, const GBuffer& pattern, const GBuffer& by);
  bool ReplaceByte(std::int32_t start, std::uint8_t from, std::uint8_t to);

  // A count of -1, or one past the end, runs to the end.
  void Mid(std::int32_t offset, std::int32_t count, GBuffer& target) const;
  GBuffer SubBuffer(std::int32_t offset, std::int32_t count = -1) const;

  friend bool operator==(const GBuffer& a, const GBuffer& b) { return a.View() == b.View(); }
  friend bool operator==(const GBuffer& a, std::string_view b) { return a.View() == b; }
  // Unsigned bytes; a prefix is the smaller one.
  friend auto operator<=>(const GBuffer& a, const GBuffer& b) { return a.View() <=> b.View(); }
  std::uint32_t Hash() const;
  static std::uint32_t HashOf(std::string_view bytes);

  // Positions at or after `start`, or -1. The Unit functions count 16-bit units in host order.
  std::int32_t FindByte(std::uint8_t byte, std::int32_t start = 0) const;
  std::int32_t FindUnit(std::uint16_t unit, std::int32_t start = 0) const;
  std::int32_t FindFirstOf(const void* set, std::int32_t count, std::int32_t start = 0) const;
  std::int32_t FindFirstNotOf(const void* set, std::int32_t count, std::int32_t start = 0) const;
  std::int32_t FindFirstOfUnits(const std::uint16_t* set, std::int32_t count, std::int32_t start = 0) const;
  std::int32_t FindFirstNotOfUnits(const std::uint16_t* set, std::int32_t count, std::int32_t start = 0) const;
  std::int32_t FindLastByte(std::uint8_t byte, std::int32_t limit) const;
  std::int32_t FindLastUnit(std::uint16_t unit, std::int32_t limit) const;
  // An empty pattern is found at 0, nothing is found in an empty buffer.
  std::int32_t Find(const GBuffer& pattern, std::int32_t start = 0, bool twoByte = false) const;

  // Numbers as text and back; see GNumberText.cpp for the exact forms.
  static GBuffer FromLong(std::int32_t value);
  static GBuffer FromULong(std::uint32_t value);
  static GBuffer FromInt64(std::int64_t value);
  static GBuffer FromDouble(double value);  // at most 6 fraction digits
  static GBuffer FromDoubleFormat(double value, const GBuffer& format);
  void AssignLong(std::int32_t value) { *this = FromLong(value); }
  void AssignLongDigits(std::int32_t value, std::int32_t digits);
  void AssignDouble(double value, std::int32_t digits);
  void AssignDoubleAuto(double value);
  std::int32_t ToLong() const;
  std::int32_t ToInt32() const;
  std::int64_t ToInt64() const;
  double ToDouble() const;

 private:
  static constexpr std::uint32_t kOwned = 0x80000000u;

  void Forget() { data_ = nullptr, length_ = 0, capacity_ = 0; }
  void Free();
  void Grow(std::int64_t capacity);  // owned storage of at least that many bytes, content kept
  void Terminate() { data_[length_] = data_[length_ + 1] = 0; }

  char* data_ = nullptr;
  std::int32_t length_ = 0;
  std::uint32_t capacity_ = 0;
};

template <>
struct std::hash<GBuffer> {
  std::size_t operator()(const GBuffer& buffer) const noexcept { return buffer.Hash(); }
};
