/*
 * Lumarin: checks, corrects and saves PDF files for print.
 *
 * A program starts the library, works with handles, and stops it again:
 *
 *   NLM_FilePath path = {sizeof path, "/data/a.pdf", NLM_ENCODING_UTF8, NLM_PATH_NATIVE, NULL};
 *   NLM_PdfHandle pdf = NULL;
 *   NLM_CreatePdfBlock open = {sizeof open, &path, &pdf, NULL};
 *   NLM_PageCountBlock pages = {sizeof pages, &pdf, 0};
 *
 *   if (NLM_Initialize(NULL) < NLM_FIRST_ERROR && NLM_CreatePdfHandle(&open) < NLM_FIRST_ERROR) {
 *     NLM_GetPageCount(&pages);
 *     printf("%d pages\n", (int)pages.count);
 *     NLM_DeletePdfHandle(&pdf);
 *   }
 *   NLM_Finalize();
 *
 * A preflight run takes five steps more; "Processing" below shows them in full:
 *
 *   NLM_CreateConfiguration, NLM_SetFilePathToSetting   choose a profile, and action lists if you like
 *   NLM_SetAsCurrentConfiguration
 *   NLM_Process                                         checks and corrects the document, and makes a report
 *   NLM_GetReportStatsForReport, NLM_GetError ...       read the report, or NLM_ExportXMLReport
 *   NLM_SavePdf                                         keeps the corrections
 *
 * Results. Every function returns a code of NLM_ResultCode: 0 for success, a number below NLM_FIRST_ERROR for success
 * with a warning, everything else for a failure. NLM_GetErrorString tells what a code means, and
 * NLM_GetLastErrorDescription what went wrong with which file. Show the second: what the system refuses (no right to
 * read or write, a full disk) and damage in a file come as codes like NLM_E_BASIC and NLM_E_PDF, whose texts say
 * little. After NLM_E_LIBRARY, a fault that the library does not know, every call answers so: NLM_Finalize and a new
 * start bring it back.
 *
 * Blocks. Most functions take one block: a structure whose first field holds its size, `sizeof` the structure. Later
 * versions of the library may add fields at the end; a program that was built with an older header goes on working.
 * Fields marked "out" are written by the library, all others are yours and stay as they are. Pointers may be null only
 * where that is said. Zero everything that you do not set: `NLM_SavePdfBlock save = {.size = sizeof save};` does that.
 * But 0 is no encoding: a field for one must be set.
 *
 * Handles. A handle stands for an open document. Blocks hold the address of your handle variable, not the handle. A
 * handle that was deleted is refused, as is everything that the library never gave out.
 *
 * Functions of yours. An exception that leaves one cancels the call under way, which ends with NLM_E_ABORTED.
 *
 * Threads. Call the library from one thread at a time. Processes work side by side, also those that a started one
 * forks: use them to keep several cores busy.
 *
 * The end. No call may be under way when main ends or something calls exit: cancel it first, or leave by _exit.
 * Destructors of global objects may close handles and stop the library, no more.
 *
 * Unloading. Call NLM_Finalize before dlclose: files that are left open stay open and locked until the process ends.
 *
 * The structures are packed to 4 bytes: their pointers and doubles may lie at addresses that are no multiple of 8.
 */
#ifndef NLM_H
#define NLM_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

#if defined(__GNUC__)
#define NLM_API __attribute__((visibility("default")))
#else
#define NLM_API
#endif

#pragma pack(push, 4)

/* ---- Shared types ---- */

typedef struct NLM_Pdf_ *NLM_PdfHandle;
typedef struct NLM_Report_ *NLM_ReportHandle;
typedef struct NLM_Mutator_ *NLM_MutatorHandle;

/* How the bytes of a text are read. A field for it must hold one of these, also beside a null pointer. */
enum NLM_Encoding {
  NLM_ENCODING_NONE = 100000,   /* no text: only with a null pointer */
  NLM_ENCODING_ASCII = 100001,  /* 7-bit ASCII */
  NLM_ENCODING_SYSTEM = 100002, /* the system's own: UTF-8, whatever the locale */
  NLM_ENCODING_UTF8 = 100003,
  NLM_ENCODING_UTF16 = 100004 /* 16-bit units in the machine's byte order, without a mark, ended by a zero unit */
};

/*
 * A buffer of yours for a text or other bytes. Lengths count bytes. With `text` null the library only tells the length
 * that is needed. A text that fits exactly has no zero behind it: add room for one if you want it. What does not fit
 * gives NLM_E_BUFFER_TOO_SMALL; a text is then cut, even within a character, unless the function says otherwise. A call
 * overwrites `length`: set it again before the next one.
 */
typedef struct NLM_Text {
  int32_t size;
  char *text;
  int32_t length; /* room in the buffer; out: bytes written, or needed */
} NLM_Text;

enum NLM_PathStyle {
  NLM_PATH_COLON = 1, /* "Volume:folder:file" */
  NLM_PATH_NATIVE = 2 /* "/folder/file" */
};

/* A file or folder. Paths are absolute. A null or empty `path` stands for none, where that is allowed; the pointer
 * to this block may be null only where that is said. */
typedef struct NLM_FilePath {
  int32_t size;
  const char *path;
  int32_t encoding;      /* NLM_Encoding */
  int32_t style;         /* NLM_PathStyle */
  const void *reference; /* null: there are no file references on this system */
} NLM_FilePath;

/* A moment as a clock in its own time zone shows it. */
typedef struct NLM_DateTime {
  int32_t size;
  int32_t day;
  int32_t month;
  int32_t year;
  int32_t hour;
  int32_t minute;
  int32_t second;
  int32_t zoneSign; /* 1 east of Greenwich, -1 west */
  int32_t zoneHours;
  int32_t zoneMinutes;
} NLM_DateTime;

/*
 * The passwords of a PDF document; each may be null. Their bytes are taken as they are, the first 32 of them. Other PDF
 * programs expect PDFDocEncoding, which for letters like umlauts is Latin-1, not UTF-8: save with that. A document also
 * opens with the UTF-8 form of its password.
 */
typedef struct NLM_Passwords {
  int32_t size;
  const NLM_Text *user;
  const NLM_Text *owner;
} NLM_Passwords;

/* ---- Start and stop ---- */

/* A failed assertion of the library: a fault in its code that it goes on from. Valid only during the call. */
typedef struct NLM_Assertion {
  const NLM_Text *condition;
  const NLM_Text *file;
  int32_t line;
  void *userData;
} NLM_Assertion;

typedef void (*NLM_AssertCallback)(const NLM_Assertion *assertion);

/*
 * Where the library finds its data files; null for the usual place. What is given and not there gives a warning, and
 * the usual place counts.
 */
typedef struct NLM_ResourceBlock {
  int32_t size;
  const NLM_FilePath *resourceFolder;    /* "Resources" beside the library, or beside its folder */
  const NLM_FilePath *cmapFolder;        /* "CMap" in the resource folder */
  const NLM_FilePath *fontMetricsFolder; /* "FontMetrics" in the resource folder */
  const NLM_FilePath *languageFolder;    /* "lng" in the resource folder */
  const NLM_FilePath *xyzProfile;        /* "ICC/Norvane XYZ Profile.icc" in the resource folder */
  const NLM_FilePath *reportLayout;
  const NLM_FilePath *reportFonts; /* version 2 */
  const NLM_FilePath *reserved;    /* version 3 */
  const NLM_FilePath *xmlFolder;   /* version 4; "xml" in the resource folder */
} NLM_ResourceBlock;

/* How your product is called in the library's texts. Null or empty texts leave the library's own names. */
typedef struct NLM_ProductBlock {
  int32_t size;
  int32_t encoding; /* NLM_Encoding of the texts */
  const char *name;
  const char *folderName;
  const char *version;
  const char *code;
  const void *reserved;
  const char *identifier; /* version 2 */
} NLM_ProductBlock;

typedef struct NLM_InitializeBlock {
  int32_t size;
  int32_t reserved1;
  const NLM_FilePath *temporaryFolder; /* null: /tmp, whatever TMPDIR says. Gets a private folder. */
  const NLM_ResourceBlock *resources;  /* may be null */
  const NLM_ProductBlock *product;     /* may be null */
  NLM_AssertCallback assertCallback;   /* may be null */
  void *userData;                      /* for assertCallback */
  int32_t reserved2;
  const NLM_FilePath *networkFramework;  /* version 2; may be null */
  const NLM_FilePath *flatteningLibrary; /* version 3; null: "libLumarinFlattener.so" beside the library */
} NLM_InitializeBlock;

/*
 * Starts the library. The block may be null. Usually the result is a warning: NLM_W_NO_FLATTENING where there is no
 * flattening library and nothing else to tell. After a failure the library is not started, and only NLM_GetErrorString
 * tells why. On a started library it changes nothing and returns NLM_W_ALREADY_INITIALIZED: starts are not counted, one
 * NLM_Finalize stops it.
 */
NLM_API int32_t NLM_Initialize(const NLM_InitializeBlock *block);

/* Stops the library; all handles become invalid and unsaved changes are lost. It can be started again. */
NLM_API int32_t NLM_Finalize(void);

/* Gives back memory that only makes later calls faster. */
NLM_API int32_t NLM_CollectGarbage(void);

/* ---- About the library ---- */

enum NLM_BuildType {
  NLM_BUILD_ALPHA = 9000000,
  NLM_BUILD_BETA = 9000001,
  NLM_BUILD_CANDIDATE = 9000002,
  NLM_BUILD_FINAL = 9000003
};

typedef struct NLM_LibraryInfo {
  int32_t size;
  int32_t encoding;      /* NLM_Encoding of the names; with NLM_ENCODING_NONE their lengths become -1 */
  int32_t majorVersion;  /* out */
  int32_t minorVersion;  /* out; a hundred for each update */
  int32_t buildType;     /* out; NLM_BuildType */
  int32_t releaseNumber; /* out; of an alpha, beta or release candidate */
  int32_t buildNumber;   /* out */
  int32_t day;           /* out; when the library stops working: 31 December 9999 for a final version */
  int32_t month;         /* out */
  int32_t year;          /* out */
  NLM_Text *productName; /* out; may be null, like the next two */
  NLM_Text *folderName;
  NLM_Text *productCode;
} NLM_LibraryInfo;

typedef struct NLM_LibraryInfoBlock {
  int32_t size;
  int32_t encoding;      /* NLM_Encoding of the report */
  NLM_LibraryInfo *info; /* may be null */
  NLM_Text *report;      /* out; may be null. A text about library and machine for the support; slow to make. */
  int32_t reportForm;    /* version 2; 1: only the part about the library */
} NLM_LibraryInfoBlock;

/* Works on a library that is not started, too. */
NLM_API int32_t NLM_GetLibraryInfo(const NLM_LibraryInfoBlock *block);

/* The number of languages that the library's texts can be had in; -1 when that cannot be told. */
NLM_API int32_t NLM_GetLanguageCount(int32_t *count);

/*
 * All languages, in the same order in each list. Between two entries stands a zero: one byte in the first two lists, a
 * 16-bit unit in the third. A list that does not fit is not written at all.
 */
typedef struct NLM_LanguagesBlock {
  int32_t size;
  NLM_Text *codes;        /* out; ASCII, like "enUS" */
  NLM_Text *names;        /* out; NLM_ENCODING_SYSTEM */
  NLM_Text *unicodeNames; /* out; NLM_ENCODING_UTF16 */
} NLM_LanguagesBlock;

/* A list that is written leaves its length as it was: ask for it without a buffer first. */
NLM_API int32_t NLM_GetSupportedLanguages(const NLM_LanguagesBlock *block);

typedef struct NLM_LastErrorBlock {
  int32_t size;
  NLM_Text *description;        /* out; in the current language; may be null */
  NLM_Text *englishDescription; /* out; may be null */
  int32_t encoding;             /* NLM_Encoding of both */
} NLM_LastErrorBlock;

/*
 * What went wrong in the call before this one, and with which file. Ask at once: the next call, NLM_DeletePdfHandle
 * too, clears it. It is empty after a success or a warning, and needs a started library.
 */
NLM_API int32_t NLM_GetLastErrorDescription(const NLM_LastErrorBlock *block);

