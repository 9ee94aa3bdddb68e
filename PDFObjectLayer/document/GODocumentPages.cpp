/*
 * Finds, caches, inserts and deletes the pages of a document. Callers count pages by index, and an
 * optional index map turns an index into a position in the page tree. The cache is keyed by index;
 * a negative key is the complement of a position that the map gives no index for. A change checks
 * the permission, announces itself, alters the tree and the labels by position, shifts the cache
 * keys and announces that it is done.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectImpFactory.h"
#include "pdf-core/objects/GADocMessages.h"

namespace {

// Runs a step; failures of the PDF objects become the one that the caller is told.
template <class Step>
auto WithCode(std::int32_t code, Step&& step) {
  try {
    // Only this family of exceptions is translated; others pass as they are.
    return step();
  } catch (const GAException&) {
    throw GOSimpleException(code);
  }
}

void Post(GOSignal signal, GODocument& document, std::int32_t index) {
  GSignal<GPair<GODocument*, std::int32_t>>::For(signal).Emit({&document, index});
}

}  // namespace

std::int32_t GODocument::GetPageCount() {
  return pageTree_->GetCount() - (pageIndexMap_ ? pageIndexMap_->GetTotalDelta() : 0);
}

std::int32_t GODocument::GetLookupPosition(std::int32_t index) const {
  return pageIndexMap_ && index >= 0 ? pageIndexMap_->MapForward(index) : index;
}

// Behind the nearest page before it that still exists.
std::int32_t GODocument::GetInsertPosition(std::int32_t index) const {
  std::int32_t position = GetLookupPosition(index);
  if (position >= 0) return position;
  while (position < 0 && index > 0) position = GetLookupPosition(--index);
  // If index 3 has no page and index 2 is at position 5, the result is 6. If no earlier index has
  // a page either, it is 0.
  return std::max(position + 1, 0);
}

GSharedObject<GOPage> GODocument::GetPage(std::int32_t index) {
  if (const GSharedObject<GOPage>* known = pageCache_.Find(index)) return *known;
  return WithCode(GOCode::kPageNotFound, [&] {
    // Not each time: whoever holds thousands of pages must not pay for all of them with every new one.
    if (pageCache_.GetCount() >= nextPurge_) {
      PurgePageCache();
      // If 100 pages survive a purge, the next one comes at 200, so the cost per new page stays
      // level.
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
    const bool keep = keepPinned && pinnedPages_.Contains(slot.key);
    // A count of one means that the cache is the only holder. The keys are collected first,
    // because removing would disturb the walk.
    if (!keep && slot.value->GetRefCount() == 1) unused.push_back(slot.key);
  }
  for (const std::int32_t key : unused) {
    // Looked up afresh, so that a key which has gone meanwhile is skipped.
    GSharedObject<GOPage>* page = pageCache_.Find(key);
    if (!page) continue;
    (*page)->NotifyRelease();
    pageCache_.Remove(key);
  }
  // Walks of the table cost its size, not its count.
  if (pageCache_.GetSize() > 8 * (pageCache_.GetCount() + 7)) {
    // Keeps every key and only rebuilds the table in a fitting size. With 10 pages left this
    // happens above a size of 136.
    RekeyPages([](std::int32_t key) { return key; }, false);
  }
}

void GODocument::PurgePageCache() { ReleasePages(true); }

// Gives every cached page, and every pin, its new key; pages whose key becomes kNoPage leave.
template <class NewKey>
void GODocument::RekeyPages(NewKey&& newKey, bool withPins) {
  // A new table, because shifting in place could overwrite a neighbour: key 3 becomes 4 while the
  // old 4 is still there.
  GDict<std::int32_t, GSharedObject<GOPage>> pages(pageCache_.GetCount());
  for (auto& slot : pageCache_) {
    const std::int32_t key = newKey(slot.key);
    if (key == kNoPage) {
      // A page that is still held elsewhere leaves the cache without the notice.
      if (slot.value->GetRefCount() == 1) slot.value->NotifyRelease();
      continue;
    }
    slot.value->SetPageIndex(key);
    pages.Put(key, slot.value);
  }
  pageCache_ = std::move(pages);
  if (!withPins) return;
  for (std::int32_t& pin : pinnedPages_) {
    if (const std::int32_t key = newKey(pin); key != kNoPage) pin = key;
  }
}

void GODocument::SetPageIndexMap(const GOPageIndexMapBase* map) {
  if (map == pageIndexMap_) return;
  const auto rekey = [&](auto&& translate) {
    RekeyPages(
        [&](std::int32_t key) {
          const std::int32_t mapped = key < 0 ? ~key : translate(key);
          return mapped < 0 ? ~key : mapped;
        },
        false);
  };
  // Two steps: the old map takes the keys to positions, the new one takes these to its indexes. A
  // page at position 4 that the new map hides gets key -5, and its complement gives 4 back when
  // that map is replaced.
  if (pageIndexMap_) rekey([&](std::int32_t key) { return pageIndexMap_->MapForward(key); });
  pageIndexMap_ = map;
  if (map) rekey([&](std::int32_t key) { return map->MapBackward(key); });
}

void GODocument::RekeyForInsertion(std::int32_t index, std::int32_t position, std::int32_t count) {
  RekeyPages([&](std::int32_t key) {
    // Complements grow downwards: inserting one page at position 2 turns key -5, position 4, into
    // -6, position 5.
    if (key < 0) return position <= ~key ? key - count : key;
    return index <= key ? key + count : key;
  });
}

// Changes.

void GODocument::InsertBlankPage(std::int32_t index, const GRect& mediaBox) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageInsertion, [&] {
    Post(kGOWillInsertPage, *this, index);
    const std::int32_t position = GetInsertPosition(index);
    imp_->InsertNewPage(position, mediaBox);
    MovePageLabels(position, 1);
    RekeyForInsertion(index, position, 1);
    Post(kGODidInsertPage, *this, index);
  });
}

void GODocument::InsertPage(std::int32_t index, const GSharedObject<GOPage>& page) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageInsertion, [&] {
    // The page must belong to this document and must not be in its tree yet.
    if (&page->GetDocument() != this || pageTree_->Contains(page->GetGAObject())) throw GAExWrongObjectType();
    Post(kGOWillInsertPage, *this, index);
    const std::int32_t position = GetInsertPosition(index);
    imp_->InsertPage(position, page->GetGAObject());
    MovePageLabels(position, 1);
    RekeyForInsertion(index, position, 1);
    // Only after the shift is this key free; put in earlier, the page would be moved up with the
    // others.
    page->SetPageIndex(index);
    pageCache_.Put(index, page);
    Post(kGODidInsertPage, *this, index);
  });
}

void GODocument::InsertPages(std::int32_t index, GODocument& source, std::int32_t first, std::int32_t count) {
  CheckPermission(kGOMayAssemble);
  // Puts the flag back on every way out, also when the insertion throws.
  struct KeepPages {
    explicit KeepPages(bool& flag) : flag(flag), before(flag) { flag = true; }
    ~KeepPages() { flag = before; }
    bool& flag;
    bool before;
  } keepPages(keepPagesOnInsert_);
  WithCode(GOCode::kPageInsertion, [&] {
    // Both ends are inclusive and the target is the page before the gap: three pages from 2 on are
    // announced as 2 to 4.
    const GADocInsertPagesMessage message{doc_, index - 1, source.doc_, first, first + count - 1};
    GSignal<GADocInsertPagesMessage>::For(kGAWillInsertPages).Emit(message);
    const std::int32_t position = GetInsertPosition(index);
    std::vector<GOPageLabel> labels;
    if (source.HasPageLabels()) {
      // The labels are read before the copying, since the source may be this very document, whose
      // labels then move. Each starts out as the plain page number.
      for (std::int32_t page = first; page - first < count && page < source.GetPageCount(); ++page) {
        GOPageLabel& label = labels.emplace_back(GOPageLabel::kDecimal, GString(), page + 1);
        source.GetPageLabel(page, label);
      }
    }
    const std::int32_t inserted = imp_->CopyPages(position, source, first, count);
    // Fewer pages may have been copied than were asked for, and surplus labels would land on pages
    // behind them.
    labels.resize(std::min<std::size_t>(labels.size(), inserted));
    MovePageLabels(position, inserted, labels);
    RekeyForInsertion(index, position, inserted);
    GSignal<GADocInsertPagesMessage>::For(kGADidInsertPages).Emit(message);
  });
}

void GODocument::DeletePage(std::int32_t index) {
  CheckPermission(kGOMayAssemble);
  WithCode(GOCode::kPageRemoval, [&] {
    Post(kGOWillDeletePage, *this, index);
    const std::int32_t position = GetLookupPosition(index);
    // An index without a page in the tree only shifts the cache keys.
    if (position >= 0) {
      const GADict page = pageTree_->GetPage(position);
      if (!page.IsValid()) throw GAExWrongObjectType();
      // Has to happen while the page is still in the tree; a temporary page object is enough for
      // it.
      GMakeShared<GOPage>(*this, page, index)->UnlinkArticleBeads();
      imp_->RemovePage(position);
      MovePageLabels(position, -1);
    }
    RekeyPages([&](std::int32_t key) {
      // Deleting index 3 at position 4 drops key 3, turns 5 into 4, and turns -7, position 6, into
      // -6, position 5.
      if (key == index) return kNoPage;
      if (key < 0) return position >= 0 && position < ~key ? key + 1 : key;
      return index < key ? key - 1 : key;
    });
    Post(kGODidDeletePage, *this, index);
  });
}
