/*
 * Checks one parsed statement of an action list against the visitor made from it and reports
 * settings that would do nothing or select more than is meant. The tests read what the visitor
 * holds, so the statement's values have to be set on it first, and compare it with a fresh visitor
 * of the same ID where the usual values matter. Wrong settings go to Fail with the word at fault,
 * whereas FindSlip returns text for its caller. Apart from these, UnusedSelections follows the
 * selection stack over a whole list, and so has to be given its visitors in running order.
 */
#include "tools/profile-text/ActionSettings.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <sstream>

#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "tools/profile-text/SelectorNumbers.h"
#include "tools/profile-text/ValueText.h"

namespace {

// A second visitor of the same ID to which no statement has been applied, so that its parameters
// show the usual values. The callers use the result without a null check, so the ID has to be one
// that the registry can create.
std::unique_ptr<GOVisitorBase> CreateUsual(const GOVisitorBase& visitor) {
  return GOVisitorRegistry::CreateByID(visitor.GetVisitorID());
}

// Without their switch these parameters do nothing, or the action would do more than is asked for: take all pages, inks
// or layers, or what its other parameters say by default.
void RequireSwitches(const GOVisitorBase& visitor, const Statement& statement) {
  // A row is for every action that has the parameter and the switch, unless it names one.
  static constexpr struct {
    std::string_view parameters;      // "Name=value" is for that value, the usual one too; "_End" for all that end so
    std::string_view needed, values;  // that would do; with "*" any does that is given, and with "?" one has to be
    // 0 lets a row hold for every action that has both parameters; a number confines it to the
    // visitor with that ID, because other actions use the same names with other meanings.
    std::int32_t action = 0;
  } kRows[] = {
      {"AIS", "ChangeAIS", "true"},
      {"AbsoluteTo", "MoveAbsolute", "true"},
      {"ActionType_GoTo=true ActionType_JavaScript=true ActionType_Launch=true ActionType_SubmitForm=true",
       "ActionType_URI", "false true ?", 3212},
      {"ActionType_JavaScript=true ActionType_Launch=true ActionType_SubmitForm=true ActionType_URI=true",
       "ActionType_GoTo", "false true ?", 3212},
      {"AfterPagesRange", "AfterPages", "true *"},
      {"AllObjectsSame", "CMMMode_Images", "1 0 ?"},
      {"Angle", "AllowRotation", "true *"},
      {"Area AreaAnchor Offset ReferenceBox ReferenceBoxAnchor", "Use", "3"},
      {"BeforePagesRange", "BeforePages", "true *"},
      {"Blending", "ChangeBlending", "true"},
      {"Blending", "ChangeAlphaFill", "false true ?"},
      {"Blending", "ChangeAlphaStroke", "false true ?"},
      {"Box", "PageBox", "-1"},
      {"BoxOffsetX BoxOffsetY HasFillColor", "Object", "2 3 4"},
      {"C M Y K", "Type", "2 3"},
      {"CheckEqual Factor", "CheckFactor", "true *"},
      {"CalibratedGray CalibratedRGB DeviceCMYK DeviceGray DeviceRGB ICCTaggedCMYK ICCTaggedGray ICCTaggedLab "
       "ICCTaggedRGB LabSpace _Luminosity",
       "NotDefined", "false true ?", 4213},
      {"CalibratedGray CalibratedRGB DeviceCMYK DeviceGray DeviceRGB ICCTaggedCMYK ICCTaggedGray ICCTaggedLab "
       "ICCTaggedRGB LabSpace _Luminosity",
       "NotDefined_Luminosity", "false true ?", 4213},
      {"CheckICCregistration=true", "ICCRegistration", "FOGRA39 ?"},
      {"CheckFill CheckStroke CheckSpotColor", "RadioAll", "false"},
      {"ColorName", "SelectAll", "false"},
      {"ColorSpaceType", "CheckType", "1"},
      {"ColorantName", "SelectAllSpotColors", "false"},
      {"ColumnWidth ColumnSpacing", "FitToColumns", "true *"},
      {"Compare NumOfPages NumOfPagesMultiple", "SpecialPageType", "5", 1231},
      {"CompareOperation PageBox2 Points", "CheckOption", "317"},
      {"CompareOperation PageBox2 Points", "SelectOption", "669"},
      {"CompareString", "Operation", "1 2 4 5", 3100},
      {"Coordinates_Param1", "Coordinates_Rule", "0 1 *"},
      {"CustomMagnification", "Magnification", "7"},
      {"DashPhase", "DashArray", "3,3 *"},
      {"Even", "PageType", "3", 2043},
      {"Even Odd", "SpecialPageType", "3 4", 1231},
      {"DefinedStatusPageBox", "SelectIfBoxNotDefined", "false true ?"},
      {"ExactNumber", "HasStopCondition", "false"},
      {"ExtraColor", "DetectExtraColor", "true *"},
      {"FillColor", "HasFillColor", "true", 2011},
      {"FillColor", "HasFillColor", "true *", 2058},
      {"FillColor", "State", "2 4"},
      {"FillRequest=0", "StrokeRequest", "0 999 2 ?"},
      {"FillSetting=0 FillSetting=2", "StrokeSetting", "1 0 2 ?"},
      {"Font FontSize Text", "Object", "4"},
      {"FontByName_Embed FontByName_Name FontByName_SubType FontByName_Type", "Mode", "0"},
      {"FromX FromY ToX ToY", "Object", "1"},
      {"Group=1 Group=2 Group=3 Group=4 Group=5 Group=6", "SelectType", "false true ?", 4825},
      {"ICCRegistration", "CheckICCregistration", "true *"},
      {"IgnoreDeviceNProcessColors", "ColorType", "12"},
      {"InLayersPalette", "ChangeVisible", "false true ?"},
      {"InLayersPalette", "CheckLayersPalette", "true *"},
      {"LayerName", "RestrictToName", "true *"},
      {"LeftAround RightAround TopAround BottomAround", "Type", "4"},
      {"LeftMargin RightMargin TopMargin BottomMargin", "OperationType", "1 2 3 4 5 6 8 9 10 11 12"},
      {"LeftNewPageBoxRect RightNewPageBoxRect TopNewPageBoxRect BottomNewPageBoxRect", "Type", "1"},
      {"LeftResize RightResize TopResize BottomResize", "Type", "2"},
      {"LineWidth_Param1", "LineWidth_Rule", "0 1 *"},
      {"MinBleedOffset MinMediaOffset WhatWithCropBox", "Purpose", "778"},
      {"MirrorMargins", "", "", 1044},
      {"NewOriginX NewOriginY", "MoveType", "1"},
      {"NewValue", "Remove", "false *"},
      {"NotContains=true SubString=true", "LayerName", "Die ?"},
      {"NumOfPages CompareOperator", "HasStopCondition", "true"},
      {"NumOfPlates", "", "", 1121},
      {"NumOfPlates", "", "", 4720},
      {"Odd", "PageType", "2", 2043},
      {"Operation=3 Operation=4", "CompareString", "InDesign ?", 1159},
      {"Operation=4 Operation=5", "CompareString", "InDesign ?", 3100},
      {"PDFXVersion SetMissingTrimBox", "Purpose", "779"},
      {"PageBox", "IgnoreObjectsOutsidePageBox", "true *"},
      {"PageBox", "PageBox2", "4 2 ?", 3122},
      {"PageBox", "UsePageBox", "true *"},
      {"PageBox=2 PageBox=3 PageBox=5", "Use", "0"},
      {"PageBoxRectLeft PageBoxRectRight PageBoxRectTop PageBoxRectBottom", "CheckSize", "false"},
      {"PageBoxRectLeft PageBoxRectRight PageBoxRectTop PageBoxRectBottom", "SelectTypeWidth", "1 *"},
      {"PageBoxSizeHeight", "SelectTypeHeight", "1 *"},
      {"PageBoxSizeWidth", "SelectTypeWidth", "1 *"},
      {"PageBoxSizeWidth PageBoxSizeHeight", "CheckSize", "true"},
      {"PageBoxToType", "Type", "3 *"},
      {"PageRange", "SpecialPageType", "4", 1231},
      {"PageType", "PageRange", "1- *", 2043},
      {"PopupImageFill", "CheckTextFill", "false true ?"},
      {"PopupImageFill PopupTextFill", "CheckTextStroke", "false true ?"},
      {"PopupTextFill PopupTextStroke", "CheckImageFill", "false true ?"},
      {"PopupTextStroke", "CheckTextFill", "false true ?"},
      {"ProxyPassword ProxyPortNumber ProxyServerAddress ProxyUser", "UseProxy", "true *"},
      {"Rect", "Use", "2"},
      {"ReferenceCorner", "OperationType", "6 8 9 12"},
      {"RegularExpression", "Operation", "1 2"},
      {"RegularExpression", "SubString", "false"},
      {"RegShowedName", "ICCRegistration", "FOGRA39 ?"},
      {"RelativeTo", "MoveAbsolute", "false"},
      {"ReqEncryptionName", "ReqEncryptionType", "3"},
      {"ResampleThreshold", "ResampleThresholdEnabled", "true *"},
      {"Resolution2", "Comparator", "5 4"},
      {"RowHeight RowSpacing", "FitToRows", "true *"},
      {"SelectAll=false", "ColorName", "Gold ?"},
      {"SelectAllSpotColors", "ColorSpaceType", "32"},
      {"Size", "FirstPageAsReference", "false"},
      {"SourceDeviceGray SourceDeviceRGB SourceDeviceCMYK SourceLab", "CMMMode", "1"},
      {"SourceFile", "InsertFromDocument", "true"},
      {"SourceFilePageRange", "SourceFileAllPages", "false"},
      {"SpecialSpot", "ExcludeSpecial", "true *"},
      {"State StrokeColor", "HasStrokeColor", "true", 2011},
      {"State=4", "HasFillColor", "true"},
      {"StrokeColor", "HasStrokeColor", "true *", 2058},
      {"StrokeColor", "State", "3 4"},
      {"StrokeRequest=0", "FillRequest", "0 999 2 ?"},
      {"StrokeSetting=0 StrokeSetting=2", "FillSetting", "1 0 2 ?"},
      {"TargetDeviceGray TargetDeviceRGB TargetDeviceCMYK TargetLab", "CMMMode", "1"},
      {"TargetName", "Type", "3"},
      {"TargetPageWidth TargetPageheight", "ScaleMode", "0"},
      {"TargetPageWidthPercent TargetPageHeightPercent", "ScaleMode", "1"},
      {"TextKnockout", "ChangeTextKnockout", "true"},
      {"TextSize_Param1", "TextSize_Rule", "0 1 *"},
      {"Threshold", "ThresholdEnabled", "true *"},
      {"TransformHorizontally TransformVertically", "OperationType", "1 2 3 4 5"},
      {"TransformX", "OperationType", "7 9 12"},
      {"TransformY", "OperationType", "7 9"},
      {"TrimBoxOffsetLeft TrimBoxOffsetRight TrimBoxOffsetTop TrimBoxOffsetBottom", "SetMissingTrimBox", "true *"},
      {"Use=2", "Rect", "0,0,595,842 ?", 2004},
      {"Use=3", "Area", "0,0,100,50 ?", 2004},
      {"VarnishName", "Overprint", "true false ?"},
      {"Width Height", "Object", "2 3"},
      {"WindowHeight WindowWidth", "SelectWholeImage", "true *"},
      {"XTranslation YTranslation", "MoveType", "2"},
      {"_Images", "AllObjectsSame", "false"}};
  const std::unique_ptr<GOVisitorBase> usual = CreateUsual(visitor);
  // Dereferences the parameter unchecked, so each key has to be known to exist first. The two
  // tests that continue on a missing parameter below see to that for the visitor, and the usual
  // one shares its ID.
  const auto show = [](const GOVisitorBase& shown, const std::string& key) {
    return ShowValue(*shown.GetParameter(key));
  };
  // The first word names the action and is no parameter. A statement therefore needs at least that
  // one word, as subspan(1) of an empty one is undefined.
  for (const Word& word : std::span(statement).subspan(1)) {
    if (!visitor.GetParameter(word.key)) continue;                     // a state or a stored tag
    const std::optional<std::string> given = show(visitor, word.key);  // nothing for an ICC profile
    // A parameter that is written out with its usual value is harmless, and most rows let it pass.
    // A variable never counts as usual, nor does a value that can't be shown.
    const bool isUsual = !word.IsVariable() && given && given == show(*usual, word.key);
    // The three forms in which a row can list this word. For CMMMode_Images=1 they are the key,
    // the key with its value, and "_Images". Without an underscore find gives npos, which substr
    // would answer with an exception; min turns it into the length, for an empty ending.
    const std::string names[] = {word.key, word.key + '=' + word.value,
                                 word.key.substr(std::min(word.key.find('_'), word.key.size()))};
    const auto isFor = [&](std::string_view parameters) {
      return std::ranges::any_of(names, [&](const std::string& name) { return IsAmong(parameters, name); });
    };
    for (const auto& row : kRows) {
      if (!isFor(row.parameters) || (row.action != 0 && row.action != visitor.GetVisitorID())) continue;
      // Only a row that lists the very pair, such as "Use=2", still applies to a usual value. A
      // row that lists just the key or its ending is passed over.
      if (isUsual && !IsAmong(row.parameters, names[1])) continue;
      // A row that names no switch says that the parameter is without effect in that action,
      // whatever else is given.
      if (row.needed.empty()) Fail(word, word.key + " does nothing in " + statement[0].value);
      const std::string needed(row.needed);
      // An action may have the parameter without the switch, and then the row is not meant for it.
      // This is what allows one row to serve many actions.
      if (!visitor.GetParameter(needed)) continue;
      const auto givenSwitch = std::ranges::find(statement, needed, &Word::key);
      const bool isAsked = IsAmong(row.values, "?"), willAnyDo = isAsked || IsAmong(row.values, "*");
      // A switch set by a variable can't be judged here, so it is accepted. With "*" or "?" it is
      // enough that the statement names the switch, even as false: ThresholdEnabled=false beside
      // Threshold shows that it was thought of.
      if (givenSwitch != statement.end() && (givenSwitch->IsVariable() || willAnyDo)) continue;
      // What it switches says as much: "Visible" for "ChangeVisible", and "PopupTextFill" for "CheckTextFill".
      const auto isSwitched = [&](const Word& other) {
        return "Change" + other.key == needed ||
               (other.key.starts_with("Popup") && "Check" + other.key.substr(5) == needed);
      };
      // Such a sibling word stands in for the switch only in rows with "*" or "?". Rows with plain
      // values go on to the test of what the switch holds.
      if (willAnyDo && std::ranges::any_of(statement, isSwitched)) continue;
      // The value that the visitor holds counts here, be it given or usual, so a switch that is on
      // by default needs no mention. Rows with "?" skip this, since they want the statement itself
      // to say something.
      if (!isAsked && IsAmong(row.values, show(visitor, needed).value_or(""))) continue;
      std::istringstream values{std::string(row.values)};
      std::vector<std::string> good;
      // Collects the values for the message and stops at the mark, so a mark has to stand last in
      // its row: "0 1 *" yields 0 and 1, and the message asks for LineWidth_Rule=0 or 1.
      for (std::string value; values >> value && value != "*" && value != "?";) good.push_back(value);
      Fail(word, word.key + (isAsked ? " needs " : " does nothing without ") + needed + '=' + JoinWords(good, " or "));
    }
  }
}

// Of switches that are all on, to name one as on changes nothing, though it may be meant to be the only one.
void TestSwitchedOn(const GOVisitorBase& visitor, const Statement& statement) {
  // Selector 4222 has two groups of switches whose names all start with "Check". This list tells
  // them apart, so that turning one off in one group doesn't excuse the other.
  constexpr std::string_view kOfOverprint = "CheckFill CheckStroke CheckSpotColor";  // beside those of transparency
  static constexpr struct {
    std::int32_t selector;
    std::string_view start;  // of their names
    bool isOfOverprint = false;
  } kRows[] = {{1231, ""},      {3143, "Check"}, {4221, ""}, {4222, "Check"}, {4222, "Check", true},
               {4390, "Blend"}, {4522, ""}};
  // The loop goes on after a match, because a selector can have more than one row and each group
  // is judged alone.
  for (const auto& row : kRows) {
    if (row.selector != visitor.GetVisitorID()) continue;
    const std::unique_ptr<GOVisitorBase> usual = CreateUsual(visitor);
    std::vector<std::string> others;
    const Word* named = nullptr;
    bool isOneOff = false;
    // The names come from the usual visitor and not from the statement, since the switches that
    // were left unmentioned are what the message has to list.
    for (const auto& parameter : usual->GetParameters()) {
      const std::string key = parameter.key.ToStdString();
      if (!key.starts_with(row.start) || IsAmong(kOfOverprint, key) != row.isOfOverprint) continue;
      // Leaves out parameters that aren't switches and switches that are off by default; naming
      // one of those as true does change something.
      if (ShowValue(parameter.value) != "true") continue;
      const auto given = std::ranges::find(statement, key, &Word::key);
      if (given == statement.end()) {
        others.push_back(key);
      } else if (given->value == "true") {
        named = &*given;
      } else {
        // Any text but "true" counts as turned off, and one such switch is enough to make the
        // choice a real one.
        isOneOff = true;
      }
    }
    // Sorted so that the message doesn't depend on the order in which the visitor keeps its
    // parameters.
    std::ranges::sort(others);
    // Take A, B and C, all on by default. A=true alone is reported with B and C as the others;
    // A=true B=false passes, and so does naming all three as true, because no others are left.
    if (named && !others.empty() && !isOneOff)
      Fail(*named, named->key + "=true changes nothing unless one of these is false: " + JoinWords(others, ", "));
  }
}

// Percent, and numbers for another color space, would take far more than is meant.
void TestColorRange(const GOVisitorBase& visitor, const Statement& statement) {
  // Goes by the class and not by an ID, so whatever derives from it is tested too. The parameters
  // read below are dereferenced unchecked, which relies on that class having them with these
  // types.
  if (!dynamic_cast<const GOVSelectColorRange*>(&visitor)) return;
  using Space = GOColorSpaceResource;
  const auto type = *visitor.GetParameter("ColorSpaceType")->Get<std::int32_t>();
  // How many numbers of a range count: three for the RGB spaces, four for the listed types, and
  // one for the rest.
  const std::ptrdiff_t count = type == Space::kDeviceRGB || type == Space::kCalRGB ? 3
                               : IsAmong("514 64 1152", std::to_string(type))      ? 4
                                                                                   : 1;
  // Both bounds are read from the visitor, so a bound that the statement leaves out takes part
  // with its usual value.
  const auto& from = *visitor.GetParameter("RangeFrom")->Get<GTable<double>>();
  const auto& to = *visitor.GetParameter("RangeTo")->Get<GTable<double>>();
  for (const Word& word : statement) {
    if (!IsAmong("RangeFrom RangeTo", word.key) || word.IsVariable()) continue;
    const GTable<double>& bounds = word.key == "RangeTo" ? to : from;
    // Bounds are fractions, so RangeTo=50, meant as percent, is caught here, while 0.5 and 1 pass.
    if (std::ranges::any_of(bounds, [](double bound) { return bound > 1; }))
      Fail(word, word.key + " can't be " + word.value + ": full ink is 1");
    // There is one comma fewer than numbers, so as many commas as components means at least one
    // number too many: 0,0,0,1 has three commas where one component is expected. A statement that
    // names ColorSpaceType itself is left alone.
    if (std::ssize(word.commas) >= count &&
        std::ranges::none_of(statement, [](const Word& other) { return other.key == "ColorSpaceType"; }))
      Fail(word, word.key + " has too many numbers for gray; ColorSpaceType=514 is for CMYK, and 513 for RGB");
    for (std::int32_t i = 0; i < std::min(from.GetCount(), to.GetCount()); ++i) {
      // Only components that the color space uses are compared, as the tables may hold more. Equal
      // bounds pass, for they still select exactly one value.
      if (i < count && from[i] > to[i]) Fail(word, "RangeFrom is above RangeTo, so that no color lies between them");
    }
  }
}

}  // namespace

