/*
 * Keeps text values in a dictionary of sections, each a dictionary of keys, and turns them into a
 * text of quoted strings and back. Setting and removing work on sections_ and raise changed_, by
 * which the derived modules decide whether to save. The outermost transaction holds a copy of
 * sections_, which comes back when no level commits. WriteTo and ReadFrom handle the frame of the
 * text and leave the pairs of each section to GPrefWriteDict and GPrefReadDict.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"

#include <utility>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

// A name to search by: points at the caller's bytes.
GBuffer Borrow(std::string_view name) {
  GBuffer result;
  result.Reference(name.data(), static_cast<std::int32_t>(name.size()), -1);
  return result;
}

GString ToText(const GBuffer& name) { return GString(name, GUTF8Encoding::GetInstance()); }

// UTF-8 has all that ASCII has, and what people put in by hand besides.
const GEncoding* GetFileEncoding(const GEncoding* encoding) {
  // Null makes the reader look for the encoding itself, and makes WriteTo take that of the system.
  return encoding == GASCIIEncoding::GetInstance() ? nullptr : encoding;
}

// A quoted text. Editors that know no UTF-8 leave bytes that are none: these count as Windows has them.
bool ReadText(GBin2TextStream& reader, GString& text) {
  const bool complete = reader.ReadQuotedString(text);
  GBuffer units;
  // In UTF-8 the byte E9 before a plain letter is invalid, so the whole string is decoded again as
  // Windows ANSI; the strings around it are not affected.
  if (!text.IsEmpty() && reader.GetEncoding()->ToUnicode(text.GetBytes(), units) == GEncoding::kInvalid) {
    text = GString(text.GetBytes(), GWinAnsiEncoding::GetInstance());
  }
  return complete;
}

}  // namespace

GSettingsInterface::~GSettingsInterface() = default;

GPrefModule::GPrefModule(const GEncoding* encoding) : encoding_(encoding) {}

GPrefModule::~GPrefModule() = default;

const GString& GPrefModule::GetValue(std::string_view section, std::string_view key) const {
  const GString* value = GetSection(section).Find(Borrow(key));
  return value ? *value : GString::EmptyString();
}

void GPrefModule::SetValue(std::string_view section, std::string_view key, const GString& value) {
  // Counts as a change even when the value was the same.
  changed_ = true;
  sections_[GBuffer(section)].Put(GBuffer(key), value);
}

bool GPrefModule::HasValue(std::string_view section, std::string_view key) const {
  return GetSection(section).Contains(Borrow(key));
}

void GPrefModule::SetCommittedValue(std::string_view section, std::string_view key, const GString& value) {
  // The value goes into the copy too, so taking back brings it along, and changedBefore_ makes the
  // module still count as changed, without which Save would skip it.
  if (snapshot_) {
    (*snapshot_)[GBuffer(section)].Put(GBuffer(key), value);
    changedBefore_ = true;
  }
  SetValue(section, key, value);
}

void GPrefModule::RemoveValue(std::string_view section, std::string_view key) {
  changed_ = true;
  if (GPrefSection* found = sections_.Find(Borrow(section))) found->Remove(Borrow(key));
}

void GPrefModule::RemoveSection(std::string_view section) {
  changed_ = true;
  sections_.Remove(Borrow(section));
}

void GPrefModule::CopyValuesFrom(const GPrefModule& other) {
  // Merges: keys that only this module has stay, and sections without keys are not brought over.
  for (const auto& section : other.sections_) {
    for (const auto& pair : section.value) SetValue(section.key.View(), pair.key.View(), pair.value);
  }
}

void GPrefModule::GetSectionNames(GTable<GBuffer>& names) const {
  for (const auto& section : sections_) names.Append(section.key);
}

void GPrefModule::GetKeyNames(std::string_view section, GTable<GBuffer>& names) const {
  for (const auto& pair : GetSection(section)) names.Append(pair.key);
}

const GPrefSection& GPrefModule::GetSection(std::string_view section) const {
  // Never destroyed, so that the reference holds at exit too; looking up does not create the
  // section.
  static const GPrefSection& none = *new GPrefSection;
  const GPrefSection* found = sections_.Find(Borrow(section));
  return found ? *found : none;
}

void GPrefModule::BeginTransaction() {
  if (++depth_ != 1) return;
  snapshot_ = std::make_unique<Sections>(sections_);
  commit_ = false;
  changedBefore_ = changed_;
}

void GPrefModule::EndTransaction(bool commit) {
  // One true at any level is enough: after two Begins, EndTransaction(true) and then
  // EndTransaction(false) keep the changes.
  commit_ = commit_ || commit;
  if (--depth_ != 0) return;
  if (!commit_) {
    sections_ = std::move(*snapshot_);
    changed_ = changedBefore_;
  }
  // A null snapshot_ tells SetCommittedValue that no transaction is open.
  snapshot_.reset();
}

void GPrefModule::WriteTo(GOutStream& target, const GEncoding* encoding) const {
  encoding = GetFileEncoding(encoding);
  GText2BinStream writer(target, encoding ? encoding : GPlatformEncoding::GetSystemEncoding());
  writer.WriteCText("#BEGINPREFS");
  writer.WriteLineEnd();
  for (const auto& section : sections_) {
    // A section without keys is therefore gone after saving and loading.
    if (section.value.IsEmpty()) continue;
    writer.WriteLineEnd();
    writer.WriteQuotedString(ToText(section.key));
    writer.WriteLineEnd();
    GPrefWriteDict(section.value, writer);
  }
  writer.WriteLineEnd();
  writer.WriteCText("#ENDPREFS");
  writer.WriteLineEnd();
}

bool GPrefModule::ReadFrom(GInStream& source, const GEncoding* encoding) {
  sections_.RemoveAll();
  GBufferedInStreamDecorator buffered(source, 1 << 14);
  GBin2TextStream reader(buffered, GetFileEncoding(encoding));
  wasUTF16_ = reader.GetEncoding() == GUnicodeEncoding::GetInstance();
  GString line;
  // An empty text counts as understood, one with another first line does not.
  if (!reader.ReadNextLine(line)) return true;
  if (!(line == GString("#BEGINPREFS"))) return false;
  for (GString name;;) {
    reader.SkipSpaces(true);
    // With an empty name a failed read is taken as the end of the sections; with some text in it,
    // as something not understood.
    if (!ReadText(reader, name)) {
      // The end mark is the last line, if there is one.
      return name.IsEmpty() &&
             (!reader.ReadNextLine(line) || (line == GString("#ENDPREFS") && !reader.ReadNextLine(line)));
    }
    const GBuffer key = GBuffer::FromStdString(name.ToUTF8());
    if (GPrefReadDict(sections_.Put(key, GPrefSection()), reader)) continue;
    // A block that broke off is dropped with the pairs it had; the other sections read before it
    // stay.
    sections_.Remove(key);
    return false;
  }
}

void GPrefMemoryModule::Load() {
  changed_ = false;
  // Before the first Save, saved_ is empty and this clears the module.
  sections_ = saved_;
}

void GPrefMemoryModule::Save() {
  if (!changed_) return;
  saved_ = sections_;
  changed_ = false;
}

bool GPrefReadDict(GPrefSection& section, GBin2TextStream& reader) {
  section.RemoveAll();
  GString line, key, value;
  if (!reader.ReadNextLine(line) || !(line == GString("#BEGINDICT"))) return false;
  for (;;) {
    reader.SkipSpaces(true);
    if (!ReadText(reader, key)) break;
    reader.SkipSpaces(false);
    if (!ReadText(reader, value)) return false;
    reader.ReadLine(line);
    // A key that comes twice keeps its last value.
    section.Put(GBuffer::FromStdString(key.ToUTF8()), value);
  }
  // Any line that begins with "#" ends the block.
  if (!key.IsEmpty() || !reader.ReadNextLine(line) || line.IsEmpty() || line.GetChar(0) != '#') return false;
  reader.ReadLine(line);
  return true;
}

void GPrefWriteDict(const GPrefSection& section, GText2BinStream& writer) {
  writer.WriteCText("#BEGINDICT");
  writer.WriteLineEnd();
  for (const auto& pair : section) {
    writer.WriteQuotedString(ToText(pair.key));
    writer.WriteCText(" ");
    writer.WriteQuotedString(pair.value);
    writer.WriteLineEnd();
  }
  writer.WriteCText("#ENDDICT");
  writer.WriteLineEnd();
}
