/*
 * Holds the English texts for the codes of the PDF object layer and hands them to the message
 * tables of the core layer. There are four tables, each with its own range of codes: general
 * failures, low-level failures, names of stream filters and findings about file syntax. They are
 * local to this code, so other code can reach a text only by its code, and only after
 * GARegisterMessageTables has run.
 */
#include "pdf-core/objects/GAMessages.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// The first code is the one that GAExWrongObjectType always carries, so the two must stay the
// same.
constexpr GMessageRecord kGeneralTexts[] = {
    {1000000, "Wrong Object Type"},
    {1000001, "General Exception"},
    {1000002, "Low Level Acrobat Exception"},
};

// The rows use the constants of GACode, so a code renumbered there takes its text along. The marks
// %1, %2 and %3 stand for context values in the order the thrower gives them: object 12,
// generation 0 and offset 3456 read as "Invalid object (12, 0) was found at file offset 3456".
// Changing the order of the marks in a text is harmless, but changing their numbers shows the
// wrong values. Long texts are split into adjacent literals, which the language joins without
// adding a space, so each part must bring its own.
constexpr GMessageRecord kLowLevelTexts[] = {
    {GACode::kDirectHasNoID, "Direct object has no ID"},
    {GACode::kNoDocument, "Could not determine the document containing the object"},
    {GACode::kHasParent, "Direct object already has a parent container"},
    {GACode::kReadOnlyCreate, "Cannot create object in read-only document"},
    {GACode::kReadOnlyDelete, "Cannot delete object in read-only document"},
    {GACode::kNoOffsetDirect, "Cannot get byte offset for a direct object"},
    {GACode::kNoOffsetNew, "Cannot get byte offset for a new object"},
    {GACode::kNoXRef, "Corrupt PDF: Cannot find 'xref' during building Xref table"},
    {GACode::kBadXRefCount, "Corrupt PDF: Nr of refs is 0 or NaN during building Xref table"},
    {GACode::kParser, "Corrupt PDF: Parser error"},
    {GACode::kIncrementalReadOnly, "Cannot do an incremental save to a file that has been opened read-only!"},
    {GACode::kNotWritable, "Cannot save to a file that is read-only or in use!"},
    {GACode::kNoTrailer, "Cannot find trailer dictionary"},
    {GACode::kCorruptXRef, "Corrupt cross-reference table"},
    {GACode::kNoVersion, "Corrupt PDF: Cannot find version number in PDF header"},
    {GACode::kExternalFile, "Unable to open the external file with stream data"},
    {GACode::kURLFile, "File specifications with URLs not supported"},
    {GACode::kEmbeddedFile, "Embedded files not supported"},
    {GACode::kUnknownHandler, "Unknown Encryption security handler"},
    {GACode::kNoHeader, "Cannot find valid PDF header near start of file"},
    {GACode::kEncryptionVersion, "Unknown Encryption version"},
    {GACode::kEncryptionRevision, "Unknown Encryption revision"},
    {GACode::kPassword, "Unknown Encryption password"},
    {GACode::kEncryptionTrailer, "Encryption trailer error"},
    {GACode::kEncryptionChange, "Encryption parameter changes not supported"},
    {GACode::kPasswordRights, "Not enough rights to change the password"},
    {GACode::kCannotOpen, "Cannot open document"},
    {GACode::kFileChanged, "Another program has changed the file since it was opened"},
    {GACode::kPagesUnreadable, "Corrupt PDF: Pages cannot be read, and saving would lose them"},
    {GACode::kExternalFileOutside,
     "Stream %1 has its data in another file. Such files are read only from the folder that the preference \"Folder\" "
     "of "
     "\"ExternalData\" names"},
    {GACode::kAES256, "Encryption with AES-256 is not supported"},
    {GACode::kMetadataUnreadable, "The XMP metadata are too large or lie in another file"},
    {GACode::kInvalidObjectAt, "Corrupt PDF: Invalid object (%1, %2) was found at file offset %3"},
    {GACode::kInvalidTrailerAt, "Corrupt PDF: Invalid trailer was found at offset %1"},
};

