/*
 * Reads and writes the single entries of an annotation's dictionary. Getters check the type and
 * fall back or answer false; SetEntry() is the usual way back, removing the entry for a null value
 * and wrapping the change in a GOAnnotChangeGuard, which signals listeners before and after.
 * SetAppearanceDict() and SetAppearanceStream() also reset the flag that LoadAppearances() relies
 * on. The last part hides an annotation for a view: the author's flags move to a side dictionary,
 * from which GetFlags() reads them until RestoreViewModeFlags() brings them back.
 */
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

const GInternedName& ViewModeKey() {
  static const GInternedName key("NVRL:ViewModeSupport");
  return key;
}

// Afterwards the target has the number that the source had, or no entry where the source had no
// number, so that an absent value also survives the way there and back.
void MoveEntry(const GADict& from, const GADict& to, const GInternedName& key) {
  if (const auto number = GAFind<std::int32_t>(from, key)) {
    to.Put(key, GANumber(to.GetDoc(), *number));
    from.Remove(key);
  } else {
    to.Remove(key);
  }
}

}  // namespace

GOAnnotChangeGuard::GOAnnotChangeGuard(const GOAnnotation& annotation, const GInternedName& key)
    : message_{annotation.GetDictionary(), annotation.GetPage() ? annotation.GetPage()->GetPageIndex() : -1, key} {
  // If this throws, the guard is never made: the caller leaves before its change, and the closing
  // signal is not sent.
  GSignal<GOAnnotChangeMessage>::For(kGOWillChangeAnnotation).Emit(message_);
}

GOAnnotChangeGuard::~GOAnnotChangeGuard() {
  try {
    GSignal<GOAnnotChangeMessage>::For(kGODidChangeAnnotation).Emit(message_);
  } catch (const GException&) {
    // The change is made, whatever its listeners think of it.
  }
}

bool GOAnnotation::GetDictEntry(const GInternedName& key, GADict& out) const {
  const auto entry = GAFind<GADict>(dict_, key);
  if (entry) out = *entry;
  return entry.has_value();
}

void GOAnnotation::SetEntry(const GInternedName& key, const GAObject& value) {
  const GOAnnotChangeGuard guard(*this, key);
  // Empty handles count as null too, which is how setters given one remove their entry.
  if (value.IsNull()) {
    dict_.Remove(key);
  } else {
    dict_.Put(key, value);
  }
}

GBuffer GOAnnotation::GetNameEntry(const GInternedName& key, const char* orElse) const {
  const GAObject name = dict_.Get(key);
  return name.Is(kGAName) ? GAName::FromObject(name).GetName().GetText() : GBuffer(orElse);
}

void GOAnnotation::SetNameEntry(const GInternedName& key, const GBuffer& name) {
  dict_.Put(key, GAName(dict_.GetDoc(), name));
}

bool GOAnnotation::ColorFromArray(const GAArray& array, GOColor& color) const {
  // The number of components picks the device space: three give RGB, two give none and so false.
  // The colour is set in that space first, so it stands if the page's Default space turns out
  // unusable.
  GOColorSpaceRef space = GOObjectFactory::GetInstance()->GetDeviceSpaceFor(array.GetCount());
  if (!space) return false;
  color = GOColor(space, GOReadNumbers(array));
  if (!page_) return true;
  space = space->HasFamilyBit(GOColorSpaceResource::kGrayBit)  ? page_->GetDefaultGraySpace()
          : space->HasFamilyBit(GOColorSpaceResource::kRGBBit) ? page_->GetDefaultRGBSpace()
                                                               : page_->GetDefaultCMYKSpace();
  // A Default space that can't take the components counts as absent.
  try {
    if (space && space->IsNonPattern() && space->GetComponentCount() == array.GetCount()) {
      color = GOColor(space, color.View());
    }
  } catch (const GAException&) {
  }
  return true;
}

bool GOAnnotation::ColorToArray(const GOColor& color, GAArray& array) const {
  const auto count = static_cast<std::int32_t>(color.View().size());
  if (!GOObjectFactory::GetInstance()->GetDeviceSpaceFor(count) || !color.GetColorSpace()->IsNonPattern()) return false;
  array = GONewNumbers(dict_.GetDoc(), color.View());
  return true;
}

