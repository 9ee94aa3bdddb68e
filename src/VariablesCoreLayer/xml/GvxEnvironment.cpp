/*
 * Runs XPath expressions over XML files that are bound to source names. Evaluate takes the name
 * and the expression, gets the XPath context of the file from GetSourceDocument, and turns the
 * result into a GvValue. Files are parsed on first use and kept by path, so two sources with the
 * same path share one tree and one context. GvxSetXMLSource has to bind a path before an
 * expression uses that source; otherwise the evaluation throws.
 */
#include "VariablesCoreLayer/xml/GvxEnvironment.h"

#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/engine/GvVariableEngine.h"

namespace {

const GText kArgumentCount{4380150, "XML environment has invald parameter count."};
const GText kNotParsed{4380151, "Error while parsing XML."};
const GText kNotParsedBecause{4380152, "Error while parsing XML: %1."};
const GText kNoValue{4380153, "The XPath doesn't refer to a value."};
const GText kSeveralValues{4380154, "The XPath refers to multiple values."};
const GText kNoExternalXML{4380155, "Source file for external XML was not specified."};
const GText kExternalXMLMissing{4380156, "Could not find source file for external XML: %1."};
const GText kNoDocumentXMP{4380157, "Source file for document XMP was not specified."};
const GText kDocumentXMPMissing{4380158, "Could not find source file for document XMP: %1."};
const GText kUnknownSource{4380159, "Unsupported XML source type: %1."};

// Variables give these names as their first argument, and GvxSetXMLSource stores the paths under
// them.
constexpr const char* kExternalXML = "ExternalXML";
constexpr const char* kDocumentXMP = "DocumentXMP";
constexpr unsigned long kMostSteps = 50'000'000;  // of one expression

// Serves both unreadable files and failed expressions. It quotes the last error that libxml2
// noted, which is why Evaluate resets that before it starts.
[[noreturn]] void ThrowParseError() {
  const GString reason = GlxLastErrorMessage();
  throw reason.IsEmpty() ? GvException(kNotParsed) : GvException(kNotParsedBecause, reason);
}

// The order decides the message: first a name that is no source at all, then a source without a
// path, and last a path without a file.
[[noreturn]] void ThrowNoSource(const GString& name, const GPathName& path) {
  const bool isExternal = name == GString(kExternalXML);
  if (!isExternal && name != GString(kDocumentXMP)) throw GvException(kUnknownSource, name);
  if (path.IsEmpty()) throw GvException(isExternal ? kNoExternalXML : kNoDocumentXMP);
  throw GvException(isExternal ? kExternalXMLMissing : kDocumentXMPMissing, path.GetNativeText());
}

// The first binding of a prefix holds. The parser has bounded the depth.
void RegisterNamespaces(xmlXPathContext& context, const xmlNode* first) {
  for (const xmlNode* node = first; node; node = node->next) {
    if (node->type != XML_ELEMENT_NODE) continue;
    if (node->ns) {
      const xmlChar* prefix = node->ns->prefix ? node->ns->prefix : BAD_CAST "dn";
      // xmlXPathRegisterNs would replace an earlier binding, so the lookup keeps the first in
      // document order. With two default namespaces, "dn" means the one met first.
      if (!xmlXPathNsLookup(&context, prefix)) xmlXPathRegisterNs(&context, prefix, node->ns->href);
    }
    RegisterNamespaces(context, node->children);
  }
}

// Its own content, and that of the texts directly in it, with a blank where something else stands between them.
GString GetOwnText(const xmlNode* node) {
  // In a node set libxml2 passes a namespace as an xmlNs behind an xmlNode pointer. Only the type
  // may be read before the cast, as the other fields differ.
  if (node->type == XML_NAMESPACE_DECL) return GlxStringFromXml(reinterpret_cast<const xmlNs*>(node)->href);
  const bool hasContent = node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE ||
                          node->type == XML_COMMENT_NODE || node->type == XML_PI_NODE;
  if (hasContent) return GlxStringFromXml(node->content);
  // Elements and attributes arrive here, as both keep their text in child nodes. An element with
  // "one", a child element around "x", and then "two" gives "one two".
  std::string text;
  bool isApart = false;
  for (const xmlNode* child = node->children; child; child = child->next) {
    if (child->type != XML_TEXT_NODE && child->type != XML_CDATA_SECTION_NODE) {
      isApart = true;
    } else if (child->content && *child->content) {
      // However many nodes stand between two texts, they give one blank, and none at the start.
      if (isApart && !text.empty()) text += ' ';
      isApart = false;
      text += reinterpret_cast<const char*>(child->content);
    }
  }
  return GString::FromUTF8(text);
}

// A name that somebody typed with a blank behind it, or on a line of its own, is none with the white space around.
GvValue MakeTextValue(const GString& text) { return GvValue(std::u16string(GvTrim(GvValue(text).ToText()))); }

}  // namespace

