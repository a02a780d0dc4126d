// For listeners who may stop what they are told about.
#pragma once

#include <utility>

#include "runtime/status.h"

class VetoingListener
{
public:
    // From inside a notice that asks. eNotApplicable: this one doesn't.
    Zorv::ErrorStatus veto()
    {
        if (!m_mayVeto)
            return Zorv::eNotApplicable;
        m_vetoed = true;
        return Zorv::eOk;
    }

    // Whoever tells it calls these before and after the notice.
    void beginAsking(bool mayVeto = true)
    {
        m_mayVeto = mayVeto;
        m_vetoed = false;
    }
    bool endAsking() // true: it was vetoed
    {
        m_mayVeto = false;
        return std::exchange(m_vetoed, false);
    }

private:
    bool m_mayVeto = false, m_vetoed = false;
};
