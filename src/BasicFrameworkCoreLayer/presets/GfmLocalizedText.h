#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"

struct _xmlNode;
struct _xmlTextWriter;

// One text in several languages, in the order in which they were set. Languages are tags like "en-US" or codes like
// "enUS"; the empty one stands for no particular language.
class GfmLocalizedText {
 public:
  void Clear() { entries_.clear(); }
  void SetText(const GString& language, const GString& text);
  // As the only entry.
  void SetCurrentLanguageText(const GString& text);
  // That language, else none in particular, else English, else any. Empty only when there is no entry.
  const GString& GetBestText(const GString& language) const;
  const GString& GetCurrentLanguageText() const;

  // An element for each entry, with its language in "xml:lang".
  void ReadElement(const _xmlNode* element);
  void WriteElements(_xmlTextWriter* writer, const char* name) const;

 private:
  struct Entry {
    GString tag;
    GString text;
  };
  std::vector<Entry> entries_;
};
