/*
 * Writes copies of PDF shadings with their colours in another space, and tells whether that is
 * needed. A converter is built first, straight to the target or, for a single colorant, through
 * gray or Lab and then to a tint. GOConvertShading applies it in one of two ways: a mesh with
 * colours in its data has its records rewritten, other shadings get a new function. Background and
 * colour space are replaced in both cases, and only then is a resource made of the copy.
 */
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"
#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOXObjectResource.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/colour/GOTakenForDevice.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShadingFunction.h"
#include "PDFObjectToolsLayer/shadings/GOCutMesh.h"
#include "colour/GCColorManipulation.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr std::int32_t kCoordinateEnds = 4;  // the numbers of Decode before those of the colours
// Old samples of 1, 2 or 4 bits may lead to colours that so few levels can't hold.
constexpr std::int32_t kLeastBitsOfNewColors = 8;

// What a record holds after its flag (ISO 32000-1, 8.7.4.5.5 to 8.7.4.5.8).
struct MeshRecordShape {
  std::int32_t points, colors;
};

// A patch whose flag isn't 0 takes one edge from the patch before it, which saves 4 points and 2
// colours: 12 and 4 become 8 and 2 for Coons, 16 and 4 become 12 and 2 for tensor patches. Other
// meshes have one point and one colour in a record.
MeshRecordShape ShapeOfRecord(GOShadingType type, std::uint32_t flag) {
  const bool sharesEdge = (flag & 3) != 0;
  if (type == GOShadingType::kCoonsMesh) return sharesEdge ? MeshRecordShape{8, 2} : MeshRecordShape{12, 4};
  if (type == GOShadingType::kTensorMesh) return sharesEdge ? MeshRecordShape{12, 2} : MeshRecordShape{16, 4};
  return {1, 1};
}

// Rewrites the records of a mesh whose vertices carry colours; flags and coordinates keep their bits.
class GOShadingColorConvertor {
 public:
  // Format, converter and ranges are kept by reference and have to outlive this object.
  GOShadingColorConvertor(const GOMeshFormat& format, const GFunction& converter, const GTable<double>& ranges,
                          std::int32_t bits)
      : format_(format), converter_(converter), ranges_(ranges), bits_(bits) {}

  // A record that is cut off is dropped.
  GBuffer Convert(GInStream& data) {
    GBuffer result;
    GMemoryOutStream target(result);
    GBitWriter writer(target);
    // A record is read to its end before any of it is written, so a short read leaves nothing half
    // done in the result.
    for (GBitReader reader(data); ReadVertex(reader);) WriteVertex(writer);
    writer.Finish();
    return result;
  }

 private:
  static bool ReadFields(GBitReader& reader, std::int32_t count, std::int32_t bits, GTable<std::uint32_t>& fields) {
    fields.SetCount(count);
    return std::ranges::all_of(fields, [&](std::uint32_t& field) { return reader.GetBits(bits, field); });
  }

  bool ReadVertex(GBitReader& reader) {
    // Records start at whole bytes, so the padding behind the last one is skipped before the flag
    // is read. WriteVertex pads in the same way.
    reader.AlignToByte();
    if (!reader.GetBits(format_.bitsPerFlag, flag_)) return false;
    // The flag decides how many fields follow, so it has to be read first.
    const MeshRecordShape shape = ShapeOfRecord(format_.type, flag_);
    return ReadFields(reader, 2 * shape.points, format_.bitsPerCoordinate, coordinates_) &&
           ReadFields(reader, shape.colors * format_.valueCount, format_.bitsPerComponent, samples_);
  }

  void WriteVertex(GBitWriter& writer) {
    writer.PutBits(flag_, format_.bitsPerFlag);
    for (const std::uint32_t coordinate : coordinates_) writer.PutBits(coordinate, format_.bitsPerCoordinate);
    // A record of a patch holds several colours in a row, and each is converted by itself.
    for (std::int32_t at = 0; at < samples_.GetCount(); at += format_.valueCount) WriteColor(&samples_[at], writer);
    writer.AlignToByte();
  }

