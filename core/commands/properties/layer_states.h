// Named snapshots of the layers: the option State of -LAYER.
#pragma once

void layerStatesOption();
