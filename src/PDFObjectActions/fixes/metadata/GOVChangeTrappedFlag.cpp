/*
 * Sets the trapped state of a document and words it for the description, the findings and the
 * readouts of older records. The three wordings of a state stand together in one table, and
 * FindTrappedTexts picks the row.
 */
#include "PDFObjectActions/fixes/metadata/GOVChangeTrappedFlag.h"

namespace {

// The word ends the description, the value goes into the finding, and the readout is a whole
// sentence for older records.
struct TrappedTexts {
  GText word, value, readout;
};
// The rows must follow the order of GODocument::TrappedState from kTrappedUnknown on, because the
// state's distance from it is the index.
const TrappedTexts kTrappedTexts[] = {
    {{471385, "unknown"}, {4309454, "\"Unknown\""}, {309005, "Changed trapped flag to \"Unknown\""}},
    {{471386, "true"}, {4309452, "\"True\""}, {309003, "Changed trapped flag to \"True\""}},
    {{471387, "false"}, {4309453, "\"False\""}, {309004, "Changed trapped flag to \"False\""}},
};

bool IsTrappedState(std::int32_t state) {
  return state >= GODocument::kTrappedUnknown && state <= GODocument::kNotTrapped;
}

// Any other number is written as "unknown".
const TrappedTexts& FindTrappedTexts(std::int32_t state) {
  return kTrappedTexts[IsTrappedState(state) ? state - GODocument::kTrappedUnknown : 0];
}

}  // namespace

GOVChangeTrappedFlag::GOVChangeTrappedFlag(GODocument::TrappedState state, bool onlyIfUnknown)
    : GOVClass({.id = 2049,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument}),
      state_(state),
      onlyIfUnknown_(onlyIfUnknown) {
  Ready();
}

GString GOVChangeTrappedFlag::GetDescription() const {
  return kDescription.ToString() + FindTrappedTexts(state_).word.ToString();
}

GOVEdit::Result GOVChangeTrappedFlag::ChangeDocument(GODocument& document) {
  // Info and XMP must both have the state already; if only one of them has it, the document still
  // counts as different.
  if (document.GetXMPTrappedState() == state_ && document.GetInfoTrappedState() == state_) return kUnchanged;
  // With this setting a document that already says true or false keeps its answer, even if the
  // wanted state is another.
  if (onlyIfUnknown_ && document.GetTrapped() != GODocument::kTrappedUnknown) return kUnchanged;
  document.SetTrapped(state_);
  return Changed();
}

bool GOVChangeTrappedFlag::InterpretRecord(GrReportDataV1& data) {
  constexpr std::int32_t kStateTag = 17;
  GOVOldEntry entry(data);
  const std::int32_t state = entry.GetInteger(kStateTag);
  // A number outside the range gives an empty text, as FindTrappedTexts alone would pass it off as
  // "unknown".
  entry.AsFixed().Put(IsTrappedState(state) ? FindTrappedTexts(state).readout.ToString() : GString());
  return true;
}

void GOVChangeTrappedFlag::CreateMessages() { Constant("RequiredTrappedFlag", FindTrappedTexts(state_).value); }

const GOVRegistration<GOVChangeTrappedFlag> kRegisterChangeTrappedFlag;
