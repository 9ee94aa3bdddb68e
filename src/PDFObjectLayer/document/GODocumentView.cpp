/*
 * Reads and writes how a viewer is to present the document: layout, page mode, binding and flags,
 * all kept in the catalogue or its ViewerPreferences dictionary. In full screen, PageMode in the
 * catalogue says FullScreen and the mode for leaving it moves to the preferences, so GetPageMode
 * and SetPageMode ask IsFullScreen before they choose a place. The dictionary is created on
 * demand, and removing a flag or mode drops it once it is empty.
 */
#include <iterator>

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAFind.h"

// How a viewer presents the document: entries of the catalogue and of its viewer preferences.

namespace {

struct Choice {
  std::int32_t value;
  const char* name;
};
constexpr Choice kLayouts[] = {
    {GODocument::kSinglePage, "SinglePage"},     {GODocument::kOneColumn, "OneColumn"},
    {GODocument::kTwoPageLeft, "TwoPageLeft"},   {GODocument::kTwoColumnLeft, "TwoColumnLeft"},
    {GODocument::kTwoPageRight, "TwoPageRight"}, {GODocument::kTwoColumnRight, "TwoColumnRight"},
};
constexpr Choice kModes[] = {
    {GODocument::kUseOutlines, "UseOutlines"},
    {GODocument::kUseThumbs, "UseThumbs"},
    {GODocument::kFullScreen, "FullScreen"},
    {GODocument::kUseAttachments, "UseAttachments"},
    {GODocument::kUseOC, "UseOC"},
};

// 0 when the entry is absent or names none of them.
template <std::size_t N>
std::int32_t ReadChoice(const GADict& dict, const GInternedName& key, const Choice (&choices)[N]) {
  const auto name = GAFind<GAName>(dict, key);
  for (const Choice& choice : choices) {
    if (name && name->EqualsCString(choice.name)) return choice.value;
  }
  return 0;
}

// 0 removes the entry; values that name nothing change nothing.
template <std::size_t N>
void WriteChoice(const GADict& dict, const GInternedName& key, const Choice (&choices)[N], std::int32_t value) {
  if (value == 0) dict.Remove(key);
  for (const Choice& choice : choices) {
    if (choice.value == value) dict.Put(key, GAName(dict.GetDoc(), GInternedName(choice.name)));
  }
}

GADict GetPreferences(const GADoc& doc) {
  return GAFind<GADict>(doc.GetRoot(), "ViewerPreferences"_name).value_or(GADict());
}

GADict CreatePreferences(const GADoc& doc) {
  const GADict preferences(doc, kGAIndirect);
  doc.GetRoot().Put("ViewerPreferences"_name, preferences);
  return preferences;
}

void DropEmptyPreferences(const GADoc& doc) {
  const GADict preferences = GetPreferences(doc);
  if (preferences.IsValid() && preferences.GetCount() == 0) doc.GetRoot().Remove("ViewerPreferences"_name);
}

GInternedName GetFlagKey(GODocument::ViewerPreferenceFlag flag) {
  static constexpr const char* kKeys[] = {"HideToolbar", "HideMenubar",  "HideWindowUI",
                                          "FitWindow",   "CenterWindow", "DisplayDocTitle"};
  // The flag's value is the place in kKeys, so both must keep the same order. A value outside the
  // table gives a null name, on which the getter says false and the setter changes nothing.
  return flag >= 0 && flag < std::ssize(kKeys) ? GInternedName(kKeys[flag]) : GInternedName();
}

}  // namespace

bool GODocument::GetViewerPreferenceFlag(ViewerPreferenceFlag flag) const {
  const GInternedName key = GetFlagKey(flag);
  return !key.IsNull() && GAFind<bool>(GetPreferences(doc_), key).value_or(false);
}