void TestSelection(const GOVisitorBase& visitor, const Word& word, const std::string& value) {
  constexpr std::int32_t kByFontName = 1230, kTagLength = 6;
  // Without a plus sign this is npos, which differs from the tag length, so the letters are not
  // looked at then. ABCDEF+Arial has it at 6 and counts as tagged, whereas Abcdef+Arial doesn't.
  const std::size_t plus = word.value.find('+');
  const bool hasTag = plus == kTagLength && std::ranges::all_of(word.value.substr(0, plus), [](char letter) {
                        return letter >= 'A' && letter <= 'Z';
                      });
  if (visitor.GetVisitorID() == kByFontName && word.key == "FontName" && hasTag)
    Fail(word, "FontName is " + word.value.substr(plus + 1) + ", without the tag of a subset");
  // Null when no meanings are listed for this parameter, and then any value passes.
  const SelectorNumber* known = FindSelectorNumber(visitor, word.key);
  // Compares decimal text, so a value has to be written just as to_string writes the number: 1
  // matches, but 01 doesn't. It tests the value passed in, while the message quotes the word as it
  // was written.
  const auto isGiven = [&](const SelectorNumber::Meaning& meaning) { return std::to_string(meaning.number) == value; };
  if (known && std::ranges::none_of(known->meanings, isGiven))
    Fail(word, word.key + " can't be " + word.value + ", but " + known->Show());
}

