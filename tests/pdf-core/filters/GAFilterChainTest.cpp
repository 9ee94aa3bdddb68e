/*
 * Checks how filter chains are read from stream dictionaries, written back into them and turned
 * into decoding and encoding streams. Most tests are tables: a dictionary is built from text, the
 * factory works on it, and Describe or ToText renders the result for a string comparison.
 * GetFilterChain lists the filters in the order of the Filter entry, which is the order of
 * decoding. SetFilterChain takes them the other way round, the first one to encode first, so a
 * table for one can't be copied to the other.
 */
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GAObjectNativeImp.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

class GAFilterChainTest : public FilterTest {
 protected:
  // Names and parameters, or the code of the failure.
  std::string Describe(const GADict& dict) {
    GTable<GAFilter> filters;
    // Zero means that nothing was thrown; another code becomes the whole description, so a table
    // can expect a failure as plain text such as 1000119.
    const std::int32_t code = GetThrownCode([&] { Factory().GetFilterChain(dict, filters); });
    if (code != 0) return std::to_string(code);
    std::string text;
    for (const GAFilter& filter : filters) {
      // A new dictionary for each filter, so that the text shows only what this filter writes
      // itself. A filter that holds nothing but defaults leaves it empty and is described by its
      // name alone.
      const GADict params(doc_);
      filter.WriteParams(params);
      const bool isKnown = filter.GetFilterType() != kGANoFilter;
      text += (text.empty() ? "" : " ") + (isKnown ? GetFilterName(filter.GetFilterType()).ToUTF8() : "unknown");
      if (params.GetCount() > 0) text += ToText(params);
      // The size comes from the encoder's parameters, which replace what the dictionary held, so
      // the text of the decoding parameters has to be taken before this. A missing size reads as 0
      // and a missing color space as -1: /JPXDecode with /W 3 gives (3x0x-1).
      if (filter.GetFilterType() == kGADCTFilter || filter.GetFilterType() == kGAJPXFilter) {
        filter.GetImp()->WriteEncodeParams(params);
        text +=
            "(" +
            std::to_string(params.GetNumber(filter.GetImp()->AsDCT() ? "Columns"_name : "Width"_name).GetInteger()) +
            "x" +
            std::to_string(params.GetNumber(filter.GetImp()->AsDCT() ? "Rows"_name : "Height"_name).GetInteger()) +
            "x" + std::to_string(params.GetNumber("Colors"_name).GetInteger()) + ")";
      }
    }
    return text;
  }
};

