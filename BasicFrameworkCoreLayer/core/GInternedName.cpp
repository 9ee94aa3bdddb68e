/*
 * Gives equal texts one shared Entry, found by hash or added on first use, which stays for the
 * life of the process.
 */
#include "BasicFrameworkCoreLayer/core/GInternedName.h"

#include <deque>
#include <unordered_map>

void GInternedName::Assign(std::string_view bytes) {
  if (entry_ && entry_->text == bytes) return;

  struct Hash {
    std::size_t operator()(std::string_view text) const { return GBuffer::HashOf(text); }
  };
  struct Table {
    std::deque<Entry> entries;
    std::unordered_map<std::string_view, const Entry*, Hash> index;  // keys lie in the entries
  };
  static Table& table = *new Table;  // names outlive everything, static destructors included

  const auto found = table.index.find(bytes);
  if (found != table.index.end()) {
    entry_ = found->second;
    return;
  }
  // A deque keeps its entries in place as it grows, so the pointers and the views in the index
  // stay valid.
  const Entry& entry = table.entries.emplace_back(Entry{GBuffer(bytes), GBuffer::HashOf(bytes)});
  table.index.emplace(entry.text.View(), &entry);
  entry_ = &entry;
}
