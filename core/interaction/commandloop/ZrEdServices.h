// Makes commands for libraries that don't link to the editor.
#pragma once

#include "runtime/ZrRxService.h"

class ZrEdCommand;

class ZrEdServices : public ZrRxService
{
    ZR_RX_MEMBERS(ZrEdServices)

public:
    virtual ZrEdCommand* newZrEdCommand(void (*function)(), int flags) = 0; // the caller's
};

class ZrEdImpService : public ZrEdServices
{
    ZR_RX_MEMBERS(ZrEdImpService)

public:
    ZrEdCommand* newZrEdCommand(void (*function)(), int flags) override;
};
