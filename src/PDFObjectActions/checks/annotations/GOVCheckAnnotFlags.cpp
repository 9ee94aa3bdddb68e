/*
 * Finds annotations by their flag bits and names the offending flags in the finding. The mask and
 * the wanted state go to a selector, while CheckAnnotation works out for itself which of the bits
 * are wrong. One table of flags and words serves both the parameters and the report, so a flag
 * without a row there would have neither a parameter nor a word.
 */
#include "PDFObjectActions/checks/annotations/GOVCheckAnnotFlags.h"

#include <vector>

#include "PDFObjectActions/selectors/annotations/GOVSelectAnnotation.h"

namespace {

struct AnnotFlagText {
  GOVCheckAnnotFlags::Flag flag;
  GText word;  // its English is the parameter
};
const AnnotFlagText kAnnotFlagTexts[] = {
    {GOVCheckAnnotFlags::kInvisible, {4310465, "Invisible"}},
    {GOVCheckAnnotFlags::kHidden, {4310466, "Hidden"}},
    {GOVCheckAnnotFlags::kPrint, {4310467, "Print"}},
    {GOVCheckAnnotFlags::kNoZoom, {4310468, "NoZoom"}},
    {GOVCheckAnnotFlags::kNoRotate, {4310469, "NoRotate"}},
    {GOVCheckAnnotFlags::kNoView, {4310470, "NoView"}},
    {GOVCheckAnnotFlags::kReadOnly, {4310471, "ReadOnly"}},
    {GOVCheckAnnotFlags::kLocked, {4310472, "Locked"}},
    {GOVCheckAnnotFlags::kToggleNoView, {4310473, "ToggleNoView"}},
};

}  // namespace

GOVCheckAnnotFlags::GOVCheckAnnotFlags(std::uint32_t flags, bool required)
    : GOVClass({.id = 4605,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kAnnotations,
                .kinds = GOVKinds::kAnnotation,
                .barrier = GOVBarrier::kShares}),
      flags_(flags),
      required_(required) {
  // Called from the body, when flags_ and required_ already hold their values.
  Ready();
}

void GOVCheckAnnotFlags::Fields(GOVFields& f) {
  for (const AnnotFlagText& known : kAnnotFlagTexts) f.Bit(known.word.GetEnglish(), flags_, known.flag);
  f(1, flags_);
  f("Required", 2, required_);
}

void GOVCheckAnnotFlags::FieldsChanged() {
  // The selector is told the state to report, not the one wanted, hence the negation.
  SetSelector(std::make_unique<GOVSelectAnnotationByFlags>(static_cast<std::int32_t>(flags_), !required_));
}

// The finding says "is not On" for a required flag, so the constant is the wanted state and not
// the one found.
void GOVCheckAnnotFlags::CreateMessages() { Constant("OnOff", required_ ? kOn : kOff); }

void GOVCheckAnnotFlags::CheckAnnotation(GOAnnotation& annotation) {
  const auto flags = static_cast<std::uint32_t>(annotation.GetFlags());
  // Keeps the bits of flags_ that are in the wrong state. With flags_ 6 and annotation flags 4, a
  // required check gets ~4 & 6 = 2, which is Hidden; otherwise 4 & 6 = 4, which is Print.
  const std::uint32_t wrong = (required_ ? ~flags : flags) & flags_;
  std::vector<GText> words;
  for (const AnnotFlagText& known : kAnnotFlagTexts) {
    if ((wrong & known.flag) != 0) words.push_back(known.word);
  }
  Finding().Value("AnnotationFlags", words);
}

const GOVRegistration<GOVCheckAnnotFlags> kRegisterCheckAnnotFlags;
