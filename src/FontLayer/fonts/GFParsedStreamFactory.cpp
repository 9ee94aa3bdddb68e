/*
 * Sorts incoming data into font, CMap or neither. A known font signature skips the CMap reader;
 * everything else is tried as a CMap first and then still as a font.
 */
#include "FontLayer/fonts/GFParsedStreamFactory.h"

#include <algorithm>
#include <iterator>

#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/cmaps/GFCMapReader.h"
#include "FontLayer/fonts/GFFontImp.h"

namespace {

bool LooksLikeFont(std::string_view data) {
  using namespace std::string_view_literals;
  // Marks with zero bytes need the sv suffix, since a plain literal would end at its first zero.
  constexpr std::string_view kStarts[] = {"\0\1\0\0"sv, "\1\0\4"sv,   "OTTO",           "true",      "ttcf",
                                          "typ1",       "\x80\x01"sv, "%!PS-AdobeFont", "%!FontType"};
  return std::any_of(std::begin(kStarts), std::end(kStarts), [&](auto start) { return data.starts_with(start); });
}

}  // namespace

GSharedObject<GFParsedStreamImp> GFParsedStreamFactory::Parse(GInStream& data) {
  GBuffer start;
  data.Rewind();
  ReadFully(data, start, 16);
  // The look at the signature moved the stream, and the readers need it from the start.
  data.Rewind();
  if (!LooksLikeFont(start.View())) {
    if (GSharedObject<GFParsedStreamImp> cmap = GFCMapReader::Read(data)) return cmap;
  }
  auto bytes = std::make_shared<GBuffer>();
  GInStreamReadAll(data, *bytes);
  if (GSharedObject<GFFontImp> font = GFFontImp::Open(bytes)) return font;
  return GMakeShared<GFParsedStreamImp>();
}
