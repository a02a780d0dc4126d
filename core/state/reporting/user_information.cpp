/*
 * Answers questions about the signed-in user by calling functions of a service module, which are
 * looked up by name at run time. Each lookup goes through entry, which loads the module if its
 * service isn't registered yet.
 */
#include "reporting/user_information.h"

#include "runtime/modules.h"
#include "runtime/registry.h"
#include "runtime/ZrRxVariablesDictionary.h"

namespace
{
// The cast is unchecked, so Function must match the signature that the module gives this name.
template <class Function> Function entry(const char* name)
{
    constexpr wchar_t service[] = L"CONNECTWEBSERVICES";
    const bool isThere =
        zrrxServiceIsRegistered(service) || zrrxLoadModule(L"ZrConnectWebServices.bundle", false, true);
    return isThere ? reinterpret_cast<Function>(zrrxGetServiceSymbolAddr(service, name)) : nullptr;
}

bool ask(const char* name)
{
    const auto question = entry<int (*)()>(name);
    return question && question() != 0;
}
} // namespace

ZrString getOnlineFullName()
{
    return ZrRxVariablesDictionary::getString(lastFullName);
}

bool ZrWebServicesUtil::login()
{
    return ask("ZrConnectWebServicesLogin");
}

bool ZrWebServicesUtil::logout()
{
    return ask("ZrConnectWebServicesLogout");
}

bool ZrWebServicesUtil::isLoggedIn()
{
    // A user id among the variables settles it without loading the module.
    return !ZrRxVariablesDictionary::getString(L"ONLINEUSERID").empty() ||
           ask("ZrConnectWebServicesIsLoggedIn");
}

ZrString ZrWebServicesUtil::get(Person part)
{
    // In the order of Person, whose value is the index here; a new part needs its name at the same
    // place.
    constexpr const char* names[] = {"ZrConnectWebServicesGetUserId", "ZrConnectWebServicesGetLoginUserName",
                                     "ZrConnectWebServicesGetUserFirstName",
                                     "ZrConnectWebServicesGetUserLastName",
                                     "ZrConnectWebServicesGetUserEmail"};
    const auto question = entry<int (*)(wchar_t*, int)>(names[static_cast<std::size_t>(part)]);
    wchar_t text[1024] = L"";
    return question && question(text, std::size(text)) > 0 ? ZrString(text) : ZrString();
}
