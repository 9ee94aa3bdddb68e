/*
 * Fills the host's block with the product's version and names and, if asked, a support report. Get
 * checks the block's size, makes sure that product data exists for the length of the call, and
 * then serves the two parts independently, each only when its pointer is set. A text in an
 * encoding that is not a text encoding gets the length -1 instead of content.
 */
#include "LumarinLibrary/GVLGetLibraryInfo.h"

#include <algorithm>

#include "LibraryCommon/GPrModules.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLSupportInfo.h"

namespace {

// Says what the product is while no start has done so.
class FlavorScope {
 public:
  FlavorScope() {
    if (isOwn_) GflFlavorData::Set(GVLCreateFlavorData());
  }
  FlavorScope(const FlavorScope&) = delete;
  FlavorScope& operator=(const FlavorScope&) = delete;
  ~FlavorScope() {
    if (isOwn_) GflFlavorData::Set(nullptr);
  }

 private:
  // Set before the constructor's body runs. Data that was there already is neither replaced nor
  // removed at the end.
  bool isOwn_ = !GflFlavorData::Get();
};

bool IsTextEncoding(std::int32_t encoding) { return encoding >= NLM_ENCODING_ASCII && encoding <= NLM_ENCODING_UTF16; }

void WriteName(const GString& name, std::int32_t encoding, NLM_Text* target) {
  if (!target) return;
  GLCCheckBlock(target);
  if (encoding == NLM_ENCODING_NONE) {
    target->length = -1;
  } else {
    GLCStringToBlock(name, encoding, target);
  }
}

void FillInfoBlock(const GflFlavorData& product, NLM_LibraryInfo* info) {
  GLCCheckBlock(info);
  info->majorVersion = product.GetMajorVersion();
  info->minorVersion = product.GetMinorVersion();
  // Carries the distance from kAlpha over to the host's constants, so both lists must keep the
  // same order.
  info->buildType = NLM_BUILD_ALPHA + product.GetReleaseKind() - GflFlavorData::kAlpha;
  info->releaseNumber = product.GetReleaseNumber();
  info->buildNumber = product.GetBuildNumber();
  info->day = 31;
  info->month = 12;
  info->year = 9999;
  const std::int32_t encoding = IsTextEncoding(info->encoding) ? info->encoding : std::int32_t{NLM_ENCODING_NONE};
  WriteName(product.GetApplicationName(), encoding, info->productName);
  WriteName(product.GetInternalName(), encoding, info->folderName);
  WriteName(product.GetProductCode(), encoding, info->productCode);
  GLCEncodingFromEnum(info->encoding);
}

void FillSupportText(bool headerOnly, std::int32_t encoding, NLM_Text* target) {
  GLCCheckBlock(target);
  if (!IsTextEncoding(encoding)) {
    target->length = -1;
    return;
  }
  GString report;
  GVLSupportInfo().GetReport(report, headerOnly);
  // Noted before the block is written to; only a request for the length gets extra room.
  const bool asksForLength = !target->text;
  GLCStringToBlock(report, encoding, target);
  // The next report tells of other processes and may be longer.
  constexpr std::int32_t kMostRoom = 256000;
  // Adds a quarter, at most 256000: a length of 4000 becomes 5000, and 2000000 becomes 2256000.
  if (asksForLength) target->length += std::min(target->length / 4, kMostRoom);
}

}  // namespace

void GVLGetLibraryInfo::Get(const NLM_LibraryInfoBlock* block) {
  // The shorter size ends before reportForm, which may therefore be read only when version is
  // above 1.
  const std::int32_t version = GLCCheckBlockSize(block, {offsetof(NLM_LibraryInfoBlock, reportForm), sizeof *block});
  const GLCBasicScope basics;
  // Must stand before FillInfoBlock, which gets the product data dereferenced without a check.
  const FlavorScope flavor;
  if (block->info) FillInfoBlock(*GflFlavorData::Get(), block->info);
  if (block->report) FillSupportText(version > 1 && block->reportForm == 1, block->encoding, block->report);
}