// Parameters belong to filters by position: [ /AHx /Fl ] with [ null << /Predictor 2 >> ] gives
// the predictor to the second filter. Two dictionaries beside one filter are ignored, and so is a
// single dictionary beside two filters, though it does count beside an array of one. An element
// that is no name, like the 7 after /Standard, yields no filter but still uses up its position, so
// the third dictionary reaches /Fl.
TEST_F(GAFilterChainTest, ReadsFilterEntries) {
  // An unusable value costs only itself: /K true is dropped while the other fax parameters stay.
  // Crypt filters don't appear in the chain; without a name, or as Identity or StdCF, they vanish,
  // and another name fails. When /F is a string, the data lies elsewhere and /FFilter and
  // /FDecodeParms count instead of /Filter. When /F is a name, as in the last case, it means
  // nothing here because the dictionary is not inline.
  const struct {
    const char* dict;
    const char* filters;
  } cases[] = {
      {"<< >>", ""},
      {"<< /Filter null >>", ""},
      {"<< /Filter (FlateDecode) >>", ""},
      {"<< /Filter /FlateDecode >>", "FlateDecode"},
      {"<< /Filter [ /ASCII85Decode /FlateDecode ] >>", "ASCII85Decode FlateDecode"},
      {"<< /Filter /FlateDecode /DecodeParms << /Predictor 12 /Columns 4 >> >>",
       "FlateDecode<</Columns 4 /Predictor 12>>"},
      {"<< /Filter /FlateDecode /DecodeParms << /Columns 4 >> >>", "FlateDecode"},
      {"<< /Filter /FlateDecode /DecodeParms [ << /Predictor 2 >> ] >>", "FlateDecode<</Predictor 2>>"},
      {"<< /Filter /FlateDecode /DecodeParms [ null ] >>", "FlateDecode"},
      {"<< /Filter /FlateDecode /DecodeParms [ << /Predictor 2 >> << /Predictor 2 >> ] >>", "FlateDecode"},
      {"<< /Filter /FlateDecode /DecodeParms [ 7 ] >>", "FlateDecode"},
      {"<< /Filter [ /FlateDecode ] /DecodeParms << /Predictor 2 >> >>", "FlateDecode<</Predictor 2>>"},
      {"<< /Filter /FlateDecode /DecodeParms << /Predictor 0 /Columns 4 >> >>", "FlateDecode"},
      {"<< /Filter /LZW /DecodeParms << /Predictor 3 >> >>", "LZWDecode"},
      {"<< /Filter [ /FlateDecode ] /DecodeParms 8 0 R >>", "FlateDecode"},
      {"<< /Filter [ /AHx /Fl ] /DecodeParms [ null << /Predictor 2 >> ] >>",
       "ASCIIHexDecode FlateDecode<</Predictor 2>>"},
      {"<< /Filter [ /AHx /Fl ] /DecodeParms [ null ] >>", "ASCIIHexDecode FlateDecode"},
      {"<< /Filter [ /AHx /Fl ] /DecodeParms << /Predictor 2 >> >>", "ASCIIHexDecode FlateDecode"},
      {"<< /Filter [ /Standard 7 /Fl ] /DecodeParms [ null null << /Predictor 2 >> ] >>",
       "unknown FlateDecode<</Predictor 2>>"},
      {"<< /Filter /ASCIIHex >>", "ASCII85Decode"},
      {"<< /Filter /JX >>", "unknown"},
      {"<< /Filter /RL /DecodeParms << /K 1 >> >>", "RunLengthDecode"},
      {"<< /Filter /LZWDecode /DecodeParms << /EarlyChange 0 /Columns 9 >> >>", "LZWDecode<</EarlyChange 0>>"},
      {"<< /Filter /CCF /DecodeParms << /K true /Columns 2480 /EndOfBlock false /BlackIs1 true >> >>",
       "CCITTFaxDecode<</BlackIs1 true /Columns 2480 /EndOfBlock false>>"},
      // Crypt filters.
      {"<< /Filter /Crypt >>", ""},
      {"<< /Filter [ /Crypt /Fl ] /DecodeParms [ << /Name /Identity >> null ] >>", "FlateDecode"},
      {"<< /Filter /Crypt /DecodeParms << /Type /CryptFilterDecodeParms >> >>", ""},
      {"<< /Filter /Crypt /DecodeParms << /Name /Mine >> >>", "1000119"},
      {"<< /Filter [ /Crypt /Fl ] /DecodeParms [ << /Name /StdCF >> null ] >>", "FlateDecode"},
      // Images.
      {"<< /Filter /DCT /Width 3 /H 4 /ColorSpace /DeviceRGB /DecodeParms << /ColorTransform 1 >> >>",
       "DCTDecode<</ColorTransform 1>>(3x4x3)"},
      {"<< /Filter /DCTDecode /DecodeParms << /ColorTransform 2 >> >>", "DCTDecode(0x0x-1)"},
      {"<< /Filter /JPXDecode /W 3 >>", "JPXDecode(3x0x-1)"},
      {"<< /Filter /JBIG2Decode /DecodeParms << /JBIG2Globals null >> >>", "JBIG2Decode"},
      {"<< /Filter /JBIG2Decode /DecodeParms << /JBIG2Globals 7 >> >>", "1000000"},
      // Data in another file.
      {"<< /F (x) /FFilter /RL /Filter /Fl >>", "RunLengthDecode"},
      {"<< /F (x) /FFilter [ /Fl ] /FDecodeParms [ << /Predictor 2 >> ] >>", "FlateDecode<</Predictor 2>>"},
      {"<< /F /AHx /DP << >> >>", ""},
  };
  for (const auto& test : cases) EXPECT_EQ(Describe(Parse(test.dict)), test.filters) << test.dict;

  // In inline dictionaries the short keys /F and /DP stand for /Filter and /DecodeParms. Where
  // both forms are present the long one wins: /DecodeParms with /K -1 beats /DP with /K 4.
  const struct {
    const char* dict;
    const char* filters;
  } inlineCases[] = {
      {"<< /F /AHx /DP << >> >>", "ASCIIHexDecode"},
      {"<< /F [ /A85 /Fl ] /DP [ null << /Predictor 2 >> ] >>", "ASCII85Decode FlateDecode<</Predictor 2>>"},
      {"<< /Filter /Fl /F /AHx >>", "FlateDecode"},
      {"<< /F /CCF /DecodeParms << /K -1 >> /DP << /K 4 >> >>", "CCITTFaxDecode<</K -1>>"},
  };
  for (const auto& test : inlineCases) EXPECT_EQ(Describe(Parse(test.dict, true)), test.filters) << test.dict;
}

