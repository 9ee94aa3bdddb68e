#pragma once

#include "PDFObjectLayer/content/GOContent.h"

// A content that keeps nothing: each object that the parser appends is shown to a visitor and destroyed, so a page of
// any size takes the memory of one object. It lives for one parse.
class GOProcessOnceContent final : public GOContent {
 public:
  GOProcessOnceContent(GOContainer* owner, GOVisitor& visitor);
  GOProcessOnceContent(const GOProcessOnceContent& source, GOCloneStrategy& strategy);
  ~GOProcessOnceContent() override;

  // That of a page's or a form's content, and its own kind; empty for other owners.
  const GOObjectTypeSet& GetTypeMask() const override { return types_; }
  std::unique_ptr<GOContent> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor&) override {}
  // What it answers lives until the next one comes.
  GOContentObject& AppendObject(std::unique_ptr<GOContentObject> object) override;

 private:
  GOObjectTypeSet types_;
  GOVisitor& visitor_;
  std::unique_ptr<GOContentObject> last_;
};
