// The format of a mesh shading in a few bytes, then its data: all records are read, and some colours looked for.

#include <cstdlib>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "pdf-core/objects/GAStream.h"

// The first 16 bytes choose the entries of a shading dictionary, and the rest becomes the data of
// its stream. The mesh implementation turns the dictionary into a format, with which one reader
// takes triangles and then patches from the data. The last point met and the centre of the
// bounding box are then used to look up colours. A colour reported as found must have at least one
// component.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool started = GOModule::Initialize() && std::atexit(GOModule::Terminate) == 0;
  constexpr std::size_t kFormatBytes = 16;
  constexpr double kNumbers[] = {0, 1, -1, 100, 0.001, 3e9, -3e38, 3e38};
  if (!started || size < kFormatBytes) return 0;
  // The streams of the default document go only with the module.
  static int inputs = 0;
  if (++inputs % 1000 == 0) GOModule::Terminate(), GOModule::Initialize();

  const GADoc doc = GAGetDefaultDoc();
  const GADict dict(doc);
  dict.Put("ShadingType"_name, GANumber(doc, 4 + data[0] % 4));
  // Gives -1 to 33, so that widths just outside 1 to 32 occur too: byte 0 gives -1 and byte 34
  // gives 33.
  dict.Put("BitsPerCoordinate"_name, GANumber(doc, data[1] % 35 - 1));
  dict.Put("BitsPerComponent"_name, GANumber(doc, data[2] % 35 - 1));
  dict.Put("BitsPerFlag"_name, GANumber(doc, data[3] % 11 - 1));
  // Bytes below 250 give -1 to 7, the others a row length that no data can fill.
  dict.Put("VerticesPerRow"_name, GANumber(doc, data[4] < 250 ? data[4] % 9 - 1 : 2e9));
  dict.Put("ColorSpace"_name, GAName(doc, data[5] % 2 ? "DeviceRGB"_name : "DeviceGray"_name));
  if (data[5] % 3 == 0) dict.Put("Function"_name, GAName(doc, "Identity"_name));
  GTable<double> decode;
  // Up to 11 numbers, picked by bytes 7 to 14; from the ninth on, the bytes are used again. Byte
  // 15 is left for the flag of GetColorAt.
  for (std::size_t i = 0; i < data[6] % 12u; ++i) decode.Append(kNumbers[data[7 + i % 8] % std::size(kNumbers)]);
  dict.Put("Decode"_name, GONewNumbers(doc, decode));
  const GBuffer bytes = GBuffer::FromData(data + kFormatBytes, static_cast<std::int32_t>(size - kFormatBytes));

  const auto shading = GMakeShared<GOShadingResource>(GAStream(doc, dict, bytes, {}));
  // The unchecked cast relies on ShadingType having been set to 4 to 7 above, the mesh types.
  const auto& mesh = static_cast<const GOShadingImpMesh&>(*shading->GetImplementation());
  const GOMeshFormat format = mesh.ReadEntries();
  const std::unique_ptr<GInStream> stream = mesh.OpenData();
  GOMeshReader reader(format, *stream);
  // Keeps its initial value if the data yields neither a triangle nor a patch.
  GPoint met;
  while (const GOMeshTriangle* triangle = reader.NextTriangle()) met = (*triangle)[1].point;
  while (const GOMeshPatch* patch = reader.NextPatch()) met = patch->points[1][2];

  const GRect box = shading->GetBBox();
  for (const GPoint& point : {met, GPoint{(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2}}) {
    GTable<double> color;
    if (shading->GetColorAt(point, color, data[15] % 2) && color.IsEmpty()) std::abort();
  }
  return 0;
}
