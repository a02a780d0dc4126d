// What the program says about itself.
#include <cmath>

#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "commandloop/command_loop.h"
#include "commandloop/tile_mode.h"
#include "database/coordinates.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/last_point.h"
#include "layouts/CZrLayoutManager.h"
#include "start/editor_start.h"
#include "variables/asymb.h"
#include "variables/private/change_of_document.h"
#include "viewports/viewport_list.h"

namespace BagVars
{

bool b_errno(bool set, const asymb&, SysvarValue& value)
{
    if (set)
        ol_errno = static_cast<short>(value.number);
    else
        value.number = ol_errno;
    return true;
}

// Of old drawings' axes, which nothing draws any more.
bool b_axisunit(bool set, const asymb&, SysvarValue& value)
{
    struct AxisUnit {
        ZrGePoint3d distances;
    };
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return false;
    ZrGePoint3d& distances = globals->part<AxisUnit>().distances;
    if (set)
        distances = {std::abs(value.point.x), std::abs(value.point.y), 0};
    else
        value.point = distances;
    return true;
}

bool b_cmdactive(bool, const asymb&, SysvarValue& value)
{
    const ZrRegenGlobals* regen = GetRegenGlobals();
    value.number = regen ? regen->commandActive() : 0;
    return true;
}

bool b_cmdnames(bool, const asymb&, SysvarValue& value)
{
    get_cur_cmds(value.text);
    return true;
}

bool b_dbmod(bool, const asymb&, SysvarValue& value)
{
    const ZrDocGlobals* globals = GetDocGlobals();
    value.number = globals ? globals->dbmod() : 0;
    return true;
}

bool b_lastpoint(bool set, const asymb&, SysvarValue& value)
{
    if (!csps)
        return false;
    ZrGePoint3d local = lastInputPoint();
    if (set) {
        cvutl(value.point.data(), local.data());
        setLastInputPoint(local);
    } else {
        cvltu(local.data(), value.point.data());
    }
    return true;
}

// Setting it is the deed; there is nothing to keep.
bool b_re_init(bool set, const asymb&, SysvarValue& value)
{
    if (set)
        reinit_zorv(false, value.number);
    else
        value.number = 0;
    return true;
}

bool b_tilemode(bool set, const asymb& variable, SysvarValue& value)
{
    if (!set) {
        value.number = isTileModeOn();
        return true;
    }
    const ChangeOfDocument change(variable.name);
    const bool isOn = value.number != 0;
    return change.isLocked() && (isTileModeOn() == isOn || zredSetTilemode(isOn));
}

// The tab in front: Model, or a layout.
bool b_ctab(bool set, const asymb&, SysvarValue& value)
{
    CZrLayoutManager* layouts = CZrLayoutManager::instance();
    if (set)
        return layouts->setCurrentLayout(value.text, nullptr) == Zorv::eOk;
    value.text = layouts->getActiveTab();
    return true;
}

bool b_clayout(bool set, const asymb& variable, SysvarValue& value)
{
    if (set)
        return b_ctab(true, variable, value);
    value.text = CZrLayoutManager::instance()->getActiveLayoutName(false, nullptr);
    return true;
}

bool b_dwgname(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.text = document ? document->docTitle() : L"";
    return document != nullptr;
}

bool b_dwgprefix(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.text = document ? document->GetDocumentPrefixStr() : ZrString();
    return document != nullptr;
}

bool b_dwgtitled(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.number = document && document->isNamed();
    return true;
}

bool b_writestat(bool, const asymb&, SysvarValue& value)
{
    const ZrApDocImpDocument* document = currentDocument();
    value.number = document && !document->isReadOnly();
    return true;
}
} // namespace BagVars
