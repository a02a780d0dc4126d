// The tables of a drawing. They differ in what they hold; the records have headers of their own.
#pragma once

#include "database/ZrDbSymbolTable.h"

// Makes one table class for each entry of symbol_tables.inc: the macro is defined, the list
// expands it, and it is undefined again so that the same list can be expanded elsewhere with
// another definition. Each class tells its kind at compile time through the constant and at run
// time through the virtual method. recordClass() is merely declared, so a new entry needs a
// definition of it too.
#define ZR_SYMBOL_TABLE(Table, Record, symbol)                                                               \
    class Table : public ZrDbSymbolTable                                                                     \
    {                                                                                                        \
        ZR_RX_MEMBERS(Table)                                                                                 \
                                                                                                             \
    public:                                                                                                  \
        static constexpr SymbolKind kind = SymbolKind::symbol;                                               \
        SymbolKind symbolKind() const override { return kind; }                                              \
        ZrRxClass* recordClass() const override;                                                             \
    };
#include "database/symbol_tables.inc"
#undef ZR_SYMBOL_TABLE