  void WriteColor(const std::uint32_t* samples, GBitWriter& writer) {
    color_.SetCount(format_.valueCount);
    for (std::int32_t i = 0; i < format_.valueCount; ++i) {
      const double low = format_.decode[kCoordinateEnds + 2 * i], high = format_.decode[kCoordinateEnds + 2 * i + 1];
      // Maps the sample to its range in Decode: with 8 bits and a range of 0 to 1, 51 becomes 51 /
      // 255 = 0.2.
      color_[i] = low + samples[i] * (high - low) / GMaxSample(format_.bitsPerComponent);
    }
    converter_.Evaluate(color_, converted_);
    // Fixes the count to the components of the target, so that the record has the length that its
    // new entries tell.
    converted_.SetCount(ranges_.GetCount() / 2);
    for (std::int32_t i = 0; i < converted_.GetCount(); ++i) {
      // The reverse of the mapping above, with the new ranges. In a range of -100 to 100 the value
      // 0 has the share 0.5, which 8 bits store as 128. Without the clamp, a value outside its
      // range would not fit the bits.
      const double share = GCClampToUnit((converted_[i] - ranges_[2 * i]) / (ranges_[2 * i + 1] - ranges_[2 * i]));
      writer.PutBits(static_cast<std::uint32_t>(std::llround(share * GMaxSample(bits_))), bits_);
    }
  }

  const GOMeshFormat& format_;
  const GFunction& converter_;
  const GTable<double>& ranges_;
  std::int32_t bits_;
  std::uint32_t flag_ = 0;
  GTable<std::uint32_t> coordinates_, samples_;
  GTable<double> color_, converted_;
};

// Handles meshes without a function. The samples are written by the same ranges that go into the
// new Decode; if the two differed, each colour would be read wrongly.
GAObject GOWriteConvertedMesh(const GOShadingImpMesh& mesh, const GOColorSpaceResource& target,
                              const GFunction& converter) {
  GOMeshFormat format = mesh.ReadEntries();
  if (!format.IsValid()) throw GAExWrongObjectType();
  const bool isIndexed = mesh.GetColorSpace()->GetFamily() == GOColorSpaceResource::kIndexed;
  const std::int32_t bits = std::max(format.bitsPerComponent, kLeastBitsOfNewColors);
  const GTable<double> ranges = GORangesOfSpace(target);
  std::unique_ptr<GInStream> old = mesh.OpenData();
  // Reads data of its own, so that `old` is still at its start if nothing is cut. Indexed meshes
  // are left whole, because a number between two indices is no colour between theirs.
  GBuffer pieces = isIndexed ? GBuffer() : GOCutMesh(format, *mesh.OpenData(), converter, ranges);
  const bool isCut = !pieces.IsEmpty();
  if (isCut) old = std::make_unique<GMemoryInStream>(std::move(pieces));
  // Needs the old Decode in `format` to read the samples, so the new one is built in a copy below.
  const GBuffer data = GOShadingColorConvertor(format, converter, ranges, bits).Convert(*old);

  // Direct, as it becomes the dictionary of a stream.
  const GADict dict = GOCopyDict(mesh.GetDict(), kGADirect);
  const GADoc doc = dict.GetDoc();
  // The data is compressed anew, so entries that describe the old data must not stay.
  GOXObjectResource::RemoveDataEntries(dict);
  GTable<double> decode = format.decode;
  // Keeps the ranges of the coordinates and replaces those of the colours: from RGB to CMYK, 4 + 6
  // numbers become 4 + 8.
  decode.SetCount(kCoordinateEnds);
  decode.AppendTable(ranges);
  dict.Put("Decode"_name, GONewNumbers(doc, decode));
  dict.Put("BitsPerComponent"_name, GANumber(doc, bits));
  if (isCut) {
    // The pieces are records of the kind that `format` describes now, which need not be that of
    // the old mesh, and they don't lie in rows.
    dict.Put("ShadingType"_name, GANumber(doc, static_cast<std::int32_t>(format.type)));
    dict.Put("BitsPerCoordinate"_name, GANumber(doc, format.bitsPerCoordinate));
    dict.Put("BitsPerFlag"_name, GANumber(doc, format.bitsPerFlag));
    dict.Remove("VerticesPerRow"_name);
  }
  return GAStream(doc, dict, data, {GAFlateFilterImp::Create()});
}

