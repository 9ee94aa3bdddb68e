#include "renderer/GraphicsTools/functions/FunctionType4.h"

#include <utility>
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numbers>
#include <string>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/Geometry.h"

namespace GraphicsTools {
namespace {

// In the order of their names.
enum class ProcOperator : std::int32_t {
  kAbs,
  kAdd,
  kAnd,
  kAtan,
  kBitshift,
  kCeiling,
  kCopy,
  kCos,
  kCvi,
  kCvr,
  kDiv,
  kDup,
  kEq,
  kExch,
  kExp,
  kFalse,
  kFloor,
  kGe,
  kGt,
  kIdiv,
  kIf,
  kIfelse,
  kIndex,
  kLe,
  kLn,
  kLog,
  kLt,
  kMod,
  kMul,
  kNe,
  kNeg,
  kNot,
  kOr,
  kPop,
  kRoll,
  kRound,
  kSin,
  kSqrt,
  kSub,
  kTrue,
  kTruncate,
  kXor,
  kUnknown
};
constexpr std::string_view kOperatorNames[] = {
    "abs",   "add",  "and",   "atan", "bitshift", "ceiling", "copy", "cos",      "cvi",  "cvr", "div",
    "dup",   "eq",   "exch",  "exp",  "false",    "floor",   "ge",   "gt",       "idiv", "if",  "ifelse",
    "index", "le",   "ln",    "log",  "lt",       "mod",     "mul",  "ne",       "neg",  "not", "or",
    "pop",   "roll", "round", "sin",  "sqrt",     "sub",     "true", "truncate", "xor"};
static_assert(std::size(kOperatorNames) == static_cast<std::size_t>(ProcOperator::kUnknown));

constexpr const char* kUnderflow = "stack underflow";
constexpr const char* kOverflow = "stack overflow";
constexpr const char* kRangeCheck = "rangecheck error";
constexpr const char* kTypeCheck = "typecheck error";
constexpr const char* kSyntax = "syntax error";
constexpr double kDegree = std::numbers::pi / 180;
constexpr int kDeepestProcedure = 100;
constexpr std::size_t kLongestName = 15;

void Require(bool condition, const char* error) {
  if (!condition) throw Exception(std::string("Error in type 4 function evaluation: ") + error);
}

// A double holds every value exactly: integers, truth values, and the numbers of operators and procedures.
struct ProcToken {
  enum Type { kReal, kInteger, kBoolean, kOperator, kProcedure } type = kInteger;
  double value = 0;

  static ProcToken Real(double value) { return {kReal, value}; }
  static ProcToken Integer(std::int64_t value) {
    return {kInteger, static_cast<double>(static_cast<std::int32_t>(value))};
  }
  static ProcToken Boolean(bool value) { return {kBoolean, static_cast<double>(value)}; }
  std::int64_t AsInteger() const { return FloorToInt(type == kReal ? std::round(value) : value); }
};
using ProcTokens = std::vector<ProcToken>;

bool IsProcDigit(char c) { return c >= '0' && c <= '9'; }
bool IsProcLetter(char c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }

}  // namespace

class Proc {
 public:
  explicit Proc(std::string_view text) : main_(ReadList(text, 0)) {
    if (main_.size() == 1 && main_[0].type == ProcToken::kProcedure) main_ = std::exchange(procedures_.back(), {});
  }

  void Clear() { count_ = steps_ = 0; }
  void Push(const ProcToken& token) {
    Require(count_ < kRoom, kOverflow);
    stack_[count_++] = token;
  }
  void Run(double* out, std::int32_t outputs) {
    Execute(main_, 0);
    if (count_ != outputs) throw Exception("Wrong number of outputs in Type 4 function");
    for (std::int32_t i = 0; i < outputs; ++i) out[i] = stack_[i].value;
  }

 private:
  static constexpr std::int32_t kRoom = 100;
  static constexpr std::int32_t kMostSteps = 100000;  // a procedure on the stack can be copied and run again and again

  ProcTokens ReadList(std::string_view& text, int depth) {
    if (depth > kDeepestProcedure) throw Exception(kSyntax);
    ProcTokens list;
    while (!text.empty()) {
      const char c = text[0];
      if (IsProcDigit(c) || c == '-' || c == '+' || c == '.') {
        list.push_back(ReadNumber(text));
      } else if (c == '%') {
        text.remove_prefix(std::min(text.find_first_of("\r\n"), text.size()));
      } else if (c == '{' || c == '}' || c == ' ' || c == '\0' || (c >= '\t' && c <= '\r')) {
        text.remove_prefix(1);
        if (c == '}') return list;
        if (c != '{') continue;
        ProcTokens body = ReadList(text, depth + 1);
        list.push_back({ProcToken::kProcedure, static_cast<double>(procedures_.size())});
        procedures_.push_back(std::move(body));
      } else {
        list.push_back(ReadName(text));
      }
    }
    if (depth > 0) throw Exception(kSyntax);
    return list;
  }

