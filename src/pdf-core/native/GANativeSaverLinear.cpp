/*
 * Writes a linearized file, whose front can only be told once the lengths of all that follows are
 * known. WriteLinearized numbers the objects by the layout, writes them to a temporary file and
 * notes where each begins. It then reckons the room that the front takes, moves the noted
 * positions behind the front and the hint stream, and fills both cross-reference tables with them.
 * Only then do the parts behind the header go to writer_, in the order that was reckoned: what is
 * measured and what is written must agree to the byte.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GALinearizationHints.h"
#include "pdf-core/native/GALinearizationPlan.h"
#include "pdf-core/native/GANativeSaver.h"
#include "pdf-core/objects/GAExceptions.h"

// Linearized files: what a reader needs for the first page stands in front, told by a dictionary, a cross-reference and
// hint tables that are only known when everything behind them is written.

namespace {

// Positions have ten digits at most: hint tables can't tell more.
constexpr std::int64_t kWidestPosition = 4294967295;

struct LinearizationDict {
  std::int64_t fileLength, hintPosition, hintLength, firstPage, firstPageEnd, pageCount, mainXRefEntries;
};

// Called once with the widest values to measure the room, then with the real ones. The object
// number stands one byte behind the start because of the leading CR.
GBuffer MakeDictObject(std::uint32_t number, const LinearizationDict& dict) {
  GBuffer text;
  GMemoryOutStream out(text);
  GANativeWriter writer(out);
  const auto put = [&](std::string_view before, std::int64_t value) {
    writer.Put(before);
    writer.PutInteger(value);
  };
  put("\r", number);
  put(" 0 obj\r<< /Linearized 1 /L ", dict.fileLength);
  put(" /H [ ", dict.hintPosition);
  put(" ", dict.hintLength);
  put(" ] /O ", dict.firstPage);
  put(" /E ", dict.firstPageEnd);
  put(" /N ", dict.pageCount);
  put(" /T ", dict.mainXRefEntries);
  writer.Put(" >>\rendobj\r");
  writer.Flush();
  return text;
}

// Text longer than `width` isn't cut: it would push all that follows off its reckoned position.
void PutPadded(GANativeWriter& writer, const GBuffer& text, std::int32_t width) {
  writer.Put(text.View());
  for (std::int32_t i = text.GetLength(); i < width; ++i) writer.Put(' ');
}

}  // namespace

// Every object of the layout needs a record in plan_. Merged objects come after the loop, since
// they copy the numbers it sets.
void GANativeSaver::NumberLinearized(const GALinearLayout& layout) {
  for (std::uint32_t place = 0; place < layout.objects.size(); ++place) {
    GASaveRecord& record = *plan_.Find(layout.objects[place]);
    record.number = layout.GetNumber(place);
    record.generation = 0;
  }
  FollowMergedObjects();
  plan_.lastKeptNumber = 0;  // the numbers of what is not there belong to others now
}

void GANativeSaver::WriteLinearized(GALinearizationPlan& plan) {
  const GALinearLayout& layout = plan.GetLayout();
  const std::uint32_t dictNumber = layout.GetDictNumber(), hintNumber = layout.GetHintNumber();
  NumberLinearized(layout);
  WriteHeader();

  // The objects go to a file without a name until all that stands before them is known.
  GPathName path;
  GFileSystem::CreateUniqueFilePath(
      GPathName(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), GPathName("Nrv_SavingLinearized_XXXXXX")),
      path);
  const auto file = std::make_shared<GFileBase>(path, GFileBase::kRead | GFileBase::kWrite, true);
  std::vector<std::int64_t> positions;
  positions.reserve(layout.objects.size() + 1);
  {
    GFileOutStream stream(file);
    GANativeWriter body(stream, &plan_);
    body.SetDirectLengths(true);
    const std::size_t step = layout.objects.size() / 90 + 1;
    for (const GAObjRef& ref : layout.objects) {
      if (positions.size() % step == 0) GProgressScope(0.01);
      const GSharedObject<GAObjectNativeImp> object = plan.GetWrittenObject(ref);
      if (!object) throw GAExLowLevelNative(GACode::kParser);  // it was there when the save was planned
      // Counted from the start of the temporary file; the 1 steps over the separator before the
      // object.
      positions.push_back(body.GetCount() + 1);
      body.SetSecurity(factory_.GetWriteSecurity(*object));
      object->Write(body);
      body.SetSecurity(nullptr);
      GACheckHintPosition(body.GetCount());
    }
    // One entry more than there are objects: the end of the bodies, where the main table will
    // begin.
    positions.push_back(body.GetCount() + 1);
    body.Put('\r');
    body.Flush();
  }

  const auto makeTrailer = [&](std::int64_t startXRef, std::int64_t previous, std::int64_t size) {
    GBuffer text;
    GMemoryOutStream out(text);
    GANativeWriter writer(out, &plan_);
    WriteTrailer(writer, startXRef, previous, size);
    writer.Flush();
    return text;
  };
  // The front has room for the widest positions, so theirs don't hang on its own length.
  constexpr std::int64_t kWide = kWidestPosition;
  const std::int32_t dictRoom =
      MakeDictObject(dictNumber, {kWide, kWide, kWide, kWide, kWide, kWide, kWide}).GetLength();
  const std::int32_t trailerRoom = makeTrailer(0, kWide, hintNumber + 1).GetLength();
  // Must match what WriteXRefTable puts for a single run of rows: 12 rows from number 0 take 7 + 1
  // + 2 + 240 = 250 bytes.
  const auto getTableLength = [](std::uint32_t first, std::uint32_t count) {
    return GBuffer("xref\r \r").GetLength() + GBuffer::FromULong(first).GetLength() +
           GBuffer::FromULong(count).GetLength() + 20LL * count;
  };
  const std::int64_t firstXRef = GetPosition() + dictRoom;
  const std::int64_t front = firstXRef + getTableLength(dictNumber, hintNumber + 1 - dictNumber) + trailerRoom;

  // The hint tables take positions as if the hint stream weren't there, for its length is only
  // known once they are built. That length is added afterwards, for the cross-reference.
  for (std::int64_t& position : positions) position += front;
  GBuffer hints;
  {
    const GADict dict(factory_.GetNativeDoc().GetDoc());
    GBuffer tables;
    GABuildHintTables(layout, positions, tables, dict);
    GMemoryOutStream out(hints);
    GANativeWriter writer(out);
    WriteNewStream(writer, hintNumber, dict, tables);
    writer.Flush();
  }
  for (std::int64_t& position : positions) position += hints.GetLength();

  const std::int64_t mainXRef = positions.back();
  const std::int64_t mainTrailer = mainXRef + getTableLength(0, dictNumber);
  // The end of the file names the first table as the start; Prev in the first trailer leads on to
  // the main one.
  const GBuffer trailer = makeTrailer(firstXRef, 0, dictNumber);
  const std::int64_t fileLength = mainTrailer + trailer.GetLength();
  GACheckHintPosition(fileLength);

  // The first part holds the numbers from the dictionary's on, the main one those before.
  std::vector<GAXRefEntry> main(dictNumber), first(hintNumber + 1 - dictNumber);
  main[0] = {0, false, false, 65535, 0};
  first.front() = {dictNumber, true, false, 0, GetPosition() + 1};
  first.back() = {hintNumber, true, false, 0, front + 1};
  for (std::uint32_t place = 0; place < layout.objects.size(); ++place) {
    const std::uint32_t number = layout.GetNumber(place);
    plan_.Find(layout.objects[place])->offset = positions[place];
    (place < layout.otherPages ? first[number - dictNumber] : main[number]) = {number, true, false, 0,
                                                                               positions[place]};
  }

  // /E takes back the 1 in the position of the first object behind the first page's part. /T is
  // the CR before the first row of the main table: with the table at 5000 and 41 rows, the trailer
  // is at 5830, and 5830 - 820 - 1 = 5009.
  PutPadded(
      writer_,
      MakeDictObject(dictNumber, {fileLength, front + 1, hints.GetLength(), layout.GetNumber(layout.firstPage),
                                  positions[layout.otherPages] - 1, static_cast<std::int64_t>(layout.pages.size()),
                                  mainTrailer - 20LL * dictNumber - 1}),
      dictRoom);
  WriteXRefTable(writer_, first);
  PutPadded(writer_, makeTrailer(0, mainXRef, hintNumber + 1), trailerRoom);
  writer_.Put(hints.View());
  GFileInStream body(file);
  writer_.CopyFrom(body);
  WriteXRefTable(writer_, main);
  writer_.Put(trailer.View());
  // Catches any part whose written length differs from the reckoned one, which would leave wrong
  // offsets in the tables.
  if (GetPosition() != fileLength) throw GSimpleException(GErrorCode::kReadFailed);
}
