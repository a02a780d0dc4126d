// The tiles of model space, and their way to the drawing and back. A configuration is a set of viewport
// records that share a name.
#pragma once

#include <vector>

#include "base/forward.h"

inline constexpr const wchar_t* activeTiles = L"*Active"; // what the user works with
inline constexpr int maxvports = 64;

int widthBetweenTiles(const ZrDisplay& display); // pixels

ZrViewport* appendTile(); // a copy of the current viewport at the end of the list; null without one
void zredViewportCycle(); // the next viewport becomes the current one
// The pointer is there (pixels, y up). False: outside of the current viewport; a press has made the one
// under it current.
bool trackTiles(int x, int y, bool isPress);

void orderViewports(const std::vector<short>& numbers); // as undo kept them: the first one is current again

std::vector<ZrDbObjectId> getVpRecsByName(const wchar_t* name);
bool saveWindsToVpTab(const wchar_t* name); // null: the active ones
bool rebuildActiveVports();
bool loadTiles(const wchar_t* name, bool verbose); // false: no such configuration, all stays as it is
void deleteTiles(const wchar_t* name);

// While it lives a click into another tile is an answer, too. Otherwise it only makes that tile the current
// one.
class ViewportQuestion
{
public:
    ViewportQuestion() { ++s_questions; }
    ~ViewportQuestion() { --s_questions; }
    ViewportQuestion(const ViewportQuestion&) = delete;
    ViewportQuestion& operator=(const ViewportQuestion&) = delete;

    static bool isAnsweredAt(int x, int y); // pixels, y up

private:
    static int s_questions;
};
