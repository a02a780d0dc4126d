// Tiles of model space are cut and joined. Each change is one step of undo.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrViewport;

struct TileArea {
    double x0, y0, x1, y1;

    double width() const { return x1 - x0; }
    double height() const { return y1 - y0; }
    bool operator==(const TileArea&) const = default;
};

namespace mviews
{
// One letter or digit for each piece: L R B T halves, 1 to 4 quarters from the upper right one on, a b c
// thirds from below, x y z from the left; d e f thirds of a narrow left strip with D beside it, g h i and G
// of a right one. The current tile keeps the last piece.
inline constexpr std::wstring_view sideBySide = L"LR", stacked = L"BT", largeRight = L"23R",
                                   largeLeft = L"14L", largeAbove = L"34T", largeBelow = L"12B",
                                   inColumns = L"xyz", inRows = L"abc", quarters = L"1234",
                                   stackOnLeft = L"defD", stackOnRight = L"ghiG";

struct TilePlace {
    ZrViewport* tile; // null: a new one that shows what the last of the places does
    TileArea area;    // shares of the drawing area
};

TileArea areaOf(const ZrViewport& tile);
ZrGeVector2d leastTile(); // its width and height
TileArea pieceOf(const TileArea& whole, wchar_t piece);

inline constexpr const wchar_t* lastSeveral = L"*Multiple"; // the set that `single` leaves

enum class Refusal { None, TooMany, TooSmall, NotAdjacent, NoSuchSet };

void changeTiles(const std::function<void()>& change); // in one step of undo

Refusal split(std::wstring_view pieces, bool wholeWindow); // or the current tile
void arrange(const std::vector<TilePlace>& places);        // other tiles stay where they are
Refusal join(ZrViewport& kept, ZrViewport& other);         // only along a whole side of both
bool single();                                             // false: there is only one
} // namespace mviews
