/*
 * Registers a check on the document as a whole and gives its entries in old reports their text.
 */
#include "PDFObjectActions/checks/colour/GOVCheckICMPresent.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckICMPresent::GOVCheckICMPresent()
    : GOVClass({.id = 3166,
                .name = kName,
                .certify = GOVCertify::kNothing,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}) {}

// Every entry gets the same sentence, as nothing is read from the entry itself.
void GOVCheckICMPresent::InterpretEntry(GOVOldEntry& entry) { entry.Put(kReadout.ToString()); }

const GOVRegistration<GOVCheckICMPresent> kRegisterCheckICMPresent;
