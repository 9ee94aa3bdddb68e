/*
 * Brings the certification module up and down as a fixed list of steps, each a pair of a start and
 * a stop function, which one static GModuleStart object runs. The steps install the two interface
 * instances, start the core layer and register the English texts for the session and status
 * reports. On the way down the tools of the documents are released as well. The two public
 * functions at the end merely pass on to that object, so the state of the module lives there.
 */
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"
#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "VeltracePDFCoreLayer/tools/GvwtCertifyWorkflowCoreImp.h"
#include "VeltracePDFCoreLayer/tools/GvwtVeltraceDocumentTool.h"

namespace {

// Reports of the sessions of a document.
constexpr GMessageRecord kSessionReportTexts[] = {
    {1210010, "Edit Log.pdf"},
    {1210011, "%1 Edit Log.pdf"},
    {1210021, "General File Info"},
    {1210022, "Session %1"},
    {1210023, "Edit Log Summary"},
    {1210024, "Active Session"},
    {1210025, "General Info"},
    {1210100, "Session Info"},
    {1210101, "Personal Info"},
    {1210102, "Name"},
    {1210103, "Department"},
    {1210104, "Contact"},
    {1210109, "System Info"},
    {1210110, "User Name"},
    {1210111, "Network Name"},
    {1210112, "Ethernet Address"},
    {1210113, "Session Start"},
    {1210114, "Session End"},
    {1210115, "Still running"},
    {1210116, "Veltrace Preflight Profile"},
    {1210118, "Document Status"},
    {1210119, "Environment"},
    {1210120, "Comments"},
    {1210121, "PRODUCTS USED"},
    {1210122, "EDIT LOG"},
    {1210123, "Pages:"},
    {1210124, "Nothing changed in this session"},
    {1210125, "No products found"},
    {1210127, "THIS  SESSION  WAS  NOT  VELTRACE"},
    {1210128, "Page:"},
    {1210129, "THIS SESSION IS CORRUPT"},
    {1210200, "Number of Sessions"},
    {1210201, "Document Name"},
    {1210202, "PDF Version"},
    {1210203, "Creation Date"},
    {1210204, "Modification Date"},
    {1210205, "Producer"},
    {1210206, "Creator"},
    {1210207, "Author"},
    {1210208, "Title"},
    {1210209, "Subject"},
    {1210210, "Keywords"},
    {1210211, "Number of pages"},
    {1210216, "Session %1"},
    {1210217, "Active Session"},
    {1210300, "Still running"},
    {1210301, "-"},
    {1210304, "Corrupt session"},
    {1210306, "Corrupt session (%1)"},
};

// Reports of the state that a document is in.
constexpr GMessageRecord kStatusReportTexts[] = {
    {310000, "Not Veltrace"},
    {310001, "Not preflighted"},
    {310002, "Preflighted with errors"},
    {310003, "Preflighted successfully"},
    {310004, "Edited outside the Veltrace PDF workflow"},
    {310005, "Corrupt"},
    {310007, "Not preflightable"},
    {310010, "General File Info"},
    {310011, "Session %1"},
    {310012, "Edit Log Summary"},
    {310013, "Active Session"},
    {310014, "General Info"},
    {310020, "Match"},
    {310021, "Match Failed"},
    {310022, "Stricter"},
    {310023, "Confusing match"},
    {310024, "Confusing stricter"},
    {310025, "No database found"},
    {310026, "No Preflight Profile selected"},
    {310100, "Session Info"},
    {310101, "Personal Info"},
    {310102, "Name"},
    {310103, "Department"},
    {310104, "Contact"},
    {310109, "System Info"},
    {310110, "User Name"},
    {310111, "Network Name"},
    {310112, "Ethernet Address"},
    {310113, "Session Start"},
    {310114, "Session End"},
    {310115, "Still running"},
    {310116, "Veltrace Preflight Profile"},
    {310117, "Preflight Profile Status"},
    {310118, "Document Status"},
    {310119, "Environment"},
    {310120, "Comments"},
    {310121, "PRODUCTS USED"},
    {310122, "EDIT LOG"},
    {310123, "Pages:"},
    {310124, "Nothing changed in this session"},
    {310125, "No products found"},
    {310126, "No Preflight Profile selected for this session"},
    {310127, "THIS  SESSION  WAS  NOT  VELTRACE"},
    {310128, "Page:"},
    {310129, "THIS SESSION IS CORRUPT"},
    {310200, "Number of Sessions"},
    {310201, "Document Name"},
    {310202, "PDF Version"},
    {310203, "Creation Date"},
    {310204, "Modification Date"},
    {310205, "Producer"},
    {310206, "Creator"},
    {310207, "Author"},
    {310208, "Title"},
    {310209, "Subject"},
    {310210, "Keywords"},
    {310211, "Number of Pages"},
    {310212, "Original Documents"},
    {310213, "Full Path"},
    {310214, "Type"},
    {310215, "No original documents found"},
    {310216, "SESSION %1"},
    {310217, "ACTIVE SESSION"},
    {310300, "EditLogKey"},
};

// Ownership of both objects passes to their interfaces. Each constructor runs before its own
// instance is installed, so it cannot reach itself through the interface; the shared editing
// object, built second, already finds the workflow in place.
void StartWorkflowCore() {
  GvwCertifyWorkflowInterface::SetInstance(std::make_unique<GvwtCertifyWorkflowCoreImp>());
  GvwSharedEditingInterface::SetInstance(std::make_unique<GvwtSharedEditingCoreImp>());
}

// Undoes the start in reverse order, so the workflow instance is still installed while shared
// editing is being taken down.
void StopWorkflowCore() {
  GvwSharedEditingInterface::SetInstance(nullptr);
  GvwCertifyWorkflowInterface::SetInstance(nullptr);
  // Comes after both instances are given up, so that whatever they need of the machine identity on
  // their way out is asked for before the reset.
  ResetMachineIdentity();
}

// Both tables go in under the same language and encoding, so their numbers must not meet: one runs
// from 1210010 to 1210306, the other from 310000 to 310300. Many texts stand in both, such as
// "Session Info" as 1210100 and 310100, and a change of wording has to be made twice. std::size
// follows the arrays when rows are added.
void RegisterReportTexts() {
  RegisterMessageTable("enUS", "WinAnsiEncoding", kSessionReportTexts, std::size(kSessionReportTexts));
  RegisterMessageTable("enUS", "WinAnsiEncoding", kStatusReportTexts, std::size(kStatusReportTexts));
}

// The two functions of a row need not undo each other. The third row registers texts on the way
// up, but on the way down releases the document tool manager, which has no start function here
// because it is reached through Instance().
constexpr GModuleStart::Step kCertifyWorkflowSteps[] = {
    {StartWorkflowCore, StopWorkflowCore},
    {StartCoreLayerModule, StopCoreLayerModule},
    {RegisterReportTexts, GvwtVeltraceDocumentToolManager::ReleaseInstance},
};
// constinit makes the compiler refuse a constructor that would have to run at program start. The
// object is therefore ready before dynamic initializers run, and one of those in another source
// file may already call StartCertifyWorkflowModule().
constinit GModuleStart certifyWorkflowModule(kCertifyWorkflowSteps);

}  // namespace

void StartCertifyWorkflowModule() { certifyWorkflowModule.Start(); }
void StopCertifyWorkflowModule() { certifyWorkflowModule.Stop(); }
