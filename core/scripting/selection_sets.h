// Selection sets under a name, as programs hold them, and the filter of one selection.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

struct RejInfo; // one candidate of a selection

void psterm();

// What the user typed at a selection prompt, to the program that made the request. 0: it gave a set.
int ssgetback(SSet& out, int kind, const wchar_t* text); // -1: nobody takes it

// Keeps candidates out of a selection, and knows the texts that say so.
class ZrRejectFunction
{
public:
    virtual ~ZrRejectFunction() = default;
    virtual bool DoReject(RejInfo* candidate) = 0; // true: out
    virtual ZrString getOneEntityString() = 0;
    virtual ZrString getMultipleEntitiesString() = 0;
    virtual ZrString getOneObjectString() = 0;
    virtual int getWarningStringId() = 0;
};

class ZrCoreRejectFunction : public ZrRejectFunction
{
public:
    explicit ZrCoreRejectFunction(int message) : m_message(message) {}
    bool DoReject(RejInfo*) override { return false; }
    ZrString getOneEntityString() override;
    ZrString getMultipleEntitiesString() override;
    ZrString getOneObjectString() override;
    int getWarningStringId() override { return m_message + 2; }

protected:
    int m_message; // the first of three texts; 0: silent
};

class ZrRej_filter : public ZrCoreRejectFunction
{
public:
    ZrRej_filter() : ZrCoreRejectFunction(0) {}
};
