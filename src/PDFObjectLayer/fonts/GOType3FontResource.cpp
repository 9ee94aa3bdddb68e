/*
 * Reads the glyphs of a font whose glyphs are content streams, measures them, and writes changed
 * ones into a copy of the font. Glyphs are parsed on first use and kept by name in glyphs_, while
 * glyphsOfCodes_ holds pointers into that map. Removals therefore go through OpenGlyphs, which
 * drops the pointers first. A visit shows the glyphs to the visitor, then Regenerate moves the
 * changed ones to a new font, which is handed on as the replacement. This font's own procedures
 * stay as they were.
 */
#include "PDFObjectLayer/fonts/GOType3FontResource.h"

#include <algorithm>
#include <set>

#include "PDFObjectLayer/colourspaces/GODefaultSpaces.h"
#include "PDFObjectLayer/content/GOContentFailure.h"
#include "PDFObjectLayer/content/GOContentGenerator.h"
#include "PDFObjectLayer/content/GOContentParser.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontEncodingWriter.h"
#include "PDFObjectLayer/fonts/GOFontSupport.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/resources/GOResourcesAround.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// RequireWhole tells of damage by throwing. A GException becomes the answer here; anything else
// passes on to the caller.
bool IsDamagedGlyph(const GOContent& glyph) {
  try {
    glyph.RequireWhole();
    return false;
  } catch (const GException&) {
    return true;
  }
}

// Null when the glyph shows more than images and filled paths, such as a text, which may be in its own font.
std::optional<GRect> MeasureInk(const GOType3GlyphContent& glyph) {
  GRect ink;
  for (std::int32_t i = 0; i < glyph.GetObjectCount(); ++i) {
    const GOContentObject& object = glyph.GetObjectAt(i);
    if (!object.IsKind(GOObjectKind::kElement)) continue;
    // A stroked path ends the measuring just as a text does; only filled paths and images count.
    const bool isSimple = object.IsKind(GOObjectKind::kPath)
                              ? !static_cast<const GOPath&>(object).IsStroked()
                              : object.IsKind(GOObjectKind::kImage) || object.IsKind(GOObjectKind::kInlineImage);
    if (!isSimple) return std::nullopt;
    ink.AddRect(static_cast<const GOElement&>(object).GetBoundingBox(kGOContentSpace));
  }
  // Empty ink also gives null, so that GetBoundsOf falls back to the stated box.
  return ink.IsEmpty() ? std::nullopt : std::optional(ink);
}

}  // namespace

GOType3FontResource::GOType3FontResource(const GAObject& dictionary) : GOSimpleFontResource(dictionary) {}
GOType3FontResource::~GOType3FontResource() = default;

void GOType3FontResource::ResetState() {
  // The locals keep the old objects alive while the members are already empty. ForgetDefaultSpaces
  // runs first, then the glyphs are destroyed, and last the resources they were parsed with.
  const std::unique_ptr<GOResourceManager> resources = std::move(resources_);
  const std::map<GBuffer, Glyph> glyphs = std::exchange(OpenGlyphs(), {});
  ForgetDefaultSpaces();
}

void GOType3FontResource::ResetCaches() {
  // Only the pointers by code go, as they depend on the encoding. The parsed glyphs are kept by
  // name and stay.
  glyphsOfCodes_.reset();
  GOSimpleFontResource::ResetCaches();
}

GMatrix GOType3FontResource::GetFontMatrix() const {
  GMatrix matrix;
  const GAObject stored = GetDictionary().Get("FontMatrix"_name);
  // A matrix that fails halfway may be partly filled, so it is dropped for that of the base class.
  const bool isRead =
      stored.Is(kGAArray) && GOTryFontStep([&] { GAReadMatrixFromArray(GAArray::FromObject(stored), matrix); });
  return isRead ? matrix : GOFontResource::GetFontMatrix();
}

// As a container.

GOGraphicsState GOType3FontResource::GetInitialGraphicsState() const { return GOGraphicsState(); }

