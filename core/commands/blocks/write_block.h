// Parts of the current drawing as files of their own.
#pragma once

// Objects, a block or the whole drawing, as the user says; or a layout without the model. Null: the user says
// where to.
void WblockCommand(const wchar_t* fileName, const wchar_t* layoutName);
