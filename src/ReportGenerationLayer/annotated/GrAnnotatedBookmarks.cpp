/*
 * Builds the bookmark tree of an annotated report. The constructor prepares the layer actions, and
 * Write then folds the document's bookmarks away, puts the report's root before them and hangs the
 * tools and the findings below that root, by finding or by page. Clicking a finding goes to its
 * page, and the chained action then switches on its layer. Bookmarks of findings are first
 * collected by kind and join the tree when the folders of the kinds are made.
 */
#include "ReportGenerationLayer/annotated/GrAnnotatedBookmarks.h"

#include <map>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportGenerationLayer/document/GrReportActions.h"

namespace {

const GText kPreflightReport{46000, "Preflight Report"}, kStopHighlighting{46003, "Stop Highlighting"};
const GText kPage{46004, "page %1"}, kDocument{46005, "document"}, kDocumentBookmarks{46006, "Document bookmarks"};

using Bookmark = GSharedObject<GOBookmark>;
using BookmarksByKind = std::map<GrItemKind, std::vector<Bookmark>>;
constexpr std::int32_t kItalic = 1;

// Fixes are green, failures and errors red, and the other kinds orange, which is full red with a
// third of green.
void SetKindColor(GOBookmark& bookmark, GrItemKind kind) {
  if (kind == GrItemKind::kFix) return bookmark.SetColor(0, 1, 0);
  const bool isSevere = kind == GrItemKind::kFailure || kind == GrItemKind::kError;
  bookmark.SetColor(1, isSevere ? 0 : 0.33, 0);
}

class AnnotatedBookmarks {
 public:
  // Keeps a reference to the request, which has to live until Write is done.
  AnnotatedBookmarks(GODocument& report, const GrAnnotatedBookmarksRequest& request)
      : report_(report), doc_(report.GetGADocRefConst()), request_(request) {
    stopAction_ = MakeLayerAction(request.emptyLayer);
    // Runs parallel to the items of the request: MakeAction finds the action by the index of the
    // item.
    for (const GrAnnotatedItem& item : request.items) layerActions_.push_back(MakeLayerAction(item.layer));
  }

  void Write() {
    // Has to come before the root is put in, or the root would move into the folder with the
    // document's own bookmarks.
    MoveDocumentBookmarks();
    root_ = Make(kPreflightReport.ToString(), GADict());
    root_->SetFlags(kItalic);
    report_.GetOutlines(true)->PrependChild(*root_);
    AddTool(kStopHighlighting.ToString(), stopAction_);
    if (!request_.address.IsEmpty()) AddTool(request_.addressTitle, GrMakeURIAction(doc_, request_.address));
    if (request_.byPage) {
      WriteByPage();
    } else {
      WriteByItem();
    }
    // PDF notes whether an item is open in the sign of its count of descendants, so the state is
    // set once the children are there.
    root_->SetOpen(true);
  }

 private:
  Bookmark Make(const GString& title, const GADict& action) const {
    const Bookmark bookmark = GOObjectFactory::GetInstance()->CreateBookmark(doc_, title);
    // Folders pass an empty dictionary, which is not valid, and so get no action.
    if (action.IsValid()) bookmark->SetAction(action);
    return bookmark;
  }
  // One that belongs to a finding, or to its page.
  Bookmark MakeMarked(const GString& title, const GADict& action) const {
    const Bookmark bookmark = Make(title, action);
    bookmark->GetDictionary().Put("NVRL:AnnotatedReport"_name, GAName(doc_, "Bookmark"_name));
    return bookmark;
  }
  void AddTool(const GString& title, const GADict& action) const {
    const Bookmark bookmark = Make(title, action);
    root_->AppendChild(*bookmark);
    bookmark->SetColor(0, 0, 1);
  }

  // Indirect, since many bookmarks share it.
  GADict MakeLayerAction(const GADict& layer) const {
    const GADict action(doc_, kGAIndirect);
    const GAArray state(doc_);
    // In the state array the operator comes before the layers that it applies to, so the name has
    // to stand first.
    state.Append(GAName(doc_, "ON"_name));
    state.Append(layer);
    action.Put("Type"_name, GAName(doc_, "Action"_name));
    action.Put("S"_name, GAName(doc_, "SetOCGState"_name));
    action.Put("State"_name, state);
    return action;
  }
  // Without a page the finding is one on the document, and nothing is highlighted.
  GADict MakeAction(std::size_t item, std::int32_t page) const {
    // The page counts from 0. In a document of 10 pages, -1 and 10 give the shared stop action,
    // and 9 is the last page that gets a destination.
    if (page < 0 || page >= report_.GetPageCount()) return stopAction_;
    // A new action for each call, since "Next" differs by item; the layer action behind it is
    // shared.
    const GADict action = GrMakeGoToAction(*report_.GetPage(page));
    action.Put("Next"_name, layerActions_[item]);
    return action;
  }

