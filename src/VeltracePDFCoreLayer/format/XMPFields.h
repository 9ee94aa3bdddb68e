#pragma once

#include <string>
#include <vector>

#include "VeltracePDFCoreLayer/format/Certificate.h"

namespace VT2 {

enum class Need { kOptional, kRequired };

// These two read and write the fields of one structure of the certification schema by calls of the same form, so that
// one list of fields serves both. What is empty is written only where it is required.
class FieldReader {
 public:
  static constexpr bool kReads = true;
  FieldReader(const TXMPMeta& xmp, const std::string& path, PrivateDataReaderWriter& owner)
      : xmp_(xmp), path_(path), owner_(owner) {}

  // Throw for what is required and not there, and for another form. The answer is whether the field is there.
  bool operator()(const char* name, std::string& text, Need need = Need::kOptional) const;
  bool operator()(const char* name, LangAlt& texts, Need need = Need::kOptional) const;
  bool operator()(const char* name, std::int32_t& number, Need need = Need::kRequired) const;
  bool operator()(const char* name, std::int64_t& position) const;  // required, and not negative
  bool operator()(const char* name, CertificateState& state) const;
  bool operator()(const char* name, Time& time) const;
  void operator()(const char* name, Zones& zones) const;
  void operator()(const char* name, std::vector<LangAlt>& list) const;
  void operator()(const char* name, Data& data) const;

 private:
  std::string GetPath(const char* name) const;
  bool ReadLangAlt(const std::string& path, LangAlt& texts) const;
  DataValue ReadValue() const;

  const TXMPMeta& xmp_;
  const std::string path_;
  PrivateDataReaderWriter& owner_;
};

// The structure is new.
class FieldWriter {
 public:
  static constexpr bool kReads = false;
  FieldWriter(TXMPMeta& xmp, const std::string& path) : xmp_(xmp), path_(path) {}

  void operator()(const char* name, const std::string& text, Need need = Need::kOptional) const;
  void operator()(const char* name, const LangAlt& texts, Need need = Need::kOptional) const;
  void operator()(const char* name, std::int32_t number) const;
  void operator()(const char* name, std::int64_t position) const;
  void operator()(const char* name, CertificateState state) const;
  void operator()(const char* name, const Time& time) const;
  void operator()(const char* name, const Zones& zones) const;
  void operator()(const char* name, const std::vector<LangAlt>& list) const;
  void operator()(const char* name, const Data& data) const;

 private:
  std::string GetPath(const char* name) const;
  void WriteLangAlt(const std::string& path, const LangAlt& texts) const;

  TXMPMeta& xmp_;
  const std::string path_;
};

// Throws kUnknownState.
CertificateState StateFromText(const std::string& text);
std::string StateToText(CertificateState state);

// 0 for no array; throws for what is none, or not ordered where that is asked for.
std::int32_t CountArrayItems(const TXMPMeta& xmp, const std::string& path, bool isOrdered);
// Within a top-level list of structures, to an earlier position; they count from 1.
void MoveArrayItem(TXMPMeta& xmp, const std::string& list, std::int32_t from, std::int32_t to);

}  // namespace VT2
