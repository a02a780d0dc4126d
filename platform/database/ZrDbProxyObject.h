// Objects of classes that this program doesn't know, because a newer version or a missing module made them.
// They can't be changed, but are saved again as they were.
#pragma once

#include "database/ZrDbEntity.h"

class ZrDbProxyObject : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbProxyObject)

public:
    ZrDbProxyObject();
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

class ZrDbProxyEntity : public ZrDbEntity
{
    ZR_RX_MEMBERS(ZrDbProxyEntity)

public:
    ZrDbProxyEntity();
    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};
