/*
 * Compiles a PostScript calculator program into a flat list of instructions and runs it on a stack
 * of typed operands. Compiler reads the text once and turns the nested blocks of `if` and `ifelse`
 * into forward jumps; Machine then walks the list, leaving the arithmetic to Unary and Binary.
 * Malformed programs, a stack that runs empty or full and exceeded limits all end in Require,
 * which throws. The code stays unchanged after construction, while the stack belongs to the
 * calling thread and is reset at the start of each run.
 */
#include "PDFObjectLayer/functions/GOCalculator.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <functional>
#include <limits>
#include <numbers>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/core/GOException.h"

// Named, since the private classes of GOCalculator hold its types.
namespace calculator {

// clang-format off
enum class Op : std::uint8_t {
  // Down to kFalse the order must be that of kNames, because ReadToken turns a name's place into
  // the operator: "or" stands at 1 and becomes kOr. The static_assert below compares only the
  // number of entries, not their order.
  kAnd, kOr, kXor, kNot, kIf, kIfElse, kEq, kGe, kGt, kLe, kLt, kNe, kPop, kDup, kCopy, kExch, kIndex, kRoll, kAbs,
  kAdd, kAtan, kBitShift, kCeiling, kCos, kCvi, kCvr, kDiv, kExp, kFloor, kIdiv, kLn, kLog, kMod, kMul, kNeg, kRound,
  kSin, kSqrt, kSub, kTruncate, kTrue, kFalse,
  // No names of operators.
  kOpen, kClose, kReal, kInteger, kJump, kJumpUnless,
};
constexpr std::string_view kNames[] = {
  "and", "or", "xor", "not", "if", "ifelse", "eq", "ge", "gt", "le", "lt", "ne", "pop", "dup", "copy", "exch", "index",
  "roll", "abs", "add", "atan", "bitshift", "ceiling", "cos", "cvi", "cvr", "div", "exp", "floor", "idiv", "ln", "log",
  "mod", "mul", "neg", "round", "sin", "sqrt", "sub", "truncate", "true", "false",
};
// clang-format on
static_assert(std::size(kNames) == static_cast<std::size_t>(Op::kOpen));

constexpr double kHalfTurn = 180;

// Kept out of line, so that Require, which guards each access to the stack, adds only a test and a
// call.
[[noreturn, gnu::noinline]] void Fail() { throw GOSimpleException(GOCalculator::kInvalid); }
inline void Require(bool condition) {
  if (!condition) [[unlikely]]
    Fail();
}

// Toward zero; what does not fit stops at the ends, and NaN is 0.
std::int32_t ClampToInteger(double value) {
  using Limits = std::numeric_limits<std::int32_t>;
  // Clamped before the cast, which is undefined for a double out of range; NaN would pass through
  // the clamp. 3e9 becomes 2147483647, and -2.7 becomes -2.
  return std::isnan(value) ? 0 : static_cast<std::int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()));
}

// Integers and booleans are held as doubles too, which is exact.
struct Operand {
  enum Type : std::uint8_t { kInteger, kReal, kBoolean };
  double value;
  Type type;

  static Operand Integer(std::int64_t value) {  // wraps round
    return {static_cast<double>(static_cast<std::int32_t>(value)), kInteger};
  }
  static Operand Real(double value) { return {value, kReal}; }
  static Operand Boolean(bool value) { return {value ? 1.0 : 0.0, kBoolean}; }
  std::int64_t AsInteger() const { return ClampToInteger(value); }
};

template <class Operation>
Operand Arithmetic(Operand a, Operand b, Operation operation) {
  // The result is an integer only when both operands are. They have 32 bits and are computed in
  // 64, so nothing overflows before Integer wraps the result: 65536 times 65536 gives 0.
  if (a.type != Operand::kInteger || b.type != Operand::kInteger) return Operand::Real(operation(a.value, b.value));
  return Operand::Integer(operation(a.AsInteger(), b.AsInteger()));
}

