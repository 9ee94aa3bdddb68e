/*
 * Adds and removes signature fields, and saves a document with a detached PKCS#7 signature. The
 * signature covers bytes of the written file, so signing takes two steps: the field gets a value
 * with placeholders of fixed size and the document is saved, then the byte range and the signature
 * are written over the placeholders in the file. If this fails, the former value and flags are put
 * back and the document is saved without the new signature. Signals tell other parts of the
 * program about the changes to fields and signatures.
 */
#include "PDFObjectLayer/forms/GODigitalSignatureSupport.h"

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "EncryptionLayer/GCryptException.h"
#include "EncryptionLayer/GPKCS12.h"
#include "EncryptionLayer/GPKCS7.h"
#include "PDFObjectLayer/annotations/GOAnnotWidget.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/forms/GOInteractiveFormManager.h"
#include "pdf-core/file/GAPDFFile.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

constexpr char kDigest[] = "SHA-256";
// Stands for each number of the byte range until the file is written; no longer number can come in its place.
constexpr std::int64_t kNumberPlaceholder = 281474976710655;

GOInteractiveFormManager& GetForms(const GADoc& doc) {
  return *GOObjectFactory::GetInstance()->GetInteractiveFormManager(doc);
}

void Post(GADocSignal signal, const GADict& field, const GAObject& value = GAObject()) {
  GSignal<GADocDigSignatureMessage>::For(signal).Emit({field.GetDoc(), field, value});
}

GBuffer Sign(GInStream& data, const GPKCS12& credential) {
  const GBuffer signature =
      GPKCS7(data, GBuffer(kDigest), credential.GetPrivateKey(), credential.GetCertificate(), {}).GetEncoded();
  // An empty encoding counts as failure, so callers get either bytes or an exception.
  if (signature.IsEmpty()) throw GCryptException(GCryptException::kEncodingFailed);
  return signature;
}

// What the next signature with this credential needs at most: they differ by a few bytes only.
std::int32_t GetContentsLength(const GPKCS12& credential) {
  GMemoryInStream nothing{GBuffer()};
  // A detached signature does not contain the data, so a trial over no data shows the size. A
  // trial of 1500 bytes reserves 1564; one of 900 would give 964 and is raised to 1200.
  return std::max(1200, Sign(nothing, credential).GetLength() + 64);
}

// Gives the field a value that has room for a signature.
void PrepareSignature(const GADict& field, const GPKCS12& credential, std::int32_t contentsLength) {
  const GADoc doc = field.GetDoc();
  // The former value is passed along with both signals, as the field no longer has it at the
  // second.
  if (const GAObject former = field.Get("V"_name); former.Is(kGADict)) {
    Post(kGAWillRemoveSignature, field, former);
    field.Remove("V"_name);
    Post(kGADidRemoveSignature, field, former);
  }
  Post(kGAWillSign, field);

  // It must be indirect, because WriteSignature finds it in the file by its byte offset.
  const GADict signature(doc, kGAIndirect);
  const GAArray range(doc);
  range.Append(GANumber(doc, 0));
  for (int i = 0; i < 3; ++i) range.Append(GANumber(doc, static_cast<double>(kNumberPlaceholder)));
  signature.Put("ByteRange"_name, range);
  // In hexadecimal form each zero byte becomes two digits, so the file gets 2 * contentsLength
  // zeros between angle brackets. WriteSignature searches for exactly this text.
  const GAString contents(doc, GBuffer(std::string(static_cast<std::size_t>(contentsLength), '\0')));
  contents.SetHex(true);
  signature.Put("Contents"_name, contents);
  signature.Put("Name"_name, GAString(doc, credential.GetCertificate().GetSubjectInfo().commonName));
  signature.Put("Type"_name, GAName(doc, "Sig"_name));
  signature.Put("SubFilter"_name, GAName(doc, "adbe.pkcs7.detached"_name));
  signature.Put("Filter"_name, GAName(doc, "Adobe.PPKLite"_name));
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  signature.Put("M"_name, GAString(doc, now));
  field.Put("V"_name, signature);
}

[[noreturn]] void ThrowNoRoom() {
  throw GCustomException(GException::kGeneral, GString("The saved file has no place for the signature"));
}

// Overwrites bytes in place. A write that stops short is treated like a missing placeholder.
void WriteAt(GAPDFFile& file, std::int64_t position, const std::string& text) {
  file.Seek(position);
  if (file.Write(GBuffer(text)) != static_cast<std::int32_t>(text.size())) ThrowNoRoom();
}