  static ProcToken ReadNumber(std::string_view& text) {
    const bool isNegative = text[0] == '-';
    if (isNegative || text[0] == '+') text.remove_prefix(1);
    const std::string_view digits = text.substr(0, text.find_first_not_of("0123456789."));
    text.remove_prefix(digits.size());
    const auto points = std::ranges::count(digits, '.');
    if (points > 1) throw Exception(kSyntax);
    double value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (isNegative) value = -value;
    return points ? ProcToken::Real(value) : ProcToken::Integer(FloorToInt(value));
  }

  static ProcToken ReadName(std::string_view& text) {
    if (std::string_view("abcdefgilmnoprstx").find(text[0]) == text.npos) throw Exception(kSyntax);
    std::size_t length = 1;
    while (length < std::min(text.size(), kLongestName) && IsProcLetter(text[length])) ++length;
    const auto code = std::ranges::find(kOperatorNames, text.substr(0, length)) - kOperatorNames;
    text.remove_prefix(length);
    return {ProcToken::kOperator, static_cast<double>(code)};
  }

  ProcToken Pop() {
    Require(count_ > 0, kUnderflow);
    return stack_[--count_];
  }

  void Execute(const ProcTokens& list, int depth) {
    Require(depth <= kDeepestProcedure && (steps_ += static_cast<std::int64_t>(list.size())) <= kMostSteps, kOverflow);
    for (const ProcToken& token : list) {
      if (token.type == ProcToken::kOperator) {
        Apply(static_cast<ProcOperator>(static_cast<std::int32_t>(token.value)), depth);
      } else {
        Push(token);
      }
    }
  }

  void Apply(ProcOperator code, int depth) {
    using enum ProcOperator;
    switch (code) {
      case kUnknown:
        return Require(false, kSyntax);
      case kTrue:
      case kFalse:
        return Push(ProcToken::Boolean(code == kTrue));
      case kIf:
      case kIfelse:
        return Branch(code == kIfelse, depth);
      case kPop:
        return static_cast<void>(Pop());
      case kDup:
        return Index(0);
      case kIndex:
        Require(count_ < kRoom, kOverflow);
        return Index(PopCount());
      case kExch:
        Require(count_ >= 2, kUnderflow);
        return std::swap(stack_[count_ - 1], stack_[count_ - 2]);
      case kCopy:
        return Copy(PopCount());
      case kRoll:
        return Roll();
      case kAbs:
      case kCeiling:
      case kCos:
      case kCvi:
      case kCvr:
      case kFloor:
      case kLn:
      case kLog:
      case kNeg:
      case kNot:
      case kRound:
      case kSin:
      case kSqrt:
      case kTruncate:
        return Push(ApplyToOne(code, Pop()));
      default: {
        const ProcToken b = Pop(), a = Pop();
        return Push(ApplyToTwo(code, a, b));
      }
    }
  }

  std::int64_t PopCount() {
    const std::int64_t count = Pop().AsInteger();
    Require(count >= 0, kRangeCheck);
    return count;
  }
  void Index(std::int64_t below) {
    Require(below < count_, kUnderflow);
    Push(stack_[count_ - 1 - below]);
  }
  void Copy(std::int64_t count) {
    Require(count <= count_, kUnderflow);
    Require(count_ + count < kRoom, kOverflow);
    for (std::int64_t i = 0; i < count; ++i) Index(count - 1);
  }
  void Roll() {
    const std::int64_t by = Pop().AsInteger(), count = PopCount();
    Require(count <= count_, kUnderflow);
    const auto end = stack_.begin() + count_;
    if (count > 0) std::rotate(end - count, end - (by % count + count) % count, end);
  }
  void Branch(bool hasElse, int depth) {
    const ProcToken last = Pop(), first = hasElse ? Pop() : last, condition = Pop();
    Require(condition.type == ProcToken::kBoolean && first.type == ProcToken::kProcedure &&
                last.type == ProcToken::kProcedure,
            kTypeCheck);
    if (condition.value != 0 || hasElse)
      Execute(procedures_[(condition.value != 0 ? first : last).AsInteger()], depth + 1);
  }

