#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// Where the host says that data files are; empty for the usual places.
struct GPrResourceLocation {
  GPathName resourceFolder;
  GPathName cmapFolder;
  GPathName fontMetricsFolder;
  GPathName languageFolder;
  GPathName xyzProfile;
  GPathName reportLayout;
  GPathName reportFonts;
  GPathName xmlFolder;
};

// What the host calls the product in the library's texts; empty for the library's own names.
struct GPrProductInfo {
  GString name;
  GString folderName;
  GString version;
  GString code;
  GString identifier;
  // How the library names itself to the font service; the preference "SkyFontsApplicationID" names another.
  GString fontServiceIdentifier = GString("6f1d0c52-8b0e-4c7e-9d55-3f0a7a2be914-10001");

  // The folder name as it can stand in the name of a file.
  GString GetFileName() const {
    GString text = folderName;
    GPathName::ReplaceIllegalNameChars(text, 4, '_');
    return text;
  }
};

// How the host wants the library to start.
struct GPrInitializeInfo {
  GPathName temporaryFolder;
  GPrResourceLocation resources;
  GPrProductInfo product;
  GPathName networkFramework;
  GPathName flatteningLibrary;
};