// Signs the file that the document was just saved to. Its length stays, so no offset in it changes.
void WriteSignature(const GADoc& doc, GOSignatureField& field, const GPKCS12& credential, std::int32_t contentsLength) {
  GAPDFFile* file = doc.GetPDFFile();
  const GADict dict = field.GetDict();
  if (!file || !dict.IsValid()) ThrowNoRoom();
  // The object's offset does not count what precedes the PDF header: with the header at 10 and an
  // offset of 5000, the object starts at 5010.
  const std::int64_t start =
      static_cast<std::int64_t>(doc.GetByteOffset(dict.GetDict("V"_name))) + file->GetHeaderOffset();
  GBuffer bytes;
  file->Seek(start);
  // The digits take 2 * contentsLength bytes, the rest is for the other entries of the dictionary:
  // 67936 bytes for a length of 1200. A placeholder beyond that is not found and ends the signing.
  file->Read(bytes, 2 * contentsLength + 65536);
  const std::string_view text = bytes.View();

  const std::string emptyContents = "<" + std::string(2 * static_cast<std::size_t>(contentsLength), '0') + ">";
  // Both placeholders are found by their text, so the order in which the entries were written does
  // not matter.
  const std::size_t contents = text.find(emptyContents);
  const std::size_t number = text.find(std::to_string(kNumberPlaceholder));
  if (contents == std::string_view::npos || number == std::string_view::npos) ThrowNoRoom();
  const std::size_t range = text.rfind('[', number), rangeEnd = text.find(']', number);
  if (range == std::string_view::npos || rangeEnd == std::string_view::npos) ThrowNoRoom();

  // All but the Contents string with its brackets is signed. With the string at 10000 and a length
  // of 1200, it takes 2402 bytes and ends at 12402; a file of 15000 bytes leaves a rest of 2598,
  // and the range becomes [0 10000 12402 2598].
  const std::int64_t gap = start + static_cast<std::int64_t>(contents);
  const std::int64_t gapEnd = gap + static_cast<std::int64_t>(emptyContents.size());
  const std::int64_t rest = file->GetLength() - gapEnd;
  std::string numbers = "[0 " + std::to_string(gap) + " " + std::to_string(gapEnd) + " " + std::to_string(rest) + "]";
  if (numbers.size() > rangeEnd - range + 1) ThrowNoRoom();
  // Blanks fill up the space of the old array, including its closing bracket, so that nothing
  // after it moves.
  numbers.resize(rangeEnd - range + 1, ' ');
  // The range lies within the signed bytes, so it has to be in the file before the signature is
  // made.
  WriteAt(*file, start + static_cast<std::int64_t>(range), numbers);

  // The two parts read from this stream, which therefore has to outlive them.
  const std::unique_ptr<GInStream> whole = file->OpenStreamAt(0);
  std::vector<GInStreamRef> parts;
  parts.emplace_back(std::make_unique<GPartialInStream>(*whole, 0, gap));
  parts.emplace_back(std::make_unique<GPartialInStream>(*whole, gapEnd, rest));
  GInStreamConnector data(std::move(parts));
  GBuffer digits;
  HexEncodeBuffer(Sign(data, credential), digits);
  if (digits.GetLength() > 2 * contentsLength) ThrowNoRoom();
  // Writing starts behind the opening bracket. If the signature is shorter than the space, the
  // remaining zeros stay as padding.
  WriteAt(*file, gap + 1, std::string(digits.View()));
  GFileOutStream(doc.GetPathName(), false).Sync();

  // The value in memory still has the placeholders, so it is read again before the check.
  field.ReloadValueDict();
  if (!field.VerifySignature()) throw GCryptException(GCryptException::kEncodingFailed);
}

// What a field had before it was to be signed.
class FormerValue {
 public:
  explicit FormerValue(const GADict& field)
      : value_(field.Get("V"_name)),
        number_(value_.IsIndirect() ? value_.GetObjectNumber() : 0),
        flags_(GOInteractiveFormManager::GetSigFlags(field.GetDoc())) {}

  // A save replaces all objects. Their numbers last when it only adds to the file; a signature that was there before
  // has lost its meaning in any other.
  void Restore(const GADict& field, bool isSaved, bool isIncremental) const {
    const GADoc doc = field.GetDoc();
    // Before the save the former value is still an object of this document and can be put back as
    // it is.
    if (!isSaved) {
      field.Put("V"_name, value_);
    } else if (isIncremental && number_ != 0) {
      field.Put("V"_name, doc.GetObject(number_));
    } else {
      field.Remove("V"_name);
    }
    GOInteractiveFormManager::SetSigFlags(doc, flags_);
  }

 private:
  GAObject value_;
  // 0 if there was no value or a direct one. Neither can be fetched by number after a save, so
  // Restore then removes the entry.
  std::uint32_t number_;
  std::int32_t flags_;
};

bool HasPartialName(const GAObject& field, const GString& name) {
  if (!field.Is(kGADict)) return false;
  const GAObject own = GADict::FromObject(field).Get("T"_name);
  return own.Is(kGAString) && GAString::FromObject(own).GetText() == name;
}

}  // namespace

