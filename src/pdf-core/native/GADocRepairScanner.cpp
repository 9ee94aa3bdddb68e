/*
 * Rebuilds or completes a PDF's cross-reference table by reading the file itself, for when its own
 * table is missing or damaged. The constructor scans the whole file once and notes the objects,
 * trailers and doubtful stream lengths, then drops what turned out to be stream data and sorts the
 * rest by number. The other methods work from that result. BuildXRef makes a new table from the
 * plain objects alone, and AddLostObjects fills the gaps of an existing one. Objects inside object
 * streams need the document's factory to unpack them, so AddCompressedObjects and GetCatalogRef
 * open those streams afterwards. Positions count from the start of the file here, but from the PDF
 * header in the table.
 */
#include "pdf-core/native/GADocRepairScanner.h"

#include <algorithm>
#include <string>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GTryReading.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeObjectParser.h"
#include "pdf-core/native/GARepairReaders.h"
#include "pdf-core/native/GAStreamNativeImp.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"

using Reader = GARepairObjectReader;

namespace {

// A trailer's members belong to no object.
constexpr std::uint32_t kTrailerNumber = GAObjRef::kNumberMask;

struct FoundObject {
  std::int64_t position;  // of the header, from the start of the file
  std::uint32_t number;
  std::uint16_t generation;
  Reader::Kind kind;
};

// Where the values of a trailer's entries begin; -1 for one that is missing.
struct FoundTrailer {
  std::int64_t position, root, info, id, encrypt;
};

// A stream whose length stands in another object, which may lie anywhere.
struct OpenStream {
  std::int64_t begin;
  std::int64_t end;  // by its keyword
  GAObjRef length;
};

// An object that is nothing but an integer, kept because it may be the length that an OpenStream
// waits for.
struct FoundInteger {
  GAObjRef ref;
  std::int64_t value;
};

// Numbers and positions in front of an object stream's objects.
template <class F>
void ForEachMember(const GAObject& object, F&& visit) {
  // Reads the pairs in front of the First offset and hands on each number with its index. With "12
  // 0 15 40" and N = 2, it visits 12 with index 0 and 15 with index 1. The positions are read only
  // to check them and to get past them.
  if (!object.Is(kGAStream)) return;
  const GAStream stream = GAStream::FromObject(object);
  const GAObject count = stream.GetDict().Get("N"_name), first = stream.GetDict().Get("First"_name);
  if (!count.Is(kGANumber) || !first.Is(kGANumber)) return;
  GAStreamNativeImp& native = *static_cast<GAStreamNativeImp*>(object.GetImp()->AsNative());
  const std::unique_ptr<GInStream> data = native.OpenOwnData();
  GByteSource bytes(*data);
  // Counts the bytes that may still be read. A wrong First can neither make it negative nor lead
  // beyond the limit for object streams.
  std::int64_t left =
      std::clamp<std::int64_t>(GANumber::FromObject(first).GetInt64(), 0, native.GetObjectStreamLimit());
  const auto isSpace = [](int byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r') || byte == 0; };
  // False for anything else: damaged data must not hide objects that stand elsewhere.
  const auto readNumber = [&](std::int64_t& value) {
    int byte = ' ';
    while (isSpace(byte)) byte = left-- > 0 ? bytes.Next() : -1;
    // The end of the data arrives here as -1, so a count N that is too high ends the loop instead
    // of running on.
    if (byte < '0' || byte > '9') return false;
    for (value = 0; byte >= '0' && byte <= '9'; byte = left-- > 0 ? bytes.Next() : -1) {
      // Stops growing at 2^40, so a long run of digits can't overflow; such a value is then too
      // large to pass as an object number.
      value = std::min<std::int64_t>(value * 10 + (byte - '0'), 1LL << 40);
    }
    // The byte after the digits is used up here. "12 " and a 12 at the very end are numbers, "12/"
    // is not.
    return byte < 0 || isSpace(byte);
  };
  std::int64_t number, position;
  for (std::int32_t i = 0; i < GANumber::FromObject(count).GetInteger(); ++i) {
    if (!readNumber(number) || !readNumber(position)) return;
    // A number out of range is passed over, but the index still counts it, because the index is
    // the object's place in the stream.
    if (number > 0 && number < GAObjRef::kNumberMask) visit(static_cast<std::uint32_t>(number), i);
  }
}

}  // namespace

struct GADocRepairScanner::Scan {
  Scan(GADocNativeImp& doc, GAPDFFile& file) : doc(doc), file(file), header(file.GetHeaderOffset()) {}

