/*
 * Runs charstrings without drawing, to mark the subroutines they reach and the parts of accented
 * glyphs. Scan starts a glyph with an empty stack, and Run and Call then recurse into each other
 * through the subroutines. Marks, parts and the budget add up over all scans. Once isComplete_ is
 * false, scanning stops for good and the marks no longer tell the whole need.
 */
#include "FontLayer/subsetting/GFCharStringScanner.h"

#include "FontLayer/fonts/GFTableReader.h"

namespace {

constexpr int kMaxDepth = 10;
constexpr std::size_t kMaxStack = 513;

enum Operator {
  kHStem = 1,
  kVStem = 3,
  kCallSubr = 10,
  kReturn = 11,
  kEscape = 12,
  kEndChar = 14,
  kHStemHM = 18,
  kHintMask = 19,
  kCntrMask = 20,
  kVStemHM = 23,
  kShort = 28,
  kCallGlobalSubr = 29,
};

// Added to the operand of a call to get the index: with 100 subroutines, -107 calls the first.
std::int64_t GetBias(std::size_t count) { return count < 1240 ? 107 : count < 33900 ? 1131 : 32768; }

}  // namespace

GFCharStringScanner::GFCharStringScanner(const GFCFF& font) : font_(font), globalSubrs_(font.globalSubrs.size()) {
  for (const GFCFF::Private& group : font.privates) subrs_.emplace_back(group.subrs.size());
  isComplete_ = font.top.GetNumber(kCFFCharstringType, 0, 2) == 2;
}

void GFCharStringScanner::Scan(std::size_t glyph) {
  if (!isComplete_) return;
  stack_.clear();
  stems_ = 0;
  Run(font_.glyphs[glyph], glyph < font_.groups.size() ? font_.groups[glyph] : 0, 0);
}

// False when the glyph is at its end.
bool GFCharStringScanner::Call(const std::vector<std::string_view>& subrs, std::vector<bool>& used, std::size_t group,
                               int depth) {
  if (stack_.empty() || depth == kMaxDepth) return false;
  const std::int64_t index = static_cast<std::int64_t>(stack_.back()) + GetBias(subrs.size());
  stack_.pop_back();
  if (index < 0 || index >= static_cast<std::int64_t>(subrs.size())) return false;
  // Marked before it runs, so it counts even if the glyph ends inside it.
  used[static_cast<std::size_t>(index)] = true;
  return Run(subrs[static_cast<std::size_t>(index)], group, depth + 1);
}

// True goes back to the caller, at a return or the end of the code; false ends the whole glyph
// through all levels.
bool GFCharStringScanner::Run(std::string_view code, std::size_t group, int depth) {
  const GFTableReader bytes(code);
  for (std::size_t at = 0; at < code.size();) {
    if (--budget_ < 0) isComplete_ = false;
    if (!isComplete_) return false;
    const int op = static_cast<int>(bytes.GetByte(at++));
    if (op >= 32 || op == kShort) {
      double value;
      if (op == kShort) {
        value = bytes.GetInt16(at);
        at += 2;
      } else if (op <= 246) {
        // One byte covers -107 to 107; the two-byte forms below reach from 108 to 1131 and from
        // -108 to -1131.
        value = op - 139;
      } else if (op <= 250) {
        value = (op - 247) * 256 + static_cast<int>(bytes.GetByte(at++)) + 108;
      } else if (op <= 254) {
        value = -(op - 251) * 256 - static_cast<int>(bytes.GetByte(at++)) - 108;
      } else {
        value = static_cast<std::int32_t>(bytes.GetUInt32(at)) / 65536.0;
        at += 4;
      }
      if (stack_.size() == kMaxStack) return false;
      stack_.push_back(value);
      continue;
    }
    switch (op) {
      case kCallSubr:
        if (!Call(font_.privates[group].subrs, subrs_[group], group, depth)) return false;
        // Skips the clearing of the stack below, as operands pass into and out of subroutines.
        continue;
      case kCallGlobalSubr:
        if (!Call(font_.globalSubrs, globalSubrs_, group, depth)) return false;
        continue;
      case kReturn:
        return true;
      case kEndChar:
        // Four operands, perhaps after a width, make an accented glyph; the last two are the codes
        // of letter and accent.
        if (stack_.size() >= 4) {
          for (std::size_t i = stack_.size() - 2; i < stack_.size(); ++i) {
            if (stack_[i] >= 0 && stack_[i] <= 255) parts_.set(static_cast<std::size_t>(stack_[i]));
          }
        }
        return false;
      case kEscape: {
        const std::uint32_t more = bytes.GetByte(at++);
        // Arithmetic, but for flexes and an operator of old without effect.
        if (more != 0 && (more < 34 || more > 37)) isComplete_ = false;
        break;
      }
      case kHStem:
      case kVStem:
      case kHStemHM:
      case kVStemHM:
        // Two numbers make a stem; the division drops an odd one, the width.
        stems_ += stack_.size() / 2;
        break;
      case kHintMask:
      case kCntrMask:
        stems_ += stack_.size() / 2;  // vertical stems may stand here without their operator
        // Mask bytes hold one bit for each stem, so 9 stems take 2 bytes. A wrong count would make
        // mask bytes run as operators.
        at += (stems_ + 7) / 8;
        break;
      default:
        break;
    }
    stack_.clear();
  }
  return true;
}
