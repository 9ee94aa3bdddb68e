/*
 * Keeps the page labels of a document, a number tree of ranges keyed by the index of their first
 * page, in step with edits and with pages that come and go. Reading goes from GetTree through
 * FindPageLabelRange to ReadPageLabel; writing calls GetPageLabelsRoot first, so that a tree
 * exists. What GOLabelNewPages returns fits the last argument of MovePageLabels and must be worked
 * out before that shifts the keys. Inside a run the changed tree waits in heldLabels_ until
 * SettlePageLabels writes it.
 */
#include <algorithm>
#include <limits>
#include <optional>
#include <utility>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// Keys and numbers come from files.
std::int32_t AddClamped(std::int64_t a, std::int64_t b) {
  using Limits = std::numeric_limits<std::int32_t>;
  // The sum is formed in 64 bits, so 2147483647 + 1 gives 2147483647 instead of overflowing.
  return static_cast<std::int32_t>(std::clamp<std::int64_t>(a + b, Limits::min(), Limits::max()));
}

// Empty when the document has no labels.
GSharedObject<GONumberTree> GetTree(const GADoc& doc) {
  const auto root = GAFind<GADict>(doc.GetRoot(), "PageLabels"_name);
  if (!root) return {};
  return GOObjectFactory::GetInstance()->GetTree<GONumberTree>(GOObjectFactory::kNumberTree, *root);
}

// What they are when they only count the pages, as many programs write them unasked: then they go on doing so when
// pages go. Numbers that somebody gave are those printed on the pages.
std::optional<GADict> GetMereCount(const GONumberTree& tree) {
  const auto& entries = tree.GetEntries();
  if (entries.size() != 1 || entries[0].key != 0) return {};
  const auto range = GAFind<GADict>(entries[0].value);
  // A start number that is written out marks the labels as given, even if it is 1; MovePageLabels
  // relies on this.
  if (!range || range->Get("St"_name).Is(kGANumber)) return {};
  GOPageLabel first;
  first.ReadFromDictionary(*range, 0);
  return first == GOPageLabel(GOPageLabel::kDecimal, {}, 1) ? range : std::nullopt;
}

// Leaves the label as it came where no range covers the page or the range is no dictionary. Page 6
// in a range from 4 is read with offset 2.
void ReadPageLabel(const GODocument& document, const GONumberTree& tree, std::int32_t index, GOPageLabel& label) {
  std::int32_t first, end;
  if (!document.FindPageLabelRange(tree, index, first, end)) return;
  GAObject range;
  tree.Lookup(first, range);
  const auto dict = GAFind<GADict>(range);
  if (dict) label.ReadFromDictionary(*dict, AddClamped(index, -std::int64_t{first}));
}

}  // namespace

std::vector<GOPageLabel> GOLabelNewPages(const GODocument& document, std::int32_t position, std::int32_t count) {
  const GSharedObject<GONumberTree> tree = GetTree(document.GetGADocRefConst());
  if (!tree || GetMereCount(*tree)) return {};
  GOPageLabel before, behind;
  ReadPageLabel(document, *tree, position - 1, before);
  ReadPageLabel(document, *tree, position, behind);
  // Between two ranges new pages can carry on the one in front, so they need no labels of their
  // own. At position 0 no page stands in front, and the formats alone decide.
  const bool isFree = position > 0 && !before.IsContinuedBy(behind);
  if (isFree || before.Format() == behind.Format()) return {};
  std::vector<GOPageLabel> labels;
  // The numbers rise by one so that MovePageLabels can fold these labels into one range.
  for (std::int32_t i = 0; i < count; ++i) labels.emplace_back(GOPageLabel::kNone, GString(), i + 1);
  return labels;
}

bool GODocument::HasPageLabels() const { return doc_.GetRoot().Get("PageLabels"_name).Is(kGADict); }

GADict GODocument::GetPageLabelsRoot() {
  if (!HasPageLabels()) {
    const GADict root(doc_, kGAIndirect);
    GMakeShared<GONumberTree>(root)->Insert(0, GOPageLabel(GOPageLabel::kDecimal, {}, 1).WriteToDictionary(doc_));
    doc_.GetRoot().Put("PageLabels"_name, root);
  }
  return doc_.GetRoot().GetDict("PageLabels"_name);
}

// Relies on entries sorted by key. With keys 0, 4 and 10, page 6 yields first 4 and the inclusive
// end 9, and page 12 yields 10 and the largest int32. In front of the first key the result is
// false and both outputs stay untouched.
bool GODocument::FindPageLabelRange(const GONumberTree& tree, std::int32_t index, std::int32_t& first,
                                    std::int32_t& end) const {
  const auto& entries = tree.GetEntries();
  const auto next =
      std::upper_bound(entries.begin(), entries.end(), index,
                       [](std::int32_t wanted, const GONumberTree::Entry& entry) { return wanted < entry.key; });
  if (next == entries.begin()) return false;
  first = std::prev(next)->key;
  end = next == entries.end() ? std::numeric_limits<std::int32_t>::max() : next->key - 1;
  return true;
}

