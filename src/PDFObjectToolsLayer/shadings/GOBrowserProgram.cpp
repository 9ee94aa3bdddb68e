/*
 * Recognises gradient programs, written as PostScript calculator functions, by fixed pieces of
 * their text, and rewrites them so that places without opacity take a color that shows nearby. The
 * constructor finds where colors are divided by opacity and compiles the text before it, which
 * yields the opacity alone; what is told of hidden places rests on that. To spread the colors, the
 * way is cut into zones at its stops, the opacity is sampled in each, and steps are put before the
 * color lookup that move a hidden place to a shown one.
 */
#include "PDFObjectToolsLayer/shadings/GOBrowserProgram.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>
#include <optional>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "PDFObjectLayer/functions/GOCalculator.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "pdf-core/objects/GAStream.h"

namespace {

constexpr double kLeastOpacity = 0.002;  // what can't be seen; the division isn't exact there

std::unique_ptr<const GOCalculator> Compile(const std::string& text) {
  GMemoryInStream stream(text.data(), static_cast<std::int32_t>(text.size()));
  return std::make_unique<GOCalculator>(stream);
}

// PDF numbers have no exponent, hence the fixed notation. Even the largest double, with 309
// digits, fits the array.
std::string ToText(double number) {
  std::array<char, 400> text;
  const std::to_chars_result end = std::to_chars(text.begin(), text.end(), number, std::chars_format::fixed);
  return std::string(text.begin(), end.ptr);
}

}  // namespace

// A part of the way between two stops, with its end, but without its start.
struct GOBrowserProgram::Zone {
  double start, end;
  bool isShown = false;
  // Where its colors can be told next to its ends. At the very end of a fade they are rounded, and black at last.
  double first = 0, last = 0;
  // Whether the opacity right beside that end is too low to tell the color, so that the strip up
  // to `first`, or from `last` on, has to borrow one.
  bool fadesIn = true, fadesOut = true;
};

GOBrowserProgram::GOBrowserProgram(const GTable<GSharedObject<GOFunction>>& functions) {
  if (functions.GetCount() != 1 || functions[0]->GetKind() != GOFunction::kCalculator) return;
  GBuffer data;
  GAStream::FromObject(functions[0]->GetObject()).GetDecodedData(data);
  text_ = data.View();
  const std::string_view text = text_;
  if (text.starts_with("{pop\n")) start_ = kAlongX;
  if (text.starts_with("{dup mul exch dup mul add sqrt\n")) start_ = kOutward;
  const bool isBetweenCircles = text.starts_with("{2 copy 0 mul exch 0 mul add ");  // around the same middle
  if (isBetweenCircles) start_ = kOutward;
  if (text.starts_with("{exch atan 360 div\n")) start_ = kAround;
  isRepeating_ = text.find("truncate") != std::string_view::npos;
  // Colors are divided by their opacity at last. Where there is none they are black, and a mask hides them.
  division_ = text.rfind("dup abs 0.00001 lt{ pop pop pop pop 0 0 0 }");
  if (start_ == kOther || division_ == std::string_view::npos) return;
  // The ending has to agree with the beginning: only a program between circles closes with a
  // branch for the places outside of them.
  if (text.substr(division_).ends_with("} {0 0 0} ifelse }") != isBetweenCircles) return;
  // Before the division the opacity lies on top of the colors. The cut leaves braces open, and
  // between circles also a condition, whose other branch now answers 0, which counts as hidden.
  opacity_ = Compile(text_.substr(0, division_) + (isBetweenCircles ? "} {0} ifelse }" : "}"));
}

GOBrowserProgram::~GOBrowserProgram() = default;

// Needs opacity_, so ask KnowsHiddenPlaces() first. The point is a copy because Run writes its
// result over it.
bool GOBrowserProgram::IsHidden(GTable<double> point) const {
  opacity_->Run(point, 1);
  return point[0] < kLeastOpacity;
}

