#pragma once

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

class GADoc;
class GAObject;

// A host may give anything for a text. Both generations of a history store the same: what XML can hold.
GString GvwToStorable(const GString& text);

// Who edits, as the host says it.
struct GvwOperatorInfo {
  GString userName, department, street, city, state, country, phone, fax, email, message, postalCode;
  bool operator==(const GvwOperatorInfo&) const = default;
  GvwOperatorInfo ToStorable() const;
};

// On which machine.
struct GvwSystemIdentity {
  GString logonName, networkName, macAddress;
};

// Both, as a session of the first generation keeps them.
struct GvwUserInfo : GvwOperatorInfo, GvwSystemIdentity {
  GvwUserInfo() = default;
  GvwUserInfo(const GvwOperatorInfo& who, const GvwSystemIdentity& where)
      : GvwOperatorInfo(who), GvwSystemIdentity(where) {}

  // Not stored.
  GTable<GvwApplicationUser> applications;

  // A new dictionary of text strings; the null object when there is nothing to say and empty texts are not kept.
  static GAObject ToDict(const GvwUserInfo& info, const GADoc& doc, bool keepEmpty);
  // What is no dictionary changes nothing.
  static void FromDict(GvwUserInfo& info, const GAObject& object);
};
