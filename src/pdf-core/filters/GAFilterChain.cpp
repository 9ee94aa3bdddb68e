/*
 * Turns the filter entries of a stream dictionary into descriptors, stacks the streams that decode
 * or encode with them, and writes descriptors back to a dictionary. GetFilterChain pairs names
 * with parameters and lets AppendFilter make the descriptors, from which CreateDecodingChain
 * builds one stream on top of another. SetFilterChain turns its table round into decoding order
 * and lets FilterWriter update the entries, under keys that differ for inline, external and
 * ordinary streams. A chain that can't be built shows this only at its first read, through
 * UnreadableStream. Crypt gets no descriptor: it is checked when read and put back in front when
 * written.
 */
#include <algorithm>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GBufferedStream.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/security/GAStandardSecurity.h"

namespace {

// Every filter of a chain reads through all before it; nobody needs more than a few.
constexpr std::int32_t kMostFilters = 32;

// Stands for data that nobody can read, so that chains always exist.
class UnreadableStream final : public GInStream {
 public:
  explicit UnreadableStream(std::int32_t code) : code_(code) {}
  std::unique_ptr<GInStream> Clone() const override { return std::make_unique<UnreadableStream>(code_); }
  // Rewinding changes nothing, so each further read throws the same code again.
  std::int32_t ReadInto(std::uint8_t*, std::int32_t) override { throw GSimpleException(code_); }
  void Rewind() override {}

 private:
  std::int32_t code_;
};

// Adds the stages that `addStage` makes, from the first filter on.
template <class AddStage>
std::unique_ptr<GInStream> BuildChain(std::int32_t count, std::int32_t failure, AddStage addStage) {
  // Expects at least one filter: a count of 0 would return null, which is why both callers deal
  // with empty tables first.
  if (count > kMostFilters) return std::make_unique<UnreadableStream>(failure);
  try {
    std::unique_ptr<GInStream> chain;
    for (std::int32_t i = 0; i < count; ++i) {
      chain = addStage(i, std::move(chain));
      // A stage that is null has no codec for its parameters, so the general code of the direction
      // is used. A GSimpleException from a stage keeps its own code instead; other exceptions pass
      // through.
      if (!chain) return std::make_unique<UnreadableStream>(failure);
    }
    return chain;
  } catch (const GSimpleException& exception) {
    return std::make_unique<UnreadableStream>(exception.GetCode());
  }
}

// Anything but a name gives an empty view, for which AppendFilter adds nothing.
std::string_view NameOf(const GAObject& value) {
  return value.Is(kGAName) ? GAName::FromObject(value).GetName().View() : std::string_view();
}

// Tries the full key and then the abbreviation that inline images use; 0 when neither gives a
// number.
std::int32_t GeometryOf(const GADict& dict, const GInternedName& key, const GInternedName& shortKey) {
  GAObject value = dict.Get(key);
  if (value.IsNull()) value = dict.Get(shortKey);
  return value.Is(kGANumber) ? GANumber::FromObject(value).GetInteger() : 0;
}

GADict DictOrNone(const GAObject& value) { return value.Is(kGADict) ? GADict::FromObject(value) : GADict(); }

// The parameters of the filters of one dictionary.
class Params {
 public:
  Params(const GADict& dict, const GInternedName& key, const GInternedName& otherKey)
      : value_(dict.Get(dict.Contains(key) ? key : otherKey)) {}

  // For a filter written as a single name: its parameters may be a dictionary or an array of
  // exactly one.
  GADict OfOnly() const {
    if (!value_.Is(kGAArray)) return DictOrNone(value_);
    const GAArray array = GAArray::FromObject(value_);
    return array.GetCount() == 1 ? DictOrNone(array.GetAt(0)) : GADict();
  }
  GADict Of(std::int32_t index, std::int32_t count) const {
    if (count == 1 && value_.Is(kGADict)) return GADict::FromObject(value_);
    if (!value_.Is(kGAArray)) return {};  // nothing says which of the filters a dictionary is for
    const GAArray array = GAArray::FromObject(value_);
    // An array shorter than the list of names leaves the remaining filters without parameters.
    return index < array.GetCount() ? DictOrNone(array.GetAt(index)) : GADict();
  }

