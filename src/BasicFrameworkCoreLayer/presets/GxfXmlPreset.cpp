/*
 * Reads and writes presets as XML: a root element with version, names and descriptions, and the
 * content that goes through ReadElement and WriteContent. Read starts from a clean state, walks
 * the children of the root in order and marks the preset invalid when no usable version turns up.
 * Write puts the preset into an XML writer that the caller provides; WriteDocument makes a whole
 * document of it in memory, and the file functions at the end connect both directions with a path.
 */
#include "BasicFrameworkCoreLayer/presets/GxfXmlPreset.h"

#include <libxml/xmlwriter.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GSafeReplace.h"
#include "BasicFrameworkCoreLayer/platform/GlxWriter.h"
#include "BasicFrameworkCoreLayer/presets/GxfXmlTree.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

namespace {

const GText kUnknownSetting{4500010, "Encountered unknown setting '%1' while reading settings file."};
const GText kWriteFailed{4500011, "Unexpected error while writing XML file"};
const GText kFailedForType{4500012, "Unexpected error while reading XML file of type '%1'."};
const GText kFailedAtPath{4500013, "Unexpected error while writing XML file at path '%1'."};

// A text given by the number of a message holds against those that follow it.
class HeaderText {
 public:
  explicit HeaderText(GfmLocalizedText& texts) : texts_(texts) {}
  void Read(const xmlNode* element) {
    if (!isMessage_) texts_.ReadElement(element);
  }
  void ReadNumber(const xmlNode* element) {
    const std::int32_t number = GxfGetElementText(element).ToLong();
    if (number <= 1) return;
    // Leaves the message as the only entry, so texts read before it are gone too.
    texts_.SetCurrentLanguageText(GLngMessage(number).ToString());
    isMessage_ = true;
  }

 private:
  GfmLocalizedText& texts_;
  bool isMessage_ = false;
};

}  // namespace

GxfXmlPreset::GxfXmlPreset(const GString& rootName, const GString& namespaceURI, std::int32_t version)
    : rootName_(rootName.ToUTF8()),
      namespaceURI_(namespaceURI.ToUTF8()),
      currentVersion_(version),
      versionToWrite_(version),
      versionRead_(version) {}

void GxfXmlPreset::SetText(GfmLocalizedText& texts, const GString& text) {
  // Compares with the best text for the current language, which may be one of another language; a
  // new text drops all other languages.
  if (texts.GetCurrentLanguageText() == text) return;
  texts.SetCurrentLanguageText(text);
  SetModified(true);
}

void GxfXmlPreset::SetVersion(std::int32_t version) {
  // Holds until the next Read, which sets versionToWrite_ back to currentVersion_.
  versionToWrite_ = version;
  SetModified(true);
}

void GxfXmlPreset::TakeTexts(const GxfXmlPreset& other) {
  name_ = other.name_;
  description_ = other.description_;
}

void GxfXmlPreset::Read(const xmlDoc* document) {
  // Outside the try, so AfterRead follows only a BeforeRead that succeeded, but then also when
  // reading throws.
  BeforeRead();
  try {
    SetModified(false);
    isValid_ = isExactVersion_ = true;
    name_.Clear();
    description_.Clear();
    // Stays 0 for a null document, another root or a missing version, and the check after ReadRoot
    // then makes the preset invalid.
    versionRead_ = 0;
    versionToWrite_ = currentVersion_;
    const xmlNode* root = document ? xmlDocGetRootElement(document) : nullptr;
    if (root && GxfGetElementName(root) == rootName_) ReadRoot(root);
    if (versionRead_ == 0) Invalidate();
  } catch (...) {
    Invalidate();
    AfterRead();
    throw;
  }
  AfterRead();
}

void GxfXmlPreset::ReadRoot(const xmlNode* root) {
  HeaderText name(name_), description(description_);
  for (const xmlNode* node = root->children; node; node = node->next) {
    const std::string_view element = GxfGetElementName(node);
    if (element == "Version") {
      ReadVersion(GxfGetElementText(node));
    } else if (element == "Name") {
      name.Read(node);
    } else if (element == "NameID") {
      name.ReadNumber(node);
    } else if (element == "Description") {
      description.Read(node);
    } else if (element == "DescriptionID") {
      description.ReadNumber(node);
    } else {
      // Content that stands before "Version" comes here while versionRead_ is still 0.
      ReadElement(node);
    }
  }
}

void GxfXmlPreset::ReadVersion(const GString& text) {
  GTable<GString> pieces;
  text.Split(GString("."), pieces, false);
  // With a current version of 3, "3.1" is valid but not exact, "3.0" is exact, and "4" is invalid.
  versionRead_ = pieces.IsEmpty() ? 0 : pieces[0].ToLong();
  if (versionRead_ > currentVersion_) Invalidate();
  if (pieces.GetCount() > 1 && pieces[1].ToLong() > 0) isExactVersion_ = false;
}

void GxfXmlPreset::CheckWriteResult(int result) const {
  // libxml2 answers with a count of bytes, which may be 0, or with -1 for an error.
  if (result >= 0) return;
  throw GCustomException(kWriteFailed,
                         GLngMessage(kFailedForType).AddArgString(GString::FromUTF8(rootName_)).ToString());
}

void GxfXmlPreset::WriteElement(xmlTextWriter* writer, const char* name, const std::string& text) const {
  CheckWriteResult(xmlTextWriterWriteElement(writer, BAD_CAST name, BAD_CAST text.c_str()));
}

void GxfXmlPreset::Write(xmlTextWriter* writer) {
  BeforeWrite();
  CheckWriteResult(xmlTextWriterStartElement(writer, BAD_CAST rootName_.c_str()));
  // Must follow the start of the element at once, since attributes cannot be added after its
  // content.
  CheckWriteResult(xmlTextWriterWriteAttribute(writer, BAD_CAST "xmlns", BAD_CAST namespaceURI_.c_str()));
  WriteElement(writer, "Version", std::to_string(versionToWrite_));
  name_.WriteElements(writer, "Name");
  description_.WriteElements(writer, "Description");
  WriteContent(writer);
  CheckWriteResult(xmlTextWriterEndElement(writer));
  // Skipped when something before it throws, unlike AfterRead.
  AfterWrite();
}

GBuffer GxfXmlPreset::WriteDocument() {
  GBuffer text;
  GMemoryOutStream out(text);
  GlxWriter writer(out);
  writer.SetIndent("  ");
  writer.StartDocument();
  Write(writer.GetWriter());
  writer.Finish();
  return text;
}

void GxfXmlPresetFileReaderWriter::WriteFile(GxfXmlPreset& preset, const GPathName& path) {
  // Done before the file is touched, so content that cannot be written leaves the file as it was
  // and throws its own error.
  const GBuffer text = preset.WriteDocument();
  try {
    GSafeReplace save(path);
    save.GetStream().WriteBytes(text.GetData(), text.GetLength());
    save.Commit();
  } catch (const GException&) {
    throw GCustomException(kWriteFailed, GLngMessage(kFailedAtPath).AddArgPath(path).ToString());
  }
}

void GxfXmlPresetFileReaderWriter::ReadFile(const GPathName& path, GxfXmlPreset& preset) {
  // The parsed document goes away once Read has returned, so the preset must not keep its nodes.
  preset.Read(GxfParseXmlFile(path).get());
}
