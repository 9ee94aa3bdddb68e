/*
 * Judges trap network annotations by the document's trapped state, by their fonts and by the
 * colour model of their appearance. CheckAnnotation lets other annotations pass and stops at the
 * first test that fails, so a trap network gets one finding at most. The colour model comes last
 * because it needs the output, which some standards take from the output intent. If that can't be
 * told, the finding says that the annotation went unchecked. InterpretEntry is apart from this and
 * finds the text for entries of old reports.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXTrapnet.h"

#include <iterator>

#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {
namespace Trapnet {

const GText kName{492610, "Check Trapnets for PDF/X"};
const GText kFinding{4308469, "Trapnet does not conform to PDF/X requirements"};
const GText kUnknownIntent{4308514,
                           "Trapnet annotation was not checked because of an unrecognized PDF/X Output Intent"};
const GText kNoIntent{4308515, "Trapnet annotation was not checked because of a missing PDF/X Output Intent"};
// By the kind of an entry; the last for all others.
const GText kReadouts[] = {
    {308469, "Trapnet does not conform to PDF/X requirements"},
    {308516, "Trapnet does not conform to PDF/X-3:2002 requirements"},
    {308514, "Trapnet annotation was not checked because of an unrecognized PDF/X Output Intent"},
    {308515, "Trapnet annotation was not checked because of a missing PDF/X Output Intent"},
    {308510, "Default color spaces were not checked because of an unrecognized PDF/X Output Intent"},
};
constexpr std::int32_t kOldKindTag = 17;

// An absent or null entry and an empty array mean that no font is substituted. A value of another
// type counts as a substitution.
bool SubstitutesFonts(const GADict& annotation) {
  const GAObject fonts = annotation.Get("FontFauxing"_name);
  return fonts.Is(kGAArray) ? GAArray::FromObject(fonts).GetCount() > 0 : !fonts.IsNull();
}

// Follows AP, then N, then the name in AS: with AS set to On, it reads AP, N, On. False also if AS
// isn't a name, a step isn't a dictionary or the end isn't a stream, so such an appearance is
// reported like one with the wrong model.
bool HasColorModel(const GADict& annotation, const GInternedName& model) {
  const GAObject state = annotation.Get("AS"_name);
  if (!state.Is(kGAName)) return false;
  GAObject object = annotation;
  for (const GInternedName& key : {"AP"_name, "N"_name, GAName::FromObject(state).GetName()}) {
    if (!object.Is(kGADict)) return false;
    object = GADict::FromObject(object).Get(key);
  }
  return object.Is(kGAStream) && GAIsName(GAGetDictOf(object).Get("PCM"_name), model);
}

}  // namespace Trapnet
}  // namespace

GOVCheckPDFXTrapnet::GOVCheckPDFXTrapnet(GOPDFXSupport::StandardCode standard)
    : GOVClass({.id = 3170,
                .name = Trapnet::kName,
                .finding = Trapnet::kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares,
                .version = 2}),
      asksOutputIntent_(GOPDFXSupport::IsPDFX3(standard) || GOPDFXSupport::IsPDFX4(standard)) {
  Ready();
}

void GOVCheckPDFXTrapnet::CheckAnnotation(GOAnnotation& annotation) {
  const GADict& dict = annotation.GetDictionary();
  if (GOAnnotation::GetKind(dict) != GOAnnotation::kTrapNet) return;
  GODocument& document = *GOContextStack::GetCurrentDocument();
  // Neither fault depends on the output, so both are settled before the intent is read. Any state
  // but kTrapped fails here.
  if (document.GetTrapped() != GODocument::kTrapped || Trapnet::SubstitutesFonts(dict)) return LogInstance();
  // Without asksOutputIntent_ the output is taken as CMYK, and the two findings for an unchecked
  // annotation can't occur. Of the known outputs gray and RGB have their own model; the rest are
  // compared with DeviceCMYK.
  const GOPDFXSupport::OutputColorSpace output =
      asksOutputIntent_ ? GetOutputIntentColorSpace(document, GOPDFXSupport::kPDFX1a2001) : GOPDFXSupport::kCMYKOutput;
  if (output == GOPDFXSupport::kNoOutput) {
    Finding(Trapnet::kNoIntent);
  } else if (output == GOPDFXSupport::kUndeterminedOutput) {
    Finding(Trapnet::kUnknownIntent);
  } else if (!Trapnet::HasColorModel(dict, output == GOPDFXSupport::kGrayOutput  ? "DeviceGray"_name
                                           : output == GOPDFXSupport::kRGBOutput ? "DeviceRGB"_name
                                                                                 : "DeviceCMYK"_name)) {
    Finding();
  }
}

void GOVCheckPDFXTrapnet::InterpretEntry(GOVOldEntry& entry) {
  // The cast turns a negative number into a very large one, so a single upper bound covers both
  // ends: with five texts, -1 and 7 both give index 4.
  const auto kind = static_cast<std::size_t>(entry.GetInteger(Trapnet::kOldKindTag, 0));
  entry.PutAtPlace(Trapnet::kReadouts[std::min(kind, std::size(Trapnet::kReadouts) - 1)].ToString());
}

const GOVRegistration<GOVCheckPDFXTrapnet> kRegisterCheckPDFXTrapnet;
