#pragma once

#include "PDFObjectLayer/metadata/GOXMPMetadata.h"
#include "pdf-core/objects/GAStream.h"

// What the metadata of an embedded font program should tell about its rights.
namespace GOVFontRights {

inline constexpr char kSchema[] = "http://ns.adobe.com/xap/1.0/rights/";

struct Property {
  const char *schema, *prefix, *name;
};
inline constexpr Property kTitle{GOXMPSchema::kBasic, "xmp", "Title"};
inline constexpr Property kCopyright{kSchema, "xmpRights", "Copyright"};
inline constexpr Property kOwner{kSchema, "xmpRights", "Owner"};
inline constexpr Property kUsageTerms{kSchema, "xmpRights", "UsageTerms"};
inline constexpr Property kMarked{kSchema, "xmpRights", "Marked"};

enum Reading { kAbsent, kInvalid, kRead };

// The metadata stay empty unless they are read.
Reading Read(const GAStream& fontFile, GOXMPMetadata& metadata);

}  // namespace GOVFontRights
