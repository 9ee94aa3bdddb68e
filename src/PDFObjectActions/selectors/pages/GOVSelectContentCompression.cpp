/*
 * Goes through the content streams when a page begins and selects the page at the first one whose
 * filter chain has no Flate filter.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectContentCompression.h"

#include <algorithm>

#include "PDFObjectLayer/page/GOPage.h"
#include "pdf-core/filters/GAFilter.h"
#include "pdf-core/objects/GAStream.h"

bool GOVSelectContentCompression::SelectBeginPage(GOPage& page) {
  // One Flate filter anywhere in the chain is enough. A stream without filters counts as lacking
  // it, since none_of holds for an empty table.
  const auto lacksFlate = [](const GAObject& object) {
    if (!object.Is(kGAStream)) return false;
    GTable<GAFilter> filters;
    GAStream::FromObject(object).GetFilterChain(filters);
    return std::none_of(filters.begin(), filters.end(),
                        [](const GAFilter& filter) { return filter.GetFilterType() == kGAFlateFilter; });
  };
  const GAObject contents = page.GetGAObject().Get("Contents"_name);
  if (!contents.Is(kGAArray)) return lacksFlate(contents);
  const GAArray streams = GAArray::FromObject(contents);
  for (std::int32_t i = 0; i < streams.GetCount(); ++i) {
    if (lacksFlate(streams.GetAt(i))) return true;
  }
  return false;
}
