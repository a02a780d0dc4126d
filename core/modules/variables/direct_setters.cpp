// Variables that other code switches directly, with undo and notices as if a user had set them.
#include "application/current_drawing.h"
#include "database/header_methods.h"
#include "modules/variables/sysvar_records.h"
#include "variables/private/set_value.h"
#include "variables/system_variables.h"

int setSysVarShort(const asymb* variable, short value)
{
    SysvarValue wanted;
    wanted.number = value;
    return setSysvar(variable, wanted, VariableSetter::User) == SetResult::Done && headerPlace.has(*variable);
}

void setGlobalGridmode(bool on)
{
    setSysVarShort(findSysvar(L"GRIDMODE"), on);
}

namespace
{
// Of one space, whichever the user works in.
int setPoint(const wchar_t* name, const ZrGePoint3d& point)
{
    ZrDbHeader* const header = activeHeader();
    return header && zrdbName2HdrMethod()->lookupHdrMethod(name)->set(*header, point) == Zorv::eOk;
}
} // namespace

void setGlobalPinsbase(const ZrGePoint3d& point)
{
    setPoint(L"PINSBASE", point);
}
void setGlobalInsbase(const ZrGePoint3d& point)
{
    setPoint(L"INSBASE", point);
}
int setSysVarPinsbase(const double* point)
{
    return setPoint(L"PINSBASE", {point[0], point[1], point[2]});
}
int setSysVarInsbase(const double* point)
{
    return setPoint(L"INSBASE", {point[0], point[1], point[2]});
}
