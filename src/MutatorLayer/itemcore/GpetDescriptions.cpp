/*
 * Turns the codes that items store into words and builds description lines from them. The word
 * tables are indexed by code, PickWord does the lookup with a range check, and the exported
 * message functions are thin wrappers around it. The functions that describe a whole setting add
 * the heading first, then the words of the condition, and last the line of the fix if it is
 * switched on. Nothing is kept between calls; the results go into the list or description that the
 * caller passes in.
 */
#include "MutatorLayer/itemcore/GpetDescriptions.h"

#include <span>

namespace {

// The position in each of these tables is the stored code, so entries must not be sorted or
// removed: scope 1 is "Images" because it stands second.
const GText kScopeWords[] = {{201601, "Text and line art"}, {201602, "Images"}, {201603, "All objects"}};
const GText kIntentWords[] = {{201670, "Absolute colorimetric"},
                              {201671, "Relative colorimetric"},
                              {201672, "Perceptual"},
                              {201673, "Saturation"}};
const GText kComparisonWords[] = {{200501, "less than"}, {200502, "less than or equal to"},
                                  {200503, "equal to"},  {200504, "not equal to"},
                                  {200505, "more than"}, {200506, "more than or equal to"}};
// Follows the values of PageBoxType, not the message numbers: value 3 is the art box, 200517, and
// stands before the trim box, 200515.
const GText kBoxWords[] = {
    {}, {200513, "media box"}, {200514, "crop box"}, {200517, "art box"}, {200515, "trim box"}, {200516, "bleed box"}};
const GText kSuffixWords[] = {{201576, "CV"}, {201577, "CVC"}, {201578, "CVU"}, {201579, "CVS"},   {201580, "CVP"},
                              {201581, "C"},  {201582, "U"},   {201583, "M"},   {201584, "absent"}};
// Runs parallel to kPDFVersionWords: code 2 is "Acrobat 5.0" here and "PDF 1.4" there. Both tables
// need the same length, since GpetPDFVersionMessageText binds one reference to either of them.
const GText kViewerVersionWords[] = {{11020250, "Acrobat 3.0"}, {11020251, "Acrobat 4.0"}, {11020252, "Acrobat 5.0"},
                                     {11020253, "Acrobat 6.0"}, {11020254, "Acrobat 7.0"}, {11020255, "Acrobat 8.0"}};
const GText kPDFVersionWords[] = {{11020300, "PDF 1.2"}, {11020301, "PDF 1.3"}, {11020302, "PDF 1.4"},
                                  {11020303, "PDF 1.5"}, {11020304, "PDF 1.6"}, {11020305, "PDF 1.7"}};
const GText kFittingWords[] = {{200661, "in the lower left corner"},
                               {200662, "in the lower right corner"},
                               {200663, "in the upper left corner"},
                               {200664, "in the upper right corner"},
                               {200665, "in the center"}};
// Here and in the next table the negative form comes second, so that a flag of 0 or 1 can serve as
// the index.
const GText kIsOrIsNotWords[] = {{201619, "is"}, {201620, "is not"}};
const GText kPermissionWords[] = {{200426, "is allowed"}, {200427, "is not allowed"}};
const GText kTextRuleWords[] = {kGpetContainsLine, kGpetDoesNotContainLine};
const GText kSetIntentLine{201660, "Change the rendering intent to %1"};
const GText kIgnoreCompositeLine{200821, "Ignore composite fonts of this type"};
const GText kIgnoreOpenTypeLine{200822, "Ignore fonts that are embedded as OpenType"};

// Cyan is missing because the caller of GpetAppendInks supplies that line.
const GText kInkWords[] = {{201814, "magenta"}, {201816, "yellow"}, {201818, "black"}};

// Negative codes and those past the end give an empty message. The signed size keeps the
// comparison right for negative codes.
GLngMessage PickWord(std::span<const GText> words, std::int32_t code) {
  return code >= 0 && code < std::ssize(words) ? GLngMessage(words[code]) : GLngMessage();
}

// For an unknown code no line is added at all, so the description keeps its heading and simply
// lacks the word.
void CheckWordIfAny(std::span<const GText> words, std::int32_t code, GpetItemDescription& lines) {
  if (const GLngMessage word = PickWord(words, code); !word.IsEmpty()) lines.Check(word);
}

}  // namespace

