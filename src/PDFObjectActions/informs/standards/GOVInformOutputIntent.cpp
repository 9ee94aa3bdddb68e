/*
 * Files one finding for each output intent of a document. An intent's entries are gathered into
 * two lists that run side by side, keys and values, and a third list names the required entries
 * that are absent. Since these findings all lie on the document, the position of the intent in the
 * document's list becomes part of the object ID.
 */
#include "PDFObjectActions/informs/standards/GOVInformOutputIntent.h"

#include <vector>

#include "PDFObjectActions/support/standards/GOVOutputProfile.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"

GOVInformOutputIntent::GOVInformOutputIntent()
    : GOVClass({.id = 4333,
                .name = kName,
                .finding = kFinding,
                .kinds = GOVKinds::kDocument,
                .category = GrCategory::kOutputIntentInfo}) {}

void GOVInformOutputIntent::InformDocument(GODocument& document) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  // The counter is a member because MakeObjectID reads it while a finding is filed. It also moves
  // past null entries, so an ID keeps the intent's place in the list.
  for (intentIndex_ = 0; intentIndex_ < intents.GetCount(); ++intentIndex_) {
    if (intents[intentIndex_]) InformIntent(*intents[intentIndex_]);
  }
}

void GOVInformOutputIntent::InformIntent(const GOOutputIntent& intent) {
  std::vector<GText> keys, missing;
  std::vector<GString> values;
  GString subtype, text;
  // The getter in the argument fills the shared text before this body runs, so the value pushed
  // belongs to the key. Both lists grow together or not at all.
  const auto note = [&](const GText& key, bool isThere) {
    if (isThere) keys.push_back(key), values.push_back(text);
    return isThere;
  };
  const bool hasSubtype = intent.GetSubtype(subtype);
  if (!hasSubtype) missing.push_back(kSubtype);
  note(kCondition, intent.GetOutputCondition(text));
  if (!note(kIdentifier, intent.GetOutputConditionIdentifier(text))) missing.push_back(kIdentifier);
  note(kRegistry, intent.GetRegistryName(text));
  note(kInformation, intent.GetInfo(text));
  const GCICCProfileRef profile = GOVGetOutputProfile(&intent);
  // Without a profile the text must be cleared, or the value of an earlier entry would pass for a
  // description.
  text = profile ? profile->GetDescription() : GString();
  note(kProfile, !text.IsEmpty());

  MarkFound();
  Finding()
      .Value("SubType", hasSubtype ? GOVValue(GBuffer::FromStdString(subtype.ToUTF8())) : GOVValue(GString()))
      .Value("Keys", keys)
      .Value("Values", values)
      .Value("RequiredEmptyKeys", missing.empty()       ? GOVValue(GString())
                                  : missing.size() == 1 ? GOVValue(missing[0])
                                                        : GOVValue(missing));
}

std::unique_ptr<GrObjectID> GOVInformOutputIntent::MakeObjectID() {
  return std::make_unique<GrUniqueObjectID>(GOVInformLogWhenRun::MakeObjectID(), intentIndex_);
}

const GOVRegistration<GOVInformOutputIntent> kRegisterInformOutputIntent;
