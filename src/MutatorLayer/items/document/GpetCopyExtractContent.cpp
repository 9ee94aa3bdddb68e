/*
 * Sets up the shared permission item for the right to copy, by constructor arguments alone. Its
 * Facts end with the heading and leave the last value, which the accessibility item sets to true,
 * at its default.
 */
#include "MutatorLayer/itemcore/GpetPermissionItem.h"

namespace {

// Reports documents whose security allows copying their content, or does not.
class GpetCopyExtractContent final : public GpetItem<21, GpetPermissionItem> {
 public:
  GpetCopyExtractContent()
      : GpetItem({.name = kName, .description = kDescription},
                 Facts{GOVSelectByDocPermissions::kCopy, 3050, kAllowed, 5009, 5010, kHeading}) {}

 private:
  static inline const GText kName{204625, "Document security: copying content"};
  static inline const GText kDescription{203468, "Whether readers may copy text and pictures."};
  static inline const GText kHeading{200430, "Copying or extracting content"};
};

const GpetRegistration<GpetCopyExtractContent> kRegisterCopyExtractContent;

}  // namespace
