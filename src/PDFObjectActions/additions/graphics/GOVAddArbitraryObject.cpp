/*
 * Copies a shared list of objects onto a page, turns and scales the copies as one group, and
 * inserts them in front of the content or behind it. Fields passes the numbers one by one, while
 * the list itself travels through a carrier. The copies are placed before they enter the content,
 * and the shared originals are only read.
 */
#include "PDFObjectActions/additions/graphics/GOVAddArbitraryObject.h"

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSettingsCarrier.h"

GOVAddArbitraryObject::GOVAddArbitraryObject(ObjectList objects, const GOVObjectPlacement& placement, bool foreground,
                                             double degrees, double percent)
    : GOVClass({.id = 2013,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kPageContent}),
      objects_(std::move(objects)),
      placement_(placement),
      foreground_(foreground),
      degrees_(degrees),
      percent_(percent) {
  Ready();
}

void GOVAddArbitraryObject::Fields(GOVFields& f) {
  f("Foreground", 1, foreground_);
  f("RelativeToObject", 2, placement_.objectsAnchor);
  f("RelativeToPage", 3, placement_.boxAnchor);
  f("DeltaX", 4, placement_.offset.x);
  f("DeltaY", 5, placement_.offset.y);
  f("Degrees", 6, degrees_);
  // A value read for field 7 ends in this local matrix and has no effect on the placement.
  GMatrix unread;
  f(7, unread);
  f("RelativeToPageBox", 8, placement_.box, 2, GOPage::kCropBox);
  f("Scale", 9, percent_, 3, 100);
  f("UsePageRotation", 10, placement_.usePageRotation, 4, true);
  f("UsePageScaling", 11, placement_.usePageScaling, 4, true);
  f("Objects", objects_);
  const GOVSettingsCarrier carrier(f, GetVisitorID());
  if (carrier.IsWriting()) {
    if (objects_) {
      carrier.Write(0, *objects_);
    } else {
      carrier.Remove(0);
    }
  } else if (carrier.IsReading()) {
    // With the tag present there is a list, even if it holds nothing, and CheckSettings accepts
    // it. Without the tag the pointer is null and CheckSettings refuses.
    const bool isGrabbed = f.Has(kDataTag);
    objects_ = isGrabbed ? std::make_shared<GPtrTable<GOContentObject>>(carrier.ReadAll(0)) : ObjectList();
  }
}

bool GOVAddArbitraryObject::CheckSettings(GString& message) const {
  if (!objects_) message = kNoSample.ToString();
  return objects_ != nullptr;
}

void GOVAddArbitraryObject::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

void GOVAddArbitraryObject::CreateMessages() {
  Constant("Foreground", foreground_);
  Constant("Delta", GOVValue::Length(GSize{placement_.offset.x, placement_.offset.y}));
  Constant("Degrees", degrees_);
  Constant("Scale", percent_);
}

GOVEdit::Result GOVAddArbitraryObject::AddAtBeginPage(GOPage& page, Added& added) {
  if (!objects_ || objects_->IsEmpty()) return kUnchanged;
  page.RequireWholeContent();
  copies_->BeginSet();
  GOContent::Objects copies;
  for (const auto& original : *objects_) {
    if (!original) continue;
    copies.push_back(copies_->Copy(*original));
    // These are plain pointers; the copies own the objects until InsertObject takes them over.
    added.Append(copies.back().get());
  }
  const double scale = percent_ / 100;
  placement_.Place(page, {added.begin(), added.end()},
                   GMatrix::Rotation(degrees_).Then(GMatrix::Scaling(scale, scale)));
  GOContent& content = *page.GetContent();
  // The place counts up, so the order of painting is kept: with 12 objects in the content, three
  // copies go to 12, 13 and 14 in front, or to 0, 1 and 2 behind.
  std::int32_t place = foreground_ ? content.GetObjectCount() : 0;
  for (auto& copy : copies) content.InsertObject(place++, std::move(copy));
  return Changed(!added.IsEmpty());
}

const GOVRegistration<GOVAddArbitraryObject> kRegisterAddArbitraryObject;
