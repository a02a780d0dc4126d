// Drawings that programs open, save and send.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

// In place of the current drawing, at once; only where one drawing is open at a time. A file behind an
// address is fetched first.
Zorv::ErrorStatus zredSyncFileOpen(const wchar_t* fileName, const wchar_t* password);
Zorv::ErrorStatus zredNewSDIDocument(const wchar_t* templateName); // for a host that shows one at a time

[[nodiscard]] Zorv::ErrorStatus zredSaveCurrentDrawing(const wchar_t* path, int version);

// A copy of the current drawing for sending, under a new name in that folder. False: the user was told.
bool SaveCopyOfDWGForMail(const wchar_t* folder, ZrString& copy);

// Lists of texts; the found ones are the caller's. With `onlyTrusted` the others are left out.
int zredFindFileMulti(const resbuf* names, resbuf*& paths, bool onlyTrusted);

// eBadArgument: the program reads that format itself.
Zorv::ErrorStatus zredAddExtensionToImport(const ZrString& extension, const ZrString& description,
                                           const ZrString& text, const ZrString& serviceName,
                                           const ZrString& moduleName, const ZrString& functionName,
                                           bool passCommandLineFlag);
Zorv::ErrorStatus zredAddExtensionToExport(const ZrString& extension, const ZrString& description,
                                           const ZrString& text, const ZrString& serviceName,
                                           const ZrString& moduleName, const ZrString& functionName,
                                           bool passCommandLineFlag);
