/*
 * Finds, caches, inserts and deletes pages while keeping the cache in step with the page tree. Two
 * numberings meet: the index that callers use, which is also the cache key, and the position in
 * the tree; they can differ while a page index map is set. Insertions and deletions announce
 * themselves, catch up with foreign edits through FollowPageTree, edit the tree, shift the cache
 * keys with RekeyPages and move the labels. knownEdits_ is the tree's edit count that the keys
 * match.
 */
#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// Runs a step; failures of the PDF objects become the one that the caller is told.
template <class Step>
auto WithCode(std::int32_t code, Step&& step) {
  try {
    return step();
  } catch (const GAException&) {
    throw GOSimpleException(code);
  }
}

// A new page belongs to the part of the document that its neighbour is in, such as that of one recipient, if it names
// none.
void JoinPart(const GADict& page, const GADict& neighbour, bool isBehind) {
  const auto part = GAFind<GADict>(neighbour, "DPart"_name);
  if (!part || !page.IsValid()) return;
  if (!page.Contains("DPart"_name)) page.Put("DPart"_name, *part);
  // A part without an End spans one page, so its Start serves as both ends. The border moves just
  // where the neighbour is that border: with pages A to C in the part, a page put behind C becomes
  // the new End, while one behind B changes neither.
  const GAObject first = part->Get("Start"_name), end = part->Get("End"_name), last = end.IsNull() ? first : end;
  if (page.Get("DPart"_name) != *part || (isBehind ? last : first) != neighbour) return;
  part->Put("Start"_name, isBehind ? first : page);
  part->Put("End"_name, isBehind ? page : last);
}

void Post(GOSignal signal, GODocument& document, std::int32_t index) {
  GSignal<GPair<GODocument*, std::int32_t>>::For(signal).Emit({&document, index});
}

void Post(const GOPageTreeEdit& edit) { GSignal<GOPageTreeEdit>::For(kGODidEditPageTree).Emit(edit); }

}  // namespace

std::int32_t GODocument::GetPageCount() {
  return pageTree_->GetCount() - (pageIndexMap_ ? pageIndexMap_->GetTotalDelta() : 0);
}

std::int32_t GODocument::GetLookupPosition(std::int32_t index) const {
  return pageIndexMap_ && index >= 0 ? pageIndexMap_->MapForward(index) : index;
}

std::int32_t GODocument::GetInsertPosition(std::int32_t index) const {
  return pageIndexMap_ && index > 0 ? pageIndexMap_->GetInsertPosition(index) : std::max(index, 0);
}

std::int32_t GODocument::GetPageKey(std::int32_t position) const {
  const std::int32_t index = pageIndexMap_ ? pageIndexMap_->MapBackward(position) : position;
  // A page that the map gives no index gets the complement of its position as key: position 4
  // becomes -5, and ~-5 is 4 again. Such keys can't collide with indices, which are 0 or more.
  return index >= 0 ? index : ~position;
}

GSharedObject<GOPage> GODocument::GetPage(std::int32_t index) {
  FollowPageTree();
  if (const GSharedObject<GOPage>* known = pageCache_.Find(index)) return *known;
  return WithCode(GOCode::kPageNotFound, [&] {
    // Not each time: whoever holds thousands of pages must not pay for all of them with every new one.
    if (pageCache_.GetCount() >= nextPurge_) {
      PurgePageCache();
      // If 100 pages survive, the next purge waits until the cache holds 200, so the cost of the
      // walks stays in proportion to the pages added.
      nextPurge_ = 2 * pageCache_.GetCount();
    }
    const GADict dict = pageTree_->GetPage(GetLookupPosition(index));
    if (!dict.IsValid()) throw GOSimpleException(GOCode::kPageNotFound);
    if (const GAObject resources = dict.Get("Resources"_name); !resources.IsNull() && !resources.Is(kGADict)) {
      throw GAExWrongObjectType();
    }
    const auto page = GMakeShared<GOPage>(*this, dict, index);
    pageCache_.Put(index, page);
    return page;
  });
}

std::int32_t GODocument::GetPageIndexOfPage(const GADict& page) { return pageTree_->GetIndex(page); }

void GODocument::ExpandInheritedPageAttributes() { pageTree_->ExpandAttributes(); }

// The cache.

