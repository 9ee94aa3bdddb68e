/*
 * Finds variables between percent signs in a text, replaces them by values, and converts texts
 * between the form with options and the older stored one. Nearly all of it runs through
 * ReplaceVariables, which cuts out each candidate, has ParsedVariable recognize it and lets a
 * callback choose the replacement. ValueOfVariable supplies the values for translation, while
 * UpgradeVariables and CollapseVariables write other variables instead. The table of names and
 * short codes is shared by parsing, expanding and collapsing, and has to match the enumeration row
 * by row.
 */
#include "PDFObjectActions/support/text/GOVTextVariables.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

namespace {

// The values index kTextVariables, so both change together. Order matters beyond that: comparisons
// with kPaddedNumberVariable part the names for stored settings, and kNoVariable, from those that
// get a value.
enum TextVariable {
  kDocumentNameVariable,
  kDocumentPathVariable,
  kTimeVariable,
  kUTCTimeVariable,
  kDateVariable,
  kUTCDateVariable,
  kCompanyVariable,
  kUserVariable,
  kPageNumberVariable,
  kPageCountVariable,
  kTitleVariable,
  kBoxVariable,
  kPaddedNumberVariable,  // these two only in stored settings
  kPaddedCountVariable,
  kNoVariable,
};

constexpr struct {
  const char *name, *shortCode;
} kTextVariables[] = {
    {"%Current Document Name%", "%#f"},
    {"%Full Document Path%", "%#F"},
    {"%Time%", "%#h"},
    {"%UTC Time%", "%#H"},
    {"%Date%", "%#t"},
    {"%UTC Date%", "%#T"},
    {"%User Company%", "%#c"},
    {"%User Name%", "%#u"},
    {"%Page Number%", "%#p"},
    {"%Page Count%", "%#P"},
    {"%Document Title%", "%#i"},
    {"%Page Box Dimensions%", nullptr},
    {"%Padded Page Number%", "%#l"},
    {"%Padded Page Count%", "%#L"},
};
// The padding that the two padded names stand for. Other paddings can't be stored.
constexpr std::int32_t kStoredPadding = 6;

GString NameOfVariable(TextVariable variable) { return GString(kTextVariables[variable].name); }

struct ParsedVariable {
  TextVariable which = kNoVariable;
  GOVTextVariables::Options options;

