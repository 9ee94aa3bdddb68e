/*
 * Keeps a stream's stored bytes and hands them out raw, decoded, copied, hashed or written.
 * GetData makes the byte source on first demand: a range of the document's file, wrapped in a
 * decrypting layer when Decrypt has noted a method. The end of that range comes from
 * MeasureInFile, which tests the dictionary's Length against the file, searches for the closing
 * keyword if it fails, and remembers the result. Decrypt has to run before the first GetData,
 * because the source is kept once it is made. Writing puts out the dictionary with the true
 * length, then the data, then the closing keyword.
 */
#include "pdf-core/native/GAStreamNativeImp.h"

#include <algorithm>
#include <cctype>
#include <cstring>
#include <sys/stat.h>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/objects/GAContainerRules.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAStream.h"
#include "pdf-core/visitors/GAFileSpecVisitors.h"

namespace {

bool IsSpace(std::uint8_t byte) { return byte == '\r' || byte == '\n' || byte == ' ' || byte == '\t' || byte == 0; }

// The size is compared first, so memcmp never reads behind the bytes at hand.
bool BeginsWith(const std::uint8_t* text, std::int32_t have, std::string_view word) {
  return have >= static_cast<std::int32_t>(word.size()) && std::memcmp(text, word.data(), word.size()) == 0;
}

// Whether the data of a stream may end here: nothing but a line end stands before the closing keyword.
bool IsEndOfData(GANativePDFFile& file, std::int64_t at) {
  std::int32_t have;
  // The 32 bytes must hold both the white space and the keyword; a keyword behind a longer gap is
  // not seen.
  const std::uint8_t* text = file.GetWindow(at, 32, have);
  while (have > 0 && IsSpace(*text)) ++text, --have;
  return BeginsWith(text, have, "endstream") || BeginsWith(text, have, "endobj");
}

// Where the header of an object begins whose "obj" stands at this place of the text; npos for any other word.
std::size_t FindHeaderOf(std::string_view text, std::size_t word) {
  // The explicit size keeps the zero byte in the set; without it the text would end before that
  // byte.
  constexpr std::string_view kSpaces("\r\n \t\f\0", 6);
  // A letter or digit behind "obj" makes it part of a longer word, such as "object".
  if (word + 3 < text.size() && std::isalnum(static_cast<unsigned char>(text[word + 3]))) return text.npos;
  std::size_t at = word;
  // Walks backwards over the generation, then the number. In "\n12 0 obj" the word is at 6, the
  // first round moves to the 0 at 4, the second to the 12 at 1, and 1 is returned.
  for (int number = 0; number < 2; ++number) {
    // When nothing is found, npos + 1 wraps to 0, so the start of the text needs no case of its
    // own.
    const std::size_t end = text.substr(0, at).find_last_not_of(kSpaces) + 1;
    const std::size_t begin = text.substr(0, end).find_last_not_of("0123456789") + 1;
    // No space before the word, as in "endobj", or no digits before the space: this is no header.
    if (end == at || begin == end) return text.npos;
    at = begin;
  }
  return at == 0 || kSpaces.find(text[at - 1]) != text.npos ? at : text.npos;
}

// Where data of unknown length must end at the latest.
struct DataEnd {
  std::int64_t position;
  bool isMarked;  // by their closing keyword; else the next object or the end of the file stands there
};

// Searches block by block for whichever comes first: a closing keyword or the header of another
// object.
DataEnd FindEndOfData(GANativePDFFile& file, std::int64_t start) {
  constexpr std::int32_t kStep = GANativePDFFile::kBlock;
  constexpr std::int32_t kOverlap = 32;
  // Blocks overlap by 32 bytes, so a keyword cut by the end of one block stands whole in the next.
  for (std::int64_t at = start; at < file.GetLength(); at += kStep - kOverlap) {
    std::int32_t have;
    const std::uint8_t* text = file.GetWindow(at, kStep, have);
    const std::string_view block(reinterpret_cast<const char*>(text), static_cast<std::size_t>(std::min(have, kStep)));
    // npos is the largest value, so the minimum is the earlier keyword, or npos when neither is
    // there.
    const std::size_t keyword = std::min(block.find("endstream"), block.find("endobj"));
    // Only an "obj" before the keyword counts. The one inside "endobj" lies three bytes behind the
    // keyword's start and so is never tried.
    for (std::size_t word = block.find("obj"); word < keyword; word = block.find("obj", word + 3)) {
      const std::size_t header = FindHeaderOf(block, word);
      if (header != block.npos) return {at + static_cast<std::int64_t>(header), false};
    }
    if (keyword != block.npos) return {at + static_cast<std::int64_t>(keyword), true};
  }
  return {file.GetLength(), false};
}

// The line end before the closing keyword is no part of the data.
std::int64_t DropLineEnd(GANativePDFFile& file, std::int64_t start, std::int64_t end) {
  std::int32_t have;
  // Looks at two bytes at most and never before the start, so empty data stay empty.
  const std::int64_t tail = std::max(start, end - 2);
  const std::uint8_t* text = file.GetWindow(tail, static_cast<std::int32_t>(end - tail), have);
  const std::int64_t count = end - tail;
  if (count > 0 && text[count - 1] == '\n') {
    // Only one line end goes: "ab\r\n" and "ab\n" both leave "ab", while "ab\n\n" keeps its first
    // line feed as data.
    --end;
    if (count > 1 && text[count - 2] == '\r') --end;
  } else if (count > 0 && text[count - 1] == '\r') {
    --end;
  }
  return end;
}

// Bytes of the document's file.
class FileData final : public GAStreamData {
 public:
  FileData(std::unique_ptr<GInStream> source, std::int64_t length) : source_(std::move(source)), length_(length) {}
  std::unique_ptr<GInStream> Open() const override {
    // Each reader gets its own clone of the source, so readers don't move each other's position.
    return std::make_unique<GPartialInStream>(source_->Clone(), 0, length_);
  }
  std::int64_t GetLength() const override { return length_; }