template <class Operation>
Operand Logic(Operand a, Operand b, Operation operation) {
  // Two integers are combined bit by bit and two booleans as 0 and 1; a mixed pair or a real is
  // refused. 5 and 3 give 1 for `and`, 7 for `or`, 6 for `xor`.
  Require(a.type == b.type && a.type != Operand::kReal);
  return {static_cast<double>(operation(a.AsInteger(), b.AsInteger())), a.type};
}

Operand Shift(std::int64_t value, std::int64_t count) {
  // A shift by 64 or more would be undefined. 32 places are enough: to the left no bit is left in
  // the lower half, to the right only the sign. 1 shifted by 3 gives 8, and 8 shifted by -2 gives
  // 2.
  const std::int64_t places = std::min<std::int64_t>(std::abs(count), 32);
  return Operand::Integer(count >= 0 ? value << places : value >> places);
}

Operand Binary(Op op, Operand a, Operand b) {
  switch (op) {
    case Op::kAnd:
      return Logic(a, b, std::bit_and<>());
    case Op::kOr:
      return Logic(a, b, std::bit_or<>());
    case Op::kXor:
      return Logic(a, b, std::bit_xor<>());
    case Op::kEq:
      // Comparisons look at the values and not at the types, so the integer 1 equals the real 1.0.
      return Operand::Boolean(a.value == b.value);
    case Op::kNe:
      return Operand::Boolean(a.value != b.value);
    case Op::kGe:
      return Operand::Boolean(a.value >= b.value);
    case Op::kGt:
      return Operand::Boolean(a.value > b.value);
    case Op::kLe:
      return Operand::Boolean(a.value <= b.value);
    case Op::kLt:
      return Operand::Boolean(a.value < b.value);
    case Op::kAdd:
      return Arithmetic(a, b, std::plus<>());
    case Op::kSub:
      return Arithmetic(a, b, std::minus<>());
    case Op::kMul:
      return Arithmetic(a, b, std::multiplies<>());
    case Op::kDiv:
      // A zero divisor gives 0 here and in the two cases below, so no infinity arises and no
      // integer division traps.
      return Operand::Real(b.value == 0 ? 0 : a.value / b.value);
    case Op::kIdiv:  // in 64 bits, where the smallest integer can be divided by -1
      return Operand::Integer(b.AsInteger() == 0 ? 0 : a.AsInteger() / b.AsInteger());
    case Op::kMod:
      return Operand::Integer(b.AsInteger() == 0 ? 0 : a.AsInteger() % b.AsInteger());
    case Op::kExp:
      return Operand::Real(std::pow(a.value, b.value));
    case Op::kBitShift:
      return Shift(a.AsInteger(), b.AsInteger());
    // Only kAtan arrives here; a new binary operator without a case of its own would be computed
    // as one. The angle is in degrees from 0 to 360: for -1 and 1, atan2 gives -45, which becomes
    // 315.
    default: {
      const double angle = std::atan2(a.value, b.value) * kHalfTurn / std::numbers::pi;
      return Operand::Real(angle < 0 ? angle + 2 * kHalfTurn : angle);
    }
  }
}

