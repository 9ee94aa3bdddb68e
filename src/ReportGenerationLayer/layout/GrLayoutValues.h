#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"

class GSettingsInterface;

enum class GrLayoutAlignment : std::int32_t { kLeft = 0, kCenter = 1, kRight = 2 };

// The typed values of one section of a report template; it borrows the settings. A key may stand with the platform word
// before it, with the current language behind it, or both: "OSXFontNamejaJA", "OSXFontName", "FontNamejaJA" and
// "FontName" count in this order. What is missing reads as empty, false or 0.
class GrLayoutValues {
 public:
  using Key = std::string_view;
  GrLayoutValues(GSettingsInterface& settings, std::string_view section) : settings_(settings), section_(section) {}

  // The variant that is there.
  std::optional<std::string> ResolveKey(Key key) const;

  GString GetString(Key key) const;
  bool GetBool(Key key) const;  // only "true" is true
  std::int32_t GetLong(Key key, std::int32_t orElse) const;
  double GetDouble(Key key) const { return GetString(key).ToDouble(); }
  GPathName GetPath(Key key) const { return GPathName(GetString(key)); }
  GTable<double> GetDoubleList(Key key) const;
  GPoint GetPoint(Key key) const;
  // Percentages: one of grey, three of RGB or four of CMYK. Anything else is black.
  GOColor GetColor(Key key) const;
  GrLayoutAlignment GetAlignment(Key key) const;

  // These write only where no variant is there.
  void SetDefaultString(Key key, const GString& text) { SetDefaultVariant(key, text, false, false); }
  void SetDefaultVariant(Key key, const GString& text, bool forPlatform, bool forLanguage);
  void SetDefaultBool(Key key, bool value) { SetDefaultString(key, GString(value ? "true" : "false")); }
  void SetDefaultLong(Key key, std::int32_t value) { SetDefaultString(key, GString::GStringFromLong(value)); }
  void SetDefaultDouble(Key key, double value) { SetDefaultDoubleList(key, {&value, 1}); }
  void SetDefaultDoubleList(Key key, std::span<const double> numbers);
  void SetDefaultPoint(Key key, const GPoint& point);
  void SetDefaultColor(Key key, std::span<const double> percentages) { SetDefaultDoubleList(key, percentages); }
  void SetDefaultAlignment(Key key, GrLayoutAlignment alignment);

 private:
  GSettingsInterface& settings_;
  std::string section_;
};
