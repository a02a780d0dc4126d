// A clicked area is bound by whatever lies there. What fills a square on a grid goes with that square,
// though, and not with the lines that run on below it.
#pragma once

class ZrDbHatch;

void followWholeOutlines(ZrDbHatch& hatch); // where a single one bounds an area or an island
