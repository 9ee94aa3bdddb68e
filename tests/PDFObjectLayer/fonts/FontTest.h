/*
 * Gives font tests a one-page document on which fonts can show text, and lets other programs judge
 * the result. Load builds the document around a font; Show or ShowCodes add lines to the page; Ask
 * copies the page, saves the copy and runs a command on it, and Text, Listed and Drawn are such
 * commands. The page grows with each line until the next Load starts over. The remaining helpers
 * write PDF objects as text and read entries back for comparison.
 */
#pragma once

#include <functional>

#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontKinds.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "PDFObjectLayer/fonts/GOType1FontResource.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"

// A document of one page, on which fonts show texts for other programs to judge.
class FontTest : public ObjectModelTest {
 protected:
  static GOObjectFactory& Factory() { return *GOObjectFactory::GetInstance(); }
  static std::string Stream(int number, const std::string& entries, const std::string& data) {
    // The length counts the data alone; the line break before endstream is not part of it.
    return " " + std::to_string(number) + " 0 obj << " + entries + " /Length " + std::to_string(data.size()) +
           " >>\nstream\n" + data + "\nendstream endobj ";
  }
  static std::string Composite(const std::string& entries, const std::string& descendant) {
    return "/Subtype /Type0 " + entries + " /DescendantFonts [<< /Type /Font " + descendant + " >>]";
  }
  // 0 when nothing is thrown.
  static std::int32_t FailureOf(const std::function<void()>& action) {
    try {
      action();
    } catch (const GException& failure) {
      return failure.GetCode();
    }
    return 0;
  }

  // A new document whose object 4 is a font with these entries; the numbers from 5 on are free.
  template <class T = GOFontResource>
  GSharedObject<T> Load(const std::string& entries, const std::string& objects = "") {
    // The page starts with an empty font dictionary, which ShowCodes fills.
    document_ = Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 400 200] /Resources << /Font << >> >> >> endobj "
        "4 0 obj << /Type /Font " +
        entries + " >> endobj " + objects);
    // Content and line count belong to the document just replaced; kept, they would name fonts the
    // new page does not have.
    content_.clear();
    lines_ = 0;
    return FontAt<T>(4);
  }
  template <class T = GOFontResource>
  GSharedObject<T> FontAt(int number) {
    return Factory().GetFontResource<T>(GADict::FromObject(Doc().GetObject(number)));
  }
  const GADoc& Doc() const { return document_->GetGADocRefConst(); }

  // Adds a line to the page.
  void ShowCodes(const GOFontResource& font, const GBuffer& codes) {
    const GADict page = GADict::FromObject(Doc().GetObject(3));
    // Every line registers its font under a new name, F1, F2 and so on, even if the same font was
    // shown before.
    const std::string name = "F" + std::to_string(++lines_);
    page.GetDict("Resources"_name).GetDict("Font"_name).Put(GInternedName(name.c_str()), font.GetObject());
    GBuffer hex;
    GFAppendCodeHex(GCharCode(codes), hex);
    // Lines are 30 apart: the first lies at y = 170, the sixth at 20, and a seventh would fall
    // below the page. Hex spares the codes any escaping.
    content_ +=
        "BT /" + name + " 14 Tf 20 " + std::to_string(200 - 30 * lines_) + " Td <" + hex.ToStdString() + "> Tj ET\n";
    // The whole content is written again for each line and replaces the former stream.
    page.Put("Contents"_name, GANewStreamFromBuffer(GBuffer::FromStdString(content_), Doc()));
  }
  GBuffer Show(const GOFontResource& font, const std::string& text) {
    GBuffer codes;
    // A text that the font cannot encode in full fails the test, but the codes found are still
    // shown and returned.
    EXPECT_EQ(GString::FromUTF8(text).ConvertTo(codes, font.GetEncoding().Get()), GEncoding::kComplete) << text;
    ShowCodes(font, codes);
    return codes;
  }

  // The answer of a command that reads the page as "$F". A copy is saved, since saving ends the life of objects.
  std::string Ask(const std::string& command) {
    const auto copy = OpenPage("/MediaBox [0 0 400 200]");
    const GADoc& target = copy->GetGADocRefConst();
    for (const GInternedName& key : {"Resources"_name, "Contents"_name}) {
      GADeepCloneStrategy strategy;
      GAObject value = GADict::FromObject(Doc().GetObject(3)).Get(key);
      // The deep copy takes along what the entry refers to, fonts included, so the saved file does
      // not depend on the first document.
      value.ReplaceWithCopy(strategy, target);
      GADict::FromObject(target.GetObject(3)).Put(key, value);
    }
    // The shell variable is set in front, so the command may use $F as often as it likes.
    return Run("F=" + Save(*copy).GetNative() + "; " + command);
  }
  // pdftotext ends each page with a form feed, which tr removes.
  std::string Text() { return Ask("pdftotext -raw $F - | tr -d '\\f'"); }
  // Of each font: type, embedded, subset.
  std::string Listed() { return Ask("pdffonts $F | tail -n +3 | cut -c38-54,73-79 | tr -s ' '"); }
  // What two readers draw, and where one of them finds the words; only of a sound file.
  std::string Drawn() {
    const std::string sums =
        Ask("qpdf --check $F >/dev/null && pdftoppm -r 150 -gray $F | md5sum && "
            "mutool draw -q -r 150 -F pgm -o - $F 2>/dev/null | md5sum && " +
            std::string(kPlaces));
    // An answer beginning with "exit" is taken as a failed command.
    EXPECT_NE(sums.substr(0, 4), "exit") << sums;
    return sums;
  }
  // The pattern matches xMin and xMax, so only horizontal places are compared; they are joined
  // into one line.
  static constexpr const char* kPlaces = "pdftotext -bbox $F - | grep -o 'xM..=\"[0-9.]*\"' | tr '\\n' ' '";
  // An entry as PDF writes it.
  static std::string Written(const GAObject& object) {
    if (object.Is(kGANumber)) return GBuffer::FromDouble(GANumber::FromObject(object).GetDouble()).ToStdString();
    if (object.Is(kGAName)) return "/" + GAName::FromObject(object).GetName().GetText().ToStdString();
    if (object.Is(kGAString)) return "(" + GAString::FromObject(object).GetBytes().ToStdString() + ")";
    // Null gives an empty text. Streams and dictionaries are only named, not entered, so
    // references that lead back through them cannot make this run forever.
    if (!object.Is(kGAArray)) return object.IsNull() ? "" : object.Is(kGAStream) ? "stream" : "dictionary";
    std::string text;
    const GAArray array = GAArray::FromObject(object);
    // Arrays are written in depth, with blanks between the elements: [1 /A (b)].
    for (std::int32_t i = 0; i < array.GetCount(); ++i) text += (i ? " " : "") + Written(array.GetAt(i));
    return "[" + text + "]";
  }
  static std::string Entry(const GAObject& dict, const char* key) {
    return Written(GADict::FromObject(dict).Get(GInternedName(key)));
  }

  std::unique_ptr<GODocument> document_;

 private:
  // What the page shows so far, kept as text because each new line rewrites the whole stream.
  std::string content_;
  int lines_ = 0;
};
