/*
 * Keeps the XML data that an operator was read with and writes them back. SetData copies the
 * element into a document of its own and lets ReadData interpret it. While that copy is held,
 * saving replays it through WriteHeld with the version it came with; once AdoptData has dropped
 * it, WriteData produces the content instead. Results of the writer's functions go through
 * CheckWriteResult, so a failed write surfaces as an exception.
 */
#include "VariablesCoreLayer/graph/GvOperator.h"

#include <libxml/xmlwriter.h>

#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/engine/GvEnvironment.h"

namespace {

std::string QualifiedName(const xmlChar* prefix, const xmlChar* name) {
  const std::string local = reinterpret_cast<const char*>(name);
  return prefix ? reinterpret_cast<const char*>(prefix) + (':' + local) : local;
}

// Serves elements and attributes alike, as both libxml2 structures have `ns` and `name`.
template <class Node>
std::string QualifiedName(const Node* node) {
  return QualifiedName(node->ns ? node->ns->prefix : nullptr, node->name);
}

}  // namespace

GInternedName GvOperator::GetEnvironmentIdentifier() const { return GInternedName(GvEnvironmentDefault::kIdentifier); }

void GvOperator::SetData(const xmlNode* element, std::int32_t version) {
  heldData_.reset();
  if (element) {
    // The copy declares the namespaces that it had from its ancestors.
    GxfDocument held(xmlNewDoc(nullptr));
    xmlNode* copy = held ? xmlDocCopyNode(const_cast<xmlNode*>(element), held.get(), 1) : nullptr;
    // Reached when either the document or the copy could not be made.
    if (!copy) throw GMemoryException();
    xmlDocSetRootElement(held.get(), copy);
    heldData_ = std::move(held);
  }
  dataVersion_ = version;
  // Comes last because ReadData may call AdoptData, which must find the copy in place to drop it.
  // The result also replaces the flag that AdoptData sets.
  isSupported_ = ReadData(element, version);
}

void GvOperator::AdoptData() {
  heldData_.reset();
  isSupported_ = true;
}

void GvOperator::CheckWriteResult(int result) const {
  if (result < 0) throw GvException(GvText::kOperatorNotSaved, GetIdentifier());
}

std::int32_t GvOperator::WriteDataElementContent(xmlTextWriter* writer) const {
  if (!heldData_) return WriteData(writer);
  // The held text must come out unchanged, so the writer may not add line breaks or blanks of its
  // own.
  CheckWriteResult(xmlTextWriterSetIndent(writer, 0));
  WriteHeld(writer, xmlDocGetRootElement(heldData_.get()));
  // libxml2 offers no way to ask for the earlier indentation, so a fixed one is set: line breaks,
  // but no indent.
  CheckWriteResult(xmlTextWriterSetIndent(writer, 1));
  CheckWriteResult(xmlTextWriterSetIndentString(writer, BAD_CAST ""));
  return dataVersion_;
}

// The parser has bounded the depth.
void GvOperator::WriteHeld(xmlTextWriter* writer, const xmlNode* element) const {
  // The parent of the topmost element is the document, not another element.
  const bool isTop = element->parent->type != XML_ELEMENT_NODE;
  // libxml2 keeps namespace declarations apart from attributes; without this loop the prefixes
  // used below would be undeclared.
  for (const xmlNs* space = element->nsDef; space; space = space->next) {
    if (isTop && !space->prefix) continue;  // that of the set
    const std::string name = space->prefix ? QualifiedName(BAD_CAST "xmlns", space->prefix) : "xmlns";
    CheckWriteResult(
        xmlTextWriterWriteAttribute(writer, BAD_CAST name.c_str(), space->href ? space->href : BAD_CAST ""));
  }
  for (const xmlAttr* attribute = element->properties; attribute; attribute = attribute->next) {
    const std::string value = GxfGetElementRawText(reinterpret_cast<const xmlNode*>(attribute)).ToUTF8();
    CheckWriteResult(
        xmlTextWriterWriteAttribute(writer, BAD_CAST QualifiedName(attribute).c_str(), BAD_CAST value.c_str()));
  }
  for (const xmlNode* node = element->children; node; node = node->next) {
    const xmlChar* content = node->content ? node->content : BAD_CAST "";
    switch (node->type) {
      case XML_ELEMENT_NODE:
        CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST QualifiedName(node).c_str()));
        // The start tag is still open here, so the call can add declarations and attributes before
        // any content closes it.
        WriteHeld(writer, node);
        CheckWriteResult(xmlTextWriterEndElement(writer));
        break;
      case XML_TEXT_NODE:
        CheckWriteResult(xmlTextWriterWriteString(writer, content));
        break;
      case XML_CDATA_SECTION_NODE:
        CheckWriteResult(xmlTextWriterWriteCDATA(writer, content));
        break;
      case XML_COMMENT_NODE:
        CheckWriteResult(xmlTextWriterWriteComment(writer, content));
        break;
      default:
        // Other kinds of node, such as processing instructions, make the save fail, so they are
        // not lost silently.
        throw GvException(GvText::kOperatorNotSaved, GetIdentifier());
    }
  }
}
