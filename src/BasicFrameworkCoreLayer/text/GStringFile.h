#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GBin2TextStream;
class GBufferedInStream;
class GMessageTable;
class GPathName;

// Reads a string file: the texts of one or more languages in the form that translators edit.
//
//   StringTable frFR UTF8Encoding
//   // a comment
//     String 2450, "Erreur"
//     String Next, "Mémoire "
//                  "insuffisante"
//   #ifdef NV_OS_LINUX
//     String 40074, "Erreur \"Linux\""
//   #endif
//   EndStringTable
//
// Whatever does not fit ends the table. A derived class says what becomes of the texts.
class GStringFileReaderBase {
 public:
  virtual ~GStringFileReaderBase() = default;

  // Throws only what the file or the derived class throws.
  void Parse(const GPathName& path);
  void Parse(GBufferedInStream& bytes);
  // Code of the last table.
  const GString& GetLanguage() const { return language_; }

 protected:
  // The encoding that the last table named; null for an unknown name.
  const GEncoding* GetEncoding() const { return encoding_; }

 private:
  virtual void BeginTable() = 0;
  virtual void AddString(std::uint32_t number, const GString& text) = 0;

  void ReadTable(GBin2TextStream& text);

  GString language_;
  const GEncoding* encoding_ = nullptr;
};

// Puts each text into the message table of its language, over one that is there.
class GStringFileReader final : public GStringFileReaderBase {
 private:
  void BeginTable() override;
  void AddString(std::uint32_t number, const GString& text) override;

  GMessageTable* table_ = nullptr;
};
