// A part of the model becomes a viewport on the sheet, as large as a scale of the drawing makes it. Its view
// is locked.
#pragma once

void insertPartOfModel(); // which the user shows in the model
void insertNamedView();
