/*
 * Writes XML through libxml2's text writer into a GOutStream and turns failures into exceptions.
 * libxml2 buffers the output and hands it to WriteToTarget, which keeps the first exception of the
 * stream; Check rethrows it once control is back in C++. Finish has to come last, to bring out
 * what is still buffered. Beside the writer stand a scope that silences libxml2's messages and
 * helpers that read names and texts from its trees.
 */
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"

#include <libxml/tree.h>
#include <libxml/xmlerror.h>
#include <libxml/xmlmemory.h>
#include <libxml/xmlwriter.h>

#include <utility>

#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

const xmlChar* ToXml(const char* text) { return reinterpret_cast<const xmlChar*>(text); }
// Null tells libxml2 that there is no prefix or namespace; an empty URI would be written out as a
// declaration.
const xmlChar* ToXmlOrNull(const std::string& text) { return text.empty() ? nullptr : ToXml(text.c_str()); }

std::string Trim(std::string_view text) {
  while (!text.empty() && IsWhiteSpace(static_cast<unsigned char>(text.front()))) text.remove_prefix(1);
  while (!text.empty() && IsWhiteSpace(static_cast<unsigned char>(text.back()))) text.remove_suffix(1);
  return std::string(text);
}

// A function of its own is needed, because null would bring back libxml2's default handler, which
// prints.
void IgnoreError(void*, const char*, ...) {}

GLngMessage MakeMessage(const GString& reason) {
  return reason.IsEmpty() ? GLngMessage(4530010) : GLngMessage(4530011).AddArgString(reason);
}

}  // namespace

GlxException::GlxException(const GString& reason) : GLngException(MakeMessage(reason)) {}

void GlxWriter::Free::operator()(_xmlTextWriter* writer) const { xmlFreeTextWriter(writer); }

// Called from C code, through which no exception may pass, so the first one is stored and later
// data is dropped.
int GlxWriter::WriteToTarget(void* context, const char* data, int length) {
  Target& target = *static_cast<Target*>(context);
  try {
    if (!target.error) target.stream->WriteBytes(data, length);
  } catch (...) {
    target.error = std::current_exception();
  }
  return length;  // libxml2 would print a complaint of its own
}

GlxWriter::GlxWriter(GOutStream& target, const GString& prefix, const GString& namespaceURI)
    : target_(new Target{&target, nullptr}) {
  SetNamespace(prefix, namespaceURI);
  // Check looks at libxml2's last error, so an out-of-memory error left from earlier work would
  // make the first call throw.
  xmlResetLastError();
  xmlOutputBufferPtr buffer = xmlOutputBufferCreateIO(WriteToTarget, nullptr, target_.get(), nullptr);
  if (!buffer) throw GMemoryException();
  writer_.reset(xmlNewTextWriter(buffer));
  if (writer_) return;
  // A writer takes over the buffer; as none was made, the buffer must be closed here.
  xmlOutputBufferClose(buffer);
  throw GMemoryException();
}

// Freeing the writer flushes its buffer into WriteToTarget. As target_ is declared before writer_,
// it is destroyed after it; in the other order that flush would use a dead Target.
GlxWriter::~GlxWriter() {
  // What was not finished has failed: it must not reach a stream that may be gone.
  if (!target_->error) target_->error = std::make_exception_ptr(GAbortException());
}

void GlxWriter::SetNamespace(const GString& prefix, const GString& namespaceURI) {
  prefix_ = prefix.ToUTF8();
  namespaceURI_ = namespaceURI.ToUTF8();
}

void GlxWriter::SetIndent(const char* indent) {
  Check(xmlTextWriterSetIndent(writer_.get(), 1));
  Check(xmlTextWriterSetIndentString(writer_.get(), ToXml(indent)));
}

void GlxWriter::StartDocument() { Check(xmlTextWriterStartDocument(writer_.get(), nullptr, "UTF-8", nullptr)); }

void GlxWriter::StartElement(const char* name) {
  Check(xmlTextWriterStartElementNS(writer_.get(), ToXmlOrNull(prefix_), ToXml(name), ToXmlOrNull(namespaceURI_)));
}

void GlxWriter::WriteAttribute(const char* name, const char* value) {
  Check(xmlTextWriterWriteAttribute(writer_.get(), ToXml(name), ToXml(value)));
}

void GlxWriter::WriteString(const char* text) { Check(xmlTextWriterWriteString(writer_.get(), ToXml(text))); }

void GlxWriter::WriteElement(const char* name, const char* text) {
  StartElement(name);
  WriteString(text);
  EndElement();
}

void GlxWriter::EndElement() { Check(xmlTextWriterEndElement(writer_.get())); }

void GlxWriter::Finish() {
  Check(xmlTextWriterEndDocument(writer_.get()));
  Check(xmlTextWriterFlush(writer_.get()));
}

// The order matters: WriteToTarget always reports success to libxml2, so a stream error does not
// show in the result and is looked at first. It stays stored, so each later call throws it again.
void GlxWriter::Check(int result) {
  if (target_->error) std::rethrow_exception(target_->error);
  // libxml2 leaves out what it has no memory for, and goes on.
  if (const xmlError* error = xmlGetLastError(); error && error->code == XML_ERR_NO_MEMORY) throw GMemoryException();
  if (result < 0) throw GlxException(GlxLastErrorMessage());
}

struct GlxSilentErrorScope::Handlers {
  xmlGenericErrorFunc generic = xmlGenericError;
  void* genericContext = xmlGenericErrorContext;
  xmlStructuredErrorFunc structured = xmlStructuredError;
  void* structuredContext = xmlStructuredErrorContext;
};

GlxSilentErrorScope::GlxSilentErrorScope() : saved_(std::make_unique<Handlers>()) {
  // libxml2 still records its last error with these handlers in place, so GlxLastErrorMessage
  // keeps working inside the scope.
  xmlSetGenericErrorFunc(nullptr, IgnoreError);
  xmlSetStructuredErrorFunc(nullptr, [](void*, xmlErrorPtr) {});
}

GlxSilentErrorScope::~GlxSilentErrorScope() {
  xmlSetGenericErrorFunc(saved_->genericContext, saved_->generic);
  xmlSetStructuredErrorFunc(saved_->structuredContext, saved_->structured);
}

GString GlxLastErrorMessage() {
  const xmlError* error = xmlGetLastError();
  return error && error->message ? GString::FromUTF8(Trim(error->message)) : GString();
}

GString GlxStringFromXml(const unsigned char* text) {
  return text ? GString::FromUTF8(reinterpret_cast<const char*>(text)) : GString();
}

GString GlxNodeName(const _xmlNode* node) { return node ? GlxStringFromXml(node->name) : GString(); }

GString GlxNodeText(const _xmlNode* node, bool clean) {
  if (!node) return GString();
  xmlFreeFunc release = nullptr;  // not the variable xmlFree: using one would load libxml2 with every start
  xmlMemGet(&release, nullptr, nullptr, nullptr);
  const std::unique_ptr<xmlChar, xmlFreeFunc> text(xmlNodeListGetString(node->doc, node->children, 1), release);
  if (!text || !clean) return GlxStringFromXml(text.get());
  std::string bytes = Trim(reinterpret_cast<const char*>(text.get()));
  // Line ends inside the text go without a space in their place: " a\r\n b " gives "a b", but
  // "a\nb" gives "ab".
  std::erase_if(bytes, [](char c) { return c == '\n' || c == '\r'; });
  return GString::FromUTF8(bytes);
}
