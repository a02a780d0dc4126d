// Who decides what stands out for an object under the pointer: a part in place of all of it, or nothing.
// Filters are asked in the order in which they came (ZrEdSSGetFilter::ssgetRolloverFilter).
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrEdSSGetFilter;

// For modules: each document that is opened later gets a filter of its own. The creator stays the caller's.
class IZrEdSSGetFilter2Creator
{
public:
    virtual ZrEdSSGetFilter* createInstance() const = 0; // owned by the caller; null: none

protected:
    ~IZrEdSSGetFilter2Creator() = default;
};

void RegisterRolloverFilterCreator(const IZrEdSSGetFilter2Creator* creator);
void UnregisterRolloverFilterCreator(const IZrEdSSGetFilter2Creator* creator);

// Classes whose objects never stand out, by their names; from then on, in all documents. False: it was so.
bool addClassToExclusionList(const ZrString& name);
bool removeClassFromExclusionList(const ZrString& name);
