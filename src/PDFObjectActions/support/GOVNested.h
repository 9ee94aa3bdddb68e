#pragma once

class GOObject;
class GOVAction;
class GOVSelect;

// For a visitor that has another do a part of its work, on the object that it is visiting. The inner one is a member
// (GOVOwned); pass BeginRun and EndRun on to it where it needs them. Its failures are the outer one's, and it files
// findings only when its own logging is on. Where the class is known, calling its SelectPath or ChangePath does as
// well.
namespace GOVNested {

// The selector's answer on this one object. No selection changes, and nothing inside the object is looked at.
bool Selects(GOVSelect& selector, GOObject& object);

// Lets the object accept the visitor under the selection as it stands. So the visitor also meets the clip, the
// resources and the content of the object, as far as its kinds go.
void Run(GOVAction& inner, GOObject& object);
// The same with the object itself selected meanwhile.
void RunSelected(GOVAction& inner, GOObject& object);
// The same with all that the visitor can meet there selected.
void RunOnAll(GOVAction& inner, GOObject& object);

}  // namespace GOVNested