Operand Unary(Op op, Operand a) {
  const bool isInteger = a.type == Operand::kInteger, isReal = a.type == Operand::kReal;
  switch (op) {
    case Op::kNot:
      Require(!isReal);
      // Integers have all bits turned, so 5 becomes -6; booleans change sides.
      return isInteger ? Operand::Integer(~a.AsInteger()) : Operand::Boolean(a.value == 0);
    case Op::kAbs:
      // Clamped first, because the smallest integer has no positive counterpart: -2147483648 gives
      // 2147483647 instead of wrapping back to itself. Negation below does the same.
      return isInteger ? Operand::Integer(ClampToInteger(std::fabs(a.value))) : Operand::Real(std::fabs(a.value));
    case Op::kNeg:
      return isInteger ? Operand::Integer(ClampToInteger(-a.value)) : Operand::Real(-a.value);
    case Op::kCeiling:
      return Operand::Real(std::ceil(a.value));
    case Op::kFloor:
      return Operand::Real(std::floor(a.value));
    case Op::kRound:
      // Halves go up, also below zero: 2.5 becomes 3 and -2.5 becomes -2.
      return isReal ? Operand::Integer(ClampToInteger(std::floor(a.value + 0.5))) : a;
    case Op::kTruncate:
      return isReal ? Operand::Integer(a.AsInteger()) : a;
    case Op::kCvi:
      return Operand::Integer(a.AsInteger());
    case Op::kCos:
      return Operand::Real(std::cos(a.value * std::numbers::pi / kHalfTurn));
    case Op::kSin:
      return Operand::Real(std::sin(a.value * std::numbers::pi / kHalfTurn));
    case Op::kLn:
      return Operand::Real(std::log(a.value));
    case Op::kLog:
      return Operand::Real(std::log10(a.value));
    case Op::kSqrt:
      return Operand::Real(std::sqrt(a.value));
    // Only kCvr arrives here.
    default:
      return Operand::Real(a.value);
  }
}

}  // namespace calculator

struct GOCalculator::Instruction {
  calculator::Op op;
  // Jumps hold an index and not a pointer, since the list still grows while it is compiled.
  double operand = 0;  // the number to push, or the place to jump to
};

class GOCalculator::Compiler {
 public:
  Compiler(GInStream& text, std::vector<Instruction>& code) : bytes_(text), code_(code) {}

  void CompileProgram() {
    // Reading stops at the brace that closes this one; whatever follows in the stream is left
    // there.
    calculator::Require(ReadToken().op == Op::kOpen);
    CompileBlock(1);
  }

 private:
  using Op = calculator::Op;
  // Bounds the memory for input without any delimiter.
  static constexpr std::size_t kMaxTokenLength = 1024;

  static bool IsSpace(int byte) {
    return byte == ' ' || byte == '\t' || byte == '\n' || byte == '\r' || byte == '\f' || byte == 0;
  }
  static bool EndsToken(int byte) { return byte < 0 || IsSpace(byte) || byte == '{' || byte == '}' || byte == '%'; }

  // What follows a number in its token is passed over.
  static Instruction ReadNumber(std::string_view text) {
    // `from_chars` takes a minus sign but no plus.
    if (text.starts_with('+')) text.remove_prefix(1);
    const char* const end = text.data() + text.size();
    const std::size_t sign = text.starts_with('-') ? 1 : 0;
    const std::size_t digitsEnd = std::min(text.find_first_not_of("0123456789", sign), text.size());
    // Demands a digit or a point after the sign, because `from_chars` would also accept "inf" and
    // "nan".
    calculator::Require(digitsEnd > sign || text.substr(sign).starts_with('.'));
    double value = 0;
    const std::from_chars_result read = std::from_chars(text.data(), end, value);
    calculator::Require(read.ec == std::errc());
    // If the parser stopped just where the leading digits end, the number is an integer. "12" and
    // "12abc" give the integer 12; "12.5" and "1e3" are read further and give reals. An integer
    // too large for 32 bits is clamped.
    if (read.ptr != text.data() + digitsEnd) return {Op::kReal, value};
    return {Op::kInteger, static_cast<double>(calculator::ClampToInteger(value))};
  }

  Instruction ReadToken() {
    int byte = bytes_.Next();
    // A comment runs to the end of its line or of the input. Within it, spaces and percent signs
    // do not count.
    for (bool comment = false; comment || byte == '%' || IsSpace(byte); byte = bytes_.Next()) {
      comment = byte == '%' || (comment && byte >= 0 && byte != '\n' && byte != '\r');
    }
    calculator::Require(byte >= 0);
    if (byte == '{') return {Op::kOpen};
    if (byte == '}') return {Op::kClose};
    token_.assign(1, static_cast<char>(byte));
    // Only peeks at the delimiter, so that it stays for the next call: "dup}" gives `dup` and then
    // the closing brace.
    while (!EndsToken(bytes_.PeekByte())) {
      calculator::Require(token_.size() < kMaxTokenLength);
      token_.push_back(static_cast<char>(bytes_.Next()));
    }
    const auto* const name = std::find(std::begin(calculator::kNames), std::end(calculator::kNames), token_);
    if (name == std::end(calculator::kNames)) return ReadNumber(token_);
    return {static_cast<Op>(name - std::begin(calculator::kNames))};
  }