void GODigitalSignatureSupport::AddSignatureField(const GADoc& doc, const GString& name, std::int32_t pageIndex,
                                                  const GRect& rect, const GAObject& appearance) {
  GODocument document(doc, false);
  // The page and the permission come before the first change, so an exception from either leaves
  // the form as it was.
  const GSharedObject<GOPage> page = document.GetPage(pageIndex);
  document.CheckPermission(kGOMayModify);
  GOInteractiveFormManager& forms = GetForms(doc);
  const auto field = GMakeShared<GOSignatureField>(doc, GSharedObject<GOInteractiveFormField>(), name);
  forms.AddField(field);
  const auto widget = GMakeShared<GOAnnotWidget>(doc, rect);
  if (!appearance.IsNull()) widget->GetDictionary().Put("AP"_name, appearance);
  widget->SetField(field, true);
  page->AddAnnotation(widget);
  Post(kGADidAddSignatureField, field->GetDict());
}

void GODigitalSignatureSupport::RemoveSignatureField(const GADoc& doc, const GString& name) {
  const GAArray fields = GOCachedFieldDict::GetFieldsArray(doc);
  if (!fields.IsValid()) return;
  GADict field;
  GAArrayIterator elements(fields, true);
  for (GAObject element; !field.IsValid() && elements.Next(element);) {
    // Only the field's own T is compared: a field "b" below "a" is found as "b", not as "a.b".
    if (HasPartialName(element, name)) field = GADict::FromObject(element);
  }
  if (!field.IsValid()) return;

  GODocument document(doc, false);
  document.CheckPermission(kGOMayModify);
  for (std::int32_t i = document.GetPageCount(); i-- > 0;) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    if (page->GetAnnotationCount() == 0) continue;
    for (GTableIterator annotation(page->GetAnnotations(), true); annotation.Next();) {
      const GSharedObject<GOAnnotation> candidate = annotation.Get();
      const GADict& dict = candidate->GetDictionary();
      if (candidate->GetKind() != GOAnnotation::kWidget) continue;
      // A widget can be one dictionary with its field or a kid of it; both forms are removed.
      if (dict == field || dict.Get("Parent"_name) == field) page->RemoveAnnotation(*candidate);
    }
  }
  GetForms(doc).RemoveField(field);
  // When the last field goes, so does the form dictionary, together with its SigFlags.
  if (fields.GetCount() == 0) doc.GetRoot().Remove("AcroForm"_name);
  Post(kGADidRemoveSignatureField, field);
}

// Ends in one of three ways: signed, saved again without the new signature after a logged failure,
// or left by an exception. The field, the credential and the trial signature come before the first
// change, so a missing field or a wrong pass phrase leaves nothing to restore.
void GODigitalSignatureSupport::SaveSigned(GADoc& doc, const GADocSaveParams& params, const GODocSignParams& sign) {
  GSharedObject<GOSignatureField> field;
  std::optional<FormerValue> former;
  bool isSaved = false, isSigned = false;
  const auto restore = [&] {
    // The dictionary is asked for at this point because a save replaces the objects. Without a
    // former value nothing was changed yet; the invalid dictionary returned then also suppresses
    // the kGASigningFailed signal.
    const GADict dict = former ? field->GetDict() : GADict();
    if (dict.IsValid()) former->Restore(dict, isSaved, params.IsIncremental());
    return dict;
  };
  try {
    field = GetForms(doc).FindSignatureField(sign.fieldName);
    if (!field) throw GLngException(GOCode::kSignatureFieldMissing, sign.fieldName);
    const GPKCS12 credential(sign.credential, sign.passPhrase);
    const std::int32_t contentsLength = GetContentsLength(credential);
    former.emplace(field->GetDict());
    PrepareSignature(field->GetDict(), credential, contentsLength);
    // The flag is added to those present, and FormerValue has kept the old ones.
    GOInteractiveFormManager::SetSigFlags(
        doc, GOInteractiveFormManager::GetSigFlags(doc) | GOInteractiveFormManager::kAppendOnly);
    doc.Save(params);
    // From here on Restore must no longer use the former object itself.
    isSaved = true;
    WriteSignature(doc, *field, credential, contentsLength);
    isSigned = true;
  } catch (const GAbortException&) {
    restore();
    throw;
  } catch (const GException& exception) {
    if (sign.errorLogger) sign.errorLogger->LogError(exception.GetText());
  }
  if (isSigned) {
    Post(kGADidSign, field->GetDict(), field->GetDict().Get("V"_name));
    return;
  }
  if (const GADict dict = restore(); dict.IsValid()) Post(kGASigningFailed, dict);
  // This save is outside the try block, so its failure reaches the caller.
  doc.Save(params);
}
