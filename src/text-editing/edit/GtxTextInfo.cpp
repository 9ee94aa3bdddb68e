/*
 * Visits the texts of a page and records for each its baseline, sizes and extent in the page's
 * user space. The measuring reads the matrix of the current context, so it has to happen during
 * the visit, while that context belongs to the text.
 */
#include "text-editing/edit/GtxTextInfo.h"

#include <cmath>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

class TextGatherer final : public GOVCollector {
 public:
  explicit TextGatherer(std::vector<GtxTextInfo>& texts)
      : GOVCollector(GOVKinds::kPageContent | GOVKinds::kFormContent | GOVKinds::kClipText), texts_(texts) {}
  void VisitText(GOText& text) override { Gather(text); }
  void VisitClipText(GOClipText& text) override { Gather(text); }

 private:
  void Gather(GOTextBase& text) {
    if (GtxTextInfo info; GtxMeasureText(text, info)) texts_.push_back(info);
  }

  std::vector<GtxTextInfo>& texts_;
};

}  // namespace

bool GtxMeasureText(GOTextBase& text, GtxTextInfo& info) {
  constexpr double kUsualAscent = 0.8, kUsualDescent = -0.2;
  // On false the record is not filled in and must not be used; the gatherer drops such texts.
  if (!text.GetFont() || !text.GetBaseline(info.start, info.end)) return false;
  const GMatrix& toPage = GOContextStack::GetUserMatrix();
  info.text = &text;
  info.start.Transform(toPage);
  info.end.Transform(toPage);
  info.fontSize = text.GetFontSize();
  // The root of the determinant is the mean scale: a matrix that stretches by 2 and by 8 enlarges
  // the size 4 times.
  info.emSize = std::abs(text.GetRenderedFontSize()) * std::sqrt(std::abs(toPage.GetDeterminant()));
  GFFont program;
  // Without a font program the usual shares apply, so an em size of 10 gives 8 and -2.
  const bool isKnown = text.GetFont()->GetFont(program);
  info.ascent = info.emSize * (isKnown ? program.GetAscent() / 1000 : kUsualAscent);
  info.descent = info.emSize * (isKnown ? program.GetDescent() / 1000 : kUsualDescent);
  return true;
}

std::vector<GtxTextInfo> GtxGatherTexts(GOPage& page) {
  std::vector<GtxTextInfo> texts;
  TextGatherer gatherer(texts);
  page.Accept(gatherer);
  return texts;
}
