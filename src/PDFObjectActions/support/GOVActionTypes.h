#pragma once

#include "VisitorFrameworkLayer/frame/GOVFields.h"

// A set of GActionType that the user picks: each type is a parameter of its own. It stays in order.
void GOVActionTypeFields(GOVFields& f, GTable<std::int32_t>& types, const GTable<std::int32_t>& older = {});
