/*
 * Carries graphics-state parameters between an ExtGState dictionary and a GOGraphicsState, in both
 * directions. For reading, ApplyToGraphicsState walks the dictionary, finds the rows of a static
 * table that match each key, and calls their functions with the value wrapped in an
 * ExtGStateValue, which converts it to the type wanted. For writing, the setters build PDF objects
 * in the dictionary's own document and put them in through small helpers. Neither side caches
 * values, so a setter's change is what the next read sees. Where two keys describe one parameter,
 * both sides must agree on which key holds.
 */
#include "PDFObjectLayer/state/GOExtGStateResource.h"

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/fonts/GOFontResource.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

namespace {

// The value of an entry, as the type that its key asks for.
struct ExtGStateValue {
  // Only a reference, so the wrapper must not outlive the object it was made from.
  const GAObject& object;

  bool Bool() const { return GABool::FromObject(object).GetValue(); }
  double Number() const { return GANumber::FromObject(object).GetDouble(); }
  std::int32_t Integer() const { return GANumber::FromObject(object).GetInteger(); }
  GInternedName Name() const { return GAName::FromObject(object).GetName(); }
  GAArray Array() const { return GAArray::FromObject(object); }
  GSharedObject<GOFunction> Function() const {
    // A null object becomes an empty handle; anything else, a name included, is left to the
    // factory to interpret.
    return object.IsNull() ? nullptr : GOObjectFactory::GetInstance()->CreateFunction(object);
  }
};

void ApplyLineCap(GOGraphicsState& state, ExtGStateValue value) {
  const std::int32_t cap = value.Integer();
  // The range is checked before the cast, so a number such as 3 leaves the present cap in place
  // instead of becoming an enum value that does not exist.
  if (cap >= kGOButtCap && cap <= kGOSquareCap) state.SetLineCap(static_cast<GOLineCap>(cap));
}

void ApplyLineJoin(GOGraphicsState& state, ExtGStateValue value) {
  const std::int32_t join = value.Integer();
  if (join >= kGOMiterJoin && join <= kGOBevelJoin) state.SetLineJoin(static_cast<GOLineJoin>(join));
}

void ApplyDashEntry(GOGraphicsState& state, ExtGStateValue value) {
  const GAArray entry = value.Array();
  // The entry nests the lengths in front of the phase: [[3 2] 1] gives the lengths 3 and 2 and the
  // phase 1. The state is touched only after both have been read.
  const GAArray array = entry.GetArrayAt(0);
  GTable<double> lengths;
  for (std::int32_t i = 0; i < array.GetCount(); ++i) lengths.Append(array.GetNumberAt(i).GetDouble());
  state.SetDash(lengths, entry.GetNumberAt(1).GetDouble());
}

// A malformed one leaves the font as it is: the page may well set another before it shows text.
void ApplyFontEntry(GOGraphicsState& state, ExtGStateValue value) {
  if (!value.object.Is(kGAArray)) return;
  const GAArray entry = value.Array();
  // Both elements are checked before either is used, so a bad size does not leave the new font
  // with the old size.
  if (!entry.GetAt(0).Is(kGADict) || !entry.GetAt(1).Is(kGANumber)) return;
  state.SetFont(GOObjectFactory::GetInstance()->GetFontResource(entry.GetDictAt(0)));
  state.SetFontSize(entry.GetNumberAt(1).GetDouble());
}

void ApplyTransfer(GOGraphicsState& state, ExtGStateValue value) {
  // Anything but an array stands for a single function; an array is read as one function for each
  // of the kTransferFunctionCount places, and elements after those are ignored.
  if (!value.object.Is(kGAArray)) return state.SetTransferFunction(value.Function());
  GOTransferFunctions functions;
  for (std::int32_t i = 0; i < GOTransparencyState::kTransferFunctionCount; ++i) {
    // The wrapper is made and used within one expression, while the temporaries it may refer to
    // still live.
    functions.Append(ExtGStateValue{value.Array().GetAt(i)}.Function());
  }
  state.SetTransferFunctions(functions);
}

void ApplyHalftonePhase(GOGraphicsState& state, ExtGStateValue value) {
  const GAArray phase = value.Array();
  const auto at = [&](std::int32_t i) {
    // Missing elements count as 0, so [5] gives the phase 5, 0 and an empty array gives 0, 0.
    return static_cast<std::int16_t>(i < phase.GetCount() ? phase.GetNumberAt(i).GetInteger() : 0);
  };
  state.SetHalftonePhase({at(0), at(1)});
}

void ApplyHalftoneOrigin(GOGraphicsState& state, ExtGStateValue value) {
  // An array of another length, or no array at all, is passed over without an error and the state
  // keeps its origin.
  if (value.object.Is(kGAArray) && value.Array().GetCount() == 2)
    state.SetHalftoneOrigin(GPoint{value.Array().GetNumberAt(0).GetDouble(), value.Array().GetNumberAt(1).GetDouble()});
}

void ApplyBlackPointCompensation(GOGraphicsState& state, ExtGStateValue value) {
  if (value.object.Is(kGAName)) state.SetBlackPointCompensation(value.Name());
}

void ApplyBlendModes(GOGraphicsState& state, ExtGStateValue value) {
  if (!value.object.Is(kGAArray)) return state.SetBlendMode(value.Name());
  const GAArray names = value.Array();
  GTable<GInternedName> modes;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) modes.Append(names.GetNameAt(i).GetName());
  state.SetBlendModes(modes);
}