// These are names and not sentences, one for each way of packing stream data. The last row is the
// name for a filter that is none of the others.
constexpr GMessageRecord kFilterTexts[] = {
    {1000501, "ASCII Hex"}, {1000502, "ASCII 85"},  {1000503, "CCITT Fax"}, {1000504, "JPEG"},     {1000505, "ZIP"},
    {1000506, "LZW"},       {1000507, "RunLength"}, {1000508, "JBIG2"},     {1000509, "JPEG2000"}, {1000510, "Unknown"},
};

// The rows up to 1001025 deal with how objects are written: the object number, generation number
// and keywords, then references, hexadecimal strings, and the marks around stream data and the end
// of the object. From 1001026 on they deal with size limits. Each limit is the largest value still
// allowed, so an array of 8191 elements is within it and one of 8192 is not. The numbers are only
// part of the text here; changing one does not change any check.
constexpr GMessageRecord kSyntaxTexts[] = {
    {1001000, "Unexpected end of input"},
    {1001001, "Non EOL whitespace before object number"},
    {1001002, "Did not find object number"},
    {1001003, "Unexpected token after object number"},
    {1001004, "Non space between object number and generation number"},
    {1001005, "Extra whitespace between object number and generation number"},
    {1001006, "Did not find generation number"},
    {1001007, "Unexpected token after generation number"},
    {1001008, "Non space between generation number and 'obj' keyword"},
    {1001009, "Extra whitespace between generation number and 'obj' keyword"},
    {1001010, "Did not find 'obj' keyword"},
    {1001011, "Non EOL after 'obj' keyword"},
    {1001012, "Syntax error in indirect reference"},
    {1001013, "Odd number of characters in hexadecimal string"},
    {1001014, "Illegal character in hexadecimal string"},
    {1001015, "Carriage return without line feed after 'stream' keyword"},
    {1001016, "No EOL after 'stream' keyword"},
    {1001017, "No EOL between stream data end and 'endstream' keyword"},
    {1001018, "Illegal character in EOL marker"},
    {1001019, "No 'endstream' keyword after stream data"},
    {1001020, "Unexpected characters before 'endobj' keyword"},
    {1001021, "No EOL before 'endobj' keyword"},
    {1001022, "No 'endobj' keyword found"},
    {1001023, "No EOL after 'endobj' keyword"},
    {1001024, "Did not find 'stream' keyword"},
    {1001025, "The value of Length does not match the number of bytes"},
    {1001026, "Negative integer value is smaller than -2^31"},
    {1001027, "Integer value is larger than 2^31-1"},
    {1001028, "Array contains more than 8191 elements"},
    {1001029, "Name with more than 127 bytes"},
    {1001030, "Dictionary contains more than 4095 elements"},
    {1001031, "String with more than 65535 bytes"},
};

}  // namespace

// Must run before a text is looked up, since nothing else registers these tables. The language and
// the encoding apply to a whole table, so a text added to one must be English and its bytes must
// be in WinAnsiEncoding.
void GARegisterMessageTables() {
  // The count comes from the array itself, so a row can be added without touching this call. A new
  // table, however, needs a call of its own here. The arrays have static storage and stay valid
  // until the program ends.
  RegisterMessageTable("enUS", "WinAnsiEncoding", kGeneralTexts, std::size(kGeneralTexts));
  RegisterMessageTable("enUS", "WinAnsiEncoding", kLowLevelTexts, std::size(kLowLevelTexts));
  RegisterMessageTable("enUS", "WinAnsiEncoding", kFilterTexts, std::size(kFilterTexts));
  RegisterMessageTable("enUS", "WinAnsiEncoding", kSyntaxTexts, std::size(kSyntaxTexts));
}
