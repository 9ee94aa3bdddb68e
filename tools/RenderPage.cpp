// render-page [--icc] [--rgb] [--crop] [--fallback] [--means] PPI IN.pdf OUT.pam
//     Renders the first page, with a channel for each plate or in RGB. --fallback paints frames for missing glyphs;
//     --means prints the mean of each plate, in 255ths, and its name, and writes no picture.
// render-page --difference A.pam [B.pam]
//     Prints how far apart two such pictures are when slightly blurred, or one from white, in 255ths.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>

#include "PDFObjectActions/support/GOVRasterSetup.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// Reads the header of either format and then all samples, interleaved by channel, row after row
// from the top.
struct Picture {
  // A PPM or PAM file with bytes for samples.
  explicit Picture(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    const auto word = [&in] {
      std::string text;
      while (in >> text && text[0] == '#') std::getline(in, text);
      return text;
    };
    if (word() == "P6") {
      // The last word is the maximum value, which is read and dropped; depth stays 3.
      width = std::stoi(word()), height = std::stoi(word()), word();
    } else {
      // A PAM header is pairs of key and value up to ENDHDR. Values of other keys, such as MAXVAL,
      // are read and ignored; the test of the stream ends the loop on a file that stops early.
      for (std::string key; (key = word()) != "ENDHDR" && in;) {
        const std::string value = word();
        if (int* field = key == "WIDTH" ? &width : key == "HEIGHT" ? &height : key == "DEPTH" ? &depth : nullptr) {
          *field = std::stoi(value);
        }
      }
    }
    // Exactly one whitespace character parts the header from the samples. Skipping more could
    // swallow samples that happen to look like blanks.
    in.get();
    bytes.resize(std::size_t(width) * height * depth);
    in.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes));
  }

  // Adds up a block of 3 by 3 pixels with x, y as its top left corner; i = 5 is row 1, column 2.
  // Nothing is checked here, so the caller must keep x + 2 and y + 2 inside the picture.
  int SumAround(int x, int y, int channel) const {
    int sum = 0;
    for (int i = 0; i < 9; ++i) sum += bytes[(std::size_t(y + i / 3) * width + x + i % 3) * depth + channel];
    return sum;
  }

  int width = 0, height = 0, depth = 3;
  std::vector<std::uint8_t> bytes;
};

double Difference(const Picture& a, const Picture& b) {
  // One pixel more or less in size is tolerated and the common area compared; anything else counts
  // as the greatest difference, 255.
  if (std::abs(a.width - b.width) > 1 || std::abs(a.height - b.height) > 1 || a.depth != b.depth) return 255;
  double sum = 0, count = 0;
  for (int y = 0; y + 3 <= std::min(a.height, b.height); ++y) {
    for (int x = 0; x + 3 <= std::min(a.width, b.width); ++x) {
      // Each block sum covers nine samples, so count grows by 9 to bring the mean back to single
      // samples: sums of 900 and 945 add 45 / 9 = 5.
      for (int c = 0; c < a.depth; ++c, count += 9) sum += std::abs(a.SumAround(x, y, c) - b.SumAround(x, y, c));
    }
  }
  return count > 0 ? sum / count : 0;
}

void PrintMeans(GprRenderedImage& image) {
  // The names must stand in the order of the channels: the four process colours, then the inks.
  std::vector<std::string> names{"Cyan", "Magenta", "Yellow", "Black"};
  for (const GprInk& ink : GprGetInks(image)) names.emplace_back(ink.name.View());
  std::vector<double> sums(names.size());
  const auto [width, height] = GprGetBoundsSize(image);
  GTable<double> row;
  for (std::int64_t y = 0; y < height; ++y) {
    GprRenderColorRange(image, y * width, (y + 1) * width, row);
    // The values of a row are interleaved, so the remainder picks the plate: with five plates,
    // value 7 belongs to plate 2, Yellow.
    for (std::int32_t i = 0; i < row.GetCount(); ++i) sums[i % sums.size()] += row[i];
  }
  for (std::size_t i = 0; i < sums.size(); ++i)
    std::cout << 255 * sums[i] / GprGetPixelCount(image) << ' ' << names[i] << '\n';
}

void Render(const std::set<std::string>& options, double resolution, const std::string& in, const std::string& out) {
  GODocument document(GPathName(std::filesystem::absolute(in).string()));
  const auto guard = GOContextGuard::GOContextGuardDocument(document);
  const GSharedObject<GOPage> page = document.GetPage(0);
  const GOVShownContent shown(*page);
  const bool isRGB = options.contains("--rgb"), crop = options.contains("--crop");
  // The background is white either way: full light in RGB, no ink in CMYK.
  GprRenderedImage image(page, page->GetBox(crop ? GOPage::kCropBox : GOPage::kMediaBox, crop, GOPage::kDisplaySpace),
                         resolution, isRGB ? GOColor::RGB(1, 1, 1) : GOColor::CMYK(0, 0, 0, 0),
                         options.contains("--fallback"));
  // Returns before the output file is opened, so OUT stays untouched.
  if (options.contains("--means")) return PrintMeans(image);
  if (isRGB) image.PrepareForPreview();
  GprRenderedImageOutputPreviewStream preview(image);
  GprRenderedImageColorStream plates(image);
  // The cast gives both branches a common type; the loop below then needn't know which stream it
  // reads.
  GprRenderedImageByteStream& stream = isRGB ? static_cast<GprRenderedImageByteStream&>(preview) : plates;
  const auto [width, height] = GprGetBoundsSize(image);
  const int depth = stream.GetBytesPerPixel();
  std::ofstream file(out, std::ios::binary);
  // DEPTH carries the real number of channels, which may be more than four when the page has
  // further inks.
  file << "P7\nWIDTH " << width << "\nHEIGHT " << height << "\nDEPTH " << depth << "\nMAXVAL 255\nTUPLTYPE "
       << (isRGB ? "RGB" : "CMYK") << "\nENDHDR\n";
  std::vector<std::uint8_t> row(std::size_t(width) * depth);
  while (ReadFully(stream, row.data(), std::ssize(row)) > 0) {
    file.write(reinterpret_cast<const char*>(row.data()), std::ssize(row));
  }
}

}  // namespace

int main(int count, char** given) {
  std::set<std::string> options;
  std::vector<std::string> arguments;
  // Options may stand anywhere among the arguments; what remains keeps its order.
  for (const std::string word : std::span(given + 1, count - 1)) {
    word.starts_with("--") ? void(options.insert(word)) : arguments.push_back(word);
  }
  if (options.contains("--difference") && !arguments.empty()) {
    Picture other(arguments.back());
    // With a single picture, back() is that same file, so other already has the right size and
    // depth and is simply overwritten with 255.
    if (arguments.size() == 1) std::fill(other.bytes.begin(), other.bytes.end(), 255);
    std::cout << Difference(Picture(arguments[0]), other) << '\n';
    return 0;
  }
  if (arguments.size() != 3) return std::fputs("The top of tools/RenderPage.cpp tells the arguments.\n", stderr), 2;
  const VisitorBench bench;
  try {
    // Declared outside the condition so that colour management, if asked for, lasts until Render
    // is done.
    std::optional<ManagedColors> management;
    if (options.contains("--icc")) management.emplace();
    Render(options, std::stod(arguments[0]), arguments[1], arguments[2]);
  } catch (const GException& failure) {
    std::cerr << failure.GetCode() << ' ' << failure.GetText().ToUTF8() << '\n';
    return 1;
  }
}
