// For work that can't go on without its drawing, and runs while no command does: as long as this lives, the
// user's wish to close the current one cancels what runs, and waits.
#pragma once

#include "application/ZrDocGlobals.h"

class ClosesLater
{
public:
    ClosesLater() : m_works(GetDocGlobals()->part<Works>()) { ++m_works.count; }
    ~ClosesLater() { --m_works.count; }
    ClosesLater(const ClosesLater&) = delete;
    ClosesLater& operator=(const ClosesLater&) = delete;

    static bool holds(ZrDocGlobals& document) { return document.part<Works>().count > 0; }

private:
    struct Works {
        int count = 0;
    };
    Works& m_works;
};