GAObject GOWriteConvertedShadingDict(const GOShadingResource& shading, const GFunction& converter) {
  // Where a blend can stand for the shading, it is the whole answer, and no function has to be
  // converted.
  if (const GAObject blend = GOConvertPlaneToBlend(shading, converter); blend.IsValid()) return blend;
  const GAObject function = GOConvertShadingFunction(shading, converter);
  if (!function.IsValid()) throw GAExWrongObjectType();
  GAObject copy = shading.GetObject();
  // The data of a mesh with a function holds parameters of that function and no colours, so a
  // stream is copied as it is and only its dictionary changes.
  if (copy.Is(kGAStream)) {
    GAShallowCloneStrategy strategy;
    copy.ReplaceWithCopy(strategy, copy.GetDoc());
  } else {
    copy = GOCopyDict(GADict::FromObject(copy), kGAIndirect);
  }
  const GADict dict = GAGetDictOf(copy);
  dict.Put("Function"_name, function);
  // Without a matrix, Ghostscript 10.0 leaves out what browsers paint by functions of both coordinates.
  if (shading.GetShadingType() == GOShadingType::kFunctionBased && !dict.Contains("Matrix"_name))
    dict.Put("Matrix"_name, GONewNumbers(copy.GetDoc(), {1, 0, 0, 1, 0, 0}));
  return copy;
}

// Judges the whole shading by one colour, in which each component that is used, also by the
// background, has its full strength: a CMYK shading that uses only black is tested as 0 0 0 1. A
// spot colour also counts if it goes to the black plate.
bool KeepsBlackInk(const GOShadingResource& shading, const GOColorSpaceResource& target,
                   const GOConversionSettings& settings) {
  const GTable<bool> used = shading.GetImplementation()->GetUsedComponents(/*withBackground=*/true);
  const std::vector<double> strongest(used.begin(), used.end());
  const std::unique_ptr<GOColor> inks = GOWithoutInks(GOColor(shading.GetColorSpace(), strongest));
  if (!inks) return false;
  const bool isSpot = shading.GetColorSpace()->As<GOSpecialColorSpace>() != nullptr;
  return (isSpot && GOGoesToBlackPlate(*inks->GetColorSpace(), target)) || GOKeepsBlackInk(*inks, target, settings);
}

std::optional<GOConversionSettings> SettingsOfCurrentElement() {
  // The cast also gives null when what is being visited is no GOElement, and there are no settings
  // then either.
  const auto* element = dynamic_cast<const GOElement*>(GOContextStack::GetCurrentElement());
  if (!element) return std::nullopt;
  GOConversionSettings settings = GOConversionSettings::ForElement(*element, GOColorUse::kShading);
  settings.transfers.Clear();
  return settings;
}

}  // namespace

// The converter has to answer components of `target` itself, since its results are stored
// unchanged in functions, mesh data and background.
GOShadingRef GOConvertShading(const GOShadingResource& shading, const GOColorSpaceRef& target,
                              const GFunction& converter) {
  const GOShadingImp* imp = shading.GetImplementation();
  if (!imp) return {};
  const GAKeepModifiedScope keepModified(shading.GetObject().GetDoc());  // until somebody takes the copy
  const auto* mesh = dynamic_cast<const GOShadingImpMesh*>(imp);
  // Only a mesh without a function has colours in its data; one with a function goes the way of
  // the other shadings.
  const GAObject copy = mesh && !imp->GetDict().Contains("Function"_name)
                            ? GOWriteConvertedMesh(*mesh, *target, converter)
                            : GOWriteConvertedShadingDict(shading, converter);
  const GADict dict = GAGetDictOf(copy);
  const GADoc doc = copy.GetDoc();
  // The background is given in the old space too, and would have the wrong meaning, or count of
  // numbers, beside the new one.
  if (!shading.GetBackground().IsEmpty()) {
    GTable<double> background;
    converter.Evaluate(shading.GetBackground(), background);
    dict.Put("Background"_name, GONewNumbers(doc, background));
  }
  GAObject space = GOSpaceInDocument(target, doc)->GetObject();
  space.CopyIntoDoc(doc);
  dict.Put("ColorSpace"_name, space);
  // Comes last, so that the resource is made from the finished dictionary.
  return GOObjectFactory::GetInstance()->GetShadingResource(copy);
}