void TestSettings(const GOVisitorBase& visitor, const Statement& statement) {
  RequireSwitches(visitor, statement);
  TestSwitchedOn(visitor, statement);
  TestColorRange(visitor, statement);
}

// Returns the end of a sentence, with a leading space so that the caller can put a name before it,
// or an empty string when there is nothing to say.
std::string FindSlip(const GOVisitorBase& visitor, const Statement& statement) {
  static constexpr struct {
    std::int32_t selector;
    // The idle value is written as ShowValue renders it, with quotes around strings, because the
    // two are compared as text.
    const char *key, *idle, *example, *unless = "";  // that parameter is on
  } kRows[] = {{1230, "FontName", "\"\"", "Arial"},
               {2006, "ColorName", "\"\"", "Gold", "SelectAll"},
               {2011, "HasFillColor", "false", "true", "HasStrokeColor"},
               {2043, "PageRange", "\"\"", "1-3"},
               {2091, "Type", "0", "1"},
               {4363, "LayerName", "\"\"", "Die"},
               {4817, "LayerName", "\"\"", "Die"}};
  for (const auto& row : kRows) {
    if (row.selector != visitor.GetVisitorID()) continue;
    const GValue* const unless = visitor.GetParameter(row.unless);
    // Reads the visitor, so a parameter left out and one given its idle value are treated alike.
    // For 2011, HasFillColor=false is idle only while HasStrokeColor is not true either.
    if (ShowValue(*visitor.GetParameter(row.key)) == row.idle && !(unless && ShowValue(*unless) == "true"))
      return std::string(" selects nothing without a parameter like ") + row.key + '=' + row.example;
  }
  // What annotations or patterns hold, and with it the whole page around them.
  const bool isOfContents = IsAmong("4754 4814", std::to_string(visitor.GetVisitorID()));
  // A size of 1 means the action's name alone; any parameter at all silences the hint.
  return isOfContents && statement.size() == 1 ? " also selects all that lies elsewhere. SelectAction=0 leaves that out"
                                               : "";
}

