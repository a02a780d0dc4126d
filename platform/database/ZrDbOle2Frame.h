// A document of another program that lies in a drawing. Only that program can show it: without it there is a
// frame with the document's name, and the document is saved as it came.
#pragma once

#include <string>

#include "database/ZrDbImage.h"

class ZrDbOle2Frame : public ZrDbImage
{
    ZR_RX_MEMBERS(ZrDbOle2Frame)

public:
    ZrDbOle2Frame();

    struct Document {
        ZrString name; // what the other program calls it
        int version = 2;
        int kind =
            2; // 1: a file of its own that is referred to, 2: all of it is here, 3: only its picture is
        int space = 0; // the other program's mark for where it was put
        std::string bytes;
    };
    const Document& document() const;
    Zorv::ErrorStatus setDocument(Document document);
    // The file that it was made of, for whoever shows it anew.
    Zorv::ErrorStatus setSourceFilePath(const wchar_t* path);
    ZrString getSourceFilePath() const; // empty: nobody has said it

protected:
    int frameIn(const ZrDbHeader& header) const override;
    ZrString caption() const override;
    void subList() const override;
};
