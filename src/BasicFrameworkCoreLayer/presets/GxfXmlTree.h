#pragma once

#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GString.h"

class GPathName;
struct _xmlDoc;
struct _xmlNode;

struct GxfFreeDocument {
  void operator()(_xmlDoc* document) const;
};
using GxfDocument = std::unique_ptr<_xmlDoc, GxfFreeDocument>;

// XML from outside as a tree, without printing. Entities that the text declares itself are replaced; no other file is
// read and no address called. Null for what is not well-formed: GlxLastErrorMessage then tells why.
GxfDocument GxfParseXml(const GBuffer& text);
// Null also for what is no regular file, or can't be read.
GxfDocument GxfParseXmlFile(const GPathName& path);

// An answer of a server: no entities, whose texts could grow beyond all bounds, but texts of any length. Null for one
// with a document type.
GxfDocument GxfParseXmlAnswer(std::string_view text);

// The local name of an element; empty for any other node.
std::string_view GxfGetElementName(const _xmlNode* node);
// Without white space around it and without line ends.
GString GxfGetElementText(const _xmlNode* node);
GString GxfGetElementRawText(const _xmlNode* node);