  static ProcToken ApplyToOne(ProcOperator code, const ProcToken& a) {
    using enum ProcOperator;
    const bool isReal = a.type == ProcToken::kReal;
    if (code == kCvi || code == kCvr || code == kFloor || code == kNeg)
      Require(a.type != ProcToken::kBoolean, kTypeCheck);
    switch (code) {
      case kAbs:
        return isReal ? ProcToken::Real(std::abs(a.value)) : a.value < 0 ? ProcToken::Integer(-a.AsInteger()) : a;
      case kCeiling:
        return ProcToken::Real(std::ceil(a.value));
      case kCos:
        return ProcToken::Real(std::cos(a.value * kDegree));
      case kSin:
        return ProcToken::Real(std::sin(a.value * kDegree));
      case kCvi:
        return isReal ? ProcToken::Integer(FloorToInt(std::trunc(a.value))) : a;
      case kCvr:
        return a.type == ProcToken::kInteger ? ProcToken::Real(a.value) : a;
      case kFloor:
        return {a.type, std::floor(a.value)};
      case kTruncate:
        return {a.type, std::trunc(a.value)};
      case kLn:
        return ProcToken::Real(std::log(a.value));
      case kLog:
        return ProcToken::Real(std::log10(a.value));
      case kNeg:
        return isReal ? ProcToken::Real(-a.value) : ProcToken::Integer(-a.AsInteger());
      case kRound:
        return ProcToken::Real(std::round(a.value));
      case kNot:
        Require(!isReal, kTypeCheck);
        return a.type == ProcToken::kBoolean ? ProcToken::Boolean(a.value == 0) : ProcToken::Integer(~a.AsInteger());
      default:
        Require(a.value >= 0, kRangeCheck);
        return ProcToken::Real(std::sqrt(a.value));
    }
  }

  static ProcToken ApplyToTwo(ProcOperator code, const ProcToken& a, const ProcToken& b) {
    using enum ProcOperator;
    const auto both = [&](ProcToken::Type type) { return a.type == type && b.type == type; };
    const auto logical = [&](std::int64_t bits) {
      return both(ProcToken::kBoolean) ? ProcToken::Boolean(bits != 0) : ProcToken::Integer(bits);
    };
    const bool areIntegers = both(ProcToken::kInteger);
    if (code == kBitshift || code == kMod) Require(areIntegers, kTypeCheck);
    if (code == kOr || code == kXor) Require(a.type == b.type, kTypeCheck);
    switch (code) {
      case kAdd:
        return areIntegers ? ProcToken::Integer(a.AsInteger() + b.AsInteger()) : ProcToken::Real(a.value + b.value);
      case kSub:
        return areIntegers ? ProcToken::Integer(a.AsInteger() - b.AsInteger()) : ProcToken::Real(a.value - b.value);
      case kMul:
        return a.type == ProcToken::kReal || b.type == ProcToken::kReal
                   ? ProcToken::Real(a.value * b.value)
                   : ProcToken::Integer(a.AsInteger() * b.AsInteger());
      case kDiv:
        Require(b.value != 0, kRangeCheck);
        return ProcToken::Real(a.value / b.value);
      case kIdiv:
      case kMod:
        Require(b.AsInteger() != 0, kRangeCheck);
        return ProcToken::Integer(code == kIdiv ? a.AsInteger() / b.AsInteger() : a.AsInteger() % b.AsInteger());
      case kAtan: {
        Require(a.value != 0 || b.value != 0, kRangeCheck);
        const double degrees = std::atan2(a.value, b.value) / kDegree;
        return ProcToken::Real(degrees < 0 ? degrees + 360 : degrees);
      }
      case kBitshift:
        return ProcToken::Integer(b.value > 0 ? a.AsInteger() << b.AsInteger() % 32
                                              : a.AsInteger() >> -b.AsInteger() % 32);
      case kExp:
        return ProcToken::Real(std::pow(a.value, b.value));
      case kAnd:
        return logical(a.AsInteger() & b.AsInteger());
      case kOr:
        return logical(a.AsInteger() | b.AsInteger());
      case kXor:
        return logical(a.AsInteger() ^ b.AsInteger());
      case kEq:
        return ProcToken::Boolean(a.value == b.value);
      case kGe:
        return ProcToken::Boolean(a.value >= b.value);
      case kGt:
        return ProcToken::Boolean(a.value > b.value);
      case kLe:
        return ProcToken::Boolean(a.value <= b.value);
      case kLt:
        return ProcToken::Boolean(a.value < b.value);
      default:
        return ProcToken::Boolean(a.value != b.value);
    }
  }

  std::vector<ProcTokens> procedures_;
  ProcTokens main_;
  std::array<ProcToken, kRoom> stack_;
  std::int64_t count_ = 0;
  std::int64_t steps_ = 0;
};

FunctionType4::FunctionType4() = default;
FunctionType4::~FunctionType4() = default;

void FunctionType4::SetProgram(std::string_view text) { program_ = std::make_unique<Proc>(text); }

void FunctionType4::Initialize() {
  if (!program_) throw Exception("Type 4 function procedure not set up");
  if (inputCount == 0) throw Exception("Type 4 domain not set up");
  if (outputCount == 0) throw Exception("Type 4 range not set up");
}

void FunctionType4::EvaluateN(const double* in, double* out) {
  program_->Clear();
  for (std::int32_t i = 0; i < inputCount; ++i)
    program_->Push(ProcToken::Real(Clip(in[i], domain[2 * i], domain[2 * i + 1])));
  program_->Run(out, outputCount);
  ClipToRange(out);
}

}  // namespace GraphicsTools
