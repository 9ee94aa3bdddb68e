/*
 * Builds the filter descriptors, carries their settings to and from parameter dictionaries, and
 * opens the streams that encode or decode with them. Reading lays the entries over the fields as
 * they stand, while writing empties the dictionary first and then leaves out whatever equals the
 * standard value, so both directions rely on the field defaults in the header. All streams come
 * from one shared factory, which gets the source by move, a flag that is true for encoding, and
 * the settings where the filter has some. DCT and JPX also write a second kind of dictionary, with
 * the settings for the encoder.
 */
#include "pdf-core/filters/GAFilterImps.h"

#include <algorithm>
#include <type_traits>

#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/objects/GAStream.h"

namespace {

GADocFactory& Codecs() { return *GADocFactory::GetInstance(); }

// What is missing or of another type leaves the field alone.
void Read(const GADict& params, const GInternedName& key, std::int32_t& field) {
  // The type is tested before the conversion, so a name or a string where a number belongs counts
  // as a missing entry.
  const GAObject value = params.Get(key);
  if (value.Is(kGANumber)) field = GANumber::FromObject(value).GetInteger();
}
void Read(const GADict& params, const GInternedName& key, bool& field) {
  const GAObject value = params.Get(key);
  if (value.Is(kGABool)) field = GABool::FromObject(value).GetValue();
}

// A new value follows the dictionary it goes into: inline within an inline one, otherwise direct.
std::int32_t MemberKind(const GADict& params) { return params.IsInline() ? kGAInline : kGADirect; }

// The C++ type picks the PDF type: exactly bool becomes a GABool, all else a GANumber. An int of 0
// or 1 is therefore written as a number, never as true or false.
template <class T>
void Write(const GADict& params, const GInternedName& key, T value) {
  using Handle = std::conditional_t<std::is_same_v<T, bool>, GABool, GANumber>;
  params.Put(key, Handle(params.GetDoc(), value, MemberKind(params)));
}
// Both values must deduce to the same T, so a bool field needs false or true as its standard, not
// 0 or 1. An entry left out comes back correctly only if the reading field starts at this same
// standard.
template <class T>
void WriteUnless(T standard, const GADict& params, const GInternedName& key, T value) {
  if (value != standard) Write(params, key, value);
}

// Needs public predictor, colors, bitsPerComponent and columns fields, which Flate and LZW share.
// A Predictor of 12 is kept and the layout entries are read; a 3 becomes 1 and they are skipped.
template <class Filter>
void ReadPredictor(const GADict& params, Filter& filter) {
  Read(params, "Predictor"_name, filter.predictor);
  if (filter.predictor < 10 && filter.predictor != 2) filter.predictor = 1;  // to every viewer the others mean none
  // Without a predictor the layout means nothing, so the other three fields keep what they held.
  if (filter.predictor == 1) return;
  Read(params, "Colors"_name, filter.colors);
  Read(params, "BitsPerComponent"_name, filter.bitsPerComponent);
  Read(params, "Columns"_name, filter.columns);
}
// With predictor 1 nothing is written, whatever the layout fields hold. Predictor 12 with 3
// colors, 8 bits and 640 columns gives Predictor, Colors and Columns, as 8 bits are standard.
template <class Filter>
void WritePredictor(const GADict& params, const Filter& filter) {
  if (filter.predictor == 1) return;
  Write(params, "Predictor"_name, filter.predictor);
  WriteUnless(1, params, "Colors"_name, filter.colors);
  WriteUnless(8, params, "BitsPerComponent"_name, filter.bitsPerComponent);
  WriteUnless(1, params, "Columns"_name, filter.columns);
}

// Starts from a descriptor with default settings and lays the dictionary over it, so missing
// entries end up at the defaults. Filter must have a Create that can be called without arguments.
// The const belongs to the handle; ReadParams still changes the descriptor behind it.
template <class Filter>
GAFilter CreateFrom(const GADict& params) {
  const GAFilter filter = Filter::Create();
  filter.ReadParams(params);
  return filter;
}

}  // namespace

GAFilter GAASCIIHexFilterImp::Create() { return GAFilter(new GAASCIIHexFilterImp); }
std::unique_ptr<GInStream> GAASCIIHexFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateASCIIHexStream(std::move(source), true);
}
std::unique_ptr<GInStream> GAASCIIHexFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateASCIIHexStream(std::move(source), false);
}

