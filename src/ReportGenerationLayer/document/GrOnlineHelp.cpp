/*
 * Finds the page of the online help for a check and builds the link to it. A link template is
 * chosen first: the configured one, else that of the layout, else one made from a preference and
 * the product's name and version. GrGetHelpLink then looks up the check's topic by its ID and puts
 * topic and language in place of %1 and %2. The configured template is the only state kept between
 * calls.
 */
#include "ReportGenerationLayer/document/GrOnlineHelp.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

using HelpTopic = std::pair<std::int32_t, const char*>;
// By the IDs of the checks. They name pages of the help, not classes.
constexpr HelpTopic kHelpTopics[] = {
    {1120, "CheckPDFVersion"},
    {1121, "CheckMinTextPointSize"},
    {1122, "CheckMaximumTextPointSize"},
    {1123, "CheckPathLength"},
    {1124, "CheckRotated"},
    {1125, "CheckSkewed"},
    {1126, "CheckXYScalingDifference"},
    {1127, "CheckFlipped"},
    {1128, "CheckFontTypeType0"},
    {1129, "CheckFontTypeType1"},
    {1130, "CheckFontTypeMMType1"},
    {1131, "CheckFontTypeTrueType"},
    {1132, "CheckFontTypeType3"},
    {1133, "CheckMinEffectiveRes"},
    {1134, "CheckMaxEffectiveRes"},
    {1135, "CheckColorTypeRGBTextAndLineArt"},
    {1136, "CheckColorTypeCMYKTextAndLineArt"},
    {1137, "CheckColorTypeIndexedTextAndLineArt"},
    {1138, "CheckColorTypeDeviceSpecificTextAndLineArt"},
    {1139, "CheckColorTypeCalibratedTextAndLineArt"},
    {1140, "CheckColorTypeRGBImages"},
    {1141, "CheckColorTypeCMYKImages"},
    {1142, "CheckColorTypeIndexedImages"},
    {1143, "CheckColorTypeDeviceSpecificImages"},
    {1144, "CheckColorTypeCalibratedImages"},
    {1145, "CheckNumOfSpotColors"},
    {1146, "CheckSpotColorAmbiguity"},
    {1147, "CheckMinTextPointSizeNColorPlates"},
    {1148, "CheckMinEffectiveRes1BitImages"},
    {1149, "CheckMaxEffectiveRes1BitImages"},
    {1150, "CheckMinEffectiveResColorOrGrayImages"},
    {1151, "CheckMaxEffectiveResColorOrGrayImages"},
    {1152, "CheckMinimumCMYKInkCoverage"},
    {1153, "CheckMaximumCMYKInkCoverage"},
    {1154, "CheckRenderingIntent"},
    {1155, "CheckPrintPermission"},
    {1156, "CheckEditPermission"},
    {1157, "CheckCopyPermission"},
    {1158, "CheckAnnotatePermission"},
    {1159, "CheckInfoString"},
    {1160, "CheckDocProducedPDFWriter"},
    {1161, "CheckDocNeedsRepair"},
    {1162, "CheckDocIsLinearized"},
    {1163, "CheckNumOfPages"},
    {1164, "CheckAllPagesSameSize"},
    {1165, "CheckPageSize"},
    {1166, "CheckModernCompression"},
    {1167, "CheckDocDataFormat"},
    {1168, "CheckTransfer"},
    {1169, "CheckTransferTextAndLineArt"},
    {1170, "CheckTransferImage"},
    {1171, "CheckHalftone"},
    {1172, "CheckHalftoneTextAndLineArt"},
    {1173, "CheckHalftoneImage"},
    {1174, "CheckBlackGeneration"},
    {1175, "CheckBlackGenerationTextAndLineArt"},
    {1176, "CheckBlackGenerationImage"},
    {1177, "CheckUndercolorRemoval"},
    {1179, "CheckUndercolorRemovalImage"},
    {1180, "CheckFontEmbedded"},
    {1181, "CheckFontNotEmbedded"},
    {1182, "CheckFontEmbedIfNotEmulated"},
    {1183, "CheckFontNotEmbeddedIfEmulated"},
    {1184, "CheckFontSubsetted"},
    {1185, "CheckFontComplete"},
    {1186, "CheckFontArtificialBold"},
    {1187, "CheckFontArtificialItalic"},
    {1188, "CheckFontArtificialOutline"},
    {1189, "CheckPS"},
    {1190, "CheckOPI"},
    {1191, "CheckEmptyPages"},
    {1192, "CheckMediaBoxSize"},
    {1193, "CheckMediaBoxRect"},
    {1194, "CheckCropBoxSize"},
    {1195, "CheckCropBoxRect"},
    {1196, "CheckArtBoxSize"},
    {1197, "CheckArtBoxRect"},
    {1198, "CheckTrimBoxSize"},
    {1199, "CheckTrimBoxRect"},
    {1200, "CheckBleedBoxSize"},
    {1201, "CheckBleedBoxRect"},
    {1202, "CheckTrimmedPageSize"},
    {1203, "CheckDifferencesPageBoxes"},
    {1204, "CheckDifferencesBleedTrimBox"},
    {1205, "CheckExtarnelOPIPath"},
    {2022, "CheckAnnotationType"},
    {2078, "CheckColorType"},
    {2079, "VCheckLogSelection"},
    {2080, "VCheckPDFXColorSpaces"},
    {2088, "CheckFilters"},
    {2089, "VCheckDocEncryption"},
    {2090, "VCheckPDFXPageBoxes"},
    {2093, "VCheckPDFXInfoDict"},
    {2094, "VCheckPDFXDocCompression"},
    {2098, "VCheckContentCompression"},
    {2105, "VCheckDocVeltrace"},
    {3004, "VCheckTransparency"},
    {3101, "CheckPermFillandSign"},
    {3102, "CheckPermAccessible"},
    {3103, "CheckPermDocAssembly"},
    {3104, "CheckPermHighPrint"},
    {3105, "CheckPermLowPrint"},
    {3108, "CheckObjectOutsideBox"},
    {3110, "VCheckDocDates"},
    {3113, "VCheckDocBinding"},
    {3117, "VCheckSafeTypeZone"},
    {3119, "VCheckPageBoxDefined"},
    {3120, "VCheckPageBoxesDifferent"},
    {3121, "VCheckPageBoxTooLarge"},
    {3122, "VCheckBleedBoxWithBox"},
    {3123, "VCheckPageFormat"},
    {3125, "CheckTrapFlag"},
    {3126, "CheckFontByName"},
    {3127, "CheckImageAlternates"},
    {3128, "CheckCityFonts"},
    {3135, "VCheckOverprint"},
    {3136, "VCheckKnockOut"},
    {3138, "VCheckInvisible"},
    {3140, "VCheckLineWeight"},
    {3141, "VCheckFlatness"},
    {3144, "VCheckPageHasBlendCS"},
    {3147, "VCheckImageCompression"},
    {3150, "CheckFormFields"},
    {3151, "CheckThumbNails"},
    {3152, "CheckBookMarks"},
    {3153, "CheckArticleThreads"},
    {3154, "CheckUnusedDests"},
    {3155, "CheckMarkedContent"},
    {3156, "VCheckSpotByName"},
    {3157, "VCheckSpotAltSpace"},
    {3158, "VCheckSpotSuffix"},
    {3159, "VCheckNumSeparations"},
    {3162, "VCheckHalftonePhase"},
    {3164, "VCheckPageOrientation"},
    {3166, "VCheckICMPresent"},
    {3167, "VCheckPDFXVersionKey"},
    {3170, "VCheckPDFXTrapnet"},
    {3171, "VCheckICCTag"},
    {3172, "VCheckPageBoxLayout"},
    {3174, "VCheckPDFXOutputIntent"},
    {3180, "VCheckAnnotPrintSetting"},
    {3182, "VCheckExternalLink"},
    {3183, "VCheckDocNeedsPostScript3"},
    {3188, "VCheckFontVendor"},
    {3193, "VCheckColorSet"},
    {3202, "VCheckDefaultColors"},
    {3203, "VCheckJavascript"},
    {3205, "VCheckSeparatedPage"},
    {3208, "VCheckUnknown"},
    {3210, "VCheckAnnotsInPrintingArea"},
    {3211, "VCheckActions"},
    {3240, "VCheckBitsPerChannel"},
    {3242, "VCheckComprObjStreams"},
    {3244, "VCheckOptionalContent"},
    {3301, "VCheckMustBeOpenTypeEmbedded"},
    {3304, "VCheckFontTypeType0T1"},
    {3305, "VCheckFontTypeType0TT"},
    {3306, "VCheckScalingFactor"},
};