// The context points into the tree. Members are destroyed in reverse order, so the context must
// stay declared after the tree.
struct GvxEnvironment::Document {
  GxfDocument tree;
  std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> context{nullptr, xmlXPathFreeContext};
};

// Constructor and destructor are defined here because the map of unique_ptr needs the complete
// Document.
GvxEnvironment::GvxEnvironment() = default;
GvxEnvironment::~GvxEnvironment() = default;

// The file must exist at each call, even when its tree is known already. A known tree is not read
// again, so later changes to the file don't show. A failed parse stores nothing, and the next call
// tries again.
xmlXPathContext& GvxEnvironment::GetSourceDocument(const GString& name) {
  const GPathName path = sources_.Contains(name) ? *sources_.Find(name) : GPathName();
  if (path.IsEmpty() || !GFileSystem::FileExistsNoThrow(path)) ThrowNoSource(name, path);
  if (const std::unique_ptr<Document>* known = documents_.Find(path)) return *(*known)->context;
  auto document = std::make_unique<Document>();
  document->tree = GxfParseXmlFile(path);
  if (document->tree) document->context.reset(xmlXPathNewContext(document->tree.get()));
  if (!document->context) ThrowParseError();
  // An expression that exceeds this limit fails in libxml2 and ends in ThrowParseError instead of
  // running on.
  document->context->opLimit = kMostSteps;
  RegisterNamespaces(*document->context, xmlDocGetRootElement(document->tree.get()));
  return *documents_.Put(path, std::move(document))->context;
}

GvValue GvxEnvironment::Evaluate(GvArguments& arguments) {
  if (arguments.Count() != 2) throw GvException(kArgumentCount);
  xmlXPathContext& context = GetSourceDocument(arguments.At(0).ToString());
  const std::string expression = arguments.At(1).ToString().ToUTF8();
  const GlxSilentErrorScope silent;
  xmlResetLastError();
  // The context is shared by all expressions on this file, and libxml2 adds to the count. Without
  // the reset the limit would apply to their sum.
  context.opCount = 0;
  // Relative paths start at the document, wherever an earlier evaluation left the node.
  context.node = reinterpret_cast<xmlNode*>(context.doc);
  const std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> result(
      xmlXPathEval(BAD_CAST expression.c_str(), &context), xmlXPathFreeObject);
  if (!result) ThrowParseError();
  if (result->type == XPATH_BOOLEAN) return GvValue(result->boolval != 0);
  if (result->type == XPATH_NUMBER) return GvValue(result->floatval);
  if (result->type == XPATH_STRING) return MakeTextValue(GlxStringFromXml(result->stringval));
  // The set may be null when nothing matches. A path must hit exactly one node; wrapped in
  // string(), a path without a match gives an empty text instead of an exception.
  const int count = result->nodesetval ? result->nodesetval->nodeNr : 0;
  if (count != 1) throw GvException(count == 0 ? kNoValue : kSeveralValues);
  return MakeTextValue(GetOwnText(result->nodesetval->nodeTab[0]));
}

void GvxSetXMLSource(GvVariableEngine& engine, GvxSource source, const GPathName& path) {
  // The cast is unchecked: it relies on the engine keeping a GvxEnvironment under this identifier.
  static_cast<GvxEnvironment&>(engine.GetEnvironment(GInternedName(GvxEnvironment::kIdentifier)))
      .SetSourcePath(GString(source == GvxSource::kExternalXML ? kExternalXML : kDocumentXMP), path);
}