 private:
  std::unique_ptr<GInStream> source_;
  std::int64_t length_;
};

// Encrypted bytes that are read in the clear, while their document is loaded.
class DecryptedData final : public GAStreamData {
 public:
  DecryptedData(GSharedObject<const GAStreamData> source, GACryptMethod method, const GADocLinkRef& link,
                const GAObjRef& ref)
      : source_(std::move(source)), method_(method), link_(link), ref_(ref) {}
  std::unique_ptr<GInStream> Open() const override { return Decrypt(source_->Open()); }
  std::int64_t GetLength() const override {
    if (length_ < 0) length_ = Measure();
    return length_;
  }

 private:
  std::unique_ptr<GInStream> Decrypt(std::unique_ptr<GInStream> source) const {
    // The security is fetched from the document at each opening instead of being kept, so opening
    // fails with kNoDocument once the document is gone.
    const GAStandardSecurity* security = link_->IsAlive() ? link_->GetFactoryOrNull()->GetSecurity() : nullptr;
    if (!security) throw GAExLowLevelNative(GACode::kNoDocument);
    return security->CreateDecryptStream(std::move(source), method_, ref_.GetNumber(), ref_.generation);
  }
  // Block ciphers pad: the last two blocks alone tell how much.
  std::int64_t Measure() const {
    const std::int64_t stored = source_->GetLength();
    // If encrypting adds nothing to the length, the method doesn't pad and the stored length is
    // the answer.
    if (GAStandardSecurity::GetEncryptedLength(stored, method_) == stored) return stored;
    // With chained 16-byte blocks, the block before the last serves as start value for the last.
    // For 100 bytes, 128 are stored: 16 of start value and 112 padded. Here front is 96, the tail
    // decrypts to 4 bytes, and 96 + 4 gives 100. Data too short or not in whole blocks are
    // decrypted from the beginning and counted.
    const std::int64_t front = stored > 32 && stored % 16 == 0 ? stored - 32 : 0;
    std::unique_ptr<GInStream> tail = Decrypt(std::make_unique<GPartialInStream>(source_->Open(), front, -1));
    std::uint8_t block[4096];
    std::int64_t count = 0;
    for (std::int32_t got; (got = tail->ReadInto(block, sizeof(block))) > 0;) count += got;
    return front + count;
  }

