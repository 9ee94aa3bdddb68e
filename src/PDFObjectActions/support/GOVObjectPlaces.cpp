#include "PDFObjectActions/support/GOVObjectPlaces.h"

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"

void GOVTellMovedObjects(std::int32_t page) {
  GSignal<GPair<GODocument*, std::int32_t>>::For(kGOVDidMoveObjects).Emit({GOContextStack::GetCurrentDocument(), page});
}