// The manager is made once, but its parent is sought at each call, because names that the font
// lacks come from whatever surrounds it at the time.
GOResourceManager* GOType3FontResource::GetResourceManager() {
  if (!resources_) {
    const GAObject stored = GetDictionary().Get("Resources"_name);
    resources_ = stored.Is(kGADict) ? GOResourceManager::GOResourceManagerFromDict(GADict::FromObject(stored))
                                    : std::make_unique<GOResourceManager>(GetObject().GetDoc());
    resources_->SetKeepResources(true);  // all glyphs share them
    resources_->ShareContainer();        // as do pages that stay as they are
  }
  GOResourceManager* const parent = GOFindResourcesAround(*this);
  if (resources_->GetParent() != parent) {
    resources_->SetParent(parent);
    // A glyph that could not be read may have lacked a name that is known here.
    std::erase_if(OpenGlyphs(), [](const auto& entry) {
      // What is erased gets parsed again by the next LoadGlyph. A glyph that is being walked must
      // stay, or it would be destroyed under the walk.
      return entry.second && !entry.second->IsBeingWalked() && IsDamagedGlyph(*entry.second);
    });
  }
  return resources_.get();
}

void GOType3FontResource::StoreResources() {
  // An empty dictionary is not written, so a font without resources gets no entry for them.
  if (!resources_ || !resources_->IsDictChanged() || resources_->GetResourceDict().GetCount() == 0) return;
  GetDictionary().Put("Resources"_name, resources_->GetResourceDict());
  resources_->ClearDictChanged();
}

// Glyphs.

std::map<GBuffer, GOType3FontResource::Glyph>& GOType3FontResource::OpenGlyphs() const {
  // The table points at values of the map and must go before one of them is removed. Additions may
  // bypass this, since the nodes of a std::map keep their address.
  glyphsOfCodes_.reset();
  return glyphs_;
}

// A name without a procedure gets a null entry, so it is sought only once. A damaged glyph is
// given another chance, because GetResourceManager forgets it when the parent has changed.
const GOType3FontResource::Glyph& GOType3FontResource::LoadGlyph(const GBuffer& name) const {
  auto& font = const_cast<GOType3FontResource&>(*this);
  auto known = glyphs_.find(name);
  if (known != glyphs_.end() && known->second && IsDamagedGlyph(*known->second)) {
    font.GetResourceManager();
    // The call may have erased the entry and with it what the iterator pointed to, hence the
    // second search.
    known = glyphs_.find(name);
  }
  if (known != glyphs_.end()) return known->second;
  const GAStream procedure = GOGetFontStream(GetDictionary().Get("CharProcs"_name), GInternedName(name));
  if (!procedure.IsValid()) return glyphs_[name];
  try {
    GOReadContent(glyphs_[name], std::make_unique<GOType3GlyphContent>(&font), [&](GOType3GlyphContent& content) {
      GOContentParser().Parse({procedure}, *font.GetResourceManager(), content);
    });
  } catch (...) {  // a cancellation says nothing about the glyph
    // An entry left behind would count as known at the next call, and the procedure would not be
    // parsed again.
    OpenGlyphs().erase(name);
    throw;
  }
  return glyphs_[name];
}

// A code without a name gets the one static null glyph, whose address stays valid, so that the
// table of codes can point at it.
const GOType3FontResource::Glyph& GOType3FontResource::LoadGlyph(const GFEncodingSimple& encoding,
                                                                 std::uint8_t code) const {
  static const Glyph none;
  GBuffer name;  // not the one that ToUnicode suggests
  return encoding.MapCodeToGlyphName(GCharCode(code), name) ? LoadGlyph(name) : none;
}

const GOType3FontResource::Glyph& GOType3FontResource::LoadGlyph(std::uint8_t code) const {
  const Glyph* const known = glyphsOfCodes_ ? (*glyphsOfCodes_)[code] : nullptr;
  // A damaged glyph is not taken from the table. Going by name again lets it be parsed anew once
  // the surroundings differ.
  if (known && !(*known && IsDamagedGlyph(**known))) return *known;
  const Glyph& glyph = LoadGlyph(*GetSimpleEncoding(), code);
  // The table is made after LoadGlyph and not before, since that may call OpenGlyphs and drop it.
  if (!glyphsOfCodes_) glyphsOfCodes_ = std::make_unique<std::array<const Glyph*, 256>>();
  (*glyphsOfCodes_)[code] = &glyph;
  return glyph;
}

