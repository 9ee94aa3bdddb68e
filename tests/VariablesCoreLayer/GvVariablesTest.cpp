/*
 * Evaluates variable sets written as XML and checks the value or the failure that each gives.
 * SetText turns short formulas into the XML of operators, Apply writes it to a file and makes that
 * the applied set, and an engine then evaluates a variable by name. Show turns value or exception
 * into one string, so that tests can be tables of formula and expected text. Other tests use Read,
 * which leaves the applied set alone, to check validity, writing back and the encrypted form. Some
 * of these run xmllint, python3 and openssl through the shell.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <regex>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/GvModule.h"
#include "VariablesCoreLayer/engine/GvEnvironmentJavascript.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VariablesCoreLayer/operators/GvOperatorConstant.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableChecker.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"
#include "VariablesCoreLayer/xml/GvxEnvironment.h"
#include "tests/TestFolder.h"

namespace {

GString U(std::string_view text) { return GString::FromUTF8(text); }

std::string Element(const std::string& name, const std::string& content) {
  return '<' + name + '>' + content + "</" + name + '>';
}

// The GUID is the number by which a Children list or a variable refers to the operator, so it must
// be unique in a set. The last argument is XML and goes in as it stands.
std::string Operator(int id, const std::string& type, const std::string& more) {
  return Element("Operator",
                 Element("OperatorType", "com.norvane.operator." + type) + Element("GUID", std::to_string(id)) + more);
}

std::string Children(std::initializer_list<int> ids) {
  std::string text;
  for (const int id : ids) text += Element("OperatorID", std::to_string(id));
  return Element("Children", text);
}

// A set from formulas such as if(equals(1|2)|'a'|b): a word in front of a bracket is an operator, a quoted one a text,
// and any other a constant whose type its text decides.
class SetText {
 public:
  // With the default type Variant the result keeps the type that the formula gives it, so 2 and
  // '2' stay apart.
  SetText& Add(const std::string& name, std::string_view formula,
               const std::string& more = "<ResultType>Variant</ResultType>") {
    return AddRoot(name, Parse(formula), more);
  }
  // Takes the number of an operator that the caller passes to Get as XML, or of none at all to
  // test a missing formula.
  SetText& AddRoot(const std::string& name, int root, const std::string& more = "") {
    variables_ += Element("Variable", Element("Name", name) + more + Element("OperatorID", std::to_string(root)));
    return *this;
  }
  std::string Get(const std::string& operators = "") const {
    return "<VariableSet><Version>1</Version><Name>Set</Name>" + Element("Variables", variables_) +
           Element("Operators", operators_ + operators) + "</VariableSet>";
  }

 private:
  // Takes one word and its arguments off the front of the text and returns the id of the operator
  // made for it. The id is drawn before the arguments are parsed, but the operator is written
  // after them: for not(1) in a new set, the operator is 1001 and its constant 1002, and 1002
  // comes first in the XML. Words are not escaped, so a formula must not contain < or &.
  int Parse(std::string_view& rest) {
    const int id = ++count_;
    const bool isQuoted = rest.starts_with('\'');
    // For a quoted word the end lies behind the closing quote, so brackets and bars inside it
    // separate nothing: '(' ends at 3 and gives the word (. An unquoted word without a separator
    // runs to the end of the formula.
    const std::size_t end = isQuoted ? rest.find('\'', 1) + 1 : std::min(rest.find_first_of("(|)"), rest.size());
    const std::string word(isQuoted ? rest.substr(1, end - 2) : rest.substr(0, end));
    rest.remove_prefix(end);
    if (!rest.starts_with('(')) {
      operators_ +=
          Operator(id, "constant",
                   Element("OperatorData", Element("Value", word) + Element("ValueType", isQuoted ? "String" : "")));
      return id;
    }
    std::string children;
    // Each turn drops the opening bracket or a bar and parses what follows. A bar right before the
    // closing bracket adds nothing, so and() has no child and first(|) has one, an empty constant.
    // Only a closing bracket ends the loop, so formulas must be balanced.
    while (!rest.starts_with(')')) {
      rest.remove_prefix(1);
      if (!rest.starts_with(')')) children += Element("OperatorID", std::to_string(Parse(rest)));
    }
    rest.remove_prefix(1);
    operators_ += Operator(id, word, Element("Children", children));
    return id;
  }

  std::string variables_, operators_;
  // Parsed operators are numbered from 1001, clear of the small numbers that tests give to
  // operators of their own.
  int count_ = 1000;
};

class Variables : public testing::Test {
 protected:
  Variables() { GvxStartModule(); }
  ~Variables() override { GvxStopModule(); }

  void Apply(const std::string& text) {
    WriteTestFile(path_, text);
    GvAppliedVariableSet::GetInstance()->SetPath(path_);
  }
  // The value as a text, in quotes when it is one; or the code and text of the failure.
  static std::string Show(GvVariableEngine& engine, const char* name) {
    try {
      const GvValue value = engine.EvaluateVariable(U(name));
      const std::string text = value.ToString().ToUTF8();
      return value.IsText() ? '\'' + text + '\'' : text;
    } catch (const GvException& failure) {
      // A failure must not only be thrown but also be kept among the errors of the run, under the
      // name of the variable.
      EXPECT_TRUE(engine.GetResults().errors.Contains(U(name)));
      return std::to_string(failure.GetCode()) + ' ' + failure.GetText().ToUTF8();
    }
  }
  std::string Evaluate(const std::string& set, const char* name = "x") {
    Apply(set);
    // An engine stays with the set it first evaluated, so each new set needs a new engine.
    GvVariableEngine engine(true);
    // The ticket need not exist; only formulas that read from it fail then.
    GvxSetXMLSource(engine, GvxSource::kExternalXML, folder_ / "job.xml");
    return Show(engine, name);
  }
  void Expect(std::initializer_list<std::pair<const char*, const char*>> cases) {
    for (const auto& [formula, shown] : cases) {
      const std::string got = Evaluate(SetText().Add("x", formula).Get());
      // An expectation that ends in * fixes only the beginning: of "4380105 *" the first 8
      // characters are compared, and the rest of the message may be anything.
      EXPECT_EQ(std::string_view(shown).ends_with('*') ? got.substr(0, std::strlen(shown) - 1) + '*' : got, shown)
          << formula;
    }
  }
  // Text that is not well-formed still gives a set, one whose IsValid is false.
  static std::unique_ptr<GvVariableSet> Read(const std::string& text) {
    auto set = std::make_unique<GvVariableSet>();
    set->Read(GxfParseXml(GBuffer::FromStdString(text)).get());
    return set;
  }
  // Runs the command in the test folder and returns its output, which replaces that of the call
  // before. For a pipeline the status checked is that of its last command.
  std::string Shell(const std::string& command) {
    EXPECT_EQ(
        std::system(("cd " + std::string(folder_.GetPath().GetNative()) + " && { " + command + "; } > out").c_str()), 0)
        << command;
    return ReadTestFile(folder_ / "out");
  }

  // Must be declared before path_, whose initial value is made from it.
  TestFolder folder_;
  GPathName path_ = folder_ / "set.nvs";
};

// Many cases put fail() behind the argument that decides. A fail() that is reached ends in failure
// 4380108, so and(0|fail()) can give false only if evaluation stops at the 0. Without arguments
// and() gives true and multiply() gives 1.
TEST_F(Variables, OperatorsAnswer) {
  // Comparison allows a small difference: 1 equals 1.0005, and 10 is not greater than 9.9995. For
  // a-b-c, substring.before cuts at the last separator and gives a-b, while substring.after cuts
  // at the first and gives b-c. A list of positions picks characters in the order of the text, so
  // '3,1' of abcdef is ac. One match among several arguments is enough for multipleof: 10 passes
  // for 3 and 5 because of the 5.
  Expect({
      {"beginswith(Hello|x|HE)", "true"},
      {"beginswith(He|Hello)", "false"},
      {"beginswith(a)", "false"},
      {"endswith(Hello|LO)", "true"},
      {"endswith(lo|Hello)", "false"},
      {"contains(Hello|ELL)", "true"},
      {"matchregexp(ab12|'^[a-z]+\\d+$')", "true"},
      {"matchregexp(Ab|'^a')", "false"},
      {"matchregexp(a|'(')", "4380105 *"},
      {"multipleof(10|3|5)", "true"},
      {"multipleof(10|0)", "false"},
      {"multipleof(''|4)", "true"},
      {"multipleof('4 pages'|4)", "4380105 Javascript error: '4 pages' is not a number."},
      {"and()", "true"},
      {"and(0|fail())", "false"},
      {"or('false')", "true"},
      {"not()", "true"},
      {"javascript.NOT(1)", "false"},
      {"if(false|1|2)", "2"},
      {"if(false|1)", "''"},
      {"if(true|1.5|fail())", "1.5"},
      {"first(a|fail())", "'a'"},
      {"touppercase(straße|first(|))", "'STRASSE UNDEFINED'"},
      {"tolowercase(A😀|2)", "'a😀 2'"},
      {"substring.before(-|a-b-c)", "'a-b'"},
      {"substring.after(-|a-b-c)", "'b-c'"},
      {"substring.after(X|İİxab)", "'ab'"},
      {"searchregexp('(\\d+)x(\\d+)'|none|size 10x20)", "'10 20'"},
      {"searchregexp('\\d+'|abc 42)", "'42'"},
      {"multiply()", "1"},
      {"multiply(0.1|'3')", "0.3"},
      {"equals(1|1.0005)", "true"},
      {"equals(1|2|fail())", "false"},
      {"equals(ÄB|äb)", "true"},
      {"equals(5|'5.0')", "true"},
      {"equals(none|0)", "false"},
      {"equals(' '|0)", "true"},
      {"equals(first(|)|0)", "true"},
      {"greaterthan(10|9.9995)", "false"},
      {"greaterthan(10|9)", "true"},
      {"lessthan('1,500'|1000)", "4380116 '1,500' is not a number."},
      {"greaterthan(1000|'')", "true"},
      {"lessthan(first(|)|1)", "true"},
      {"whitespace.trim('  a'|'b\t')", "'a b'"},
      {"whitespace.trimleading(' a ')", "'a '"},
      {"whitespace.trimtrailing(' a ')", "' a'"},
      {"whitespace.simplify(' a \t\nb ')", "'a b'"},
      {"whitespace.normalize('  a  b\n')", "' a b '"},
      {"substring('3,1'|abcdef)", "'ac'"},
      {"substring('5-'|abc|ef)", "'ef'"},
      {"inrange(10|[a,10]|[ 10 , 1 ])", "true"},
      {"inrange(5|[1,7,9]|1,10)", "false"},
      {"inrange('4 pages'|[0,10])", "4380116 '4 pages' is not a number."},
      {"variable.current()", "'x'"},
      {"variable(y)", "4380101 The Variable Set 'Set' does not contain a variable named 'y'."},
      {"if(true|fail(Value %1 is too large|7))", "4380108 Value 7 is too large"},
      {"fail()", "4380108 None of the conditions are met for variable 'x'."},
      {"novel()", "4380103 *"},
      {"variable(x)", "4380111 Infinite recursion while evaluating 'x'."},
  });
}

TEST_F(Variables, ValuesTakeTheirTypes) {
  // Lengths come out in points: 3 MM is 3 / 25.4 * 72 = 8.5039, and 2 with the default unit in is
  // 144. A unit in the text wins over the default, so 1e1p is 10 picas of 12 points, 120. Capitals
  // are accepted in the text but not in DefaultUnit. For Boolean, the words FALSE, No and N and
  // the number 0.3 count as false, while rush counts as true.
  const struct {
    const char *formula, *type, *unit, *shown;
  } cases[] = {{"3 MM", "Length", "", "8.50393700787402"},
               {"2", "Length", "in", "144"},
               {"1e1p", "Length", "in", "120"},
               {"'\n 1\u00A0in\t'", "Length", "", "72"},
               {"1,5 mm", "Length", "", "4380116 '1,5 mm' is not a number."},
               {"' '", "Length", "mm", "4380116 ' ' is not a number."},
               {"10 km", "Length", "", "4380115 Unsupported unit type: km."},
               {"1 mm", "Length", "MM", "4380115 Unsupported unit type: MM."},
               {"'+1e2'", "Number", "", "100"},
               {"0x10", "Number", "", "4380116 '0x10' is not a number."},
               {"multiply(a|2)", "Number", "", "4380105 Javascript error: 'a' is not a number."},
               {"multiply(''|2)", "Number", "", "0"},
               {"12 mm", "Number", "", "4380116 '12 mm' is not a number."},
               {"if(false|1)", "Number", "", "4380116 '' is not a number."},
               {"007", "String", "", "'7'"},
               {"0.3", "Boolean", "", "false"},
               {"'FALSE'", "Boolean", "", "false"},
               {"'\n false '", "Boolean", "", "false"},
               {"No", "Boolean", "", "false"},
               {"N", "Boolean", "", "false"},
               {"rush", "Boolean", "", "true"}};
  for (const auto& item : cases) {
    EXPECT_EQ(Evaluate(SetText()
                           .Add("x", item.formula, Element("ResultType", item.type) + Element("DefaultUnit", item.unit))
                           .Get()),
              item.shown);
  }
  // Here the constant carries a ValueType of its own. SetText can only write String or an empty
  // type, so these operators are put together by hand.
  const struct {
    const char *value, *type, *shown;
  } constants[] = {{" 2.50 ", "Number", "2.5"},
                   {"2,5", "Number", "4380116 '2,5' is not a number."},
                   {"007", "String", "'007'"},
                   {"1", "Boolean", "true"},
                   {" No", "Boolean", "false"}};
  for (const auto& item : constants) {
    const std::string data = Element("Value", item.value) + Element("ValueType", item.type);
    EXPECT_EQ(Evaluate(SetText()
                           .AddRoot("x", 7, Element("ResultType", item.type))
                           .Get(Operator(7, "constant", Element("OperatorData", data)))),
              item.shown);
  }
  // Whose formula is missing.
  EXPECT_EQ(Evaluate(SetText().AddRoot("x", 7, Element("ResultType", "Number")).Get()), "4380116 '' is not a number.");

  Apply(SetText()
            .Add("length", "1 in")
            .Add("half", "-2.5")
            .Add("pages", "' 1-3\n'")
            .Add("noPages", "1 to 3")
            .Add("far", "10 km")
            .Add("four", "'4.0'")
            .Add("many", "vier")
            .Get());
  // The context converts a value to the type the caller asks for: "1 in" is 72 as a double but
  // stays "1 in" as a text, -2.5 is cut to -2 as an integer, and the pages 1-3 make a range set of
  // 3.
  GvVariableContext context(true);
  EXPECT_EQ(*context.GetValue(U("length"), GValueType<double>::code)->Get<double>(), 72);
  EXPECT_EQ(*context.GetValue(U("length"), GValueType<GString>::code)->Get<GString>(), U("1 in"));
  EXPECT_EQ(*context.GetValue(U("half"), GValueType<std::int32_t>::code)->Get<std::int32_t>(), -2);
  EXPECT_EQ(context.GetValue(U("pages"), GValueType<GRangeSet>::code)->Get<GRangeSet>()->GetCount(), 3);
  EXPECT_EQ(*context.GetValue(U("four"), GValueType<std::int32_t>::code)->Get<std::int32_t>(), 4);
  // A value that does not fit the type gives an empty result and no exception.
  EXPECT_FALSE(context.GetValue(U("many"), GValueType<std::int32_t>::code));
  EXPECT_FALSE(context.GetValue(U("noPages"), GValueType<GRangeSet>::code));
  EXPECT_TRUE(context.EvaluatePending());
  EXPECT_FALSE(context.GetValue(U("far"), GValueType<double>::code));
  // An unknown unit is a failure of the evaluation, so it is also found among the errors of the
  // engine.
  EXPECT_EQ(context.GetEngine().GetResults().errors.Find(U("far"))->GetNumber(), 4380115);
  context.AddVariableNames({U("missing")});
  EXPECT_FALSE(context.EvaluatePending());
  // This engine has no applied set, so even a variable that the set in the file contains fails.
  GvVariableEngine withoutSet(false);
  EXPECT_EQ(Show(withoutSet, "half"), "4380100 There is no applied Variable Set.");
}

TEST_F(Variables, RingsAndEndlessChainsFail) {
  // Operator 1 stands outside the ring and leads into it, while 2 is part of it. Both starts must
  // end in the failure for cycles and not in endless recursion.
  const std::string ring =
      Operator(1, "first", Children({2})) + Operator(2, "first", Children({3})) + Operator(3, "first", Children({2}));
  for (const int root : {1, 2})
    EXPECT_EQ(Evaluate(SetText().AddRoot("x", root).Get(ring)), "4380110 Operator graph has cycli.");
  std::string chain;
  // There is no ring here, only 899 operators in a row, so depth alone has to cause the failure.
  for (int id = 1; id < 900; ++id) chain += Operator(id, "first", Children({id + 1}));
  EXPECT_EQ(Evaluate(SetText().AddRoot("x", 1).Get(chain)), "4380111 Infinite recursion while evaluating 'x'.");
  // Each operator runs once, however many ways lead to it.
  std::string diamonds;
  // Each of the 59 operators names the next one twice. Without kept results the last one would be
  // reached in 2^59 ways, and the test would not end.
  for (int id = 1; id < 60; ++id) diamonds += Operator(id, "equals", Children({id + 1, id + 1}));
  EXPECT_EQ(Evaluate(SetText().AddRoot("x", 1).Get(diamonds)), "1");
}

TEST_F(Variables, ScriptsAreBounded) {
  struct : GvArguments {
    std::int32_t Count() const override { return 1; }
    // Throws when the script asks for an argument, to show what becomes of an abort inside a
    // running script.
    GvValue At(std::int32_t) override { throw GAbortException(); }
  } arguments;
  const auto run = [&](const char* source) { return GvEnvironmentJavascript().Evaluate(U("f"), U(source), arguments); };
  // In Javascript typeof gives "undefined" for a name that does not exist, so the three joined
  // words show that a script sees none of these objects.
  EXPECT_EQ(run("function f() { return typeof Duktape + typeof require + typeof print; }").ToString(),
            U("undefinedundefinedundefined"));
  // A script that does not define the function asked for gives null, whereas one with a syntax
  // error throws.
  EXPECT_TRUE(run("function other() {}").IsNull());
  EXPECT_THROW(run("function f( {"), GvException);
  // The text doubles with each turn of an endless loop, so it grows in time and memory alike; it
  // must end in an ordinary failure.
  EXPECT_THROW(run("function f() { for (var s = 'x';;) s += s; }"), GvException);
  // The script catches everything, yet the abort must leave Evaluate as the same exception, or a
  // script could keep a cancelled run going.
  EXPECT_THROW(run("function f(a) { try { a.at(0); } catch (e) {} }"), GAbortException);
}

TEST_F(Variables, ATicketGivesValuesAndNoOtherFile) {
  // The ticket has not been written yet and no XMP source is set, so each source has its own
  // failure code; a source name that is not known has a third.
  Expect({{"readfromxml(ExternalXML|/a)", "4380156 *"},
          {"readfromxml(DocumentXMP|/a)", "4380157 *"},
          {"readfromxml(a)", "4380150 *"}});
  // The elements are in the default namespace, which a path reaches through the prefix dn:
  // //dn:bleed finds the element and //bleed fails. The entity unit is declared in the ticket
  // itself and is replaced by mm. There are two p elements, so //dn:p is ambiguous and fails,
  // while //dn:p[1] gives 'x z', its own text without that of the inner b.
  WriteTestFile(folder_ / "job.xml",
                "<!DOCTYPE job [<!ENTITY unit 'mm'>]><job xmlns='urn:a' n='4'><bleed>3 "
                "&unit;</bleed><p>x<b>y</b>z</p><p/><c>A<![CDATA[&]]>B</c><ink>\n  Light Gold\n</ink><code> 4C "
                "</code><foil> </foil></job>");
  Expect({{"readfromxml(ExternalXML|//dn:bleed)", "'3 mm'"},
          {"readfromxml(ExternalXML|dn:job/@n)", "'4'"},
          {"readfromxml(ExternalXML|'count(//dn:p)')", "2"},
          {"readfromxml(ExternalXML|//dn:p[1])", "'x z'"},
          {"readfromxml(ExternalXML|//dn:c)", "'A&B'"},
          {"readfromxml(ExternalXML|//dn:ink)", "'Light Gold'"},
          {"readfromxml(ExternalXML|'string(//dn:ink)')", "'Light Gold'"},
          {"readfromxml(ExternalXML|//dn:code)", "'4C'"},
          {"readfromxml(ExternalXML|//dn:foil)", "''"},
          {"readfromxml(ExternalXML|//bleed)", "4380153 *"},
          {"readfromxml(ExternalXML|//dn:p)", "4380154 *"},
          {"readfromxml(ExternalXML|//[)", "4380152 *"}});
  const std::string secret((folder_ / "secret").GetNative());
  // The content is itself a declaration of e, so the same file can be named as an entity or as a
  // DTD.
  WriteTestFile(folder_ / "secret", "<!ENTITY e 'confidential'>");
  // Three ways to name another file: a general entity, an external DTD and a parameter entity.
  for (const std::string& type : {"[<!ENTITY e SYSTEM '" + secret + "'>]", "SYSTEM '" + secret + "'",
                                  "[<!ENTITY % p SYSTEM '" + secret + "'>%p;]"}) {
    WriteTestFile(folder_ / "job.xml", "<!DOCTYPE a " + type + "><a>&e;</a>");
    // Only the absence of the word is checked; whether the evaluation fails or gives some other
    // text is left open.
    EXPECT_EQ(Evaluate(SetText().Add("x", "readfromxml(ExternalXML|'string(/)')").Get()).find("confidential"),
              std::string::npos)
        << type;
  }
}

TEST_F(Variables, ARunKeepsItsSetAndTheNextSeesTheNewOne) {
  Apply(SetText().Add("x", "1").Add("y", "1").Get());
  // Both engines exist before the file changes, but only the first has evaluated something by
  // then. It must keep its set and still answer 1 for y, while the second takes up the new one and
  // answers 22.
  GvVariableEngine first(true), second(true);
  EXPECT_EQ(Show(first, "x"), "1");
  WriteTestFile(path_, SetText().Add("x", "2").Add("y", "22").Get());
  EXPECT_EQ(Show(second, "y"), "22");
  EXPECT_EQ(Show(first, "y"), "1");
}

TEST_F(Variables, HeadersDecideValidity) {
  // Version 2.5 is accepted and 3 is not. The English name wins over the German one, the text
  // behind a NameID over the written name, and a name without language over the French one. The
  // name can be read even when the set is invalid, as the third case shows.
  const struct {
    const char* text;
    bool isValid;
    const char* name;
  } cases[] = {
      {"<VariableSet><Version>2.5</Version><Name xml:lang='de'>D</Name><Name xml:lang='en-GB'>E</Name></VariableSet>",
       true, "E"},
      {"<VariableSet><Version>1</Version><NameID>4380200</NameID><Name>N</Name></VariableSet>", true, "New Variable"},
      {"<VariableSet><Version>3</Version><Name lang='fr'>F</Name><Name>N</Name></VariableSet>", false, "N"},
      {"<VariableSet/>", false, ""},
      {"<Other><Version>1</Version></Other>", false, ""},
      {"<VariableSet>", false, ""}};
  for (const auto& item : cases) {
    const auto set = Read(item.text);
    EXPECT_EQ(set->IsValid(), item.isValid) << item.text;
    EXPECT_EQ(set->GetName().ToUTF8(), item.name);
  }
}

TEST_F(Variables, WhatIsNotUnderstoodIsWrittenBack) {
  // The operator type that holds this is not known, so the data must come back character for
  // character, with its prefixes, CDATA section and comment.
  const std::string data =
      "<OperatorData xmlns:q=\"urn:q\" q:a=\"1\"><q:b> t <![CDATA[<]]><!--c--></q:b><c "
      "xmlns=\"urn:c\"/></OperatorData>";
  // Operators are numbered anew on writing: 8 becomes 2, 9 becomes 3, and 5, which no operator
  // has, becomes -1. Operator 8 has its value directly below it and is expected back with an
  // OperatorData around it, where 007 has become the number 7.
  const std::string operators =
      Operator(7, "novel", data + Element("OperatorVersion", "4") + Children({5, 8, 9})) +
      Operator(8, "constant",
               "<Value>007</Value><AllowPredefined>true</AllowPredefined><Predefined><Item><Value>a</Value><Label>A</"
               "Label></Item></Predefined>") +
      Operator(9, "constant", "<OperatorData/><OperatorVersion>3</OperatorVersion>");
  const auto set = Read(SetText().AddRoot("x", 7).AddRoot("x", 8).AddRoot("y", 8).Get(operators));
  EXPECT_EQ(GvVariableCheckerRegistry::Check(set->GetVariable(U("x"))).size(), 1u);
  EXPECT_EQ(GvVariableCheckerRegistry::Check(set->GetVariable(U("y"))).size(), 0u);
  GxfXmlPresetFileReaderWriter::WriteFile(*set, path_);
  const std::string written = ReadTestFile(path_);
  EXPECT_NE(written.find(data), std::string::npos) << written;
  // Blanks between tags are dropped before the search, so the indentation of the written file does
  // not matter.
  EXPECT_NE(
      std::regex_replace(written, std::regex(">\\s+<"), "><")
          .find(Element("OperatorVersion", "4") + Children({-1, 2, 3}) + "</Operator>" +
                Operator(2, "constant",
                         "<OperatorData><Value>7</Value><ValueType>Number</ValueType><AllowPredefined>true</"
                         "AllowPredefined><Predefined><Item><Value>a</Value><ValueType>String</ValueType><Label>A</"
                         "Label></Item></Predefined></OperatorData><OperatorVersion>2</OperatorVersion>")),
      std::string::npos)
      << written;
  // Reads the written file and writes it again; in canonical form both must be the same, so a
  // second pass changes nothing more.
  GxfXmlPresetFileReaderWriter::WriteFile(*Read(written), folder_ / "again.nvs");
  EXPECT_EQ(Shell("xmllint --noblanks --c14n set.nvs"), Shell("xmllint --noblanks --c14n again.nvs"));
}

TEST_F(Variables, ChangesOfAGraphReachItsSet) {
  const auto set = Read(SetText().Add("x", "and(not(1)|2)").Get());
  std::string heard;
  set->VariableSourceChanged = [&](const GString& name, bool) { heard += name.ToUTF8(); };
  GvOperatorGraph& graph = set->GetVariables()[0]->graph;
  const GvOperatorRef root = graph.GetRoot();
  // The root has the children 0 and 1 only, so this removes nothing, and the set must neither
  // report a change nor count as modified.
  graph.RemoveChild(root, 2);
  EXPECT_FALSE(set->IsModified());
  graph.SetChild(root, 0, GvOperatorRef(new GvOperatorConstant));
  EXPECT_EQ(graph.GetRoots().size(), 1u);  // what hung on the old child went with it
  // The new node hangs on nothing and is a second root, so GetRoot, which needs exactly one,
  // throws. This change and the one before make the two calls in "xx".
  graph.AddNode(GvOperatorRef(new GvOperatorConstant));
  EXPECT_THROW(graph.GetRoot(), GvException);
  EXPECT_EQ(heard, "xx");
  EXPECT_TRUE(set->IsModified());
}

TEST_F(Variables, OpenSSLWritesAndReadsTheEncryptedForm) {
  // Builds and opens the encrypted form apart from the library. A package is s with 11 bytes, a
  // and b with 16 each, masked by the md5 of s and t in either order, a checksum of 16, t with 5,
  // then the vector and the encrypted text. That puts the checksum at 43 to 59 and the payload at
  // 64, where the reading half slices.
  WriteTestFile(folder_ / "package.py", R"(import hashlib, re, subprocess, sys
md5 = lambda data: hashlib.md5(data).digest()
xor = lambda a, b: bytes(x ^ y for x, y in zip(a, b))
def aes(way, a, b, vector, data):
    key = md5(md5(a + b) + bytes.fromhex(sys.argv[2]))
    return subprocess.check_output(['openssl', 'enc', way, '-aes-128-cbc', '-K', key.hex(), '-iv', vector.hex()], input=data)
if sys.argv[1] == 'write':
    a, b, s, t, vector = b'A' * 16, b'B' * 16, b'first salt.', b'other', b'V' * 16
    payload = vector + aes('-e', a, b, vector, sys.stdin.buffer.read())
    package = s + xor(a, md5(s + t)) + xor(b, md5(t + s)) + md5(s + a + b + t + payload) + t + payload
    print('<VariableSet><Version>2</Version><Encrypted>%s</Encrypted></VariableSet>' % package.hex())
else:
    p = bytes.fromhex(re.search('<Encrypted>(.*)</', sys.stdin.read())[1])
    s, t = p[:11], p[59:64]
    a, b = xor(p[11:27], md5(s + t)), xor(p[27:43], md5(t + s))
    assert md5(s + a + b + t + p[64:]) == p[43:59]
    print(aes('-d', a, b, p[64:80], p[80:]).decode())
)");
  // The spaces at both ends separate it from its neighbours in the commands below.
  const std::string key = " 6c1d9a47e3b2508f7ac4d1e69b03f528 ";
  WriteTestFile(folder_ / "plain", SetText().Add("x", "hidden").Get());
  const std::string encrypted = Shell("python3 package.py write" + key + "< plain");
  EXPECT_EQ(Evaluate(encrypted), "'hidden'");
  // The library must encrypt the set again on writing. The script slices at fixed places and
  // asserts the checksum, so the library also has to use the same lengths and sums.
  GxfXmlPresetFileReaderWriter::WriteFile(*Read(encrypted), path_);
  EXPECT_EQ(ReadTestFile(path_).find("hidden"), std::string::npos);
  EXPECT_EQ(Evaluate(Shell("python3 package.py read" + key + "< set.nvs")), "'hidden'");

  std::string damaged = encrypted;
  // Changes one digit in the middle, inside the payload. It remains a hex digit, so the package
  // still decodes and its checksum has to reveal the change.
  char& digit = damaged[damaged.size() / 2];
  digit = digit == '1' ? '0' : '1';
  EXPECT_FALSE(Read(damaged)->IsValid());
  EXPECT_FALSE(Read(Shell("python3 package.py write " + std::string(32, '0') + " < plain"))->IsValid());
  // Key and checksum are right this time, but the decrypted XML is no variable set.
  EXPECT_FALSE(Read(Shell("echo '<a/>' | python3 package.py write" + key))->IsValid());
}

}  // namespace