  explicit ParsedVariable(const GString& occurrence) {
    GBuffer name;
    if (!GOVTextVariables::ParseVariable(occurrence, name, options)) return;
    // An exact comparison is enough, since ParseVariable has already put a known name into its
    // proper case.
    for (int i = 0; i < kNoVariable; ++i) {
      if (name == kTextVariables[i].name) which = static_cast<TextVariable>(i);
    }
  }
  std::int32_t GetNumber(const char* key) const {
    const GString* value = options.Find(GBuffer(key));
    return value ? value->ToLong() : 0;
  }
  // True also when some of the keys are missing; only a key outside the list makes the counts
  // differ. A malformed option has an empty key and so fails here.
  bool HasOnly(std::initializer_list<const char*> keys) const {
    return options.GetCount() ==
           std::count_if(keys.begin(), keys.end(), [&](const char* key) { return options.Contains(GBuffer(key)); });
  }
};

// One pass over the text. `replace(variable, occurrence)` answers what stands in the place of each, or nothing for one
// that it takes for plain text.
template <class Replace>
GString ReplaceVariables(const GString& text, Replace replace) {
  GString result;
  std::int32_t done = 0;
  for (std::int32_t open = text.IsEmpty() ? -1 : text.FindChar('%'), close; open >= 0; open = close) {
    close = text.FindChar('%', open + 1);
    if (close < 0) break;
    const GString occurrence = text.Mid(open, close - open + 1);
    const ParsedVariable variable(occurrence);
    const std::optional<GString> replacement =
        variable.which == kNoVariable ? std::nullopt : replace(variable, occurrence);
    // The closing sign may open the next variable: in "50% off %Date%" the stretch "% off %" is
    // refused, and its second sign then begins "%Date%".
    if (!replacement) continue;
    result += text.Mid(done, open - done) + *replacement;
    done = close + 1;
    // The closing sign is used up here, so "%Date%Time%" gives the date followed by "Time%".
    close = text.FindChar('%', done);
  }
  return done == 0 ? text : result + text.Mid(done);
}

// The sign doesn't count as a digit: 7 with 4 digits gives "0007", and -7 gives "-0007". The width
// comes from an option in the text, so it is held between 0 and 100; a longer number isn't cut.
GString PaddedNumber(std::int64_t number, std::int32_t digits) {
  constexpr std::int32_t kMostDigits = 100;
  std::string text = std::to_string(number < 0 ? -number : number);
  text.insert(0, std::max(std::clamp(digits, 0, kMostDigits) - static_cast<std::int32_t>(text.size()), 0), '0');
  return GString::FromUTF8(number < 0 ? '-' + text : text);
}

GString DescribeBoxDimensions(const GOPage& page, const GString* boxName) {
  constexpr std::pair<const char*, GOPage::PageBoxType> kBoxes[] = {
      {"Bleed", GOPage::kBleedBox}, {"Trim", GOPage::kTrimBox}, {"Crop", GOPage::kCropBox}, {"Art", GOPage::kArtBox}};
  // Stands when no box is named or the name isn't in the list.
  GOPage::PageBoxType type = GOPage::kMediaBox;
  for (const auto& box : kBoxes) {
    if (boxName && *boxName == GString(box.first)) type = box.second;
  }
  const GSize size = GOVBoxTests::GetSize(GOVGetShownBox(page, type, true, GOPage::kDisplaySpace));
  return GUnits::FormatNumber(size.width, 2) + GString(" x ") + GString::FromLength(size.height, 2);
}

GString ValueOfVariable(GODocument* document, const GOPage* page, const ParsedVariable& variable) {
  constexpr std::uint32_t kUserMessage = 2000007, kCompanyMessage = 2000008;
  GString value;
  switch (variable.which) {
    case kDocumentNameVariable:
      return document ? document->GetPathName().GetLeafName() : value;
    case kDocumentPathVariable:
      return document ? document->GetPathName().GetNativeText() : value;
    case kTimeVariable:
    case kUTCTimeVariable:
      GDateTime::Now().FormatTime(value, variable.which == kUTCTimeVariable, {});
      return value;
    case kDateVariable:
    case kUTCDateVariable:
      GDateTime::Now().FormatDate(value, variable.which == kUTCDateVariable, {});
      return value;
    case kCompanyVariable:
    case kUserVariable:
      // A failed lookup gives a fresh empty string, whatever it may have left in value.
      return LookupMessageInto(variable.which == kUserVariable ? kUserMessage : kCompanyMessage, value) ? value
                                                                                                        : GString();
    case kPageNumberVariable:
      // Added in 64 bits, so that a large offset can't overflow.
      return PaddedNumber(std::int64_t{page ? GOVSelectPages::GetPageNumber(*page) : 1} + variable.GetNumber("offset"),
                          variable.GetNumber("padding"));
    case kPageCountVariable:
      return PaddedNumber(document ? document->GetPageCount() : 1, variable.GetNumber("padding"));
    case kTitleVariable:
      return document ? document->GetMergedInfoEntry("Title"_name) : value;
    case kBoxVariable:
      return page ? DescribeBoxDimensions(*page, variable.options.Find(GBuffer("box"))) : value;
    default:
      return value;
  }
}

void TranslateVariables(GODocument* document, const GOPage* page, GString& text, const GString* title = nullptr) {
  text = ReplaceVariables(text, [&](const ParsedVariable& variable, const GString&) -> std::optional<GString> {
    // Names that only stored settings use stay in the text as they are. They get values after
    // UpgradeVariables has rewritten them.
    if (variable.which >= kPaddedNumberVariable) return std::nullopt;
    if (variable.which != kTitleVariable) return ValueOfVariable(document, page, variable);
    return GOVTextVariables::OnOneLine(title ? *title : ValueOfVariable(document, page, variable));
  });
}

// kNoVariable when there is no stored form. `offset` is that of the page numbers before.
TextVariable SimplifyPageVariable(const ParsedVariable& variable, std::optional<std::int32_t>& offset) {
  const std::int32_t padding = variable.GetNumber("padding");
  if (variable.which == kPageNumberVariable) {
    if (!offset) offset = variable.GetNumber("offset");
    if (*offset != variable.GetNumber("offset") || !variable.HasOnly({"offset", "padding"})) return kNoVariable;
    // Padding 0 keeps the plain name and padding 6 takes the padded one; 4, for example, has no
    // stored form.
    return padding == 0 ? kPageNumberVariable : padding == kStoredPadding ? kPaddedNumberVariable : kNoVariable;
  }
  if (variable.options.IsEmpty()) return variable.which;
  const bool isPaddedCount =
      variable.which == kPageCountVariable && variable.HasOnly({"padding"}) && padding == kStoredPadding;
  return isPaddedCount ? kPaddedCountVariable : kNoVariable;
}

}  // namespace

