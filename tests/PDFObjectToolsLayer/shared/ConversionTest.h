/*
 * Loads small PDFs from text descriptions and measures their colours, either in the object model
 * or by running command line tools on the saved file. The static helpers write pieces of PDF
 * syntax for these descriptions, and Near compares the numbers that come back. Page, At, Saved,
 * Render and Plate work on the document loaded last, so Load, Color or LoadStripes has to come
 * first.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <memory>
#include <span>
#include <sstream>
#include <string>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// The fixture of tests of colours. It keeps the documents that it loads, and the last one is "the" document.
class ConversionTest : public testing::Test, public VisitorBench {
 protected:
  using Numbers = std::vector<double>;

  // The documents are held by pointer, so a reference from an earlier call stays valid when the
  // vector grows.
  GODocument& Load(const std::string& description) { return *documents_.emplace_back(Open(description)); }
  GODocument& Document() { return *documents_.back(); }
  GADoc& Doc() { return Document().GetGADocRef(); }
  GOPage& Page() { return *Document().GetPage(0); }
  template <class T>
  T& At(std::int32_t index) {
    // The cast is to a reference, so an object of another type throws std::bad_cast instead of
    // giving null.
    return dynamic_cast<T&>(Page().GetContent()->GetObjectAt(index));
  }
  // A colour of a new document.
  GOColor Color(const std::string& space, const std::string& value, const std::string& more = "") {
    Load("/S cs " + value + " scn 0 0 9 9 re f & res ColorSpace /S " + space + (more.empty() ? "" : " & " + more));
    return At<GOPath>(0).GetFillColor();
  }

  // With N 1 the result goes straight from C0 to C1: between 0 and 1, an input of 0.25 gives 0.25.
  // Equal ends give a constant colour.
  static std::string Linear(const std::string& from, const std::string& to) {
    return "<</FunctionType 2/Domain[0 1]/N 1/C0[" + from + "]/C1[" + to + "]>>";
  }
  // Tint 0 gives no ink, and tint 1 gives `cmyk` in full.
  static std::string Spot(const std::string& name, const std::string& cmyk) {
    return "[/Separation/" + name + "/DeviceCMYK" + Linear("0 0 0 0", cmyk) + "]";
  }
  static std::string Hex(std::string_view bytes) {
    std::string text;
    // The bytes are read as unsigned, since a negative char would index before the digits. 0x3F
    // gives "3F".
    for (const unsigned char byte : bytes) text += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    return text;
  }
  // The closing ">" ends the data for the filter, so `hex` is digits only.
  static std::string Stream(int number, const std::string& entries, const std::string& hex) {
    return " & stream " + std::to_string(number) + " <<" + entries + "/Filter/ASCIIHexDecode>> " + hex + ">";
  }
  static std::string Image(int number, int width, int height, const std::string& entries, const std::string& hex) {
    return Stream(number,
                  "/Subtype/Image/Width " + std::to_string(width) + "/Height " + std::to_string(height) + entries, hex);
  }

  static std::string Shell(const std::string& command) {
    std::string output;
    const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
    // An int tells the byte 0xFF from EOF, which a char could not do in binary output.
    for (int byte; (byte = std::fgetc(pipe.get())) != EOF;) output += static_cast<char>(byte);
    return output;
  }
  // With what was changed on its first page.
  std::string Saved() {
    Page().UpdateContent(false);
    return Save(Document()).GetNative();
  }
  // The 200 x 200 pixels of the document's first page, as it is saved: `components` 1, 3 or 4 bytes each.
  std::string Render(int components) {
    const std::string space = components == 1 ? "gray" : components == 3 ? "rgb" : "cmyk";
    // Without ICC (-N) and antialiasing (-A 0), pixels keep unblended device values. The header
    // ends with the 7 characters "ENDHDR\n". Behind it, component c of pixel x in row y from the
    // top is at (200 * y + x) * components + c.
    const std::string pixels =
        Shell("mutool draw -q -N -A 0 -F pam -c " + space + " -o - " + Saved() + " 1 2>/dev/null");
    return pixels.substr(pixels.find("ENDHDR\n") + 7);
  }
  // What Little CMS's own tool makes of sRGB bytes, in inks from 0 to 1.
  static Numbers Transicc(int red, int green, int blue, int iccIntent) {
    std::istringstream text(Shell("echo " + std::to_string(red) + " " + std::to_string(green) + " " +
                                  std::to_string(blue) + " | transicc -n -t" + std::to_string(iccIntent) + " -i " +
                                  ManagedColors::PathOf("srgb") + " -o " + ManagedColors::PathOf("default_cmyk") +
                                  " 2>/dev/null"));
    Numbers inks;
    // The inks are printed as percentages, so 25 becomes 0.25. Reading stops at the end or at the
    // first text that is no number.
    for (double percent; text >> percent;) inks.push_back(percent / 100);
    return inks;
  }

  static testing::AssertionResult Near(std::span<const double> values, const Numbers& wanted, double within = 1e-6) {
    const auto isNear = [&](double a, double b) { return std::abs(a - b) <= within; };
    // Lists of different lengths are not equal, so an empty result can't pass for a wanted list of
    // inks.
    if (std::ranges::equal(values, wanted, isNear)) return testing::AssertionSuccess();
    return testing::AssertionFailure() << testing::PrintToString(Numbers(values.begin(), values.end())) << " is not "
                                       << testing::PrintToString(wanted);
  }

  // Five stripes in one colour: a path, an image, an Indexed image that is placed twice, a shading and a stencil.
  void LoadStripes(const std::string& space, const std::string& color, const std::string& hex) {
    // The stripes are 40 wide, from left to right. The stencil's 0 bit paints with the fill colour
    // set at the very start. `color` and `hex` have to say the same colour, such as "0 0 1 0" and
    // "0000FF00" in DeviceCMYK, or the stripes differ.
    Load("/C cs " + color +
         " scn 0 0 40 200 re f q 40 0 0 200 40 0 cm /I Do Q q 40 0 0 200 80 0 cm /J Do /J Do Q"
         " q 120 0 40 200 re W n /S sh Q 40 0 0 200 160 0 cm BI /W 1/H 1/IM true/F/AHx ID 00> EI"
         " & res ColorSpace /C " +
         space + " & res XObject /I 10 0 R/J 11 0 R & res Shading /S<</ShadingType 2/ColorSpace" + space +
         "/Coords[0 0 200 0]/Function" + Linear(color, color) + ">>" +
         Image(10, 1, 1, "/BitsPerComponent 8/ColorSpace" + space, hex) +
         Image(11, 1, 1, "/BitsPerComponent 8/ColorSpace[/Indexed" + space + " 0<" + hex + ">]", "00"));
  }

  // The ink of each stripe on one of Ghostscript's plates.
  Numbers Plate(const std::string& name) {
    const std::string stem = Saved();
    // A plate is a file of its own with its name in parentheses, which the shell needs quoted. As
    // it is uncompressed, 20000 bytes are 100 rows of 200 pixels.
    const std::string pixels = Shell("gs -q -sDEVICE=tiffsep -sCompression=none -r72 -o " + stem + ".tif " + stem +
                                     " >/dev/null 2>&1; tail -c 20000 '" + stem + "(" + name + ").tif' 2>/dev/null");
    Numbers inks;
    // Takes the middles of the stripes, x = 20, 60, 100, 140 and 180. A plate is dark where there
    // is ink: byte 255 gives 0 and byte 0 gives 1. If there is no such plate, the list stays
    // empty.
    for (std::size_t x = 20; x < 200 && x < pixels.size(); x += 40)
      inks.push_back(1 - static_cast<unsigned char>(pixels[x]) / 255.0);
    return inks;
  }
  testing::AssertionResult HasInk(const std::string& plate, double ink) {
    // The five stripes must agree. The tolerance leaves room for rounding to bytes, where one step
    // is about 0.004.
    return Near(Plate(plate), Numbers(5, ink), 0.011) << " on " << plate;
  }

 private:
  std::vector<std::unique_ptr<GODocument>> documents_;
};
