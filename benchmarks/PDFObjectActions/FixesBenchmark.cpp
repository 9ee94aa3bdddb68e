/*
 * Writes a synthetic document, applies one fix to it and saves it, and divides the time by that of
 * an outside tool on the same input. The table of rows drives everything: a row names the fix, the
 * peer's command, the label of the ratio and the size of the document. One function serves all
 * rows, and a row added to the table is registered without further code.
 */
#include <benchmark/benchmark.h>

#include <random>
#include <string>

#include "benchmarks/PDFObjectActions/RunList.h"

// Fixes with their save, each beside the tool that does as much with a file.

namespace {

// Lines of text and curves in colour on each page; a script, an unused destination and an LZW stream in the document.
void WritePages(const GPathName& path, int pages, bool withFont) {
  constexpr int kLines = 50, kCurves = 150;
  std::minstd_rand dice(pages);
  // Gives a number with two decimals from 0 up to just under the limit: number(1) is at most 0.99
  // and suits a colour, number(500) at most 499.99 and suits a coordinate.
  const auto number = [&](int below) { return std::to_string(dice() % (100 * below) / 100.0) + ' '; };
  std::string kids, objects;
  const auto add = [&](int id, const std::string& body) {
    objects += std::to_string(id) + " 0 obj " + body + " endobj\n";
  };
  for (int page = 0; page < pages; ++page) {
    std::string content = "0 g BT /F1 9 Tf 11 TL 40 760 Td\n";
    for (int line = 0; line < kLines; ++line) {
      content += '(';
      // Every seventh character is a space and the others are a to z, so no bracket or backslash
      // can end or change the PDF string.
      for (int letter = 0; letter < 80; ++letter) content += letter % 7 ? static_cast<char>('a' + dice() % 26) : ' ';
      content += ") Tj T*\n";
    }
    content += "ET\n";
    for (int curve = 0; curve < kCurves; ++curve) {
      for (int i = 0; i < 3; ++i) content += number(1);
      content += "rg " + number(500) + number(500) + "m ";
      for (int i = 0; i < 6; ++i) content += number(500);
      content += "c " + std::string(curve % 2 ? "f" : "S") + '\n';
    }
    // Page and content take two numbers each from 10 on; 1 to 4 are the shared objects. With 500
    // pages the last is 1009, which agrees with the Size of 1010 in the trailer.
    const int id = 10 + 2 * page;
    kids += std::to_string(id) + " 0 R ";
    add(id, "<</Type/Page/Parent 2 0 R/Contents " + std::to_string(id + 1) + " 0 R>>");
    add(id + 1, "<</Length " + std::to_string(content.size()) + ">> stream\n" + content + "\nendstream");
  }
  // RunList fails when a fix changes nothing, so the script, the destination and the private
  // stream are there to give the rows for them something to do. The destination points to object
  // 10, the first page, so at least one page is needed.
  add(1, "<</Type/Catalog/Pages 2 0 R/OpenAction<</S/JavaScript/JS(1)>>/Dests<</Unused[10 0 R/Fit]>>/Private 3 0 R>>");
  add(2, "<</Type/Pages/MediaBox[0 0 595 842]/Count " + std::to_string(pages) + "/Kids[" + kids +
             "]/Resources<</Font<</F1 4 0 R>>>>>>");
  // What qpdf can decode it would write as Flate.
  add(3, "<</Length 3/Filter[/LZWDecode/JPXDecode]>> stream\n\x80\x40\x40\nendstream");
  add(4, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>");
  const GPathName plain(path.GetNative() + ".plain");
  WriteTestFile(plain,
                "%PDF-1.5\n" + objects + "trailer <</Size " + std::to_string(10 + 2 * pages) + "/Root 1 0 R>>\n");
  // What has no table of its objects is a damaged file, until one of them has written it.
  const std::string writer =
      withFont ? "gs -q -sDEVICE=pdfwrite -dPDFSETTINGS=/prepress -o $1 $0" : "qpdf --warning-exit-0 $0 $1";
  // After sh -c and its command the first argument becomes $0 and the second $1, so $0 is the
  // plain file and $1 the result. Peers in the table that contain a $ follow the same order.
  Run("sh -c '" + writer + "' " + plain.GetNative() + " " + path.GetNative() + " 2>/dev/null");
}

struct Row {
  const char* name;
  std::string fix;
  const char* peer;     // the file and the result follow
  const char* measure;  // the peer's name, and how many times its cost is allowed
  int pages = 500;
  // When set, Ghostscript writes the input and embeds the font, which qpdf would leave as a mere
  // name.
  bool withFont = false;
};
constexpr const char *kCopy = "qpdf", *kClean = "mutool clean -s";
const Row kRows[] = {
    {"BleedBoxes", "1048:v=2,1=2,6=[3 4]", kCopy, "qpdf <= 1"},
    {"FileIdentifiers", "4409:", kCopy, "qpdf <= 1"},
    {"LZW", "4611:", kCopy, "qpdf <= 2"},
    {"JavaScript", "3204:", kCopy, "qpdf <= 2"},
    {"UnusedDestinations", "3187:", kCopy, "qpdf <= 2"},
    {"ContentsAnew", kContentsAnew, kClean, "mutool clean -s <= 1.5"},
    {"FlippedPages", "2067:", kClean, "mutool clean -s <= 3"},
    {"ScaledPages", "4303:v=3,4=2,6=0.5,7=0.5", kClean, "mutool clean -s <= 3"},
    {"Outlines", "4302:", "gs -q -sDEVICE=pdfwrite -dNoOutputFonts -o $1 $0", "gs pdfwrite <= 2", 10, true},
    {"Bitmaps", "4744:RenderPPI=150", "gs -q -sDEVICE=tiff32nc -r150 -o $1 $0", "gs tiff32nc <= 5", 10},
};

void Fixes(benchmark::State& state, const Row& row) {
  const TestFolder folder;
  const GPathName in = folder / "in.pdf", out = folder / "out.pdf";
  WritePages(in, row.pages, row.withFont);
  const std::string files = " " + in.GetNative() + " " + out.GetNative();
  const std::string peer = row.peer;
  for (auto _ : state) {
    const Cost ours = RunList(in, out, row.fix);
    // A peer without a $ gets both files at its end, as in "qpdf in.pdf out.pdf"; one with a $
    // needs a shell to put them in its own order.
    const Cost theirs = Run(peer.find('$') == std::string::npos ? peer + files : "sh -c '" + peer + "'" + files);
    if (!ours.succeeded || !theirs.succeeded) return state.SkipWithError("a run failed");
    state.SetIterationTime(ours.seconds);
    state.counters[row.measure] = ours.seconds / theirs.seconds;
  }
}

// Variables of a file are initialised from the top down, so kRows, which holds strings, has to
// stay above this. Each of the three repetitions calls Fixes again, with a new folder and the same
// input, since the random numbers are seeded with the count of pages.
const bool kFixesRegistered = [] {
  for (const Row& row : kRows) {
    benchmark::RegisterBenchmark((std::string("Fixes/") + row.name).c_str(), Fixes, row)
        ->UseManualTime()
        ->Iterations(1)
        ->Repetitions(3)
        ->ReportAggregatesOnly()
        ->Unit(benchmark::kSecond);
  }
  return true;
}();

}  // namespace
