#include "PDFObjectLayer/content/GOContentGenerator.h"

#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContentWriter.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAStream.h"

GOContentGenerator::GOContentGenerator(GBuffer& output, GOResourceManager& resources)
    : output_(output), resources_(resources) {
  resources_.BeginContentGeneration();
}

void GOContentGenerator::Write(GOContent& content) {
  owner_ = content.GetOwner();
  // The glyphs of a font share its resources, and only the font knows them all.
  const GODeviceSpacesScope deviceSpaces(
      content, resources_.KeepsResources() || content.IsKind(GOObjectKind::kType3GlyphContent));
  GOContentWriter writer(output_, resources_);
  content.Accept(writer);
  needlessDefaults_ = deviceSpaces.GetNeedless();
}

void GOContentGenerator::Finish() {
  if (needlessDefaults_.cmyk) owner_->SetDefaultCMYKSpace(nullptr);
  if (needlessDefaults_.rgb) owner_->SetDefaultRGBSpace(nullptr);
  if (needlessDefaults_.gray) owner_->SetDefaultGraySpace(nullptr);
  resources_.EndContentGeneration();
}

GAStream GOContentGenerator::MakeStream(const GADoc& doc, const GADict& entries, const GBuffer& bytes, bool compress) {
  GTable<GAFilter> filters;
  if (compress && !bytes.IsEmpty()) filters.Append(GAFlateFilterImp::Create());
  return GAStream(doc, entries, bytes, filters);
}
