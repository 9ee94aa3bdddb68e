/*
 * Checks a document's encryption against a type, a handler name and a flag that says whether this
 * type must or must not be used. Fields reads and writes these settings, including an older form
 * that kept the type as text, and FieldsChanged then builds the selector and picks one of four
 * findings. The type also serves as index into kTypes, which gives the words for descriptions and
 * findings. InterpretEntry works apart from the settings, from the values stored in an old report
 * entry alone.
 */
#include "PDFObjectActions/checks/document/GOVCheckDocEncryption.h"

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {
namespace DocEncryption {

using Type = GOVSelectByDocEncryption::Type;

const GText kName{472200, "Check document security"};
const GText kDescription{472215, "Check document security is %1"};
const GText kUsed{4308506, "Document security is used"};
const GText kNotUsed{4309307, "No document security is used"};
const GText kWrongMethod{4308151, "Document security method %MustOrMustNotBe% %RequiredEncryptionType%"};
const GText kMethodUsed{4309306, "%RequiredEncryptionType% document security is used"};
const GText kMustBe{4308420, "must be"};
const GText kOldUsed{308506, "Document security is used"};
const GText kOldNotUsed{309307, "No document security is used"};
const GText kOldWrongMethod{308151, "Document security method %1 %2"};
const GText kOldMethodUsed{309306, "%1 document security is used"};
const GText kOldMustBe{308420, "must be"};
const GText kOldStandard{472216, "Standard"};

// The two texts have different numbers even where the words are the same, and a type may lack one
// of them: kNone has no value, and another handler no label.
struct Words {
  GText label, value;  // in the description, and in a finding
};
// By Type; the name of another handler stands in its description.
const Words kTypes[] = {
    {{472202, "None"}, {}},
    {{472203, "Acrobat 4"}, {4309416, "Acrobat 4"}},
    {{472204, "Acrobat 5"}, {4309417, "Acrobat 5"}},
    {{}, {4309420, "Custom"}},
    {{472208, "None or Acrobat 4"}, {4309421, "None or Acrobat 4"}},
    {{472209, "None or Acrobat 5"}, {4309422, "None or Acrobat 5"}},
    {{472212, "None or Standard"}, {4309425, "None or Standard"}},
    {{472217, "Unknown Standard encryption (Possibly newer version)"},
     {4309427, "Unknown Standard encryption (Possibly newer version)"}},
    {{472205, "Acrobat 6"}, {4309418, "Acrobat 6"}},
    {{472210, "None or Acrobat 6"}, {4309423, "None or Acrobat 6"}},
    {{472206, "Acrobat 7"}, {4309419, "Acrobat 7"}},
    {{472211, "None or Acrobat 7"}, {4309424, "None or Acrobat 7"}},
};

// Of the stored form. Old settings have the second and third, which nobody reads any more.
constexpr std::int32_t kTypeTag = 1, kOldNumberTag = 2, kOldNameTag = 3, kHandlerTag = 4, kMustBeTag = 5;
// Of the entries of old reports.
constexpr std::int32_t kEntryTypeTextTag = 16, kEntryFallbackTag = 17, kEntryTypeTag = 19, kEntryMustBeTag = 20;

// Old settings hold the label as it was shown, in the language of the time, so the text is
// compared with the message in each registered language.
bool IsTextInAnyLanguage(const GString& text, const GText& message) {
  for (const GString& language : GetRegisteredLanguages()) {
    if (text == LookupMessageForLanguage(language, static_cast<std::uint32_t>(message.GetNumber()))) return true;
  }
  return false;
}

}  // namespace DocEncryption
}  // namespace

// No finding is given here, as it depends on both the type and mustBe_ and is set by
// FieldsChanged.
GOVCheckDocEncryption::GOVCheckDocEncryption(Type type, const GBuffer& handler, bool mustBe)
    : GOVClass({.id = 2089,
                .name = DocEncryption::kName,
                .certify = GOVCertify::kSecurity,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .version = 3}),
      type_(type),
      handler_(handler),
      mustBe_(mustBe) {
  Ready();
}

GString GOVCheckDocEncryption::GetDescription() const {
  GString type;
  // The label of this type is empty in kTypes, so the name is decoded from the handler's bytes.
  if (type_ == Type::kOtherHandler) {
    GADecodeTextBytes(type, handler_);
  } else {
    type = DocEncryption::kTypes[type_].label.ToString();
  }
  return DocEncryption::kDescription.Format(type);
}