// Objects parsed straight from memory belong to no document. A chain whose entries are all direct
// can still be read, but a reference such as 5 0 R has nothing to be looked up in and must fail
// with its own code.
TEST_F(GAFilterChainTest, ReadsDictionariesWithoutDocument) {
  const auto parse = [](const std::string& text) {
    GMemoryInStream in(text.data(), static_cast<std::int32_t>(text.size()));
    GAParsedObject parsed;
    GANativeObjectParser::Parse(in, parsed);
    return GADict::FromObject(GAObject(GANativeObjectParser::MakeObject(parsed.value).Get()));
  };
  GTable<GAFilter> filters;
  Factory().GetFilterChain(parse("<< /Filter [ /FlateDecode ] /DecodeParms << /Predictor 12 /Columns 4 >> >>"),
                           filters);
  ASSERT_EQ(filters.GetCount(), 1);
  EXPECT_EQ(filters[0].GetImp()->AsFlate()->columns, 4);
  EXPECT_EQ(GetThrownCode([&] { Factory().GetFilterChain(parse("<< /Filter 5 0 R >>"), filters); }),
            GACode::kNoDocument);
}

TEST_F(GAFilterChainTest, WritesFilterEntries) {
  // The arguments 12 and 5 come back in the expected texts as /Predictor 12 and /Columns 5, while
  // a filter made without arguments writes no parameters.
  const GAFilter flate = GAFlateFilterImp::Create(), up = GAFlateFilterImp::Create(12, 5);
  const GAFilter a85 = GAASCII85FilterImp::Create(), hex = GAASCIIHexFilterImp::Create();
  const GAFilter lzw = GALZWFilterImp::Create(12, 1, 8, 5), fax = GACCITTFilterImp::Create(-1);
  // The filters stand in encoding order: {flate, a85} is written as [/ASCII85Decode /FlateDecode].
  // With parameters on only some filters, nulls fill the other positions. Old parameters go away
  // with the old chain, and a short name like /Fl can survive when its filter stays. A Crypt entry
  // that names /StdCF is kept in front, even when the new chain is empty, whereas one without
  // parameters is replaced. In the last case /F is still the string (x); it shows as null only
  // because ToText has no branch for strings.
  const struct {
    const char* before;
    GTable<GAFilter> filters;
    const char* after;
  } cases[] = {
      {"<< /Filter /Fl /DecodeParms << /K 1 >> /DP 3 /F null /X 1 >>", {}, "<</X 1>>"},
      {"<< /DecodeParms << /K 1 >> >>", {lzw}, "<</DecodeParms <</Columns 5 /Predictor 12>> /Filter /LZWDecode>>"},
      {"<< /Filter /A85 >>", {GAJBIG2FilterImp::Create(), hex}, "<</Filter [/ASCIIHexDecode /JBIG2Decode]>>"},
      {"<< /Filter /Fl >>", {up}, "<</DecodeParms <</Columns 5 /Predictor 12>> /Filter /Fl>>"},
      {"<< /Filter /Crypt >>", {fax}, "<</DecodeParms <</K -1>> /Filter /CCITTFaxDecode>>"},
      {"<< /Filter [ /Crypt /Fl ] /DecodeParms [ << /Name /StdCF >> null ] >>",
       {up, a85},
       "<</DecodeParms [<</Name /StdCF>> null <</Columns 5 /Predictor 12>>] /Filter [/Crypt /ASCII85Decode /Fl]>>"},
      {"<< /Filter /Crypt /DecodeParms << /Name /StdCF >> >>",
       {},
       "<</DecodeParms [<</Name /StdCF>>] /Filter [/Crypt]>>"},
      {"<< /Filter 11 0 R /DecodeParms 12 0 R >>",
       {up},
       "<</DecodeParms {<</Columns 5 /Predictor 12>>} /Filter {/FlateDecode}>>"},
      {"<< >>", {flate, a85}, "<</Filter [/ASCII85Decode /FlateDecode]>>"},
      {"<< /Filter /Fl >>",
       {up, a85},
       "<</DecodeParms [null <</Columns 5 /Predictor 12>>] /Filter [/ASCII85Decode /FlateDecode]>>"},
      {"<< /Filter [ /A85 /Fl /RL ] >>", {flate, a85}, "<</Filter [/A85 /Fl]>>"},
      {"<< /Filter [ /A85 ] >>", {flate, hex, a85}, "<</Filter [/A85 /ASCIIHexDecode /FlateDecode]>>"},
      {"<< /Filter 10 0 R >>", {flate, a85}, "<</Filter {[/A85 /Fl]}>>"},
      {"<< /Filter 10 0 R >>", {flate, hex}, "<</Filter {[/ASCIIHexDecode /FlateDecode]}>>"},
      {"<< /F (x) /Filter /Fl /FFilter /RL >>",
       {up},
       "<</F null /FDecodeParms <</Columns 5 /Predictor 12>> /FFilter /FlateDecode /Filter /Fl>>"},
  };
  // Targets for the references in the table: an array of names, a single name and an empty
  // dictionary. An entry that was a reference must still be one afterwards, which the braces in
  // the expected text show.
  const std::string shared = "10 0 obj [ /A85 /Fl ] endobj 11 0 obj /RL endobj 12 0 obj << >> endobj ";
  for (const auto& test : cases) {
    OpenWith(shared + "9 0 obj " + test.before + " endobj");
    const GADict dict = GADict::FromObject(doc_.GetObject(9));
    Factory().SetFilterChain(dict, test.filters);
    EXPECT_EQ(ToText(dict), std::string("{") + test.after + "}") << test.before;
    // Other streams may use the same array.
    EXPECT_EQ(ToText(doc_.GetObject(10)), "{[/A85 /Fl]}") << test.before;
  }

  // An empty chain removes the short keys as well. /F /AHx is left alone when the filter stays the
  // same, but its unused /DP goes. Once the filter changes, the long keys are written and the
  // short ones removed, so that the two forms never contradict each other.
  const struct {
    const char* before;
    GTable<GAFilter> filters;
    const char* after;
  } inlineCases[] = {
      {"<< /F /AHx /DP << /K 1 >> >>", {}, "<<>>"},
      {"<< /F /AHx /DP << /K 1 >> >>", {hex}, "<</F /AHx>>"},
      {"<< /F /AHx /DP << /K 1 >> >>", {up}, "<</DecodeParms <</Columns 5 /Predictor 12>> /Filter /FlateDecode>>"},
      {"<< /F /AHx /Filter /Fl >>", {flate}, "<</Filter /Fl>>"},
      {"<< /F /AHx >>", {flate, a85}, "<</Filter [/ASCII85Decode /FlateDecode]>>"},
  };
  for (const auto& test : inlineCases) {
    const GADict dict = Parse(test.before, true);
    Factory().SetFilterChain(dict, test.filters);
    EXPECT_EQ(ToText(dict), test.after) << test.before;
    // A value stored in an inline dictionary has to be inline itself. Null covers the cases where
    // the chain is empty or still stands under /F.
    EXPECT_TRUE(dict.Get("Filter"_name).IsNull() || dict.Get("Filter"_name).IsInline()) << test.before;
  }
}

