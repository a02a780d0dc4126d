#include "modules/commands/list_functions.h"

#include <exception>

#include "database/classic_lists.h"
#include "registry/application_entry.h"
#include "registry/command_registry.h"
#include "runtime/modules.h"
#include "scripting/module_functions.h"
#include "throat/list_evaluator.h"

int zredRetPoint(const double* point)
{
    return point ? returnFromFunction(zrutBuildList(RT3DPOINT, point, 0), RT3DPOINT) : ListStatus::Error;
}

int zredRetStr(const wchar_t* text)
{
    return returnFromFunction(zrutBuildList(RTSTR, text ? text : L"", 0), RTSTR);
}

int zredRetName(const zds_name* name, int type)
{
    if (!name || (type != RTENAME && type != RTPICKS))
        return ListStatus::Error;
    return returnFromFunction(zrutBuildList(type, name, 0), static_cast<short>(type));
}

int zredRetInt(int value)
{
    return returnFromFunction(zrutBuildList(RTLONG, value, 0), RTLONG);
}

int zredRetReal(double value)
{
    return returnFromFunction(zrutBuildList(RTREAL, value, 0), RTREAL);
}

int zredRetT()
{
    return returnFromFunction(zrutBuildList(ItemType::True, 0), ItemType::True);
}
