/*
 * Keeps the general filters named by a stream's "Filter" value and makes new streams that are
 * encoded with them. Both MakeStream overloads build their encoders from the kept names.
 */
#include "VeltracePDFCoreLayer/manager/GvwStreamFilter.h"

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "pdf-core/filters/GADocFactory.h"

GvwStreamFilter::GvwStreamFilter(const GAObject& filter) {
  const auto add = [this](const GAObject& object) {
    if (!object.Is(kGAName)) return;
    const GInternedName& name = GAName::FromObject(object).GetName();
    // Filters for particular data, such as DCTDecode for images, don't get in: of FlateDecode and
    // DCTDecode, just the first is kept.
    for (const GInternedName& general :
         {"FlateDecode"_name, "LZWDecode"_name, "ASCII85Decode"_name, "ASCIIHexDecode"_name}) {
      if (name == general) names_.push_back(name);
    }
  };
  if (filter.Is(kGAArray)) {
    const GAArray array = GAArray::FromObject(filter);
    constexpr std::int32_t kMostFilters = 4;
    for (std::int32_t i = 0, count = std::min(array.GetCount(), kMostFilters); i < count; ++i) add(array.GetAt(i));
  } else {
    add(filter);
  }
}

GAObject GvwStreamFilter::ToObject(const GADoc& doc) const {
  if (IsEmpty()) return GANull();
  const GAArray array(doc);
  for (const GInternedName& name : names_) array.Append(GAName(doc, name));
  return array;
}

GTable<GAFilter> GvwStreamFilter::GetEncoders(const GADoc& doc) const {
  GTable<GAFilter> filters;
  if (IsEmpty()) return filters;
  const GADict dict(doc);
  dict.Put("Filter"_name, ToObject(doc));
  GADocFactory::GetInstance()->GetFilterChain(dict, filters);
  // The names stand in decoding order, and encoding runs the other way: for ASCII85Decode,
  // FlateDecode the data is deflated first and then turned into ASCII85.
  std::reverse(filters.begin(), filters.end());
  return filters;
}

GAStream GvwStreamFilter::MakeStream(const GADoc& doc, GInStream& data) const {
  return GAStream(doc, GADict(doc), data, GetEncoders(doc));
}

GAStream GvwStreamFilter::MakeStream(const GADoc& doc, const GBuffer& data) const {
  return GAStream(doc, GADict(doc), data, GetEncoders(doc));
}
