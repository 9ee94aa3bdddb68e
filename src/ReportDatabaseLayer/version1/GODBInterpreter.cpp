/*
 * Holds the process-wide current interpreter and turns message numbers into text before handing
 * them to its virtual Put methods. The current pointer is kept apart from the owning one, because
 * an interpreter can be either given for good or only lent.
 */
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"

#include <utility>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GText.h"

namespace {

const GText kInterpretedKindTexts[] = {{static_cast<std::int32_t>(GODBKind::kFixed), "Fixed"},
                                       {static_cast<std::int32_t>(GODBKind::kWarning), "Warning"},
                                       {static_cast<std::int32_t>(GODBKind::kError), "Error"}};

GODBInterpreter* currentInterpreter = nullptr;
std::unique_ptr<GODBInterpreter> ownedInterpreter;

}  // namespace

GODBInterpreter* GODBInterpreter::Current() { return currentInterpreter; }

void GODBInterpreter::SetCurrent(std::unique_ptr<GODBInterpreter> interpreter) {
  // The address has to be taken before the move empties the argument. An empty argument ends the
  // interpretation and deletes the owned one.
  currentInterpreter = interpreter.get();
  ownedInterpreter = std::move(interpreter);
}

GODBInterpreter* GODBInterpreter::SwapCurrent(GODBInterpreter* interpreter) {
  // The owning pointer stays as it is, so a lender has to swap the earlier interpreter back before
  // its own dies.
  return std::exchange(currentInterpreter, interpreter);
}

void GODBInterpreter::LogMessage(Kind kind, std::int32_t message, Mode mode) {
  PutMessageUncounted(kind, LookupMessage(message), mode);
}

void GODBInterpreter::LogMessage2(Kind kind, std::int32_t message, std::int32_t count, Mode mode) {
  PutFreeMessage(kind, LookupMessage(message), count, mode);
}

void GODBInterpreter::LogMessage5(Kind kind, std::int32_t message, std::int32_t count, const Place& place, Mode mode) {
  PutObjectMessage(kind, LookupMessage(message), count, place, mode);
}
