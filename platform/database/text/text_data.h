// What texts keep.
#pragma once

#include "database/text/place.h"
#include "runtime/ZrString.h"

namespace zr
{

class TextData : public ZrDbImpEntity
{
public:
    int tcode() const override { return 7; }
    virtual const ZrString& shownText() const { return text; }

    TextPlace place;
    ZrGePoint3d alignment;
    ZrString text;
    ZrDbStub* style = nullptr;
    signed char horizontal = 0, vertical = 0;
};

} // namespace zr
