// Settings, files, names of commands and help, for applications. All answer a ListStatus; a text is empty
// when there is no answer.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

int zredGetEnv(const wchar_t* name, ZrString& value);
int zredSetEnv(const wchar_t* name, const wchar_t* value);
int zredGetCfg(const wchar_t* name, ZrString& value); // kept for all of the user's profiles
int zredSetCfg(const wchar_t* name, const wchar_t* value);

int zredFindFile(const wchar_t* name, ZrString& path); // along the support path
int zredFindTrustedFile(const wchar_t* name, ZrString& path);

// "_NAME" gives the user's name of a command, "NAME" the one for all languages, with "_" before it.
int zredGetCName(const wchar_t* name, ZrString& other);

// The host's dialog. The answer is a text, or the number 1 when the user wants to type the name.
int zredGetFileD(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
                 resbuf* result);
// The same for several files, as a new list of texts. The dialog remembers its place and size under its name;
// `fileType` is the row of `descriptions` that the user looks through.
int zredGetFileNavDialogEx(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                           const wchar_t* dialogName, const wchar_t* descriptions, int flags, int* fileType,
                           resbuf** files);

int zredHelp(const wchar_t* file, const wchar_t* topic, int command);

int zredGetCName(const wchar_t* name, wchar_t** other); // the caller's; null: there is none

// The same into buffers of so many characters.
int zredGetEnv(const wchar_t* name, wchar_t* buffer, std::size_t size);
int zredGetCfg(const wchar_t* name, wchar_t* buffer, std::size_t size);
int zredFindFile(const wchar_t* name, wchar_t* buffer, std::size_t size);
int zredFindTrustedFile(const wchar_t* name, wchar_t* buffer, std::size_t size);