  std::size_t Emit(const Instruction& instruction) {
    calculator::Require(code_.size() < kMaxSteps);
    code_.push_back(instruction);
    return code_.size() - 1;
  }
  // The target is the place of the next instruction to be emitted. At the end of the program that
  // is the size of the list, where Run stops.
  void LandHere(std::size_t jump) { code_[jump].operand = static_cast<double>(code_.size()); }

  void CompileBlock(std::int32_t level) {
    // Bounds the recursion between this method and CompileConditional.
    calculator::Require(level <= kMaxNesting);
    for (Instruction token = ReadToken(); token.op != Op::kClose; token = ReadToken()) {
      // Both are read by CompileConditional right after their blocks; one that turns up elsewhere
      // has no block to act on.
      calculator::Require(token.op != Op::kIf && token.op != Op::kIfElse);
      if (token.op == Op::kOpen) {
        CompileConditional(level + 1);
      } else {
        Emit(token);
      }
    }
  }

  void CompileConditional(std::int32_t level) {
    // The condition is on the stack before the first block, so the jump can be emitted before it
    // is known whether `if` or `ifelse` follows. "{ 1 } { 2 } ifelse" at place 0 becomes: 0 jump
    // to 3 unless true, 1 push 1, 2 jump to 4, 3 push 2.
    const std::size_t overFirst = Emit({Op::kJumpUnless});
    CompileBlock(level);
    const Op next = ReadToken().op;
    if (next == Op::kIf) return LandHere(overFirst);
    calculator::Require(next == Op::kOpen);
    // Emitted before the first jump lands, so that a false condition skips it and enters the
    // second block.
    const std::size_t overSecond = Emit({Op::kJump});
    LandHere(overFirst);
    CompileBlock(level);
    LandHere(overSecond);
    calculator::Require(ReadToken().op == Op::kIfElse);
  }

  GByteSource bytes_;
  std::vector<Instruction>& code_;
  std::string token_;
};

// Gradients of web pages run a program for every pixel, so the stack is an array that never shrinks.
class GOCalculator::Machine {
 public:
  // Inlined, it would look up the thread's machine at each access.
  [[gnu::noinline]] void Run(const std::vector<Instruction>& code, GTable<double>& values, std::int32_t outputs) {
    // The machine is used again and again, also after a run that ended with an exception.
    count_ = 0;
    moved_ = 0;
    for (const double value : values) Push(Operand::Real(value));
    // All jumps lead forward, so each instruction runs at most once and the loop ends.
    for (std::size_t at = 0; at < code.size();) {
      const Instruction& instruction = code[at++];
      if (Execute(instruction)) at = static_cast<std::size_t>(instruction.operand);
    }
    // The results are the topmost entries, deepest first, and what lies below is ignored: 5 7 9
    // with two outputs gives 7 and 9. Fewer entries than outputs throw.
    const Operand* const first = Topmost(outputs);
    values.SetCount(outputs);
    for (std::int32_t i = 0; i < outputs; ++i) values[i] = first[i].value;
  }

 private:
  using Op = calculator::Op;
  using Operand = calculator::Operand;

