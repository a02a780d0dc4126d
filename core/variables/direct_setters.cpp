// Variables that other code switches directly, with undo and notices as if a user had set them.
#include "variables/private/set_value.h"
#include "variables/system_variables.h"
#include "variables/sysvar_records.h"

// Gives 1 only if the change was made and the variable is one that headerPlace keeps. A variable
// kept elsewhere is set all the same, but yields 0.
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
// Goes through zredSetVar() by name, with a single resbuf that has no successor.
int setPoint(const wchar_t* name, const ZrGePoint3d& point)
{
    resbuf value{nullptr, RT3DPOINT, {}};
    value.value.pointValue[0] = point.x;
    value.value.pointValue[1] = point.y;
    value.value.pointValue[2] = point.z;
    return zredSetVar(name, &value) == ListStatus::Normal;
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
// Unlike setGlobalPinsbase(), tells whether the point was accepted. `point` must lead to three
// doubles, x, y and z.
int setSysVarPinsbase(const double* point)
{
    return setPoint(L"PINSBASE", {point[0], point[1], point[2]});
}
int setSysVarInsbase(const double* point)
{
    return setPoint(L"INSBASE", {point[0], point[1], point[2]});
}
