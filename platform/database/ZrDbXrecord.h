// A list of values that a program keeps in a drawing.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/resbuf.h"

class ZrDbXrecord : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbXrecord)

public:
    ZrDbXrecord();

    resbuf* rbChain() const;                              // a copy, the caller's
    Zorv::ErrorStatus setFromRbChain(const resbuf* list); // copied

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};
