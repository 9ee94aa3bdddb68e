#include "VisitorFrameworkLayer/runner/GOProcessingStrategyCombined.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"
#include "VisitorFrameworkLayer/runner/GOVisitorBlock.h"

GOProcessingStrategyCombined::GOProcessingStrategyCombined(const GOVisitorList& visitors, GOVisitorBlock& walking)
    : walking_(walking) {
  for (const std::unique_ptr<GOVisitorBase>& visitor : visitors) {
    parts_.push_back(&visitor->GetProcessingStrategy());
    types_ |= Last().GetTypeMask();
  }
  SetOptionB(Last().GetOptionB());
  SetOptionC(Last().GetOptionC());
}

void GOProcessingStrategyCombined::AddReplacement(const GOResource& old, const GOResource& replacement, bool forget) {
  Last().AddReplacement(old, replacement, forget);
}

void GOProcessingStrategyCombined::ReplaceObject(GOResource* resource, GOVisitor& visitor) {
  Last().ReplaceObject(resource, visitor);
  if (resource) walking_.ShowIfMissed(*resource);
}

GSharedObject<GOClippingObject> GOProcessingStrategyCombined::RegisterObject(
    const GSharedObject<GOClippingObject>& object, GOVisitor& visitor) {
  const GSharedObject<GOClippingObject> clip = Last().RegisterObject(object, visitor);
  if (clip) walking_.ShowIfMissed(*clip);
  return clip;
}

void GOProcessingStrategyCombined::ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) {
  walking_.InSoftMask([&] { Last().ProcessOnce(mask, visitor); });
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
