// What EXPORT hands to the dialog that asks for a file of sheets.
#pragma once

#include "hostui/file_types.h"
#include "plotting/ZrPlDSDData.h"

class ZrApExportFileSelectExtraData : public ZrApFileSelectExtraData
{
public:
    ZrPlDSDData* getPlDSDData() { return &m_data; }

private:
    ZrPlDSDData m_data;
};
