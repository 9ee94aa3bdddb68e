/*
 * Lets several visitors share one walk by standing in for their strategies. The kinds of all
 * visitors are merged once, at construction, and cleaning up goes to every part. Replacements and
 * shared objects go to the last part, with the block brought in around those calls to show things
 * by size or to catch up on what was missed.
 */
#include "VisitorFrameworkLayer/runner/GOProcessingStrategyCombined.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/runner/GOVisitorBlock.h"

GOProcessingStrategyCombined::GOProcessingStrategyCombined(const GOVisitorList& visitors, GOVisitorBlock& walking)
    : walking_(walking) {
  for (const std::unique_ptr<GOVisitorBase>& visitor : visitors) {
    parts_.push_back(&visitor->GetProcessingStrategy());
    // Last() is the part that was added just above, so each round merges the mask of its own
    // visitor.
    types_ |= Last().GetTypeMask();
  }
  // Needs at least one visitor, as Last() takes the back of the list. These two options are copied
  // here and do not follow later changes.
  SetOptionB(Last().GetOptionB());
  SetOptionC(Last().GetOptionC());
}

void GOProcessingStrategyCombined::AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) {
  Last().AddReplacement(old, replacement, forget);
}

void GOProcessingStrategyCombined::ReplaceObject(GOResource* resource, GOVisitor& visitor) {
  const auto show = [&] { Last().ReplaceObject(resource, visitor); };
  // ShowInSize gets two ways to show the pattern: through the last strategy, or straight to the
  // visitor, past that strategy.
  if (resource && walking_.GoesBySize() && resource->IsKind(GOObjectKind::kTilingColorSpace)) {
    walking_.ShowInSize(resource->GetObject(), GOContextStack::GetDisplayMatrix(), show,
                        [&] { resource->Accept(visitor); });
  } else {
    show();
  }
  if (resource) walking_.ShowIfMissed(*resource);
}

GSharedObject<GOClippingObject> GOProcessingStrategyCombined::RegisterObject(
    const GSharedObject<GOClippingObject>& object, GOVisitor& visitor) {
  const GSharedObject<GOClippingObject> clip = Last().RegisterObject(object, visitor);
  if (clip) walking_.ShowIfMissed(*clip);
  return clip;
}

void GOProcessingStrategyCombined::ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) {
  const auto show = [&] { walking_.InSoftMask([&] { Last().ProcessOnce(mask, visitor); }); };
  auto* const user = walking_.GoesBySize() ? dynamic_cast<GOElement*>(GOContextStack::GetCurrentElement()) : nullptr;
  // Without a mask or a current element there is no matrix to go by, so the last strategy handles
  // the mask alone. This is also the way when the walk does not go by size.
  if (!mask || !user) return show();
  walking_.ShowInSize(mask->GetDict(), user->GetSoftMaskMatrix().Then(GOContextStack::GetDisplayMatrix()), show,
                      [&] { walking_.InSoftMask([&] { mask->ProcessContent(visitor); }); });
}

void GOProcessingStrategyCombined::ReplaceResource(const GSharedObject<GOClippingObject>& old,
                                                   const GSharedObject<GOClippingObject>& replacement, bool forget) {
  Last().ReplaceResource(old, replacement, forget);
}

void GOProcessingStrategyCombined::ClearProcessed() {
  for (GOProcessingStrategy* part : parts_) part->ClearProcessed();
}

void GOProcessingStrategyCombined::ForgetSharedObjects() {
  for (GOProcessingStrategy* part : parts_) part->ForgetSharedObjects();
}

void GOProcessingStrategyCombined::ClearTables() {
  for (GOProcessingStrategy* part : parts_) part->ClearTables();
}