  GSharedObject<const GAStreamData> source_;
  GACryptMethod method_;
  GADocLinkRef link_;
  GAObjRef ref_;
  mutable std::int64_t length_ = -1;
};

bool HasCryptFilter(const GADict& dict) {
  // Most streams have one filter, whose name needs no object.
  const GANativeValue* filter = GAGetNative(dict).FindRaw("Filter"_name);
  if (!filter) return false;
  if (const GInternedName* name = std::get_if<GInternedName>(filter)) return *name == "Crypt"_name;
  // An array or a reference takes the full lookup; an empty name means that there is no such
  // filter.
  return !(GAGetCryptFilter(dict) == GInternedName());
}

// A copy, for a file that has no such filters.
GADict WithoutCryptFilter(const GADict& dict) {
  // The changes go into a shallow copy, so the document's own dictionary keeps its filter.
  const GADoc doc = dict.GetDoc();
  GAShallowCloneStrategy strategy;
  GAObject copy(dict);
  copy.ReplaceWithCopy(strategy, doc);
  const GADict result = GADict::FromObject(copy);
  for (const GInternedName* key : {&"Filter"_name, &"DecodeParms"_name}) {
    const GAObject old = dict.Get(*key);
    result.Remove(*key);
    // A value that is no array belongs to the single filter and goes away entirely.
    if (!old.Is(kGAArray)) continue;
    const GAArray others(doc);
    GAArrayIterator members(GAArray::FromObject(old));
    GAObject member;
    // The first call passes over the first member. Doing this to both arrays keeps each filter at
    // the same place as its parameters: [Crypt, FlateDecode] becomes [FlateDecode].
    for (members.Next(member); members.Next(member);) {
      if (!member.IsIndirect()) member.ReplaceWithCopy(strategy, doc);
      others.Append(member);
    }
    // An array that held just the one member is left out instead of being written empty.
    if (others.GetCount() > 0) result.Put(*key, others);
  }
  return result;
}

// Validators of PDF/A don't take a carriage return alone for the end of a line here.
constexpr std::string_view kStreamEnd = "\nendstream";

// A file that shrank meanwhile must not become a damaged copy.
void WriteDataAndEnd(GInStream& data, std::int64_t length, GANativeWriter& writer) {
  const std::int64_t start = writer.GetCount();
  writer.CopyFrom(data);
  // The length already stands in the dictionary written before, so any other count would make the
  // two disagree.
  if (writer.GetCount() - start != length) throw GSimpleException(GErrorCode::kReadFailed);
  writer.Put(kStreamEnd);
}

// The path that a file specification names, seen from the document's folder.
GPathName ResolveFile(const GAObject& specification, const GPathName& document) {
  GAObject name = specification;
  bool hasFileSystem = false;
  if (specification.Is(kGADict)) {
    const GADict dict = GADict::FromObject(specification);
    // Embedded files and URLs are refused with errors of their own; any other named file system
    // gives an empty path below.
    if (dict.Contains("EF"_name)) throw GASimpleException(GACode::kEmbeddedFile);
    const GAObject system = dict.Get("FS"_name);
    if (system.Is(kGAName)) {
      if (GAName::FromObject(system).EqualsCString("URL")) throw GASimpleException(GACode::kURLFile);
      hasFileSystem = true;
    }
    name = dict.Contains("F"_name) ? dict.Get("F"_name) : dict.Get("Unix"_name);
  }
  if (!name.Is(kGAString) || hasFileSystem) return {};
  const GString text = GAString::FromObject(name).GetText();
  const std::string utf8 = text.ToUTF8();
  if (utf8.empty()) return {};
  GPathName path;
  path.SetFromURL(text);
  if (utf8[0] == '/') return path;
  const GPathName folder = document.GetParent();
  if (path.IsRelative()) {
    path = GPathName(folder, path);
    // A relative path counts only if its file exists. Otherwise the same text is read once more as
    // a path with colons.
    if (GFileSystem::FileExistsNoThrow(path)) return path;
  }
  GPathName colon;
  colon.SetFromColonPath(text);
  return colon.IsRelative() ? GPathName(folder, colon) : colon;
}

// Links are followed before the path counts.
bool IsFileIn(const GPathName& folder, const GPathName& path) {
  struct stat status;
  // With no folder set, no file is accepted. A path that stat can't reach passes, so that opening
  // it reports the error; directories and devices are refused.
  return !folder.IsEmpty() && PMacFileOps::IsInside(path, folder) &&
         (stat(path.c_str(), &status) != 0 || S_ISREG(status.st_mode));
}

}  // namespace

