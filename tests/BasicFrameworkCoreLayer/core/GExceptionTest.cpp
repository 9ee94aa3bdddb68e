/*
 * Checks the text that exceptions carry and the way a handler sorts them by class.
 * GExceptionLocation objects nest with their scopes, and an exception takes its context from the
 * innermost one alive when it is built. Recorder catches what a function throws and notes which
 * handler method was called.
 */
#include "BasicFrameworkCoreLayer/core/GException.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

namespace {

std::string TextOf(const GException& exception) { return exception.GetText().ToUTF8(); }

TEST(GException, NamesTheInnermostContextAtItsBirth) {
  EXPECT_EQ("File or directory not found or incomplete path name", TextOf(GSimpleException(40010)));

  const GPathName from("/a/old.pdf"), to("/b/new.pdf");
  const GString note("Reading the fonts");
  const GExceptionLocation moving(40075, from, to);
  EXPECT_EQ("Moving /a/old.pdf to /b/new.pdf: Disk or volume full", TextOf(GSimpleException(40001)));
  {
    const GExceptionLocation reading(note);
    // The inner context replaces the outer one; the two are not joined.
    EXPECT_EQ("Reading the fonts: General Exception", TextOf(GException()));
    const GExceptionLocation file(from);
    EXPECT_EQ("/a/old.pdf: abc", TextOf(GCustomException(5, GString("abc"))));
  }
  // With the inner scope closed, the outer context applies again.
  EXPECT_EQ("Moving /a/old.pdf to /b/new.pdf: I/O error", TextOf(GSimpleException(40003)));
  // Running out of memory is reported without context, even inside a location.
  EXPECT_EQ("Out of memory", TextOf(GMemoryException()));
}

TEST(GException, KeepsItsContextWhenItIsCopiedElsewhere) {
  const GString first("First"), second("Second");
  GException kept;
  {
    const GExceptionLocation scope(first);
    // Assigned to an object that outlives the scope, so the text must travel with the exception.
    kept = GSimpleException(2452);
  }
  const GExceptionLocation scope(second);
  // Second is the active context here, but a copy is not a new birth.
  const GException copy = kept;
  EXPECT_EQ("First: Invalid data to decode", TextOf(copy));
  EXPECT_EQ(2452, copy.GetCode());
}

TEST(GException, SpeaksWithItsOwnMessage) {
  // Only the first argument is given, so the second placeholder stays in the text. The message
  // below fills both.
  EXPECT_EQ("Could not launch viewer, error code: %2", TextOf(GLngException(40104, GString("viewer"))));
  GLngMessage message(40104);
  message.AddArgString(GString("viewer")).AddArgInteger(-3);
  const GLngException exception(message);
  EXPECT_EQ(40104, exception.GetCode());
  EXPECT_EQ("Could not launch viewer, error code: -3", TextOf(exception));
  EXPECT_EQ("", TextOf(GSimpleException(40080)));
}

class Recorder : public GExceptionHandler {
 public:
  // HandleCurrent works on the exception in flight, so it is called from inside the catch block.
  // Clearing first keeps the notes of an earlier call out of the answer.
  std::string Handle(void (*raise)()) {
    called.clear();
    try {
      raise();
    } catch (...) {
      HandleCurrent();
    }
    return called;
  }
  // Also receives classes without a method of their own here, such as GCustomException.
  void HandleException(const GException&) override { called += "any"; }
  void HandleMemoryException(const GMemoryException&) override { called += "memory"; }
  void HandleSimpleException(const GSimpleException&) override { called += "simple"; }

  std::string called;
};

TEST(GExceptionHandler, DispatchesByClass) {
  Recorder recorder;
  EXPECT_EQ("memory", recorder.Handle([] { throw GMemoryException(); }));
  // The standard exception is handled just like the library's own.
  EXPECT_EQ("memory", recorder.Handle([] { throw std::bad_alloc(); }));
  EXPECT_EQ("simple", recorder.Handle([] { throw GSimpleException(40010); }));
  EXPECT_EQ("any", recorder.Handle([] { throw GCustomException(5, GString("abc")); }));
  // Aborts and foreign exceptions pass through to the caller, and called stays empty because no
  // method ran.
  EXPECT_THROW(recorder.Handle([] { throw GAbortException(); }), GAbortException);
  EXPECT_THROW(recorder.Handle([] { throw std::runtime_error("foreign"); }), std::runtime_error);
  EXPECT_EQ("", recorder.called);
}

}  // namespace