void ApplySoftMask(GOGraphicsState& state, ExtGStateValue value) {
  // Whatever the name is, it clears the mask; it is not compared with None.
  if (value.object.Is(kGAName)) return state.ClearSoftMask();
  // The state hands itself to the mask here, so what earlier entries of the dictionary have set is
  // already in it.
  state.SetSoftMask(GOObjectFactory::GetInstance()->GetSoftMaskDict(GADict::FromObject(value.object)));
}

// One row ties a key to the function that applies its value. A key may have several rows, and a
// null name in the last field makes the row unconditional.
struct ExtGStateEntry {
  GInternedName key;
  void (*apply)(GOGraphicsState& state, ExtGStateValue value);
  GInternedName unless = GInternedName();  // the key that holds over this one
};

const GTable<ExtGStateEntry>& GetExtGStateEntries() {
  using State = GOGraphicsState;
  using Value = ExtGStateValue;
  constexpr auto blackGeneration = [](State& s, Value v) { s.SetBlackGeneration(v.Function()); };
  constexpr auto undercolorRemoval = [](State& s, Value v) { s.SetUndercolorRemoval(v.Function()); };
  constexpr auto fillOverprint = [](State& s, Value v) { s.SetFillOverprint(v.Bool()); };
  // OP has two rows: it sets the stroke overprint, and the fill overprint too unless op is there.
  // So OP true alone turns on both, while OP true with op false gives stroke on and fill off, in
  // whichever order the dictionary yields them. BG, UCR and TR give way to BG2, UCR2 and TR2 in
  // the same manner.
  static const GTable<ExtGStateEntry> entries = {
      {"OP"_name, [](State& s, Value v) { s.SetStrokeOverprint(v.Bool()); }},
      {"OP"_name, fillOverprint, "op"_name},
      {"op"_name, fillOverprint},
      {"OPM"_name, [](State& s, Value v) { s.SetOverprintMode(v.Integer() != 0); }},
      {"LW"_name, [](State& s, Value v) { s.SetLineWidth(v.Number()); }},
      {"LC"_name, ApplyLineCap},
      {"LJ"_name, ApplyLineJoin},
      {"ML"_name, [](State& s, Value v) { s.SetMiterLimit(v.Number()); }},
      {"FL"_name, [](State& s, Value v) { s.SetFlatness(v.Number()); }},
      {"D"_name, ApplyDashEntry},
      {"Font"_name, ApplyFontEntry},
      {"RI"_name, [](State& s, Value v) { s.SetRenderingIntent(v.Name()); }},
      {"SA"_name, [](State& s, Value v) { s.SetStrokeAdjustment(v.Bool() ? kGOAdjustmentOn : kGOAdjustmentOff); }},
      {"SM"_name, [](State& s, Value v) { s.SetSmoothness(v.Number()); }},
      {"ca"_name, [](State& s, Value v) { s.SetFillAlpha(v.Number()); }},
      {"CA"_name, [](State& s, Value v) { s.SetStrokeAlpha(v.Number()); }},
      {"AIS"_name, [](State& s, Value v) { s.SetAlphaIsShape(v.Bool()); }},
      {"BM"_name, ApplyBlendModes},
      {"TK"_name, [](State& s, Value v) { s.SetTextKnockout(v.Bool()); }},
      {"SMask"_name, ApplySoftMask},
      {"BG"_name, blackGeneration, "BG2"_name},
      {"BG2"_name, blackGeneration},
      {"UCR"_name, undercolorRemoval, "UCR2"_name},
      {"UCR2"_name, undercolorRemoval},
      {"TR"_name, ApplyTransfer, "TR2"_name},
      {"TR2"_name, ApplyTransfer},
      {"HT"_name, [](State& s, Value v) { s.SetHalftone(v.object); }},
      {"HTP"_name, ApplyHalftonePhase},
      {"HTO"_name, ApplyHalftoneOrigin},
      {"UseBlackPtComp"_name, ApplyBlackPointCompensation},
  };
  return entries;
}

