#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

// The visitors of a profile or an action list, in order, as the runner takes them. It owns them, and a copy has clones.
// Beside each stands its origin: the visitor, as it was added, from whose expansion it comes.
class GOVTable {
 public:
  GOVTable() = default;
  GOVTable(const GOVTable& other) { AppendTable(other); }
  GOVTable(GOVTable&&) = default;
  GOVTable& operator=(GOVTable&&) = default;

  void AddVisitor(std::unique_ptr<GOVisitorBase> visitor) { InsertVisitor(GetCount(), std::move(visitor)); }
  template <class Visitor, class... Arguments>
  Visitor& Add(Arguments&&... arguments) {
    AddVisitor(std::make_unique<Visitor>(std::forward<Arguments>(arguments)...));
    return static_cast<Visitor&>(*visitors_.GetLast());
  }
  void AddVisitors(GOVisitorList list);
  void AddVisitorClones(const GOVisitorList& list);
  void AppendTable(const GOVTable& other);
  void InsertVisitor(std::int32_t index, std::unique_ptr<GOVisitorBase> visitor);
  std::unique_ptr<GOVisitorBase> TakeVisitor(std::int32_t index);
  void Clear();

  std::int32_t GetCount() const { return visitors_.GetCount(); }
  const GOVisitorList& GetVisitors() const { return visitors_; }
  const GOVisitorBase& GetOrigin(std::int32_t index) const;

  // What the runner does to its copy. "Select all" in front of a list that begins with no selector:
  void EnsureLeadingSelection();
  void ExpandVisitors();
  // Whether any had to go. A fix of several steps goes whole: the last ones would remove what the first have not drawn.
  bool RemoveVisitorsNotPermitted(std::uint32_t permissions);
  void CombineSelectOperators();
  // The first action behind each run of selectors then gets only what the user has selected, too.
  void InsertUserSelection();

  enum Syntax : std::int32_t { kCorrect = 0, kBadOperator = 1, kBadSettings = 2 };
  // Tells of the first error; lines count from 1, and -1 is none.
  Syntax CheckSelectionSyntax(GString& message, std::int32_t& line, bool checkOperators) const;

 private:
  GOVisitorList visitors_;
  std::vector<std::shared_ptr<const GOVisitorBase>> origins_;  // null: the visitor is its own
};

// The pages of a run, counted from 0: all, or those of a range.
class GOVScope {
 public:
  GOVScope() = default;
  explicit GOVScope(const GRangeSet& pages) : hasPageRange_(true), pages_(pages) {}
  bool HasPageRange() const { return hasPageRange_; }
  const GRangeSet& GetPageRange() const { return pages_; }

 private:
  bool hasPageRange_ = false;
  GRangeSet pages_;
};