// Opens the file only if it lies in the folder set in the preferences. The error carries the
// stream's object number, or 0 if the stream is not a native one.
std::unique_ptr<GInStream> GAOpenExternalFile(const GADict& streamDict, const GPathName& document) {
  const GPathName path = ResolveFile(streamDict.Get("F"_name), document);
  if (IsFileIn(GPrefRegistry::GetPath("ExternalData", "Folder"), path)) return std::make_unique<GFileInStream>(path);
  GLngMessage message(GACode::kExternalFileOutside);
  const GAObjectNativeImp* stream = streamDict.GetImp()->AsNative();
  message.AddArgInteger(stream ? static_cast<std::int32_t>(stream->GetRef().GetNumber()) : 0);
  throw GLngException(message);
}

// Made once and then kept, even if the reference or the dictionary's Length changes later. Throws
// kNoDocument when the bytes would have to come from a file that is no longer there.
const GAStreamData& GAStreamNativeImp::GetData() const {
  if (!data_) {
    GANativePDFFile* file = GetFactory().GetNativeDoc().GetNativeFile();
    if (!file) throw GAExLowLevelNative(GACode::kNoDocument);
    data_ = GSharedObject<const GAStreamData>(new FileData(file->OpenStreamAt(fileOffset_), MeasureInFile(*file)));
    if (storedMethod_ != kGACryptIdentity) {
      // The key hangs on keyRef_, not on ref_, which may have been given a new number since.
      data_ = GSharedObject<const GAStreamData>(new DecryptedData(data_, storedMethod_, link_, keyRef_));
    }
  }
  return *data_;
}

std::int64_t GAStreamNativeImp::MeasureInFile(GANativePDFFile& file) const {
  if (fileLength_ < 0) {
    const GAObject length = dict_.Get("Length"_name);
    const std::int64_t given = length.Is(kGANumber) ? GANumber::FromObject(length).GetInt64() : -1;
    // Subtracting the offset, instead of adding it to the given length, keeps a huge Length from
    // overflowing. A Length that is missing or no number became -1 and fails at once.
    if (given >= 0 && given <= file.GetLength() - fileOffset_ && IsEndOfData(file, fileOffset_ + given)) {
      fileLength_ = given;
    } else {
      const DataEnd end = FindEndOfData(file, fileOffset_);
      const bool fits = given >= 0 && given <= end.position - fileOffset_;
      // A closing keyword outweighs a wrong Length: with data at 1000, Length 50 and
      // "\r\nendstream" from 1080 on, the end is found at 1082 and the result is 80. Where only
      // another object or the end of the file stops the data, a Length that fits before it is
      // kept.
      fileLength_ = fits && !end.isMarked ? given : DropLineEnd(file, fileOffset_, end.position) - fileOffset_;
    }
  }
  return fileLength_;
}

bool GAStreamNativeImp::IsCutOff() const {
  if (fileOffset_ < 0) return false;
  GANativePDFFile& file = *GetFactory().GetNativeDoc().GetNativeFile();
  // This also holds when the header of another object, not the end of the file, follows the data.
  return !IsEndOfData(file, fileOffset_ + MeasureInFile(file));
}

