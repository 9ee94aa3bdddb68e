#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

// The XMP toolkit: one packet's properties. Schemas are namespace URIs; paths may lead to array items ("a[3]"), fields
// ("s/prefix:f") and qualifiers ("a[1]/?xml:lang"). Texts are UTF-8. Writes that fail throw GOSimpleException.
class TXMPMeta {
 public:
  enum Status : std::int32_t { kFound, kAbsent, kBadPath };
  enum Option : std::uint32_t {
    kIsStruct = 0x100,
    kIsArray = 0x200,
    kIsOrdered = 0x400,
    kIsAltText = 0x1000,
    kInsertBefore = 0x4000,
    kIsSchema = 0x80000000
  };

  static void Initialize();
  static void Terminate();
  // False when the namespace has another prefix, which stays.
  static bool RegisterNamespace(const std::string& uri, const std::string& prefix);
  // With its colon; false when there is none.
  static bool GetNamespacePrefix(const std::string& uri, std::string& prefix);
  static bool GetNamespaceURI(const std::string& prefix, std::string& uri);

  TXMPMeta();
  TXMPMeta(const TXMPMeta&) = delete;
  TXMPMeta& operator=(const TXMPMeta&) = delete;
  ~TXMPMeta();
  // Null when the packet can't be read.
  static std::unique_ptr<TXMPMeta> Parse(std::string_view packet);
  void Serialize(std::string& packet);

  Status GetProperty(const std::string& schema, const std::string& path, std::string* value = nullptr,
                     std::uint32_t* options = nullptr) const;
  Status GetArrayItem(const std::string& schema, const std::string& path, std::int32_t index, std::string& value) const;
  bool DoesPropertyExist(const std::string& schema, const std::string& path) const;
  // Replaces what is there.
  void SetProperty(const std::string& schema, const std::string& path, const std::string& value,
                   std::uint32_t form = 0);
  void SetArrayItem(const std::string& schema, const std::string& path, std::int32_t index, const std::string& value,
                    std::uint32_t options = 0);
  // Makes an array of that form when there is none.
  void AppendArrayItem(const std::string& schema, const std::string& path, std::uint32_t form,
                       const std::string& value);
  bool DeleteProperty(const std::string& schema, const std::string& path);
  // Copies a property with all that is in it from another packet.
  void CopySubtree(const TXMPMeta& source, const std::string& schema, const std::string& from, const std::string& to);

 private:
  friend class TXMPIterator;
  explicit TXMPMeta(void* handle) : handle_(handle) {}

  void* handle_;
};

// Walks properties in the toolkit's order. Changing values meanwhile is allowed, removing is not.
class TXMPIterator {
 public:
  enum Option : std::uint32_t { kAllNodes = 0, kJustChildren = 0x100, kJustLeafNodes = 0x200 };
  // An empty schema means all of them, a path what lies below it, too.
  TXMPIterator(const TXMPMeta& meta, const std::string& schema, std::uint32_t options, const std::string& path = {});
  TXMPIterator(const TXMPIterator&) = delete;
  TXMPIterator& operator=(const TXMPIterator&) = delete;
  ~TXMPIterator();

  bool Next();
  const std::string& GetSchema() const { return schema_; }
  const std::string& GetPath() const { return path_; }
  const std::string& GetValue() const { return value_; }
  std::uint32_t GetOptions() const { return options_; }

 private:
  void* handle_;
  std::string schema_, path_, value_;
  std::uint32_t options_ = 0;
};