bool GOAnnotation::GetColorEntry(const GInternedName& key, GOColor& color) const {
  const GAObject entry = dict_.Get(key);
  return entry.Is(kGAArray) && ColorFromArray(GAArray::FromObject(entry), color);
}

void GOAnnotation::SetColorEntry(const GInternedName& key, const GOColor& color) {
  GAArray array;
  // The result is not needed: on failure the handle stays empty, and SetEntry() then removes the
  // entry.
  ColorToArray(color, array);
  SetEntry(key, array);
}

GBuffer GOAnnotation::GetSubtype() const { return GetNameEntry("Subtype"_name, ""); }

bool GOAnnotation::HasRect() const { return GAFind<GRect>(dict_, "Rect"_name).has_value(); }

GRect GOAnnotation::GetRect() const { return GAFind<GRect>(dict_, "Rect"_name).value_or(GRect()); }

void GOAnnotation::SetRect(const GRect& rect) {
  const GAArray corners(dict_.GetDoc());
  GAWriteRectToArray(rect, corners);
  SetEntry("Rect"_name, corners);
}

bool GOAnnotation::GetQuadPoints(GTable<GQuad>& quads) const {
  const GAObject entry = dict_.Get("QuadPoints"_name);
  if (!entry.Is(kGAArray)) return false;
  const GAArray numbers = GAArray::FromObject(entry);
  // A quad takes eight numbers, x and y for four corners: 16 make two quads, 12 are refused, and
  // an empty array gives true with no quads. Types are checked before anything is appended, so a
  // bad entry leaves the caller's list alone.
  if (numbers.GetCount() % 8 != 0) return false;
  for (std::int32_t i = 0; i < numbers.GetCount(); ++i) {
    if (!numbers.GetAt(i).Is(kGANumber)) return false;
  }
  for (std::int32_t i = 0; i < numbers.GetCount();) {
    GQuad quad;
    quad.valid = true;
    for (GPoint& corner : quad.corners) {
      corner.x = numbers.GetNumberAt(i++).GetDouble();
      corner.y = numbers.GetNumberAt(i++).GetDouble();
    }
    quads.Append(quad);
  }
  return true;
}

void GOAnnotation::SetQuadPoints(const GTable<GQuad>& quads) {
  const GADoc doc = dict_.GetDoc();
  const GAArray numbers(doc);
  for (const GQuad& quad : quads) {
    for (const GPoint& corner : quad.corners) {
      numbers.Append(GANumber(doc, corner.x));
      numbers.Append(GANumber(doc, corner.y));
    }
  }
  SetEntry("QuadPoints"_name, quads.IsEmpty() ? GAObject() : GAObject(numbers));
}

bool GOAnnotation::GetModDate(GBuffer& date) const {
  const auto entry = GAFind<GAString>(dict_, "M"_name);
  if (entry) date = entry->GetBytes();
  return entry.has_value();
}
void GOAnnotation::SetModDate(const GBuffer& date) { SetEntry("M"_name, GAString(dict_.GetDoc(), date)); }

bool GOAnnotation::GetTitle(GString& title) const {
  const auto entry = GAFind<GString>(dict_, "T"_name);
  if (entry) title = *entry;
  return entry.has_value();
}
void GOAnnotation::SetTitle(const GString& title) { SetEntry("T"_name, GAString(dict_.GetDoc(), title)); }

bool GOAnnotation::GetContents(GString& text) const {
  const auto contents = GAFind<GString>(dict_, "Contents"_name);
  text = contents.value_or(GString());
  return contents.has_value();
}
void GOAnnotation::SetContents(const GString& text) { dict_.Put("Contents"_name, GAString(dict_.GetDoc(), text)); }

