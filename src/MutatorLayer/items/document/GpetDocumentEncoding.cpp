/*
 * Checks that the data of a document has the chosen form and can convert it, both through shared
 * steps that take one flag for ASCII. Each method turns the choice into that flag itself, and a
 * value that is neither binary nor ASCII adds no step.
 */
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"

namespace {

// Reports documents whose data is binary where it should be ASCII, or the other way round, or changes that.
class GpetDocumentEncoding final : public GpetItem<kGpetDocumentEncoding> {
 public:
  GpetDocumentEncoding()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3008}) {}

 private:
  // This key, that of the fix and the item's number are constants declared outside this class, so
  // a change to them may affect other code too.
  GpetChoice<GpetEncoding> format_{this, kGpetEncodingFormat, "Format", "binary ascii", GpetEncoding::kBinary, 3009};
  GpetBool fix_{this, kGpetEncodingFix, "Fix", false, 3201};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // The step takes the form that is wanted, not the one to report: binary passes false, ASCII
    // true.
    if (format_ == GpetEncoding::kBinary) GpetCheckEncoding(list, /*mustBeASCII=*/false);
    if (format_ == GpetEncoding::kASCII) GpetCheckEncoding(list, /*mustBeASCII=*/true);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    const bool toASCII = format_ == GpetEncoding::kASCII;
    // toASCII is false for binary and for an unknown value alike, so binary is tested by itself
    // before anything is converted.
    if (fix_ && (toASCII || format_ == GpetEncoding::kBinary)) GpetSetEncoding(list, toASCII);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kIsNot);
    if (const GText word = format_.Pick({kBinaryWord, kASCIIWord}); word) lines.Check(word);
    if (const GText change = format_.Pick({kToBinary, kToASCII}); fix_ && change) lines.Fix(change);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, format_); }

  static inline const GText kName{204602, "Document encoding"};
  static inline const GText kDescription{203412,
                                         "Some old connections pass only ASCII data, which makes files larger."};
  static inline const GText kIsNot{200246, "Data of the document is not"};
  static inline const GText kBinaryWord{200247, "binary"};
  static inline const GText kASCIIWord{200248, "ASCII"};
  static inline const GText kToBinary{200282, "Change the data to binary"};
  static inline const GText kToASCII{200281, "Change the data to ASCII"};
};

const GpetRegistration<GpetDocumentEncoding> kRegisterDocumentEncoding;

}  // namespace
