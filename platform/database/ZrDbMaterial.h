// What faces are made of, for programs that show them so. Materials stand in the drawing's dictionary of
// them, under their names.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

class ZrDbMaterial : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbMaterial)

public:
    ZrDbMaterial();
    const ZrString& description() const;
    Zorv::ErrorStatus setDescription(const wchar_t* description);
};

// "ByLayer", "ByBlock" and "Global". Older drawings get them when one is wanted.
void addUsualMaterials(ZrDbDatabase& drawing);
