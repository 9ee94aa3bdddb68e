#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Questions that checks and fixes put to the program that uses the library. Each kind has one place in the process;
// while it is empty, they go by what they see themselves.
template <class Callback>
class GOHostCallback {
 public:
  virtual ~GOHostCallback() = default;
  static Callback* Current() { return Place().get(); }
  // Replaces the one before; null for none.
  static void Install(std::unique_ptr<Callback> callback) { Place() = std::move(callback); }

 private:
  static std::unique_ptr<Callback>& Place() {
    static auto& place = *new std::unique_ptr<Callback>;
    return place;
  }
};

class GOCallbackCheckFonts : public GOHostCallback<GOCallbackCheckFonts> {
 public:
  enum FontKind : std::int32_t { kType1, kType3, kComposite, kMultipleMaster, kTrueType, kOther };
  // True when the font is missing. The name is in UTF-8.
  virtual bool CheckFont(const GBuffer& name, FontKind kind) = 0;
};

// The file that stands for an image in low resolution, as its OPI entry names it; what it lacks is empty.
struct GOOPIFileNames {
  GBuffer file;
  GBuffer otherFile;
  GBuffer dos;
  GBuffer mac;
  GBuffer unixName;
};

// The names of the entries for OPI 1.3 and 2.0; either may be null.
class GOCallbackCheckOPI : public GOHostCallback<GOCallbackCheckOPI> {
 public:
  // True when a file is missing.
  virtual bool CheckOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20) = 0;
};

class GOCallbackChangeOPI : public GOHostCallback<GOCallbackChangeOPI> {
 public:
  // True when the files must stay as they are; else a text that is not empty is the file's new name.
  virtual bool ChangeOPI(const GOOPIFileNames* opi13, const GOOPIFileNames* opi20, GBuffer& new13, GBuffer& new20) = 0;
};