// Takes the handle by value, so that CopyIntoDoc is called on this one and the result can go
// straight into Put.
GAObject PlacedIn(const GADict& dict, GAObject object) {
  object.CopyIntoDoc(dict.GetDoc());
  return object;
}

// Being const, the dictionary parameter is only a fixed handle: Put still changes the dictionary
// behind it, which is how the setters can pass the temporary from GetDictionary.
void PutBoolEntry(const GADict& dict, const GInternedName& key, bool value) {
  dict.Put(key, GABool(dict.GetDoc(), value));
}
void PutNumberEntry(const GADict& dict, const GInternedName& key, double value) {
  dict.Put(key, GANumber(dict.GetDoc(), value));
}
void PutNameEntry(const GADict& dict, const GInternedName& key, const GInternedName& value) {
  dict.Put(key, GAName(dict.GetDoc(), value));
}

// A template, so that each pair reaches GANumber in its own number type instead of being widened
// to double. Both values must have the same type for the deduction to work.
template <class Number>
void PutPairEntry(const GADict& dict, const GInternedName& key, Number first, Number second) {
  const GAArray array(dict.GetDoc());
  array.Append(GANumber(dict.GetDoc(), first));
  array.Append(GANumber(dict.GetDoc(), second));
  dict.Put(key, array);
}

// Only the second key of such a pair may say Default.
void PutFunctionEntry(const GADict& dict, const GInternedName& key, const GInternedName& secondKey,
                      const GSharedObject<GOFunction>& function) {
  if (function) {
    dict.Put(key, PlacedIn(dict, function->GetObject()));
  } else {
    PutNameEntry(dict, secondKey, "Default"_name);
  }
  // The other key has to go, because reading prefers the second one: a BG2 left from before would
  // hide a BG just written. With a function, BG stays and BG2 is removed; without one, BG2 says
  // Default and BG is removed.
  dict.Remove(function ? secondKey : key);
}

}  // namespace

void GOExtGStateResource::Register() {
  GOObjectFactory::GetCreators().extGState = [](const GAObject& object) {
    return GSharedObject<GOResource>(GMakeShared<GOExtGStateResource>(object));
  };
}

void GOExtGStateResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitExtGState(*this); });
}

GSharedObject<GOResource> GOExtGStateResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->GetExtGStateResource(GADict::FromObject(object));
}

void GOExtGStateResource::ApplyToGraphicsState(GOGraphicsState& state) const {
  const GADict dict = GetDictionary();
  const GTable<ExtGStateEntry>& known = GetExtGStateEntries();
  try {
    GADictIterator entries(dict);
    GInternedName key;
    for (GAObject value; entries.Next(key, value);) {
      if (value.IsNull()) continue;  // a reference to nothing is no entry (ISO 32000-1, 7.3.9)
      // The loop does not stop at the first match, since OP needs both of its rows. A key without
      // a row is simply skipped.
      for (const ExtGStateEntry& entry : known) {
        // The preferred key counts only when its value is not null, in line with the check above:
        // a BG2 that refers to nothing does not displace BG.
        if (entry.key != key || (!entry.unless.IsNull() && !dict.Get(entry.unless).IsNull())) continue;
        entry.apply(state, {value});
      }
    }
  } catch (const GAException&) {
    // Only a GAException is turned into this code; other exceptions pass through as they are.
    throw GOSimpleException(GOCode::kInvalidExtGState);
  }
}

// Gives 0 for an entry of the wrong type as well, where applying the dictionary would throw.
double GOExtGStateResource::GetSmoothness() const {
  const GAObject value = GetDictionary().Get("SM"_name);
  return value.Is(kGANumber) ? GANumber::FromObject(value).GetDouble() : 0;
}

// Without an op entry, this value also governs the fill overprint when the dictionary is applied;
// call SetFillOverprint too if the two should differ.
void GOExtGStateResource::SetStrokeOverprint(bool overprint) { PutBoolEntry(GetDictionary(), "OP"_name, overprint); }
void GOExtGStateResource::SetFillOverprint(bool overprint) { PutBoolEntry(GetDictionary(), "op"_name, overprint); }
// The mode goes through double, which holds every 32-bit integer exactly.
void GOExtGStateResource::SetOverprintMode(std::int32_t mode) { PutNumberEntry(GetDictionary(), "OPM"_name, mode); }
void GOExtGStateResource::SetSmoothness(double smoothness) { PutNumberEntry(GetDictionary(), "SM"_name, smoothness); }
void GOExtGStateResource::SetAlphaIsShape(bool isShape) { PutBoolEntry(GetDictionary(), "AIS"_name, isShape); }
void GOExtGStateResource::SetTextKnockout(bool knockout) { PutBoolEntry(GetDictionary(), "TK"_name, knockout); }
void GOExtGStateResource::SetStrokeAlpha(double alpha) { PutNumberEntry(GetDictionary(), "CA"_name, alpha); }
void GOExtGStateResource::SetFillAlpha(double alpha) { PutNumberEntry(GetDictionary(), "ca"_name, alpha); }

