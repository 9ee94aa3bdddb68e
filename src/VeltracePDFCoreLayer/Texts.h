/*
 * Pairs each English wording with a number of its own, so that code refers to a text by its
 * constant instead of repeating the words. The entries are inline constants, so all sources that
 * include the header share one object for each. The numbers have gaps and don't run strictly
 * upwards through the groups, so look through the whole list before adding one.
 */
#pragma once

#include "BasicFrameworkCoreLayer/text/GText.h"

// What the history of a document says in words: records of the edit log, names and states of sessions, statements of
// certificates.
namespace GvwTexts {

inline const GText kChangedAnnotations{1201010, "Changed annotation(s)"};
inline const GText kChangedBookmarks{1201011, "Changed bookmark(s)"};
inline const GText kChangedThreads{1201012, "Changed article thread(s)"};
// Name trees and number trees are the two kinds of lookup trees in a PDF: the first has strings as
// keys, the second integers.
inline const GText kChangedNameTree{1201013, "Changed name tree"};
inline const GText kChangedNumberTree{1201014, "Changed num tree"};
inline const GText kPagesInserted{1201015, "Pages are inserted"};
inline const GText kPagesMoved{1201016, "Pages are moved"};
inline const GText kAnnotationsImported{1201017, "Annotations are imported"};
inline const GText kThreadAdded{1201018, "Article thread has been added"};
inline const GText kThreadRemoved{1201019, "Article thread has been removed"};
inline const GText kThumbnailsChanged{1201020, "Thumbnails have changed"};
inline const GText kPageLabelsChanged{1201021, "Page labels have changed"};
inline const GText kPageContentModified{1201022, "Page content has been modified"};
inline const GText kPagesDeleted{1201023, "Pages were deleted"};
inline const GText kPagesReplaced{1201024, "Pages were replaced"};
inline const GText kAnnotationAdded{1201025, "Annotation was added"};
inline const GText kAnnotationRemoved{1201026, "Annotation was removed"};
// Covers several kinds of page changes in one text, where the entries above name a single kind.
inline const GText kPagesChanged{1201027, "Pages have changed (deleted, moved or removed)"};
inline const GText kSignatureUpdated{1201028, "Preflight Signature was updated"};
inline const GText kModifiedBefore{1201029, "Modified before Edit Log was started"};
inline const GText kHistoryMerged{1201030, "History was taken over from another file"};
inline const GText kFurtherChanges{1201031, "Further changes are not listed"};
// One text for two causes. Fast Web View is the linearized layout of a PDF, which concerns the
// order of the file and not what its pages show.
inline const GText kSavedOtherwise{1201032, "File was saved with other security, or Fast Web View was switched"};
inline const GText kJobInfoChanged{1201061, "Veltrace Job Info Changed"};
inline const GText kTicketAdded{1201065, "Proof of Preflight Ticket was added"};

inline const GText kOriginalDocument{1201070, "Original document"};
inline const GText kForeignSession{1201071, "Non-Veltrace session"};
inline const GText kActiveSession{1201072, "Active Session"};
inline const GText kStartedByTicket{1201073, "Session started by adding Proof of Preflight Ticket"};
// From here on the texts state how a document relates to the workflow, while those just above name
// sessions.
inline const GText kNotInWorkflow{1201080, "Not in Veltrace workflow"};
inline const GText kInWorkflow{1201081, "In Veltrace workflow"};
inline const GText kEditedOutside{1201082, "Edited outside the Veltrace workflow"};
inline const GText kCorrupt{1201083, "Corrupt"};
inline const GText kUnknownEdits{1201110, "Unknown edits done outside the Veltrace workflow"};
// Differs from the text before it by giving the evidence: the digital signature no longer holds.
inline const GText kUnknownEditsFound{1201111, "Unknown edits detected (the digital signature has been made invalid)"};

// The %1 is the place of the version, directly behind the "v", so the value needs no "v" of its
// own.
inline const GText kPreflightCertificate{1201090, "Norvane Preflight Certificate v%1"};
// Three wordings for conformity: without the profile's name, with it in place of %1, and for the
// case that no profile is set. Only the second takes a value.
inline const GText kConforms{1201094, "Conforms to Preflight Profile"};
inline const GText kConformsTo{1201095, "Conforms to Preflight Profile %1"};
inline const GText kConformsToNone{1201096, "Conforms to Preflight Profile (no Preflight Profile set)"};
// A document that was not checked is kept apart from one that was checked and has errors.
inline const GText kNotPreflighted{1201105, "Not preflighted"};
inline const GText kPreflightedWithErrors{1201106, "Preflighted with errors"};
inline const GText kPreflightedSuccessfully{1201107, "Preflighted successfully"};
inline const GText kNoSuchCertificate{1201200, "Non-existing certificate ID"};

}  // namespace GvwTexts