typedef struct NLM_ErrorStringBlock {
  int32_t size;
  int32_t code;         /* the result code in question */
  const char *english;  /* out; always set, lives as long as the process */
  NLM_Text *text;       /* out; the same in the language below; may be null */
  int32_t encoding;     /* NLM_Encoding of `text` */
  const char *language; /* one of NLM_GetSupportedLanguages, like "enUS"; with null, `text` is not written */
} NLM_ErrorStringBlock;

/* What a result code means. While the library is not started it gives only the English text. */
NLM_API int32_t NLM_GetErrorString(NLM_ErrorStringBlock *block);

typedef struct NLM_AssertBlock {
  int32_t size;
  NLM_AssertCallback callback;
  void *userData;
} NLM_AssertBlock;

/* Replaces the assertion callback. It stays when the library stops. */
NLM_API int32_t NLM_SetAssertCallback(const NLM_AssertBlock *block);
/* Removes it. */
NLM_API int32_t NLM_ResetAssertCallback(void);

/* ---- PDF documents ---- */

typedef struct NLM_CreatePdfBlock {
  int32_t size;
  const NLM_FilePath *path;
  NLM_PdfHandle *pdf;             /* out */
  const NLM_Passwords *passwords; /* may be null. With both given, only the owner password is tried. */
} NLM_CreatePdfBlock;

/*
 * Opens a PDF file. Two handles on one file share the document, with all its changes; the passwords of the second call
 * do not matter then. A file that is a profile, a report or the like gives the code that says so. A missing or wrong
 * password gives NLM_E_ENCRYPTED, and so does encryption other than with RC4 or AES-128. One that is no PDF file gives
 * NLM_E_FILE_TYPE.
 *
 * A damaged file is repaired as far as that goes, without a warning. So a file that is still being copied may open,
 * with pages missing: wait until it is complete. The file is read for as long as the document is open. Once it
 * was written to or replaced, opening it again gives a document of its own.
 *
 * Data that a document keeps in other files are not read, since they may be anybody's. The system preference "Folder"
 * of the section "ExternalData" names a folder whose files may be read, also those below it; a save never does.
 */
NLM_API int32_t NLM_CreatePdfHandle(const NLM_CreatePdfBlock *block);

/* Closes the document with its last handle; changes that were not saved are lost. The variable becomes null. */
NLM_API int32_t NLM_DeletePdfHandle(NLM_PdfHandle *pdf);

typedef struct NLM_PageCountBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t count; /* out */
} NLM_PageCountBlock;

/* The number of pages that the document says it has. */
NLM_API int32_t NLM_GetPageCount(NLM_PageCountBlock *block);

/* Every pointer but `pdf` may be null. A text or date that the document lacks gives an empty text, a date untouched. */
typedef struct NLM_DocumentInfoBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t encoding; /* NLM_Encoding of the texts, also when none is asked for; never NLM_ENCODING_NONE */
  NLM_Text *title;  /* out, like all that follows */
  NLM_Text *author;
  NLM_Text *subject;
  NLM_Text *keywords;
  NLM_Text *creator;  /* the program that made the original */
  NLM_Text *producer; /* the program that made the PDF file */
  NLM_DateTime *creationDate;
  NLM_DateTime *modDate;
  NLM_Text *trapped;    /* "True", "False" or "Unknown" */
  int32_t majorVersion; /* of the PDF format */
  int32_t minorVersion;
} NLM_DocumentInfoBlock;

/* The fields are written in their order; the first that cannot be written ends the call. */
NLM_API int32_t NLM_GetDocumentInfo(NLM_DocumentInfoBlock *block);

enum NLM_Encryption {
  NLM_ENCRYPTION_KEEP = 0, /* as the document has it */
  NLM_ENCRYPTION_RC4_40 = 1,
  NLM_ENCRYPTION_RC4_128 = 2,
  NLM_ENCRYPTION_AES_128 = 3
};

/* What a reader without the owner password may do. 0 keeps what the document allows; one that was not
 * encrypted before allows nothing that is not named. A value that does not go with the encryption of the saved file
 * allows nothing. */
enum NLM_Printing { NLM_PRINTING_NONE = 1, NLM_PRINTING_LOW_RESOLUTION = 2, NLM_PRINTING_ALL = 3 };
enum NLM_Changes {
  NLM_CHANGES_NONE = 1,
  NLM_CHANGES_PAGES = 2,    /* insert, remove and turn pages; not with RC4_40 */
  NLM_CHANGES_FORMS = 3,    /* fill in forms and sign; not with RC4_40 */
  NLM_CHANGES_LAYOUT = 4,   /* change content; only with RC4_40 */
  NLM_CHANGES_ANNOTATE = 5, /* annotate, and fill in forms */
  NLM_CHANGES_ALL = 6       /* all but taking pages out */
};
enum NLM_Copying {
  NLM_COPYING_NONE = 1,
  NLM_COPYING_ALL = 2,
  NLM_COPYING_ACCESSIBILITY = 3 /* only for screen readers; not with RC4_40 */
};

typedef struct NLM_SavePdfBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  const NLM_FilePath *path;       /* not null; an empty path in it stands for the document's own file */
  int32_t merge;                  /* not 0: equal objects are written once */
  const NLM_Passwords *passwords; /* new ones; null, here or for one of the two, keeps the old */
  int32_t encryption;             /* NLM_Encryption */
  int32_t changes;                /* NLM_Changes */
  int32_t printing;               /* NLM_Printing */
  int32_t copying;                /* NLM_Copying */
  int32_t metadata;               /* 1: metadata is encrypted too, 2: it stays readable, 0: as it was */
  int32_t linearize;              /* version 2; not 0: arranged for reading over a network */
} NLM_SavePdfBlock;

/*
 * Saves the document. The old file stays whole until the new one is complete; after a failure the document still has
 * all its changes. The handle then stands for the new file. A file that is open through another handle is refused with
 * NLM_E_STILL_OPEN. Any other file of that name is replaced, and folders that are missing are made.
 *
 * A save fails with NLM_E_FILE_IN_USE when another program has written to the document's file since it was opened, or
 * has put a new file under its name which this save would replace.
 *
 * A signed document that has neither changes nor a history is copied as it is, unless the block asks for more: its
 * signatures hold.
 *
 * What can't be read from a damaged file can't be written. Where pages would be lost, the save fails with NLM_E_SAVE;
 * where other objects are, or the file is cut off, it succeeds with NLM_W_OBJECTS_LOST: keep the old file then. A
 * document whose page tree is empty or no tree is saved without linearization, with NLM_W_NOT_LINEARIZED.
 *
 * Fonts that runs got from the font service are paid for here. Where that fails, the document is saved without them,
 * with NLM_W_FONTS_NOT_PAID, and the report of the last run names those that it got among its failures.
 *
 * It is the passwords that encrypt a file, with AES-128 if it was not encrypted and `encryption` is 0. Without any, or
 * with both empty, it is written unencrypted, whatever the other fields say. Restrictions need an owner password that
 * is not the user password. To change any of this in an encrypted document, open it with its owner password; otherwise
 * the save ends with NLM_E_PDF_LOW_LEVEL.
 */
NLM_API int32_t NLM_SavePdf(const NLM_SavePdfBlock *block);

/* ---- Report documents ---- */

typedef struct NLM_CreateReportBlock {
  int32_t size;
  const NLM_FilePath *path;
  NLM_ReportHandle *report; /* out */
} NLM_CreateReportBlock;

/* Opens a PDF file that holds a report of this library. */
NLM_API int32_t NLM_CreateReportHandle(const NLM_CreateReportBlock *block);
/* Closes the report with its last handle. The variable becomes null. Until then a report of a run holds its document's
 * file open, also when that was closed, and one of its own: whoever keeps thousands needs room for so many files. */
NLM_API int32_t NLM_DeleteReportHandle(NLM_ReportHandle *report);

enum NLM_TemplateType { NLM_TEMPLATE_PDF_REPORT = 0, NLM_TEMPLATE_ANNOTATED_REPORT = 1 };

typedef struct NLM_ReportTemplateBlock {
  int32_t size;
  const NLM_FilePath *path;
  int32_t isTemplate;   /* out; 1 or 0. With 0 nothing else is written. */
  int32_t encoding;     /* NLM_Encoding of the name */
  NLM_Text *name;       /* out; may be null. A name that does not fit is not written at all. */
  const char *language; /* version 2; one of NLM_GetSupportedLanguages; null: the current one */
  int32_t type;         /* version 3; out; NLM_TemplateType */
} NLM_ReportTemplateBlock;

/* Tells whether a file says how reports look, and what it is called. A file that is not there is no template. */
NLM_API int32_t NLM_GetReportTemplateInfo(NLM_ReportTemplateBlock *block);

typedef struct NLM_SaveReportBlock {
  int32_t size;
  const NLM_ReportHandle *report;
  const NLM_FilePath *path;
  const NLM_FilePath *documentPath;   /* version 2; may be null. Where the report says that the document is. */
  const NLM_FilePath *reportLocation; /* may be null. Where the report will be moved to: its links start from there. */
} NLM_SaveReportBlock;

/*
 * Writes the report as a PDF file for people, of the kind and with the look that NLM_SETTING_REPORT_TEMPLATE says. The
 * handle then stands for that file. NLM_E_CREATE_REPORT when there is no template, or no writer for its kind;
 * NLM_E_STILL_OPEN for a file that is open through another handle, and for the document itself. An annotated report is
 * made from the document's file: NLM_E_NOT_SAVED until that has all changes, and NLM_E_FILE_IN_USE when another file
 * has taken its place. A report of version 1 is copied, and takes neither of the last two paths. Where the template
 * can't be read to its end, a PDF report has the usual look for the rest (NLM_W_LAYOUT_NOT_READ), and no annotated one
 * is made: it might have to be protected.
 */
NLM_API int32_t NLM_SaveReport(const NLM_SaveReportBlock *block);

typedef struct NLM_ExportXMLBlock {
  int32_t size;
  const NLM_ReportHandle *report;
  const NLM_FilePath *path;
  int32_t xmlVersion;               /* version 2; 1 or 2. 0 is 1 without limits, whatever the next two fields say. */
  int32_t itemLimit;                /* the most entries of each kind; -1: all */
  int32_t locationLimit;            /* the most places of each entry; -1: all */
  const NLM_FilePath *documentPath; /* version 3; may be null. Where the report says that the document is. */
} NLM_ExportXMLBlock;

/*
 * Writes the report as XML in UTF-8, with its document type inside. Version 2 is the shorter one: places with equal
 * values share an element. Texts are in the current language and unit. Pages count from 0, and -1 is the document;
 * boxes are in points of the page's user space. Those of checks and fixes are measured in the document, so only a
 * report that a run made has them. The old file stays whole until the new one is complete, and folders that are missing
 * are made. NLM_E_REPORT_VERSION for a report of version 1; NLM_E_STILL_OPEN for a file that is open through a handle.
 */
NLM_API int32_t NLM_ExportXMLReport(const NLM_ExportXMLBlock *block);

enum NLM_LineKind {
  NLM_LINE_ERROR = 0,
  NLM_LINE_WARNING = 1,
  NLM_LINE_FIX = 2,
  NLM_LINE_FAILURE = 3,
  NLM_LINE_ANTICIPATED_FAILURE = 4, /* counts as a failure too */
  NLM_LINE_SIGN_OFF = 5
};

typedef struct NLM_SingleLineReportBlock {
  int32_t size;
  int32_t code;                     /* a result code, whose text is the line */
  const NLM_FilePath *documentPath; /* of the document that it is about; the file need not be there */
  NLM_ReportHandle *report;         /* out */
  int32_t kind;                     /* version 2; NLM_LineKind */
} NLM_SingleLineReportBlock;

/* Makes a report with one item: for a file that could not be opened or processed, and needs a report all the same. */
NLM_API int32_t NLM_CreateSingleLineReport(const NLM_SingleLineReportBlock *block);

typedef struct NLM_ResetLinksBlock {
  int32_t size;
  const NLM_ReportHandle *report; /* one that has a file */
  const NLM_PdfHandle *pdf;
  const NLM_FilePath *location; /* where the report's file is or will be */
} NLM_ResetLinksBlock;

/*
 * For a report or document that was moved: changes the report's file so that all its links lead to this document, by a
 * path that starts from the folder of `location`. An annotated report holds the document, and stays as it is.
 */
NLM_API int32_t NLM_ResetReportLinksForReport(const NLM_ResetLinksBlock *block);

