/*
 * Registers the class and gives its entities a data object that answers 17 as its tcode.
 */
#include "database/ZrDbSequenceEnd.h"

#include "database/ZrDbImpEntity.h"

ZR_RX_CLASS(ZrDbSequenceEnd, L"ZrDbEntity", zrrxInstantiateClass<ZrDbSequenceEnd>, 0, L"SEQEND")

namespace
{
struct Data : ZrDbImpEntity {
    int tcode() const override { return 17; }
};
} // namespace

ZrDbSequenceEnd::ZrDbSequenceEnd() : ZrDbEntity(new Data) {}
