#pragma once

// Also a base of visitors that only mark what was added, or take such marks away, for those behind them that look into
// pages. A run leaves them out where nobody does so.
class GOVMarksAdded {
 public:
  // Whether it takes away all marks that visitors in front of it have left.
  virtual bool ClearsMarks() const = 0;

 protected:
  virtual ~GOVMarksAdded() = default;
};
