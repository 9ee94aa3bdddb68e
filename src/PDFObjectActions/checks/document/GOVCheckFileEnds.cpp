/*
 * Looks at the two ends of a PDF file. The two header checks hold no test of their own: each hands
 * a selector to its base in the constructor. The trailing check reads the last bytes of the file
 * itself, in a static test that needs just the document, and turns a true result into one finding.
 * The constants at the end register the three classes.
 */
#include "PDFObjectActions/checks/document/GOVCheckFileEnds.h"

#include <array>
#include <string_view>

#include "PDFObjectActions/selectors/document/GOVSelectHeaderGarbage.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/file/GAPDFFile.h"

GOVCheckHeaderGarbage::GOVCheckHeaderGarbage()
    : GOVClass({.id = 4514,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectHeaderGarbage>());
}

GOVCheckHighASCIIBytesInHeader::GOVCheckHighASCIIBytesInHeader()
    : GOVClass({.id = 4610,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {
  SetSelector(std::make_unique<GOVSelectHighASCIIBytesInHeader>());
}

GOVCheckTrailingGarbage::GOVCheckTrailingGarbage()
    : GOVClass({.id = 4727,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

// A file of ten bytes or fewer gives false without being read. In a longer one the marker has to
// lie whole within the last ten bytes, so six or more bytes behind it push it out of view and give
// true, as does a file with no marker at all.
bool GOVCheckTrailingGarbage::HasGarbage(const GADoc& doc) {
  constexpr std::int32_t kTailLength = 10;
  constexpr std::string_view kMarker = "%%EOF";
  GAPDFFile& file = *doc.GetPDFFile();
  const std::int64_t length = file.GetLength();
  if (length <= kTailLength) return false;
  std::array<std::uint8_t, kTailLength> bytes;
  const std::int32_t have = file.ReadAt(length - kTailLength, bytes.data(), kTailLength);
  // The array starts uninitialised, so the view covers just the bytes that were read.
  const std::string_view tail(reinterpret_cast<const char*>(bytes.data()), static_cast<std::size_t>(have));
  const std::size_t marker = tail.find(kMarker);
  if (marker != tail.npos) {
    // One line end may follow the marker. The tail "ref\n%%EOF\n" has the marker at 4, so rest
    // starts at 9 and is "\n", which passes; "\n\n" would count as garbage.
    const std::string_view rest = tail.substr(marker + kMarker.size());
    if (rest.empty() || rest == "\r" || rest == "\n" || rest == "\r\n") return false;
  }
  return true;
}

void GOVCheckTrailingGarbage::CheckDocument(GODocument& document) {
  if (HasGarbage(document.GetGADocRef())) Finding();
}

const GOVRegistration<GOVCheckHeaderGarbage> kRegisterCheckHeaderGarbage;
const GOVRegistration<GOVCheckHighASCIIBytesInHeader> kRegisterCheckHighASCIIBytesInHeader;
const GOVRegistration<GOVCheckTrailingGarbage> kRegisterCheckTrailingGarbage;
