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

template <class... Texts>
GString Compose(std::int32_t message, const Texts&... arguments) {
  GString text = LookupMessage(static_cast<std::uint32_t>(message));
  if constexpr (sizeof...(Texts) > 0) text.FormatList({&arguments...});
  return text;
}

// Offsets come from files.
std::int32_t Offset(std::int32_t base, std::int32_t offset) {
  return static_cast<std::int32_t>(static_cast<std::uint32_t>(base) + static_cast<std::uint32_t>(offset));
}
GString TextAt(std::int32_t base, std::int32_t offset) { return Compose(Offset(base, offset)); }
GString Whole(std::int32_t number) { return GString::GStringFromLong(number); }
GString Real(double number) { return GString::GStringFromDouble(number, 1); }

}  // namespace

GODBInterpreter* GODBInterpreter::Current() { return currentInterpreter; }

void GODBInterpreter::SetCurrent(std::unique_ptr<GODBInterpreter> interpreter) {
  currentInterpreter = interpreter.get();
  ownedInterpreter = std::move(interpreter);
}

GODBInterpreter* GODBInterpreter::SwapCurrent(GODBInterpreter* interpreter) {
  return std::exchange(currentInterpreter, interpreter);
}

void GODBInterpreter::LogMessage(Kind kind, std::int32_t message, Mode mode) {
  PutMessageUncounted(kind, Compose(message), mode);
}

void GODBInterpreter::LogMessageWithText(Kind kind, std::int32_t message, const GString& a, Mode mode) {
  PutMessageUncounted(kind, Compose(message, a), mode);
}

void GODBInterpreter::LogMessageWithMessage(Kind kind, std::int32_t message, std::int32_t base, std::int32_t offset,
                                            Mode mode) {
  LogMessageWithText(kind, message, TextAt(base, offset), mode);
}

void GODBInterpreter::LogMessageWithTwoNumbers(Kind kind, std::int32_t message, std::int32_t a, std::int32_t b,
                                               Mode mode) {
  LogText(kind, Compose(message, Whole(a), Whole(b)), mode);
}

void GODBInterpreter::LogMessageWithThreeMessages(Kind kind, std::int32_t message, std::int32_t base,
                                                  std::int32_t first, std::int32_t second, std::int32_t third,
                                                  Mode mode) {
  LogText(kind, Compose(message, TextAt(base, first), TextAt(base, second), TextAt(base, third)), mode);
}

void GODBInterpreter::LogMessage2(Kind kind, std::int32_t message, std::int32_t count, Mode mode) {
  PutFreeMessage(kind, Compose(message), count, mode);
}

void GODBInterpreter::LogMessage2WithMessage(Kind kind, std::int32_t message, std::int32_t base, std::int32_t offset,
                                             std::int32_t count, Mode mode) {
  PutFreeMessage(kind, Compose(message, TextAt(base, offset)), count, mode);
}

void GODBInterpreter::LogMessage5(Kind kind, std::int32_t message, std::int32_t count, const Place& place, Mode mode) {
  PutObjectMessage(kind, Compose(message), count, place, mode);
}

void GODBInterpreter::LogMessageWithText5(Kind kind, std::int32_t message, const GString& a, std::int32_t count,
                                          const Place& place, Mode mode) {
  PutObjectMessage(kind, Compose(message, a), count, place, mode);
}

void GODBInterpreter::LogMessageWithTwoTexts5(Kind kind, std::int32_t message, const GString& a, const GString& b,
                                              std::int32_t count, const Place& place, Mode mode) {
  PutObjectMessage(kind, Compose(message, a, b), count, place, mode);
}

void GODBInterpreter::LogMessageWithMessage5(Kind kind, std::int32_t message, std::int32_t base, std::int32_t offset,
                                             std::int32_t count, const Place& place, Mode mode) {
  LogMessageWithText5(kind, message, TextAt(base, offset), count, place, mode);
}

void GODBInterpreter::LogMessageWithNumber5(Kind kind, std::int32_t message, std::int32_t a, std::int32_t count,
                                            const Place& place, Mode mode) {
  LogMessageWithText5(kind, message, Whole(a), count, place, mode);
}

void GODBInterpreter::LogMessageWithTwoNumbers5(Kind kind, std::int32_t message, std::int32_t a, std::int32_t b,
                                                std::int32_t count, const Place& place, Mode mode) {
  LogMessageWithTwoTexts5(kind, message, Whole(a), Whole(b), count, place, mode);
}

void GODBInterpreter::LogMessageWithTwoReals5(Kind kind, std::int32_t message, double x, double y, std::int32_t count,
                                              const Place& place, Mode mode) {
  LogMessageWithTwoTexts5(kind, message, Real(x), Real(y), count, place, mode);
}

void GODBInterpreter::LogMessageWithNumberAndTwoReals5(Kind kind, std::int32_t message, std::int32_t a, double x,
                                                       double y, std::int32_t count, const Place& place, Mode mode) {
  PutObjectMessage(kind, Compose(message, Whole(a), Real(x), Real(y)), count, place, mode);
}

void GODBInterpreter::LogDetailPair(Kind kind, std::int32_t message, std::int32_t base, std::int32_t offset,
                                    const GString& a, const GString& b, Mode mode) {
  PutDetailMessage(kind, Compose(message, a), Compose(Offset(base, offset), b), mode);
}

void GODBInterpreter::LogDetailPairCounted(Kind kind, std::int32_t message, std::int32_t base, std::int32_t offset,
                                           const GString& a, std::int32_t count, Mode mode) {
  PutCountedDetailMessage(kind, Compose(message, a), TextAt(base, offset), count, mode);
}
