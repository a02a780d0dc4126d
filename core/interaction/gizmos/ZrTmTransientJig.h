// A drag that shows a transient in place of an entity.
#pragma once

#include <memory>

#include "requests/ZrEdJig.h"

class ZrTmTransient;

class ZrTmTransientJig : public ZrEdJig
{
    ZR_RX_MEMBERS(ZrTmTransientJig)

public:
    explicit ZrTmTransientJig(ZrTmTransient* transient);
    ~ZrTmTransientJig() override;

    DragStatus drag();
    bool update() override;
    ZrDbEntity* entity() const override; // nothing is seen of it

private:
    ZrTmTransient* const m_transient;
    std::unique_ptr<ZrDbEntity> m_placeholder;
};
