// Small records of tables.
#pragma once

#include "database/header_methods.h"
#include "database/ZrDbSymbolTable.h"

// Only a name.
#define ZR_PLAIN_RECORD(Record)                                                                              \
    class Record : public ZrDbSymbolTableRecord                                                              \
    {                                                                                                        \
        ZR_RX_MEMBERS(Record)                                                                                \
                                                                                                             \
    public:                                                                                                  \
        Record();                                                                                            \
    };
ZR_PLAIN_RECORD(ZrDbRegAppTableRecord)
#undef ZR_PLAIN_RECORD

// How dimensions look: values of the header's variables DIM…, which either may take from the other.
class ZrDbDimStyleTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbDimStyleTableRecord)

public:
    ZrDbDimStyleTableRecord();

    static bool has(const wchar_t* variable);
    const ZrDbHeader& values() const;                                                  // no drawing's
    Zorv::ErrorStatus setValue(const wchar_t* variable, const ZrDbHeaderValue& value); // eKeyNotFound

    // To and from the current values of a drawing.
    Zorv::ErrorStatus setDimstyleData(const ZrDbHeader& from);
    void getDimstyleData(ZrDbHeader& to) const;

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};

// Files have this tile before the others of its arrangement, and open with it. It keeps its number meanwhile.
void zrdbSetCurrentTile(ZrDbObjectId record);
