/*
 * Turns user data into a PDF dictionary and back, and texts into what XML can hold. One table of
 * keys and accessors drives both directions, so the two can't disagree on a key. ToDict also
 * writes a contact line joined from phone and email, which FromDict reads back only in place of a
 * missing message. Neither of them makes texts storable; that is the work of ToStorable.
 */
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"

#include "BasicFrameworkCoreLayer/text/GXMLText.h"
#include "pdf-core/objects/GADoc.h"

namespace {

struct UserField {
  const GInternedName& key;
  GString& (*get)(GvwUserInfo&);
};

// In the order in which they are written.
const UserField (&GetUserFields())[14] {
  // The count of 14 is part of the return type: three system texts and eleven of the operator.
  // Another entry does not compile until the type says 15.
  static const UserField fields[] = {
      {"SystemLogonName"_name, [](GvwUserInfo& info) -> GString& { return info.logonName; }},
      {"SystemNetworkName"_name, [](GvwUserInfo& info) -> GString& { return info.networkName; }},
      {"SystemMacAddress"_name, [](GvwUserInfo& info) -> GString& { return info.macAddress; }},
      {"OperatorUserName"_name, [](GvwUserInfo& info) -> GString& { return info.userName; }},
      {"OperatorDepartment"_name, [](GvwUserInfo& info) -> GString& { return info.department; }},
      {"OperatorMessage"_name, [](GvwUserInfo& info) -> GString& { return info.message; }},
      {"OperatorStreet"_name, [](GvwUserInfo& info) -> GString& { return info.street; }},
      {"OperatorCity"_name, [](GvwUserInfo& info) -> GString& { return info.city; }},
      {"OperatorState"_name, [](GvwUserInfo& info) -> GString& { return info.state; }},
      {"OperatorCountry"_name, [](GvwUserInfo& info) -> GString& { return info.country; }},
      {"OperatorPhone"_name, [](GvwUserInfo& info) -> GString& { return info.phone; }},
      {"OperatorFax"_name, [](GvwUserInfo& info) -> GString& { return info.fax; }},
      {"OperatorEmail"_name, [](GvwUserInfo& info) -> GString& { return info.email; }},
      {"OperatorPostalCode"_name, [](GvwUserInfo& info) -> GString& { return info.postalCode; }},
  };
  return fields;
}

bool GetUserText(const GADict& dict, const GInternedName& key, GString& text) {
  const GAObject value = dict.Get(key);
  // A missing key or a value of another type empties the text, so nothing from before is left in
  // it.
  text = value.Is(kGAString) ? GAString::FromObject(value).GetText() : GString();
  return value.Is(kGAString);
}

}  // namespace

GString GvwToStorable(const GString& text) { return GString::FromUTF8(GToXMLText(GMakeWhole(text).ToUTF8())); }

GvwOperatorInfo GvwOperatorInfo::ToStorable() const {
  // Works on a copy. A new text has to be added to the list below, or it would pass unchanged.
  GvwOperatorInfo info(*this);
  for (GString* text : {&info.userName, &info.department, &info.street, &info.city, &info.state, &info.country,
                        &info.phone, &info.fax, &info.email, &info.message, &info.postalCode}) {
    *text = GvwToStorable(*text);
  }
  return info;
}

GAObject GvwUserInfo::ToDict(const GvwUserInfo& info, const GADoc& doc, bool keepEmpty) {
  const GADict dict(doc);
  const auto put = [&](const GInternedName& key, const GString& text) {
    if (keepEmpty || !text.IsEmpty()) dict.Put(key, GAString(doc, text));
  };
  for (const UserField& field : GetUserFields()) put(field.key, field.get(const_cast<GvwUserInfo&>(info)));
  GString contact = info.phone;
  // A phone of 123 and an email of x give 123;x, while the phone alone gives 123 without a
  // semicolon.
  if (!info.phone.IsEmpty() && !info.email.IsEmpty()) contact += GString(";");
  put("OperatorContact"_name, contact + info.email);
  // The dictionary can be empty only without keepEmpty, since otherwise all 15 keys are put.
  return dict.GetCount() > 0 ? GAObject(dict) : GANull();
}

void GvwUserInfo::FromDict(GvwUserInfo& info, const GAObject& object) {
  if (!object.Is(kGADict)) return;
  const GADict dict = GADict::FromObject(object);
  for (const UserField& field : GetUserFields()) {
    GString& text = field.get(info);
    // Older sessions have no message of their own.
    if (!GetUserText(dict, field.key, text) && &text == &info.message) {
      // Reached when OperatorMessage is missing or no string; an empty string that was stored
      // stays empty.
      GetUserText(dict, "OperatorContact"_name, text);
    }
  }
}
