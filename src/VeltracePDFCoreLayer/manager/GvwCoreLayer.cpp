/*
 * Starts and stops the core layer, holds its single instance and translates between named zones of
 * a document and bit masks. The instance's constructor takes the identity of the machine and hands
 * that of the current application to the format, whose new sessions carry it. Later changes of
 * system or operator come through the setters, which store them and then notify. The zone
 * conversions need no instance state and share one table of paths.
 */
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"

#include <bit>

#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"
#include "MutatorLayer/GmMutatorModule.h"
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "VeltracePDFCoreLayer/format/Store.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"

namespace {

// A path stands for all the bits of its mask. MaskToZones relies on a path coming before those
// beneath it in the table.
struct ZonePath {
  const char* path;
  std::uint32_t mask;
  std::uint32_t own;  // bits that no path below has
};

// From the largest to the smallest.
constexpr ZonePath kZonePaths[] = {
    {"/All", GOVCertify::kAll, 0x18},
    {"/All/PDF/PageProperties", GOVCertify::kPageProperties, 0x300},
    {"/All/PDF/Metadata", GOVCertify::kMetadata, 0xE0000000},
    {"/All/PDF/PageProperties/PageContent", GOVCertify::kPageContent, 0x0C000000},
    {"/All/PDF/PageProperties/PageContent/RenderingContent", GOVCertify::kRenderingContent, 0x18000},
    {"/All/PDF/PageProperties/Annotations", GOVCertify::kAnnotations, 0x800},
    {"/All/PDF/DigitalSignatures", GOVCertify::kDigitalSignatures, 0},
    {"/All/PDF/DocumentEncoding", GOVCertify::kDocumentEncoding, 0},
    {"/All/PDF/DocumentComposition", GOVCertify::kDocumentComposition, 0},
    {"/All/PDF/OptionalContentConfiguration", GOVCertify::kOptionalContent, 0},
    {"/All/PDF/Metadata/XMP", GOVCertify::kXMP, 0},
    {"/All/PDF/Metadata/VeltracePDF", GOVCertify::kVeltracePDF, 0},
    {"/All/PDF/Metadata/Security", GOVCertify::kSecurity, 0},
    {"/All/PDF/Metadata/DocumentInfo", GOVCertify::kDocumentInfo, 0},
    {"/All/PDF/Metadata/PieceInfo", GOVCertify::kPieceInfo, 0},
    {"/All/PDF/Metadata/Thumbnails", GOVCertify::kThumbnails, 0},
    {"/All/PDF/Metadata/Bookmarks", GOVCertify::kBookmarks, 0},
    {"/All/PDF/Metadata/Threads", GOVCertify::kThreads, 0},
    {"/All/PDF/Metadata/LabelsAndTrees", GOVCertify::kLabelsAndTrees, 0},
    {"/All/PDF/PageProperties/PageBoxes", GOVCertify::kPageBoxes, 0},
    {"/All/PDF/PageProperties/ScalingFactor", GOVCertify::kScalingFactor, 0},
    {"/All/PDF/PageProperties/Annotations/AnnotationBoundingBoxes", GOVCertify::kAnnotationBoxes, 0},
    {"/All/PDF/PageProperties/PageContent/NonRenderingContent", GOVCertify::kNonRenderingContent, 0},
    {"/All/PDF/PageProperties/PageContent/RenderingContent/Color", GOVCertify::kColor, 0},
    {"/All/PDF/PageProperties/PageContent/RenderingContent/Font", GOVCertify::kFont, 0},
    {"/All/PDF/PageProperties/PageContent/RenderingContent/Geometry", GOVCertify::kGeometry, 0},
};

// The holder is never destroyed, so the instance goes when the module's stop step resets it, not
// during the destruction of statics at exit.
std::unique_ptr<GvwCoreLayer>& TheCoreLayer() {
  static auto& instance = *new std::unique_ptr<GvwCoreLayer>;
  return instance;
}

// Each step pairs a start with its stop. The instance comes after the format because its
// constructor fills VT2::GetApplication.
constexpr GModuleStart::Step kCoreLayerSteps[] = {
    {GmRestartMutatorModule, GmStopMutatorModule},
    {VT2::Initialize, VT2::Terminate},
    {[] { TheCoreLayer() = std::make_unique<GvwCoreLayer>(); }, [] { TheCoreLayer().reset(); }},
};
constinit GModuleStart coreLayerModule(kCoreLayerSteps);

}  // namespace

// Null until the module has started and again after it has stopped.
GvwCoreLayer* GvwCoreLayer::Instance() { return TheCoreLayer().get(); }

GvwCoreLayer::GvwCoreLayer() {
  const GMachineIdentity& machine = GetMachineIdentity();
  system_ = {machine.userName, machine.computerName, machine.networkAddress};

  const GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  // Without a workflow or a registered application, the format's application stays as it is.
  if (const auto* application =
          workflow ? GvwApplicationRegistry::Lookup(workflow->GetCurrentApplicationID()) : nullptr) {
    VT2::GetApplication() = {application->codedName.ToUTF8(), application->version.ToUTF8(),
                             VT2::LangAltFromText(application->GetFullName().ToUTF8())};
  }
}

GvwCoreLayer::~GvwCoreLayer() = default;

void GvwCoreLayer::SetSystemInfo(const GvwSystemIdentity& info) {
  system_ = {GvwToStorable(info.logonName), GvwToStorable(info.networkName), GvwToStorable(info.macAddress)};
  // Sent after the change, so that whoever is told finds the new values.
  Notify(kSystemInfoChanged);
}

void GvwCoreLayer::SetOperatorInfo(const GvwOperatorInfo& info) {
  operator_ = info.ToStorable();
  Notify(kOperatorInfoChanged);
}

std::uint32_t GvwCoreLayer::ZonesToMask(const VT2::Zones& zones) {
  std::uint32_t mask = 0;
  for (const std::string& zone : zones) {
    const auto at = std::find_if(std::begin(kZonePaths), std::end(kZonePaths),
                                 [&zone](const ZonePath& known) { return zone == known.path; });
    // A path that is not in the table counts as the whole document. No zones at all give 0.
    mask |= at == std::end(kZonePaths) ? GOVCertify::kAll : at->mask;
  }
  return mask;
}

VT2::Zones GvwCoreLayer::MaskToZones(std::uint32_t mask) {
  VT2::Zones zones;
  for (const ZonePath& known : kZonePaths) {
    // A path is taken only with all its bits set. They are then cleared, so the paths beneath it
    // are not listed as well: a mask of kAll gives just "/All".
    if ((mask & known.mask) != known.mask) continue;
    zones.insert(known.path);
    mask &= ~known.mask;
  }
  for (const ZonePath& known : kZonePaths) {
    // A bit left over here names its whole path, though only part of that is set: 0x100 alone
    // gives PageProperties. ZonesToMask can therefore return more bits than came in.
    if ((mask & known.own) != 0) zones.insert(known.path);
  }
  return zones;
}

void StartCoreLayerModule() { coreLayerModule.Start(); }
void StopCoreLayerModule() { coreLayerModule.Stop(); }
