;; Hatch patterns of the program for drawings in inches. A definition is a line with its name and description, and one
;; line for each family of parallel lines:
;;     angle, x, y, along, across[, dashes]
;; x and y are a point of the first line; the next one lies further along and across. Lengths are drawing
;; units, dashes above 0, dots 0, gaps below 0. See the command HATCH.

*SOLID, Filled with one color
45, 0, 0, 0, 0.125
*ANSI31, Slanting lines: iron, brick and all that is cut
45, 0, 0, 0, 0.125
*ANGLE, Angles of steel
0, 0, 0, 0, 0.275, 0.2, -0.075
90, 0, 0, 0, 0.275, 0.2, -0.075
*PARALLEL, Level lines
0, 0, 0, 0, 0.125
*PARALLEL_DASHED, Level dashes, every other line between them
0, 0, 0, 0.125, 0.125, 0.125, -0.125
*SLANTED_PAIRS, Pairs of slanting lines
45, 0, 0, 0, 0.25
45, 0.0442, 0, 0, 0.25
*SLANTED_DASHED, Slanting lines, whole and dashed in turn
45, 0, 0, 0, 0.25
45, 0.176776695, 0, 0, 0.25, 0.125, -0.0625
*CROSSED, Level and upright lines
0, 0, 0, 0, 0.125
90, 0, 0, 0, 0.125
*CROSSED_SLANTED, Lines that slant both ways
45, 0, 0, 0, 0.125
135, 0, 0, 0, 0.125
*TRIANGLES, Lines in three directions
0, 0, 0, 0, 0.216506351
60, 0, 0, 0, 0.216506351
120, 0, 0, 0, 0.216506351
*DOTS, Dots in rows
0, 0, 0, 0.0625, 0.0625, 0, -0.125
*PLUSES, Small crosses
0, -0.03125, 0, 0.125, 0.125, 0.0625, -0.1875
90, 0, -0.03125, 0.125, 0.125, 0.0625, -0.1875
*SQUARES, Separate squares
0, 0, 0, 0, 0.125, 0.0625, -0.0625
0, 0, 0.0625, 0, 0.125, 0.0625, -0.0625
90, 0, 0, 0, 0.125, 0.0625, -0.0625
90, 0.0625, 0, 0, 0.125, 0.0625, -0.0625
*BRICKS, Bricks, each course half a brick further
0, 0, 0, 0, 0.25
90, 0, 0, 0.25, 0.25, 0.25, -0.25
*TILES, Square tiles
0, 0, 0, 0, 0.5
90, 0, 0, 0, 0.5
*ROOF, Shingles
0, 0, 0, 0, 0.375
90, 0, 0, 0.375, 0.25, 0.375, -0.375
*HERRINGBONE, Parquet laid herringbone
45, 0, 0, 0.25, 0.25, 0.75, -0.25
135, 0.176776695, 0.176776695, 0.25, -0.25, 0.75, -0.25
*HEXAGONS, Honeycomb
0, 0, 0, 0.1875, 0.108253175, 0.125, -0.25
120, 0, 0, 0.1875, 0.108253175, 0.125, -0.25
60, 0.125, 0, 0.1875, 0.108253175, 0.125, -0.25
*GRAVEL, Gravel and concrete
228, 0.72, 1, 9.6, 0.08, 0.12, -1.53
184, 0.64, 0.91, -12.2, 0.06, 0.21, -2.11
132, 0.43, 0.9, -11.3, 0.09, 0.15, -1.77
267, 0.02, 0.62, 20.1, 0.1, 0.18, -1.9
292, 0.01, 0.44, -14, 0.08, 0.16, -1.61
25, 0.07, 0.29, 13, 0.09, 0.2, -1.84
37, 0.25, 0.38, 16.5, 0.05, 0.17, -2.25
322, 0.39, 0.48, -15, 0.07, 0.14, -1.69
350, 0.5, 0.4, -12.6, 0.09, 0.22, -2.03
74, 0.72, 0.36, 11.4, 0.1, 0.13, -1.58
*SAND, Sand
37.5, 0, 0, 1.123, 1.567, 0, -1.52, 0, -1.7, 0, -1.625
7.5, 0, 0, 2.123, 2.567, 0, -0.82, 0, -1.37, 0, -0.525
-32.5, -1.23, 0, 2.6234, 1.678, 0, -0.5, 0, -1.8, 0, -2.35
-42.5, -1.23, 0, 1.6234, 2.678, 0, -0.25, 0, -1.18, 0, -1.35
*EARTH, Earth: lines in bundles
0, 0, 0, 0.25, 0.25, 0.25, -0.25
0, 0, 0.09375, 0.25, 0.25, 0.25, -0.25
0, 0, 0.1875, 0.25, 0.25, 0.25, -0.25
90, 0.03125, 0.21875, 0.25, 0.25, 0.25, -0.25
90, 0.125, 0.21875, 0.25, 0.25, 0.25, -0.25
90, 0.21875, 0.21875, 0.25, 0.25, 0.25, -0.25
*GRASS, Grass
90, 0, 0, 0.707106781, 0.707106781, 0.1875, -1.226713563
45, 0, 0, 0, 1, 0.1875, -0.8125
135, 0, 0, 0, 1, 0.1875, -0.8125
*WATER, Water: short and long level dashes
0, 0, 0, 0.5, 0.125, 0.5, -0.25, 0.125, -0.125

*ZORV_ISO_LINES, Whole lines
0, 0, 0, 0, 0.196850394
*ZORV_ISO_DASHED, Dashes
0, 0, 0, 0, 0.196850394, 0.472440945, -0.118110236
*ZORV_ISO_SPACED, Dashes far from each other
0, 0, 0, 0, 0.196850394, 0.472440945, -0.708661417
*ZORV_ISO_LONG_DOT, Long dashes and dots
0, 0, 0, 0, 0.196850394, 0.94488189, -0.118110236, 0.019685039, -0.118110236
*ZORV_ISO_LONG_TWO_DOTS, Long dashes and two dots
0, 0, 0, 0, 0.196850394, 0.94488189, -0.118110236, 0.019685039, -0.118110236, 0.019685039, -0.118110236
*ZORV_ISO_DOTS, Dots
0, 0, 0, 0, 0.196850394, 0.019685039, -0.118110236
*ZORV_ISO_DASH_DOT, Dashes and dots
0, 0, 0, 0, 0.196850394, 0.472440945, -0.118110236, 0.019685039, -0.118110236
