/*
 * Gives a stored PDF/X variant its display text from a table whose order must follow the
 * enumeration.
 */
#include "MutatorLayer/itemcore/GpetPDFXVersion.h"

namespace {

const GText kPDFXVersionTexts[] = {{204252, "PDF/X-1a:2001"}, {204253, "PDF/X-3:2002"}, {204254, "PDF/X-1a:2003"},
                                   {204255, "PDF/X-3:2003"},  {204289, "PDF/X-4"},      {204290, "PDF/X-4p"}};

}  // namespace

GText GpetPDFXVersion::GetWord() const {
  // A negative number becomes a huge unsigned one here, so it takes the first text as well.
  const auto index = static_cast<std::uint32_t>(**this);
  return kPDFXVersionTexts[index < std::size(kPDFXVersionTexts) ? index : 0];
}
