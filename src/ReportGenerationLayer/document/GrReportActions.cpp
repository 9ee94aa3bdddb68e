/*
 * Builds the PDF dictionaries behind the clickable areas of reports. An action is made first,
 * GrMakeLink or GrMakeHostLink wraps it in an annotation for a rectangle, and GrAddAnnotation puts
 * that on a page. Both wrappers take the document from the action, so the two belong to the same
 * file.
 */
#include "ReportGenerationLayer/document/GrReportActions.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"

GADict GrMakeLinkAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect) {
  const GADict annotation(doc, kGAIndirect);
  annotation.Put("Subtype"_name, GAName(doc, subtype));
  annotation.Put("Type"_name, GAName(doc, "Annot"_name));
  annotation.Put("Rect"_name, GONewNumbers(doc, {rect.x0, rect.y0, rect.x1, rect.y1}));
  // The third number is the width. Without this entry viewers draw a border one unit wide.
  annotation.Put("Border"_name, GONewNumbers(doc, {0, 0, 0}));
  return annotation;
}

GADict GrMakeLink(const GADict& action, const GRect& rect) {
  const GADoc& doc = action.GetDoc();
  const GADict link = GrMakeLinkAnnotation(doc, "Link"_name, rect);
  link.Put("H"_name, GAName(doc, "I"_name));
  link.Put("A"_name, action);
  return link;
}

GADict GrMakeHostLink(const GADict& action, const GRect& rect, bool isInvisible) {
  constexpr double kInvisible = 1;
  const GADoc& doc = action.GetDoc();
  // The action needs its S entry by now; GrMakeAction sets it.
  const GADict link = GrMakeLinkAnnotation(doc, action.GetName("S"_name).GetName(), rect);
  // This flag hides an annotation in viewers that don't know its subtype.
  if (isInvisible) link.Put("F"_name, GANumber(doc, kInvisible));
  link.Put("A"_name, action);
  return link;
}

void GrAddAnnotation(GOPage& page, const GADict& annotation) {
  page.AddAnnotation(GOObjectFactory::GetInstance()->CreateAnnotation(annotation));
}

GADict GrMakeAction(const GADoc& doc, const GInternedName& type) {
  const GADict action(doc);
  action.Put("Type"_name, GAName(doc, "Action"_name));
  action.Put("S"_name, GAName(doc, type));
  return action;
}

GADict GrMakeGoToAction(GOPage& page) {
  const GADoc& doc = page.GetGAObject().GetDoc();
  const GRect box = page.GetBox(GOPage::kMediaBox);
  const GAArray destination(doc);
  // Within a document the page's object is the target, not a number as in GrMakeGoToFileAction. A
  // media box from (0, 0) to (595, 842) gives left 0 and top 842.
  destination.Append(page.GetGAObject());
  destination.Append(GAName(doc, "XYZ"_name));
  destination.Append(GANumber(doc, box.x0));
  destination.Append(GANumber(doc, box.y1));
  destination.Append(GANull());
  const GADict action = GrMakeAction(doc, "GoTo"_name);
  action.Put("D"_name, destination);
  return action;
}

GADict GrMakeGoToFileAction(const GADoc& doc, const GPathName& path, std::int32_t pageIndex,
                            const std::optional<GRect>& box) {
  const GAArray destination(doc);
  // Pages of another file are counted from 0. Index 2 with a box of 10, 20, 110, 70 gives 2, FitR,
  // 10, 20, 110, 70. Index -1 gives 0 and Fit even with a box, since the box can't be tied to a
  // known page.
  destination.Append(GANumber(doc, std::max(pageIndex, 0)));
  if (box && pageIndex >= 0) {
    destination.Append(GAName(doc, "FitR"_name));
    for (const double side : {box->x0, box->y0, box->x1, box->y1}) destination.Append(GANumber(doc, side));
  } else {
    destination.Append(GAName(doc, "Fit"_name));
  }
  const GADict action = GrMakeAction(doc, "GoToR"_name);
  action.Put("D"_name, destination);
  SetReportLinkFile(action, path);
  action.Put("NewWindow"_name, GABool(doc, true));
  return action;
}

GADict GrMakeURIAction(const GADoc& doc, const GString& address) {
  const GADict action = GrMakeAction(doc, "URI"_name);
  action.Put("URI"_name, GAString(doc, address));
  return action;
}

void SetReportLinkFile(const GADict& action, const GPathName& path) {
  const GADoc& doc = action.GetDoc();
  const GADict file(doc);
  file.Put("Type"_name, GAName(doc, "Filespec"_name));
  // F takes the native bytes as they are, whether or not they are valid text.
  const GBuffer name(path.GetNative());
  file.Put("F"_name, GAString(doc, name));
  // Viewers prefer it, so it must be the file's name to the letter: not composed, and none where that is no text.
  if (path.GetText().IsValidInEncoding(GUTF8Encoding::GetInstance())) {
    file.Put("UF"_name, GAString(doc, GString(name, GUTF8Encoding::GetInstance(), false)));
  }
  action.Put("F"_name, file);
}
