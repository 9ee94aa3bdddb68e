#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"

#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

using OverprintRequest = GOVChangeOverprint::Request;

// The ways to tell of two requests.
struct OverprintWording {
  GText one, equal, different;
  GText fill, stroke, overprint, knockout;

  const GText& WordFor(OverprintRequest request) const {
    return request == GOVChangeOverprint::kKnockout ? knockout : overprint;
  }
  const GText& SentenceFor(OverprintRequest ofFill, OverprintRequest ofStroke) const {
    if ((ofFill == GOVChangeOverprint::kLeave) != (ofStroke == GOVChangeOverprint::kLeave)) return one;
    return ofFill == ofStroke && ofFill != GOVChangeOverprint::kLeave ? equal : different;
  }
  GString Format(OverprintRequest ofFill, OverprintRequest ofStroke) const {
    const GText& sentence = SentenceFor(ofFill, ofStroke);
    if (sentence != one) return sentence.Format(WordFor(ofFill), WordFor(ofStroke));
    return ofFill == GOVChangeOverprint::kLeave ? one.Format(stroke, WordFor(ofStroke))
                                                : one.Format(fill, WordFor(ofFill));
  }
};

const OverprintWording kOverprintDescriptions{{410256, "Set %1 overprint to %2"},
                                              {410257, "Set fill and stroke overprint to %1"},
                                              {410258, "Set fill overprint to %1, stroke overprint to %2"},
                                              {440960, "Fill"},
                                              {440961, "Stroke"},
                                              GOVStateText::kOn,
                                              GOVStateText::kOff};
const OverprintWording kOverprintFindings{
    {4309115, "Changed %FillStroke% to %RequiredOverprintKnockout%"},
    {4309116, "Changed fill and stroke to %RequiredOverprintKnockout%"},
    {4309117, "Changed fill to %RequiredOverprintKnockoutForFill%, stroke to %RequiredOverprintKnockoutForStroke%"},
    {4301142, "fill"},
    {4301143, "stroke"},
    {4309118, "overprint"},
    {4309119, "knockout"}};
const OverprintWording kOverprintReadouts{{309115, "Changed %1 to %2"},
                                          {309116, "Changed fill and stroke to %1"},
                                          {309117, "Changed fill to %1, stroke to %2"},
                                          {301142, "Fill"},
                                          {301143, "Stroke"},
                                          {309118, "overprint"},
                                          {309119, "knockout"}};
const GText kChangeOverprintName{410255, "Change overprint"};
const GText kLeaveOverprint{410259, "Do not change overprint"};
const GText kBlackTextOverprints{4301077, "Changed black text to overprint"};
const GText kWhiteTextKnocksOut{4301078, "Changed white text to knockout"};
const GText kOldBlackTextOverprints{301077, "Changed black text to overprint"};
const GText kOldWhiteTextKnocksOut{301078, "Changed white text to knockout"};
const GText kOldChangedOverprint{301079, "Changed overprint"};

// In the short form of a request.
constexpr std::int32_t kShortLeave = 1;

OverprintRequest RequestOfStored(std::int32_t code) {
  return code == kShortLeave ? GOVChangeOverprint::kLeave : static_cast<OverprintRequest>(code);
}

void OverprintRequestField(GOVFields& f, const char* key, std::int32_t tag, OverprintRequest& request) {
  f(key, tag, request);
  if (f.IsReading()) request = RequestOfStored(request);
  if (request != GOVChangeOverprint::kKnockout && request != GOVChangeOverprint::kLeave)
    request = GOVChangeOverprint::kOverprint;
  std::int32_t shortForm = request == GOVChangeOverprint::kLeave ? kShortLeave : request;
  if (f.IsWriting()) f(tag + 1, shortForm);
}

}  // namespace

GOVChangeOverprint::GOVChangeOverprint(Request fill, Request stroke, Mode mode)
    : GOVClass({.id = mode,
                .name = kChangeOverprintName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      fill_(fill),
      stroke_(stroke) {
  Ready();
}

void GOVChangeOverprint::Fields(GOVFields& f) {
  OverprintRequestField(f, "FillRequest", 1, fill_);
  OverprintRequestField(f, "StrokeRequest", 3, stroke_);
}

void GOVChangeOverprint::FieldsChanged() {
  SetFinding(GetVisitorID() == kBlackText   ? kBlackTextOverprints
             : GetVisitorID() == kWhiteText ? kWhiteTextKnocksOut
                                            : kOverprintFindings.SentenceFor(fill_, stroke_));
}

GString GOVChangeOverprint::GetDescription() const {
  return fill_ == kLeave && stroke_ == kLeave ? kLeaveOverprint.ToString()
                                              : kOverprintDescriptions.Format(fill_, stroke_);
}

void GOVChangeOverprint::CreateMessages() {
  const OverprintWording& words = kOverprintFindings;
  Constant("FillStroke", fill_ == kLeave ? words.stroke : words.fill);
  Constant("RequiredOverprintKnockout", words.WordFor(fill_ == kLeave ? stroke_ : fill_));
  Constant("RequiredOverprintKnockoutForFill", words.WordFor(fill_));
  Constant("RequiredOverprintKnockoutForStroke", words.WordFor(stroke_));
}

GOVEdit::Result GOVChangeOverprint::ChangeElement(GOElement& element) {
  if (element.IsKind(GOObjectKind::kForm)) return kUnchanged;  // what it draws has flags of its own
  const bool fill = element.GetFillOverprint(), stroke = element.GetStrokeOverprint();
  if (fill_ != kLeave && fill != (fill_ == kOverprint)) element.SetFillOverprint(!fill);
  if (stroke_ != kLeave && stroke != (stroke_ == kOverprint)) element.SetStrokeOverprint(!stroke);
  // Images take no stroke overprint.
  return Changed(element.GetFillOverprint() != fill || element.GetStrokeOverprint() != stroke);
}

bool GOVChangeOverprint::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kFillTag = 16, kStrokeTag = 19;
  GOVOldEntry entry(data);
  entry.AsFixed();
  if (GetVisitorID() == kGeneral && entry.Has(kFillTag) && entry.Has(kStrokeTag)) {
    entry.PutAtObject(kOverprintReadouts.Format(RequestOfStored(entry.GetInteger(kFillTag)),
                                                RequestOfStored(entry.GetInteger(kStrokeTag))));
  } else {
    const GText& text = GetVisitorID() == kBlackText   ? kOldBlackTextOverprints
                        : GetVisitorID() == kWhiteText ? kOldWhiteTextKnocksOut
                                                       : kOldChangedOverprint;
    entry.PutAtObject(text.ToString(), data.CountEntries(GetVisitorID()));
  }
  return true;
}

const GOVRegistration<GOVChangeOverprint> kRegisterChangeOverprint([](auto add) {
  for (const auto mode : {GOVChangeOverprint::kGeneral, GOVChangeOverprint::kWhiteText, GOVChangeOverprint::kBlackText})
    add(GOVChangeOverprint::kOverprint, GOVChangeOverprint::kOverprint, mode);
});
