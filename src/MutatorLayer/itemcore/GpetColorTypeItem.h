#pragma once

#include "MutatorLayer/itemcore/GpetParam.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorType.h"

// An item that reports one type of colour. Its line tells what is used.
class GpetColorTypeItem : public GpetProfileItem {
 protected:
  struct Colors {
    GOVSelectColorType::ColorType type;
    bool alsoInGroups = false;  // as the blending space of a transparency group
  };

  GpetColorTypeItem(std::int32_t id, GpetIdentity card, const Colors& colors, const GText& line)
      : GpetProfileItem(id, std::move(card)), colors_(colors), line_(line) {}

  void CreateChecks(const GmProfile& profile, GpetList& list) const override;
  void Describe(GpetItemDescription& lines) const override { lines.Check(line_); }

  const Colors colors_;

 private:
  const GText line_;
};

// Such an item that can convert these colours to CMYK.
class GpetColorConversionItem : public GpetColorTypeItem {
 protected:
  struct Fix {
    std::int32_t tag, oldKey;
    GOVColorRemapData::Family family;
    bool sharesOldKeys = false;  // with another item, which must find them too
  };

  GpetColorConversionItem(std::int32_t id, GpetIdentity card, const Colors& colors, const GText& line, const Fix& fix)
      : GpetColorTypeItem(id, std::move(card), colors, line),
        data_(fix),
        fix_(this, fix.tag, "Fix", false, fix.oldKey) {}

  void CreateFixes(const GmProfile& profile, GpetList& list) const override;
  Imported ImportOldKeys(GmProfile& old) override;
  void Describe(GpetItemDescription& lines) const override;

 private:
  const Fix data_;
  GpetBool fix_;
};

// What the items say that convert colours to CMYK.
inline const GText kGpetConvertToCMYKLine{201440, "Convert to CMYK"};
