/*
 * Collects the keys of a page's piece info and selects the page if there is at least one.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectPieceInfo.h"

#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

bool GOVSelectPieceInfo::Judge(GOPage& page) {
  GTable<GBuffer> programs;
  page.GetPieceInfoKeys(programs);
  return !programs.IsEmpty();
}

const GOVRegistration<GOVSelectPieceInfo> kRegisterSelectPieceInfo;