 private:
  GAObject value_;
};

// A missing dictionary or Name is accepted, as the standard's default is Identity. The exception
// leaves GetFilterChain itself, since no chain exists yet that could hold it back until the first
// read.
void CheckCrypt(const GADict& params) {
  // Data come here decrypted; that takes one of the two filters that the standard handler has.
  if (!params.IsValid()) return;
  const GAObject name = params.Get("Name"_name);
  if (!name.IsNull() && NameOf(name) != "Identity" && NameOf(name) != "StdCF") {
    throw GAExLowLevel(GACode::kUnknownHandler);
  }
}

// A filter that is not known here. Its data can't be read, and it keeps its name and parameters wherever it is written.
class UnknownFilter final : public GAFilterImp {
 public:
  UnknownFilter(std::string_view name, const GADict& params) : name_(GBuffer(name)), params_(params) {}
  std::unique_ptr<GInStream> CreateEncodingStream(GInStreamRef) override { return nullptr; }
  std::unique_ptr<GInStream> CreateDecodingStream(GInStreamRef) override { return nullptr; }
  bool IsGeneralFilter() const override { return false; }
  std::int32_t GetFilterType() const override { return kGANoFilter; }
  const GInternedName& GetName() const { return name_; }
  void WriteParams(const GADict& params) const override {
    // The target may be the very dictionary that the parameters came from, and emptying it would
    // destroy them before they are copied.
    if (params == params_) return;
    params.RemoveAll();
    if (!params_.IsValid()) return;
    GADictIterator entries(params_);
    GInternedName key;
    for (GAObject value; entries.Next(key, value);) {
      // The target can belong to another document or be inline, so each value is first adapted to
      // it.
      value.CopyIntoDoc(params.GetDoc(), params.IsInline());
      params.Put(key, value);
    }
  }

 private:
  GInternedName name_;
  GADict params_;
};

const GInternedName& NameOf(const GAFilter& filter) {
  const std::int32_t type = filter.GetFilterType();
  // The cast relies on UnknownFilter being the one kind that reports kGANoFilter; another
  // descriptor with that type would break it.
  return type == kGANoFilter ? static_cast<const UnknownFilter*>(filter.GetImp())->GetName() : GAFilterNameOfType(type);
}

// Accepts the full name or the abbreviation, so that a correct "Fl" is not rewritten as
// "FlateDecode". The short names are indexed by filter type, 0 to 6; JBIG2 and JPX have none.
bool IsNameOf(const GAObject& value, const GAFilter& filter) {
  static constexpr std::string_view kShortNames[] = {"AHx", "A85", "CCF", "DCT", "Fl", "LZW", "RL"};
  const std::string_view name = NameOf(value);
  const std::int32_t type = filter.GetFilterType();
  return name == NameOf(filter).View() ||
         (type < static_cast<std::int32_t>(std::size(kShortNames)) && name == kShortNames[type]);
}

// Writes filters, in decoding order, to a dictionary, and keeps of what stands there all that is right.
class FilterWriter {
 public:
  FilterWriter(const GADict& dict, const GInternedName& filterKey, const GInternedName& paramsKey)
      : dict_(dict), doc_(dict.GetDoc()), filterKey_(filterKey), paramsKey_(paramsKey) {}

  // `oldKey` is where the filters stand now.
  void Write(const GTable<GAFilter>& filters, const GInternedName& oldKey) const {
    // Names that are already right stay where they are, even under an abbreviated key. With "F" as
    // the old key, "Fl" for a Flate filter remains there, while a change to another filter removes
    // "F" and writes the new name under "Filter".
    const GAObject old = dict_.Get(oldKey);
    const GAObject names = filters.IsEmpty() ? GANull() : UpdateNames(old, filters);
    if (filters.IsEmpty() || !(names == old || oldKey == filterKey_)) dict_.Remove(oldKey);
    if (!filters.IsEmpty() && !(names == old)) dict_.Put(filterKey_, names);
    const GAObject params = filters.IsEmpty() ? GANull() : MakeParams(filters);
    // Parameters left from earlier filters must not stay, since they would be applied to the new
    // ones.
    if (params.IsNull()) {
      dict_.Remove(paramsKey_);
    } else {
      dict_.Put(paramsKey_, params);
    }
  }

 private:
  std::int32_t MemberKind() const { return dict_.IsInline() ? kGAInline : kGADirect; }
  // A new value is indirect where the old one was, except in an inline dictionary, which can't
  // hold references.
  std::int32_t KindLike(const GAObject& old) const {
    return dict_.IsInline() ? kGAInline : old.IsIndirect() ? kGAIndirect : kGADirect;
  }
  GAName NewName(const GAFilter& filter, std::int32_t kind) const { return GAName(doc_, NameOf(filter), kind); }

