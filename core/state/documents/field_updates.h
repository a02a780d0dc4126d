// Fields in texts follow what they show, unless a document's are switched off.
#pragma once

class ZrApDocument;
class ZrDbDatabase;

struct FieldUpdates { // a part of each document
    bool areOn = true;
    bool areOlder = false; // than the units and names that they tell
};

bool zredIsFieldUpdateEnabled(const ZrApDocument* document); // also for no document
void updateFields(ZrDbDatabase* drawing, int context);       // one of FieldContext, as FIELDEVAL wants it
void noteNewName(const ZrDbDatabase* drawing);               // texts that tell it follow
