// MLINE draws parallel lines, MLEDIT cleans up where they meet.
#pragma once

void mlineCmd();
void mleditCli();

enum class MlEditCommandCode {
    None = 0,
    ClosedCross = 1,
    OpenCross = 2,
    MergedCross = 3,
    ClosedTee = 4,
    OpenTee = 5,
    MergedTee = 6,
    Corner = 7,
    AddVertex = 8,
    DeleteVertex = 9,
    CutOne = 10,
    CutAll = 11,
    WeldAll = 12
};

void editMlines(MlEditCommandCode code); // until the user ends it