  void MoveDocumentBookmarks() const {
    if (!report_.GetOutlines(false)) return;
    const Bookmark outlines = report_.GetOutlines(true);
    const Bookmark folder = Make(kDocumentBookmarks.ToString(), GADict());
    // The folder joins the outlines only after the move; put in earlier, it would be among the
    // children that it takes over. When the move returns false the outlines are removed, and Write
    // asks for new ones.
    if (!outlines->MoveChildrenTo(*folder)) return report_.RemoveOutlines();
    outlines->AppendChild(*folder);
    folder->SetFlags(kItalic);
    folder->SetOpen(false);
    folder->GetDictionary().Put("NVRL:AnnotatedReport"_name, GAName(doc_, "DocumentBookmarks"_name));
  }

  // A bookmark gets into the tree only through these lists, so one without a kind is made but not
  // hung in.
  void File(const GrAnnotatedItem& item, const Bookmark& bookmark, BookmarksByKind& lists) const {
    if (item.kind) lists[GrListedKind(*item.kind)].push_back(bookmark);
  }
  // Walks the table of words and not the map, which gives the folders their fixed order. A kind
  // without bookmarks gets no folder, and a kind needs a row in the table to appear.
  void AppendLists(const BookmarksByKind& lists, GOBookmark& parent) const {
    for (const GrKindWords& words : kGrKindWords) {
      const auto list = lists.find(words.kind);
      if (list == lists.end()) continue;
      const Bookmark folder = Make(words.Format(static_cast<std::int32_t>(list->second.size())), GADict());
      parent.AppendChild(*folder);
      SetKindColor(*folder, words.kind);
      for (const Bookmark& bookmark : list->second) folder->AppendChild(*bookmark);
    }
  }

  template <class Use>
  static void ForEachPage(const GRangeSet& pages, Use&& use) {
    // Range sets count pages from 1, the callback gets them from 0: a range with first 3 and
    // length 2 calls it with 2 and 3.
    std::int32_t first, length;
    for (std::int32_t range = 0; range < pages.GetRangeCount(); ++range) {
      pages.GetRange(range, first, length);
      for (std::int32_t page = first; page < first + length; ++page) use(page - 1);
    }
  }

  void WriteByItem() {
    BookmarksByKind lists;
    for (std::size_t i = 0; i < request_.items.size(); ++i) {
      const GProgressScope step(1.0 / static_cast<double>(request_.items.size()));
      const GrAnnotatedItem& item = request_.items[i];
      std::int32_t firstPage = -1, lastPage;
      // The bookmark itself leads to the first page: for pages 4 to 6 the bound 4 becomes index 3.
      // A finding on the document keeps -1, which makes MakeAction return the stop action, and
      // gets no children for pages in this view.
      if (!item.isOnDocument) item.pages.GetBounds(firstPage, lastPage), --firstPage;
      const Bookmark bookmark = MakeMarked(item.item->GetText(), MakeAction(i, firstPage));
      if (!item.isOnDocument) {
        ForEachPage(item.pages, [&](std::int32_t page) {
          bookmark->AppendChild(*MakeMarked(kPage.Format(page + 1), MakeAction(i, page)));
        });
        bookmark->SetOpen(false);
      }
      File(item, bookmark, lists);
    }
    AppendLists(lists, *root_);
  }

  void WriteByPage() {
    // The map sorts by page, so the document comes first. A finding on the document and on pages 2
    // and 5 is filed under -1, 1 and 4 and thus appears three times.
    std::map<std::int32_t, std::vector<std::size_t>> itemsByPage;  // -1: the document
    for (std::size_t i = 0; i < request_.items.size(); ++i) {
      const GrAnnotatedItem& item = request_.items[i];
      if (item.isOnDocument) itemsByPage[-1].push_back(i);
      ForEachPage(item.pages, [&](std::int32_t page) { itemsByPage[page].push_back(i); });
    }
    for (const auto& [page, items] : itemsByPage) {
      const GProgressScope step(1.0 / static_cast<double>(itemsByPage.size()));
      // The folder of a page shows the layer of its first finding. There is one, because an entry
      // of the map arises only when an item is added to it.
      const Bookmark folder =
          MakeMarked(page < 0 ? kDocument.ToString() : kPage.Format(page + 1), MakeAction(items.front(), page));
      root_->AppendChild(*folder);
      BookmarksByKind lists;
      for (const std::size_t i : items) {
        File(request_.items[i], MakeMarked(request_.items[i].item->GetText(), MakeAction(i, page)), lists);
      }
      AppendLists(lists, *folder);
      folder->SetOpen(false);
    }
  }

  GODocument& report_;
  const GADoc doc_;
  const GrAnnotatedBookmarksRequest& request_;
  GADict stopAction_;
  std::vector<GADict> layerActions_;
  Bookmark root_;
};

}  // namespace

void GrAddAnnotatedBookmarks(GODocument& report, const GrAnnotatedBookmarksRequest& request) {
  AnnotatedBookmarks(report, request).Write();
}