GOType3GlyphContent* GOType3FontResource::GetGlyphContent(const GBuffer& name) {
  return GetWhole(LoadGlyph(name).get());
}

GOType3GlyphContent* GOType3FontResource::GetGlyphContentForCode(std::uint8_t code) {
  return GetWhole(LoadGlyph(code).get());
}

std::optional<GRect> GOType3FontResource::GetBoundsOf(const Glyph& glyph) const {
  if (glyph && glyph->IsComplete() && glyph->GetObjectCount() == 0) return GRect();  // a blank
  if (glyph && !glyph->IsBBoxZero()) {
    // Some writers state ten times the size for each glyph.
    const std::optional<GRect> ink = glyph->IsComplete() ? MeasureInk(*glyph) : std::nullopt;
    // Ink of 0 0 50 70 in a stated box of 0 0 500 700 gives 0 0 50 70. Where the ink can't be
    // measured or lies outside the box, the stated box holds.
    const GRect shown = ink ? ink->Intersect(glyph->GetBBox()) : GRect();
    return shown.IsEmpty() ? glyph->GetBBox() : shown;
  }
  // For a glyph whose box is zero, and for a missing one. Without a font box the first has unknown
  // bounds, which is null, and the second an empty rectangle.
  const std::optional<GRect> box = GetFontBBox();
  return box || glyph ? box : GRect();  // what has no procedure paints nothing
}

std::optional<GRect> GOType3FontResource::GetGlyphBounds(std::uint8_t code) const {
  return GetBoundsOf(LoadGlyph(code));
}
std::optional<GRect> GOType3FontResource::GetGlyphBoundsForGlyphName(const GBuffer& name) const {
  return GetBoundsOf(LoadGlyph(name));
}

// Widths.

bool GOType3FontResource::GetGlyphWidth(std::uint8_t code, double& width) const {
  // When this returns false, the caller's width is left untouched.
  const GOType3GlyphContent* content = GetWhole(LoadGlyph(code).get());
  if (content) width = content->GetWidth();
  return content != nullptr;
}

bool GOType3FontResource::HasWidthMismatchIn(const GBuffer& bytes) const {
  constexpr double kTolerance = 5;
  return std::any_of(bytes.begin(), bytes.end(), [this](std::uint8_t code) {
    double width;
    // Codes without a usable glyph never count, and width is read only after it was set. With 500
    // in the font, a glyph's 505 still passes and 506 is a mismatch.
    return GetGlyphWidth(code, width) && std::abs(width - GetWidth(code)) > kTolerance;
  });
}

bool GOType3FontResource::HasWidthMismatch() const {
  GBuffer all;
  for (std::int32_t code = 0; code < 256; ++code) all.AppendByte(static_cast<std::uint8_t>(code));
  return HasWidthMismatchIn(all);
}

// The encoding is a parameter so that ApplySimpleEncoding can measure a new one before it is
// stored. A code takes the width of its own glyph, else that of .notdef, else the missing width.
GOSimpleWidths GOType3FontResource::BuildWidthsArray(const GFEncodingSimple& encoding) const {
  const GOType3GlyphContent* notdef = GetWhole(LoadGlyph(GBuffer(".notdef")).get());
  const auto getWidth = [&](std::uint8_t code) {
    const GOType3GlyphContent* content = GetWhole(LoadGlyph(encoding, code).get());
    if (!content) content = notdef;
    return content ? content->GetWidth() : GetMissingWidth();
  };
  return GOSimpleWidths::FromCodes(getWidth, GetMissingWidth(), GetObject().GetDoc());
}

void GOType3FontResource::UpdateWidths() {
  BuildWidthsArray(*GetSimpleEncoding()).PutInto(GetDictionary());
  ResetCaches();
}

void GOType3FontResource::ApplySimpleEncoding(const GSharedObject<GFEncodingSimple>& encoding, bool force) {
  if (!encoding || (!force && encoding == GetSimpleEncoding())) return;
  Revise();
  // Worked out before the encoding and the widths are written, so that an encoding that finds no
  // widths is refused before either entry changes.
  const GOSimpleWidths widths = BuildWidthsArray(*encoding);
  if (widths.areAllMissing) throw GOException(GOCode::kFontWidths);
  GOWriteSimpleEncoding(GetDictionary(), *encoding);
  widths.PutInto(GetDictionary());
  ResetCaches();
}

