/*
 * Sets or removes the rendering intent of elements, one class doing both. An empty intent at
 * construction selects the removing id, and from then on Removes() looks at that id to choose the
 * name, the finding, the fields and the way old records are read. Intents are handled as names,
 * and turned into indexes into the GOVIntents tables for texts and stored codes.
 */
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderingIntent.h"

#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "PDFObjectActions/support/state/GOVIntentTexts.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kChangeIntentName{410060, "Change rendering intent"};
const GText kChangeIntentTo{410061, "Change rendering intent to %1"};
const GText kRemoveIntentName{492760, "Remove rendering intent"};
const GText kChangedIntent{4301093, "Changed rendering intent to %RequiredRenderingIntent%"};
const GText kRemovedIntent{4308499, "Removed rendering intent: %[]RemovedRenderingIntent%"};
const GText kOldChangedIntent{301093, "Changed rendering intent to %1"};
const GText kOldRemovedIntent{308499, "Removed rendering intent"};
const GText kOtherIntent{4300522, "unknown"};
// Stored codes are table indexes plus 1, so index 2 is code 3; 20 marks a name that is not in the
// table.
constexpr std::int32_t kFirstFixedIntent = 1, kOtherFixedIntent = 20;

const GText& WordOfFixedIntent(const GBuffer& name) {
  const std::int32_t index = GOVIntents::IndexOf(name);
  return index == GOVIntents::kNotStandard ? kOtherIntent : GOVIntents::kWords[index];
}

}  // namespace

// The id is settled here once; an intent read in later does not turn a change into a removal.
GOVChangeRenderingIntent::GOVChangeRenderingIntent(const GBuffer& intent)
    : GOVClass({.id = intent.IsEmpty() ? kRemoveID : kChangeID,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents}),
      intent_(intent) {
  Ready();
}

void GOVChangeRenderingIntent::Fields(GOVFields& f) {
  f("NewRenderingIntent", intent_);
  // A removal has no code to store, so the steps below are for changes only.
  if (Removes()) return;
  const std::int32_t index = GOVIntents::IndexOf(intent_);
  std::int32_t code = index == GOVIntents::kNotStandard ? kOtherFixedIntent : kFirstFixedIntent + index;
  f(1, code);
  // A known code replaces the name by the one from the table. With any other code the name read
  // above stays, which is how an intent outside the standard survives.
  if (GOVIntents::IsCode(code, kFirstFixedIntent)) intent_ = GOVIntents::NameAt(code - kFirstFixedIntent).GetText();
}

void GOVChangeRenderingIntent::FieldsChanged() {
  // Name and finding depend on the mode, so they are set here and not in the constructor's list.
  SetName(Removes() ? kRemoveIntentName : kChangeIntentName);
  SetFinding(Removes() ? kRemovedIntent : kChangedIntent);
}

GString GOVChangeRenderingIntent::GetDescription() const {
  if (Removes()) return GetName();
  const GText& word = WordOfFixedIntent(intent_);
  // The word for an intent outside the table would just be "unknown", so its own bytes are shown
  // instead.
  return kChangeIntentTo.Format(word == kOtherIntent ? GString(intent_, GPlatformEncoding::GetSystemEncoding())
                                                     : word.ToString());
}

void GOVChangeRenderingIntent::CreateMessages() { Constant("RequiredRenderingIntent", WordOfFixedIntent(intent_)); }

GOVEdit::Result GOVChangeRenderingIntent::ChangeElement(GOElement& element) {
  const GInternedName old = GOVIntents::IntentOf(element);
  // Whether an element can have an intent matters only when one is given; removal also reaches
  // elements that should have none.
  if (old.GetText() == intent_ || (!Removes() && !GOVIntents::CanHaveIntent(element))) return kUnchanged;
  // The entry in the dictionary of an inline image is taken out as well, so that it cannot
  // contradict the intent set below.
  if (element.IsKind(GOObjectKind::kInlineImage))
    static_cast<GOInlineImage&>(element).GetDictionary().Remove("Intent"_name);
  element.SetRenderingIntent(intent_.IsEmpty() ? GInternedName() : GInternedName(intent_));
  // Uses the intent saved before the change; the element no longer has it at this point.
  Finding().Value("RemovedRenderingIntent", WordOfFixedIntent(old.GetText()));
  return kChanged;
}

bool GOVChangeRenderingIntent::InterpretRecord(GrReportDataV1& data) {
  if (Removes()) {
    // A removal handles the record as a single entry, while a change goes through each of its
    // entries below.
    GOVOldEntry entry(data);
    entry.AsFixed().PutAtObject(kOldRemovedIntent.ToString());
    return entry.IsWarning();
  }
  return GOVForEachOldEntry(data, GetVisitorID(), [](GOVOldEntry& entry) {
    constexpr std::int32_t kIntentTag = 16;
    const std::int32_t code = entry.GetInteger(kIntentTag);
    // The same offset as in Fields applies: code 3 takes word 2 of the table, and a code that
    // IsCode rejects becomes "unknown".
    entry.AsFixed().PutCounted(kOldChangedIntent.Format(
        GOVIntents::IsCode(code, kFirstFixedIntent) ? GOVIntents::kOldWords[code - kFirstFixedIntent] : kOtherIntent));
  });
}

const GOVRegistration<GOVChangeRenderingIntent> kRegisterChangeRenderingIntent([](auto add) {
  add(GOIntentName::kAbsoluteColorimetric.GetText());
  add(GBuffer());
});
