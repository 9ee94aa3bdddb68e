/*
 * Makes inline objects for a factory's document, and strings from text in the encoding that fits.
 * Inline objects are built here directly, while CreateStringFromText only chooses the bytes and
 * hands them to the virtual CreateString with the kind asked for. Each factory also draws a serial
 * that is unique in the process.
 */
#include "pdf-core/objects/GAObjectFactory.h"

#include <atomic>

#include "BasicFrameworkCoreLayer/text/GEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "pdf-core/objects/GAInlineObjects.h"

namespace {

// Letters that readers would take for the mark of UTF-16 or UTF-8.
bool BeginsWithMark(std::string_view bytes) {
  return bytes.starts_with("\xFE\xFF") || bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xEF\xBB\xBF");
}

}  // namespace

GAObjectFactory::GAObjectFactory() {
  static std::atomic<std::uint32_t> made = 0;
  serial_ = ++made;
}

GAObjectFactory::~GAObjectFactory() = default;

GAObject GAObjectFactory::CreateInlineArray() { return GAObject(new GAArrayInlineImp(GetDoc())); }
GAObject GAObjectFactory::CreateInlineBool(bool value) { return GAObject(new GABoolInlineImp(GetDoc(), value)); }
GAObject GAObjectFactory::CreateInlineDict() { return GAObject(new GADictInlineImp(GetDoc())); }
GAObject GAObjectFactory::CreateInlineName(const GInternedName& name) {
  return GAObject(new GANameInlineImp(GetDoc(), name));
}
GAObject GAObjectFactory::CreateInlineNumber(double value) { return GAObject(new GANumberInlineImp(GetDoc(), value)); }
GAObject GAObjectFactory::CreateInlineString(const GBuffer& bytes) {
  return GAObject(new GAStringInlineImp(GetDoc(), bytes));
}

GAObject GAObjectFactory::CreateStringFromText(const GString& text, std::int32_t kind) {
  GBuffer bytes;
  // Text that fits PDFDocEncoding but would begin like a mark goes to UTF-16 as well: thorn
  // followed by y with diaeresis gives FE FF, which would be read back as UTF-16.
  if (text.ConvertTo(bytes, GPDFDocEncoding::GetInstance()) == 1 && !BeginsWithMark(bytes.View())) {
    return CreateString(bytes, kind);
  }
  const GBuffer units = text.ToUnicodeBuffer();
  GBuffer unicode;
  unicode.Append("\xFE\xFF", 2);
  for (std::int32_t i = 0; i + 1 < units.GetLength(); i += 2) {
    std::uint16_t unit;
    // The pair is read as a number in the machine's byte order and written high byte first, as the
    // FE FF mark announces: U+20AC becomes 20 AC.
    std::copy_n(units.GetData() + i, 2, reinterpret_cast<std::uint8_t*>(&unit));
    unicode.AppendByte(static_cast<std::uint8_t>(unit >> 8));
    unicode.AppendByte(static_cast<std::uint8_t>(unit));
  }
  return CreateString(unicode, kind);
}
