#include "LibraryCommon/GLCErrorDescription.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "LibraryCommon/GLCException.h"

namespace {

struct ErrorText {
  std::int32_t code;
  const char* fixed;    // null: none
  const char* message;  // the text that languages translate; null: the fixed one
};

// Hosts compare these texts, oddities included. Sorted by code.
constexpr ErrorText kTexts[] = {
    {0, "No Error", nullptr},
    {1001,
     "Incorrect path for temporary folder, the library defaults to the default temp path and will be correctly "
     "initialized.",
     nullptr},
    {1002, "Norvane Library could not remove the temporary folder.", nullptr},
    {1003, "Call under construction.", "Call under construction"},
    {1004, "Norvane Library is not initialized and can not retrieve the requested information.",
     "Norvane Library is not initialized and cannot retrieve the asked information."},
    {1005,
     "No language files found in the Resources folder or the given location, only the English language is available.",
     "No language files found in the Resources folder or the given location, only English is available."},
    {1006, "The given CMap folder location does not exists, defaulting to the Norvane Library CMap folder.",
     "The given CMap folder location does not exist, defaulting to the Norvane Library CMap folder."},
    {1007,
     "The given FontMetrics folder location does not exists, defaulting to the Norvane Library FontMetrics folder.",
     "The given FontMetrics folder location does not exist, defaulting to the Norvane Library FontMetrics folder."},
    {1008,
     "The given Report layout file location does not exists, defaulting to the Norvane Library Report layout file.",
     "The given Report layout file location does not exist, defaulting to the Norvane Library Report layout file."},
    {1009,
     "The given XYZ ICC Profile file location does not exists, defaulting to the Norvane Library XYZ ICC Profile file.",
     "The given XYZ ICC profile file location does not exist, defaulting to the Norvane Library XYZ ICC profile file."},
    {1010, "Some of the font paths are incorrect and are ignored.", nullptr},
    {1011, "The given language folder location does not exists, defaulting to the Norvane Library LNG folder.",
     "The given language folder location does not exist, defaulting to the Norvane Library LNG folder."},
    {1012, "Norvane Library is already initialized.", nullptr},
    {1013,
     "The given Rendering Intent does not exist or is not supported by Lumarin Library, defaulting to the Object "
     "Rendering Intent.",
     "The given Rendering Intent does not exist or is not supported by Norvane Library, defaulting to the Object "
     "Rendering Intent."},
    {1014, "Norvane Lumarin Preflight Profile and Action List Library has been initialized, but the UI is not.",
     "The Norvane Preflight Profile and Action List Library has been initialized, but the user interface has not."},
    {1015,
     "The given path to the Default Norvane ICC profiles does not exist, defaulting to the Lumarin Library ICC "
     "folder. ",
     "The entered path to the generic Norvane ICC profiles does not exist. It will be reset to the Lumarin Library ICC "
     "folder. "},
    {1016,
     "The given path to a folder for the FontInfo data cache does not exist, defaulting to the Lumarin Library default "
     "folder.",
     "The entered path to the temporary font info folder does not exist. It will be reset to the default Lumarin "
     "Library folder."},
    {1017,
     "No Report Layout file found in the Resources folder or the given location, problems with Reports may occur.",
     "No Report Layout file found in the Resources folder or given location. Problems with Reports may occur."},
    {1018, "Uncommitted edits have been lost.", "Unsaved edits have been lost."},
    {1019,
     "The given color management engine does not exist or is not supported by Lumarin Library; the default engine will "
     "be used instead.",
     "The selected color management engine does not exist or is not supported by Lumarin Library; the default engine "
     "will be used instead."},
    {1020, "Some parameters have been ignored.", nullptr},
    {1021,
     "The given path to the XML resources folder does not exist, defaulting to the Lumarin Library XML resources "
     "folder.",
     nullptr},
    {1022, "The given artwork folder does not exist, defaulting to the Lumarin Library artwork folder.", nullptr},
    {1023, "The given path to the resources folder does not exist, defaulting to the Lumarin Library resources folder.",
     nullptr},
    {1024, "The flattening initialization failed. Flattening will not be available.", nullptr},
    {1025,
     "The given path to the flattening library does not exist, defaulting to the Lumarin Library flattening library "
     "path.",
     nullptr},
    {1101, "The saved document lacks objects that could not be read from the damaged file.", nullptr},
    {1102, "The document was saved, but could not be linearized.", nullptr},
    {1103, "The report layout could not be read to its end, defaulting to the usual layout for what is missing.",
     nullptr},
    {1104, "The document was saved without its fonts from the font service, since they could not be paid for.",
     nullptr},
    {2002, "Norvane Library is not initialized.", nullptr},
    {2004, "Initialization failed.", nullptr},
    {2005, "Initialization is missing.", nullptr},
    {2006, "Norvane Library interface error.", nullptr},
    {2008,
     "Incorrect path for temporary folder, there is no write permission on this folder and the system temp folder.",
     "Incorrect path for temporary folder, there is no write permission in this folder and the system temp folder."},
    {2010, "No CMap folder found in the Resources folder or the given location.", nullptr},
    {2011, "No FontMetrics files found in the Resources folder or the given location.",
     "No FontMetrics folder found in the Resources folder or the given location."},
    {2012, "No Report Layout file found in the Resources folder or the given location.",
     "No Report Layout file found in the Resources folder or given location. Problems with Reports may occur."},
    {2013, "No XYZ ICCProfile file found in the Resources folder or the given location.",
     "No XYZ ICC profile file found in the Resources folder or the given location."},
    {2014, "The specified path for the ICC profile is not associated with an ICC profile.", nullptr},
    {2015, "The specified path for the ICC profile is not associated with an ICC profile of the correct color type.",
     nullptr},
    {2016, "No valid path to the artwork was given. Problems with the visualization can occur.",
     "No valid path to the artwork was given. Problems with the visualization can occur. "},
    {2017, "No valid path to the Preflight Profile templates was given.", nullptr},
    {2018, "No valid path for the asked file or the file does not exist.",
     "No valid path for the asked file or the file does not exists."},
    {2019,
     "This call needs UI, while the UI was not initialized, or a part of the resources needed for this call were not "
     "initialized.",
     "This call needs UI, while the UI was not initialized, or a part of the resources needed for this call was not "
     "initialized."},
    {2020, "No valid path to the folder or the folder does not exist.", nullptr},
    {2021, "No valid folder for the Default Norvane ICC Profiles was found.",
     "No valid folder for the generic Norvane ICC profiles was found."},
    {2022, "No valid folder for the XML resources was found in the Resources folder or the given location.",
     "The given path to the XML resources folder does not exist, defaulting to the Lumarin Library XML resources "
     "folder."},
    {2023, nullptr,
     "The given path to the resources folder does not exist, defaulting to the Lumarin Library resources folder."},
    {2201, "The input argument is not valid, e.g. because a non-nil pointer is required, etc..", nullptr},
    {2202, "Struct size is different from the expected struct size.", nullptr},
    {2203,
     "All char* arguments must be in ASCII, platform or Unicode encoding Platform encoding : ASCII on Western systems, "
     "ShiftJIS on Japanese systems.",
     nullptr},
    {2204, "Provided buffer for char* is too small.", nullptr},
    {2205, "No memory was allocated for one or more of the function's return arguments.", nullptr},
    {2206, "Cannot re-encode string to requested encoding.", "Can not re-encode string to requested encoding."},
    {2207, "Attempt to move the iterator past the last item.", nullptr},
    {2208, "Attempt to use an iterator that has not been initialized.", nullptr},
    {2209, "The input handle is not correct.", nullptr},
    {2210, "No data available for image.", nullptr},
    {2211, "The enum value is not correct.", nullptr},
    {2212, "The range length is too small.", nullptr},
    {2213, "The language file (*.lng) for the requested language is not available.", nullptr},
    {2214, "The page range struct is not correct.", nullptr},
    {2215, "No configuration has been set while this call needs a configuration to be executed correctly.", nullptr},
    {2216, "The current configuration is locked and cannot be changed.", nullptr},
    {2217, "An error occurred while retrieving information from the ticket.", nullptr},
    {2218, "A folder was found while none was expected to be found.", nullptr},
    {2219, "The allocated array size is too small.", nullptr},
    {2220, "You must save the processed document before calling this function.", nullptr},
    {2221, "The report has not been created from the given document.", nullptr},
    {2222, "A file was found while none was expected to be found.", nullptr},
    {2401, "The callback function must not be null.", nullptr},
    {2402, "The user aborted the operation.", nullptr},
    {2403, "Trying to register an unrecognized callback type.", nullptr},
    {3001, "File type is not supported.", nullptr},
    {3002, "The document is already released.", nullptr},
    {3003, "The file does not exist.", nullptr},
    {3004, "Norvane Library can not get exclusive access for this file.",
     "Norvane Library cannot get exclusive access to this file."},
    {3005, "Trying to modify the file while this file is in use in another application.", nullptr},
    {3006, "The file is not open.", "The file is not opened."},
    {3007, "Could not open the document.", nullptr},
    {3008, "Could not close the document.", nullptr},
    {3009, "The document was not acquired by the DocumentManager.",
     "The document was not acquired by the Document Manager."},
    {3010, "The document is still open.", nullptr},
    {3011, "The document is acquired more than once", "The document is acquired more than once."},
    {3012, "The document type is not valid", "The document type is not valid."},
    {3013, "The document does not exists.", "The document does not exist."},
    {3014, "Could not save document", "Could not save document."},
    {3015, "Norvane Library does not have write permission on a filespec",
     "Norvane Library does not have write permission on a file spec."},
    {3016, "The document is already opened with exclusive access", "Document is already opened with exclusive access."},
    {3017, "Document is not a PDF document.", nullptr},
    {3018, "Document is a PDF document", "Document is a PDF document."},
    {3019, "Document is a version 1 report document", "Document is a  Report (version 1)."},
    {3020, "Document is a version 2 report document", "Document is a Report (version 2)."},
    {3021, "Document is Edit Log document", "Document is an Edit Log"},
    {3022, "Document is an ActionList document", "Document is an Action List"},
    {3023, "Document is a PDF profile document", "Document is a Preflight Profile"},
    {3024, "Document is a pdf queue", "Document is a PDF Queue"},
    {3025, "Document is an ActionListDatabase document", "Document is an Action List Database document"},
    {3026, "Document is an PDFProfileDatabase document", "Document is a Preflight Profile Database document"},
    {3027, "Encrypted files are not supported", "Encrypted files are not supported."},
    {3028, "Document is a Report (version 2, annotated).", nullptr},
    {3029, "Document is an Output Intent template.", nullptr},
    {3030, "Document is a Global Change.", nullptr},
    {3031, nullptr, "Document is a Color Library."},
    {3032, "Document is a Library Color.", nullptr},
    {3033, "Document is an Variable Set.", "Document is a Variable Set."},
    {3034, "Could not remove unpurchased fonts from the document.", nullptr},
    {3201, "Not a valid action list.", "Not a valid Action List."},
    {3202, "The specified mutator has not been set.",
     "The specified mutator (Preflight Profile or Action List) has not been set."},
    {3203, "The specified file is not a valid mutator (Preflight Profile or Action List)",
     "The specified file is not a valid mutator (Preflight Profile or Action List)."},
    {3204, "Not a correct profile.", "Not a correct Preflight Profile."},
    {3205, "The Action List contains checks.", nullptr},
    {3206, "The Action List contains fixes.", nullptr},
    {3207, "The Action List contains an action to remove Veltrace information.", nullptr},
    {3208, "The Action List is not fully understood.", nullptr},
    {3209, "Could not add the Action List to the Preflight Profile.", nullptr},
    {3401, "Report Error in PDF document.", "Report error in PDF document."},
    {3402, "Could not create a report.", nullptr},
    {3403, "An error occurred while trying to open the report database that is embedded in the veltrace document.",
     "An error occurred while trying to open the report database that is embedded in the Veltrace PDF document."},
    {3404, "The error asked for (in report querying, GetError()) does not exist",
     "The error (requested in report query, GetError()) does not exist."},
    {3405, "The warning asked for (in report querying, GetWarning()) does not exist",
     "The warning (requested in report query, GetWarning()) does not exist."},
    {3406, "The fix asked for (in report querying, GetFix()) does not exist",
     "The fix (requested in report query, GetFix()) does not exist."},
    {3407, "The failure asked for (in report querying, GetFailure()) does not exist",
     "The failure (requested in report query, GetFailure()) does not exist."},
    {3408, "The report querying could not be initialized because it already was initialized",
     "The report query could not be initialized because it was already initialized."},
    {3409, "Report querying not initialized. Getting detailed report info is not possible",
     "Report query not initialized. No detailed report info available."},
    {3410, "The object asked for (in report querying, GetObject()) does not exist",
     "The object (requested in report querying, GetObject()) does not exist."},
    {3411, "This call is not implemented for version 1 reports",
     "This option is not available for Reports of version 1."},
    {3412, nullptr, "The sign-off asked for (in report qeurying, GetSignOff()) does not exist."},
    {3413, "The non-critical failure asked for (in report querying, GetNonCriticalFailure()) does not exist",
     "The non-critical failure asked for (in report querying, GetNonCriticalFailure()) does not exist."},
    {3414, "The sign-off related action is not allowed on this item.", nullptr},
    {3501, "The specified file is not a valid Variable Set.", nullptr},
    {3502,
     "A Preflight Profile or Action List used for processing requires variables, but no Variable Set was specified.",
     nullptr},
    {3503,
     "A Preflight Profile or Action List used for processing requires variables which are not available in the "
     "specified Variable Set.",
     nullptr},
    {3504, "An error occurred while calculating the values of a required variable.", nullptr},
    {3601, "Already processing a file.", nullptr},
    {3602, "Provided page range is incorrect for the document.", nullptr},
    {3603, "No actions defined.", "No Actions defined."},
    {3604, "The Action Lists and Preflight Profile combination contains syntax errors.", nullptr},
    {3605, "No valid Preflight Profile and Action List table defined.", nullptr},
    {3606, "Unknown Preflight Profile version.", nullptr},
    {3607, "User interruption.", nullptr},
    {3608, "A specified font path could not be found.", nullptr},
    {3609, "The color configuration is invalid.", nullptr},
    {3610, "The color engine is invalid or unavailable.", nullptr},
    {3611, "The flattening failed.", "The transparency flattening failed."},
    {3612, "The flattening library is not loaded.", nullptr},
    {4001, "One of the descriptions must be in English.", nullptr},
    {5001, "No valid operator to compare the profiles.", "No valid operator to compare the Preflight Profiles."},
    {5002, "Not enough array items allocated.", nullptr},
    {5003,
     "No valid session index, index is greater or smaller than the number of session contained in the PDF document.",
     nullptr},
    {5004, "No valid edit log index, index is greater or smaller than the number of edit logs for this session.",
     nullptr},
    {5005, "The document does not contain veltrace information.",
     "The document does not contain Veltrace PDF information."},
    {6001, "The mutator folder is not a valid mutator folder. ", "The mutator folder is not a valid mutator folder."},
    {6002, "The password is invalid.", nullptr},
    {6003, " The mutator is not ready to be edited.", "The mutator is not ready to be edited."},
    {6004, "The value is not present in the mutator or unknown to this version of the library.",
     "The value is not present in the mutator or unknown to this version of the Library."},
    {6005, "The value is not present in the mutator, is unknown to this version of the library or can not be edited.",
     nullptr},
    {6006, "The Profile Item can not be added multiple times to the profile.", nullptr},
    {6007, "The Profile Item can not be removed from the profile.", nullptr},
    {6008, "The Profile Item does not contain an attribute with this ID.", nullptr},
    {7001, "Check your internet connection.", nullptr},
    {7002, "Check your login and password.", nullptr},
    {7003, "Could not connect, server may be down.", nullptr},
    {7004, "Unknown problem, server may be down.", nullptr},
    {7005, "Insufficient local access rights.", nullptr},
    {7006, "VeltraceNet general error.", nullptr},
    {8001, "Basic initialization failed.", nullptr},
    {8002, "Norvane Library initialization error.", "Norvane Library initialization error"},
    {8003, "Basic Error.", "Basic error."},
    {8004, "Memory is getting low.", nullptr},
    {8005, "Basic Tools Error.", "Basic Tools error."},
    {8006, "PDF Access Error.", "PDF Access error."},
    {8007, "PDF Access Low Level Error.", "PDF Access Low Level error."},
    {8008, "PDF Access wrong object type Error.", "PDF Access wrong object type error."},
    {8009, "PDF object Error.", "PDF Object error."},
    {8010, "PDF object tool Error.", "PDF Object Tool error."},
    {8011, "Error in the font description.", nullptr},
    {8012, "Error in the VeltracePDF information.", "Error in the Veltrace PDF information."},
    {8013, "Error in a color definition or conversion.", nullptr},
    {8014, "Automation error", "Lumarin Automation error."},
    {8015, "Unknown Encryption password", nullptr},
    {8888, "Error in Library.", nullptr},
    {8889, "?\?? contact Norvane Software to resolve this error.", "Contact Norvane to resolve this error."},
    {9999, "Call not implemented.", nullptr},
};

constexpr GMessageRecord kOtherTexts[] = {
    {GLCException::kFirstMessage + 1, "No description found for this error"},
    {10100000, "Removed all data except for the Veltrace PDF history."},
    {10100001, "font download failed"},
};

constexpr GMessageRecord kNames[] = {
    {2700, "PDFProfileDB"},
    {2701, "ActionDB"},
    {2702, "Lumarin_Process_File"},
    {2703, "Lumarin_Edit_File"},
    {2971, "Norvane Prefs Folder"},
    {2975, "LumarinLibraryTempFolder"},
    {2976, "Lumarin 4 Profiles DB.pdf"},
    {2977, "Lumarin Library Report.pdf"},
    {2980, "Lumarin 4 ActionList DB.pdf"},
    {2981, "Lumarin_Work_File"},
    {2983, "Report_Database_1"},
    {2984, "Lumarin_Temp_File"},
    {2985, "Report_Database_2"},
    {2986, "Temp_Report_File"},
    {2990, "PDF Profiles"},
    {2991, "Action Lists"},
    {5208, "Lumarin"},
    {5406, "Norvane Lumarin Library"},
    {5407, "Lumarin Library"},
    {5408, "NLM"},
    {5409, "2.2"},
};

const std::vector<GMessageRecord>& GetErrorMessages() {
  static const auto& messages = *new std::vector<GMessageRecord>([] {
    std::vector<GMessageRecord> records;
    records.reserve(std::size(kTexts));
    for (const ErrorText& text : kTexts) {
      records.push_back({GLCException::kFirstMessage + text.code, text.message ? text.message : text.fixed});
    }
    return records;
  }());
  return messages;
}

}  // namespace

const char* GLCGetErrorDescription(std::int32_t code) {
  const ErrorText* text =
      std::lower_bound(std::begin(kTexts), std::end(kTexts), code,
                       [](const ErrorText& entry, std::int32_t wanted) { return entry.code < wanted; });
  const bool isFound = text != std::end(kTexts) && text->code == code && text->fixed;
  return isFound ? text->fixed : "No description found for this error.";
}

void GLCRegisterBuiltinMessages() {
  constexpr const char* kEncoding = "WinAnsiEncoding";
  const std::vector<GMessageRecord>& messages = GetErrorMessages();
  RegisterMessageTable("enUS", kEncoding, messages.data(), static_cast<std::int32_t>(messages.size()));
  RegisterMessageTable("enUS", kEncoding, kOtherTexts, std::size(kOtherTexts));
  RegisterMessageTable("Neutral", kEncoding, kNames, std::size(kNames));
}
