/*
 * Wraps an annotation's dictionary, hands its appearance streams out as content that can be
 * visited and edited, and maps subtype names to kinds and messages. LoadAppearances() builds the
 * list of appearances and keeps it until a setter resets the flag; Accept() runs a visitor over
 * that list, and SaveAppearances() has the edited ones write new streams, which it then stores
 * under "AP". While either works, the annotation is on the context stack, where an appearance
 * finds the rectangle it is placed in.
 */
#include "PDFObjectLayer/annotations/GOAnnotation.h"

#include <algorithm>
#include <string_view>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/annotations/GOAnnotationSubtypes.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAObjectUtilities.h"

GOAnnotation::GOAnnotation(const GADict& dict) : dict_(dict) {}

GOAnnotation::GOAnnotation(const GADoc& doc, const GInternedName& subtype, const GRect& rect)
    : dict_(doc, kGAIndirect), isNew_(true) {
  dict_.Put("Type"_name, GAName(doc, "Annot"_name));
  dict_.Put("Subtype"_name, GAName(doc, subtype));
  const GAArray corners(doc);
  GAWriteRectToArray(rect, corners);
  dict_.Put("Rect"_name, corners);
}

GOAnnotation::~GOAnnotation() = default;

void GOAnnotation::SetPage(GOPage* page) {
  page_ = page;
  // Only an annotation made from scratch gets a "P"; one wrapped around an existing dictionary
  // stays as it was, so giving it its page does not alter the document. A "P" that is already
  // there is kept.
  if (page && isNew_ && !dict_.Contains("P"_name)) dict_.Put("P"_name, page->GetGAObject());
}

GSharedObject<GOAnnotation> GOAnnotation::Clone(GACloneStrategy& strategy, const GADoc& target) const {
  GAObject copy = dict_;
  copy.ReplaceWithCopy(strategy, target);
  return GOObjectFactory::GetInstance()->CreateAnnotation(GADict::FromObject(copy));
}

void GOAnnotation::Accept(GOVisitor& visitor) {
  const GOContextGuard guard = GOContextGuard::GOContextGuardAnnotation(*this);
  const auto appearances = LoadAppearances(&visitor);  // a copy: the visitor may change the list
  for (const auto& appearance : appearances) appearance->ProcessContent(visitor);
  visitor.Guard([&] { visitor.VisitAnnotation(*this); });
}

const GTable<GSharedObject<GOAnnotationAppearance>>& GOAnnotation::LoadAppearances(GOVisitor* visitor) {
  if (appearancesLoaded_) return appearances_;
  if (!HasRect()) {
    // The flag stays false here, so the next call looks again and finds a rectangle set in the
    // meantime.
    appearances_.Clear();
    return appearances_;
  }
  // Whether the step went through.
  const auto attempt = [visitor](auto step) {
    try {
      step();
      return true;
    } catch (const GAException&) {
      // The bare throw passes on the exception being handled, so it works only inside this catch.
      // If the visitor's handler throws in turn, the list from before stays in place.
      if (visitor) visitor->Guard([] { throw; });
      return false;
    }
  };
  GTable<GSharedObject<GOAnnotationAppearance>> loaded;
  const auto load = [&](Appearance which, const GBuffer& state) {
    GAStream stream;
    if (!GetAppearanceStream(which, state, stream)) return;
    // An appearance that still has the same stream, look and state is taken over, not made anew,
    // so edits not yet saved survive when a setter for another one has reset the flag.
    const auto* const known = std::find_if(appearances_.begin(), appearances_.end(), [&](const auto& old) {
      return old->GetStream() == stream && old->GetWhich() == which && old->GetState() == state;
    });
    loaded.Append(known != appearances_.end() ? *known : GMakeShared<GOAnnotationAppearance>(stream, which, state));
  };
  for (const Appearance which : {kNormal, kRollover, kDown}) {
    GTable<GBuffer> states;
    if (!attempt([&] { GetAppearanceStates(which, states); })) break;  // "AP" itself is no dictionary
    // No states means a single stream, or none; the empty name lets the loop below try it once.
    // Each state is attempted by itself, so a broken one costs only itself.
    if (states.IsEmpty()) states.Append(GBuffer());
    for (const GBuffer& state : states) attempt([&] { load(which, state); });
  }
  appearances_ = std::move(loaded);
  appearancesLoaded_ = true;
  return appearances_;
}