GAFilter GAASCII85FilterImp::Create() { return GAFilter(new GAASCII85FilterImp); }
std::unique_ptr<GInStream> GAASCII85FilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateASCII85Stream(std::move(source), true);
}
std::unique_ptr<GInStream> GAASCII85FilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateASCII85Stream(std::move(source), false);
}

GAFilter GARunLengthFilterImp::Create() { return GAFilter(new GARunLengthFilterImp); }
std::unique_ptr<GInStream> GARunLengthFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateRunLengthStream(std::move(source), true);
}
std::unique_ptr<GInStream> GARunLengthFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateRunLengthStream(std::move(source), false);
}

GAFilter GACCITTFilterImp::Create(std::int32_t k, bool endOfLine, bool encodedByteAlign, std::int32_t columns,
                                  std::int32_t rows, bool endOfBlock, bool blackIs1,
                                  std::int32_t damagedRowsBeforeError) {
  // The raw pointer is there to reach the CCITT fields, which the general handle does not offer.
  // The handle takes the object before any field is set.
  auto* const fax = new GACCITTFilterImp;
  const GAFilter filter(fax);
  fax->k = k;
  fax->endOfLine = endOfLine;
  fax->encodedByteAlign = encodedByteAlign;
  fax->columns = columns;
  fax->rows = rows;
  fax->endOfBlock = endOfBlock;
  fax->blackIs1 = blackIs1;
  fax->damagedRowsBeforeError = damagedRowsBeforeError;
  return filter;
}
GAFilter GACCITTFilterImp::CreateFromParams(const GADict& params) { return CreateFrom<GACCITTFilterImp>(params); }
std::unique_ptr<GInStream> GACCITTFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateCCITTStream(std::move(source), true, *this);
}
std::unique_ptr<GInStream> GACCITTFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateCCITTStream(std::move(source), false, *this);
}
// Only entries that are present and of the right type change a field, so reading a second
// dictionary into the same descriptor mixes the two.
void GACCITTFilterImp::ReadParams(const GADict& params) {
  Read(params, "K"_name, k);
  Read(params, "EndOfLine"_name, endOfLine);
  Read(params, "EncodedByteAlign"_name, encodedByteAlign);
  Read(params, "Columns"_name, columns);
  Read(params, "Rows"_name, rows);
  Read(params, "EndOfBlock"_name, endOfBlock);
  Read(params, "BlackIs1"_name, blackIs1);
  Read(params, "DamagedRowsBeforeError"_name, damagedRowsBeforeError);
}
void GACCITTFilterImp::WriteParams(const GADict& params) const {
  // Entries from earlier use must go first: a value that is now standard is not written, and its
  // old entry would otherwise stay in force.
  params.RemoveAll();
  WriteUnless(0, params, "K"_name, k);
  WriteUnless(false, params, "EndOfLine"_name, endOfLine);
  WriteUnless(false, params, "EncodedByteAlign"_name, encodedByteAlign);
  WriteUnless(1728, params, "Columns"_name, columns);
  WriteUnless(0, params, "Rows"_name, rows);
  // The one flag here whose standard is true, so it is false that gets written.
  WriteUnless(true, params, "EndOfBlock"_name, endOfBlock);
  WriteUnless(false, params, "BlackIs1"_name, blackIs1);
  WriteUnless(0, params, "DamagedRowsBeforeError"_name, damagedRowsBeforeError);
}

GAFilter GADCTFilterImp::Create(std::int32_t colorTransform, std::int32_t columns, std::int32_t rows,
                                std::int32_t colors, std::int32_t quality) {
  auto* const dct = new GADCTFilterImp;
  const GAFilter filter(dct);
  // One argument sets both directions, but they can part later: ReadParams and WriteParams touch
  // only the decoding value.
  dct->decodeColorTransform = dct->encodeColorTransform = colorTransform;
  dct->columns = columns;
  dct->rows = rows;
  dct->colors = colors;
  dct->quality = quality;
  return filter;
}
std::unique_ptr<GInStream> GADCTFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateDCTStream(std::move(source), true, *this);
}
std::unique_ptr<GInStream> GADCTFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateDCTStream(std::move(source), false, *this);
}
void GADCTFilterImp::ReadParams(const GADict& params) {
  // Read into a local first, so that a number other than 0 or 1 cannot reach the field. The -1
  // stands for a missing entry and fails the test below just as a 7 would.
  std::int32_t value = -1;
  Read(params, "ColorTransform"_name, value);
  if (value == 0 || value == 1) decodeColorTransform = value;
}
void GADCTFilterImp::WriteParams(const GADict& params) const {
  params.RemoveAll();
  // At -1 the entry is left out, so that a reader applies its own rule; 0 and 1 are both written.
  WriteUnless(-1, params, "ColorTransform"_name, decodeColorTransform);
}
// Unlike WriteParams this writes every entry, standard or not.
void GADCTFilterImp::WriteEncodeParams(const GADict& params) const {
  params.RemoveAll();
  Write(params, "Colors"_name, colors);
  Write(params, "Rows"_name, rows);
  Write(params, "Columns"_name, columns);
  // The lower bound also keeps a quality of 0 from dividing by zero below.
  const std::int32_t q = std::clamp(quality, 1, 95);
  // A higher quality gives a smaller factor: 1 gives 50, 25 gives 2, 75 gives 0.5 and 95 gives
  // 0.1. The two branches meet at 50, where both give 1. The result is a double in either case, so
  // the fraction survives.
  Write(params, "QFactor"_name, q < 50 ? 50.0 / q : 2 - 0.02 * q);
}

