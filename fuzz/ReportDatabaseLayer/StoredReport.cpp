// A sound report database in which entries were taken away, replaced or made to refer to each other: it is refused with
// an error of the object layer, or it can be read, linked and saved, and then reads back.

#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <string>
#include <vector>

#include "ReportDatabaseLayer/GrReportModule.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// Words between blanks; "@7" refers to object 7.
const char* const kObjects[] = {
    "<< /Type /Catalog /Pages << /Type /Pages /Count 0 /Kids [ ] >> /ReportDatabase @2 >>",
    "<< /ID <01> /Records [ @5 ] /DocSlices [ << /FileInfo << /OrigDocPath (a:b) /OrigDocID [ <aa> <bb> ] >> /Records "
    "[ @5 ]"
    " /PageSlices [ @3 << /PageIndex 7 /Signature @16 /Records [ @4 @5 ] >> ] >> ] >>",
    "<< /PageIndex 0 /Signature @16 /AnnotSignature [ 2 ] /Records [ @4 ] >>",
    "<< /Configuration @6 /FirstObjectBBox [ 0 0 1 1 ] /UnLoggedIDs [ 4 ] /ReLoggedIDs [ @11 ] /LoggedVariables <<"
    " /Instances [ << /Value 0 /IDs @10 >> ] /A [ << /Value @12 /IDs @10 >> ] /B [ << /Value @13 /IDs @10 >> ] >> >>",
    "<< /Configuration @7 /LoggedVariables << /Instances [ << /Value @14 /IDs [ << /Type /DocID >> ] >> ] >> >>",
    "<< /Context @8 /Constants @9 /WarningLevel /Enforce /ConfigID 1 /AllowSignOff true >>",
    "<< /Context @8 /Constants @9 /ConfigID 2 /UpdateConfig @6 >>",
    "<< /StringID -1 /enUS (%[]A%,%[...]B%,%C%,%D%) /ExtensionID @15 >>",
    "<< /Category /Check /ActionID 5 /C @14 /D << /Type /ColorSpace /Name @15 /ColorSpace [ /Indexed /DeviceGray 0 "
    "<00> ] >> >>",
    "[ 3 @11 << /Type /AnnotID /Rect [ 0 0 1 1 ] /Index 0 /AnnotType 2 >> << /Type /PageID /PageIndex 0 >>"
    " << /Type /Area /Area [ [ 0 0 1 1 ] ] /AreaID 1 >> << /Type /RemContObjID /BBox [ 0 0 1 1 ] /RemovedID 2 >> ]",
    "<< /Type /UniqueID /UniqueID 1 /ObjectID << /Type /AnyObjectID /Index 1 >> >>",
    "<< /Type /Table /Values [ 1 (a) /b true @13 @15 << /Type /Rect /Coordinates [ 0 0 1 1 ] >> << /Type /ObjInfo "
    "/BBox [ 0 0 1 1 ] >>"
    " << /Type /Comparator /Comparator /= >> << /Type /InkCoverage /Area 1 /Names [ (a) ] /Levels [ 1 ] >>"
    " << /Type /FileInfo /DIPath (a:b) /UniqueID [ () ] /Permissions -1 >> << /Type /ViewingMode /ViewingMode @16 >> ] "
    ">>",
    "<< /Type /WithUnit /Value << /Type /Size /Coordinates [ 1 2 ] >> >>",
    "<< /Type /ReportItemString /Context @8 /VariableGroups << /A << /Type /GroupAll /AllValues [ 1 @12 ] >>"
    " /B << /Type /GroupRange /LowestValue 1 /HighestValue @13 >> /C << /Type /GroupOne /Value 1 >>"
    " /D << /Type /GroupInstances /Occurrences 2 /Range (0-3,5) >> >> >>",
    "<< /Type /StringID /StringID 5201070 /enUS (x) >>",
    "<< /Subtype /Form /BBox [ 0 0 1 1 ] /Version 1 /Length 0 >> stream\n\nendstream",
};
// What Damage can put in place of a word. The empty string takes the word away, so that a key may
// be left without its value and the words after it pair up differently. These entries come first
// in the stock, at indices 0 to 14.
const char* const kOtherWords[] = {"",
                                   "null",
                                   "-1",
                                   "2147483647",
                                   "-2147483648",
                                   "4294967295",
                                   "0.000001",
                                   "()",
                                   "(-)",
                                   "(%[.)",
                                   "(:::)",
                                   "(%Instances%)",
                                   "99999999999999999999999999999",
                                   "<<>>",
                                   "[]"};

