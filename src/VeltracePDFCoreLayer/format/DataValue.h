#pragma once

#include <map>
#include <set>
#include <string>

namespace VT2 {

// Where a record keeps data that are too large for XMP: bytes under keys, which are texts. The record owns it.
class PrivateDataReaderWriter {
 public:
  virtual ~PrivateDataReaderWriter() = default;
  virtual std::string Read(const std::string& key) = 0;
  virtual void Write(const std::string& key, const std::string& data) = 0;
  virtual void Remove(const std::string& key) = 0;
  virtual std::set<std::string> GetKeys() = 0;
};

// Stands for it in a record that has none: throws kNoPrivateData.
class DefaultDataReaderWriter final : public PrivateDataReaderWriter {
 public:
  std::string Read(const std::string& key) override;
  void Write(const std::string& key, const std::string& data) override;
  void Remove(const std::string& key) override;
  std::set<std::string> GetKeys() override;
};

enum class DataEncoding { kText, kBase64, kReference };

// One entry of the free-form data of a session or certificate. A reference holds the key of private data; copies share
// them.
class DataValue {
 public:
  DataValue() = default;
  // A reference writes the content under a new key at once; it alone needs an owner, which must outlive it.
  DataValue(const std::string& content, DataEncoding encoding, PrivateDataReaderWriter* owner = nullptr);
  // To private data that exist.
  static DataValue MakeReference(const std::string& key, PrivateDataReaderWriter& owner);

  std::string GetValue() const;
  DataEncoding GetEncoding() const { return encoding_; }
  // The value, or its key.
  const std::string& GetContent() const { return content_; }

 private:
  std::string content_;
  DataEncoding encoding_ = DataEncoding::kText;
  PrivateDataReaderWriter* owner_ = nullptr;
};

// By tags; the order is that of their bytes.
using Data = std::map<std::string, DataValue>;

// One that is not in use: the smallest number from 1.
std::string MakeDataKey(PrivateDataReaderWriter& owner);

}  // namespace VT2