bool GOShadingNeedsConversion(const GOShadingResource& shading, const GOColorSpaceRef& target) {
  if (!shading.GetImplementation() || GOPaintsNothing(*shading.GetColorSpace())) return false;
  const GOColorSpaceRef base = shading.GetColorSpace()->GetUltimateBaseSpace();
  // For a single colorant the spaces alone decide, and profiles play no part.
  if (GOIsSingleColorant(*target)) return !base || !base->IsEqual(*target);
  const std::unique_ptr<GCColorSpace> to = GOCreateGCColorSpace(target.Get());
  if (!to) return false;
  const std::unique_ptr<GCColorSpace> from = GOCreateGCColorSpace(base.Get());
  // A source that is unknown here, of another kind or taken for a device space is converted
  // whatever its profiles are. What is left has the kind of the target, and only colour management
  // can change its colours.
  if (!from || from->GetKind() != to->GetKind() || GOIsTakenForDevice(*base)) return true;

  const GCColorManipulation& management = *GCColorManipulation::Instance();
  if (!management.GetEffectiveState(true)) return false;
  // Both calls below get this record, and the search for a device link reads it, so they have to
  // come first.
  GCObjectColorRecord record;
  const GCICCProfileRef a = GOResolveConversionProfile(*from, GOColorUse::kShading, true, &record);
  const GCICCProfileRef b = GOResolveConversionProfile(*to, GOColorUse::kShading, false, &record);
  // Two missing profiles count as equal, and one missing profile as a difference. A device link
  // calls for conversion even between equal profiles.
  return (a && b ? !a->IsEqual(*b) : a != b) ||
         management.FindDeviceLink(record, static_cast<std::int32_t>(GOColorUse::kShading));
}

GOShadingRef GOConvertShadingToSpace(const GOShadingResource& shading, const GOColorSpaceRef& target,
                                     const GOConversionSettings& settings, bool force) {
  // `force` skips the question of need, but a shading of unknown type still gives null.
  if (force ? !shading.GetImplementation() : !GOShadingNeedsConversion(shading, target)) return {};
  const bool toTints = GOIsSingleColorant(*target);
  // A single colorant is reached through gray, from which the tint is made.
  const GOColorSpaceRef way = toTints ? GOSharedDeviceGraySpace() : target;
  // A copy, since the engine may be given up for this shading alone, where black ink would
  // otherwise be lost.
  GOConversionSettings own = settings;
  if (settings.useEngine && KeepsBlackInk(shading, *way, settings)) own.useEngine = false;
  const GOColorConvertorFunction converter(shading.GetColorSpace(), way, own);
  if (!toTints) return GOConvertShading(shading, target, converter);
  const GOTintCreatorFunction tint;
  // The pair runs the converter first and the tint function on its result: a colour that becomes
  // gray 0.3 ends as tint 0.7.
  return GOConvertShading(shading, target, GFunctionPair(converter, tint));
}

GOShadingRef GOConvertShadingToSpot(const GOShadingResource& shading, const GOColorSpaceRef& spot,
                                    const GOColorSpaceRef& reference, const GOConversionSettings& settings,
                                    std::optional<double> fullTintLightness) {
  if (!GOShadingNeedsConversion(shading, spot)) return {};
  const GOColorConvertorFunction converter(shading.GetColorSpace(), reference, settings);
  // The lightness of the full tint is worked out only if the caller gives none. If that yields
  // nothing, 0 is taken, the lightness of black.
  if (!fullTintLightness) fullTintLightness = GOFullTintLightness(spot, reference, settings);
  const GOTintCreatorFunction tint(fullTintLightness.value_or(0));
  // The colour goes to `reference` first, and its lightness there is turned into the tint, so the
  // result has the one component of the spot space.
  return GOConvertShading(shading, spot, GFunctionPair(converter, tint));
}

// Reads the settings at each call, so it has to be called while the element is being visited.
GOShadingRef GOConvertShadingToSpace(const GOShadingResource& shading, const GOColorSpaceRef& target, bool force) {
  const std::optional<GOConversionSettings> settings = SettingsOfCurrentElement();
  return settings ? GOConvertShadingToSpace(shading, target, *settings, force) : nullptr;
}

GOShadingRef GOConvertShadingToSpot(const GOShadingResource& shading, const GOColorSpaceRef& spot,
                                    const GOColorSpaceRef& reference, std::optional<double> fullTintLightness) {
  const std::optional<GOConversionSettings> settings = SettingsOfCurrentElement();
  return settings ? GOConvertShadingToSpot(shading, spot, reference, *settings, fullTintLightness) : nullptr;
}