void GODocument::GetPageLabel(std::int32_t index, GOPageLabel& label) const {
  if (const GSharedObject<GONumberTree> tree = GetTree(doc_)) ReadPageLabel(*this, *tree, index, label);
}

void GODocument::SetPageLabel(std::int32_t index, const GOPageLabel& label) {
  GetPageLabelsRoot();
  const auto getLabel = [this](std::int32_t page) {
    GOPageLabel result;
    GetPageLabel(page, result);
    return result;
  };
  GOPageLabel old = getLabel(index);
  const GSharedObject<GONumberTree> tree = GetTree(doc_);
  std::int32_t first, end;
  if (old == label || !FindPageLabelRange(*tree, index, first, end)) return;
  tree->Insert(index, label.WriteToDictionary(doc_));
  // With one decimal range that starts at page 0 with number 1, setting page 2 puts the new label
  // at key 2 and the old style with number 4 at key 3.
  if (index < end) {
    // The pages behind it keep theirs.
    old.SetNumber(AddClamped(old.GetNumber(), 1));
    tree->Insert(index + 1, old.WriteToDictionary(doc_));
  } else if (end < std::numeric_limits<std::int32_t>::max() && label.IsContinuedBy(getLabel(end + 1))) {
    tree->Remove(end + 1);
  }
  if (index > 0 && index == first && getLabel(first - 1).IsContinuedBy(label)) tree->Remove(first);
}

void GODocument::MovePageLabels(std::int32_t position, std::int32_t count, const std::vector<GOPageLabel>& own) {
  if (count == 0 || (!HasPageLabels() && own.empty())) return;
  GetPageLabelsRoot();
  const GSharedObject<GONumberTree> tree = GetTree(doc_);
  if (runDepth_ > 0) {  // thousands of pages may come or go, one by one
    tree->Hold();
    heldLabels_ = tree;
  }
  // The page tree is already shorter here, while the keys still have their old places. The lookups
  // at position + 1 fit a count of -1.
  if (count < 0) {
    // Noted before the keys change, since a removal can leave given labels looking like a mere
    // count: once the roman pages in front are gone, a decimal range from 1 stands alone at key 0.
    // Writing St then keeps the difference.
    const bool given = !GetMereCount(*tree);
    GAObject next;
    if (given && position < pageTree_->GetCount() && !tree->Lookup(position + 1, next)) {
      GOPageLabel removed, behind;
      ReadPageLabel(*this, *tree, position, removed);
      ReadPageLabel(*this, *tree, position + 1, behind);
      if (removed.Format() != behind.Format()) tree->Insert(position + 1, behind.WriteToDictionary(doc_));
    }
    // A range that has lost its only page gives way.
    if (tree->Lookup(position + 1, next)) tree->Remove(position);
    tree->ShiftKeys(position + 1, count);
    // So does one at the end.
    const std::int32_t end = std::max(pageTree_->GetCount(), 1);
    // With an end of at least 1, key 0 stays even when no page is left.
    while (!tree->GetEntries().empty() && tree->GetEntries().back().key >= end) {
      if (!tree->Remove(tree->GetEntries().back().key)) break;
    }
    if (const auto range = GetMereCount(*tree); range && given) range->Put("St"_name, GANumber(doc_, 1));
    return;
  }
  // Has to be read before the shift. Three labelled pages inserted at 5 move the keys from 5 on up
  // by 3, key 8 gets the label of the former page 5, and key 5 alone serves the new pages if their
  // labels continue each other.
  GOPageLabel next;  // of the page that will stand behind the new ones
  if (!own.empty()) GetPageLabel(position, next);
  // The first range begins with the first page, whichever that is.
  tree->ShiftKeys(position == 0 && own.empty() ? 1 : position, count);
  if (own.empty()) return;
  tree->Insert(position + count, next.WriteToDictionary(doc_));
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (i > 0 && own[i - 1].IsContinuedBy(own[i])) continue;
    tree->Insert(position + static_cast<std::int32_t>(i), own[i].WriteToDictionary(doc_));
  }
}

void GODocument::SettlePageLabels() {
  // Emptied first, so a second call writes nothing.
  const GSharedObject<GONumberTree> tree = std::exchange(heldLabels_, {});
  if (tree && tree == GetTree(doc_)) tree->Write();  // else the run has taken the labels off
}
