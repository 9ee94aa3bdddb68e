/*
 * Resolves PDF destinations to pages, and reads and writes the place at which the document opens.
 * GOResolveDestination turns a name, string, dictionary or array into the destination array, which
 * both the page lookup and the reading of OpenAction build on. GetOpenDestination and
 * SetOpenDestination share FindOpenPlace, so a new setting is compared with what a reader of the
 * file would be told. Pages are known to callers by label text and inside by an index from 0, with
 * -1 for none.
 */
#include <iterator>
#include <optional>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GONameTree.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// Views by GODocument::OpenViewKind: the name, and how many coordinates follow it that are left open.
struct View {
  const char* name;
  std::int32_t coordinates;
};
// The order must follow the enum, since a kind is used as an index here. XYZ stands twice: with
// three open values, and with two to which the zoom is added. FitR has 0 because its rectangle is
// written separately.
constexpr View kViews[] = {{"XYZ", 3},  {"XYZ", 2},  {"Fit", 0},   {"FitH", 1}, {"FitV", 1},
                           {"FitR", 0}, {"FitB", 0}, {"FitBH", 1}, {"FitBV", 1}};
constexpr double kAnyCoordinate = -32768;  // "XYZ" takes null instead: some viewers would scroll there

GString GetLabelText(const GODocument& document, std::int32_t index) {
  // The label starts as the plain number, so index 4 reads "5" unless GetPageLabel puts another
  // label in its place.
  GOPageLabel label(GOPageLabel::kDecimal, {}, index + 1);
  document.GetPageLabel(index, label);
  return label.Format();
}

// The page that users know by the text: by its label, else by its number. -1 when there is none.
std::int32_t FindPage(const GODocument& document, GOPageTree& tree, const GString& text) {
  const std::int32_t count = tree.GetCount();
  for (std::int32_t i = 0; i < count; ++i) {
    // The count is what the file says: now and then see whether there are that many.
    if (i >= 1024 && (i & (i - 1)) == 0 && !tree.GetPage(i).IsValid()) break;
    // Labels come before numbers: with pages labelled i, ii, 1 the text "1" finds index 2, not
    // index 0.
    if (GetLabelText(document, i) == text) return i;
  }
  const std::string digits = text.ToUTF8();
  // Nine digits fit into 32 bits, while a longer text could make stoi throw. The text "0" passes
  // here and gives index -1, which means none.
  if (digits.empty() || digits.size() > 9 || digits.find_first_not_of("0123456789") != std::string::npos) return -1;
  const std::int32_t index = std::stoi(digits) - 1;
  return index < count ? index : -1;
}

// Names stand in a dictionary of the catalogue, strings in a name tree; files of all ages mix them up.
GAObject FindNamedDestination(const GODocument& document, const GAObject& object) {
  // The object must be a name or a string, since whatever is not a name is read as a string.
  const GADoc& doc = document.GetGADocRefConst();
  const bool isName = object.Is(kGAName);
  const GBuffer& key =
      isName ? GAName::FromObject(object).GetName().GetText() : GAString::FromObject(object).GetBytes();
  const auto findInDict = [&] {
    const GAObject dict = doc.GetRoot().Get("Dests"_name);
    return dict.Is(kGADict) ? GADict::FromObject(dict).Get(GInternedName(key)) : GANull();
  };
  const auto findInTree = [&]() -> GAObject {
    const GAObject names = doc.GetRoot().Get("Names"_name);
    const GAObject root = names.Is(kGADict) ? GADict::FromObject(names).Get("Dests"_name) : GANull();
    return root.Is(kGADict) ? document.LookupNameTree(GAString(doc, key), GADict::FromObject(root)) : GANull();
  };
  // The place that fits the type is searched first and the other one only when that gives null, so
  // a key present in both resolves by its type.
  const GAObject found = isName ? findInDict() : findInTree();
  return !found.IsNull() ? found : isName ? findInTree() : findInDict();
}