/* ---- What a report says ---- */

/*
 * A report is a list of items. An item is one finding, like "Line weight is less than 0.25 pt (12x on pages 1-3)", with
 * all the objects that it is about.
 *
 *   char buffer[1024];
 *   NLM_Text text = {sizeof text, buffer, sizeof buffer};
 *   NLM_Item item = {.size = sizeof item, .text = &text, .encoding = NLM_ENCODING_UTF8};
 *   NLM_BeginReadoutBlock begin = {sizeof begin, &report, &pdf, 0, 0};
 *   NLM_ItemBlock get = {sizeof get, &report, 0, &item};
 *
 *   NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin);
 *   for (; NLM_GetError(&get) == NLM_OK; ++get.index, text.length = sizeof buffer) {
 *     printf("%.*s\n", (int)text.length, buffer);
 *   }
 *   NLM_EndGetErrorsWarningsAndFixes(&report);
 *
 * Counts and lists end after 1,000 items of a kind, or as many as NLM_SETTING_REPORT_ITEMS says; one more item then
 * tells that the list is incomplete. To programs that use the older, shorter blocks, sign-offs and non-critical
 * failures are warnings, and stand first among them.
 */

typedef struct NLM_ReportStatsBlock {
  int32_t size;
  const NLM_ReportHandle *report;
  int32_t errors; /* out, like all that follows */
  int32_t warnings;
  int32_t fixes;
  int32_t failures;            /* what could not be checked or fixed, and counts like an error */
  int32_t nonCriticalFailures; /* version 2 */
  int32_t signOffs;            /* version 3; errors that somebody has accepted */
} NLM_ReportStatsBlock;

/* Counts the items. A document has passed when it has neither errors nor failures. */
NLM_API int32_t NLM_GetReportStatsForReport(NLM_ReportStatsBlock *block);

typedef struct NLM_BeginReadoutBlock {
  int32_t size;
  const NLM_ReportHandle *report;
  const NLM_PdfHandle *pdf; /* the document that the report is about; with null, objects have no boxes */
  int32_t reserved1;        /* version 2 */
  int32_t reserved2;        /* version 3 */
} NLM_BeginReadoutBlock;

/* Makes the lists that the calls below read. NLM_E_QUERY_RUNNING when that was done for this handle already. */
NLM_API int32_t NLM_BeginGetErrorsWarningsAndFixesFromReport(const NLM_BeginReadoutBlock *block);
/* Lets go of the lists and the document, as deleting the report's handle does. Without any it is no failure. */
NLM_API int32_t NLM_EndGetErrorsWarningsAndFixes(const NLM_ReportHandle *report);

enum NLM_ItemKind {
  NLM_ITEM_ERROR = 0,
  NLM_ITEM_WARNING = 1,
  NLM_ITEM_FIX = 2,
  NLM_ITEM_FAILURE = 3,
  NLM_ITEM_NON_CRITICAL_FAILURE = 4,
  NLM_ITEM_SIGN_OFF = 5
};

typedef struct NLM_Item {
  int32_t size;
  int32_t kind;          /* out; NLM_ItemKind */
  int32_t actionID;      /* out; of the check or fix; -1 for none */
  NLM_Text *text;        /* out; in the current language and unit. When it does not fit, what follows is not written. */
  int32_t encoding;      /* NLM_Encoding of the text */
  int32_t instanceCount; /* out; how often it was found */
  int32_t objectCount;   /* out; how many objects NLM_GetObject has for it */
  int32_t reserved;      /* version 2 */
  int32_t signOff;       /* version 3; out; 1 for a sign-off, and for an error that may be signed off */
} NLM_Item;

typedef struct NLM_ItemBlock {
  int32_t size;
  const NLM_ReportHandle *report;
  int32_t index; /* from 0, among the items of the kind */
  NLM_Item *item;
} NLM_ItemBlock;

/*
 * One item each. Beyond the end of its list a call answers with a code of its own: NLM_E_NO_SUCH_ERROR,
 * NLM_E_NO_SUCH_WARNING and so on. Before the lists were made, NLM_E_NO_QUERY.
 */
NLM_API int32_t NLM_GetError(const NLM_ItemBlock *block);
NLM_API int32_t NLM_GetWarning(const NLM_ItemBlock *block);
NLM_API int32_t NLM_GetFix(const NLM_ItemBlock *block);
NLM_API int32_t NLM_GetFailure(const NLM_ItemBlock *block);
NLM_API int32_t NLM_GetNonCriticalFailure(const NLM_ItemBlock *block);
NLM_API int32_t NLM_GetSignOff(const NLM_ItemBlock *block);

/* In points of the page's user space, from the lower left corner to the upper right one. */
typedef struct NLM_Rect {
  int32_t size;
  double x1, y1, x2, y2;
} NLM_Rect;

typedef struct NLM_Object {
  int32_t size;
  int32_t kind;     /* out; this and the next two are those of the item */
  int32_t actionID; /* out */
  NLM_Text *text;   /* out */
  int32_t encoding; /* NLM_Encoding of the text */
  int32_t page;     /* out; from 0; -1 for the document as a whole */
  NLM_Rect *box;    /* out; all 0 unless it is something painted, a clip or an annotation, and is still on its page */
} NLM_Object;

typedef struct NLM_ObjectBlock {
  int32_t size; /* version 1 had 12 bytes more, which nobody reads */
  const NLM_ReportHandle *report;
  int32_t index; /* from 0, below the item's `objectCount`; else NLM_E_ARGUMENT */
  NLM_Object *object;
} NLM_ObjectBlock;

/* One object of the item that was asked for last; NLM_E_NO_SUCH_OBJECT when that call found none. */
NLM_API int32_t NLM_GetObject(const NLM_ObjectBlock *block);

/* ---- Transparency ---- */

/* What the settings of these two blocks mean is the flattening library's matter: they are only checked and handed on.
 */
typedef struct NLM_FlattenImages {
  int32_t size;
  int32_t kind1;  /* 0, 1 or 5 */
  int32_t value1; /* for these kinds: 4 or 8; 1 to 100; -1 to 100 */
  int32_t kind2;  /* like the two before */
  int32_t value2;
  int32_t kind3; /* 0, 2, 3 or 4 */
  int32_t mode;  /* 0, 1 or 2 */
} NLM_FlattenImages;

enum NLM_FlattenTarget { NLM_FLATTEN_NO_TARGET = 0, NLM_FLATTEN_PROFILE_TARGET = 5 }; /* and the numbers between */

typedef struct NLM_FlattenBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  NLM_ReportHandle *report; /* out; may be null. The variable must hold null. */
  double settingA;          /* 0 to 100 */
  double settingB;          /* above 0, like the next one */
  double settingC;
  int32_t switchD; /* 0 or 1, like the next four */
  int32_t switchE;
  int32_t switchF;
  int32_t switchG;
  int32_t switchH;
  int32_t colorTarget;               /* NLM_FlattenTarget */
  const NLM_FilePath *targetProfile; /* an ICC profile; may be null but for NLM_FLATTEN_PROFILE_TARGET */
  const NLM_FlattenImages *images;   /* may be null */
} NLM_FlattenBlock;

/*
 * Has the flattening library remove the document's transparency; NLM_E_NO_FLATTENING_LIBRARY when there is none. Your
 * file stays as it is: the handle stands for a flattened copy until you save it. The document must be just opened or
 * saved, and the current configuration needs colour management with all profiles for all objects. Hand the report to
 * NLM_Process, whose own then tells of the flattening too. With NLM_E_FLATTENING you get a report all the same.
 */
NLM_API int32_t NLM_Flatten(const NLM_FlattenBlock *block);

/* For older programs, which link to it: it does nothing and always returns NLM_E_NOT_IMPLEMENTED. */
NLM_API int32_t NLM_FlattenTransparency(void);

/* ---- Progress ---- */

/* What the library is doing. */
enum NLM_Operation {
  NLM_OPERATION_PREPARE = -1, /* before the pages of a document are processed */
  NLM_OPERATION_FINISH = -2,  /* after that */
  NLM_OPERATION_PAGES = -3,
  NLM_OPERATION_OTHER = -4,
  NLM_OPERATION_SAVE = -5,
  NLM_OPERATION_REPORT = -6,
  NLM_OPERATION_PDF_REPORT = -7,
  NLM_OPERATION_XML_REPORT = -8,
  NLM_OPERATION_STATISTICS = -9,
  NLM_OPERATION_FLATTEN = -11
};

typedef struct NLM_Progress {
  uint32_t id;       /* of the registration */
  int32_t operation; /* NLM_Operation */
  int32_t page;      /* from 1; 0, like the next one, when no page is under way */
  int32_t pageCount;
  void *userData;
} NLM_Progress;

/*
 * Hears how much of an operation is done, from 0 to 1. Return 1 to cancel it, anything else to go on: the call that is
 * under way then ends with NLM_E_ABORTED, and nothing of it counts, unless it was in its last stage: go by its result.
 * The function may make other calls; NLM_Finalize, and changing, saving or closing the document at work, answer
 * NLM_E_PROCESSING.
 */
typedef int32_t (*NLM_ProgressCallback)(double fraction, const NLM_Progress *progress);

/*
 * The function is called when the operation has come on by `step` since the last call, or when the process has worked
 * for `interval` since then. With both 0 it is never called.
 */
typedef struct NLM_ProgressBlock {
  int32_t size;
  NLM_ProgressCallback callback;
  double priority;  /* functions with a higher one are called first */
  double step;      /* 0.01: for each hundredth of the work; 0: does not count */
  int32_t interval; /* in milliseconds of processor time; 0: does not count */
  void *userData;
  uint32_t id; /* out */
} NLM_ProgressBlock;

/* The function stays until it is removed or the library stops. There may be any number of them. */
NLM_API int32_t NLM_RegisterProgressCallback(NLM_ProgressBlock *block);
/* An id that stands for no function is no failure. */
NLM_API int32_t NLM_RemoveProgressCallback(uint32_t id);

/* Tries the registered functions: an operation that does nothing, in `count` steps, and tells of its progress. */
NLM_API int32_t NLM_TestProgress(int32_t count);

/* ---- Questions to the program ---- */

enum NLM_CallbackKind {
  NLM_CHECK_FONTS = 0, /* is this font there? Asked for each font of a document; XML reports have the answer. */
  NLM_CHECK_OPI = 1,   /* are the files there that an image stands for? */
  NLM_CHANGE_OPI = 2   /* which files shall it stand for? */
};

enum NLM_FontType {
  NLM_FONT_TYPE1 = 5200001,
  NLM_FONT_TYPE3 = 5200002,
  NLM_FONT_COMPOSITE = 5200003,
  NLM_FONT_MULTIPLE_MASTER = 5200004,
  NLM_FONT_TRUETYPE = 5200005,
  NLM_FONT_OTHER = 5200006
};

typedef struct NLM_FontQuestion {
  uint32_t id;          /* of the registration */
  const NLM_Text *name; /* in UTF-8, without a zero behind it */
  int32_t type;         /* NLM_FontType */
  void *userData;
} NLM_FontQuestion;

enum NLM_OPIVersions { NLM_OPI_NONE = 0, NLM_OPI_13 = 1, NLM_OPI_BOTH = 2, NLM_OPI_20 = 3 };

/* How a document names a file; null for names that it does not give. */
typedef struct NLM_OPINames {
  const char *file;
  const char *otherFile;
  const char *dosFile;
  const char *macFile;
  const char *unixFile;
} NLM_OPINames;

typedef struct NLM_OPIQuestion {
  uint32_t id;
  int32_t versions;          /* NLM_OPIVersions: which of the next two are given */
  const NLM_OPINames *opi13; /* may be null */
  const NLM_OPINames *opi20; /* may be null */
  void *userData;
} NLM_OPIQuestion;

typedef struct NLM_OPIChange {
  int32_t reserved1;
  int32_t versions;
  const NLM_OPINames *opi13;
  const NLM_OPINames *opi20;
  const char *new13; /* yours to set: the new name, or null to keep the old one; read as soon as you return */
  const char *new20;
  int32_t reserved2;
} NLM_OPIChange;

