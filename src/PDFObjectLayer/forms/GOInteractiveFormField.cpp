/*
 * Wraps the dictionaries of form fields: reads or creates them, joins their names along the chain
 * of parents, and checks a signature against the bytes of the opened file. For a signature,
 * CheckSignature takes the value from the dictionary, ReadRange checks which bytes it covers, and
 * IsGapContents checks the bytes left out. Only then are the covered parts joined and given to
 * GPKCS7.
 */
#include "PDFObjectLayer/forms/GOInteractiveFormField.h"

#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "EncryptionLayer/GPKCS7.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/objects/GAFind.h"

GOInteractiveFormField::GOInteractiveFormField(const GADict& dict, const GSharedObject<GOInteractiveFormField>& parent)
    : dict_(dict),
      parent_(parent),
      type_(dict.Get("FT"_name).Is(kGAName) ? dict.GetName("FT"_name).GetName() : GInternedName()),
      partialName_(GAFind<GString>(dict, "T"_name).value_or(GString())) {}

GOInteractiveFormField::GOInteractiveFormField(const GADoc& doc, const GSharedObject<GOInteractiveFormField>& parent,
                                               const GInternedName& type, const GString& partialName)
    : dict_(doc), parent_(parent), type_(type), partialName_(partialName) {
  // The links go both ways: the child names its parent, and the parent lists the child in an array
  // that is made for the first one.
  const GADict dict = GetDict();
  if (parent) {
    const GADict above = parent->GetDict();
    dict.Put("Parent"_name, above);
    if (!above.Contains("Kids"_name)) above.Put("Kids"_name, GAArray(doc, kGAIndirect));
    above.GetArray("Kids"_name).Append(dict);
  }
  dict.Put("FT"_name, GAName(doc, type));
  dict.Put("T"_name, GAString(doc, partialName));
}

// A file may have more levels of fields than there is room on the stack.
GOInteractiveFormField::~GOInteractiveFormField() {
  // Takes the chain apart in a loop where this field is the last holder. `above` keeps the parent
  // alive while its own parent moves up here; the Reset then leaves it nothing to recurse into,
  // and brings the count of the next one back to 1, which the loop tests. A parent that others
  // hold ends the loop.
  while (parent_ && parent_->GetRefCount() == 1) {
    const GSharedObject<GOInteractiveFormField> above = parent_;
    parent_ = above->parent_;
    above->parent_.Reset();
  }
}

void GOInteractiveFormField::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitObject(*this); });
}

GSharedObject<GOInteractiveFormField> GOInteractiveFormField::Clone(GACloneStrategy& strategy, const GADoc& target) {
  GAObject copy = GetDict();
  copy.ReplaceWithCopy(strategy, target);
  return GOObjectFactory::GetInstance()->GetFormField(GADict::FromObject(copy));
}

GString GOInteractiveFormField::GetQualifiedName() const {
  std::vector<const GString*> names;
  for (const GOInteractiveFormField* at = this; at; at = at->parent_.Get()) names.push_back(&at->partialName_);
  std::string name;
  for (std::size_t i = names.size(); i-- > 0;) name.append(names[i]->ToUTF8()).append(i > 0 ? "." : "");
  return GString::FromUTF8(name);
}

bool GOInteractiveFormField::IsTerminal() const {
  // Goes through the form's list for the lookup. Callers that ask about many fields pass a quicker
  // one to the overload.
  return IsTerminal(
      [&](const GAObject& object) { return GOInteractiveFormManager::IsListedField(dict_.GetDocument(), object); });
}

bool GOInteractiveFormField::IsTerminal(const std::function<bool(const GAObject&)>& isListed) const {
  const GADict dict = GetDict();
  if (!dict.IsValid()) return true;
  const GAObject kids = dict.Get("Kids"_name);
  // The first kid decides for all: when the form lists it, the kids are fields, otherwise they are
  // mere widgets. Without kids, the field counts as terminal only when it is its own widget.
  if (kids.Is(kGAArray)) return !isListed(GAArray::FromObject(kids).GetAt(0));
  const GAObject subtype = dict.Get("Subtype"_name);
  return subtype.Is(kGAName) && GAName::FromObject(subtype).Equals("Widget"_name);
}

GOSignatureField::GOSignatureField(const GADoc& doc, const GSharedObject<GOInteractiveFormField>& parent,
                                   const GString& partialName)
    : GOInteractiveFormField(doc, parent, GetFieldTypeName(), partialName) {
  // Adds its bit to the flags that are there, so that an append-only mark stays.
  GOInteractiveFormManager::SetSigFlags(
      doc, GOInteractiveFormManager::GetSigFlags(doc) | GOInteractiveFormManager::kSignaturesExist);
}

