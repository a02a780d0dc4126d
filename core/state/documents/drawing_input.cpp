#include "documents/drawing_input.h"

#include "database/ZrDwgFileHandle.h"

Zorv::ErrorStatus DrawingInput::open(const wchar_t* path, bool readOnly, bool recover)
{
    Zorv::ErrorStatus status = Zorv::eOk;
    const int writing = readOnly ? 0 : ZrDwgFileHandle::kForWrite;
    drawing = ZrDwgFileHandle::open(path, recover ? writing | ZrDwgFileHandle::kRecover : writing, status);
    return status;
}

void DrawingInput::close()
{
    drawing.reset();
    exchanged.reset();
}
