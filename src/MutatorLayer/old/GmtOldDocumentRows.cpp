/*
 * Translates the old keys for the document, its info entries, security, compressed objects and
 * layers into steps of a GpetList. The settings of an item are mostly stored under the keys right
 * after its own, and those of a fix right after the key of the fix. Helpers read them into
 * conditions, rules or lists of states, which the check and the fix of an item share, so that a
 * fix acts on what the check reports. The tables at the end connect the keys with these functions.
 */
#include <optional>
#include <vector>

#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "PDFObjectActions/checks/document/GOVCheckBinding.h"
#include "PDFObjectActions/checks/document/GOVCheckComprObjStreams.h"
#include "PDFObjectActions/checks/document/GOVCheckDocEncryption.h"
#include "PDFObjectActions/checks/document/GOVCheckDocPermissions.h"
#include "PDFObjectActions/checks/document/GOVCheckDocumentFlags.h"
#include "PDFObjectActions/checks/document/GOVCheckEmbeddedCode.h"
#include "PDFObjectActions/checks/document/GOVCheckModernCompression.h"
#include "PDFObjectActions/checks/layers/GOVCheckOptionalContent.h"
#include "PDFObjectActions/checks/metadata/GOVCheckDocumentDates.h"
#include "PDFObjectActions/checks/metadata/GOVCheckTrappedFlag.h"
#include "PDFObjectActions/fixes/document/GOVChangeBinding.h"
#include "PDFObjectActions/fixes/metadata/GOVChangeDocumentDates.h"
#include "PDFObjectActions/removals/document/GOVRemoveComprObjStreams.h"