/* Return 0 for no, anything else for yes. All functions of a kind are asked, and one no counts for all. */
typedef int32_t (*NLM_CheckFontsCallback)(const NLM_FontQuestion *question);
typedef int32_t (*NLM_CheckOPICallback)(const NLM_OPIQuestion *question);
typedef int32_t (*NLM_ChangeOPICallback)(NLM_OPIChange *change); /* no: the document keeps its names */

typedef struct NLM_CallbackBlock {
  int32_t size;
  int32_t kind; /* NLM_CallbackKind: tells which function is given */
  union {
    NLM_CheckFontsCallback checkFonts;
    NLM_CheckOPICallback checkOPI;
    NLM_ChangeOPICallback changeOPI;
  } callback;
  double priority; /* functions with a higher one are asked first */
  void *userData;
  uint32_t id; /* out */
} NLM_CallbackBlock;

/* The questions come up when a document is processed. */
NLM_API int32_t NLM_RegisterCallback(NLM_CallbackBlock *block);
/* An id that stands for no function is no failure. */
NLM_API int32_t NLM_RemoveCallback(uint32_t id);

/* ---- Walking through folders ---- */

/*
 *   NLM_IteratorHandle i = NULL;
 *   NLM_CreateIteratorBlock create = {sizeof create, 1, &i};
 *   NLM_StartFolderBlock start = {sizeof start, &folder, NLM_KIND_PDF, &i};
 *   NLM_CreateIterator(&create);
 *   for (result = NLM_StartIteratorFolder(&start); result == NLM_OK; result = NLM_NextIterator(&i)) { ... }
 *   NLM_EndIterator(&i);
 *
 * The loop ends with NLM_E_ITERATOR_END; at once for a folder that is missing or cannot be read, as for an empty one.
 * Folders in the folder are not entered; hidden files and links come out like others. The folder is listed at the
 * start, so files may be moved away meanwhile.
 *
 * Kinds are told from the content, not from the name. An encrypted PDF file is NLM_KIND_PDF; one that may not be read
 * or is damaged beyond repair is NLM_KIND_UNKNOWN. To miss no file, add that to the filter, and let NLM_CreatePdfHandle
 * tell what is wrong with it.
 */
typedef struct NLM_Iterator_ *NLM_IteratorHandle;

/* What a file is. A filter is made of these, joined by |. */
enum NLM_Kind {
  NLM_KIND_PDF = 0x10010F,
  NLM_KIND_REPORT_1 = 0x100201, /* a report of version 1 */
  NLM_KIND_REPORT_2 = 0x100202,
  NLM_KIND_REPORT = 0x10020F, /* both */
  NLM_KIND_PROFILE = 0x100401,
  NLM_KIND_ACTION_LIST = 0x100402,
  NLM_KIND_MUTATOR = 0x10040F, /* both */
  NLM_KIND_ACTION_LIST_DATABASE = 0x100801,
  NLM_KIND_PROFILE_DATABASE = 0x100802,
  NLM_KIND_EDIT_LOG = 0x100803,
  NLM_KIND_QUEUE = 0x100804,
  NLM_KIND_OUTPUT_INTENT = 0x100805,
  NLM_KIND_GLOBAL_CHANGE = 0x100806,
  NLM_KIND_LIBRARY_COLOR = 0x100807,
  NLM_KIND_VARIABLE_SET = 0x100808,
  NLM_KIND_FOLDER = 0x200FFF, /* in a filter with any of those above: every known kind */
  NLM_KIND_UNKNOWN = 0x40000000
};

typedef struct NLM_CreateIteratorBlock {
  int32_t size;
  int32_t kind;                 /* 1 or 2, which mean the same */
  NLM_IteratorHandle *iterator; /* out */
} NLM_CreateIteratorBlock;

/* The iterator has no current entry until it is started. */
NLM_API int32_t NLM_CreateIterator(const NLM_CreateIteratorBlock *block);
/* The variable becomes null. */
NLM_API int32_t NLM_EndIterator(NLM_IteratorHandle *iterator);

typedef struct NLM_StartFolderBlock {
  int32_t size;
  const NLM_FilePath *folder;
  int32_t filter; /* of NLM_Kind */
  const NLM_IteratorHandle *iterator;
} NLM_StartFolderBlock;

/* Goes to the first entry of the wanted kinds. An iterator can be started again at any time, on any folder. */
NLM_API int32_t NLM_StartIteratorFolder(const NLM_StartFolderBlock *block);

/* The library's own folders. */
enum NLM_Database {
  NLM_DATABASE_PROFILES = 1,
  NLM_DATABASE_USER_PROFILES = 2,
  NLM_DATABASE_ACTION_LISTS = 3,
  NLM_DATABASE_USER_ACTION_LISTS = 4,
  NLM_DATABASE_RESOURCE_PROFILES = 5, /* in the resource folder */
  NLM_DATABASE_RESOURCE_ACTION_LISTS = 6,
  NLM_DATABASE_SHARED_PROFILES = 7, /* for all programs that use the library */
  NLM_DATABASE_SHARED_ACTION_LISTS = 8,
  NLM_DATABASE_RESOURCE_VARIABLE_SETS = 9,
  NLM_DATABASE_SHARED_VARIABLE_SETS = 10,
  NLM_DATABASE_USER_VARIABLE_SETS = 11
};

typedef struct NLM_StartDatabaseBlock {
  int32_t size;
  int32_t database; /* NLM_Database */
  const NLM_IteratorHandle *iterator;
} NLM_StartDatabaseBlock;

/* The same with one of those; all known kinds of files and folders come out. */
NLM_API int32_t NLM_StartIteratorDatabase(const NLM_StartDatabaseBlock *block);
/* The same for profiles and action lists only; NLM_E_NOT_IMPLEMENTED for variable sets. */
NLM_API int32_t NLM_StartIteratorMutator(const NLM_StartDatabaseBlock *block);

/* Goes to the next entry, or ends with NLM_E_ITERATOR_END. */
NLM_API int32_t NLM_NextIterator(const NLM_IteratorHandle *iterator);

typedef struct NLM_QueryTypeBlock {
  int32_t size;
  const NLM_IteratorHandle *iterator;
  int32_t kind; /* out; NLM_Kind */
} NLM_QueryTypeBlock;

/* What the current entry is, told from its content; NLM_E_ITERATOR_NOT_STARTED when there is none. */
NLM_API int32_t NLM_QueryType(NLM_QueryTypeBlock *block);

typedef struct NLM_IteratorPathBlock {
  int32_t size;
  const NLM_IteratorHandle *iterator;
  int32_t encoding; /* NLM_Encoding of the path */
  NLM_Text *path;   /* out; a path that does not fit is not written at all */
} NLM_IteratorPathBlock;

/* The absolute path of the current entry. In UTF-8 it is the bytes of the file's name, also where they are no text. */
NLM_API int32_t NLM_GetIteratorPath(const NLM_IteratorPathBlock *block);

typedef struct NLM_OpenCurrentBlock {
  int32_t size;
  const NLM_IteratorHandle *iterator;
  int32_t kind;                   /* out: NLM_KIND_PDF, NLM_KIND_REPORT or NLM_KIND_MUTATOR; others cannot be opened */
  void *document;                 /* out: the address of a handle of that kind */
  const NLM_Passwords *passwords; /* for a PDF document; may be null */
} NLM_OpenCurrentBlock;

/* Opens the current file, as NLM_CreatePdfHandle, NLM_CreateReportHandle or NLM_CreateMutatorHandle does. */
NLM_API int32_t NLM_CreateDocumentHandleFromIterator(NLM_OpenCurrentBlock *block);

/* ---- Configurations ---- */

/*
 * A configuration holds the settings with which documents are processed. A program may have several; those of the
 * current one are in force. A change of the current configuration counts at once, one of another when that becomes
 * current.
 */
typedef struct NLM_Config_ *NLM_ConfigHandle;

/* A new one with the default of every setting. It is not current. */
NLM_API int32_t NLM_CreateConfiguration(NLM_ConfigHandle *configuration);
/* The copy has settings of its own, and is not current. */
NLM_API int32_t NLM_CloneConfiguration(const NLM_ConfigHandle *source, NLM_ConfigHandle *copy);
/* Puts its settings in force. When one of them fails, an ICC profile that is gone for one, it is current all the same.
 */
NLM_API int32_t NLM_SetAsCurrentConfiguration(const NLM_ConfigHandle *configuration);
/* The variable becomes null. After the current one none is current, but its settings stay in force. */
NLM_API int32_t NLM_CloseConfiguration(NLM_ConfigHandle *configuration);

/* Each setting has one function that sets it; the others answer NLM_E_ENUM_VALUE. */
enum NLM_Setting {
  /* NLM_SetLongToSetting */
  NLM_SETTING_UNIT = 1,                   /* NLM_Unit: lengths in texts; inches until there is a current one */
  NLM_SETTING_WORKFLOW = 3018,            /* NLM_Workflow */
  NLM_SETTING_WORKFLOW_SWITCH = 3019,     /* NLM_WorkflowSwitch: what a save keeps of the earlier file */
  NLM_SETTING_STATUS_PORT = 5002,         /* 0: the usual one, 21 */
  NLM_SETTING_STATUS_TIMEOUT = 5005,      /* in seconds; 0: the usual one, 3 */
  NLM_SETTING_REMOVE_MUTATORS = 6002,     /* NLM_KIND_PROFILE: the profile; NLM_KIND_ACTION_LIST: all action lists */
  NLM_SETTING_REPORT_ITEMS = 7003,        /* the most of each kind that a report lists; -1: 1,000 */
  NLM_SETTING_REMOVE_VARIABLE_SET = 7004, /* the value must be 0 */

  /* NLM_SetBoolToSetting */
  NLM_SETTING_WORKFLOW_FLAG = 3021, /* the profile of a run takes the place of the one in the history */

  /* NLM_SetFilePathToSetting */
  NLM_SETTING_ADD_FONT_FOLDER = 2001, /* where fonts are looked for; the folder must be there */
  NLM_SETTING_REMOVE_FONT_FOLDER = 2002,
  NLM_SETTING_ADD_SYSTEM_FONT_FOLDER = 2003, /* these two count for all configurations, at once */
  NLM_SETTING_REMOVE_SYSTEM_FONT_FOLDER = 2004,
  NLM_SETTING_ADD_MUTATOR = 6001,     /* a further action list, or a profile in the place of the one before */
  NLM_SETTING_REPORT_TEMPLATE = 7002, /* see NLM_GetReportTemplateInfo; the file must be there */
  NLM_SETTING_VARIABLE_SET = 7005,    /* where the variables of these get their values */

  /* NLM_SetStringToSetting */
  NLM_SETTING_LANGUAGE = 1001, /* of descriptions and reports; one of NLM_GetSupportedLanguages */
  NLM_SETTING_FONT_SERVICE_TOKEN = 2005,
  NLM_SETTING_LOGON_NAME = 3004, /* who works where, for the history of a document; at first what the system tells */
  NLM_SETTING_COMPUTER_NAME = 3005,
  NLM_SETTING_NETWORK_ADDRESS = 3006,
  NLM_SETTING_USER_NAME = 3007, /* from here on empty at first */
  NLM_SETTING_DEPARTMENT = 3008,
  NLM_SETTING_STREET = 3009,
  NLM_SETTING_CITY = 3010,
  NLM_SETTING_STATE = 3011,
  NLM_SETTING_COUNTRY = 3012,
  NLM_SETTING_POSTAL_CODE = 3013,
  NLM_SETTING_PHONE = 3014,
  NLM_SETTING_FAX = 3015,
  NLM_SETTING_EMAIL = 3016,
  NLM_SETTING_MESSAGE = 3017,
  NLM_SETTING_WORKFLOW_TEXT = 3020, /* the comment of the session that a save closes */
  NLM_SETTING_STATUS_HOST = 5001,   /* the server that is asked for the status of documents */
  NLM_SETTING_STATUS_USER = 5003,
  NLM_SETTING_STATUS_PASSWORD = 5004,
  NLM_SETTING_STATUS_IDENTITY_1 = 5006,
  NLM_SETTING_STATUS_IDENTITY_2 = 5007,
  NLM_SETTING_HELP_LINK = 7001 /* address of help in reports, with %1 for the topic and %2 for the language */
};

enum NLM_Unit {
  NLM_UNIT_POINT = 1,
  NLM_UNIT_PICA = 2,
  NLM_UNIT_INCH = 3,
  NLM_UNIT_CENTIMETRE = 4,
  NLM_UNIT_MILLIMETRE = 5
};

