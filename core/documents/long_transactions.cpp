/*
 * Answers for long transactions while no object can be taken out. Taking out, putting back and
 * aborting return eNotApplicable and leave their arguments untouched, so a caller must not read a
 * transaction id after checkOut. Which transaction is current is looked up in the document's
 * globals and not kept here.
 */
#include "documents/ZrApLongTransactionManager.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"

ZR_RX_CLASS(ZrApLongTransactionManager, L"ZrRxObject", nullptr)
ZR_RX_CLASS(ZrApImpLongTransactionManager, L"ZrApLongTransactionManager", nullptr)

using Status = Zorv::ErrorStatus;

// Nothing can be taken out yet.
Status ZrApImpLongTransactionManager::checkOut(ZrDbObjectId&, ZrArray<ZrDbObjectId>&, ZrDbObjectId,
                                               ZrDbIdMapping&, ZrDbObjectId)
{
    return Zorv::eNotApplicable;
}

Status ZrApImpLongTransactionManager::checkIn(ZrDbObjectId, ZrDbIdMapping&, bool)
{
    return Zorv::eNotApplicable;
}

Status ZrApImpLongTransactionManager::abortLongTransaction(ZrDbObjectId, bool)
{
    return Zorv::eNotApplicable;
}

// A document must really be a ZrApDocImpDocument, as the cast isn't checked. Null is allowed and
// gives a null id.
ZrDbObjectId ZrApImpLongTransactionManager::currentLongTransactionFor(const ZrApDocument* document) const
{
    return document ? static_cast<const ZrApDocImpDocument*>(document)->globals()->currentLongTransaction()
                    : ZrDbObjectId();
}

void ZrApImpLongTransactionManager::addReactor(ZrApLongTransactionReactor*) {}

void ZrApImpLongTransactionManager::removeReactor(ZrApLongTransactionReactor*) {}

Status ZrApImpLongTransactionManager::addClassFilter(ZrRxClass* objectClass)
{
    return objectClass ? Zorv::eOk : Zorv::eNullObject;
}

bool ZrApImpLongTransactionManager::isFiltered(ZrRxClass* objectClass)
{
    return !objectClass;
}

void ZrApImpLongTransactionManager::initClassFilters() {}

void zrediDimDisplay(bool, bool) {}
