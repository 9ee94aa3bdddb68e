#pragma once

#include <cstdint>

// What of a document a visitor changes or looks at, as the history of a certified document tells edits apart. The
// indented ones lie inside the one above them.
namespace GOVCertify {
// clang-format off
constexpr std::uint32_t kNothing = 0;
constexpr std::uint32_t kAll = 0xFFFFFFFF;
constexpr std::uint32_t   kDigitalSignatures = 0x1;
constexpr std::uint32_t   kDocumentEncoding = 0x2;
constexpr std::uint32_t   kDocumentComposition = 0x4;
constexpr std::uint32_t   kOptionalContent = 0x10000000;
constexpr std::uint32_t   kMetadata = 0xE3FE0000;
constexpr std::uint32_t     kXMP = 0x20000;
constexpr std::uint32_t     kVeltracePDF = 0x40000;
constexpr std::uint32_t     kSecurity = 0x80000;
constexpr std::uint32_t     kDocumentInfo = 0x100000;
constexpr std::uint32_t     kPieceInfo = 0x200000;
constexpr std::uint32_t     kThumbnails = 0x400000;
constexpr std::uint32_t     kBookmarks = 0x800000;
constexpr std::uint32_t     kThreads = 0x1000000;
constexpr std::uint32_t     kLabelsAndTrees = 0x2000000;
constexpr std::uint32_t   kPageProperties = 0x0C01FFE0;
constexpr std::uint32_t     kPageBoxes = 0x20;
constexpr std::uint32_t     kScalingFactor = 0x40;
constexpr std::uint32_t     kAnnotations = 0xC00;
constexpr std::uint32_t       kAnnotationBoxes = 0x400;
constexpr std::uint32_t     kPageContent = 0x0C01F080;
constexpr std::uint32_t       kNonRenderingContent = 0x80;
constexpr std::uint32_t       kRenderingContent = 0x1F000;
constexpr std::uint32_t         kColor = 0x1000;
constexpr std::uint32_t         kFont = 0x2000;
constexpr std::uint32_t         kGeometry = 0x4000;
// clang-format on
}  // namespace GOVCertify
