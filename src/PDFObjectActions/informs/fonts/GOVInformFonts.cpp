/*
 * Reports each distinct font of the texts with its kind, encoding and embedding, and turns stored
 * entries of the older form into rows. In a run, InformTextBase passes a font on when it is new,
 * GatherFontInfo makes a comparable description of it, and Report writes the finding if no equal
 * description is listed yet. InterpretRecord instead sends each old entry through InterpretEntry
 * to the current interpreter. Both paths name encodings by position in a table, so the codes and
 * the two tables of words must keep the same order.
 */
#include "PDFObjectActions/informs/fonts/GOVInformFonts.h"

#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/fonts/GOVFontFacts.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"

namespace {

// Indexes into the two tables of encoding words below. From kFirstCMapCode on, the tables hold
// names of CMaps, which need no constants of their own.
enum FontEncodingCode : std::int32_t {
  kBuiltInCode,
  kMacRomanCode,
  kMacExpertCode,
  kWinAnsiCode,
  kStandardCode,
  kCustomCode,
  kSymbolCode,
  kUnknownCode,
  kFirstCMapCode
};

// In the order of the codes. The CMaps are known by these words.
const GText kFontEncodingWords[] = {{4303013, "Built in"},     {4303014, "MacRoman"},    {4303015, "MacExpert"},
                                    {4303016, "WinAnsi"},      {4303017, "Standard"},    {4303018, "Custom"},
                                    {4303019, "Symbol"},       {4303020, "Unknown"},     {4303021, "90ms-RKSJ-H"},
                                    {4303022, "90msp-RKSJ-H"}, {4303023, "83pv-RKSJ-H"}, {4303024, "90pv-RKSJ-H"},
                                    {4303025, "Identity-H"},   {4303026, "90ms-RKSJ-V"}, {4303027, "90msp-RKSJ-V"},
                                    {4303028, "83pv-RKSJ-V"},  {4303029, "90pv-RKSJ-V"}, {4303030, "Identity-V"}};
// Same order as the table above, with the numbers of the older texts. Stored entries count from 1
// here, so a stored 13 is index 12, Identity-H.
const GText kOldFontEncodingWords[] = {{303013, "Built in"},     {303014, "MacRoman"},    {303015, "MacExpert"},
                                       {303016, "WinAnsi"},      {303017, "Standard"},    {303018, "Custom"},
                                       {303019, "Symbol"},       {303020, "Unknown"},     {303021, "90ms-RKSJ-H"},
                                       {303022, "90msp-RKSJ-H"}, {303023, "83pv-RKSJ-H"}, {303024, "90pv-RKSJ-H"},
                                       {303025, "Identity-H"},   {303026, "90ms-RKSJ-V"}, {303027, "90msp-RKSJ-V"},
                                       {303028, "83pv-RKSJ-V"},  {303029, "90pv-RKSJ-V"}, {303030, "Identity-V"}};
const GText kCompositeType1Word{4309205, "Composite T1"}, kCompositeTrueTypeWord{4309204, "Composite TT"};
const GText kOldFontKindWords[] = {
    {303008, "Type 1"}, {303009, "Type 3"}, {303010, "Composite"}, {303011, "MM"}, {303012, "TrueType"}};
const GText kOldCompositeType1Word{309205, "Composite T1"}, kOldCompositeTrueTypeWord{309204, "Composite TT"};
const GText kOldOpenTypeWord{309203, "OpenType"}, kOldInRIPWord{4522, "RIP"}, kOldNoFontFactWord{302032, "-"};
const GText kOldFontYes{4502, "yes"}, kOldFontNo{4503, "no"};

// Gives an index of kFontEncodingWords. The name of the CMap is filled in for composite encodings
// alone and otherwise stays as the caller passed it.
std::int32_t ClassifyEncoding(const GOFontResource& font, std::string& cmapName) {
  const GSharedObject<GFEncoding> encoding = font.GetEncoding();
  if (const auto* composite = dynamic_cast<const GFEncodingComposite*>(encoding.Get())) {
    composite->GetCMap().GetCMapName(cmapName);
    // Compares with the English words of the table, so changing one of them changes which CMaps
    // are recognised. A CMap that is not in the table counts as custom.
    for (std::int32_t code = kFirstCMapCode; code < std::ssize(kFontEncodingWords); ++code) {
      if (cmapName == kFontEncodingWords[code].GetEnglish()) return code;
    }
    return kCustomCode;
  }
  const auto* simple = dynamic_cast<const GFEncodingSimple*>(encoding.Get());
  if (!simple) return kUnknownCode;
  // Differences come before the base name: WinAnsiEncoding with a single changed glyph is custom,
  // not WinAnsi.
  if (simple->HasDifferences()) return kCustomCode;
  const GBuffer& base = simple->GetBaseEncodingName();
  // Without a named base, a TrueType font is reported as symbolic and other kinds as built in.
  if (base == kBuiltInEncodingName) return font.GetFontKind() == GOFontResource::kTrueType ? kSymbolCode : kBuiltInCode;
  if (base == "MacRomanEncoding") return kMacRomanCode;
  if (base == "MacExpertEncoding") return kMacExpertCode;
  if (base == "WinAnsiEncoding") return kWinAnsiCode;
  return base == "StandardEncoding" ? kStandardCode : kUnknownCode;
}

// The words start at kType1, hence the subtraction. A number outside the range, as a stored entry
// may hold, gives the old word for unknown.
GText GetOldFontKindWord(std::int32_t kind) {
  const bool isKnown = kind >= GOFontResource::kType1 && kind <= GOFontResource::kTrueType;
  return isKnown ? kOldFontKindWords[kind - GOFontResource::kType1] : kOldFontEncodingWords[kUnknownCode];
}

}  // namespace

