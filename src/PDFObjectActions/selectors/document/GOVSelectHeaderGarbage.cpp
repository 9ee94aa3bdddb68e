/*
 * Two checks on the start of a file: one for bytes that precede the PDF header, the other for too
 * few high bytes between the header and the first object.
 */
#include "PDFObjectActions/selectors/document/GOVSelectHeaderGarbage.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/file/GAPDFFile.h"

bool GOVSelectHeaderGarbage::Judge(GODocument& document) {
  return document.GetGADocRef().GetPDFFile()->GetHeaderOffset() > 0;
}

bool GOVSelectHighASCIIBytesInHeader::Judge(GODocument& document) {
  constexpr std::int32_t kHeaderLength = 128, kEnoughHighBytes = 4;
  GAPDFFile& file = *document.GetGADocRef().GetPDFFile();
  std::array<std::uint8_t, kHeaderLength> bytes;
  // Fewer bytes may arrive than were asked for, and the rest of the array is uninitialised, so the
  // search must stop at `have`.
  const std::int32_t have = file.ReadAt(file.GetHeaderOffset(), bytes.data(), kHeaderLength);
  constexpr std::string_view kObject = "obj";
  const auto end = std::search(bytes.begin(), bytes.begin() + have, kObject.begin(), kObject.end());
  // Without "obj" in reach all bytes read are counted. Three high bytes still select the document,
  // four do not.
  return std::count_if(bytes.begin(), end, [](std::uint8_t byte) { return byte >= 128; }) < kEnoughHighBytes;
}

const GOVRegistration<GOVSelectHeaderGarbage> kRegisterSelectHeaderGarbage;
const GOVRegistration<GOVSelectHighASCIIBytesInHeader> kRegisterSelectHighASCIIBytesInHeader;
