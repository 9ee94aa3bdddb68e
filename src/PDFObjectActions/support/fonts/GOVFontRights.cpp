/*
 * Looks up the metadata stream of a font program and parses its XMP packet, telling absent
 * metadata from unusable ones.
 */
#include "PDFObjectActions/support/fonts/GOVFontRights.h"

#include "PDFObjectLayer/fonts/GOFontSupport.h"

GOVFontRights::Reading GOVFontRights::Read(const GAStream& fontFile, GOXMPMetadata& metadata) {
  const GAStream stream = GOGetFontStream(fontFile.GetDict(), "Metadata"_name);
  if (!stream.IsValid()) return kAbsent;
  // Stays false if reading breaks off, which then gives kInvalid.
  bool isRead = false;
  GOTryFontStep([&] {
    GBuffer packet;
    if (!GOXMPMetadata::ReadPacket(stream, packet)) return;
    metadata.SetPacket(packet);
    isRead = metadata.IsWellFormed();
  });
  return isRead ? kRead : kInvalid;
}
