#include "VariablesCoreLayer/operators/GvOperatorJavascript.h"

#include <string>

#include "VariablesCoreLayer/engine/GvEnvironmentJavascript.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

namespace {

// Helpers that several functions share; each engine compiles only the one that it needs.
constexpr const char* kAnyOther = R"(
function lower(v) { return String(v).toLowerCase(); }
function number(v) {
  if (typeof v == 'string' && isNaN(v)) throw "'" + v + "' is not a number";
  return Number(v);
}
function anyOther(a, prepare, test) {
  if (a.count() < 2) return false;
  var first = prepare(a.at(0));
  for (var i = 1; i < a.count(); ++i) if (test(first, prepare(a.at(i)))) return true;
  return false;
})";

constexpr const char* kJoined = R"(
function joined(a) {
  var texts = [];
  for (var i = 0; i < a.count(); ++i) texts.push(String(a.at(i)));
  return texts.join(' ');
})";

// Lower case can be longer than the text, so a position in it is counted back.
constexpr const char* kCut = R"(
function original(text, lower, position) {
  if (lower.length == text.length) return position;
  var i = 0;
  for (var done = 0; done < position; ++i) done += text.charAt(i).toLowerCase().length;
  return i;
}
function cut(a, after) {
  if (a.count() < 2) return '';
  var mark = String(a.at(0)).toLowerCase();
  for (var i = 1; i < a.count(); ++i) {
    var text = String(a.at(i)), lower = text.toLowerCase();
    var at = after ? lower.indexOf(mark) : lower.lastIndexOf(mark);
    if (at < 0) continue;
    return after ? text.substring(original(text, lower, at + mark.length)) : text.substring(0, original(text, lower, at));
  }
  return '';
})";

constexpr struct {
  const char* identifier;  // behind "com.norvane.operator."
  const char* function;
  const char* helper;
  const char* body;  // `a` holds the arguments
} kScripts[] = {
    {"beginswith", "BeginsWith", kAnyOther,
     "return anyOther(a, lower, function(f, t) { return f.substring(0, t.length) == t; });"},
    {"contains", "Contains", kAnyOther, "return anyOther(a, lower, function(f, t) { return f.indexOf(t) >= 0; });"},
    {"endswith", "EndsWith", kAnyOther,
     "return anyOther(a, lower, function(f, t) { return f.substring(f.length - t.length) == t; });"},
    {"matchregexp", "MatchRegExp", kAnyOther,
     "return anyOther(a, String, function(f, t) { return new RegExp(t).test(f); });"},
    {"multipleof", "MultipleOf", kAnyOther, "return anyOther(a, number, function(f, t) { return f % t == 0; });"},
    {"and", "AND", "", "for (var i = 0; i < a.count(); ++i) if (!a.at(i)) return false; return true;"},
    {"or", "OR", "", "for (var i = 0; i < a.count(); ++i) if (a.at(i)) return true; return false;"},
    {"not", "Invert", "", "return !a.at(0);"},
    {"if", "IF", "",
     "for (var i = 0; i + 1 < a.count(); i += 2) if (a.at(i)) return a.at(i + 1);"
     "return i < a.count() ? a.at(i) : '';"},
    {"first", "First", "", "return a.count() > 0 ? a.at(0) : false;"},
    {"tolowercase", "ToLowerCase", kJoined, "return joined(a).toLowerCase();"},
    {"touppercase", "ToUpperCase", kJoined, "return joined(a).toUpperCase();"},
    {"substring.after", "SubstringAfter", kCut, "return cut(a, true);"},
    {"substring.before", "SubstringBefore", kCut, "return cut(a, false);"},
    {"searchregexp", "SearchRegExp", "",
     "if (a.count() < 2) return '';"
     "var pattern = new RegExp(String(a.at(0)));"
     "for (var i = 1; i < a.count(); ++i) {"
     "  var match = pattern.exec(String(a.at(i)));"
     "  if (match) return match.length == 1 ? match[0] : match.slice(1).join(' ');"
     "}"
     "return '';"},
    {"multiply", "Multiply", kAnyOther,
     "var product = 1; for (var i = 0; i < a.count(); ++i) product *= number(a.at(i)); return product;"},
};

}  // namespace

GInternedName GvOperatorJavascript::GetEnvironmentIdentifier() const {
  return GInternedName(GvEnvironmentJavascript::kIdentifier);
}

GvValue GvOperatorJavascript::Evaluate(GvEnvironment& environment, GvArguments& arguments) const {
  return static_cast<GvEnvironmentJavascript&>(environment).Evaluate(function_, source_, arguments);
}

void GvRegisterScriptOperators(GvOperatorRegistry& registry) {
  for (const auto& script : kScripts) {
    const GInternedName identifier(std::string("com.norvane.operator.") + script.identifier);
    const std::string source =
        std::string(script.helper) + "\nfunction " + script.function + "(a) {" + script.body + "}";
    registry.Register(
        GvOperatorRef(new GvOperatorJavascript(identifier, GString(script.function), GString::FromUTF8(source))));
  }
}
