/*
 * Writes a content through a GOContentWriter and afterwards clears away the Default spaces that
 * the new stream turned out not to need. The constructor opens a content generation on the
 * resource manager, and Finish closes it. Write leaves the owner and the findings about device
 * spaces in fields that Finish reads, so Finish has to come after it.
 */
#include "PDFObjectLayer/content/GOContentGenerator.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/content/GOContentWriter.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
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
  objectStarts_ = writer.TakeObjectStarts();
  // Asked while the scope still lives, but after Accept, when the writer has been through the
  // content.
  needlessDefaults_ = deviceSpaces.GetNeedless();
  unshielded_ = deviceSpaces.GetUnshielded();
}

void GOContentGenerator::Finish() {
  GOObjectFactory& factory = *GOObjectFactory::GetInstance();
  // Many viewers apply the Default spaces of a page in its forms, too, unless these have their own.
  const auto remove = [this](bool GODeviceFamilies::*family, auto set, auto getAbove, const GOColorSpaceRef& device) {
    if (!(needlessDefaults_.*family)) return;
    // Only an unshielded family looks at the parent's Default space. If that is not a device
    // space, the owner gets the plain device space as its own Default, which takes precedence over
    // the parent's; otherwise the owner's is set to null.
    GOResourceManager* const above = unshielded_.*family ? resources_.GetParent() : nullptr;
    const GOColorSpaceRef outer = above ? (above->*getAbove)() : nullptr;
    (owner_->*set)(outer && !outer->IsDevice() ? device : nullptr);
  };
  remove(&GODeviceFamilies::cmyk, &GOContainer::SetDefaultCMYKSpace, &GOResourceManager::GetDefaultCMYK,
         factory.GetDeviceCMYKSpace<GOColorSpaceResource>());
  remove(&GODeviceFamilies::rgb, &GOContainer::SetDefaultRGBSpace, &GOResourceManager::GetDefaultRGB,
         factory.GetDeviceRGBSpace<GOColorSpaceResource>());
  remove(&GODeviceFamilies::gray, &GOContainer::SetDefaultGraySpace, &GOResourceManager::GetDefaultGray,
         factory.GetDeviceGraySpace<GOColorSpaceResource>());
  resources_.EndContentGeneration();
}

GAStream GOContentGenerator::MakeStream(const GADoc& doc, const GADict& entries, const GBuffer& bytes, bool compress) {
  GTable<GAFilter> filters;
  if (compress && !bytes.IsEmpty()) filters.Append(GAFlateFilterImp::Create());
  return GAStream(doc, entries, bytes, filters);
}