// The order is predictor, columns, colors, bits, which differs from the LZW one. All are integers,
// so the compiler does not notice a swap.
GAFilter GAFlateFilterImp::Create(std::int32_t predictor, std::int32_t columns, std::int32_t colors,
                                  std::int32_t bitsPerComponent) {
  auto* const flate = new GAFlateFilterImp;
  const GAFilter filter(flate);
  flate->predictor = predictor;
  flate->columns = columns;
  flate->colors = colors;
  flate->bitsPerComponent = bitsPerComponent;
  return filter;
}
GAFilter GAFlateFilterImp::CreateFromParams(const GADict& params) { return CreateFrom<GAFlateFilterImp>(params); }
std::unique_ptr<GInStream> GAFlateFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateFlateStream(std::move(source), true, *this);
}
std::unique_ptr<GInStream> GAFlateFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateFlateStream(std::move(source), false, *this);
}
void GAFlateFilterImp::ReadParams(const GADict& params) { ReadPredictor(params, *this); }
void GAFlateFilterImp::WriteParams(const GADict& params) const {
  params.RemoveAll();
  WritePredictor(params, *this);
}

GAFilter GALZWFilterImp::Create(std::int32_t predictor, std::int32_t colors, std::int32_t bitsPerComponent,
                                std::int32_t columns, std::int32_t earlyChange) {
  auto* const lzw = new GALZWFilterImp;
  const GAFilter filter(lzw);
  lzw->predictor = predictor;
  lzw->colors = colors;
  lzw->bitsPerComponent = bitsPerComponent;
  lzw->columns = columns;
  lzw->earlyChange = earlyChange;
  return filter;
}
GAFilter GALZWFilterImp::CreateFromParams(const GADict& params) { return CreateFrom<GALZWFilterImp>(params); }
std::unique_ptr<GInStream> GALZWFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateLZWStream(std::move(source), true, *this);
}
std::unique_ptr<GInStream> GALZWFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateLZWStream(std::move(source), false, *this);
}
void GALZWFilterImp::ReadParams(const GADict& params) {
  ReadPredictor(params, *this);
  // Independent of the predictor: the early return in ReadPredictor leaves only that helper, so
  // this entry is read in any case.
  Read(params, "EarlyChange"_name, earlyChange);
}
void GALZWFilterImp::WriteParams(const GADict& params) const {
  params.RemoveAll();
  WritePredictor(params, *this);
  // Written even without a predictor, so a dictionary may hold EarlyChange 0 and nothing else.
  WriteUnless(1, params, "EarlyChange"_name, earlyChange);
}

