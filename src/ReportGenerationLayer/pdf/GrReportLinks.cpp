/*
 * Places link icons on the current page of the flow and lays annotations over them. Both methods
 * first make sure that there is a target, then place the icon, and add annotations only if it got
 * a rectangle, so no icon is left without a link. A second annotation on the same rectangle
 * carries an action for host programs.
 */
#include "ReportGenerationLayer/pdf/GrReportLinks.h"

#include "ReportDatabaseLayer/values/GrReportItem.h"
#include "ReportGenerationLayer/document/GrOnlineHelp.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/generator/GrReportObjectLocator.h"
#include "ReportGenerationLayer/pdf/GrReportPageFlow.h"

namespace {

// A logged box is preferred; the box of the first object stands in only for the whole item. A box
// without width or height, such as one from x 100 to x 100, or one beyond the coordinate limit
// gives none, and the link is then made without a box.
std::optional<GRect> GetLinkedBox(const GrReportItem& item, std::int32_t instance) {
  std::optional<GRect> box = GrGetLoggedBox(item, std::max(instance, 0));
  if (!box && instance == GrReportItem::kWholeItem) box = item.GetFirstObjectBox();
  const bool canBeShown = box && box->x1 > box->x0 && box->y1 > box->y0 && box->IsWithinCoordinateLimit();
  return canBeShown ? box : std::nullopt;
}

}  // namespace

GrReportLinks::GrReportLinks(GrReportPageFlow& flow, GPathName file, GString helpTemplate)
    : flow_(flow), file_(std::move(file)), helpTemplate_(std::move(helpTemplate)) {}

void GrReportLinks::AddObjectLink(const GrReportItem& item, std::int32_t instance, const GPoint& line) {
  if (file_.IsEmpty()) return;
  const GRect icon = flow_.PlaceIcon(GrReportLayout::kObjectLinkIcon, line);
  if (icon.IsEmpty()) return;
  const std::int32_t page = item.GetInstanceCount() > 0 ? item.GetInstancePageIndex(std::max(instance, 0)) : -1;
  GrAddAnnotation(flow_.GetPage(),
                  GrMakeLink(GrMakeGoToFileAction(flow_.GetDoc(), file_, page, GetLinkedBox(item, instance)), icon));
  // The action below names only the check and its configuration, which are the same for every
  // instance of the item.
  if (instance != GrReportItem::kWholeItem) return;
  const GADict forHost = GrMakeAction(flow_.GetDoc(), "Lumarin7"_name);
  forHost.Put("NVRL:ActionID"_name, GANumber(flow_.GetDoc(), item.GetActionID()));
  forHost.Put("NVRL:ConfigID"_name, GANumber(flow_.GetDoc(), item.GetConfiguration().GetNumber()));
  GrAddAnnotation(flow_.GetPage(), GrMakeHostLink(forHost, icon));
}

void GrReportLinks::AddHelpLink(const GrReportItem& item, const GPoint& line) {
  GString topic, address;
  if (!GrGetHelpLink(helpTemplate_, item.GetActionID(), topic, address)) return;
  const GRect icon = flow_.PlaceIcon(GrReportLayout::kWebHelpLinkIcon, line);
  if (icon.IsEmpty()) return;
  const GADoc& doc = flow_.GetDoc();
  GrAddAnnotation(flow_.GetPage(), GrMakeLink(GrMakeURIAction(doc, address), icon));
  const GADict forHost = GrMakeAction(doc, "NVRL:ReportHelp"_name);
  forHost.Put("NVRL:ActionID"_name, GAName(doc, GInternedName(topic.ToUTF8().c_str())));
  forHost.Put("URI"_name, GAString(doc, GBuffer(std::string_view(address.ToUTF8()))));
  GrAddAnnotation(flow_.GetPage(), GrMakeHostLink(forHost, icon));
}
