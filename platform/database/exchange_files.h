// Drawings in the exchange format, which other programs read and write too: as text, or as bytes.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "database/drawing_files.h"

class ZrDbDatabase;

struct ZrDbExchangeOptions {
    bool binary = false;
    int decimals = 16; // of text files; with 16 every number comes back as it was
    int version = zrdbCurrentDwgVersion;
    bool hasPreview = false; // the picture that the drawing has
};
inline constexpr int zrdbRelease12 = 16; // a version that only exchange files have

// What there is to tell of a file that was read or written.
struct ZrDbExchangeReport {
    bool takesWhatItCan = false; // a wish: of a damaged file, all but the damage
    // Where the damage is, or the first one: the line of a text file, the byte of a binary one.
    long long place = -1;
    bool isBinary = false;
    std::map<ZrString, int> leftOut{}; // entities that the other side can't hold, by type
    int edgesOnly = 0;                 // solids of which it holds the edges
    int changed = 0;                   // which it has in another form, as its release lacks theirs
    int partedPolygons = 0;            // of maps, without a fill: a polyline for each outline
    int untiedDimensions = 0;          // which don't follow all that the file says
    int atOneScale = 0;                // others show them elsewhere, or in another size, at further scales
    std::map<ZrString, int> damaged{}; // those that couldn't be drawn: circles without a radius
    std::vector<std::pair<ZrString, ZrString>>
        renamed{}; // names that old files can't have, and what they have
    std::vector<ZrString>
        circles{};                 // blocks that contained themselves; texts stand in place of the references
    std::set<ZrString> settings{}; // the header's variables that the file tells
    ZrString unknownCodePage{};    // as the file names it; its texts may look wrong
    ZrString guessedCodePage{};    // it names none, and the letters suit the user's language there
};

// A new file, in place of what has that name.
Zorv::ErrorStatus zrdbWriteExchangeFile(ZrDbDatabase* database, const wchar_t* path,
                                        const ZrDbExchangeOptions& options = {},
                                        ZrDbExchangeReport* report = nullptr);
// A new drawing; null on failure. `isUsuallyMetric`: how it is measured if the file tells neither that nor a
// unit.
//   eWrongFileType  it doesn't begin like one
//   eUnreadable     cut or damaged; the report says where
Zorv::ErrorStatus zrdbReadExchangeFile(std::unique_ptr<ZrDbDatabase>& database, const wchar_t* path,
                                       ZrDbExchangeReport* report = nullptr, bool isUsuallyMetric = false);
// Of a drawing that an older version has made of others' file: annotations get their places at each scale.
void zrdbTakeScalesOfOthers(ZrDbDatabase& drawing);
