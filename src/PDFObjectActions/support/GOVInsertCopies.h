#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectToolsLayer/content/GOGroupMarks.h"

class GOCloneStrategy;
class GOCloneStrategyMergeRes;
class GOContent;

// Puts copies of prepared objects into contents of the current document. It is a visitor's working state (GOVWork) for
// one run, in which the resources of the objects come into the document once.
class GOVInsertCopies {
 public:
  enum Position : std::int32_t { kFront = -1, kBack = -2 };  // painted last, painted first

  GOVInsertCopies();
  GOVInsertCopies& operator=(GOVInsertCopies&&) noexcept;
  ~GOVInsertCopies();

  // Before the objects for one content: those of a group form a new one there, and their clips move with them alone.
  void BeginSet();
  // Without marked content but that of its group, and marked as added last.
  std::unique_ptr<GOContentObject> Copy(const GOContentObject& original);
  static GOContentObject& Insert(GOContent& content, std::unique_ptr<GOContentObject> copy, Position position);

 private:
  std::unique_ptr<GOCloneStrategyMergeRes> strategy_;
  std::unique_ptr<GOCloneStrategy> clips_;
  GOGroupMap groups_;
};
