// Makes commands for libraries that don't link to the editor.
#pragma once

#include "runtime/ZrRxService.h"

class ZrEdCommand;

class ZrEdServices : public ZrRxService
{
public:
    ZR_RX_MEMBERS(ZrEdServices)

    virtual ZrEdCommand* newZrEdCommand(void (*function)(), int flags) = 0; // the caller's
};

class ZrEdImpService : public ZrEdServices
{
public:
    ZR_RX_MEMBERS(ZrEdImpService)

    ZrEdCommand* newZrEdCommand(void (*function)(), int flags) override;
};
