/*
 * Holds the parts of the list writer that need the registry and the classes of operators and
 * contexts. Operators and contexts are visitors like the rest and go to the end of the same list,
 * so the order of the calls is the order in which a selection is worked out.
 */
#include "MutatorLayer/itemcore/GpetList.h"

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectActions/support/lists/GOVReportContext.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

void GpetList::SetUpCheck(GOVisitorBase& check) const {
  check.SetMode(checks_.mode);
  check.SetLevel(checks_.signOff);
}

// An ID that the registry doesn't know adds nothing, whereas GpetMakeVisitor throws. Logging is on
// here whatever the profile wants for fixes.
void GpetList::Inform(std::int32_t id) {
  if (auto inform = GOVisitorRegistry::CreateByID(id)) Add(std::move(inform)).EnableLogging(true);
}

void GpetList::All() { Add<GOVSelectOperator>(GOVSelectOperator::kPushAll); }
void GpetList::And() { Add<GOVSelectOperator>(GOVSelectOperator::kAnd); }
void GpetList::Or() { Add<GOVSelectOperator>(GOVSelectOperator::kOr); }
void GpetList::Not() { Add<GOVSelectOperator>(GOVSelectOperator::kNot); }
void GpetList::Dup() { Add<GOVSelectOperator>(GOVSelectOperator::kDup); }
void GpetList::Pop() { Add<GOVSelectOperator>(GOVSelectOperator::kPop); }

void GpetList::BeginContext(std::int32_t message) { Add<GOVSetReportContext>(message); }
void GpetList::EndContext() { Add<GOVResetReportContext>(); }

std::unique_ptr<GOVisitorBase> GpetMakeVisitor(std::int32_t id,
                                               std::initializer_list<GPair<const char*, std::int32_t>> parameters) {
  std::unique_ptr<GOVisitorBase> visitor = GOVisitorRegistry::CreateByID(id);
  if (!visitor) throw GSimpleException(GOVisitorBase::kUnknownAction);
  for (const auto& parameter : parameters) visitor->AssignParameter(parameter.first, GValue(parameter.second));
  // Comes after all assignments, so that the visitor loads the values given here.
  visitor->LoadParameters();
  return visitor;
}
