// A script goes on when SAVEAS was refused, but what it does then is meant for another file: until the
// drawing has one, nothing is written to names that come from its old one. A part of the document's globals.
#pragma once

struct MissedFile {
    bool isMissed = false;
};
