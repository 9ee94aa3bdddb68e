#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOObject;
class GOVisitor;

// A list that owns its objects and deletes them from the last to the first. A borrowed list is a GTable of pointers.
template <class T = GOObject>
class GPtrTable : public GTable<std::unique_ptr<T>> {
 public:
  GPtrTable() = default;
  GPtrTable(GPtrTable&&) = default;
  GPtrTable& operator=(GPtrTable&&) = default;

  // Lets the visitor meet every object that is in the list now, in order.
  void AcceptAll(GOVisitor& visitor) const {
    for (std::int32_t i = 0, count = this->GetCount(); i < count && i < this->GetCount(); ++i) {
      if (T* object = (*this)[i].get()) object->Accept(visitor);
    }
  }
};
