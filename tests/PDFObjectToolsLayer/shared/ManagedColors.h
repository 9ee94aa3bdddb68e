/*
 * Switches the shared colour settings to one engine and a fixed set of profiles for the length of
 * a scope, and takes them back at its end.
 */
#pragma once

#include <string>
#include <utility>

#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

// While it lives, colours are converted by Little CMS, with the profiles that come with Ghostscript.
class ManagedColors {
 public:
  static std::string PathOf(const std::string& name) { return "/usr/share/color/icc/ghostscript/" + name + ".icc"; }
  static GCICCProfileRef Profile(const std::string& name) { return GMakeShared<GCICCProfile>(GPathName(PathOf(name))); }

  // Pushing comes first, so that the changes below fall on a top entry that the destructor can
  // drop.
  ManagedColors() {
    GCColorManipulation& settings = *GCColorManipulation::Instance();
    settings.PushSettings();
    settings.SetTopEngine(GCConverterFactory::kLittleCMS);
    // Each family gets its one profile for both values of `source` and `first`.
    for (const auto& [family, name] :
         {std::pair{kGCGray, "default_gray"}, {kGCRGB, "srgb"}, {kGCCMYK, "default_cmyk"}, {kGCLab, "lab"}}) {
      const GCICCProfileRef profile = Profile(name);
      for (const bool first : {true, false}) {
        settings.SetTopMode(GCColorManipulation::kUse, first);
        for (const bool source : {true, false}) {
          settings.SetTopProfile(family, profile, source, first);
          settings.SetTopProfileMode(family, source, GCColorManipulation::kUse, first);
        }
      }
    }
  }
  // A copy would pop the settings a second time.
  ManagedColors(const ManagedColors&) = delete;
  ~ManagedColors() { GCColorManipulation::Instance()->PopSettings(); }
};
