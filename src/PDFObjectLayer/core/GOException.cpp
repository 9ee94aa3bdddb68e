/*
 * Sorts the object model's failures to their handlers, names the font in messages, and holds the
 * one process-wide reporter, which Set replaces and deletes.
 */
#include "PDFObjectLayer/core/GOException.h"

namespace {

std::unique_ptr<GOErrorReporter>& Reporter() {
  static auto& reporter = *new std::unique_ptr<GOErrorReporter>;
  return reporter;
}

}  // namespace

GOExceptionHandler::~GOExceptionHandler() = default;

void GOExceptionHandler::HandleCurrentException() {
  try {
    throw;
  } catch (const GOSimpleException& e) {
    // Caught ahead of its base class, which would otherwise take it too.
    HandleGOSimpleException(e);
  } catch (const GOException& e) {
    HandleGOException(e);
  }
}

GLngMessage GOExceptionContextGOFontResource::GetMessage() const {
  // Reached when the name lookup itself fails and asks for its context; without the flag this
  // would recurse endlessly.
  if (asking_) return GLngMessage(GLngMessage(GOCode::kNoFontName).ToString());
  struct Asking {
    explicit Asking(bool& flag) : flag(flag) { flag = true; }
    ~Asking() { flag = false; }
    bool& flag;
  } asking(asking_);
  return GLngMessage(getFontName_());
}

GOErrorReporter::~GOErrorReporter() = default;
GOErrorReporter* GOErrorReporter::Get() { return Reporter().get(); }
void GOErrorReporter::Set(std::unique_ptr<GOErrorReporter> reporter) { Reporter() = std::move(reporter); }
