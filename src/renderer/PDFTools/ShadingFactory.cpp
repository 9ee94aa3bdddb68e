/*
 * Turns a PDF shading into a gt::Shading, together with the part of the area that it paints.
 * CreateShading takes the component ranges from the colour space and the functions from the
 * dictionary, has a resolver made for the type of shading, and wraps the three into the result. A
 * mesh goes through GetMesh, which decodes the stream with ReadMeshFormat and ReadMesh and keeps
 * the outcome in meshes_. A later call for the same object, with another area for example, then
 * finds the mesh ready.
 */
#include "renderer/PDFTools/ShadingFactory.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "renderer/GraphicsTools/Exception.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"

namespace PDFTools {
namespace {

namespace gt = GraphicsTools;

constexpr std::size_t kMostMeshPoints = 8'000'000;  // of one mesh, and of those that are kept

// The entry must have as many numbers as its default, or else `count`.
std::vector<double> ReadNumbers(const GADict& dict, const GInternedName& key, std::vector<double> absent,
                                std::size_t count = 0) {
  std::vector<double> numbers = dict.Get(key).IsNull() ? absent : ReadNumberArray(dict, key);
  // Longer arrays pass. The default is measured too, so Coords, whose default is empty, must be
  // present.
  if (numbers.size() < std::max(count, absent.size())) throw GAExWrongObjectType();
  return numbers;
}

gt::Gradient ReadGradient(const GADict& dict, bool isRadial) {
  const std::vector<double> at = ReadNumbers(dict, "Coords"_name, {}, isRadial ? 6 : 4),
                            domain = ReadNumbers(dict, "Domain"_name, {0, 1});
  // isRadial counts as 0 or 1 and steps over the first radius. Axial Coords are x0 y0 x1 y1 and
  // radial ones x0 y0 r0 x1 y1 r1, so the second point starts at index 2 or 3.
  gt::Gradient gradient = {{at[0], at[1]}, {at[2 + isRadial], at[3 + isRadial]}, 0, 0, domain[0], domain[1]};
  if (isRadial) gradient.r0 = std::max(at[2], 0.0), gradient.r1 = std::max(at[5], 0.0);
  if (!dict.Get("Extend"_name).IsNull()) {
    const GAArray extend = GAArray::FromObject(dict.Get("Extend"_name));
    gradient.extendStart = GABool::FromObject(extend.GetAt(0)).GetValue();
    gradient.extendEnd = GABool::FromObject(extend.GetAt(1)).GetValue();
  }
  return gradient;
}

// ISO 32000-1, tables 82 to 85. A number of bits that is absent is 0.
bool HasLegalFields(const GOMeshFormat& format) {
  const auto isAmong = [](std::int32_t bits, std::initializer_list<std::int32_t> legal) {
    return std::find(legal.begin(), legal.end(), bits) != legal.end();
  };
  return isAmong(format.bitsPerCoordinate, {1, 2, 4, 8, 12, 16, 24, 32}) &&
         isAmong(format.bitsPerComponent, {1, 2, 4, 8, 12, 16}) &&
         (format.type == GOShadingType::kLatticeMesh || isAmong(format.bitsPerFlag, {2, 4, 8}));
}

GOMeshFormat ReadMeshFormat(const GADict& dict, GOShadingType type, std::int32_t valueCount) {
  GOMeshFormat format;
  format.type = type;
  format.bitsPerCoordinate = ReadInteger(dict, "BitsPerCoordinate"_name);
  format.bitsPerComponent = ReadInteger(dict, "BitsPerComponent"_name);
  // A lattice mesh is connected by the length of its rows, the other kinds by flags in the data.
  if (type == GOShadingType::kLatticeMesh) {
    format.verticesPerRow = ReadInteger(dict, "VerticesPerRow"_name);
  } else {
    format.bitsPerFlag = ReadInteger(dict, "BitsPerFlag"_name);
  }
  format.valueCount = valueCount;
  for (const double number : ReadNumberArray(dict, "Decode"_name)) format.decode.Append(number);
  if (!HasLegalFields(format) || !format.IsValid()) throw gt::Exception("Invalid type mesh shading specification");
  return format;
}

gt::Mesh ReadMesh(const GOMeshFormat& format, GInStream& data) {
  gt::Mesh mesh;
  mesh.hasPatches = format.type == GOShadingType::kCoonsMesh || format.type == GOShadingType::kTensorMesh;
  for (std::int32_t i = 0; i < format.valueCount; ++i) {
    // The first four numbers of Decode belong to x and y, so the pairs for the values start at
    // index 4. A pair may run downwards, hence the absolute value: 0 100 0 100 1 0 gives an extent
    // of 1.
    mesh.extents.push_back(static_cast<float>(std::abs(format.decode[2 * i + 5] - format.decode[2 * i + 4])));
  }
  const auto addValues = [&](const GTable<double>& values) {
    // Four values weigh as much as one point. A patch with three values at a corner adds 16 points
    // and 12 values and so weighs 19, which lets 421,052 such patches through. Testing while the
    // mesh grows stops a huge stream before it is decoded to its end.
    if (mesh.points.size() + mesh.values.size() / 4 > kMostMeshPoints)
      throw gt::Exception("A mesh shading is too complex");
    mesh.values.insert(mesh.values.end(), values.begin(), values.end());
  };
  GOMeshReader reader(format, data);
  while (const GOMeshPatch* patch = reader.NextPatch()) {
    for (const auto& row : patch->points) mesh.points.insert(mesh.points.end(), row.begin(), row.end());
    for (const GTable<double>& corner : patch->corners) addValues(corner);
  }
  while (const GOMeshTriangle* triangle = reader.NextTriangle()) {
    for (const GOMeshVertex& vertex : *triangle) mesh.points.push_back(vertex.point), addValues(vertex.values);
  }
  return mesh;
}

}  // namespace

std::vector<gt::FunctionRef> ShadingFactory::ReadShadingFunctions(const GADict& dict) {
  const GAObject entry = dict.Get("Function"_name);
  const bool isList = entry.Is(kGAArray);
  std::vector<gt::FunctionRef> functions;
  // An absent entry is tried once as well. It is neither a stream nor a dictionary, so
  // CreateFunction returns null and the list stays empty.
  for (std::int32_t i = 0; i < (isList ? GAArray::FromObject(entry).GetCount() : 1); ++i) {
    if (gt::FunctionRef function = functions_.CreateFunction(isList ? GAArray::FromObject(entry).GetAt(i) : entry)) {
      functions.push_back(std::move(function));
    }
  }
  return functions;
}

const gt::Mesh& ShadingFactory::GetMesh(GOShadingResource& resource, std::int32_t valueCount) {
  const GAObject object = resource.GetObject();
  if (const auto found = meshes_.find(object.GetImp()); found != meshes_.end()) return found->second.mesh;
  // Empties the whole store once the meshes in it exceed the limit. That happens before the new
  // mesh goes in, so the reference returned below holds until a later call clears the store.
  // Adding other meshes does not disturb it, since an unordered_map leaves its elements in place.
  if (meshPoints_ > kMostMeshPoints) meshes_.clear(), meshPoints_ = 0;
  const GAStream stream = GAStream::FromObject(object);
  gt::Mesh mesh =
      ReadMesh(ReadMeshFormat(stream.GetDict(), resource.GetShadingType(), valueCount), *stream.GetInStream(true));
  meshPoints_ += mesh.points.size();
  return (meshes_[object.GetImp()] = {object, std::move(mesh)}).mesh;
}

ShadingBuild ShadingFactory::CreateShading(GOShadingResource& resource, const GMatrix& matrix, const gt::PixelBox& area,
                                           std::int32_t step, float tolerance) {
  const GOShadingType type = resource.GetShadingType();
  if (type == GOShadingType::kUnknown || area.IsEmpty()) return {};
  GTable<GOColorRange> limits;
  resource.GetColorSpace()->GetComponentRanges(limits);
  std::vector<gt::ComponentRange> ranges;
  for (const auto& [minimum, maximum] : limits)
    ranges.push_back({static_cast<float>(minimum), static_cast<float>(maximum)});
  const auto components = static_cast<std::int32_t>(ranges.size());
  if (components == 0) throw gt::Exception("The colour space of a shading has no components");

  const GAObject object = resource.GetObject();
  const GADict dict = object.Is(kGAStream) ? GAStream::FromObject(object).GetDict() : GADict::FromObject(object);
  std::vector<gt::FunctionRef> functions = ReadShadingFunctions(dict);
  std::unique_ptr<gt::ShadingResolver> resolver;
  if (type == GOShadingType::kFunctionBased) {
    const std::vector<double> m = ReadNumbers(dict, "Matrix"_name, {1, 0, 0, 1, 0, 0}),
                              d = ReadNumbers(dict, "Domain"_name, {0, 1, 0, 1});
    // Domain is x0 x1 y0 y1 while the box takes x0 y0 x1 y1, so 0 2 0 5 becomes 0, 0, 2, 5. The
    // exchange gives the functions to the resolver and leaves an empty list, so gt::Shading gets
    // none for this type.
    resolver = gt::MakeType1Resolver(matrix, {m[0], m[1], m[2], m[3], m[4], m[5]}, {d[0], d[2], d[1], d[3]},
                                     std::exchange(functions, {}), components);
  } else if (type == GOShadingType::kAxial) {
    resolver = gt::MakeType2Resolver(matrix, ReadGradient(dict, false));
  } else if (type == GOShadingType::kRadial) {
    resolver = gt::MakeType3Resolver(matrix, ReadGradient(dict, true));
  } else {
    // With a Function the corners carry a single parameter for it, without one a value for each
    // colour component.
    resolver =
        gt::MakeMeshResolver(matrix, GetMesh(resource, dict.Get("Function"_name).IsNull() ? components : 1), area);
  }
  // The coverage must be asked for here, because the resolver is moved into the shading below.
  ShadingBuild build = {nullptr, resolver->GetCoverage(area)};
  if (!build.coverage.IsEmpty())
    build.shading =
        std::make_unique<gt::Shading>(std::move(resolver), std::move(functions), std::move(ranges), step, tolerance);
  return build;
}

}  // namespace PDFTools
