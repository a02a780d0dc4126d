// Rows and columns, as MINSERT and ARRAY ask for them.
#pragma once

struct Grid {
    int rows = 1, columns = 1;
    double rowStep = 0, columnStep = 0; // to the next one; below 0: the other way
};

bool askGrid(Grid& grid); // false: cancelled
