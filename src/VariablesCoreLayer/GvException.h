/*
 * Declares the exception of the variables code with the texts to throw it with. The constructors
 * that take a text first fill its arguments in, from %1 on, and then pass the finished message on.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

class GInternedName;

// Every failure of evaluating or writing variables; the code is the number of its message.
class GvException : public GLngException {
 public:
  // For a message that has its arguments already, such as one that was carried through a script as
  // text and read back.
  explicit GvException(const GLngMessage& message) : GLngException(message) {}
  explicit GvException(const GText& text) : GvException(GLngMessage(text)) {}
  GvException(const GText& text, const GString& argument) : GvException(GLngMessage(text).AddArgString(argument)) {}
  GvException(const GText& text, const GString& first, const GString& second)
      : GvException(GLngMessage(text).AddArgString(first).AddArgString(second)) {}
  GvException(const GText& text, const GInternedName& argument);
  GvException(const GText& text, const GLngMessage& argument)
      : GvException(GLngMessage(text).AddArgMessage(argument)) {}
};

namespace GvText {
extern const GText kUndefinedVariable, kNoAppliedSet, kNoSuchVariable, kUnknownEnvironment, kUnknownOperator,
    kScriptError, kNoConditionMet, kFailure, kSeveralRoots, kCycle, kRecursion, kOperatorNotSaved, kUnknownUnit,
    kNotANumber, kNotARange, kUnsupportedData;
}
