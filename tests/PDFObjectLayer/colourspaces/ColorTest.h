/*
 * Builds a one-object document around the text of a colour space or function, has the factory read
 * it, and turns results into short strings. Space and Function go through Object, which loads a
 * new document, so what they return belongs to the document of the latest call. Outcome makes
 * failures comparable in the same way as values.
 */
#pragma once

#include <vector>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

// Makes colour spaces and functions from what they look like in a file. Each replaces the document before.
class ColorTest : public ContentTest {
 protected:
  static GOObjectFactory& Factory() { return *GOObjectFactory::GetInstance(); }
  // Object 10; with data it is a stream with these entries.
  GAObject Object(const std::string& text, const char* data = nullptr, const std::string& others = "") {
    Load("", "", (data ? StreamObject(10, text, data) : "10 0 obj " + text + " endobj ") + others);
    return Doc().GetObject(10);
  }
  GOColorSpaceRef Space(const std::string& text, const std::string& others = "") {
    return Factory().CreateColorSpace(Object(text, nullptr, others));
  }
  GSharedObject<GOFunction> Function(const std::string& entries, const char* data = nullptr,
                                     const std::string& others = "") {
    // Without data the function is a plain dictionary and needs its brackets; with data the
    // entries go into the stream's own.
    return Factory().CreateFunction(Object(data ? entries : "<< " + entries + " >>", data, others));
  }

  // "0 0.5 1"
  static std::string Text(std::span<const double> numbers) {
    std::string text;
    for (const double number : numbers) text += (text.empty() ? "" : " ") + GBuffer::FromDouble(number).ToStdString();
    return text;
  }
  // "DeviceRGB 1 0 0", or "none".
  static std::string Text(const GOColor* color) {
    if (!color) return "none";
    // A colour that has lost its value shows its family alone, as "DeviceRGB".
    return color->GetColorSpace()->GetFamilyName().ToStdString() + (color->GetValue() ? " " : "") + Text(color->View());
  }
  static std::string Text(const std::unique_ptr<GOColor>& color) { return Text(color.get()); }
  static std::string Text(const GTable<GBuffer>& names) {
    std::string text;
    for (const GBuffer& name : names) text += (text.empty() ? "" : " ") + name.ToStdString();
    return text;
  }
  static std::string At(const GFunction& function, const GTable<double>& in) {
    GTable<double> out;
    function.Evaluate(in, out);
    return Text(out);
  }
  // What the work answers, or the code of its failure.
  template <class Work>
  static std::string Outcome(Work work) {
    try {
      // Work that gives text is compared by that text, any other work only by whether it gets
      // through.
      if constexpr (std::is_convertible_v<decltype(work()), std::string>) {
        return work();
      } else {
        work();
        return "done";
      }
    } catch (const GException& failure) {
      // Only the library's own exceptions become text; others go on to the test framework.
      return std::to_string(failure.GetCode());
    }
  }
};
