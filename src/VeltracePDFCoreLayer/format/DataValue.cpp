/*
 * Holds a value either inline or, for a reference, in the owner's private data under a key, so
 * that each GetValue of a reference reads from the owner again. A record without private data gets
 * a reader and writer whose methods throw.
 */
#include "VeltracePDFCoreLayer/format/DataValue.h"

#include "VeltracePDFCoreLayer/format/Exception.h"

std::string VT2::DefaultDataReaderWriter::Read(const std::string&) { throw Exception(Exception::kNoPrivateData); }

void VT2::DefaultDataReaderWriter::Write(const std::string&, const std::string&) {
  throw Exception(Exception::kNoPrivateData);
}

void VT2::DefaultDataReaderWriter::Remove(const std::string&) { throw Exception(Exception::kNoPrivateData); }

std::set<std::string> VT2::DefaultDataReaderWriter::GetKeys() { throw Exception(Exception::kNoPrivateData); }

VT2::DataValue::DataValue(const std::string& content, DataEncoding encoding, PrivateDataReaderWriter* owner)
    : content_(content), encoding_(encoding), owner_(owner) {
  if (encoding != DataEncoding::kReference) return;
  content_ = MakeDataKey(*owner);
  owner->Write(content_, content);
}

VT2::DataValue VT2::DataValue::MakeReference(const std::string& key, PrivateDataReaderWriter& owner) {
  DataValue value(key, DataEncoding::kText, &owner);
  // The value is built as text first, because building it as a reference would store the key
  // itself as new private data.
  value.encoding_ = DataEncoding::kReference;
  return value;
}

std::string VT2::DataValue::GetValue() const {
  return encoding_ == DataEncoding::kReference ? owner_->Read(content_) : content_;
}

std::string VT2::MakeDataKey(PrivateDataReaderWriter& owner) {
  const std::set<std::string> keys = owner.GetKeys();
  // Gaps are filled: with keys 1, 2 and 4 in use, the result is "3".
  std::size_t number = 1;
  while (keys.contains(std::to_string(number))) ++number;
  return std::to_string(number);
}
