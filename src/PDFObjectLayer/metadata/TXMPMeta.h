#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "PDFObjectLayer/core/GOException.h"

// A failure of the XMP toolkit, with the toolkit's own number and words. Who does not ask for those sees the object
// model's failure: 1119503 for a bad schema, 1119504 for a bad value, else 1119500.
class XMP_Error final : public GOSimpleException {
 public:
  enum ID : std::int32_t { kBadParam = 4, kBadValue = 5, kBadSchema = 101, kBadXPath = 102, kBadXML = 201 };
  XMP_Error(std::int32_t id, std::string message);
  std::int32_t GetID() const { return id_; }
  const std::string& GetErrMsg() const { return message_; }

 private:
  std::int32_t id_;
  std::string message_;
};

// A date as XMP writes it: a clock's reading, with the clock's zone or without.
struct XMP_DateTime {
  std::int32_t year = 0, month = 0, day = 0;  // 0 for a month or day that is left out
  bool hasTime = false;
  std::int32_t hour = 0, minute = 0, second = 0, nanoSecond = 0;
  bool hasTimeZone = false;
  std::int32_t tzSign = 0, tzHour = 0, tzMinute = 0;  // -1 west, 0 UTC, 1 east
};

// The XMP toolkit: one packet's properties. Schemas are namespace URIs; paths may lead to array items ("a[3]"), fields
// ("s/prefix:f") and qualifiers ("a[1]/?xml:lang"), see TXMPUtils. Texts are UTF-8. Getters answer false for what is
// not there; whatever fails throws XMP_Error.
class TXMPMeta {
 public:
  enum Option : std::uint32_t {
    kIsURI = 0x2,
    kIsStruct = 0x100,
    kIsArray = 0x200,
    kIsOrdered = 0x400,
    kIsAlternate = 0x800,
    kIsAltText = 0x1000,
    kCompositeMask = 0x1F00,
    kInsertBefore = 0x4000,
    kDeleteExisting = 0x20000000,
    kIsSchema = 0x80000000
  };
  static constexpr std::int32_t kLastItem = -1;

  // Counted. The toolkit itself starts with its first use, which throws when it can't.
  static void Initialize();
  static void Terminate();
  // The namespaces are those of the process. False when this one has another prefix, which stays.
  static bool RegisterNamespace(const std::string& uri, const std::string& prefix, std::string* registered = nullptr);
  // With its colon.
  static bool GetNamespacePrefix(const std::string& uri, std::string& prefix);
  static bool GetNamespaceURI(const std::string& prefix, std::string& uri);
  // A packet in UTF-16 or UTF-32 becomes UTF-8; others stay as they are.
  static std::string ToSingleBytes(std::string_view packet);

  TXMPMeta();
  TXMPMeta(const TXMPMeta&) = delete;
  TXMPMeta& operator=(const TXMPMeta&) = delete;
  ~TXMPMeta();
  std::unique_ptr<TXMPMeta> Clone() const;
  // The packet takes the place of the content, which stays when it fails.
  void ParseFromBuffer(std::string_view packet);
  void SerializeToBuffer(std::string& packet);

  // The value is empty for an array or a structure, and for what is not there.
  bool GetProperty(const std::string& schema, const std::string& path, std::string* value = nullptr,
                   std::uint32_t* options = nullptr) const;
  // These fail with kBadXPath for an array or a structure, and for a text of another kind with kBadValue or kBadParam.
  bool GetProperty_Bool(const std::string& schema, const std::string& path, bool& value) const;
  bool GetProperty_Int(const std::string& schema, const std::string& path, std::int32_t& value) const;
  bool GetProperty_Int64(const std::string& schema, const std::string& path, std::int64_t& value) const;
  bool GetProperty_Date(const std::string& schema, const std::string& path, XMP_DateTime& value) const;
  // Items count from 1.
  bool GetArrayItem(const std::string& schema, const std::string& path, std::int32_t index,
                    std::string* value = nullptr, std::uint32_t* options = nullptr) const;
  std::int32_t CountArrayItems(const std::string& schema, const std::string& path) const;
  bool GetQualifier(const std::string& schema, const std::string& path, const std::string& qualifierSchema,
                    const std::string& qualifier, std::string& value) const;
  bool DoesPropertyExist(const std::string& schema, const std::string& path) const;

  // Arrays and structures are made with their option and an empty value.
  void SetProperty(const std::string& schema, const std::string& path, const std::string& value,
                   std::uint32_t options = 0);
  void SetProperty_Bool(const std::string& schema, const std::string& path, bool value);
  void SetProperty_Int(const std::string& schema, const std::string& path, std::int32_t value);
  void SetProperty_Int64(const std::string& schema, const std::string& path, std::int64_t value);
  void SetProperty_Date(const std::string& schema, const std::string& path, const XMP_DateTime& value,
                        std::uint32_t options = 0);
  void SetArrayItem(const std::string& schema, const std::string& path, std::int32_t index, const std::string& value,
                    std::uint32_t options = 0);
  // Makes an array of that form when there is none.
  void AppendArrayItem(const std::string& schema, const std::string& path, std::uint32_t arrayOptions,
                       const std::string& value, std::uint32_t itemOptions = 0);
  void SetQualifier(const std::string& schema, const std::string& path, const std::string& qualifierSchema,
                    const std::string& qualifier, const std::string& value);
  // What is not there is no failure.
  void DeleteProperty(const std::string& schema, const std::string& path);

 private:
  friend class TXMPIterator;
  struct _Xmp* handle_;
};

// What a walk over properties stands on.
struct GOXMPNodeInfo {
  std::string schema;  // of the top-level property
  std::string path, value;
  std::uint32_t options = 0;
};

// Walks properties in the toolkit's order; the packet must outlive it. Changing values meanwhile is allowed, removing
// is not.
class TXMPIterator {
 public:
  enum Option : std::uint32_t { kAllNodes = 0, kJustChildren = 0x100, kJustLeafNodes = 0x200 };
  // An empty schema means all of them, a path what lies below it, too.
  TXMPIterator(const TXMPMeta& meta, const std::string& schema, std::uint32_t options, const std::string& path = {});
  TXMPIterator(const TXMPIterator&) = delete;
  TXMPIterator& operator=(const TXMPIterator&) = delete;
  ~TXMPIterator();

  // False at the end; never fails.
  bool Next(GOXMPNodeInfo& node);
  // Goes on after all that lies below the last node.
  void SkipSubtree();

 private:
  struct _XmpIterator* handle_;
};