namespace GOVTextVariables {

std::int32_t FindVariable(const GString& text, const GString& name, std::int32_t start, GString& occurrence) {
  occurrence.Clear();
  if (text.IsEmpty() || name.GetCharCount() < 3) return -1;
  // The stem lacks the closing sign, so that one search finds "%Date%" as well as a form with
  // options.
  GString lower = text, stem = name.Mid(0, name.GetCharCount() - 1);
  lower.ToLower();
  stem.ToLower();
  for (std::int32_t at = lower.Find(stem, start); at >= 0; at = lower.Find(stem, at + 1)) {
    const std::int32_t behind = at + stem.GetCharCount(), close = lower.FindChar('%', behind);
    // Without a closing sign from here on, no later match can have one either.
    if (close < 0) break;
    // Passes over longer names that merely begin alike: behind the stem only the closing sign or
    // the start of the options may follow.
    if (close != behind && lower.GetChar(behind) != ';') continue;
    occurrence = close == behind ? name : text.Mid(at, close - at + 1);
    return at;
  }
  return -1;
}

// True tells only that the form is right: an unknown name is handed back as written, and
// ParsedVariable sorts it out. "%page number;padding=4%" gives the name "%Page Number%" and the
// option padding with the value 4.
bool ParseVariable(const GString& occurrence, GBuffer& name, Options& options) {
  name.Clear();
  options.RemoveAll();
  const std::string text = occurrence.ToUTF8();
  // The second percent sign has to be the last character. The searches for an end below rely on
  // it, as they always meet that sign at the latest.
  if (!text.starts_with('%') || text.size() < 2 || text.find('%', 1) != text.size() - 1) return false;
  std::size_t end = text.find_first_of(";%", 1);
  name = GBuffer(text.substr(0, end) + '%');
  for (const auto& known : kTextVariables) {
    if (GString::EqualsIgnoreCase(GString::FromUTF8(name.View()), GString(known.name))) name = GBuffer(known.name);
  }
  while (text[end] == ';') {
    const std::size_t start = end + 1;
    end = text.find_first_of(";%", start);
    const std::string option = text.substr(start, end - start);
    const std::size_t equals = option.find('=');
    if (equals == option.npos || equals == 0) {
      // An option without a key or an equals sign is kept under an empty key rather than dropped.
      // The variable thus still counts as having options and isn't collapsed to a plain name.
      options.Put({}, {});
    } else {
      options.Put(GBuffer(option.substr(0, equals)), GString::FromUTF8(option.substr(equals + 1)));
    }
  }
  return true;
}

GString OnOneLine(GString text) {
  for (std::uint16_t sign = 1; sign < ' '; ++sign) text.ReplaceChar(0, sign, ' ');
  return text;
}

GString RemoveVariables(const GString& text) {
  return ReplaceVariables(text, [](const ParsedVariable& variable, const GString&) {
    return variable.which < kPaddedNumberVariable ? std::optional(GString()) : std::nullopt;
  });
}

// Uses the walk only to look: each answer is empty and the resulting text is thrown away.
std::uint32_t GetNeededFacts(const GString& text) {
  bool hasCount = false;
  ReplaceVariables(text, [&](const ParsedVariable& variable, const GString&) -> std::optional<GString> {
    hasCount = hasCount || variable.which == kPageCountVariable;
    return std::nullopt;
  });
  return hasCount ? GOVFacts::kPageCount : 0;
}

void ExpandShortCodes(GString& text) {
  const std::string source = text.ToUTF8();
  std::string result;
  for (std::string_view rest = source; !rest.empty();) {
    // Case matters, as "%#p" is the page number and "%#P" the page count. Rows without a code are
    // passed over before the null pointer could be compared.
    const auto* known = std::find_if(std::begin(kTextVariables), std::end(kTextVariables),
                                     [&](const auto& row) { return row.shortCode && rest.starts_with(row.shortCode); });
    const bool isCode = known != std::end(kTextVariables);
    // An expanded name goes straight to the result and isn't searched for codes again. Anything
    // else is copied byte by byte, which keeps UTF-8 characters whole.
    result += isCode ? std::string_view(known->name) : rest.substr(0, 1);
    rest.remove_prefix(isCode ? std::string_view(known->shortCode).size() : 1);
  }
  if (result != source) text = GString::FromUTF8(result);
}

void UpgradeVariables(GString& text, std::int32_t offset) {
  // Has to come first, so that codes such as "%#l" are names by the time the variables are
  // replaced.
  ExpandShortCodes(text);
  const std::string shift = offset != 0 ? ";offset=" + std::to_string(offset) : "";
  const std::string padding = ";padding=" + std::to_string(kStoredPadding);
  text =
      ReplaceVariables(text, [&](const ParsedVariable& variable, const GString& occurrence) -> std::optional<GString> {
        // A variable with options is in the newer form already. Returning it, rather than nothing,
        // keeps its closing sign from opening another variable.
        if (!variable.options.IsEmpty()) return occurrence;
        if (variable.which == kPageNumberVariable && offset != 0)
          return GString::FromUTF8("%Page Number" + shift + '%');
        // With an offset of 2 this gives "%Page Number;padding=6;offset=2%", which
        // CollapseVariables turns back into the padded name and the offset.
        if (variable.which == kPaddedNumberVariable) return GString::FromUTF8("%Page Number" + padding + shift + '%');
        if (variable.which == kPaddedCountVariable) return GString::FromUTF8("%Page Count" + padding + '%');
        return occurrence;
      });
}

bool CollapseVariables(GString& text, std::int32_t& offset) {
  std::optional<std::int32_t> common;
  bool fits = true;
  const GString simple =
      ReplaceVariables(text, [&](const ParsedVariable& variable, const GString&) -> std::optional<GString> {
        if (variable.which >= kPaddedNumberVariable) return std::nullopt;
        const TextVariable stored = SimplifyPageVariable(variable, common);
        fits = fits && stored != kNoVariable;
        // Once something doesn't fit, the result is thrown away, so an empty string will do.
        return fits ? NameOfVariable(stored) : GString();
      });
  // Without page numbers, or when the text doesn't fit, the offset is 0.
  offset = fits ? common.value_or(0) : 0;
  if (fits) text = simple;
  return fits;
}

bool DowngradeVariables(GString& text, std::int32_t& offset) {
  if (!CollapseVariables(text, offset)) return false;
  // Only after the text has proved to fit, since a return of false must leave it untouched.
  ExpandShortCodes(text);
  return true;
}

}  // namespace GOVTextVariables

// Takes a single variable with its percent signs. Unlike the translating methods it leaves line
// breaks in a title, and an unknown or stored-only name gives an empty string.
GString GOVVariableTranslator::GetValue(GODocument* document, const GOPage* page, const GString& variable) {
  return ValueOfVariable(document, page, ParsedVariable(variable));
}

void GOVVariableTranslator::TranslateForDocument(GODocument* document, GString& text) {
  TranslateVariables(document, nullptr, text);
}

void GOVVariableTranslator::TranslateForPage(const GOPage* page, GString& text, const GString* title) {
  // The document is taken from the page, so a null page leaves both out, and page number and count
  // become 1.
  TranslateVariables(page ? &page->GetDocument() : nullptr, page, text, title);
}

void GOVVariableTranslator::TranslateForCurrentPage(GString& text) {
  TranslateForPage(GOContextStack::GetCurrentPage(), text);
}