void GODocument::SetViewerPreferenceFlag(ViewerPreferenceFlag flag, bool value) {
  CheckPermission(kGOMayModify);
  const GInternedName key = GetFlagKey(flag);
  if (key.IsNull()) return;
  GADict preferences = GetPreferences(doc_);
  // Absent and false read the same, so false removes the entry instead of writing it, and no
  // dictionary is created for it.
  if (value) {
    if (!preferences.IsValid()) preferences = CreatePreferences(doc_);
    preferences.Put(key, GABool(doc_, true));
  } else if (preferences.IsValid()) {
    preferences.Remove(key);
    DropEmptyPreferences(doc_);
  }
}

GODocument::Binding GODocument::GetBinding() const {
  const GADict preferences = GetPreferences(doc_);
  auto direction = GAFind<GAName>(preferences, "Direction"_name);
  // PageDirection counts just where Direction is missing or no name: with Direction L2R and
  // PageDirection R2L the binding is left.
  if (!direction) direction = GAFind<GAName>(preferences, "PageDirection"_name);
  return direction && direction->Equals("R2L"_name) ? kRightBinding : kLeftBinding;
}

// The result tells whether something was written. False comes back just where preferences exist
// and already amount to the wanted binding.
bool GODocument::SetBinding(Binding binding) {
  GADict preferences = GetPreferences(doc_);
  if (!preferences.IsValid()) {
    preferences = CreatePreferences(doc_);
    if (binding == kLeftBinding) return true;  // as it is without an entry
  } else if (GetBinding() == binding) {
    return false;
  }
  preferences.Remove("PageDirection"_name);
  preferences.Put("Direction"_name, GAName(doc_, binding == kRightBinding ? "R2L"_name : "L2R"_name));
  return true;
}

GODocument::PageLayout GODocument::GetPageLayout() const {
  return static_cast<PageLayout>(ReadChoice(doc_.GetRoot(), "PageLayout"_name, kLayouts));
}

void GODocument::SetPageLayout(PageLayout layout) {
  CheckPermission(kGOMayModify);
  WriteChoice(doc_.GetRoot(), "PageLayout"_name, kLayouts, layout);
}

bool GODocument::IsFullScreen() const { return ReadChoice(doc_.GetRoot(), "PageMode"_name, kModes) == kFullScreen; }

GODocument::PageMode GODocument::GetPageMode() const {
  return static_cast<PageMode>(IsFullScreen() ? ReadChoice(GetPreferences(doc_), "NonFullScreenPageMode"_name, kModes)
                                              : ReadChoice(doc_.GetRoot(), "PageMode"_name, kModes));
}

void GODocument::SetPageMode(PageMode mode) {
  CheckPermission(kGOMayModify);
  // In full screen PageMode must keep saying FullScreen, so the mode goes to the entry that
  // viewers use on leaving it.
  if (IsFullScreen()) {
    GADict preferences = GetPreferences(doc_);
    if (!preferences.IsValid()) preferences = CreatePreferences(doc_);
    WriteChoice(preferences, "NonFullScreenPageMode"_name, kModes, mode);
  } else {
    WriteChoice(doc_.GetRoot(), "PageMode"_name, kModes, mode);
  }
  // kUseNone has no name in kModes, so nothing was put; a dictionary created above for it would
  // stay behind empty.
  if (mode == kUseNone) DropEmptyPreferences(doc_);
}

void GODocument::SetFullScreen(bool on) {
  CheckPermission(kGOMayModify);
  // The mode is read before PageMode is overwritten, since that entry may be what holds it.
  const PageMode mode = GetPageMode();
  const GADict catalog = doc_.GetRoot();
  if (on) {
    catalog.Put("PageMode"_name, GAName(doc_, "FullScreen"_name));
    // SetPageMode now sees full screen and writes to the preferences: from UseOutlines come
    // PageMode FullScreen and NonFullScreenPageMode UseOutlines.
    SetPageMode(mode);
    return;
  }
  // With FullScreen gone, SetPageMode writes the mode to the catalogue again; in the other order
  // it would land in the preferences, where the entry is removed below.
  catalog.Remove("PageMode"_name);
  SetPageMode(mode);
  if (const GADict preferences = GetPreferences(doc_); preferences.IsValid()) {
    preferences.Remove("NonFullScreenPageMode"_name);
    DropEmptyPreferences(doc_);
  }
}
