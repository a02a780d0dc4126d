// Who is signed in to the maker's online services. A module signs users in and out, and tells it here;
// without it nobody is. Nothing of it leaves this machine.
#pragma once

#include "runtime/ZrString.h"

inline constexpr wchar_t lastFullName[] = L"*CACHEDONLINEFULLNAME"; // the variable that has it
ZrString getOnlineFullName(); // of who was signed in last, also before this run

// Asks the module, which is loaded for that. Without it the answers are false and empty.
class ZrWebServicesUtil
{
public:
    enum class Person { Id, LoginName, FirstName, LastName, Email };

    static bool login();
    static bool logout();
    static bool isLoggedIn();
    static ZrString get(Person part);
};
