/*
 * Supplies the English texts for the library's exceptions and sorts a caught exception by its
 * type. GARegisterExceptionTexts hands two tables to the message registry, one for general errors
 * and one keyed by GACode. GAExceptionHandler, called from a catch block, throws the current
 * exception again and passes it to the method for its kind, so that callers need no catch clauses
 * of their own for these types.
 */
#include "pdf-core/objects/GAExceptions.h"

#include <iterator>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

constexpr GMessageRecord kGeneralTexts[] = {
    {1000000, "Wrong Object Type"},
    {1000001, "General Exception"},
    {1000002, "Low Level Acrobat Exception"},
};

// The marks %1 to %3 are places for values of the single case, so a changed text must keep them
// with their meaning: in kInvalidObjectAt %3 is the file offset, in kInvalidTrailerAt %1 is.
constexpr GMessageRecord kTexts[] = {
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
    {GACode::kInvalidObjectAt, "Corrupt PDF: Invalid object (%1, %2) was found at file offset %3"},
    {GACode::kInvalidTrailerAt, "Corrupt PDF: Invalid trailer was found at offset %1"},
};

}  // namespace

void GARegisterExceptionTexts() {
  RegisterMessageTable("enUS", "WinAnsiEncoding", kGeneralTexts, std::size(kGeneralTexts));
  RegisterMessageTable("enUS", "WinAnsiEncoding", kTexts, std::size(kTexts));
}

GAExceptionHandler::~GAExceptionHandler() = default;

void GAExceptionHandler::HandleCurrentException() {
  // Clauses are tried from the top, so a class has to stand before any that it derives from. A
  // type that none of them names passes on to the caller, as does whatever a handling method
  // throws.
  try {
    // Needs an exception in flight: outside a catch block a bare throw ends the program through
    // std::terminate.
    throw;
  } catch (const GAExLowLevel& e) {
    HandleLowLevel(e);
  } catch (const GAExWrongObjectType& e) {
    HandleWrongObjectType(e);
  } catch (const GASimpleException& e) {
    HandleSimple(e);
  } catch (const GAException& e) {
    HandleGAException(e);
  }
}
