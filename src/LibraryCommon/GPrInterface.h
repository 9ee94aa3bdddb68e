#pragma once

// The started library. It puts the library's colour settings and languages in force while it lives.
class GPrInterface {
 public:
  // 2013, 2014 or 2015 when the XYZ profile is missing, is no profile or is one for other colours.
  GPrInterface();
  GPrInterface(const GPrInterface&) = delete;
  GPrInterface& operator=(const GPrInterface&) = delete;
  ~GPrInterface();

  // Forgets what only makes later work faster.
  void Reset();

  // Before work with fonts: these let the library find the CMaps and fonts that come with it. Each does so once, as
  // soon as its folder is there.
  void AddCMapFolder();
  void AddFontMetricsFolder();

  // The fonts that are installed on the machine. Removing them takes the folders along that the host added to them.
  void AddDefaultSystemFontFolders();
  void RemoveDefaultSystemFontFolders();

 private:
  bool hasCMapFolder_ = false, hasFontMetricsFolder_ = false;
};
