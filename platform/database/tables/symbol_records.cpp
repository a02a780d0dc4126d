#include "database/symbol_records.h"

#include "database/tables/symbol_data.h"

#define ZR_PLAIN_RECORD(Record)                                                                              \
    ZR_RX_CLASS(Record, L"ZrDbSymbolTableRecord", zrrxInstantiateClass<Record>)                              \
    Record::Record() : ZrDbSymbolTableRecord(new ZrDbImpSymbolTableRecord) {}
ZR_PLAIN_RECORD(ZrDbRegAppTableRecord)
ZR_PLAIN_RECORD(ZrDbDimStyleTableRecord)
