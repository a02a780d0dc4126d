// Objects of classes that this program doesn't know, because a newer version or a missing module made them.
// They can't be changed, but are saved again as they were.
#pragma once

#include <vector>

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

// How many of them a drawing has, by the names of their classes.
struct ZrDbUnknownObjects {
    ZrString className;
    int count = 0;
};
using ZrDbZombieArray = std::vector<ZrDbUnknownObjects>;
ZrDbZombieArray zrdbUnknownObjects(const ZrDbDatabase* drawing);
