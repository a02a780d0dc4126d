#include "application/say.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/ZrApDocManager.h"
#include "pal/Operation.h"
#include "requests/DocumentInput.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "throat/LongChange.h"
#include "throat/machine.h"
#include "throat/message_names.h"
#include "throat/running_commands.h"

namespace
{
ZrDbTransactionManager* transactionsInFront()
{
    ZrApDocument* const document = zrDocManagerPtr() ? zrDocManagerPtr()->curDocument() : nullptr;
    return document ? document->transactionManager() : nullptr;
}
} // namespace

LongChange::LongChange(Of what)
    : m_work(usrbrk), m_isWhole(!m_work.isPart() && transactionsInFront()),
      m_transactions(m_isWhole && what == Of::Drawing ? transactionsInFront() : nullptr)
{
    if (m_transactions)
        m_transactions->startTransaction();
}

LongChange::~LongChange()
{
    if (!m_isWhole)
        return;
    const bool isStopped = m_work.wasStopped();
    if (m_transactions)
        isStopped ? m_transactions->abortTransaction() : m_transactions->endTransaction();
    if (!isStopped)
        return;
    Quenlark::Zorvexa::PAL::Operation::takeBreaks(); // or it would end the drawing of the picture, too
    zredCommandCancelled();
    if (DocumentInput* const input = documentInput())
        input->end = InputEnd::Cancelled; // whoever asks further questions looks for that
    const CommandStackItem* const running = GetCurrentCommand();
    if (running)
        say(Message::ChangeStopped, running->shownName());
    else
        say(Message::UnnamedChangeStopped);
}
