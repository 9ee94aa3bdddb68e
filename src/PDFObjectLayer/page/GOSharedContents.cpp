/*
 * Turns the new bytes of a page into streams and reuses those of other pages whose contents begin
 * alike. Store looks among the pages it handled last that had the same first stream, takes over
 * streams that match to their end, and writes the rest as one new stream or two. The caller has to
 * give each page its result before the next call, as later pages are compared with what the
 * earlier ones hold by then. Between calls only the references in `pages_` are kept.
 */
#include "PDFObjectLayer/page/GOSharedContents.h"

#include <algorithm>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/content/GOContentGenerator.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"

namespace {

constexpr std::size_t kLeastShared = 1000;  // shorter parts are not worth an object
constexpr std::size_t kMostPages = 4;       // such as left and right ones

GAObjRef RefOfNumbered(const GAObject& object) {
  return {object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration())};
}

std::vector<GAStream> GetContentStreams(const GADict& page) {
  if (const auto stream = GAFind<GAStream>(page, "Contents"_name)) return {*stream};
  std::vector<GAStream> streams;
  const auto parts = GAFind<GAArray>(page, "Contents"_name);
  for (std::int32_t i = 0; parts && i < parts->GetCount(); ++i) {
    if (const auto stream = GAFind<GAStream>(*parts, i)) streams.push_back(*stream);
  }
  return streams;
}

// How far a page's contents are the same as new ones.
struct CommonContents {
  std::vector<GAStream> streams;  // those that are the same to their end
  std::size_t inStreams = 0;
  std::size_t length = 0;

  CommonContents() = default;
  // Stops at the first difference. With streams of 3000 and 2000 bytes and a difference 500 bytes
  // into the second, `length` is 3500 but `inStreams` stays 3000. `length` can't exceed the size
  // of `bytes`, which `substr` relies on.
  CommonContents(const GADict& page, std::string_view bytes) {
    constexpr std::int32_t kBlock = 1 << 14;
    GBuffer block;
    for (const GAStream& stream : GetContentStreams(page)) {
      const auto input = stream.GetInStream(true);
      while (ReadFully(*input, block, kBlock) > 0) {
        const std::string_view present = block.View(), wanted = bytes.substr(length);
        const std::size_t same = std::ranges::mismatch(present, wanted).in1 - present.begin();
        length += same;
        if (same < present.size()) return;
      }
      streams.push_back(stream);
      inStreams = length;
    }
  }
};

CommonContents FindCommonContents(const GADoc& doc, const std::vector<GAObjRef>& pages, std::string_view bytes) {
  CommonContents best;
  for (const GAObjRef& ref : pages) {
    try {
      const auto page = GAFind<GADict>(doc.GetObject(ref.GetNumber()));
      // On a tie the page written last wins; its streams may already be cut where the shared part
      // ends.
      if (CommonContents common = page ? CommonContents(*page, bytes) : CommonContents(); common.length > best.length)
        best = std::move(common);
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {
      // What can't be read has nothing in common.
    }
    if (best.length > bytes.size() / 2) break;
  }
  return best;
}

}  // namespace

GAObject GOSharedContents::Store(const GADict& page, const GBuffer& bytes,
                                 const std::vector<std::int32_t>& objectStarts, bool compress) {
  const std::string_view text = bytes.View();
  if (text.empty()) return GANull();
  const GADoc doc = page.GetDoc();
  const std::vector<GAStream> old = GetContentStreams(page);
  CommonContents common;
  if (!old.empty() && page.IsIndirect()) {
    std::vector<GAObjRef>& pages = pages_[RefOfNumbered(old.front())];
    common = FindCommonContents(doc, pages, text);
    if (pages.size() == kMostPages) pages.pop_back();
    pages.insert(pages.begin(), RefOfNumbered(page));
  }
  std::vector<GAStream> streams;
  std::size_t stored = 0;
  if (common.inStreams >= std::min(kLeastShared, text.size())) {
    streams = common.streams;
    stored = common.inStreams;
  }
  const auto store = [&](std::size_t end) {
    if (end == stored) return;
    streams.push_back(
        GOContentGenerator::MakeStream(doc, GADict(doc), GBuffer(text.substr(stored, end - stored)), compress));
    stored = end;
  };
  // The first page has all in one stream, and what the next one shares with it becomes one of its own.
  const auto start = std::ranges::upper_bound(objectStarts, static_cast<std::int32_t>(common.length));
  const std::size_t end = start == objectStarts.begin() ? 0 : start[-1];
  // Suppose 9000 bytes are common and objects start at 0, 4000, 8500 and 9500. With nothing stored
  // the cut is at 8500. With 8000 stored it would have to reach 10000, so the rest stays in one
  // stream.
  if (end >= stored + std::max(kLeastShared, stored / 4)) store(end);
  store(text.size());
  if (streams.size() == 1) return streams.front();
  const GAArray parts(doc);
  for (const GAStream& stream : streams) parts.Append(stream);
  return parts;
}
