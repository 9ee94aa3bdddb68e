/*
 * Defines the numbered texts that failures in the variables code are made from, and the one
 * exception constructor that needs a complete GInternedName. A thrower picks a text and passes its
 * arguments to a GvException, which puts them in place of %1 and %2. The number stays with the
 * message, so callers can tell failures apart without reading the words.
 */
#include "VariablesCoreLayer/GvException.h"

#include "BasicFrameworkCoreLayer/core/GInternedName.h"

// Turns the name into a string and goes on to the constructor for string arguments. Its place here
// lets the header do with a forward declaration of GInternedName.
GvException::GvException(const GText& text, const GInternedName& argument)
    : GvException(text, GString::FromUTF8(argument.View())) {}

namespace GvText {

const GText kUndefinedVariable{4380004, "undefined variable %1"};
const GText kNoAppliedSet{4380100, "There is no applied Variable Set."};
// Needs two arguments, the set before the variable; exchanged, they would still make a message,
// but a false one.
const GText kNoSuchVariable{4380101, "The Variable Set '%1' does not contain a variable named '%2'."};
// The operator engine throws this when neither it nor the registry has an environment with the
// identifier.
const GText kUnknownEnvironment{
    4380102, "This variable is not fully supported by this version of the software.\nThe environment '%1' is unknown."};
const GText kUnknownOperator{
    4380103, "This variable is not fully supported by this version of the software.\nThe operator '%1' is unknown."};
// Takes the text of what a script threw, unless that text carries a GvException from an argument.
// A script that throws "x" gives "Javascript error: x."
const GText kScriptError{4380105, "Javascript error: %1."};
const GText kNoConditionMet{4380107, "None of the conditions are met for variable '%1'."};
// The argument makes up the whole message, so only the number tells that it came by this way.
const GText kFailure{4380108, "%1"};
const GText kSeveralRoots{4380109, "Operator graph has more than one root."};
// The engine throws this in two cases: a graph that has nodes but yields no root, and a node whose
// value is asked for while that node is still being evaluated.
const GText kCycle{4380110, "Operator graph has cycli."};
// Tells that the engine's limit of nested operators was reached, so a very deep chain that would
// end also gets it. The argument is the name that was handed to the evaluation, not that of the
// innermost operator.
const GText kRecursion{4380111, "Infinite recursion while evaluating '%1'."};
const GText kOperatorNotSaved{4380112, "Error while saving operator named '%1'."};
const GText kUnknownUnit{4380115, "Unsupported unit type: %1."};
const GText kNotANumber{4380116, "'%1' is not a number."};
const GText kNotARange{4380117, "'%1' is not a range."};
const GText kUnsupportedData{
    4380300,
    "This variable has settings not supported by this version of the software. These may be removed when saving."};

// For editors of variable sets.
const GText kEditorTexts[] = {
    {4380000, "%1: %2"},
    {4380001, "variable used recursively: %1"},
    {4380002, "configuration not complete"},
    {4380003, "variable used in its own definition"},
    {4380005, "This variable uses the unknown variable type \"%1\" and cannot be edited."},
    {4380010, "Job Ticket"},
    {4380011, "Text with Variables"},
    {4380012, "Script Expression"},
    {4380104, "Error while evaluating variable '%1'."},
    {4380106, "None of the conditions in '%1' are met."},
    {4380113, "Missing parameters while evaluating '%1'."},
    {4380114, "Unsupported parameters while evaluating '%1'."},
    {4380200, "New Variable"},
    {4380201, "copy"},
    {4500500, "Browse..."},
    {4500501, "Job Ticket"},
    {4500502, "XPath:"},
    {4500503, "Sample file:"},
    {4500504, "Select XPath from sample file"},
    {4500505, "XMP"},
    {4500506, "Select sample file"},
    {4500600, "Select a sample file to browse an XPath."},
    {4500601, "The selected sample file cannot be parsed."},
    {4500700, "Corrupt internal data."},
    {4500701, "Segment does not specify a character range."},
    {4500702, "Search does not contain a valid regular expression."},
    {4500703, "Not supported by this version of the software."},
    {4500750, "Text manipulation:"},
    {4500751, "Trim leading whitespace"},
    {4500752, "Trim trailing whitespace"},
    {4500753, "Merge adjacent whitespace"},
    {4500754, "Case:"},
    {4500755, "Unchanged"},
    {4500756, "Convert to lowercase"},
    {4500757, "Convert to uppercase"},
    {4500779, "After:"},
    {4500780, "Before:"},
    {4500781, "Segment:"},
    {4500782, "Search:"},
    {4500800,
     "Merge all adjacent whitespace into a single space character.\nThis action will also replace all whitespace "
     "characters by a space character."},
    {4500801, "Result is everything starting after the first occurrence of the specified string (case insensitive)."},
    {4500802, "Result is everything before the last occurrence of the specified string (case insensitive)."},
    {4500803, "The substring between and including the characters indicated by the indices"},
    {4500804,
     "If the original string matches the specified regular expression (case sensitive),\n"
     "the result is the part of the string that matches the expression.\n\n"
     "Captures are supported, if any are present, the captures will be returned instead\n"
     "of the full substring. If there is more than one capture, a space is inserted in between.\n\n"
     "Examples for input \"somestringt(est)\":\n"
     "ring           \t-> ring\n"
     "RING           \t->\n"
     "r.*gt          \t-> ringt\n"
     "a              \t-> \n"
     "some(.*)gt     \t-> strin\n"
     "(.*)string(.*) \t-> some t(est)\n"
     "t\\(.*         \t-> t(est)"},
};

}  // namespace GvText
