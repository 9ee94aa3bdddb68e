#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"

class GBin2TextStream;
class GBufferedInStream;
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
// Each text goes into the message table of its language, over one that is there. Whatever does not fit ends the table.
class GStringFileReader {
 public:
  void Parse(const GPathName& path);
  void Parse(GBufferedInStream& bytes);
  // Code of the last table.
  const GString& GetLanguage() const { return language_; }

 private:
  void ReadTable(GBin2TextStream& text);

  GString language_;
};