// Visits and their changes.

void GOType3FontResource::Accept(GOVisitor& visitor) {
  if (isBeingVisited_) return;  // from one of its own glyphs
  if (masks_.HaveChangedElsewhere()) {
    // Unchanged glyphs are parsed anew. Modified ones stay, or their changes would be lost before
    // Regenerate gets to them.
    std::erase_if(OpenGlyphs(), [](const auto& entry) {
      return entry.second && !entry.second->IsModified() && !entry.second->IsBeingWalked();
    });
  }
  visitor.Guard([&] { visitor.BeginType3Font(*this); });  // which may have the glyphs looked at by another
  // The flag falls also when a glyph's visit throws. Left up, it would make every later visit
  // return at once.
  struct Visiting {
    explicit Visiting(bool& flag) : flag(flag) { flag = true; }
    ~Visiting() { flag = false; }
    bool& flag;
  } visiting(isBeingVisited_);

  GSharedObject<GFEncodingSimple> encoding;
  visitor.Guard([&] { encoding = GetSimpleEncoding(); });
  std::set<const Glyph*> visited;
  for (std::int32_t code = 0; encoding && code < 256; ++code) {
    const Glyph& glyph = LoadGlyph(*encoding, static_cast<std::uint8_t>(code));
    // Codes with the same glyph name share one entry of the map, so a glyph that both 65 and 97
    // name is shown once.
    if (glyph && visited.insert(&glyph).second) glyph->Show(visitor);
  }
  if (const GSharedObject<GOType3FontResource> changed = Regenerate(true)) {
    visitor.GetProcessingStrategy().AddReplacement(*this, *changed, false);
  }
  visitor.Guard([&] { visitor.EndType3Font(*this); });
}

// Only a font without Resources of its own can wait, as its glyphs then depend on names from
// around it. One damaged glyph is enough, since it may become readable elsewhere.
bool GOType3FontResource::WaitsForNames() const {
  const GAObject procedures = GetDictionary().Get("CharProcs"_name);
  if (!procedures.Is(kGADict) || GetDictionary().Get("Resources"_name).Is(kGADict)) return false;
  GInternedName name;
  for (GADictIterator i(GADict::FromObject(procedures)); i.NextKey(name);) {
    if (const Glyph& glyph = LoadGlyph(name.GetText()); glyph && IsDamagedGlyph(*glyph)) return true;
  }
  return false;
}

GSharedObject<GOType3FontResource> GOType3FontResource::RegenerateWithSpaces() {
  const GAObject procedures = GetDictionary().Get("CharProcs"_name);
  if (namesSpaces_ || !procedures.Is(kGADict)) return {};
  GInternedName name;
  for (GADictIterator i(GADict::FromObject(procedures)); i.NextKey(name);) {
    const Glyph& glyph = LoadGlyph(name.GetText());
    if (glyph && glyph->IsComplete() && !glyph->IsBeingWalked()) glyph->NameSpaces();
  }
  // The mark goes to the font that needs no second pass: the copy if one was made, else this one.
  // It makes later calls return early.
  const GSharedObject<GOType3FontResource> changed = Regenerate(true);
  (changed ? changed->namesSpaces_ : namesSpaces_) = true;
  return changed;
}

