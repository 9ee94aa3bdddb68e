/*
 * Gives each failing operation on a form, an image or a shading a number of its own, so that an
 * error code alone tells which operation failed. The thousands tell the kind: 1115 stands for
 * forms, 1116 for images and 1117 for shadings, while 1120 holds three more of images. The values
 * are plain constants without any logic, and no two are alike, which a new one has to keep.
 */
#pragma once

#include "PDFObjectLayer/colourspaces/GOColorFailures.h"

// Failures of forms, images and shadings.
namespace GOCode {
constexpr std::int32_t kGetFormBBox = 1115000;
constexpr std::int32_t kSetFormBBox = 1115001;
constexpr std::int32_t kFormResources = 1115002;
constexpr std::int32_t kGetFormMatrix = 1115003;
constexpr std::int32_t kGetStructParent = 1115004;
constexpr std::int32_t kGetLastModified = 1115005;
constexpr std::int32_t kSetFormGroupColorSpace = 1115006;
constexpr std::int32_t kSetFormMatrix = 1115007;
constexpr std::int32_t kGetImageSize = 1116000;
constexpr std::int32_t kGetImageColorSpace = 1116001;
constexpr std::int32_t kSetImageColorSpace = 1116002;
constexpr std::int32_t kDisableMasking = 1116003;
constexpr std::int32_t kIsImageMask = 1116004;
constexpr std::int32_t kSetImageMask = 1116005;
constexpr std::int32_t kIsColorMasked = 1116006;
constexpr std::int32_t kGetColorMask = 1116007;
constexpr std::int32_t kSetColorMask = 1116008;
constexpr std::int32_t kIsStencilMasked = 1116009;
constexpr std::int32_t kGetStencilMask = 1116010;
constexpr std::int32_t kSetStencilMask = 1116011;
constexpr std::int32_t kIsSoftMasked = 1116012;
constexpr std::int32_t kGetImageSoftMask = 1116013;
constexpr std::int32_t kSetImageSoftMask = 1116014;
constexpr std::int32_t kGetDecode = 1116015;
constexpr std::int32_t kSetDecode = 1116016;
constexpr std::int32_t kGetBitsPerComponent = 1116017;
constexpr std::int32_t kGetInterpolate = 1116018;
constexpr std::int32_t kSetInterpolate = 1116019;
constexpr std::int32_t kSetBitsPerComponent = 1116020;
// The numbers of shadings have gaps: 1117000 and 1117002 are not defined here.
constexpr std::int32_t kGetShadingColorSpace = 1117001;
constexpr std::int32_t kWriteShadingColorSpace = 1117003;
// These belong to images although they lie outside the 1116 block, so a test for the range 1116000
// to 1116020 misses them.
constexpr std::int32_t kGetImageIntent = 1120000;
constexpr std::int32_t kSetImageIntent = 1120001;
constexpr std::int32_t kSetImageSize = 1120002;
}  // namespace GOCode
