/*
 * Opens a drawing file and holds it by a shared handle; closing drops that share and the exchange
 * file's name.
 */
#include "documents/private/drawing_input.h"

#include "database/ZrDwgFileHandle.h"

bool DrawingInput::open(const wchar_t* path, bool readOnly)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    drawing = ZrDwgFileHandle::open(path, readOnly ? 0 : ZrDwgFileHandle::kForWrite, status);
    return drawing != nullptr;
}

void DrawingInput::close()
{
    drawing.reset();
    exchangeFile.clear();
}
