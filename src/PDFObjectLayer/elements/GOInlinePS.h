/*
 * Holds the bytes of a PostScript operand as a content object, so that they go through cloning and
 * visiting like other content.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "PDFObjectLayer/content/GOContentObject.h"

// The operand of a "PS" operator: PostScript code, which is kept and never run.
class GOInlinePS final : public GOContentObject {
 public:
  static constexpr GOObjectTypeSet kTypes = GOContentObject::kTypes | GOObjectTypeSet::Of(GOObjectKind::kInlinePS);

  explicit GOInlinePS(const GBuffer& data) : data_(data.View()) {}
  // The strategy concerns the base class alone; the bytes are taken over as they are.
  GOInlinePS(const GOInlinePS& source, GOCloneStrategy& strategy)
      : GOContentObject(source, strategy), data_(source.data_) {}

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  void Accept(GOVisitor& visitor) override;

  const GBuffer& GetData() const { return data_; }

 private:
  GBuffer data_;
};
