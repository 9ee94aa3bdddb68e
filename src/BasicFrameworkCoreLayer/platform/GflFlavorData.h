#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

// What the product is called and which version of it this is. The library's start installs the one object; making it
// publishes its texts as messages 2000000 to 2000010, so that other messages can name the product. At its end
// translators get the texts of the process, if they asked for them (GStringFileDump.h).
class GflFlavorData {
 public:
  enum ReleaseKind : std::int32_t { kAlpha = 1, kBeta = 2, kReleaseCandidate = 3, kFinal = 4 };

  struct Values {
    GString applicationName;   // "Norvane Lumarin Library"
    GString shortName;         // "Lumarin Library"
    GString internalName;      // "LumarinLibrary"
    GString bundleIdentifier;  // "com.norvane.LumarinLibrary"
    GString productCode;       // "VL"
    std::int32_t majorVersion = 0;
    std::int32_t minorVersion = 0;  // a hundred for each update
    std::int32_t releaseKind = kFinal;
    std::int32_t releaseNumber = 0;  // of the alpha, beta or candidate
    std::int32_t buildNumber = 0;
    std::int32_t variantCode = 0;
    GString extraText;
  };

  explicit GflFlavorData(Values values);
  GflFlavorData(const GflFlavorData&) = delete;
  GflFlavorData& operator=(const GflFlavorData&) = delete;
  ~GflFlavorData();

  // Null before the library's start and after its stop.
  static GflFlavorData* Get();
  static void Set(std::unique_ptr<GflFlavorData> data);

  const GString& GetApplicationName() const { return values_.applicationName; }
  const GString& GetShortName() const { return values_.shortName; }
  const GString& GetInternalName() const { return values_.internalName; }
  const GString& GetProductCode() const { return values_.productCode; }
  // Message 2000003 keeps the code published first.
  void SetProductCode(const GString& code);
  std::int32_t GetMajorVersion() const { return values_.majorVersion; }
  std::int32_t GetMinorVersion() const { return values_.minorVersion; }
  std::int32_t GetReleaseKind() const { return values_.releaseKind; }
  std::int32_t GetReleaseNumber() const { return values_.releaseNumber; }
  std::int32_t GetBuildNumber() const { return values_.buildNumber; }
  std::int32_t GetVariantCode() const { return values_.variantCode; }

  GString GetVersionText() const;           // "07 update 2 RC 1"
  GString GetVersionTextWithBuild() const;  // the same and " Build 1234"
  static GString GetBuildDate();            // "Mar  5 2024 09:07:00"
  static GDateTime GetLibraryFileDate();

 private:
  void PublishTexts() const;

  Values values_;
};
