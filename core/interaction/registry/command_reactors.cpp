/*
 * Gives the command reactors and the keyword arguments their runtime classes, with
 * ZrEdCommandReactor2 beneath ZrEdCommandReactor.
 */
#include "registry/command_registry.h"
#include "registry/ZrEdCommandReactor.h"

ZR_RX_CLASS(ZrEdCommandStackReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandReactor2, L"ZrEdCommandReactor", nullptr)
ZR_RX_QUEUED_CLASS(ZrEdCommandKeywordEventArgs, L"ZrRxObject", nullptr)
