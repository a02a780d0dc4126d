// Objects of the current drawing as lists of typed values with the group codes of exchange files. Lists that
// are given back are the caller's; null: there is no such object. The others answer a ListStatus, and ERRNO
// tells why one failed.
#pragma once

#include "base/Notice.h"
#include "runtime/resbuf.h"
#include "runtime/ZrDbObjectId.h"

resbuf* zrdbEntGet(const zds_name* name);
// With the extended data of these programs: a list of names, which may be patterns.
resbuf* zrdbEntGetX(const zds_name* name, const resbuf* applications);

// A list may also be a record of a table or another object. What has parts takes a list for each of them:
// POLYLINE, VERTEX … SEQEND; INSERT with group 66, ATTRIB … SEQEND; BLOCK, objects …, ENDBLK. It stands in
// the drawing when the last one has come. That of a block answers Keyword, and zredGetInput gives its name.
// Null, or a list that doesn't fit, drops what has been collected.
int zrdbEntMakeX(const resbuf* list, zds_name* name);
void dropUnfinishedBlock(); // of a program that has failed: what others make would go into it
// The list begins with the object's name. Of the kinds that old programs know it may hold only what changes.
int zrdbEntMod(const resbuf* list);
int zrdbEntDel(const zds_name* name);                  // a second time brings it back
int zrdbEntUpd(const zds_name* name);                  // draws it anew, with the whole that it is a part of
int zrdbEntNext(const zds_name* name, zds_name* next); // also parts of objects; null: the first one
int zrdbEntLast(zds_name* last);                       // no part
bool handent(const wchar_t* handle, zds_name* name);
int zrdbRegApp(const wchar_t* application); // before objects get extended data of it
// Extended data may take so many bytes of an object. -1: the object can't be read.
int roomForExtendedData(const zds_name* object);
int sizeOfExtendedData(const resbuf* list); // from the name of the first application on; -1: it isn't valid

// Records of the tables "LTYPE", "LAYER", "STYLE", "VIEW", "BLOCK", "UCS", "VPORT", "APPID" and "DIMSTYLE",
// one after the other; those that users don't see are left out, but a search finds them.
resbuf* zrdbTblNext(const wchar_t* table, int rewind);
resbuf* zrdbTblSearch(const wchar_t* table, const wchar_t* name,
                      int setNext); // zrdbTblNext goes on from there
int zrdbTblObjName(const wchar_t* table, const wchar_t* name, zds_name* record);
// A list such as that of a view, which may hold only what changes, becomes the view of a viewport: 0 is the
// current one, the others have the numbers of zredVports.
int zredSetView(const resbuf* view, int viewport);
int zrdbSNValid(const wchar_t* name, int allowsVerticalBar); // it can name a record

// Dictionaries. Some of the drawing's own keep their entries.
int zrdbNamedObjDict(zds_name* dictionary); // that holds all others
resbuf* zrdbDictNext(const zds_name* dictionary, int rewind);
resbuf* zrdbDictSearch(const zds_name* dictionary, const wchar_t* key, int setNext);
int zrdbDictAdd(const zds_name* dictionary, const wchar_t* key, const zds_name* object);
int zrdbDictRemove(const zds_name* dictionary, const wchar_t* key);
int zrdbDictRename(const zds_name* dictionary, const wchar_t* oldKey, const wchar_t* newKey);
