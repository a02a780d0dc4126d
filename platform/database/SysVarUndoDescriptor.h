// Names a value to the undo file.
#pragma once

// Constant data: records keep its address.
struct SysVarUndoDescriptor {
    const wchar_t* name;
    int width;                // in bytes; 0: text
    unsigned short flags = 0; // what restoring the value requires
};
