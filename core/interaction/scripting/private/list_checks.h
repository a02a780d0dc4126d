// What lists say about entities, before anything is made or changed.
#pragma once

#include "database/group_lists.h"
#include "throat/list_errors.h"

constexpr int innerObjectCode = 101; // behind it stand paragraphs or columns, as an object of their own

const resbuf* itemOf(const resbuf* list, int code); // the first one; null: there is none
const resbuf* lastItemOf(const resbuf* list, int code);

// CONS puts what a program changes in front even of the object's name and type.
void beginWithName(resbuf* list);

// The last group that says where the object lies: 67, the space, or 410, the layout. Null: none does.
const resbuf* listedPlace(const resbuf* list);

// Groups that an object has once count in their order: the last one holds.
void takeLastGroups(resbuf* list);

void setListedMembers(ZrDbGroup& group, const resbuf* list); // and no others

bool isCommonGroup(int code); // that every entity may have

// A ListError. New entities need more than changed ones, of which a list may hold only what changes.
enum class ListUse { New, Change };
int faultOf(const resbuf* list, const ZrString& type, ListUse use);
int faultOfRecord(const resbuf* list, const ZrDbSymbolTableRecord* present); // of a table; null: a new one
int faultOfStrangers(const ZrDbObject& object, const resbuf* list); // groups that the object doesn't have
int faultOfExtendedData(const resbuf* list); // from the name of the first application on

// Handles mean another object here. The copy of an object of another drawing loses the names that came along;
// else a list that has some is refused.
int faultOfForeignNames(resbuf* list);

// With space, layer, colour, linetype … as they are current, where the list doesn't name them.
ValueList withCurrentProperties(const resbuf* list, const ZrString& type);