void GAStreamNativeImp::GetDecodedData(GBuffer& out) {
  // A few bytes can unfold to all memory. What is wanted in one piece, fonts and the like, never grows so much.
  const std::int64_t limit = (64 << 20) + 128 * GetData().GetLength();
  // The limit grows with the stored length: 1 MB of stored data may unfold to 64 + 128 = 192 MB.
  // Anything beyond is an error, not a shortened result.
  if (!GAReadAtMost(*GetInStream(true), limit, out)) throw GSimpleException(GErrorCode::kInvalidData);
}

// Undecoded bytes are those inside the PDF even if the dictionary names an external file; only
// decoded reading goes to that file.
std::unique_ptr<GInStream> GAStreamNativeImp::GetInStream(bool decoded) {
  if (!decoded) return OpenRawData();
  if (dict_.Get("F"_name).IsNull()) return OpenOwnData();
  return Decode(GAOpenExternalFile(dict_, GetFactory().GetNativeDoc().GetPathName()));
}

std::unique_ptr<GInStream> GAStreamNativeImp::OpenOwnData() { return Decode(OpenRawData()); }

// Short data have mostly come with their dictionary: asking the system again would cost more than all the rest.
std::unique_ptr<GInStream> GAStreamNativeImp::OpenRawData() const {
  // The short way is for bytes that need no decryption and have no source yet; it leaves data_
  // unset.
  const bool isPlain = !data_ && storedMethod_ == kGACryptIdentity;
  GANativePDFFile* file = isPlain ? GetFactory().GetNativeDoc().GetNativeFile() : nullptr;
  // Besides testing the size, the call to MeasureInFile sets fileLength_, which is used below.
  if (!file || MeasureInFile(*file) > GANativePDFFile::kBlock) return GetData().Open();
  GBuffer bytes;
  std::int32_t have;
  const std::int32_t length = static_cast<std::int32_t>(fileLength_);
  // The bytes are copied, so the reader doesn't depend on the file's window.
  if (const std::uint8_t* found = file->GetWindow(fileOffset_, length, have)) bytes.Append(found, length);
  return std::make_unique<GMemoryInStream>(std::move(bytes));
}

std::unique_ptr<GInStream> GAStreamNativeImp::Decode(std::unique_ptr<GInStream> raw) {
  GTable<GAFilter> filters;
  GetFilterChain(filters);
  return GADocFactory::GetInstance()->CreateDecodingChain(std::move(raw), filters);
}

void GAStreamNativeImp::GetFilterChain(GTable<GAFilter>& filters) {
  GADocFactory::GetInstance()->GetFilterChain(dict_, filters);
}

GAObject GAStreamNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  const GAObject self(this);
  GAObject known;
  // A clone made for another document is of no use here.
  if (strategy.FindClone(self, known) && known.GetDoc() == target) return known;
  const GADict dict(target);
  const GAObject length = dict_.Get("Length"_name);
  // A direct 0 takes the place of a reference to the length; WriteFront compares the entry with
  // the real length and corrects it.
  if (length.IsIndirect()) dict.Put("Length"_name, GANumber(target, 0));
  // Stored bytes never change, so a copy in the same document shares them; not those that need this object's key.
  const GAStream copy = target == GetDoc() && storedMethod_ == kGACryptIdentity
                            ? GAStream::FromObject(GetFactory().CreateStream(dict, GSharedObject(&GetData())))
                            : GAStream(target, dict, *GetData().Open(), {}, true);
  // The mapping is entered before the entries are copied, so a reference that leads back to this
  // stream finds the copy instead of cloning again.
  strategy.AddMapping(self, copy);
  // The function holds its own handles to both dictionaries, but the strategy only by reference,
  // so it must run while the strategy exists.
  strategy.FillCopy([source = GADict(dict_), copy, target, &strategy] {
    GACopyEntries(source, copy.GetDict(), strategy, target, "Length"_name);
  });
  return copy;
}