void GOVCheckDocEncryption::Fields(GOVFields& f) {
  // Version 1 has a text under the same tag that now holds the number of the type, so it must be
  // handled before the choice is read. Without that text the fields keep the values they have.
  if (f.IsReading() && f.GetVersion() == 1) {
    GBuffer name;
    if (f.GetSource().GetBytes(DocEncryption::kTypeTag, name)) ReadNamedType(name);
    return;
  }
  // The last value allowed is also the last row of kTypes. A new type needs a row there and a new
  // upper end here.
  f.Choice("ReqEncryptionType", DocEncryption::kTypeTag, type_, Type::kNone, Type::kNoneOrAcrobat7);
  f("ReqEncryptionName", DocEncryption::kHandlerTag, handler_);
  f("MustBeOption", DocEncryption::kMustBeTag, mustBe_);
  // The two old tags are still written, with the fixed values -1 and an empty buffer, and are not
  // read back here.
  if (f.IsWriting()) {
    f.GetTarget().SetLong(DocEncryption::kOldNumberTag, -1);
    f.GetTarget().SetBytes(DocEncryption::kOldNameTag, GBuffer(), true);
  }
}

// Turns the text of version 1 into the present fields. Only three texts are known as types; any
// other is taken as the name of a handler and kept as undecoded bytes.
void GOVCheckDocEncryption::ReadNamedType(const GBuffer& name) {
  GString text;
  GADecodeTextBytes(text, name);
  // The old form gives no such flag, so it is read as a requirement, and any earlier handler name
  // is dropped.
  mustBe_ = true;
  handler_ = GBuffer();
  if (DocEncryption::IsTextInAnyLanguage(text, DocEncryption::kTypes[Type::kNone].label)) {
    type_ = Type::kNone;
  } else if (DocEncryption::IsTextInAnyLanguage(text, DocEncryption::kTypes[Type::kNoneOrStandard].label)) {
    type_ = Type::kNoneOrStandard;
  } else if (DocEncryption::IsTextInAnyLanguage(text, DocEncryption::kOldStandard)) {
    // The old word "Standard" has no type of its own and becomes kAcrobat4.
    type_ = Type::kAcrobat4;
  } else {
    type_ = Type::kOtherHandler;
    handler_ = name;
  }
}

// Rests on the order of the types: those from kAcrobat6 on, rows 8 to 11 of kTypes, are written as
// version 3 and the earlier ones as version 2. A type put in before kAcrobat6 would shift this
// limit's meaning.
std::int32_t GOVCheckDocEncryption::WriteVersion(std::int32_t) const { return type_ >= Type::kAcrobat6 ? 3 : 2; }

void GOVCheckDocEncryption::FieldsChanged() {
  // The flag goes in negated: a type that must be used is reported where it is missing, one that
  // must not be used where it is found.
  SetSelector(std::make_unique<GOVSelectByDocEncryption>(type_, handler_, !mustBe_));
  // For kNone the sense is reversed in words: if no security must be the case, the finding is that
  // security is used.
  if (type_ == Type::kNone) {
    SetFinding(mustBe_ ? DocEncryption::kUsed : DocEncryption::kNotUsed);
  } else {
    SetFinding(mustBe_ ? DocEncryption::kWrongMethod : DocEncryption::kMethodUsed);
  }
}

void GOVCheckDocEncryption::CreateMessages() {
  // "must be" is enough, as only kWrongMethod has this placeholder and it is set only with
  // mustBe_.
  Constant("MustOrMustNotBe", DocEncryption::kMustBe);
  // Empty for kNone, whose two findings have no placeholder for it.
  Constant("RequiredEncryptionType", DocEncryption::kTypes[type_].value);
}

void GOVCheckDocEncryption::InterpretEntry(GOVOldEntry& entry) {
  const bool isEncryption = entry.GetInteger(DocEncryption::kEntryTypeTag, 0) != 0;
  const GString type = entry.GetText(DocEncryption::kEntryTypeTextTag);
  // Entries may lack the rule altogether. Then the fallback text takes its place, as the words
  // before the type or, without encryption, as the whole message.
  const bool hasRule = entry.Has(DocEncryption::kEntryMustBeTag);
  if (hasRule && !entry.GetBool(DocEncryption::kEntryMustBeTag)) {
    entry.Put(isEncryption ? DocEncryption::kOldMethodUsed.Format(type) : DocEncryption::kOldNotUsed.ToString());
    return;
  }
  const GString fallback = entry.GetText(DocEncryption::kEntryFallbackTag);
  if (isEncryption) {
    // With the rule set and the type text "Acrobat 5", this gives "Document security method must
    // be Acrobat 5".
    entry.Put(DocEncryption::kOldWrongMethod.Format(hasRule ? DocEncryption::kOldMustBe.ToString() : fallback, type));
  } else {
    entry.Put(hasRule ? DocEncryption::kOldUsed.ToString() : fallback);
  }
}

const GOVRegistration<GOVCheckDocEncryption> kRegisterCheckDocEncryption;
