// Rings of marks around the place that a viewport looks at, with the names of the axes (COMPASS).
#pragma once

void showCompasses(); // before a picture is painted
