// Drawings in the exchange format, which other programs read and write too: as text, or as bytes.
#pragma once

#include <memory>

#include "database/drawing_files.h"

class ZrDbDatabase;

struct ZrDbExchangeOptions {
    bool binary = false;
    int decimals = 16; // of text files; with 16 every number comes back as it was
    int version = zrdbCurrentDwgVersion;
};
Zorv::ErrorStatus zrdbWriteExchangeFile(ZrDbDatabase* database, const wchar_t* path,
                                        const ZrDbExchangeOptions& options = {});

// Where the reader gave up.
struct ZrDbExchangePlace {
    long long place = -1; // the line of a text file, the byte of a binary one
    bool isBinary = false;
};
// A new drawing; null on failure.
//   eWrongFileType  it doesn't begin like one
//   eUnreadable     cut or damaged, at `stopped`
Zorv::ErrorStatus zrdbReadExchangeFile(std::unique_ptr<ZrDbDatabase>& database, const wchar_t* path,
                                       ZrDbExchangePlace* stopped = nullptr);
