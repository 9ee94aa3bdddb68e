/*
 * Registers the message texts of the font engine and sets up its shared base encodings, as a list
 * of start and stop steps that one module object runs. Initialize starts that module and Terminate
 * stops it, so each start needs a stop of its own.
 */
#include "FontLayer/GFFontEngine.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "FontLayer/GFException.h"
#include "FontLayer/encodings/GFBaseEncodings.h"

namespace {

// A code added to GFErrorCode needs a row here too, since GFException(code) takes the code as the
// number of its message. The %1 stands for the integer that GFFreeTypeException adds.
const GMessageRecord kTexts[] = {
    {700000, "unknown font error"},
    {700001, "the font library reports error %1"},
    {GFErrorCode::kNoData, "internal font or cmap parsing error, no data to process"},
    {GFErrorCode::kGlyphAccess, "glyphs access is not allowed for this font"},
    {GFErrorCode::kFontNotFound, "font not found"},
    {GFErrorCode::kFontFormat, "font format not supported"},
    {GFErrorCode::kNotCFF, "font format is not CFF"},
    {GFErrorCode::kNotTrueType, "font format is not TrueType"},
    {GFErrorCode::kNotType1, "font format is not Type 1"},
    {GFErrorCode::kNotMultipleMaster, "font format is not multiple master Type 1"},
    {GFErrorCode::kNotOpenTypeCFF, "font format is not OpenType with CFF outlines"},
    {GFErrorCode::kNotOpenType, "font format is not OpenType"},
    {GFErrorCode::kCMapNotFound, "CMap not found"},
    {GFErrorCode::kCMapFormat, "CMap format not supported"},
    {GFErrorCode::kNotUnicodeCMap, "CMap does not map to Unicode"},
    {GFErrorCode::kNotCIDCMap, "CMap does not map to CID"},
    {GFErrorCode::kCMapMapType, "CMap's base map type does not match"},
    {GFErrorCode::kGlyphNotFound, "glyph not found"},
    {GFErrorCode::kGlyphTime, "the glyphs of this font take too long to draw"},
    {GFErrorCode::kSubsetLicense, "license does not allow subsetting"},
    {GFErrorCode::kSubsetFontType, "unsupported font type"},
    {GFErrorCode::kSubsetNoFont, "font not found"},
    {GFErrorCode::kSubsetOtherFont, "textrun font does not match original font"},
    {GFErrorCode::kSubsetFinished, "subset data added after subsetting was completed"},
    {GFErrorCode::kNoCFFConversion, "could not convert font to CFF"},
};

// Each step pairs a start with what undoes it; nullptr marks the texts, which have no stop action.
// The setters get a new object at the start and null at the end.
constexpr GModuleStart::Step kSteps[] = {
    {[] { RegisterMessageTable("enUS", "UTF8Encoding", kTexts, std::size(kTexts)); }, nullptr},
    {[] { GFEncodingBaseSymbol::SetInstance(new GFEncodingBaseSymbol); },
     [] { GFEncodingBaseSymbol::SetInstance(nullptr); }},
    {[] { GFEncodingBaseZapfDingbats::SetInstance(new GFEncodingBaseZapfDingbats); },
     [] { GFEncodingBaseZapfDingbats::SetInstance(nullptr); }},
    {GFCreateMacRomanEncodingTT, GFReleaseMacRomanEncodingTT},
};

GModuleStart module(kSteps);

}  // namespace

// The result is true on each normal return, so a failed start can only show itself as an
// exception.
bool GFFontEngine::Initialize() {
  module.Start();
  return true;
}

void GFFontEngine::Terminate() { module.Stop(); }
