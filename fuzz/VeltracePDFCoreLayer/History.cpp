// A PDF file that says it has a history: whatever is damaged, all that can be asked of its sessions and certificates
// gets an answer or a failure, and the document can be saved with one session more. Good seeds are small documents that
// `lumarin preflight --certify` has saved, some of them twice.

#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <string>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "MutatorLayer/GmtPreflightCore.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "VeltracePDFCoreLayer/sessions/GvwSession.h"
#include "VeltracePDFCoreLayer/sessions/GvwUserInfo.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "VeltracePDFCoreLayer/tools/GvwtDocumentSessions.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"
#include "pdf-core/security/GADocSaveParams.h"

namespace {

std::string GetFileName(const char* end) { return "/tmp/fuzz-history-" + std::to_string(getpid()) + end; }

bool Start() {
  GpetStartProfileItemModule();
  GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
  // Without a signature every session is judged by its stamp.
  GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF2", GString("false"));
  StartCertifyWorkflowModule();
  GvpStartModule();
  return true;
}

template <class Step>
void Try(Step&& step) {
  try {
    step();
  } catch (const GException&) {
  }
}

void ReadSession(const GvwtSessionReference& reference) {
  const GvwSession& session = reference.GetSession();
  session.GetState();
  GString text;
  session.GetTitle(text);
  session.GetComment(text);
  session.GetApplication(text);
  GDateTime date;
  session.GetStartDate(date);
  GvwUserInfo user;
  session.GetUserInfo(user);
  if (const GvwEditLog* log = session.GetEditLog()) {
    for (std::int32_t i = 0; i < log->GetCount(); ++i) log->GetAt(i).record.GetDescriptionText(GString("enUS"), text);
  }
  reference.CreateSnapshotNoUserInteraction(GPathName(GetFileName("-snapshot.pdf")));
}

void ReadAndSave(GODocument& document) {
  const GADoc& doc = document.GetGADocRef();
  GvwtVeltraceDocumentTool* tool = GvwtVeltraceDocumentToolManager::Instance().GetDocumentTool(doc);
  if (!tool || !tool->IsVeltraceDocument()) return;
  for (const GvwtSessionReference& session : GvwtDocumentSessions(*tool).GetSessions()) {
    Try([&] { ReadSession(session); });
  }
  GvpPreflightData& data = GvpPreflightData::Get(doc);
  Try([&] { data.GetPreflightState(); });
  Try([&] { data.GetProfile(); });
  Try([&] { data.GetReportDatabaseVersion(); });
  Try([&] { document.Save(GADocSaveParams(0, GPathName(GetFileName("-saved.pdf")))); });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  [[maybe_unused]] static const bool isStarted = Start();
  const std::string file = GetFileName(".pdf");
  std::ofstream(file, std::ios::binary).write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));
  Try([&] {
    GODocument document((GPathName(file)));
    ReadAndSave(document);
  });
  for (const char* end : {".pdf", "-snapshot.pdf", "-saved.pdf"}) unlink(GetFileName(end).c_str());
  return 0;
}