// Holds nothing until a template is set. Its initial state is fixed at compile time, so it can be
// used by the start-up code of other files.
constinit std::optional<GString> configuredHelpLink;

// Works on the bytes of the UTF-8 form, so one character may become several escapes: a blank gives
// %20, and an a with umlaut gives %C3%A4.
std::string PercentEncode(const GString& text) {
  constexpr std::string_view kUnreserved = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~";
  constexpr const char* kDigits = "0123456789ABCDEF";
  std::string encoded;
  for (const char c : text.ToUTF8()) {
    if (kUnreserved.find(c) != std::string_view::npos) {
      encoded += c;
    } else {
      // The masks also remove the sign bits that the shift brings in where char is signed. The
      // byte C3 is then -61; shifted by four it is -4, and masked it is 12, the digit C.
      encoded += {'%', kDigits[c >> 4 & 15], kDigits[c & 15]};
    }
  }
  return encoded;
}

// The view leaves out the literal's terminating zero, so a zero character is no hex digit.
// GrGetHelpLink relies on this at the end of a template.
bool IsHexDigit(char c) { return std::string_view("0123456789ABCDEFabcdef").find(c) != std::string_view::npos; }

}  // namespace

void GrSetHelpLinkTemplate(const GString& linkTemplate) {
  // An empty template is stored as none at all, which takes back an earlier one and lets the
  // layout's count again.
  configuredHelpLink = linkTemplate.IsEmpty() ? std::nullopt : std::optional(linkTemplate);
}

