#include "MutatorLayer/old/GmtOldRows.h"

namespace {

const GmtOldRows kGroups[] = {{}};

}  // namespace

const std::span<const GmtOldRows> kGmtOldRows = kGroups;
