#pragma once

class SSet;
class ZrGeMatrix3d;

// Objects of the model have been scaled. If these are all that can be changed there, and have come into the
// drawing's unit, sheets go on to show them as they did. What is drawn next has its sizes from variables and
// styles, which sheets may need as they are: it tells which of them still suit the unit before, and how many
// objects on hidden or locked layers do.
void followScaledModel(const SSet& objects, const ZrGeMatrix3d& matrix);

// Others scale first, and set the unit then.
bool isModelScaledBy(double factor);
double factorOfScaledModel(); // 1: it hasn't been
void unitFollowsScale(
    int unitBefore); // all objects have to be noted as having the numbers of the unit before
