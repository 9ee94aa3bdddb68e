/*
 * Turns XML text into libxml2 trees while keeping other files and the network out. The two
 * functions that parse text each make a parser context of their own and change its SAX handlers
 * before reading, so the limits hold for that parse alone. A file is read whole into memory first
 * and then takes the same path as text. GxfDocument owns the tree, so nodes and names taken from
 * it end with it.
 */
#include "BasicFrameworkCoreLayer/presets/GxfXmlTree.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <sys/stat.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"

namespace {

// External entities are dropped before libxml2 records them, so a reference to one finds nothing
// to load.
void DeclareOnlyInnerEntities(void* parser, const xmlChar* name, int type, const xmlChar* publicID,
                              const xmlChar* systemID, xmlChar* content) {
  if (type == XML_INTERNAL_GENERAL_ENTITY || type == XML_INTERNAL_PARAMETER_ENTITY) {
    xmlSAX2EntityDecl(parser, name, type, publicID, systemID, content);
  }
}

void RefuseDocumentType(void* parser, const xmlChar*, const xmlChar*, const xmlChar*) {
  const auto context = static_cast<xmlParserCtxt*>(parser);
  xmlStopParser(context);
  // With this flag at 0, xmlCtxtReadMemory frees the partial tree and returns null instead of
  // handing it over.
  context->wellFormed = 0;
}

}  // namespace

void GxfFreeDocument::operator()(xmlDoc* document) const { xmlFreeDoc(document); }

GxfDocument GxfParseXml(const GBuffer& text) {
  const GlxSilentErrorScope silent;
  xmlResetLastError();
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  if (!parser) throw GMemoryException();
  parser->sax->entityDecl = DeclareOnlyInnerEntities;
  parser->sax->externalSubset = nullptr;
  return GxfDocument(xmlCtxtReadMemory(parser.get(), text.CStr(), text.GetLength(), nullptr, nullptr,
                                       XML_PARSE_NONET | XML_PARSE_NOENT));
}

GxfDocument GxfParseXmlAnswer(std::string_view text) {
  const GlxSilentErrorScope silent;
  xmlResetLastError();
  const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  if (!parser) throw GMemoryException();
  parser->sax->internalSubset = RefuseDocumentType;
  // XML_PARSE_HUGE lifts the parser's own limits, also those on the growth of entities, so the
  // handler set above has to stop at a document type.
  return GxfDocument(xmlCtxtReadMemory(parser.get(), text.data(), static_cast<int>(text.size()), nullptr, nullptr,
                                       XML_PARSE_NONET | XML_PARSE_HUGE));
}

GxfDocument GxfParseXmlFile(const GPathName& path) {
  // An early return below must not leave the message of a former parse behind.
  xmlResetLastError();
  struct stat status;
  // Directories and pipes end here; opening a pipe could wait for a writer.
  if (stat(path.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return nullptr;
  GBuffer text;
  try {
    GFileInStream file(path);
    GInStreamReadAll(file, text);
  } catch (const GAbortException&) {
    throw;
  } catch (const GException&) {
    return nullptr;
  }
  return GxfParseXml(text);
}

std::string_view GxfGetElementName(const xmlNode* node) {
  return node->type == XML_ELEMENT_NODE ? reinterpret_cast<const char*>(node->name) : "";
}

GString GxfGetElementText(const xmlNode* node) { return GlxNodeText(node, true); }
GString GxfGetElementRawText(const xmlNode* node) { return GlxNodeText(node, false); }