bool GOAnnotation::GetBorder(Border& border) const {
  // Starts from the default, so an entry without three leading numbers gives that along with
  // false. [0 0 2 [3 1]] gives width 2 and dashes 3 and 1; what is no number in the dash array is
  // left out.
  border = Border();
  const auto entry = GAFind<GAArray>(dict_, "Border"_name);
  if (!entry) return false;
  const auto horizontal = GAFind<double>(*entry, 0), vertical = GAFind<double>(*entry, 1);
  const auto width = GAFind<double>(*entry, 2);
  if (!horizontal || !vertical || !width) return false;
  border = {*horizontal, *vertical, *width, {}};
  const GAArray dash = GAFind<GAArray>(*entry, 3).value_or(GAArray());
  for (std::int32_t i = 0; dash.IsValid() && i < dash.GetCount(); ++i) {
    if (const auto length = GAFind<double>(dash, i)) border.dash.Append(*length);
  }
  return true;
}

void GOAnnotation::SetBorder(const Border& border) {
  const GADoc doc = dict_.GetDoc();
  const GAArray entry = GONewNumbers(doc, {border.horizontalRadius, border.verticalRadius, border.width});
  if (!border.dash.IsEmpty()) entry.Append(GONewNumbers(doc, border.dash));
  SetEntry("Border"_name, entry);
}

bool GOAnnotation::GetAppearanceState(GBuffer& state) const {
  const auto entry = GAFind<GAName>(dict_, "AS"_name);
  if (entry) state = entry->GetName().GetText();
  return entry.has_value();
}
void GOAnnotation::SetAppearanceState(const GBuffer& state) { SetEntry("AS"_name, GAName(dict_.GetDoc(), state)); }

namespace {

const GInternedName& GetAppearanceKey(GOAnnotation::Appearance appearance) {
  // Indexed by the enum, so the order must stay that of kNormal, kRollover, kDown.
  static const GInternedName kKeys[] = {"N"_name, "R"_name, "D"_name};
  return kKeys[appearance];
}

}  // namespace

void GOAnnotation::GetAppearanceStates(Appearance appearance, GTable<GBuffer>& states) const {
  states.Clear();
  GADict dict;
  const GAObject entry = GetAppearanceDict(dict) ? dict.Get(GetAppearanceKey(appearance)) : GAObject();
  if (!entry.Is(kGADict)) return;
  GADictIterator state(GADict::FromObject(entry));
  for (GInternedName name; state.NextKey(name);) states.Append(name.GetText());
}

bool GOAnnotation::GetAppearanceStream(Appearance appearance, const GBuffer& state, GAStream& stream) const {
  GADict dict;
  GAObject entry = GetAppearanceDict(dict) ? dict.Get(GetAppearanceKey(appearance)) : GAObject();
  // Where the entry is a stream itself, the state plays no part; only a dictionary is searched by
  // it.
  if (entry.Is(kGADict)) entry = GADict::FromObject(entry).Get(GInternedName(state));
  if (!entry.Is(kGAStream)) return false;
  stream = GAStream::FromObject(entry);
  return true;
}

void GOAnnotation::SetAppearanceDict(const GADict& dict) {
  // Makes LoadAppearances() compare its list with the new dictionary instead of returning it as it
  // is.
  appearancesLoaded_ = false;
  SetEntry("AP"_name, dict);
}

void GOAnnotation::SetAppearanceStream(Appearance appearance, const GBuffer& state, const GAStream& stream) {
  const GOAnnotChangeGuard guard(*this, "AP"_name);
  appearancesLoaded_ = false;
  // Other annotations may share an indirect dictionary, so a copy takes its place. It is indirect too: some viewers
  // draw the two forms differently.
  const auto ownDict = [](const GADict& parent, const GInternedName& key, std::int32_t kindOfNew) {
    // Three cases: nothing usable gives a new dictionary, an indirect one is replaced by its copy,
    // and a direct one belongs to this parent alone and is used as it is.
    const GAObject present = parent.Get(key);
    if (!present.Is(kGADict)) {
      parent.Put(key, GADict(parent.GetDoc(), kindOfNew));
    } else if (present.IsIndirect()) {
      parent.Put(key, GOCopyDict(GADict::FromObject(present), kGAIndirect));
    }
    return parent.GetDict(key);
  };
  const GADict dict = ownDict(dict_, "AP"_name, kGAIndirect);
  const GInternedName& key = GetAppearanceKey(appearance);
  // An empty state replaces the whole entry, with whatever states it held. Otherwise the stream
  // goes one level deeper, as in "AP", "N", "On"; a lone stream found at "N" gives way to a new
  // dictionary.
  if (state.IsEmpty()) {
    dict.Put(key, stream);
  } else {
    ownDict(dict, key, kGADirect).Put(GInternedName(state), stream);
  }
}

