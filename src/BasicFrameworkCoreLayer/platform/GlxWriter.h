#pragma once

#include <exception>
#include <memory>
#include <string>

#include "BasicFrameworkCoreLayer/core/GException.h"

class GOutStream;
struct _xmlNode;
struct _xmlTextWriter;

// The XML library refused something. The text tells what it said.
class GlxException final : public GLngException {
 public:
  static constexpr std::int32_t kCode = 4530010;
  explicit GlxException(const GString& reason);
  std::int32_t GetCode() const override { return kCode; }
};

// Writes XML through libxml2, which escapes all texts. Names and texts are UTF-8. Every failure throws: what the target
// stream raised, else a GlxException. The target must outlive the writer; only Finish makes sure that it has
// everything.
class GlxWriter {
 public:
  // Elements carry the prefix, and the outermost one declares it, where these are not empty.
  explicit GlxWriter(GOutStream& target, const GString& prefix = GString(), const GString& namespaceURI = GString());
  GlxWriter(const GlxWriter&) = delete;
  GlxWriter& operator=(const GlxWriter&) = delete;
  ~GlxWriter();
  void SetNamespace(const GString& prefix, const GString& namespaceURI);
  // Before anything else.
  void SetIndent(const char* indent);

  void StartDocument();
  void StartElement(const char* name);
  void WriteAttribute(const char* name, const char* value);
  void WriteString(const char* text);
  void WriteElement(const char* name, const char* text);
  void EndElement();
  // Ends what is open.
  void Finish();

  // For calls that have no function here; hand their results to Check.
  _xmlTextWriter* GetWriter() const { return writer_.get(); }
  void Check(int result);

 private:
  struct Free {
    void operator()(_xmlTextWriter* writer) const;
  };
  struct Target {
    GOutStream* stream;
    std::exception_ptr error;  // what the stream raised below libxml2
  };
  static int WriteToTarget(void* target, const char* data, int length);

  std::string prefix_, namespaceURI_;
  std::unique_ptr<Target> target_;
  std::unique_ptr<_xmlTextWriter, Free> writer_;
};

// Keeps libxml2 from printing while a document is read.
class GlxSilentErrorScope {
 public:
  GlxSilentErrorScope();
  GlxSilentErrorScope(const GlxSilentErrorScope&) = delete;
  GlxSilentErrorScope& operator=(const GlxSilentErrorScope&) = delete;
  ~GlxSilentErrorScope();

 private:
  struct Handlers;
  std::unique_ptr<Handlers> saved_;
};

// libxml2's last message without white space around it; empty when there is none.
GString GlxLastErrorMessage();
// Null gives an empty text.
GString GlxStringFromXml(const unsigned char* text);
GString GlxNodeName(const _xmlNode* node);
// Clean texts have no white space around them and no line ends.
GString GlxNodeText(const _xmlNode* node, bool clean);
