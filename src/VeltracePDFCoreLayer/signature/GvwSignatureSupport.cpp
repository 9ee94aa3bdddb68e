/*
 * Finds, adds, removes and judges the signature field that guards a document's history, and
 * prepares the next save to sign it. Finding goes by rank: fields are sorted by how well their
 * name or signature marks them as the history's, and the first one is used. Adding and removing go
 * by the one name in kFieldName, so a field with another name is found but not removed.
 * RequestHistorySignature builds on this: it gets a field, tries the key, and leaves the signing
 * itself to the save.
 */
#include "VeltracePDFCoreLayer/signature/GvwSignatureSupport.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GUserMessage.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "EncryptionLayer/GPKCS12.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "VeltracePDFCoreLayer/format/Exception.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

namespace {

const GText kNotAdded{1201154, "Could not add digital signature"};
const GText kNotRemoved{1201156, "Could not remove digital signature"};

constexpr char kFieldName[] = "Norvane Preflight";
constexpr char kOldFieldName[] = "Preflight Audit Trail";
constexpr const char* kSignatureNames[] = {"Veltrace PDF 2 Signature", "Preflight Ticket Signature",
                                           "Adobe Acrobat 9 Preflight"};
constexpr char kSection[] = "VeltracePDF";

// Reads the Name entry of the signature dictionary in V. A field without such a dictionary can
// count only by its field name.
bool HasHistorySignatureName(const GOSignatureField& field) {
  const GADict dict = field.GetDict();
  const GAObject value = dict.IsValid() ? dict.Get("V"_name) : GAObject();
  const GAObject name = value.Is(kGADict) ? GADict::FromObject(value).Get("Name"_name) : GAObject();
  if (!name.Is(kGAString)) return false;
  const std::string text = GAString::FromObject(name).GetText().ToUTF8();
  return std::find(std::begin(kSignatureNames), std::end(kSignatureNames), text) != std::end(kSignatureNames);
}

// The best sign first.
enum Rank { kOwnName, kSignatureName, kOldName, kNoHistory };

// The order of the tests settles a field with two signs: one with the old field name that also
// bears a known signature name ranks as kSignatureName.
Rank GetRank(const GOSignatureField& field) {
  const std::string name = field.GetQualifiedName().ToUTF8();
  if (name == kFieldName) return kOwnName;
  if (HasHistorySignatureName(field)) return kSignatureName;
  return name == kOldFieldName ? kOldName : kNoHistory;
}

// Those of the history, the best sign first.
std::vector<GSharedObject<GOSignatureField>> GetHistoryFields(const GADoc& doc) {
  std::vector<std::pair<Rank, GSharedObject<GOSignatureField>>> ranked;
  GOInteractiveFormManager& forms = *GOObjectFactory::GetInstance()->GetInteractiveFormManager(doc);
  for (const auto& field : forms.GetFields(GOSignatureField::GetFieldTypeName(), GOInteractiveFormManager::kTerminal)) {
    auto* signature = dynamic_cast<GOSignatureField*>(field.Get());
    const Rank rank = signature ? GetRank(*signature) : kNoHistory;
    if (rank != kNoHistory) ranked.emplace_back(rank, GSharedObject<GOSignatureField>(signature));
  }
  // Stable, so that among fields of equal rank the order in which the form manager gives them
  // decides which is used.
  std::stable_sort(ranked.begin(), ranked.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
  std::vector<GSharedObject<GOSignatureField>> fields;
  for (auto& [rank, field] : ranked) fields.push_back(std::move(field));
  return fields;
}

// Standards want no annotation on a page, nor on its bleed, which may reach beyond the origin.
GRect GetPlaceBesidePage(const GADoc& doc) {
  constexpr double kDistance = 10;
  const GRect page = GODocument(doc, false).GetPage(0)->GetBox(GOPage::kMediaBox);
  // Takes the smaller of the corner and zero, less 10: a corner at 50 gives -10, one at -20 gives
  // -30. The rectangle has no size, so there is nothing to see.
  const double x = std::min(page.x0, 0.0) - kDistance, y = std::min(page.y0, 0.0) - kDistance;
  return {x, y, x, y};
}

// PDF/A-1 wants one for every field, also where there is nothing to see.
GADict MakeBlankAppearance(const GADoc& doc) {
  const GADict appearance(doc);
  appearance.Put("N"_name, GOForm::GOFormNew(doc, GRect())->GetStream());
  return appearance;
}

// Whoever works on the document may go on without what failed.
template <class Action>
void TellFailure(const GText& title, const Action& action) {
  try {
    action();
  } catch (const GAbortException&) {
    // Caught ahead of GException so that an abort gets through and is not shown as a failure.
    throw;
  } catch (const GException& exception) {
    GUserMessage::GetInstance().ShowMessage(title.ToString(), exception.GetText());
  }
}

GString GetPreference(const char* key, const char* standard) {
  return GPrefRegistry::AnyHasValue(kSection, key) ? GPrefRegistry::GetValue(kSection, key) : GString(standard);
}

}  // namespace

bool GvwSignatureSupport::IsHistorySignatureField(const GOSignatureField& field) {
  return GetRank(field) != kNoHistory;
}

GSharedObject<GOSignatureField> GvwSignatureSupport::FindHistorySignatureField(const GADoc& doc) {
  try {
    const auto fields = GetHistoryFields(doc);
    return fields.empty() ? nullptr : fields.front();
  } catch (const GAException&) {
    // A form that can't be read counts as one without such a field, and
    // FindOrCreateHistorySignatureField then goes on to try adding one.
    return nullptr;
  }
}

GSharedObject<GOSignatureField> GvwSignatureSupport::FindOrCreateHistorySignatureField(const GADoc& doc) {
  GSharedObject<GOSignatureField> field = FindHistorySignatureField(doc);
  if (field) return field;
  const GvwSuspendedEditLog suspended(doc);
  const GOOwnChangeScope own;
  TellFailure(kNotAdded, [&] {
    GODigitalSignatureSupport::AddSignatureField(doc, GString(kFieldName), 0, GetPlaceBesidePage(doc),
                                                 MakeBlankAppearance(doc));
    // Searched again to get the field object. When adding fails this is not reached, and the
    // answer stays null.
    field = FindHistorySignatureField(doc);
  });
  return field;
}

void GvwSignatureSupport::RemoveHistorySignatureField(const GADoc& doc) {
  const GvwSuspendedEditLog suspended(doc);
  TellFailure(kNotRemoved, [&] { GODigitalSignatureSupport::RemoveSignatureField(doc, GString(kFieldName)); });
}

void GvwSignatureSupport::TakeOutHistorySignatureField(const GADoc& doc) {
  const GOOwnChangeScope own;
  try {
    GODigitalSignatureSupport::RemoveSignatureField(doc, GString(kFieldName));
  } catch (const GAbortException&) {
    // An abort still ends the work; other failures pass without the message that
    // RemoveHistorySignatureField shows.
    throw;
  } catch (const GException&) {
  }
}

GvwSignatureSupport::HistorySignature GvwSignatureSupport::GetHistorySignature(const GADoc& doc) {
  HistorySignature worst;
  try {
    for (const auto& field : GetHistoryFields(doc)) {
      const GOSignatureField::State state = field->GetSignatureState();
      // One valid field settles the matter, whatever the others are.
      if (state == GOSignatureField::kValid) return {field, state};
      // Replaces the candidate unless that is kInvalid and this one is not, so kInvalid stays once
      // it is found. Among fields that are not kInvalid the later one wins.
      if (!worst.field || state == GOSignatureField::kInvalid || worst.state != GOSignatureField::kInvalid) {
        worst = {field, state};
      }
    }
  } catch (const GAException&) {
    // Drops what was found so far and gives a null field with kInvalid.
    return {};
  }
  return worst;
}

void GvwSignatureSupport::RequestHistorySignature(GODocument& document, bool usePreflightTicketKey) {
  const auto field = FindOrCreateHistorySignatureField(document.GetGADocRef());
  if (!field) return;
  GPathName folder = GPrefRegistry::GetPath(kSection, "KeyFolder");
  if (folder.IsEmpty()) folder = GFileSystem::GetSpecialFolder(kResourceFolder);
  const GPathName file(folder,
                       GPathName(usePreflightTicketKey ? "PreflightTicket_DigSigKey.p12" : "Veltrace2_DigSigKey.p12"));
  const GBuffer password(GetPreference("KeyFilePassword", "K2f71Uwep").ToUTF8());
  try {
    // Opened only to try the file and password now, ahead of the save; the object is dropped at
    // once, and the save gets the path and password.
    GPKCS12(file, password);
  } catch (const GException& exception) {
    throw VT2::Exception(VT2::Exception::kSigning, exception.GetText().ToUTF8());
  }
  GODocSignParams sign;
  // The field found may bear another name than kFieldName, so its own name is used.
  sign.SetFieldName(field->GetQualifiedName());
  sign.SetCredential(file, password);
  sign.SetRequired(true);
  document.SetSignParams(sign);
}
