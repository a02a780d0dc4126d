// What lists say about entities, before anything is made or changed.
#pragma once

#include "database/group_lists.h"

namespace ListFault
{
inline constexpr int None = 0, NoSuchName = 1, VertexFlags = 20, Text = 22, Layer = 25, Linetype = 26,
                     Colour = 27, TextStyle = 28, OtherType = 24, UnknownGroup = 30, Handle = 33,
                     Vertices = 37, Direction = 42, NoBlockName = 43, NoBlockFlags = 44, BlockName = 45,
                     Missing = 47, BlockOfReference = 55, PolylineFlags = 103, Size = 1003;
// Of extended data
inline constexpr int NoSuchObject = 13, DataGroup = 48, Braces = 49, NoApplication = 50, TooMuchData = 51,
                     SameApplication = 53;
} // namespace ListFault

const resbuf* itemOf(const resbuf* list, int code); // the first one; null: there is none

bool isCommonGroup(int code); // that every entity may have

// A ListFault. New entities need more than changed ones, of which a list may hold only what changes.
enum class ListUse { New, Change };
int faultOf(const resbuf* list, const ZrString& type, ListUse use);
int faultOfRecord(const resbuf* list);                              // of a table
int faultOfStrangers(const ZrDbObject& object, const resbuf* list); // groups that the object doesn't have
int faultOfExtendedData(const resbuf* list); // from the name of the first application on

// With layer, colour, linetype … as they are current, where the list doesn't name them.
ValueList withCurrentProperties(const resbuf* list, const ZrString& type);
