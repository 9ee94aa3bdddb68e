#include "VisitorFrameworkLayer/runner/GOProcessingStrategyCombined.h"

#include "VisitorFrameworkLayer/kinds/GOVObjects.h"

GOProcessingStrategyCombined::GOProcessingStrategyCombined(const GOVisitorList& visitors) {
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

GSharedObject<GOClippingObject> GOProcessingStrategyCombined::RegisterObject(
    const GSharedObject<GOClippingObject>& object, GOVisitor& visitor) {
  return Last().RegisterObject(object, visitor);
}

void GOProcessingStrategyCombined::ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor& visitor) {
  Last().ProcessOnce(mask, visitor);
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