void GODocument::ReleasePages(bool keepPinned) {
  std::vector<std::int32_t> unused;
  for (const auto& slot : pageCache_) {
    const bool isHeld = slot.value->GetRefCount() > 1;
    // Changes to a page from before a save would reach no file: who still holds one keeps it to himself.
    const bool keep =
        keepPinned ? isHeld || pinnedPages_.Contains(slot.key) : isHeld && HasDocument(slot.value->GetGAObject());
    if (!keep) unused.push_back(slot.key);
  }
  // Keys are gathered first because removing them during the walk would change the table under it.
  // A page hears of its release while the cache still keeps it alive.
  for (const std::int32_t key : unused) {
    if (GSharedObject<GOPage>* page = pageCache_.Find(key)) (*page)->NotifyRelease();
    pageCache_.Remove(key);
  }
  // Walks of the table cost its size, not its count.
  if (pageCache_.GetSize() > 8 * (pageCache_.GetCount() + 7)) {
    RekeyPages([](std::int32_t key) { return key; }, false);
  }
}

void GODocument::PurgePageCache() {
  // Pins are not in the numbering of a map.
  if (!pageIndexMap_) ReleasePages(true);
}

// Gives every cached page its new key; those whose key becomes kNoPage leave. `withPins`: the tree has changed, and the
// pins follow their pages.
template <class NewKey>
void GODocument::RekeyPages(NewKey&& newKey, bool withPins) {
  if (withPins) {
    for (std::int32_t& pin : pinnedPages_) {
      if (const std::int32_t key = newKey(pin); key != kNoPage) pin = key;
    }
  }
  // A new table is filled instead of moving keys in place, since a page going from 3 to 4 would
  // meet the one that still sits at 4. The old table stays until the loop is through because
  // FollowPageTree's newKey looks pages up in it.
  GDict<std::int32_t, GSharedObject<GOPage>> pages(pageCache_.GetCount());
  std::vector<GSharedObject<GOPage>> leaving;
  for (const auto& slot : pageCache_) {
    const std::int32_t key = newKey(slot.key);
    if (key != kNoPage) {
      slot.value->SetPageIndex(key);
      pages.Put(key, slot.value);
    } else if (slot.value->GetRefCount() == 1) {
      leaving.push_back(slot.value);
    }
  }
  pageCache_ = std::move(pages);
  if (withPins) knownEdits_ = pageTree_->GetEditCount();
  // This comes last, so that whatever a page does on its release finds the new table and edit
  // count.
  for (const GSharedObject<GOPage>& page : leaving) page->NotifyRelease();
}

void GODocument::FollowPageTree() {
  if (knownEdits_ == pageTree_->GetEditCount()) return;
  RekeyPages([&](std::int32_t key) {
    const GSharedObject<GOPage>* page = pageCache_.Find(key);
    if (!page) return key;
    const std::int32_t position = GetPageIndexOfPage((*page)->GetGAObject());
    return position < 0 ? kNoPage : GetPageKey(position);
  });
}

void GODocument::SetPageIndexMap(const GOPageIndexMapBase* map) {
  if (map == pageIndexMap_) return;
  FollowPageTree();
  const auto rekey = [&](auto&& translate) {
    RekeyPages(
        [&](std::int32_t key) {
          const std::int32_t mapped = key < 0 ? ~key : translate(key);
          return mapped < 0 ? ~key : mapped;
        },
        false);
  };
  // Keys go by way of tree positions: the old map turns its indices into positions, then the new
  // one turns those into its own indices. The first step has to run before pageIndexMap_ is
  // replaced. Keys below 0 are complements and are simply turned back.
  if (pageIndexMap_) rekey([&](std::int32_t key) { return pageIndexMap_->MapForward(key); });
  pageIndexMap_ = map;
  if (map) rekey([&](std::int32_t key) { return map->MapBackward(key); });
}

// Changes.

std::int32_t GODocument::AdmitPages(std::int32_t index, std::int32_t position, std::int32_t count,
                                    const std::vector<GOPageLabel>& labels) {
  if (count == 0) return index;
  // The pages are in the tree by now. A position past the end is pulled back to where they are:
  // one page asked for at 99 in a tree that now has 5 is at 4.
  position = std::min(position, pageTree_->GetCount() - count);
  // Going forward lets each new page take its part from the one before, which may itself be new
  // and have just joined. At the front the order is reversed for the same reason.
  for (std::int32_t i = position; position > 0 && i < position + count; ++i)
    JoinPart(pageTree_->GetPage(i), pageTree_->GetPage(i - 1), true);
  for (std::int32_t i = count; position == 0 && i-- > 0;)  // no page is before them
    JoinPart(pageTree_->GetPage(i), pageTree_->GetPage(i + 1), false);
  if (!pageIndexMap_) index = position;
  RekeyPages([&](std::int32_t key) {
    // Complement keys grow downwards: with two pages put in at position 4, the key -5 for position
    // 4 becomes -7, which stands for 6.
    if (key < 0) return position <= ~key ? key - count : key;
    return index <= key ? key + count : key;
  });
  Post({doc_, position, count, index});
  MovePageLabels(position, count, labels);
  return index;
}