// The defaults describe a document without OpenAction: first page, with the view left to the
// viewer.
struct OpenPlace {
  std::int32_t page = 0;
  GODocument::OpenViewKind kind = GODocument::kInherit;
  double zoomPercent = 100;
};

// Nothing when the document opens with something else than a destination in it.
std::optional<OpenPlace> FindOpenPlace(GODocument& document) {
  GAObject target = document.GetGADocRefConst().GetRoot().Get("OpenAction"_name);
  if (target.IsNull()) return OpenPlace();
  if (target.Is(kGADict)) {
    const GADict action = GADict::FromObject(target);
    const GAObject type = action.Get("S"_name);
    // Actions of other types have no place to report. An empty result differs from the default
    // place, and SetOpenDestination relies on that to know that there is something to replace.
    if (!type.Is(kGAName) || !GAName::FromObject(type).Equals("GoTo"_name)) return {};
    target = action.Get("D"_name);
    if (target.IsNull()) return OpenPlace();
  }
  const GAArray destination = GOResolveDestination(document, target);
  const GAObject page = destination.IsValid() ? destination.GetAt(0) : GAObject();
  OpenPlace place;
  // Only a page dictionary found in this document counts. A page given as a number, or one no
  // longer in the tree, ends in an empty result.
  place.page = page.Is(kGADict) ? document.GetPageIndexOfPage(GADict::FromObject(page)) : -1;
  if (place.page < 0) return {};
  const auto view = GAFind<GAName>(destination, 1);
  // The search starts at kZoom, so XYZ is first taken as a zoom. An unknown or missing view name
  // leaves kInherit.
  for (std::int32_t i = GODocument::kZoom; i < std::ssize(kViews); ++i) {
    if (view && view->EqualsCString(kViews[i].name)) place.kind = static_cast<GODocument::OpenViewKind>(i);
  }
  if (place.kind != GODocument::kZoom) return place;
  // The zoom is the fifth entry, after page, name, left and top. A factor of 1.5 becomes 150
  // percent, and without a number there the view is kInherit.
  const auto zoom = GAFind<double>(destination, 4);
  if (zoom) place.zoomPercent = *zoom * 100;
  if (!zoom) place.kind = GODocument::kInherit;
  return place;
}

}  // namespace

// A name or string is looked up once, and a dictionary, given or found, is opened through its D
// entry. Whatever is then not an array gives an invalid array, which callers must test for. A name
// that leads to another name is not followed.
GAArray GOResolveDestination(const GODocument& document, GAObject target) {
  if (target.Is(kGAName | kGAString)) target = FindNamedDestination(document, target);
  if (target.Is(kGADict)) target = GADict::FromObject(target).Get("D"_name);
  return target.Is(kGAArray) ? GAArray::FromObject(target) : GAArray();
}

GAObject GODocument::LookupNameTree(const GAString& key, const GADict& root) const {
  return GOObjectFactory::GetInstance()->GetTree<GONameTree>(GOObjectFactory::kNameTree, root)->Lookup(key.GetBytes());
}

GSharedObject<GOPage> GODocument::GetPageForDestination(const GAObject& destination) {
  const GAArray target = GOResolveDestination(*this, destination);
  if (!target.IsValid()) return {};
  const GAObject page = target.GetAt(0);
  const std::int32_t position = page.Is(kGADict) ? GetPageIndexOfPage(GADict::FromObject(page)) : -1;
  if (position < 0) return {};
  // A key from 0 on goes through GetPage. A negative one marks a page that GetPage is not asked
  // for, so its wrapper is made here and cached under that key for later calls.
  const std::int32_t key = GetPageKey(position);
  if (key >= 0) return GetPage(key);
  // A page that the run inserted.
  FollowPageTree();
  if (const GSharedObject<GOPage>* known = pageCache_.Find(key)) return *known;
  const auto made = GMakeShared<GOPage>(*this, GADict::FromObject(page), key);
  pageCache_.Put(key, made);
  return made;
}

