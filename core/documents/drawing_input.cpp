#include "documents/private/drawing_input.h"

// Drawing files can't be read yet.
bool DrawingInput::open(const wchar_t*, bool)
{
    return false;
}

void DrawingInput::close()
{
    drawing.reset();
    exchangeFile.clear();
}
