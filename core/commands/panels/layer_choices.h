// Layers to choose from, wherever a panel offers them.
#pragma once

#include <vector>

struct ZrDiChoice;

// With their colours, and with what keeps objects there from being seen or changed.
std::vector<ZrDiChoice> layerChoices();