GString GrChooseHelpLinkTemplate(const GString& ofLayout, const GString& productName) {
  if (configuredHelpLink) return *configuredHelpLink;
  // The result can still be empty, if the preference is. GrGetHelpLink then refuses to make a
  // link.
  return ofLayout.IsEmpty() ? GrMakeOnlineHelpURL(productName) : ofLayout;
}

// The result is still a template: placeholders from the preference stay in it until GrGetHelpLink
// fills them. Escapes in the encoded product name survive that step, because the character after
// %1 or %2 is a hex digit in each of them.
GString GrMakeOnlineHelpURL(const GString& productName) {
  std::string link = GPrefRegistry::GetValue("LumarinReport", "OnlineHelpURLTemplate").ToUTF8();
  if (link.empty()) return GString();
  // A template that already has a query, such as help?x=1, is continued with an ampersand; one
  // without gets its question mark here. Neither sign is a hex digit, so a placeholder at the very
  // end of the preference is still recognised.
  link += (link.find('?') == std::string::npos ? "?product=" : "&product=") + PercentEncode(productName);
  // Without product data the link does without version numbers and carries the product's name
  // alone.
  if (const GflFlavorData* product = GflFlavorData::Get()) {
    link += "&majornr=" + std::to_string(product->GetMajorVersion());
    link += "&minornr=" + std::to_string(product->GetMinorVersion());
    link += "&buildnr=" + std::to_string(product->GetBuildNumber());
  }
  return GString::FromUTF8(link);
}

// Answers false, with topic and link left as they were, if the template is empty or the check has
// no page in the help. Callers should read both only after true.
bool GrGetHelpLink(const GString& linkTemplate, std::int32_t visitorID, GString& topic, GString& link) {
  const auto isBefore = [](const HelpTopic& entry, std::int32_t id) { return entry.first < id; };
  // The binary search needs the table sorted by ID, so a new entry must go to its place in the
  // order. It finds the first ID that is not smaller: 1178 is not listed and lands on 1179, which
  // the comparison below then turns down. The test for the end has to come before that comparison,
  // as a larger ID than the last has no entry to look at.
  const HelpTopic* found = std::lower_bound(std::begin(kHelpTopics), std::end(kHelpTopics), visitorID, isBefore);
  if (linkTemplate.IsEmpty() || found == std::end(kHelpTopics) || found->first != visitorID) return false;
  GString language;
  GetCurrentLanguage(language);
  const std::string pattern = linkTemplate.ToUTF8();
  std::string filled;
  // With the language text en, the template help/%2/%1.html and the ID 1124 give
  // help/en/CheckRotated.html. Looking ahead stays within the string: its terminating zero may be
  // read, and the character after the next is looked at only if the next is a 1 or 2. A
  // placeholder followed by a hex digit, as in %1a, counts as an escape and is copied, so
  // templates need another character there.
  for (std::size_t i = 0; i < pattern.size(); ++i) {
    // "%20" is a blank, not the language.
    const bool isPlaceholder =
        pattern[i] == '%' && (pattern[i + 1] == '1' || pattern[i + 1] == '2') && !IsHexDigit(pattern[i + 2]);
    if (!isPlaceholder) {
      filled += pattern[i];
    } else {
      // Advancing the index here skips the digit, which would otherwise be copied after the
      // inserted text. Topics consist of letters and digits and need no encoding, unlike the
      // language.
      filled += pattern[++i] == '1' ? std::string(found->second) : PercentEncode(language);
    }
  }
  topic = GString(found->second);
  link = GString::FromUTF8(filled);
  return true;
}