/* What becomes of a document's history when the document is processed. */
enum NLM_Workflow {
  NLM_WORKFLOW_START = 4000030, /* a document without a history gets one */
  NLM_WORKFLOW_KEEP = 4000031,  /* it stays without; the default */
  NLM_WORKFLOW_STOP = 4000033   /* the history of a document ends */
};
enum NLM_WorkflowSwitch {
  NLM_WORKFLOW_OFF = 4000010, /* all of it, inside the new one; the default */
  NLM_WORKFLOW_ON = 4000011   /* its path */
};

/* A text that the library reads, ended by a zero. Null is an empty text. */
typedef struct NLM_String {
  int32_t size;
  const char *text;
  int32_t encoding; /* NLM_Encoding */
} NLM_String;

/* A value that is refused changes nothing. */
NLM_API int32_t NLM_SetLongToSetting(const NLM_ConfigHandle *configuration, int32_t setting, int32_t value);
NLM_API int32_t NLM_SetBoolToSetting(const NLM_ConfigHandle *configuration, int32_t setting, int32_t value); /* 1: on */
NLM_API int32_t NLM_SetStringToSetting(const NLM_ConfigHandle *configuration, int32_t setting, const NLM_String *value);
NLM_API int32_t NLM_SetFilePathToSetting(const NLM_ConfigHandle *configuration, int32_t setting,
                                         const NLM_FilePath *value);

/*
 * Lets the library find the fonts that are installed on the machine. Helvetica, Times and the like are rarely among
 * them. A file "fonts.alias" in a font folder names the fonts that stand for others: add the folder share/lumarin/fonts
 * of the installation with NLM_SETTING_ADD_FONT_FOLDER, else fixes can't embed these.
 */
NLM_API int32_t NLM_FontAddDefaultSystemFontFolders(void);
/* Takes that back, and every NLM_SETTING_ADD_SYSTEM_FONT_FOLDER too. */
NLM_API int32_t NLM_FontRemoveDefaultSystemFolders(void);
/* Takes back every NLM_SETTING_ADD_FONT_FOLDER of a configuration. */
NLM_API int32_t NLM_FontRemoveAllCustomFolders(const NLM_ConfigHandle *configuration);

enum NLM_FontServiceStatus {
  NLM_FONT_SERVICE_READY = 1,
  NLM_FONT_SERVICE_FAILED = 2,
  NLM_FONT_SERVICE_UNREACHABLE = 3,
  NLM_FONT_SERVICE_WRONG_TOKEN = 4
};
typedef struct NLM_FontServiceBlock {
  int32_t size;
  const NLM_String *token;
  int32_t status; /* out; NLM_FontServiceStatus */
} NLM_FontServiceBlock;

/*
 * Asks the service from which missing fonts are bought whether a token is good for NLM_SETTING_FONT_SERVICE_TOKEN. The
 * service's address is the system preference "SkyFontsURL" of the section "SkyFonts"; until there is one, nobody is
 * asked, and no font is bought. "SkyFontsTimeout" there is how many seconds the service may keep silent; 60 if unset.
 */
NLM_API int32_t NLM_CheckMonotypeBaselinePlatformStatus(NLM_FontServiceBlock *block);

typedef struct NLM_AccountStatusBlock {
  int32_t size;
  int32_t status; /* out; 1, 4, 2 or 3 where the server says 0 or nothing, 1, 2 or 3 */
} NLM_AccountStatusBlock;

/*
 * Asks the server of NLM_SETTING_STATUS_HOST about the account that the two identities name. When it can't be asked,
 * the result is one from NLM_E_NO_CONNECTION to NLM_E_VELTRACENET, without a description.
 */
NLM_API int32_t NLM_CheckVpdfNetStatus(NLM_AccountStatusBlock *block);

typedef struct NLM_WorkflowBlock {
  int32_t size;
  int32_t flag;     /* out */
  int32_t workflow; /* out; NLM_Workflow */
  int32_t encoding; /* NLM_Encoding of the text */
  NLM_Text *text;   /* out */
  int32_t isOn;     /* out; NLM_WorkflowSwitch */
} NLM_WorkflowBlock;

/* The four settings from NLM_SETTING_WORKFLOW on. */
NLM_API int32_t NLM_GetVeltraceWFParams(const NLM_ConfigHandle *configuration, NLM_WorkflowBlock *block);
/* Sets NLM_WORKFLOW_STOP or NLM_WORKFLOW_KEEP, and the other workflow settings to what they were at first. */
NLM_API int32_t NLM_StopVeltraceWF(const NLM_ConfigHandle *configuration);
NLM_API int32_t NLM_SetVeltraceWFDefaultParams(const NLM_ConfigHandle *configuration);

/* ---- Processing ---- */

/*
 *   NLM_ConfigHandle config = NULL;
 *   NLM_ReportHandle report = NULL;
 *   NLM_PageSelection all = {.size = sizeof all, .kind = NLM_PAGES_ALL};
 *   NLM_ProcessBlock run = {sizeof run, &pdf, &report, &all, NULL};
 *   NLM_ReportStatsBlock stats = {.size = sizeof stats, .report = &report};
 *
 *   NLM_CreateConfiguration(&config);
 *   NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &profilePath);
 *   NLM_SetAsCurrentConfiguration(&config);        once, for any number of documents
 *
 *   if (NLM_Process(&run) < NLM_FIRST_ERROR && NLM_GetReportStatsForReport(&stats) == NLM_OK) {
 *     passed = stats.errors == 0 && stats.failures == 0;
 *     NLM_SavePdf(&save);        with a profile that corrects, also when the report has no fixes: they may be silent
 *   }
 *   if (report) NLM_DeleteReportHandle(&report);
 *   NLM_DeletePdfHandle(&pdf);
 *
 * The action lists run in the order in which they were added, then the profile. Their files, and that of the variable
 * set, are read again when they have changed.
 */

typedef struct NLM_PageRange {
  int32_t size;
  int32_t first; /* from 0 */
  int32_t last;  /* -1 for the last page of the document */
} NLM_PageRange;

typedef struct NLM_PageRanges {
  int32_t size;
  NLM_PageRange *ranges;
  int32_t length; /* their number */
} NLM_PageRanges;

enum NLM_Pages {
  NLM_PAGES_ALL = 20000000,
  NLM_PAGES_ONE = 20000001,
  NLM_PAGES_RANGE = 20000002,
  NLM_PAGES_RANGES = 20000003
};

typedef struct NLM_PageSelection {
  int32_t size;
  int32_t kind; /* NLM_Pages: tells which of these is given */
  union {
    const int32_t *page;               /* from 0 */
    const NLM_PageRange *const *range; /* the address of your pointer to it, like the next one */
    const NLM_PageRanges *const *ranges;
  } pages;
} NLM_PageSelection;

typedef struct NLM_ProcessBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  /* out; may be null. The variable holds null, or a report that NLM_Flatten or NLM_Process made for this document: that
   * handle is then deleted. */
  NLM_ReportHandle *report;
  const NLM_PageSelection *pages; /* NLM_E_PAGES for a page that the document does not have */
  const NLM_FilePath *jobTicket;  /* version 2; may be null. An XML file from which variables read. */
} NLM_ProcessBlock;

/*
 * Runs the current configuration over the document. What it finds wrong with the document is no failure of the call:
 * ask the report. Corrections are made in memory, and reach a file only through NLM_SavePdf.
 *
 * When the call fails you may get a report all the same, which names the reason among its failures. What is wrong with
 * the configuration, the pages or a variable is found before anything is changed; NLM_GetLastErrorDescription names the
 * variable. NLM_E_FILE_IN_USE when another program has written to the document's file since it was opened: open it
 * again. After NLM_E_ABORTED, or any other failure on the way, the document may be corrected in part: do not save it.
 */
NLM_API int32_t NLM_Process(const NLM_ProcessBlock *block);

typedef struct NLM_CheckConfigurationBlock {
  int32_t size;
  const NLM_ConfigHandle *configuration;
  int32_t count;  /* room in the array; without one, out: the number of problems */
  int32_t *codes; /* out; may be null. The result code of each problem. */
} NLM_CheckConfigurationBlock;

/* Finds what would keep a configuration from running. Problems are no failure of the call. */
NLM_API int32_t NLM_CheckConfiguration(NLM_CheckConfigurationBlock *block);

typedef struct NLM_ActionsBlock {
  int32_t size;
  int32_t hasActions;          /* out; 1 or 0, like the others */
  int32_t hasChecks;           /* out */
  int32_t removesVeltraceInfo; /* out; whether they end a document's history */
} NLM_ActionsBlock;

/* Tells about the action lists of a configuration, and your functions for OPI. The profile does not count. */
NLM_API int32_t NLM_CheckForActionsAndChecks(const NLM_ConfigHandle *configuration, NLM_ActionsBlock *block);

/* ---- The history of a document ---- */

/*
 * A document can carry its own history: one session for each save, with who worked when, what was changed, with which
 * profile the document was preflighted, what came out, and which errors somebody has signed off. A run starts it when
 * NLM_SETTING_WORKFLOW is NLM_WORKFLOW_START; from then on every NLM_SavePdf adds a session, and needs a current
 * configuration. What a run finds goes into the history when it has a profile and covers all pages, and no action list
 * has checks. A history keeps the profile that it began with, or none: runs with another are recorded only with
 * NLM_SETTING_WORKFLOW_FLAG, and only what is recorded can be signed off.
 *
 * A change by another program shows: its session is "edited outside", or the sessions before it are corrupt. That tells
 * mistakes and careless programs. It does not prove who signed: names are what the program said they are, every
 * installation signs with a key of its own, nobody vouches for that key, and who wants to can write a history anew.
 *
 * With NLM_WORKFLOW_OFF, the usual NLM_SETTING_WORKFLOW_SWITCH, every save keeps the earlier file inside the new one:
 * with all that was removed from the document since, for whoever knows how to take it out. With NLM_WORKFLOW_ON it
 * keeps only the path of that file.
 *
 * Without a history these functions answer NLM_E_NO_VELTRACE. Sessions count from 0, the oldest first; the last one is
 * that in progress, which the next save closes.
 */

typedef struct NLM_HistoryStubBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  const NLM_FilePath *path;
} NLM_HistoryStubBlock;

/*
 * Writes a file with one empty page that has the document's history, and a session more. NLM_MergeVeltraceHistory gives
 * that history back to the document after a program that would lose it.
 */
NLM_API int32_t NLM_CreateHistoryStub(const NLM_HistoryStubBlock *block);

typedef struct NLM_MergeHistoryBlock {
  int32_t size;
  const NLM_PdfHandle *target;
  const NLM_PdfHandle *source;
  int32_t reserved;
} NLM_MergeHistoryBlock;

/*
 * Gives `target` the history of `source` in the place of its own, but for the last session that was saved there. Nobody
 * knows what became of the document meanwhile: it counts as changed since its preflight, and nothing is signed off.
 */
NLM_API int32_t NLM_MergeVeltraceHistory(const NLM_MergeHistoryBlock *block);

typedef struct NLM_EditLogDescription {
  int32_t size;
  int32_t encoding; /* NLM_Encoding of both */
  const char *text;
  const char *language; /* like "enUS" */
} NLM_EditLogDescription;

enum NLM_EditLogMode {
  NLM_EDIT_LOG_CHANGE = 4000020, /* a preflight from before it no longer holds */
  NLM_EDIT_LOG_NOTE = 4000021
};

typedef struct NLM_EditLogEntryBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t encoding; /* NLM_Encoding of the next four, which are only checked */
  const char *reserved1;
  const char *reserved2;
  const char *reserved3;
  const char *reserved4;
  const NLM_EditLogDescription *descriptions; /* one of them in "enUS", else NLM_E_NO_ENGLISH_DESCRIPTION */
  int32_t descriptionCount;
  int32_t page;               /* from 0; -1 for none */
  const NLM_Rect *rectangles; /* what was changed on it; may be null. Their sizes are not read. */
  int32_t rectangleCount;
  int32_t mode; /* NLM_EditLogMode */
} NLM_EditLogEntryBlock;

/* Notes in the session in progress what your program did to the document. */
NLM_API int32_t NLM_AddEditLogEntry(const NLM_EditLogEntryBlock *block);

