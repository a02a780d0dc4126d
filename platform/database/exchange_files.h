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

// Release 12 lacks these, or has just their lines and texts.
enum class ZrDbOldFileLoss {
#define ZR_LOSS(loss, ...) loss,
#include "database/exchange/old/release_12_losses.inc"
#undef ZR_LOSS
};

// What there is to tell of a file that was read or written.
struct ZrDbExchangeReport {
    bool takesWhatItCan = false; // a wish: of a damaged file, all but the damage
    // Where the damage is, or the first one: the line of a text file, the byte of a binary one.
    long long place = -1;
    bool isBinary = false;
    std::map<ZrString, int> leftOut{}; // entities that the other side can't hold, by type
    int edgesOnly = 0;                 // solids of which it holds the edges
    int filledPatterns = 0;            // hatches of too many lines
    int uncutViews = 0;                // which show all of their rectangle there
    int uncutTexts = 0;                // in clipped blocks: seen in part, whole there
    int cutTexts = 0;                  // and those that it lacks, as less than half is seen
    int hidingTexts = 0;               // which lines behind them run through there
    int plainGradients = 0;            // areas that have one of their colours there
    int madeOpaque = 0;                // transparent areas, which lie below the lines there
    int opaque = 0;                    // transparent layers and objects that are opaque there
    int recoloured = 0;                // layers and objects whose colour it lacks
    int numberedWhites = 0;            // white true colours: as numbers they are black in some plots
    int illegible = 0;                 // texts with letters that its code page lacks
    int drawnTables = 0;               // which came from others, and were changed here
    int withoutScales = 0;             // have several here, and look the same at all of them there
    int alikeInViews = 0;              // objects of others for which they keep something for single views
    int partsOfArcs = 0;               // arc lengths of others that look like those of whole arcs there
    int partedPolygons = 0;            // of maps, without a fill: a polyline for each outline
    int untiedDimensions = 0;          // which don't follow all that the file says
    int plainInViews = 0;              // layers that single views show otherwise here, but not there
    int atOneScale = 0;                // others show them elsewhere, or in another size, at further scales
    std::map<ZrString, int> damaged{}; // those that couldn't be drawn: circles without a radius
    std::vector<std::pair<ZrString, ZrString>>
        renamed{}; // names that old files can't have, and what they have
    std::vector<ZrString>
        circles{};                 // blocks that contained themselves; texts stand in place of the references
    std::set<ZrString> settings{}; // the header's variables that the file tells
    ZrString unknownCodePage{};    // as the file names it; its texts may look wrong
    ZrString guessedCodePage{};    // it names none, and the letters suit the user's language there
    std::map<ZrDbOldFileLoss, int> losses{};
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
