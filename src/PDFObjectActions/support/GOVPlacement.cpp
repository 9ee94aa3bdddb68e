/*
 * Writes a placement as the text of a dictionary with five keys and reads it back, passing through
 * UTF-8 bytes in memory both ways. The two anchors and the box travel as the integers of their
 * enums, so renumbering those would change the meaning of texts already stored. The keys must be
 * the same in both methods.
 */
#include "PDFObjectActions/support/GOVPlacement.h"

#include <string>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GDictText.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace GPositionSupport {

GString Placement::ToText() const {
  // Six decimals are kept: an offset of 0.1234567 is written as 0.123457, so a finer one doesn't
  // compare equal after a round trip.
  const auto decimal = [](double value) { return GString::GStringFromDoubleFormat(value, GBuffer("%f")); };
  GDict<GString, GString> entries;
  entries.Put(GString("ReferenceBox"), GString::GStringFromLong(referenceBox));
  entries.Put(GString("ReferenceBoxAnchor"), GString::GStringFromLong(static_cast<std::int32_t>(referenceBoxAnchor)));
  entries.Put(GString("ObjectsAnchor"), GString::GStringFromLong(static_cast<std::int32_t>(objectsAnchor)));
  entries.Put(GString("XOffset"), decimal(xOffset));
  entries.Put(GString("YOffset"), decimal(yOffset));
  GBuffer written;
  GMemoryOutStream bytes(written);
  GText2BinStream writer(bytes, GUTF8Encoding::GetInstance());
  GWriteDictText(entries, writer);
  // The bytes have to be out of the writer before the buffer is viewed.
  writer.Flush();
  return GString::FromUTF8(written.View());
}

bool Placement::FromText(const GString& text) {
  GMemoryInStream bytes(GBuffer(text.ToUTF8()));
  GBin2TextStream reader(bytes, GUTF8Encoding::GetInstance());
  GDict<GString, GString> entries;
  if (!GReadDictText(entries, reader)) return false;
  const auto find = [&](const char* key) { return entries.Find(GString(key)); };
  const GString *box = find("ReferenceBox"), *boxAnchor = find("ReferenceBoxAnchor"), *anchor = find("ObjectsAnchor");
  const GString *x = find("XOffset"), *y = find("YOffset");
  // All five are checked before the one assignment below, so there is no state in which only some
  // members are new.
  if (!box || !boxAnchor || !anchor || !x || !y) return false;
  *this = {static_cast<GOPage::PageBoxType>(box->ToLong()), static_cast<Position>(boxAnchor->ToLong()),
           static_cast<Position>(anchor->ToLong()), x->ToDouble(), y->ToDouble()};
  return true;
}

}  // namespace GPositionSupport
