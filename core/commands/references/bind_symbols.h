// XBIND: single layers, blocks, linetypes and styles of references become the drawing's own. The references
// stay as they are.
#pragma once

#include "database/symbol_search.h"
#include "references/reference_changes.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrStringArray.h"

void ccXBIND();
void cchXBIND();

// Symbols of one kind, by their names here: "site|walls".
class ZorvXrefXBind : public ZrEdXrefDlgHook
{
public:
    explicit ZorvXrefXBind(SymbolKind symbolKind) : kind(symbolKind) {}

    // False: not all of them; `status` tells why. eVetoed: a program didn't want it.
    bool applyChanges(ZrDbDatabase* host = nullptr, const wchar_t* extra = nullptr) override;

    SymbolKind kind;
    ZrStringArray names;
    Zorv::ErrorStatus status = Zorv::eOk;
    bool hasSkippedProxies = false; // parts of blocks that no class here knows
};

// eWrongKind: one of them can't be bound, and none is. Null: the drawing that programs work with.
Zorv::ErrorStatus zredXrefXBind(const ZrDbObjectIdArray& symbols, bool quiet = false,
                                ZrDbDatabase* host = nullptr);
