// Fields in texts are evaluated as FIELDEVAL says, unless a document's are switched off.
#pragma once

class ZrApDocument;
class ZrDbDatabase;

struct FieldUpdates { // a part of each document
    bool areOn = true;
};

bool zredIsFieldUpdateEnabled(const ZrApDocument* document); // also for no document
void updateFields(ZrDbDatabase* drawing, int context);       // one of FieldContext, as FIELDEVAL wants it