GAObject GAStreamNativeImp::ConvertKind(std::int32_t, const GADoc&, GAConversionMap& converted) {
  // The stream is entered as its own result before the throw, so the entry remains although the
  // conversion fails.
  converted.emplace(this, GAObject(this));
  throw GAExWrongObjectType();
}
bool GAStreamNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareStream(GAStream::FromObject(GAObject(this)), other);
}

// Hashes at most the first 1024 bytes, decrypted but not decoded. Streams that differ only behind
// them, or only in their dictionaries, get the same value, so equal hashes prove nothing.
std::uint32_t GAStreamNativeImp::HashData() const {
  std::uint8_t block[1024];
  const std::unique_ptr<GInStream> in = GetData().Open();
  const std::int64_t have = ReadFully(*in, block, sizeof(block));
  std::uint32_t hash = 0;
  // Rotates by four bits, then mixes in the byte: 0x12 and 0x34 give 0x12, then 0x120 ^ 0x34 =
  // 0x114.
  for (std::int64_t i = 0; i < have; ++i) hash = ((hash << 4) | (hash >> 28)) ^ block[i];
  return hash;
}
std::uint32_t GAStreamNativeImp::Hash(GAHashingStrategy& strategy) {
  const GAHashingStrategy::Level level(strategy);
  return level.IsTooDeep() ? 0 : HashData();
}

void GAStreamNativeImp::PushChildren(GATraversalStack& stack) {
  const GAObject self(this);
  // Pushed in reverse, since the last one in comes out first: begin, dictionary, end.
  stack.Append({kGAEndStream, 0, {}, self, GAObjRef::None()});
  stack.Append({kGAEnter, 0, {}, dict_, GAObjRef::None()});
  stack.Append({kGABeginStream, 0, {}, self, GAObjRef::None()});
}

// Unlike SetObjectRef, this sets the reference without the base class. In both, the dictionary
// takes the stream's reference and keyRef_ stays as it was.
void GAStreamNativeImp::SetRawRef(const GAObjRef& ref) {
  ref_ = ref;
  Dict().SetObjectRef(ref);
}
void GAStreamNativeImp::SetObjectRef(const GAObjRef& ref) {
  GAObjectNativeImp::SetObjectRef(ref);
  Dict().SetObjectRef(ref);
}
void GAStreamNativeImp::SetLink(const GADocLinkRef& link) {
  link_ = link;
  Dict().SetLink(link);
}
// A dictionary held elsewhere could still be changed from there, so it has to be exclusive, too.
bool GAStreamNativeImp::IsExclusive() const { return GAObjectNativeImp::IsExclusive() && Dict().IsExclusive(); }
void GAStreamNativeImp::ReleaseChildren() { Dict().ReleaseChildren(); }

// Whoever leaves the document's metadata in the clear often does so with those of its images, too.
bool GAStreamNativeImp::IsReadableMetadata() const {
  // Judged by the stored bytes themselves: behind an optional byte order mark and white space, the
  // text must open like XMP. Encrypted bytes would hardly do so.
  if (fileOffset_ < 0 || !(GAGetNative(dict_).FindName("Type"_name) == "Metadata"_name)) return false;
  std::int32_t have;
  const std::uint8_t* text = GetFactory().GetNativeDoc().GetNativeFile()->GetWindow(fileOffset_, 64, have);
  if (BeginsWith(text, have, "\xEF\xBB\xBF")) text += 3, have -= 3;
  while (have > 0 && IsSpace(*text)) ++text, --have;
  return BeginsWith(text, have, "<?xpacket") || BeginsWith(text, have, "<x:xmpmeta") ||
         BeginsWith(text, have, "<rdf:RDF");
}

// The stream's data are not touched here: only the method and the present reference are noted, and
// GetData decrypts later. ref_ must therefore already be the one that the file gives.
void GAStreamNativeImp::Decrypt(const GAStandardSecurity& security) {
  storedMethod_ = IsReadableMetadata() ? kGACryptIdentity : security.GetStreamMethod(dict_);
  keyRef_ = ref_;
  Dict().Decrypt(security);
}
void GAStreamNativeImp::CollectReferences(std::vector<GAObjRef>& references) const {
  Dict().CollectReferences(references);
}