// Returns an empty handle when there is nothing to write. Otherwise it copies the dictionary,
// writes the changed glyphs into the copy, prunes the resources to what the procedures use, and
// hands the parsed glyphs over to the new font.
GSharedObject<GOType3FontResource> GOType3FontResource::Regenerate(bool compress) {
  // They leave at once: whatever becomes of the copy, this font's glyphs are those of its dictionary.
  std::map<GBuffer, Glyph> changed;
  for (auto glyph = glyphs_.begin(); glyph != glyphs_.end();) {
    // The iterator moves on first, because extracting the node takes it out of this map.
    const auto at = glyph++;
    const GOType3GlyphContent* content = at->second.get();
    if (content && content->IsModified() && content->IsComplete() && !content->IsBeingWalked())
      changed.insert(OpenGlyphs().extract(at));
  }
  // On this way out the extracted glyphs are destroyed along with their changes, and the next
  // look-up parses the stored procedures.
  if (changed.empty() || WaitsForNames()) return {};
  GOCheckPermissionFor(GetObject(), kGOMayModify);

  // A converted colour must not meet a Default space of the font: then all glyphs name that themselves.
  const bool leavesDefaults =
      std::ranges::any_of(changed, [](const auto& entry) { return GOMeetsDefaultSpaces(*entry.second); });
  if (leavesDefaults) {
    GInternedName name;
    for (GADictIterator i(GetDictionary().GetDict("CharProcs"_name)); i.NextKey(name);) {
      const GBuffer key(name.GetText());
      // A changed glyph has left glyphs_, so LoadGlyph would needlessly parse its old procedure
      // again.
      if (changed.contains(key)) continue;
      const Glyph& glyph = LoadGlyph(key);
      if (glyph && glyph->IsComplete() && !glyph->IsBeingWalked()) changed.insert(OpenGlyphs().extract(key));
    }
    // Must come before SetContainer below, after which the Default spaces of the copy hold.
    for (const auto& [key, glyph] : changed) GONameDefaultSpaces(*glyph);
  }

  const GADoc doc = GetObject().GetDoc();
  GACloneKeepStrategy strategy;
  // The copy needs its own CharProcs, as new streams are put into it below. A shared one would
  // change this font too.
  strategy.AddCopyKey("CharProcs"_name);
  const GADict copy = GOCopyDict(GetDictionary(), kGAIndirect, std::move(strategy));
  if (resources_ && resources_->IsDictChanged() && resources_->GetResourceDict().GetCount() > 0) {
    // With a new Default space, which this font does not get.
    copy.Put("Resources"_name, resources_->GetResourceDict());
    // The changed dictionary now belongs to the copy. This font makes a new manager from its own
    // entry when next asked.
    resources_.reset();
    ForgetDefaultSpaces();
  }
  const auto font = GOObjectFactory::GetInstance()->GetFontResource<GOType3FontResource>(copy);
  if (leavesDefaults) {
    // Emptied for the whole font, which is why the unchanged glyphs were taken along and written
    // anew as well.
    font->SetDefaultGraySpace({});
    font->SetDefaultRGBSpace({});
    font->SetDefaultCMYKSpace({});
  }
  for (const auto& [name, glyph] : changed) {
    glyph->SetContainer(font.Get());  // whose Default spaces hold now
    GBuffer bytes;
    GOContentGenerator generator(bytes, *font->GetResourceManager());
    generator.Write(*glyph);
    copy.GetDict("CharProcs"_name)
        .Put(GInternedName(name), GOContentGenerator::MakeStream(doc, GADict(doc), bytes, compress));
    generator.Finish();
  }
  // All procedures count here, not only the new ones: the glyphs share the resources, and a name
  // that only an unchanged glyph uses must survive the pruning.
  GTable<GAStream> procedures;
  GAObject procedure;
  for (GADictIterator i(copy.GetDict("CharProcs"_name)); i.NextValue(procedure);) {
    if (procedure.Is(kGAStream)) procedures.Append(GAStream::FromObject(procedure));
  }
  font->GetResourceManager()->PruneTo(procedures);
  font->StoreResources();
  // What is selected in the glyphs stays so in the new font.
  for (auto glyph = glyphs_.begin(); glyph != glyphs_.end();) {
    const auto at = glyph++;
    // Insert keeps an entry that is already there. So a changed glyph is not displaced by a fresh
    // parse of the same name, which WaitsForNames may have left in glyphs_.
    if (at->second && !at->second->IsBeingWalked()) changed.insert(OpenGlyphs().extract(at));
  }
  for (const auto& [name, glyph] : changed) {
    glyph->SetContainer(font.Get());
    // The copy's streams hold the changes now. Still marked, the glyphs would make the next
    // Regenerate write another font.
    glyph->ClearModified();
  }
  font->OpenGlyphs() = std::move(changed);
  font->CopySelection(*this);
  return font;
}
