#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOOpiInfo;

// Each is the number of the message that names it: "Fixed", "Warning", "Error".
enum class GODBKind : std::int32_t { kFixed = 301000, kWarning = 301001, kError = 301002 };
// What a message adds to the statistics of its kind.
enum class GODBCountMode : std::int32_t { kAddCount = 0, kAddNothing = 1, kAddOne = 2 };

// Where the object of a message lies.
struct GODBPlace {
  std::int32_t page = 0;  // from 1
  GRect box;
  std::int32_t n = 1;  // PDF reports write it in front of the page number
};

// One image of the image information. Texts are message numbers.
struct GODBImageRow {
  std::int32_t type = 0;
  std::int32_t colorSpaceBase = 0;  // the colour spaces are offsets from it
  std::int32_t colorSpace = 0;
  std::int32_t secondColorSpace = 0;  // 0: none
  GSize pixelSize;
  double horizontalResolution = 0, verticalResolution = 0, angle = 0;
  bool flipped = false, skewed = false;
  bool customBlackGeneration = false, customUndercolorRemoval = false, customTransfer = false, customHalftone = false;
};

// Receives what visitors make of their entries in an old report: the readout and the PDF report each have one. Labels
// and values that are integers are message numbers.
class GODBInterpreter {
 public:
  using Kind = GODBKind;
  using Mode = GODBCountMode;
  using Place = GODBPlace;
  virtual ~GODBInterpreter() = default;

  // Null outside an interpretation.
  static GODBInterpreter* Current();
  // Makes it the current one, and deletes the one that was set before.
  static void SetCurrent(std::unique_ptr<GODBInterpreter> interpreter);
  // For owners who lend theirs: answers the one from before, and deletes nothing.
  static GODBInterpreter* SwapCurrent(GODBInterpreter* interpreter);

  // The entry of the visitor that the following calls are about.
  virtual void SetEntryIndex(std::int32_t index) = 0;

  virtual void AddInfoItem(std::int32_t label, std::int32_t value) = 0;
  virtual void AddInfoNumber(const GString& label, std::int32_t number) = 0;
  virtual void AddInfoPages(const GString& label, const GRangeSet& pages) = 0;

  virtual void AddFontRow(const GString& name, std::int32_t type, std::int32_t encoding, std::int32_t embedded,
                          std::int32_t subset, const Place& place) = 0;
  virtual void AddFontRowText(const GString& name, std::int32_t type, const GString& encoding, std::int32_t embedded,
                              std::int32_t subset, const Place& place) = 0;

  virtual void BeginColorEntry(std::int32_t label, std::int32_t value, const Place& place) = 0;
  virtual void AddColorItem(std::int32_t label, std::int32_t value) = 0;
  virtual void AddColorText(std::int32_t label, const GString& text) = 0;
  virtual void AddColorNumber(std::int32_t label, double number, std::int32_t digits) = 0;
  virtual void AddColorNumbers(std::int32_t label, const GTable<double>& numbers, std::int32_t digits) = 0;
  virtual void EndColorEntry() = 0;

  virtual void AddImageRow(const GODBImageRow& image, const Place& place) = 0;

  virtual void BeginOPIEntry(const GOOpiInfo& info, const Place& place) = 0;
  virtual void AddOPIItem(std::int32_t label, std::int32_t value) = 0;
  virtual void EndOPIEntry() = 0;

  // `count` is the number of instances that the message stands for. Free ones have no link to the current entry.
  virtual void PutMessage(Kind kind, const GString& text, std::int32_t count, Mode mode) = 0;
  virtual void PutMessageUncounted(Kind kind, const GString& text, Mode mode) = 0;
  virtual void PutPlacedMessage(Kind kind, const GString& text, const Place& place, Mode mode) = 0;
  virtual void PutObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place, Mode mode) = 0;
  virtual void PutFreeMessage(Kind kind, const GString& text, std::int32_t count, Mode mode) = 0;
  virtual void PutFreeObjectMessage(Kind kind, const GString& text, std::int32_t count, const Place& place,
                                    Mode mode) = 0;

  void LogText(Kind kind, const GString& text, Mode mode) { PutMessage(kind, text, 1, mode); }
  void LogMessage(Kind kind, std::int32_t message, Mode mode);
  // As a free message, and as one about an object.
  void LogMessage2(Kind kind, std::int32_t message, std::int32_t count, Mode mode);
  void LogMessage5(Kind kind, std::int32_t message, std::int32_t count, const Place& place, Mode mode);
};

// A message as the readout's interpreter keeps it.
struct GODBMessageRecord {
  GODBKind kind = GODBKind::kWarning;
  std::int32_t visitorID = -1;
  GString text;
  std::int32_t page = -1;  // from 1
  GRect box;
  std::int32_t count = 1;
  std::int32_t tally = 0;      // what it adds to the statistics
  std::int32_t sequence = -1;  // in the order of arrival
};

// A message as the readout hands it on.
struct GODBReadoutMessage {
  GODBKind kind = GODBKind::kWarning;
  std::int32_t visitorID = -1;
  GString text;
  std::int32_t count = 0;
  std::int32_t link = 0;
};

// What the rows of general information told.
struct GODBGeneralInfo {
  bool isEmpty = true;
  GTable<std::int32_t> filters;  // message numbers
  bool dataFormat = false, compression = false, hasInfo = false;
  std::int32_t pageCount = 0;
  GRangeSet pages;
};
