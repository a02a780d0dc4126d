// A pattern of dashes, dots and gaps.
#pragma once

#include "database/ZrDbSymbolTable.h"

class ZrDbLinetypeTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbLinetypeTableRecord)

public:
    static constexpr int mostDashes = 12;

    ZrDbLinetypeTableRecord();

    const ZrString& comments() const;
    Zorv::ErrorStatus setComments(const wchar_t* text);
    int dashCount() const;          // 0: continuous
    double dashAt(int index) const; // above 0 a dash, 0 a dot, below 0 a gap
    double patternLength() const;
    Zorv::ErrorStatus setDashes(const ZrArray<double>& lengths);
    bool fitsEnds() const; // so that each piece begins and ends with a dash
    Zorv::ErrorStatus setFitsEnds(bool scaled);

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;
};
