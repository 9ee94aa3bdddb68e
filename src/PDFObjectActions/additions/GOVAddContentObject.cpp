/*
 * Inserts copies of a shared list of objects into page contents at a chosen position. The
 * originals stay in the list, so each content gets copies of its own.
 */
#include "PDFObjectActions/additions/GOVAddContentObject.h"

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectLayer/content/GOContent.h"

GOVAddContentObject::GOVAddContentObject(ObjectList objects, Position position)
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kPageContent,
                .kinds = GOVKinds::kPage | GOVKinds::kAllContents}),
      objects_(std::move(objects)),
      position_(position) {}

GOVAddContentObject::GOVAddContentObject(std::unique_ptr<GOContentObject> object, Position position)
    : GOVAddContentObject(ObjectList(), position) {
  SetObject(std::move(object));
}

void GOVAddContentObject::SetObject(std::unique_ptr<GOContentObject> object) {
  // A new list is made instead of changing the old one, which others may still share.
  objects_ = std::make_shared<GPtrTable<GOContentObject>>();
  objects_->Append(std::move(object));
}

void GOVAddContentObject::ExpandInto(GOVisitorList& list) const { GOVScopes(list).ClearLastAdded().AddClone(*this); }

GOVEdit::Result GOVAddContentObject::AddAtBeginContent(GOContent& content, Added& added) {
  // Without a list nothing happens; null entries in it are skipped below.
  if (!objects_) return kUnchanged;
  content.RequireWhole();
  copies_->BeginSet();
  GOContent::Objects copies;
  for (const auto& original : *objects_) {
    if (original) MapToCurrentSpace(*copies.emplace_back(copies_->Copy(*original)));
  }
  // Inserting starts only when all copies are made, so a copy that throws leaves the content
  // without a part of them.
  for (auto& copy : copies) added.Append(&GOVInsertCopies::Insert(content, std::move(copy), position_));
  return Changed(!copies.empty());
}
