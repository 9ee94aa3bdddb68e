/*
 * Reports objects by how their colours are tagged with ICC profiles. All settings live in
 * `tagging_`; when they change, FieldsChanged builds a new selector from them and chooses the
 * finding text and whether soft masks are looked at. The Check methods then make a finding for
 * each object they are given and add only the word for its kind. InterpretEntry produces the older
 * texts, which have a full sentence for each kind of object.
 */
#include "PDFObjectActions/checks/colour/GOVCheckICCTag.h"

#include <algorithm>

#include "PDFObjectActions/selectors/colour/GOVSelectICCTag.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"
#include "colour/GCICCProfile.h"

namespace {

// The rows follow CheckType and the readouts follow the object number in old entries, so neither
// order may change.
struct ICCTagTexts {
  GText description, finding;
  GText readouts[3];  // text, line art, image
};

// By CheckType.
const ICCTagTexts kICCTagTexts[] = {{{410622, "Check if object is ICC tagged"},
                                     {4308470, "%ObjectType% is not tagged with an ICC profile"},
                                     {{308470, "Text is not tagged with an ICC profile"},
                                      {308471, "Line art is not tagged with an ICC profile"},
                                      {308472, "Image is not tagged with an ICC profile"}}},
                                    {{410623, "Check if object is not tagged with ICC profile %1"},
                                     {4308473, "%ObjectType% is not tagged with ICC profile %ICCProfileDescription%"},
                                     {{308473, "Text is not tagged with ICC profile %1"},
                                      {308474, "Line art is not tagged with ICC profile %1"},
                                      {308475, "Image is not tagged with ICC profile %1"}}},
                                    {{410621, "Check if object is not ICC tagged"},
                                     {4308476, "%ObjectType% is tagged with an ICC profile"},
                                     {{308476, "Text is tagged with an ICC profile"},
                                      {308477, "Line art is tagged with an ICC profile"},
                                      {308478, "Image is tagged with an ICC profile"}}}};

const GText kICCTagCheckName{410620, "Check ICC tagging"};
const GText kTagOfText{4309402, "Text"};
const GText kTagOfLineArt{4309403, "Line art"};
const GText kTagOfImage{4309581, "Image"};
const GText kTagOfShading{4309598, "Shading Object"};

// A type outside the range takes the nearest row, so a value such as 7 gives the texts of
// kNotTagged and never reads past the table.
const ICCTagTexts& TextsOfTagging(std::int32_t type) {
  return kICCTagTexts[std::clamp<std::int32_t>(type, GOVICCTagging::kTagged, GOVICCTagging::kNotTagged)];
}

}  // namespace

GOVCheckICCTag::GOVCheckICCTag(CheckType type, GOVSideMode sides, const GCICCProfileRef& profile)
    : GOVClass({.id = 3171,
                .name = kICCTagCheckName,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}),
      tagging_(type, sides, profile) {
  Ready();
}

// The selector is built from the current tagging, so it has to be replaced whenever a setting
// changes; otherwise it would go on judging by the old type or profile.
void GOVCheckICCTag::FieldsChanged() {
  SetSelector(std::make_unique<GOVSelectICCTag>(tagging_, true));
  // The finding states the opposite of what is asked for: kTagged reports objects that are not
  // tagged, kNotTagged those that are.
  SetFinding(TextsOfTagging(tagging_.type).finding);
  // What is in a soft mask isn't printed, and needs no profile.
  if (tagging_.type == GOVICCTagging::kNotTagged) {
    // A profile found in a soft mask still counts when objects must not be tagged.
    GetProcessingStrategy().AddObjectTypes(GOVKinds::kSoftMaskContent);
  } else {
    // The type can change on an existing check, so the content added for kNotTagged has to be
    // taken out again.
    GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSoftMaskContent);
  }
}

GString GOVCheckICCTag::GetDescription() const {
  // Only the description for a given profile has a place for this name. An empty name is replaced
  // there by a text for no profile, so the sentence doesn't break off.
  const GString& profile = tagging_.description;
  return TextsOfTagging(tagging_.type)
      .description.Format(profile.IsEmpty() ? GOVColorText::kNoProfile.ToString() : profile);
}

// The four methods have no condition of their own, because the selector decides which objects
// count. Each finding needs its "ObjectType", as all three finding texts start with it.
void GOVCheckICCTag::CheckPath(GOPath&) { Finding().Value("ObjectType", kTagOfLineArt); }
void GOVCheckICCTag::CheckText(GOText&) { Finding().Value("ObjectType", kTagOfText); }
void GOVCheckICCTag::CheckImageInterface(GOImageInterface&) { Finding().Value("ObjectType", kTagOfImage); }
void GOVCheckICCTag::CheckShading(GOShading&) { Finding().Value("ObjectType", kTagOfShading); }

// Type 1 with object 2 gives "Image is not tagged with ICC profile %1", filled with the name
// stored in the entry.
void GOVCheckICCTag::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kTypeTag = 16, kProfileTag = 17, kObjectTag = 19;
  const std::int32_t type = entry.GetInteger(kTypeTag), object = entry.GetInteger(kObjectTag, 0);
  // Unlike TextsOfTagging this doesn't fall back to a near row: an entry with an unknown type or
  // object gets no text here. The type is tested first, since it is used as an index in the test
  // of the object.
  if (type < 0 || type >= std::ssize(kICCTagTexts) || object < 0 || object >= std::ssize(kICCTagTexts[type].readouts))
    return;
  entry.PutAtObject(kICCTagTexts[type].readouts[object].Format(entry.GetSystemText(kProfileTag)));
}

const GOVRegistration<GOVCheckICCTag> kRegisterCheckICCTag;
