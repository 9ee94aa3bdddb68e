/*
 * Changes how Separation and DeviceN spaces look while their colorants, and so their plates, stay
 * the same. ReplaceSpace asks FindInks for the CMYK inks of each colorant, then puts DeviceCMYK
 * and a matching tint transform into a copy of the space: a sampled function for one colorant, a
 * PostScript function for DeviceN. The inks are used as fractions from 0 to 1.
 */
#include "PDFObjectActions/fixes/spots/GOVChangeRemapAltCS.h"

#include <charconv>
#include <string>
#include <vector>

#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectLayer/colourspaces/GODeviceNSpace.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

namespace {

using Inks = GOVCMYKColorEntry;
constexpr double Inks::*kInksOfCMYK[] = {&Inks::cyan, &Inks::magenta, &Inks::yellow, &Inks::black};

const GOVCMYKColorLibrary& GetProcessLibrary() {
  static const GOVCMYKColorLibrary library = [] {
    GOVCMYKColorLibrary colors;
    colors.SetColor(GBuffer("None"), 0, 0, 0, 0);
    colors.SetColor(GBuffer("Cyan"), 1, 0, 0, 0);
    colors.SetColor(GBuffer("Magenta"), 0, 1, 0, 0);
    colors.SetColor(GBuffer("Yellow"), 0, 0, 1, 0);
    colors.SetColor(GBuffer("Black"), 0, 0, 0, 1);
    colors.SetColor(GBuffer("All"), 1, 1, 1, 1);
    return colors;
  }();
  return library;
}

// Both are set together, because the transform must give as many results as the alternate space
// has components, here four.
void SetInks(GOSpecialColorSpace& space, const GSharedObject<GOFunction>& tintTransform) {
  space.SetAlternateSpace(*GOSharedDeviceCMYKSpace());
  space.SetTintTransform(*tintTransform);
}

GSharedObject<GOFunction> MakeSingleTintTransform(const GADoc& doc, const Inks& inks) {
  // Each ink runs straight from 0 to its full value: with magenta 0.8, a tint of 0.5 gives 0.4.
  GTable<GPair<double, double>> outputs;
  for (const auto ink : kInksOfCMYK) outputs.Append({0, inks.*ink});
  return GOObjectFactory::GetInstance()->CreateLinearSampledFunction(doc, {0, 1}, outputs);
}

// The text goes into a PostScript function, which needs a decimal point in whatever locale and no
// exponent. The largest double has 309 digits before the point, so 400 characters are enough.
std::string WriteFixed(double value) {
  constexpr int kDecimals = 6;
  char text[400];
  return {text, std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, kDecimals).ptr};
}

// Each ink is the sum of what the tints bring, and at most full. The results gather beneath the tints.
GSharedObject<GOFunction> MakeTintTransform(const GADoc& doc, const std::vector<const Inks*>& colorants) {
  // For two colorants the stack starts as t0 t1. "1 index" fetches t0; its product then lies on
  // top, so the same "1 index" fetches t1. After the sum, "3 1 roll" puts it beneath both tints,
  // which are on top again for the next ink. The end is C M Y K t0 t1, and two pops leave the
  // results in order.
  const auto count = static_cast<std::int32_t>(colorants.size());
  std::string program = "{ ";
  for (const auto ink : kInksOfCMYK) {
    for (const Inks* inks : colorants) {
      program += std::to_string(count - 1) + " index " + WriteFixed(inks->*ink) + " mul ";
    }
    for (std::int32_t i = 1; i < count; ++i) program += "add ";
    program += "dup 1 gt { pop 1 } if " + std::to_string(count + 1) + " 1 roll ";
  }
  for (std::int32_t i = 0; i < count; ++i) program += "pop ";
  return GOObjectFactory::GetInstance()->CreatePostScriptFunction(doc, count, std::ssize(kInksOfCMYK),
                                                                  GString((program + "}").c_str()));
}

}  // namespace

GOVChangeRemapAltCS::GOVChangeRemapAltCS(const Libraries& libraries)
    : GOVClass({.id = 4338,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}),
      libraries_(libraries) {
  Ready();
}

void GOVChangeRemapAltCS::Fields(GOVFields& f) {
  f("UserMapping", libraries_);
  GTable<GString> lines;
  for (const GOVCMYKColorLibrary& library : libraries_) lines.Append(library.WriteTo());
  GString text = GString::FromUTF8(GOWriteTableText(lines).View());
  f(0, text);
  // When reading, the libraries are built anew from the text, so field 0 has the last word over
  // UserMapping.
  if (!f.IsReading()) return;
  libraries_.Clear();
  for (const GString& line : GOReadTableText(GBuffer(text.ToUTF8()))) libraries_.Append(GOVCMYKColorLibrary(line));
}

const GOVCMYKColorEntry* GOVChangeRemapAltCS::FindInks(const GBuffer& colorant) const {
  // For each decoding of the name the given libraries come before the process table. So a process
  // name found under an earlier decoding wins over a library entry under a later one.
  for (const GString& name : GOTextMatch::DecodeCandidates(colorant)) {
    for (const GOVCMYKColorLibrary& library : libraries_) {
      if (const Inks* const found = library.FindEntry(name)) return found;
    }
    if (const Inks* const found = GetProcessLibrary().FindEntry(name)) return found;
  }
  return nullptr;
}

GOVSpotSpaceChange::Replacement GOVChangeRemapAltCS::ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space,
                                                                  GOColorUse) {
  std::vector<const Inks*> inks;
  const GTable<GBuffer> names = space->GetColorantNames();
  for (const GBuffer& name : names) {
    inks.push_back(FindInks(name));
    // The sum for a mixture needs the inks of all its colorants, so one unknown name leaves the
    // whole space alone.
    if (!inks.back()) return {};
  }
  const GSharedObject<GOSpecialColorSpace> copy = CopySpace(*space);
  const GADoc doc = copy->GetObject().GetDoc();
  if (auto* const deviceN = copy->As<GODeviceNSpace>()) {
    if (deviceN->RemoveNChannelInfo() == GODeviceNSpace::kNotCMYK) deviceN->ConvertNChannelToDeviceN();
    for (std::size_t i = 0; i < inks.size(); ++i) {
      // The DeviceN space may describe its colorants by spaces of their own; they get the same
      // inks, so that both descriptions agree.
      const auto own = GOSpaceAs<GOSpecialColorSpace>(deviceN->GetColorantSpace(names[static_cast<std::int32_t>(i)]));
      if (own) SetInks(*own, MakeSingleTintTransform(doc, *inks[i]));
    }
    SetInks(*copy, MakeTintTransform(doc, inks));
  } else {
    SetInks(*copy, MakeSingleTintTransform(doc, *inks[0]));
  }
  return {copy->IsEqual(*space) ? nullptr : GOColorSpaceRef(copy)};
}

const GOVRegistration<GOVChangeRemapAltCS> kRegisterChangeRemapAltCS;