  // The old value, when that was right or could be changed, or a new one.
  GAObject UpdateNames(const GAObject& old, const GTable<GAFilter>& filters) const {
    const std::int32_t count = filters.GetCount();
    // A single filter is written as a bare name. An old array of one is no name, so it is replaced
    // here.
    if (count == 1) return IsNameOf(old, filters[0]) ? old : NewName(filters[0], KindLike(old));
    // Other streams may share an indirect array.
    if (old.Is(kGAArray) && (!old.IsIndirect() || HoldsNames(GAArray::FromObject(old), filters))) {
      // Gets here with a direct array, which may be changed in place, or with an indirect one that
      // already matches, in which case nothing below changes it.
      const GAArray names = GAArray::FromObject(old);
      while (names.GetCount() > count) names.RemoveAt(names.GetCount() - 1);
      for (std::int32_t i = 0; i < count; ++i) {
        const GAObject name = names.GetAt(i);
        if (!IsNameOf(name, filters[i])) names.SetAt(i, NewName(filters[i], KindLike(name)));
      }
      return names;
    }
    // A shared array with other names stays untouched for its other users; this dictionary gets
    // its own.
    const GAArray names(doc_, KindLike(old));
    for (const GAFilter& filter : filters) names.Append(NewName(filter, MemberKind()));
    return names;
  }
  static bool HoldsNames(const GAArray& names, const GTable<GAFilter>& filters) {
    if (names.GetCount() != filters.GetCount()) return false;
    for (std::int32_t i = 0; i < filters.GetCount(); ++i) {
      if (!IsNameOf(names.GetAt(i), filters[i])) return false;
    }
    return true;
  }

  // Null when all filters have their default parameters.
  GAObject MakeParams(const GTable<GAFilter>& filters) const {
    // Taken before Write replaces or removes the old parameters, whose kind the new ones follow.
    const std::int32_t kind = KindLike(dict_.Get(paramsKey_));
    GTable<GADict> params;
    bool isNeeded = false;
    for (const GAFilter& filter : filters) {
      // Each filter writes to a dictionary of its own first, as only the result shows whether
      // anything differs from the defaults.
      const GADict& own = params.Append(GADict(doc_, MemberKind()));
      filter.WriteParams(own);
      isNeeded = isNeeded || own.GetCount() > 0;
    }
    if (!isNeeded) return GANull();
    if (filters.GetCount() == 1) {
      // The dictionary made above is a direct one. Where an indirect one is wanted, the filter
      // writes its parameters once more into a new object.
      if (kind != kGAIndirect) return params[0];
      const GADict indirect(doc_, kind);
      filters[0].WriteParams(indirect);
      return indirect;
    }
    const GAArray array(doc_, kind);
    // Parameters belong to filters by index, so a filter without any needs a null. ASCII85
    // followed by Flate with a predictor gives a null and then the dictionary.
    for (const GADict& own : params) array.Append(own.GetCount() > 0 ? GAObject(own) : GANull());
    return array;
  }

  GADict dict_;
  GADoc doc_;
  const GInternedName& filterKey_;
  const GInternedName& paramsKey_;
};

// What a stream of its own accord has encrypted stays secret, however it is compressed.
void PutCryptFilterFirst(const GADict& dict) {
  // Decryption has to come first in decoding, so Crypt goes in front and the rest moves back by
  // one. A single FlateDecode without parameters becomes the names Crypt, FlateDecode and the
  // parameters: a dictionary with Name StdCF, null.
  const GADoc doc = dict.GetDoc();
  const GAObject oldNames = dict.Get("Filter"_name), oldParams = dict.Get("DecodeParms"_name);
  const GAArray names(doc), params(doc);
  const GADict crypt(doc);
  crypt.Put("Name"_name, GAName(doc, "StdCF"_name));
  names.Append(GAName(doc, "Crypt"_name));
  params.Append(crypt);
  // Expects the entries as FilterWriter has just left them: a bare name counts as one filter, and
  // no entry as none, which leaves Crypt alone in the array.
  const std::int32_t count = oldNames.IsNull()       ? 0
                             : oldNames.Is(kGAArray) ? GAArray::FromObject(oldNames).GetCount()
                                                     : 1;
  for (std::int32_t i = 0; i < count; ++i) {
    const auto append = [&](const GAArray& to, const GAObject& from) {
      GAObject member = from.Is(kGAArray) ? GAArray::FromObject(from).GetAt(i) : from;
      member.CopyIntoDoc(doc);
      // Absent parameters become an explicit null, which keeps both arrays equally long.
      to.Append(member.IsValid() ? member : GAObject(GANull()));
    };
    append(names, oldNames);
    append(params, oldParams);
  }
  dict.Put("Filter"_name, names);
  dict.Put("DecodeParms"_name, params);
}

}  // namespace