typedef struct NLM_SessionCountBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t count; /* out */
} NLM_SessionCountBlock;

NLM_API int32_t NLM_Tallyview_GetNumSessions(NLM_SessionCountBlock *block);

enum NLM_SessionKind {
  NLM_SESSION_STORED = 21000000,
  NLM_SESSION_ACTIVE = 21000001,
  NLM_SESSION_UNKNOWN = 21000002 /* made by another program */
};

/* How the document stood at the end of a session. */
enum NLM_PreflightStatus {
  NLM_PREFLIGHT_UNKNOWN = -1,
  NLM_PREFLIGHT_BEFORE_HISTORY = 3000001,
  NLM_PREFLIGHT_NONE = 3000002,            /* without a profile */
  NLM_PREFLIGHT_NOT_PREFLIGHTED = 3000003, /* or changed since */
  NLM_PREFLIGHT_ERRORS = 3000004,
  NLM_PREFLIGHT_SUCCESS = 3000005,
  NLM_PREFLIGHT_EDITED_OUTSIDE = 3000006,
  NLM_PREFLIGHT_CORRUPT = 3000007,
  NLM_PREFLIGHT_WARNINGS = 3000008
};

/* Who worked. Every text is needed. */
typedef struct NLM_Operator {
  int32_t size;
  int32_t encoding;   /* NLM_Encoding of the texts */
  NLM_Text *userName; /* out, like all that follow */
  NLM_Text *department;
  NLM_Text *street;
  NLM_Text *city;
  NLM_Text *state;
  NLM_Text *country;
  NLM_Text *phone;
  NLM_Text *fax;
  NLM_Text *email;
  NLM_Text *message;
  NLM_Text *postalCode;
} NLM_Operator;

typedef struct NLM_Machine {
  int32_t size;
  int32_t encoding;    /* NLM_Encoding of the texts */
  NLM_Text *logonName; /* out, like the next two */
  NLM_Text *computerName;
  NLM_Text *networkAddress;
} NLM_Machine;

typedef struct NLM_SessionProfile {
  int32_t size;
  int32_t encoding;   /* NLM_Encoding of the texts */
  int32_t isEmbedded; /* out; 0 when at most the name is known */
  NLM_Text *name;     /* out, like the next three */
  NLM_Text *author;
  NLM_Text *company;
  NLM_Text *description;
} NLM_SessionProfile;

enum NLM_Comparison {
  NLM_COMPARE_NOT = 21001000,
  NLM_COMPARE_IDENTITY = 21001001, /* whether both check the same */
  NLM_COMPARE_COVERAGE = 21001002  /* whether the session's one checks all that the other does */
};
enum NLM_ComparisonResult {
  NLM_COMPARED_NO_PROFILE = 4000001, /* the session has none */
  NLM_COMPARED_NOT = 4000002,
  NLM_COMPARED_DIFFERENT = 4000003,
  NLM_COMPARED_IDENTICAL = 4000004,
  NLM_COMPARED_COVERED = 4000005,
  NLM_COMPARED_IDENTICAL_AMONG_OTHERS = 4000006, /* another one has the same name, and differs */
  NLM_COMPARED_COVERED_AMONG_OTHERS = 4000007
};
typedef struct NLM_ProfileComparison {
  int32_t size;
  const NLM_FilePath *profile;
  int32_t comparison; /* NLM_Comparison; else NLM_E_OPERATOR */
  int32_t result;     /* out; NLM_ComparisonResult */
} NLM_ProfileComparison;
typedef struct NLM_ProfileComparisons {
  int32_t size;
  NLM_ProfileComparison *comparisons; /* null for none */
  int32_t count;
} NLM_ProfileComparisons;

typedef struct NLM_SessionInfoBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t index;
  int32_t kind;       /* out; NLM_SessionKind */
  NLM_Operator *user; /* out; may be null, like the next four */
  NLM_Machine *machine;
  NLM_DateTime *start; /* stays as it is when nobody noted it */
  NLM_DateTime *end;
  NLM_SessionProfile *profile;
  int32_t preflight; /* out; NLM_PreflightStatus */
  NLM_ProfileComparisons *comparisons;
  int32_t editLogCount; /* out */
  int32_t encoding;     /* NLM_Encoding of the comment */
  NLM_Text *comment;    /* out */
} NLM_SessionInfoBlock;

/* NLM_E_SESSION_INDEX when there is no such session. */
NLM_API int32_t NLM_Tallyview_GetSessionInfo(NLM_SessionInfoBlock *block);

typedef struct NLM_EditLogInfoBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t session;
  int32_t index;             /* in the session's edit log, from 0; else NLM_E_EDIT_LOG_INDEX */
  int32_t encoding;          /* NLM_Encoding of the texts */
  NLM_Text *application;     /* out; what made the change */
  NLM_Text *applicationName; /* out; in full */
  NLM_Text *description;     /* out; in the current language where there is one */
  NLM_PageRanges *pages;     /* out */
} NLM_EditLogInfoBlock;

NLM_API int32_t NLM_Tallyview_GetEditLogInfo(const NLM_EditLogInfoBlock *block);

typedef struct NLM_Rects {
  int32_t size;
  NLM_Rect *rectangles; /* null: only `count` is written */
  int32_t count;        /* room; out: how many there are. Too little gives NLM_E_TOO_FEW_ITEMS. */
} NLM_Rects;

typedef struct NLM_EditLogDetailsBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t session;
  int32_t index;
  int32_t page;          /* from 0 */
  NLM_Rects *rectangles; /* out */
} NLM_EditLogDetailsBlock;

/* What a record of the edit log marks on a page. */
NLM_API int32_t NLM_Tallyview_GetEditLogDetails(const NLM_EditLogDetailsBlock *block);

typedef struct NLM_EmbeddedReportBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  int32_t kind;             /* 0, or a kind of report */
  NLM_ReportHandle *report; /* out */
} NLM_EmbeddedReportBlock;

/*
 * Opens the report that the document carries in its history. NLM_E_EMBEDDED_REPORT when there is none, or what it
 * says no longer holds.
 */
NLM_API int32_t NLM_CreateHandleForVpdfData(const NLM_EmbeddedReportBlock *block);

typedef struct NLM_SignOffBlock {
  int32_t size;
  const NLM_PdfHandle *pdf;
  const NLM_ReportHandle *report; /* from NLM_CreateHandleForVpdfData; that of a run gives NLM_E_DOCUMENT_TYPE */
  int32_t index;                  /* as NLM_GetError counts; for NLM_UnSignOff as NLM_GetSignOff does */
  int32_t object;                 /* as NLM_GetObject counts; -1: all of them */
  const NLM_String *comment;      /* why; may be null */
} NLM_SignOffBlock;

/*
 * Accepts an error, which then no longer counts. The report shows that at once, also to whoever is reading its items:
 * the error leaves the list, and those behind it move up. The document carries it after the next save. NLM_E_SIGN_OFF
 * for an error that the profile lets nobody accept. NLM_E_EMBEDDED_REPORT when the document carries another report by
 * now, or another handle has changed what is signed off: open the report again.
 */
NLM_API int32_t NLM_SignOff(const NLM_SignOffBlock *block);
NLM_API int32_t NLM_UnSignOff(const NLM_SignOffBlock *block);

/* ---- Profiles and action lists ---- */

/* Both are called mutators. To run one you need no handle: see NLM_SETTING_ADD_MUTATOR. */

typedef struct NLM_CreateMutatorBlock {
  int32_t size;
  const NLM_FilePath *path;
  NLM_MutatorHandle *mutator; /* out */
} NLM_CreateMutatorBlock;

/* NLM_E_MUTATOR_FILE for a damaged one; a file of another kind gives the code that says what it is. */
NLM_API int32_t NLM_CreateMutatorHandle(const NLM_CreateMutatorBlock *block);
/* The variable becomes null. */
NLM_API int32_t NLM_DeleteMutatorHandle(NLM_MutatorHandle *mutator);

typedef struct NLM_MutatorInfo {
  int32_t size;
  int32_t encoding; /* NLM_Encoding of the texts */
  NLM_Text *name;   /* out; may be null, like the next four */
  NLM_Text *company;
  NLM_Text *author;
  NLM_Text *description;
  NLM_DateTime *lastChanged;
  int32_t lockState;          /* out; 0: not locked, else 1 or 2 */
  int32_t version;            /* out; of its format: 3001 is 3.1 */
  int32_t isUnderstood;       /* out; 1 when the library knows all that it holds */
  int32_t isVersionSupported; /* out */
  int32_t isValid;            /* out; understood, and all its settings are right */
  int32_t kind;               /* version 2; out; NLM_KIND_PROFILE or NLM_KIND_ACTION_LIST */
  /* version 3; 1: the three answers above and the variables are given only if an earlier call has found them */
  int32_t quickOnly;
  /* version 4; out; may be null. Gets an array with the names of its variables, or null. The array is the library's,
   * and good until this function is called again. */
  const NLM_Text **variables;
  int32_t variableCount; /* out */
} NLM_MutatorInfo;

typedef struct NLM_MutatorInfoBlock {
  int32_t size;
  const NLM_MutatorHandle *mutator;
  NLM_MutatorInfo *info;
} NLM_MutatorInfoBlock;

NLM_API int32_t NLM_GetMutatorInfo(const NLM_MutatorInfoBlock *block);

typedef struct NLM_SaveMutatorBlock {
  int32_t size;
  const NLM_MutatorHandle *mutator;
  const NLM_FilePath *path;
} NLM_SaveMutatorBlock;

/*
 * Writes it in the current format, with all that the library does not understand of it; the handle then stands for the
 * new file. After NLM_E_SAVE the old file is whole. NLM_E_PROFILE_VERSION for a profile of a later major version.
 * NLM_E_ACTION_LIST_UNKNOWN for one of an earlier version that is not understood.
 */
NLM_API int32_t NLM_SaveMutator(const NLM_SaveMutatorBlock *block);

/* Old releases kept all profiles in one file, a database, and all action lists in another. */

typedef struct NLM_ConvertDatabaseBlock {
  int32_t size;
  const NLM_FilePath *database;
  const NLM_FilePath *folder; /* gets a file for each entry */
  int32_t keepUnmarked;       /* 0: the database is marked as converted */
  int32_t convertAgain;       /* 0: one that is marked is left alone */
} NLM_ConvertDatabaseBlock;

/* NLM_E_SAVE, and no mark, unless every entry was written. NLM_E_MUTATOR_FILE for a file that is no database. */
NLM_API int32_t NLM_ConvertOldDB(const NLM_ConvertDatabaseBlock *block);

typedef struct NLM_ConvertedMutatorBlock {
  int32_t size;
  const NLM_FilePath *database;
  int32_t id; /* of the entry */
  const NLM_FilePath *folder;
  int32_t encoding; /* NLM_Encoding of the path */
  NLM_Text *path;   /* out */
} NLM_ConvertedMutatorBlock;

/* Finds the file that the folder has for one entry, or writes it. NLM_E_MUTATOR_FILE when there is no such entry. */
NLM_API int32_t NLM_GetConvertedMutator(const NLM_ConvertedMutatorBlock *block);

typedef struct NLM_ConvertOwnDatabaseBlock {
  int32_t size;
  int32_t database; /* NLM_DATABASE_PROFILES or NLM_DATABASE_ACTION_LISTS */
  int32_t convertAgain;
} NLM_ConvertOwnDatabaseBlock;

typedef struct NLM_OwnConvertedMutatorBlock {
  int32_t size;
  int32_t database; /* the same */
  int32_t id;
  int32_t encoding;
  NLM_Text *path; /* out */
} NLM_OwnConvertedMutatorBlock;

/* The same two for the databases among the library's preferences. The files go into "From Old Database" in its folders.
 */
NLM_API int32_t NLM_ConvertOldNorvaneDB(const NLM_ConvertOwnDatabaseBlock *block);
NLM_API int32_t NLM_GetConvertedMutatorFromOldNorvaneDB(const NLM_OwnConvertedMutatorBlock *block);

typedef struct NLM_UpdateMutatorsBlock {
  int32_t size;
  const NLM_FilePath *profiles; /* two folders */
  const NLM_FilePath *actionLists;
} NLM_UpdateMutatorsBlock;

/*
 * Moves the mutators in them into NLM_DATABASE_PROFILES and NLM_DATABASE_ACTION_LISTS, and deletes each folder that is
 * empty then. A file that is replaced by a different one is kept in a folder whose name begins with "Outdated".
 */
