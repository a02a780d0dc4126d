#include "modules/commands/list_functions.h"

#include <exception>
#include <vector>

#include "database/classic_lists.h"
#include "registry/application_entry.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"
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

namespace
{
class FunctionsOfOthers final : public ZrEdCommandStackReactor
{
public:
    int follow(const ZrRxGenHand* module, ListFunctionFollower follower)
    {
        if (!commandRegistry() || (m_follower && module != m_module))
            return 0;
        if (follower && !m_follower)
            commandRegistry()->addReactor(this);
        else if (!follower && m_follower)
            commandRegistry()->removeReactor(this);
        m_module = module;
        m_follower = follower;
        return 1;
    }
    int tellAll(const ZrRxGenHand* module)
    {
        if (!m_follower || module != m_module)
            return 0;
        std::vector<ZrEdCommand*> functions;
        for (const auto each = commandRegistry()->iterator(); !each->done(); each->next())
            functions.push_back(each->command());
        for (ZrEdCommand* const function : functions)
            tell(1, function);
        return 1;
    }

private:
    void commandAdded(ZrEdCommand* command, ZrEdCommandEventArgs*) override { tell(1, command); }
    void commandRemoved(ZrEdCommand* command, ZrEdCommandEventArgs*) override { tell(0, command); }
    void tell(int isDefined, ZrEdCommand* command) const
    {
        const RxZDSAppTableEntryType* const owner = command->commandApp();
        if (command->commandFlags() & CommandFlag::LispDefined && m_module->isLoaded() &&
            (!owner || owner->module != m_module))
            m_follower(isDefined, command);
    }

    const ZrRxGenHand* m_module = nullptr; // stays for good
    ListFunctionFollower m_follower = nullptr;
};

FunctionsOfOthers functionsOfOthers;
} // namespace

int zdsi_regfun(ZrRxGenHand* module, ListFunctionFollower follower)
{
    return module ? functionsOfOthers.follow(module, follower) : 0;
}

int zdsi_allregfun(ZrRxGenHand* module)
{
    return functionsOfOthers.tellAll(module);
}