  void Run();
  bool ReadValue(GARepairFileWindow& window, Reader& reader);
  void ReadFoundObject(GARepairFileWindow& window, Reader& reader, const GAObjRef& ref, std::int64_t position);
  void ReadStream(GARepairFileWindow& window, const Reader& reader);
  void ReadTrailer(GARepairFileWindow& window, Reader& reader, std::int64_t position);
  void LookForBareTrailer(GARepairFileWindow& window, Reader& reader);
  void AddTrailer(const Reader& reader, std::int64_t position);
  void DropWhatLiesInStreams(const GARepairFileWindow& window);
  GAObject MakeTrailer();

  GADocNativeImp& doc;
  GAPDFFile& file;
  const std::int64_t header;
  std::vector<FoundObject> objects;  // by number and generation, each once
  // In the order of the file, so the newest is at the back, where MakeTrailer starts.
  std::vector<FoundTrailer> trailers;
  std::vector<OpenStream> openStreams;
  std::vector<FoundInteger> integers;
  std::uint32_t highestNumber = 0;  // that anything refers to
  // The last object whose value couldn't be read; a negative position means that there was none.
  // BuildXRef names it if nothing else was found.
  FoundObject unreadable{-1, 0, 0, Reader::kNone};
  bool hasWholeTrailer = false;
  // Whether the file breaks off within its last object, with no trailer after it.
  bool endsInObject = false;
  std::int64_t readableStreams = 0, unreadableStreams = 0;  // by how their Flate data begin
  // Bytes that ReadValue went back over, in total for the whole scan.
  std::int64_t readAgain = 0;
};

// Finding.

void GADocRepairScanner::Scan::Run() {
  GARepairFileWindow window(file, header);
  Reader reader(window);
  GAObjRef ref;
  std::int64_t position;
  for (;;) {
    switch (window.NextEvent(ref, position)) {
      case GARepairFileWindow::kObject:
        ReadFoundObject(window, reader, ref, position);
        break;
      case GARepairFileWindow::kTrailer:
        endsInObject = false;
        ReadTrailer(window, reader, position);
        break;
      case GARepairFileWindow::kEnd:
        // Has to come before the two steps below: it reads with the same reader, which may meet
        // higher references, and it may add a trailer that must be checked against the streams.
        if (!hasWholeTrailer) LookForBareTrailer(window, reader);
        highestNumber = std::max(highestNumber, reader.GetHighestReference());
        DropWhatLiesInStreams(window);
        return;
    }
  }
}

// Reads one value and decides where the search goes on. A value followed by "endobj" or "stream"
// is taken as it is. After any other, the window returns to where the value began, so that objects
// hidden in it are found. The result tells whether the reader's recorded values can be used.
bool GADocRepairScanner::Scan::ReadValue(GARepairFileWindow& window, Reader& reader) {
  const std::int64_t begin = window.GetPosition();
  const bool isReadable = reader.ReadObject();
  reader.SkipSpace();
  if (isReadable && (window.StartsWith("endobj") || window.StartsWith("stream")) && !reader.IsCutOff()) return true;
  // A string without an end may have swallowed sound objects. Hostile files are not read over and over for that.
  const std::int64_t end = window.GetPosition();
  readAgain += end - begin;
  // The allowance is the file's length plus 16 MiB: 20 MiB for a file of 4 MiB. Once it is spent,
  // the window stays behind the value, and the scan takes time in proportion to the file.
  if (readAgain > file.GetLength() + (1 << 24)) return isReadable;
  window.SeekTo(begin);
  if (!isReadable) return false;
  window.SkipStreamData();
  // Skipping may run past the value that was just read; nothing behind that value may be missed.
  if (window.GetPosition() > end) window.SeekTo(end);
  return true;
}

void GADocRepairScanner::Scan::ReadFoundObject(GARepairFileWindow& window, Reader& reader, const GAObjRef& ref,
                                               std::int64_t position) {
  // Stays set if the value can't be read, until a later object or trailer changes it.
  endsInObject = true;
  if (!ReadValue(window, reader)) {
    unreadable = {position, ref.GetNumber(), ref.generation, Reader::kNone};
    return;
  }
  // The kind decides who uses the object later: catalogs and object streams go to GetCatalogRef,
  // object streams to AddCompressedObjects, and a security dictionary to MakeTrailer.
  Reader::Kind type = reader.GetRecordedValue(Reader::kType).kind;
  // A catalog may have lost its type.
  if (type != Reader::kObjectStream && type != Reader::kXRefStream &&
      reader.GetRecordedValue(Reader::kPages).position >= 0) {
    type = Reader::kCatalog;
  }
  if (reader.GetRecordedValue(Reader::kFilter).kind == Reader::kSecurity) type = Reader::kSecurity;
  objects.push_back({position, ref.GetNumber(), ref.generation, type});
  // "12 0 obj 345 endobj" is kept as 345 under 12 0, and gives the length of a stream with
  // "/Length 12 0 R". It may stand behind that stream, so it is looked up only after the scan.
  if (reader.GetValue().kind == Reader::kInteger) integers.push_back({ref, reader.GetValue().integer});
  if (type == Reader::kXRefStream) {
    // The dictionary of a cross-reference stream does a trailer's work as well, so its entries are
    // noted in the same way.
    AddTrailer(reader, position);
    hasWholeTrailer = true;
  }
  if (window.StartsWith("stream")) ReadStream(window, reader);
  // A closed object leaves the window in front of its "endobj", so this is true only where the
  // file ran out first. A cross-reference stream at the end is itself the trailer and doesn't
  // count.
  endsInObject = window.IsAtEnd() && type != Reader::kXRefStream;
}

void GADocRepairScanner::Scan::ReadStream(GARepairFileWindow& window, const Reader& reader) {
  const Reader::Value& length = reader.GetRecordedValue(Reader::kLength);
  // Passes the six letters of "stream" and the line end after it, be it CR LF, LF or CR alone. The
  // data begin exactly there, and a length counts from that point.
  window.Advance(6);
  if (*window.Look() == '\r') window.Advance(1);
  if (*window.Look() == '\n') window.Advance(1);
  const std::int64_t begin = window.GetPosition();
  // Drawings from CAD programs have many that are empty.
  if (reader.GetRecordedValue(Reader::kFilter).kind == Reader::kFlate && !window.IsStreamEnd(begin)) {
    const std::uint8_t* data = window.Look();
    // A zlib header has 8 in the low half of its first byte, and its two bytes, read as one
    // number, divide by 31. For 78 9C that is 30876 = 31 * 996. Encrypted data pass by chance
    // about once in 500 times, so the two counts show whether the file is encrypted.
    ++((data[0] & 15) == 8 && (data[0] * 256 + data[1]) % 31 == 0 ? readableStreams : unreadableStreams);
  }
  // A direct length counts only if the stream really ends there. It is compared with what is left
  // of the file before it is added to the start, so a huge one can't overflow.
  if (length.kind == Reader::kInteger && length.integer >= 0 && length.integer <= file.GetLength() - begin &&
      window.IsStreamEnd(begin + length.integer)) {
    window.SeekTo(begin + length.integer);
    return;
  }
  window.SkipStreamData();
  // The end by keyword is provisional: data that contain the keyword themselves end too early.
  // DropWhatLiesInStreams compares it with the true length.
  if (length.kind == Reader::kReference) openStreams.push_back({begin, window.GetPosition(), length.ref});
}

// One that is cut off still tells what came before.
void GADocRepairScanner::Scan::ReadTrailer(GARepairFileWindow& window, Reader& reader, std::int64_t position) {
  // Only a readable trailer with a Root counts as whole. Without one, Run looks for a bare
  // dictionary, and MakeTrailer suspects lost encryption.
  if (ReadValue(window, reader) && reader.GetRecordedValue(Reader::kRoot).position >= 0) hasWholeTrailer = true;
  AddTrailer(reader, position);
}

// A dictionary behind the last object has only lost its keyword.
void GADocRepairScanner::Scan::LookForBareTrailer(GARepairFileWindow& window, Reader& reader) {
  std::uint8_t bytes[4096];
  // Looks at the last 4096 bytes at most, and never in front of the header.
  const std::int64_t start = std::max<std::int64_t>(file.GetLength() - std::ssize(bytes), header);
  const std::string_view tail(reinterpret_cast<const char*>(bytes),
                              static_cast<std::size_t>(file.ReadAt(start, bytes, sizeof(bytes))));
  // Takes the first "<<" behind the last "endobj", or the first one in the tail if no object ends
  // there.
  const std::size_t end = tail.rfind("endobj"), found = tail.find("<<", end == tail.npos ? 0 : end);
  if (found == tail.npos) return;
  window.SeekTo(start + static_cast<std::int64_t>(found));
  ReadTrailer(window, reader, window.GetPosition());
}

void GADocRepairScanner::Scan::AddTrailer(const Reader& reader, std::int64_t position) {
  const FoundTrailer trailer{
      position, reader.GetRecordedValue(Reader::kRoot).position, reader.GetRecordedValue(Reader::kInfo).position,
      reader.GetRecordedValue(Reader::kID).position, reader.GetRecordedValue(Reader::kEncrypt).position};
  // A trailer with neither entry can't help to open the document, but its Size below is still
  // used.
  if (trailer.root >= 0 || trailer.encrypt >= 0) trailers.push_back(trailer);
  // Size is one more than the highest number: 120 stands for numbers up to 119. One beyond the
  // usual range is taken for damage and ignored, or new objects would get absurd numbers.
  const std::int64_t size = reader.GetRecordedValue(Reader::kSize).integer;
  if (size > 0 && size <= Reader::kHighestUsualNumber) {
    highestNumber = std::max(highestNumber, static_cast<std::uint32_t>(size - 1));
  }
}

// An uncompressed stream can hold a whole PDF. Where the true length of a stream is only known now, what was found
// inside it goes.
void GADocRepairScanner::Scan::DropWhatLiesInStreams(const GARepairFileWindow& window) {
  // Stable, so that equal references stay in the order of the file, and the search below tries the
  // last definition first.
  std::stable_sort(integers.begin(), integers.end(),
                   [](const FoundInteger& a, const FoundInteger& b) { return a.ref < b.ref; });
  struct Range {
    std::int64_t begin, end;
  };
  std::vector<Range> ranges;
  for (const OpenStream& stream : openStreams) {
    // A stream that begins inside an accepted range is data of the outer one. This relies on
    // openStreams being in file order, as the scan leaves them.
    if (!ranges.empty() && stream.begin < ranges.back().end) continue;
    auto length = std::upper_bound(integers.begin(), integers.end(), stream.length,
                                   [](const GAObjRef& ref, const FoundInteger& item) { return ref < item.ref; });
    // A PDF inside the stream may define the same number too.
    for (int tries = 0; tries < 4 && length != integers.begin() && (--length)->ref == stream.length; ++tries) {
      // The length is capped at the file's before it is added, so the sum can't overflow.
      const std::int64_t end = stream.begin + std::min(length->value, file.GetLength());
      // Only an end beyond the keyword's matters, since the scan skipped everything before that.
      // With a start of 1000, a keyword at 5000 and a length of 20000, the range is 1000 to 21000,
      // and an object found at 7000 goes.
      if (end <= stream.end || !window.IsStreamEnd(end)) continue;
      ranges.push_back({stream.begin, end});
      break;
    }
  }
  // Ranges and objects are walked side by side, each in the order of the file. The objects must
  // therefore not be sorted by number until this is done.
  const auto drop = [&](auto& found) {
    auto range = ranges.begin();
    found.erase(std::remove_if(found.begin(), found.end(),
                               [&](const auto& item) {
                                 while (range != ranges.end() && range->end <= item.position) ++range;
                                 return range != ranges.end() && range->begin <= item.position;
                               }),
                found.end());
  };
  if (!ranges.empty()) drop(objects), drop(trailers);
  integers = {};
  openStreams = {};

  // Most files have them nearly in order.
  std::stable_sort(objects.begin(), objects.end(), [](const FoundObject& a, const FoundObject& b) {
    // Within a number, the highest generation comes first, and within a generation the one
    // furthest back in the file. The step below keeps the first of equals: of 5 0 at 100 and 5 0
    // at 900, the one at 900 stays. GetObjectOffset searches by this same order.
    if (a.number != b.number) return a.number < b.number;
    return a.generation != b.generation ? a.generation > b.generation : a.position > b.position;
  });
  objects.erase(std::unique(objects.begin(), objects.end(),
                            [](const FoundObject& a, const FoundObject& b) {
                              return a.number == b.number && a.generation == b.generation;
                            }),
                objects.end());
  objects.shrink_to_fit();
}

GADocRepairScanner::GADocRepairScanner(GADocNativeImp& doc, GAPDFFile& file)
    : scan_(std::make_unique<Scan>(doc, file)) {
  scan_->Run();
}

// Stands here because the unique_ptr can only delete a Scan where that type is complete.
GADocRepairScanner::~GADocRepairScanner() = default;

// Making use of it.

namespace {

// Adds the number, generation and position of an unreadable object to the error thrown while it is
// in scope.
class InvalidObject final : public GExceptionContext {
 public:
  explicit InvalidObject(const FoundObject& object) : object_(object) {}
  GLngMessage GetMessage() const override {
    GLngMessage message(GACode::kInvalidObjectAt);
    message.AddArgInteger(static_cast<std::int32_t>(object_.number)).AddArgInteger(object_.generation);
    // Passed as text, since a position has 64 bits and may not fit a 32-bit integer argument.
    message.AddArgString(GString::FromUTF8(std::to_string(object_.position)));
    return message;
  }