NLM_API int32_t NLM_UpdateNorvaneMutatorDB(const NLM_UpdateMutatorsBlock *block);

/* ---- Colour management ---- */

/* Files of ICC profiles. Each must be given; an empty path stands for none. */
typedef struct NLM_ICCProfiles {
  int32_t size;
  const NLM_FilePath *gray;
  const NLM_FilePath *rgb;
  const NLM_FilePath *cmyk;
  const NLM_FilePath *lab;
} NLM_ICCProfiles;

enum NLM_ColorObjects { NLM_COLOR_IMAGES = 1, NLM_COLOR_OTHERS = 2, NLM_COLOR_ALL = 3 };

enum NLM_RenderingIntent {
  NLM_INTENT_OBJECT = 5410001, /* what each object asks for */
  NLM_INTENT_RELATIVE = 5410002,
  NLM_INTENT_ABSOLUTE = 5410003,
  NLM_INTENT_SATURATION = 5410004,
  NLM_INTENT_PERCEPTUAL = 5410005
};

enum NLM_ColorEngine {
  NLM_ENGINE_DEFAULT = -1,
  NLM_ENGINE_SYSTEM = 0,
  NLM_ENGINE_BUILT_IN = 1, /* formulas without profiles */
  NLM_ENGINE_LITTLE_CMS = 3
};

typedef struct NLM_ColorManagementBlock {
  int32_t size;
  int32_t objects;                       /* NLM_ColorObjects: to which ones this applies */
  int32_t enabled;                       /* 0: off, and nothing below is read */
  const NLM_ICCProfiles *sourceProfiles; /* for colours that have none of their own */
  int32_t sameProfiles;                  /* not 0: the next field is not read, and the same profiles count */
  const NLM_ICCProfiles *targetProfiles; /* for colours that others are converted to */
  int32_t intent;                        /* NLM_RenderingIntent */
  int32_t engine;                        /* version 2; NLM_ColorEngine; ignored with NLM_COLOR_OTHERS */
  int32_t overrideSource;                /* 1: a document's output intent goes before the source profiles */
  int32_t overrideTarget;                /* 1: and before the target profiles */
  int32_t blackPointCompensation;        /* version 3; 1: on; ignored with NLM_COLOR_OTHERS */
} NLM_ColorManagementBlock;

/*
 * Sets how a configuration converts colours. A profile that is missing, is none or is one for other colours gives
 * NLM_E_NO_FILE, NLM_E_NO_ICC_PROFILE or NLM_E_ICC_COLOR_TYPE, and nothing changes. An unknown intent or engine gives a
 * warning and the default.
 */
NLM_API int32_t NLM_ConfigureColorManagement(const NLM_ConfigHandle *configuration,
                                             const NLM_ColorManagementBlock *block);

typedef struct NLM_ColorEnginesBlock {
  int32_t size;
  int32_t count;    /* room in the array; out: number of engines */
  int32_t *engines; /* out; NLM_ColorEngine; null asks for the number */
} NLM_ColorEnginesBlock;

/* The engines that can be chosen. An array that is too short gives NLM_E_ARRAY_TOO_SMALL and stays as it is. */
NLM_API int32_t NLM_GetAvailableCMMs(NLM_ColorEnginesBlock *block);

/* ---- Preferences ---- */

/* Section and key are bytes. */
typedef struct NLM_PreferenceBlock {
  int32_t size;
  const NLM_Text *section;
  const NLM_Text *key;
  const NLM_String *value;
} NLM_PreferenceBlock;

/* Settings of the whole library that are not in configurations. They last until the library stops. */
NLM_API int32_t NLM_SetSystemPreference(const NLM_PreferenceBlock *block);

typedef struct NLM_PreferenceFileBlock {
  int32_t size;
  const NLM_FilePath *path;
} NLM_PreferenceFileBlock;

/* Replaces all of them by those in a file, which is only read. NLM_E_NO_FILE when it cannot be; the old ones stay. */
NLM_API int32_t NLM_SetSystemPreferencesFilePath(const NLM_PreferenceFileBlock *block);

#pragma pack(pop)

/* ---- JPEG 2000 ---- */

/*
 * Some programs write JPEG 2000 images that name fewer parts of a tile than there are. This number, 0 at first, is
 * added to what images name. It is rarely needed: one part too few does no harm.
 */
NLM_API void Set_OpenJPEG_TNsot_Increment(int32_t increment);

/* ---- Result codes ---- */

/* The first code that is a failure. */
#define NLM_FIRST_ERROR 2000

