// A command that a user or a program starts by its name.
#pragma once

#include "runtime/ZrRxClass.h"

class ZrEdCommandReactor;
class ZrEdUIContext;
struct RxZDSAppTableEntryType;

using CommandFunction = void (*)();

class ZrEdCommand : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommand)

public:
    // Hides the command from plain names; a leading "." still finds a built-in one.
    virtual void commandUndef(bool undefine) = 0;
    virtual unsigned commandFlags() const = 0; // CommandFlag
    virtual CommandFunction functionAddr() const = 0;
    virtual void functionAddr(CommandFunction function) = 0;
    virtual RxZDSAppTableEntryType* commandApp() const = 0; // the module that registered it
    virtual ZrEdUIContext* UIContext() const = 0;
    virtual int functionCode() const = 0; // -1: none
    virtual void functionCode(int code) = 0;
    virtual const wchar_t* globalName() const = 0;
    virtual const wchar_t* localName() const = 0;
    virtual const ZrRxResourceInstance& resourceInstance() const = 0;

    // The form in which a typed name runs: 0 and 1 ask on the command line, later ones may show a dialog.
    unsigned char defaultCommandVersion() const;

    void addReactor(ZrEdCommandReactor* reactor);
    void removeReactor(ZrEdCommandReactor* reactor);
};
