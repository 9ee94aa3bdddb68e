// Objects as they stand in a file, of which the first are taken for functions and colour spaces: whatever they are,
// evaluating ends, and what a function gives lies within its Range.

#include <cstdlib>
#include <string>

#include "PDFObjectLayer/GOModule.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "tests/TestFolder.h"

namespace {

// The input is set between a fixed catalog, which is object 1, and a trailer, and the resulting
// file is opened as a document. Objects 2 to 5 then each go to TryFunction and to TryColorSpace,
// whatever they were meant to be. A GException counts as a refusal and is swallowed, while a
// broken promise about a function's results aborts.
constexpr std::uint32_t kFirstObject = 2, kLastObject = 5;

void TryFunction(const GAObject& object) {
  const GSharedObject<GOFunction> function = GOObjectFactory::GetInstance()->CreateFunction(object);
  if (!function) return;
  for (const double x : {-1e300, 0.0, 0.3, 0.5, 1.0, 7.0}) {
    GTable<double> in, out;
    // Gives each input a different value: for x = 7 a function of two inputs gets 7 and 3.5.
    for (std::int32_t i = 0; i < function->GetInputCount(); ++i) in.Append(x / (i + 1));
    function->Evaluate(in, out);
    const GTable<double>* range = function->GetRange();
    // Range holds a low and a high bound for each output. A Range that is too short checks only
    // the outputs with a full pair: three numbers cover output 0 alone.
    for (std::int32_t i = 0; range && i < out.GetCount() && 2 * i + 1 < range->GetCount(); ++i) {
      const double low = (*range)[2 * i], high = (*range)[2 * i + 1];
      // No value can satisfy a pair whose low bound exceeds the high one, so it is skipped. The
      // negated test also catches NaN, for which both comparisons are false.
      if (low <= high && !(out[i] >= low && out[i] <= high)) std::abort();
    }
  }
  // A function that agrees to three outputs must then report a multiple of three.
  if (function->SetOutputCount(3) && function->GetOutputCount() % 3 != 0) std::abort();
}

void TryColorSpace(const GAObject& object) {
  const GOColorSpaceRef space = GOObjectFactory::GetInstance()->CreateColorSpace(object);
  if (!space) return;
  GOColor color(space, space->CreateDefaultValue()), painted, white;
  if (color.GetValue()) space->ClampValue(*color.GetValue());
  color.CreateBaseColor();
  color.CreateCMYKFromProcessColorants();
  color.GetWithWhite(painted, white);
  GTable<GBuffer> names;
  GOPrefixedColorantNames(*space, names, true);
  GOColorSpaceResource::Describe(space.Get(), true);
  space->IsGrayCompatible();
  space->GetRenderingSpace();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool started = GOModule::Initialize();
  static const TestFolder folder;
  if (!started) std::abort();
  const GPathName path = folder / "functions.pdf";
  // No cross-reference table is written, so unless the input brings one, the reader has to find
  // the objects by itself.
  WriteTestFile(path, "%PDF-1.7\n1 0 obj << /Type /Catalog >> endobj\n" +
                          std::string(reinterpret_cast<const char*>(data), size) + "\ntrailer << /Root 1 0 R >>\n");
  try {
    GODocument document(path);
    for (std::uint32_t number = kFirstObject; number <= kLastObject; ++number) {
      for (const auto attempt : {TryFunction, TryColorSpace}) {
        // Caught for each attempt, so that an object refused as a function is still tried as a
        // colour space, and the later objects get their turn.
        try {
          attempt(document.GetGADocRef().GetObject(number));
        } catch (const GException&) {
          // Most are malformed.
        }
      }
    }
  } catch (const GException&) {
    // No document at all.
  }
  return 0;
}