// The program compares the way with each stop: "dup .6 le".
std::vector<GOBrowserProgram::Zone> GOBrowserProgram::FindZones(std::string_view stops) const {
  std::vector<double> ends;
  for (std::size_t at = stops.find(" le"); at != std::string_view::npos; at = stops.find(" le", at + 1)) {
    // For "dup .6 le" this is the start of ".6". The word counts as a stop only if it is a number
    // to its last character.
    const std::size_t start = stops.rfind(' ', at - 1) + 1;
    double end;
    if (std::from_chars(stops.data() + start, stops.data() + at, end).ptr == stops.data() + at) ends.push_back(end);
  }
  std::ranges::sort(ends);
  // Two equal stops would make a zone without length.
  ends.erase(std::unique(ends.begin(), ends.end()), ends.end());

  const std::unique_ptr<const GOCalculator> opacity = Compile("{" + std::string(stops) + "}");
  const auto opacityAt = [&](double place) {
    GTable<double> value{place};
    opacity->Run(value, 1);
    return value[0];
  };
  std::vector<Zone> zones;
  constexpr double kOutside = 1, kBeside = 1e-5;
  for (std::size_t i = 0; i <= ends.size() && !ends.empty(); ++i) {
    // The outer zones have no end of their own and get a length of 1: the stops 0, .6 and 1 give
    // the zones -1 to 0, 0 to .6, .6 to 1 and 1 to 2.
    Zone zone{i > 0 ? ends[i - 1] : ends[0] - kOutside, i < ends.size() ? ends[i] : ends.back() + kOutside};
    const double length = zone.end - zone.start;
    zone.isShown = opacityAt((zone.start + zone.end) / 2) >= kLeastOpacity;
    constexpr double kEnough = 0.02;
    // Goes from the middle towards the ends, and the outermost sample with enough opacity stays.
    // If the opacity rises from 0 to .5 between 0 and 1, the places .5 and .1 have .25 and .05,
    // but .02 has only .01, so `first` is .1 and fadesIn stays true.
    for (const double share : {0.5, 0.1, 0.02, kBeside}) {
      const bool isEnd = share == kBeside;
      // The end belongs to the zone and is sampled itself; the start belongs to the zone before,
      // so the sample lies just behind it.
      const double first = zone.start + share * length, last = isEnd ? zone.end : zone.end - share * length;
      const bool showsFirst = opacityAt(first) >= kEnough, showsLast = opacityAt(last) >= kEnough;
      if (share == 0.5 || showsFirst) zone.first = first;
      if (share == 0.5 || showsLast) zone.last = last;
      if (isEnd) {
        zone.fadesIn = !showsFirst;
        zone.fadesOut = !showsLast;
      }
    }
    zones.push_back(zone);
  }
  return zones;
}

std::string GOBrowserProgram::SpreadShownColors() const {
  if (!opacity_) return {};
  const std::string_view text = text_;
  std::size_t colors = text.find(" le {pop ");  // behind the steps that make one number of both coordinates
  if (colors == std::string_view::npos || colors > division_) return {};
  // Back to the start of the first comparison, where only the place on the way is on the stack.
  colors = text.rfind("dup ", colors);
  if (colors == std::string_view::npos) return {};
  const std::vector<Zone> zones = FindZones(text.substr(colors, division_ - colors));
  if (std::ranges::none_of(zones, &Zone::isShown)) return {};

  std::string steps;
  constexpr double kNowhere = std::numeric_limits<double>::infinity();
  // Writes a step for the places behind `after` up to `upTo`, and infinity leaves that side open:
  // .2, .5 and .7 give "dup 0.2 gt {dup 0.5 le {pop 0.7} if} if". Later steps test the moved
  // number again, but find it at a shown place and leave it there.
  const auto replace = [&](double after, double upTo, double place) {
    const bool hasStart = after > -kNowhere, hasEnd = upTo < kNowhere;
    if (hasStart) steps += "dup " + ToText(after) + " gt {";
    if (hasEnd) steps += "dup " + ToText(upTo) + " le {";
    steps += "pop " + ToText(place) + (hasEnd ? "} if" : "") + (hasStart ? "} if" : "") + "\n";
  };
  const bool isRound = isRepeating_ || start_ == kAround;
  for (std::size_t first = 0, end; first < zones.size(); first = end) {
    end = first + 1;
    if (const Zone& zone = zones[first]; zone.isShown) {
      if (zone.fadesIn) replace(zone.start, zone.first, zone.first);
      if (zone.fadesOut) replace(zone.last, zone.end, zone.last);
      continue;
    }
    while (end < zones.size() && !zones[end].isShown) ++end;
    std::optional<double> before, behind;
    if (first > 0) before = zones[first - 1].last;
    if (end < zones.size()) behind = zones[end].first;
    // The outer zones stand for no part of a turn.
    if (isRound && zones.size() > 2 && !before && zones[zones.size() - 2].isShown)
      before = zones[zones.size() - 2].last;
    if (isRound && zones.size() > 2 && !behind && zones[1].isShown) behind = zones[1].first;
    const double start = first > 0 ? zones[first].start : -kNowhere,
                 stop = end < zones.size() ? zones[end - 1].end : kNowhere;
    // With colors on both sides each takes half: a hidden zone from .4 to .6 gets the one before
    // it up to .5 and the one behind it from there.
    if (before && behind) {
      const double from = first > 0 ? zones[first].start : zones[1].start,
                   to = end < zones.size() ? zones[end - 1].end : zones.back().start;
      const double middle = (from + to) / 2;
      replace(start, middle, *before);
      replace(middle, stop, *behind);
    } else {
      // One of the two is set, as some zone is shown and the hidden run therefore has a neighbour.
      replace(start, stop, before ? *before : *behind);
    }
  }
  return steps.empty() ? steps : text_.substr(0, colors) + steps + text_.substr(colors);
}
