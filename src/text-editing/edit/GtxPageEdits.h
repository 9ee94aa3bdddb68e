#pragma once

#include <functional>
#include <vector>

#include "text-editing/layouts/GtxEditTextLayout.h"

class GOTextBase;

// Changes of an editable text that still have to be made on its page, in their order.
class GtxPageEdits {
 public:
  void Add(std::function<void()> edit) { edits_.push_back(std::move(edit)); }
  // Each text by its glyph's move.
  void MoveTexts(const GtxGlyphMoves& moves);
  void Apply();
  void Clear() { edits_.clear(); }

 private:
  std::vector<std::function<void()>> edits_;
};

// Makes one text object of neighbours that look alike and stand on one line, where they are. The others stay.
void GtxJoinTexts(const std::vector<GOTextBase*>& texts);
