#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"

class GInStream;

// A compiled program in the part of PostScript that PDF allows for functions (ISO 32000, 7.10.5). Whatever is wrong
// with the text or goes wrong in a run throws the GOSimpleException kInvalid; dividing by zero gives 0.
class GOCalculator {
 public:
  static constexpr std::int32_t kInvalid = 1122000;
  static constexpr std::size_t kMaxStack = 65536;
  static constexpr std::int32_t kMaxNesting = 100;
  // Instructions in a program, and entries that one run may copy and roll.
  static constexpr std::size_t kMaxSteps = 1 << 22;

  // Reads up to the brace that closes the program.
  explicit GOCalculator(GInStream& text);
  ~GOCalculator();

  // Takes the inputs from the table, and leaves there the topmost `outputs` results, the deepest first.
  void Run(GTable<double>& values, std::int32_t outputs) const;

 private:
  struct Instruction;
  class Compiler;
  class Machine;

  std::vector<Instruction> code_;
};