// A filter of unknown type has to carry its original name and parameters with it, since its type
// can't give them back. Taking out the first filter leaves one, so both entries shrink from arrays
// to single values: /BrotliDecode with << /D 1 >>.
TEST_F(GAFilterChainTest, UnknownFiltersKeepTheirNames) {
  OpenWith("9 0 obj << /Filter [ /A85 /BrotliDecode ] /DecodeParms [ null << /D 1 >> ] >> endobj");
  const GADict dict = GADict::FromObject(doc_.GetObject(9));
  GTable<GAFilter> filters;
  Factory().GetFilterChain(dict, filters);
  filters.RemoveAt(0);
  Factory().SetFilterChain(dict, filters);
  EXPECT_EQ(ToText(dict), "{<</DecodeParms <</D 1>> /Filter /BrotliDecode>>}");
}

TEST_F(GAFilterChainTest, UsesTheCompressionSettings) {
  // Makes a new filter on each call, because the settings count at the moment of creation. It also
  // replaces the test's document through Parse.
  const auto get = [this](const char* name) {
    GTable<GAFilter> filters;
    Factory().GAFilterByName(filters, GString(name), GADict(), Parse("<< >>"));
    return filters[0];
  };
  EXPECT_EQ(get("DCTDecode").GetQuality(), 95);
  EXPECT_EQ(get("DCTDecode").GetColorTransform(true), -1);
  EXPECT_TRUE(get("JPXDecode").GetEncodeLosslessly());
  // The checks above see the defaults, quality 95 and lossless JPX. These settings must reach only
  // filters that are created after they are handed to the factory.
  GAImageCompressionSettings settings;
  settings.DCTQuality = 50;
  settings.JPXEncodeLosslessly = false;
  settings.JPXQuality = 0.25;
  Factory().SetImageCompressionSettings(settings);
  EXPECT_EQ(get("DCTDecode").GetQuality(), 50);
  EXPECT_EQ(get("JPXDecode").GetQuality(), 0.25);
  EXPECT_FALSE(get("JPXDecode").GetEncodeLosslessly());
}