GOVInformFonts::GOVInformFonts()
    : GOVClass(
          {.id = 1209, .name = kName, .finding = kFinding, .kinds = kGOVAllTexts, .category = GrCategory::kFontInfo}) {}

GOVInformFonts::GOFontInfo GOVInformFonts::GatherFontInfo(const GOFontResource& font) {
  std::string cmapName;
  const std::int32_t encoding = ClassifyEncoding(font, cmapName);
  // A marked font counts as both subset and embedded, whatever the font itself says. HasFont is
  // asked first because GetFontRef needs a font to refer to.
  return {.name = GOVGetFontName(font).ToUTF8(),
          .isSubset = font.IsMarked() || font.IsSubset(),
          .isEmbedded = font.IsMarked() || font.IsEmbedded(),
          .isOpenType = font.IsEmbeddedOpenType(),
          .isPurchased = font.HasFont() && font.GetFontRef().IsPurchased(),
          .kind = font.GetFontKind(),
          .baseKind = GOVGetBaseFontKind(font),
          .encoding = encoding,
          .cmapName = cmapName};
}

void GOVInformFonts::InformTextBase(GOTextBase& text) {
  const GOFontResource* font = text.GetFont().Get();
  // The exchange marks the font as met and tells whether it was met before, so that each font is
  // examined once.
  if (!font || std::exchange(state_->met.Get(*font, [] { return false; }), true)) return;
  const GOFontInfo info = GatherFontInfo(*font);
  // Two font resources can have equal descriptions. The second one passes the test above, but the
  // insertion fails and it is not reported again.
  if (state_->listed.insert(info).second) Report(info);
}

