#pragma once

class GADocSaveParams;
class GLngMessage;
class GODocument;
class GrReportDatabaseSet;

// Fonts that the font service lent for a document: they are paid for when it is saved, or taken back here.
bool GPrHasUnpurchasedFonts(GODocument& document);
// Throws 3034 when the document can't be freed from them. The report, where there is one, then says that they failed,
// for this reason; the database must be flushed.
void GPrRevertUnpurchasedFonts(GODocument& document, GrReportDatabaseSet* databases, const GLngMessage& reason);
// Whether a flushed report tells of an error or a failure, after which nothing is paid for.
bool GPrHasErrors(GrReportDatabaseSet& databases);

// Saves the document; without those fonts, and with a warning, when they can't be paid for.
void GPrSaveWithPaidFonts(GODocument& document, const GADocSaveParams& params, GrReportDatabaseSet* databases);
