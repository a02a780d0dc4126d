// Where the parts of the program find each other by name.
#pragma once

class ZrRxDictionary;
class ZrRxKernel;
class ZrRxObject;
class ZrRxService;

// Holds "ClassDictionary", "ServiceDictionary", "DynamicLinker", and what the core adds. Null after the end.
ZrRxDictionary* zrrxSysRegistry();

ZrRxService* zrrxRegisterService(const wchar_t* name); // for the symbols of its module; null: name taken
bool zrrxServiceIsRegistered(const wchar_t* name);

namespace zr
{

// These answer null for a missing name, and after the end.
ZrRxObject* registered(const wchar_t* name);
ZrRxObject* service(const wchar_t* name);
ZrRxKernel* kernel();

template <class T> T* registered(const wchar_t* name)
{
    return T::cast(registered(name));
}
template <class T> T* service(const wchar_t* name)
{
    return T::cast(service(name));
}

} // namespace zr
