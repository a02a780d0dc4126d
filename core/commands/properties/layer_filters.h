// Named choices of layers: the option Filter of -LAYER.
#pragma once

void layerFiltersOption();