  // Takes a copy on purpose: callers pass entries of the stack itself, which `resize` may move.
  void Push(Operand operand) {
    if (count_ == stack_.size()) {
      calculator::Require(count_ < kMaxStack);
      stack_.resize(2 * count_);
    }
    stack_[count_++] = operand;
  }
  // The deepest of that many entries on top.
  Operand* Topmost(std::int64_t count) {
    // The pointer holds only until the next Push, which may move the array.
    calculator::Require(count <= static_cast<std::int64_t>(count_));
    return stack_.data() + count_ - count;
  }
  Operand Pop() {
    const Operand top = *Topmost(1);
    --count_;
    return top;
  }
  // Copying and rolling cost more than one step, so their entries are added up over the whole run
  // and limited as well.
  void CountMoves(std::int64_t count) { calculator::Require((moved_ += static_cast<std::size_t>(count)) <= kMaxSteps); }

  void Copy() {
    Topmost(2);
    const std::int64_t count = std::max<std::int64_t>(Pop().AsInteger(), 0);
    CountMoves(count);
    // Each push moves the window by one, so the same expression yields the next entry: with a b
    // and a count of 2, it pushes a, then b.
    for (std::int64_t i = 0; i < count; ++i) Push(*Topmost(count));
  }

  void Roll() {
    const std::int64_t places = Pop().AsInteger();
    const std::int64_t count = Pop().AsInteger();
    if (count <= 0) return;
    Operand *const first = Topmost(count), *const end = first + count;
    CountMoves(count);
    // Brings the distance into the range from 0 to count - 1, also for negative ones. For a b c
    // with count 3, places -1 becomes 2 and gives b c a; places 1 gives c a b.
    std::rotate(first, end - (places % count + count) % count, end);
  }

  // Whether it jumps.
  [[gnu::always_inline]] bool Execute(const Instruction& instruction) {
    switch (instruction.op) {
      case Op::kJump:
        return true;
      case Op::kJumpUnless: {
        const Operand condition = Pop();
        calculator::Require(condition.type == Operand::kBoolean);
        return condition.value == 0;
      }
      case Op::kReal:
        Push(Operand::Real(instruction.operand));
        break;
      case Op::kInteger:
        Push({instruction.operand, Operand::kInteger});
        break;
      case Op::kTrue:
      case Op::kFalse:
        Push(Operand::Boolean(instruction.op == Op::kTrue));
        break;
      case Op::kPop:
        Pop();
        break;
      case Op::kDup:
        Push(*Topmost(1));
        break;
      case Op::kExch: {
        Operand* const first = Topmost(2);
        std::swap(first[0], first[1]);
        break;
      }
      case Op::kIndex: {
        const std::int64_t depth = Pop().AsInteger();
        // Depth 0 is the top entry itself; a negative depth would point beyond the stack.
        calculator::Require(depth >= 0);
        Push(*Topmost(depth + 1));
        break;
      }
      case Op::kCopy:
        Copy();
        break;
      case Op::kRoll:
        Roll();
        break;
        // clang-format off
      case Op::kNot: case Op::kAbs: case Op::kNeg: case Op::kCeiling: case Op::kFloor: case Op::kRound:
      case Op::kTruncate: case Op::kCvi: case Op::kCvr: case Op::kCos: case Op::kSin: case Op::kLn: case Op::kLog:
      case Op::kSqrt: {
        // clang-format on
        Operand& a = *Topmost(1);
        a = calculator::Unary(instruction.op, a);
        break;
      }
      default: {
        // The second operand lies on top. The result then replaces the first one in place.
        const Operand b = Pop();
        Operand& a = *Topmost(1);
        a = calculator::Binary(instruction.op, a, b);
      }
    }
    return false;
  }

  static constexpr std::size_t kFirstSize = 64;  // doubles up to kMaxStack

  std::vector<Operand> stack_ = std::vector<Operand>(kFirstSize);
  std::size_t count_ = 0, moved_ = 0;
};

GOCalculator::GOCalculator(GInStream& text) { Compiler(text, code_).CompileProgram(); }

// Defined here, where Instruction is complete, as destroying the list of them requires.
GOCalculator::~GOCalculator() = default;

void GOCalculator::Run(GTable<double>& values, std::int32_t outputs) const {
  // One stack for each thread, kept between calls, so that a run does not have to allocate it
  // again.
  thread_local Machine machine;
  machine.Run(code_, values, outputs);
}