void GADocFactory::GetFilterChain(const GADict& dict, GTable<GAFilter>& filters) {
  filters.Clear();
  GAObject value;
  const GInternedName* paramsKey = &"DecodeParms"_name;
  const GInternedName* otherParamsKey = paramsKey;
  // "F" has two meanings: in an inline image it abbreviates Filter, in any other stream it names
  // an external file. Data in such a file are described by FFilter and FDecodeParms instead.
  if (dict.IsInline()) {
    value = dict.Get("Filter"_name);
    if (!value.Is(kGAName | kGAArray)) value = dict.Get("F"_name);
    otherParamsKey = &"DP"_name;
  } else if (dict.Get("F"_name).IsNull()) {
    value = dict.Get("Filter"_name);
  } else {
    value = dict.Get("FFilter"_name);
    paramsKey = otherParamsKey = &"FDecodeParms"_name;
  }
  if (value.Is(kGAName)) {
    AppendFilter(filters, NameOf(value), Params(dict, *paramsKey, *otherParamsKey).OfOnly(), dict);
  } else if (value.Is(kGAArray)) {
    const Params params(dict, *paramsKey, *otherParamsKey);
    const GAArray names = GAArray::FromObject(value);
    const std::int32_t count = names.GetCount();
    for (std::int32_t i = 0; i < count; ++i) {
      const GAObject name = names.GetAt(i);
      // A member that is no name is skipped but keeps its index, so the filters behind it still
      // get their own parameters.
      if (name.Is(kGAName)) AppendFilter(filters, NameOf(name), params.Of(i, count), dict);
    }
  }
}

void GADocFactory::GAFilterByName(GTable<GAFilter>& filters, const GString& name, const GADict& params,
                                  const GADict& streamDict) {
  AppendFilter(filters, name.ToUTF8(), params, streamDict);
}

void GADocFactory::AppendFilter(GTable<GAFilter>& filters, std::string_view name, const GADict& params,
                                const GADict& streamDict) const {
  // Most filters are chosen by the first letter alone, so abbreviations and slightly wrong names
  // still work. Names with J have to match exactly, and what fits nowhere becomes an
  // UnknownFilter.
  const bool hasParams = params.IsValid();
  switch (name.empty() ? '\0' : name[0]) {
    case 'A':
      filters.Append(name == "ASCIIHexDecode" || name == "AHx" ? GAASCIIHexFilterImp::Create()
                                                               : GAASCII85FilterImp::Create());
      break;
    case 'C':
      if (name == "Crypt") {
        // Adds nothing to the table, so later filters move up; their parameters were already
        // picked by the index in the dictionary.
        CheckCrypt(params);
      } else {
        filters.Append(hasParams ? GACCITTFilterImp::CreateFromParams(params) : GACCITTFilterImp::Create());
      }
      break;
    case 'D': {
      // Image size, component count and quality come from the stream dictionary and the settings;
      // the filter's own parameters are read afterwards.
      const GAFilter filter = GADCTFilterImp::Create(
          -1, GeometryOf(streamDict, "Width"_name, "W"_name), GeometryOf(streamDict, "Height"_name, "H"_name),
          GAColorSpaceComponentCount(streamDict.Get("ColorSpace"_name)), settings_.DCTQuality);
      if (hasParams) filter.ReadParams(params);
      filters.Append(filter);
      break;
    }
    case 'F':
      filters.Append(hasParams ? GAFlateFilterImp::CreateFromParams(params) : GAFlateFilterImp::Create());
      break;
    case 'J':
      if (name == "JBIG2Decode") {
        const GAFilter filter = GAJBIG2FilterImp::Create();
        if (hasParams) filter.ReadParams(params);
        filters.Append(filter);
      } else if (name == "JPXDecode") {
        // 8 bits are assumed when the dictionary gives no number.
        const GAObject bits = streamDict.Get("BitsPerComponent"_name);
        filters.Append(GAJPXFilterImp::Create(GeometryOf(streamDict, "Width"_name, "W"_name),
                                              GeometryOf(streamDict, "Height"_name, "H"_name), -1,
                                              bits.Is(kGANumber) ? GANumber::FromObject(bits).GetInteger() : 8,
                                              settings_.JPXQuality, settings_.JPXEncodeLosslessly));
      } else {
        filters.Append(GAFilter(new UnknownFilter(name, params)));
      }
      break;
    case 'L':
      filters.Append(hasParams ? GALZWFilterImp::CreateFromParams(params) : GALZWFilterImp::Create());
      break;
    case 'R':
      filters.Append(GARunLengthFilterImp::Create());
      break;
    case '\0':
      break;
    default:
      // The filter keeps its place in the chain. As it makes no stream, decoding ends in an
      // UnreadableStream instead of passing on data that are still encoded.
      filters.Append(GAFilter(new UnknownFilter(name, params)));
  }
}

