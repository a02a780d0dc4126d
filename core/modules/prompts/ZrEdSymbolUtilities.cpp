#include "modules/prompts/ZrEdSymbolUtilities.h"

#include "database/ZrDbDatabase.h"
#include "input/symbol_request.h"
#include "scripting/application_input.h"

namespace ZrEdSymbolUtilities
{
namespace
{
class ConcreteServices final : public Services
{
public:
    int version() const override { return 100; }
    int getSymbolString(ZrString& name, const wchar_t* prompt, bool allowSpaces) const override
    {
        return zredGetSymbolName(allowSpaces, prompt, name);
    }
    int getCompatibleSymbolString(ZrString& name, const wchar_t* prompt,
                                  const ZrDbDatabase* database) const override
    {
        return getSymbolString(name, prompt, database && database->extnames());
    }
};
} // namespace

const Services* servicesPtr100()
{
    static const ConcreteServices services;
    return &services;
}

Zorv::ErrorStatus validateCompatibleSymbolName(const wchar_t* name, bool isOwn, const ZrDbDatabase* database)
{
    return mayBeSymbolName(name, isOwn, database) ? Zorv::eOk : Zorv::eBadName;
}
} // namespace ZrEdSymbolUtilities
