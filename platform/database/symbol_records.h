// Records that so far are only names.
#pragma once

#include "database/ZrDbSymbolTable.h"

#define ZR_PLAIN_RECORD(Record)                                                                              \
    class Record : public ZrDbSymbolTableRecord                                                              \
    {                                                                                                        \
        ZR_RX_MEMBERS(Record)                                                                                \
                                                                                                             \
    public:                                                                                                  \
        Record();                                                                                            \
    };
ZR_PLAIN_RECORD(ZrDbRegAppTableRecord)
ZR_PLAIN_RECORD(ZrDbDimStyleTableRecord)
#undef ZR_PLAIN_RECORD