std::unique_ptr<GInStream> GADocFactory::CreateDecodingChain(std::unique_ptr<GInStream> raw,
                                                             const GTable<GAFilter>& filters) {
  if (filters.IsEmpty()) return raw;
  return BuildChain(filters.GetCount(), GErrorCode::kInvalidData,
                    [&](std::int32_t i, std::unique_ptr<GInStream> chain) {
                      // Only the first stage takes the raw data; each later one owns the stage
                      // before it, so the last stream holds the whole chain.
                      return filters[i].CreateDecodingStream(i == 0 ? std::move(raw) : std::move(chain));
                    });
}

std::unique_ptr<GInStream> GADocFactory::CreateEncodingChain(GInStream& plain, const GTable<GAFilter>& filters) {
  if (filters.IsEmpty()) {
    // A stream that can't be cloned is read through a buffer of 65536 bytes on top of it, and
    // `plain` must then outlive the result.
    std::unique_ptr<GInStream> clone = plain.Clone();
    return clone ? std::move(clone) : std::make_unique<GBufferedInStreamDecorator>(plain, 1 << 16);
  }
  return BuildChain(filters.GetCount(), GErrorCode::kInvalidDataToEncode,
                    [&](std::int32_t i, std::unique_ptr<GInStream> chain) {
                      // The first stage only borrows `plain`, which has to live as long as the
                      // chain.
                      return filters[i].CreateEncodingStream(i == 0 ? GInStreamRef(plain) : std::move(chain));
                    });
}

GTable<GAFilter> GADocFactory::GetEncoders(const GTable<GAFilter>& filters) {
  GTable<GAFilter> encoders;
  for (const GAFilter& filter : filters) {
    const std::int32_t type = filter.GetFilterType();
    // The Flate filter that steps in has default parameters; nothing is taken over from the old
    // one. Other filters are passed on as the same shared descriptors, so changing one in the
    // result changes the source too.
    encoders.Append(type == kGALZWFilter || type == kGAJBIG2Filter ? GAFlateFilterImp::Create() : filter);
  }
  return encoders;
}

void GADocFactory::SetFilterChain(const GADict& dict, const GTable<GAFilter>& filters) {
  GTable<GAFilter> decoding;
  // The last encoding step is the first to be undone: Flate and then ASCII85 when encoding is
  // stored as ASCII85, Flate.
  for (std::int32_t i = filters.GetCount(); i-- > 0;) decoding.Append(filters[i]);
  if (dict.IsInline()) {
    SetInlineFilterChain(dict, decoding);
  } else if (!dict.Get("F"_name).IsNull()) {
    SetExternalFilterChain(dict, decoding);
  } else {
    // Has to be asked before the write, which replaces the names and with them the Crypt entry.
    // PutCryptFilterFirst restores it afterwards.
    const bool isEncrypted = GAGetCryptFilter(dict) == "StdCF"_name;
    dict.Remove("F"_name);
    dict.Remove("DP"_name);
    FilterWriter(dict, "Filter"_name, "DecodeParms"_name).Write(decoding, "Filter"_name);
    if (isEncrypted) PutCryptFilterFirst(dict);
  }
}

void GADocFactory::SetInlineFilterChain(const GADict& dict, const GTable<GAFilter>& filters) {
  // The full key wins over the abbreviation, as in GetFilterChain, and a second list under "F" is
  // then dropped. Parameters always move to the full key, so "DP" goes in both cases.
  const bool hasFullKey = dict.Contains("Filter"_name);
  if (hasFullKey) dict.Remove("F"_name);
  dict.Remove("DP"_name);
  FilterWriter(dict, "Filter"_name, "DecodeParms"_name).Write(filters, hasFullKey ? "Filter"_name : "F"_name);
}

// Filter and DecodeParms stay as they are, since they do not describe the external data.
void GADocFactory::SetExternalFilterChain(const GADict& dict, const GTable<GAFilter>& filters) {
  FilterWriter(dict, "FFilter"_name, "FDecodeParms"_name).Write(filters, "FFilter"_name);
}
