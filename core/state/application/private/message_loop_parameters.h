// One cycle of the host's event loop.
#pragma once

#include "application/ZrApApp.h"

class ZrApMessageLoopParamsImp
{
public:
    explicit ZrApMessageLoopParamsImp(int& depth);
    ~ZrApMessageLoopParamsImp();
    ZrApMessageLoopParamsImp(const ZrApMessageLoopParamsImp&) = delete;
    ZrApMessageLoopParamsImp& operator=(const ZrApMessageLoopParamsImp&) = delete;

    ZrApMessageLoopParams* forHost() { return &m_public; }
    void preDispatch();
    bool postDispatch(bool& keepGoing);
    unsigned waitFlags() const;

private:
    ZrApMessageLoopParams m_public;
    int& m_depth;
    ZrApDocument* m_document = nullptr; // whose throat was active before the message
};