void GOExtGStateResource::SetStrokeAdjustment(GOStrokeAdjustment adjustment) {
  if (adjustment == kGOAdjustmentNotSet) {
    GetDictionary().Remove("SA"_name);
  } else if (adjustment == kGOAdjustmentOn || adjustment == kGOAdjustmentOff) {
    PutBoolEntry(GetDictionary(), "SA"_name, adjustment == kGOAdjustmentOn);
  }
}

void GOExtGStateResource::SetHalftonePhase(GOHalftonePhase phase) {
  PutPairEntry(GetDictionary(), "HTP"_name, phase.x, phase.y);
}
void GOExtGStateResource::SetHalftoneOrigin(const GPoint& origin) {
  PutPairEntry(GetDictionary(), "HTO"_name, origin.x, origin.y);
}
void GOExtGStateResource::SetBlackPointCompensation(const GInternedName& mode) {
  PutNameEntry(GetDictionary(), "UseBlackPtComp"_name, mode);
}

void GOExtGStateResource::SetHalftone(const GAObject& halftone) {
  const GADict dict = GetDictionary();
  if (halftone.IsNull()) return PutNameEntry(dict, "HT"_name, "Default"_name);
  dict.Put("HT"_name, PlacedIn(dict, halftone));
}

void GOExtGStateResource::SetBlackGeneration(const GSharedObject<GOFunction>& function) {
  PutFunctionEntry(GetDictionary(), "BG"_name, "BG2"_name, function);
}

void GOExtGStateResource::SetUndercolorRemoval(const GSharedObject<GOFunction>& function) {
  PutFunctionEntry(GetDictionary(), "UCR"_name, "UCR2"_name, function);
}

void GOExtGStateResource::SetTransferFunction(const GSharedObject<GOFunction>& function) {
  PutFunctionEntry(GetDictionary(), "TR"_name, "TR2"_name, function);
}

void GOExtGStateResource::SetTransferFunctions(const GOTransferFunctions& functions) {
  if (functions.GetCount() <= 1) return SetTransferFunction(functions.IsEmpty() ? nullptr : functions[0]);
  // Any other count is ignored and the entries stay as they were. This comes before the search for
  // empty handles, so a table of the wrong length never turns into Default.
  if (functions.GetCount() != GOTransparencyState::kTransferFunctionCount) return;
  // Must precede the loop, which dereferences each handle.
  if (functions.Contains({})) return SetTransferFunction({});
  const GADict dict = GetDictionary();
  const GAArray array(dict.GetDoc());
  for (const GSharedObject<GOFunction>& function : functions) array.Append(PlacedIn(dict, function->GetObject()));
  dict.Put("TR"_name, array);
  dict.Remove("TR2"_name);
}

void GOExtGStateResource::SetBlendMode(const GInternedName& mode) { SetBlendModes({mode}); }

void GOExtGStateResource::SetBlendModes(const GTable<GInternedName>& modes) {
  GTable<GInternedName> written;
  // Renaming before the duplicates are dropped matters for the form written: Compatible and Normal
  // together shrink to the single name Normal, while Compatible, Normal and Multiply become an
  // array of Normal and Multiply.
  for (const GInternedName& mode : modes) written.AddUnique(mode == "Compatible"_name ? "Normal"_name : mode);
  const GADict dict = GetDictionary();
  if (written.IsEmpty()) return dict.Remove("BM"_name);
  if (written.GetCount() == 1) return PutNameEntry(dict, "BM"_name, written[0]);
  const GAArray array(dict.GetDoc());
  for (const GInternedName& mode : written) array.Append(GAName(dict.GetDoc(), mode));
  dict.Put("BM"_name, array);
}

void GOExtGStateResource::SetSoftMask(const GSharedObject<GOSoftMaskDict>& mask) {
  const GADict dict = GetDictionary();
  if (!mask) return dict.Remove("SMask"_name);
  dict.Put("SMask"_name, PlacedIn(dict, mask->GetDict()));
}

// Not the same as removing the entry: None clears the mask of the state it is applied to, whereas
// a missing entry leaves that mask alone.
void GOExtGStateResource::SetSoftMaskNone() { PutNameEntry(GetDictionary(), "SMask"_name, "None"_name); }
