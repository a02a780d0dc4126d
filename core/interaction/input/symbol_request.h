// Asks for something that the drawing knows by its name: a record of a table, or a material.
//
//     CZrGetUserInput input(InputControl::AllowNull, nullptr);
//     input.prompt(L"Block: ");
//     if (getSymbol(input, SymUtil::kBlock, name, id, curDwg) == UDStatus::Value) …
#pragma once

#include "database/symbol_search.h"

class CZrGetUserInput;

// Which names are wanted. What the drawing doesn't have leaves the id null.
namespace SymbolWanted
{
inline constexpr unsigned Existing = 0;
inline constexpr unsigned New = 0x1;     // a name that the user may give; a record of that name may be there
inline constexpr unsigned Any = 0x2;     // also one that isn't there, such as a linetype to be loaded
inline constexpr unsigned OwnOnly = 0x4; // none of a referenced drawing
} // namespace SymbolWanted

// UDStatus, or the number of an option. A text that is no such name is an answer where the request takes any
// text; else the user is asked again.
int getSymbol(CZrGetUserInput& input, SymUtil::symEnumType kind, ZrString& name, ZrDbObjectId& id,
              const ZrDbDatabase* database, unsigned wanted = SymbolWanted::Existing);
// UDStatus::NoDocument without a drawing.
int getMaterial(CZrGetUserInput& input, ZrString& name, ZrDbObjectId& id, const ZrDbDatabase* database,
                unsigned wanted = SymbolWanted::Existing);

// Whether a record of the drawing may have the name; null: of any. Drawings for old programs take letters,
// digits, "$", "_" and "-" alone (EXTNAMES 0).
bool mayBeSymbolName(const wchar_t* name, bool isOwn, const ZrDbDatabase* database);
bool mayBeNewName(const wchar_t* name); // the user may call something new in the current drawing so