// Splits kObjects into words, lets each four bytes of input replace one of them, and joins the
// words into a PDF file. Input of fewer than four bytes leaves the database sound.
std::string Damage(const std::uint8_t* data, std::size_t size) {
  std::vector<std::string> words, stock(std::begin(kOtherWords), std::end(kOtherWords));
  std::vector<std::size_t> changeable;
  // An object's number is its place in kObjects, counted from 1. The "@" references depend on that
  // order, so an object put in between shifts the targets of all references to later ones.
  for (std::size_t number = 1; number <= std::size(kObjects); ++number) {
    words.push_back("\n" + std::to_string(number) + " 0 obj");
    const std::string object = kObjects[number - 1];
    // At the last word find gives npos; substr then takes what is left of the string, and the loop
    // condition ends the splitting.
    for (std::size_t start = 0, end = 0; end != std::string::npos; start = end + 1) {
      end = object.find(' ', start);
      const std::string word = object.substr(start, end - start);
      // "@7" becomes "7 0 R" but stays a single word, so a reference is replaced as a whole.
      words.push_back(word[0] == '@' ? word.substr(1) + " 0 R" : word);
      // Brackets are neither replaced nor used as replacements, which keeps the nesting of arrays
      // and dictionaries balanced.
      if (word == "<<" || word == ">>" || word == "[" || word == "]") continue;
      changeable.push_back(words.size() - 1);
      // Each changeable word is also a possible replacement, references included. This is how
      // objects come to refer to themselves or to each other in a circle.
      stock.push_back(words.back());
    }
    words.push_back("endobj");
  }
  for (; size >= 4; data += 4, size -= 4) {
    // Two little-endian 16-bit numbers choose the place and the replacement, each reduced to its
    // list's size. The bytes 9 0 1 0 take changeable word 9, the catalog's reference to object 2,
    // and put "null" there. If a place is chosen twice, the last replacement stays; the stock
    // holds copies, so a replaced word can still be used elsewhere.
    words[changeable[(data[0] | data[1] << 8) % changeable.size()]] = stock[(data[2] | data[3] << 8) % stock.size()];
  }
  std::string file = "%PDF-1.4\n";
  for (const std::string& word : words) file += word + " ";
  // The trailer and the object headers are not among the changeable words, so the file keeps its
  // root and its numbering. There is no cross-reference table, so the reader has to find the
  // objects itself.
  return file + "\ntrailer << /Root 1 0 R >>\n";
}

// Adds up the instance counts of all report items. Each item's text is also built and formatted on
// the way, only to exercise that code; the texts are dropped.
std::size_t CountInstances(GrReportDatabase& database) {
  std::size_t count = 0;
  for (const GrReportItem& item : GrCollectReportItems(database)) {
    GrReportItemString line;
    item.FillItemStringWithInstances(line);
    line.Format();
    item.GetText();
    item.FormatText(0);
    count += static_cast<std::size_t>(item.GetInstanceCount());
  }
  return count;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool isStarted = GrReportModule::Initialize();
  if (!isStarted) std::abort();
  // Held in shared memory rather than on disk, and named after the process so that fuzzers running
  // side by side do not overwrite each other's file.
  const GPathName path("/dev/shm/fuzz-report-" + std::to_string(getpid()));
  // The temporary stream is closed at the end of this statement, so the file is complete before
  // the database opens it.
  std::ofstream(path.GetNative(), std::ios::binary) << Damage(data, size);
  std::unique_ptr<GrReportDatabase> database;
  try {
    database = std::make_unique<GrReportDatabase>(path);
  } catch (const GAException&) {
    // With no input nothing was replaced, and refusing the sound database is a failure. Exceptions
    // other than GAException are not caught and end the run.
    if (size == 0) std::abort();
  }
  if (database) {
    const std::size_t count = CountInstances(*database);
    // Saves over the file that the database was read from, while that database is still open.
    database->SaveAs(path);
    GrReportDatabase again(path);
    // Saving may lose damaged instances but must not invent any.
    if (CountInstances(again) > count) std::abort();
    // The parent is passed as a plain pointer. It stays valid because the first database is
    // declared outside this block and so outlives the second.
    again.SetParentDatabase(database.get());
    CountInstances(again);
    for (const GrRecordConfiguration* kind : database->CollectConfigurations())
      again.GetRecordStore().ImportConfiguration(kind);
  }
  unlink(path.c_str());
  return 0;
}
