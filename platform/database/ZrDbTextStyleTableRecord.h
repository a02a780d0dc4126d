// A text style: its fonts, and what new texts take from it. Or a file of shapes, which has no name.
#pragma once

#include "database/ZrDbSymbolTable.h"

class ZrGiTextStyle;
struct ZrFontDescription;

class ZrDbTextStyleTableRecord : public ZrDbSymbolTableRecord
{
    ZR_RX_MEMBERS(ZrDbTextStyleTableRecord)

public:
    static constexpr int Backward = 2, UpsideDown = 4; // generation bits

    ZrDbTextStyleTableRecord();

    // Without a typeface the font file holds strokes.
    void font(ZrString& typeface, bool& bold, bool& italic, int& charset, int& pitch, int& family) const;
    const ZrString& typeface() const;
    Zorv::ErrorStatus setFont(const wchar_t* typeface, bool bold, bool italic, int charset, int pitch,
                              int family);
    const ZrString& fileName() const;
    const ZrString& bigFontFileName() const; // letters of large alphabets; may be empty
    Zorv::ErrorStatus setFileName(const wchar_t* file);
    Zorv::ErrorStatus setBigFontFileName(const wchar_t* file);
    const ZrFontDescription& fonts() const; // looked for at the first call after a change

    double textSize() const;  // 0: each text has its own
    double priorSize() const; // of the last text
    double xScale() const;
    double obliquingAngle() const;
    int flagBits() const; // generation bits
    bool isVertical() const;
    bool isShapeFile() const;
    Zorv::ErrorStatus setTextSize(double size);
    Zorv::ErrorStatus setPriorSize(double size);
    Zorv::ErrorStatus setXScale(double scale);
    Zorv::ErrorStatus setObliquingAngle(double angle);
    Zorv::ErrorStatus setFlagBits(int bits);
    Zorv::ErrorStatus setIsVertical(bool vertical);
    Zorv::ErrorStatus setIsShapeFile(bool shapes);
};

// All but the size, which belongs to the text. False: there is no such style.
bool fromZrDbTextStyle(ZrGiTextStyle& style, ZrDbObjectId record);
bool fromZrDbTextStyle(ZrGiTextStyle& style, const ZrDbTextStyleTableRecord& record);

ZrDbObjectId zrdbStyleOfShapeFile(ZrDbDatabase* drawing, const ZrString& file); // made when it is missing
