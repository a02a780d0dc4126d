;; Hatch patterns of the program for drawings in millimeters. A definition is a line with its name and description, and one
;; line for each family of parallel lines:
;;     angle, x, y, along, across[, dashes]
;; x and y are a point of the first line; the next one lies further along and across. Lengths are drawing
;; units, dashes above 0, dots 0, gaps below 0. See the command HATCH.

*SOLID, Filled with one color
45, 0, 0, 0, 3.175
*ANSI31, Slanting lines: iron, brick and all that is cut
45, 0, 0, 0, 3.175
*ANGLE, Angles of steel
0, 0, 0, 0, 6.985, 5.08, -1.905
90, 0, 0, 0, 6.985, 5.08, -1.905
*PARALLEL, Level lines
0, 0, 0, 0, 3.175
*PARALLEL_DASHED, Level dashes, every other line between them
0, 0, 0, 3.175, 3.175, 3.175, -3.175
*SLANTED_PAIRS, Pairs of slanting lines
45, 0, 0, 0, 6.35
45, 1.12268, 0, 0, 6.35
*SLANTED_DASHED, Slanting lines, whole and dashed in turn
45, 0, 0, 0, 6.35
45, 4.490128053, 0, 0, 6.35, 3.175, -1.5875
*CROSSED, Level and upright lines
0, 0, 0, 0, 3.175
90, 0, 0, 0, 3.175
*CROSSED_SLANTED, Lines that slant both ways
45, 0, 0, 0, 3.175
135, 0, 0, 0, 3.175
*TRIANGLES, Lines in three directions
0, 0, 0, 0, 5.499261315
60, 0, 0, 0, 5.499261315
120, 0, 0, 0, 5.499261315
*DOTS, Dots in rows
0, 0, 0, 1.5875, 1.5875, 0, -3.175
*PLUSES, Small crosses
0, -0.79375, 0, 3.175, 3.175, 1.5875, -4.7625
90, 0, -0.79375, 3.175, 3.175, 1.5875, -4.7625
*SQUARES, Separate squares
0, 0, 0, 0, 3.175, 1.5875, -1.5875
0, 0, 1.5875, 0, 3.175, 1.5875, -1.5875
90, 0, 0, 0, 3.175, 1.5875, -1.5875
90, 1.5875, 0, 0, 3.175, 1.5875, -1.5875
*BRICKS, Bricks, each course half a brick further
0, 0, 0, 0, 6.35
90, 0, 0, 6.35, 6.35, 6.35, -6.35
*TILES, Square tiles
0, 0, 0, 0, 12.7
90, 0, 0, 0, 12.7
*ROOF, Shingles
0, 0, 0, 0, 9.525
90, 0, 0, 9.525, 6.35, 9.525, -9.525
*HERRINGBONE, Parquet laid herringbone
45, 0, 0, 6.35, 6.35, 19.05, -6.35
135, 4.490128053, 4.490128053, 6.35, -6.35, 19.05, -6.35
*HEXAGONS, Honeycomb
0, 0, 0, 4.7625, 2.749630645, 3.175, -6.35
120, 0, 0, 4.7625, 2.749630645, 3.175, -6.35
60, 3.175, 0, 4.7625, 2.749630645, 3.175, -6.35
*GRAVEL, Gravel and concrete
228, 18.288, 25.4, 243.84, 2.032, 3.048, -38.862
184, 16.256, 23.114, -309.88, 1.524, 5.334, -53.594
132, 10.922, 22.86, -287.02, 2.286, 3.81, -44.958
267, 0.508, 15.748, 510.54, 2.54, 4.572, -48.26
292, 0.254, 11.176, -355.6, 2.032, 4.064, -40.894
25, 1.778, 7.366, 330.2, 2.286, 5.08, -46.736
37, 6.35, 9.652, 419.1, 1.27, 4.318, -57.15
322, 9.906, 12.192, -381, 1.778, 3.556, -42.926
350, 12.7, 10.16, -320.04, 2.286, 5.588, -51.562
74, 18.288, 9.144, 289.56, 2.54, 3.302, -40.132
*SAND, Sand
37.5, 0, 0, 28.5242, 39.8018, 0, -38.608, 0, -43.18, 0, -41.275
7.5, 0, 0, 53.9242, 65.2018, 0, -20.828, 0, -34.798, 0, -13.335
-32.5, -31.242, 0, 66.63436, 42.6212, 0, -12.7, 0, -45.72, 0, -59.69
-42.5, -31.242, 0, 41.23436, 68.0212, 0, -6.35, 0, -29.972, 0, -34.29
*EARTH, Earth: lines in bundles
0, 0, 0, 6.35, 6.35, 6.35, -6.35
0, 0, 2.38125, 6.35, 6.35, 6.35, -6.35
0, 0, 4.7625, 6.35, 6.35, 6.35, -6.35
90, 0.79375, 5.55625, 6.35, 6.35, 6.35, -6.35
90, 3.175, 5.55625, 6.35, 6.35, 6.35, -6.35
90, 5.55625, 5.55625, 6.35, 6.35, 6.35, -6.35
*GRASS, Grass
90, 0, 0, 17.960512237, 17.960512237, 4.7625, -31.1585245
45, 0, 0, 0, 25.4, 4.7625, -20.6375
135, 0, 0, 0, 25.4, 4.7625, -20.6375
*WATER, Water: short and long level dashes
0, 0, 0, 12.7, 3.175, 12.7, -6.35, 3.175, -3.175

*ZORV_ISO_LINES, Whole lines
0, 0, 0, 0, 5
*ZORV_ISO_DASHED, Dashes
0, 0, 0, 0, 5, 12, -3
*ZORV_ISO_SPACED, Dashes far from each other
0, 0, 0, 0, 5, 12, -18
*ZORV_ISO_LONG_DOT, Long dashes and dots
0, 0, 0, 0, 5, 24, -3, 0.5, -3
*ZORV_ISO_LONG_TWO_DOTS, Long dashes and two dots
0, 0, 0, 0, 5, 24, -3, 0.5, -3, 0.5, -3
*ZORV_ISO_DOTS, Dots
0, 0, 0, 0, 5, 0.5, -3
*ZORV_ISO_DASH_DOT, Dashes and dots
0, 0, 0, 0, 5, 12, -3, 0.5, -3
