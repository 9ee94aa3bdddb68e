/*
 * Checks the PDF/X version key against a chosen variant and, with the fix switched on, adds a step
 * that changes the key. Check and fix get their standard from the same version_, so the fix aims
 * at just what the check asks for. The fix concerns the key; making the whole document conform is
 * the work of GpetPDFXCompliancy.
 */
#include "MutatorLayer/itemcore/GpetPDFXVersion.h"
#include "PDFObjectActions/checks/standards/GOVCheckPDFXVersionKey.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFXVersionKey.h"

namespace {

// Reports documents that do not say that they meet a variant of PDF/X, and can write that into them.
class GpetPDFVersionKey final : public GpetItem<3> {
 public:
  GpetPDFVersionKey()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1028,
                  .oldItem = 31003}) {}

 private:
  GpetPDFXVersion version_{this, 30055, 39002};
  GpetBool fix_{this, 30025, "Fix", false, 30205};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckPDFXVersionKey>(version_.GetStandard());
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVChangePDFXVersionKey>(version_.GetStandard());
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNot, version_.GetWord());
    // Pick goes by position, so kSet must keep the order of the variants: index 0 is the text for
    // PDF/X-1a:2001 and index 5 the one for PDF/X-4p.
    if (fix_) lines.Fix(GLngMessage(version_.Pick({kSet[0], kSet[1], kSet[2], kSet[3], kSet[4], kSet[5]})));
  }
  // Compares the variant alone: two items that differ just in their fix switch still match.
  bool Matches(const GpetOther& other) const override { return version_.IsSameIn(other); }

  static inline const GText kName{204619, "PDF/X version key"};
  static inline const GText kDescription{203883, "The key tells which variant of PDF/X the document claims to meet."};
  static inline const GText kIsNot{202814, "PDF/X version key is not"};
  static inline const GText kSet[] = {
      {202844, "Set the version key to PDF/X-1a:2001"}, {202845, "Set the version key to PDF/X-3:2002"},
      {202846, "Set the version key to PDF/X-1a:2003"}, {202847, "Set the version key to PDF/X-3:2003"},
      {202855, "Set the version key to PDF/X-4"},       {202856, "Set the version key to PDF/X-4p"}};
};

const GpetRegistration<GpetPDFVersionKey> kRegisterPDFVersionKey;

}  // namespace
