// A job of several sheets that are plotted together.
#pragma once

#include "runtime/ZrString.h"

class ZrPlDSDData
{
public:
    const ZrString& destinationName() const { return m_destination; }
    void setDestinationName(const wchar_t* name) { m_destination = name; }

private:
    ZrString m_destination;
};
