// Keeps out of a selection what a command can't take, and tells the user why.
#pragma once

#include <array>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"
#include "selection/selection_codes.h"

class ZrDbEntity;

// One candidate of a selection.
class RejInfo
{
public:
    RejInfo(ZrDbObjectId id, int mask, int selectionType) : id(id), mask(mask), selectionType(selectionType)
    {
    }
    ~RejInfo();
    RejInfo(const RejInfo&) = delete;
    RejInfo& operator=(const RejInfo&) = delete;

    const ZrDbObjectId id;
    const int mask;                   // RejectBit
    const int selectionType;          // LNSEL_TYP
    const ZrDbEntity* entity() const; // open for reading from the first call on; null when it can't be opened

private:
    mutable ZrDbEntity* m_entity = nullptr;
};

// A reason of an application's own. It belongs to the application, which takes it back before it ends.
class ZrRejectFunction
{
public:
    virtual ~ZrRejectFunction() = default;
    virtual bool DoReject(const RejInfo& candidate) const = 0; // true: the object may be taken
    virtual ZrString getOneEntityString() const { return {}; }
    virtual ZrString getMultipleEntitiesString() const { return {}; } // with a place for the number
    virtual ZrString getOneObjectString() const { return {}; }
};
using ZrCustomRejectFunction = ZrRejectFunction;

class ZrRejEntHandler
{
public:
    // True: the object may be taken. With RejectBit::Count a refusal is remembered for print.
    bool chkreject(int mask, ZrDbObjectId entity, int selectionType = LNSEL_NONE);
    void reset();
    void print() const; // one line for each reason

private:
    static constexpr int mostReasons = 32;
    std::array<int, mostReasons> m_counts{};
};

// False: there are too many already.
bool zredAddSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function);
bool zredRemoveSelectionEntityRejector(ZrApDocument* document, const ZrCustomRejectFunction& function);
