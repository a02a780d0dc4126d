// Blocks that were drawn in other units than the drawing (INSUNITS) are scaled when they are inserted.
#pragma once

// From those units to the drawing's. False: one of both has none.
bool zredGetUnitsConversion(int units, double& factor);