double GOAnnotation::GetOpacity() const { return IsMarkup() ? GAFind<double>(dict_, "CA"_name).value_or(1) : 1; }
void GOAnnotation::SetOpacity(double opacity) {
  // Ignored for other kinds, to match GetOpacity(), which gives them 1 whatever the entry says.
  if (IsMarkup()) dict_.Put("CA"_name, GANumber(dict_.GetDoc(), opacity));
}

GSharedObject<GOAnnotation> GOAnnotation::GetPopup() {
  // Only a popup that was found is kept; while there is none, each call looks again and so finds
  // one added later.
  const GAObject popup = popup_ ? GAObject() : dict_.Get("Popup"_name);
  if (popup.Is(kGADict)) popup_ = GOObjectFactory::GetInstance()->CreateAnnotation(GADict::FromObject(popup));
  return popup_;
}

// While a view hides the annotation, a dictionary of ours keeps the author's flags.

GADict GOAnnotation::GetViewModeSupport() const { return GAFind<GADict>(dict_, ViewModeKey()).value_or(GADict()); }

std::int32_t GOAnnotation::GetFlags() const {
  const GADict support = GetViewModeSupport();
  // The marker decides, not the mere presence of the side dictionary. With author's flags of 4,
  // the hidden annotation has 6 in its own "F", and this still gives 4.
  const GADict& holder = support.IsValid() && support.Contains("UsingAltFlags"_name) ? support : dict_;
  return GAFind<std::int32_t>(holder, "F"_name).value_or(0);
}

void GOAnnotation::SetFlags(std::int32_t flags) {
  // The author's flags must be back in place first, or the new value would land in the entry the
  // view uses. Hidden with 4 saved, SetFlags(0) takes "F" from 6 to 4, then to 0, then to 2 with 0
  // saved.
  const bool wasHidden = RestoreViewModeFlags();
  SetEntry("F"_name, GANumber(dict_.GetDoc(), flags));
  if (wasHidden) HideForViewMode();
}

void GOAnnotation::HideForViewMode() {
  const GADoc doc = dict_.GetDoc();
  // Made before the guard and so destroyed after it: listeners to both signals run inside this
  // scope.
  const GAKeepModifiedScope keepModified(doc);
  const GOAnnotChangeGuard guard(*this, "F"_name);
  // Must be read before the move below, which takes "F" out of dict_.
  const std::int32_t flags = GetFlags();
  GADict support = GetViewModeSupport();
  if (!support.IsValid()) dict_.Put(ViewModeKey(), support = GADict(doc, kGAIndirect));
  // When it is hidden already, a second move would save the view's flags over the author's.
  if (!support.Contains("UsingAltFlags"_name)) {
    MoveEntry(dict_, support, "F"_name);
    support.Put("UsingAltFlags"_name, GABool(doc, true));
  }
  dict_.Put("F"_name, GANumber(doc, flags | kHidden));
}

bool GOAnnotation::RestoreViewModeFlags() {
  const GADict support = GetViewModeSupport();
  if (!support.IsValid()) return false;
  const GAKeepModifiedScope keepModified(dict_.GetDoc());
  const bool wasHidden = support.Contains("UsingAltFlags"_name);
  if (wasHidden) {
    const GOAnnotChangeGuard guard(*this, "F"_name);
    // Where the author had no "F", none was saved, and this removes the one that hiding had put
    // there.
    MoveEntry(support, dict_, "F"_name);
  }
  dict_.Remove(ViewModeKey());
  return wasHidden;
}