namespace {

enum OldDocumentSection : std::int32_t {
  kDocument = 1000,
  kInfo = 1001,
  kSecurity = 1002,
  kCompressedObjects = 1030,
  kLayers = 1031
};

// With the keys of its comparison and its version.
GpetVersionCondition GetVersionCondition(const GmtOldKeys& keys, std::int32_t comparison, std::int32_t version) {
  // Key 3001 is read for both versions, so the two conditions can differ only in comparison and
  // version.
  return {keys.Long(3001) == 1, keys.Long(comparison), keys.Long(version)};
}
GpetVersionCondition GetFirstVersion(const GmtOldKeys& keys) { return GetVersionCondition(keys, 3002, 3003); }
std::optional<GpetVersionCondition> GetSecondVersion(const GmtOldKeys& keys) {
  // Empty unless 3004 is on, whatever 3005 and 3006 hold. The check then leaves out its second
  // step, and the fix is handed an empty optional.
  return keys.On(3004) ? std::optional(GetVersionCondition(keys, 3005, 3006)) : std::nullopt;
}

void CheckVersion(GmtOldKeys& keys, GpetList& list) {
  GetFirstVersion(keys).AppendCheck(list);
  if (const auto second = GetSecondVersion(keys)) second->AppendCheck(list);
}

// Read by the check of the encoding, by its fix and by the fix that compresses streams, so the
// three can't disagree.
bool MustBeASCII(GmtOldKeys& keys) { return keys.Map(3009, {false, true}); }

// Tells the compression which encoding the other fix will ask for. Both the item 3008 and its fix
// 3201 must be on: with 3008 on and 3201 off the encoding is only checked, and compression must
// leave it as it is.
GpetEncoding GetFixedEncoding(GmtOldKeys& keys) {
  if (!keys.On(3008) || !keys.On(3201)) return GpetEncoding::kAsItIs;
  return MustBeASCII(keys) ? GpetEncoding::kASCII : GpetEncoding::kBinary;
}

// Any value other than 1 means the right side.
bool MustBindLeft(const GmtOldKeys& keys) { return keys.Long(3013) == 1; }

// Collects the states that are unwanted, up to three. With none of the keys on it is empty, and
// CheckTrappedState then appends nothing.
std::vector<GODocument::TrappedState> GetReportedStates(const GmtOldKeys& keys) {
  std::vector<GODocument::TrappedState> states;
  if (keys.On(3015)) states.push_back(GODocument::kTrappedUnknown);
  if (keys.On(3016)) states.push_back(GODocument::kNotTrapped);
  if (keys.On(3017)) states.push_back(GODocument::kTrapped);
  return states;
}

void CheckTrappedState(GmtOldKeys& keys, GpetList& list) {
  for (const GODocument::TrappedState state : GetReportedStates(keys)) list.Check<GOVCheckTrappedFlag>(state);
}

void CheckEncryption(GmtOldKeys& keys, GpetList& list) {
  using Type = GOVSelectByDocEncryption;
  // Pairs a key with the kind of encryption that it objects to.
  struct Unwanted {
    std::int32_t key;
    Type::Type type;
  };
  constexpr Unwanted kUnwanted[] = {{5001, Type::kNone},
                                    {5002, Type::kAcrobat4},
                                    {5003, Type::kAcrobat5},
                                    {34000, Type::kAcrobat6},
                                    {34001, Type::kAcrobat7}};
  for (const Unwanted& each : kUnwanted) {
    // Each key that is on makes a check of its own, so several kinds can be unwanted at once. 5001
    // objects to a document without encryption.
    if (keys.On(each.key)) list.Check<GOVCheckDocEncryption>(each.type, GBuffer(), /*mustBe=*/false);
  }
  // The reverse of 5001: here the document must have no encryption, hence the other value of
  // mustBe.
  if (keys.On(5004)) list.Check<GOVCheckDocEncryption>(Type::kNone, GBuffer(), /*mustBe=*/true);
}

// The key tells whether it must be granted.
template <GOVCheckDocPermissions::Permission kPermission, std::int32_t kKey>
void CheckPermission(GmtOldKeys& keys, GpetList& list) {
  // In each row that uses this, kKey is the key of the item plus one, as with 5005 and 5006.
  list.Check<GOVCheckDocPermissions>(kPermission, keys.Map(kKey, {false, true}));
}

// Rule and text follow on the key of the item, and the new text on that of the fix.
template <GOVMetadataSource::InfoType kEntry, std::int32_t kItem>
GpetInfoRule GetInfoRule(GmtOldKeys& keys) {
  // For the title, item 4000, the rule comes from 4001 and the text from 4002. The values for the
  // rule are listed with true first, the other way round from the other yes-or-no choices here, so
  // the order matters.
  return {kEntry, keys.Map(kItem + 1, {true, false}), keys.Text(kItem + 2)};
}
template <GOVMetadataSource::InfoType kEntry, std::int32_t kItem>
void CheckInfo(GmtOldKeys& keys, GpetList& list) {
  GetInfoRule<kEntry, kItem>(keys).AppendCheck(list);
}
template <GOVMetadataSource::InfoType kEntry, std::int32_t kItem, std::int32_t kFixKey>
void FixInfo(GmtOldKeys& keys, GpetList& list) {
  // Builds the very rule that CheckInfo uses, and adds the new text: for the title, whose fix has
  // the key 4200, it is read from 4201.
  GetInfoRule<kEntry, kItem>(keys).AppendFix(list, keys.Text(kFixKey + 1));
}

void SetMissingProducer(GmtOldKeys& keys, GpetList& list) {
  // 4013 holds the rule of the producer item, 4012. The fix acts for this one value and appends
  // nothing for others. It reads no new text, and there is no key for one: 4209, next to its own
  // 4208, already belongs to the fix of the creator.
  constexpr std::int32_t kIsEmpty = 2;
  if (keys.Long(4013) == kIsEmpty) GpetSetMissingProducer(list);
}

using enum GmtOldRow::Shape;
using enum GpetScope;
using Allow = GOVSelectByDocPermissions;
namespace Info = GOVMetadataSource;

constexpr GmtOldRow kDocumentFixRows[] = {
    {kFix, kDocument, 3000, 31208, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // 31209, right after the key of the fix, holds the version to set; the two conditions are
       // the same ones that CheckVersion reports on.
       GpetSetPDFVersion(list, GetFirstVersion(keys), GetSecondVersion(keys), keys.Long(31209));
     }},
    {kFix, kDocument, 3007, 3200, kAll,
     [](GmtOldKeys& keys, GpetList& list) { GpetCompressStreams(list, GetFixedEncoding(keys), keys.On(35000)); }},
    {kFix, kDocument, 3008, 3201, kOwn,
     [](GmtOldKeys& keys, GpetList& list) { GpetSetEncoding(list, MustBeASCII(keys)); }},
    {kFix, kDocument, 3012, 3202, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // Sets the binding that is wanted, whereas the check of the same item names the opposite
       // one, because it looks for documents that are wrong.
       list.Fix<GOVChangeBinding>(MustBindLeft(keys) ? GODocument::kLeftBinding : GODocument::kRightBinding);
     }},
    {kFix, kDocument, 3014, 3203, kOwn,
     [](GmtOldKeys& keys, GpetList& list) {
       // Takes the states that count as unwanted and the one to put in their place, which is
       // chosen by 3204, right after the key of the fix.
       GpetSetTrappedState(
           list, GetReportedStates(keys),
           keys.Map(3204, {GODocument::kTrappedUnknown, GODocument::kNotTrapped, GODocument::kTrapped}));
     }},
};

