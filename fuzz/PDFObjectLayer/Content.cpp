// Any bytes as the content of a page, a form and a pattern: they are parsed, measured and signed, and what was read to
// its end is written anew and must read again.

#include <cstdlib>
#include <string>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/page/GOPageSignature.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/PDFObjectLayer/shared/RewriteContents.h"

namespace {

// The input becomes the content of a one-page document held in memory, split at its first "|".
// MakeResources builds what that content can name, with the second part as the stream of a form
// and of a pattern, and NumberArray makes the boxes and widths for it. The page is then signed,
// and an ElementMeasurer visits its elements. Only if the content was read completely does it go
// through ContentRewriter, after which it is signed once more and must still be complete.
GAArray NumberArray(const GADoc& doc, std::initializer_list<double> numbers) {
  const GAArray array(doc);
  for (const double number : numbers) array.Append(GANumber(doc, number));
  return array;
}

// Every category has a resource named "A".
GADict MakeResources(const GADoc& doc, const GBuffer& nested) {
  // Indirect, because the pattern below refers back to this dictionary, which a direct object
  // could not do without containing itself.
  const GADict resources(doc, kGAIndirect);
  const auto add = [&](const GInternedName& category, const GAObject& resource) {
    const GADict entries(doc);
    entries.Put("A"_name, resource);
    resources.Put(category, entries);
  };
  const auto makeStream = [&] {
    const GAStream stream = GANewStreamFromBuffer(nested, doc);
    stream.GetDict().Put("BBox"_name, NumberArray(doc, {0, 0, 9, 9}));
    return stream;
  };
  // Two streams with the same bytes, since each gets dictionary entries of its own.
  const GAStream form = makeStream(), pattern = makeStream();
  form.GetDict().Put("Subtype"_name, GAName(doc, "Form"_name));
  add("XObject"_name, form);
  // The value 1 means a coloured tiling pattern with constant spacing. Its steps of 1 are smaller
  // than its 9 by 9 box, so neighbouring cells overlap.
  for (const char* key : {"PatternType", "PaintType", "TilingType", "XStep", "YStep"}) {
    pattern.GetDict().Put(GInternedName(key), GANumber(doc, 1));
  }
  // Closes a cycle: the pattern's content can paint with "A", which is the pattern itself, so
  // reading nested content has to end by itself.
  pattern.GetDict().Put("Resources"_name, resources);
  add("Pattern"_name, pattern);

  const GADict font(doc, kGAIndirect), state(doc, kGAIndirect), mask(doc);
  font.Put("Subtype"_name, GAName(doc, "Type1"_name));
  font.Put("BaseFont"_name, GAName(doc, "A"_name));
  font.Put("FirstChar"_name, GANumber(doc, 'A'));
  font.Put("LastChar"_name, GANumber(doc, 'B'));
  // One width for each code from FirstChar to LastChar: 500 for "A" and 700 for "B".
  font.Put("Widths"_name, NumberArray(doc, {500, 700}));
  add("Font"_name, font);
  mask.Put("S"_name, GAName(doc, "Alpha"_name));
  mask.Put("G"_name, form);
  state.Put("SMask"_name, mask);
  add("ExtGState"_name, state);
  add("ColorSpace"_name, GAName(doc, "DeviceCMYK"_name));
  add("Properties"_name, GADict(doc, kGAIndirect));
  return resources;
}

class ElementMeasurer final : public GOVCollector {
 public:
  ElementMeasurer() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}
  void VisitElement(GOElement& element) override {
    element.GetBoundingBox(kGOUserSpace);
    element.IntersectsRect({1, 1, 5, 5}, kGOContentSpace);
  }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool isStarted = GOModule::Initialize();
  if (!isStarted) std::abort();
  // What follows the first "|" is the content of the form and the pattern.
  const std::string_view input(reinterpret_cast<const char*>(data), size);
  // Without a bar, find gives npos and the minimum is size, so the page gets everything. For "q|Q"
  // it is 1: the page gets "q", the form and the pattern "Q".
  const std::size_t bar = std::min(input.find('|'), size);
  GODocument document;
  const GADoc& doc = document.GetGADocRef();
  document.InsertBlankPage(0, GRect{0, 0, 9, 9});
  const GSharedObject<GOPage> page = document.GetPage(0);
  const GADict dict = GADict::FromObject(page->GetGAObject());
  dict.Put("Contents"_name, GANewStreamFromBuffer(GBuffer(input.substr(0, bar)), doc));
  // Without a bar, bar + 1 would lie past the end, where substr throws; the minimum makes the
  // nested content empty instead.
  dict.Put("Resources"_name, MakeResources(doc, GBuffer(input.substr(std::min(bar + 1, size)))));

  GOPageSignature signature;
  page->ComputeSignature(signature);
  ElementMeasurer measurer;
  page->Accept(measurer);
  if (!page->IsContentComplete()) return 0;
  ContentRewriter rewriter;
  rewriter.Rewrite(document, false);
  GOPageSignature rewritten;
  page->ComputeSignature(rewritten);
  // The content was complete before it was rewritten, so a rewritten page that cannot be read to
  // its end is a failure.
  if (!page->IsContentComplete()) std::abort();
  GOPageSignature::Compare(signature, rewritten);
  return 0;
}