TEST_F(GAFilterChainTest, DescribesEncoders) {
  // One dictionary serves each case in turn and starts with a foreign key. WriteEncodeParams
  // therefore has to empty it first, or /Old or the keys of the case before would show up in the
  // text.
  const GADict params = Parse("<< /Old 1 >>");
  // QFactor falls as the quality rises: 25 gives 2, 50 gives 1 and 100 gives 0.1. The lower values
  // fit 50 divided by the quality, with quality 0 counted as 1, which gives 50.
  const struct {
    GAFilter filter;
    const char* params;
  } cases[] = {
      {GADCTFilterImp::Create(-1, 3, 4, 1, 0), "<</Colors 1 /Columns 3 /QFactor 50 /Rows 4>>"},
      {GADCTFilterImp::Create(-1, 3, 4, 1, 25), "<</Colors 1 /Columns 3 /QFactor 2 /Rows 4>>"},
      {GADCTFilterImp::Create(-1, 3, 4, 1, 50), "<</Colors 1 /Columns 3 /QFactor 1 /Rows 4>>"},
      {GADCTFilterImp::Create(-1, 3, 4, 1, 100), "<</Colors 1 /Columns 3 /QFactor 0.1 /Rows 4>>"},
      {GAJPXFilterImp::CreateDefault(),
       "<</BitsPerComponent 8 /ColorSpace [<</Method 17>>] /ColorTransform false /Colors 1 /EncodeLosslessly false "
       "/Height 0 /Quality 15 /ResProgressionSize 5 /TileHeight 256 /TileWidth 256 /Width 0>>"},
      {GAJPXFilterImp::Create(3, 4, 3, 16, 0, true),
       "<</BitsPerComponent 16 /ColorSpace [<</Method 16>>] /ColorTransform false /Colors 3 /EncodeLosslessly true "
       "/Height 4 /Quality 100 /ResProgressionSize 5 /TileHeight 256 /TileWidth 256 /Width 3>>"},
      {GAFlateFilterImp::Create(), "<<>>"},
      {GAASCIIHexFilterImp::Create(), "<<>>"},
  };
  for (const auto& test : cases) {
    test.filter.GetImp()->WriteEncodeParams(params);
    EXPECT_EQ(ToText(params), test.params);
  }
}

