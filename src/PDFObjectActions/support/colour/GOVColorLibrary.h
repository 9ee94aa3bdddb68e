#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"

class GOColorPatchContents;

// A colour of a library, with its name.
class GOVLibraryColor {
 public:
  GOVLibraryColor() = default;
  GOVLibraryColor(const GString& name, const GOColor& color) : name_(name), color_(color) {}

  const GString& GetName() const { return name_; }
  const GOColor& GetColor() const { return color_; }
  bool IsValid() const { return !name_.IsEmpty() && color_.HasColorSpace(); }
  // "CMYK", "Spot Color: Lab", in the current language.
  GString GetColorSpaceDescription() const;
  // Its numbers after one step through a tint transform or a palette, and their kind: kRGB, kCMYK, kTint or kLab. For
  // every other value the kind is kIndexed, and where there is none the table stays as it is.
  GOColorValue::Kind GetProcessComponents(GTable<double>& components) const;
  std::unique_ptr<GOColorPatchContents> CreatePatch() const;

 private:
  GString name_;
  GOColor color_;
};

// A named list of named colours. Indices are not checked.
class GOVColorLibrary {
 public:
  virtual ~GOVColorLibrary() = default;

  virtual const GString& GetName() const = 0;
  virtual GTable<GString> GetColorNames() const = 0;
  virtual std::int32_t GetColorCount() const = 0;
  virtual GOVLibraryColor CreateColor(std::int32_t index) const = 0;
};

struct GOVCMYKColorEntry {
  bool operator==(const GOVCMYKColorEntry&) const = default;

  GString name;
  double cyan = 0, magenta = 0, yellow = 0, black = 0;
};

// A library of process colours, which settings keep as a text. Names may repeat; then the first one counts.
class GOVCMYKColorLibrary final : public GOVColorLibrary {
 public:
  GOVCMYKColorLibrary();
  explicit GOVCMYKColorLibrary(const GString& text) { ReadFrom(text); }

  const GString& GetName() const override { return name_; }
  void SetName(const GString& name) { name_ = name; }
  GTable<GString> GetColorNames() const override;
  std::int32_t GetColorCount() const override { return colors_.GetCount(); }
  const GOVCMYKColorEntry& GetColorEntry(std::int32_t index) const { return colors_[index]; }
  GOVLibraryColor CreateColor(std::int32_t index) const override;

  GOVLibraryColor FindColor(const GString& name) const;  // not valid when there is none
  bool HasColor(const GString& name) const { return FindEntry(name) != nullptr; }
  const GOVCMYKColorEntry* FindEntry(const GString& name) const;
  // The name is UTF-8. True when the colour is new.
  bool SetColor(const GBuffer& name, double cyan, double magenta, double yellow, double black);

  // Six decimals are kept. Reading never fails: what is missing or malformed gives the default name and no colours.
  GString WriteTo() const;
  void ReadFrom(const GString& text);

  bool operator==(const GOVCMYKColorLibrary& other) const { return name_ == other.name_ && colors_ == other.colors_; }

 private:
  GString name_;
  GTable<GOVCMYKColorEntry> colors_;
};

template <>
struct GValueType<GTable<GOVCMYKColorLibrary>> : GValueTypeCode<1031> {};

// Texts as quoted lines between "#BEGINTABLE" and "#ENDTABLE", in UTF-8: the colours of a library, or libraries.
GBuffer GOWriteTableText(const GTable<GString>& lines);
GTable<GString> GOReadTableText(const GBuffer& text);