void GOAnnotation::SaveAppearances() {
  if (std::none_of(appearances_.begin(), appearances_.end(), [](const auto& one) { return one->IsModified(); })) return;
  const GOContextGuard guard = GOContextGuard::GOContextGuardAnnotation(*this);
  const auto appearances = LoadAppearances();  // without those whose streams were replaced meanwhile
  for (const auto& appearance : appearances) {
    if (appearance->WriteBack(true)) {
      // This resets the flag, but the loop runs over its own copy of the list. The next load
      // matches the same objects again, since each already holds its new stream.
      SetAppearanceStream(appearance->GetWhich(), appearance->GetState(), appearance->GetStream());
    }
  }
}

namespace {

struct Subtype {
  std::string_view name;
  GOAnnotation::Kind kind;
  std::int32_t message;
};
constexpr Subtype kSubtypes[] = {
    {"Text", GOAnnotation::kText, 1130000},
    {"Link", GOAnnotation::kLink, 1130001},
    {"Movie", GOAnnotation::kMovie, 1130015},
    {"Sound", GOAnnotation::kSound, 1130014},
    {"FreeText", GOAnnotation::kFreeText, 1130002},
    {"Stamp", GOAnnotation::kStamp, 1130010},
    {"Line", GOAnnotation::kLine, 1130003},
    {"Square", GOAnnotation::kSquare, 1130004},
    {"Circle", GOAnnotation::kCircle, 1130005},
    {"StrikeOut", GOAnnotation::kStrikeOut, 1130009},
    {"Highlight", GOAnnotation::kHighlight, 1130006},
    {"Underline", GOAnnotation::kUnderline, 1130007},
    {"Ink", GOAnnotation::kInk, 1130011},
    {"FileAttachment", GOAnnotation::kFileAttachment, 1130013},
    {"Popup", GOAnnotation::kPopup, 1130012},
    {"TrapNet", GOAnnotation::kTrapNet, 1130018},
    {"Squiggly", GOAnnotation::kSquiggly, 1130008},
    {"PrinterMark", GOAnnotation::kPrinterMark, 1130017},
    {"Widget", GOAnnotation::kWidget, 1130016},
    {"Polygon", GOAnnotation::kPolygon, 1130020},
    {"PolyLine", GOAnnotation::kPolyLine, 1130021},
    {"Caret", GOAnnotation::kCaret, 1130022},
    {"Screen", GOAnnotation::kScreen, 1130023},
    {"Watermark", GOAnnotation::kWatermark, 1130024},
    {"3D", GOAnnotation::k3D, 1130025},
};
constexpr Subtype kCustomSubtype = {"", GOAnnotation::kCustom, 1130019};

// Compares the exact name, so "highlight" ends at kCustomSubtype with 1130019 while "Highlight"
// gets 1130006.
const Subtype& FindSubtype(std::string_view name) {
  for (const Subtype& subtype : kSubtypes) {
    if (subtype.name == name) return subtype;
  }
  return kCustomSubtype;
}

}  // namespace

GOAnnotation::Kind GOAnnotation::GetKind(const GADict& dict) {
  const GAObject subtype = dict.Get("Subtype"_name);
  return subtype.Is(kGAName) ? FindSubtype(GAName::FromObject(subtype).GetName().View()).kind : kCustom;
}

std::int32_t GOGetAnnotationKindMessage(const GBuffer& subtype) { return FindSubtype(subtype.View()).message; }

GString GOAnnotation::GetKindDisplayName(const GBuffer& subtype) {
  return LookupMessage(static_cast<std::uint32_t>(GOGetAnnotationKindMessage(subtype)));
}