TEST_F(GAFilterChainTest, NamesFilters) {
  // 255 is the answer for a name that isn't known, including the empty one and a lone J. Crypt
  // shares type 2 with CCF, so code that meets a Crypt entry has to tell it by its name and not by
  // its type.
  const struct {
    const char* name;
    std::int32_t type;
  } cases[] = {
      {"AHx", 0},         {"ASCIIHexDecode", 0},
      {"A85", 1},         {"ASCII85Decode", 1},
      {"CCF", 2},         {"Crypt", 2},
      {"DCT", 3},         {"Fl", 4},
      {"LZW", 5},         {"RL", 6},
      {"JBIG2Decode", 7}, {"", 255},
      {"J", 255},         {"JX", 255},
      {"JPXDecode", 8},   {"Standard", 255},
  };
  for (const auto& test : cases) EXPECT_EQ(GAFilterTypeFromName(GString(test.name)), test.type) << test.name;
  std::string modern;
  // One digit for each type in the list. The zeros fall on the ASCIIHex, LZW and RunLength types
  // 0, 5 and 6 and on the numbers -1 and 9, which lie outside the range; the unknown type 255
  // counts as modern.
  for (std::int32_t type : {-1, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 255}) modern += IsModernFilterType(type) ? '1' : '0';
  EXPECT_EQ(modern, "001111001101");
}

// Whatever a file says, there is a stream, and reading it tells what is wrong.
TEST_F(GAFilterChainTest, StreamsThatNobodyCanReadFailWhenRead) {
  // Neither GetFilterChain nor CreateDecodingChain may throw for these; the error has to wait for
  // the first read. In the second case the bad filter is followed by a good one, so the failure
  // must also come through the stream laid on top of it.
  const struct {
    const char* dict;
    std::int32_t code;
  } cases[] = {
      {"<< /Filter /LZW /DecodeParms << /Predictor 16 >> >>", GErrorCode::kInvalidData},
      {"<< /Filter [ /Fl /AHx ] /DecodeParms [ << /Predictor 16 >> null ] >>", GErrorCode::kInvalidData},
      {"<< /Filter /Fl /DecodeParms << /Predictor 12 /Columns -5 >> >>", GErrorCode::kInvalidData},
      {"<< /Filter /JPXDecode >>", GErrorCode::kInvalidData},
  };
  GTable<GAFilter> filters;
  for (const auto& test : cases) {
    Factory().GetFilterChain(Parse(test.dict), filters);
    const auto stream = Factory().CreateDecodingChain(std::make_unique<GMemoryInStream>(GBuffer("data")), filters);
    ASSERT_TRUE(stream) << test.dict;
    EXPECT_EQ(GetThrownCode([&] { ReadAll(*stream); }), test.code) << test.dict;
    // The clone is taken after the original has failed and must report the same code, not an empty
    // or half-read stream.
    EXPECT_EQ(GetThrownCode([&] { ReadAll(*stream->Clone()); }), test.code) << test.dict;
  }
  std::string many;
  // A file can list as many filters as it likes. Streams nested this deep would exhaust the call
  // stack if each one read from the next, so the chain is read in full but refused as soon as data
  // is asked for.
  for (int i = 0; i < 100000; ++i) many += "/AHx ";
  Factory().GetFilterChain(Parse("<< /Filter [ " + many + "] >>"), filters);
  EXPECT_EQ(filters.GetCount(), 100000);
  // The source is empty, so the failures below come from the length of the chain and not from its
  // data.
  GMemoryInStream data("", 0);
  const auto decoder = Factory().CreateDecodingChain(data.Clone(), filters);
  EXPECT_EQ(GetThrownCode([&] { ReadAll(*decoder); }), GErrorCode::kInvalidData);
  const auto encoder = Factory().CreateEncodingChain(data, filters);
  EXPECT_EQ(GetThrownCode([&] { ReadAll(*encoder); }), GErrorCode::kInvalidDataToEncode);
  // Encoders follow the same rule as decoders: a predictor that can't be used is reported when
  // reading, here as a failure to encode.
  const auto unknown = Factory().CreateEncodingChain(data, {GAFlateFilterImp::Create(7)});
  EXPECT_EQ(GetThrownCode([&] { ReadAll(*unknown); }), GErrorCode::kInvalidDataToEncode);
}

// The stream names itself as its globals, so decoding it would first need its own decoded data.
// The read has to notice this and end with no data, not recurse or throw.
TEST_F(GAFilterChainTest, GlobalsThatNeedThemselvesEnd) {
  OpenWith(
      "20 0 obj << /Filter /JBIG2Decode /DecodeParms << /JBIG2Globals 20 0 R >> /Length 1 >> stream\nx\nendstream "
      "endobj");
  EXPECT_EQ(ReadAll(*GAStream::FromObject(doc_.GetObject(20)).GetInStream(true)), "");
}

}  // namespace