const GInternedName& GOSignatureField::GetFieldTypeName() {
  static const GInternedName name("Sig");
  return name;
}

namespace {

struct SignedRange {
  std::int64_t gap, gapEnd, end;
};

// False unless the array names the file from its start to `end`, but for a gap.
bool ReadRange(const GAArray& numbers, std::int64_t fileLength, SignedRange& range) {
  if (numbers.GetCount() != 4 || numbers.GetNumberAt(0).GetInt64() != 0) return false;
  range.gap = numbers.GetNumberAt(1).GetInt64();
  range.gapEnd = numbers.GetNumberAt(2).GetInt64();
  const std::int64_t rest = numbers.GetNumberAt(3).GetInt64();
  if (range.gap < 0 || range.gapEnd < range.gap || range.gapEnd > fileLength || rest < 0) return false;
  // Compared by subtraction, since a huge `rest` could overflow the sum. In a file of 1000 bytes,
  // [0 400 600 400] gives a gap from 400 to 600 and the end 1000.
  if (rest > fileLength - range.gapEnd) return false;
  range.end = range.gapEnd + rest;
  return true;
}

// Whether the bytes that the signature leaves out are its own value and nothing else.
bool IsGapContents(const GInStream& file, const SignedRange& range, const GBuffer& contents) {
  const std::int64_t length = range.gapEnd - range.gap;
  // Two hex digits for each byte and the two brackets are needed; the limit allows twice as many
  // digits. For 100 bytes of contents that is 202 needed and 402 allowed. It also bounds what is
  // read into memory.
  if (length < 2 || length > 4 * std::int64_t{contents.GetLength()} + 2) return false;
  GPartialInStream gap(file, range.gap, length);
  GBuffer text;
  if (ReadFully(gap, text, static_cast<std::int32_t>(length)) != length) return false;
  const std::string_view view = text.View();
  // The first '>' must be the last byte, so the gap holds one hex string and nothing after it.
  if (view.front() != '<' || view.find('>') != view.size() - 1) return false;
  GBuffer bytes;
  HexDecodeBuffer(GBuffer(view.substr(1, view.size() - 2)), bytes);
  return bytes == contents;
}

}  // namespace

GOSignatureField::State GOSignatureField::CheckSignature() const {
  const GADict dict = GetDict();
  const GAObject value = dict.IsValid() ? dict.Get("V"_name) : GAObject();
  if (!value.Is(kGADict)) return kInvalid;
  const GADict signature = GADict::FromObject(value);
  if (!signature.Get("Contents"_name).Is(kGAString) || !signature.Get("ByteRange"_name).Is(kGAArray)) return kInvalid;

  const GADoc doc = dict.GetDoc();
  GAPDFFile* const opened = doc.GetPDFFile();  // its name may be another file's by now
  if (!opened) return kInvalid;
  const std::unique_ptr<GInStream> stream = opened->OpenStreamAt(0);
  const GInStream& file = *stream;
  const std::int64_t length = opened->GetLength();
  const GBuffer contents = signature.GetString("Contents"_name).GetBytes();
  SignedRange range;
  if (!ReadRange(signature.GetArray("ByteRange"_name), length, range)) return kInvalid;
  const bool isWhole = range.end == length;
  // A signature that ends before the file does is accepted only where a revision ends; later
  // revisions then make it kChangedSince.
  if (!isWhole && doc.FindRevision(static_cast<std::uint64_t>(range.end)) < 0) return kInvalid;
  if (!IsGapContents(file, range, contents)) return kInvalid;

  // The signed data is what lies before and after the gap, read as one stream. The parts read from
  // `file`, so `stream` has to live until Verify is done.
  std::vector<GInStreamRef> parts;
  parts.emplace_back(std::make_unique<GPartialInStream>(file, 0, range.gap));
  parts.emplace_back(std::make_unique<GPartialInStream>(file, range.gapEnd, range.end - range.gapEnd));
  GInStreamConnector data(std::move(parts));
  if (!GPKCS7(data, contents).Verify()) return kInvalid;
  return isWhole ? kValid : kChangedSince;
}

GOSignatureField::State GOSignatureField::GetSignatureState() const {
  // Set beforehand, so that a check that breaks off while reading counts as invalid.
  State state = kInvalid;
  GTryReading([&] { state = CheckSignature(); });
  return state;
}