void UnusedSelections::Add(const GOVisitorBase& visitor, const Word& name) {
  if (const auto* selector = dynamic_cast<const GOVDefaultSelect*>(&visitor)) {
    // Inputs are marked before anything is removed, since a selector may read the entries that it
    // takes off. One with two inputs and two removals marks both as used, drops them and then
    // pushes its own result.
    Use(selector->GetSelectionInputs());
    // The removals are limited to what is there, so a list that takes off too much empties the
    // stack instead of wrapping the size around.
    stack_.resize(stack_.size() - std::min<std::size_t>(selector->GetSelectionRemovals(), stack_.size()));
    const auto* known = GOVSelectOperator::From(visitor);
    if (known && known->GetOperatorCode() == GOVSelectOperator::kPop) return;
    // These operators fill a place on the stack, which keeps the depth right for later visitors,
    // but kNone ties it to no word, so they are never reported as unused.
    if (known && known->GetOperatorCode() <= GOVSelectOperator::kPushNone) return stack_.push_back(kNone);
    // The size before the push is the index of the entry about to be added. unused_ and isUsed_
    // have to grow together, as the stack refers to both by that index.
    stack_.push_back(unused_.size());
    unused_.push_back(name);
    isUsed_.push_back(false);
  } else if (visitor.GetVisitorFamily() != GOVFamily::kSettings && visitor.GetVisitorFamily() != GOVFamily::kGroup) {
    // These two actions read the two topmost selections, the others one. Settings and groups don't
    // get here, so they neither use a selection nor count as an action.
    const bool takesLayers = IsAmong("4516 4828", std::to_string(visitor.GetVisitorID()));
    Use(takesLayers ? 2 : 1);
    acts_ = true;
  }
}

std::vector<Word> UnusedSelections::Get() const {
  std::vector<Word> words;
  // Until something has acted there is nothing to report, since a list that only selects may be
  // wanted for its selection. Call this after the last Add, because a later visitor can still use
  // an earlier entry.
  for (std::size_t i = 0; acts_ && i < unused_.size(); ++i) {
    if (!isUsed_[i]) words.push_back(unused_[i]);
  }
  return words;
}

void UnusedSelections::Use(std::size_t count) {
  // Walks down from the top and leaves the stack as it is; removal is up to Add. Fewer entries
  // than asked for is no error, and a mark once set stays.
  for (std::size_t i = 0; i < std::min(count, stack_.size()); ++i) {
    if (const std::size_t entry = stack_[stack_.size() - 1 - i]; entry != kNone) isUsed_[entry] = true;
  }
}
