// Lists of typed values (runtime/resbuf.h): making, freeing, copying, and texts on the heap.
#pragma once

#include <cstdarg>
#include <cstddef>

#include "runtime/resbuf.h"

// What the value of an item is, told by its type or group code.
enum class ValueKind { None, Real, Point, Short, Long, Int64, Text, Name, Bytes };
ValueKind zrutValueKind(int restype);

resbuf* zrutNewRb(int restype); // a cleared item
int zrutRelRb(resbuf* list);    // with all its texts and bytes; ListStatus::Normal
resbuf* zrutBuildList(int restype,
                      ...); // type, value, type, value … 0. Points by address. Null: unknown type
resbuf* zrutBuildListV(int restype, va_list values);
resbuf* zrutCopyRb(const resbuf* list);             // the whole list
bool zrutEqualRb(const resbuf* a, const resbuf* b); // both whole lists
resbuf* bagNewResbuf(int restype);
void bagDelResbuf(resbuf* list);

int zrutNewString(const wchar_t* text, wchar_t*& copy);  // ListStatus::Normal; null stays null
int zrutUpdString(wchar_t*& place, const wchar_t* text); // frees the old text; not 0: failed, nothing changed
wchar_t* strsave(const wchar_t* text);                   // a heap copy; null for null
wchar_t* zrutNewBuffer(std::size_t characters);
void zrutDelBuffer(wchar_t*& buffer);
void zrutDelString(wchar_t*& text);