void GODocument::MoveDestinations(const GADict& page, const GMatrix& matrix) { destinations_->PageMoved(page, matrix); }

bool GODocument::GetOpenDestination(GString& pageLabel, OpenViewKind& kind, double& zoomPercent) {
  const std::optional<OpenPlace> place = FindOpenPlace(*this);
  // The outputs are filled even when the result is false, then with the first page, kInherit and
  // 100 percent.
  const OpenPlace known = place.value_or(OpenPlace());
  pageLabel = GetLabelText(*this, known.page);
  kind = known.kind;
  zoomPercent = known.zoomPercent;
  return place.has_value();
}

// Returns true only when the label was found, or there are no pages, and the catalogue was
// changed. With an unknown label the view may still be written for the old page, yet the result is
// false.
bool GODocument::SetOpenDestination(const GString& pageLabel, OpenViewKind kind, double zoomPercent) {
  const GADict catalog = doc_.GetRoot();
  const bool isEmpty = pageTree_->GetCount() <= 0;
  const std::optional<OpenPlace> place = FindOpenPlace(*this);
  const OpenPlace old = place.value_or(OpenPlace());
  // Several pages may have the label.
  std::int32_t index = GetLabelText(*this, old.page) == pageLabel ? old.page : FindPage(*this, *pageTree_, pageLabel);
  const bool isKnown = index >= 0 || isEmpty;
  if (!isKnown) index = old.page;  // the view changes, the page stays
  const bool isSameView = kind == old.kind && (kind != kZoom || zoomPercent == old.zoomPercent);
  // When OpenAction holds something other than a destination, the old place is only a default.
  // Equal values then do not mean that nothing is to be done, and the foreign action is replaced.
  if (index == old.page && isSameView && (place || !isKnown)) return false;
  if (kind == kInherit && (index == 0 || isEmpty)) {  // what viewers do without being told
    const bool wasThere = catalog.Contains("OpenAction"_name);
    if (wasThere) catalog.Remove("OpenAction"_name);
    return isKnown && wasThere;
  }
  const GADict page = pageTree_->GetPage(index);
  if (!page.IsValid()) return false;

  const GAArray destination(doc_, kGAIndirect);
  destination.Append(page);
  if (kind >= 0 && kind < std::ssize(kViews)) {
    destination.Append(GAName(doc_, GInternedName(kViews[kind].name)));
    for (std::int32_t i = 0; i < kViews[kind].coordinates; ++i) {
      // At 150 percent the array becomes page, XYZ, null, null, 1.5, and for FitH it is page,
      // FitH, -32768.
      destination.Append(kind <= kZoom ? GAObject(GANull()) : GANumber(doc_, kAnyCoordinate));
    }
    if (kind == kFitRectangle) {  // that of another page says nothing here
      // The array is still incomplete here, but the lookup reads only its first entry, the page.
      // The box follows in the order left, bottom, right, top.
      const GRect box = GetPageForDestination(destination)->GetBox(GOPage::kCropBox);
      for (const double value : {box.x0, box.y0, box.x1, box.y1}) destination.Append(GANumber(doc_, value));
    }
    if (kind == kZoom) destination.Append(GANumber(doc_, zoomPercent / 100));
  }
  const GAObject before = catalog.Get("OpenAction"_name);  // a bookmark or a link may have the same
  // A copy keeps the further entries of a go-to action without changing a dictionary shared with
  // others. For other actions an empty dictionary is used, so none of their entries linger beside
  // the new type.
  const GADict action =
      place && before.Is(kGADict) ? GOCopyDict(GADict::FromObject(before), kGAIndirect) : GADict(doc_, kGAIndirect);
  action.Put("S"_name, GAName(doc_, "GoTo"_name));
  action.Put("D"_name, destination);
  catalog.Put("OpenAction"_name, action);
  return isKnown;
}