enum NLM_ResultCode {
  NLM_OK = 0, /* No Error */
  /* Incorrect path for temporary folder, the library defaults to the default temp path and will be correctly
     initialized. */
  NLM_W_TEMP_FOLDER = 1001,
  NLM_W_TEMP_FOLDER_NOT_REMOVED = 1002, /* Norvane Library could not remove the temporary folder. */
  NLM_W_UNDER_CONSTRUCTION = 1003,      /* Call under construction. */
  /* Norvane Library is not initialized and can not retrieve the requested information. */
  NLM_W_NOT_INITIALIZED = 1004,
  /* No language files found in the Resources folder or the given location, only the English language is available. */
  NLM_W_ENGLISH_ONLY = 1005,
  /* The given CMap folder location does not exists, defaulting to the Norvane Library CMap folder. */
  NLM_W_CMAP_FOLDER = 1006,
  /* The given FontMetrics folder location does not exists, defaulting to the Norvane Library FontMetrics folder. */
  NLM_W_FONT_METRICS_FOLDER = 1007,
  /* The given Report layout file location does not exists, defaulting to the Norvane Library Report layout file. */
  NLM_W_REPORT_LAYOUT = 1008,
  /* The given XYZ ICC Profile file location does not exists, defaulting to the Norvane Library XYZ ICC Profile file. */
  NLM_W_XYZ_PROFILE = 1009,
  NLM_W_FONT_PATHS = 1010, /* Some of the font paths are incorrect and are ignored. */
  /* The given language folder location does not exists, defaulting to the Norvane Library LNG folder. */
  NLM_W_LANGUAGE_FOLDER = 1011,
  NLM_W_ALREADY_INITIALIZED = 1012, /* Norvane Library is already initialized. */
  /* The given Rendering Intent does not exist or is not supported by Lumarin Library, defaulting to the Object
     Rendering Intent. */
  NLM_W_RENDERING_INTENT = 1013,
  /* Norvane Lumarin Preflight Profile and Action List Library has been initialized, but the UI is not. */
  NLM_W_NO_UI = 1014,
  /* The given path to the Default Norvane ICC profiles does not exist, defaulting to the Lumarin Library ICC folder. */
  NLM_W_ICC_FOLDER = 1015,
  /* The given path to a folder for the FontInfo data cache does not exist, defaulting to the Lumarin Library default
     folder. */
  NLM_W_FONT_INFO_FOLDER = 1016,
  /* No Report Layout file found in the Resources folder or the given location, problems with Reports may occur. */
  NLM_W_NO_REPORT_LAYOUT = 1017,
  NLM_W_EDITS_LOST = 1018, /* Uncommitted edits have been lost. */
  /* The given color management engine does not exist or is not supported by Lumarin Library; the default engine will
     be used instead. */
  NLM_W_COLOR_ENGINE = 1019,
  NLM_W_PARAMETERS_IGNORED = 1020, /* Some parameters have been ignored. */
  /* The given path to the XML resources folder does not exist, defaulting to the Lumarin Library XML resources
     folder. */
  NLM_W_XML_FOLDER = 1021,
  /* The given artwork folder does not exist, defaulting to the Lumarin Library artwork folder. */
  NLM_W_ARTWORK_FOLDER = 1022,
  /* The given path to the resources folder does not exist, defaulting to the Lumarin Library resources folder. */
  NLM_W_RESOURCE_FOLDER = 1023,
  NLM_W_NO_FLATTENING = 1024, /* The flattening initialization failed. Flattening will not be available. */
  /* The given path to the flattening library does not exist, defaulting to the Lumarin Library flattening library
     path. */
  NLM_W_FLATTENING_LIBRARY = 1025,
  NLM_W_OBJECTS_LOST = 1101,   /* The saved document lacks objects that could not be read from the damaged file. */
  NLM_W_NOT_LINEARIZED = 1102, /* The document was saved, but could not be linearized. */
  /* The report layout could not be read to its end, defaulting to the usual layout for what is missing. */
  NLM_W_LAYOUT_NOT_READ = 1103,
  /* The document was saved without its fonts from the font service, since they could not be paid for. */
  NLM_W_FONTS_NOT_PAID = 1104,
  NLM_E_NOT_INITIALIZED = 2002,   /* Norvane Library is not initialized. */
  NLM_E_INITIALIZATION = 2004,    /* Initialization failed. */
  NLM_E_NO_INITIALIZATION = 2005, /* Initialization is missing. */
  NLM_E_INTERFACE = 2006,         /* Norvane Library interface error. */
  /* Incorrect path for temporary folder, there is no write permission on this folder and the system temp folder. */
  NLM_E_TEMP_FOLDER = 2008,
  NLM_E_NO_CMAP_FOLDER = 2010,   /* No CMap folder found in the Resources folder or the given location. */
  NLM_E_NO_FONT_METRICS = 2011,  /* No FontMetrics files found in the Resources folder or the given location. */
  NLM_E_NO_REPORT_LAYOUT = 2012, /* No Report Layout file found in the Resources folder or the given location. */
  NLM_E_NO_XYZ_PROFILE = 2013,   /* No XYZ ICCProfile file found in the Resources folder or the given location. */
  NLM_E_NO_ICC_PROFILE = 2014,   /* The specified path for the ICC profile is not associated with an ICC profile. */
  /* The specified path for the ICC profile is not associated with an ICC profile of the correct color type. */
  NLM_E_ICC_COLOR_TYPE = 2015,
  NLM_E_NO_ARTWORK = 2016, /* No valid path to the artwork was given. Problems with the visualization can occur. */
  NLM_E_NO_PROFILE_TEMPLATES = 2017, /* No valid path to the Preflight Profile templates was given. */
  NLM_E_NO_FILE = 2018,              /* No valid path for the asked file or the file does not exist. */
  /* This call needs UI, while the UI was not initialized, or a part of the resources needed for this call were not
     initialized. */
  NLM_E_NEEDS_UI = 2019,
  NLM_E_NO_FOLDER = 2020,     /* No valid path to the folder or the folder does not exist. */
  NLM_E_NO_ICC_FOLDER = 2021, /* No valid folder for the Default Norvane ICC Profiles was found. */
  /* No valid folder for the XML resources was found in the Resources folder or the given location. */
  NLM_E_NO_XML_FOLDER = 2022,
  /* The given path to the resources folder does not exist, defaulting to the Lumarin Library resources folder. */
  NLM_E_NO_RESOURCE_FOLDER = 2023,
  NLM_E_ARGUMENT = 2201,   /* The input argument is not valid, e.g. because a non-nil pointer is required, etc.. */
  NLM_E_BLOCK_SIZE = 2202, /* Struct size is different from the expected struct size. */
  /* All char* arguments must be in ASCII, platform or Unicode encoding Platform encoding : ASCII on Western systems,
     ShiftJIS on Japanese systems. */
  NLM_E_ENCODING = 2203,
  NLM_E_BUFFER_TOO_SMALL = 2204,     /* Provided buffer for char* is too small. */
  NLM_E_NO_RESULT_MEMORY = 2205,     /* No memory was allocated for one or more of the function's return arguments. */
  NLM_E_NOT_ENCODABLE = 2206,        /* Cannot re-encode string to requested encoding. */
  NLM_E_ITERATOR_END = 2207,         /* Attempt to move the iterator past the last item. */
  NLM_E_ITERATOR_NOT_STARTED = 2208, /* Attempt to use an iterator that has not been initialized. */
  NLM_E_HANDLE = 2209,               /* The input handle is not correct. */
  NLM_E_NO_IMAGE_DATA = 2210,        /* No data available for image. */
  NLM_E_ENUM_VALUE = 2211,           /* The enum value is not correct. */
  NLM_E_RANGES_TOO_SMALL = 2212,     /* The range length is too small. */
  NLM_E_NO_LANGUAGE_FILE = 2213,     /* The language file (*.lng) for the requested language is not available. */
  NLM_E_PAGE_RANGE = 2214,           /* The page range struct is not correct. */
  /* No configuration has been set while this call needs a configuration to be executed correctly. */
  NLM_E_NO_CONFIGURATION = 2215,
  NLM_E_CONFIGURATION_LOCKED = 2216,     /* The current configuration is locked and cannot be changed. */
  NLM_E_TICKET = 2217,                   /* An error occurred while retrieving information from the ticket. */
  NLM_E_UNEXPECTED_FOLDER = 2218,        /* A folder was found while none was expected to be found. */
  NLM_E_ARRAY_TOO_SMALL = 2219,          /* The allocated array size is too small. */
  NLM_E_NOT_SAVED = 2220,                /* You must save the processed document before calling this function. */
  NLM_E_REPORT_OF_OTHER_DOCUMENT = 2221, /* The report has not been created from the given document. */
  NLM_E_UNEXPECTED_FILE = 2222,          /* A file was found while none was expected to be found. */
  NLM_E_NO_CALLBACK = 2401,              /* The callback function must not be null. */
  NLM_E_ABORTED = 2402,                  /* The user aborted the operation. */
  NLM_E_CALLBACK_TYPE = 2403,            /* Trying to register an unrecognized callback type. */
  NLM_E_FILE_TYPE = 3001,                /* File type is not supported. */
  NLM_E_ALREADY_RELEASED = 3002,         /* The document is already released. */
  NLM_E_FILE_NOT_FOUND = 3003,           /* The file does not exist. */
  NLM_E_NO_EXCLUSIVE_ACCESS = 3004,      /* Norvane Library can not get exclusive access for this file. */
  NLM_E_FILE_IN_USE = 3005,         /* Trying to modify the file while this file is in use in another application. */
  NLM_E_NOT_OPEN = 3006,            /* The file is not open. */
  NLM_E_OPEN = 3007,                /* Could not open the document. */
  NLM_E_CLOSE = 3008,               /* Could not close the document. */
  NLM_E_NOT_ACQUIRED = 3009,        /* The document was not acquired by the DocumentManager. */
  NLM_E_STILL_OPEN = 3010,          /* The document is still open. */
  NLM_E_ACQUIRED_TWICE = 3011,      /* The document is acquired more than once */
  NLM_E_DOCUMENT_TYPE = 3012,       /* The document type is not valid */
  NLM_E_NO_DOCUMENT = 3013,         /* The document does not exists. */
  NLM_E_SAVE = 3014,                /* Could not save document */
  NLM_E_NO_WRITE_PERMISSION = 3015, /* Norvane Library does not have write permission on a filespec */
  NLM_E_OPEN_EXCLUSIVELY = 3016,    /* The document is already opened with exclusive access */
  NLM_E_IS_NO_PDF = 3017,           /* Document is not a PDF document. */
  NLM_E_IS_PDF = 3018,              /* Document is a PDF document */
  NLM_E_IS_REPORT_1 = 3019,         /* Document is a version 1 report document */
  NLM_E_IS_REPORT_2 = 3020,         /* Document is a version 2 report document */
  NLM_E_IS_EDIT_LOG = 3021,         /* Document is Edit Log document */
  NLM_E_IS_ACTION_LIST = 3022,      /* Document is an ActionList document */
  NLM_E_IS_PROFILE = 3023,          /* Document is a PDF profile document */
  NLM_E_IS_QUEUE = 3024,            /* Document is a pdf queue */
  NLM_E_IS_ACTION_LIST_DATABASE = 3025, /* Document is an ActionListDatabase document */
  NLM_E_IS_PROFILE_DATABASE = 3026,     /* Document is an PDFProfileDatabase document */
  NLM_E_ENCRYPTED = 3027,               /* Encrypted files are not supported */
  NLM_E_IS_ANNOTATED_REPORT = 3028,     /* Document is a Report (version 2, annotated). */
  NLM_E_IS_OUTPUT_INTENT = 3029,        /* Document is an Output Intent template. */
  NLM_E_IS_GLOBAL_CHANGE = 3030,        /* Document is a Global Change. */
  NLM_E_IS_COLOR_LIBRARY = 3031,        /* Document is a Color Library. */
  NLM_E_IS_LIBRARY_COLOR = 3032,        /* Document is a Library Color. */
  NLM_E_IS_VARIABLE_SET = 3033,         /* Document is an Variable Set. */
  NLM_E_UNPURCHASED_FONTS = 3034,       /* Could not remove unpurchased fonts from the document. */
  NLM_E_ACTION_LIST = 3201,             /* Not a valid action list. */
  NLM_E_MUTATOR_NOT_SET = 3202,         /* The specified mutator has not been set. */
  NLM_E_MUTATOR_FILE = 3203,          /* The specified file is not a valid mutator (Preflight Profile or Action List) */
  NLM_E_PROFILE = 3204,               /* Not a correct profile. */
  NLM_E_HAS_CHECKS = 3205,            /* The Action List contains checks. */
  NLM_E_HAS_FIXES = 3206,             /* The Action List contains fixes. */
  NLM_E_REMOVES_VELTRACE = 3207,      /* The Action List contains an action to remove Veltrace information. */
  NLM_E_ACTION_LIST_UNKNOWN = 3208,   /* The Action List is not fully understood. */
  NLM_E_ACTION_LIST_NOT_ADDED = 3209, /* Could not add the Action List to the Preflight Profile. */
  NLM_E_REPORT = 3401,                /* Report Error in PDF document. */
  NLM_E_CREATE_REPORT = 3402,         /* Could not create a report. */
  /* An error occurred while trying to open the report database that is embedded in the veltrace document. */
  NLM_E_EMBEDDED_REPORT = 3403,
  NLM_E_NO_SUCH_ERROR = 3404,    /* The error asked for (in report querying, GetError()) does not exist */
  NLM_E_NO_SUCH_WARNING = 3405,  /* The warning asked for (in report querying, GetWarning()) does not exist */
  NLM_E_NO_SUCH_FIX = 3406,      /* The fix asked for (in report querying, GetFix()) does not exist */
  NLM_E_NO_SUCH_FAILURE = 3407,  /* The failure asked for (in report querying, GetFailure()) does not exist */
  NLM_E_QUERY_RUNNING = 3408,    /* The report querying could not be initialized because it already was initialized */
  NLM_E_NO_QUERY = 3409,         /* Report querying not initialized. Getting detailed report info is not possible */
  NLM_E_NO_SUCH_OBJECT = 3410,   /* The object asked for (in report querying, GetObject()) does not exist */
  NLM_E_REPORT_VERSION = 3411,   /* This call is not implemented for version 1 reports */
  NLM_E_NO_SUCH_SIGN_OFF = 3412, /* The sign-off asked for (in report qeurying, GetSignOff()) does not exist. */
  /* The non-critical failure asked for (in report querying, GetNonCriticalFailure()) does not exist */
  NLM_E_NO_SUCH_NON_CRITICAL_FAILURE = 3413,
  NLM_E_SIGN_OFF = 3414,     /* The sign-off related action is not allowed on this item. */
  NLM_E_VARIABLE_SET = 3501, /* The specified file is not a valid Variable Set. */
  /* A Preflight Profile or Action List used for processing requires variables, but no Variable Set was specified. */
  NLM_E_NO_VARIABLE_SET = 3502,
  /* A Preflight Profile or Action List used for processing requires variables which are not available in the
     specified Variable Set. */
  NLM_E_MISSING_VARIABLE = 3503,
  NLM_E_VARIABLE_VALUE = 3504,         /* An error occurred while calculating the values of a required variable. */
  NLM_E_PROCESSING = 3601,             /* Already processing a file. */
  NLM_E_PAGES = 3602,                  /* Provided page range is incorrect for the document. */
  NLM_E_NO_ACTIONS = 3603,             /* No actions defined. */
  NLM_E_SYNTAX = 3604,                 /* The Action Lists and Preflight Profile combination contains syntax errors. */
  NLM_E_NO_PROFILE = 3605,             /* No valid Preflight Profile and Action List table defined. */
  NLM_E_PROFILE_VERSION = 3606,        /* Unknown Preflight Profile version. */
  NLM_E_INTERRUPTED = 3607,            /* User interruption. */
  NLM_E_FONT_PATH = 3608,              /* A specified font path could not be found. */
  NLM_E_COLOR_CONFIGURATION = 3609,    /* The color configuration is invalid. */
  NLM_E_COLOR_ENGINE = 3610,           /* The color engine is invalid or unavailable. */
  NLM_E_FLATTENING = 3611,             /* The flattening failed. */
  NLM_E_NO_FLATTENING_LIBRARY = 3612,  /* The flattening library is not loaded. */
  NLM_E_NO_ENGLISH_DESCRIPTION = 4001, /* One of the descriptions must be in English. */
  NLM_E_OPERATOR = 5001,               /* No valid operator to compare the profiles. */
  NLM_E_TOO_FEW_ITEMS = 5002,          /* Not enough array items allocated. */
  /* No valid session index, index is greater or smaller than the number of session contained in the PDF document. */
  NLM_E_SESSION_INDEX = 5003,
  /* No valid edit log index, index is greater or smaller than the number of edit logs for this session. */
  NLM_E_EDIT_LOG_INDEX = 5004,
  NLM_E_NO_VELTRACE = 5005,    /* The document does not contain veltrace information. */
  NLM_E_MUTATOR_FOLDER = 6001, /* The mutator folder is not a valid mutator folder. */
  NLM_E_PASSWORD = 6002,       /* The password is invalid. */
  NLM_E_NOT_EDITABLE = 6003,   /* The mutator is not ready to be edited. */
  NLM_E_UNKNOWN_VALUE = 6004,  /* The value is not present in the mutator or unknown to this version of the library. */
  /* The value is not present in the mutator, is unknown to this version of the library or can not be edited. */
  NLM_E_FIXED_VALUE = 6005,
  NLM_E_ITEM_ONCE = 6006,        /* The Profile Item can not be added multiple times to the profile. */
  NLM_E_ITEM_STAYS = 6007,       /* The Profile Item can not be removed from the profile. */
  NLM_E_NO_ATTRIBUTE = 6008,     /* The Profile Item does not contain an attribute with this ID. */
  NLM_E_NO_CONNECTION = 7001,    /* Check your internet connection. */
  NLM_E_LOGIN = 7002,            /* Check your login and password. */
  NLM_E_NO_SERVER = 7003,        /* Could not connect, server may be down. */
  NLM_E_SERVER = 7004,           /* Unknown problem, server may be down. */
  NLM_E_LOCAL_RIGHTS = 7005,     /* Insufficient local access rights. */
  NLM_E_VELTRACENET = 7006,      /* VeltraceNet general error. */
  NLM_E_BASIC_START = 8001,      /* Basic initialization failed. */
  NLM_E_LIBRARY_START = 8002,    /* Norvane Library initialization error. */
  NLM_E_BASIC = 8003,            /* Basic Error. */
  NLM_E_MEMORY = 8004,           /* Memory is getting low. */
  NLM_E_BASIC_TOOLS = 8005,      /* Basic Tools Error. */
  NLM_E_PDF = 8006,              /* PDF Access Error. */
  NLM_E_PDF_LOW_LEVEL = 8007,    /* PDF Access Low Level Error. */
  NLM_E_PDF_OBJECT_TYPE = 8008,  /* PDF Access wrong object type Error. */
  NLM_E_OBJECT_MODEL = 8009,     /* PDF object Error. */
  NLM_E_OBJECT_TOOL = 8010,      /* PDF object tool Error. */
  NLM_E_FONT = 8011,             /* Error in the font description. */
  NLM_E_VELTRACE = 8012,         /* Error in the VeltracePDF information. */
  NLM_E_COLOR = 8013,            /* Error in a color definition or conversion. */
  NLM_E_AUTOMATION = 8014,       /* Automation error */
  NLM_E_UNKNOWN_PASSWORD = 8015, /* Unknown Encryption password */
  NLM_E_LIBRARY = 8888,          /* Error in Library. */
  NLM_E_INTERNAL = 8889,         /* ??? contact Norvane Software to resolve this error. */
  NLM_E_NOT_IMPLEMENTED = 9999   /* Call not implemented. */
};

#ifdef __cplusplus
}
#endif

#endif