GAFilter GAJBIG2FilterImp::Create() { return GAFilter(new GAJBIG2FilterImp); }
std::unique_ptr<GInStream> GAJBIG2FilterImp::CreateEncodingStream(GInStreamRef source) {
  // Encoding gets no globals, even if the descriptor holds some.
  return Codecs().CreateJBIG2Stream(std::move(source), true, nullptr);
}
std::unique_ptr<GInStream> GAJBIG2FilterImp::CreateDecodingStream(GInStreamRef source) {
  // The decoder gets a clone, so the descriptor keeps its own stream for further decoders and for
  // WriteParams.
  return Codecs().CreateJBIG2Stream(std::move(source), false, globals ? globals->Clone() : nullptr);
}
void GAJBIG2FilterImp::ReadParams(const GADict& params) {
  // Globals of globals do not exist; a stream that names itself would never end.
  static thread_local bool readingGlobals = false;
  // Opening the globals below may lead back here on the same thread for that stream's own filters.
  // The inner call then returns at once and leaves its globals empty. As the flag is per thread,
  // other threads can read theirs meanwhile.
  const GAObject value = params.Get("JBIG2Globals"_name);
  if (value.IsNull() || readingGlobals) return;
  // The destructor clears the flag even when opening throws; left set, it would make later images
  // on this thread lose their globals.
  struct Scope {
    Scope() { readingGlobals = true; }
    ~Scope() { readingGlobals = false; }
  };
  const Scope scope;
  globals = GAStream::FromObject(value).GetInStream(true);
  // Set last, so if opening throws, neither member has changed.
  globalsStream = value;
}
void GAJBIG2FilterImp::WriteParams(const GADict& params) const {
  params.RemoveAll();
  if (!globals) return;
  const GADoc doc = params.GetDoc();
  // An object can be referred to only within its own document. There the original stream is put
  // back and stays shared; for another document the data is copied below.
  if (globalsStream.IsValid() && globalsStream.GetDoc() == doc) {
    params.Put("JBIG2Globals"_name, globalsStream);
    return;
  }
  // Writing reads a clone, so the position of the descriptor's own stream does not move.
  const std::unique_ptr<GInStream> data = globals->Clone();
  // globalsStream is left as it was, so each call for another document adds a new stream.
  params.Put("JBIG2Globals"_name, GAStream(doc, GADict(doc), *data, {}));
}

GAFilter GAJPXFilterImp::Create(std::int32_t width, std::int32_t height, std::int32_t colors,
                                std::int32_t bitsPerComponent, double quality, bool encodeLosslessly) {
  auto* const jpx = new GAJPXFilterImp;
  const GAFilter filter(jpx);
  jpx->width = width;
  jpx->height = height;
  jpx->colors = colors;
  jpx->bitsPerComponent = bitsPerComponent;
  jpx->quality = quality;
  jpx->encodeLosslessly = encodeLosslessly;
  return filter;
}
GAFilter GAJPXFilterImp::CreateDefault() { return GAFilter(new GAJPXFilterImp); }
std::unique_ptr<GInStream> GAJPXFilterImp::CreateEncodingStream(GInStreamRef source) {
  return Codecs().CreateJPXStream(std::move(source), true, *this);
}
std::unique_ptr<GInStream> GAJPXFilterImp::CreateDecodingStream(GInStreamRef source) {
  return Codecs().CreateJPXStream(std::move(source), false, *this);
}
// Every entry is written, as with DCT; the color space falls back on the number of colors when the
// code does not settle it.
void GAJPXFilterImp::WriteEncodeParams(const GADict& params) const {
  params.RemoveAll();
  const GADoc doc = params.GetDoc();
  const std::int32_t kind = MemberKind(params);
  Write(params, "ColorTransform"_name, false);
  Write(params, "EncodeLosslessly"_name, encodeLosslessly);
  // Maps 0 to 1 onto 0 to 30 and cuts off the fraction: 0.5 gives 15, while 0.02 gives 0, which
  // the next line raises to 1. Lossless encoding ignores it and writes 100.
  const std::int32_t lossyQuality = static_cast<std::int32_t>(std::clamp(quality, 0.0, 1.0) * 30);
  Write(params, "Quality"_name, encodeLosslessly ? 100 : std::max(lossyQuality, 1));
  Write(params, "ResProgressionSize"_name, 5);
  Write(params, "Width"_name, width);
  Write(params, "Height"_name, height);
  Write(params, "Colors"_name, colors);
  Write(params, "BitsPerComponent"_name, bitsPerComponent);
  Write(params, "TileHeight"_name, 256);
  Write(params, "TileWidth"_name, 256);
  // Code 0, by profile, and -1, none, are not among these, so they go by the number of colors.
  const bool isKnown = colorSpaceCode == 12 || colorSpaceCode == 14 || colorSpaceCode == 16 || colorSpaceCode == 17;
  // Three colors give 16, two or four give 12, and any other number, one included, gives 17.
  const std::int32_t byCount = colors == 3 ? 16 : colors == 2 || colors == 4 ? 12 : 17;
  const GADict space(doc, kind);
  Write(space, "Method"_name, isKnown ? colorSpaceCode : byCount);
  // ColorSpace holds an array, here with a single dictionary in it.
  const GAArray spaces(doc, kind);
  spaces.Append(space);
  params.Put("ColorSpace"_name, spaces);
}
