#pragma once

// DYNMODE: fields at the pointer for points (1), for sizes (2), or both (3). Below 0: the same, switched off.
int dynamicInputMode();