void GAStreamNativeImp::WriteBody(GANativeWriter& writer) {
  const GAStandardSecurity* security = writer.GetCurrent().GetNumber() == 0 ? nullptr : writer.GetSecurity();
  const GADict dict = GetWrittenDict();
  const GACryptMethod method = security ? security->GetStreamMethod(dict) : kGACryptIdentity;
  // Plain bytes that stay plain are copied straight from the file. WriteUpToData is an argument,
  // so it has written the dictionary before WriteFromData starts.
  if (fileOffset_ >= 0 && storedMethod_ == kGACryptIdentity && method == kGACryptIdentity) {
    return WriteFromData(*GetFactory().GetNativeDoc().GetNativeFile(), WriteUpToData(writer), writer);
  }
  std::unique_ptr<GInStream> data = GetData().Open();
  if (method != kGACryptIdentity) {
    const GAObjRef& ref = writer.GetCurrent();
    // The new key hangs on the reference in the written file, so encrypted data are decrypted and
    // encrypted afresh even if the method stays the same.
    data = security->CreateEncryptStream(std::move(data), method, ref.GetNumber(), ref.generation);
  }
  // The length has to be known before the data are written, because it goes into the dictionary in
  // front of them.
  const std::int64_t length = GAStandardSecurity::GetEncryptedLength(GetData().GetLength(), method);
  WriteFront(writer, dict, length);
  WriteDataAndEnd(*data, length, writer);
}

GADict GAStreamNativeImp::GetWrittenDict() const {
  if (!HasCryptFilter(dict_)) return dict_;
  const GAStandardSecurity* security = GetFactory().GetFileSecurity();
  const bool isKnown =
      security && security->GetParams().version == 4 && security->GetStreamMethod(dict_) != kGACryptUnknown;
  // The filter stays if the document's security has version 4 and knows the method; otherwise a
  // copy without it is written, and dict_ is unchanged.
  return isKnown ? dict_ : WithoutCryptFilter(dict_);
}

void GAStreamNativeImp::WriteFront(GANativeWriter& writer, const GADict& dict, std::int64_t length) {
  const GAObject given = dict.Get("Length"_name);
  // Compared as a double, so a Length of 10.5 doesn't pass for 10. A reference is also replaced
  // when the writer wants direct lengths.
  const bool isRight = given.Is(kGANumber) && GANumber::FromObject(given).GetDouble() == static_cast<double>(length) &&
                       !(writer.HasDirectLengths() && given.IsIndirect());
  GAGetNative(dict).WriteBody(writer, isRight ? -1 : length);
  // The keyword must end with a line feed: after a carriage return alone, a reader couldn't tell
  // where the data begin.
  writer.Put("\rstream\n");
}

// Only for data that come from the file, as its offset is used unchecked. The range returned is
// what WriteFromData needs for the second half.
GAFileRange GAStreamNativeImp::WriteUpToData(GANativeWriter& writer) {
  const GAFileRange data{fileOffset_, MeasureInFile(*GetFactory().GetNativeDoc().GetNativeFile())};
  WriteFront(writer, GetWrittenDict(), data.length);
  return data;
}

void GAStreamNativeImp::WriteFromData(GANativePDFFile& file, const GAFileRange& data, GANativeWriter& writer) {
  // Long data go through a stream and have their count checked; short ones come from the file's
  // window in one piece.
  if (data.length > GANativePDFFile::kBlock) {
    GPartialInStream bytes(file.OpenStreamAt(data.offset), 0, data.length);
    return WriteDataAndEnd(bytes, data.length, writer);
  }
  std::int32_t have;
  if (const std::uint8_t* bytes = file.GetWindow(data.offset, static_cast<std::int32_t>(data.length), have)) {
    writer.Put(std::string_view(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(data.length)));
  }
  writer.Put(kStreamEnd);
}
