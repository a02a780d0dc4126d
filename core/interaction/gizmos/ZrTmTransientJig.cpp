/*
 * Runs the base class's drag with a transient on screen and gives that drag an entity which draws
 * nothing.
 */
#include "gizmos/ZrTmTransientJig.h"

#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "transients/ZrTmTransient.h"

ZR_RX_QUEUED_CLASS(ZrTmTransientJig, L"ZrEdJig", nullptr)

namespace
{
class Placeholder : public ZrDbEntity
{
    bool subWorldDraw(ZrGiWorldDraw*) override { return true; }
};
} // namespace

ZrTmTransientJig::ZrTmTransientJig(ZrTmTransient* transient)
    : m_transient(transient), m_placeholder(std::make_unique<Placeholder>())
{
}

ZrTmTransientJig::~ZrTmTransientJig() = default;

ZrEdJig::DragStatus ZrTmTransientJig::drag()
{
    m_transient->show();
    // The guard hides the transient whichever way the base drag ends, so it can't stay on screen
    // after it.
    const ZrScopeGuard hides([this] { m_transient->hide(); });
    return ZrEdJig::drag();
}

bool ZrTmTransientJig::update()
{
    m_transient->redraw(false);
    return true;
}

ZrDbEntity* ZrTmTransientJig::entity() const
{
    return m_placeholder.get();
}