// Items 3010, 3011 and 3018 can only be checked; no row in kDocumentFixRows has their keys.
constexpr GmtOldRow kDocumentCheckRows[] = {
    {kCheck, kDocument, 3000, kNoOldKey, kAll, CheckVersion},
    {kCheck, kDocument, 3007, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { list.Check<GOVCheckModernCompression>(keys.On(35000)); }},
    {kCheck, kDocument, 3008, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) { GpetCheckEncoding(list, MustBeASCII(keys)); }},
    {kCheck, kDocument, 3010, kNoOldKey, kAll, GmtCheck<GOVCheckDocumentFlags, GOVSelectDocumentFlags::kFastWebView>},
    {kCheck, kDocument, 3011, kNoOldKey, kAll, GmtCheck<GOVCheckDocumentFlags, GOVSelectDocumentFlags::kNeedsRepair>},
    {kCheck, kDocument, 3012, kNoOldKey, kAll,
     [](GmtOldKeys& keys, GpetList& list) {
       // The check is given the binding to report, so it gets the reverse of what must be.
       list.Check<GOVCheckBinding>(MustBindLeft(keys) ? GODocument::kRightBinding : GODocument::kLeftBinding);
     }},
    {kCheck, kDocument, 3014, kNoOldKey, kAll, CheckTrappedState},
    {kCheck, kDocument, 3018, kNoOldKey, kAll, GmtCheck<GOVCheckDocNeedsPostScript3>},
};

// The keys of an entry stand twice in its row, once for the row and once as template arguments,
// and must match; otherwise the rule or the new text would be read from the keys of another entry.
constexpr GmtOldRow kInfoFixRows[] = {
    {kFix, kInfo, 4000, 4200, kOwn, FixInfo<Info::kTitle, 4000, 4200>},
    {kFix, kInfo, 4003, 4202, kOwn, FixInfo<Info::kSubject, 4003, 4202>},
    {kFix, kInfo, 4006, 4204, kOwn, FixInfo<Info::kAuthor, 4006, 4204>},
    {kFix, kInfo, 4009, 4206, kOwn, FixInfo<Info::kKeywords, 4009, 4206>},
    {kFix, kInfo, 4012, 4208, kOwn, SetMissingProducer},
    {kFix, kInfo, 4015, 4209, kOwn, FixInfo<Info::kCreator, 4015, 4209>},
    {kFix, kInfo, 4018, 4211, kAll, GmtFix<GOVChangeDocumentDates, GOVMetadataSource::kMostRecent>},
    {kFix, kCompressedObjects, 33002, 33103, kAll, GmtFix<GOVRemoveComprObjStreams>},
};

// The producer is checked by the same rule as the other entries, though its fix is a function of
// its own. The items on security and layers have no rows for fixes.
constexpr GmtOldRow kInfoCheckRows[] = {
    {kCheck, kInfo, 4000, kNoOldKey, kAll, CheckInfo<Info::kTitle, 4000>},
    {kCheck, kInfo, 4003, kNoOldKey, kAll, CheckInfo<Info::kSubject, 4003>},
    {kCheck, kInfo, 4006, kNoOldKey, kAll, CheckInfo<Info::kAuthor, 4006>},
    {kCheck, kInfo, 4009, kNoOldKey, kAll, CheckInfo<Info::kKeywords, 4009>},
    {kCheck, kInfo, 4012, kNoOldKey, kAll, CheckInfo<Info::kProducer, 4012>},
    {kCheck, kInfo, 4015, kNoOldKey, kAll, CheckInfo<Info::kCreator, 4015>},
    {kCheck, kInfo, 4018, kNoOldKey, kAll, GmtCheck<GOVCheckDocumentDates>},
    {kCheck, kSecurity, 5000, kNoOldKey, kAll, CheckEncryption},
    {kCheck, kSecurity, 5005, kNoOldKey, kAll, CheckPermission<Allow::kPrint, 5006>},
    {kCheck, kSecurity, 5007, kNoOldKey, kAll, CheckPermission<Allow::kPrintHighQuality, 5008>},
    {kCheck, kSecurity, 5013, kNoOldKey, kAll, CheckPermission<Allow::kEdit, 5014>},
    {kCheck, kSecurity, 5009, kNoOldKey, kAll, CheckPermission<Allow::kCopy, 5010>},
    {kCheck, kSecurity, 5015, kNoOldKey, kAll, CheckPermission<Allow::kAnnotate, 5016>},
    {kCheck, kSecurity, 5017, kNoOldKey, kAll, CheckPermission<Allow::kFillForms, 5018>},
    {kCheck, kSecurity, 5011, kNoOldKey, kAll, CheckPermission<Allow::kAccessibility, 5012>},
    {kCheck, kSecurity, 5019, kNoOldKey, kAll, CheckPermission<Allow::kAssemble, 5020>},
    {kCheck, kCompressedObjects, 33002, kNoOldKey, kAll, GmtCheck<GOVCheckComprObjStreams>},
    {kCheck, kLayers, 33003, kNoOldKey, kAll, GmtCheck<GOVCheckOptionalContent>},
};

}  // namespace

// Info and document have tables of their own, but those for info also carry the rows on compressed
// objects, and its checks those on security and layers.
constinit const GmtOldRows kGmtDocumentFixes = kDocumentFixRows;
constinit const GmtOldRows kGmtDocumentChecks = kDocumentCheckRows;
constinit const GmtOldRows kGmtInfoFixes = kInfoFixRows;
constinit const GmtOldRows kGmtInfoChecks = kInfoCheckRows;