 private:
  // Only a reference, so the object must outlive the context.
  const FoundObject& object_;
};

}  // namespace

std::unique_ptr<GAXRefOriginal> GADocRepairScanner::BuildXRef() {
  if (scan_->objects.empty()) {
    // Without anything that looks like an object, the file has nothing to repair. Otherwise the
    // error names the last object that failed.
    if (scan_->unreadable.position < 0) throw GASimpleException(GACode::kNoTrailer);
    const InvalidObject context(scan_->unreadable);
    throw GASimpleException(GACode::kParser);
  }
  auto table = std::make_unique<GAXRefOriginal>(scan_->file, -1);
  table->Reserve(scan_->objects.size());
  bool hasXRefStream = false;
  for (const FoundObject& object : scan_->objects) {
    // The table counts from the header: with a header at 24, an object found at 1040 is entered as
    // 1016.
    table->AddEntry(object.number, object.generation, object.position - scan_->header, true, false, false);
    if (object.kind != Reader::kXRefStream) continue;
    table->AddXRefStream({object.number, object.generation});
    hasXRefStream = true;
  }
  // A new object must not take the place of one that was lost.
  table->RaiseHighestNumber(scan_->highestNumber);
  table->SetHasClassicSection(!hasXRefStream);
  table->SetTrailer(scan_->MakeTrailer());
  table->BuildFreeList();
  return table;
}

// What the newest trailers say, as far as a document needs it: positions in them are worth nothing any more.
GAObject GADocRepairScanner::Scan::MakeTrailer() {
  const GSharedObject<GADictNativeImp> trailer = GMakeShared<GADictNativeImp>();
  // Looks for each entry by itself, from the newest trailer to the oldest, so Root and Info may
  // come from different ones. An entry that can't be parsed gives way to the next older one. The
  // result tells whether the key was set.
  const auto take = [&](const GInternedName& key, std::int64_t FoundTrailer::*entry, bool onlyEncrypted) {
    for (auto found = trailers.rbegin(); found != trailers.rend(); ++found) {
      if ((*found).*entry < 0 || (onlyEncrypted && found->encrypt < 0)) continue;
      try {
        GAParsedObject parsed;
        GANativeObjectParser::Parse(*file.OpenStreamAt((*found).*entry), parsed);
        trailer->AddRaw(key, std::move(parsed.value));
        return true;
      } catch (const GASimpleException&) {
      }
    }
    return false;
  };
  take("Root"_name, &FoundTrailer::root, false);
  take("Info"_name, &FoundTrailer::info, false);
  // The key of an encrypted file depends on the identifier beside it.
  const bool isEncrypted = take("Encrypt"_name, &FoundTrailer::encrypt, false);
  // An identifier from a trailer that also has Encrypt is preferred. Any other is taken only if
  // there is none, or if the file isn't encrypted.
  if (!isEncrypted || !take("ID"_name, &FoundTrailer::id, true)) take("ID"_name, &FoundTrailer::id, false);
  // An encrypted file that lost its trailer must not pass for a plain one: its data would be saved as they are, and the
  // rest of the way to their key dropped.
  const auto security = std::find_if(objects.begin(), objects.end(),
                                     [](const FoundObject& object) { return object.kind == Reader::kSecurity; });
  if (!isEncrypted && !hasWholeTrailer) {
    // Where that way is cut off as well, the data tell: hardly any begin as they should.
    const bool hasSecurity = security != objects.end();
    // A security dictionary is no use without an identifier. Where no such dictionary was found,
    // wrong Flate beginnings must outnumber good ones: 90 against 10 is refused, while a file
    // without Flate streams passes with 0 against 0.
    if (hasSecurity ? !trailer->Contains("ID"_name) : unreadableStreams > readableStreams) {
      throw GAExLowLevel(GACode::kEncryptionTrailer);
    }
    // The dictionary was found as an object of its own, so the new trailer can simply refer to it.
    if (hasSecurity) trailer->AddRaw("Encrypt"_name, GAObjRef{security->number, security->generation});
  }
  trailer->SetObjectRef({kTrailerNumber, 0});
  return GAObject(trailer.Get());
}

void GADocRepairScanner::AddLostObjects(GAXRefOriginal& table) {
  std::unordered_set<std::uint32_t> added;
  // Lost means that the table has no object in use under this number and doesn't record it as
  // deleted. Deleted objects often still stand in the file and must not come back.
  const auto isLost = [&](const GAObjRef& ref) {
    return table.GetReferenceInUse(ref.GetNumber()).IsDirect() && !table.WasDeleted(ref);
  };
  for (const FoundObject& object : scan_->objects) {
    const GAObjRef ref{object.number, object.generation};
    if (object.kind == Reader::kXRefStream || !isLost(ref)) continue;
    table.RemoveEntry(ref);
    table.AddEntry(object.number, object.generation, object.position - scan_->header, true, false, false);
    // Once entered, a number no longer counts as lost. It is remembered so that a newer copy in an
    // object stream can still replace the plain one just added.
    added.insert(object.number);
  }
  // Comes after the plain objects, because it decides between them and the compressed ones by
  // position.
  AddCompressedObjects(table, [&](const GAObjRef& ref) { return added.contains(ref.GetNumber()) || isLost(ref); });
  table.BuildFreeList();
}

void GADocRepairScanner::AddCompressedObjects(GAXRefOriginal& table,
                                              const std::function<bool(const GAObjRef&)>& isWanted) {
  std::vector<const FoundObject*> streams;
  for (const FoundObject& object : scan_->objects) {
    if (object.kind == Reader::kObjectStream) streams.push_back(&object);
  }
  // Newest first: the first stream to name a number gets it, and the check for compressed entries
  // below keeps older streams from taking it back.
  std::sort(streams.begin(), streams.end(),
            [](const FoundObject* a, const FoundObject* b) { return a->position > b->position; });
  GANativeObjectFactory& factory = scan_->doc.GetNativeFactory();
  for (const FoundObject* stream : streams) {
    const auto add = [&](std::uint32_t number, std::int32_t i) {
      const GAObjRef ref{number, 0};
      // A plain object behind the stream is newer and stays. With a plain one at 9000, a stream at
      // 5000 is ignored and one at 12000 wins. A number without a plain object gives -1, which
      // never holds a stream back.
      if (table.IsObjectCompressed(ref) || GetObjectOffset(ref) > stream->position || !isWanted(ref)) return;
      table.RemoveEntry(ref);
      // For a compressed object, the index within the stream takes the place of the generation,
      // and the stream's number that of the offset. Its own generation is always 0.
      table.AddEntry(number, static_cast<std::uint16_t>(i), stream->number, true, true, true);
    };
    // Of a damaged one, what its beginning named is known; the rest is lost.
    GTryReading([&] { ForEachMember(factory.GetObject({stream->number, stream->generation}), add); });
  }
}

bool GADocRepairScanner::EndsInObject() const { return scan_->endsInObject; }

// A binary search, which needs the order that DropWhatLiesInStreams made, with higher generations
// first. The result counts from the start of the file, and -1 means that the object wasn't found.
std::int64_t GADocRepairScanner::GetObjectOffset(const GAObjRef& ref) const {
  const std::vector<FoundObject>& objects = scan_->objects;
  const auto found = std::lower_bound(objects.begin(), objects.end(), ref, [](const FoundObject& a, const GAObjRef& b) {
    return a.number != b.GetNumber() ? a.number < b.GetNumber() : a.generation > b.generation;
  });
  if (found == objects.end() || found->number != ref.GetNumber() || found->generation != ref.generation) return -1;
  return found->position;
}

bool GADocRepairScanner::HoldsObjectWithoutRow(const GAXRefOriginal& table) const {
  return std::ranges::any_of(scan_->objects, [&](const FoundObject& object) {
    // Cross-reference streams are left out, as in AddLostObjects, which wouldn't add them either.
    return object.kind != Reader::kXRefStream && table.LacksRow(object.number);
  });
}

bool GADocRepairScanner::IsPageTree(const GAObject& pages) {
  if (!pages.Is(kGADict)) return false;
  const GADict tree = GADict::FromObject(pages);
  // Either sign is enough, since a damaged tree may have lost the other.
  return tree.Contains("Kids"_name) || GAIsName(tree.Get("Type"_name), "Pages"_name);
}

// Goes through possible catalogs from the back of the file and returns the first with a usable
// page tree. If none has one, it returns the newest dictionary that at least calls itself a
// catalog, or no reference at all.
GAObjRef GADocRepairScanner::GetCatalogRef() {
  GANativeObjectFactory& factory = scan_->doc.GetNativeFactory();
  std::vector<const FoundObject*> candidates;
  for (const FoundObject& object : scan_->objects) {
    if (object.kind == Reader::kCatalog || object.kind == Reader::kObjectStream) candidates.push_back(&object);
  }
  std::sort(candidates.begin(), candidates.end(),
            [](const FoundObject* a, const FoundObject* b) { return a->position > b->position; });
  GAObjRef last = GAObjRef::None();
  const auto hasPages = [&](const GAObjRef& ref) {
    const GAObject object = factory.GetObject(ref);
    if (!object.Is(kGADict)) return false;
    const GADict dict = GADict::FromObject(object);
    const bool isCatalog = GAIsName(dict.Get("Type"_name), "Catalog"_name);
    // Set once only; as the newest candidates come first, this keeps the newest.
    if (isCatalog && last.IsDirect()) last = ref;
    const GAObject pages = dict.Get("Pages"_name);
    // A dictionary that doesn't call itself a catalog needs better proof: its Pages must have the
    // type Pages, and Kids alone won't do.
    return IsPageTree(pages) && (isCatalog || GAIsName(GADict::FromObject(pages).Get("Type"_name), "Pages"_name));
  };
  for (const FoundObject* candidate : candidates) {
    const GAObjRef ref{candidate->number, candidate->generation};
    if (candidate->kind == Reader::kCatalog) {
      if (hasPages(ref)) return ref;
      continue;
    }
    // The numbers are collected first and the objects loaded afterwards. If the stream turns out
    // to be damaged halfway, those already read are still tried.
    std::vector<std::uint32_t> members;
    GTryReading([&] {
      ForEachMember(factory.GetObject(ref), [&](std::uint32_t number, std::int32_t) { members.push_back(number); });
    });
    for (const std::uint32_t number : members) {
      if (hasPages({number, 0})) return {number, 0};
    }
  }
  return last;
}
