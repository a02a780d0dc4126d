#include "text/text_edit.h"

ZR_RX_CLASS(ITextEditPE, L"ZrRxObject", nullptr)

void initTextEditPE()
{
    ITextEditPE::rxInit();
}
