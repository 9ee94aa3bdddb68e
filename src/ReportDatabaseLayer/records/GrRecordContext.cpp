/*
 * Builds the wording of a message and the list of its placeholders from a number, stored texts and
 * frame numbers. A text comes from the message table first and from the stored texts when the
 * table has none; the frames are then wrapped around it. The placeholder list is made from the
 * English wording on the first request and cached, so the three setters empty it whenever they
 * change what it is based on.
 */
#include "ReportDatabaseLayer/records/GrRecordContext.h"

#include <algorithm>
#include <string>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "ReportDatabaseLayer/values/GrContextParser.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"

namespace {

// "ExtensionID", "ExtensionID1", ...
GInternedName GetFrameKey(std::int32_t index) {
  return GInternedName("ExtensionID" + (index > 0 ? std::to_string(index) : ""));
}

}  // namespace

GrRecordContext::GrRecordContext(const GADict& stored) : number_(stored.GetNumber("StringID"_name).GetInteger()) {
  GAObject value;
  // The frames end at the first key that holds no dictionary, so a gap in the numbering cuts off
  // those after it.
  for (std::int32_t index = 0; (value = stored.Get(GetFrameKey(index))).Is(kGADict); ++index) {
    const std::unique_ptr<GrValue> frame = GrValue::CreateFromObject(value);
    if (const auto* message = frame->As<GrValueStringID>()) frames_.Append(message->GetMessageNumber());
  }
  GInternedName language;
  // Any string entry counts as a text, with its key as the language. The type test alone keeps out
  // the entries that WriteTo adds beside them: a name, a number and the dictionaries of the
  // frames.
  for (GADictIterator i(stored); i.Next(language, value);) {
    if (value.Is(kGAString)) texts_.push_back({GBuffer(language.View()), GAString::FromObject(value).GetText()});
  }
}

GADict GrRecordContext::WriteTo(const GADoc& doc) const {
  const GADict dict(doc, kGAIndirect);
  dict.Put("Type"_name, GAName(doc, "Context"_name));
  dict.Put("StringID"_name, GANumber(doc, number_));
  // The method is const, so a copy takes up the present wording and this object stays as it was.
  GrRecordContext worded = *this;
  worded.RememberTexts();
  for (const Text& text : worded.texts_) {
    const GInternedName language(text.language);
    if (!dict.Contains(language)) dict.Put(language, GAString(doc, text.text));
  }
  for (std::int32_t i = 0; i < frames_.GetCount(); ++i)
    dict.Put(GetFrameKey(i), GrValueStringID(frames_[i]).WriteTo(doc));
  return dict;
}

void GrRecordContext::SetMessageNumber(std::int32_t number) {
  // Texts stay when the number is the same, or when there was no number of 1 or more before.
  if (IsNumbered() && number != number_) texts_.clear();  // they were those of the other message
  number_ = number;
  parameters_.clear();
}

const GrRecordContext::Text* GrRecordContext::FindText(const GBuffer& language) const {
  const auto found =
      std::find_if(texts_.begin(), texts_.end(), [&](const Text& text) { return text.language == language; });
  return found == texts_.end() ? nullptr : &*found;
}

void GrRecordContext::SetText(const GBuffer& language, const GString& text) {
  if (const Text* known = FindText(language)) {
    texts_[static_cast<std::size_t>(known - texts_.data())].text = text;
  } else {
    texts_.push_back({GBuffer(language.View()), text});
  }
  parameters_.clear();
}

GString GrRecordContext::GetStoredText(const GBuffer& language) const {
  const Text* known = FindText(language);
  return known ? known->text : GString();
}

void GrRecordContext::RememberTexts() {
  if (!IsNumbered()) return;
  // A text that is already stored is not refreshed. When the current language is English, the
  // second round finds what the first one added, so no language comes twice.
  for (const GBuffer& language : {GrCurrentLanguageCode(), GrEnglishLanguageCode()}) {
    if (GString text; !FindText(language) && GrLookupMessage(language, number_, text))
      texts_.push_back({language, text});
  }
}

void GrRecordContext::SetReportContexts(const GTable<std::int32_t>& frames) {
  frames_ = frames;
  parameters_.clear();
}

GString GrRecordContext::GetOwnText(const GBuffer& language) const {
  GString text;
  return number_ != kNoMessage && GrLookupMessage(language, number_, text) ? text : GetStoredText(language);
}

GString GrRecordContext::GetMessageText(bool english) const {
  GString text = english ? GString() : GetOwnText(GrCurrentLanguageCode());
  if (text.IsEmpty()) text = GetOwnText(GrEnglishLanguageCode());
  if (text.IsEmpty() && !texts_.empty()) text = texts_.front().text;  // better than a finding without words
  return ApplyFrames(text, english);
}

GString GrRecordContext::ApplyFrames(const GString& text, bool english) const {
  GString framed = text;
  // The outermost frame is first, so the walk starts at the end. With the frames "A : %Context%"
  // and "B : %Context%", the text "T" becomes "B : T" and then "A : B : T".
  for (std::int32_t i = frames_.GetCount() - 1; i >= 0; --i) {
    GString frame;
    if (english) {
      GrLookupMessage(GrEnglishLanguageCode(), frames_[i], frame);
    } else {
      frame = LookupMessage(static_cast<std::uint32_t>(frames_[i]));
    }
    // A frame without wording is left out, and the text so far goes on to the next one.
    if (frame.IsEmpty()) continue;
    frame.ReplaceAll({{GString("%Context%"), framed}});
    framed = std::move(frame);
  }
  return framed;
}

const std::vector<GrRecordContext::Parameter>& GrRecordContext::GetParameters() const {
  // Empty can stand for "not made yet" because a finished list has at least "Instances". The
  // reference that callers get is good until a setter clears the list.
  if (!parameters_.empty()) return parameters_;
  std::vector<Parameter> found;
  GSet<GInternedName> keys;
  const auto add = [&](const GInternedName& key, GrGroupKind kind) {
    if (keys.Add(key)) found.push_back({key, kind});
  };
  GrContextParser::Parse(GetMessageText(true), add, [](const GString&) {});
  add("Instances"_name, GrGroupKind::kInstances);
  return parameters_ = std::move(found);
}

GTable<GInternedName> GrRecordContext::GetParameterKeys() const {
  GTable<GInternedName> keys;
  for (const Parameter& parameter : GetParameters()) keys.Append(parameter.key);
  return keys;
}

bool GrRecordContext::HasParameter(const GInternedName& key) const {
  const std::vector<Parameter>& all = GetParameters();
  return std::any_of(all.begin(), all.end(), [&](const Parameter& parameter) { return parameter.key == key; });
}

bool GrRecordContext::Equals(const GrRecordContext& a, const GrRecordContext& b) {
  if (a.number_ != b.number_ || a.frames_ != b.frames_) return false;
  if (a.IsNumbered()) return true;
  // Each language occurs once in a context, so equal counts and a match for each text of one side
  // are enough, whatever their order.
  return a.texts_.size() == b.texts_.size() && std::all_of(a.texts_.begin(), a.texts_.end(), [&](const Text& text) {
           const Text* other = b.FindText(text.language);
           return other && other->text == text.text;
         });
}
