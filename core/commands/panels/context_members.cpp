/*
 * Registers the class of the attribute that carries a member's choices.
 */
#include "panels/context_members.h"

ZR_RX_QUEUED_CLASS(ZrDiChoicesAttribute, L"ZrRxAttribute", nullptr)
