#include "BasicFrameworkCoreLayer/core/GInternedName.h"

#include <memory>
#include <unordered_map>

namespace {

// Names without a holder that may stay before they are cleared away.
constexpr std::size_t kMaxUnheld = 16384;

}  // namespace

void GInternedName::Assign(std::string_view bytes) {
  if (entry_ && entry_->text == bytes) return;

  using Table = std::unordered_map<std::string_view, std::unique_ptr<Entry>>;  // keys lie in the entries
  static Table& table = *new Table;  // names outlive everything, static destructors included

  const auto found = table.find(bytes);
  if (found != table.end()) {
    Entry* entry = found->second.get();
    if (entry->holders++ == 0) --unheld_;
    Drop();
    entry_ = entry;
    return;
  }
  if (unheld_ > kMaxUnheld && unheld_ > table.size() / 2) {
    std::erase_if(table, [](const auto& item) { return item.second->holders == 0; });
    unheld_ = 0;
  }
  std::unique_ptr<Entry> entry(new Entry{GBuffer(bytes), GBuffer::HashOf(bytes), 1});
  Entry* stored = entry.get();
  table.emplace(stored->text.View(), std::move(entry));
  Drop();
  entry_ = stored;
}