GLngMessage GpetScopeMessageText(std::int32_t scope) { return PickWord(kScopeWords, scope); }
GLngMessage GpetIntentMessageText(std::int32_t intent) { return PickWord(kIntentWords, intent); }
GLngMessage GpetKindMessageText(GOPage::PageBoxType box) { return PickWord(kBoxWords, box); }
GLngMessage GpetSpotSuffixMessageText(std::int32_t suffix) { return PickWord(kSuffixWords, suffix); }
GLngMessage GpetBoxMessageText(std::int32_t method) { return PickWord(kFittingWords, method); }

GLngMessage GpetComparisonMessageText(GpetComparison comparison) {
  return PickWord(kComparisonWords, static_cast<std::int32_t>(comparison));
}

GLngMessage GpetPDFVersionMessageText(std::int32_t version, bool ofPDF) {
  // Code 9 is outside the table and becomes 0, hence "PDF 1.2" or "Acrobat 3.0", where PickWord
  // alone would give an empty message.
  const auto& words = ofPDF ? kPDFVersionWords : kViewerVersionWords;
  return PickWord(words, version >= 0 && version < std::ssize(words) ? version : 0);
}

// Names and values alternate, each name before its value: 0, 50, 100, 0 gives cyan, 0, magenta,
// 50, yellow, 100, black, 0.
void GpetAppendInks(GTable<GLngMessage>& lines, const GText& cyan, const std::array<double, 4>& inks) {
  lines.Append(GLngMessage(cyan));
  for (std::size_t i = 0; i < inks.size(); ++i) {
    lines.Append(GLngMessage(GString(GBuffer::FromDouble(inks[i]).CStr())));
    // The name added here belongs to the next value, so none follows the fourth.
    if (i < std::size(kInkWords)) lines.Append(GLngMessage(kInkWords[i]));
  }
}

void GpetDescribeIntentChoice(const GText& heading, std::int32_t isNot, std::int32_t intent, bool fix,
                              std::int32_t otherIntent, GpetItemDescription& lines) {
  lines.Check(heading);
  CheckWordIfAny(kIsOrIsNotWords, isNot, lines);
  lines.Check(GpetIntentMessageText(intent));
  // With `isNot` 0, intent 0 and other intent 2, the check says "is", "Absolute colorimetric" and
  // the fix names "Perceptual". With `isNot` 1 and intent 2 the fix names "Perceptual" too, and
  // `otherIntent` is not used.
  if (fix) lines.Fix(GLngMessage(kSetIntentLine).AddArgMessage(GpetIntentMessageText(isNot ? intent : otherIntent)));
}

void GpetDescribeScopeChoice(const GText& heading, std::int32_t scope, bool fix, const GText& fixLine,
                             GpetItemDescription& lines) {
  lines.Check(heading, GpetScopeMessageText(scope));
  // The same scope fills both lines, so the description cannot announce a fix for other objects
  // than those it reports.
  if (fix) lines.Fix(GLngMessage(fixLine).AddArgMessage(GpetScopeMessageText(scope)));
}

void GpetDescribeFlagPair(const GText& heading, bool ignoreComposite, bool ignoreOpenType, GpetItemDescription& lines) {
  lines.Check(heading);
  lines.CheckIf(ignoreComposite, kIgnoreCompositeLine);
  lines.CheckIf(ignoreOpenType, kIgnoreOpenTypeLine);
}

void GpetDescribeOnOff(const GText& heading, std::int32_t notAllowed, GpetItemDescription& lines) {
  lines.Check(heading);
  CheckWordIfAny(kPermissionWords, notAllowed, lines);
}

void GpetDescribeTextChoice(const GText& heading, GpetTextRule rule, const GString& text, bool fix,
                            const GText& fixLine, const GString& fixText, GpetItemDescription& lines) {
  lines.Check(heading);
  CheckWordIfAny(kTextRuleWords, static_cast<std::int32_t>(rule), lines);
  lines.Check(text);
  if (fix) lines.Fix(fixLine, fixText);
}