void GOVInformFonts::Report(const GOFontInfo& info) {
  const GString name = GString::FromUTF8(info.name);
  GOCallbackCheckFonts* host = GOCallbackCheckFonts::Current();
  // A true answer from the host means that the font is not available. The host counts kinds from 0
  // for kType1, and without a host or a kind the value is false.
  const bool isAvailable =
      host && info.kind != GOFontResource::kNoKind &&
      !host->CheckFont(GBuffer(info.name),
                       static_cast<GOCallbackCheckFonts::FontKind>(info.kind - GOFontResource::kType1));
  GText type = GOVGetFontKindName(info.kind);
  // The base font refines a composite kind: kType1 gives Composite T1, and any other known base
  // gives Composite TT. With no known base the plain name of the kind stays.
  if (info.kind == GOFontResource::kType0 && info.baseKind != GOFontResource::kNoKind)
    type = info.baseKind == GOFontResource::kType1 ? kCompositeType1Word : kCompositeTrueTypeWord;
  Finding()
      .Value("FontType", type)
      .Value("FontName", name)
      .Value("IsEmbedded", info.isEmbedded)
      .Value("IsSubset", info.isSubset)
      .Value("EncodingType", kFontEncodingWords[info.encoding])
      .Value("EncodingName", GString::FromUTF8(info.cmapName))
      .Value("CallbackIsAvailable", isAvailable)
      .Value("IsOpenTypeEmbedded", info.isOpenType)
      .Value("BaseFontType", GOVGetFontKindName(info.baseKind))
      .Value("Purchased", GString(info.isPurchased ? "Monotype" : ""))
      .ObjectInfo();
  MarkFound();
}

void GOVInformFonts::InterpretEntry(const GOVOldEntry& entry) {
  enum Tag {
    kNameTag = 15,
    kKindTag = 17,
    kEmbeddedTag = 20,
    kSubsetTag = 23,
    kEncodingTag = 24,
    kInRIPTag = 26,
    kEncodingNameTag = 27,
    kOpenTypeTag = 31,
    kBaseKindTag = 32
  };
  // The first words chosen here suit the older form of entry, which has no tags for OpenType and
  // base kind. The newer form overrides them below.
  const std::int32_t kind = entry.GetInteger(kKindTag), baseKind = entry.GetInteger(kBaseKindTag);
  const bool isEmbedded = entry.GetBool(kEmbeddedTag), isInRIP = entry.GetBool(kInRIPTag);
  GText type = GetOldFontKindWord(kind);
  GText embedded = isEmbedded ? kOldFontYes : isInRIP ? kOldInRIPWord : kOldFontNo;
  GText subset = entry.GetBool(kSubsetTag) ? kOldFontYes : kOldFontNo;
  // In this form the embedding column names the kind of font program. An embedded Type0 font with
  // a TrueType base and no OpenType shows Composite TT and then TrueType; one that is neither
  // embedded nor in the RIP shows a dash for embedding and for subset.
  if (entry.Has(kOpenTypeTag) && entry.Has(kBaseKindTag)) {  // the newer form
    if (kind == GOFontResource::kType0 && baseKind == GOFontResource::kType1) type = kOldCompositeType1Word;
    if (kind == GOFontResource::kType0 && baseKind == GOFontResource::kTrueType) type = kOldCompositeTrueTypeWord;
    if (isEmbedded) embedded = entry.GetBool(kOpenTypeTag) ? kOldOpenTypeWord : GetOldFontKindWord(baseKind);
    if (!isEmbedded && !isInRIP) embedded = kOldNoFontFactWord;
    if (!isEmbedded || baseKind == GOFontResource::kType3) subset = kOldNoFontFactWord;
  }
  const GString name = GODecodeFontName(entry.GetBytes(kNameTag));
  GODBInterpreter& interpreter = *GODBInterpreter::Current();
  // A stored name of the encoding takes precedence over the number, which is then not read.
  if (entry.Has(kEncodingNameTag))
    return interpreter.AddFontRowText(name, type, entry.GetSystemText(kEncodingNameTag), embedded, subset,
                                      entry.GetPlace());
  const std::int32_t stored = entry.GetInteger(kEncodingTag);  // from 1
  const bool isKnown = stored >= 1 && stored <= std::ssize(kOldFontEncodingWords);
  interpreter.AddFontRow(name, type, kOldFontEncodingWords[isKnown ? stored - 1 : kUnknownCode], embedded, subset,
                         entry.GetPlace());
}

bool GOVInformFonts::InterpretRecord(GrReportDataV1& data) {
  return GOVForEachOldEntry(data, GetVisitorID(), InterpretEntry);
}

const GOVRegistration<GOVInformFonts> kRegisterInformFonts;
