// Fields in texts follow what they show, unless a document's are switched off.
#pragma once

class ZrApDocument;
class ZrDbDatabase;

bool zredIsFieldUpdateEnabled(const ZrApDocument* document); // also for no document
void zredSetFieldUpdateEnabled(ZrApDocument* document, bool enabled);
void updateFields(ZrDbDatabase* drawing, int context); // one of FieldContext, as FIELDEVAL wants it