void GODocument::InsertBlankPage(std::int32_t index, const GRect& mediaBox) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageInsertion, [&] {
    Post(kGOWillInsertPage, *this, index);
    // Receivers of the signal may have edited the tree, so the keys are brought up to date after
    // it and before the insertion.
    FollowPageTree();
    const std::int32_t position = GetInsertPosition(index);
    // This must be asked before the insertion, which changes the count.
    const bool isLast = position >= pageTree_->GetCount();
    imp_->InsertNewPage(position, mediaBox);
    AdmitPages(index, position, 1, isLast ? std::vector<GOPageLabel>() : GOLabelNewPages(*this, position, 1));
    Post(kGODidInsertPage, *this, index);
  });
}

void GODocument::InsertPage(std::int32_t index, const GSharedObject<GOPage>& page) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageInsertion, [&] {
    if (&page->GetDocument() != this || pageTree_->Contains(page->GetGAObject())) throw GAExWrongObjectType();
    Post(kGOWillInsertPage, *this, index);
    FollowPageTree();
    const std::int32_t position = GetInsertPosition(index);
    imp_->InsertPage(position, page->GetGAObject());
    if (position > 0) destinations_->PageInserted(page->GetGAObject(), pageTree_->GetPage(position - 1));
    const std::int32_t key = AdmitPages(index, position, 1, {});
    page->SetPageIndex(key);
    pageCache_.Put(key, page);
    Post(kGODidInsertPage, *this, index);
  });
}

void GODocument::InsertPages(std::int32_t index, GODocument& source, std::int32_t first, std::int32_t count,
                             GACloneStrategy* shown) {
  CheckPermission(kGOMayAssemble);
  struct KeepPages {
    // The old value is put back on every way out, exceptions included, so a nested insertion
    // doesn't end the setting for the outer one.
    explicit KeepPages(bool& flag) : flag(flag), before(flag) { flag = true; }
    ~KeepPages() { flag = before; }
    bool& flag;
    bool before;
  } keepPages(keepPagesOnInsert_);
  WithCode(GOCode::kPageInsertion, [&] {
    // "All that follow" may be said with the greatest number.
    count = std::min(count, std::numeric_limits<std::int32_t>::max() - std::max(first, 0));
    // With first 10 and the greatest count, the cap leaves count at that number less 10, so first
    // + count - 1 can't overflow.
    const GADocInsertPagesMessage message{doc_, index - 1, source.doc_, first, first + count - 1};
    GSignal<GADocInsertPagesMessage>::For(kGAWillInsertPages).Emit(message);
    FollowPageTree();
    const std::int32_t position = GetInsertPosition(index);
    const bool areLast = position >= pageTree_->GetCount();
    const std::int32_t inserted = imp_->CopyPages(position, source, first, count, shown);
    std::vector<GOPageLabel> labels;
    if (!areLast && !source.HasPageLabels()) labels = GOLabelNewPages(*this, position, inserted);
    for (std::int32_t page = first; page < first + inserted && source.HasPageLabels(); ++page) {
      source.GetPageLabel(page, labels.emplace_back(GOPageLabel::kDecimal, GString(), page + 1));
    }
    AdmitPages(index, position, inserted, labels);
    GSignal<GADocInsertPagesMessage>::For(kGADidInsertPages).Emit(message);
  });
}

void GODocument::DeletePage(std::int32_t index) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageRemoval, [&] {
    Post(kGOWillDeletePage, *this, index);
    FollowPageTree();
    const std::int32_t position = GetLookupPosition(index);
    if (position >= 0) {  // else the run has deleted it before
      const GADict page = pageTree_->GetPage(position);
      if (!page.IsValid()) throw GAExWrongObjectType();
      GMakeShared<GOPage>(*this, page, index)->UnlinkArticleBeads();
      imp_->RemovePage(position);
      destinations_->PageRemoved(page);
      RekeyPages([&](std::int32_t key) {
        if (key == index) return kNoPage;
        // With position 4 removed, the key -7 for position 6 becomes -6, which stands for 5.
        if (key < 0) return position < ~key ? key + 1 : key;
        return index < key ? key - 1 : key;
      });
    }
    Post({doc_, position, -1, index});
    if (position >= 0) MovePageLabels(position, -1, {});
    Post(kGODidDeletePage, *this, index);
  });
}
