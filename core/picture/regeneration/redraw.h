// Clears viewports of all that belongs to no object, and shows them again.
#pragma once

#include <vector>

#include "base/forward.h"

// Objects of the first ones are about to be drawn anew: their graphics go too.
void clearForRedraw(const std::vector<ZrViewport*>& regenerated, const std::vector<ZrViewport*>& redrawn);
// The same, and shows them. False: somebody holds redraws now.
bool redrawNow(const std::vector<ZrViewport*>& regenerated, const std::vector<ZrViewport*>& redrawn);

void redrawViewport(); // the current one: REDRAW
void redrawAll();      // all: REDRAWALL

// While a command shows a view of its own, which a redraw would spoil.
class RedrawHold
{
public:
    RedrawHold();
    ~RedrawHold();
    RedrawHold(const RedrawHold&) = delete;
    RedrawHold& operator=(const RedrawHold&) = delete;

    bool isRedrawWanted() const; // somebody has asked for one since: the command should end its view
};
