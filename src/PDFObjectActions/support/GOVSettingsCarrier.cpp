/*
 * Stores colours, colour spaces and fonts as settings by wrapping each in a small path or text
 * object that the repository can keep, and unwraps them again. Each of the four value methods
 * works in both directions: when reading it replaces its argument, with an empty value where no
 * fitting carrier is found, and when writing it either stores a carrier or removes the tag.
 * Without a repository it does neither, and the argument stays as it was. Entries are found by a
 * tag in the settings, while the visitor ID goes into the naming of the entry.
 */
#include "PDFObjectActions/support/GOVSettingsCarrier.h"

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"
#include "pdf-core/settings/GSettingsStore.h"

std::unique_ptr<GOPath> GOVSettingsCarrier::MakePath() {
  auto path = std::make_unique<GOPath>();
  path->AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({0, 0, 100, 100});
  path->SetFillMode(kGONonzero);
  return path;
}

GBuffer GOVSettingsCarrier::NameEntry(std::int32_t slot) const {
  return fields_.GetRepository()->NameEntry(fields_.GetTarget(), GOVisitorBase::kDataTag + slot,
                                            GBuffer::FromLong(visitorID_));
}

void GOVSettingsCarrier::Write(std::int32_t slot, const GOContentObject& carrier) const {
  fields_.GetRepository()->StoreEntry(NameEntry(slot), carrier);
}

void GOVSettingsCarrier::Write(std::int32_t slot, const GSettingsRepository::Objects& objects) const {
  if (objects.IsEmpty()) return Remove(slot);  // an entry without objects does not keep its name taken
  fields_.GetRepository()->StoreEntry(NameEntry(slot), objects);
}

void GOVSettingsCarrier::Remove(std::int32_t slot) const { fields_.GetTarget().Remove(GOVisitorBase::kDataTag + slot); }

GSettingsRepository::Objects GOVSettingsCarrier::ReadAll(std::int32_t slot) const {
  return fields_.GetRepository()->GetEntry(fields_.GetSource(), GOVisitorBase::kDataTag + slot);
}

void GOVSettingsCarrier::FillColor(std::int32_t slot, GOColor& color) const {
  if (IsReading()) {
    const auto path = Read<GOPath>(slot);
    // An unfilled path has no fill colour to give, so the member is emptied and does not keep an
    // earlier value.
    color = path && path->IsFilled() ? path->GetFillColor() : GOColor();
  } else if (IsWriting()) {
    if (!color.HasColorSpace()) return Remove(slot);
    const auto path = MakePath();
    path->SetFillColor(color);
    Write(slot, *path);
  }
}

void GOVSettingsCarrier::StrokeColor(std::int32_t slot, GOColor& color) const {
  if (IsReading()) {
    const auto path = Read<GOPath>(slot);
    color = path && path->IsStroked() ? path->GetStrokeColor() : GOColor();
  } else if (IsWriting()) {
    if (!color.HasColorSpace()) return Remove(slot);
    const auto path = MakePath();
    // MakePath fills its path. Here only the stroke may carry the colour, and reading asks for
    // IsStroked.
    path->SetFillMode(kGONoFill);
    path->SetStroked(true);
    path->SetStrokeColor(color);
    Write(slot, *path);
  }
}

void GOVSettingsCarrier::Space(std::int32_t slot, GOColorSpaceRef& space) const {
  // A space travels as the fill colour of its default value. A null space gives a colour without a
  // space, for which FillColor removes the tag.
  GOColor color = space && IsWriting() ? GOColor(space, space->CreateDefaultValue()) : GOColor();
  FillColor(slot, color);
  // The test matters without a repository: the colour is then empty, and assigning it would wipe
  // out the space.
  if (IsReading()) space = color.GetColorSpace();
}

void GOVSettingsCarrier::Font(std::int32_t slot, GSharedObject<GOFontResource>& font) const {
  if (IsReading()) {
    const auto text = Read<GOText>(slot);
    font = text ? text->GetFont() : GSharedObject<GOFontResource>();
  } else if (IsWriting()) {
    if (!font) return Remove(slot);
    // The letter and the size only make up a text that can hold the font; reading takes nothing
    // but the font.
    GOText text(GString("A"), font);
    text.SetFontSize(1);
    Write(slot, text);
  }
}
