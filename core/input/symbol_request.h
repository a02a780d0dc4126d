// Asks for a record of one of the drawing's tables by its name.
//
//     CZrGetUserInput input(InputControl::AllowNull, nullptr);
//     input.prompt(L"Block: ");
//     if (getSymbol(input, SymUtil::kBlock, name, id, curDwg) == UDStatus::Value) …
#pragma once

#include "database/symbol_search.h"
#include "input/CZrGetUserInput.h"

enum class SymbolMay { Exist, BeNew }; // a new name leaves the id null

// UDStatus, or the number of an option. A text that is no such name is an answer where the request takes any
// text; else the user is asked again.
int getSymbol(CZrGetUserInput& input, SymUtil::symEnumType kind, ZrString& name, ZrDbObjectId& id,
              const ZrDbDatabase* database, SymbolMay may = SymbolMay::Exist);
