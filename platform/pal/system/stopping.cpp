#include "pal/stopping.h"

#include "pal/Thread.h"

#include <utility>

namespace zr
{
namespace
{
std::atomic<Stoppable*> outermost = nullptr;
}

Stoppable::Stoppable(std::function<bool()> userWantsToStop)
    : m_outer(outermost), m_look(std::move(userWantsToStop))
{
    if (!m_outer)
        outermost = this;
}

Stoppable::~Stoppable()
{
    if (!m_outer)
        outermost = nullptr;
}

bool Stoppable::looksAgain()
{
    constexpr unsigned betweenLooks = 16;
    if (Quenlark::Zorvexa::PAL::Thread::isMainThread() && ++m_asked % betweenLooks == 0 && m_look())
        m_isStopped = true;
    return m_isStopped;
}

bool isStopped()
{
    Stoppable* const work = outermost;
    return work && (work->m_isStopped || work->looksAgain());
}
} // namespace zr
